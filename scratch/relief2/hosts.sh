#!/usr/bin/env bash
# hosts.sh LIB OUT: links OUT.e (looker/everyday), OUT.f (fieldlook) and OUT.b (gallery, boards) against a copy of LIB
set -e
root=${ROOT:-/work/relief}; lib=$1; out=$2; mkdir -p "$out.lib" /tmp/rlf/src; cp -L "$lib" "$out.lib/libqdVerifier.so.1"
g=/work/desk/gallery/gallery.cpp
a=$(grep -n '^const std::vector<Job> kJobs{' $g | cut -d: -f1); b=$(grep -n '^    {"b01"' $g | cut -d: -f1); c=$(awk -v a=$a 'NR>a && /^};/{print NR; exit}' $g)
put(){ cmp -s - "$1" <"$1.new" || mv "$1.new" "$1"; }
{ head -$((a-1)) $g; cat /work/desk/looker/everyday.inc; tail -n +$((c+1)) $g; } > /tmp/rlf/src/e.cpp
{ head -$((a-1)) $g; cat /work/desk/fieldlook/extra.inc; sed -n "${a},$((b-1))p" $g; tail -n +2 /work/desk/fieldlook/jobs.inc; tail -n +$((c+1)) $g; } > /tmp/rlf/src/f.cpp
cp /work/desk/boardlook/gallery.cpp /tmp/rlf/src/b.cpp
l=/work/desk/looker
{ sed '/^const std::vector<Job> kJobs{/,$d' $g; sed '/^const std::vector<Job> kJobs{/,$d' $l/everyday.inc; sed 's/kMonday{/kJobs{/' $l/monday.inc; sed -n '/^int main(/,$p' $g; } > /tmp/rlf/src/m.cpp
for k in e f b m; do
  ccache g++-12 -std=c++20 -O1 -w -fopenmp-simd -ffp-contract=off -I"$root" -c /tmp/rlf/src/$k.cpp -o /tmp/rlf/src/$k.o
  g++-12 /tmp/rlf/src/$k.o "$out.lib/libqdVerifier.so.1" -Wl,-rpath,"$out.lib" -lEGL -lGL -lGLU -o "$out.$k"
done
