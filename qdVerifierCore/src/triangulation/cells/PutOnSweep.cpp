/*
 * Shifts a point to where a `SweepFinder` puts the surface, in two passes with a shrinking depth.
 * A single crossing is moved directly; for a patch, ends that stand for its distinct surfaces are
 * moved, and the vertex is solved anew from them after each pass. Without a finder, places stay
 * unchanged.
 */
#include "qdVerifierCore/src/triangulation/cells/PutOnSweep.h"

#include "qdVerifierCore/src/triangulation/cells/FindVertex.h"

#include <algorithm>
#include <vector>

namespace Verifier::Dual
{
namespace
{
constexpr std::array kDepths{0.5f, 0.06f}; ///< for the `SweepFinder`, in nail distances: roughly, then exactly
} // namespace

Vector PutOnSweep(const BlockCrossings& crossings, const SweepFinder& findSweep, Crossing end, const Vector& place)
{
    end.position = place;
    // The copy keeps the target fixed while `end` changes.
    if (findSweep)
        for (const float depth : kDepths)
            findSweep(end, Vector(end.position), depth * crossings.GetStock().GetPrecision());
    return end.position;
}

Vector PutOnSweep(const BlockCrossings& crossings, const SweepFinder& findSweep, const Place& cell,
    std::span<const CrossingCorner> patch, const PlaneSum& walls, const geom::TAlignedBox3<float>& box, Vector vertex)
{
    if (!findSweep)
        return vertex;
    std::vector<Crossing> ends;
    std::vector<CrossingCorner> corners;
    for (const auto& [crossing, place] : patch)
    {
        const Crossing& end = crossings[crossing];
        const auto isAlike = [&](const Crossing& other)
        {
            return end.data && other.data && end.data->moveWord == other.data->moveWord &&
                   Dot(end.normal, other.normal) > kSmooth;
        };
        // The first of several like ends stands for them all; ends without data are never merged.
        if (std::ranges::any_of(ends, isAlike))
            continue;
        // Indexes `ends`, not `crossings`, so it must come before the end is added.
        corners.push_back({static_cast<std::uint32_t>(ends.size()), place});
        ends.push_back(end);
    }
    for (const float depth : kDepths)
    {
        // The second pass starts from the ends and vertex of the first.
        for (Crossing& end : ends)
            findSweep(end, vertex, depth * crossings.GetStock().GetPrecision());
        vertex = FindVertex(crossings, cell, ends, corners, walls, box);
    }
    return vertex;
}
} // namespace Verifier::Dual
