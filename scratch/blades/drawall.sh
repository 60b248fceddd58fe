#!/bin/bash
# drawall.sh LIBDIR OUT PROCS
export LD_PRELOAD=$1/libqdVerifier.so.1; o=$2; mkdir -p $o; ulimit -v 6000000
for j in T S R; do tr ' ' '\n' < /work/desk/judge${j}b/order | grep . | sed "s/^/judge$j /"; done | nice -n 5 xargs -P $3 -L1 sh -c '/tmp/$0b/prog $1 '$o' >> '$o'.log 2>&1'
env -u LD_PRELOAD date > $o.done
