#!/bin/bash
# ir.sh PROGRAM JOB WORKTREE...: millions of instructions that the moves take
p=$1; j=$2; shift 2
for w in "$@"; do LD_LIBRARY_PATH=/work/$w/build/release valgrind --tool=callgrind --callgrind-out-file=/tmp/broom.cg.$w.$j '--toggle-collect=*qdvRecordedEngine::Cut(*' $p $j 2>&1 | grep -E "Collected" | awk -v w=$w -v j=$j '{printf "%s job %s: %d M\n", w, j, $4/1e6}'; done
