cd /tmp/lead; export PROCS=${PROCS:-1}
./many.sh $1 $2 /tmp/lead/ms/jTb B78 B84 B88 B90 & ./many.sh $1 $2 /tmp/lead/ms/jUb B105 B113 B117 B101 ; wait; PROCS=2 ./many.sh $1 $2 /tmp/judgeVb/prog B126 B127 B137
