// hardly: mesh tools whose axis turns by about a millionth on their way: volumes against the same way without a turn
#include "qdVerifierCore/src/recording/qdvRecordedEngine.h"
#include "qdVerifierUtil/src/moves/qdLinearMove.h"
#include "tests/qdVerifierCore/src/engine/programs/Program.h"
#include <cstdio>
using namespace Verifier; using namespace Verifier::Programs;
// Pushes a meshed cylinder once through a cube for each lean and turn, and compares the remaining
// volume with that of the pass that doesn't turn. For each lean the pass without a turn has to
// come first, as the others are measured against it.
int main()
{
    using Point = cadcam::qdTPoint3d<float>;
    int faults = 0, all = 0;
    for (const Vector lean : {Vector{0, 0, 1}, Vector{1, 0, 1}, Vector{0.3, 0.5, 1}, Vector{-0.2, 0.7, 0.4}})
    for (int i = 0; i < 60; ++i)
    {
        // Turns go from 0.71 to 1.29 millionths in steps of a hundredth, so they lie on both sides
        // of one millionth.
        const double turn = i == 0 ? 0 : 0.7e-6 + i * 1e-8;
        qdvRecordedEngine engine;
        engine.ForceDataModel(VerifierUtil::QDV_FM_DEXELBLOCK);
        engine.SetPrecision(0.5f);
        engine.SetStockCube({0, 0, 0}, {16, 16, 16}, {0, 0, 0}, {16, 16, 16});
        engine.SetTool(Mill().Line({3, 0}).Line({3, 20}).Line({0, 20}).AsMesh().Make(), 0);
        const auto frame = [](const Vector& tip, const Vector& axis) -> Frame { return {Point(tip), MATH::Quaternion<float>::FromDirection(Point(axis))}; };
        engine.SimulateMove(VerifierUtil::qdLinearMove(frame({-3, 8, 8}, lean), frame({19, 8, 8}, lean + Vector{0, turn, 0})));
        engine.OnSimulationEnded();
        // Static, so it survives from i = 0 to the other passes; each lean sets it anew.
        static double whole;
        const double volume = engine.GetCurrentStockVolume();
        if (i == 0) whole = volume;
        ++all;
        // So small a turn should hardly change the volume, so more than 1 cubic unit counts as a
        // fault.
        if (std::abs(volume - whole) > 1) ++faults, std::printf("lean %g %g %g turn %g: %g instead of %g\n", lean.x, lean.y, lean.z, turn, volume, whole);
    }
    std::printf("%d of %d\n", faults, all);
}
