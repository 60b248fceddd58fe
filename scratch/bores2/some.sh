#!/bin/bash
# some.sh LIB OUT: the boards that milled threads change
cd /tmp/lead; rm -rf $2; export PROCS=2
./many.sh $1 $2 /tmp/lead/ms/jUb B102 B103 B105 B109 B113
./many.sh $1 $2 /tmp/judgeVb/prog B136
./many.sh $1 $2 /tmp/judgeWb/prog B141
./many.sh $1 $2 /tmp/bo2/jvp t1@30,22,11,46,0,0
