#pragma once

#include "qdverifiermath/qdTPoint3d.h"

#include <array>
#include <cstdint>
#include <span>
#include <vector>

namespace Verifier::Dual
{
using Vector = cadcam::qdTPoint3d<float>;

struct Triangle
{
    std::array<std::uint32_t, 3> corners; ///< counter-clockwise, seen from outside
    Vector normal;                        ///< of the surface where its nail passes through

    void Remove() { corners[1] = corners[0]; }
    bool IsRemoved() const { return corners[1] == corners[0]; }
};

/// Removes vertices of a closed surface as long as it stays closed and strays by no more than the tolerance. So flat
/// parts and straight edges keep few triangles. Only the vertices from `first` to before `end` are removed, in favour
/// of others among them. The triangles must be all that have such a vertex, and nobody else may change them meanwhile.
void SimplifyBlock(std::span<const Vector> vertices, std::uint32_t first, std::uint32_t end,
    const std::vector<Triangle*>& triangles, float tolerance);
} // namespace Verifier::Dual
