/*
 * Finds the stretch of a straight way that runs through material, as shares of its length from 0
 * to 1. The way is cut into pieces shorter than the spacing of the nails, each piece is compared
 * with the nail at its middle, and the result spans all hits.
 */
#include "qdVerifierCore/src/engagement/FindMaterialOnWay.h"

#include "qdVerifierCore/src/nails/GridRows.h"
#include "qdVerifierCore/src/nails/qdvBoard.h"
#include "qdVerifierCore/src/workpiece/qdvWorkpiece.h"

#include <algorithm>
#include <cmath>

namespace Verifier
{
std::pair<float, float> FindMaterialOnWay(
    const qdvWorkpiece& stock, const cadcam::qdTPoint3d<float>& from, const cadcam::qdTPoint3d<float>& to)
{
    const qdvBoard& board = *stock.GetBoards().back();
    const auto& axisX = board.GetFirstAxis();
    const auto& axisY = board.GetSecondAxis();
    const float base = board.GetBase();
    qdvBoard::Room room;
    const cadcam::qdTPoint3d<float> way = to - from;
    // A way of 2.5 spacings along X and less along Y gives 3 pieces. A way without length gives
    // one, so the division below never meets 0.
    const int count = 1 + static_cast<int>(std::max(
                              std::abs(way.x) / axisX.spacing, std::abs(way.y) / axisY.spacing)); // pieces of one nail
    // Starts backwards, so the first hit replaces both ends; without a hit it is returned like
    // this.
    std::pair<float, float> found{1, 0};
    for (int k = 0; k < count; ++k)
    {
        const float start = static_cast<float>(k) / static_cast<float>(count);
        const float end = static_cast<float>(k + 1) / static_cast<float>(count);
        const cadcam::qdTPoint3d<float> middle = from + way * ((start + end) / 2);
        const std::int32_t i = SI::FindLine(axisX, middle.x);
        const std::int32_t j = SI::FindLine(axisY, middle.y);
        if (!board.Contains(i, j))
            continue;
        const auto add = [&](float low, float high)
        {
            std::pair<float, float> part{start, end};
            if (way.z != 0)
            {
                // Turns heights into shares of the way. From Z 10 with `way.z` -4, material
                // between 0 and 8 gives 2.5 and 0.5; `minmax` puts them in order for a way down,
                // and the piece limits them. The braces matter: with a list it returns values, not
                // references to temporaries.
                const auto [first, last] = std::minmax({(low + base - from.z) / way.z, (high + base - from.z) / way.z});
                part = {std::max(start, first), std::min(end, last)};
            }
            else if (!(from.z > low + base && from.z < high + base))
                return;
            if (part.first < part.second)
                found = {std::min(found.first, part.first), std::max(found.second, part.second)};
        };
        const auto nail = board.ReadNail(board.GetIndex(i, j), room);
        // Points come in pairs, the lower and upper end of one piece of material.
        for (std::size_t point = 1; point < nail.size(); point += 2)
            add(nail[point - 1].height, nail[point].height);
    }
    return found;
}
} // namespace Verifier
