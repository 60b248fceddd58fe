set -e; root=/work/wires; build=$root/build/release; out=$1; shift; dir=$(mktemp -d); trap 'rm -rf $dir' EXIT
for f in "$@"; do ccache g++-12 -std=c++20 -O2 -w -fopenmp-simd -ffp-contract=off -I$root -c $f -o $dir/$(basename $f).o & done; wait
libraries=$(awk '/^build api_tests:/{f=1} f && /LINK_LIBRARIES =/{sub(/.*LINK_LIBRARIES = /,""); print; exit}' "$build/build.ninja")
cd $build; g++-12 $dir/*.o -fuse-ld=lld $libraries -o "$out"
