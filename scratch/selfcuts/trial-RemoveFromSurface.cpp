/*
 * Takes chosen chunks, or all others, out of a surface and covers the holes by cutting off corner
 * after corner. Triangles get the chunk of the nails near them, and stray regions join those
 * beside them before triangles are removed by their owners. Two variables of the environment
 * switch between ways of doing it: FAN takes the covers that come from joining the triangles, and
 * SMOOTH turns on the smoothing of borders. The ids go with the triangles by index until the
 * removal is done. On false the surface may already be changed.
 */
#include "qdVerifierCore/src/chunks/RemoveFromSurface.h"

#include "foundation/qdvDsu.h"
#include "qdVerifierCore/src/bodies/ClosedSurface.h"
#include "qdVerifierCore/src/bodies/JoinTriangles.h"
#include "qdVerifierCore/src/nails/qdvVertexData.h"
#include "qdVerifierCore/src/triangulation/FindKinds.h"

#include "qdVerifierGeom/Everywhere.h"

#include <algorithm>
#include <cstdlib>
#include <map>
#include <ranges>

namespace Verifier
{
namespace
{
using Dual::Surface;
using Dual::Vector;
using Ids = std::vector<std::int32_t>; ///< of chunks, by triangle

/// As the nearest nails have them, which may be wrong here and there.
Ids FindNearestIds(Surface surface, const qdvWorkpiece& stock)
{
    // The kind of a triangle is used to bring back its chunk, on a copy that is thrown away
    // afterwards.
    Dual::FindKinds(surface, stock,
        [](const qdvVertexData& data, const Vector&) { return static_cast<Dual::SurfaceKind>(data.chunkId); });
    Ids ids;
    for (const Dual::Triangle& triangle : surface.triangles)
        ids.push_back(static_cast<std::int32_t>(triangle.kind));
    return ids;
}

/// With a cover where it is open, behind all others.
SI::ClosedSurface Close(const Surface& surface)
{
    // Covers come behind the triangles of the surface, whose indices stay the same; callers tell
    // covers by that.
    SI::ClosedSurface closed;
    for (const Vector& vertex : surface.vertices)
        closed.points.emplace_back(vertex);
    for (const Dual::Triangle& triangle : surface.triangles)
        closed.triangles.push_back({triangle.corners, {}});
    SI::JoinTriangles(closed);
    return closed;
}

/// Covers the holes by cutting off their corners, always where that takes the shortest new side: they may be long and
/// bent, with their middle elsewhere.
void CoverHoles(Surface& surface)
{
    // More than one side may start at the same point where holes touch each other, hence a
    // multimap.
    std::multimap<std::uint32_t, std::uint32_t> sides; ///< of the holes, from their starts to their ends
    const SI::ClosedSurface closed = Close(surface);
    if (getenv("FAN"))
    {
    for (std::size_t i = surface.vertices.size(); i < closed.points.size(); ++i)
        surface.vertices.emplace_back(closed.points[i]);
    for (std::size_t i = surface.triangles.size(); i < closed.triangles.size(); ++i)
        surface.triangles.push_back({closed.triangles[i].corners, Vector(closed.triangles[i].normal)});
    return;
    }
    // Covers only serve to find the holes here. This counts on the first two corners of a cover
    // being the side of the hole, and turns them round to go the way of the triangle beyond it.
    for (std::size_t i = surface.triangles.size(); i < closed.triangles.size(); ++i)
        sides.emplace(closed.triangles[i].corners[1], closed.triangles[i].corners[0]);
    while (!sides.empty())
    {
        std::vector<std::uint32_t> hole;
        // Goes from the end of one side to the start of the next and uses up each side, until none
        // starts where the last one ended. What is left in the map belongs to other holes.
        for (auto side = sides.begin(); side != sides.end(); side = sides.find(hole.back()))
        {
            hole.push_back(side->second);
            sides.erase(side);
        }
        // Each turn takes one corner away, so a hole with five corners gets three triangles,
        // unless some fall flat on a point that comes twice.
        while (hole.size() > 2)
        {
            // The next corner comes first and the previous one last, against the way of the hole,
            // so that the new triangle faces the same way as those around it.
            const auto getCorners = [&](std::size_t i) -> std::array<std::uint32_t, 3> {
                return {hole[(i + 1) % hole.size()], hole[i], hole[(i + hole.size() - 1) % hole.size()]};
            };
            // The side that closes the hole again once corner i is cut off.
            const auto getNewSide = [&](std::size_t i)
            { return Length(surface.vertices[getCorners(i)[0]] - surface.vertices[getCorners(i)[2]]); };
            // Looks through all corners again each time, since the last cut changed the sides at
            // two of them. The work grows with the square of the hole's length.
            const std::size_t corner = std::ranges::min(std::views::iota(std::size_t(0), hole.size()), {}, getNewSide);
            const auto [a, b, c] = getCorners(corner);
            const Vector across =
                Cross(surface.vertices[b] - surface.vertices[a], surface.vertices[c] - surface.vertices[a]);
            if (a != b && b != c && c != a) // a hole may come by a point twice
                surface.triangles.push_back({{a, b, c}, Normalized(across)});
            // Goes away even if no triangle was made of it, or the loop would not end.
            hole.erase(hole.begin() + static_cast<std::ptrdiff_t>(corner));
        }
    }
}

/// Lets a triangle go with two of its neighbours if these are of one other chunk: that shortens the rims.
void Smooth(const Surface& surface, const std::vector<SI::ClosedSurface::Edge>& edges, Ids& ids)
{
    // A triangle has up to three neighbours; ~0u stands for a side without one.
    std::vector<std::array<std::uint32_t, 3>> neighbours(ids.size(), {~0u, ~0u, ~0u});
    // Takes the first free place, so no triangle may come up in more than three edges.
    const auto add = [&](std::uint32_t a, std::uint32_t b) { *std::ranges::find(neighbours[a], ~0u) = b; };
    for (const auto& e : edges)
        add(e.left, e.right), add(e.right, e.left);
    // Only triangles at a border can have to change, so the others needn't wait.
    std::vector<std::uint32_t> waiting;
    for (const auto& e : edges)
        if (ids[e.left] != ids[e.right])
            waiting.insert(waiting.end(), {e.left, e.right});
    while (!waiting.empty())
    {
        const std::uint32_t i = waiting.back();
        waiting.pop_back();
        const auto& [a, b, c] = neighbours[i];
        // Tries all three pairs of neighbours: with 7, 2 and 7 around a triangle of chunk 4, the
        // pair of c and a makes it 7. Edges between different chunks get fewer each time, so this
        // ends.
        for (auto [x, y] : {std::pair(a, b), std::pair(b, c), std::pair(c, a)})
            if (x != ~0u && y != ~0u && ids[x] == ids[y] && ids[x] != ids[i])
            {
                ids[i] = ids[x];
                // Only neighbours that differ from the new chunk can have a reason to follow.
                for (auto n : neighbours[i])
                    if (n != ~0u && ids[n] != ids[i])
                        waiting.push_back(n);
                break;
            }
    }
}

/// Of neighbouring triangles that belong to one chunk.
struct Region
{
    bool isHome = false; ///< the largest one of its chunk
    double area = 0;
    std::int32_t chunkId = qdvVertexData::kNone;

    // The order of the members decides: homes first, then area, then id. std::max below depends on
    // it.
    auto operator<=>(const Region&) const = default;
};

/// What isn't the home of a chunk belongs to the one beside it, and what no nail knows to the largest one.
void JoinRegions(const Surface& surface, Ids& ids)
{
    qdvDsu sets(ids.size());
    std::vector<SI::ClosedSurface::Edge> edges = Close(surface).edges;
    // Covers are left out, as they have an index beyond the end of ids.
    std::erase_if(edges, [&](const auto& edge) { return std::max(edge.left, edge.right) >= ids.size(); });
    for (const auto& edge : edges)
        if (ids[edge.left] == ids[edge.right])
            sets.Unite(edge.left, edge.right);
    std::vector<Region> regions(ids.size());
    for (std::uint32_t i = 0; i < ids.size(); ++i)
    {
        const auto& [a, b, c] = surface.triangles[i].corners;
        const Vector& place = surface.vertices[a];
        // Sums up at the representative of the set; the other entries stay empty.
        Region& region = regions[sets.Find(i)];
        region.chunkId = ids[i];
        if (ids[i] != qdvVertexData::kNone)
            region.area += Length(Cross(surface.vertices[b] - place, surface.vertices[c] - place));
    }
    std::map<std::int32_t, Region*> homes;
    // Keeps the first of equally large regions. Pointers into regions hold, as it doesn't grow any
    // more.
    for (Region& region : regions)
        if (Region*& home = homes.try_emplace(region.chunkId, &region).first->second; home->area < region.area)
            home = &region;
    Region largest;
    for (const auto& [id, home] : homes)
    {
        // Triangles that no nail knows never form a home, however many there are, so they can be
        // joined to any neighbour.
        home->isHome = id != qdvVertexData::kNone;
        largest = std::max(largest, *home);
    }
    for (const auto& edge : edges)
    {
        const Region& left = regions[sets.Find(edge.left)];
        const Region& right = regions[sets.Find(edge.right)];
        if (&left == &right || (left.isHome && right.isHome))
            continue;
        // Copied before the sets are united, because the entry of either side may be written next.
        // Its area stays that of the larger one, not the sum of both.
        const Region larger = std::max(left, right);
        sets.Unite(edge.left, edge.right);
        regions[sets.Find(edge.left)] = larger;
    }
    // Regions that found no known neighbour take the chunk of the largest home.
    for (std::uint32_t i = 0; i < ids.size(); ++i)
        if ((ids[i] = regions[sets.Find(i)].chunkId) == qdvVertexData::kNone)
            ids[i] = largest.chunkId;
    if (getenv("SMOOTH"))
        Smooth(surface, edges, ids);
}
} // namespace

bool RemoveFromSurface(Surface& surface, const qdvWorkpiece& stock, const std::set<std::int32_t>& ids,
    ChunkSelection selection, const geom::TAlignedBox3<float>& space)
{
    Ids owners = FindNearestIds(surface, stock);
    JoinRegions(surface, owners);
    // With These the named chunks go, otherwise all but them.
    const auto isRemoved = [&](std::size_t i) { return ids.contains(owners[i]) == (selection == ChunkSelection::These); };
    const auto isInSpace = [&](std::uint32_t corner) { return space.Contains(surface.vertices[corner]); };
    for (std::size_t i = 0; i < owners.size(); ++i)
        if (isRemoved(i))
            surface.triangles[i].Remove();
        else if (!std::ranges::all_of(surface.triangles[i].corners, isInSpace))
            return false;
    surface.TidyUp();
    // Counted after tidying up and before covering, so that a difference at the end can only come
    // from covers.
    const std::size_t count = surface.triangles.size();
    CoverHoles(surface);
    // A cover in a limited space is a reason to give up, since the hole may only be there because
    // the surface goes on outside.
    return space == kEverywhere || surface.triangles.size() == count;
}
} // namespace Verifier
