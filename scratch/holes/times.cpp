/*
 * Measures the time and peak memory of a long buffered milling job, of the first list of gouges
 * after it, and of ten more holes with the list fetched after each. The first list is timed apart,
 * since it follows the whole job, while a later one follows a single cut.
 */
#include "Host.h"
#include <chrono>
#include <sys/resource.h>
// times MODEL MOVES KIND: the list after each cut. KIND 0: part set too deep (face milled through everything);
// 1: target with thin plates lying above each other, drilled; 2: thin upright ribs cut through
int main(int c, char** v)
{
    const int m = atoi(v[1]), n = atoi(v[2]), kind = atoi(v[3]);
    auto now = [] { return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count(); };
    // Linux gives ru_maxrss in kilobytes, and as a peak, so the figure never falls.
    auto mb = [] { rusage r; getrusage(RUSAGE_SELF, &r); return r.ru_maxrss / 1024; };
    Host h({0, 0, 0}, {200, 200, 40}, 0.5f, kModels[m]);
    std::vector<std::pair<Point, Point>> boxes;
    if (kind == 0) boxes = {{{0, 0, 0}, {200, 200, 20}}};
    if (kind == 1) for (float z = 1; z < 38; z += 1) boxes.push_back({{10, 10, z}, {190, 190, z + 0.5f}});
    if (kind == 2) for (float x = 0; x < 200; x += 2) boxes.push_back({{x, 10, 0}, {x + 0.8f, 190, 20}});
    h.engine->SetTarget(Boxes(boxes), kind != 1);
    h.engine->SetTool(h.MakeBallMill(10), 5);
    double t = now();
    std::vector<VerifierUtil::VerificationResult> results;
    const int rows = 400;
    // Needs at least 400 moves, as per is a divisor below.
    const int per = n / rows;
    // At 39 the mill passes above the highest plate, which ends at 37.5.
    const float low = kind == 1 ? 39 : -6;
    for (int i = 0; i < n; ++i)
    {
        const float y = 150.f * (i / per) / rows, x = 200.f * (i % per) / per;
        // Kind 2 changes every 20 rows between 21, just above the ribs, and -6, right through
        // them.
        const float z = kind == 0 ? low : kind == 1 ? low : (i / per % 40 < 20 ? 21 : -6);
        h.engine->BufferedCut(h.At(x, y, z), h.At(x + 200.f / per, y, z));
    }
    h.engine->SimulateBufferedCuts(results);
    std::printf("%s kind %d, %d moves simulated in %.2f s, %ld MB\n", Name(kModels[m]), kind, n, now() - t, mb());
    t = now();
    std::size_t s = h.engine->GetGougeList().size();
    std::printf("  first list %.3f s (%zu) %ld MB\n", now() - t, s, mb());
    h.engine->SetTool(h.MakeEndMill(6, 60), 6);
    double cuts = 0, lists = 0, most = 0;
    const int times = 10;
    for (int i = 0; i < times; ++i)
    {
        // The milled rows end short of y = 150, so holes at 170 meet material that the ball mill
        // left alone; kind 1 drills through the middle of the plates.
        t = now(); h.engine->Cut(h.At(100 + 6 * i, kind == 1 ? 100 : 170, 50), h.At(100 + 6 * i, kind == 1 ? 100 : 170, -10)); cuts += now() - t;
        t = now(); s = h.engine->GetGougeList().size(); lists += now() - t; most = std::max(most, now() - t);
    }
    std::printf("  ten more holes, each cut %.4f s, list %.4f s, most %.4f (%zu) %ld MB\n", cuts / times, lists / times, most, s, mb());
}
