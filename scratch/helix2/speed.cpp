// speed.cpp KIND SPACING DROP [PIECES]: a helix for count.sh; 0 flat, 1 ball, 2 rounded, 3 tapered
#include "tests/qdVerifierCore/src/engine/programs/Move.h"
#include "qdVerifierCore/src/recording/qdvRecordedEngine.h"
using namespace Verifier; using namespace Verifier::Programs;
int main(int c, char** v)
{
    const int kind = atoi(v[1]);
    // All four are 4 wide and 30 high and differ in their lower part alone: kind 2 has a corner of
    // radius 1, kind 3 widens from 2 to 4 over the lowest 12.
    const Mill mill = kind == 0 ? Mill().Line({4, 0}).Line({4, 30}).Line({0, 30}) : kind == 1 ? Mill().Arc({0, 4}, {4, 4}, false).Line({4, 30}).Line({0, 30})
        : kind == 2 ? Mill().Line({3, 0}).Arc({3, 1}, {4, 1}, false).Line({4, 30}).Line({0, 30}) : Mill().Line({2, 0}).Line({4, 12}).Line({4, 30}).Line({0, 30});
    qdvRecordedEngine engine; engine.ForceDataModel(VerifierUtil::QDV_FM_FIELD); engine.SetPrecision(atof(v[2]));
    engine.SetStockCube({0, 0, 0}, {40, 40, 25}, {}, {}); engine.SetTool(mill.Make(), 0);
    // A positive third argument goes down: 17 over these 8.5 turns sinks 2 a turn.
    engine.CircularSweepCut({{26, 20, 25}, {}}, 360 * 8.5f, {20, 20, 25}, {0, 0, 1}, -atof(v[3]), 0);
}
