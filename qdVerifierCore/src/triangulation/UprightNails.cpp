/*
 * Reads the nails of the stock's first surface as lists of heights, on a grid with an extra line
 * halfway between neighbouring nails. The constructor lays out the lines once; `GetHeights` then
 * takes a nail's own list at even indices and blends two lists at odd ones. In a list, entries
 * into material and exits from it take turns, so its length is even, and the merging relies on
 * that.
 */
#include "qdVerifierCore/src/triangulation/UprightNails.h"

#include <algorithm>
#include <cmath>
#include <numeric>

namespace Verifier::Dual
{
namespace
{
using Heights = UprightNails::Heights;

/// Leaves out stretches without a length.
void Append(Heights& heights, float height)
{
    // A height at or below the last one cancels it, so entries and exits keep their turns.
    // Appending 5 and then 8 to 2, 5 leaves 2, 8.
    if (!heights.empty() && heights.back() >= height)
        heights.pop_back();
    else
        heights.push_back(height);
}

/// Calls `use(low, high, isLowOther, isHighOther)` for the stretches where only one of two nails is in material.
template <class Use>
void ForEachDifference(const Heights& own, const Heights& other, const Use& use)
{
    std::size_t i = 0;
    std::size_t j = 0;
    const auto take = [&]
    {
        const bool isOther = i == own.size() || (j < other.size() && other[j] < own[i]);
        return std::pair(isOther ? other[j++] : own[i++], isOther);
    };
    // Before each round both nails are in material or both are out, so exactly one is in between
    // the two heights taken. The second `take` needs an even total.
    while (i < own.size() || j < other.size())
    {
        const auto [low, isLowOther] = take();
        const auto [high, isHighOther] = take();
        use(low, high, isLowOther != isHighOther);
    }
}

/// Where both nails have a surface, the one between them has it halfway up.
Heights FindMiddle(const Heights& a, const Heights& b)
{
    Heights middle;
    ForEachDifference(a, b,
        [&middle](float low, float high, bool isOfBoth)
        {
            // 0, 10 beside 2, 12 pairs 0 with 2 and 10 with 12, which gives 1, 11. A pair from one
            // nail alone is kept whole.
            if (isOfBoth)
                Append(middle, std::midpoint(low, high));
            else
            {
                Append(middle, low);
                Append(middle, high);
            }
        });
    return middle;
}
} // namespace

float GetDifference(const Heights& a, const Heights& b)
{
    float sum = 0;
    ForEachDifference(a, b, [&sum](float low, float high, bool) { sum += high - low; });
    return sum;
}

UprightNails::UprightNails(const qdvExtFieldWorkpiece& stock) : m_board(stock.GetSurfaces().front())
{
    const auto& workspace = stock.GetWorkspace();
    constexpr float kFar = 3e38f;
    for (int i = 0; i < 2; ++i)
    {
        const qdvWorkpiece::Scaling& axis = stock.GetScaling()[i];
        m_lines[i] = workspace.IsInitialized() ? FindLines(axis, workspace.GetMinimum()[i], workspace.GetMaximum()[i])
                                               : FindLines(axis, -kFar, kFar);
        m_axes[i] = {static_cast<std::int32_t>(m_lines[i].size()), axis.spacing / 2, axis.length, axis.start};
    }
}

/// Nothing is outside the workspace. So the nails just outside move to its faces, where the surfaces of those just
/// inside go on; unless these are on the faces anyway.
UprightNails::Lines UprightNails::FindLines(const qdvWorkpiece::Scaling& axis, float low, float high)
{
    constexpr float kSamePlace = 0.01f;
    Lines nails(axis.count);
    for (std::int32_t i = 0; i < axis.count; ++i)
        nails[i] = {axis.GetCoordinate(i), i, 0};
    for (std::int32_t i = 0; i + 1 < axis.count; ++i)
    {
        Line& line = nails[i];
        Line& next = nails[i + 1];
        const float margin = kSamePlace * axis.spacing;
        // With a spacing of 10, nails at 0 and 10 and a face at 4, the first line moves to 4 and
        // reads the second nail, with a shift of -6.
        if (line.coordinate < low && next.coordinate > low + margin)
            line = {low, i + 1, low - next.coordinate};
        else if (next.coordinate > high && line.coordinate < high - margin)
        {
            next = {high, line.nail, high - line.coordinate};
            break;
        }
    }

    Lines lines;
    lines.reserve(2 * nails.size());
    for (const Line& nail : nails)
    {
        // Halves the cells as they are after the move. `GetHeights` never reads nail or shift of
        // these lines.
        if (!lines.empty())
            lines.push_back({std::midpoint(lines.back().coordinate, nail.coordinate), 0, 0});
        lines.push_back(nail);
    }
    return lines;
}

Heights UprightNails::GetHeights(std::int32_t i, std::int32_t j) const
{
    if (std::min(i, j) < 0 || i >= m_axes[0].count || j >= m_axes[1].count)
        return {};
    const bool isBetweenColumns = i % 2 != 0;
    const bool isBetweenRows = j % 2 != 0;
    if (!isBetweenColumns && !isBetweenRows)
        return GetOwnHeights(i, j);
    if (!isBetweenRows)
        return FindMiddle(GetOwnHeights(i - 1, j), GetOwnHeights(i + 1, j));
    if (!isBetweenColumns)
        return FindMiddle(GetOwnHeights(i, j - 1), GetOwnHeights(i, j + 1));

    const Heights lowest = GetOwnHeights(i - 1, j - 1);
    const Heights right = GetOwnHeights(i + 1, j - 1);
    const Heights behind = GetOwnHeights(i - 1, j + 1);
    const Heights highest = GetOwnHeights(i + 1, j + 1);
    // The diagonal that differs less wins, so a ridge along it stays whole: twice 0, 10 beats 0, 2
    // with 0, 8, which differ by 6.
    return GetDifference(lowest, highest) < GetDifference(right, behind) ? FindMiddle(lowest, highest)
                                                                         : FindMiddle(right, behind);
}

Heights UprightNails::GetOwnHeights(std::int32_t i, std::int32_t j) const
{
    constexpr float kSteepest = 0.5f; // steeper slopes may end before the face
    const Line& column = m_lines[0][i];
    const Line& row = m_lines[1][j];
    Heights heights;
    for (const qdvSurfaceElement& point : m_board.GetNail(column.nail, row.nail))
    {
        const auto& normal = point.data.normal;
        const float fall = normal.x * column.shift + normal.y * row.shift;
        // Follows the plane of the surface to the moved line: a shift of -6 along x with the
        // normal (0.6, 0, 0.8) raises the end by 4.5.
        Append(heights, point.height - (std::abs(normal.z) > kSteepest ? fall / normal.z : 0));
    }
    // An entry without an exit would upset the pairs in `ForEachDifference`.
    if (heights.size() % 2 != 0)
        heights.pop_back();
    return heights;
}
} // namespace Verifier::Dual
