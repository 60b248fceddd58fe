# names of pictures in $2 that differ from those in $1
cd /tmp/threads; for f in $2/*.png; do n=$(basename $f); [ -e $1/$n ] && ! cmp -s $1/$n $f && echo $n; done
