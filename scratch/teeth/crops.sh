#!/bin/bash
# crops.sh DIR OUT: named places
d=$1; o=$2; mkdir -p $o; c=/tmp/lead/crop
$c $d/A78-a.png 200 580 100 80 5 $o/78a.png
$c $d/A78-a.png 610 500 100 80 5 $o/78b.png
$c $d/A78-a.png 220 510 100 80 5 $o/78c.png
$c $d/A78-a.png 830 480 100 80 5 $o/78d.png
$c $d/A89-a.png 630 610 100 80 5 $o/89a.png
$c $d/A89-a.png 620 320 100 80 5 $o/89b.png
$c $d/A77-a.png 600 310 100 80 5 $o/77a.png
$c $d/A77-a.png 320 450 100 80 5 $o/77b.png
$c $d/A77-a.png 450 330 200 80 5 $o/77c.png
$c $d/A84-a.png 830 240 100 80 5 $o/84a.png
$c $d/A100-a.png 650 185 100 80 5 $o/100a.png
$c $d/A100-a.png 900 320 100 80 5 $o/100b.png
$c $d/A76-a.png 500 410 100 80 5 $o/76a.png
