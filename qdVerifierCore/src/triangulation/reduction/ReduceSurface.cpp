#include "qdVerifierCore/src/triangulation/reduction/ReduceSurface.h"

#include "foundation/ParallelFor.h"
#include "foundation/float_mask_scope.h"
#include "foundation/qdvDsu.h"
#include "qdVerifierCore/src/triangulation/reduction/ComingTriangles.h"
#include "qdVerifierCore/src/triangulation/reduction/FirstSurface.h"
#include "qdVerifierCore/src/triangulation/reduction/TidyThinTriangles.h"
#include "qdVerifierCore/src/triangulation/reduction/VertexTrial.h"
#include "qdVerifierGeom/TAlignedBox3.h"
#include "qdVerifierUtil/src/log/WorkWatch.h"

#include <cmath>
#include <numeric>
#include <queue>

namespace Verifier::Dual
{
namespace
{
constexpr float kUnmoved = 1e-4f; ///< of the tolerance: a surface that moves less hardly ever goes through others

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

/// Decides in which order vertices go. A `VertexTrial` tells where each would go and at what cost, and `FirstSurface`
/// how far the new surface strays from the whole first one.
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
          m_unmoved(tolerance.keepsApart ? 0 : kUnmoved * tolerance.surface),
          m_wantedCount(wantedCount),
          m_mayCome(mayCome),
          m_choices(vertices.size()),
          m_isBetween(vertices.size()),
          m_keptPlaces(triangles.size()),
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
            while (workers.size() < groups.size())
                workers.emplace_back(CreateTrial());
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
        Worker worker(CreateTrial());
        worker.triangles = CreateFinder(std::move(triangles));
        Reduce(vertices, worker, threadCount);
        m_watch.Finish();
        TidyThinTriangles(m_vertices, m_triangles, m_fans, worker.triangles, m_tolerance.surface);
    }

private:
    using Choice = VertexTrial::Choice;

    /// Removes vertices one after another, the cheapest first.
    struct Worker
    {
        using Candidate = std::pair<float, std::uint32_t>; ///< the cost and the vertex
        std::priority_queue<Candidate, std::vector<Candidate>, std::greater<>> queue;
        VertexTrial trial;
        VertexTrial trialOfNeighbour;
        FirstSurface::Stretches stretches;
        TriangleFinder triangles; ///< that it may change
        ComingTriangles coming;

        explicit Worker(const VertexTrial& trial) : trial(trial), trialOfNeighbour(trial) {}
    };

    VertexTrial CreateTrial() { return {m_fans, m_tolerance, m_mayCome, m_keptPlaces}; }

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
                VertexTrial trial = CreateTrial();
                const std::size_t first = part * kAtOnce;
                for (const std::uint32_t vertex : vertices.subspan(first, std::min(kAtOnce, vertices.size() - first)))
                    if (!m_isBetween[vertex])
                        m_choices[vertex] = trial.Choose(vertex);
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
            choice = worker.trial.Choose(vertex); // the surface around it may have changed
            if (choice.cost > cost || IsCheaper(choice.target, choice.cost, worker))
                Enqueue(vertex, worker);
            else if (const float error = MeasureFromFirst(choice.cost, worker);
                     error > m_tolerance.surface ||
                     (choice.cost > m_unmoved && CutsOthers(vertex, choice.target, worker)))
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
    float MeasureFromFirst(float cost, Worker& worker) const
    {
        float earlier = 0;
        for (const Leaf& leaf : worker.trial.GetFan())
            earlier = std::max(earlier, m_errors[leaf.corner / 3]);
        float most = earlier + cost;
        if (most <= m_tolerance.surface)
            return most;
        constexpr float kReserve = 1.25f; // errors that were measured are those of sides, and may be larger beside them
        most *= kReserve;
        const float least = cost + std::min(earlier, m_tolerance.surface * kUnwatched);
        float error = least;
        const auto& triangles = worker.trial.GetTriangles();
        for (std::size_t i = 1; i < triangles.size(); ++i)
        {
            const auto& [target, end, last] = triangles[i].corners;
            const Vector normal = triangles[i - 1].normal + triangles[i].normal;
            error = std::max(error, m_first.Measure(target, end, normal, least, most, worker.stretches));
        }
        return error;
    }

    /// Whether the triangles around a vertex go through others when it has moved. What other threads change lies
    /// elsewhere, see `Divide`.
    bool CutsOthers(std::uint32_t vertex, std::uint32_t target, Worker& worker) const
    {
        worker.coming.Clear();
        for (const Leaf& leaf : worker.trial.GetFan())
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
        m_choices[vertex] = worker.trialOfNeighbour.Choose(vertex);
        Enqueue(vertex, worker);
        return m_choices[vertex].cost < cost;
    }

    void Remove(std::uint32_t vertex, float error, Worker& worker)
    {
        const auto [cost, target] = std::exchange(m_choices[vertex], {});
        const Fan& fan = worker.trial.GetFan();
        m_fans.Join(fan, target);
        worker.trial.KeepPlaces(cost);
        for (const Leaf& leaf : fan)
        {
            const std::uint32_t triangle = leaf.corner / 3;
            worker.triangles.Change(triangle, TriangleFinder::GetHull(m_vertices, *m_triangles[triangle]));
            m_errors[triangle] = error;
        }
        for (const VertexTrial::NewTriangle& triangle : worker.trial.GetTriangles())
            UpdateNormal(*m_triangles[triangle.triangle]);
        for (const Leaf& leaf : fan)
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
    float m_unmoved;           ///< vertices that move the surface by more go only if it doesn't go through itself then
    std::size_t m_wantedCount; ///< of triangles
    const TriangleCheck& m_mayCome;
    std::vector<Choice> m_choices;
    std::vector<char> m_isBetween; ///< groups, while these are reduced
    TriangleFinder m_between;      ///< finds triangles there

    std::vector<VertexTrial::KeptPlace*> m_keptPlaces; ///< of each triangle
    std::vector<float> m_errors;                       ///< of each triangle, at most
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
