#!/usr/bin/env bash
# all.sh NAME: pictures of all jobs on height fields, to /tmp/sg/g/NAME/{D,C,A,F}
o=/tmp/sg/g/$1; rm -rf $o; mkdir -p $o/{D,C,A,F}; cd /tmp/sg; export LD_LIBRARY_PATH=/tmp/sg/$1
(./jobD o0 o1 o20 h23 h24 x $o/D; ./jobC n0 n1 n20 n21 n22 n23 n24 n25 $o/C; ./jobA j m h $o/A) > $o/1.log 2>&1 &
./all f g n $o/F > $o/2.log 2>&1 & ./all e q u x s m r t $o/F > $o/3.log 2>&1 & wait
