#include "qdVerifierCore/src/engine/StockCreator.h"

#include "qdVerifierCore/src/engine/qdvEngine.h"
#include "qdVerifierCore/src/workpiece/qdvWorkpiece.h"
#include "qdVerifierUtil/src/qdvInitStockCube.h"
#include "tests/GetError.h"

#include <gtest/gtest.h>

namespace
{
using namespace Verifier;
using VerifierUtil::qdvInitStockCube;
using Box = qdvWorkpiece::Box;

TEST(StockCreator, InstallsAStockWithTheParametersOfTheEngine)
{
    qdvEngine engine;
    engine.GetParameters().m_precision = 0.5f;
    EXPECT_TRUE(StockCreator(engine).TryCreate(qdvInitStockCube({0, 0, 0}, {100, 60, 40}), 0));
    EXPECT_EQ(engine.GetActiveWorkpiece().GetNailCountX(), 201);
    EXPECT_EQ(engine.GetActiveWorkpiece().GetNailCountY(), 121);
    EXPECT_EQ(engine.GetActiveWorkpiece().GetMaterialVolume(), 240010);
}

TEST(StockCreator, KeepsTheOldStockWhenTheNewOneCantBe)
{
    qdvEngine engine;
    StockCreator creator(engine);
    creator.Create(qdvInitStockCube({0, 0, 0}, {10, 10, 10}), 0);
    const qdvWorkpiece* const old = &engine.GetActiveWorkpiece();

    const auto create = [&](float size) { creator.Create(qdvInitStockCube({0, 0, 0}, {size, size, 1}), 0); };
    EXPECT_EQ(
        GetError([&] { create(1e9f); }), "Zorvex: Not enough main memory for stock model! Initialization canceled");
    engine.GetParameters().m_stockBoundingBox = Box({0, 0, 0}, {1e9f, 1e9f, 1});
    EXPECT_EQ(GetError([&] { create(10); }),
        "Zorvex: Not enough main memory for stock model in additive simulation mode! Initialization canceled! "
        "Please, check additive space box!");
    engine.GetParameters().m_dataModel = VerifierUtil::WorkpieceRepresentations(4);
    EXPECT_EQ(GetError([&] { create(10); }), "Specified an unsupported stock representation.");
    EXPECT_EQ(&engine.GetActiveWorkpiece(), old);
}

/// A stock whose making the host stops.
class CanceledStock : public VerifierUtil::qdvInitStockGeometry
{
public:
    explicit CanceledStock(const char* text) : qdvInitStockGeometry(Box({0, 0, 0}, {1, 1, 1})), m_text(text) {}

    void Accept(VerifierUtil::qdvInitStockGeometryVisitor&) const override { misc::ThrowException(m_text); }

private:
    const char* m_text;
};

TEST(StockCreator, LeavesNoStockWhenTheHostCancels)
{
    qdvEngine engine;
    StockCreator creator(engine);
    creator.Create(qdvInitStockCube({0, 0, 0}, {10, 10, 10}), 0);
    EXPECT_EQ(GetError([&] { creator.Create(CanceledStock("User canceled."), 0); }), "USER_BREAK");
    EXPECT_TRUE(engine.HasWorkpiece());

    EXPECT_FALSE(creator.TryCreate(CanceledStock("User canceled."), 0));
    EXPECT_FALSE(engine.HasWorkpiece());
    EXPECT_EQ(GetError([&] { creator.TryCreate(CanceledStock("Out of nails."), 0); }), "Out of nails.");
    EXPECT_NO_THROW(creator.Recreate());
}
} // namespace
