# dr2.sh LIB FINER OUT PROCS: draws what isn't there yet, in order
cd /tmp/thorns; l=$1; f=$2; o=$3; p=$4; mkdir -p $o
for j in $(cat order); do [ -e $o/$j-a.png ] || echo $j; done | xargs -P $p -I{} sh -c 'FINER='$f' PROCS=1 ./d.sh '$l' '$o' {}'
