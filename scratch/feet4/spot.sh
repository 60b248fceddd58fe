# spot.sh NEW OUT MOST LEAST
cd /tmp/feet; rm -rf o_ n_; mkdir o_ n_; for f in $1/*.png; do b=$(basename $f); case $b in *@*) continue;; esac; ln -s $(readlink -f old100/$b) o_/$b; ln -s $(readlink -f $f) n_/$b; done; SKIP=${SKIP:-0} /tmp/cmp/spots2 o_ n_ $2 $3 $4
