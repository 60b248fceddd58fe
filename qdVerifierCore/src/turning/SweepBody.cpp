#include "qdVerifierCore/src/turning/SweepBody.h"

#include "meshes/qdTMesh.h"
#include "qdVerifierCore/src/tooltraces/qdvGeneralLinearToolTrace.h"
#include "qdVerifierCore/src/turning/SweepSection.h"
#include "qdVerifierCore/src/turning/TurnConvexBody.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <span>

namespace Verifier
{
namespace
{
using Point = qdvToolSection::Point;
using Polygon = cadcam::qd2dPolygon;
using Vector = qdvSpindleAxis::Vector;
using Frame = MATH::Frame<float>;

/// What a triangle sweeps from one place to another, taken for the convex body around both.
using MovedTriangle = std::array<Vector, 6>;

/// All lines between two corners.
constexpr auto kEdgesOfMovedTriangle = []
{
    std::array<std::pair<std::uint32_t, std::uint32_t>, 15> edges;
    auto edge = edges.begin();
    for (std::uint32_t i = 0; i < 6; ++i)
        for (std::uint32_t j = 0; j < i; ++j)
            *edge++ = {i, j};
    return edges;
}();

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

/// Many that nearly coincide would cross each other everywhere; small groups leave little for the larger ones.
cadcam::qd2dRegion UniteInGroups(std::span<const Polygon> outlines)
{
    constexpr std::size_t kSmall = 8;
    if (outlines.size() <= kSmall)
        return cadcam::Unite({outlines.begin(), outlines.end()});
    cadcam::qd2dRegion united = UniteInGroups(outlines.first(outlines.size() / 2));
    std::ranges::move(UniteInGroups(outlines.subspan(outlines.size() / 2)), std::back_inserter(united));
    return cadcam::Unite(united);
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
        cadcam::qd2dRegion swept = UniteInGroups(m_region);
        if (m_isOnAxis)
            std::erase_if(swept, [](const Polygon& polygon) { return cadcam::IsHole(polygon) && IsOnAxis(polygon); });
        swept = cadcam::Simplify(swept, m_options.tolerance / 2);
        swept = cadcam::Grow(swept, m_options.offset - m_options.tolerance, m_options.tolerance);
        for (const Polygon& polygon : cadcam::Simplify(swept, m_options.tolerance / 2))
            if (Polygon above = ClipAboveZero(polygon); above.size() > 2)
                region.push_back(std::move(above));
    }

private:
    void AddTriangle(const MovedTriangle& corners)
    {
        if (IsBeyondRadius(corners))
            return;
        Polygon outline =
            TurnConvexBody(corners, kEdgesOfMovedTriangle, {m_first, m_last, m_radius}, m_options.tolerance);
        if (outline.empty())
            return;
        m_reachesMaterial = true;
        for (std::size_t i = 0; i < outline.size() / 2; ++i) // its lower side bulges towards the axis
            outline[i].y = std::max(outline[i].y - m_options.tolerance, 0.0);
        Add(ClipToRadius(outline));
    }

    /// The box around the corners lies farther from the axis than any material.
    bool IsBeyondRadius(const MovedTriangle& corners) const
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
