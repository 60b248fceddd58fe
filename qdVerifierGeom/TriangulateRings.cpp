#include "qdVerifierGeom/TriangulateRings.h"

#include "qdVerifierGeom/GetTurn.h"
#include "qdVerifierGeom/qdWMException.h"

#include <algorithm>
#include <cmath>
#include <tuple>
#include <utility>

namespace Verifier::geom
{
namespace
{
using Point = cadcam::qdTPoint2d<double>;

constexpr int kNone = -1;

[[noreturn]] void ThrowNoClearInside()
{
    throw qdWMException(qdWMException::CannotTriangulate);
}

/// Runs from left to right; an upright one runs upwards, which makes its left side count as its upper one.
struct Edge
{
    int left; ///< the ends are numbers of points, which are sorted from left to right, too
    int right;
    int winding; ///< how many times more the rings go round what lies above than round what lies below
};

enum Direction
{
    Down,
    Up
};

/// The border of what is covered already, from the left end of the edge below to that of the edge above. It bulges to
/// the right everywhere, so a new point on the right sees it from its latest point on, up and down to some place.
struct Chain
{
    int lowest = kNone; ///< these are numbers of links
    int highest = kNone;
    int latest = kNone;
};

struct Link
{
    int point;
    int neighbours[2]; ///< by direction
};

/// An edge that the sweep line meets now.
struct ActiveEdge
{
    Edge edge;
    int windingAbove; ///< up to the next edge; 1 inside, 0 outside
    Chain chainAbove; ///< only inside
};

/// Moves an upright line from left to right over all points and covers what it leaves behind.
class Sweep
{
public:
    explicit Sweep(const std::vector<Ring>& rings)
    {
        for (const Ring& ring : rings)
            m_points.insert(m_points.end(), ring.begin(), ring.end());
        const auto isFinite = [](const Point& point) { return std::isfinite(point.x) && std::isfinite(point.y); };
        if (!std::ranges::all_of(m_points, isFinite))
            ThrowNoClearInside();
        std::ranges::sort(m_points, IsBefore);
        m_points.erase(std::unique(m_points.begin(), m_points.end()), m_points.end());

        m_starting.resize(m_points.size());
        for (const Ring& ring : rings)
            for (std::size_t i = 0; i < ring.size(); ++i)
                AddEdge(FindPoint(ring[i]), FindPoint(ring[i + 1 == ring.size() ? 0 : i + 1]));
    }

    std::vector<FlatTriangle> Triangulate()
    {
        for (int point = 0; point < std::ssize(m_points); ++point)
            MoveTo(point);
        return std::move(m_triangles);
    }

private:
    static bool IsBefore(const Point& a, const Point& b) { return std::tie(a.x, a.y) < std::tie(b.x, b.y); }

    int FindPoint(const Point& point) const
    {
        return static_cast<int>(std::ranges::lower_bound(m_points, point, IsBefore) - m_points.begin());
    }

    void AddEdge(int from, int to)
    {
        if (from < to)
            m_starting[from].push_back({from, to, 1});
        else if (to < from)
            m_starting[to].push_back({to, from, -1});
    }

    int GetTurnAt(int a, int b, int c) const { return GetTurn(m_points[a], m_points[b], m_points[c]); }
    int GetSide(const Edge& edge, int point) const { return GetTurnAt(edge.left, edge.right, point); }

    void MoveTo(int point)
    {
        const auto first = std::ranges::partition_point(
            m_active, [&](const ActiveEdge& active) { return GetSide(active.edge, point) > 0; });
        const auto last = std::partition_point(
            first, m_active.end(), [&](const ActiveEdge& active) { return GetSide(active.edge, point) == 0; });
        for (auto active = first; active != last; ++active)
            if (active->edge.right != point) // touched from the side: it ends here and starts again
                m_starting[point].push_back({point, active->edge.right, active->edge.winding});
        const std::vector<Edge> starting = MergeStarting(point);
        if (first == last && starting.empty())
            return;

        ActiveEdge outside{};
        ActiveEdge& below = first == m_active.begin() ? outside : *std::prev(first);
        Chain above = first == last ? Cut(below.chainAbove) : std::prev(last)->chainAbove;
        AddHighest(below.chainAbove, point);
        AddLowest(above, point);
        for (auto active = first; active != last && active + 1 != last; ++active)
            Cover(active->chainAbove.lowest, Up, point);

        const std::vector<ActiveEdge> opened = Open(starting, below.windingAbove, above);
        if (opened.empty())
            below.chainAbove = Join(below.chainAbove, above);
        const std::size_t position = first - m_active.begin();
        m_active.insert(m_active.erase(first, last), opened.begin(), opened.end());
        CheckNeighbours(position);
        CheckNeighbours(position + opened.size());
    }

    /// Makes edges active that start at one point; `chainAbove` is that of the last one.
    std::vector<ActiveEdge> Open(const std::vector<Edge>& starting, int winding, const Chain& chainAbove)
    {
        std::vector<ActiveEdge> opened;
        for (const Edge& edge : starting)
        {
            winding += edge.winding;
            if (winding != 0 && winding != 1)
                ThrowNoClearInside();
            opened.push_back({edge, winding, winding == 1 ? StartChain(edge.left) : Chain()});
        }
        if (!opened.empty())
            opened.back().chainAbove = chainAbove;
        return opened;
    }

    /// The edges that start at the point, from the lowest to the highest. Where several cover each other one remains.
    std::vector<Edge> MergeStarting(int point)
    {
        std::vector<Edge> edges = std::move(m_starting[point]);
        std::ranges::sort(edges,
            [&](const Edge& a, const Edge& b)
            {
                const int turn = GetTurnAt(point, a.right, b.right);
                return turn > 0 || (turn == 0 && a.right < b.right);
            });
        std::vector<Edge> merged;
        for (const Edge& edge : edges)
        {
            if (merged.empty() || GetSide(merged.back(), edge.right) != 0)
            {
                merged.push_back(edge);
                continue;
            }
            Edge& shortest = merged.back();
            shortest.winding += edge.winding;
            if (edge.right != shortest.right)
                m_starting[shortest.right].push_back({shortest.right, edge.right, edge.winding});
        }
        std::erase_if(merged, [](const Edge& edge) { return edge.winding == 0; });
        return merged;
    }

    /// Throws when an edge crosses the one below it.
    void CheckNeighbours(std::size_t upperPosition) const
    {
        if (upperPosition == 0 || upperPosition >= m_active.size())
            return;
        const Edge& lower = m_active[upperPosition - 1].edge;
        const Edge& upper = m_active[upperPosition].edge;
        const bool cross =
            lower.right < upper.right ? GetSide(upper, lower.right) > 0 : GetSide(lower, upper.right) < 0;
        if (cross)
            ThrowNoClearInside();
    }

    /// Covers what the point sees of a chain on its way from the link on; returns the last link that it sees.
    int Cover(int link, Direction direction, int point)
    {
        while (link != kNone)
        {
            const int next = m_links[link].neighbours[direction];
            if (next == kNone)
                break;
            const int lower = m_links[direction == Up ? link : next].point;
            const int upper = m_links[direction == Up ? next : link].point;
            if (GetTurnAt(lower, point, upper) <= 0)
                break;
            m_triangles.push_back({m_points[lower], m_points[point], m_points[upper]});
            link = next;
        }
        return link;
    }

    int AddLink(int point, int below, int above)
    {
        const int link = static_cast<int>(m_links.size());
        m_links.push_back({point, {below, above}});
        if (below != kNone)
            m_links[below].neighbours[Up] = link;
        if (above != kNone)
            m_links[above].neighbours[Down] = link;
        return link;
    }

    Chain StartChain(int point)
    {
        const int link = AddLink(point, kNone, kNone);
        return {link, link, link};
    }

    void AddHighest(Chain& chain, int point)
    {
        if (chain.highest != kNone)
            chain.highest = chain.latest = AddLink(point, Cover(chain.highest, Down, point), kNone);
    }

    void AddLowest(Chain& chain, int point)
    {
        if (chain.lowest != kNone)
            chain.lowest = chain.latest = AddLink(point, kNone, Cover(chain.lowest, Up, point));
    }

    /// Cuts a chain in two that share its latest point; returns the upper one.
    Chain Cut(Chain& chain)
    {
        if (chain.latest == kNone)
            return {};
        const int above = std::exchange(m_links[chain.latest].neighbours[Up], kNone);
        const int copy = AddLink(m_links[chain.latest].point, kNone, above);
        return {copy, above == kNone ? copy : std::exchange(chain.highest, chain.latest), copy};
    }

    /// Makes one chain of two that share the point between them.
    Chain Join(const Chain& lower, const Chain& upper)
    {
        if (lower.highest == kNone)
            return {};
        const int above = m_links[upper.lowest].neighbours[Up];
        if (above == kNone)
            return lower;
        m_links[lower.highest].neighbours[Up] = above;
        m_links[above].neighbours[Down] = lower.highest;
        return {lower.lowest, upper.highest, lower.highest};
    }

    std::vector<Point> m_points;               ///< without repetitions
    std::vector<std::vector<Edge>> m_starting; ///< by their left end
    std::vector<ActiveEdge> m_active;          ///< from the lowest to the highest
    std::vector<Link> m_links;
    std::vector<FlatTriangle> m_triangles;
};
} // namespace

std::vector<FlatTriangle> TriangulateRings(const std::vector<Ring>& rings)
{
    return Sweep(rings).Triangulate();
}
} // namespace Verifier::geom
