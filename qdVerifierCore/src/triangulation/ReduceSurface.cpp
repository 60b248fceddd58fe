/*
 * Thins out a mesh by joining vertices to their neighbours, the cheapest first, while the surface
 * stays near where it was. Run chooses a target and a cost for each vertex on several threads,
 * then takes the vertices from a queue on one thread, until none is left within the tolerance or
 * few enough triangles remain. Former places of the surface hang as linked lists at the triangles
 * that took over from them, so that a cost counts from the start of the pass and not from the last
 * join. At the end thin triangles are turned, and closed pieces that enclose hardly any volume are
 * dropped.
 */
#include "qdVerifierCore/src/triangulation/ReduceSurface.h"

#include "foundation/ParallelFor.h"
#include "foundation/qdvDsu.h"
#include "qdVerifierCore/src/triangulation/SurfaceFans.h"
#include "qdVerifierGeom/PointDistances.h"

#include <cmath>
#include <limits>
#include <queue>
#include <unordered_map>

namespace Verifier::Dual
{
namespace
{
constexpr float kNever = std::numeric_limits<float>::infinity();
constexpr std::uint32_t kNone = SurfaceFans::kNone;
constexpr float kThinnest = 0.01f; ///< triangle, unless the ones before were thinner
// 0.6 stands for about 53 degrees. FindTriangles refuses triangles that turn farther, and
// FindNearest uses the same limit to tell which triangles look the same way.
constexpr float kLeastTurn = 0.6f; ///< the cosine of the angle by which a triangle may turn

/// How two sides of a triangle lie to each other: 1 for a half square, 0 without an area.
float GetShape(const Vector& a, const Vector& b, const Vector& cross)
{
    const Vector c = b - a;
    const float longest = std::max({Dot(a, a), Dot(b, b), Dot(c, c)});
    // The cross product is as long as twice the area. Two sides of length 1 at a right angle give
    // 2 * 1 / 2 = 1, and an equilateral triangle reaches about 1.73. Corners that all coincide
    // give 0 instead of a division by zero.
    return longest > 0 ? 2 * Length(cross) / longest : 0;
}

class Reducer
{
public:
    Reducer(std::span<const Vector> vertices, std::span<Triangle* const> triangles, const SurfaceTolerance& tolerance,
        std::size_t wantedCount, const TriangleCheck& mayCome)
        : m_vertices(vertices),
          m_triangles(triangles),
          m_fans(vertices, 0, static_cast<std::uint32_t>(vertices.size()), triangles),
          m_tolerance(tolerance),
          m_wantedCount(wantedCount),
          m_mayCome(mayCome),
          m_count(triangles.size()),
          m_choices(vertices.size()),
          m_firstPlaces(triangles.size(), kNone)
    {
    }

    void Run(std::int32_t threadCount)
    {
        for (Triangle* const triangle : m_triangles)
            UpdateNormal(*triangle);
        // With 2500 vertices there are 3 parts, and the last one ends at 2500 instead of 3072.
        // When the count is a multiple of 1024, the last part is empty.
        constexpr std::int32_t kAtOnce = 1024;
        const auto count = static_cast<std::uint32_t>(m_vertices.size());
        // Needs no lock: Choose changes no member, each part has a Trial of its own, and each
        // writes only the choices of its own vertices.
        misc::ParallelFor(
            static_cast<std::int32_t>(count / kAtOnce + 1),
            [&](std::int32_t part)
            {
                Trial trial;
                for (std::uint32_t i = part * kAtOnce; i < std::min<std::uint32_t>(count, (part + 1) * kAtOnce); ++i)
                    m_choices[i] = Choose(i, trial);
            },
            threadCount);
        for (std::uint32_t vertex = 0; vertex < count; ++vertex)
            Enqueue(vertex);

        Trial trial;
        // A wanted count of 0 leaves the tolerance as the only limit.
        while (!m_queue.empty() && m_count > m_wantedCount)
        {
            const auto [cost, vertex] = m_queue.top();
            m_queue.pop();
            Choice& choice = m_choices[vertex];
            // Enqueue leaves older entries of a vertex in the queue. They are told by their cost,
            // which differs from that of the present choice. A vertex that was removed has the
            // cost kNever, which is never enqueued, so its entries end here too.
            if (choice.cost != cost)
                continue;
            GetFan(vertex, trial);
            // A new choice goes back into the queue instead of being carried out at once, since it
            // may cost more than others that are waiting. It isn't old any more, so it doesn't
            // come here again unless something changes around it.
            if (choice.isOld || !m_fans.CanJoin(trial.fan, choice.target))
            {
                choice = Choose(vertex, trial);
                Enqueue(vertex);
            }
            else if (IsCheaper(choice.target, cost))
                Enqueue(vertex);
            else
                Remove(vertex, trial);
        }
        TurnLongSides();
    }

private:
    /// Where a vertex goes best.
    struct Choice
    {
        // Stays at kNever if the vertex can't go anywhere, and gets back to it when the vertex is
        // removed.
        float cost = kNever;
        std::uint32_t target = kNone;
        bool isOld = false; ///< something has changed around the vertex
    };

    struct NewTriangle
    {
        std::uint32_t triangle;
        std::array<Vector, 3> corners;
        Vector normal;
        std::array<Vector, 3> inwards; ///< square to the sides

        bool IsStraightAbove(const Vector& place) const
        {
            // The sides themselves count as inside, so that a place right above a common side
            // isn't lost between two triangles. For the corners (0,0,0), (1,0,0), (0,1,0) the
            // first inward direction is (0,1,0). Only the signs matter, so the directions aren't
            // brought to length 1.
            return Dot(inwards[0], place - corners[0]) >= 0 && Dot(inwards[1], place - corners[1]) >= 0 &&
                   Dot(inwards[2], place - corners[2]) >= 0;
        }
    };

    /// Where the surface was before.
    struct Place
    {
        Vector position;
        std::uint32_t next = kNone; ///< place of the same triangle
    };

    struct PlaceOfFan
    {
        Vector position;
        Vector normal;
        // Its number in m_places, or kNone for the vertex itself, which isn't stored there yet.
        std::uint32_t index = kNone;
    };

    /// Memory for one vertex at a time.
    struct Trial
    {
        Fan fan;
        std::vector<PlaceOfFan> places; ///< those of its triangles, and the vertex
        std::vector<NewTriangle> triangles;
        std::vector<std::pair<float, std::uint32_t>> targets;
    };

    void Enqueue(std::uint32_t vertex)
    {
        if (m_choices[vertex].cost < kNever)
            m_queue.emplace(m_choices[vertex].cost, vertex);
    }

    /// Whether a vertex has got cheaper than that since it was chosen. Then it goes first: a corner must not go to a
    /// place on an edge that leads to it.
    bool IsCheaper(std::uint32_t vertex, float cost)
    {
        Choice& choice = m_choices[vertex];
        if (!choice.isOld)
            return false;
        // Takes the second Trial, because Run still needs the fan in the first one if it goes on
        // to remove its vertex.
        choice = Choose(vertex, m_trialOfNeighbour);
        Enqueue(vertex);
        return choice.cost < cost;
    }

    // Tries the neighbours in the order of their reach and returns the first that passes, which
    // needn't be the one with the least cost. A default choice means that the vertex stays.
    Choice Choose(std::uint32_t vertex, Trial& trial) const
    {
        // GetCost compares the places with the new triangles for one target after another, so the
        // work grows much faster than the fan.
        constexpr std::size_t kLargestFan = 40;
        GetFan(vertex, trial);
        const Fan& fan = trial.fan;
        // A fan that doesn't go all the way round lies at a border of the surface. Its vertex
        // stays, and so does the border.
        if (fan.size() < 3 || fan.size() > kLargestFan || !IsClosed(fan))
            return {};
        const KindBorder border(m_vertices[vertex], fan, m_tolerance.kinds);
        trial.targets.clear();
        for (const Leaf& leaf : fan)
            if (border.Allows(leaf.next))
                if (const float reach = GetReach(vertex, leaf.nextPlace, fan); reach <= 4 * m_tolerance.surface)
                    trial.targets.emplace_back(reach, leaf.next);
        // Sorted by reach, then by vertex number, so that equal reaches are tried in a fixed
        // order.
        std::ranges::sort(trial.targets);
        // The order of the conditions matters: GetCost fills trial.triangles, which MayCome then
        // reads. Targets up to 4 tolerances away from the planes get this far, as the new
        // triangles may still pass closer to the old places than the planes tell. With a tolerance
        // of 0.1 a reach of 0.3 is tried, but the cost must be 0.1 or less.
        for (const auto& [reach, target] : trial.targets)
            if (const float cost = GetCost(vertex, target, reach, trial);
                cost <= m_tolerance.surface && m_fans.CanJoin(fan, target) && MayCome(trial.triangles))
                return {cost, target};
        return {};
    }

    bool MayCome(const std::vector<NewTriangle>& triangles) const
    {
        // An empty check lets all triangles pass.
        return !m_mayCome || std::ranges::all_of(triangles, m_mayCome, &NewTriangle::corners);
    }

    // Collects the triangles around a vertex and the places that must stay near the surface. Those
    // of the vertex itself come first and stored ones after them; GetCost relies on that order.
    void GetFan(std::uint32_t vertex, Trial& trial) const
    {
        constexpr float kSmooth = 0.9f;
        m_fans.Get(vertex, trial.fan);
        trial.places.clear();
        // The vertex counts once for each clearly different direction, more than about 26 degrees
        // apart. At the corner of a cube it is added three times, and each time it is looked for
        // on triangles that face that way; on a flat face it is added once.
        for (const Leaf& leaf : trial.fan)
            if (std::ranges::none_of(
                    trial.places, [&](const PlaceOfFan& place) { return Dot(place.normal, leaf.normal) > kSmooth; }))
                trial.places.push_back({m_vertices[vertex], leaf.normal});
        // A stored place has no normal of its own and borrows that of the triangle where it hangs
        // now.
        for (const Leaf& leaf : trial.fan)
            for (std::uint32_t i = m_firstPlaces[leaf.corner / 3]; i != kNone; i = m_places[i].next)
                trial.places.push_back({m_places[i].position, leaf.normal, i});
    }

    static bool IsClosed(const Fan& fan)
    {
        // Each triangle must end at a neighbour where another one begins. At a border one of them
        // ends where none goes on.
        return std::ranges::all_of(
            fan, [&](const Leaf& leaf) { return std::ranges::find(fan, leaf.last, &Leaf::next) != fan.end(); });
    }

    /// How far the place lies from the planes at the vertex.
    float GetReach(std::uint32_t vertex, const Vector& place, const Fan& fan) const
    {
        // On the straight edge between two faces a way along the edge gives 0. A way of length 2
        // across one of them, square to the edge, gives 2 if the faces meet at a right angle,
        // since it leaves the plane of the other.
        const Vector way = place - m_vertices[vertex];
        float reach = 0;
        for (const Leaf& leaf : fan)
            reach = std::max(reach, std::abs(Dot(leaf.normal, way)));
        return reach;
    }

    /// How far the surface moves away from where it was at first.
    float GetCost(std::uint32_t vertex, std::uint32_t target, float reach, Trial& trial) const
    {
        if (!FindTriangles(vertex, target, trial))
            return kNever;
        // Stored places come last, so if the last one has no index there are none. Then the
        // distance from the planes at the vertex serves as the cost, without a search.
        if (reach <= m_tolerance.surface && trial.places.back().index == kNone)
            return reach;
        float farthest = 0;
        const auto visit = [&](const Vector& place, const Vector& normal)
        { farthest = std::max(farthest, FindNearest(place, normal, trial).squaredDistance); };
        for (const PlaceOfFan& place : trial.places)
            visit(place.position, place.normal);
        // The target leaves the planes here, so the vertex alone says too little about the old
        // triangles. Each is also probed halfway between the vertex and the middle of the opposite
        // side: weights of 2, 1 and 1, divided by 4.
        if (reach > m_tolerance.surface)
            for (const Leaf& leaf : trial.fan)
                visit((m_vertices[vertex] * 2.0f + leaf.nextPlace + leaf.lastPlace) * 0.25f, leaf.normal);
        return std::sqrt(farthest);
    }

    /// Returns whether they are sound.
    bool FindTriangles(std::uint32_t vertex, std::uint32_t target, Trial& trial) const
    {
        trial.triangles.clear();
        const Vector& p = m_vertices[target];
        const Vector& old = m_vertices[vertex];
        for (const Leaf& leaf : trial.fan)
        {
            // The triangles at the side between vertex and target lose their area and vanish.
            if (leaf.next == target || leaf.last == target)
                continue;
            const Vector a = leaf.nextPlace - p;
            const Vector b = leaf.lastPlace - p;
            const Vector cross = Cross(a, b);
            const float area = Length(cross);
            // The dot product is the area times the cosine of the turn. The condition is negated
            // so that a result that isn't a number is refused as well.
            if (!(Dot(cross, leaf.normal) >= kLeastTurn * area))
                return false;
            // A thin triangle may only replace one that was just as thin or thinner. Otherwise a
            // mesh that starts with thin triangles could hardly be reduced around them.
            if (const float shape = GetShape(a, b, cross); shape < kThinnest)
            {
                const Vector oldA = leaf.nextPlace - old;
                const Vector oldB = leaf.lastPlace - old;
                if (shape < GetShape(oldA, oldB, Cross(oldA, oldB)))
                    return false;
            }
            const Vector normal = cross / area;
            trial.triangles.push_back({leaf.corner / 3, {p, leaf.nextPlace, leaf.lastPlace}, normal,
                {Cross(normal, a), Cross(normal, b - a), Cross(b, normal)}});
        }
        return true;
    }

    struct Nearest
    {
        float squaredDistance = kNever;
        std::uint32_t triangle = kNone;
    };

    /// Among the new triangles that look the same way: a place at an edge belongs to both sides.
    static Nearest FindNearest(const Vector& place, const Vector& normal, const Trial& trial)
    {
        Nearest nearest;
        const auto isAlike = [&](const NewTriangle& triangle) { return Dot(triangle.normal, normal) >= kLeastTurn; };
        for (const NewTriangle& triangle : trial.triangles)
            if (isAlike(triangle) && triangle.IsStraightAbove(place))
            {
                const float height = Dot(triangle.normal, place - triangle.corners[0]);
                if (height * height < nearest.squaredDistance)
                    nearest = {height * height, triangle.triangle};
            }
        // A triangle straight below the place wins, even if the side of another one is nearer.
        if (nearest.triangle != kNone)
            return nearest;
        // If no triangle looks the same way, all of them count, so that the place isn't dropped
        // for want of a match.
        const bool isLost = std::ranges::none_of(trial.triangles, isAlike);
        for (const NewTriangle& triangle : trial.triangles)
            if (isLost || isAlike(triangle))
            {
                geom::PointTriangle3Query query{place, triangle.corners, {}, {}};
                if (const float distance = SquaredDistancePointTriangle3(query); distance < nearest.squaredDistance)
                    nearest = {distance, triangle.triangle};
            }
        return nearest;
    }

    // Carries out the choice of the vertex. The Trial must hold its present fan and places, as
    // GetFan in Run leaves them.
    void Remove(std::uint32_t vertex, Trial& trial)
    {
        const std::uint32_t target = m_choices[vertex].target;
        // Run has only renewed the fan and the places; the triangles in the Trial may still be
        // those of another vertex or target.
        FindTriangles(vertex, target, trial);
        m_fans.Join(trial.fan, target);
        m_count -= 2;
        m_choices[vertex] = {};
        // The lists can be cut off here, since GetFan has copied their places into the Trial. They
        // are handed out again below.
        for (const Leaf& leaf : trial.fan)
            m_firstPlaces[leaf.corner / 3] = kNone;
        // With a tolerance of 0.16, places within 0.01 of the new surface are forgotten, which
        // keeps the lists short.
        const float kept = m_tolerance.surface / 16; // what lies nearer needn't be watched
        for (auto& [position, normal, index] : trial.places)
            if (const auto [distance, triangle] = FindNearest(position, normal, trial); distance > kept * kept)
            {
                // The vertex is stored only now that the surface has left it. Places from earlier
                // joins keep their entry and only change lists.
                if (index == kNone)
                {
                    index = static_cast<std::uint32_t>(m_places.size());
                    m_places.push_back({position});
                }
                // Puts the place at the head of the triangle's list; the former head becomes its
                // next one.
                m_places[index].next = std::exchange(m_firstPlaces[triangle], index);
            }
        for (const NewTriangle& triangle : trial.triangles)
            UpdateNormal(*m_triangles[triangle.triangle]);
        // A neighbour with a choice still has an entry in the queue and is chosen anew when its
        // turn comes. One without a choice has none and would never come up again, although it may
        // be able to go now, so it is chosen at once.
        for (const Leaf& leaf : trial.fan)
            if (Choice& choice = m_choices[leaf.next]; choice.cost < kNever)
                choice.isOld = true;
            else
            {
                choice = Choose(leaf.next, m_trialOfNeighbour);
                Enqueue(leaf.next);
            }
    }

    /// Several thin triangles may lie on one another, and only the outermost one can be turned at first.
    void TurnLongSides()
    {
        std::vector<std::uint32_t> thin;
        for (std::uint32_t i = 0; i < m_triangles.size(); ++i)
            if (IsThin(*m_triangles[i]))
                thin.push_back(i);
        // Each turn can make a triangle beneath accessible, so the rounds go on until one passes
        // without a turn.
        for (bool isAnyTurned = true; isAnyTurned;)
        {
            isAnyTurned = false;
            // The list is taken out first, because the loop fills it again. Both triangles of a
            // turn go in, as either may still be thin.
            for (const std::uint32_t triangle : std::exchange(thin, {}))
                if (const std::uint32_t other = TurnLongSide(triangle); other != kNone)
                {
                    isAnyTurned = true;
                    thin.insert(thin.end(), {triangle, other});
                }
                else
                    thin.push_back(triangle);
            std::erase_if(thin, [&](std::uint32_t triangle) { return !IsThin(*m_triangles[triangle]); });
        }
    }

    bool IsThin(const Triangle& triangle) const
    {
        const auto& [a, b, c] = triangle.corners;
        const Vector next = m_vertices[b] - m_vertices[a];
        const Vector last = m_vertices[c] - m_vertices[a];
        return !triangle.IsRemoved() && GetShape(next, last, Cross(next, last)) < kThinnest;
    }

    /// A corner that lies on the opposite side makes a triangle without an area. It gives its place to the one beyond
    /// that side, which the corner divides. Returns that one, if it can be done.
    std::uint32_t TurnLongSide(std::uint32_t triangle)
    {
        if (m_triangles[triangle]->IsRemoved())
            return kNone;
        const auto getPlace = [this](std::uint32_t corner) { return m_vertices[m_fans.GetVertex(corner)]; };
        const auto getOppositeLength = [&](std::uint32_t corner)
        {
            const std::uint32_t next = SurfaceFans::GetNext(corner);
            return Length(getPlace(next) - getPlace(SurfaceFans::GetNext(next)));
        };
        // Corners are numbered through all triangles: triangle 5 has 15, 16 and 17, and dividing
        // by 3 leads back to it. The corner sought is the one opposite the longest side.
        const std::uint32_t corner =
            std::ranges::max({3 * triangle, 3 * triangle + 1, 3 * triangle + 2}, {}, getOppositeLength);
        const Vector place = getPlace(corner);
        const Vector next = getPlace(SurfaceFans::GetNext(corner)) - place;
        const Vector last = getPlace(SurfaceFans::GetNext(SurfaceFans::GetNext(corner))) - place;
        const float shape = GetShape(next, last, Cross(next, last));
        const std::uint32_t beyond = m_fans.FindBeyond(corner);
        // If the two corners are joined already, the turn would make a second side between the
        // same vertices.
        if (beyond == kNone || m_fans.AreJoined(m_fans.GetVertex(corner), m_fans.GetVertex(beyond)))
            return kNone;
        const Triangle& other = *m_triangles[beyond / 3];
        const Vector opposite = getPlace(beyond) - place;
        const Vector first = Cross(next, opposite);
        const Vector second = Cross(opposite, last);
        // The corner must lie in the plane of the other triangle, or the surface would move. Both
        // new triangles must face the same way as that one, and the worse of them must have more
        // than twice the shape of the thin one. This also keeps a side from being turned back
        // again.
        if (std::abs(Dot(other.normal, next)) > m_tolerance.surface || Dot(first, other.normal) <= 0 ||
            Dot(second, other.normal) <= 0 ||
            std::min(GetShape(next, opposite, first), GetShape(opposite, last, second)) <= 2 * shape)
            return kNone;
        m_fans.TurnSide(corner, beyond);
        // The thin triangle now lies in the plane of the other one, and its own normal told
        // nothing reliable.
        m_triangles[triangle]->normal = other.normal;
        m_triangles[triangle]->kind = other.kind;
        return beyond / 3;
    }

    /// Thin triangles can't tell it.
    void UpdateNormal(Triangle& triangle) const
    {
        const auto& [a, b, c] = triangle.corners;
        const Vector next = m_vertices[b] - m_vertices[a];
        const Vector last = m_vertices[c] - m_vertices[a];
        const Vector cross = Cross(next, last);
        // Below that limit the direction of the cross product is mostly rounding, so the triangle
        // keeps the normal it had.
        if (GetShape(next, last, cross) >= kThinnest)
            triangle.normal = cross / Length(cross);
    }

    std::span<const Vector> m_vertices;
    std::span<Triangle* const> m_triangles;
    SurfaceFans m_fans;
    SurfaceTolerance m_tolerance;
    std::size_t m_wantedCount; ///< of triangles
    // Only a reference: the check must outlive the Reducer.
    const TriangleCheck& m_mayCome;
    std::size_t m_count;
    std::vector<Choice> m_choices;
    Trial m_trialOfNeighbour;

    // Places that are no longer watched leave the lists but keep their entry, so that the indices
    // stay valid.
    std::vector<Place> m_places;
    std::vector<std::uint32_t> m_firstPlaces; ///< of each triangle

    using Candidate = std::pair<float, std::uint32_t>; ///< the cost and the vertex
    // The least cost is on top; of equal costs, the lowest vertex number.
    std::priority_queue<Candidate, std::vector<Candidate>, std::greater<>> m_queue;
};

/// Drops closed pieces that enclose next to nothing: what is left of nails that only touched the surface.
void DropEmptyShells(Surface& surface, float precision)
{
    using Exact = cadcam::qdTPoint3d<double>;
    struct Shell
    {
        double volume = 0;
        double area = 0;
        // The area vectors of a closed surface add up to 0, so what remains measures the opening.
        Exact openArea; ///< of a surface that would close it
    };
    constexpr double kThinnest = 0.01;
    constexpr double kClosed = 1e-3;

    qdvDsu pieces(surface.vertices.size());
    for (const auto& [corners, normal, kind] : surface.triangles)
    {
        pieces.Unite(corners[0], corners[1]);
        pieces.Unite(corners[1], corners[2]);
    }
    std::unordered_map<std::uint32_t, Shell> shells;
    for (const auto& [corners, normal, kind] : surface.triangles)
    {
        const std::uint32_t piece = pieces.Find(corners[0]);
        // Measured from a vertex of the piece itself, which keeps the small volumes exact when the
        // piece is far from the origin.
        const auto getPlace = [&](int i) { return Exact(surface.vertices[corners[i]] - surface.vertices[piece]); };
        const Exact area = Cross(getPlace(1) - getPlace(0), getPlace(2) - getPlace(0)) / 2;
        Shell& shell = shells[piece];
        // The signed volume of the pyramid from that vertex to the triangle. Over a closed piece
        // the parts outside cancel out.
        shell.volume += Dot(getPlace(0), area) / 3;
        shell.area += Length(area);
        shell.openArea += area;
    }
    std::erase_if(surface.triangles,
        [&](const Triangle& triangle)
        {
            const Shell& shell = shells[pieces.Find(triangle.corners[0])];
            // For a flat plate, twice the volume divided by the area is about its thickness. With
            // a precision of 0.5, closed pieces thinner than about 0.005 go. Pieces without any
            // area go as well.
            return Length(shell.openArea) <= kClosed * shell.area &&
                   2 * std::abs(shell.volume) <= kThinnest * precision * shell.area;
        });
}

void Reduce(Surface& surface, const SurfaceTolerance& tolerance, std::int32_t threadCount, std::size_t wantedCount,
    const TriangleCheck& mayCome)
{
    // The Reducer works on pointers into the surface, so its list of triangles must not grow or
    // shrink before Run has ended.
    std::vector<Triangle*> triangles;
    triangles.reserve(surface.triangles.size());
    for (Triangle& triangle : surface.triangles)
        triangles.push_back(&triangle);
    Reducer(surface.vertices, triangles, tolerance, wantedCount, mayCome).Run(threadCount);
    surface.TidyUp();
    DropEmptyShells(surface, tolerance.kinds);
    // Once more, as the dropped shells leave vertices behind that no triangle uses.
    surface.TidyUp();
}
} // namespace

void ReduceSurface(
    Surface& surface, const SurfaceTolerance& tolerance, std::int32_t threadCount, const TriangleCheck& mayCome)
{
    Reduce(surface, tolerance, threadCount, 0, mayCome);
}

void ReduceSurfaceTo(std::size_t triangleCount, Surface& surface, float precision, std::int32_t threadCount)
{
    constexpr float kFirst = 0.1f;
    constexpr float kLast = 1e4f;
    // The tolerance doubles from 0.1 to 0.2, 0.4 and so on times the precision, for at most 17
    // passes. Small steps come first, so that flat parts are used up before the shape suffers.
    // Each pass measures from the surface that it finds, so the deviations of several passes can
    // add up.
    for (float share = kFirst; share < kLast && surface.triangles.size() > triangleCount; share *= 2)
        Reduce(surface, {share * precision, precision}, threadCount, triangleCount, {});
}
} // namespace Verifier::Dual
