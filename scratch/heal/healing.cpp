/*
 * Damages the nails of a known stock in random ways, heals them with HealNails and measures how
 * close the result is to the undamaged state. Each seed starts from a new stock, whose heights are
 * copied before the damage and compared nail by nail afterwards. The totals over 300 seeds cover
 * defects left, length errors, point order and normals, and are printed on one line.
 */
#include "qdVerifierCore/src/workpiece/HealNails.h"

#include "qdVerifierCore/src/nails/NailOps.h"
#include "qdVerifierCore/src/nails/ToNewZ.h"
#include "qdVerifierCore/src/workpiece/NailDefects.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"
#include "qdVerifierUtil/src/stocks/qdvInitStockCube.h"

#include <cstdio>
#include <cstdlib>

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
        // Each board has its own axes, so the ball's middle is turned to make the board's
        // direction z and then measured from the board's base.
        const Point middle =
            util::ToNewZ(board.GetDirection(), Point{9.1f, 10.3f, 12.2f}) - Point{0, 0, board.GetBase()};
        for (std::int32_t j = 0; j < board.GetSecondAxis().count; ++j)
            for (std::int32_t i = 0; i < board.GetFirstAxis().count; ++i)
            {
                const float x = board.GetFirstAxis().GetCoordinate(i) - middle.x;
                const float y = board.GetSecondAxis().GetCoordinate(j) - middle.y;
                // Only nails that pass through the ball are cut, by half a chord on each side of
                // the middle. A nail 5 away from it has 38.44 - 25 = 13.44 left, so it loses about
                // 3.67 each way.
                if (const float square = kRadius * kRadius - x * x - y * y; square > 0)
                    NailOps::SubtractDefault(board.GetNailForChange(board.GetIndex(i, j)), middle.z - std::sqrt(square),
                        middle.z + std::sqrt(square));
            }
    }
    stock->MarkChangedInBox(stock->GetStockBox());
    return stock;
}

// The order is board by board and nail by nail, and main pairs the lists before and after by
// index.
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

// Points alternate between start and end of material: 0, 4, 9, 16 gives 4 + 7 = 11. An odd point
// at the end has no partner and is ignored.
float GetMaterialLength(const std::vector<float>& heights)
{
    float length = 0;
    for (std::size_t i = 0; i + 1 < heights.size(); i += 2)
        length += heights[i + 1] - heights[i];
    return length;
}

}
int main()
{
    double sum = 0, worst = 0; std::size_t left = 0, wrong = 0, unsorted = 0, changed = 0; double heightSum = 0; std::size_t n = 0;
    for (int seed = 0; seed < 300; ++seed)
    {
        const auto stock = MakeStock();
        const auto heights = GetHeights(*stock);
        std::mt19937 random(seed);
        // The seed modulo 3 sets the kind of damage: 0 makes 200 changes to random nails, 1 only
        // shifts heights by up to 0.0004, and 2 makes 3000 changes.
        const bool jitter = seed % 3 == 1;
        for (int i = 0; i < (seed % 3 == 2 ? 3000 : 200); ++i)
        {
            // Boards change with i modulo 3 and damage with i modulo 4, so each board gets every
            // kind.
            qdvListSurface& board = stock->GetSurface(i % 3);
            const std::size_t index = random() % board.GetNailCount();
            qdvNail& nail = board.GetNailForChange(index);
            const float low = std::uniform_real_distribution<float>(0, board.GetLength())(random);
            if (jitter)
            {
                for (qdvSurfaceElement& p : nail) p.height += std::uniform_real_distribution<float>(-1, 1)(random) * 0.0004f;
            }
            else if (i % 4 == 0) nail.clear();
            else if (i % 4 == 1 && !nail.empty()) nail.erase(nail.begin(), nail.begin() + 1);
            else NailOps::SubtractDefault(nail, low, low + std::uniform_real_distribution<float>(0.01f, 5)(random));
        }
        changed += HealNails(*stock);
        left += CountNailDefects(*stock);
        const auto healed = GetHeights(*stock);
        for (std::size_t i = 0; i < heights.size(); ++i)
        {
            const double d = std::abs(GetMaterialLength(healed[i]) - GetMaterialLength(heights[i]));
            sum += d; worst = std::max(worst, d);
            unsorted += !std::ranges::is_sorted(healed[i]);
            // Heights can be compared point by point only if the nail has as many points as
            // before; the other nails are counted in n.
            if (healed[i].size() == heights[i].size()) for (std::size_t k = 0; k < healed[i].size(); ++k) { heightSum += std::abs(healed[i][k] - heights[i][k]); }
            else ++n;
        }
        // Along a nail, even points start material and odd ones end it, so only odd points may
        // have a normal with positive z.
        for (const qdvListSurface& board : stock->GetSurfaces())
            for (const qdvNail& nail : board.GetNails())
                for (std::size_t k = 0; k < nail.size(); ++k) wrong += (nail[k].data.normal.z > 0) != (k % 2 == 1);
    }
    std::printf("changed %zu left %zu length error %g worst %g, unsorted %zu, wrong normals %zu, other counts %zu, heights %g\n", changed, left, sum, worst, unsorted, wrong, n, heightSum);
}
