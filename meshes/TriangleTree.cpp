/*
 * Answers where triangles are nearest, what a ray or segment meets and whether a place is
 * enclosed, over a list that stays fixed after construction. The constructor cuts long triangles
 * into slices and hands their boxes to a `BoxTree`; each query then gives the tree a callback that
 * gets triangle numbers and does the exact work in doubles. Since one triangle can stand in
 * several boxes, the callbacks must bear the same number twice. Searches for the nearest lower a
 * limit as they find something. Enclosure is decided by counting the crossings along lines
 * parallel to the axes.
 */
#include "meshes/TriangleTree.h"

#include "geometry2d/measure/qdMinSquaredDistance.h"
#include "qdVerifierGeom/TriangleQueries.h"
#include "qdVerifierGeom/qd3dBoundingBox.h"

#include <algorithm>
#include <cmath>
#include <tuple>

namespace cadcam
{
namespace
{
using ExactPoint = TriangleTree::ExactPoint;
using Triangle = TriangleTree::Triangle;
using Crossing = TriangleTree::Crossing;

using Corners = std::array<ExactPoint, 3>;

constexpr double kFar = std::numeric_limits<double>::max();

BoxTree::Box MakeBox(std::span<const ExactPoint> corners)
{
    qd3dBoundingBox<double> around;
    for (const ExactPoint& corner : corners)
        around.Extend(corner);
    return {around.GetMinimum(), around.GetMaximum()};
}

struct LongestSide
{
    Corners corners; ///< its ends, then the corner beside it
    double length;

    /// Whether the triangle is much longer than wide.
    bool IsOfLongTriangle() const
    {
        // The cross product is the longest side times the height over it, so this asks whether the
        // side is over 4 times that height. With a side of 10, a height of 2 gives 100 > 80, which
        // is long, and a height of 3 gives 100 > 120, which isn't. A line without an area is long;
        // a single point isn't, as 0 > 0 fails.
        constexpr double kLong = 4;
        const auto& [from, to, beside] = corners;
        return length * length > kLong * Length(Cross(to - from, beside - from));
    }
};

LongestSide FindLongestSide(const Corners& corners)
{
    // Starts below 0 so that even a side of length 0 replaces it. Of equally long sides the first
    // stays.
    LongestSide longest{corners, -1};
    for (int i = 0; i < 3; ++i)
    {
        const Corners turned{corners[i], corners[(i + 1) % 3], corners[(i + 2) % 3]};
        if (const double length = Length(turned[1] - turned[0]); length > longest.length)
            longest = {turned, length};
    }
    return longest;
}

/// Around what of a triangle lies between two places on an axis.
qd3dBoundingBox<double> GetSlice(const Corners& corners, int axis, double low, double high)
{
    // What the two bounds leave of a triangle is convex with all its corners on the triangle's
    // sides, so the clipped sides are enough for the box.
    qd3dBoundingBox<double> slice;
    for (int i = 0; i < 3; ++i)
    {
        ExactPoint from = corners[i];
        ExactPoint to = corners[(i + 1) % 3];
        if (to[axis] < from[axis])
            std::swap(from, to);
        if (from[axis] > high || to[axis] < low)
            continue;
        // A side at right angles to the axis has `way[axis]` 0, but after the test above it lies
        // within the bounds, so neither division takes place. For a side from 0 to 10 and bounds 2
        // and 4, the ends move to 0.2 and 0.4 of the way.
        const ExactPoint way = to - from;
        slice.Extend(from[axis] >= low ? from : from + way * ((low - from[axis]) / way[axis]));
        slice.Extend(to[axis] <= high ? to : from + way * ((high - from[axis]) / way[axis]));
    }
    return slice;
}

/// The corners seen along an axis.
struct Projected
{
    double u;
    double v;
    double height;
};

Projected Project(const TriangleTree::Point& corner, int axis)
{
    // The axes follow each other in a circle, as in `Row`: for axis 1, u is Z, v is X and the
    // height is Y.
    return {corner[(axis + 1) % 3], corner[(axis + 2) % 3], corner[axis]};
}

/// Where an edge passes a line of the same v. Triangles that share the edge get the same number to the last bit.
double GetUAt(const Projected& a, const Projected& b, double v)
{
    // Two neighbours run through their common edge in opposite directions; sorting the ends makes
    // both compute with the same operands. The caller passes only edges whose ends differ in v, so
    // the divisor isn't 0.
    const auto [low, high] = a.v < b.v ? std::pair(a, b) : std::pair(b, a);
    return low.u + (v - low.v) * (high.u - low.u) / (high.v - low.v);
}

/// Which places a triangle covers on a line of the same v; none where the last one isn't above the first, which is the
/// only one that belongs to it.
std::pair<double, double> FindCovered(const std::array<Projected, 3>& corners, double v)
{
    // Equal values, which cover nothing, stay here if no side passes the line.
    std::array<double, 2> sides{};
    int found = 0;
    for (int i = 0; i < 3; ++i)
    {
        const Projected& a = corners[i];
        const Projected& b = corners[(i + 1) % 3];
        // A corner exactly on the line counts as below it. Going round three corners, the side of
        // the line changes either never or twice, so `found` can't pass 2. Sides that run along
        // the line are left out.
        if ((a.v <= v) != (b.v <= v))
            sides[found++] = GetUAt(a, b, v);
    }
    return std::minmax(sides[0], sides[1]);
}

/// Where the line through (u, v) meets the plane of the triangle.
std::optional<double> FindHeight(const std::array<Projected, 3>& corners, double u, double v)
{
    const auto& [a, b, c] = corners;
    const ExactPoint normal = Cross(
        ExactPoint{b.u - a.u, b.v - a.v, b.height - a.height}, ExactPoint{c.u - a.u, c.v - a.v, c.height - a.height});
    // Seen along the axis the triangle has no area, so the line runs beside its plane or within it
    // and has no single height.
    if (normal.z == 0)
        return std::nullopt;
    const double height = a.height - ((u - a.u) * normal.x + (v - a.v) * normal.y) / normal.z;
    const auto [lowest, highest] = std::minmax({a.height, b.height, c.height});
    return std::clamp(height, lowest, highest); // steep triangles magnify rounding
}

template <class T>
void KeepEachOnce(std::vector<T>& values)
{
    // `unique` only drops equal neighbours, so sorting must come first.
    std::ranges::sort(values);
    const auto repeated = std::ranges::unique(values);
    values.erase(repeated.begin(), repeated.end());
}

/// By the side with fewer crossings, where a hole in the surface does less harm.
bool HasOddSide(std::span<const Crossing> crossings, double place)
{
    // A crossing at the very height counts as above. With one crossing below and two above, as
    // when a hole swallows a fourth, the smaller count is 1, so the place is inside.
    const auto below =
        std::ranges::count_if(crossings, [place](const auto& crossing) { return crossing.height < place; });
    const auto above = std::ssize(crossings) - below;
    return std::min(below, above) % 2 != 0;
}
} // namespace

Corners Triangle::GetExactCorners() const
{
    return {ExactPoint(corners[0]), ExactPoint(corners[1]), ExactPoint(corners[2])};
}

ExactPoint Triangle::GetNormal() const
{
    const auto [a, b, c] = GetExactCorners();
    return Normalized(Cross(b - a, c - a));
}

ExactPoint Triangle::GetNearestPoint(const ExactPoint& place) const
{
    const auto [a, b, c] = GetExactCorners();
    // Left at its full length, so `area` is the square of twice the area. It serves as a test for
    // 0 and as the divisor that makes up for the length of `normal`.
    const ExactPoint normal = Cross(b - a, c - a);
    const double area = Dot(normal, normal);
    ExactPoint nearest;
    double distance = std::numeric_limits<double>::max();
    for (const auto& [from, to] : {std::pair(a, b), std::pair(b, c), std::pair(c, a)})
    {
        // Without an area there is no inner side, so no side is skipped and lines and points are
        // measured as segments.
        if (area > 0 && Dot(Cross(to - from, place - from), normal) >= 0)
            continue; // the place is on the inner side
        const auto foot = qdMinSquaredDistance::CalculateToSegment(place, from, to);
        if (foot.squaredDistance < distance)
        {
            distance = foot.squaredDistance;
            nearest = foot.point;
        }
    }
    // If all sides were skipped, the place lies straight over the triangle and is dropped onto its
    // plane. For corners (0,0,0), (4,0,0), (0,4,0) and the place (1,1,5), the normal is (0,0,16)
    // and the factor 80 / 256, which gives (1,1,0).
    return distance < std::numeric_limits<double>::max() ? nearest : place - normal * (Dot(place - a, normal) / area);
}

TriangleTree::TriangleTree(std::vector<Triangle> triangles) : m_triangles(std::move(triangles))
{
    // `Divide` reads `m_triangles`, which must be filled by now. An empty tree has no boxes, so
    // every search checks `IsEmpty` first.
    if (!IsEmpty())
        m_boxes = BoxTree(Divide());
}

/// At most twice as many as there are triangles. The pieces of a long one are slices: halves of thin triangles can be
/// as long as the whole.
std::vector<BoxTree::Item> TriangleTree::Divide() const
{
    constexpr double kShortest = 3; // times as long as others are on average: shorter pieces make no search faster
    double length = 0;
    double area = 0;
    for (const Triangle& triangle : m_triangles)
    {
        const Corners corners = triangle.GetExactCorners();
        area += Length(Cross(corners[1] - corners[0], corners[2] - corners[0])) / 2;
        if (const LongestSide side = FindLongestSide(corners); side.IsOfLongTriangle())
            length += side.length;
    }
    const auto count = static_cast<double>(m_triangles.size());
    // Dividing the summed length by the count bounds the pieces: the slices of a long triangle
    // number less than size / longest + 1, and the first terms add up to no more than the count.
    // It is 0 only if no triangle is long, and then nothing is divided by it.
    const double longest = std::max(length / count, kShortest * std::sqrt(area / count));

    std::vector<BoxTree::Item> pieces;
    pieces.reserve(m_triangles.size());
    for (std::uint32_t i = 0; i < m_triangles.size(); ++i)
    {
        const Corners corners = m_triangles[i].GetExactCorners();
        const BoxTree::Box box = MakeBox(corners);
        const int axis = box.GetLongestAxis();
        const double low = box.minimum[axis];
        const double size = box.maximum[axis] - low;
        if (!(size > longest) || !FindLongestSide(corners).IsOfLongTriangle())
        {
            pieces.push_back({box, i});
            continue;
        }
        // A size of 10 with a longest piece of 4 gives 3 slices. Each ends at the very number
        // where the next one starts, so no gap opens between them.
        const double sliceCount = std::ceil(size / longest);
        for (double slice = 0; slice < sliceCount; ++slice)
        {
            const auto part =
                GetSlice(corners, axis, low + size * slice / sliceCount, low + size * (slice + 1) / sliceCount);
            pieces.push_back({{part.GetMinimum(), part.GetMaximum()}, i});
        }
    }
    return pieces;
}

std::optional<TriangleTree::Nearest> TriangleTree::FindNearest(const ExactPoint& place, double limit) const
{
    if (IsEmpty())
        return std::nullopt;

    constexpr double kRounding = 1e-6; // of places and corners, which are floats
    Nearest nearest{limit, {}, nullptr};
    float squaredLimit = BoxTree::GetSquaredLimit(limit);
    const auto use = [&](std::uint32_t number)
    {
        const Triangle& triangle = m_triangles[number];
        const ExactPoint point = triangle.GetNearestPoint(place);
        const double distance = Length(place - point);
        // Makes the result independent of tiny differences: an earlier triangle wins even if it is
        // up to 1e-6 farther, a later one must be nearer by more than that. After triangle 7 at
        // 2.0, triangle 3 at 2.0000005 replaces it, but triangle 9 at 1.9999995 doesn't.
        const double margin = !nearest.triangle ? 0 : &triangle < nearest.triangle ? kRounding : -kRounding;
        if (distance >= nearest.distance + margin)
            return;
        nearest = {distance, point, &triangle};
        // Wider than the distance by the rounding, so that an earlier triangle that is as near
        // still gets its turn.
        squaredLimit = BoxTree::GetSquaredLimit(distance + kRounding);
    };
    m_boxes.ForNear({place, place}, squaredLimit, use);
    return nearest.triangle ? std::optional(nearest) : std::nullopt;
}

std::optional<Verifier::geom::NearestOfConvex> TriangleTree::FindNearest(
    std::span<const ExactPoint> convexBody, double limit) const
{
    if (IsEmpty() || convexBody.empty())
        return std::nullopt;

    std::optional<Verifier::geom::NearestOfConvex> nearest;
    float squaredLimit = BoxTree::GetSquaredLimit(limit);
    const auto use = [&](std::uint32_t number)
    {
        const Corners corners = m_triangles[number].GetExactCorners();
        if (const auto found = Verifier::geom::FindNearestOfConvex(convexBody, corners, limit))
        {
            // No comparison is needed, because the query already ran with the distance of the
            // previous find as its limit.
            nearest = found;
            limit = found->distance;
            squaredLimit = BoxTree::GetSquaredLimit(limit);
        }
    };
    m_boxes.ForNear(MakeBox(convexBody), squaredLimit, use);
    return nearest;
}

std::optional<TriangleTree::Nearest> TriangleTree::FindFirst(const ExactPoint& start, const ExactPoint& direction) const
{
    Nearest first{kFar, {}, nullptr};
    float limit = std::numeric_limits<float>::max();
    const auto use = [&](std::uint32_t number)
    {
        const Triangle& triangle = m_triangles[number];
        const Corners corners = triangle.GetExactCorners();
        if (!Verifier::geom::RayHitsTriangle(start, direction, corners))
            return;
        const ExactPoint normal = triangle.GetNormal();
        // Where the ray meets the plane. The sign of the normal cancels out, so both faces count:
        // from height 5 straight down to 0, it is -5 / -1 or 5 / 1. A ray within the plane gives 0
        // / 0, which fails the comparison.
        if (const double distance = Dot(corners[0] - start, normal) / Dot(direction, normal); distance < first.distance)
        {
            first = {distance, start + direction * distance, &triangle};
            limit = static_cast<float>(distance * BoxTree::kMargin);
        }
    };
    if (!IsEmpty())
        m_boxes.ForPassed(start, direction, 0, limit, use);
    return first.triangle ? std::optional(first) : std::nullopt;
}

std::vector<std::int32_t> TriangleTree::FindNearSegment(
    const ExactPoint& start, const ExactPoint& end, double distance) const
{
    // The direction passed below is the whole way from start to end, so positions along it are
    // fractions of the segment.
    constexpr float kWhole = BoxTree::kMargin; // of the segment
    std::vector<std::int32_t> owners;
    if (!IsEmpty())
        m_boxes.ForPassed(start, end - start, distance, kWhole,
            [&](std::uint32_t number) { owners.push_back(m_triangles[number].owner); });
    KeepEachOnce(owners);
    return owners;
}

/// Calls `use(line, crossing)`.
template <class Use>
void TriangleTree::ForCrossings(const Row& row, const Use& use) const
{
    if (IsEmpty() || row.places.empty())
        return;
    constexpr double kFar = std::numeric_limits<double>::infinity();
    ExactPoint from;
    ExactPoint to;
    // The box is a flat strip: endless along the lines, as wide as from the first place to the
    // last, and without thickness. That is why the places must ascend.
    std::tie(from[row.axis], to[row.axis]) = std::pair(-kFar, kFar);
    std::tie(from[(row.axis + 1) % 3], to[(row.axis + 1) % 3]) = std::pair(row.places.front(), row.places.back());
    from[(row.axis + 2) % 3] = to[(row.axis + 2) % 3] = row.place;
    // Keeps its memory between calls, one list for each thread. `use` mustn't start the same
    // search again, as that would clear the list under this loop.
    thread_local std::vector<std::uint32_t> triangles;
    triangles.clear();
    constexpr float kTouching = 0;
    m_boxes.ForNear({from, to}, kTouching, [](std::uint32_t number) { triangles.push_back(number); });
    KeepEachOnce(triangles); // a line can meet several pieces of one
    for (const std::uint32_t number : triangles)
    {
        const auto& [a, b, c] = m_triangles[number].corners;
        const std::array corners{Project(a, row.axis), Project(b, row.axis), Project(c, row.axis)};
        const auto [first, last] = FindCovered(corners, row.place);
        // The start belongs to the triangle, the end to its neighbour: of the places 0, 1, 2, 3, a
        // triangle that covers 1 to 3 gets 1 and 2.
        for (auto place = std::ranges::lower_bound(row.places, first); place != row.places.end() && *place < last;
             ++place)
            if (const auto height = FindHeight(corners, *place, row.place))
                use(place - row.places.begin(), Crossing{*height, m_triangles[number].owner});
    }
}

void TriangleTree::FindCrossings(const ExactPoint& place, int axis, Crossings& crossings) const
{
    crossings.clear();
    ForCrossings({axis, {&place[(axis + 1) % 3], 1}, place[(axis + 2) % 3]},
        [&](std::ptrdiff_t, const Crossing& crossing) { crossings.push_back(crossing); });
}

void TriangleTree::FindCrossings(const Row& row, std::vector<Crossings>& crossings) const
{
    // One list for each place, in the same order; those without a crossing are left empty.
    // Clearing the lists instead of replacing them lets their memory be used again.
    crossings.resize(row.places.size());
    for (Crossings& ofLine : crossings)
        ofLine.clear();
    ForCrossings(row, [&](std::ptrdiff_t line, const Crossing& crossing) { crossings[line].push_back(crossing); });
}

bool TriangleTree::IsInside(const ExactPoint& place, const std::array<int, 3>& axes, bool byOwner) const
{
    const bool first = IsInsideAlong(place, axes[0], byOwner);
    // The third line is only followed if the first two disagree, and then it has the casting vote.
    return first == IsInsideAlong(place, axes[1], byOwner) ? first : IsInsideAlong(place, axes[2], byOwner);
}

bool TriangleTree::IsInsideAlong(const ExactPoint& place, int axis, bool byOwner) const
{
    thread_local Crossings crossings;
    FindCrossings(place, axis, crossings);
    return IsInside(crossings, place[axis], byOwner);
}

bool TriangleTree::IsInside(const Crossings& ofLine, double height, bool byOwner)
{
    if (!byOwner)
        return HasOddSide(ofLine, height);
    // Takes each run of equal owners as a surface of its own. With owner 5 crossing at 1 and 4 and
    // owner 7 at 2 and 3, the place 2.5 is inside; all as one surface would give two below and two
    // above, so outside.
    for (auto first = ofLine.begin(); first != ofLine.end();)
    {
        const auto last = std::find_if(
            first, ofLine.end(), [first](const Crossing& crossing) { return crossing.owner != first->owner; });
        if (HasOddSide({first, last}, height))
            return true;
        first = last;
    }
    return false;
}
} // namespace cadcam
