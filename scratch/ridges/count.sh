#!/usr/bin/env bash
# count.sh PROGRAM JOB...: millions of instructions for making the pieces of a job's pictures, in all threads
cd /tmp/rdg; p=$1; shift
for v in "$@"; do
  case $v in [equx]*) k=e;; [fg]*) k=f;; *) k=b;; esac
  mkdir -p cg.$p; (ulimit -v 6000000; valgrind --tool=callgrind --callgrind-out-file=/dev/null '--toggle-collect=*PictureMaker::MakePiece*' '--toggle-collect=*qdvROAMTerrain::qdvROAMTerrain*' ./$p.$k $v cg.$p 2>&1 | awk -v v=$v -v p=$p '/Collected/{printf "%s %s %.0f\n", p, v, $NF/1e6}')
done
