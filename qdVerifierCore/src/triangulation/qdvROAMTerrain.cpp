#include "qdVerifierCore/src/triangulation/qdvROAMTerrain.h"

#include "foundation/ParallelFor.h"
#include "meshes/MeshTolerances.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace Verifier::Roam
{
namespace
{
constexpr float kInfinite = std::numeric_limits<float>::infinity();

/// The points of a grid triangle, row by row. All its sides lie along the axes or the diagonals, so it is what is left
/// of its bounds in these four directions.
class PointsOfTriangle
{
public:
    explicit PointsOfTriangle(const GridTriangle& triangle)
        : m_x(triangle, [](GridPoint p) { return p.x; }),
          m_y(triangle, [](GridPoint p) { return p.y; }),
          m_sum(triangle, [](GridPoint p) { return p.x + p.y; }),
          m_difference(triangle, [](GridPoint p) { return p.x - p.y; })
    {
    }

    std::int32_t GetFirstRow() const { return m_y.low; }
    std::int32_t GetLastRow() const { return m_y.high; }
    std::int32_t GetFirstColumn() const { return m_x.low; }
    std::int32_t GetLastColumn() const { return m_x.high; }
    std::int32_t GetFirst(std::int32_t y) const { return std::max({m_x.low, m_sum.low - y, m_difference.low + y}); }
    std::int32_t GetLast(std::int32_t y) const { return std::min({m_x.high, m_sum.high - y, m_difference.high + y}); }

private:
    struct Range
    {
        template <class Measure>
        Range(const GridTriangle& t, const Measure& measure)
            : low(std::min({measure(t.start), measure(t.end), measure(t.apex)})),
              high(std::max({measure(t.start), measure(t.end), measure(t.apex)}))
        {
        }

        std::int32_t low;
        std::int32_t high;
    };

    Range m_x;
    Range m_y;
    Range m_sum;
    Range m_difference;
};
} // namespace

qdvROAMTerrain::qdvROAMTerrain(const qdvHeightField2d& field, float tolerance, std::int32_t threadCount)
    : m_field(field),
      m_leastHeight(
          std::max(cadcam::kMeshPrecision<float>, std::abs(field.GetBase()) * std::numeric_limits<float>::epsilon())),
      m_last{field.GetAxisX().count - 1, field.GetAxisY().count - 1},
      m_top(m_last.x, m_last.y),
      m_bottom(m_last.x, m_last.y)
{
    misc::ParallelFor(threadCount, GetPatchCount(), [&](std::int32_t patch) { RefinePatch(patch, tolerance); });
    m_top.Close();
    KeepBorderTogether();
    m_bottom.Close();
}

void qdvROAMTerrain::RefinePatch(std::int32_t patch, float tolerance)
{
    const auto refine = [&](qdvROAMPatchGrid& grid, float allowed)
    { grid.Refine(patch, [&](const GridTriangle& triangle) { return IsTooLarge(triangle, allowed); }); };
    refine(m_top, tolerance);
    refine(m_bottom, kInfinite);
}

/// A triangle has to be halved when it reaches beyond the field, has material only in parts, or isn't where its nails
/// end.
bool qdvROAMTerrain::IsTooLarge(const GridTriangle& triangle, float tolerance) const
{
    const PointsOfTriangle points(triangle);
    if (points.GetFirstColumn() >= m_last.x || points.GetFirstRow() >= m_last.y)
        return false;
    if (points.GetLastColumn() > m_last.x || points.GetLastRow() > m_last.y)
        return true;

    const auto getHeight = [this](GridPoint p) { return m_field.GetHeight(m_field.GetIndex(p.x, p.y)); };
    const bool isFilled = IsFilled(getHeight(triangle.apex));
    if (IsFilled(getHeight(triangle.start)) != isFilled || IsFilled(getHeight(triangle.end)) != isFilled)
        return true;

    // The plane through the corners, and how far above or below it a nail may end to be within the tolerance.
    const float height = getHeight(triangle.apex);
    float slopeX = 0;
    float slopeY = 0;
    float allowed = kInfinite;
    if (isFilled && tolerance < kInfinite)
    {
        const GridPoint a = triangle.start - triangle.apex;
        const GridPoint b = triangle.end - triangle.apex;
        const float rise = getHeight(triangle.start) - height;
        const float otherRise = getHeight(triangle.end) - height;
        const auto square = static_cast<float>(a.x * a.x + a.y * a.y);
        slopeX = (rise * a.x + otherRise * b.x) / square;
        slopeY = (rise * a.y + otherRise * b.y) / square;
        const float steepnessX = slopeX / m_field.GetAxisX().spacing;
        const float steepnessY = slopeY / m_field.GetAxisY().spacing;
        allowed = tolerance * std::sqrt(1 + steepnessX * steepnessX + steepnessY * steepnessY);
    }
    for (std::int32_t y = points.GetFirstRow(); y <= points.GetLastRow(); ++y)
    {
        const float* const heights = &m_field.GetHeights()[m_field.GetIndex(0, y)];
        const float start = height + slopeY * (y - triangle.apex.y);
        const std::int32_t last = points.GetLast(y);
        for (std::int32_t x = points.GetFirst(y); x <= last; ++x)
            if (IsFilled(heights[x]) != isFilled ||
                std::abs(heights[x] - start - slopeX * (x - triangle.apex.x)) > allowed)
                return true;
    }
    return false;
}

/// Top and bottom meet the walls in the same nails. Inside the field they meet at the smallest triangles.
void qdvROAMTerrain::KeepBorderTogether()
{
    const auto keep = [this](GridPoint point)
    {
        if (m_top.IsCorner(point))
            m_bottom.AddCorner(point);
    };
    for (std::int32_t x = 0; x <= m_last.x; ++x)
    {
        keep({x, 0});
        keep({x, m_last.y});
    }
    for (std::int32_t y = 0; y <= m_last.y; ++y)
    {
        keep({0, y});
        keep({m_last.x, y});
    }
}

std::vector<qdvROAMTerrain::Triangle> qdvROAMTerrain::GetTriangles(std::int32_t patch) const
{
    std::vector<Triangle> triangles;
    const auto add = [&](const Corner& a, const Corner& b, const Corner& c)
    {
        const auto isSame = [](const Corner& p, const Corner& q)
        { return p.x == q.x && p.y == q.y && p.height == q.height; };
        if (!isSame(a, b) && !isSame(b, c) && !isSame(c, a))
            triangles.push_back({a, b, c});
    };
    const auto getBase = [](const Corner& corner) { return Corner{corner.x, corner.y, 0}; };
    const auto addWall = [&](const Corner& a, const Corner& b)
    {
        if (!IsOnBorder(a, b))
            return;
        add(b, a, getBase(a));
        add(b, getBase(a), getBase(b));
    };
    const auto withMaterial = [this](const GridTriangle& triangle, const auto& handle)
    {
        if (!IsInField(triangle))
            return;
        const Corner a = GetTop(triangle.start);
        const Corner b = GetTop(triangle.end);
        const Corner c = GetTop(triangle.apex);
        if (a.height > 0 || b.height > 0 || c.height > 0)
            handle(a, b, c);
    };
    m_top.ForEachTriangle(patch,
        [&](const GridTriangle& triangle)
        {
            withMaterial(ChooseDiagonal(triangle),
                [&](const Corner& a, const Corner& b, const Corner& c)
                {
                    add(a, b, c);
                    addWall(a, b);
                    addWall(b, c);
                    addWall(c, a);
                });
        });
    m_bottom.ForEachTriangle(patch,
        [&](const GridTriangle& triangle)
        {
            withMaterial(triangle,
                [&](const Corner& a, const Corner& b, const Corner& c) { add(getBase(a), getBase(c), getBase(b)); });
        });
    return triangles;
}

qdvROAMTerrain::Corner qdvROAMTerrain::GetTop(GridPoint point) const
{
    const float height = m_field.GetHeight(m_field.GetIndex(point.x, point.y));
    return {point.x, point.y, IsFilled(height) ? height : 0};
}

/// Two halves of a cell lie better on the surface when they meet along the diagonal that rises less. Both halves come
/// here and choose alike. Where material ends the bottom has the same triangles, which stay as they are.
GridTriangle qdvROAMTerrain::ChooseDiagonal(const GridTriangle& half) const
{
    const GridPoint opposite = half.start + half.end - half.apex;
    if (!half.IsSmallest() || !IsInField(half) || !m_top.IsCorner(opposite))
        return half;
    const float start = GetTop(half.start).height;
    const float end = GetTop(half.end).height;
    const float apex = GetTop(half.apex).height;
    const float other = GetTop(opposite).height;
    const bool isFilled = start > 0 && end > 0 && apex > 0 && other > 0;
    return isFilled && std::abs(apex - other) < std::abs(start - end) ? GridTriangle{opposite, half.apex, half.start}
                                                                      : half;
}

bool qdvROAMTerrain::IsInField(const GridTriangle& triangle) const
{
    return std::max({triangle.start.x, triangle.end.x, triangle.apex.x}) <= m_last.x &&
           std::max({triangle.start.y, triangle.end.y, triangle.apex.y}) <= m_last.y;
}

bool qdvROAMTerrain::IsOnBorder(const Corner& a, const Corner& b) const
{
    return (a.x == b.x && (a.x == 0 || a.x == m_last.x)) || (a.y == b.y && (a.y == 0 || a.y == m_last.y));
}
} // namespace Verifier::Roam
