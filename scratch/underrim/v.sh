#!/bin/bash
# v.sh JOB X,Y,Z PX PY TIMES: near view of a pixel of the first view (stock X,Y,Z)
IFS=, read x y z <<< $2
c=$(python3 -c "import math;print('%g,%g,%g,%g,-50,30'%($x/2,$y/2,$z/2,.85*math.hypot($x,$y,$z)))")
python3 /work/desk/calmer/near $1 $c $3 $4 $5
