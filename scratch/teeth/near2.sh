#!/bin/bash
cd /tmp/teeth; mkdir -p cr; c=/tmp/lead/crop; f=()
for v in "$@"; do  $c $v/f/A38-d.png 750 650 300 240 1 cr/$v.1.png;  $c $v/f/A54-d.png 700 100 300 240 1 cr/$v.2.png; $c $v/f/A29-c.png 200 250 300 240 1 cr/$v.3.png;  $c $v/f/A76-c.png 200 100 300 240 1 cr/$v.5.png; $c $v/f/A78-d.png 550 700 300 240 1 cr/$v.6.png; $c $v/f/A77-c.png 0 120 300 240 1 cr/$v.7.png;  $c $v/f/A77-a.png 550 300 300 240 1 cr/$v.8.png; $c $v/f/A77-c.png 600 400 300 240 1 cr/$v.9.png; f+=(cr/$v.{1,2,3,5,6,7,8,9}.png); done; /work/desk/gallery/sheet near.png 8 ${f[@]}
