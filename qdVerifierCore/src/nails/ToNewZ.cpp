/*
 * Extends the turn of single vectors to orientations and boxes; it is a cyclic change of axes, so
 * lengths and handedness stay, and `FromNewZ` can undo it.
 */
#include "qdVerifierCore/src/nails/ToNewZ.h"

namespace Verifier::util
{
using Quaternion = MATH::Quaternion<float>;

Quaternion ToNewZ(std::uint32_t direction, const Quaternion& orientation)
{
    // The choice of `turn` below would take anything but 0 and 2 for 1.
    misc::Require(direction <= 2, "Verifier::util::ToNewZ: unknown nail direction");
    if (direction == 2)
        return orientation;
    // A third of a full turn about the diagonal of the axes.
    const Quaternion turn = direction == 0 ? Quaternion{0.5f, -0.5f, -0.5f, -0.5f} : Quaternion{0.5f, 0.5f, 0.5f, 0.5f};
    return Quaternion::MultiplyNormalized(turn, orientation);
}

geom::TAlignedBox3<float> ToNewZ(std::uint32_t direction, const geom::TAlignedBox3<float>& box)
{
    // Coordinates only change places, so min stays below max and turning the two corners is
    // enough.
    return {ToNewZ(direction, box.min), ToNewZ(direction, box.max)};
}

geom::TAlignedBox3<float> FromNewZ(std::uint32_t direction, const geom::TAlignedBox3<float>& box)
{
    return {FromNewZ(direction, box.min), FromNewZ(direction, box.max)};
}

geom::TBox3<float> ToNewZ(std::uint32_t direction, const geom::TBox3<float>& box)
{
    // The columns are the box's own axes; they keep their order, so the extent stays as it is.
    const auto axis = [&](int n) { return ToNewZ(direction, box.rotation.GetColumn(n)); };
    return {
        ToNewZ(direction, box.center), box.extent, math::TMatrix3<float>{axis(0), axis(1), axis(2)}.GetTransposed()};
}
} // namespace Verifier::util
