#include "qdVerifierCore/src/turning/SweepBody.h"

#include "qdVerifierCore/SolidIntersection/src/surfaces/SurfaceSweep.h"
#include "qdVerifierCore/src/turning/SweepSection.h"
#include "qdVerifierCore/src/turning/TurnConvexBody.h"

#include <algorithm>
#include <array>
#include <bit>
#include <cmath>
#include <functional>
#include <utility>

namespace Verifier
{
namespace
{
using Point = qdvToolSection::Point;
using Polygon = cadcam::qd2dPolygon;
using Vector = qdvSpindleAxis::Vector;

/// Collects what the body passes, within a space that is a little larger than that of the material.
class BodySweep
{
public:
    BodySweep(const qdvSpindleAxis& axis, const qdvTurnedSpace& material, double tolerance)
        : m_axis(axis), m_tolerance(tolerance), m_space(material.Grown(10 * tolerance))
    {
    }

    std::vector<Vector> Place(const std::vector<Vector>& points, const Vector& way) const
    {
        std::vector<Vector> places;
        places.reserve(points.size());
        for (const Vector& point : points)
            places.push_back(m_axis.ToSpindle(point + way));
        return places;
    }

    /// Circles about the axis enter what is swept as often as they leave it, so the faces through which they enter
    /// cover all; and of these only the outline counts.
    void AddTriangle(const Vector& a, const Vector& b, const Vector& c, std::uint32_t)
    {
        const Triangle triangle{a, b, c};
        if (IsBeyondRadius(triangle, m_space.radius))
            return;
        m_surface.push_back(triangle);
        if (!IsEntered(triangle))
            return;
        for (std::uint32_t edge = 0; edge < 3; ++edge)
        {
            const Vector sum = triangle[kEdges[edge].first] + triangle[kEdges[edge].second];
            constexpr Vector kUneven{1, 1.37, 2.11};
            m_lines.emplace_back(
                std::hash<double>()(Dot(sum, kUneven)), 3 * static_cast<std::uint32_t>(m_surface.size() - 1) + edge);
        }
    }

    cadcam::qd2dRegion GetRegion()
    {
        m_pieces.push_back(FindOutlined());
        // Rounding leaves cracks between them, through which what lies inside would count as outside.
        cadcam::qd2dRegion swept = cadcam::Grow(cadcam::Unite(m_pieces), m_tolerance, m_tolerance);
        swept =
            cadcam::Combine(GetLimits(-m_space.radius), FindOutside(swept), cadcam::BooleanOperationType::Difference);
        swept = cadcam::Simplify(swept, m_tolerance / 2);
        // Chords of its outline may have cut off a little, and a film that no cut takes is hit by the next move.
        swept = cadcam::Grow(swept, -1.5 * m_tolerance, m_tolerance);
        return ClipAboveZero(cadcam::Simplify(swept, m_tolerance / 2));
    }

private:
    using Triangle = std::array<Vector, 3>;
    using Corner = std::array<double, 3>;
    using Line = std::pair<Corner, Corner>;

    /// Returns whether circles about the axis enter through all of the face. Where they also leave through it, or run
    /// along it, it has an outline of its own.
    bool IsEntered(const Triangle& triangle)
    {
        const Vector normal = Cross(triangle[1] - triangle[0], triangle[2] - triangle[0]);
        double least = 0;
        double most = 0;
        for (const Vector& corner : triangle)
        {
            const double turned = normal.z * corner.y - normal.y * corner.z;
            least = std::min(least, turned);
            most = std::max(most, turned);
        }
        const double thin = m_tolerance * Length(normal);
        if (most > thin && least == 0)
            return true;
        if (most > 0 || least >= -thin)
            AddOutline(triangle);
        return false;
    }

    /// Lines between two faces that are entered cancel out. The others run round what lies on their left, each as often
    /// as it counts.
    cadcam::qd2dRegion FindOutlined()
    {
        constexpr std::uint32_t kNone = -1;
        std::vector<std::uint32_t> last(std::bit_ceil(m_lines.size()), kNone); // of those that share some bits
        std::vector<std::uint32_t> previous(m_lines.size());
        for (std::uint32_t i = 0; i < m_lines.size(); ++i)
        {
            const auto& [key, index] = m_lines[i];
            const auto [from, to] = GetLine(index);
            std::uint32_t& lastWithKey = last[key & (last.size() - 1)];
            std::uint32_t* back = &lastWithKey;
            while (*back != kNone && GetLine(m_lines[*back].second) != Line(to, from))
                back = &previous[*back];
            if (*back != kNone)
                *back = previous[*back];
            else
                previous[i] = std::exchange(lastWithKey, i);
        }
        std::vector<Line> lines;
        for (std::uint32_t i : last)
            for (; i != kNone; i = previous[i])
                lines.push_back(GetLine(m_lines[i].second));
        std::ranges::sort(lines);
        std::vector<std::uint8_t> isDone(lines.size());
        cadcam::qd2dRegion outlines;
        for (std::size_t first = 0; first < lines.size(); ++first)
        {
            Polygon polygon;
            for (std::size_t i = first; i < lines.size() && !isDone[i];)
            {
                isDone[i] = true;
                const auto& [from, to] = lines[i];
                AppendTurned({from[0], from[1], from[2]}, {to[0], to[1], to[2]}, m_tolerance, polygon);
                i = std::ranges::lower_bound(lines, to, {}, &Line::first) - lines.begin();
                while (i + 1 < lines.size() && isDone[i] && lines[i + 1].first == lines[i].first)
                    ++i;
            }
            if (polygon.size() > 2)
                outlines.push_back(std::move(polygon));
        }
        return cadcam::Grow(cadcam::Unite(outlines), m_tolerance, m_tolerance);
    }

    Line GetLine(std::uint32_t index) const
    {
        const auto getCorner = [&](std::uint32_t corner)
        {
            const Vector& point = m_surface[index / 3][corner];
            return Corner{point.x, point.y, point.z};
        };
        return {getCorner(kEdges[index % 3].first), getCorner(kEdges[index % 3].second)};
    }

    void AddOutline(const Triangle& triangle)
    {
        Polygon outline = TurnConvexBody(triangle, kEdges, m_space, m_tolerance);
        if (outline.empty())
            return;
        for (std::size_t i = 0; i < outline.size() / 2; ++i) // its lower side bulges towards the axis
            outline[i].y = std::max(outline[i].y - m_tolerance, 0.0);
        m_pieces.push_back(ClipToRadius(std::move(outline)));
    }

    cadcam::qd2dRegion ClipToRadius(Polygon polygon) const
    {
        const auto turnOver = [this](Polygon& outline)
        {
            for (Point& point : outline)
                point.y = m_space.radius - point.y;
        };
        turnOver(polygon);
        cadcam::qd2dRegion clipped = ClipAboveZero({std::move(polygon)});
        std::ranges::for_each(clipped, turnOver);
        return clipped;
    }

    cadcam::qd2dRegion GetLimits(double lowest) const
    {
        const auto& [first, last, radius] = m_space;
        return {{{first, lowest}, {last, lowest}, {last, radius}, {first, radius}}};
    }

    /// What the body doesn't pass, on both sides of the axis. Where no face passes, circles about the axis lie either
    /// all in the body or all outside.
    cadcam::qd2dRegion FindOutside(const cadcam::qd2dRegion& passedByFaces) const
    {
        const double nearAxis = m_tolerance; // a face that passes the axis parts what lies on both sides
        const cadcam::qd2dRegion rest =
            cadcam::Combine(GetLimits(nearAxis), passedByFaces, cadcam::BooleanOperationType::Difference);
        cadcam::qd2dRegion outside;
        for (auto outline = rest.begin(); outline != rest.end();)
        {
            const auto next = std::find_if_not(outline + 1, rest.end(), cadcam::IsHole);
            const cadcam::qd2dRegion piece(outline, next);
            const std::vector<cadcam::qd2dTrapezoid> trapezoids = cadcam::SplitIntoTrapezoids(piece);
            const auto getWidth = [](const cadcam::qd2dTrapezoid& t)
            { return std::min(t.last - t.first, (t.highFirst + t.highLast - t.lowFirst - t.lowLast) / 2); };
            const auto widest = std::ranges::max_element(trapezoids, {}, getWidth);
            const bool isRounding = widest == trapezoids.end() || getWidth(*widest) < m_tolerance;
            if (!isRounding && !IsInside({(widest->first + widest->last) / 2,
                                   (widest->lowFirst + widest->lowLast + widest->highFirst + widest->highLast) / 4}))
                std::ranges::copy(piece, std::back_inserter(outside));
            outline = next;
        }
        const std::size_t count = outside.size();
        for (std::size_t i = 0; i < count; ++i)
        {
            for (Point& corner : outside[i])
                if (corner.y < 2 * m_tolerance) // no core is thinner than the outlines may be wrong by
                    corner.y = 0;
            outside.push_back(Mirror(outside[i]));
        }
        return outside;
    }

    /// Counts how often a line along the axis enters the body until it comes to the place.
    bool IsInside(const Point& place) const
    {
        constexpr double kAngle = 0.7; // at which the line hardly runs along edges
        const Point line{place.y * std::cos(kAngle), place.y * std::sin(kAngle)};
        int depth = 0;
        for (const auto& [i, j, k] : m_surface)
        {
            const auto across = [&line](const Vector& corner) { return Point{corner.y, corner.z} - line; };
            const double a = Cross(across(j), across(k));
            const double b = Cross(across(k), across(i));
            const double c = Cross(across(i), across(j));
            const bool isLeft = a >= 0 && b >= 0 && c >= 0 && a + b + c > 0;
            if ((isLeft || (a < 0 && b < 0 && c < 0)) && (i.x * a + j.x * b + k.x * c) / (a + b + c) < place.x)
                depth += isLeft ? -1 : 1;
        }
        return depth > 0;
    }

    static constexpr std::pair<std::uint32_t, std::uint32_t> kEdges[] = {{0, 1}, {1, 2}, {2, 0}};

    const qdvSpindleAxis& m_axis;
    double m_tolerance;
    qdvTurnedSpace m_space;
    std::vector<Triangle> m_surface;          ///< around all that is swept, as far as material reaches
    std::vector<cadcam::qd2dRegion> m_pieces; ///< which overlap

    /// Round faces that are entered: a number that the line back shares, and thrice the triangle plus the edge.
    std::vector<std::pair<std::size_t, std::uint32_t>> m_lines;
};
} // namespace

cadcam::qd2dRegion SweepBody(const SI::ClosedSurface& body, const SI::SurfaceStep& step, const qdvSpindleAxis& axis,
    const qdvTurnedSpace& material, double tolerance)
{
    if (material.IsEmpty())
        return {};
    BodySweep sweep(axis, material, tolerance);
    SI::SurfaceSweep(body, step, {tolerance}).AddTo(sweep);
    return sweep.GetRegion();
}
} // namespace Verifier
