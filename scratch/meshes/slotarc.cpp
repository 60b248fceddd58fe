/*
 * Measures how much a thin mill takes from a 16-unit cube along nine moves, each at two precisions
 * and with a flat and a rounded tip. Every one of the 36 cases gets a fresh engine, so none sees
 * an earlier cut. The amount taken is the cube's 16^3 = 4096 less the stock left.
 */
#include "tests/qdVerifierCore/src/engine/programs/DrawProgram.h"
#include "tests/qdVerifierCore/src/engine/programs/Mill.h"
#include "qdVerifierCore/src/recording/qdvRecordedEngine.h"
#include "qdVerifierCore/src/workpiece/qdvWorkpiece.h"
#include <cstdio>
using namespace Verifier; using namespace Verifier::Programs;
using F = qdvToolTrace;
int main()
{
  for (int kind = 0; kind < 9; ++kind) for (float p : {1.0f, 0.5f}) for (int ball = 0; ball < 2; ++ball)
  {
    qdvRecordedEngine e; e.ForceDataModel(VerifierUtil::QDV_FM_FIELD); e.SetPrecision(p); e.SetCuttingTolerance(0.05f); e.SetStockCube({0, 0, 0}, {16, 16, 16}, {0, 0, 0}, {16, 16, 16});
    Mill m = ball ? Mill().Arc({0, 1}, {1, 1}, false).Line({1, 38}).Line({0, 38}) : Mill().Line({1, 0}).Line({1, 38}).Line({0, 38});
    e.SetTool(m.Make(), 0);
    const MATH::Quaternion<float> up = MATH::Quaternion<float>::FromDirection({0, 0, 1});
    if (kind == 0) e.Cut({{2, 3, 2}, up}, {{2, 21, 2}, up});
    if (kind == 1) e.Cut({{2, 3, 2}, up}, {{2, 21, -2}, up});
    if (kind == 2) e.CircularSweepCut({{2, 3, 2}, up}, 90, {5, 14, 9}, {1, 0, 0}, 0, 0);
    if (kind == 3) e.CircularSweepCut({{2, 3, 10}, up}, 60, {2, 8, 9}, {1, 0, 0}, 0, 0);
    // The same sweep as kind 2: the centres differ only along the axis of rotation.
    if (kind == 4) e.CircularSweepCut({{2, 3, 2}, up}, 90, {2, 14, 9}, {1, 0, 0}, 0, 0);
    if (kind == 5) e.CircularSweepCut({{2, 3, 2}, up}, 10, {2, 14, 9}, {1, 0, 0}, 0, 0);
    if (kind == 6) e.CircularSweepCut({{2, 3, 2}, up}, 45, {2, 14, 9}, {1, 0, 0}, 0, 0);
    if (kind == 7) e.CircularSweepCut({{2, 3, 4}, up}, 45, {2, 14, 19}, {1, 0, 0}, 0, 0);
    // Kind 6 with x and y swapped; mirroring reverses the sense of rotation, hence the negative
    // angle, and the two volumes can be compared.
    if (kind == 8) e.CircularSweepCut({{3, 2, 2}, up}, -45, {14, 2, 9}, {0, 1, 0}, 0, 0);
    e.OnSimulationEnded();
    std::printf("kind %d p %g ball %d volume taken %.4f\n", kind, p, ball, 4096 - e.GetCurrentStockVolume());
  }
}
