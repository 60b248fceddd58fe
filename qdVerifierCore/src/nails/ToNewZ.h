#pragma once

#include "qdVerifierGeom/TAlignedBox3.h"
#include "qdVerifierGeom/TBox3.h"
#include "qdverifiermath/Quaternion.h"

#include <cstdint>

/// Turns the stock so that the nails of a board run along z: the axis 0 (X), 1 (Y) or 2 (Z) becomes the third one, and
/// the others follow it in their order. Any other direction throws.
namespace Verifier::util
{
using Vector = cadcam::qdTPoint3d<float>;

Vector ToNewZ(std::uint32_t direction, const Vector& vector);
MATH::Quaternion<float> ToNewZ(std::uint32_t direction, const MATH::Quaternion<float>& orientation);
geom::TAlignedBox3<float> ToNewZ(std::uint32_t direction, const geom::TAlignedBox3<float>& box);
geom::TBox3<float> ToNewZ(std::uint32_t direction, const geom::TBox3<float>& box);

Vector FromNewZ(std::uint32_t direction, const Vector& vector);
geom::TAlignedBox3<float> FromNewZ(std::uint32_t direction, const geom::TAlignedBox3<float>& box);
} // namespace Verifier::util
