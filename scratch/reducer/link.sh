# link.sh ROOT OUT [SOURCE...]: the harness with libraries of ROOT; sources are compiled from $FROM (default: ROOT) before them
root=$1; out=$2; shift 2; from=${FROM:-$root}; flags="-std=c++20 -O3 -g1 -fPIC -fvisibility=hidden -fvisibility-inlines-hidden -fopenmp-simd -ffp-contract=off -Wall -Wextra -Wno-unused-parameter"
mkdir -p /tmp/r; . /tmp/b/env.sh
ccache g++-12 $flags $DEF -I$root -I/tmp/b/src -c /work/desk/reducer/redu.cpp -o $out.o || exit 1
objs=()
for s in "$@"; do o=$out.$(basename $s).o; ccache g++-12 $flags -I$from -I$root -c $from/$s -o $o || exit 1; objs+=($o); done
p=stockMeshes; libraries=$(awk -v n="build ${p}_benchmark:" 'index($0,n)==1{f=1} f && /LINK_LIBRARIES =/{sub(/.*LINK_LIBRARIES = /,""); print; exit}' $root/build/release/build.ninja)
cd $root/build/release; g++-12 $out.o "${objs[@]}" -fuse-ld=lld $libraries -o $out
