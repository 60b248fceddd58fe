/*
 * Turns a height field into a skin of triangles: a top through the nail ends, a bottom at height
 * 0, and walls along the border of the field. All changes to the two patch grids happen in the
 * constructor: it refines the patches around a part in parallel, then closes the top and after it
 * the bottom. From then on triangles are made patch by patch, from the corners marked in the grids
 * and the heights in the field. Points without material get height 0, so top and bottom run
 * together where material ends.
 */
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
using Corner = qdvROAMTerrain::Corner;
using Triangle = qdvROAMTerrain::Triangle;

constexpr float kInfinite = std::numeric_limits<float>::infinity();

/// Where triangles are halved, those beside them may have to follow, up to the size of a patch in each direction.
constexpr std::int32_t kWay = 2 * qdvROAMPatchGrid::kPatchSize;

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
    // For the corners (0, 0), (4, 0) and (2, 2), sums and differences both range from 0 to 4. So
    // row 1 goes from max(0, -1, 1) = 1 to min(4, 3, 5) = 3, and row 2 has only the point 2.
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

/// Through the heights at a triangle's corners.
class Plane
{
public:
    template <class GetHeightAt>
    Plane(const GridTriangle& triangle, const GetHeightAt& getHeight)
        : m_apex(triangle.apex), m_height(getHeight(triangle.apex))
    {
        // As both sides are square to each other and equally long, their shares of the slope just
        // add up. With a = (4, 0), b = (0, 4) and rises of 2 and 0, riseA is 2 / 16 and the slope
        // along x is 0.125 * 4 = 0.5 per cell.
        const GridPoint a = triangle.start - triangle.apex;
        const GridPoint b = triangle.end - triangle.apex; // as long as the other side and square to it
        const auto square = static_cast<float>(a.x * a.x + a.y * a.y);
        const float riseA = (getHeight(triangle.start) - m_height) / square;
        const float riseB = (getHeight(triangle.end) - m_height) / square;
        m_slopeX = riseA * a.x + riseB * b.x;
        m_slopeY = riseA * a.y + riseB * b.y;
    }

    float GetHeight(GridPoint p) const { return m_height + m_slopeY * (p.y - m_apex.y) + m_slopeX * (p.x - m_apex.x); }

    /// How many times farther the plane is straight above a point than at its nearest.
    float GetSteepness(float spacingX, float spacingY) const
    {
        // Slopes are kept per cell; the spacing makes them slopes per length. One of 1 along x
        // alone gives sqrt(2), about 1.41.
        const float x = m_slopeX / spacingX;
        const float y = m_slopeY / spacingY;
        return std::sqrt(1 + x * x + y * y);
    }

private:
    GridPoint m_apex;
    float m_height;
    float m_slopeX;
    float m_slopeY;
};

// The point of the bottom below a corner. It keeps the stretch, so that top, walls and bottom come
// apart alike where stretches touch in one point.
Corner GetBase(const Corner& corner)
{
    return {corner.x, corner.y, 0, corner.stretch};
}

// One corner with material is enough: at the rim the triangle slopes down to the others, which
// have height 0.
bool HasMaterial(const Triangle& triangle)
{
    return std::ranges::any_of(triangle, [](const Corner& corner) { return corner.height > 0; });
}

/// Down from a side of a triangle of the top.
void AddWall(const Corner& from, const Corner& to, std::vector<Triangle>& triangles)
{
    // The side runs backwards here, from `to` to `from`, so that the wall faces outwards beside
    // its triangle of the top. Where a corner has height 0, one of the two triangles would have no
    // area and is left out.
    if (from.height > 0)
        triangles.push_back({to, from, GetBase(from)});
    if (to.height > 0)
        triangles.push_back({to, GetBase(from), GetBase(to)});
}
} // namespace

// Refines only the patches around `part`. The least height grows with the base, because floats get
// coarser there: for a base of 100000 it is at least 100000 * 1.19e-7, about 0.012.
qdvROAMTerrain::qdvROAMTerrain(const qdvHeightField2d& field, float tolerance, std::int32_t threadCount,
    const std::pair<GridPoint, GridPoint>& part)
    : m_field(field),
      m_walls(field),
      m_leastHeight(
          std::max(cadcam::kMeshPrecision<float>, std::abs(field.GetBase()) * std::numeric_limits<float>::epsilon())),
      m_last{field.GetAxisX().count - 1, field.GetAxisY().count - 1},
      m_top(m_last.x, m_last.y),
      m_bottom(m_last.x, m_last.y)
{
    const GridPoint way{kWay, kWay};
    const std::vector<std::int32_t> patches = FindPatches({part.first - way, part.second + way});
    // Each task keeps to one patch of both grids. Closing reaches across patches, so it comes
    // after all of them.
    misc::ParallelFor(
        static_cast<std::int32_t>(patches.size()), [&](std::int32_t i) { RefinePatch(patches[i], tolerance); },
        threadCount);
    const GridPoint first = part.first - way;
    const GridPoint last = part.second + way;
    // Closing the top may mark more corners on the border. The bottom has to take these over
    // before it is closed itself, or its triangles there wouldn't fit together.
    m_top.Close(first, last);
    KeepBorderTogether();
    m_bottom.Close(first, last);
}

void qdvROAMTerrain::RefinePatch(std::int32_t patch, float tolerance)
{
    const auto refine = [&](qdvROAMPatchGrid& grid, float allowed)
    { grid.Refine(patch, [&](const GridTriangle& triangle) { return IsTooLarge(triangle, allowed); }); };
    refine(m_top, tolerance);
    // Heights don't matter to the flat bottom. Without a tolerance it is only halved at the end of
    // the field, where material ends, and beside walls.
    refine(m_bottom, kInfinite);
}

/// A triangle has to be halved when it reaches beyond the field, has material only in parts, isn't where its nails end,
/// or hides a nail beside a wall.
bool qdvROAMTerrain::IsTooLarge(const GridTriangle& triangle, float tolerance) const
{
    const PointsOfTriangle points(triangle);
    // What lies wholly past the last points stays as it is, and `IsInField` drops it later. This
    // test and the next one come before heights are read, as there are none outside.
    if (points.GetFirstColumn() >= m_last.x || points.GetFirstRow() >= m_last.y)
        return false;
    // Halving goes on until no triangle crosses the end of the field. With the last point at 40,
    // the patch from 32 to 64 gets triangles that end exactly at 40.
    if (points.GetLastColumn() > m_last.x || points.GetLastRow() > m_last.y)
        return true;

    const auto getHeight = [this](GridPoint p) { return m_field.GetHeight(m_field.GetIndex(p.x, p.y)); };
    const bool isFilled = IsFilled(getHeight(triangle.apex));
    if (IsFilled(getHeight(triangle.start)) != isFilled || IsFilled(getHeight(triangle.end)) != isFilled)
        return true;

    const Plane plane(triangle, getHeight);
    // The tolerance counts square to the plane, but heights are compared straight up: on a slope
    // of 1, a tolerance of 0.1 allows 0.14. Without material only the filling of the points
    // counts.
    float allowed = kInfinite; // straight up and down
    if (isFilled && tolerance < kInfinite)
        allowed = tolerance * plane.GetSteepness(m_field.GetAxisX().spacing, m_field.GetAxisY().spacing);
    for (std::int32_t y = points.GetFirstRow(); y <= points.GetLastRow(); ++y)
    {
        // The points of a row follow each other in the field, so x is enough to find them from
        // here.
        const float* const heights = &m_field.GetHeights()[m_field.GetIndex(0, y)];
        const std::int32_t last = points.GetLast(y);
        for (std::int32_t x = points.GetFirst(y); x <= last; ++x)
            if (IsFilled(heights[x]) != isFilled || std::abs(heights[x] - plane.GetHeight({x, y})) > allowed)
                return true;
    }
    // The nail at the middle of the long side is the one that halving would make a corner. Each
    // half is tested for walls on its own.
    const GridPoint hidden = triangle.GetMiddle();
    return isFilled && (m_walls.StandBetween(std::array{triangle.start, hidden, triangle.apex}) ||
                           m_walls.StandBetween(std::array{triangle.end, hidden, triangle.apex}));
}

/// Top and bottom meet the walls in the same nails. Inside the field they meet at the smallest triangles.
void qdvROAMTerrain::KeepBorderTogether()
{
    // One direction is enough: both grids are refined by the same test, and the top's is the
    // stricter one, so the bottom has no corner that the top lacks.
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

std::vector<Triangle> qdvROAMTerrain::GetTriangles(std::int32_t patch) const
{
    std::vector<Triangle> triangles;
    m_top.ForEachTriangle(patch,
        [&](const GridTriangle& place)
        {
            if (!IsInField(place))
                return;
            Triangle top = GetTop(ChooseDiagonal(place));
            // This must come before `FindStretches`, which relies on a corner with material.
            if (!HasMaterial(top))
                return;
            FindStretches(top);
            triangles.push_back(top);
            // The vector may move its triangles while walls are added, so these are made from
            // `top`, which is a copy of its own.
            for (std::size_t i = 0; i < top.size(); ++i)
                if (const Corner& next = top[(i + 1) % top.size()]; IsOnBorder(top[i], next))
                    AddWall(top[i], next, triangles);
        });
    m_bottom.ForEachTriangle(patch,
        [&](const GridTriangle& place)
        {
            if (!IsInField(place))
                return;
            // At the rim the bottom follows the heights of the top, so that both have the same
            // sides where they meet. Elsewhere either diagonal of a flat cell gives the same
            // surface.
            Triangle top = GetTop(IsAtRim(place) ? ChooseDiagonal(place) : place);
            if (!HasMaterial(top))
                return;
            FindStretches(top);
            // Two corners change places to make the triangle face down.
            triangles.push_back({GetBase(top[0]), GetBase(top[2]), GetBase(top[1])});
        });
    return triangles;
}

std::vector<std::int32_t> qdvROAMTerrain::FindPatches(const std::pair<GridPoint, GridPoint>& part) const
{
    const auto& [low, high] = part;
    std::vector<std::int32_t> patches;
    // Patches that only touch the part count, too. For a part from 36 to 195 along x these are the
    // patches that start at 32 to 192; the one from 0 to 32 ends before it.
    for (std::int32_t patch = 0; patch < GetPatchCount(); ++patch)
    {
        const GridPoint first = m_top.GetFirstPoint(patch);
        const GridPoint last = first + GridPoint{qdvROAMPatchGrid::kPatchSize, qdvROAMPatchGrid::kPatchSize};
        if (first.x <= high.x && first.y <= high.y && last.x >= low.x && last.y >= low.y)
            patches.push_back(patch);
    }
    return patches;
}

// `GetTriangles` also asks heights one point beyond the patch, since `GetNeighbours` looks all
// around the points on its border. For the first patch this is (-1, -1) to (33, 33), so the result
// may lie partly outside the field.
std::pair<GridPoint, GridPoint> qdvROAMTerrain::GetReach(std::int32_t patch) const
{
    const GridPoint first = m_top.GetFirstPoint(patch);
    const GridPoint last = first + GridPoint{qdvROAMPatchGrid::kPatchSize, qdvROAMPatchGrid::kPatchSize};
    return {first - GridPoint{1, 1}, last + GridPoint{1, 1}};
}

// A hash of which points of the patch are marked in the top and in the bottom. Equal divisions
// give equal numbers, while different ones may do so by chance. Heights aren't part of it.
std::uint64_t qdvROAMTerrain::GetDivision(std::int32_t patch) const
{
    constexpr std::uint64_t kSpread = 0x9E3779B97F4A7C15;
    const GridPoint first = m_top.GetFirstPoint(patch);
    std::uint64_t division = 0;
    for (std::int32_t y = 0; y <= qdvROAMPatchGrid::kPatchSize; ++y)
        for (std::int32_t x = 0; x <= qdvROAMPatchGrid::kPatchSize; ++x)
        {
            const GridPoint point = first + GridPoint{x, y};
            // Each point adds 0 to 3, with one bit for each grid. Multiplying after every point
            // makes the order count, so the same marks at other points give another number.
            division = (division ^ (m_top.IsCorner(point) + 2 * m_bottom.IsCorner(point))) * kSpread;
            division ^= division >> 32;
        }
    return division;
}

Triangle qdvROAMTerrain::GetTop(const GridTriangle& place) const
{
    return {GetTop(place.start), GetTop(place.end), GetTop(place.apex)};
}

/// The points at the other ends of the sides of the smallest triangles, in the order of a way around.
std::vector<GridPoint> qdvROAMTerrain::GetNeighbours(GridPoint point) const
{
    std::vector<GridPoint> neighbours;
    // Halving puts the long sides of the smallest triangles between points with an even sum: from
    // (1, 1) one goes to (2, 2), unless that cell is turned. From (2, 1) none goes to (3, 2),
    // unless that cell is turned.
    const bool hasDiagonals = (point.x + point.y) % 2 == 0;
    const auto isJoined = [&](GridPoint way)
    {
        const GridPoint a = point + GridPoint{way.x, 0};
        const GridPoint b = point + GridPoint{0, way.y};
        const GridPoint other = point + way;
        // `IsFilled` has to come first: it is false outside the field, where `IsTurned` must not
        // read heights. If `other` is inside, so are `a` and `b`.
        return IsFilled(other) &&
               hasDiagonals != (hasDiagonals ? IsTurned({point, other, a}, b) : IsTurned({a, b, point}, other));
    };
    for (const GridPoint way : {GridPoint{1, 0}, {1, 1}, {0, 1}, {-1, 1}, {-1, 0}, {-1, -1}, {0, -1}, {1, -1}})
        if (way.x == 0 || way.y == 0 || isJoined(way))
            neighbours.push_back(point + way);
    return neighbours;
}

// Points outside the field count as empty, so neighbours can be asked without a test.
bool qdvROAMTerrain::IsFilled(GridPoint point) const
{
    return std::min(point.x, point.y) >= 0 && point.x <= m_last.x && point.y <= m_last.y &&
           IsFilled(m_field.GetHeight(m_field.GetIndex(point.x, point.y)));
}

/// Of the corners without material: the stretch of neighbours with some that the triangle belongs to. Stretches are
/// numbered by their last neighbour. A single one is 0, as all is where nothing meets.
void qdvROAMTerrain::FindStretches(Triangle& triangle) const
{
    const auto filled = std::ranges::find_if(triangle, [](const Corner& corner) { return corner.height > 0; });
    for (Corner& corner : triangle)
    {
        if (corner.height > 0)
            continue;
        const std::vector<GridPoint> neighbours = GetNeighbours({corner.x, corner.y});
        const auto count = static_cast<std::int32_t>(neighbours.size());
        const auto isFilled = [&](std::int32_t i) { return IsFilled(neighbours[i % count]); };
        std::int32_t ends = 0;
        std::int32_t own = 0;
        for (std::int32_t i = 0; i < count; ++i)
        {
            // Counts where material ends on the way around, which is the number of stretches. With
            // fewer than two nothing has to be told apart.
            ends += isFilled(i) && !isFilled(i + 1);
            if (neighbours[i].x == filled->x && neighbours[i].y == filled->y)
                own = i;
        }
        if (ends < 2)
            continue;
        // Stops because two stretches have an empty neighbour between them. With six neighbours
        // and material at 5, 0 and 2, a triangle at 5 walks on to 6, which is 0 again, and gets 1
        // + 0 = 1, just like a triangle at 0.
        while (isFilled(own + 1))
            ++own;
        corner.stretch = 1 + own % count;
    }
}

// Tells how to move a corner towards its stretch, so that corners at the same point come apart.
// Only for corners that `FindStretches` has given a stretch other than 0.
std::pair<float, float> qdvROAMTerrain::GetShift(const Corner& corner) const
{
    constexpr float kApart = 0.25f;
    const GridPoint point{corner.x, corner.y};
    const std::vector<GridPoint> neighbours = GetNeighbours(point);
    const auto count = static_cast<std::int32_t>(neighbours.size());
    GridPoint sum{};
    // Goes back from the last neighbour of the stretch to its first. Adding `count` keeps the
    // index from getting negative: stretch 1 of six neighbours starts at 6, which is 0, and goes
    // on with 5.
    for (std::int32_t i = corner.stretch - 1 + count; IsFilled(neighbours[i % count]); --i)
        sum = sum + (neighbours[i % count] - point);
    // Only the sign of the sum counts: the ways (1, 0) and (1, 1) add up to (2, 1) and give a
    // quarter in both directions.
    const auto getShift = [](std::int32_t way) { return way > 0 ? kApart : way < 0 ? -kApart : 0; };
    return {getShift(sum.x), getShift(sum.y)};
}

// Heights that don't count as material become exactly 0, so that a corner's height alone tells
// whether it has any.
Corner qdvROAMTerrain::GetTop(GridPoint point) const
{
    const float height = m_field.GetHeight(m_field.GetIndex(point.x, point.y));
    return {point.x, point.y, IsFilled(height) ? height : 0};
}

/// Two halves of a cell lie better on the surface when they meet along the diagonal that rises less. Both halves come
/// here and choose alike.
GridTriangle qdvROAMTerrain::ChooseDiagonal(const GridTriangle& half) const
{
    const GridPoint opposite = half.start + half.end - half.apex;
    // The opposite point is a corner only if the other half of the cell exists as a smallest
    // triangle, too. Otherwise a turned half would overlap a larger triangle.
    if (!half.IsSmallest() || !m_top.IsCorner(opposite) || !IsTurned(half, opposite))
        return half;
    // The half (1, 1), (0, 0), (1, 0) becomes (0, 1), (1, 0), (1, 1), and the other one takes the
    // rest of the cell. Both still run counter-clockwise.
    return {opposite, half.apex, half.start};
}

/// Where material ends, top and bottom turn the same diagonals: those at which both have two halves for sure.
bool qdvROAMTerrain::IsTurned(const GridTriangle& half, GridPoint opposite) const
{
    const auto [start, end, apex] = GetTop(half);
    const Corner other = GetTop(opposite);
    const bool isFilled = start.height > 0 && end.height > 0 && apex.height > 0 && other.height > 0;
    // The other half swaps `apex` with `other` and `start` with `end`, which changes neither
    // difference, so both agree. For heights 3 and 7 along the long side and 5 and 5 across, 0 < 4
    // turns the cell; equal differences leave it.
    return (isFilled || IsAtRim(half)) && std::abs(apex.height - other.height) < std::abs(start.height - end.height);
}

// Whether material ends along the long side of a smallest triangle. Both halves of a cell share
// that side and get the same answer.
bool qdvROAMTerrain::IsAtRim(const GridTriangle& half) const
{
    return half.IsSmallest() && IsFilled(half.start) != IsFilled(half.end);
}

// Patches start at 0, so only the far ends need a test.
bool qdvROAMTerrain::IsInField(const GridTriangle& triangle) const
{
    return std::max({triangle.start.x, triangle.end.x, triangle.apex.x}) <= m_last.x &&
           std::max({triangle.start.y, triangle.end.y, triangle.apex.y}) <= m_last.y;
}

// Both ends must lie on the same border line. A diagonal across a corner of the field, as from (1,
// 0) to (0, 1), gets no wall.
bool qdvROAMTerrain::IsOnBorder(const Corner& a, const Corner& b) const
{
    return (a.x == b.x && (a.x == 0 || a.x == m_last.x)) || (a.y == b.y && (a.y == 0 || a.y == m_last.y));
}
} // namespace Verifier::Roam
