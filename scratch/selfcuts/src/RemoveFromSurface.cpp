/*
 * Takes chosen chunks, or all others, out of a surface and covers the holes that this leaves. Each
 * triangle first gets the chunk of the nails near it; stray regions then join those beside them,
 * and the borders are smoothed. Only then are triangles removed by their owners. The ids go with
 * the triangles by index throughout, so nothing may reorder the triangles before the removal is
 * done. On false the surface may already be changed in part.
 */
#include "qdVerifierCore/src/chunks/RemoveFromSurface.h"

#include "foundation/qdvDsu.h"
#include "qdVerifierCore/src/bodies/ClosedSurface.h"
#include "qdVerifierCore/src/bodies/JoinTriangles.h"
#include "qdVerifierCore/src/nails/qdvVertexData.h"
#include "qdVerifierCore/src/triangulation/FindKinds.h"
#include "qdVerifierGeom/Everywhere.h"

#include <algorithm>
#include <map>
#include <numeric>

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
    // The chunk ids travel in the field for kinds. The surface is a copy, so the kinds of the
    // caller's triangles stay as they are.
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
    // Points and triangles keep their order, so an index below the old counts means the same in
    // both surfaces, and whatever lies beyond belongs to a cover.
    SI::ClosedSurface closed;
    for (const Vector& vertex : surface.vertices)
        closed.points.emplace_back(vertex);
    for (const Dual::Triangle& triangle : surface.triangles)
        closed.triangles.push_back({triangle.corners, {}});
    SI::JoinTriangles(closed);
    return closed;
}

/// Lets each triangle go with two neighbours that are of one other chunk: that shortens the border.
void Smooth(const std::vector<SI::ClosedSurface::Edge>& edges, Ids& ids)
{
    std::vector<std::vector<std::uint32_t>> neighbours(ids.size());
    for (const auto& edge : edges)
    {
        neighbours[edge.left].push_back(edge.right);
        neighbours[edge.right].push_back(edge.left);
    }
    // All triangles wait at first. It ends because each change leaves fewer edges between
    // different chunks: a triangle of chunk 4 with neighbours of 7, 7 and 4 goes to 7 and has one
    // such edge instead of two.
    std::vector<std::uint32_t> waiting(ids.size());
    std::iota(waiting.begin(), waiting.end(), 0);
    while (!waiting.empty())
    {
        const std::uint32_t triangle = waiting.back();
        waiting.pop_back();
        const auto isOther = [&](std::uint32_t other) { return ids[other] != ids[triangle]; };
        const auto& around = neighbours[triangle];
        if (std::ranges::count_if(around, isOther) < 2)
            continue;
        const std::uint32_t first = *std::ranges::find_if(around, isOther);
        const std::uint32_t last = *std::find_if(around.rbegin(), around.rend(), isOther);
        if (ids[first] != ids[last])
            continue;
        ids[triangle] = ids[first];
        // The neighbours have a new chunk beside them now, so they may have to change in turn.
        waiting.insert(waiting.end(), around.begin(), around.end());
    }
}

/// Of neighbouring triangles that belong to one chunk.
struct Region
{
    bool isHome = false; ///< the largest one of its chunk
    double area = 0;
    std::int32_t chunkId = qdvVertexData::kNone;

    // Compares the members in their order above: a home beats what isn't one, then the larger area
    // wins. Moving a member would change how regions are joined.
    auto operator<=>(const Region&) const = default;
};

/// What isn't the home of a chunk belongs to the one beside it, and what no nail knows to the largest one.
void JoinRegions(const Surface& surface, Ids& ids)
{
    qdvDsu sets(ids.size());
    std::vector<SI::ClosedSurface::Edge> edges = Close(surface).edges;
    // Covers have no entry in ids, so edges that touch them must go before ids is read by them.
    std::erase_if(edges, [&](const auto& edge) { return std::max(edge.left, edge.right) >= ids.size(); });
    for (const auto& edge : edges)
        if (ids[edge.left] == ids[edge.right])
            sets.Unite(edge.left, edge.right);
    // Only the entry at the representative of a set is filled; the others stay without chunk and
    // area.
    std::vector<Region> regions(ids.size());
    for (std::uint32_t i = 0; i < ids.size(); ++i)
    {
        const auto& [a, b, c] = surface.triangles[i].corners;
        const Vector& place = surface.vertices[a];
        Region& region = regions[sets.Find(i)];
        region.chunkId = ids[i];
        // This is twice the area, which does for comparing. Triangles without a chunk add nothing,
        // so their regions lose against all that have an area.
        if (ids[i] != qdvVertexData::kNone)
            region.area += Length(Cross(surface.vertices[b] - place, surface.vertices[c] - place));
    }
    // The empty entries gather under kNone, which is never made a home.
    std::map<std::int32_t, Region*> homes;
    for (Region& region : regions)
        if (Region*& home = homes.try_emplace(region.chunkId, &region).first->second; home->area < region.area)
            home = &region;
    Region largest;
    for (const auto& [id, home] : homes)
    {
        home->isHome = id != qdvVertexData::kNone;
        largest = std::max(largest, *home);
    }
    // Two homes stay apart; otherwise both sides become one region with the larger one's chunk. A
    // scrap of chunk 8 beside the home of chunk 3 goes to 3, even if the scrap is larger than that
    // home.
    for (const auto& edge : edges)
    {
        const Region& left = regions[sets.Find(edge.left)];
        const Region& right = regions[sets.Find(edge.right)];
        if (&left == &right || (left.isHome && right.isHome))
            continue;
        // A copy, since either side may become the representative of the joined set, and its entry
        // is then overwritten.
        const Region larger = std::max(left, right);
        sets.Unite(edge.left, edge.right);
        regions[sets.Find(edge.left)] = larger;
    }
    // What is still without a chunk here has no neighbour that knows one.
    for (std::uint32_t i = 0; i < ids.size(); ++i)
        if ((ids[i] = regions[sets.Find(i)].chunkId) == qdvVertexData::kNone)
            ids[i] = largest.chunkId;
    Smooth(edges, ids);
}
} // namespace

bool RemoveFromSurface(Surface& surface, const qdvWorkpiece& stock, const std::set<std::int32_t>& ids,
    ChunkSelection selection, const geom::TAlignedBox3<float>& space)
{
    Ids owners = FindNearestIds(surface, stock);
    JoinRegions(surface, owners);
    const auto isInSpace = [&](std::uint32_t corner) { return space.Contains(surface.vertices[corner]); };
    // Triangles to be removed may reach out of the space, but each one that stays must lie in it
    // with all its corners.
    for (std::size_t i = 0; i < owners.size(); ++i)
        if (ids.contains(owners[i]) == (selection == ChunkSelection::These))
            surface.triangles[i].Remove();
        else if (!std::ranges::all_of(surface.triangles[i].corners, isInSpace))
            return false;
    // Has to wait until the loop is done, which finds the owner of a triangle by its index.
    surface.TidyUp();
    const SI::ClosedSurface closed = Close(surface);
    if (closed.triangles.size() > surface.triangles.size() && space != kEverywhere)
        return false; // others hang together with it, whose surface may go on elsewhere
    // Covers may have points of their own. These are added in the same order, so the corners of
    // the covers fit without renumbering.
    for (std::size_t i = surface.vertices.size(); i < closed.points.size(); ++i)
        surface.vertices.emplace_back(closed.points[i]);
    for (std::size_t i = surface.triangles.size(); i < closed.triangles.size(); ++i)
        surface.triangles.push_back({closed.triangles[i].corners, Vector(closed.triangles[i].normal)});
    return true;
}
} // namespace Verifier
