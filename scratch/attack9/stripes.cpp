// stripes MODEL NAILS WIDTH ANGLE SIZE: a face in narrow stripes of two tools; time and memory of the first picture and of those after small changes
#include "api/qdVerifier.h"
#include "tests/api/MillingHost.h"
#include "qdVerifierUtil/src/interface/qdvAbstractRenderer.h"
#include "qdVerifierUtil/src/interface/qdDrawingTypes.h"
#include <set>
#include <chrono>
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <sys/resource.h>
using H = MillingHost;
// Cuts a square face in parallel stripes with two end mills, the first three times as wide as the
// second, and prints the time and peak memory up to the first picture, then the time of ten small
// cuts with a picture after each. The renderer R keeps no geometry; it adds up triangles and lines
// and collects distinct green values as its count of colours. Cuts are buffered for one tool and
// simulated before the next tool is set.
struct R : VerifierUtil::qdvAbstractRenderer { void DeleteGroup(std::uint32_t) override {} void UpdateTriangles(std::uint32_t, const VerifierUtil::qdvRenderTriangle* a, std::size_t n, const VerifierUtil::qdvRenderAttributeArrays&) override { t += n; for (std::size_t i = 0; i < n; ++i) c.insert(a[i].colors[0].green); } void UpdateLines(std::uint32_t, const VerifierUtil::qdvRenderLine*, std::size_t n) override { l += n; } std::size_t t = 0, l = 0; std::set<float> c; };
// This is processor time summed over all threads of the process, not elapsed time.
double Now() { timespec t; clock_gettime(CLOCK_PROCESS_CPUTIME_ID, &t); return t.tv_sec + 1e-9 * t.tv_nsec; }
int main(int, char** v)
{
    const auto model = std::array{VerifierUtil::QDV_FM_FIELD, VerifierUtil::QDV_FM_DEXELBLOCK, VerifierUtil::QDV_FM_EXTFIELD}[atoi(v[1])];
    const float nails = atof(v[2]), width = atof(v[3]), a = atof(v[4]), size = atof(v[5]), deep = atof(v[6]);
    H h({0, 0, 0}, {size, size, 5}, nails, model); auto& e = *h.engine;
    double t = Now();
    for (int tool = 0; tool < 2; ++tool)
    {
        e.SetTool(h.MakeEndMill(tool ? width : width * 3, 30), tool + 1);
        // The start and end lie one size outside the face so that slanted stripes still reach its
        // corners. With width 1 the paths are 2 apart: the 3 wide tool overlaps itself, the 1 wide
        // tool leaves strips between its paths.
        for (float y = -size; y < 2 * size; y += 2 * width) e.BufferedCut(h.At(-5, y - a * 5, 4 - tool * deep), h.At(size + 5, y + a * size, 4 - tool * deep));
        std::vector<VerifierUtil::VerificationResult> r; e.SimulateBufferedCuts(r);
    }
    std::printf("cut %.2f", Now() - t); e.SetDrawMode(VerifierUtil::WorkpieceDrawModes(2)); R p; t = Now(); e.Render(&p); rusage u; getrusage(RUSAGE_SELF, &u);
    // On Linux ru_maxrss is in kilobytes and is the peak of the whole run, so it includes the
    // cutting. The counts are printed here because later renders add to them.
    std::printf(" first %.2f s, %zu colors, %zu triangles, %zu lines, %ld MB", Now() - t, p.c.size(), p.t, p.l, u.ru_maxrss / 1024); t = Now();
    // The comma makes the render part of the loop body, so each short cut is followed by its own
    // picture.
    for (int i = 0; i < 10; ++i) e.Cut(h.At(size / 2 + i, size / 2, 3.99f), h.At(size / 2 + i + 1, size / 2, 3.99f)), e.Render(&p);
    std::printf(", ten more %.2f s\n", Now() - t);
}
