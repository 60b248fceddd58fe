/*
 * Answers questions about the material in the last board of a stock. `FindMaterial` follows a
 * straight way from nail to nail and returns the shares between which it meets material, while
 * `GetMaterialLength` adds up what a single nail holds.
 */
#include "qdVerifierCore/src/engagement/UprightNails.h"

#include "qdVerifierCore/src/nails/qdvBoard.h"
#include "qdVerifierCore/src/workpiece/qdvWorkpiece.h"

#include <algorithm>
#include <cmath>

namespace Verifier
{
namespace
{
/// Below 0 when there is no nail.
std::int32_t FindNearest(const VerifierUtil::qdFieldCoordinateScaling& axis, float coordinate)
{
    // The added half turns cutting off into rounding: with start 0 and spacing 2, a coordinate of
    // 2.9 gives 1.95 and nail 1, while 3.1 gives 2.05 and nail 2. The range is checked before the
    // cast, which would turn -0.3 into nail 0.
    const float place = (coordinate - axis.start) / axis.spacing + 0.5f;
    return place >= 0 && place < static_cast<float>(axis.count) ? static_cast<std::int32_t>(place) : -1;
}
} // namespace

UprightNails::UprightNails(const qdvWorkpiece& stock) : m_board(*stock.GetBoards().back()) {}

// The result goes from the first entry to the last exit, gaps included. It is {1, 0}, with the
// start behind the end, when no material is met.
std::pair<float, float> UprightNails::FindMaterial(
    const cadcam::qdTPoint3d<float>& from, const cadcam::qdTPoint3d<float>& to) const
{
    const auto& axisX = m_board.GetFirstAxis();
    const auto& axisY = m_board.GetSecondAxis();
    const float base = m_board.GetBase();
    qdvBoard::Room room;
    const cadcam::qdTPoint3d<float> way = to - from;
    const int count = 1 + static_cast<int>(std::max(
                              std::abs(way.x) / axisX.spacing, std::abs(way.y) / axisY.spacing)); // pieces of one nail
    std::pair<float, float> found{1, 0};
    for (int k = 0; k < count; ++k)
    {
        const float start = static_cast<float>(k) / static_cast<float>(count);
        const float end = static_cast<float>(k + 1) / static_cast<float>(count);
        // The middle stands for the whole piece, which is shorter than one spacing along either
        // axis.
        const cadcam::qdTPoint3d<float> middle = from + way * ((start + end) / 2);
        const std::int32_t i = FindNearest(axisX, middle.x);
        const std::int32_t j = FindNearest(axisY, middle.y);
        if (i < 0 || j < 0)
            continue;
        const auto add = [&](float low, float high)
        {
            std::pair<float, float> part{start, end};
            if (way.z != 0)
            {
                // Heights of a nail count from the base of the board, so it is added before they
                // are compared with the way.
                const auto [first, last] = std::minmax({(low + base - from.z) / way.z, (high + base - from.z) / way.z});
                part = {std::max(start, first), std::min(end, last)};
            }
            else if (!(from.z > low + base && from.z < high + base))
                return;
            // Pieces that merely touch the material have no length and are left out.
            if (part.first < part.second)
                found = {std::min(found.first, part.first), std::max(found.second, part.second)};
        };
        const auto nail = m_board.ReadNail(m_board.GetIndex(i, j), room);
        for (std::size_t point = 1; point < nail.size(); point += 2)
            add(nail[point - 1].height, nail[point].height);
    }
    return found;
}

// Gaps don't count here: a nail with material from 0 to 3 and from 5 to 6 gives 4. The indices are
// not checked, so they must be those of a nail on the board.
float UprightNails::GetMaterialLength(std::int32_t i, std::int32_t j) const
{
    float length = 0;
    qdvBoard::Room room;
    const auto nail = m_board.ReadNail(m_board.GetIndex(i, j), room);
    for (std::size_t k = 1; k < nail.size(); k += 2)
        length += nail[k].height - nail[k - 1].height;
    return length;
}
} // namespace Verifier
