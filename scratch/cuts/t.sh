# t.sh PROGRAM FILTER ROUNDS DIR...: shortest times, last against first
cd /tmp/b; . ./env.sh; taskset -c ${CORE:-7} python3 /work/desk/quickmesh2/tm1.py "$@"
