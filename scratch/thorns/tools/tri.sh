#!/bin/bash
# tri.sh LIB FOLDER JOB...: triangles of each job (FINER in the environment) into FOLDER/JOB.tri
l=$1; o=$2; shift 2; mkdir -p $o/png
for j in "$@"; do echo $j; done | xargs -P ${PROCS:-2} -I{} sh -c 'DUMPTRI='$o'/{}.tri PROCS=1 /tmp/thorns/d.sh '$l' '$o'/png {}'
