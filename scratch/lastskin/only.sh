#!/bin/bash
cd /tmp/ls; export LD_LIBRARY_PATH=/tmp/ls/dbg.lib OMP_NUM_THREADS=1 ONLY=1; ulimit -v 4000000
js="F:q27 F:h41 F:h42 F:h43 F:h46 F:h47 $(for i in $(seq 21 50); do echo F:q$i E:p$i D:o$i; done) $(for i in $(seq 26 50); do echo C:n$i; done) D:h21 D:h22 D:h25 D:h26 E:h33 E:h35 $(for i in $(seq -w 1 27); do echo A:k$i; done) $(for i in $(seq -w 1 14); do echo A:m$i; done)"
for j in $js; do echo $j; done | xargs -P 2 -I{} bash -c 'x={}; /tmp/ls/f${x%%:*} ${x#*:} /tmp/ls/g/only' >/tmp/ls/only.log 2>&1; echo finished >> /tmp/ls/only.log
