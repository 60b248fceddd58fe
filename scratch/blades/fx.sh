#!/bin/bash
d=/tmp/blades/fx; mkdir -p $d/p; ulimit -v 6000000
LD_PRELOAD=/tmp/blades/libs/x3/libqdVerifier.so.1 /tmp/$1b/prog "$2@0,0,0,1,0,0" $d/p 2>&1 | grep ^FX | sort | uniq -c > $d/$2; echo $2 >> $d/done
