#!/bin/bash
# v.sh LIB DIR: h313, B137 whole and near; h280 and twelve of it
cd /tmp/lead; rm -rf $2; export PROCS=2
./many.sh $1 $2 /tmp/bo2/jvp t1@30,22,11,46,0,0 t2
./many.sh $1 $2 /tmp/judgeVb/prog h313 h313@14,14,10,18,-30,30 B137
./many.sh $1 $2 /tmp/lead/ms/jUb h280
