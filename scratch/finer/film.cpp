/*
 * Cuts one short move into a small cube of stock under twelve settings and prints the nails near
 * one spot, so that their heights can be compared. The settings combine rapid mode, the y at which
 * the move starts, and the behaviour of the tool. The cut is only buffered at first, so the
 * simulation has to run before the nails are read.
 */
#include <bits/stdc++.h>
#include "qdVerifierCore/src/recording/qdvRecordedEngine.h"
#include "tests/qdVerifierCore/src/engine/programs/DrawProgram.h"
#include "tests/qdVerifierCore/src/engine/programs/Mill.h"
#include "tests/qdVerifierCore/src/engine/programs/Nail.h"
using namespace Verifier; using namespace Verifier::Programs; using Q = MATH::Quaternion<float>;
int main(int c, char** w)
{
    for (int rapid = 0; rapid < 2; ++rapid) for (float y : {-493.f, -492.99999f, -492.9999f}) for (int behaviour : {0, 14})
    {
    // A new engine for each setting, so no cut or mode carries over from the one before.
    qdvRecordedEngine engine; std::vector<VerifierUtil::VerificationResult> results;
engine.ForceDataModel(VerifierUtil::QDV_FM_DEXELBLOCK);
engine.SetPrecision(0.5);
engine.SetCuttingTolerance(0.05);
engine.SetSafetyDistance(1.5);
engine.SetStockCube({1000.07175, -499.928251, 2000.07175}, {1015.92825, -484.071749, 2015.92825}, {1000.07175, -499.928251, 2000.07175}, {1015.92825, -484.071749, 2015.92825});
engine.SetTool(Mill().Arc({0, 2}, {2, 2}, false).Line({2, 28}).Line({0, 28}).Make(), 0);
engine.SetToolBehavior(MakeBehavior(1, behaviour, false), false);
engine.SetRapidMode(rapid);
// Both ends have the same direction, so the tool shifts without turning.
engine.BufferedCut({{1005.00001, y, 2006}, Q::FromDirection({1, -0, 1})}, {{1019, -493, 2006}, Q::FromDirection({1, -0, 1})});
engine.SimulateBufferedCuts(results);
engine.OnSimulationEnded();
    printf("rapid %d y %.6f behaviour %d:\n", rapid, y, behaviour);
    for (auto& n : ReadNails(engine, {1000, -500, 2000})) if (n.direction == 0 && std::abs(n.foot.y - 5.0019) < .01 && std::abs(n.foot.z - 12.3883) < .01) { for (double p : n.points) printf(" %.5f", p); puts(""); }
    }
}
