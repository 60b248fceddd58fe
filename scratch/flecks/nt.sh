#!/bin/bash
# nt.sh LIB OUT.png JOB X,Y,Z PX PY TIMES : any job, by /tmp/lead programs
n=${3#A}; if [ $n -le 100 ]; then p=/tmp/lead/ms/jTf; elif [ $n -le 125 ]; then p=/tmp/lead/ms/jUf; else p=/tmp/flecks/job; fi
v=$(/work/desk/underrim/v.sh $3 ${4//,/ } $5 $6 $7 2>/dev/null || true); v=$(/work/desk/underrim/v.sh $3 $4 $5 $6 $7); t=$(mktemp -d); KEY=$3-$FINER- LD_PRELOAD=/tmp/lead/$1/libqdVerifier.so.1 $p $v $t | cut -c1-80; mv $t/*.png $2; rm -r $t; echo $v
