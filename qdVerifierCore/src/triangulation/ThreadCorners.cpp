/*
 * Finds the corners of a turned stock's outline in a box. The ends of nails around it tell the
 * axis and which way the surface faces; an end made in the middle of the box starts the outline.
 */
#include "qdVerifierCore/src/triangulation/ThreadCorners.h"

#include "qdVerifierCore/src/triangulation/outline/TurnedOutline.h"

namespace Verifier::Dual
{
std::optional<ThreadCorners> FindThreadCorners(const qdvExtFieldWorkpiece& stock, const SweptPlaces& swept,
    const std::vector<const Crossing*>& ends, const geom::TAlignedBox3<float>& box)
{
    using namespace Outline;
    Axis axis(stock);
    OfStock normal;
    bool isMilled = false;
    for (const Crossing* const end : ends)
    {
        normal += end->normal;
        if (!end->data)
            continue;
        isMilled = isMilled || swept.Knows(end->data->moveWord);
        // Of several ends that know an axis with a rise, the last one decides.
        if (const Axis other = FindAxis(stock, swept, *end->data); other.rise != 0)
            axis = other;
    }
    if (isMilled && axis.rise == 0) // it's no thread
        return std::nullopt;
    const Outline::Vector place(box.GetCenter());
    const Outline::Vector from = place - axis.place;
    const Outline::Vector outwards = Normalized(from - axis.way * Dot(from, axis.way));
    // The normal points away from the axis or towards it, whichever agrees with the ends' summed
    // normals.
    const End middle{place, outwards * std::copysign(1, Dot(OfStock(outwards), normal)), nullptr};
    return TurnedOutline(stock, middle, false, axis).FindCorners(box, ends);
}
} // namespace Verifier::Dual
