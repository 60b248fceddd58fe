/*
 * Checks that a stock is made as its form asks, and what an engine is left with when making one
 * fails. A CreateStock that fails throws and the former stock stays, while a SetMesh that the user
 * stops throws nothing and leaves none. GetError gives the text of what was thrown.
 */
#include "qdVerifierCore/src/engine/StockCreator.h"

#include "qdVerifierCore/src/recording/qdvRecordedEngine.h"
#include "qdVerifierCore/src/workpiece/qdvWorkpiece.h"
#include "qdVerifierUtil/src/stocks/qdvInitStockCube.h"
#include "qdVerifierUtil/src/stocks/qdvInitStockMesh.h"
#include "tests/GetError.h"
#include "tests/foundation/ImpatientUser.h"
#include "tests/meshes/MeshTesting.h"

#include <gtest/gtest.h>

namespace
{
using namespace Verifier;
using VerifierUtil::qdvInitStockCube;
using Box = qdvWorkpiece::Box;

TEST(StockCreator, MakesStocksInTheFormThatIsWanted)
{
    // Each side has one nail more than steps of 0.5: 100 / 0.5 + 1 = 201 and 60 / 0.5 + 1 = 121.
    // The volume is 100 * 60 * 40.
    const auto stock = StockCreator(qdvParameters(), nullptr)
                           .Create({.precision = 0.5f}, qdvInitStockCube({0, 0, 0}, {100, 60, 40}), 0);
    EXPECT_EQ(stock->GetNailCountX(), 201);
    EXPECT_EQ(stock->GetNailCountY(), 121);
    EXPECT_EQ(stock->GetMaterialVolume(), 240000);
}

TEST(StockCreator, LeavesTheEngineItsStockWhenTheNewOneCantBe)
{
    qdvRecordedEngine engine;
    const auto create = [&](float size, const StockForm& form = {}) {
        engine.CreateStock(form, qdvInitStockCube({0, 0, 0}, {size, size, 1}), 0);
    };
    create(10);
    // Its address shows at the end whether the same object has outlasted all four failures.
    const qdvWorkpiece* const old = &engine.GetActiveWorkpiece();

    EXPECT_EQ(
        GetError([&] { create(1e9f); }), "Zorvex: Not enough main memory for stock model! Initialization canceled");
    EXPECT_EQ(GetError(
                  [&] {
                      // The stock itself is as small as the old one. Only the additive box is too
                      // large, which has a message of its own.
                      create(10, {.additiveBox = Box({0, 0, 0}, {1e9f, 1e9f, 1})});
                  }),
        "Zorvex: Not enough main memory for stock model in additive simulation mode! Initialization canceled! "
        "Please, check additive space box!");
    EXPECT_EQ(GetError([&] { create(10, {.model = VerifierUtil::WorkpieceRepresentations(4)}); }),
        "Specified an unsupported stock representation.");
    EXPECT_EQ(GetError([&] { create(10, {.precision = 0}); }), "The precision of a stock must be above 0.");
    EXPECT_EQ(&engine.GetActiveWorkpiece(), old);
}

TEST(StockCreator, LeavesNoStockWhenTheUserStopsTheHost)
{
    const auto pyramid = misc::MakeAutoPointer<cadcam::FloatMesh>(cadcam::MakeMesh<float>(
        {{0, 0, 0}, {9, 0, 0}, {0, 9, 0}, {0, 0, 9}}, {{0, 2, 1}, {0, 1, 3}, {1, 2, 3}, {2, 0, 3}}));
    for (const auto model : {VerifierUtil::QDV_FM_FIELD, VerifierUtil::QDV_FM_DEXELBLOCK})
    {
        qdvRecordedEngine engine;
        engine.ForceDataModel(model);
        // Made before the handler is set, so that there is a stock to keep or to lose.
        engine.CreateStock({.model = model}, qdvInitStockCube({0, 0, 0}, {10, 10, 10}), 0);

        ImpatientUser user;
        engine.SetProgressHandler(&user);
        EXPECT_EQ(GetError([&] { engine.CreateStock({.model = model}, VerifierUtil::qdvInitStockMesh(pyramid), 0); }),
            "USER_BREAK");
        EXPECT_EQ(user.lastOperation, ImpatientUser::StockOfMesh) << "the import of a mesh";
        EXPECT_TRUE(engine.HasWorkpiece());
        engine.SetMesh(pyramid, 0, {}, {});
        EXPECT_FALSE(engine.HasWorkpiece());
        EXPECT_NO_THROW(engine.ResimulateStock());

        // The same call now succeeds, so the break hasn't left the engine unable to take a stock.
        // The pointer must not stay either, as user is destroyed before engine.
        engine.SetProgressHandler(nullptr);
        engine.SetMesh(pyramid, 0, {}, {});
        EXPECT_TRUE(engine.HasWorkpiece());
    }
}
} // namespace
