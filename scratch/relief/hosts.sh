#!/usr/bin/env bash
# hosts.sh LIB OUT: links OUT.e (looker/everyday), OUT.f (fieldlook) and OUT.b (gallery, boards) against a copy of LIB
set -e
root=${ROOT:-/work/relief}; lib=$1; out=$2; mkdir -p "$out.lib" /tmp/rel/src; cp -L "$lib" "$out.lib/libqdVerifier.so.1"
g=/work/desk/gallery/gallery.cpp
a=$(grep -n '^const std::vector<Job> kJobs{' $g | cut -d: -f1); b=$(grep -n '^    {"b01"' $g | cut -d: -f1); c=$(awk -v a=$a 'NR>a && /^};/{print NR; exit}' $g)
put(){ cmp -s - "$1" <"$1.new" || mv "$1.new" "$1"; }
{ head -$((a-1)) $g; cat /work/desk/looker/everyday.inc; tail -n +$((c+1)) $g; } > /tmp/rel/src/e.cpp
{ head -$((a-1)) $g; cat /work/desk/fieldlook/extra.inc; sed -n "${a},$((b-1))p" $g; tail -n +2 /work/desk/fieldlook/jobs.inc; tail -n +$((c+1)) $g; } > /tmp/rel/src/f.cpp
cp /work/desk/boardlook/gallery.cpp /tmp/rel/src/b.cpp
for k in e f b; do
  ccache g++-12 -std=c++20 -O1 -w -fopenmp-simd -ffp-contract=off -I"$root" -c /tmp/rel/src/$k.cpp -o /tmp/rel/src/$k.o
  g++-12 /tmp/rel/src/$k.o "$out.lib/libqdVerifier.so.1" -Wl,-rpath,"$out.lib" -lEGL -lGL -lGLU -o "$out.$k"
done
