#!/usr/bin/env bash
# hosts.sh LIBRARY OUT [ROOT]: one program with the jobs f g e q u x m r and t (thin.inc) against a copy of a library
set -e
lib=$1 out=$2 root=${3:-/work/thin} d=/work/desk g=/work/desk/gallery/gallery.cpp src=/tmp/thin.src
mkdir -p "$out.lib" $src; cp -L "$lib" "$out.lib/libqdVerifier.so.1"
body() { awk -v p="$2" 'f&&/^};/{exit} f{print} index($0,"const std::vector<Job> " p "{")==1{f=1}' "$1"; }
head1() { sed "/^const std::vector<Job> $2{/,\$d" "$1"; }
{ head1 $g kJobs; cat $d/fieldlook/extra.inc; head1 $d/looker/everyday.inc kJobs; head1 $d/looker/monday.inc kMonday; head1 $d/thin/thin.inc kThin
  echo 'const std::vector<Job> kJobs{'; body $g kJobs | sed '/^    {"b01"/,$d'; body $d/fieldlook/jobs.inc kJobs; body $d/looker/everyday.inc kJobs
  body $d/looker/monday.inc kMonday; body $d/thin/thin.inc kThin; echo '};'; sed -n '/^int main(/,$p' $g; } > $src/all.cpp.new
cmp -s $src/all.cpp.new $src/all.cpp || mv $src/all.cpp.new $src/all.cpp
ccache g++-12 -std=c++20 -O1 -w -fopenmp-simd -ffp-contract=off -I"$root" -c $src/all.cpp -o $src/all.o
g++-12 $src/all.o "$out.lib/libqdVerifier.so.1" -Wl,-rpath,"$out.lib" -lEGL -lGL -lGLU -o "$out"
