#!/bin/bash
# programs.sh: the picture programs of all 190 jobs against /work/train's library (a new machine only)
L=/work/train/build/release/libqdVerifier.so.1.0.0
mkdir -p /tmp/lead/m0 /tmp/lead/ms; cp $L /tmp/lead/m0/libqdVerifier.so.1
for j in T U V W X; do mkdir -p /tmp/judge${j}f/lib /tmp/judge${j}b/prog.lib /tmp/judge${j}b/lib; cp $L /tmp/judge${j}f/lib/libqdVerifier.so.1; cp $L /tmp/judge${j}b/prog.lib/libqdVerifier.so.1; cp $L /tmp/judge${j}b/lib/libqdVerifier.so.1; done
export SRC=/work/train; D=/work/desk
printf '%s\n' "judgeTf /tmp/lead/ms/jTf" "judgeUf /tmp/lead/ms/jUf" "judgeVf /tmp/judgeVf/job" "judgeWf /tmp/judgeWf/job" "judgeXf /tmp/judgeXf/job" "judgeTb /tmp/lead/ms/jTb" "judgeUb /tmp/lead/ms/jUb" "judgeVb /tmp/judgeVb/prog" "judgeWb /tmp/judgeWb/prog" "judgeXb /tmp/judgeXb/prog" | xargs -P 8 -L1 sh -c 'bash /work/desk/$0/build $1'
