#!/bin/bash
# go.sh LIB TAG ENV...: near views of all thread tips
lib=/tmp/lead/$1/libqdVerifier.so.1; t=$2; shift 2
d=${TMPDIR:-/tmp/tt}/$t; mkdir -p $d; export "$@" X=1; ulimit -v 6000000
printf '%s\n' ${JOBS:-jUb:B102 jUb:B103 jUb:B109 jTb:B88 jUb:B105} | tr : ' ' | xargs -P 2 -L1 sh -c 'LD_PRELOAD='$lib' /tmp/lead/ms/$0 $1 '$d' >> '$d'.log 2>&1'
