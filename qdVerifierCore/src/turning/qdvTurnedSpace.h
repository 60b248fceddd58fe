#pragma once

#include "qdVerifierGeom/TAlignedBox3.h"

namespace Verifier
{
class qdvFieldInterleaving;
class qdvSpindleAxis;
class qdvWorkpiece;

/// What lies between two places on an axis and no farther from it than a radius.
struct qdvTurnedSpace
{
    double first = 3e38;
    double last = -3e38;
    double radius = 0;

    bool IsEmpty() const { return first > last; }
};

/// Around a box, which must be valid.
qdvTurnedSpace FindSpaceAround(const qdvSpindleAxis& axis, const geom::TAlignedBox3<float>& box);

/// Around all material of a slice.
qdvTurnedSpace FindMaterialAround(
    const qdvSpindleAxis& axis, qdvWorkpiece& workpiece, const qdvFieldInterleaving& slice);
} // namespace Verifier
