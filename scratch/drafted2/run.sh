#!/usr/bin/env bash
# run.sh LIB OUT WHICH...: jobs of judges
echo $$ > /tmp/drafted/pairs.pid; l=$1; d=$2; shift 2
for j in "$@"; do PROCS=2 bash /tmp/lead/many.sh $l $d /tmp/judge${j}b/prog $(cat /tmp/drafted/$j.list); done; echo done >> $d.log
