#pragma once

#include "qdVerifierCore/src/nails/qdvFieldInterleaving.h"
#include "qdVerifierGeom/TAlignedBox3.h"

namespace Verifier
{
/// What is known of the nails of a grid, or of one slice of it, by groups of neighbours, so that nobody needs to look at
/// every nail.
///
/// Boxes are in the grid's own coordinates: x along its rows, z along the nails and counted as these count. Groups of
/// the whole grid also answer for a strip of it alone.
class qdvNailGroups
{
public:
    using AlignedBox = geom::TAlignedBox3<float>;

    virtual ~qdvNailGroups() = default;

    /// To be called after nails under the box have changed, whatever its heights.
    virtual void MarkChanged(const AlignedBox& box, const qdvFieldInterleaving& strip = {}) = 0;

    /// Exactly of all material; not valid when there is none.
    virtual AlignedBox GetBounds() = 0;

    /// Bounds the material within a box; not valid when there is none. No material lies outside, but a group that is
    /// only near may count, too.
    virtual AlignedBox GetGroupMaterialBox(const AlignedBox& box, const qdvFieldInterleaving& strip = {}) = 0;
};
} // namespace Verifier
