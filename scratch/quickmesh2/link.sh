# link.sh ROOT SOURCE OUT TARGET: links a source as a program (as ninja names it) of the release build is linked, without its own objects
b=$1/build/release; l=$(awk -v n="build $4:" 'index($0,n)==1{f=1} f && /LINK_LIBRARIES =/{sub(/.*LINK_LIBRARIES = /,""); print; exit}' $b/build.ninja)
g++-12 -std=c++20 -O2 -g1 -ffp-contract=off -I$1 -c $2 -o $3.o && cd $b && g++-12 $3.o -fuse-ld=lld ${l//-lgtest_main/} -o $3
