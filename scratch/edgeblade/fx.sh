#!/bin/bash
# fx.sh LIB JUDGE JOB
d=/tmp/edgeblade/fx/$1; mkdir -p $d/p; ulimit -v 6000000
LD_PRELOAD=/tmp/edgeblade/libs/$1/libqdVerifier.so.1 /tmp/$2/$( [ -x /tmp/$2/prog ] && echo prog || echo job) "$3@0,0,0,1,0,0" $d/p 2>&1 | awk "/^FX/{print} /^NO/{n++} END{print \"calls\", n+0}" > $d/$3
