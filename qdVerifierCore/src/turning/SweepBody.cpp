#include "qdVerifierCore/src/turning/SweepBody.h"

#include "meshes/qdTMesh.h"
#include "qdVerifierCore/src/tooltraces/qdvGeneralLinearToolTrace.h"
#include "qdVerifierCore/src/turning/SweepSection.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace Verifier
{
namespace
{
using Point = qdvToolSection::Point;
using Polygon = cadcam::qd2dPolygon;
using Vector = qdvSpindleAxis::Vector;
using Frame = MATH::Frame<float>;

/// Distances from the axis.
struct Radii
{
    double lowest;
    double highest;
};

/// What a triangle sweeps from one place to another, taken for the convex body around both.
class MovedTriangle
{
public:
    using Corners = std::array<Vector, 6>;

    /// Nobody looks farther from the axis than the limit.
    MovedTriangle(const Corners& corners, double limit) : m_corners(corners), m_limit(limit)
    {
        std::ranges::sort(m_corners, {}, &Vector::x);
    }

    double GetFirst() const { return m_corners.front().x; }
    double GetLast() const { return m_corners.back().x; }

    /// What it passes when it is turned about the axis, between two places on that. Curves stay within the tolerance,
    /// on the outside.
    Polygon Turn(double first, double last, double tolerance) const
    {
        std::vector<Slice> slices{{first, GetRadii(first)}};
        for (const Vector& corner : m_corners)
            if (corner.x > slices.back().place && corner.x < last)
                AppendSlices(slices, {corner.x, GetRadii(corner.x)}, tolerance, 0);
        if (last > slices.back().place)
            AppendSlices(slices, {last, GetRadii(last)}, tolerance, 0);

        Polygon polygon;
        polygon.reserve(2 * slices.size());
        for (const Slice& slice : slices)
            polygon.push_back({slice.place, std::max(slice.radii.lowest - tolerance, 0.0)});
        for (auto slice = slices.rbegin(); slice != slices.rend(); ++slice)
            polygon.push_back({slice->place, slice->radii.highest});
        return polygon;
    }

private:
    struct Slice
    {
        double place;
        Radii radii;
    };

    /// Both radii curve inwards between the corners, so the middle strays farthest from the straight line.
    void AppendSlices(std::vector<Slice>& slices, const Slice& next, double tolerance, int depth) const
    {
        constexpr int kDeepest = 10;
        const Slice last = slices.back();
        const double middle = (last.place + next.place) / 2;
        const Radii radii = GetRadii(middle);
        const auto isStraight = [&](double from, double between, double to) {
            return std::abs(from + to - 2 * between) <= 2 * tolerance || std::min({from, between, to}) > m_limit;
        };
        if (depth < kDeepest && !(isStraight(last.radii.lowest, radii.lowest, next.radii.lowest) &&
                                    isStraight(last.radii.highest, radii.highest, next.radii.highest)))
        {
            AppendSlices(slices, {middle, radii}, tolerance, depth + 1);
            AppendSlices(slices, next, tolerance, depth + 1);
            return;
        }
        slices.push_back(next);
    }

    /// The section across the axis lies within the points where the lines between the corners pass it.
    Radii GetRadii(double place) const
    {
        std::array<Point, 15> points;
        std::size_t count = 0;
        for (std::size_t i = 0; i < m_corners.size() && m_corners[i].x <= place; ++i)
        {
            const Vector& from = m_corners[i];
            if (from.x == place)
            {
                points[count++] = {from.y, from.z};
                continue;
            }
            for (std::size_t j = m_corners.size() - 1; m_corners[j].x > place; --j)
            {
                const Vector& to = m_corners[j];
                const double share = (place - from.x) / (to.x - from.x);
                points[count++] = {from.y + (to.y - from.y) * share, from.z + (to.z - from.z) * share};
            }
        }
        return MeasureHull({points.data(), count});
    }

    static Radii MeasureHull(std::span<const Point> points)
    {
        Radii radii{3e38, 0};
        bool goesRound = !points.empty();
        for (const Point& a : points)
        {
            const double square = Dot(a, a);
            radii.highest = std::max(radii.highest, square);
            radii.lowest = std::min(radii.lowest, square);
            bool hasRight = false;
            for (const Point& b : points)
            {
                const double side = Cross(a, b);
                hasRight |= side < 0;
                const Point along = b - a;
                const double ahead = -Dot(a, along);
                const double length = Dot(along, along);
                if (ahead > 0 && ahead < length)
                    radii.lowest = std::min(radii.lowest, side * side / length);
            }
            goesRound &= hasRight;
        }
        return {goesRound ? 0 : std::sqrt(radii.lowest), std::sqrt(radii.highest)};
    }

    Corners m_corners; ///< by their place on the axis
    double m_limit;
};

std::vector<Vector> PlaceCorners(const cadcam::qdTMesh<float>& body, const qdvSpindleAxis& axis, const Frame& frame)
{
    const MATH::Quaternion<float>& turn = frame.rotation;
    const MATH::Frame<double> exact{
        Vector(frame.position), MATH::Quaternion<double>{turn.w, turn.x, turn.y, turn.z}.Normalized()};
    std::vector<Vector> corners;
    corners.reserve(body.GetPoints().size());
    for (const auto& point : body.GetPoints())
        corners.push_back(axis.ToSpindle(exact.Transform(Vector(point))));
    return corners;
}

/// Collects what the body passes, within a space that is a little larger than that of the material.
class BodySweep
{
public:
    BodySweep(const cadcam::qdTMesh<float>& body, const BodySweepOptions& options)
        : m_body(body),
          m_options(options),
          m_margin(2 * std::abs(options.offset) + 10 * options.tolerance),
          m_first(options.material.first - m_margin),
          m_last(options.material.last + m_margin),
          m_radius(options.material.radius + m_margin)
    {
    }

    void AddWay(const std::vector<Vector>& start, const std::vector<Vector>& end)
    {
        for (const auto& triangle : m_body.GetTriangles())
        {
            const auto& [a, b, c] = triangle.vertexIndices;
            AddTriangle({start[a], start[b], start[c], end[a], end[b], end[c]});
        }
    }

    /// The surface of a body that stands on the axis leaves out its inside.
    void AddInside(const std::vector<Vector>& corners)
    {
        std::vector<double> places = FindPlacesOnAxis(corners);
        for (std::size_t i = 0; i + 1 < places.size(); i += 2)
        {
            const double first = std::max(places[i], m_first);
            const double last = std::min(places[i + 1], m_last);
            if (first >= last)
                continue;
            m_isOnAxis = true;
            AddBox(first, last, m_radius - m_options.tolerance, m_radius);
            if (first == m_first)
                AddBox(first, first + m_options.tolerance, 0, m_radius);
            if (last == m_last)
                AddBox(last - m_options.tolerance, last, 0, m_radius);
        }
    }

    void AppendTo(cadcam::qd2dRegion& region) const
    {
        if (!m_reachesMaterial && !m_isOnAxis)
            return;
        cadcam::qd2dRegion swept = cadcam::Unite(m_region);
        if (m_isOnAxis)
            std::erase_if(swept, [](const Polygon& polygon) { return cadcam::IsHole(polygon) && IsOnAxis(polygon); });
        swept = cadcam::Simplify(swept, m_options.tolerance / 2);
        swept = cadcam::Grow(swept, m_options.offset - m_options.tolerance, m_options.tolerance);
        for (const Polygon& polygon : cadcam::Simplify(swept, m_options.tolerance / 2))
            if (Polygon above = ClipAboveZero(polygon); above.size() > 2)
                region.push_back(std::move(above));
    }

private:
    void AddTriangle(const MovedTriangle::Corners& corners)
    {
        const MovedTriangle triangle(corners, m_radius);
        const double first = std::max(triangle.GetFirst(), m_first);
        const double last = std::min(triangle.GetLast(), m_last);
        if (first >= last || IsBeyondRadius(corners))
            return;
        m_reachesMaterial = true;
        Add(ClipToRadius(triangle.Turn(first, last, m_options.tolerance)));
    }

    /// The box around the corners lies farther from the axis than any material.
    bool IsBeyondRadius(const MovedTriangle::Corners& corners) const
    {
        const auto [lowestY, highestY] = std::ranges::minmax(corners, {}, &Vector::y);
        const auto [lowestZ, highestZ] = std::ranges::minmax(corners, {}, &Vector::z);
        const double y = std::max({lowestY.y, -highestY.y, 0.0});
        const double z = std::max({lowestZ.z, -highestZ.z, 0.0});
        return std::hypot(y, z) > m_radius;
    }

    Polygon ClipToRadius(const Polygon& polygon) const
    {
        Polygon upsideDown = polygon;
        for (Point& point : upsideDown)
            point.y = m_radius - point.y;
        Polygon clipped = ClipAboveZero(upsideDown);
        for (Point& point : clipped)
            point.y = m_radius - point.y;
        return clipped;
    }

    /// With its mirror image, so that the axis is no border.
    void Add(const Polygon& polygon)
    {
        m_region.push_back(polygon);
        m_region.push_back(Mirror(polygon));
    }

    void AddBox(double first, double last, double lowest, double highest)
    {
        Add({{first, lowest}, {last, lowest}, {last, highest}, {first, highest}});
    }

    /// Where a line beside the axis passes the surface. The axis itself often runs along edges.
    std::vector<double> FindPlacesOnAxis(const std::vector<Vector>& corners) const
    {
        const Point beside{0.37 * m_options.tolerance, 0.61 * m_options.tolerance};
        std::vector<double> places;
        for (const auto& triangle : m_body.GetTriangles())
        {
            const auto& [i, j, k] = triangle.vertexIndices;
            const auto across = [&](std::uint32_t corner) {
                return Point{corners[corner].y, corners[corner].z} - beside;
            };
            const double a = Cross(across(j), across(k));
            const double b = Cross(across(k), across(i));
            const double c = Cross(across(i), across(j));
            if ((a >= 0 && b >= 0 && c >= 0 && a + b + c > 0) || (a < 0 && b < 0 && c < 0))
                places.push_back((corners[i].x * a + corners[j].x * b + corners[k].x * c) / (a + b + c));
        }
        std::ranges::sort(places);
        return places;
    }

    static bool IsOnAxis(const Polygon& polygon)
    {
        const auto [lowest, highest] = std::ranges::minmax(polygon, {}, &Point::y);
        return lowest.y < 0 && highest.y > 0;
    }

    const cadcam::qdTMesh<float>& m_body;
    const BodySweepOptions& m_options;
    double m_margin;
    double m_first;
    double m_last;
    double m_radius;
    cadcam::qd2dRegion m_region;
    bool m_reachesMaterial = false;
    bool m_isOnAxis = false;
};

/// So many that no point strays from its true way by more than the tolerance.
int CountSteps(const cadcam::qdTMesh<float>& body, const Frame& start, const Frame& end, double tolerance)
{
    if (start.rotation == end.rotation)
        return 1;
    double reach = 0;
    for (const auto& point : body.GetPoints())
        reach = std::max(reach, static_cast<double>(Length(point)));
    const auto turn = (end.rotation * start.rotation.Conjugated()).Normalized();
    const double angle = 2 * std::atan2(std::hypot(turn.x, turn.y, turn.z), std::abs(turn.w));
    constexpr double kMost = 1000;
    return static_cast<int>(std::clamp(std::ceil(angle * std::sqrt(reach / (8 * tolerance))), 1.0, kMost));
}
} // namespace

void SweepBody(const cadcam::qdTMesh<float>& body, const qdvSpindleAxis& axis, const Frame& start, const Frame& end,
    const BodySweepOptions& options, cadcam::qd2dRegion& region)
{
    if (options.material.IsEmpty())
        return;
    BodySweep sweep(body, options);
    const qdvGeneralLinearToolTrace trace(start, end);
    const int steps = CountSteps(body, start, end, options.tolerance);
    std::vector<Vector> last = PlaceCorners(body, axis, start);
    if (options.isSolid)
        sweep.AddInside(last);
    for (int step = 1; step <= steps; ++step)
    {
        const float time = static_cast<float>(step) / static_cast<float>(steps);
        std::vector<Vector> next = PlaceCorners(body, axis, step == steps ? end : trace.GetPositionAt(time));
        sweep.AddWay(last, next);
        last = std::move(next);
    }
    sweep.AppendTo(region);
}
} // namespace Verifier
