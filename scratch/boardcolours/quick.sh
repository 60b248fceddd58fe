#!/bin/bash
# quick.sh LIB TAG VARS...: the places that tell
lib=$1; n=$2; shift 2; d=/tmp/bc/v/$n; mkdir -p $d/c; export LD_PRELOAD=/tmp/lead/$lib/libqdVerifier.so.1; ulimit -v 6000000
U=/tmp/lead/ms/jUb; T=/tmp/lead/ms/jTb
( env BOX=62,26,10,92,56,43.9 "$@" $U "B123@76,41,28,28,-50,50" $d
  env "$@" $U B102 $d; env "$@" $T B78 $d ) > $d/log1 2>&1 &
( env "$@" $T B95 $d; env "$@" $U B104 $d;  env "$@" $U B109 $d;  env "$@" $U B122 $d ) > $d/log2 2>&1 & wait
unset LD_PRELOAD; ls $d > $d/c/ls; /tmp/bc/crops.sh $d
