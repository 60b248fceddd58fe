#include "qdVerifierCore/src/triangulation/reduction/ReduceSurface.h"

#include "foundation/ParallelFor.h"
#include "foundation/float_mask_scope.h"
#include "foundation/qdvDsu.h"
#include "qdVerifierCore/src/triangulation/reduction/ComingTriangles.h"
#include "qdVerifierCore/src/triangulation/reduction/FirstSurface.h"
#include "qdVerifierCore/src/triangulation/reduction/SurfaceFans.h"
#include "qdVerifierCore/src/triangulation/reduction/TidyThinTriangles.h"
#include "qdVerifierGeom/PointDistances.h"
#include "qdVerifierGeom/TAlignedBox3.h"
#include "qdVerifierUtil/src/log/WorkWatch.h"

#include <cmath>
#include <deque>
#include <limits>
#include <numeric>
#include <queue>

namespace Verifier::Dual
{
namespace
{
constexpr float kNever = std::numeric_limits<float>::infinity();
constexpr std::uint32_t kNone = SurfaceFans::kNone;
constexpr std::size_t kLargestFan = 40; ///< of a vertex that may go
constexpr float kSmooth = 0.9f;         ///< the cosine of the angle between triangles that count as one side
constexpr float kUnwatched = 1.0f / 64; ///< of the tolerance: what lies nearer needn't be watched
constexpr float kLittle = 0.25f;        ///< of the tolerance: edges that move less don't stray between their ends
constexpr float kUnmoved = 1e-4f;       ///< of the tolerance: a surface that moves less stays where it is

/// The squared distance between the lines from `a` to `b` and from `c` to `d`.
float GetSquaredDistance(const Vector& a, const Vector& b, const Vector& c, const Vector& d)
{
    const Vector first = b - a;
    const Vector second = d - c;
    const Vector between = c - a;
    const float firstSquare = Dot(first, first);
    const float secondSquare = Dot(second, second);
    const float both = Dot(first, second);
    const float ofFirst = Dot(first, between);
    const float ofSecond = Dot(second, between);
    const float area = firstSquare * secondSquare - both * both;
    const auto divide = [](float share, float whole) { return whole > 0 ? std::clamp(share / whole, 0.0f, 1.0f) : 0; };
    const float onSecond =
        divide(divide(ofFirst * secondSquare - ofSecond * both, area) * both - ofSecond, secondSquare);
    const float onFirst = divide(ofFirst + onSecond * both, firstSquare);
    const Vector way = between + onSecond * second - onFirst * first;
    return Dot(way, way);
}

/// Puts triangles in their order around the vertex. Returns whether they close one ring.
bool SortRing(Fan& fan)
{
    for (auto leaf = fan.begin(); leaf + 1 != fan.end(); ++leaf)
    {
        const auto next = std::ranges::find(leaf + 1, fan.end(), leaf->last, &Leaf::next);
        if (next == fan.end())
            return false;
        std::iter_swap(leaf + 1, next);
    }
    return fan.back().last == fan.front().next;
}

/// Orders vertices so that neighbours come together, in groups of about the same size.
std::vector<std::span<std::uint32_t>> Group(std::span<const Vector> places, std::span<std::uint32_t> vertices)
{
    constexpr std::size_t kMost = 1 << 13;
    std::vector groups{vertices};
    for (std::size_t i = 0; i < groups.size();)
    {
        const std::span<std::uint32_t> group = groups[i];
        if (group.size() <= kMost)
        {
            ++i;
            continue;
        }
        geom::TAlignedBox3<float> box;
        for (const std::uint32_t vertex : group)
            box.Extend(places[vertex]);
        const Vector size = box.GetSize();
        const int axis = size.x >= std::max(size.y, size.z) ? 0 : size.y >= size.z ? 1 : 2;
        const std::size_t half = group.size() / 2;
        std::ranges::nth_element(
            group, group.begin() + half, {}, [&](std::uint32_t vertex) { return places[vertex][axis]; });
        groups[i] = group.first(half);
        groups.push_back(group.subspan(half));
    }
    return groups;
}

class Reducer
{
public:
    Reducer(std::span<Vector> vertices, std::span<Triangle* const> triangles, const SurfaceTolerance& tolerance,
        std::size_t wantedCount, const TriangleCheck& mayCome, qdKinetraVerifierProgressHandler* progressHandler)
        : m_vertices(vertices),
          m_triangles(triangles),
          m_first(vertices, triangles),
          m_fans(vertices, 0, static_cast<std::uint32_t>(vertices.size()), triangles),
          m_tolerance(tolerance),
          m_wantedCount(wantedCount),
          m_mayCome(mayCome),
          m_choices(vertices.size()),
          m_isBetween(vertices.size()),
          m_firstPlaces(triangles.size()),
          m_errors(triangles.size()),
          m_watch(progressHandler, static_cast<std::int32_t>(2 * vertices.size() / kAtOnce + 2))
    {
    }

    /// Reduces many groups of vertices at the same time, and then those between the groups. If a number of triangles is
    /// wanted, all vertices are one group.
    void Run(std::int32_t threadCount)
    {
        for (Triangle* const triangle : m_triangles)
            UpdateNormal(*triangle);
        std::vector<std::uint32_t> triangles(m_triangles.size());
        std::iota(triangles.begin(), triangles.end(), 0);
        std::vector<std::uint32_t> vertices(m_vertices.size());
        std::iota(vertices.begin(), vertices.end(), 0);
        std::vector<Worker> workers; // which keep the places that they have made
        if (m_wantedCount == 0)
        {
            const auto groups = Group(m_vertices, vertices);
            std::vector<std::vector<std::uint32_t>> parts = Divide(groups);
            m_between = CreateFinder(std::move(parts.back()));
            workers.resize(groups.size());
            misc::ParallelFor(
                static_cast<std::int32_t>(groups.size()),
                [&](std::int32_t i)
                {
                    workers[i].triangles = CreateFinder(std::move(parts[i]));
                    Reduce(groups[i], workers[i], 1);
                },
                threadCount);
            m_between = {};
            std::erase_if(vertices, [&](std::uint32_t vertex) { return !m_isBetween[vertex]; });
            std::ranges::fill(m_isBetween, false);
        }
        std::erase_if(triangles, [&](std::uint32_t triangle) { return m_triangles[triangle]->IsRemoved(); });
        Worker worker;
        worker.triangles = CreateFinder(std::move(triangles));
        Reduce(vertices, worker, threadCount);
        m_watch.Finish();
        TidyThinTriangles(m_vertices, m_triangles, m_fans, worker.triangles, m_tolerance.surface);
    }

private:
    /// The best neighbour to which a vertex can move.
    struct Choice
    {
        float cost = kNever;
        std::uint32_t target = kNone;
    };

    struct NewTriangle
    {
        std::uint32_t triangle;
        std::array<Vector, 3> corners;
        Vector normal;

        bool IsStraightAbove(const Vector& place) const
        {
            const auto isInside = [&](const Vector& from, const Vector& to)
            { return Dot(Cross(normal, to - from), place - from) >= 0; };
            return isInside(corners[0], corners[1]) && isInside(corners[1], corners[2]) &&
                   isInside(corners[2], corners[0]);
        }
    };

    /// A place of the first surface, kept with the triangle that is nearest to it now.
    struct Place
    {
        Vector position;
        Place* next; ///< of the same triangle
    };

    struct PlaceOfFan
    {
        Vector position;
        Vector normal;
        Place* kept = nullptr;
    };

    /// Memory for one vertex at a time.
    struct Trial
    {
        Fan fan;
        std::vector<PlaceOfFan> places; ///< those of its triangles, and the vertex
        std::vector<NewTriangle> triangles;
        std::vector<std::pair<float, std::uint32_t>> targets;
        FirstSurface::Stretches stretches;
        bool isFlat; ///< the surface around the vertex
    };

    /// Removes vertices one after another, the cheapest first.
    struct Worker
    {
        using Candidate = std::pair<float, std::uint32_t>; ///< the cost and the vertex
        std::priority_queue<Candidate, std::vector<Candidate>, std::greater<>> queue;
        Trial trial;
        Trial trialOfNeighbour;
        std::deque<Place> places; ///< that it has made
        TriangleFinder triangles; ///< that it may change
        ComingTriangles coming;
    };

    /// The triangles of each group, and those between. Only those of a group change, within its part of space, so the
    /// groups don't disturb each other.
    std::vector<std::vector<std::uint32_t>> Divide(const std::vector<std::span<std::uint32_t>>& groups)
    {
        std::vector<std::uint32_t> groupOf(m_vertices.size());
        for (std::uint32_t i = 0; i < groups.size(); ++i)
            for (const std::uint32_t vertex : groups[i])
                groupOf[vertex] = i;
        std::vector<std::vector<std::uint32_t>> triangles(groups.size() + 1);
        for (std::uint32_t i = 0; i < m_triangles.size(); ++i)
        {
            const auto& [a, b, c] = m_triangles[i]->corners;
            const bool isBetween = groupOf[a] != groupOf[b] || groupOf[b] != groupOf[c];
            triangles[isBetween ? groups.size() : groupOf[a]].push_back(i);
            if (isBetween)
                m_isBetween[a] = m_isBetween[b] = m_isBetween[c] = true;
        }
        return triangles;
    }

    TriangleFinder CreateFinder(std::vector<std::uint32_t> triangles) const
    {
        return {std::move(triangles),
            [this](std::uint32_t triangle) { return TriangleFinder::GetHull(m_vertices, *m_triangles[triangle]); }};
    }

    void Reduce(std::span<const std::uint32_t> vertices, Worker& worker, std::int32_t threadCount)
    {
        misc::ParallelFor(
            static_cast<std::int32_t>(vertices.size() / kAtOnce + 1),
            [&](std::int32_t part)
            {
                if (!m_watch.GoesOn())
                    return;
                Trial trial;
                const std::size_t first = part * kAtOnce;
                for (const std::uint32_t vertex : vertices.subspan(first, std::min(kAtOnce, vertices.size() - first)))
                    if (!m_isBetween[vertex])
                        m_choices[vertex] = Choose(vertex, trial);
            },
            threadCount);
        for (const std::uint32_t vertex : vertices)
            Enqueue(vertex, worker);

        // Greedy edge collapses: the vertex whose removal costs least goes first. A cost tells how far the surface
        // moves from some places of the first one, and others may have changed it since. So a vertex is asked again
        // when its turn comes, and waits for another turn if it has become dearer. It stays if the new surface would
        // stray too far from the whole first one, or go through itself; then it gets its next chance when a neighbour
        // has gone.
        std::size_t count = m_triangles.size();
        for (std::size_t i = 1; !worker.queue.empty() && count > m_wantedCount; ++i)
        {
            if (i % kAtOnce == 0 && !m_watch.GoesOn())
                return;
            const auto [cost, vertex] = worker.queue.top();
            worker.queue.pop();
            Choice& choice = m_choices[vertex];
            if (choice.cost != cost)
                continue;
            choice = Choose(vertex, worker.trial); // the surface around it may have changed
            if (choice.cost > cost || IsCheaper(choice.target, choice.cost, worker))
                Enqueue(vertex, worker);
            else if (const float error = MeasureFromFirst(vertex, choice, worker.trial);
                     error > m_tolerance.surface ||
                     (choice.cost > kUnmoved * m_tolerance.surface && CutsOthers(vertex, choice.target, worker)))
                choice = {};
            else
            {
                Remove(vertex, error, worker);
                count -= 2;
            }
        }
    }

    /// How far the surface would lie from the whole first one when a vertex has moved. The places of the first surface
    /// that are kept tell most of it. Between them errors add up; where these could be too much, the new sides are
    /// measured.
    float MeasureFromFirst(std::uint32_t vertex, const Choice& choice, Trial& trial) const
    {
        float earlier = 0;
        for (const Leaf& leaf : trial.fan)
            earlier = std::max(earlier, m_errors[leaf.corner / 3]);
        float most = earlier + choice.cost;
        if (most <= m_tolerance.surface)
            return most;
        constexpr float kReserve = 1.25f; // errors that were measured are those of sides, and may be larger beside them
        most *= kReserve;
        const float least = choice.cost + std::min(earlier, m_tolerance.surface * kUnwatched);
        float error = least;
        for (std::size_t i = 1; i < trial.triangles.size(); ++i)
        {
            const auto& [target, end, last] = trial.triangles[i].corners;
            const Vector normal = trial.triangles[i - 1].normal + trial.triangles[i].normal;
            error = std::max(error, m_first.Measure(target, end, normal, least, most, trial.stretches));
        }
        return error;
    }

    /// Whether the triangles around a vertex go through others when it has moved. What other threads change lies
    /// elsewhere, see `Divide`.
    bool CutsOthers(std::uint32_t vertex, std::uint32_t target, Worker& worker) const
    {
        worker.coming.Clear();
        for (const Leaf& leaf : worker.trial.fan)
            if (leaf.next != target && leaf.last != target)
                worker.coming.Add(m_vertices, {target, leaf.next, leaf.last});
        const auto getCorners = [&](std::uint32_t triangle)
        {
            Corners corners = m_triangles[triangle]->corners;
            std::ranges::replace(corners, vertex, target); // its opposite side stays in the box
            return corners;
        };
        return worker.coming.CutAny(m_vertices, {&worker.triangles, &m_between}, getCorners);
    }

    void Enqueue(std::uint32_t vertex, Worker& worker) const
    {
        if (m_choices[vertex].cost < kNever)
            worker.queue.emplace(m_choices[vertex].cost, vertex);
    }

    /// Whether a vertex has got cheaper than that since it was chosen. Then it goes first: a corner must not go to a
    /// place on an edge that leads to it. What hardly moves is no corner.
    bool IsCheaper(std::uint32_t vertex, float cost, Worker& worker)
    {
        if (cost <= kUnwatched * m_tolerance.surface || m_choices[vertex].cost == kNever)
            return false;
        m_choices[vertex] = Choose(vertex, worker.trialOfNeighbour);
        Enqueue(vertex, worker);
        return m_choices[vertex].cost < cost;
    }

    Choice Choose(std::uint32_t vertex, Trial& trial) const
    {
        const Fan& fan = trial.fan;
        if (!GetFan(vertex, trial))
            return {};
        const KindBorder border(m_vertices[vertex], fan, m_tolerance.kinds);
        trial.targets.clear();
        for (const Leaf& leaf : fan)
            if (border.Allows(leaf.next))
                if (const float reach = GetReach(vertex, leaf.nextPlace, fan); reach <= 4 * m_tolerance.surface)
                    trial.targets.emplace_back(reach, leaf.next);
        std::ranges::sort(trial.targets);
        for (const auto& [reach, target] : trial.targets)
            if (const float cost = MeasureFromPlaces(vertex, target, reach, trial);
                cost <= m_tolerance.surface && m_fans.CanJoin(fan, target) && MayCome(trial.triangles))
                return {cost, target};
        return {};
    }

    bool MayCome(const std::vector<NewTriangle>& triangles) const
    {
        return !m_mayCome || std::ranges::all_of(triangles, m_mayCome, &NewTriangle::corners);
    }

    /// Collects the triangles around a vertex. Returns whether it can be removed at all.
    bool GetFan(std::uint32_t vertex, Trial& trial) const
    {
        m_fans.Get(vertex, trial.fan);
        trial.places.clear();
        if (trial.fan.size() < 3 || trial.fan.size() > kLargestFan || !SortRing(trial.fan))
            return false;
        trial.isFlat = IsFlat(vertex, trial.fan);
        for (const Leaf& leaf : trial.fan)
            if (std::ranges::none_of(
                    trial.places, [&](const PlaceOfFan& place) { return Dot(place.normal, leaf.normal) > kSmooth; }))
                trial.places.push_back({m_vertices[vertex], leaf.normal});
        for (const Leaf& leaf : trial.fan)
            for (Place* place = m_firstPlaces[leaf.corner / 3]; place; place = place->next)
                trial.places.push_back({place->position, leaf.normal, place});
        return true;
    }

    bool IsFlat(std::uint32_t vertex, const Fan& fan) const
    {
        const Vector& normal = fan.front().normal;
        return std::ranges::all_of(fan,
            [&](const Leaf& leaf)
            {
                return Dot(leaf.normal, normal) > kSmooth &&
                       std::abs(Dot(normal, leaf.nextPlace - m_vertices[vertex])) <= m_tolerance.surface * kUnwatched;
            });
    }

    /// How far the place lies from the planes at the vertex.
    float GetReach(std::uint32_t vertex, const Vector& place, const Fan& fan) const
    {
        const Vector way = place - m_vertices[vertex];
        float reach = 0;
        for (const Leaf& leaf : fan)
            reach = std::max(reach, std::abs(Dot(leaf.normal, way)));
        return reach;
    }

    /// How far the surface moves from the places around the vertex that are kept of the first surface.
    float MeasureFromPlaces(std::uint32_t vertex, std::uint32_t target, float reach, Trial& trial) const
    {
        if (!FindTriangles(vertex, target, trial))
            return kNever;
        if (trial.isFlat && !trial.places.back().kept)
            return reach;
        const float limit = m_tolerance.surface * m_tolerance.surface;
        float farthest = 0;
        std::uint32_t under = kNone;
        for (const PlaceOfFan& place : trial.places)
        {
            const Nearest nearest = FindNearest(place.position, place.normal, trial);
            farthest = std::max(farthest, nearest.squaredDistance);
            if (farthest > limit)
                return kNever;
            if (!place.kept)
                under = nearest.triangle;
        }
        if (!trial.isFlat)
            farthest = std::max(farthest, MeasureSidesFromFan(vertex, under, trial));
        return std::sqrt(farthest);
    }

    /// Measures how far new sides of triangles lie from the old ones. Where they cross, the surfaces are farthest from
    /// each other. Each new side lies between two new triangles; one of all new triangles lies under the vertex.
    float MeasureSidesFromFan(std::uint32_t vertex, std::uint32_t under, const Trial& trial) const
    {
        const auto& triangles = trial.triangles;
        const auto middle = std::ranges::find(triangles, under, &NewTriangle::triangle) - triangles.begin();
        const float limit = m_tolerance.surface * m_tolerance.surface;
        float farthest = 0;
        for (std::ptrdiff_t side = 1; side < std::ssize(triangles); ++side)
        {
            const auto& [target, end, last] = triangles[side].corners;
            const auto cross = [&](const Vector& place)
            { farthest = std::max(farthest, GetSquaredDistance(target, end, m_vertices[vertex], place)); };
            if (side <= middle)
                for (std::ptrdiff_t i = 0; i < side; ++i)
                    cross(triangles[i].corners[1]);
            else
                for (std::ptrdiff_t i = side; i < std::ssize(triangles); ++i)
                    cross(triangles[i].corners[2]);
            if (farthest > limit)
                return kNever;
        }
        return farthest;
    }

    /// Finds the triangles that there would be after a vertex has moved. Returns whether they are sound.
    bool FindTriangles(std::uint32_t vertex, std::uint32_t target, Trial& trial) const
    {
        trial.triangles.clear();
        const Vector& p = m_vertices[target];
        const Vector& old = m_vertices[vertex];
        const bool isFar = Length(p - old) > m_tolerance.surface * kUnwatched; // else only slivers between them change
        const Fan& fan = trial.fan;
        const auto first = std::ranges::find(fan, target, &Leaf::next) - fan.begin();
        for (std::size_t i = 1; i + 1 < fan.size(); ++i)
        {
            const Leaf& leaf = fan[(first + i) % fan.size()];
            const Vector a = leaf.nextPlace - p;
            const Vector b = leaf.lastPlace - p;
            const Vector cross = Cross(a, b);
            const float area = Length(cross);
            if (isFar && !(Dot(cross, leaf.normal) >= kLeastTurn * area))
                return false;
            if (const float shape = GetShape(a, b, area); isFar && shape < kThinnest)
            {
                const Vector oldA = leaf.nextPlace - old;
                const Vector oldB = leaf.lastPlace - old;
                if (shape < GetShape(oldA, oldB, Length(Cross(oldA, oldB))))
                    return false;
            }
            const Vector normal = area > 0 ? cross / area : leaf.normal;
            trial.triangles.push_back({leaf.corner / 3, {p, leaf.nextPlace, leaf.lastPlace}, normal});
        }
        return true;
    }

    struct Nearest
    {
        float squaredDistance = kNever;
        std::uint32_t triangle = kNone;
    };

    /// The nearest of the new triangles that look the same way as a place does. A place at an edge belongs to both
    /// sides.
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
        if (nearest.triangle != kNone)
            return nearest;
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

    /// Adds the middles of sharp edges to the places that are watched. The ends of an edge may stay near the surface
    /// while it strays between them.
    void AddMiddlesOfEdges(std::uint32_t vertex, Trial& trial) const
    {
        for (std::size_t i = 0; i < trial.fan.size(); ++i)
            if (const Leaf& leaf = trial.fan[i];
                Dot(leaf.normal, trial.fan[(i + 1) % trial.fan.size()].normal) <= kSmooth)
                trial.places.push_back({(m_vertices[vertex] + leaf.lastPlace) / 2, leaf.normal});
    }

    void Remove(std::uint32_t vertex, float error, Worker& worker)
    {
        Trial& trial = worker.trial;
        const std::uint32_t target = m_choices[vertex].target;
        if (m_choices[vertex].cost > kLittle * m_tolerance.surface)
            AddMiddlesOfEdges(vertex, trial);
        m_fans.Join(trial.fan, target);
        for (const Leaf& leaf : trial.fan)
            worker.triangles.Change(
                leaf.corner / 3, TriangleFinder::GetHull(m_vertices, *m_triangles[leaf.corner / 3]));
        m_choices[vertex] = {};
        for (const Leaf& leaf : trial.fan)
        {
            m_firstPlaces[leaf.corner / 3] = nullptr;
            m_errors[leaf.corner / 3] = error;
        }
        const float kept = m_tolerance.surface * kUnwatched;
        for (auto& [position, normal, place] : trial.places)
            if (const auto [distance, triangle] = FindNearest(position, normal, trial); distance > kept * kept)
            {
                if (!place)
                    place = &worker.places.emplace_back(position);
                place->next = std::exchange(m_firstPlaces[triangle], place);
            }
        for (const NewTriangle& triangle : trial.triangles)
            UpdateNormal(*m_triangles[triangle.triangle]);
        for (const Leaf& leaf : trial.fan)
            if (Choice& choice = m_choices[leaf.next]; choice.cost == kNever && !m_isBetween[leaf.next])
            {
                choice.cost = m_tolerance.surface; // perhaps it can go now: it's asked when the cheaper ones have gone
                Enqueue(leaf.next, worker);
            }
    }

    /// Computes the normal of a triangle anew, unless it is too thin to tell it.
    void UpdateNormal(Triangle& triangle) const
    {
        const auto& [a, b, c] = triangle.corners;
        const Vector next = m_vertices[b] - m_vertices[a];
        const Vector last = m_vertices[c] - m_vertices[a];
        const Vector cross = Cross(next, last);
        if (const float area = Length(cross); GetShape(next, last, area) >= kThinnest)
            triangle.normal = cross / area;
    }

    static constexpr std::size_t kAtOnce = 1024; ///< vertices, before the host is asked again

    std::span<Vector> m_vertices;
    std::span<Triangle* const> m_triangles;
    FirstSurface m_first;
    SurfaceFans m_fans;
    SurfaceTolerance m_tolerance;
    std::size_t m_wantedCount; ///< of triangles
    const TriangleCheck& m_mayCome;
    std::vector<Choice> m_choices;
    std::vector<char> m_isBetween; ///< groups, while these are reduced
    TriangleFinder m_between;      ///< finds triangles there

    std::vector<Place*> m_firstPlaces; ///< of each triangle
    std::vector<float> m_errors;       ///< of each triangle, at most
    WorkWatch m_watch;
};

/// Drops closed pieces that enclose next to nothing: what is left of nails that only touched the surface.
void DropEmptyShells(Surface& surface, float precision)
{
    using Exact = cadcam::qdTPoint3d<double>;
    struct Shell
    {
        double volume = 0;
        double area = 0;
        Exact openArea; ///< of a surface that would close it
    };
    constexpr double kThinnest = 0.002;
    constexpr double kClosed = 1e-3;

    qdvDsu pieces(surface.vertices.size());
    for (const auto& [corners, normal, kind] : surface.triangles)
    {
        pieces.Unite(corners[0], corners[1]);
        pieces.Unite(corners[1], corners[2]);
    }
    std::vector<Shell> shells(surface.vertices.size());
    for (const auto& [corners, normal, kind] : surface.triangles)
    {
        const std::uint32_t piece = pieces.Find(corners[0]);
        const auto getPlace = [&](int i) { return Exact(surface.vertices[corners[i]] - surface.vertices[piece]); };
        const Exact area = Cross(getPlace(1) - getPlace(0), getPlace(2) - getPlace(0)) / 2;
        Shell& shell = shells[piece];
        shell.volume += Dot(getPlace(0), area) / 3;
        shell.area += Length(area);
        shell.openArea += area;
    }
    std::erase_if(surface.triangles,
        [&](const Triangle& triangle)
        {
            const Shell& shell = shells[pieces.Find(triangle.corners[0])];
            return Length(shell.openArea) <= kClosed * shell.area &&
                   2 * std::abs(shell.volume) <= kThinnest * precision * shell.area;
        });
}

void Reduce(Surface& surface, const SurfaceTolerance& tolerance, std::int32_t threadCount, std::size_t wantedCount,
    const TriangleCheck& mayCome, qdKinetraVerifierProgressHandler* progressHandler)
{
    const misc::float_mask_scope nextToNothingIsMeant; // between places that nearly fall together
    DropEmptyShells(surface, tolerance.kinds);
    std::vector<Triangle*> triangles;
    triangles.reserve(surface.triangles.size());
    for (Triangle& triangle : surface.triangles)
        triangles.push_back(&triangle);
    Reducer(surface.vertices, triangles, tolerance, wantedCount, mayCome, progressHandler).Run(threadCount);
    surface.TidyUp();
}
} // namespace

void ReduceSurface(Surface& surface, const SurfaceTolerance& tolerance, std::int32_t threadCount,
    qdKinetraVerifierProgressHandler* progressHandler, const TriangleCheck& mayCome)
{
    Reduce(surface, tolerance, threadCount, 0, mayCome, progressHandler);
}

void ReduceSurfaceTo(std::size_t triangleCount, Surface& surface, float precision, std::int32_t threadCount)
{
    constexpr float kFirst = 0.1f;
    constexpr float kLast = 1e4f;
    for (float share = kFirst; share < kLast && surface.triangles.size() > triangleCount; share *= 2)
        Reduce(surface, {share * precision, precision}, threadCount, triangleCount, {}, nullptr);
}
} // namespace Verifier::Dual
