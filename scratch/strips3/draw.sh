#!/bin/bash
# draw.sh LIB OUT PROCESSES JOB...
lib=$1; out=$2; n=$3; shift 3; cd /tmp/s3; mkdir -p g/$out
export lib out
one() { j=$1; ulimit -v 6000000
case $j in y5[1-9]|y6*|y7*|h15?) p=/tmp/judgeOf/job;; y0*|y1*|y20|y21|y22|y23|y24|y25) p=/tmp/judgeMf/job;; y*) p=/tmp/judgeNf/job;; s*|h5?) p=/tmp/cmp/finG;; t*|h6?) p=/tmp/cmp/finH;; v*|h7?) p=/tmp/cmp/finJ;; w*|h8?) p=/tmp/cmp/finK;; x*|h9?) p=/tmp/cmp/finL;; z0*|z1*|z20|z21|z22|z23|z24|z25|h10?|h11?) p=/tmp/judgeMb/prog;; z5[1-9]|z6?|z7?|h14?) p=/tmp/judgeOb/prog;; *) p=/tmp/judgeNb/prog;; esac
LD_PRELOAD=/tmp/s3/$lib/libqdVerifier.so.1 OMP_NUM_THREADS=1 timeout 300 $p $j g/$out >> g/$out.log 2>&1; echo $j >> g/$out.done; }
export -f one
printf '%s\n' "$@" | xargs -P $n -I{} bash -c 'one {}'
