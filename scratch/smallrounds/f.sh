#!/usr/bin/env bash
# SETS="A=0;B=1" f.sh LIB OUT [JOB...]: pictures of board jobs by that library, in g/OUT.0, .1, ... for each setting
cd /tmp/sr; l=$1; o=/tmp/sr/g/$2; shift 2; export LD_LIBRARY_PATH=/tmp/sr/$l.lib OMP_NUM_THREADS=1; ulimit -v 6000000
js="$@"; [ -z "$js" ] && js="F:q27 F:h41 F:h42 F:h43 F:h46 F:h47 $(for i in $(seq 21 50); do echo F:q$i E:p$i D:o$i; done) $(for i in $(seq 26 50); do echo C:n$i; done) D:h21 D:h22 D:h25 D:h26 E:h33 E:h35 $(for i in $(seq -w 1 27); do echo A:k$i; done) $(for i in $(seq -w 1 14); do echo A:m$i; done)"
for j in $js; do echo $j; done | xargs -P ${P:-3} -I{} bash -c 'x={}; /tmp/sr/f${x%%:*} ${x#*:} '$o >$o.log 2>&1
