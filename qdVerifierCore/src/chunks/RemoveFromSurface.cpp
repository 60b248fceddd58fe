#include "qdVerifierCore/src/chunks/RemoveFromSurface.h"

#include "foundation/qdvDsu.h"
#include "meshes/GetTriangles.h"
#include "qdVerifierCore/src/bodies/ClosedSurface.h"
#include "qdVerifierCore/src/bodies/JoinTriangles.h"
#include "qdVerifierCore/src/workpiece/FindSurfaceData.h"
#include "qdVerifierCore/src/workpiece/qdvWorkpiece.h"

#include <algorithm>
#include <map>
#include <span>

namespace Verifier
{
namespace
{
using Dual::Surface;
using Dual::Vector;
using Exact = cadcam::TriangleTree::ExactPoint;
using Corners = std::array<std::uint32_t, 3>;
using Ids = std::vector<std::int32_t>; ///< of chunks, by triangle
using Edges = std::vector<SI::ClosedSurface::Edge>;

/// As the nearest nails have them, which may be wrong here and there.
Ids FindNearestIds(const Surface& surface, const qdvWorkpiece& stock)
{
    Ids ids;
    for (const Dual::Triangle& triangle : surface.triangles)
        ids.push_back(FindSurfaceData(stock, surface.GetMiddle(triangle), triangle.normal).chunkId);
    return ids;
}

/// Between triangles: there is none where the surface ends.
Edges FindEdges(const Surface& surface)
{
    SI::ClosedSurface closed;
    for (const Vector& vertex : surface.vertices)
        closed.points.emplace_back(vertex);
    for (const Dual::Triangle& triangle : surface.triangles)
        closed.triangles.push_back({triangle.corners, {}});
    SI::JoinTriangles(closed);
    std::erase_if(
        closed.edges, [&](const auto& edge) { return std::max(edge.left, edge.right) >= surface.triangles.size(); });
    return closed.edges;
}

/// Of neighbouring triangles that belong to one chunk.
struct Region
{
    bool isHome = false; ///< a large one of its chunk: sheets may have one on each side
    double area = 0;
    std::int32_t chunkId = qdvVertexData::kNone;

    auto operator<=>(const Region&) const = default;
};

/// What isn't a home of a chunk belongs to the one beside it.
void JoinRegions(const Surface& surface, const Edges& edges, Ids& ids)
{
    qdvDsu sets(ids.size());
    for (const auto& edge : edges)
        if (ids[edge.left] == ids[edge.right])
            sets.Unite(edge.left, edge.right);
    std::vector<Region> regions(ids.size());
    for (std::uint32_t i = 0; i < ids.size(); ++i)
    {
        const auto& [a, b, c] = surface.triangles[i].corners;
        const Vector& place = surface.vertices[a];
        Region& region = regions[sets.Find(i)];
        region.chunkId = ids[i];
        if (ids[i] != qdvVertexData::kNone)
            region.area += Length(Cross(surface.vertices[b] - place, surface.vertices[c] - place));
    }
    std::map<std::int32_t, double> largest; // areas, by chunk
    for (const Region& region : regions)
        largest[region.chunkId] = std::max(largest[region.chunkId], region.area);
    for (Region& region : regions)
        region.isHome = 2 * region.area > largest[region.chunkId];
    for (const auto& edge : edges)
    {
        const Region& left = regions[sets.Find(edge.left)];
        const Region& right = regions[sets.Find(edge.right)];
        if (&left == &right || (left.isHome && right.isHome))
            continue;
        const Region larger = std::max(left, right);
        sets.Unite(edge.left, edge.right);
        regions[sets.Find(edge.left)] = larger;
    }
    for (std::uint32_t i = 0; i < ids.size(); ++i)
        ids[i] = regions[sets.Find(i)].chunkId;
}

/// Closes a loop with triangles through the material that the surface encloses. The shortest ways from side to side
/// come first.
std::vector<Corners> MakeWall(
    std::span<const Vector> places, const cadcam::TriangleTree& surface, const std::vector<std::uint32_t>& loop)
{
    std::vector<std::pair<double, std::uint32_t>> corners; // each with the length of the way past it
    const auto get = [&](std::size_t i) -> auto&
    {
        return corners[i % corners.size()];
    };
    const auto measure = [&](std::size_t i)
    {
        constexpr double kOutside = 300; // so much more counts how far it leaves the material, at each of some places
        constexpr int kPlaces = 8;
        const Exact from(places[get(i + corners.size() - 1).second]);
        const Exact way = Exact(places[get(i + 1).second]) - from;
        get(i).first = Length(way);
        for (int k = 1; k < kPlaces; ++k)
            if (const Exact place = from + way * (1.0 * k / kPlaces); !surface.IsInside(place, {0, 1, 2}))
                get(i).first += kOutside * surface.FindNearest(place)->distance;
    };
    for (const std::uint32_t vertex : loop)
        corners.emplace_back(0, vertex);
    for (std::size_t i = 0; i < corners.size(); ++i)
        measure(i);
    std::vector<Corners> wall;
    while (corners.size() > 2)
    {
        const auto next = std::ranges::min_element(corners);
        const std::size_t i = next - corners.begin();
        wall.push_back({get(i + corners.size() - 1).second, next->second, get(i + 1).second});
        corners.erase(next);
        measure(i);
        measure(i + corners.size() - 1);
    }
    const auto isLine = [](const Corners& t) { return t[0] == t[1] || t[1] == t[2] || t[2] == t[0]; };
    std::erase_if(wall, isLine); // loops may touch
    return wall;
}

/// Makes a closed piece of a chunk that hangs together with others, and closes these.
void CutOff(std::int32_t id, Surface& surface, Ids& ids)
{
    std::multimap<std::uint32_t, std::pair<std::uint32_t, std::uint32_t>> sides; // to where, and which triangle beside
    for (const auto& [from, to, left, right] : FindEdges(surface))
    {
        if ((ids[left] == id) == (ids[right] == id))
            continue;
        if (ids[left] == id)
            sides.emplace(to, std::pair(from, right));
        else
            sides.emplace(from, std::pair(to, left));
    }
    const cadcam::TriangleTree tree(cadcam::GetTriangles(*qdvExtFieldTriangulator(surface).CreateMesh()));
    while (!sides.empty())
    {
        const std::uint32_t beside = sides.begin()->second.second;
        std::vector<std::uint32_t> loop;
        for (auto side = sides.begin(); side != sides.end(); side = sides.find(loop.back()))
        {
            loop.push_back(side->second.first);
            sides.erase(side);
        }
        for (const auto& [a, b, c] : MakeWall(surface.vertices, tree, loop))
        {
            const Vector& place = surface.vertices[a];
            const Vector normal = Normalized(Cross(surface.vertices[b] - place, surface.vertices[c] - place));
            const Dual::SurfaceKind kind = surface.triangles[beside].kind;
            surface.triangles.push_back({{a, b, c}, normal, kind});
            surface.triangles.push_back({{c, b, a}, -normal, kind});
            ids.insert(ids.end(), {id, ids[beside]});
        }
    }
    const auto first = static_cast<std::uint32_t>(surface.vertices.size()); // of its own ones
    std::ranges::copy(std::vector(surface.vertices), std::back_inserter(surface.vertices));
    for (std::size_t i = 0; i < ids.size(); ++i)
        for (std::uint32_t& corner : surface.triangles[i].corners)
            corner += ids[i] == id ? first : 0;
    surface.TidyUp();
}
} // namespace

bool RemoveFromSurface(Surface& surface, const qdvWorkpiece& stock, const std::set<std::int32_t>& ids,
    ChunkSelection selection, geom::TAlignedBox3<float>& space)
{
    const Edges edges = FindEdges(surface);
    Ids owners = FindNearestIds(surface, stock);
    JoinRegions(surface, edges, owners);
    const auto isWanted = [&](std::uint32_t triangle)
    { return ids.contains(owners[triangle]) != (selection == ChunkSelection::These); };
    const auto isBetween = [&](const auto& edge) { return isWanted(edge.left) != isWanted(edge.right); };
    const bool isHanging = std::ranges::any_of(edges, isBetween);
    const auto isInSpace = [&](std::uint32_t corner) { return space.Contains(surface.vertices[corner]); };
    bool reachesFarther = isHanging;
    for (std::uint32_t i = 0; i < owners.size(); ++i)
        reachesFarther |= isWanted(i) && !std::ranges::all_of(surface.triangles[i].corners, isInSpace);
    if (reachesFarther && space != kEverywhere)
    {
        space = kEverywhere;
        return false;
    }
    std::set<std::int32_t> hanging; // whoever asks, the same ones come first: where three meet, others get what is left
    for (const auto& [from, to, left, right] : edges)
        if (isHanging && owners[left] != owners[right])
            hanging.insert({owners[left], owners[right]});
    for (const std::int32_t id : hanging)
        if (selection == ChunkSelection::AllOthers || ids.contains(id)) // what stays hangs together as before
            CutOff(id, surface, owners);
    for (std::uint32_t i = 0; i < owners.size(); ++i)
        if (!isWanted(i))
            surface.triangles[i].Remove();
    surface.TidyUp();
    return true;
}
} // namespace Verifier
