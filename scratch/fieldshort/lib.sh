#!/usr/bin/env bash
# lib.sh ROOT NAME: the library with the triangulation sources below ROOT instead of the worktree's, as /tmp/fs/NAME/libqdVerifier.so.1
set -e
root=$1; out=/tmp/fs/$2; obj=/tmp/fs/$2.obj; mkdir -p $out $obj; cd /work/fieldshort/build/release
ls $root/qdVerifierCore/src/triangulation/*.cpp | xargs -P3 -I{} bash -c '
 f={}; o='$obj'/$(basename $f).o
 CCACHE_BASEDIR='$root' CCACHE_NOHASHDIR=1 ccache g++-12 -I'$root' -I/work/fieldshort -O3 -g1 -fPIC -fvisibility=hidden -fvisibility-inlines-hidden -ffp-contract=off -fopenmp-simd -w -std=c++20 -o $o -c $f || exit 255'
[ -n "$3" ] && exit
ninja -t commands qdVerifier | grep -- "-shared" | grep "soname,libqdVerifier" | sed 's/^: && //; s/ && :$//' > /tmp/fs/link.cmd
if [ $root = /work/fieldshort ]; then ninja libworkpiece.a | tail -1; fi
sed -e "s#CMakeFiles/triangulation.dir/qdVerifierCore/src/triangulation/#$obj/#g" -e "s#-o libqdVerifier.so.1.0.0#-o $out/libqdVerifier.so.1#" /tmp/fs/link.cmd > /tmp/fs/link.$2
bash /tmp/fs/link.$2
