#!/bin/bash
for d in "$@"; do c=/tmp/lead/crop
$c $d/B123@*.png 300 100 640 480 1 $d/c/1.png
$c $d/B102-c.png 200 320 320 240 2 $d/c/2.png
$c $d/B109-a.png 300 380 320 240 2 $d/c/3.png
$c $d/B95-a.png 540 470 320 240 2 $d/c/4.png
$c $d/B78-b.png 460 380 160 120 4 $d/c/5.png
$c $d/B122-c.png 330 600 160 120 4 $d/c/6.png
done
