#include "qdVerifierCore/SolidIntersection/src/surfaces/DividedFaces.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace Verifier::SI
{
namespace
{
using Vector = ClosedSurface::Vector;
using Edge = ClosedSurface::Edge;

constexpr std::uint32_t kNone = 0xffffffff;

/// Each edge is divided first, where the border of one of its triangles crosses it. If only one of these two triangles
/// looks ahead along a part of the edge, this part is a rim. Then each triangle is divided along its border, with all
/// points on its edges as corners, so that neighbours fit together.
class FaceDivider
{
public:
    FaceDivider(const ClosedSurface& surface, const SurfaceVelocity& velocity, double share, double tolerance,
        const FindSides& findSides)
        : m_surface(surface),
          m_share(share),
          m_tolerance(tolerance),
          m_findSides(findSides),
          m_sides(surface.points.size()),
          m_edgeOfSide(3 * surface.triangles.size())
    {
        std::ranges::transform(surface.points, m_sides.begin(), findSides);
        m_velocities.reserve(surface.points.size());
        double fastest = 0;
        for (const Vector& point : surface.points)
        {
            m_velocities.push_back(velocity.GetAt(point));
            fastest = std::max(fastest, Length(m_velocities.back()));
        }
        constexpr double kStill = 1e-10; // as a share of the fastest point
        m_still = kStill * fastest;
    }

    DividedFaces Run()
    {
        for (const Edge& edge : m_surface.edges)
            DivideEdge(edge);
        m_firstPoints.push_back(m_edgePoints.size());
        for (std::uint32_t i = 0; i < m_surface.triangles.size(); ++i)
            if (Counts(i))
                DivideTriangle(i);
        return std::move(m_result);
    }

private:
    /// A new corner on an edge.
    struct EdgePoint
    {
        double place;          ///< as a share of the edge
        std::uint32_t turning; ///< the triangle whose border between ahead and back meets the edge here, if any
        std::uint32_t point;
    };

    bool Counts(std::uint32_t triangle) const
    {
        const auto& [a, b, c] = m_surface.triangles[triangle].corners;
        const int common = m_sides[a] & m_sides[b] & m_sides[c];
        return (common & (common - 1)) == 0;
    }

    /// The speed of a point along the triangle's normal: above 0 where the triangle looks ahead. Triangles that slide
    /// in their own plane count as looking back.
    double GetSpeed(std::uint32_t triangle, std::uint32_t point) const
    {
        return Dot(m_surface.triangles[triangle].normal, m_velocities[point]) - m_still;
    }

    void DivideEdge(const Edge& edge)
    {
        const auto index = static_cast<std::uint32_t>(m_firstPoints.size());
        m_firstPoints.push_back(m_edgePoints.size());
        if (!Counts(edge.left) && !Counts(edge.right))
            return;
        SetEdgeOfSide(edge.left, edge.from, index);
        SetEdgeOfSide(edge.right, edge.to, index);

        m_turns.clear();
        bool isLeftAhead = FindTurn(edge, edge.left);
        bool isRightAhead = FindTurn(edge, edge.right);
        std::ranges::sort(m_turns, {}, &EdgePoint::place);
        EdgePoint last{0, kNone, edge.from};
        for (const EdgePoint& turn : m_turns)
        {
            if (isLeftAhead != isRightAhead)
                AddRims(edge, last, turn, isLeftAhead);
            m_edgePoints.push_back(turn);
            last = turn;
            bool& isAhead = turn.turning == edge.left ? isLeftAhead : isRightAhead;
            isAhead = !isAhead;
        }
        if (isLeftAhead != isRightAhead)
            AddRims(edge, last, {1, kNone, edge.to}, isLeftAhead);
    }

    void SetEdgeOfSide(std::uint32_t triangle, std::uint32_t start, std::uint32_t edge)
    {
        const auto& corners = m_surface.triangles[triangle].corners;
        m_edgeOfSide[3 * triangle + (corners[0] == start ? 0 : corners[1] == start ? 1 : 2)] = edge;
    }

    /// Adds the point where the triangle's border crosses the edge, if it does. Returns whether the triangle looks
    /// ahead at the start of the edge.
    bool FindTurn(const Edge& edge, std::uint32_t triangle)
    {
        const double from = GetSpeed(triangle, edge.from);
        const double to = GetSpeed(triangle, edge.to);
        if ((from > 0) != (to > 0))
        {
            const double place = from / (from - to);
            m_turns.push_back({place, triangle, AddPoint(edge, place)});
        }
        return from > 0;
    }

    void AddRims(const Edge& edge, const EdgePoint& first, const EdgePoint& last, bool isLeftAhead)
    {
        const int count = CountPieces(edge, last.place - first.place);
        const auto getPlace = [&](int i) { return std::lerp(first.place, last.place, static_cast<double>(i) / count); };
        const auto getSides = [&](int i) { return m_findSides(GetPoint(edge, getPlace(i))); };
        std::uint32_t from = first.point;
        int sides = count > 1 ? getSides(0) : 0; // of the present piece's start
        for (int i = 1; i <= count; ++i)
        {
            std::uint32_t to = last.point;
            if (i < count)
            {
                if ((sides & getSides(i + 1)) != 0) // nothing meets this wall, so the piece may be longer
                    continue;
                sides = getSides(i);
                to = AddPoint(edge, getPlace(i));
                m_edgePoints.push_back({getPlace(i), kNone, to});
            }
            if (isLeftAhead)
                m_result.rims.push_back({from, to, edge.left, edge.right});
            else
                m_result.rims.push_back({to, from, edge.right, edge.left});
            from = to;
        }
    }

    Vector GetPoint(const Edge& edge, double place) const
    {
        const Vector& from = m_surface.points[edge.from];
        return from + (m_surface.points[edge.to] - from) * place;
    }

    std::uint32_t AddPoint(const Edge& edge, double place)
    {
        m_result.points.push_back(GetPoint(edge, place));
        return static_cast<std::uint32_t>(m_surface.points.size() + m_result.points.size() - 1);
    }

    /// Into how many pieces a rim must be split. What an edge sweeps in one step is replaced by two triangles. They are
    /// off by a quarter of the distance by which the edge's ends move apart sideways.
    int CountPieces(const Edge& edge, double length) const
    {
        constexpr double kMost = 1000;
        const Vector along = m_surface.points[edge.to] - m_surface.points[edge.from];
        const Vector& from = m_velocities[edge.from];
        const Vector& to = m_velocities[edge.to];
        const double winding = std::abs(Dot(cadcam::Normalized(Cross(along, from + to)), to - from)) * m_share * length;
        return static_cast<int>(std::clamp(std::ceil(winding / (4 * m_tolerance)), 1., kMost));
    }

    void DivideTriangle(std::uint32_t triangle)
    {
        const auto& corners = m_surface.triangles[triangle].corners;
        auto& parts = m_parts;
        for (auto& part : parts)
            part.clear();
        std::uint32_t turns[2] = {kNone, kNone};
        bool looksAhead = GetSpeed(triangle, corners[0]) > 0;
        for (std::uint32_t k = 0; k < 3; ++k)
        {
            parts[looksAhead].push_back(corners[k]);
            const std::uint32_t edge = m_edgeOfSide[3 * triangle + k];
            const std::size_t first = m_firstPoints[edge];
            const std::size_t count = m_firstPoints[edge + 1] - first;
            const bool isForwards = m_surface.edges[edge].left == triangle;
            for (std::size_t i = 0; i < count; ++i)
            {
                const EdgePoint& next = m_edgePoints[first + (isForwards ? i : count - 1 - i)];
                parts[looksAhead].push_back(next.point);
                if (next.turning != triangle)
                    continue;
                turns[looksAhead] = next.point;
                looksAhead = !looksAhead;
                parts[looksAhead].push_back(next.point);
            }
        }
        for (const bool side : {false, true})
            for (std::size_t i = 2; i < parts[side].size(); ++i)
                m_result.faces.push_back({{parts[side][0], parts[side][i - 1], parts[side][i]}, triangle, side});
        if (turns[0] != kNone)
            m_result.rims.push_back({turns[1], turns[0], triangle, triangle});
    }

    const ClosedSurface& m_surface;
    const double m_share;
    const double m_tolerance;
    const FindSides& m_findSides;
    std::vector<std::uint8_t> m_sides; ///< for every point
    double m_still;                    ///< slower points count as standing still, because of rounding
    std::vector<Vector> m_velocities;

    std::vector<EdgePoint> m_turns;          ///< on the present edge
    std::vector<std::uint32_t> m_edgeOfSide; ///< index of the edge on each of the three sides of every triangle
    std::vector<EdgePoint> m_edgePoints;     ///< sorted by edge, and along each edge
    std::vector<std::size_t> m_firstPoints;  ///< index of each edge's first one in `m_edgePoints`
    /// Corners of the present triangle's parts: what looks back, and what looks ahead.
    std::vector<std::uint32_t> m_parts[2];
    DividedFaces m_result;
};
} // namespace

DividedFaces DivideFaces(const ClosedSurface& surface, const SurfaceVelocity& velocity, double share, double tolerance,
    const FindSides& findSides)
{
    return FaceDivider(surface, velocity, share, tolerance, findSides).Run();
}
} // namespace Verifier::SI
