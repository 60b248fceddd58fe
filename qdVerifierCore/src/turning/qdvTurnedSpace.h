#pragma once

#include "qdVerifierCore/src/names/Declarations.h"
#include "qdVerifierGeom/TAlignedBox3.h"
#include "qdverifiermath/qdTPoint3d.h"

#include <span>

namespace Verifier
{
/// A cylinder about the axis, from `first` to `last`.
struct qdvTurnedSpace
{
    double first = 3e38;
    double last = -3e38;
    double radius = 0;

    bool IsEmpty() const { return first > last; }
    qdvTurnedSpace Grown(double margin) const { return {first - margin, last + margin, radius + margin}; }
};

/// Whether the convex hull of some points, in the axis's coordinates, surely lies outside of a cylinder.
bool IsOutside(std::span<const cadcam::qdTPoint3d<double>> corners, const qdvTurnedSpace& space);

/// The cylinder around a box, which must be valid.
qdvTurnedSpace FindSpaceAround(const qdvSpindleAxis& axis, const geom::TAlignedBox3<float>& box);

/// The cylinder around all material of a slice.
qdvTurnedSpace FindMaterialAround(
    const qdvSpindleAxis& axis, qdvWorkpiece& workpiece, const qdvFieldInterleaving& slice);
} // namespace Verifier
