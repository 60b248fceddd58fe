#include "qdVerifierCore/src/triangulation/fields/SimplifyPlanes.h"

#include "meshes/PointWelding.h"
#include "qdVerifierCore/src/triangulation/blocks/SimplifyBlock.h"

#include <algorithm>
#include <span>
#include <utility>
#include <vector>

namespace Verifier
{
namespace
{
using Dual::Triangle;
using Dual::Vector;

bool AreAlike(const Vector& a, const Vector& b)
{
    constexpr float kFlat = 1e-4f; // how far normals in one plane differ
    return Dot(a - b, a - b) <= kFlat * kFlat;
}

/// Tells for each triangle whether it lies in a plane, so that it is lit evenly.
std::vector<char> FindFlat(const Dual::Surface& surface)
{
    const std::vector<char> areEven = surface.FindEvenVertices();
    std::vector<char> areFlat;
    for (const auto& [corners, normal, kind] : surface.triangles)
        areFlat.push_back(std::ranges::all_of(corners, [&](std::uint32_t corner)
            { return areEven[corner] && AreAlike(surface.known[corner].normal, surface.known[corners[0]].normal); }));
    return areFlat;
}

/// The places where a surface has vertices. At an edge, several vertices with different normals share one.
struct Places
{
    std::vector<Vector> positions;
    std::uint32_t freeCount = 0; ///< so many of them may go; they come first
    std::vector<std::uint32_t> ofVertices;
};

/// Finds the places that may go: those with flat triangles all around. There, each neighbour of a place follows it in
/// one triangle and comes before it in the next one, so both cancel out in a sum over the triangles. At the border of
/// the surface they don't.
std::vector<char> FindFree(const Dual::Surface& surface, const std::vector<char>& areFlat,
    std::span<const std::uint32_t> placeOfVertex, std::size_t count)
{
    const auto mix = [](std::uint64_t place) // so that sums over other places differ
    {
        const std::uint64_t product = (place + 1) * 0x9E3779B97F4A7C15;
        return (product ^ product >> 32) * product;
    };
    std::vector<char> areFree(count, true);
    std::vector<std::uint64_t> sums(count);
    for (std::size_t triangle = 0; triangle < areFlat.size(); ++triangle)
    {
        const auto getPlace = [&](std::size_t corner)
        { return placeOfVertex[surface.triangles[triangle].corners[corner % 3]]; };
        for (std::size_t i = 0; i < 3; ++i)
        {
            areFree[getPlace(i)] &= areFlat[triangle];
            sums[getPlace(i)] += mix(getPlace(i + 1)) - mix(getPlace(i + 2));
        }
    }
    for (std::size_t i = 0; i < count; ++i)
        areFree[i] &= sums[i] == 0;
    return areFree;
}

Places FindPlaces(const Dual::Surface& surface, const std::vector<char>& areFlat)
{
    auto [groups, groupOfVertex] = cadcam::GroupEqualPoints<float>(surface.vertices);
    const std::vector<char> areFree = FindFree(surface, areFlat, groupOfVertex, groups.size());
    Places places;
    std::vector<std::uint32_t> numbers(groups.size());
    for (const bool isFree : {true, false})
        for (const auto& group : groups)
            if (areFree[group.number] == isFree)
            {
                numbers[group.number] = static_cast<std::uint32_t>(places.positions.size());
                places.positions.push_back(group.position);
                places.freeCount += isFree;
            }
    for (std::uint32_t& group : groupOfVertex)
        group = numbers[group];
    places.ofVertices = std::move(groupOfVertex);
    return places;
}

/// Gives the surface the triangles that are left, whose corners are places. A corner that has moved gets a vertex there
/// that is lit as it was.
void TakeOver(std::span<const Triangle> triangles, const Places& places, Dual::Surface& surface)
{
    std::vector<std::uint32_t> first(places.positions.size(), Dual::kUnused); // vertex of each place
    std::vector<std::uint32_t> next;                                          // one of the same place
    const auto add = [&](std::uint32_t place)
    { next.push_back(std::exchange(first[place], static_cast<std::uint32_t>(next.size()))); };
    std::ranges::for_each(places.ofVertices, add);
    const auto findLike = [&](std::uint32_t vertex, std::uint32_t place)
    {
        const Dual::KnownVertex known = surface.known[vertex];
        for (std::uint32_t i = first[place]; i != Dual::kUnused; i = next[i])
            if (AreAlike(surface.known[i].normal, known.normal))
                return i;
        surface.vertices.push_back(places.positions[place]);
        surface.known.push_back(known);
        add(place);
        return first[place];
    };
    for (std::size_t i = 0; i < triangles.size(); ++i)
        if (triangles[i].IsRemoved())
            surface.triangles[i].Remove();
        else
            for (std::size_t k = 0; k < 3; ++k)
                if (std::uint32_t& corner = surface.triangles[i].corners[k];
                    places.ofVertices[corner] != triangles[i].corners[k])
                    corner = findLike(corner, triangles[i].corners[k]);
    std::erase_if(surface.triangles, [](const Triangle& triangle) { return triangle.IsRemoved(); });
}
} // namespace

void SimplifyPlanes(Dual::Surface& surface, float spacing)
{
    constexpr float kTolerance = 0.005f; // nail distances: so exactly, moves tell where a wall stands
    const std::vector<char> areFlat = FindFlat(surface);
    if (std::ranges::count(areFlat, true) == 0)
        return;
    const Places places = FindPlaces(surface, areFlat);
    std::vector<Triangle> triangles = surface.triangles;
    std::vector<Triangle*> all;
    for (Triangle& triangle : triangles)
    {
        triangle.normal = surface.known[triangle.corners[0]].normal; // in planes, nails know it best
        for (std::uint32_t& corner : triangle.corners)
            corner = places.ofVertices[corner];
        all.push_back(&triangle);
    }
    const float tolerance = kTolerance * spacing;
    const auto count = static_cast<std::uint32_t>(places.positions.size());
    Dual::SimplifyBlock(places.positions, {}, 0, places.freeCount, all, {tolerance, tolerance}, {}, count);
    TakeOver(triangles, places, surface);
}
} // namespace Verifier
