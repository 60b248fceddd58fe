/*
 * Times ReduceSurface on the surface of a block with ten slots of growing floor height. The slots
 * are cut first, the stock is flushed, and one surface is built from it and reduced at three
 * tolerances. Every run reduces its own copy, and three runs per tolerance show how much the times
 * vary.
 */
#include "qdVerifierCore/src/recording/qdvRecordedEngine.h"
#include "qdVerifierCore/src/triangulation/ReduceSurface.h"
#include "qdVerifierCore/src/triangulation/StockSurface.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"
#include "tests/qdVerifierCore/src/engine/programs/Mill.h"
#include <ctime>
#include <cstdio>
using namespace Verifier; using namespace Verifier::Programs;
int main()
{
    qdvRecordedEngine e; e.ForceDataModel(VerifierUtil::QDV_FM_DEXELBLOCK); e.SetPrecision(0.5); e.SetStockCube({0, 0, 0}, {100, 100, 30}, {}, {});
    e.SetTool(Mill().Line({4, 0}).Line({4, 50}).Line({0, 50}).Make(), 0);
    // Slots with i % 3 == 2 drift 6 in x, enough to run into the next one.
    for (int i = 0; i < 10; ++i) { float x = 5 + i * 10, z = 3 + 2 * i; e.Cut({{x, 5, 60}, {}}, {{x, 5, z}, {}}); e.Cut({{x, 5, z}, {}}, {{x + 3.f * (i % 3), 95, z}, {}}); e.Cut({{x, 95, z}, {}}, {{x, 95, 60}, {}}); }
    auto& stock = const_cast<qdvExtFieldWorkpiece&>(*e.GetActiveWorkpiece().FindExtended()); stock.FlushChanges();
    Dual::StockSurface s(stock, {0.025f, 1});
    for (float tol : {0.0025f, 0.05f, 0.5f})
        for (int k = 0; k < 3; ++k) { auto q = s.Get(); auto t = clock(); ReduceSurface(q, {tol, 0.5f}, 1); std::printf("%g: %zu -> %zu  %.0f ms\n", tol, s.Get().triangles.size(), q.triangles.size(), (clock() - t) / 1e3); }
}
