#!/bin/bash
export E3=${E3:-1} E2=${E2:-2}
# nine.sh LIB OUT
cd /tmp/th; o=$2
./near.sh $1 $o.1 B109 20.5 13.4 4.5 178 194 & (./near.sh $1 $o.2 B127 13 22.7 6 200 225); wait; ./near.sh $1 $o.3 B102 13.3 53.2 6 202 180 &  ./near.sh $1 $o.4 h256 3.5 15 4 195 222; wait
/work/desk/gallery/sheet $o.png 2 $o.1/*.png $o.2/*.png $o.3/*.png $o.4/*.png
