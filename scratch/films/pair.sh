# pair.sh PROGRAM JOB...: pictures of both builds, and which differ
cd /tmp/films; ulimit -v 6000000; mkdir -p po2 pd
p=$1; shift
for j in "$@"; do
LD_LIBRARY_PATH=libO2 ./$p $j po2 >/dev/null 2>&1; LD_LIBRARY_PATH=libD ./$p $j pd > /dev/null 2>&1
for f in po2/$j*.png; do cmp -s $f pd/$(basename $f) && rm $f pd/$(basename $f); done; echo $j $(ls po2/$j*.png 2>/dev/null | wc -l); done
