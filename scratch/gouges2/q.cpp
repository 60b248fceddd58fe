/*
 * Times the gouge list on a large surface in CPU seconds: first after many buffered ball cuts,
 * then after a hole, then after small cuts near the hole and far from it. The clock counts the
 * whole process, so work spread over threads adds up.
 */
#include "Host.h"
#include <chrono>
int main(int c, char** v)
{
  const int n = atoi(v[1]);
  auto now = [] { timespec t; clock_gettime(CLOCK_PROCESS_CPUTIME_ID, &t); return t.tv_sec + t.tv_nsec * 1e-9; };
  for (auto m : kModels)
  {
    Host h({0, 0, 0}, {200, 200, 40}, 0.5f, m);
    h.engine->SetTarget(Box({0, 0, 0}, {200, 200, 20}), true);
    h.engine->SetTool(h.MakeBallMill(10), 5);
    double t = now();
    std::vector<VerifierUtil::VerificationResult> results;
    // Each row has 200 unit moves; 2000 moves make 10 rows that lie 20 apart. The count must be at
    // least 200, because n / 200 is a divisor.
    for (int i = 0; i < n; ++i) { float y = 200.f * (i / 200) / (n / 200); h.engine->BufferedCut(h.At(i % 200, y, -6.f), h.At(i % 200 + 1, y, -6.f)); }
    h.engine->SimulateBufferedCuts(results);
    std::printf("%s %d moves %.2f s\n", Name(m), n, now() - t); t = now();
    h.engine->GetGougeList();
    std::printf("  first list %.3f s\n", now() - t); t = now();
    h.engine->Cut(h.At(100, 100, 50), h.At(100, 100, -10));
    h.engine->SetTool(h.MakeEndMill(6, 60), 6);
    t = now();
    std::size_t s = h.engine->GetGougeList().size();
    std::printf("  with hole %.3f s (%zu)\n", now() - t, s); t = now();
    for (int i = 0; i < 10; ++i) { h.engine->Cut(h.At(100 + i, 100, 50), h.At(100 + i, 100, -10)); h.engine->GetGougeList(); }
    std::printf("  ten more, each %.3f s\n", (now() - t) / 10); t = now();
    for (int i = 0; i < 10; ++i) { h.engine->Cut(h.At(20 + i, 20, 21), h.At(20 + i, 20, 19)); h.engine->GetGougeList(); }
    std::printf("  ten elsewhere, each %.3f s\n", (now() - t) / 10); t = now();
  }
}
