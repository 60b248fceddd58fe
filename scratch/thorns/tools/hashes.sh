#!/bin/bash
# hashes.sh LIB FINER JOB...: into hs/LIB.FINER
cd /tmp/thorns; l=$1; f=$2; shift 2; mkdir -p hs/t; rm -f hs/$l.$f
printf '%s\n' "$@" | xargs -P ${PROCS:-2} -I{} sh -c 'L=hs/t/'$l.$f'.{}; FINER='$f' PROCS=1 ./d.sh '$l' $L {}; echo {} $(grep -m1 HASH $L.log) >> hs/'$l.$f'; rm -rf $L $L.log'
sort -o hs/$l.$f hs/$l.$f
