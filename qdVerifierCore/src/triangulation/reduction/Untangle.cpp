/*
 * Lowers the number of triangle pairs that go through each other by joining vertices to their
 * neighbours. `Untangle` collects the corners of the crossing pairs and runs one `Untangler` over
 * them for each room, from the first to the last. For each vertex, `Remove` counts the cuts of its
 * fan, counts them again for its neighbours as targets, and joins only if one of them gives fewer.
 * The surface, the fans and the finder share triangle indices, so they have to change together.
 */
#include "qdVerifierCore/src/triangulation/reduction/Untangle.h"

#include "qdVerifierCore/src/triangulation/reduction/SurfaceFans.h"
#include "qdVerifierCore/src/triangulation/reduction/TriangleFinder.h"
#include "qdVerifierUtil/src/log/WorkWatch.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <numeric>
#include <vector>

namespace Verifier::Dual
{
namespace
{
// Holds pointers to the triangles of the surface, which must not move in memory while this object
// is in use.
class Untangler
{
public:
    Untangler(Surface& surface, const TriangleCheck& mayCome)
        : m_surface(surface),
          m_mayCome(mayCome),
          m_triangles(GetAll(surface)),
          m_fans(surface.vertices, 0, static_cast<std::uint32_t>(surface.vertices.size()), m_triangles),
          m_finder(Count(surface.triangles.size()), [&](std::uint32_t i) { return GetHull(i); })
    {
    }

    /// Removes some of the vertices, and of those around them. Adds the latter.
    void Run(std::vector<std::uint32_t>& vertices, float room, WorkWatch& watch)
    {
        std::vector<std::uint32_t> waiting = vertices;
        while (!waiting.empty() && watch.GoesOn())
        {
            const std::uint32_t vertex = waiting.back();
            waiting.pop_back();
            // A change may make it possible to remove the neighbours too, so they are tried again.
            // They can be in the list twice; `Remove` turns down those that have gone.
            if (Remove(vertex, room))
                for (const Leaf& leaf : m_fan)
                    for (std::vector<std::uint32_t>* list : {&waiting, &vertices})
                        list->push_back(leaf.next);
        }
    }

private:
    static std::vector<Triangle*> GetAll(Surface& surface)
    {
        // Removed triangles are listed as well, so that an index means the same triangle here, in
        // the surface and in the finder.
        std::vector<Triangle*> all;
        for (Triangle& triangle : surface.triangles)
            all.push_back(&triangle);
        return all;
    }

    static std::vector<std::uint32_t> Count(std::size_t count)
    {
        std::vector<std::uint32_t> all(count);
        std::iota(all.begin(), all.end(), 0);
        return all;
    }

    TriangleFinder::Hull GetHull(std::uint32_t triangle) const
    {
        return TriangleFinder::GetHull(m_surface.vertices, m_surface.triangles[triangle]);
    }

    /// The volume between the triangles around a vertex and those that it has after it has moved.
    float MeasureRoom(const Vector& vertex, const Vector& target) const
    {
        // Each leaf spans a tetrahedron with the target. Absolute values keep volumes on both
        // sides of the surface from cancelling out. A leaf with the edges (1, 0, 0) and (0, 1, 0)
        // adds 0.6 / 6 = 0.1 for a move by (0, 0, 0.6).
        float sum = 0;
        for (const Leaf& leaf : m_fan)
            sum += std::abs(Dot(Cross(leaf.nextPlace - vertex, leaf.lastPlace - vertex), target - vertex));
        return sum / 6;
    }

    bool Remove(std::uint32_t vertex, float room)
    {
        m_fans.Get(vertex, m_fan);
        if (m_fan.empty() || m_fans.GetVertex(m_fan.front().corner) != vertex) // it has gone already
            return false;
        std::vector<Corners> triangles;
        for (const Leaf& leaf : m_fan)
            triangles.push_back(m_triangles[leaf.corner / 3]->corners);
        // This is the count to beat. If it is 0, the loop ends at once and the vertex stays.
        std::size_t fewest = CountCuts(triangles, std::numeric_limits<std::size_t>::max());
        std::uint32_t target = SurfaceFans::kNone;
        for (const Leaf& to : m_fan)
        {
            if (fewest == 0)
                break;
            if (MeasureRoom(m_fans.GetPlace(vertex), to.nextPlace) > room || !m_fans.CanJoin(m_fan, to.next))
                continue;
            triangles.clear();
            // Triangles that touch the target would collapse, so they are left out: a closed fan
            // of six leaves four.
            for (const Leaf& leaf : m_fan)
                if (leaf.next != to.next && leaf.last != to.next)
                    triangles.push_back({to.next, leaf.next, leaf.last});
            // A target must be strictly better than the best so far, so among equal ones the first
            // wins.
            const std::size_t count = CountCuts(triangles, fewest);
            if (count >= fewest ||
                (m_mayCome && !std::ranges::all_of(triangles,
                                  [&](const Corners& corners)
                                  {
                                      const auto& places = m_surface.vertices;
                                      return m_mayCome({places[corners[0]], places[corners[1]], places[corners[2]]});
                                  })))
                continue;
            fewest = count;
            target = to.next;
        }
        if (target == SurfaceFans::kNone)
            return false;
        // The join comes first, because `GetHull` reads the triangles as they are afterwards. The
        // hull of a removed one is empty, which hides it from later searches.
        m_fans.Join(m_fan, target);
        for (const Leaf& leaf : m_fan)
            m_finder.Change(leaf.corner / 3, GetHull(leaf.corner / 3));
        return true;
    }

    /// How many triangles some go through that take the place of the fan. Counts no further than to the limit.
    std::size_t CountCuts(const std::vector<Corners>& triangles, std::size_t limit) const
    {
        std::size_t count = 0;
        // The limit isn't checked within the pairs below, so the result can exceed it. From the
        // limit on, it only says that there are too many.
        for (std::size_t i = 0; i < triangles.size() && count < limit; ++i)
        {
            for (std::size_t j = 0; j < i; ++j)
                count += CutEachOther(m_surface.vertices, triangles[i], triangles[j]);
            m_finder.AnyNear(TriangleFinder::GetHull(m_surface.vertices, triangles[i]).box,
                [&](std::uint32_t other, const auto&)
                {
                    const auto isOther = [&](const Leaf& leaf) { return leaf.corner / 3 == other; };
                    // The finder still holds the old triangles of the fan, which the given ones
                    // replace, so they don't count.
                    count += std::ranges::none_of(m_fan, isOther) &&
                             CutEachOther(m_surface.vertices, triangles[i], m_triangles[other]->corners);
                    return count >= limit;
                });
        }
        return count;
    }

    Surface& m_surface;
    const TriangleCheck& m_mayCome;
    // Must stand before `m_fans`, which is built from it.
    std::vector<Triangle*> m_triangles;
    SurfaceFans m_fans;
    TriangleFinder m_finder;
    Fan m_fan; ///< of the last vertex
};
} // namespace

void Untangle(Surface& surface, std::span<const std::pair<Corners, Corners>> cuts, std::span<const float> rooms,
    const TriangleCheck& mayCome, qdKinetraVerifierProgressHandler* progressHandler)
{
    std::vector<std::uint32_t> vertices;
    for (const auto& [first, second] : cuts)
    {
        vertices.insert(vertices.end(), first.begin(), first.end());
        vertices.insert(vertices.end(), second.begin(), second.end());
    }
    // Without cuts the surface isn't even tidied.
    if (vertices.empty())
        return;
    Untangler untangler(surface, mayCome);
    for (const float room : rooms)
    {
        // `Run` appends neighbours without looking for duplicates, so each round sorts them out
        // before it starts.
        std::ranges::sort(vertices);
        vertices.erase(std::ranges::unique(vertices).begin(), vertices.end());
        WorkWatch watch(progressHandler, static_cast<std::int32_t>(vertices.size()));
        untangler.Run(vertices, room, watch);
        watch.Finish();
    }
    // This waits until the last round is over, since the untangler relies on the places and
    // indices of the triangles.
    surface.TidyUp();
}
} // namespace Verifier::Dual
