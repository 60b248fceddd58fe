# cost.sh PROGRAM JOB...: instructions that pictures take, in millions
p=$1; shift
for j in "$@"; do echo -n "$j "; OMP_NUM_THREADS=1 valgrind --tool=callgrind --callgrind-out-file=/tmp/bl/cg.$(basename $p).$j --collect-atstart=no --toggle-collect='*PictureMaker::Make()*' $p $j /tmp/bl/w 2>&1 | grep "Collected" | awk '{print $4/1e6}'; done
