/*
 * Damages the nails of a stock with three boards and checks that HealNails makes the boards agree
 * again. CountNailDefects has to find nothing before the damage, much after it and nothing once
 * healed. GetHeights copies the nails in a fixed order, so two copies can be compared nail by
 * nail. The last test leaves no nail intact and therefore asks only for agreement, not for the old
 * shape.
 */
#include "qdVerifierCore/src/workpiece/HealNails.h"

#include "qdVerifierCore/src/nails/NailOps.h"
#include "qdVerifierCore/src/nails/ToNewZ.h"
#include "qdVerifierCore/src/workpiece/NailDefects.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"
#include "qdVerifierUtil/src/stocks/qdvInitStockCube.h"

#include <gtest/gtest.h>

#include <random>

namespace
{
using namespace Verifier;
using Point = qdvWorkpiece::Point;

/// A box with a ball cut out of it that has no nail end on a grid point.
std::unique_ptr<qdvExtFieldWorkpiece> MakeStock()
{
    auto stock = std::make_unique<qdvExtFieldWorkpiece>();
    stock->Set3Ortho(true);
    stock->Initialize(VerifierUtil::qdvInitStockCube({0, 0, 0}, {20, 18, 16}), 0, {}, 0.5f, {});
    constexpr float kRadius = 6.2f;
    for (qdvListSurface& board : stock->GetSurfaces())
    {
        // Each board sees the ball along its own Z, with heights counted from its base, so the
        // middle is brought there once for all nails.
        const Point middle =
            util::ToNewZ(board.GetDirection(), Point{9.1f, 10.3f, 12.2f}) - Point{0, 0, board.GetBase()};
        for (std::int32_t j = 0; j < board.GetSecondAxis().count; ++j)
            for (std::int32_t i = 0; i < board.GetFirstAxis().count; ++i)
            {
                const float x = board.GetFirstAxis().GetCoordinate(i) - middle.x;
                const float y = board.GetSecondAxis().GetCoordinate(j) - middle.y;
                // A nail through the middle loses 6.2 to both sides. One that only touches the
                // ball or misses it is left out, which also keeps the root real.
                if (const float square = kRadius * kRadius - x * x - y * y; square > 0)
                    NailOps::SubtractDefault(board.GetNailForChange(board.GetIndex(i, j)), middle.z - std::sqrt(square),
                        middle.z + std::sqrt(square));
            }
    }
    stock->MarkChangedInBox(stock->GetStockBox());
    return stock;
}

std::vector<std::vector<float>> GetHeights(const qdvExtFieldWorkpiece& stock)
{
    std::vector<std::vector<float>> heights;
    for (const qdvListSurface& board : stock.GetSurfaces())
        for (const qdvNail& nail : board.GetNails())
        {
            heights.emplace_back();
            for (const qdvSurfaceElement& point : nail)
                heights.back().push_back(point.height);
        }
    return heights;
}

float GetMaterialLength(const std::vector<float>& heights)
{
    float length = 0;
    // Heights come in pairs, where material starts and where it ends: 0, 6, 12, 16 makes 6 + 4 =
    // 10. An empty nail gives 0, since i + 1 cannot wrap around as size() - 1 would.
    for (std::size_t i = 0; i + 1 < heights.size(); i += 2)
        length += heights[i + 1] - heights[i];
    return length;
}

TEST(HealNails, LeavesAHealthyStockAlone)
{
    const auto stock = MakeStock();
    EXPECT_EQ(CountNailDefects(*stock), 0u);
    const auto heights = GetHeights(*stock);
    EXPECT_EQ(HealNails(*stock), 0u);
    EXPECT_EQ(GetHeights(*stock), heights);
}

/// No two damaged nails meet, so there are always two that know better.
TEST(HealNails, BringsBackWhatNailsHaveLost)
{
    const auto stock = MakeStock();
    const auto heights = GetHeights(*stock);
    std::mt19937 random(3);
    for (int i = 0; i < 200; ++i)
    {
        qdvListSurface& board = stock->GetSurface(i % 3);
        // Each board is damaged on lines of its own parity only, which is what keeps damaged nails
        // of different boards from meeting at a grid point. Changing one entry alone can break
        // that.
        constexpr bool kIsOdd[3][2] = {{false, false}, {true, false}, {true, true}};
        // Stays below the count: of 41 lines it picks even ones up to 38 or odd ones up to 39.
        const auto pickLine = [&](const qdvListSurface::Scaling& axis, bool isOdd)
        { return static_cast<std::int32_t>(random() % (axis.count / 2) * 2 + isOdd); };
        const std::int32_t column = pickLine(board.GetFirstAxis(), kIsOdd[i % 3][0]);
        const std::int32_t row = pickLine(board.GetSecondAxis(), kIsOdd[i % 3][1]);
        qdvNail& nail = board.GetNailForChange(board.GetIndex(column, row));
        // The cuts from here are at least 0.6 long, more than a cell, so they cannot slip between
        // two grid points. The other kinds of damage empty a nail or take its first height, which
        // leaves it with an odd number of them.
        const float low = std::uniform_real_distribution<float>(0, board.GetLength())(random);
        if (i % 4 == 0)
            nail.clear();
        else if (i % 4 == 1 && !nail.empty())
            nail.erase(nail.begin(), nail.begin() + 1);
        else
            NailOps::SubtractDefault(nail, low, low + std::uniform_real_distribution<float>(0.6f, 5)(random));
    }
    EXPECT_GT(CountNailDefects(*stock), 500u);
    EXPECT_GT(HealNails(*stock), 100u);
    EXPECT_EQ(CountNailDefects(*stock), 0u);

    // Lengths are compared instead of heights, as a healed nail may end elsewhere within the same
    // cell.
    const auto healed = GetHeights(*stock);
    for (std::size_t i = 0; i < heights.size(); ++i)
        EXPECT_NEAR(GetMaterialLength(healed[i]), GetMaterialLength(heights[i]), 1.01); // less than a cell at each end
}

TEST(HealNails, MakesAnyNailsAgree)
{
    std::mt19937 random(5);
    const auto stock = MakeStock();
    for (qdvListSurface& board : stock->GetSurfaces())
        for (std::size_t i = 0; i < board.GetNailCount(); ++i)
        {
            // Quarters are exact in a float, so many cuts end at equal heights, and some have no
            // length at all.
            const float low = static_cast<float>(random() % 80) * 0.25f;
            NailOps::SubtractDefault(board.GetNailForChange(i), low, low + static_cast<float>(random() % 40) * 0.25f);
        }
    EXPECT_GT(CountNailDefects(*stock), 1000u);
    HealNails(*stock);
    EXPECT_EQ(CountNailDefects(*stock), 0u);
    for (const std::vector<float>& heights : GetHeights(*stock))
        EXPECT_TRUE(std::ranges::is_sorted(heights));
}
} // namespace
