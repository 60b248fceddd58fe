# link.sh ROOT SOURCE OUT [LIKE]: links a program as a benchmark (finishingPath) of a build
root=$1; s=$2; out=$3; like=${4:-finishingPath}; build=$root/build/release
g++-12 -std=c++20 -O2 -ffp-contract=off -I$root -I/tmp/b/src -c $s -o $out.o || exit 1
l=$(awk -v n="build ${like}_benchmark:" 'index($0,n)==1{f=1} f && /LINK_LIBRARIES =/{sub(/.*LINK_LIBRARIES = /,""); print; exit}' $build/build.ninja | sed 's/[^ ]*benchmark_main[^ ]*//')
(cd $build; g++-12 $out.o -fuse-ld=lld $l -o $out); rm $out.o
