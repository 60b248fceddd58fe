#!/usr/bin/env bash
# hosts.sh OUT: all jobs on height fields (f g e q u x s m r t, and n: those of ../thin) in one program; run it with LD_LIBRARY_PATH=FOLDER of a library
set -e
d=/work/desk; g=$d/gallery/gallery.cpp; own=$1.src; mkdir -p "$own"
body() { awk 'f&&/^};/{exit} f{print} /^const std::vector<Job> k(Jobs|Monday|Thin)\{/{f=1}' $1; }
a=$(grep -n '^const std::vector<Job> kJobs{' $g | cut -d: -f1); c=$(awk -v a=$a 'NR>a && /^};/{print NR; exit}' $g)
{ head -$((a-1)) $g; cat $d/fieldlook/extra.inc; sed '/^const std::vector<Job> kJobs{/,$d' $d/looker/everyday.inc
  sed '/^const std::vector<Job> kJobs{/,$d' $d/narrow/steps.inc | sed -n '/^void Step/,$p'
  sed '/^const std::vector<Job> kMonday{/,$d' $d/looker/monday.inc; sed '/^const std::vector<Job> kThin{/,$d' $d/thin/thin.inc
  echo 'const std::vector<Job> kJobs{'; body $g | sed '/^    {"b01"/,$d'; body $d/fieldlook/jobs.inc; body $d/looker/everyday.inc
  body $d/narrow/steps.inc | sed -n '/^    {"s/,$p'; body $d/looker/monday.inc; cat $d/ears/jobs.inc; body $d/thin/thin.inc | sed 's/^    {"t0/    {"n0/'; tail -n +$c $g; } > "$own/all.cpp"
ccache g++-12 -std=c++20 -O1 -w -fopenmp-simd -ffp-contract=off -I/work/fieldshort -c "$own/all.cpp" -o "$own/all.o"
g++-12 "$own/all.o" -L/tmp/fs/main -l:libqdVerifier.so.1 -lEGL -lGL -lGLU -o "$1"
