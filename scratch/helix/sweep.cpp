/*
 * Feeds the sweep of an upright solid directly, with no engine, and prints the times and heights
 * it finds for points of a few rows. The arc is halved, and both halves are asked about the same
 * points.
 */
#include "qdVerifierCore/SolidIntersection/src/swept/qdvUprightSweep.h"
#include "qdVerifierCore/src/recording/qdvRecordedEngine.h"
#include <cstdio>
#include <numbers>
using namespace Verifier::SI;
int main()
{
    // a cylinder of radius 2 and height 16 on the arc of the program, in two pieces
    qdvConvexSolid solid(std::vector<qdvConvexSolid::Disc>{{2, 0}, {2, 16}}, {{0, 0}});
    for (int piece = 0; piece < 2; ++piece)
    {
        const double a0 = 98.13, a1 = 143.13, r = 14.1421;
        // As t goes from 0 to 1 the solid turns 45 degrees about (6, 2) and sinks from 11 to 7.
        const auto at = [&](double t) { const double a = (a0 + t * (a1 - a0)) * std::numbers::pi / 180; return qdvUprightSweep::Vector(6 + r * cos(a), 2 + r * sin(a), 3 - 4 * t + 8); };
        qdvUprightSweep s; s.SetWay(solid, {0, 0, 1}, at(piece / 2.), at(piece / 2. + .5), false, 1 / r);
        qdvUprightSweep::Lane columns{0, 1, 2, 3};
        for (double y : {12., 13., 14., 15.}) { qdvUprightSweep::Ends e; s.FindEnds(s.GetRow(y), columns.data(), 4, {-1e30, 1e30}, false, e); for (int i = 0; i < 3; ++i) printf("piece %d %d %g: time %.3f height %.3f\n", piece, i, y, e.times[i], e.heights[i]); }
    }
}
