#!/bin/bash
# hs.sh LIB: single bolts at 12 distances
for f in 0.9 0.92 0.94 0.96 0.98 1 1.02 1.04 1.06 1.08 1.1 2; do echo $f; done | xargs -P2 -I{} sh -c 'mkdir -p /tmp/new2/h-'$1'/{}; FINER={} PROCS=1 /work/desk/judge2b/draw.sh '$1' /tmp/new2/h-'$1'/{} ${JOBS:-h351 h352 h353 h354}'
cd /tmp/new2/h-$1; for j in ${JOBS:-h351 h352 h353 h354}; do for f in 0.9 0.92 0.94 0.96 0.98 1 1.02 1.04 1.06 1.08 1.1 2; do /tmp/lead/crop $f/$j-a.png 180 60 560 500 1 x-$f.png; echo x-$f.png; done | xargs /work/desk/gallery/sheet ../$1-$j.png 4; done
