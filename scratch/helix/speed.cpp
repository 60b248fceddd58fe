/*
 * Measures how long ten helical sweeps take, repeated 20 times, for a flat and a ball mill, level
 * and falling. The engine is built anew in each repeat, so its setup is part of the time.
 */
#include "tests/qdVerifierCore/src/engine/programs/Move.h"
#include "qdVerifierCore/src/recording/qdvRecordedEngine.h"
#include <cstdio>
#include <ctime>
using namespace Verifier;
using namespace Verifier::Programs;
int main()
{
    for (int ball = 0; ball < 2; ++ball) for (float drop : {0.f, -17.f})
    {
        const clock_t t = clock();
        for (int k = 0; k < 20; ++k)
        {
            qdvRecordedEngine engine;
            engine.ForceDataModel(VerifierUtil::QDV_FM_FIELD);
            engine.SetPrecision(0.2);
            engine.SetStockCube({0, 0, 0}, {40, 40, 25}, {}, {});
            engine.SetTool(ball ? Mill().Arc({0, 4}, {4, 4}, false).Line({4, 30}).Line({0, 30}).Make() : Mill().Line({4, 0}).Line({4, 30}).Line({0, 30}).Make(), 0);
            // The starts go down from 25 to 21.4 in steps of 0.4, so a later sweep still finds
            // material under the one before.
            for (int i = 0; i < 10; ++i) engine.CircularSweepCut({{26, 20, 25 - i * 0.4f}, {}}, 360 * 8.5f, {20, 20, 25}, {0, 0, 1}, drop, 0);
        }
        printf("%s drop %g: %.0f ms\n", ball ? "ball" : "flat", drop, 1000. * (clock() - t) / CLOCKS_PER_SEC);
    }
}
