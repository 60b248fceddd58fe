#!/usr/bin/env bash
# lib.sh SRCROOT OUTDIR: the library of /work/thinner2 (as built) with sources below SRCROOT instead
set -e
root=$1; out=$2; obj=$out.obj; mkdir -p $out $obj; cd /work/thinner2/build/release
find $root -name '*.cpp' | xargs -P${P:-2} -I{} bash -c '
 f={}; r=${f#'$root'/}; o='$obj'/$(echo $r | tr / _).o
 [ $o -nt $f ] && [ -z "$ALL" ] && exit 0
 CCACHE_BASEDIR='$root' CCACHE_NOHASHDIR=1 ccache g++-12 -I'$root' -I/work/thinner2 -O2 -fPIC -fvisibility=hidden -fvisibility-inlines-hidden -ffp-contract=off -fopenmp-simd -w -std=c++20 -o $o -c $f || exit 255'
[ -f /tmp/YOURS/link.cmd ] || ninja -t commands qdVerifier | grep -- "-shared" | grep "soname,libqdVerifier" | sed 's/^: && //; s/ && :$//' > /tmp/YOURS/link.cmd
cp /tmp/YOURS/link.cmd $out.cmd
for f in $(cd $root; find . -name '*.cpp' | sed 's#^\./##'); do
 sed -i "s#CMakeFiles/[A-Za-z0-9_]*.dir/$f.o#$obj/$(echo $f | tr / _).o#g" $out.cmd
done
sed -i "s#-o libqdVerifier.so.1.0.0#-o $out/libqdVerifier.so.1#" $out.cmd
bash $out.cmd; ls -la $out
