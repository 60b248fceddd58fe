#pragma once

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

/// Around all material of a slice.
qdvTurnedSpace FindMaterialAround(
    const qdvSpindleAxis& axis, qdvWorkpiece& workpiece, const qdvFieldInterleaving& slice);
} // namespace Verifier
