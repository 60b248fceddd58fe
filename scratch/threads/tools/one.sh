#!/bin/bash
# one.sh OUT JOB X,Y [FOLDERS...]: window 44x44 of JOB-a.png, 14 times, from folders
o=$1; j=$2; p=$3; shift 3; echo "$j-a.png $p" > /tmp/thr/one.$$; HW=${HW:-22} HH=${HH:-22} Z=${Z:-14} COLS=$# bash /work/desk/folds/near.sh $o /tmp/thr/one.$$ "$@"; rm /tmp/thr/one.$$
