#include "qdVerifierCore/src/turning/SweepBody.h"

#include "qdVerifierCore/src/bodies/ClosedSurface.h"
#include "qdVerifierCore/src/turning/SweepSection.h"
#include "qdVerifierCore/src/turning/TurnConvexBody.h"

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

std::vector<Vector> PlaceCorners(const SI::ClosedSurface& body, const qdvSpindleAxis& axis, const Frame& frame)
{
    const MATH::Quaternion<float>& turn = frame.rotation;
    const MATH::Frame<double> exact{
        Vector(frame.position), MATH::Quaternion<double>{turn.w, turn.x, turn.y, turn.z}.Normalized()};
    std::vector<Vector> corners;
    corners.reserve(body.points.size());
    for (const Vector& point : body.points)
        corners.push_back(axis.ToSpindle(exact.Transform(point)));
    return corners;
}

/// Collects what the body passes, within a space that is a little larger than that of the material.
class BodySweep
{
public:
    BodySweep(const SI::ClosedSurface& body, const BodySweepOptions& options)
        : m_body(body),
          m_options(options),
          m_margin(2 * std::abs(options.offset) + 10 * options.tolerance),
          m_first(options.material.first - m_margin),
          m_last(options.material.last + m_margin),
          m_radius(options.material.radius + m_margin)
    {
    }

    /// What the body sweeps is bounded by the triangles at the start that look back or sideways, by the others at the
    /// end, and by a wall along every edge between the two kinds. Circles about the axis enter it as often as they
    /// leave it, so the faces through which they enter cover all; and of these only the outline counts.
    void AddStraightWay(const std::vector<Vector>& start, const Vector& way)
    {
        m_corners = start; // those at the end follow
        for (const Vector& corner : start)
            m_corners.push_back(corner + way);

        std::vector<Face> faces;
        for (const auto& triangle : m_body.triangles)
        {
            const auto& [a, b, c] = triangle.corners;
            const Vector normal = Cross(start[b] - start[a], start[c] - start[a]);
            const std::uint32_t place = Dot(normal, way) > 0 ? static_cast<std::uint32_t>(start.size()) : 0;
            m_surface.push_back({a + place, b + place, c + place});
            faces.push_back(
                {place, AddFace(normal, {m_corners[a + place], m_corners[b + place], m_corners[c + place]})});
        }
        AddOutline(AddWalls(faces, way));
    }

    void AppendTo(cadcam::qd2dRegion& region) const
    {
        std::vector<cadcam::qd2dRegion> faces = m_pieces;
        faces.push_back(m_outlined);
        // Rounding leaves cracks between them, through which what lies inside would count as outside.
        cadcam::qd2dRegion swept = cadcam::Grow(cadcam::Unite(faces), m_options.tolerance, m_options.tolerance);
        swept = cadcam::Combine(GetLimits(-m_radius), FindOutside(swept), cadcam::BooleanOperationType::Difference);
        swept = cadcam::Simplify(swept, m_options.tolerance / 2);
        // Chords of its outline may have cut off a little, and a film that no cut takes is hit by the next move.
        swept = cadcam::Grow(swept, m_options.offset - 1.5 * m_options.tolerance, m_options.tolerance);
        for (const Polygon& polygon : cadcam::Simplify(swept, m_options.tolerance / 2))
            if (Polygon above = ClipAboveZero(polygon); above.size() > 2)
                region.push_back(std::move(above));
    }

private:
    /// From one corner to another.
    using Line = std::pair<std::uint32_t, std::uint32_t>;

    struct Face
    {
        std::uint32_t place; ///< what leads to its corners from those at the start
        int isEntered;       ///< by circles about the axis, all over it
    };

    /// Returns the lines round all faces that are entered.
    std::vector<Line> AddWalls(const std::vector<Face>& faces, const Vector& way)
    {
        const auto count = static_cast<std::uint32_t>(m_corners.size() / 2);
        std::vector<Line> outline;
        std::vector<int> sides(count); // how often the way of a corner belongs to the outline
        const auto addLine = [&outline](std::uint32_t from, std::uint32_t to, int times)
        {
            if (times != 0)
                outline.insert(outline.end(), std::abs(times), times > 0 ? Line{from, to} : Line{to, from});
        };
        for (const SI::ClosedSurface::Edge& edge : m_body.edges)
        {
            const Face& left = faces[edge.left];
            const Face& right = faces[edge.right];
            if (left.place == right.place)
            {
                addLine(edge.from + left.place, edge.to + left.place, left.isEntered - right.isEntered);
                continue;
            }
            const auto [from, to] = left.place != 0 ? Line{edge.from, edge.to} : Line{edge.to, edge.from};
            m_surface.push_back({from, to, to + count});
            m_surface.push_back({from, to + count, from + count});
            const int wall = AddFace(Cross(m_corners[to] - m_corners[from], way),
                {m_corners[from], m_corners[to], m_corners[to + count], m_corners[from + count]});
            addLine(edge.from + left.place, edge.to + left.place, left.isEntered - wall);
            addLine(edge.from + right.place, edge.to + right.place, wall - right.isEntered);
            sides[to] += wall;
            sides[from] -= wall;
        }
        for (std::uint32_t corner = 0; corner < count; ++corner)
            addLine(corner, corner + count, sides[corner]);
        return outline;
    }

    /// Returns whether circles about the axis enter through all of the face. Where they also leave through it, or run
    /// along it, it has an outline of its own.
    bool AddFace(const Vector& normal, std::initializer_list<Vector> corners)
    {
        double least = 0;
        double most = 0;
        for (const Vector& corner : corners)
        {
            const double turned = normal.z * corner.y - normal.y * corner.z;
            least = std::min(least, turned);
            most = std::max(most, turned);
        }
        const double thin = m_options.tolerance * Length(normal);
        if (most > thin && least == 0)
            return true;
        if (most > 0 || least >= -thin)
        {
            MovedTriangle moved;
            moved.fill(*corners.begin());
            std::ranges::copy(corners, moved.begin());
            AddTriangle(moved);
        }
        return false;
    }

    /// The lines run round what lies on their left, each as often as it counts.
    void AddOutline(std::vector<Line> lines)
    {
        std::ranges::sort(lines);
        std::vector<std::uint8_t> isDone(lines.size());
        cadcam::qd2dRegion outlines;
        for (std::size_t first = 0; first < lines.size(); ++first)
        {
            Polygon polygon;
            for (std::size_t i = first; i < lines.size() && !isDone[i];)
            {
                isDone[i] = true;
                AppendLine(m_corners[lines[i].first], m_corners[lines[i].second], polygon);
                i = std::ranges::lower_bound(lines, lines[i].second, {}, &Line::first) - lines.begin();
                while (isDone[i] && i + 1 < lines.size() && lines[i + 1].first == lines[i].first)
                    ++i;
            }
            if (polygon.size() > 2)
                outlines.push_back(std::move(polygon));
        }
        m_outlined = cadcam::Grow(
            cadcam::Combine(cadcam::Unite(outlines), GetLimits(0), cadcam::BooleanOperationType::Intersection),
            m_options.tolerance, m_options.tolerance);
    }

    /// Its distance from the axis changes in a curve. The end belongs to the next line.
    void AppendLine(const Vector& from, const Vector& to, Polygon& polygon, int depth = 0) const
    {
        constexpr int kDeepest = 20;
        const auto turn = [](const Vector& place) { return Point{place.x, std::hypot(place.y, place.z)}; };
        const Vector middle = (from + to) / 2;
        const Point start = turn(from);
        const Point way = turn(to) - start;
        if (depth < kDeepest && std::abs(Cross(way, turn(middle) - start)) > m_options.tolerance / 2 * Length(way))
        {
            AppendLine(from, middle, polygon, depth + 1);
            AppendLine(middle, to, polygon, depth + 1);
            return;
        }
        polygon.push_back(start);
    }

    void AddTriangle(const MovedTriangle& corners)
    {
        if (IsBeyondRadius(corners))
            return;
        Polygon outline =
            TurnConvexBody(corners, kEdgesOfMovedTriangle, {m_first, m_last, m_radius}, m_options.tolerance);
        if (outline.empty())
            return;
        for (std::size_t i = 0; i < outline.size() / 2; ++i) // its lower side bulges towards the axis
            outline[i].y = std::max(outline[i].y - m_options.tolerance, 0.0);
        m_pieces.push_back({ClipToRadius(outline)});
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

    cadcam::qd2dRegion GetLimits(double lowest) const
    {
        return {{{m_first, lowest}, {m_last, lowest}, {m_last, m_radius}, {m_first, m_radius}}};
    }

    /// What the body doesn't pass, on both sides of the axis. Where no face passes, circles about the axis lie either
    /// all in the body or all outside.
    cadcam::qd2dRegion FindOutside(const cadcam::qd2dRegion& passedByFaces) const
    {
        const double nearAxis = m_options.tolerance; // a face that passes the axis parts what lies on both sides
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
            const bool isRounding = widest == trapezoids.end() || getWidth(*widest) < m_options.tolerance;
            if (!isRounding && !IsInside({(widest->first + widest->last) / 2,
                                   (widest->lowFirst + widest->lowLast + widest->highFirst + widest->highLast) / 4}))
                std::ranges::copy(piece, std::back_inserter(outside));
            outline = next;
        }
        const std::size_t count = outside.size();
        for (std::size_t i = 0; i < count; ++i)
        {
            for (Point& corner : outside[i])
                if (corner.y < 2 * m_options.tolerance) // no core is thinner than the outlines may be wrong by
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
            const auto across = [&](std::uint32_t corner) {
                return Point{m_corners[corner].y, m_corners[corner].z} - line;
            };
            const double a = Cross(across(j), across(k));
            const double b = Cross(across(k), across(i));
            const double c = Cross(across(i), across(j));
            const bool isLeft = a >= 0 && b >= 0 && c >= 0 && a + b + c > 0;
            if ((isLeft || (a < 0 && b < 0 && c < 0)) &&
                (m_corners[i].x * a + m_corners[j].x * b + m_corners[k].x * c) / (a + b + c) < place.x)
                depth += isLeft ? -1 : 1;
        }
        return depth > 0;
    }

    const SI::ClosedSurface& m_body;
    const BodySweepOptions& m_options;
    double m_margin;
    double m_first;
    double m_last;
    double m_radius;
    std::vector<cadcam::qd2dRegion> m_pieces; ///< which overlap
    cadcam::qd2dRegion m_outlined;            ///< on one side of the axis

    // The surface around all that the body sweeps.
    std::vector<Vector> m_corners;
    std::vector<std::array<std::uint32_t, 3>> m_surface;
};

} // namespace

void SweepBody(const SI::ClosedSurface& body, const qdvSpindleAxis& axis, const Frame& start, const Frame& end,
    const BodySweepOptions& options, cadcam::qd2dRegion& region)
{
    if (options.material.IsEmpty())
        return;
    BodySweep sweep(body, options);
    sweep.AddStraightWay(
        PlaceCorners(body, axis, start), axis.ToSpindle(Vector(end.position)) - axis.ToSpindle(Vector(start.position)));
    sweep.AppendTo(region);
}
} // namespace Verifier
