/*
 * Places the corners between the faces of an outline, and tells each nail end which corner is
 * beside it.
 */
#include "qdVerifierCore/src/triangulation/outline/OutlineCorners.h"

#include "qdVerifierCore/src/triangulation/PlaneSum.h"

#include <algorithm>

namespace Verifier::Dual::Outline
{
void OutlineCorners::AddCorner(const End& corner, const End& next, const geom::TAlignedBox3<float>& box)
{
    PlaneSum planes;
    planes.Add(OfStock(corner.place), OfStock(corner.normal));
    planes.Add(OfStock(corner.place), OfStock(next.normal));
    places.push_back(planes.FindMeetingPoint(box));
    faces.push_back(*next.data);
}

// Needs a corner in `places` already. The end gets the nearer of the corners before and behind its
// face; at the ends of the outline both are the same: with 3 corners, `behind` 3 gives 2 and 2.
void OutlineCorners::AddEnd(const Vector& place, std::size_t behind)
{
    const auto getDistance = [&](std::size_t corner) { return Length(Vector(places[corner]) - place); };
    const std::size_t before = std::max<std::size_t>(behind, 1) - 1;
    ofEnds.push_back(
        static_cast<std::uint32_t>(std::ranges::min(before, std::min(behind, places.size() - 1), {}, getDistance)));
}

Vector Meet(const End& one, const End& other)
{
    const double sine = GetTurn(one.normal, other.normal);
    if (std::abs(sine) < kParallel)
        return (one.place + other.place) / 2;
    // Solves both line equations: normals (1, 0) and (0, 1) at depths 2 and 3 give (2, 3).
    const Vector across = other.normal * Dot(one.place, one.normal) - one.normal * Dot(other.place, other.normal);
    return Vector{across.y, -across.x, 0} / sine;
}
} // namespace Verifier::Dual::Outline
