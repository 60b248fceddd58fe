/*
 * Lowers the number of triangle pairs that go through each other by joining vertices with their
 * neighbours. `Untangle` collects the corners of all cut triangles, and `Untangler` works them off
 * as a stack: it reads a vertex's fan, counts the cuts that a join with each neighbour would
 * leave, and takes the best. Fans and finder share the indices of the surface's triangles, so the
 * finder must learn of each join before the next count.
 */
#include "qdVerifierCore/src/offsetter/Untangle.h"

#include "qdVerifierCore/src/triangulation/reduction/CutEachOther.h"
#include "qdVerifierCore/src/triangulation/reduction/SurfaceFans.h"
#include "qdVerifierCore/src/triangulation/reduction/TriangleFinder.h"
#include "qdVerifierUtil/src/log/WorkWatch.h"

#include <algorithm>
#include <limits>
#include <numeric>
#include <vector>

namespace Verifier
{
namespace
{
using Dual::Corners;

class Untangler
{
public:
    Untangler(Dual::Surface& surface, const Dual::TriangleCheck& mayCome)
        : m_surface(surface),
          m_mayCome(mayCome),
          m_triangles(GetAll(surface)),
          m_fans(surface.vertices, 0, static_cast<std::uint32_t>(surface.vertices.size()), m_triangles),
          m_finder(Count(surface.triangles.size()), [&](std::uint32_t i) { return GetHull(i); })
    {
    }

    // Vertices are only pushed after a join, and each join lowers the number of cuts, so the stack
    // runs empty in the end. If the host stops it earlier, the joins made so far stay.
    void Run(std::vector<std::uint32_t> vertices, WorkWatch& watch)
    {
        while (!vertices.empty() && watch.GoesOn())
        {
            const std::uint32_t vertex = vertices.back();
            vertices.pop_back();
            // `m_fan` was filled by `Remove`, so it still tells the neighbours, whose own joins
            // may have become better now.
            if (Remove(vertex))
                for (const Dual::Leaf& leaf : m_fan)
                    vertices.push_back(leaf.next);
        }
    }

private:
    static std::vector<Dual::Triangle*> GetAll(Dual::Surface& surface)
    {
        std::vector<Dual::Triangle*> all;
        for (Dual::Triangle& triangle : surface.triangles)
            all.push_back(&triangle);
        return all;
    }

    static std::vector<std::uint32_t> Count(std::size_t count)
    {
        std::vector<std::uint32_t> all(count);
        std::iota(all.begin(), all.end(), 0);
        return all;
    }

    Dual::TriangleFinder::Hull GetHull(std::uint32_t triangle) const
    {
        return Dual::TriangleFinder::GetHull(m_surface.vertices, m_surface.triangles[triangle]);
    }

    // Tells whether the vertex was joined with a neighbour. If its fan is empty or has no cuts,
    // nothing changes.
    bool Remove(std::uint32_t vertex)
    {
        m_fans.Get(vertex, m_fan);
        std::vector<Corners> triangles;
        for (const Dual::Leaf& leaf : m_fan)
            triangles.push_back(m_triangles[leaf.corner / 3]->corners);
        std::size_t fewest = CountCuts(triangles, std::numeric_limits<std::size_t>::max());
        std::uint32_t target = Dual::SurfaceFans::kNone;
        for (const Dual::Leaf& to : m_fan)
        {
            if (fewest == 0)
                break;
            if (!m_fans.CanJoin(m_fan, to.next))
                continue;
            triangles.clear();
            // Triangles that hold both vertex and target vanish, the others get the target in
            // place of the vertex: of a closed fan of 5, 3 remain.
            for (const Dual::Leaf& leaf : m_fan)
                if (leaf.next != to.next && leaf.last != to.next)
                    triangles.push_back({to.next, leaf.next, leaf.last});
            const std::size_t count = CountCuts(triangles, fewest);
            // A tie isn't enough. If the fan has 3 cuts and its neighbours would leave 3, 1 and 2,
            // the first is refused, the second taken, and the count for the third ends at 1.
            if (count >= fewest ||
                !std::ranges::all_of(triangles,
                    [&](const Corners& corners)
                    {
                        const auto& places = m_surface.vertices;
                        return m_mayCome({places[corners[0]], places[corners[1]], places[corners[2]]});
                    }))
                continue;
            fewest = count;
            target = to.next;
        }
        if (target == Dual::SurfaceFans::kNone)
            return false;
        m_fans.Join(m_fan, target);
        // Otherwise later counts would look for these triangles at their old places.
        for (const Dual::Leaf& leaf : m_fan)
            m_finder.Change(leaf.corner / 3, GetHull(leaf.corner / 3));
        return true;
    }

    /// How many triangles some go through that take the place of the fan. Counts no further than to the limit.
    std::size_t CountCuts(const std::vector<Corners>& triangles, std::size_t limit) const
    {
        std::size_t count = 0;
        for (std::size_t i = 0; i < triangles.size() && count < limit; ++i)
        {
            for (std::size_t j = 0; j < i; ++j)
                count += Dual::CutEachOther(m_surface.vertices, triangles[i], triangles[j]);
            m_finder.AnyNear(Dual::TriangleFinder::GetHull(m_surface.vertices, triangles[i]).box,
                [&](std::uint32_t other, const auto&)
                {
                    const auto isOther = [&](const Dual::Leaf& leaf) { return leaf.corner / 3 == other; };
                    // The fan's present triangles give way to the ones counted here, so cuts with
                    // them don't matter.
                    count += std::ranges::none_of(m_fan, isOther) &&
                             Dual::CutEachOther(m_surface.vertices, triangles[i], m_triangles[other]->corners);
                    return count >= limit;
                });
        }
        return count;
    }

    Dual::Surface& m_surface;
    const Dual::TriangleCheck& m_mayCome;
    // Point into the surface, whose list of triangles may not grow or shrink meanwhile. They stand
    // before `m_fans`, which is built from them.
    std::vector<Dual::Triangle*> m_triangles;
    Dual::SurfaceFans m_fans;
    Dual::TriangleFinder m_finder;
    Dual::Fan m_fan; ///< of the last vertex
};
} // namespace

void Untangle(
    Dual::Surface& surface, const Dual::TriangleCheck& mayCome, qdKinetraVerifierProgressHandler* progressHandler)
{
    std::vector<std::uint32_t> vertices;
    for (const auto& [first, second] : Dual::FindCuts(surface))
    {
        vertices.insert(vertices.end(), first.begin(), first.end());
        vertices.insert(vertices.end(), second.begin(), second.end());
    }
    if (vertices.empty())
        return;
    // A vertex may belong to several cut triangles, and `unique` only finds equal values side by
    // side.
    std::ranges::sort(vertices);
    vertices.erase(std::ranges::unique(vertices).begin(), vertices.end());
    WorkWatch watch(progressHandler, static_cast<std::int32_t>(vertices.size()));
    Untangler(surface, mayCome).Run(vertices, watch);
    watch.Finish();
    surface.TidyUp();
}
} // namespace Verifier
