#!/bin/bash
# six.sh LIB OUT: tips of judgeVb near
cd /tmp/lead; rm -rf /tmp/tt2/$2; ./many.sh $1 /tmp/tt2/$2 /tmp/judgeVb/prog B136@5.1,4.55,166.9,4,-50,40 h310@2.67,5.6,15.7,3.5,-50,200 h310@-1.3,6.5,15.5,3.5,-50,200 h312@12.5,2.2,9,4,-50,180 h311@15.7,4.4,10,5,-50,180 h313@24.1,14.6,10,5,-30,30
cd /tmp/tt2/$2; /work/desk/gallery/sheet ../$2.png 2 *.png
