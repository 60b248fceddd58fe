/*
 * Cuts a square board of nails to known heights, stores restore points and jumps between them,
 * both back and forward. Going back has to bring the exact heights, even after other cuts, and the
 * stored history must keep equal nails only once. Cut works row by row on one thread, while CutRow
 * also serves as the unit of work when rows are cut in parallel.
 */
#include "qdVerifierCore/src/nails/NailFieldRestore.h"

#include "foundation/ParallelFor.h"
#include "qdVerifierCore/src/nails/qdvListSurface.h"
#include "qdVerifierCore/src/nails/qdvNailSetParameters.h"

#include <gtest/gtest.h>

#include <functional>
#include <set>

namespace
{
using namespace Verifier;

constexpr std::int32_t kNails = 40;
using GetHeight = std::function<float(std::int32_t i, std::int32_t j)>;

/// Lowers each nail of a row to the height that belongs to it.
void CutRow(qdvListSurface& board, std::int32_t j, const GetHeight& getHeight)
{
    qdvNailSetParameters parameters{0, 0, 0.999f, {{}, board.GetNailDirection()}};
    for (std::int32_t i = 0; i < kNails; ++i)
    {
        qdvVertexData up;
        qdvVertexData down;
        // Takes everything from the height up to 100, where the board ends, so the nail's last
        // point is that height.
        board.Subtract(i, j, getHeight(i, j), 100, up, down, parameters);
    }
}

void Cut(qdvListSurface& board, const GetHeight& getHeight)
{
    for (std::int32_t j = 0; j < kNails; ++j)
        CutRow(board, j, getHeight);
}

void ExpectHeights(const qdvListSurface& board, const GetHeight& getHeight)
{
    for (std::int32_t j = 0; j < kNails; ++j)
        for (std::int32_t i = 0; i < kNails; ++i)
            ASSERT_EQ(board.GetNail(i, j).back().height, getHeight(i, j)) << i << ", " << j;
}

/// As along a turned bar, whose nails are equal along either axis of a board. They change again on several threads.
TEST(NailFieldRestore, KeepsEqualNailsOnceAndLetsThemPart)
{
    const GetHeight kShapes[] = {
        [](std::int32_t i, std::int32_t) { return 50.0f + i; }, [](std::int32_t, std::int32_t j) { return 50.0f + j; }};
    for (const GetHeight& getHeight : kShapes)
    {
        // Cutting only removes, so each shape must lie below the one before: at least 50, then at
        // least 30, then 5 to 24.
        const auto getLower = [&](std::int32_t i, std::int32_t j) { return getHeight(i, j) - 20; };
        const auto getOther = [](std::int32_t i, std::int32_t j) { return 5.0f + (7 * i + 3 * j) % 20; };
        const qdvListSurface::Scaling axis{kNails, 1, kNails - 1, 0};
        qdvListSurface board(2);
        board.Initialize(axis, axis, 0, 100);
        board.FillBox({{0, 0, 0}, {kNails, kNails, 100}});
        Cut(board, getHeight);
        board.CreateRestorePoint(1);
        Cut(board, getLower);
        board.CreateRestorePoint(2);

        // Nails that share their storage begin at the same address. The 1600 nails have 40
        // different heights, so 40 addresses must remain.
        std::set<const qdvSurfaceElement*> kept;
        for (const auto& [index, nail] : *board.GetRestore().GetHistory().front().second)
            kept.insert(nail.begin());
        EXPECT_EQ(kept.size(), kNails);

        board.Restore(1);
        ExpectHeights(board, getHeight);
        // In the first shape the equal nails lie in different rows, so threads part nails that may
        // still share storage.
        misc::RunTogether(kNails, [&](std::int32_t j) { CutRow(board, j, getOther); });
        ExpectHeights(board, getOther);
        board.Restore(2);
        ExpectHeights(board, getLower);
        board.Restore(1);
        ExpectHeights(board, getHeight);
    }
}
} // namespace
