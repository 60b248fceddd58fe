#!/bin/bash
export E3=${E3:-1} E2=${E2:-2}
# six.sh LIB OUT: near views of several starts, one sheet
t=/tmp/th/$2; rm -rf $t
v() { local p=$BASHPID; /tmp/th/near.sh "$1" "tmp$p" "${@:2}"; mkdir -p $t; mv /tmp/th/tmp$p/*.png $t/; }
v $1 B102 13.3 53.2 6 202 222 & v $1 h256 3.5 14.6 4 195 222 
wait; v $1 B109 20.5 13.4 4.5 210 226
/work/desk/gallery/sheet $t.png 2 $t/B*.png $t/h*.png
