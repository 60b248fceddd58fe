/*
 * Takes chunks out of a triangulated surface, or leaves only them. Each triangle first gets the
 * chunk of the nearest material, then small wrong patches are given to their neighbours. Where
 * wanted and unwanted chunks still touch, the surface can't simply be split between triangles: the
 * owners are kept in a tree, the finer parts of the stock are cut along the border, and the caller
 * is told to come again with a new surface. On that later call the owners are read from the tree,
 * so both calls agree on who owns what. Each stage is reported on stderr.
 */
#include "qdVerifierCore/src/chunks/RemoveFromSurface.h"

#include "foundation/qdvDsu.h"
#include "qdVerifierCore/src/bodies/ClosedSurface.h"
#include "qdVerifierCore/src/bodies/JoinTriangles.h"
#include "qdVerifierCore/src/nails/GridRows.h"
#include "qdVerifierCore/src/nails/NailOps.h"
#include "qdVerifierCore/src/triangulation/BlockCrossings.h"
#include "qdVerifierCore/src/triangulation/FindKinds.h"
#include "qdVerifierCore/src/workpiece/FindSurfaceData.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"

#include <algorithm>
#include <cstdio>
#include <map>

namespace Verifier
{
namespace
{
using cadcam::TriangleTree;
using Dual::Surface;
using Dual::Vector;
using AlignedBox = geom::TAlignedBox3<float>;
using Ids = std::vector<std::int32_t>; ///< of chunks, by triangle
using Edges = std::vector<SI::ClosedSurface::Edge>;

/// As the nearest nails have them, which may be wrong here and there.
Ids FindNearestIds(Surface surface, const qdvWorkpiece& stock)
{
    // The kind of a triangle serves here to carry a chunk id through FindKinds. The surface is a
    // copy, so the kinds of the caller's triangles stay as they are.
    Dual::FindKinds(surface, stock,
        [](const qdvVertexData& data, const Vector&) { return static_cast<Dual::SurfaceKind>(data.chunkId); });
    Ids ids;
    for (const Dual::Triangle& triangle : surface.triangles)
        ids.push_back(static_cast<std::int32_t>(triangle.kind));
    return ids;
}

/// Between triangles: there is none where the surface ends.
Edges FindEdges(const Surface& surface)
{
    // Points and triangles are handed over in the same order, since the callers use the ends of an
    // edge as vertex numbers and its two sides as triangle numbers of the surface.
    SI::ClosedSurface closed;
    for (const Vector& vertex : surface.vertices)
        closed.points.emplace_back(vertex);
    for (const Dual::Triangle& triangle : surface.triangles)
        closed.triangles.push_back({triangle.corners, {}});
    SI::JoinTriangles(closed);
    // A side without a triangle has a number past the last one. With those edges gone, callers may
    // look up both sides unchecked.
    std::erase_if(
        closed.edges, [&](const auto& edge) { return std::max(edge.left, edge.right) >= surface.triangles.size(); });
    return closed.edges;
}

/// Of neighbouring triangles that belong to one chunk.
struct Region
{
    bool isHome = false; ///< the largest one of its chunk
    double area = 0;
    std::int32_t chunkId = qdvVertexData::kNone;

    // Compares in the order of the fields: a home beats any other region, however large, and only
    // then does the area count. Moving a field would change who wins in JoinRegions.
    auto operator<=>(const Region&) const = default;
};

/// What isn't the home of a chunk belongs to the one beside it. Once finer parts are divided, each piece of the surface
/// belongs to one chunk.
void JoinRegions(const Surface& surface, const Edges& edges, bool isDivided, Ids& ids)
{
    // First only neighbours of the same chunk are united, so each set is a connected patch.
    qdvDsu sets(ids.size());
    for (const auto& edge : edges)
        if (ids[edge.left] == ids[edge.right])
            sets.Unite(edge.left, edge.right);
    // Has one place per triangle, but only that of a set's representative is filled. Always look
    // it up through Find.
    std::vector<Region> regions(ids.size());
    for (std::uint32_t i = 0; i < ids.size(); ++i)
    {
        const auto& [a, b, c] = surface.triangles[i].corners;
        const Vector& place = surface.vertices[a];
        Region& region = regions[sets.Find(i)];
        region.chunkId = ids[i];
        // Patches without a chunk keep the area 0, so they lose to any neighbour that has one. The
        // sums are twice the real area, which doesn't matter as they are only compared with each
        // other.
        if (ids[i] != qdvVertexData::kNone)
            region.area += Length(Cross(surface.vertices[b] - place, surface.vertices[c] - place));
    }
    std::map<std::int32_t, double> largest; // of each chunk
    for (const Region& region : regions)
        largest[region.chunkId] = std::max(largest[region.chunkId], region.area);
    // More than half of the chunk's largest patch is enough: beside one of 10, a patch of 6 is a
    // home too, but one of 4 is not. Once divided there are no homes, so everything that hangs
    // together ends up with a single chunk.
    for (Region& region : regions)
        region.isHome = region.chunkId != qdvVertexData::kNone && !isDivided && 2 * region.area > largest[region.chunkId];
    for (const auto& edge : edges)
    {
        const Region& left = regions[sets.Find(edge.left)];
        const Region& right = regions[sets.Find(edge.right)];
        // Nothing to do within one set, and two homes keep their border: that is where
        // RemoveFromSurface has to divide.
        if (&left == &right || (left.isHome && right.isHome))
            continue;
        // A copy, since the representative may change with Unite: the winner has to be stored
        // again at the new one. Its area isn't increased by what it takes over.
        const Region larger = std::max(left, right);
        sets.Unite(edge.left, edge.right);
        regions[sets.Find(edge.left)] = larger;
    }
    for (std::uint32_t i = 0; i < ids.size(); ++i)
        ids[i] = regions[sets.Find(i)].chunkId;
}

/// Finds the triangle nearest to a place, whose owner is a chunk.
TriangleTree MakeTree(const Surface& surface, const Ids& ids)
{
    std::vector<TriangleTree::Triangle> triangles;
    for (std::size_t i = 0; i < ids.size(); ++i)
    {
        const auto& [a, b, c] = surface.triangles[i].corners;
        // The owner is the id after joining, so the tree remembers the corrected chunks and not
        // the first guess.
        triangles.push_back({{surface.vertices[a], surface.vertices[b], surface.vertices[c]}, ids[i]});
    }
    return TriangleTree(std::move(triangles));
}

/// As the surface had them before it was divided: all who ask for a chunk must find the same.
Ids FindNearestIds(const Surface& surface, const TriangleTree& undivided)
{
    Ids ids;
    for (const Dual::Triangle& triangle : surface.triangles)
    {
        const auto& [a, b, c] = triangle.corners;
        const Vector center = (surface.vertices[a] + surface.vertices[b] + surface.vertices[c]) / 3;
        // Needs a tree that isn't empty, which the caller checks.
        ids.push_back(undivided.FindNearest(TriangleTree::ExactPoint(center))->triangle->owner);
    }
    return ids;
}

/// Takes material out of a box: around each grid point all or nothing, so the boards agree on it, and on its own what
/// lies there beyond a gap.
template <class IsWanted>
void TakeOut(qdvExtFieldWorkpiece& stock, const AlignedBox& box, const IsWanted& isWanted)
{
    // The grid lines along each axis. A nail is divided at those of the axis it runs along, so
    // nails of all directions decide about the same grid points.
    const auto axes = Dual::BlockCrossings::GetAxes(stock);
    for (qdvListSurface& board : stock.GetSurfaces())
    {
        const AlignedBox range = board.ToBoard(box);
        const qdvWorkpiece::Scaling& along = axes[board.GetDirection()];
        // Lines are given in coordinates of the stock, heights of a nail from the base of its
        // board.
        const auto getHeight = [&](std::int32_t k) { return along.GetCoordinate(k) - board.GetBase(); };
        // The range is in heights of the board, so the base is added again to find the lines.
        const auto [first, last] = SI::FindLines(along, {range.min.z + board.GetBase(), range.max.z + board.GetBase()});
        board.FindNails(range).ForEach(
            [&](std::int32_t i, std::int32_t j)
            {
                // A copy, because the nail itself is changed within the loop and its points would
                // shift.
                const qdvNail whole = board.GetNail(i, j);
                // Points come in pairs, the start and the end of a stretch of material.
                for (std::size_t point = 0; point + 1 < whole.size(); point += 2)
                    for (std::int32_t k = first; k <= last; ++k)
                    {
                        // Each grid point answers for the stretch halfway to its neighbours, cut
                        // off where the material ends. With lines at 1, 2 and 3, the middle one
                        // has 1.5 to 2.5, or 1.8 to 2.5 if the material starts at 1.8.
                        const float low = std::max(whole[point].height, (getHeight(k - 1) + getHeight(k)) / 2);
                        const float high = std::min(whole[point + 1].height, (getHeight(k) + getHeight(k + 1)) / 2);
                        // Where the grid point itself lies outside the material, the nearest end
                        // of the material is asked about instead, so a part beyond a gap is judged
                        // by its own place. The clamp needs low < high, hence the order of the
                        // tests.
                        if (low < high && !isWanted(board.ToStock(i, j, std::clamp(getHeight(k), low, high))))
                            NailOps::SubtractDefault(board.GetNailForChange(board.GetIndex(i, j)), low, high);
                    }
            });
    }
    // The nails were changed directly, so what was derived from them is no longer valid.
    stock.InvalidateEverything();
}

// Prints the patches of each chunk. Pieces join all neighbouring triangles, whatever their chunk,
// so two patches with the same piece number are parts of one connected surface.
void Show(const char* what, const Surface& surface, const Edges& edges, const Ids& ids)
{
    qdvDsu sets(ids.size()), pieces(ids.size());
    for (const auto& e : edges) { pieces.Unite(e.left, e.right); if (ids[e.left] == ids[e.right]) sets.Unite(e.left, e.right); }
    struct R { double a = 0, v = 0; AlignedBox b; int id = 0; std::size_t p = 0; };
    std::map<std::size_t, R> all;
    for (std::size_t i = 0; i < ids.size(); ++i)
    {
        const auto& [a, b, c] = surface.triangles[i].corners;
        R& r = all[sets.Find(i)]; r.id = ids[i]; r.p = pieces.Find(i);
        r.a += Length(Cross(surface.vertices[b]-surface.vertices[a], surface.vertices[c]-surface.vertices[a]))/2;
        // Sums signed tetrahedra from the origin. This is the enclosed volume only if the patch is
        // closed; for an open one it depends on where the origin lies.
        r.v += Dot(surface.vertices[a], Cross(surface.vertices[b], surface.vertices[c]))/6;
        for (auto k : {a,b,c}) r.b.Extend(surface.vertices[k]);
    }
    std::fprintf(stderr, "%s\n", what);
    // Patches of up to 0.5 are left out to keep the list short.
    for (auto& [k, r] : all) if (r.a > 0.5) std::fprintf(stderr, "   piece %zu chunk %d area %.2f volume %.2f  %.1f %.1f %.1f to %.1f %.1f %.1f\n", r.p, r.id, r.a, r.v, r.b.min.x, r.b.min.y, r.b.min.z, r.b.max.x, r.b.max.y, r.b.max.z);
}
} // namespace

// Returns true once the surface holds only what is wanted. False means that the surface was left
// alone and shown was changed instead: the caller has to make the surface again to that wish and
// call with the same tree, which tells this function that the parts have been divided.
bool RemoveFromSurface(Surface& surface, const qdvWorkpiece& stock, const std::set<std::int32_t>& ids,
    ChunkSelection selection, SurfaceWish& shown, TriangleTree& undivided)
{
    // With These, the listed ids are the ones to go; otherwise they are the ones to stay. For ids
    // {3} and These, chunk 3 is unwanted and chunk 5 wanted.
    const auto isWanted = [&](std::int32_t id) { return ids.contains(id) != (selection == ChunkSelection::These); };
    const Edges edges = FindEdges(surface);
    const bool isDivided = !undivided.IsEmpty();
    // A filled tree comes from an earlier call that divided the parts.
    Ids owners = isDivided ? FindNearestIds(surface, undivided) : FindNearestIds(surface, stock);
    std::fprintf(stderr,"--- %s %s", isDivided ? "divided" : "whole", selection==ChunkSelection::These?"without":"only"); for (auto i:ids) std::fprintf(stderr," %d",i); std::fprintf(stderr,"\n");
    Show("nearest", surface, edges, owners);
    JoinRegions(surface, edges, isDivided, owners);
    Show("joined", surface, edges, owners);
    AlignedBox borders; // to others that hang together with what is wanted
    for (const auto& edge : edges)
        if (isWanted(owners[edge.left]) != isWanted(owners[edge.right]))
            for (const std::uint32_t end : {edge.from, edge.to})
                borders.Extend(surface.vertices[end]);
    const auto isInSpace = [&](std::uint32_t corner) { return shown.space.Contains(surface.vertices[corner]); };
    // A border must be seen in full before it is divided, and so must each wanted triangle with a
    // corner outside the shown space.
    bool reachesFarther = borders.IsValid();
    for (std::size_t i = 0; i < owners.size(); ++i)
        reachesFarther |= isWanted(owners[i]) && !std::ranges::all_of(surface.triangles[i].corners, isInSpace);
    // Asks for the whole space first and decides on the next call. As the space is then
    // kEverywhere, this happens only once.
    if (reachesFarther && shown.space != kEverywhere)
    {
        shown.space = kEverywhere;
        return false;
    }
    // Can't happen after dividing: JoinRegions then leaves one chunk to each connected piece, so
    // no edge has different owners on its two sides.
    if (borders.IsValid())
    {
        // What lies deep in one chunk may be nearer to the surface of the other: the deeper, the wider both touch.
        const float reach = stock.GetPrecision() + Length(borders.GetSize()) / 2;
        // Has to be filled before the parts are cut, as isNearWanted searches it. It also marks
        // the next call as divided.
        undivided = MakeTree(surface, owners); std::fprintf(stderr,"borders %.1f %.1f %.1f to %.1f %.1f %.1f\n",borders.min.x,borders.min.y,borders.min.z,borders.max.x,borders.max.y,borders.max.z);
        const auto isNearWanted = [&](const Vector& place)
        {
            const auto [distance, point, triangle] = *undivided.FindNearest(TriangleTree::ExactPoint(place));
            const Vector normal(triangle->GetNormal());
            // The stock is asked at the nearest point of the surface, as one long triangle may
            // span more than one chunk. Its owner counts only where the stock knows none.
            const std::int32_t id = FindSurfaceData(stock, Vector(point), normal).chunkId; // triangles may be long
            return isWanted(id == qdvVertexData::kNone ? triangle->owner : id);
        };
        shown.fineParts.ShowCopies([&](qdvExtFieldWorkpiece& part)
            { TakeOut(part, borders.Grown(reach), isNearWanted); });
        return false;
    }
    // Triangles are only marked here and dropped by TidyUp afterwards; dropping them at once would
    // shift the numbers that owners goes by.
    for (std::size_t i = 0; i < owners.size(); ++i)
        if (!isWanted(owners[i]))
            surface.triangles[i].Remove();
    surface.TidyUp();
    return true;
}
} // namespace Verifier
