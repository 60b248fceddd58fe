#!/bin/bash
# times.sh ROUNDS DIR...: processor times of all benchmarks in question
cd /tmp/b; . ./env.sh; n=$1; shift
t() { taskset -c ${CORE:-3} python3 tm.py $1 "$2" $n "$@[3]" ; }
for p in 'pocket fieldFlat|fieldBullNose' 'watchedCuts /100/./1$' 'followedCuts CutFollowed/./[014]/' 'finishingPath (Engine|LongProgram|CoarseField|ThreeBoards|ThreeBoardsLeaning)/threads:1(/rounds:1)?/|Intersector' 'recordedCuts .'; do set -- "$@"; taskset -c ${CORE:-3} python3 tm.py ${p%% *} "${p#* }" $n "$@"; done
