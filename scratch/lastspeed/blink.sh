# blink.sh ROOT FROM OUTDIR BENCHMARK SOURCE...: a benchmark of /tmp/b/src with some sources compiled from folder FROM before ROOT's libraries
root=$1; from=$2; out=$3; p=$4; shift 4; . /tmp/b/env.sh; mkdir -p $out; flags="-std=c++20 -O3 -g1 -fPIC -fvisibility=hidden -fvisibility-inlines-hidden -fopenmp-simd -ffp-contract=off -Wall -Wextra -Wno-unused-parameter"
objs=()
for s in "$@" $(cd /tmp/b/src; find benchmarks -name $p.cpp); do f=$from/$s; [ -e $f ] || f=/tmp/b/src/$s; o=$out/$(basename $s).o; ccache g++-12 $flags -I$from -I$root -I/tmp/b/src -c $f -o $o || exit 1; objs+=($o); done
cd $root/build/release
libraries=$(awk -v n="build ${p}_benchmark:" 'index($0,n)==1{f=1} f && /LINK_LIBRARIES =/{sub(/.*LINK_LIBRARIES = /,""); print; exit}' build.ninja)
g++-12 "${objs[@]}" -fuse-ld=lld -Wl,--allow-multiple-definition $libraries -o $out/${p}_benchmark
