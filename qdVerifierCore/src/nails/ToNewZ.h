#pragma once

#include "foundation/Require.h"
#include "qdVerifierGeom/TAlignedBox3.h"
#include "qdVerifierGeom/TBox3.h"
#include "qdverifiermath/Quaternion.h"

#include <cstdint>

/// Turns stock coordinates so that the nails of a board run along z. `direction` 0 (X) gives (y, z, x), 1 (Y) gives (z,
/// x, y), and 2 (Z) changes nothing; anything else throws.
namespace Verifier::util
{
using Vector = cadcam::qdTPoint3d<float>;

inline Vector ToNewZ(std::uint32_t direction, const Vector& v)
{
    misc::Require(direction <= 2, "Verifier::util::ToNewZ: unknown nail direction");
    return direction == 0 ? Vector{v.y, v.z, v.x} : direction == 1 ? Vector{v.z, v.x, v.y} : v;
}
MATH::Quaternion<float> ToNewZ(std::uint32_t direction, const MATH::Quaternion<float>& orientation);
geom::TAlignedBox3<float> ToNewZ(std::uint32_t direction, const geom::TAlignedBox3<float>& box);
geom::TBox3<float> ToNewZ(std::uint32_t direction, const geom::TBox3<float>& box);

inline Vector FromNewZ(std::uint32_t direction, const Vector& v)
{
    misc::Require(direction <= 2, "Verifier::util::FromNewZ: unknown nail direction");
    return direction == 0 ? Vector{v.z, v.x, v.y} : direction == 1 ? Vector{v.y, v.z, v.x} : v;
}
geom::TAlignedBox3<float> FromNewZ(std::uint32_t direction, const geom::TAlignedBox3<float>& box);
} // namespace Verifier::util
