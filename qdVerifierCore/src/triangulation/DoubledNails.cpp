#include "qdVerifierCore/src/triangulation/DoubledNails.h"

#include <algorithm>
#include <cmath>
#include <numeric>

namespace Verifier::Dual
{
namespace
{
using Heights = DoubledNails::Heights;
using Points = std::vector<qdvSurfaceElement>;

/// Leaves out stretches without a length.
void Append(Heights& heights, float height)
{
    if (!heights.empty() && heights.back() >= height)
        heights.pop_back();
    else
        heights.push_back(height);
}

float GetHeight(float height)
{
    return height;
}
float GetHeight(const qdvSurfaceElement& point)
{
    return point.height;
}

/// Calls `use(low, high, isLowOther, isHighOther)` for the stretches where only one of two nails is in material.
template <class Ends, class Use>
void ForEachDifference(const Ends& own, const Ends& other, const Use& use)
{
    std::size_t i = 0;
    std::size_t j = 0;
    const auto take = [&]
    {
        const bool isOther = i == own.size() || (j < other.size() && GetHeight(other[j]) < GetHeight(own[i]));
        return std::pair(isOther ? &other[j++] : &own[i++], isOther);
    };
    while (i < own.size() || j < other.size())
    {
        const auto [low, isLowOther] = take();
        const auto [high, isHighOther] = take();
        use(*low, *high, isLowOther, isHighOther);
    }
}

/// The height of a nail's surface beside the nail. One that is too steep for a plane falls to where the material ends,
/// but rises to something else.
float GoOn(const qdvSurfaceElement& point, float x, float y)
{
    constexpr float kSteepest = 0.5f;
    const auto& normal = point.data.normal;
    const float fall = normal.x * x + normal.y * y;
    return std::abs(normal.z) > kSteepest || fall > 0 ? point.height - fall / normal.z : point.height;
}

/// Where both nails have a surface, the one between them has it halfway up. The way leads there from the first one.
Heights FindMiddle(const Points& a, const Points& b, float x, float y)
{
    Heights middle;
    ForEachDifference(a, b,
        [&](const qdvSurfaceElement& low, const qdvSurfaceElement& high, bool isLowOther, bool isHighOther)
        {
            if (isLowOther != isHighOther)
            {
                Append(middle, std::midpoint(low.height, high.height));
                return;
            }
            const float sign = isLowOther ? -1.0f : 1.0f;
            const float from = GoOn(low, sign * x, sign * y);
            const float to = GoOn(high, sign * x, sign * y);
            if (from >= to)
                return;
            Append(middle, from);
            Append(middle, to);
        });
    return middle;
}
} // namespace

float GetDifference(const Heights& a, const Heights& b)
{
    float sum = 0;
    ForEachDifference(a, b, [&sum](float low, float high, bool, bool) { sum += high - low; });
    return sum;
}

DoubledNails::DoubledNails(const qdvExtFieldWorkpiece& stock) : m_board(stock.GetSurfaces().front())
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
DoubledNails::Lines DoubledNails::FindLines(const qdvWorkpiece::Scaling& axis, float low, float high)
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
        if (!lines.empty())
            lines.push_back({std::midpoint(lines.back().coordinate, nail.coordinate), 0, 0});
        lines.push_back(nail);
    }
    return lines;
}

Heights DoubledNails::GetHeights(std::int32_t i, std::int32_t j) const
{
    if (std::min(i, j) < 0 || i >= m_axes[0].count || j >= m_axes[1].count)
        return {};
    const std::int32_t x = i % 2; // lines between columns and rows are odd
    const std::int32_t y = j % 2;
    const auto getHeights = [](const Points& points)
    {
        Heights heights;
        for (const qdvSurfaceElement& point : points)
            heights.push_back(point.height);
        return heights;
    };
    if (x == 0 && y == 0)
        return getHeights(GetPoints(i, j));

    const auto findMiddle = [&](const Points& first, const Points& last, std::int32_t firstI, std::int32_t firstJ)
    {
        return FindMiddle(first, last, m_lines[0][i].coordinate - m_lines[0][firstI].coordinate,
            m_lines[1][j].coordinate - m_lines[1][firstJ].coordinate);
    };
    const Points lowest = GetPoints(i - x, j - y);
    const Points highest = GetPoints(i + x, j + y);
    if (x == 0 || y == 0)
        return findMiddle(lowest, highest, i - x, j - y);
    const Points right = GetPoints(i + 1, j - 1);
    const Points behind = GetPoints(i - 1, j + 1);
    return GetDifference(getHeights(lowest), getHeights(highest)) < GetDifference(getHeights(right), getHeights(behind))
               ? findMiddle(lowest, highest, i - 1, j - 1)
               : findMiddle(right, behind, i + 1, j - 1);
}

/// Of a nail of the stock, where its line is. Whatever their normals say, material lies above the first one, and so on.
Points DoubledNails::GetPoints(std::int32_t i, std::int32_t j) const
{
    constexpr float kUpright = 1e-3f;
    const Line& column = m_lines[0][i];
    const Line& row = m_lines[1][j];
    Points points;
    bool isEntry = true;
    for (qdvSurfaceElement point : m_board.GetNail(column.nail, row.nail))
    {
        float& up = point.data.normal.z;
        up = isEntry ? std::min(up, -kUpright) : std::max(up, kUpright);
        isEntry = !isEntry;
        point.height = GoOn(point, column.shift, row.shift);
        if (!points.empty() && points.back().height >= point.height)
            points.pop_back();
        else
            points.push_back(point);
    }
    if (points.size() % 2 != 0)
        points.pop_back();
    return points;
}
} // namespace Verifier::Dual
