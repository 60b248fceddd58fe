#!/bin/bash
# hunts: coarse at $1 with tho-dbg against fine
cd /tmp/thorns
for j in $(cat ${LIST:-boards}); do echo $j; done | xargs -P ${PROCS:-1} -I{} sh -c '[ -e t/2/{}.tri ] || FINER=2 PROCS=1 ./tri.sh tho-dbg t/2 {}; for f in 0.96 1.05 1 0.9 1.1; do [ -e h/$f.{} ] && continue; FINER=$f PROCS=1 ./tri.sh tho-dbg t/$f {}; ./hunt t/$f/{}.tri t/2/{}.tri > h/$f.{}; rm t/$f/{}.tri; done; rm t/2/{}.tri'
