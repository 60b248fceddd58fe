# near.sh LIB: feet of h901, near
cd /tmp/feet; export LD_PRELOAD=/tmp/feet/libs/$1/libqdVerifier.so.1; v=v-$1; mkdir -p $v; rm -f $v/h901@0,-9*
./prog h901@0,-9,16,7,-60,0 h901@0,-9,52,7,-60,0 h901@0,-9,70,7,-60,0 $v >/dev/null &
./prog h901@0,-9.1,34,7,-60,0 h901@9,0,56.5,7,-60,90 h901@9,0,40,7,-60,90 $v >/dev/null & wait
unset LD_PRELOAD
/work/desk/gallery/sheet $v/near.png 3 $v/h901@0,-9* $v/h901@9,0*
