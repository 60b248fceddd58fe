cd /tmp/crest2; rm -rf co cn; mkdir co cn; for f in $2/*.png; do b=$(basename $f); [ -e $1/$b ] && ! cmp -s $1/$b $f && { ln -s $PWD/$1/$b co/; ln -s $PWD/$f cn/; echo -n "$b "; }; done; echo
SKIP=${3:-0} /tmp/cmp/spots2 co cn s.png 48
