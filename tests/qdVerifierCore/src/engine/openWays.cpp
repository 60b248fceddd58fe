#include "qdVerifierCore/src/recording/qdvRecordedEngine.h"
#include "qdVerifierCore/src/workpiece/qdvWorkpiece.h"
#include "qdVerifierUtil/src/interface/qdToolTypes.h"
#include "tests/qdVerifierCore/src/engine/programs/Move.h"

#include <gtest/gtest.h>

namespace
{
using namespace Verifier;
using Programs::Mill;

class Engine : public qdvRecordedEngine
{
public:
    /// What the last way has left for the next one.
    float CutOpenEnd()
    {
        qdvWorkpiece& stock = m_stock.GetForMoves();
        const float before = stock.GetMaterialVolume();
        m_stock.Settle();
        return before - stock.GetMaterialVolume();
    }
};

/// Hosts cut short moves one by one, which takes twice as long when each of them ends before the next one begins.
TEST(Moves, LeaveTheirEndsToTheNextOneWhateverHostsDoBetweenThem)
{
    for (const auto model : {VerifierUtil::QDV_FM_FIELD, VerifierUtil::QDV_FM_EXTFIELD})
    {
        Engine engine;
        engine.ForceDataModel(model);
        engine.SetPrecision(0.5f);
        engine.SetStockCube({0, 0, 0}, {40, 40, 20}, {}, {});
        engine.SetTool(Mill().Line({4, 4}).Line({4, 30}).Line({0, 30}).Make(), 0);
        engine.Cut({{10, 20, 15}, {}}, {{12, 20, 15.5f}, {}});
        VerifierUtil::VerificationResult result;
        engine.GetVerificationResult(result);
        engine.SetFeed(100);
        engine.SetMoveID(2);
        engine.SetCuttingTolerance(0.1f);
        engine.GetCurrentStockPrecision();
        static_cast<qdKinetraVerifier&>(engine).FindToolCollisionTime(
            MATH::Frame<float>{{12, 20, 15.5f}, {}}, MATH::Frame<float>{{13, 20, 15.5f}, {}}, 0.1f);
        EXPECT_GT(engine.CutOpenEnd(), 0);
        EXPECT_EQ(engine.CutOpenEnd(), 0);
    }
}
} // namespace
