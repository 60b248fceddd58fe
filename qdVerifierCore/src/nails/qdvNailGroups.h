#pragma once

#include "qdVerifierCore/src/nails/qdvFieldInterleaving.h"
#include "qdVerifierCore/src/nails/qdvRegion.h"

#include <utility>

namespace Verifier
{
/// What is known of the nails of a grid, or of one slice of it, by groups of neighbours, so that questions about a
/// region need no look at every nail. The answers are never too good: a region called free is free, and no material of
/// the region lies outside the boxes and rectangles; of several groups one that is only near may count, too.
///
/// Regions and boxes are in the grid's own coordinates: x along its rows, z along the nails and counted as these count.
/// Groups of the whole grid also answer for a strip of it alone.
class qdvNailGroups
{
public:
    using AlignedBox = geom::TAlignedBox3<float>;

    virtual ~qdvNailGroups() = default;

    /// To be called after nails under the box have changed, whatever its heights.
    virtual void MarkChanged(const AlignedBox& box, const qdvFieldInterleaving& strip = {}) = 0;

    /// Exactly of all material; not valid when there is none.
    virtual AlignedBox GetBounds() = 0;

    bool IsBoxFree(const qdvRegion& region, const qdvFieldInterleaving& strip = {})
    {
        return !GetGroupMaterialBox(region, strip).IsValid();
    }

    /// The bounds of the region's material; not valid when there is none.
    virtual AlignedBox GetGroupMaterialBox(const qdvRegion& region, const qdvFieldInterleaving& strip = {}) = 0;

    /// The same, and second the bounds in the frame of the region's oriented box, about its centre.
    virtual std::pair<AlignedBox, AlignedBox> GetGroupMaterialBoxes(
        const qdvRegion& region, const qdvFieldInterleaving& strip = {}) = 0;
};
} // namespace Verifier
