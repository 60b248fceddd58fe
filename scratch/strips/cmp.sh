# cmp.sh NEWLIB OUT MOST [JOB...]: spots
cd /tmp/sq; rm -rf o.$2; mkdir -p o.$2 n.$2; rm -rf n.$2/*; n=$1 o=$2 m=$3; shift 3
for f in pics/$n/*.png; do b=$(basename $f); j=${b%%-*}; if [ $# = 0 ] || [[ " $* " == *" $j "* ]]; then [ -e pics/old/$b ] && ln -s $PWD/pics/old/$b o.$o/ && ln -s $PWD/$f n.$o/; fi; done
./spots2 o.$o n.$o $o.png $m
