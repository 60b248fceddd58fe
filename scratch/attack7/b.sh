# b.sh SOURCE OUT TREE [parts]: a host against a tree's release build
s=$1 o=$2 t=$3; b=$t/build/release
c="g++-12 -std=c++20 -O1 -g1 -w -fopenmp -ffp-contract=off -I$t $s -o $o"
if [ -n "$4" ]; then $c -fuse-ld=lld -Wl,--start-group $(ls $b/*.a) -Wl,--end-group -lboost_filesystem -lboost_serialization -lboost_system -lboost_thread -lboost_chrono -lboost_date_time -limgui -lstb -lpolyclipping -lGL -lEGL -lGLU -lturbojpeg -lz -lbz2 -ldl -lgtest
else $c -L$b -lqdVerifier -Wl,-rpath,$b -lEGL -lGL -lGLU -lgtest; fi
