// probe NAILS: nails that a helix takes and the circle at its end doesn't
#include "tests/qdVerifierCore/src/engine/programs/Nail.h"
#include "qdVerifierCore/src/recording/qdvRecordedEngine.h"
#include "tools/mills/qdEndMill.h"
#include "tools/revolved/qdRevolvedPartBuilders.h"
#include <cstdio>
using namespace Verifier;
int main(int, char** argv)
{
    constexpr auto M = measures::qdMeasurable::Units::Metric;
    qdvRecordedEngine e;
    e.ForceDataModel(VerifierUtil::QDV_FM_FIELD);
    e.SetPrecision(atof(argv[1]));
    e.SetStockCube({0, 0, 0}, {40, 40, 25}, {}, {});
    e.SetTool(misc::MakeAutoPointer<cadcam::qdEndMill>(8, cadcam::MakeCylinderHolder(40, 30, M), 80, 60, cadcam::MakeCylinderArbor(8, 5, M), M), 3);
    // 3060 degrees are 8.5 turns, over which the tool falls 17, so 2 a turn, from 25 down to 8.
    e.BufferedCircularSweepCut({{26, 20, 25}, {}}, 360 * 17 / 2.f, {20, 20, 25}, {0, 0, 1}, -17, 0);
    // Two half circles make the full turn at 8, the height where the helix ends.
    e.BufferedCircularCut({{26, 20, 8}, {}}, {{14, 20, 8}, {}}, {20, 20, 8}, {0, 0, 1});
    e.BufferedCircularCut({{14, 20, 8}, {}}, {{26, 20, 8}, {}}, {20, 20, 8}, {0, 0, 1});
    std::vector<VerifierUtil::VerificationResult> r;
    e.SimulateBufferedCuts(r);
    // Nails cut to the floor at 8 or left at the top at 25 are passed over. The wall stands at 10,
    // the path's radius 6 plus 4 for the tool, so a negative distance lies inside the hole.
    for (const auto& n : Programs::ReadNails(e, {}))
        if (n.points[1] > 8.001 && n.points[1] < 24.99)
            std::printf("%g %g: height %g, distance from the wall %g\n", n.foot.x, n.foot.y, n.points[1], std::hypot(n.foot.x - 20, n.foot.y - 20) - 10);
}
