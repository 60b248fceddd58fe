/*
 * Takes chosen chunks, or all others, out of a surface and covers the holes. Triangles get the
 * chunk of the nails near them, but only the main regions keep it; the rest is opened and filled
 * again from the borders inwards by a queue that also smooths these borders. The ids go with the
 * triangles by index until the removal is done. On false the surface may already be changed in
 * part.
 */
#include "qdVerifierCore/src/chunks/RemoveFromSurface.h"

#include "foundation/qdvDsu.h"
#include "qdVerifierCore/src/bodies/ClosedSurface.h"
#include "qdVerifierCore/src/bodies/JoinTriangles.h"
#include "qdVerifierCore/src/nails/qdvVertexData.h"
#include "qdVerifierCore/src/triangulation/FindKinds.h"
#include "qdVerifierGeom/Everywhere.h"

#include <algorithm>
#include <deque>
#include <map>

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
    // The kinds serve to carry chunk ids here. This happens on a copy, so the caller's triangles
    // keep their kinds.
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
    // Keeps the order of points and triangles, so that the indices of the surface hold for the
    // closed one too.
    SI::ClosedSurface closed;
    for (const Vector& vertex : surface.vertices)
        closed.points.emplace_back(vertex);
    for (const Dual::Triangle& triangle : surface.triangles)
        closed.triangles.push_back({triangle.corners, {}});
    SI::JoinTriangles(closed);
    return closed;
}

/// Of neighbouring triangles that belong to one chunk.
struct Region
{
    double area = 0; ///< 0 if no nail knows it
    std::int32_t chunkId = qdvVertexData::kNone;

    auto operator<=>(const Region&) const = default;
};

/// The largest region of a chunk, and that of a piece of the surface, grow over what lies between them. Then each
/// triangle goes with two neighbours that are of one other chunk, which shortens the borders.
void JoinRegions(const Surface& surface, Ids& ids)
{
    // Marks triangles that wait for a chunk. It must differ from kNone and from the id of any
    // chunk, or the filling below would take it for one.
    constexpr std::int32_t kOpen = qdvVertexData::kNone - 1;
    const auto count = static_cast<std::uint32_t>(ids.size());
    qdvDsu sets(count);
    // What hangs together whatever its chunks are, while sets only join triangles of the same
    // chunk.
    qdvDsu pieces(count);
    std::vector<std::vector<std::uint32_t>> neighbours(count);
    for (const auto& edge : Close(surface).edges)
    {
        // One side is a cover, which has neither an id nor an entry in the sets.
        if (std::max(edge.left, edge.right) >= count)
            continue;
        neighbours[edge.left].push_back(edge.right);
        neighbours[edge.right].push_back(edge.left);
        pieces.Unite(edge.left, edge.right);
        if (ids[edge.left] == ids[edge.right])
            sets.Unite(edge.left, edge.right);
    }
    // Filled at the representatives of the sets only. Other entries have no area and so don't win
    // against a region that has one.
    std::vector<Region> regions(count);
    for (std::uint32_t i = 0; i < count; ++i)
    {
        const auto& [a, b, c] = surface.triangles[i].corners;
        const Vector& place = surface.vertices[a];
        Region& region = regions[sets.Find(i)];
        region.chunkId = ids[i];
        // Twice the area, as it is only compared.
        if (ids[i] != qdvVertexData::kNone)
            region.area += Length(Cross(surface.vertices[b] - place, surface.vertices[c] - place));
    }
    Region largest;
    std::map<std::int32_t, Region> ofChunks;
    std::vector<Region> ofPieces(count);
    // Finds the largest region of all, of each chunk and of each piece in one go. Area is compared
    // first, then the id.
    for (std::uint32_t i = 0; i < count; ++i)
        for (Region* const home : {&largest, &ofChunks[regions[i].chunkId], &ofPieces[pieces.Find(i)]})
            *home = std::max(*home, regions[i]);
    std::deque<std::uint32_t> waiting;
    for (std::uint32_t i = 0; i < count; ++i)
    {
        const Region& region = regions[sets.Find(i)];
        // Each piece has at least one home, so the filling reaches all of it. If chunk 5 has
        // regions of 40 and 3 in one piece, the 40 stays and the 3 is opened; in a piece where it
        // is the largest, the 3 would stay too.
        const bool isHome = region == ofPieces[pieces.Find(i)] || (region.area > 0 && region == ofChunks[ids[i]]);
        // A home without area lies in a piece that no nail knows, which goes to the largest region
        // of all.
        ids[i] = !isHome ? kOpen : region.area > 0 ? ids[i] : largest.chunkId;
        waiting.push_back(i);
    }
    // It ends because a filled triangle is never opened again, and each later change leaves fewer
    // edges between different ids.
    for (; !waiting.empty(); waiting.pop_front())
    {
        const std::uint32_t triangle = waiting.front();
        const auto& around = neighbours[triangle];
        for (const std::uint32_t neighbour : around)
        {
            const std::int32_t id = ids[neighbour];
            const auto isOfIt = [&](std::uint32_t other) { return ids[other] == id; };
            // An open triangle takes the first chunk it finds beside it, a filled one changes only
            // if two neighbours have the same other chunk. An open one without filled neighbours
            // leaves the queue and comes back when one of them is filled.
            if (id == kOpen || id == ids[triangle] ||
                (ids[triangle] != kOpen && std::ranges::count_if(around, isOfIt) < 2))
                continue;
            ids[triangle] = id;
            waiting.insert(waiting.end(), around.begin(), around.end());
            break;
        }
    }
}
} // namespace

bool RemoveFromSurface(Surface& surface, const qdvWorkpiece& stock, const std::set<std::int32_t>& ids,
    ChunkSelection selection, const geom::TAlignedBox3<float>& space)
{
    Ids owners = FindNearestIds(surface, stock);
    JoinRegions(surface, owners);
    const auto isInSpace = [&](std::uint32_t corner) { return space.Contains(surface.vertices[corner]); };
    // What is removed may lie anywhere, what stays must be in the space with all corners.
    for (std::size_t i = 0; i < owners.size(); ++i)
        if (ids.contains(owners[i]) == (selection == ChunkSelection::These))
            surface.triangles[i].Remove();
        else if (!std::ranges::all_of(surface.triangles[i].corners, isInSpace))
            return false;
    surface.TidyUp();
    // Closed anew, as the first time was before the removal; more triangles than the surface has
    // mean that there were holes to cover.
    const SI::ClosedSurface closed = Close(surface);
    if (closed.triangles.size() > surface.triangles.size() && space != kEverywhere)
        return false; // others hang together with it, whose surface may go on elsewhere
    for (std::size_t i = surface.vertices.size(); i < closed.points.size(); ++i)
        surface.vertices.emplace_back(closed.points[i]);
    // The new triangles refer to points by the indices of the closed surface, which hold here
    // because its extra points were added above in their order.
    for (std::size_t i = surface.triangles.size(); i < closed.triangles.size(); ++i)
        surface.triangles.push_back({closed.triangles[i].corners, Vector(closed.triangles[i].normal)});
    return true;
}
} // namespace Verifier
