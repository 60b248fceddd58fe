#pragma once

#include "qdVerifierCore/src/nails/qdvFieldInterleaving.h"
#include "qdVerifierCore/src/nails/qdvNailGroupLayout.h"
#include "qdVerifierCore/src/nails/qdvRegion.h"

#include <utility>

namespace Verifier
{
/// Knows where groups of neighbouring nails have material, so that questions about a region don't have to look at every
/// nail. Questions may be about a strip of the grid.
///
/// The answers are on the safe side: a region that is called free is free, and all material of a region lies in the
/// returned box or rectangle. This may be a little too large, as a group near the region may be included.
class qdvNailGroups
{
public:
    using AlignedBox = geom::TAlignedBox3<float>;

    virtual ~qdvNailGroups() = default;

    virtual const qdvNailGroupLayout& GetLayout() const = 0;

    /// Must be called after nails that pass through the box have changed. The heights of the box don't matter.
    virtual void MarkChanged(const AlignedBox& box, const qdvFieldInterleaving& strip = {}) = 0;

    /// The exact bounds of all material; invalid if there is none.
    virtual AlignedBox GetBounds(const qdvFieldInterleaving& strip = {}) = 0;

    bool IsBoxFree(const qdvRegion& region, const qdvFieldInterleaving& strip = {})
    {
        return !GetGroupMaterialBox(region, strip).IsValid();
    }

    /// The bounds of the material in a region; invalid if there is none.
    virtual AlignedBox GetGroupMaterialBox(const qdvRegion& region, const qdvFieldInterleaving& strip = {}) = 0;

    /// The same, and in addition the bounds in the coordinates of the region's oriented box, relative to its centre.
    virtual std::pair<AlignedBox, AlignedBox> GetGroupMaterialBoxes(
        const qdvRegion& region, const qdvFieldInterleaving& strip = {}) = 0;
};
} // namespace Verifier
