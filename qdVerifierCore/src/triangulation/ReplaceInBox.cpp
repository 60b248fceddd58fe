/*
 * Swaps what a triangle surface has inside a box for another piece and closes the gap between
 * them. Triangles that reach the box are first split at the planes of its six sides, and those
 * inside are dropped. Sides of triangles left without an opposite partner are then chained into
 * rims, once for the old surface and once for the new piece. Each old rim is zipped to the nearest
 * new one, and rims left over get a lid. Rims refer to vertices by index, so vertices are only
 * appended until the last seam is done.
 */
#include "qdVerifierCore/src/triangulation/ReplaceInBox.h"

#include "qdVerifierCore/src/nails/qdvVertexData.h"
#include "qdVerifierCore/src/triangulation/ZipRims.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <span>
#include <tuple>

namespace Verifier::Dual
{
namespace
{
constexpr float kShareOfBox = 1e-5f; ///< within which a place is in the plane of a side

/// Cuts what reaches the box at the plane of a side. Triangles on both sides of an edge get the same new corner, those
/// that stay whole otherwise included.
void Cut(Surface& surface, const geom::TAlignedBox3<float>& box, int axis, float value, float tolerance)
{
    auto& [vertices, triangles, known] = surface;
    // Corners within the tolerance count as in the plane. An edge is cut only if its ends are on
    // strictly opposite sides, so getCrossing can't divide by zero.
    const auto getSide = [&](std::uint32_t vertex)
    {
        const float distance = vertices[vertex][axis] - value;
        return std::abs(distance) <= tolerance ? 0 : distance > 0 ? 1 : -1;
    };
    const auto reachesBox = [&](const Triangle& triangle)
    {
        geom::TAlignedBox3<float> space;
        for (const std::uint32_t corner : triangle.corners)
            space.Extend(vertices[corner]);
        return space.Overlaps(box);
    };
    std::map<std::pair<std::uint32_t, std::uint32_t>, std::uint32_t> crossings;
    const auto getCrossing = [&](std::uint32_t from, std::uint32_t to)
    {
        // The key is the same for both directions of an edge, so the triangles beside it share one
        // new corner.
        const auto edge = std::minmax(from, to);
        const auto [known, isNew] = crossings.try_emplace(edge, static_cast<std::uint32_t>(vertices.size()));
        if (isNew)
        {
            // Ordering by coordinates instead of indices makes the rounding independent of an
            // edge's direction and numbering. With ends at 8 and 13 and the plane at 10, the share
            // of the way is (10 - 8) / 5 = 0.4.
            const auto isBefore = [](const Vector& a, const Vector& b)
            { return std::tie(a.x, a.y, a.z) < std::tie(b.x, b.y, b.z); };
            const auto& [a, b] = std::minmax(vertices[from], vertices[to], isBefore); // as in other pieces
            const Vector way = b - a;
            Vector place = a + way * ((value - a[axis]) / way[axis]);
            place[axis] = value;
            vertices.push_back(place);
        }
        return known->second;
    };
    const std::size_t count = triangles.size();
    std::array<std::vector<std::uint32_t>, 2> halves;
    for (std::size_t i = 0; i < count; ++i)
    {
        // A copy, as adding triangles below may move the stored ones.
        const Triangle whole = triangles[i];
        const std::array<int, 3> sides{getSide(whole.corners[0]), getSide(whole.corners[1]), getSide(whole.corners[2])};
        if (std::ranges::min(sides) >= 0 || std::ranges::max(sides) <= 0 || !reachesBox(whole))
            continue;
        for (auto& half : halves)
            half.clear();
        // Both halves keep the triangle's direction. With sides -1, 1, 1 the lower half is corner
        // 0 and both new corners, which makes one triangle. The upper half has corners 1 and 2 and
        // both new ones, which makes two. A corner in the plane goes to both halves.
        for (int k = 0; k < 3; ++k)
        {
            const int next = (k + 1) % 3;
            if (sides[k] <= 0)
                halves[0].push_back(whole.corners[k]);
            if (sides[k] >= 0)
                halves[1].push_back(whole.corners[k]);
            if (sides[k] * sides[next] < 0)
                for (auto& half : halves)
                    half.push_back(getCrossing(whole.corners[k], whole.corners[next]));
        }
        triangles[i].Remove();
        for (const auto& half : halves)
            for (std::size_t k = 2; k < half.size(); ++k)
                triangles.push_back({{half[0], half[k - 1], half[k]}, whole.normal, whole.kind});
    }
    // Triangles that don't reach the box were skipped above, but may share an edge that was cut.
    // They have to take in its new corner, or the surface would open there.
    for (std::size_t i = 0; i < count && !crossings.empty(); ++i)
    {
        const Triangle whole = triangles[i];
        std::vector<std::uint32_t> corners; // from the first new one
        std::size_t first = 0;
        for (int k = 0; k < 3 && !whole.IsRemoved(); ++k)
        {
            corners.push_back(whole.corners[k]);
            const auto crossing = crossings.find(std::minmax({whole.corners[k], whole.corners[(k + 1) % 3]}));
            if (crossing == crossings.end())
                continue;
            first = corners.size();
            corners.push_back(crossing->second);
        }
        if (corners.size() <= 3)
            continue;
        // A fan from an old corner could contain a triangle without area along the split edge. For
        // a, n, b, c with n between a and b, starting at n gives n, b, c and n, c, a.
        std::ranges::rotate(corners, corners.begin() + static_cast<std::ptrdiff_t>(first));
        triangles[i].Remove();
        for (std::size_t k = 2; k < corners.size(); ++k)
            triangles.push_back({{corners[0], corners[k - 1], corners[k]}, whole.normal, whole.kind});
    }
    std::erase_if(triangles, [](const Triangle& triangle) { return triangle.IsRemoved(); });
}

/// A side of a triangle that has no partner.
struct OpenSide
{
    std::uint32_t from;
    std::uint32_t to;
    Vector normal; ///< of the triangle
    SurfaceKind kind;
};
using Rim = std::vector<OpenSide>; ///< each goes on where the last one ends

std::vector<Rim> FindRims(std::span<const Triangle> triangles)
{
    // Sides with opposite directions cancel out, which leaves the open ones. More than two
    // triangles may meet at an edge, so the same key can occur repeatedly.
    std::multimap<std::pair<std::uint32_t, std::uint32_t>, const Triangle*> sides;
    for (const Triangle& triangle : triangles)
        for (int i = 0; i < 3; ++i)
        {
            const std::uint32_t from = triangle.corners[i];
            const std::uint32_t to = triangle.corners[(i + 1) % 3];
            if (const auto partner = sides.find({to, from}); partner != sides.end())
                sides.erase(partner);
            else
                sides.emplace(std::pair(from, to), &triangle);
        }
    std::vector<Rim> rims;
    while (!sides.empty())
    {
        Rim rim;
        for (auto side = sides.begin(); side != sides.end();)
        {
            const auto& [ends, triangle] = *side;
            rim.push_back({ends.first, ends.second, triangle->normal, triangle->kind});
            sides.erase(side);
            const std::uint32_t place = rim.back().to;
            // Keys are sorted by where sides start, so this finds one that goes on from here. The
            // rim ends once it is back at its first corner, or where nothing goes on.
            side = place == rim.front().from ? sides.end() : sides.lower_bound({place, 0});
            if (side != sides.end() && side->first.first != place)
                side = sides.end();
        }
        rims.push_back(std::move(rim));
    }
    return rims;
}

/// Fills the gaps between the rims of two parts of a surface.
class Seam
{
public:
    explicit Seam(Surface& surface) : m_vertices(surface.vertices), m_triangles(surface.triangles) {}

    /// They run along each other, in opposite directions.
    void Join(const Rim& rim, const Rim& other)
    {
        const std::size_t first = FindNearest(m_vertices[rim.front().from], other);
        const auto getSide = [&](std::size_t i) -> const OpenSide& { return rim[i % rim.size()]; };
        // Twice the size keeps the unsigned difference from wrapping. With 5 sides and first = 1,
        // steps 0, 1 and 2 give sides 1, 0 and 4.
        const auto getOther = [&](std::size_t step) -> const OpenSide& // against its direction
        { return other[(first + 2 * other.size() - step) % other.size()]; };
        // Each new triangle runs along a rim's side from its end to its start, which makes it the
        // missing partner of that side.
        ZipRims(
            rim.size(), other.size(),
            [&](std::size_t i, std::size_t k) { return GetDistance(getSide(i).from, getOther(k).from); },
            [&](std::size_t i, std::size_t k) { Add(getSide(i).to, getSide(i).from, getOther(k).from, getSide(i)); },
            [&](std::size_t i, std::size_t k)
            {
                // Against the direction of the other rim, the next side ends where the current one
                // starts, hence k + 1.
                const OpenSide& beyond = getOther(k + 1);
                Add(beyond.to, beyond.from, getSide(i).from, beyond);
            });
    }

    /// A lid for one that has no other beside it.
    void Close(const Rim& rim)
    {
        Vector middle;
        for (const OpenSide& side : rim)
            middle += m_vertices[side.from];
        m_vertices.push_back(middle / static_cast<float>(rim.size()));
        for (const OpenSide& side : rim)
            Add(side.to, side.from, static_cast<std::uint32_t>(m_vertices.size() - 1), side);
    }

    /// How far apart they are, about.
    float GetDistance(const Rim& rim, const Rim& other) const
    {
        // Samples the rim at thirds, as corners 0, 3 and 6 of 10. The largest distance counts, so
        // that touching at one place doesn't make two rims neighbours.
        float farthest = 0;
        for (const std::size_t i : {std::size_t(0), rim.size() / 3, 2 * rim.size() / 3})
        {
            const Vector& place = m_vertices[rim[i].from];
            farthest = std::max(farthest, Length(m_vertices[other[FindNearest(place, other)].from] - place));
        }
        return farthest;
    }

private:
    float GetDistance(std::uint32_t a, std::uint32_t b) const { return Length(m_vertices[b] - m_vertices[a]); }

    // The rim must not be empty, since callers use the result as an index.
    std::size_t FindNearest(const Vector& place, const Rim& rim) const
    {
        return std::ranges::min_element(
                   rim, {}, [&](const OpenSide& side) { return Length(m_vertices[side.from] - place); }) -
               rim.begin();
    }

    /// Most seams have hardly an area, so they take over what their sides know of the surface.
    void Add(std::uint32_t a, std::uint32_t b, std::uint32_t c, const OpenSide& side)
    {
        m_triangles.push_back({{a, b, c}, side.normal, side.kind});
    }

    std::vector<Vector>& m_vertices;
    std::vector<Triangle>& m_triangles;
};
} // namespace

void CutOut(Surface& surface, const geom::TAlignedBox3<float>& box)
{
    // Grows with the box: one of 3 by 4 by 12 has a diagonal of 13, which gives 0.00013.
    const float tolerance = kShareOfBox * Length(box.GetSize());
    for (int axis = 0; axis < 3; ++axis)
        for (const float value : {box.min[axis], box.max[axis]})
            Cut(surface, box, axis, value, tolerance);
    auto& [vertices, triangles, known] = surface;
    std::erase_if(triangles,
        [&](const Triangle& triangle)
        {
            // Corners can't tell inside from outside, as triangles on both sides of a cut have
            // some in its plane. The centre can, but only after all six cuts.
            const auto& [a, b, c] = triangle.corners;
            return box.Contains((vertices[a] + vertices[b] + vertices[c]) / 3);
        });
}

KindFinder HideSides(const geom::TAlignedBox3<float>& box, float tolerance, const KindFinder& findKind)
{
    constexpr float kLeast = 0.5f; // of the normal; other surfaces only end there
    // Captures copies, so the finder doesn't depend on the lifetime of the arguments.
    return [=](const qdvVertexData& data, const Vector& place)
    {
        // A wall to hide looks out of the box: at the lowest x, its normal has an x near -1. A
        // floor that merely ends there has an x near 0 and isn't hidden.
        for (int axis = 0; axis < 3; ++axis)
            if ((std::abs(place[axis] - box.min[axis]) <= tolerance && data.normal[axis] < -kLeast) ||
                (std::abs(place[axis] - box.max[axis]) <= tolerance && data.normal[axis] > kLeast))
                return kHidden;
        return findKind ? findKind(data, place) : kAnyKind;
    };
}

void ReplaceInBox(Surface& surface, const Surface& part, const geom::TAlignedBox3<float>& box)
{
    CutOut(surface, box);
    auto& [vertices, triangles, known] = surface;
    // Has to come before the part is added, whose rims are kept apart. Any opening elsewhere in
    // the surface would be taken for a rim here, too.
    const std::vector<Rim> outer = FindRims(triangles);
    const auto first = static_cast<std::uint32_t>(vertices.size());
    const std::size_t firstOfPart = triangles.size();
    vertices.insert(vertices.end(), part.vertices.begin(), part.vertices.end());
    for (Triangle triangle : part.triangles)
    {
        for (std::uint32_t& corner : triangle.corners)
            corner += first;
        triangles.push_back(triangle);
    }
    std::vector<Rim> inner = FindRims(std::span(triangles).subspan(firstOfPart));

    Seam seam(surface);
    for (const Rim& rim : outer)
    {
        const auto getDistance = [&](const Rim& other) { return seam.GetDistance(rim, other); };
        // There is no limit to the distance, and each inner rim is used once. The order of the
        // outer rims can therefore decide which pairs are joined.
        const auto nearest = std::ranges::min_element(inner, {}, getDistance);
        if (nearest == inner.end())
        {
            seam.Close(rim);
            continue;
        }
        seam.Join(rim, *nearest);
        inner.erase(nearest);
    }
    for (const Rim& rim : inner)
        seam.Close(rim);
    surface.TidyUp();
}
} // namespace Verifier::Dual
