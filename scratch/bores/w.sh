#!/bin/bash
# w.sh LIB TAG: eight tips of B103, 2 of B102 -> /tmp/bo/TAG.png
cd /tmp/lead; rm -rf /tmp/bo/w-$2
PROCS=2 ./many.sh $1 /tmp/bo/w-$2 /tmp/lead/ms/jUb B103@27,50,28.5,6,-50,30 B103@49,14,28.5,6,-50,30 B103@91,86,28.5,6,-50,30 B103@91,50,28.5,6,-50,30 $X
cd /tmp/bo/w-$2; /work/desk/gallery/sheet ../$2.png 4 *.png
