#!/usr/bin/env bash
# hosts.sh: the jobs of judgeA, judgeC, judgeD and all older ones on height fields, as programs in /tmp/sg; run them with LD_LIBRARY_PATH=/tmp/sg/NAME
set -e
w=/work/sight; mkdir -p /tmp/sg/main; cp -n /tmp/judgeD/lib/libqdVerifier.so.1 /tmp/sg/main/
one() { ccache g++-12 -std=c++20 -O1 -w -fopenmp-simd -ffp-contract=off -I$w -c "$2" -o /tmp/sg/$1.o && g++-12 /tmp/sg/$1.o -L/tmp/sg/main -l:libqdVerifier.so.1 -lEGL -lGL -lGLU -o /tmp/sg/$1; }
for j in D C A; do one job$j /work/desk/judge$j/judge.cpp; done
sed -n '/^body()/,/^  echo .const/p' /work/desk/fillets2/hosts.sh > /dev/null
d=/work/desk; g=$d/gallery/gallery.cpp; own=/tmp/sg/all.src; mkdir -p "$own"
body() { awk 'f&&/^};/{exit} f{print} /^const std::vector<Job> k(Jobs|Monday|Thin)\{/{f=1}' $1; }
a=$(grep -n '^const std::vector<Job> kJobs{' $g | cut -d: -f1); c=$(awk -v a=$a 'NR>a && /^};/{print NR; exit}' $g)
{ head -$((a-1)) $g; cat $d/fieldlook/extra.inc; sed '/^const std::vector<Job> kJobs{/,$d' $d/looker/everyday.inc
  sed '/^const std::vector<Job> kJobs{/,$d' $d/narrow/steps.inc | sed -n '/^void Step/,$p'
  sed '/^const std::vector<Job> kMonday{/,$d' $d/looker/monday.inc; sed '/^const std::vector<Job> kThin{/,$d' $d/thin/thin.inc
  echo 'const std::vector<Job> kJobs{'; body $g | sed '/^    {"b01"/,$d'; body $d/fieldlook/jobs.inc; body $d/looker/everyday.inc
  body $d/narrow/steps.inc | sed -n '/^    {"s/,$p'; body $d/looker/monday.inc; cat $d/ears/jobs.inc; body $d/thin/thin.inc | sed 's/^    {"t0/    {"n0/'; tail -n +$c $g; } > "$own/all.cpp"
one all "$own/all.cpp"
