#pragma once

#include "qdVerifierCore/src/names/Declarations.h"
#include "qdVerifierGeom/TAlignedBox3.h"
#include "qdverifiermath/qdTPoint3d.h"

#include <span>

namespace Verifier
{
/// What lies between two places on an axis and no farther from it than a radius.
struct qdvTurnedSpace
{
    double first = 3e38;
    double last = -3e38;
    double radius = 0;

    bool IsEmpty() const { return first > last; }
    qdvTurnedSpace Grown(double margin) const { return {first - margin, last + margin, radius + margin}; }
};

/// Whether all between some corners, as the axis sees them, surely lies outside of a space.
bool IsOutside(std::span<const cadcam::qdTPoint3d<double>> corners, const qdvTurnedSpace& space);

/// Around a box, which must be valid.
qdvTurnedSpace FindSpaceAround(const qdvSpindleAxis& axis, const geom::TAlignedBox3<float>& box);

/// Around all material of a slice.
qdvTurnedSpace FindMaterialAround(
    const qdvSpindleAxis& axis, qdvWorkpiece& workpiece, const qdvFieldInterleaving& slice);
} // namespace Verifier
