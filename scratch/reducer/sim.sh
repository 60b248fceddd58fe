# sim.sh PROGRAM...: instructions, misses and wrong guesses of branches (reduced and coarse)
export XDG_CONFIG_HOME=/work/desk/quickmesh2/one-thread; . /tmp/b/env.sh; cd /tmp/r
for p in "$@"; do for t in 0.5 10; do valgrind --tool=cachegrind --branch-sim=yes --cache-sim=yes --D1=49152,12,64 --LL=1048576,16,64 --cachegrind-out-file=/tmp/r/ca.$p.$t ./$p run now.s $t 1 2>&1 | awk -v p=$p -v t=$t '/I   refs/{i=$4} /D1  misses/{d=$5} /LLd misses/{l=$5} /Mispredicts/{m=$3} END{print p,t,"instr",i,"D1",d,"L2",l,"mispredicted",m}' & done; done; wait
