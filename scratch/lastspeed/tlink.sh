# tlink.sh ROOT FROM OUT TESTS SOURCE...: a test program of ROOT's build, with some sources compiled from folder FROM before the libraries
root=$1; from=$2; out=$3; p=$4; shift 4; flags="-std=c++20 -O3 -g1 -fPIC -fvisibility=hidden -fvisibility-inlines-hidden -fopenmp-simd -ffp-contract=off -Wall -Wextra -Wno-unused-parameter"
objs=()
for s in "$@"; do o=$out.$(basename $s).o; ccache g++-12 $flags -I$from -I$root -c $from/$s -o $o || exit 1; objs+=($o); done
cd $root/build/release
libraries=$(awk -v n="build $p:" 'index($0,n)==1{f=1} f && /LINK_LIBRARIES =/{sub(/.*LINK_LIBRARIES = /,""); print; exit}' build.ninja)
own=$(awk -v n="build $p:" 'index($0,n)==1{sub(/.*EXECUTABLE_LINKER__[^ ]* /,""); sub(/ \|.*/,""); print; exit}' build.ninja)
g++-12 "${objs[@]}" $own -fuse-ld=lld -Wl,--allow-multiple-definition $libraries -o $out
