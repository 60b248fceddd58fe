/*
 * Parts stocks into separate pieces, the chunks, and checks that the engine finds them, numbers
 * them and keeps the numbers through cuts, deletions, repeated simulation, files and the exchange
 * with another engine. Many tests share one host, cut slots across its stock and ask for the
 * number at a known place. The engine searches when it needs to, so a question can itself change
 * the state, and when a test asks is part of what it checks. Repeating the moves must also repeat
 * the deletions between them, often to exactly the same volume.
 */
#include "foundation/streams/qdMemoryIOStream.h"
#include "geometry2d/qd2dContour.h"
#include "geometry2d/qd2dLine.h"
#include "qdVerifierUtil/src/interface/qdExperimentalMethods.h"
#include "qdVerifierUtil/src/interface/qdMoveTypes.h"
#include "tests/GetError.h"
#include "tests/api/MillingHost.h"
#include "tests/api/SaveSimulation.h"
#include "tests/api/Switched.h"
#include "tests/foundation/ImpatientUser.h"
#include "tests/meshes/MeshTesting.h"

#include <gtest/gtest.h>

#include <atomic>
#include <limits>
#include <sstream>

namespace
{
// Tests that need the mesh of a single chunk take QDV_FM_EXTFIELD instead of QDV_FM_FIELD, for
// which GetChunkMesh() throws.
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

    // The slot is 4 wide and goes through the full height, as the tip is at -1. The way starts and
    // ends 10 mm outside, so no web stays at the edges. A cut at 30.1 takes 28.1 to 32.1 and
    // leaves pieces of 28.1 and 67.9.
    void CutAcross(float x) { engine->Cut(At(x, -10, -1), At(x, 70, -1)); }

    // This isn't a mere getter for the tests: it makes the engine search if the chunks aren't
    // known yet. Where a test must not trigger that, it doesn't call it.
    std::vector<int> GetChunks()
    {
        std::vector<int> ids;
        const std::uint64_t count = engine->GetChunks(ids);
        EXPECT_EQ(count, ids.size());
        return ids;
    }

    // Gives -1 if there is no chunk within 0.6 of the position, and also if there are several.
    // Places should therefore lie well inside a chunk.
    int GetChunkAt(const Point& position)
    {
        std::vector<int> ids;
        engine->FindChunksAtPositions({position}, 0.6f, ids);
        return ids.size() == 1 ? ids.front() : -1;
    }
};

using Ids = std::vector<int>;

/// What was deleted then goes again after those moves.
TEST(Chunks, AreFoundWhenOthersWereDeletedWhileMovesWaited)
{
    for (const auto model : kBothModels)
    {
        ChunkHost host(model);
        host.CutAcross(30.1f);
        EXPECT_EQ(host.GetChunks(), (Ids{1, 2}));
        // This move waits until SimulateBufferedCuts(), so chunk 2 is deleted from a stock that
        // doesn't have the second slot yet.
        host.engine->BufferedCut(host.At(60.1f, -10, -1), host.At(60.1f, 70, -1));
        host.engine->DeleteChunk(2);
        std::vector<VerifierUtil::VerificationResult> results;
        host.engine->SimulateBufferedCuts(results);
        ASSERT_EQ(host.GetChunks().size(), 2u);
        // The list is taken once, before the first deletion. The second number must still be right
        // when the first chunk has gone.
        for (const int id : host.GetChunks())
            host.engine->DeleteChunk(id);
        EXPECT_EQ(host.engine->GetCurrentStockVolume(), 0);
    }
}

TEST(Chunks, KeepTheirIdsWhileTheStockIsCut)
{
    for (const auto model : kBothModels)
    {
        ChunkHost host(model);
        EXPECT_EQ(host.GetChunks(), Ids{1});
        // The pieces are 67.9 and 28.1 wide. The larger one inherits the number and the other gets
        // the next free one.
        host.CutAcross(30.1f);
        EXPECT_EQ(host.GetChunks(), (Ids{1, 2}));
        EXPECT_EQ(host.GetChunkAt({80, 30, 10}), 1); // the larger part goes on
        EXPECT_EQ(host.GetChunkAt({10, 30, 10}), 2);

        // Chunk 1 reached from 32.1 to 100. It falls into 46 mm on the left, which stay chunk 1,
        // and 17.9 mm on the right, which become chunk 3.
        host.CutAcross(80.1f);
        EXPECT_EQ(host.GetChunks(), (Ids{1, 2, 3}));
        EXPECT_EQ(host.GetChunkAt({50, 30, 10}), 1);
        EXPECT_EQ(host.GetChunkAt({10, 30, 10}), 2);
        EXPECT_EQ(host.GetChunkAt({90, 30, 10}), 3);

        // The first of these cuts parts the piece from 32.1 to 43.1 from chunk 1. The next three
        // take 39.1 to 43.1, 35.1 to 39.1 and 31.1 to 35.1, so nothing of it is left when the
        // numbers are read.
        host.CutAcross(45.1f); // only a slot's width of chunk 1 stays on its left
        host.CutAcross(41.1f);
        host.CutAcross(37.1f);
        host.CutAcross(33.1f);
        EXPECT_EQ(host.GetChunks(), (Ids{1, 2, 3}));
        EXPECT_EQ(host.GetChunkAt({60, 30, 10}), 1);

        // A deletion leaves a gap in the numbers. It stays until MarkChunks() numbers anew, and
        // calling that again changes nothing.
        EXPECT_EQ(host.engine->DeleteChunk(2), 1u);
        EXPECT_EQ(host.GetChunks(), (Ids{1, 3}));
        EXPECT_EQ(host.engine->MarkChunks(), 2u); // counts from 1 again
        EXPECT_EQ(host.GetChunks(), (Ids{1, 2}));
        EXPECT_EQ(host.engine->MarkChunks(), 2u);
        EXPECT_EQ(host.GetChunkAt({60, 30, 10}), 1);
        EXPECT_EQ(host.GetChunkAt({90, 30, 10}), 2);
    }
}

TEST(Chunks, KeepTheirIdsWhenTheStockIsMadeAnew)
{
    for (const auto model : kBothModels)
        for (const float precision : {0.6f, 1.0f, 1.3f})
        {
            ChunkHost host(model);
            host.CutAcross(30.1f);
            host.CutAcross(80.1f);
            EXPECT_EQ(host.GetChunks(), (Ids{1, 2, 3}));
            // The cuts from 33.1 to 69.1 overlap, as they are 3 apart and 4 wide. They leave chunk
            // 1 only 71.1 to 78.1, which is 7 mm against 28.1 and 17.9. If the numbers were given
            // out again by size, chunk 1 would lose its own.
            for (float x = 33.1f; x < 70; x += 3)
                host.CutAcross(x); // chunk 1 isn't the largest any more
            EXPECT_EQ(host.GetChunks(), (Ids{1, 2, 3}));
            // That a chunk is hidden has to outlast the new simulation as well as its number does.
            host.engine->GetExperimentalMethods().SetChunkVisible(3, false);
            host.engine->SetPrecision(precision);
            host.engine->ResimulateStock();
            // The second run starts while the numbers of the first are still to be found, and
            // mustn't forget what they were.
            host.engine->ResimulateStock(); // before anybody has asked for them
            EXPECT_EQ(host.GetChunks(), (Ids{1, 2, 3}));
            EXPECT_EQ(host.GetChunkAt({75, 30, 10}), 1);
            EXPECT_EQ(host.GetChunkAt({15, 30, 10}), 2);
            EXPECT_EQ(host.GetChunkAt({90, 30, 10}), 3);
            // Chunk 1 ends at 78.1 and the hidden chunk 3 begins at 82.1, so 80 tells whether the
            // mesh contains it.
            const auto box = host.engine->GetMesh(nullptr, 0, false)->GetBoundingBox();
            EXPECT_EQ(box.GetMaximum().x < 80, model == VerifierUtil::QDV_FM_DEXELBLOCK); // height fields show all
        }
}

/// A host may ask what lies under the mouse at any time.
TEST(Chunks, KeepTheirIdsWhenSomebodyAsksForOne)
{
    for (const auto model : kBothModels)
    {
        ChunkHost host(model);
        host.CutAcross(30.1f);
        host.CutAcross(70.1f);
        // Chunk 1 is the middle piece, from 32.1 to 68.1. The two at the sides keep 2 and 3.
        host.engine->DeleteChunk(1);
        int part = 0;
        // The question for a surface comes first after the deletion. It has to give the same
        // number as the list and mustn't start to count from 1 again.
        EXPECT_TRUE(host.engine->SelectSurfaceInfo3d({90, 30, 20}, nullptr, nullptr, nullptr, nullptr, &part, nullptr,
            nullptr, nullptr, nullptr, nullptr, nullptr, 1));
        EXPECT_EQ(part, host.GetChunkAt({90, 30, 10}));
        EXPECT_EQ(host.GetChunks(), (Ids{2, 3}));
    }
}

TEST(Chunks, AreFoundAfterTheUserHasStoppedTheSearch)
{
    MillingHost host({0, 0, 0}, {30, 20, 10}, 1, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetTool(MillingHost::MakeEndMill(4, 40), 0);
    EXPECT_EQ(host.engine->MarkChunks(), 1u);
    host.engine->Cut(host.At(15, -5, -1), host.At(15, 25, -1));
    ImpatientUser user;
    host.engine->SetProgressHandler(&user);
    // Both calls are broken off by the handler. Neither may leave the chunks marked as known, or
    // the count below would still be the 1 from before the cut.
    EXPECT_THROW(host.engine->ResimulateStock(), misc::qdException);
    EXPECT_EQ(user.lastOperation, 0); // it searches before it simulates moves
    EXPECT_THROW(host.engine->MarkChunks(), misc::qdException);
    host.engine->SetProgressHandler(nullptr);
    std::vector<int> ids;
    EXPECT_EQ(host.engine->GetChunks(ids), 2u);

    host.engine->ResimulateStock();
    host.engine->SetProgressHandler(&user);
    EXPECT_THROW(host.engine->MarkChunks(), misc::qdException); // also while their ids are still to be found again
    host.engine->SetProgressHandler(nullptr);
    EXPECT_EQ(host.engine->GetChunks(ids), 2u);
}

/// The stock that is made anew has lost them. A user who has stopped the search once and doesn't take that back can
/// still cut.
TEST(Chunks, AreFoundBeforeTheNextCutUnlessTheUserStopsIt)
{
    class User : public ImpatientUser
    {
    public:
        // Says no to the first question and yes to all later ones. The counter is atomic, so that
        // questions from several threads are counted one by one.
        bool IsAborted() override { return ++m_questionCount > 1; }

    private:
        std::atomic<int> m_questionCount = 0;
    };
    ChunkHost host(VerifierUtil::QDV_FM_DEXELBLOCK);
    host.CutAcross(30.1f);
    EXPECT_EQ(host.GetChunks(), (Ids{1, 2}));
    host.engine->ResimulateStock();
    User user;
    host.engine->SetProgressHandler(&user);
    host.engine->BufferedCut(host.At(60.1f, -10, -1), host.At(60.1f, 70, -1));
    std::vector<VerifierUtil::VerificationResult> results;
    // The lost numbers have to be found before the waiting move can part anything. The user stops
    // that search, which here gives an empty list of results and no exception.
    host.engine->SimulateBufferedCuts(results);
    EXPECT_TRUE(results.empty()) << "the move still waits";
    // The user still answers that he wants to stop, yet this time the move is simulated. Otherwise
    // nobody could cut again with this handler.
    host.engine->SimulateBufferedCuts(results);
    host.engine->SetProgressHandler(nullptr);
    EXPECT_EQ(results.size(), 1u);
    EXPECT_EQ(host.GetChunks(), (Ids{1, 2, 3}));
    EXPECT_EQ(host.GetChunkAt({10, 30, 10}), 2);

    host.engine->ResimulateStock();
    // A new user counts from zero again. A direct question for the chunks throws when its search
    // is stopped, unlike the simulation above, and the next question gets through.
    User asker;
    host.engine->SetProgressHandler(&asker);
    EXPECT_THROW(host.engine->GetNumberOfChunks(), misc::qdException) << "the first question searches, too";
    EXPECT_EQ(host.engine->GetNumberOfChunks(), 3u);
    host.engine->SetProgressHandler(nullptr);
}

TEST(Chunks, AreFoundAfterACutInWhichTheHostHasAskedForThem)
{
    class Asker : public qdKinetraVerifierProgressHandler
    {
    public:
        explicit Asker(ChunkHost& host) : m_host(host) {}
        bool IsAborted() override { return false; }
        void SetCount(std::int32_t) override {}
        // Asks in the midst of a cut, when the slot may be half done. What is found then mustn't
        // pass for the chunks after the cut.
        void SetPosition(std::int32_t) override { m_host.GetChunks(); }
        void SetOperationKind(std::int32_t) override {}

    private:
        ChunkHost& m_host;
    };
    for (const auto model : kBothModels)
    {
        ChunkHost host(model);
        EXPECT_EQ(host.GetChunks(), (Ids{1}));
        Asker asker(host);
        host.engine->SetProgressHandler(&asker);
        host.CutAcross(30.1f);
        host.engine->SetProgressHandler(nullptr);
        EXPECT_EQ(host.GetChunks(), (Ids{1, 2}));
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
        // Drops the fall of the two slots, so that the next ones are those of the deletions alone.
        host.TakeFall();
        float sum = 0;
        // The slots leave 0 to 28.1, 32.1 to 68.1 and 72.1 to 100, so the widths are 28.1, 36 and
        // 27.9. Each is compared with its volume of width * 60 * 20.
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
        // A stock that is empty gives a box whose low corner lies above its high one.
        EXPECT_GT(low.x, high.x);
    }
}

/// Uncut nails share one id, which the first deletion has changed.
TEST(Chunks, LeaveTheOthersAloneAfterADeletionWasUndone)
{
    for (const auto model : {VerifierUtil::QDV_FM_EXTFIELD, VerifierUtil::QDV_FM_DEXELBLOCK})
        for (const float second : {75.0f, 85.0f})
        {
            ChunkHost host(model, 0.5f);
            host.CutAcross(45);
            auto& experiments = host.engine->GetExperimentalMethods();
            const auto point = experiments.CreateRestorePoint();
            // The slot at 45 leaves 0 to 43 and 47 to 100. The right part is deleted and then
            // restored, so its nails may carry a changed number when the next cut parts them.
            EXPECT_EQ(host.engine->DeleteChunksTouching({{98, 30, 10}}, 0), 1u);
            experiments.Restore(point);
            host.CutAcross(second);
            EXPECT_EQ(host.engine->DeleteChunksTouching({{60, 30, 10}}, 0), 1u);
            // With a second slot at 75 the piece from 47 to 73 goes. What stays is 43 on the left
            // and 100 - 77 = 23 on the right, together 66 = 43 + 98 - 75. If the piece on the
            // right went too, only 43 would be left.
            EXPECT_NEAR(host.engine->GetCurrentStockVolume() / (60 * 20), 43 + 98 - second, 0.6f);
        }
}

/// Without a history of the moves, only the nails know the ids, and they have old ones then.
TEST(Chunks, AreAllFoundAfterADeletionWasUndone)
{
    for (const bool hasHistory : {true, false})
        for (const float deleted : {10.0f, 50.0f, 95.0f})
        {
            ChunkHost host(VerifierUtil::QDV_FM_EXTFIELD);
            // Has to be set before the cuts, so that either all of them are in the history or
            // none.
            host.engine->SetNoCutHistory(!hasHistory);
            host.CutAcross(20);
            host.CutAcross(70);
            EXPECT_EQ(host.GetChunks(), (Ids{1, 2, 3}));
            auto& experiments = host.engine->GetExperimentalMethods();
            const auto point = experiments.CreateRestorePoint();
            EXPECT_EQ(host.engine->DeleteChunksTouching({{deleted, 30, 10}}, 0), 1u);
            // The two remaining chunks become 1 and 2. After the restoring, the numbers of this
            // later marking must not mix with those that the restore point had.
            EXPECT_EQ(host.engine->MarkChunks(), 2u); // with other numbers
            experiments.Restore(point);
            EXPECT_EQ(host.GetChunks(), (Ids{1, 2, 3}));
        }
}

TEST(Chunks, DontComeBackWhenNobodyHasKeptTheirDeletion)
{
    ChunkHost host(VerifierUtil::QDV_FM_EXTFIELD);
    host.engine->SetNoCutHistory(true);
    host.engine->DeleteChunksTouching({{50, 30, 10}}, 0);
    host.engine->SetTool(host.MakeEndMill(4, 40), 0);
    // The deletion isn't in any history, so a repeat would bring the whole stock back. The engine
    // has to refuse that, and the stock must still be empty afterwards.
    EXPECT_NE(GetError([&] { host.engine->ResimulateStock(); }), "nothing thrown");
    EXPECT_EQ(host.engine->GetCurrentStockVolume(), 0);
}

TEST(Chunks, AreMeasuredAsTheyAreNow)
{
    for (const auto model : kBothModels)
    {
        ChunkHost host(model);
        host.CutAcross(30.1f);
        ASSERT_EQ(host.GetChunks(), (Ids{1, 2}));
        host.engine->SetTool(host.MakeEndMill(60, 40), 0);
        // The tool is 60 wide and takes the upper 10 mm from x = 40 to 100, all of it from chunk
        // 1. The chunks were found before this cut and their number stays the same, so a volume
        // that was kept from the search would be too large.
        host.engine->Cut(host.At(70, -40, 10), host.At(70, 100, 10)); // splits nothing
        auto& methods = host.engine->GetExperimentalMethods();
        const float volume = methods.GetChunkInfo(1).volume;
        // 67.9 * 60 * 20 = 81480, less 60 * 60 * 10 = 36000, gives 45480.
        EXPECT_NEAR(volume, 67.9f * 60 * 20 - 60 * 60 * 10, 3000);
        const float whole = host.engine->GetCurrentStockVolume();
        EXPECT_NEAR(volume + methods.GetChunkInfo(2).volume, whole, 1e-4f * whole);
        EXPECT_EQ(host.GetChunks(), (Ids{1, 2}));

        // These slots are 60 wide and together cover x from 0 to 100 through the full height. What
        // may be left is too small to be listed as a chunk.
        for (const float x : {5.0f, 30.0f, 50.0f, 70.0f, 95.0f}) // leaves two splinters at most
            host.engine->Cut(host.At(x, -40, -1), host.At(x, x == 5 ? 100.0f : 99.9f, -1));
        EXPECT_EQ(host.GetChunks(), Ids());
    }
}

TEST(Chunks, AreThoseOfTheStockWhenTheyAreDeletedById)
{
    for (const auto model : kBothModels)
    {
        ChunkHost host(model);
        // Now the engine knows one chunk, the whole stock, as number 1. If the deletion after the
        // next cut relied on that, nothing would be left.
        host.GetChunks();
        host.CutAcross(30.1f); // chunk 1 is only the larger part now
        EXPECT_EQ(host.engine->DeleteChunk(1), 1u);
        const float volume = host.engine->GetCurrentStockVolume();
        // The smaller part stays, 28.1 * 60 * 20 = 33720.
        EXPECT_NEAR(volume / (28.1f * 60 * 20), 1, 0.04);
        host.engine->ResimulateStock();
        EXPECT_EQ(host.engine->GetCurrentStockVolume(), volume);

        constexpr float kNoNumber = std::numeric_limits<float>::quiet_NaN();
        // No chunk is within reach of a place that isn't a number, so nothing touches it. The
        // opposite question would then delete the whole stock, and for that reason it must throw
        // and change nothing.
        EXPECT_EQ(host.engine->DeleteChunksTouching({{kNoNumber, 1, 1}}, 1), 0u);
        EXPECT_NE(GetError([&] { host.engine->DeleteChunksNotTouching({{kNoNumber, 1, 1}}, 1); }), "nothing thrown");
        EXPECT_EQ(host.engine->GetCurrentStockVolume(), volume);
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
        // The five pieces are 0 to 18.1, 22.1 to 38.1, 42.1 to 58.1, 62.1 to 78.1 and 82.1 to 100.
        // The places keep the first and the third, for which there are two of them, and the other
        // three go.
        EXPECT_EQ(host.engine->DeleteChunksNotTouching({{10, 30, 0}, {50, 30, 20.3f}, {50, 10, 5}}, 0), 3u);
        EXPECT_EQ(host.engine->GetNumberOfChunks(), 2u);
        MillingHost::Point low;
        MillingHost::Point high;
        host.engine->GetCurrentStockBoundingBox(low, high);
        EXPECT_NEAR(high.x, 58.1f, 0.5f);
        EXPECT_EQ(host.engine->DeleteChunksTouching({{90, 30, 10}}, 5), 0u); // that one is gone
        // An empty list is touched by nothing, so this deletes none, while
        // DeleteChunksNotTouching() with an empty list below deletes all.
        EXPECT_EQ(host.engine->DeleteChunksTouching({}, 5), 0u);
        // Numbers that no chunk has are passed over without an error.
        EXPECT_EQ(host.engine->DeleteChunks({-1, 0, 4711}), 0u);
        EXPECT_EQ(host.engine->DeleteChunksNotTouching({}, 0), 2u);
        EXPECT_EQ(host.engine->GetCurrentStockVolume(), 0);
    }
}

TEST(Chunks, StayDeletedWhenTheMovesAreSimulatedAgain)
{
    for (const auto model : kBothModels)
    {
        ChunkHost host(model);
        for (const float x : {20.1f, 40.1f, 60.1f, 80.1f})
            host.CutAcross(x);
        // The deletions come in three kinds, by place, by number and by what is clamped, with a
        // cut before the last. Of the pieces around 10, 30, 50, 70 and 90 the first, the third and
        // the fifth go. All this has to be repeated in the same order.
        host.engine->DeleteChunksTouching({{10, 30, 10}}, 0);
        host.engine->DeleteChunk(host.GetChunkAt({50, 30, 10}));
        host.engine->Cut(host.At(70, -10, 10), host.At(70, 70, 10));
        host.engine->DeleteChunksNotTouching({{30, 30, 10}, {70, 5, 0}}, 0);
        ASSERT_EQ(host.engine->GetNumberOfChunks(), 2u);
        const float volume = host.engine->GetCurrentStockVolume();
        // The file is written before the first repeat, so that both the engine itself and what was
        // loaded have to repeat the deletions from their own record.
        misc::qdMemoryIOStream file;
        host.engine->SaveSimulation(file, nullptr);
        host.engine->ResimulateStock();
        EXPECT_EQ(host.engine->GetNumberOfChunks(), 2u);
        EXPECT_EQ(host.engine->GetCurrentStockVolume(), volume);
        file.SetPosition(0);
        host.engine->LoadSimulation(file, nullptr);
        host.engine->ResimulateStock();
        EXPECT_EQ(host.engine->GetCurrentStockVolume(), volume);
    }
}

/// A checked flute stands in the cut that parts them, so the last of it waits.
TEST(Chunks, GoOneByOneWhileTheToolHasNotLeftTheCutBetweenThem)
{
    for (const auto model : kBothModels)
    {
        ChunkHost host(model);
        VerifierUtil::qdvToolBehavior behavior;
        behavior.Flute.IsCollisionChecked = true;
        host.engine->SetToolBehavior(behavior, false);
        host.CutAcross(30);
        // The right part must go at once, without taking the left one along, even if the rest of
        // the cut that still waits would join them.
        host.engine->DeleteChunksTouching({{80, 30, 10}}, 0);
        const float volume = host.engine->GetCurrentStockVolume();
        // The left part reaches from 0 to 28, as the slot takes 28 to 32.
        EXPECT_NEAR(volume, 28 * 60 * 20, 700);
        host.engine->ResimulateStock();
        EXPECT_EQ(host.engine->GetCurrentStockVolume(), volume);
    }
}

/// The one that was near enough to a place may be farther away then.
TEST(Chunks, StayDeletedWhenTheMovesAreSimulatedWithOtherNails)
{
    for (const auto model : kBothModels)
    {
        ChunkHost host(model);
        host.CutAcross(30);
        // The place is exactly 1 mm from the side at x = 100, just within reach. With other nails
        // the side may seem a little farther away, and a repeat that measured again could then
        // miss the chunk.
        host.engine->DeleteChunksTouching({{101, 30, 10}}, 1);
        for (const float precision : {0.6f, 1.7f, 3.0f})
        {
            host.engine->SetPrecision(precision);
            host.engine->ResimulateStock();
            // The error grows with the distance of the nails, so the tolerance does too: 700 at 1
            // mm, 2100 at 3 mm.
            EXPECT_NEAR(host.engine->GetCurrentStockVolume(), 28 * 60 * 20, 700 * precision) << precision;
        }
    }
}

/// Only the first row of its nails lies in some blocks, and other nails stand elsewhere.
TEST(Chunks, StayDeletedAlthoughTheyHardlyReachIntoABlock)
{
    ChunkHost host(VerifierUtil::QDV_FM_FIELD);
    // A slot along X and one along Y part the stock into four. One is deleted, so three must be
    // left. The slots end at 29, and from there the deleted chunk begins.
    host.engine->Cut(host.At(-10, 27, -1), host.At(110, 27, -1));
    host.CutAcross(27);
    host.engine->DeleteChunksTouching({{90, 50, 10}}, 0);
    host.engine->SetPrecision(1.3f);
    host.engine->ResimulateStock();
    EXPECT_EQ(host.engine->GetNumberOfChunks(), 3u);
}

/// Finer nails may find a web that still holds what was deleted. Then it comes back, and nothing else goes with it.
TEST(Chunks, GoAloneWhenTheMovesAreSimulatedWithOtherNails)
{
    for (const auto model : {VerifierUtil::QDV_FM_FIELD, VerifierUtil::QDV_FM_EXTFIELD})
        for (const bool isHeld : {false, true})
        {
            ChunkHost host(model);
            host.engine->Cut(host.At(30.1f, 70, -1), host.At(30.1f, 32.5f, -1));
            // The tool has a radius of 2. The first cut ends at 32.5 - 2 = 30.5, and the second at
            // 28.3 + 2 = 30.3 or, if nothing shall hold, far beyond the first at 42.
            host.engine->Cut(host.At(30.1f, -10, -1), host.At(30.1f, isHeld ? 28.3f : 40, -1)); // 0.2 mm are left
            const float whole = host.engine->GetCurrentStockVolume();
            // The nails are 1 mm apart and miss the web, so the left part goes in both cases.
            ASSERT_EQ(host.engine->DeleteChunksTouching({{10, 30, 10}}, 0), 1u);
            // At 0.2 mm the web is found, the left part hangs on it and the volume before the
            // deletion comes back. Without a web the deletion holds.
            const float expected = isHeld ? whole : host.engine->GetCurrentStockVolume();
            misc::qdMemoryIOStream file;
            host.engine->SaveSimulation(file, nullptr);
            file.SetPosition(0);
            host.engine->LoadSimulation(file, nullptr);
            host.engine->ForceDataModel(VerifierUtil::QDV_FM_EXTFIELD);
            host.engine->SetPrecision(isHeld ? 0.2f : 1.3f);
            host.engine->ResimulateStock();
            EXPECT_NEAR(host.engine->GetCurrentStockVolume() / expected, 1, 0.02f) << model << isHeld;
        }
}

/// The rest that each deletion spares on other nails is known, but not kept for each of them.
TEST(Chunks, LeaveLittleInFilesWhenTheyGoBetweenCuts)
{
    ChunkHost host(VerifierUtil::QDV_FM_FIELD);
    for (float x = 5; x < 100; x += 5)
        host.CutAcross(x);
    host.GetChunks();
    const std::size_t size = SaveSimulation(*host.engine).size();
    // The slots are 5 apart and 4 wide, so strips of 1 mm stand between them, and one of 3 mm at
    // the start. Ten of them, at 2.5, 7.5 and so on to 47.5, get a short cut and are deleted, each
    // time with a new cut in between.
    for (float x = 2.5f; x < 50; x += 5)
    {
        host.engine->Cut(host.At(x, 10, 10), host.At(x, 20, 10));
        ASSERT_EQ(host.engine->DeleteChunksTouching({{x, 30, 5}}, 0), 1u);
    }
    // Allows 300 bytes for each of the ten cuts with its deletion.
    EXPECT_LT(SaveSimulation(*host.engine).size(), size + 10 * 300);
}

/// A wall is gone before it can be deleted, as only the collision tolerance still held it. That changes nothing for
/// what was deleted before.
TEST(Chunks, GoAloneAlsoWhenALaterDeletionFindsNothing)
{
    ChunkHost host(VerifierUtil::QDV_FM_EXTFIELD);
    host.engine->Cut(host.At(30.1f, 70, -1), host.At(30.1f, 32.5f, -1));
    host.engine->Cut(host.At(30.1f, -10, -1), host.At(30.1f, 28.3f, -1)); // 0.2 mm are left
    ASSERT_EQ(host.engine->DeleteChunksTouching({{10, 30, 10}}, 0), 1u);
    // The slots take 78.1 to 82.1 and 83.3 to 87.3. Between them a wall of 1.2 mm is left.
    host.CutAcross(80.1f);
    host.CutAcross(85.3f);
    VerifierUtil::qdvToolBehavior behavior;
    behavior.Flute.IsCollisionChecked = true;
    host.engine->SetToolBehavior(behavior, false);
    host.engine->SetCollisionTolerance(1.5f);
    // This slot takes 82.1 to 86.1 and with it the whole wall. The wall is thinner than the
    // tolerance of 1.5, so it is forgiven for now and still counts as the third chunk.
    host.CutAcross(84.1f);
    ASSERT_EQ(host.GetChunks().size(), 3u);
    // The delayed rest is cut before the deletion looks for chunks, so there is nothing left to
    // delete at this place.
    ASSERT_EQ(host.engine->DeleteChunksTouching({{82.7f, 30, 10}}, 0.5f), 0u);
    ASSERT_EQ(host.GetChunks().size(), 2u);
    host.engine->SetPrecision(0.2f);
    host.engine->ResimulateStock();
    // At 0.2 mm the web holds the left part again. 120000 less 4800 for the first slot and 9.2 *
    // 60 * 20 = 11040 for the others gives about 104000. Without the left part it would be some
    // 70000.
    EXPECT_GT(host.engine->GetCurrentStockVolume(), 100'000);
}

/// A worn end is cut off and built up again. What is new there mustn't keep the old end when the moves are repeated.
TEST(Chunks, StayDeletedWhereMaterialIsAddedLater)
{
    ChunkHost host(VerifierUtil::QDV_FM_EXTFIELD);
    host.CutAcross(30.1f);
    ASSERT_EQ(host.engine->DeleteChunksTouching({{10, 30, 10}}, 0), 1u);
    VerifierUtil::qdvToolBehavior behavior;
    behavior.Flute = {.AddMaterial = true};
    host.engine->SetToolBehavior(behavior, false);
    // The bead stands where the deleted chunk was, about 16 mm from the stock that is left. It is
    // a chunk of its own, which the repeated first deletion mustn't touch and which the second one
    // doesn't mean.
    host.engine->Cut(host.At(14, 10, 5), host.At(14, 50, 5));
    behavior.Flute = {.RemovesMaterial = true};
    host.engine->SetToolBehavior(behavior, false);
    host.CutAcross(80.1f);
    ASSERT_EQ(host.engine->DeleteChunksTouching({{90, 30, 10}}, 0), 1u);
    const float volume = host.engine->GetCurrentStockVolume();
    host.engine->ResimulateStock();
    EXPECT_EQ(host.engine->GetCurrentStockVolume(), volume);
}

/// Whoever asks for chunks takes them out of the stock, and what lies beside them stays.
TEST(Chunks, TakeTheSameSplintersWhenTheMovesAreSimulatedAgain)
{
    for (const auto model : kBothModels)
    {
        const MillingHost host({0, 0, 0}, {30, 20, 10}, 1, model);
        const auto add = [&](const MillingHost::Point& low, const MillingHost::Point& high) {
            host.engine->BooleanUnify(misc::MakeAutoPointer<cadcam::qdTMesh<float>>(cadcam::MakeBox<float>(low, high)));
        };
        // Nothing is clamped, so the whole stock goes and the boxes are added to an empty space.
        host.engine->DeleteChunksNotTouching({}, 0);
        add({7.9f, 3.9f, 4.3f}, {8.1f, 4.1f, 4.7f}); // on a single nail
        ASSERT_GT(host.engine->GetCurrentStockVolume(), 0);
        // The question itself removes the splinter, which is too small to be a chunk. A repeat has
        // to do that at the same point, or the splinter would still be there when the larger box
        // comes to stand beside it.
        EXPECT_EQ(host.engine->GetNumberOfChunks(), 0u);
        add({8.6f, 3.2f, 2.1f}, {16.5f, 6.2f, 5.7f});
        const float volume = host.engine->GetCurrentStockVolume();
        misc::qdMemoryIOStream file;
        host.engine->SaveSimulation(file, nullptr);
        host.engine->ResimulateStock();
        EXPECT_EQ(host.engine->GetCurrentStockVolume(), volume);
        file.SetPosition(0);
        host.engine->LoadSimulation(file, nullptr);
        host.engine->ResimulateStock();
        EXPECT_EQ(host.engine->GetCurrentStockVolume(), volume);
    }
}

/// Writes down what it is told.
class ChunkWatcher : public VerifierUtil::qdvChunkDetectionHandler
{
public:
    // Deletes all but chunk 1 if asked to, from within the call of the engine. It goes from the
    // highest number down and takes the numbers to run from 1 to now without a gap.
    void OnChunksChanged(qdKinetraVerifier& verifier, std::uint64_t before, std::uint64_t now) override
    {
        log << before << ">" << now << " ";
        if (deletesSmallOnes)
            for (std::uint64_t id = now; id > 1; --id)
                verifier.DeleteChunk(static_cast<int>(id));
    }
    void OnChunksChanged(qdKinetraVerifier&, int, int, int created, int removed) override
    {
        log << "+" << created << "-" << removed << " ";
    }

    // Empties the log, so that each check sees just what has come since the last one.
    std::string TakeLog()
    {
        const std::string text = log.str();
        log.str({});
        return text;
    }

    std::ostringstream log;
    bool deletesSmallOnes = false;
};

TEST(Chunks, AreReportedWhenTheyComeAndGo)
{
    for (const auto model : kBothModels)
    {
        ChunkHost host(model);
        const auto watcher = misc::MakeAutoPointer<ChunkWatcher>();
        EXPECT_FALSE(host.engine->IsIncrementalChunkDetectionEnabled());
        host.engine->EnableIncrementalChunkDetection(watcher);
        EXPECT_TRUE(host.engine->IsIncrementalChunkDetectionEnabled());
        // Goes only half through the stock, so nothing is parted and nothing may be reported.
        host.engine->Cut(host.At(10, -10, 10), host.At(10, 70, 10));
        EXPECT_EQ(watcher->TakeLog(), "");
        host.CutAcross(30.1f);
        EXPECT_EQ(watcher->TakeLog(), "1>2 +1-0 ");
        host.engine->DeleteChunk(2);
        EXPECT_EQ(watcher->TakeLog(), "2>1 +0-1 ");
        EXPECT_EQ(host.engine->GetNumberOfChunks(), 1u);

        watcher->deletesSmallOnes = true; // it isn't told of that
        // The handler deletes the new chunk while it is told of it. The log holds the parting
        // alone, but the count shows that the deletion was done.
        host.CutAcross(80.1f);
        EXPECT_EQ(watcher->TakeLog(), "1>2 +1-0 ");
        EXPECT_EQ(host.engine->GetNumberOfChunks(), 1u);

        // A new stock also has a single chunk, and replacing the old one isn't reported as a
        // change.
        host.engine->SetStockCube({0, 0, 0}, {10, 10, 10}, {}, {});
        EXPECT_EQ(watcher->TakeLog(), "");
        if (model == VerifierUtil::QDV_FM_DEXELBLOCK)
        {
            watcher->deletesSmallOnes = false;
            host.engine->SetStockCube({0, -9.7f, -9.6f}, {60, 10.2f, 10.3f}, {}, {});
            // Seven lines describe two blocks that are 8 high, joined from x = 20 to 40 by a strip
            // of just 0.01. That is too thin to hold them together, so the intersection must be
            // reported as a parting.
            cadcam::qd2dContour<float> halves; // with next to nothing between them
            const cadcam::qdTPoint2d<float> points[] = {
                {0, 0}, {0, 8}, {20, 8}, {20, 0.01f}, {40, 0.01f}, {40, 8}, {60, 8}, {60, 0}};
            for (std::size_t i = 0; i + 1 < std::size(points); ++i)
                halves.AddGeometry(misc::MakeAutoPointer<cadcam::qd2dLine<float>>(points[i], points[i + 1]));
            const misc::qdstring whole = host.engine->GetExperimentalMethods().CreateRestorePoint();
            host.engine->BooleanIntersect(halves, VerifierUtil::X_AXIS);
            EXPECT_EQ(watcher->TakeLog(), "1>2 +1-0 ");
            // Going back to the restore point joins the halves again, which is reported like any
            // other change.
            host.engine->GetExperimentalMethods().Restore(whole);
            EXPECT_EQ(watcher->TakeLog(), "2>1 +0-1 ");
        }
        host.engine->DisableIncrementalChunkDetection();
        host.engine->DeleteChunk(1);
        EXPECT_EQ(watcher->TakeLog(), "");
    }
}

/// A slit between the nails goes deeper pass by pass, and the last one is far below the loose piece.
TEST(Chunks, AreReportedWhenTheLastPassPartsThemBesideALooseOne)
{
    MillingHost host({0, 0, 0}, {20, 10, 30}, 1, VerifierUtil::QDV_FM_DEXELBLOCK);
    const auto watcher = misc::MakeAutoPointer<ChunkWatcher>();
    host.engine->EnableIncrementalChunkDetection(watcher);
    // The tool is 0.4 wide and the nails are 1 mm apart, so a slit at 8.5 or 10.5 can pass between
    // them without shortening one that is upright.
    host.engine->SetTool(MillingHost::MakeEndMill(0.4, 60), 0);
    const auto slit = [&host](float x, float z) { host.engine->Cut(host.At(x, -2, z), host.At(x, 12, z)); };
    slit(8.5f, 10);
    const auto lying = MATH::Quaternion<float>::FromDirection({-1, 0, 0});
    // The lying tool cuts from 9.9 to 10.3 and meets the foot of the slit at 10. That frees the
    // upper left corner of the stock.
    host.engine->Cut({{8.5f, -2, 10.1f}, lying}, {{8.5f, 12, 10.1f}, lying});
    EXPECT_EQ(watcher->TakeLog(), "1>2 +1-0 ");
    // The passes to 20 and 5 part nothing, and the third opens the last 5 mm. There must be one
    // report for all three, although the loose piece ends at 10.3, far above the place where the
    // stock comes apart.
    for (const float depth : {20.f, 5.f, -1.f})
        slit(10.5f, depth);
    EXPECT_EQ(watcher->TakeLog(), "2>3 +1-0 ");
}

/// A disc at the end of a bar, so thin that only nails along the axis meet it, loses its middle.
TEST(Chunks, AreReportedWhenTurningPartsAThinDisc)
{
    MillingHost host({0, 0, 0}, {1, 1, 1}, 0.5f, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetStockCylinder(16, 14.5f, {0, 0, 0}, {0, 0, 1}, {}, {});
    host.engine->SetTurningSpindleMode(VerifierUtil::TURNING_SPINDLE_ON);
    const auto watcher = misc::MakeAutoPointer<ChunkWatcher>();
    host.engine->EnableIncrementalChunkDetection(watcher);
    host.engine->SetTool(MillingHost::MakeEndMill(3, 60), 0);
    // Faces the end of the bar off to 15.9.
    host.engine->Cut(host.At(18, 0, 15.9f), host.At(0, 0, 15.9f));
    const auto lying = MATH::Quaternion<float>::FromDirection({1, 0, 0});
    // The lying tool has a radius of 1.5 and cuts from 12.6 to 15.6, inward to a radius of 12. A
    // disc of 0.3 mm is left in front of the groove, still joined to the bar in the middle.
    host.engine->Cut({{18, 0, 14.1f}, lying}, {{12, 0, 14.1f}, lying});
    EXPECT_EQ(watcher->TakeLog(), "");
    // Takes the radii from 10 to 13 down to 15, through the disc and into the groove. The outer
    // ring from 13 to 14.5 is then loose.
    host.engine->Cut(host.At(11.5f, 0, 18), host.At(11.5f, 0, 15));
    EXPECT_EQ(watcher->TakeLog(), "1>2 +1-0 ");
}

/// A flute that is checked takes what its tolerance forgives only when it has left.
TEST(Chunks, AreReportedWhenTheSimulationEnds)
{
    for (const auto model : kBothModels)
    {
        ChunkHost host(model);
        const auto watcher = misc::MakeAutoPointer<ChunkWatcher>();
        host.engine->EnableIncrementalChunkDetection(watcher);
        // Leaves a floor of 0.2 mm that still joins both sides.
        host.engine->Cut(host.At(30.1f, -10, 0.2f), host.At(30.1f, 70, 0.2f));
        VerifierUtil::qdvToolBehavior behavior;
        behavior.Flute.IsCollisionChecked = true;
        host.engine->SetToolBehavior(behavior, false);
        host.engine->SetCollisionTolerance(0.5f);
        // This would take the floor, but 0.2 is within the tolerance of 0.5, so it is put off. The
        // parting comes with OnSimulationEnded() and must be reported from there, too.
        host.engine->Cut(host.At(30.1f, -10, -0.2f), host.At(30.1f, 70, -0.2f));
        EXPECT_EQ(watcher->TakeLog(), "");
        host.engine->OnSimulationEnded();
        EXPECT_EQ(watcher->TakeLog(), "1>2 +1-0 ");
    }
}

TEST(Chunks, TellWhichOfThemThePartsOfTheToolTouched)
{
    for (const auto model : kBothModels)
    {
        ChunkHost host(model);
        std::vector<VerifierUtil::ToolChunkCollisions> collisions;
        host.engine->SetCollidingChunksEnabled(true);
        EXPECT_EQ(GetError([&] { host.engine->GetCollidingChunks(collisions); }),
            "GetCollidingChunks() cannot work without incremental chunk detection! Please call "
            "EnableIncrementalChunkDetection() before!");
        host.engine->EnableIncrementalChunkDetection(misc::MakeAutoPointer<ChunkWatcher>());
        host.CutAcross(30.1f);
        host.CutAcross(80.1f);

        host.engine->SetTool(host.MakeEndMill(4, 5, 5, 4, 5, 30), 0);
        VerifierUtil::qdvToolBehavior behavior;
        host.engine->GetToolBehavior(behavior, false);
        behavior.Holder.IsCollisionChecked = true;
        host.engine->SetToolBehavior(behavior, false);
        // Three moves give three entries in their order, also where a move touches nothing, as the
        // second one above the stock does. The first one stays in chunk 1, which reaches from 32.1
        // to 78.1.
        host.engine->BufferedCut(host.At(50, -30, 15), host.At(50, 30, 15));
        host.engine->BufferedCut(host.At(50, 30, 40), host.At(50, 30, 50));
        host.engine->BufferedCut(host.At(80, 30, 25), host.At(80, 30, 5)); // with the holder in the stock
        std::vector<VerifierUtil::VerificationResult> results;
        host.engine->SimulateBufferedCuts(results);
        host.engine->GetCollidingChunks(collisions);
        ASSERT_EQ(collisions.size(), 3u);
        EXPECT_EQ(collisions[0].flute, Ids{1});
        EXPECT_EQ(collisions[0].holder, Ids());
        EXPECT_EQ(collisions[1].flute, Ids());
        // The last move goes down near the slot at 80.1, between chunk 1 and chunk 3. The holder
        // is wider than the slot and meets both, but not chunk 2, which ends at 28.1.
        EXPECT_EQ(collisions[2].holder, (Ids{1, 3}));
        host.engine->SetCollidingChunksEnabled(false);
        EXPECT_NE(GetError([&] { host.engine->GetCollidingChunks(collisions); }), "nothing thrown");
    }
}

TEST(Chunks, AreToldForMovesThatAreSimulatedOnceMore)
{
    struct FailingHost : ImpatientUser
    {
        bool IsAborted() override { return false; }
        void SetPosition(std::int32_t step) override
        {
            // Fails once, at the first step after the start. The exchange sets the flag before it
            // throws, so the second attempt isn't disturbed.
            if (step > 0 && !std::exchange(hasFailed, true))
                throw misc::qdException(0, L"The host has failed.");
        }
        bool hasFailed = false;
    };
    ChunkHost host(VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->EnableIncrementalChunkDetection(misc::MakeAutoPointer<ChunkWatcher>());
    host.engine->SetCollidingChunksEnabled(true);
    constexpr int kRepetitions = 40; // the host fails in their midst
    for (int i = 0; i < kRepetitions; ++i)
        host.engine->BufferedCut(host.At(20, 30, 10), host.At(30, 30, 10));
    host.engine->BufferedCut(host.At(70, 30, 10), host.At(80, 30, 10));
    FailingHost user;
    host.engine->SetProgressHandler(&user);
    std::vector<VerifierUtil::VerificationResult> results;
    EXPECT_ANY_THROW(host.engine->SimulateBufferedCuts(results));
    host.engine->SimulateBufferedCuts(results);
    std::vector<VerifierUtil::ToolChunkCollisions> collisions;
    host.engine->GetCollidingChunks(collisions);
    // One entry for each move, none lost and none doubled by the attempt that failed.
    ASSERT_EQ(collisions.size(), kRepetitions + 1u);
    // The failed attempt has already cut the first way, so its repeat finds nothing to touch. The
    // last move lies elsewhere and touches the chunk for the first time.
    EXPECT_EQ(collisions.front().flute, Ids()); // it is cut already
    EXPECT_EQ(collisions.back().flute, Ids{1});
    host.engine->SetProgressHandler(nullptr);
}

/// A motion first tries out where it collides, and what a move leaves for later is cut during the next one.
TEST(Chunks, AreToldForTheMoveThatTouchedThem)
{
    ChunkHost host(VerifierUtil::QDV_FM_DEXELBLOCK);
    qdKinetraVerifier& engine = *host.engine;
    engine.SetCollidingChunksEnabled(true);
    engine.EnableIncrementalChunkDetection(misc::MakeAutoPointer<ChunkWatcher>());
    host.CutAcross(50);
    // The slot in the middle leaves two halves of 48 mm. Their size doesn't tell which one keeps
    // number 1, so the test asks.
    const int left = host.GetChunkAt({20, 30, 10});
    const int right = host.GetChunkAt({80, 30, 10});

    VerifierUtil::qdvToolBehavior behavior;
    behavior.Flute.IsCollisionChecked = true;
    engine.SetToolBehavior(behavior, false);
    VerifierUtil::qdMotions motions;
    // Ends inside the left half with a checked flute, so some of its cut may wait. The next move
    // lies in the right half and must not be charged with the left one.
    motions.toolMotions.Set(0, {{host.At(20, 70, 15), host.At(20, 30, 15)}});
    VerifierUtil::qdSimulateMotionResults results;
    engine.SimulateMotion(motions, {}, results);
    host.CutAcross(80);
    std::vector<VerifierUtil::ToolChunkCollisions> collisions;
    engine.GetCollidingChunks(collisions);
    ASSERT_EQ(collisions.size(), 1u);
    EXPECT_EQ(collisions[0].flute, Ids{right});

    // With a tolerance more is put off until the next move. Again each list may name just the half
    // that its own move has touched.
    engine.SetCollisionTolerance(2);
    engine.Cut(host.At(20, -10, 10), host.At(20, 70, 10));
    engine.GetCollidingChunks(collisions);
    ASSERT_EQ(collisions.size(), 1u);
    EXPECT_EQ(collisions[0].flute, Ids{left});
    engine.Cut(host.At(70, -10, 10), host.At(70, 70, 10));
    engine.GetCollidingChunks(collisions);
    ASSERT_EQ(collisions.size(), 1u);
    EXPECT_EQ(collisions[0].flute, Ids{right});

    // A move that waits when the engine is reset must not leave an entry, or the list after the
    // next cut would have two. Both settings for chunks stay on through the reset, as they aren't
    // made again here.
    engine.BufferedCut(host.At(500, 0, 10), host.At(510, 0, 10)); // far from the stock, and never simulated
    engine.Reset();
    engine.SetStockCube({0, 0, 0}, {100, 60, 20}, {0, 0, 0}, {0, 0, 0});
    engine.SetTool(MillingHost::MakeEndMill(4, 40), 0);
    engine.Cut(host.At(20, -10, 10), host.At(20, 70, 10));
    engine.GetCollidingChunks(collisions);
    ASSERT_EQ(collisions.size(), 1u);
    EXPECT_EQ(collisions[0].flute, Ids{1});
}

TEST(Chunks, HaveMeshesOfTheirOwn)
{
    for (const auto model : {VerifierUtil::QDV_FM_EXTFIELD, VerifierUtil::QDV_FM_DEXELBLOCK})
    {
        ChunkHost host(model);
        // Dexel meshes put the walls within 0.01 of their place. For the extended field the error
        // may be as large as the precision.
        const float distance = model == VerifierUtil::QDV_FM_DEXELBLOCK ? 0.01f : host.engine->GetPrecision();
        host.CutAcross(30.1f);
        ASSERT_EQ(host.GetChunks(), (Ids{1, 2}));
        const float volume = host.engine->GetCurrentStockVolume();
        for (const auto& [id, low, high] : {std::tuple(1, 32.1f, 100.0f), {2, 0.0f, 28.1f}})
        {
            const auto box = host.engine->GetChunkMesh(id, nullptr, 0)->GetBoundingBox();
            EXPECT_NEAR(box.GetMinimum().x, low, distance);
            EXPECT_NEAR(box.GetMaximum().x, high, distance);
        }
        // A number without a chunk gives an empty mesh, not an error.
        EXPECT_EQ(host.engine->GetChunkMesh(3, nullptr, 0)->GetTrianglesCount(), 0u);
        // The refined box encloses the whole stock. The meshes of both chunks must still add up to
        // the whole mesh, and the volume of the stock itself must not change by it.
        host.engine->Refine({{{-10, -10, -10}, {110, 70, 50}, 4, 0}});
        const auto getVolume = [](const auto& mesh) { return cadcam::GetVolume(*mesh); };
        EXPECT_NEAR(
            getVolume(host.engine->GetChunkMesh(1, nullptr, 0)) + getVolume(host.engine->GetChunkMesh(2, nullptr, 0)),
            getVolume(host.engine->GetMesh(nullptr, 0, false)), 1);
        EXPECT_EQ(host.engine->GetCurrentStockVolume(), volume);
    }
    EXPECT_NE(
        GetError([] { ChunkHost(VerifierUtil::QDV_FM_FIELD).engine->GetChunkMesh(1, nullptr, 0); }), "nothing thrown");
}

/// The walls of one chunk tell where those of another one stand, across the slots between them.
TEST(Chunks, HaveTheirShareOfTheWholeMesh)
{
    // Each case takes a tool diameter, the start and the direction of a leaning slot along Y, and
    // the x of an upright one. The two slots cross in a small stock of 16 mm, so that more than
    // two chunks with slanting walls are left.
    struct Case
    {
        float diameter;
        cadcam::qdTPoint3d<float> place;
        cadcam::qdTPoint3d<float> direction;
        float slot;
    };
    for (const auto& [diameter, place, direction, slot] :
        {Case{4, {4.6f, -12, 1.9f}, {-0.6f, -0.3f, 1}, 5.6f}, {4.7f, {5, -12, 9.2f}, {1, 0.9f, 1}, 5.6f},
            {4.3f, {5.7f, -12, 10.6f}, {-0.7f, 0.9f, 1}, 7.2f}, {4.9f, {11.3f, -12, 0.9f}, {0.5f, 0, 1}, 8.9f}})
    {
        SCOPED_TRACE(diameter);
        const MillingHost host({0, 0, 0}, {16, 16, 16}, 1, VerifierUtil::QDV_FM_DEXELBLOCK);
        host.engine->SetTool(MillingHost::MakeEndMill(diameter, 60), 0);
        const auto leaning = MATH::Quaternion<float>::FromDirection(direction);
        host.engine->Cut({place, leaning}, {{place.x, 28, place.z}, leaning});
        host.engine->Cut(host.At(slot, -12, -1), host.At(slot, 28, -1));
        host.engine->MarkChunks();
        Ids ids;
        ASSERT_GT(host.engine->GetChunks(ids), 2u);
        double volume = 0;
        for (const int id : ids)
            volume += cadcam::GetVolume(*host.engine->GetChunkMesh(id, nullptr, 0));
        // If a wall stood elsewhere in the mesh of its chunk than in that of the whole stock, the
        // sum would be off by the gap.
        EXPECT_NEAR(volume, cadcam::GetVolume(*host.engine->GetMesh(nullptr, 0, false)), 0.05);
    }
}

/// Behind the turned groove a disc is left, of which the upright nails of the whole stock meet less than half.
TEST(Chunks, KeepWhatOnlyRefinedPartsKnow)
{
    const MillingHost host({0, 0, 0}, {1, 1, 1}, 1, VerifierUtil::QDV_FM_EXTFIELD);
    auto& engine = *host.engine;
    engine.SetStockCylinder(22, 8.5f, {0, 0, 0}, {0, 1, 0}, {}, {});
    engine.SetTool(MillingHost::MakeEndMill(7, 60), 0);
    engine.SetTurningSpindleMode(VerifierUtil::TURNING_SPINDLE_ON);
    // The tool has a radius of 3.5 and crosses the axis of the turning stock. At its end it covers
    // y from 12 to 19, so the end of the bar is cut off as a chunk of its own.
    engine.Cut(host.At(-7, 19, 0), host.At(2, 15.5f, 0));
    engine.SetTurningSpindleMode(VerifierUtil::TURNING_SPINDLE_OFF);
    // Only the part from y = 8 on is refined, with the groove and the disc in it. The mesh of each
    // chunk therefore has to join fine and coarse nails.
    engine.Refine({{{-10, 8, -10}, {10, 28, 10}, 2, 0}});
    Ids ids;
    ASSERT_EQ(engine.GetChunks(ids), 2u);
    const auto getVolume = [](const auto& mesh) { return cadcam::GetVolume(*mesh); };
    EXPECT_NEAR(getVolume(engine.GetChunkMesh(ids[0], nullptr, 0)) + getVolume(engine.GetChunkMesh(ids[1], nullptr, 0)),
        getVolume(engine.GetMesh(nullptr, 0, false)), 1);
}

/// The upright nails of the whole stock see a ring that is thinner than their distance in pieces.
TEST(Chunks, ShareWhatOnlyRefinedPartsSeeAsOne)
{
    const MillingHost host({0, 0, 0}, {1, 1, 1}, 1, VerifierUtil::QDV_FM_EXTFIELD);
    auto& engine = *host.engine;
    engine.SetStockCylinder(20, 10, {0, 0, 0}, {1, 0, 0}, {}, {});
    engine.SetTool(MillingHost::MakeEndMill(4, 60), 0);
    engine.SetTurningSpindleMode(VerifierUtil::TURNING_SPINDLE_ON);
    const auto fromFront = MATH::Quaternion<float>::FromDirection({-1, 0, 0});
    // The tool comes from the front at 7.5 from the axis and cuts the radii 5.5 to 9.5 to a depth
    // of 5. The wall outside is just 0.5 thick.
    engine.Cut({{-5, 0, 7.5f}, fromFront}, {{5, 0, 7.5f}, fromFront});
    // Cuts x from 4 to 8 down to a radius of 4. That frees the thin ring from x = 0 to 4, which
    // has about 3.14 * (100 - 90.25) * 4 = 122.
    engine.Cut(host.At(6, 0, 12), host.At(6, 0, 4));
    engine.SetTurningSpindleMode(VerifierUtil::TURNING_SPINDLE_OFF);
    engine.Refine({{{-1, -11, -11}, {21, 11, 11}, 4, 0}});
    Ids ids;
    engine.GetChunks(ids);
    double volume = 0;
    for (const int id : ids)
        volume += cadcam::GetVolume(*engine.GetChunkMesh(id, nullptr, 0));
    // There are more chunks than the two real pieces, as the coarse nails break up the ring.
    // Whatever they make of it, its material must be shared out once, not lost or doubled.
    EXPECT_GT(ids.size(), 2u);
    EXPECT_NEAR(volume, cadcam::GetVolume(*engine.GetMesh(nullptr, 0, false)), 5); // of 120 in the ring
}

/// A sheet that leans between two cuts. Upright nails beside each other meet it at heights that don't overlap.
TEST(Chunks, HangTogetherWhereTheSurfaceDoes)
{
    const MillingHost host({0, 0, 0}, {40, 40, 10}, 1, VerifierUtil::QDV_FM_EXTFIELD);
    host.engine->SetTool(MillingHost::MakeEndMill(60, 60), 0);
    for (const float side : {-1.0f, 1.0f})
    {
        const auto leaning = MATH::Quaternion<float>::FromDirection({side, 0, side});
        // The two end faces lie on x + z = 24.5 and x + z = 25.5. An upright nail at x = 20 meets
        // the sheet from 4.5 to 5.5 and its neighbor at 21 from 3.5 to 4.5. They touch at most,
        // and yet the sheet is one piece.
        host.engine->Cut({{20 + side / 4, -40, 5 + side / 4}, leaning}, {{20 + side / 4, 80, 5 + side / 4}, leaning});
    }
    Ids ids;
    EXPECT_EQ(host.engine->GetChunks(ids), 1u);
    EXPECT_EQ(cadcam::GetTopology(GetCorners(*host.engine->GetMesh(nullptr, 0, false))).pieces, 1);
}

TEST(Chunks, AreFoundWhereTheyPassWhileTheStockTurns)
{
    for (const auto model : {VerifierUtil::QDV_FM_EXTFIELD, VerifierUtil::QDV_FM_DEXELBLOCK})
    {
        SCOPED_TRACE(model);
        const MillingHost host({0, -10, -10}, {40, 10, 10}, 1, model);
        host.engine->SetTurningRotaryAxis(VerifierUtil::X_AXIS);
        const auto count = [&](const MillingHost::Point& position)
        {
            Ids ids;
            return host.engine->FindChunksAtPositions({position}, 0.5f, ids);
        };
        for (const bool turns : {false, true})
        {
            host.engine->SetTurningSpindleMode(
                turns ? VerifierUtil::TURNING_SPINDLE_ON : VerifierUtil::TURNING_SPINDLE_OFF);
            // The sides are 10 from the axis and the edges 14.1. At 12 there is something only
            // while the stock turns, 15 is beyond the reach of 14.1 + 0.5 in both cases, and x =
            // 42 lies 2 mm behind the end.
            EXPECT_EQ(count({20, 0, 12}), turns); // where the edges pass
            EXPECT_EQ(count({20, 0, 15}), 0u);
            EXPECT_EQ(count({42, 0, 0}), 0u);
        }
    }
}

TEST(Chunks, GoToAnotherEngineAndBack)
{
    ChunkHost host(VerifierUtil::QDV_FM_DEXELBLOCK);
    for (const float x : {20.1f, 40.1f, 70.1f})
        host.CutAcross(x);
    ASSERT_EQ(host.engine->MarkChunks(), 4u);
    const float volume = host.engine->GetCurrentStockVolume();
    const int moved = host.GetChunkAt({55, 30, 10});

    ChunkHost other(VerifierUtil::QDV_FM_FIELD);
    // The other engine was set up with a height field and its own stock. It gives these up for the
    // chunk, which keeps its number there.
    host.engine->SplitOffChunksWithIds({moved}, *other.engine);
    EXPECT_EQ(other.GetChunks(), Ids{moved});
    EXPECT_EQ(host.engine->GetNumberOfChunks(), 3u);
    EXPECT_EQ(host.GetChunkAt({55, 30, 10}), -1);
    const float movedVolume = other.engine->GetCurrentStockVolume();
    EXPECT_NEAR(movedVolume + host.engine->GetCurrentStockVolume(), volume, 1e-4f * volume);

    other.engine->Cut(other.At(55, -10, 10), other.At(55, 70, 10)); // with the tool that came along
    // The tool is 4 wide and cuts 10 deep over 60, which makes 2400.
    EXPECT_NEAR(movedVolume - other.engine->GetCurrentStockVolume(), 4 * 60 * 10, 200);
    const float both = other.engine->GetCurrentStockVolume() + host.engine->GetCurrentStockVolume();
    // After the split each engine has to be able to repeat its own part, the second one including
    // the cut it made alone.
    for (const auto& engine : {&host.engine, &other.engine})
    {
        const float before = (*engine)->GetCurrentStockVolume();
        (*engine)->ResimulateStock();
        EXPECT_EQ((*engine)->GetCurrentStockVolume(), before);
    }

    host.engine->MergeChunksAfterSplit(*other.engine);
    // Merging moves the material. The other engine is left empty, so nothing exists twice.
    EXPECT_EQ(other.engine->GetCurrentStockVolume(), 0);
    EXPECT_NEAR(host.engine->GetCurrentStockVolume(), both, 1e-4f * both);
    EXPECT_EQ(host.engine->GetNumberOfChunks(), 4u);
    misc::qdMemoryIOStream file;
    host.engine->SaveSimulation(file, nullptr);
    file.SetPosition(0);
    host.engine->LoadSimulation(file, nullptr);
    host.engine->ResimulateStock();
    EXPECT_NEAR(host.engine->GetCurrentStockVolume(), both, 1e-4f * both);

    const float precision = host.engine->GetPrecision();
    // The first value forces another grid on what was merged, and the second goes back. Just 2%
    // are asked for, as the volume depends on the nails.
    for (const float changed : {0.8f * precision, precision}) // what was merged has the grid of that time
    {
        host.engine->SetPrecision(changed);
        host.engine->ResimulateStock();
        EXPECT_NEAR(host.engine->GetCurrentStockVolume() / both, 1, 0.02);
    }

    host.engine->SplitOffClampedChunks({{10, 10, 0}, {90, 10, 0}}, 1, *other.engine);
    EXPECT_EQ(other.engine->GetNumberOfChunks(), 2u);
    EXPECT_EQ(host.engine->GetNumberOfChunks(), 2u);

    // An engine can't be merged with itself. This has to be refused before anything is moved.
    EXPECT_EQ(GetError([&] { host.engine->MergeChunksAfterSplit(*host.engine); }),
        "Invalid Verifier Object passed as verifierToBeMerged in MergeChunksAfterSplit!");
    // A height field could take chunks over above, but it can't give any away. The engine that
    // should get them keeps its two.
    ChunkHost flat(VerifierUtil::QDV_FM_FIELD);
    EXPECT_NE(GetError([&] { flat.engine->SplitOffChunksWithIds({1}, *other.engine); }), "nothing thrown");
    EXPECT_EQ(other.engine->GetNumberOfChunks(), 2u);
}

/// Both engines number alike what they part after the split.
TEST(Chunks, KeepTheirIdsWhenLargerOnesComeBackWithThem)
{
    ChunkHost host(VerifierUtil::QDV_FM_DEXELBLOCK);
    host.CutAcross(30.1f);
    ASSERT_EQ(host.GetChunks(), (Ids{1, 2}));
    ChunkHost other(VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SplitOffChunksWithIds({1}, *other.engine);
    // The left part of 28.1 falls into 18 and 6.1 mm. The larger one stays 2, and the other gets
    // 3.
    host.CutAcross(8.1f);
    EXPECT_EQ(host.GetChunks(), (Ids{2, 3}));
    // The right part falls into 36 and 27.9 mm, numbered 1 and 2 in its own engine. Number 2 now
    // exists twice.
    other.CutAcross(70.1f);
    EXPECT_EQ(other.GetChunks(), (Ids{1, 2}));

    host.engine->MergeChunksAfterSplit(*other.engine);
    for (int round = 0; round < 2; ++round)
    {
        EXPECT_EQ(host.GetChunkAt({3, 30, 10}), 3);
        EXPECT_EQ(host.GetChunkAt({20, 30, 10}), 2);
        EXPECT_EQ(host.GetChunkAt({50, 30, 10}), 1);
        // The one that comes back has to take a new number, although it is larger than chunk 2 of
        // this engine. The second round checks that a repeat of the moves arrives at the same
        // numbers.
        EXPECT_EQ(host.GetChunkAt({90, 30, 10}), 4);
        host.engine->ResimulateStock();
    }
}

TEST(Chunks, GoToAnotherEngineWhenTheHandlerHearsOfThem)
{
    struct Mover : VerifierUtil::qdvChunkDetectionHandler
    {
        void OnChunksChanged(qdKinetraVerifier& engine, std::uint64_t before, std::uint64_t now) override
        {
            // Acts only when there are more chunks than before. A report that the number has
            // fallen, as after moving one away, must not start another split.
            if (now > before)
                engine.SplitOffClampedChunks({{90, 30, 10}}, 1, *partner.engine);
        }
        ChunkHost partner{VerifierUtil::QDV_FM_DEXELBLOCK};
    };
    ChunkHost host(VerifierUtil::QDV_FM_DEXELBLOCK);
    const auto mover = misc::MakeAutoPointer<Mover>();
    host.engine->EnableIncrementalChunkDetection(mover);
    host.CutAcross(70.1f);
    EXPECT_EQ(host.engine->GetNumberOfChunks(), 1u);
    EXPECT_EQ(host.GetChunkAt({90, 30, 10}), -1);
    EXPECT_NE(mover->partner.GetChunkAt({90, 30, 10}), -1);
}

TEST(Chunks, CantBeMadeAnewInAnotherEngineWithoutTheirMoves)
{
    ChunkHost host(VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetNoCutHistory(true);
    host.CutAcross(50);
    // The history is on again before the split, but the cut made without it is still missing.
    // Neither engine can make its part anew, and both have to say so.
    host.engine->SetNoCutHistory(false);
    ChunkHost other(VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SplitOffChunksWithIds({1}, *other.engine);
    for (const auto& engine : {&host.engine, &other.engine})
        EXPECT_NE(GetError([&] { (*engine)->ResimulateStock(); }), "nothing thrown");
}

TEST(Chunks, GoWithoutOthersThatPassThereWhileTheStockTurns)
{
    ChunkHost host(VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetStockCube({-10, -10, 0}, {10, 10, 20}, {}, {});
    // The slot takes 3 to 7 and leaves 13 mm on the left.
    host.engine->Cut(host.At(5, -20, -1), host.At(5, 20, -1)); // leaves 3 mm on its right
    host.engine->SetTurningRotaryAxis(VerifierUtil::Z_AXIS);
    host.engine->SetTurningSpindleMode(VerifierUtil::TURNING_SPINDLE_ON);
    // While the stock turns, the wide part also sweeps past this place, as its corners are up to
    // 14.1 from the axis. Only the chunk that lies there in the stock at rest, from 7 to 10, may
    // go.
    host.engine->DeleteChunksTouching({{8.5f, 0, 10}}, 0.5f);
    EXPECT_NEAR(host.engine->GetCurrentStockVolume(), 13 * 20 * 20, 100);
}

TEST(Chunks, GoToAnotherEngineWhileTheStockTurns)
{
    MillingHost host({0, 0, 0}, {40, 30, 30}, 1, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetStockCylinder(40, 15, {0, 0, 0}, {1, 0, 0}, {0, 0, 0}, {0, 0, 0});
    host.engine->SetTurningSpindleMode(VerifierUtil::TURNING_SPINDLE_ON);
    host.engine->SetTool(MillingHost::MakeEndMill(4, 40), 0);
    // Takes 13 to 17 of the 40 mm and leaves discs of 13 and 23 mm. The smaller one is chunk 2,
    // with 13 / 36 of the volume.
    host.engine->Cut(host.At(15, -30, 0), host.At(15, 30, 0)); // parts it
    const float volume = host.engine->GetCurrentStockVolume();
    const auto info = host.engine->GetExperimentalMethods().GetChunkInfo(2);
    // The box around the disc would have 30 * 30 * 13, which is 1.27 times as much and outside the
    // tolerance.
    EXPECT_NEAR(info.upperBoundForVolume / (3.1416f * 15 * 15 * 13), 1, 0.1); // a disc, not the box around it

    const MillingHost other;
    host.engine->SplitOffChunksWithIds({2}, *other.engine);
    EXPECT_TRUE(host.engine->GetExperimentalMethods().IsTurningSpindleOn());
    // The other engine has had no turning set up. It gets the spindle's state along with the
    // chunk.
    EXPECT_TRUE(other.engine->GetExperimentalMethods().IsTurningSpindleOn());
    Ids ids;
    host.engine->GetChunks(ids);
    EXPECT_EQ(ids, Ids{1});
    other.engine->GetChunks(ids);
    EXPECT_EQ(ids, Ids{2});
    EXPECT_NEAR(other.engine->GetCurrentStockVolume() / volume, 13.0f / 36, 0.03f);
    host.engine->MergeChunksAfterSplit(*other.engine);
    EXPECT_FLOAT_EQ(host.engine->GetCurrentStockVolume(), volume);
}

TEST(Chunks, FollowTheirSettings)
{
    ChunkHost host(VerifierUtil::QDV_FM_DEXELBLOCK);
    {
        // While this is off, the cuts part the stock, but no chunks are listed. At the end of the
        // block the old value comes back, and the chunks of those cuts must then be found.
        const Switched off(*host.engine, "MillingChunks", "0");
        host.CutAcross(30.1f);
        host.CutAcross(80.1f);
        EXPECT_EQ(host.GetChunks(), Ids());
    }
    EXPECT_EQ(host.GetChunks(), (Ids{1, 2, 3}));
    host.engine->GetExperimentalMethods().SetChunkVisible(3, false);
    const Switched sequential(*host.engine, "ChunksNumbersAreAlwaysSequentialAndSorted");
    // With this setting the gap is closed at once and chunk 3 becomes 2. It was hidden as number 3
    // and has to stay hidden under its new number.
    host.engine->DeleteChunk(2);
    EXPECT_EQ(host.GetChunks(), (Ids{1, 2}));
    EXPECT_LT(host.engine->GetMesh(nullptr, 0, false)->GetBoundingBox().GetMaximum().x, 80); // the same one is hidden
}

TEST(Chunks, NeedAStock)
{
    MillingHost host;
    host.engine->Reset();
    Ids ids{7};
    // Without a stock GetChunks() leaves the list as it was, so the 7 is still in it.
    // FindChunksAtPositions() empties it.
    EXPECT_EQ(host.engine->GetChunks(ids), 0u);
    EXPECT_EQ(ids, Ids{7});
    EXPECT_EQ(host.engine->FindChunksAtPositions({{1, 1, 1}}, 1, ids), 0u);
    EXPECT_EQ(ids, Ids());
    EXPECT_EQ(host.engine->MarkChunks(), 0u);
    // Deleting by number finds nothing and gives 0, while deleting by place throws. A caller can't
    // expect the same answer from both.
    EXPECT_EQ(host.engine->DeleteChunk(1), 0u);
    EXPECT_EQ(GetError(
                  [&] {
                      host.engine->DeleteChunksTouching({{1, 1, 1}}, 1);
                  }),
        "Zorvex: Active workpiece is not initialized!");
}
} // namespace
