/*
 * Checks the height field left by passes of a ball-ended mill against heights worked out from its
 * path. main makes the cuts, singly or buffered, and notes the ball's centre at both ends of each
 * move; then it takes the lowest reach of the ball at each grid node and prints those more than
 * 0.02 off.
 */
#include "qdVerifierCore/src/nails/GridRows.h"
#include "qdVerifierCore/src/recording/qdvRecordedEngine.h"
#include "qdVerifierCore/src/workpiece/qdvFieldWorkpiece.h"
#include "tests/qdVerifierCore/src/engine/programs/Move.h"
#include <cmath>
#include <cstdio>
#include <cstdlib>
using namespace Verifier; using Programs::Mill;
int main(int c, char** v)
{
    const int passes = c > 1 ? atoi(v[1]) : 3, first = c > 2 ? atoi(v[2]) : 0, last = c > 3 ? atoi(v[3]) : 90; const bool buffered = c > 4 ? atoi(v[4]) : 1;
    qdvRecordedEngine e; e.ForceDataModel(VerifierUtil::QDV_FM_FIELD); e.SetPrecision(0.2f); e.SetStockCube({0, 0, 0}, {40, 70, 32}, {}, {});
    e.SetTool(Mill().Arc({0, 3}, {3, 3}, false).Line({3, 60}).Line({0, 60}).Make(), 0);
    std::vector<std::array<double, 6>> ways; const double kPi = 3.14159265358979;
    for (int k = 0; k < passes; ++k) { const float x = 13 + 0.3f * k; cadcam::qdTPoint3d<float> old;
        // p is the tip, 3 below the ball's centre, which follows a half circle of radius 21 about
        // y = 35, z = 32: at i = 45 the tip is at y = 35, z = 8.
        for (int i = first; i <= last; ++i) { const float a = i * float(kPi) / 90; cadcam::qdTPoint3d<float> p{x, 35 - 21 * std::cos(a), 32 - 21 * std::sin(a) - 3};
            if (i > first) { buffered ? (void)e.BufferedCut({old, {}}, {p, {}}) : (void)e.Cut({old, {}}, {p, {}}); ways.push_back({old.x, old.y, old.z + 3., p.x, p.y, p.z + 3.}); } old = p; } }
    std::vector<VerifierUtil::VerificationResult> r; if (buffered) e.SimulateBufferedCuts(r);
    e.OnSimulationEnded();
    const qdvHeightField2d& f = dynamic_cast<qdvFieldWorkpiece&>(e.GetActiveWorkpiece()).GetHeightField(); int bad = 0;
    for (int y = 0; y <= 350; ++y) for (int x = 0; x <= 200; ++x) {
        const double X = x * .2, Y = y * .2; double low = 32;
        // Tries 201 places of the ball's centre along the move. q is negative where the ball
        // doesn't reach the node; if no place does, the stock's top at 32 stays.
        for (auto& w : ways) for (int s = 0; s <= 200; ++s) { const double t = s / 200., dx = X - w[0], dy = Y - (w[1] + t * (w[4] - w[1])), q = 9 - dx * dx - dy * dy; if (q >= 0) low = std::min(low, w[2] + t * (w[5] - w[2]) - std::sqrt(q)); }
        const double h = f.GetHeight(f.GetIndex(x, y)); if (std::abs(h - low) > 0.02) ++bad, printf("%.1f %.1f is %.4f should %.4f\n", X, Y, h, low); }
    printf("%d bad\n", bad);
}
