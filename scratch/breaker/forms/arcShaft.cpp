/*
 * Cuts one arc of 231.3 degrees into a cube of 16 with two turned mills, one after the other on
 * new engines, and prints for each a map of the nails' heights in characters.
 */
#include "qdVerifierCore/src/recording/qdvRecordedEngine.h"
#include "qdVerifierUtil/src/interface/qdExperimentalMethods.h"
#include "tests/qdVerifierCore/src/engine/programs/Mill.h"
#include "tests/qdVerifierCore/src/engine/programs/Move.h"
#include "tests/qdVerifierCore/src/engine/programs/Nail.h"
#include "tests/qdVerifierCore/src/engine/programs/Program.h"
#include "qdVerifierCore/src/recording/qdvRecordedEngine.h"
#include <cstdio>
using namespace Verifier; using namespace Verifier::Programs;
int main(int argc, char** argv)
{
    for (int top = 0; top < 1; ++top)
    for (int part : {1,15}) {
    qdvRecordedEngine engine;
engine.ForceDataModel(VerifierUtil::QDV_FM_FIELD);
engine.SetPrecision(0.2);
engine.SetCuttingTolerance(0.05);
std::puts("bull");engine.SetStockCube({0, 0, 0}, {16, 16, 16}, {0, 0, 0}, {16, 16, 16});
// Outlines run from the floor up to the axis at the top. The second has a side arc of radius 60
// that bulges from 1.657 to about 1.776 at height 3.784.
auto mill = part == 1 ? Mill().Line({1.2, 0}).Arc({1.2, 0.457}, {1.657, 0.457}, false).Line({1.657, 13.943}).Line({0, 13.943}) : Mill().Line({1.657, 0}).Arc({-58.223559, 3.784}, {1.657, 7.568}, false).Line({1.657, 13.943}).Line({0, 13.943});
if (top) mill.Top(2, 2.233, 16.958).Top(4, 2.901, 3.38).Top(8, 6.454, 5.884);
engine.SetTool(mill.Make(), 0);
VerifierUtil::qdvToolBehavior b{};
engine.SetToolBehavior(MakeBehavior(1, part == 15 ? 238 : 0, false), false);
engine.CircularSweepCut({{12.743, 6.719, 0.608}, MATH::Quaternion<float>::FromDirection({0, 0, 1})}, 231.3, {12.251, 11.698, 15.512}, {0, 0, 1}, 0, 0);

// A new line starts where y changes. points[1] is the top of the lowest stretch, so each nail
// needs two ends: a dot is uncut, # above 7, + above 0.7, and 0 is the mill's floor at 0.608 or
// lower.
engine.GetCurrentStockVolume(); double y = -1; for (auto& nail : ReadNails(engine, {0,0,0})) { if (nail.foot.y != y) std::puts(""); y = nail.foot.y; std::putchar(nail.points[1] > 15.9 ? 46 : nail.points[1] > 7 ? 35 : nail.points[1] > .7 ? 43 : 48); }
    }
}
