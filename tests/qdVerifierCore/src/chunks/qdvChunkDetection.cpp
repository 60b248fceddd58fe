/*
 * Builds workpieces from boxes and checks how qdvChunkDetection divides their material into
 * connected pieces. MakeStock writes the same boxes onto three boards, whose nails run along
 * different axes, and Update then compares what the boards say, numbers the chunks and may take
 * splinters out of the stock itself. Box limits lie between the whole numbers where the nails
 * stand, so it can be counted which nails a box meets. The last test checks qdvDsu, a structure of
 * disjoint sets, against a plain array.
 */
#include "qdVerifierCore/src/chunks/qdvChunkDetection.h"
#include "foundation/qdvDsu.h"
#include "qdVerifierCore/src/chunks/ChunkOperations.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <numeric>
#include <random>
#include <set>

namespace
{
using namespace Verifier;
using Point = qdvWorkpiece::Point;

struct Box
{
    Point low;
    Point high;
};

// Unites one box at a time, so that stretches of different boxes which touch or overlap on a nail
// become one.
void Add(const std::vector<Box>& boxes, qdvListSurface& board)
{
    for (const Box& box : boxes)
    {
        // In the board's frame x and y are compared with nail numbers, while z runs along the
        // nails. Limits of 2.5 and 8.5 take nails 3 to 8, so such a cube has 6 x 6 nails of length
        // 6, a volume of 216.
        const auto inBoard = board.ToBoard(qdvWorkpiece::Box{box.low, box.high});
        std::vector<qdvNail> nails(board.GetNailCount());
        for (int j = 0; j < board.GetSecondAxis().count; ++j)
            for (int i = 0; i < board.GetFirstAxis().count; ++i)
                if (i >= inBoard.min.x && i <= inBoard.max.x && j >= inBoard.min.y && j <= inBoard.max.y)
                {
                    // Material begins here, so the normal points back against the nail.
                    qdvSurfaceElement entry{inBoard.min.z, {}};
                    entry.data.normal = {0, 0, -1};
                    nails[board.GetIndex(i, j)] = {entry, {inBoard.max.z, {}}};
                }
        board.Unite(std::move(nails));
    }
}

/// Three boards with nails at every whole number from 0 to the size.
misc::qdAutoPointer<qdvExtFieldWorkpiece> MakeStock(const std::vector<Box>& boxes, int size = 20)
{
    // Both ends have a nail, hence one more than the size: 21 for 0 to 20.
    const qdvWorkpiece::Scaling axis{size + 1, 1, static_cast<float>(size), 0};
    const auto stock = misc::MakeAutoPointer<qdvExtFieldWorkpiece>();
    stock->Set3Ortho(true);
    stock->InitializeWorldFromScaling({axis, axis, axis}, {}, 1);
    for (qdvListSurface& board : stock->GetSurfaces())
        Add(boxes, board);
    // The boards were filled directly, so the workpiece has to be told before detection reads it.
    stock->InvalidateEverything();
    return stock;
}

TEST(ChunkDetection, TellsWhatIsOnePiece)
{
    const Box block{{2.5f, 2.5f, 2.5f}, {8.5f, 8.5f, 8.5f}};
    // The last cases need the boards to be weighed against each other. Across the gap, nails along
    // Z at x = 8 and x = 9 are neighbours with overlapping material, and only those along X show
    // that 8.5 to 8.9 is empty. The plate from z = 4.2 to 4.8 is missed by nails along X and Y, so
    // there the overlap of neighbouring Z nails has to suffice.
    const struct
    {
        const char* description;
        std::vector<Box> others;
        std::size_t pieces;
    } cases[] = {
        {"alone", {}, 1},
        {"only an edge in common", {{{8.5f, 8.5f, 2.5f}, {15.5f, 15.5f, 8.5f}}}, 2},
        {"only a corner in common", {{{8.5f, 8.5f, 8.5f}, {15.5f, 15.5f, 15.5f}}}, 2},
        {"a common side", {{{8.5f, 2.5f, 2.5f}, {15.5f, 8.5f, 8.5f}}}, 1},
        {"a gap without a nail in it", {{{8.9f, 2.5f, 2.5f}, {15.5f, 8.5f, 8.5f}}}, 2},
        {"a bar as thin as one nail",
            {{{8.5f, 4.5f, 4.5f}, {12.5f, 5.5f, 5.5f}}, {{12.5f, 2.5f, 2.5f}, {17.5f, 8.5f, 8.5f}}}, 1},
        {"a plate between two layers of nails",
            {{{8.5f, 2.5f, 4.2f}, {12.5f, 8.5f, 4.8f}}, {{12.5f, 2.5f, 2.5f}, {17.5f, 8.5f, 8.5f}}}, 1},
    };
    for (const auto& [description, others, pieces] : cases)
    {
        SCOPED_TRACE(description);
        std::vector<Box> boxes{block};
        boxes.insert(boxes.end(), others.begin(), others.end());
        const auto stock = MakeStock(boxes);
        qdvChunkDetection detection;
        EXPECT_FALSE(detection.Update(*stock, qdvChunkDetection::Numbering::KeepIds).tookSplinters);
        EXPECT_EQ(detection.GetChunks().size(), pieces);
        double volume = 0;
        for (const qdvChunkDetection::Chunk& chunk : detection.GetChunks())
            volume += chunk.volume;
        // The chunks together must account for the whole stock, with nothing lost or counted
        // twice.
        EXPECT_NEAR(volume, stock->GetMaterialVolume(), 1e-3);
    }
}

TEST(ChunkDetection, TakesSplintersAway)
{
    // On a single nail, and too thin for those that cross it.
    const auto stock =
        MakeStock({{{2.5f, 2.5f, 2.5f}, {8.5f, 8.5f, 8.5f}}, {{11.9f, 11.9f, 11.3f}, {12.1f, 12.1f, 11.7f}}});
    qdvChunkDetection detection;
    // The small box holds only the Z nail at x = 12, y = 12, since no whole number lies between
    // 11.3 and 11.7. Update removes it from the stock, leaving the 216 of the block.
    EXPECT_TRUE(detection.Update(*stock, qdvChunkDetection::Numbering::KeepIds).tookSplinters);
    EXPECT_EQ(detection.GetChunks().size(), 1u);
    EXPECT_NEAR(stock->GetMaterialVolume(), 216, 1e-3);
    // The splinter must not count as a chunk that was created.
    EXPECT_EQ(detection.TakeCounters().created, 1u);
}

/// They had the id that all uncut nails share. No others have to be looked at for that.
TEST(ChunkDetection, LeavesOtherNailsAloneWhenTheUncutOnesAreGone)
{
    const qdvWorkpiece::Scaling axis{21, 1, 20, 0};
    const auto stock = misc::MakeAutoPointer<qdvExtFieldWorkpiece>();
    stock->InitializeWorldFromScaling({axis, axis, axis}, {}, 1);
    qdvBoard& board = *stock->GetBoards().front();
    board.FillBox({{0, 0, 0}, {20, 20, 20}});
    // Clearing the row i = 8 parts the nails into those with i from 0 to 7 and those from 9 to 20.
    for (int j = 0; j <= 20; ++j)
        board.RemoveMaterial(board.GetIndex(8, j), 0);
    stock->InvalidateEverything();
    qdvChunkDetection detection;
    detection.Update(*stock, qdvChunkDetection::Numbering::Renew);
    ASSERT_EQ(detection.GetChunks().size(), 2u);
    ASSERT_TRUE(RemoveChunks(*stock, {1}, ChunkSelection::These));
    // The chunk that is left has to keep its id 2, though chunk 1 is gone.
    EXPECT_FALSE(detection.Update(*stock, qdvChunkDetection::Numbering::KeepIds).hasOtherIds);
    EXPECT_TRUE(detection.HasChunk(2));
}

TEST(ChunkDetection, KeepsNailsWholeThatBeginJustBeforeTheRestOfTheirMaterial)
{
    const auto stock = MakeStock({{{31.5f, 2.5f, 2.5f}, {38.5f, 8.5f, 8.5f}}}, 40);
    qdvListSurface& board = stock->GetSurfaces().front(); // along X
    // Only the nail at y = 5, z = 5 gets longer, by 1.6. Crossing nails at x = 30 and x = 31 find
    // nothing there, yet the end belongs to a nail that goes on into the block and is no splinter.
    Add({{{29.9f, 4.5f, 4.5f}, {38.5f, 5.5f, 5.5f}}}, board);
    const double volume = stock->GetMaterialVolume();
    qdvChunkDetection detection;
    EXPECT_FALSE(detection.Update(*stock, qdvChunkDetection::Numbering::KeepIds).tookSplinters);
    EXPECT_EQ(detection.GetChunks().size(), 1u);
    // Compared exactly, since nothing at all may be cut off.
    EXPECT_EQ(stock->GetMaterialVolume(), volume);
}

TEST(Dsu, KnowsSetsByTheirSmallestNumber)
{
    constexpr std::uint32_t kCount = 1000;
    std::mt19937 random(3);
    qdvDsu sets(kCount);
    // The plain model to compare with: for each number, the smallest one in its set.
    std::vector<std::uint32_t> smallest(kCount);
    std::iota(smallest.begin(), smallest.end(), 0);
    // 400 unions of 1000 numbers leave at least 600 sets, so the numbers cannot all end up in one.
    for (std::uint32_t i = 0; i < kCount * 4 / 10; ++i)
    {
        const std::uint32_t a = random() % kCount, b = random() % kCount;
        sets.Unite(a, b);
        // The braces make minmax return copies. References into the array would change while
        // replace overwrites it.
        const auto [first, last] = std::minmax({smallest[a], smallest[b]});
        std::ranges::replace(smallest, last, first);
    }
    for (std::uint32_t number = 0; number < kCount; ++number)
        ASSERT_EQ(sets.Find(number), smallest[number]);
    EXPECT_EQ(sets.GetSetCount(), std::set(smallest.begin(), smallest.end()).size());
}
} // namespace
