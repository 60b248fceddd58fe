#include "tests/GetError.h"
#include "tests/api/MillingHost.h"

#include <gtest/gtest.h>

#include <numeric>

namespace
{
constexpr auto kBothModels = {VerifierUtil::QDV_FM_FIELD, VerifierUtil::QDV_FM_DEXELBLOCK};

/// A stock of 100 x 60 x 20 and a tool that cuts through it.
class ChunkHost : public MillingHost
{
public:
    explicit ChunkHost(VerifierUtil::WorkpieceRepresentations model, float precision = 1)
        : MillingHost({0, 0, 0}, {100, 60, 20}, precision, model)
    {
        engine->SetTool(MakeEndMill(4, 40), 0);
    }

    void CutAcross(float x) { engine->Cut(At(x, -10, -1), At(x, 70, -1)); }

    std::vector<int> GetChunks()
    {
        std::vector<int> ids;
        const std::uint64_t count = engine->GetChunks(ids);
        EXPECT_EQ(count, ids.size());
        return ids;
    }

    int GetChunkAt(const Point& position)
    {
        std::vector<int> ids;
        engine->FindChunksAtPositions({position}, 0.6f, ids);
        return ids.size() == 1 ? ids.front() : -1;
    }
};

using Ids = std::vector<int>;

TEST(Chunks, KeepTheirIdsWhileTheStockIsCut)
{
    for (const auto model : kBothModels)
    {
        ChunkHost host(model);
        EXPECT_EQ(host.GetChunks(), Ids{1});
        host.CutAcross(30.1f);
        EXPECT_EQ(host.GetChunks(), (Ids{1, 2}));
        EXPECT_EQ(host.GetChunkAt({80, 30, 10}), 1); // the larger part goes on
        EXPECT_EQ(host.GetChunkAt({10, 30, 10}), 2);

        host.CutAcross(80.1f);
        EXPECT_EQ(host.GetChunks(), (Ids{1, 2, 3}));
        EXPECT_EQ(host.GetChunkAt({50, 30, 10}), 1);
        EXPECT_EQ(host.GetChunkAt({10, 30, 10}), 2);
        EXPECT_EQ(host.GetChunkAt({90, 30, 10}), 3);

        host.CutAcross(45.1f); // only a slot's width of chunk 1 stays on its left
        host.CutAcross(41.1f);
        host.CutAcross(37.1f);
        host.CutAcross(33.1f);
        EXPECT_EQ(host.GetChunks(), (Ids{1, 2, 3}));
        EXPECT_EQ(host.GetChunkAt({60, 30, 10}), 1);

        EXPECT_EQ(host.engine->DeleteChunk(2), 1u);
        EXPECT_EQ(host.GetChunks(), (Ids{1, 3}));
        EXPECT_EQ(host.engine->MarkChunks(), 2u); // counts from 1 again
        EXPECT_EQ(host.GetChunks(), (Ids{1, 2}));
        EXPECT_EQ(host.engine->MarkChunks(), 2u);
        EXPECT_EQ(host.GetChunkAt({60, 30, 10}), 1);
        EXPECT_EQ(host.GetChunkAt({90, 30, 10}), 2);
    }
}

TEST(Chunks, LeaveTheOthersAloneWhenTheyAreDeleted)
{
    for (const auto model : kBothModels)
    {
        ChunkHost host(model);
        host.CutAcross(30.1f);
        host.CutAcross(70.1f);
        ASSERT_EQ(host.GetChunks(), (Ids{1, 2, 3}));
        const float volume = host.engine->GetCurrentStockVolume();
        host.TakeFall();
        float sum = 0;
        for (const auto& [x, expected] : {std::pair(10.0f, 28.1f), {50.0f, 36.0f}, {90.0f, 27.9f}})
        {
            EXPECT_EQ(host.engine->DeleteChunksTouching({{x, 30, 10}}, 0), 1u);
            const float fall = host.TakeFall();
            EXPECT_NEAR(fall / (expected * 60 * 20), 1, 0.06);
            sum += fall;
        }
        EXPECT_NEAR(sum, volume, 1e-4f * volume);
        EXPECT_EQ(host.engine->GetCurrentStockVolume(), 0);
        EXPECT_EQ(host.GetChunks(), Ids());
        MillingHost::Point low;
        MillingHost::Point high;
        host.engine->GetCurrentStockBoundingBox(low, high);
        EXPECT_GT(low.x, high.x);
    }
}

TEST(Chunks, AreKeptWhereTheyAreClamped)
{
    for (const auto model : kBothModels)
    {
        ChunkHost host(model);
        for (const float x : {20.1f, 40.1f, 60.1f, 80.1f})
            host.CutAcross(x);
        ASSERT_EQ(host.engine->GetNumberOfChunks(), 5u);
        EXPECT_EQ(host.engine->DeleteChunksNotTouching({{10, 30, 0}, {50, 30, 20.3f}, {50, 10, 5}}, 0), 3u);
        EXPECT_EQ(host.engine->GetNumberOfChunks(), 2u);
        MillingHost::Point low;
        MillingHost::Point high;
        host.engine->GetCurrentStockBoundingBox(low, high);
        EXPECT_NEAR(high.x, 58.1f, 0.5f);
        EXPECT_EQ(host.engine->DeleteChunksTouching({{90, 30, 10}}, 5), 0u); // that one is gone
        EXPECT_EQ(host.engine->DeleteChunksTouching({}, 5), 0u);
        EXPECT_EQ(host.engine->DeleteChunks({-1, 0, 4711}), 0u);
        EXPECT_EQ(host.engine->DeleteChunksNotTouching({}, 0), 2u);
        EXPECT_EQ(host.engine->GetCurrentStockVolume(), 0);
    }
}

TEST(Chunks, NeedAStock)
{
    MillingHost host;
    host.engine->Reset();
    Ids ids{7};
    EXPECT_EQ(host.engine->GetChunks(ids), 0u);
    EXPECT_EQ(ids, Ids{7});
    EXPECT_EQ(host.engine->FindChunksAtPositions({{1, 1, 1}}, 1, ids), 0u);
    EXPECT_EQ(ids, Ids());
    EXPECT_EQ(host.engine->MarkChunks(), 0u);
    EXPECT_EQ(host.engine->DeleteChunk(1), 0u);
    EXPECT_EQ(GetError(
                  [&] {
                      host.engine->DeleteChunksTouching({{1, 1, 1}}, 1);
                  }),
        "Zorvex: Active workpiece is not initialized!");
}
} // namespace
