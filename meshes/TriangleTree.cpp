#include "meshes/TriangleTree.h"

#include "geometry2d/measure/qdMinSquaredDistance.h"
#include "qdVerifierGeom/TriangleQueries.h"
#include "qdVerifierGeom/qd3dBoundingBox.h"

#include <algorithm>
#include <cmath>

namespace cadcam
{
namespace
{
using ExactPoint = TriangleTree::ExactPoint;
using Triangle = TriangleTree::Triangle;
using Crossing = TriangleTree::Crossing;

using Corners = std::array<ExactPoint, 3>;

constexpr double kFar = std::numeric_limits<double>::max();

struct LongestSide
{
    Corners corners; ///< its ends, then the corner beside it
    double length;

    /// Whether the triangle is much longer than wide.
    bool IsOfLongTriangle() const
    {
        constexpr double kLong = 4;
        const auto& [from, to, beside] = corners;
        return length * length > kLong * Length(Cross(to - from, beside - from));
    }
};

LongestSide FindLongestSide(const Corners& corners)
{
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
    qd3dBoundingBox<double> slice;
    for (int i = 0; i < 3; ++i)
    {
        ExactPoint from = corners[i];
        ExactPoint to = corners[(i + 1) % 3];
        if (to[axis] < from[axis])
            std::swap(from, to);
        if (from[axis] > high || to[axis] < low)
            continue;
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
    return {corner[(axis + 1) % 3], corner[(axis + 2) % 3], corner[axis]};
}

/// Where an edge passes a line of the same v. Triangles that share the edge get the same number to the last bit.
double GetUAt(const Projected& a, const Projected& b, double v)
{
    const auto [low, high] = a.v < b.v ? std::pair(a, b) : std::pair(b, a);
    return low.u + (v - low.v) * (high.u - low.u) / (high.v - low.v);
}

/// The lower and left sides belong to the triangle, the others don't.
bool Covers(const std::array<Projected, 3>& corners, double u, double v)
{
    std::array<double, 2> sides{};
    int found = 0;
    for (int i = 0; i < 3; ++i)
    {
        const Projected& a = corners[i];
        const Projected& b = corners[(i + 1) % 3];
        if ((a.v <= v) != (b.v <= v))
            sides[found++] = GetUAt(a, b, v);
    }
    return found == 2 && std::min(sides[0], sides[1]) <= u && u < std::max(sides[0], sides[1]);
}

/// Where the line through (u, v) meets the plane of the triangle.
std::optional<double> FindHeight(const std::array<Projected, 3>& corners, double u, double v)
{
    const auto& [a, b, c] = corners;
    const ExactPoint normal = Cross(
        ExactPoint{b.u - a.u, b.v - a.v, b.height - a.height}, ExactPoint{c.u - a.u, c.v - a.v, c.height - a.height});
    if (normal.z == 0)
        return std::nullopt;
    const double height = a.height - ((u - a.u) * normal.x + (v - a.v) * normal.y) / normal.z;
    const auto [lowest, highest] = std::minmax({a.height, b.height, c.height});
    return std::clamp(height, lowest, highest); // steep triangles magnify rounding
}

template <class T>
void KeepEachOnce(std::vector<T>& values)
{
    std::ranges::sort(values);
    const auto repeated = std::ranges::unique(values);
    values.erase(repeated.begin(), repeated.end());
}

/// By the side with fewer crossings, where a hole in the surface does less harm.
bool HasOddSide(std::vector<Crossing>::const_iterator first, std::vector<Crossing>::const_iterator last, double place)
{
    const auto below = std::count_if(first, last, [place](const auto& crossing) { return crossing.height < place; });
    const auto above = (last - first) - below;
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
    const ExactPoint normal = Cross(b - a, c - a);
    const double area = Dot(normal, normal);
    ExactPoint nearest;
    double distance = std::numeric_limits<double>::max();
    for (const auto& [from, to] : {std::pair(a, b), std::pair(b, c), std::pair(c, a)})
    {
        if (area > 0 && Dot(Cross(to - from, place - from), normal) >= 0)
            continue; // the place is on the inner side
        const auto foot = qdMinSquaredDistance::CalculateToSegment(place, from, to);
        if (foot.squaredDistance < distance)
        {
            distance = foot.squaredDistance;
            nearest = foot.point;
        }
    }
    return distance < std::numeric_limits<double>::max() ? nearest : place - normal * (Dot(place - a, normal) / area);
}

TriangleTree::TriangleTree(std::vector<Triangle> triangles) : m_triangles(std::move(triangles))
{
    std::vector<Piece> pieces = Divide();
    m_nodes.reserve(2 * pieces.size());
    if (!IsEmpty())
        Build(pieces);
}

TriangleTree::Box::Box(const Corners& corners)
{
    constexpr float kFar = std::numeric_limits<float>::infinity();
    for (int axis = 0; axis < 3; ++axis)
    {
        const auto [lowest, highest] = std::minmax({corners[0][axis], corners[1][axis], corners[2][axis]});
        minimum[axis] = static_cast<float>(lowest);
        maximum[axis] = static_cast<float>(highest);
        if (minimum[axis] > lowest)
            minimum[axis] = std::nextafter(minimum[axis], -kFar);
        if (maximum[axis] < highest)
            maximum[axis] = std::nextafter(maximum[axis], kFar);
    }
}

void TriangleTree::Box::Extend(const Box& other)
{
    for (int axis = 0; axis < 3; ++axis)
    {
        minimum[axis] = std::min(minimum[axis], other.minimum[axis]);
        maximum[axis] = std::max(maximum[axis], other.maximum[axis]);
    }
}

int TriangleTree::Box::GetLongestAxis() const
{
    int axis = 0;
    for (int other : {1, 2})
        if (maximum[other] - minimum[other] > maximum[axis] - minimum[axis])
            axis = other;
    return axis;
}

void TriangleTree::Build(std::span<Piece> pieces)
{
    const std::size_t node = m_nodes.size();
    Box box = pieces.front().box;
    for (const Piece& piece : pieces)
        box.Extend(piece.box);
    m_nodes.push_back({box, 0, pieces.front().triangle});
    if (pieces.size() == 1)
        return;

    const int axis = box.GetLongestAxis();
    const std::size_t half = pieces.size() / 2;
    std::ranges::nth_element(pieces, pieces.begin() + half, {},
        [axis](const Piece& piece) { return piece.box.minimum[axis] + piece.box.maximum[axis]; });
    Build(pieces.first(half));
    m_nodes[node].second = static_cast<std::uint32_t>(m_nodes.size());
    Build(pieces.subspan(half));
}

/// At most twice as many as there are triangles. The pieces of a long one are slices: halves of thin triangles can be
/// as long as the whole.
std::vector<TriangleTree::Piece> TriangleTree::Divide() const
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
    const double longest = std::max(length / count, kShortest * std::sqrt(area / count));

    std::vector<Piece> pieces;
    pieces.reserve(m_triangles.size());
    for (std::uint32_t i = 0; i < m_triangles.size(); ++i)
    {
        const Corners corners = m_triangles[i].GetExactCorners();
        const Box box(corners);
        const int axis = box.GetLongestAxis();
        const double low = box.minimum[axis];
        const double size = box.maximum[axis] - low;
        if (!(size > longest) || !FindLongestSide(corners).IsOfLongTriangle())
        {
            pieces.push_back({box, i});
            continue;
        }
        const double sliceCount = std::ceil(size / longest);
        for (double slice = 0; slice < sliceCount; ++slice)
        {
            const auto part =
                GetSlice(corners, axis, low + size * slice / sliceCount, low + size * (slice + 1) / sliceCount);
            pieces.push_back({Box({part.GetMinimum(), part.GetMaximum(), part.GetMaximum()}), i});
        }
    }
    return pieces;
}

/// Between two boxes.
double TriangleTree::GetDistance(const Box& box, const ExactPoint& lowest, const ExactPoint& highest)
{
    double sum = 0;
    for (int axis = 0; axis < 3; ++axis)
    {
        const double outside = std::max({0.0, box.minimum[axis] - highest[axis], lowest[axis] - box.maximum[axis]});
        sum += outside * outside;
    }
    return std::sqrt(sum);
}

/// How far along a ray it comes as near to the box as the distance; `lengths` are those of the ray for each step on an
/// axis.
double TriangleTree::GetEntry(const Box& box, double distance, const ExactPoint& start, const ExactPoint& lengths)
{
    constexpr double kMargin = 1e-9; // so that rounding loses no triangle
    double entry = 0;
    double exit = kFar;
    for (int axis = 0; axis < 3; ++axis)
    {
        const double toLow = (box.minimum[axis] - distance - kMargin - start[axis]) * lengths[axis];
        const double toHigh = (box.maximum[axis] + distance + kMargin - start[axis]) * lengths[axis];
        entry = std::max(entry, std::min(toLow, toHigh));
        exit = std::min(exit, std::max(toLow, toHigh));
    }
    return entry <= exit ? entry : kFar;
}

/// The nearer half first, so that the other one is seldom looked at.
template <class Measure, class Use>
void TriangleTree::Search(std::uint32_t index, const double& limit, const Measure& getDistance, const Use& use) const
{
    const Node& node = m_nodes[index];
    if (node.second == 0)
        return use(m_triangles[node.triangle]);
    std::array<std::pair<double, std::uint32_t>, 2> below{std::pair(getDistance(m_nodes[index + 1].box), index + 1),
        std::pair(getDistance(m_nodes[node.second].box), node.second)};
    if (below[1].first < below[0].first)
        std::swap(below[0], below[1]);
    for (const auto& [distance, next] : below)
        if (distance < limit)
            Search(next, limit, getDistance, use);
}

std::optional<TriangleTree::Nearest> TriangleTree::FindNearest(const ExactPoint& place, double limit) const
{
    if (IsEmpty())
        return std::nullopt;

    Nearest nearest{limit, {}, nullptr};
    const auto getDistance = [&place](const Box& box) { return GetDistance(box, place, place); };
    const auto use = [&](const Triangle& triangle)
    {
        const ExactPoint point = triangle.GetNearestPoint(place);
        if (const double distance = Length(place - point); distance < nearest.distance)
            nearest = {distance, point, &triangle};
    };
    Search(0, nearest.distance, getDistance, use);
    return nearest.triangle ? std::optional(nearest) : std::nullopt;
}

std::optional<Verifier::geom::NearestOfConvex> TriangleTree::FindNearest(
    std::span<const ExactPoint> convexBody, double limit) const
{
    if (IsEmpty() || convexBody.empty())
        return std::nullopt;

    std::optional<Verifier::geom::NearestOfConvex> nearest;
    qd3dBoundingBox<double> around;
    for (const ExactPoint& corner : convexBody)
        around.Extend(corner);
    const auto getDistance = [&](const Box& box) { return GetDistance(box, around.GetMinimum(), around.GetMaximum()); };
    const auto use = [&](const Triangle& triangle)
    {
        if (const auto found = Verifier::geom::FindNearestOfConvex(convexBody, triangle.GetExactCorners(), limit))
        {
            nearest = found;
            limit = found->distance;
        }
    };
    if (getDistance(m_nodes.front().box) < limit)
        Search(0, limit, getDistance, use);
    return nearest;
}

std::optional<TriangleTree::Nearest> TriangleTree::FindFirst(const ExactPoint& start, const ExactPoint& direction) const
{
    const ExactPoint lengths{1 / direction.x, 1 / direction.y, 1 / direction.z};
    Nearest first{kFar, {}, nullptr};
    const auto use = [&](const Triangle& triangle)
    {
        const Corners corners = triangle.GetExactCorners();
        if (!Verifier::geom::RayHitsTriangle(start, direction, corners))
            return;
        const ExactPoint normal = triangle.GetNormal();
        if (const double distance = Dot(corners[0] - start, normal) / Dot(direction, normal); distance < first.distance)
            first = {distance, start + direction * distance, &triangle};
    };
    if (!IsEmpty())
        Search(
            0, first.distance, [&](const Box& box) { return GetEntry(box, 0, start, lengths); }, use);
    return first.triangle ? std::optional(first) : std::nullopt;
}

std::vector<std::int32_t> TriangleTree::FindNearSegment(
    const ExactPoint& start, const ExactPoint& end, double distance) const
{
    constexpr double kWhole = 1 + 1e-9; // of the segment, whatever rounding does
    const ExactPoint way = end - start;
    const ExactPoint lengths{1 / way.x, 1 / way.y, 1 / way.z};
    std::vector<std::int32_t> owners;
    if (!IsEmpty())
        Search(
            0, kWhole, [&](const Box& box) { return GetEntry(box, distance, start, lengths); },
            [&](const Triangle& triangle) { owners.push_back(triangle.owner); });
    KeepEachOnce(owners);
    return owners;
}

void TriangleTree::FindCrossings(const ExactPoint& place, int axis, std::vector<Crossing>& crossings) const
{
    crossings.clear();
    if (IsEmpty())
        return;
    const int axisU = (axis + 1) % 3;
    const int axisV = (axis + 2) % 3;
    const double u = place[axisU];
    const double v = place[axisV];
    const auto isOnLine = [&](const Box& box) {
        return box.minimum[axisU] <= u && u <= box.maximum[axisU] && box.minimum[axisV] <= v && v <= box.maximum[axisV];
    };
    thread_local std::vector<std::uint32_t> triangles;
    triangles.clear();
    const auto search = [&](const auto& self, std::uint32_t index) -> void
    {
        const Node& node = m_nodes[index];
        if (!isOnLine(node.box))
            return;
        if (node.second == 0)
            return triangles.push_back(node.triangle);
        self(self, index + 1);
        self(self, node.second);
    };
    search(search, 0);
    KeepEachOnce(triangles); // a line can meet several pieces of one
    for (const std::uint32_t triangle : triangles)
    {
        const auto& [a, b, c] = m_triangles[triangle].corners;
        const std::array corners{Project(a, axis), Project(b, axis), Project(c, axis)};
        if (!Covers(corners, u, v))
            continue;
        if (const auto height = FindHeight(corners, u, v))
            crossings.push_back({*height, m_triangles[triangle].owner});
    }
}

bool TriangleTree::IsInside(const ExactPoint& place, const std::array<int, 3>& axes, bool byOwner) const
{
    const bool first = IsInsideAlong(place, axes[0], byOwner);
    return first == IsInsideAlong(place, axes[1], byOwner) ? first : IsInsideAlong(place, axes[2], byOwner);
}

bool TriangleTree::IsInsideAlong(const ExactPoint& place, int axis, bool byOwner) const
{
    thread_local std::vector<Crossing> crossings;
    FindCrossings(place, axis, crossings);
    if (!byOwner)
        return HasOddSide(crossings.begin(), crossings.end(), place[axis]);

    std::ranges::sort(crossings, {}, &Crossing::owner);
    for (auto first = crossings.begin(); first != crossings.end();)
    {
        const auto last = std::find_if(
            first, crossings.end(), [first](const Crossing& crossing) { return crossing.owner != first->owner; });
        if (HasOddSide(first, last, place[axis]))
            return true;
        first = last;
    }
    return false;
}
} // namespace cadcam
