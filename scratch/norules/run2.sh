#!/bin/bash
# run2.sh RULES LOG PROG:JOB...
cd /tmp/norules; mkdir -p $2.d; r=$1; l=$2; shift 2
one() { ulimit -v 6000000; timeout 900 ./${2%%:*} "$1" ${2##*:} > $3.d/$2 2>&1; echo "rc $?" >> $3.d/$2; }
export -f one
printf '%s\n' "$@" | xargs -P 3 -I{} bash -c "one '$r' {} $l"; echo done > $l
