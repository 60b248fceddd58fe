#!/usr/bin/env bash
# boards.sh NAME: pictures of jobs on three boards, to /tmp/sg/g/NAME.b/{D,C,A}
o=/tmp/sg/g/$1.b; rm -rf $o; mkdir -p $o/{D,C,A}; cd /tmp/sg; export LD_LIBRARY_PATH=/tmp/sg/$1; ulimit -v 6000000
(./jobD o21 o22 o23 o24 o25 o26 o27 o28 o29 o3 o4 o50 $o/D; ./jobA k $o/A) > $o/1.log 2>&1 &
./jobC n26 n27 n28 n29 n3 n4 n50 $o/C > $o/2.log 2>&1 & wait
