set -e
g=/work/desk/boardlook/gallery.cpp; l=/work/desk/looker
a=$(grep -n '^const std::vector<Job> kJobs{' $g | cut -d: -f1); b=$(grep -n '^    {"b01"' $g | cut -d: -f1)
{ head -$((a-1)) $g
  echo 'void Ledge(Host& h, float w, float high);'
  sed '/^const std::vector<Job> kJobs{/,$d' $l/everyday.inc
  sed '/^const std::vector<Job> kMonday{/,$d' $l/monday.inc
  sed -n '/^const std::vector<Job> kJobs{/,$p' $l/everyday.inc | sed '$d'
  sed -n '/^const std::vector<Job> kMonday{/,$p' $l/monday.inc | sed '1d;$d'
  cat /work/desk/steps/steps.inc; sed -n "$b,\$p" $g; } > p.src/gallery.cpp
cat >> p.src/gallery.cpp <<'END'
void Ledge(Host& h, float w, float high) { Plain(h, {100, 80, 14}); const Outline o{{25, 15, 0}, {85, 31, 0}, {75, 68, 0}, {15, 52, 0}}; h.Use(End(12), 0), h.Around(o, 6 + w, 3), h.Around(o, 14, 3); h.Use(End(10), 1), h.Around(o, 5, 3 + high); }
END
python3 - <<'E2'
p='p.src/gallery.cpp'; s=open(p).read()
s=s.replace("glOrtho(-w, w, -h, h, -depth, depth);", """{ double x = W / 2, y = H / 2, f = 1; if (const char* z = std::getenv("ZOOM")) std::sscanf(z, "%lf,%lf,%lf", &x, &y, &f); const double cx = w * (2 * x / W - 1), cy = h * (1 - 2 * y / H); glOrtho(cx - w / f, cx + w / f, cy - h / f, cy + h / f, -depth, depth); }""")
s=s.replace("host.e->OnSimulationEnded();","host.e->OnSimulationEnded(); if (std::getenv(\"SPIN\")) host.e->SetTurningSpindleMode(VerifierUtil::TURNING_SPINDLE_ON);")
open(p,'w').write(s)
E2
ccache g++-12 -std=c++20 -O1 -w -fopenmp-simd -ffp-contract=off -I/work/collars -c p.src/gallery.cpp -o p.o
g++-12 p.o main.lib/libqdVerifier.so.1 -Wl,-rpath,/tmp/collars/main.lib -lEGL -lGL -lGLU -o p
g++-12 -O2 -w -std=c++20 /work/desk/runouts/crops.cpp -o crops; g++-12 -O2 -w -std=c++20 /work/desk/gallery/differ.cpp -o differ
