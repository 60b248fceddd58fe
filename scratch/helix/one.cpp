/*
 * Cuts one falling arc through a block with an upright mill whose side bulges, then prints the
 * foot and the height at index 1 of the nails in one corner.
 */
#include "tests/qdVerifierCore/src/engine/programs/Nail.h"
#include "tests/qdVerifierCore/src/engine/programs/Mill.h"
#include "qdVerifierCore/src/recording/qdvRecordedEngine.h"
#include <cstdio>
using namespace Verifier;
using namespace Verifier::Programs;
int main()
{
    qdvRecordedEngine engine;
    engine.ForceDataModel(VerifierUtil::QDV_FM_FIELD);
    engine.SetPrecision(1);
    engine.SetStockCube({0, 0, 0}, {16, 16, 16}, {0, 0, 0}, {16, 16, 16});
    // The side is an arc of radius 23, so the mill widens from 2 at both ends to -19.56 + 23 =
    // 3.44 at height 8.
    engine.SetTool(Mill().Line({2, 0}).Arc({-19.5638587, 8}, {2, 16}, false).Line({0, 16}).Make(), 0);
    engine.CircularCut({{4, 16, 3}, MATH::Quaternion<float>::FromDirection({0, 0, 1})}, {{-5.3137085, 10.4852814, -1}, MATH::Quaternion<float>::FromDirection({0, 0, 1})}, {6, 2, 1}, {0, 0, 1});
    engine.GetCurrentStockVolume();
    for (auto& n : ReadNails(engine, {})) if (n.foot.x < 5 && n.foot.y > 9) printf("%.0f %.0f: %.3f\n", n.foot.x, n.foot.y, n.points[1]);
}
