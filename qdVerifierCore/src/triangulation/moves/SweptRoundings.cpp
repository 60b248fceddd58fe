/*
 * Finds the small roundings at the crossings of a patch and moves the patch's vertex to where they
 * meet the remaining surfaces. Each surface counts as a plane in a `PlaneSum`, and a rounding
 * gives its tangent plane at the point nearest to the vertex.
 */
#include "qdVerifierCore/src/triangulation/moves/SweptRoundings.h"

#include "qdVerifierCore/src/triangulation/PlaneSum.h"

#include <cmath>
#include <vector>

namespace Verifier::Dual
{
std::optional<SweptPlaces::Rounding> FindRounding(const SweptPlaces& swept, const Crossing& end)
{
    return swept.HasRoundings() ? swept.FindRounding(end.position, end.normal, end.data ? end.data->moveWord : 0)
                                : std::nullopt;
}

std::optional<Vector> FindOnRoundings(const BlockCrossings& crossings, const SweptPlaces& swept, Vector vertex,
    std::span<const CrossingCorner> patch, const geom::TAlignedBox3<float>& box)
{
    constexpr float kNear = 0.05f; // in nail distances
    if (!swept.HasRoundings())
        return std::nullopt;
    std::vector<SweptPlaces::Rounding> roundings;
    std::vector<Crossing> others;
    for (const CrossingCorner& corner : patch)
        if (const auto rounding = FindRounding(swept, crossings[corner]))
            roundings.push_back(*rounding);
        else
            others.push_back(crossings[corner]);
    // The nearest points depend on the vertex, so the second round takes them from the first
    // result.
    for (int i = 0; i < 2 && !roundings.empty(); ++i) // the second time from a nearer place
    {
        PlaneSum planes;
        for (const Crossing& other : others)
            planes.Add(other.position, other.normal);
        for (const SweptPlaces::Rounding& rounding : roundings)
        {
            const auto [place, normal, isInside] = rounding.FindNearest(vertex);
            planes.Add(place, normal);
            // Where a rounding ends at its border and goes on smoothly into the plane of another
            // crossing, both normals are nearly the same and don't fix the vertex across the
            // border. A plane through the border, facing the other crossing, does.
            for (const Crossing& other : others)
                if (const auto [border, there, goesOn] = rounding.FindNearest(other.position);
                    !goesOn && Dot(other.normal, there) > kSmooth &&
                    std::abs(Dot(other.normal, border - other.position)) < kNear * crossings.GetStock().GetPrecision())
                    planes.Add(border, Normalized(other.position - border));
        }
        vertex = planes.FindMeetingPoint(box);
    }
    return roundings.empty() ? std::nullopt : std::optional(vertex);
}
} // namespace Verifier::Dual
