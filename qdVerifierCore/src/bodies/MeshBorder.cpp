/*
 * Finds the sides of a mesh that have no neighbouring triangle. Points at equal positions are
 * treated as one place, so unwelded meshes work too. Sides are sorted by their two places, and
 * each run of equal ends is then judged as a whole.
 */
#include "qdVerifierCore/src/bodies/MeshBorder.h"

#include "meshes/PointWelding.h"
#include "meshes/SortByNumber.h"
#include "meshes/qdTMesh.h"

#include <algorithm>
#include <tuple>

namespace Verifier
{
std::vector<BorderSide> FindBorder(const cadcam::qdTMesh<float>& mesh)
{
    struct Side
    {
        std::uint32_t low; ///< places of the points
        std::uint32_t high;
        std::uint32_t opposite;
        std::uint32_t number; ///< three for each triangle
        auto GetEnds() const { return std::tie(low, high); }
    };
    mesh.ValidateIndices();
    const auto places = cadcam::GroupEqualPoints<float>(mesh.GetPoints()).groupOfPoint;
    const auto& triangles = mesh.GetTriangles();
    std::vector<Side> sides;
    sides.reserve(3 * triangles.size());
    for (std::uint32_t i = 0; i < triangles.size(); ++i)
    {
        const auto& corners = triangles[i].vertexIndices;
        const std::uint32_t a = places[corners[0]];
        const std::uint32_t b = places[corners[1]];
        const std::uint32_t c = places[corners[2]];
        // A triangle with two corners in the same place has no area and would add sides that hide
        // or fake a border.
        if (a == b || b == c || c == a)
            continue;
        sides.push_back({std::min(a, b), std::max(a, b), c, 3 * i});
        sides.push_back({std::min(b, c), std::max(b, c), a, 3 * i + 1});
        sides.push_back({std::min(c, a), std::max(c, a), b, 3 * i + 2});
    }
    // Brings sides with equal ends together, lowest number first, as the loop below needs.
    cadcam::SortByNumber(
        sides, [](const Side& s) { return s.low; },
        [](const Side& s, const Side& t) { return std::tie(s.high, s.number) < std::tie(t.high, t.number); });

    std::vector<BorderSide> border;
    for (auto first = sides.begin(); first != sides.end();)
    {
        const auto last =
            std::find_if(first, sides.end(), [&](const Side& s) { return s.GetEnds() != first->GetEnds(); });
        // Holds for a single triangle, but also for duplicates of it, which therefore don't close
        // the border. Only the first of them is reported.
        if (std::all_of(first, last, [&](const Side& s) { return s.opposite == first->opposite; }))
        {
            const std::uint32_t triangle = first->number / 3;
            // Number 7, for example, is triangle 2 and corner 1: the side runs from corner 1 to
            // corner 2, opposite corner 0. The result holds the mesh's own point indices in the
            // triangle's direction, not the places.
            const std::uint32_t corner = first->number % 3;
            const auto& corners = triangles[triangle].vertexIndices;
            border.push_back({corners[corner], corners[(corner + 1) % 3], corners[(corner + 2) % 3], triangle});
        }
        first = last;
    }
    return border;
}
} // namespace Verifier
