# h281.sh LIB OUT ENV...: pictures of h281 with six nail distances
cd /tmp/feet5; l=$1; o=$2; shift 2; rm -rf u-$o; mkdir u-$o; k=""; for n in 0.23 0.24 0.265 0.25 0.286 0.32 0.4 0.22; do env "$@" NAILS=$n LD_PRELOAD=libs/$l/libqdVerifier.so.1 /tmp/judgeUb/prog h281 u-$o >/dev/null; mv u-$o/h281-c.png u-$o/$n.png; k="$k u-$o/$n.png"; done; rm u-$o/h*;  /work/desk/gallery/sheet u-$o.png 4 $k
