/*
 * Turns the bulge form of an arc into centre, radius and sweep. The half chord and the centre's
 * offset from it give the frame, whose x axis points at the start, so the start angle is 0.
 */
#include "qdVerifierGeom/qdTArcCircle.h"

#include "foundation/qdException.h"
#include "qdVerifierGeom/qdTijCoordSystem3d.h"
#include "qdverifiermath/Rounding.h"

#include <cmath>
#include <numbers>

namespace geoDef
{
using Vector = mathdef::qdTVector3<double>;

Vector GetOrthogonalOnBase(const Vector& base, const Vector& direction)
{
    const Vector unit = Normalized(base);
    // Takes away the part along the base: base (2, 0, 0) and direction (3, 4, 0) leave (0, 4, 0),
    // which is returned as (0, 1, 0).
    const Vector rest = direction - unit * Dot(direction, unit);
    if (Length(rest) > cadcam::kRounding)
        return Normalized(rest);
    misc::ThrowException("Can not build orthogonal vector on base, base and direction are colinear");
}

qdTArcCircle<double> MakeArcFromBulge(const Vector& start, const Vector& end, const Vector& normalToPlane, double bulge,
    const qdTArcCircle<double>::Location::Link& link)
{
    const Vector way = end - start;
    if (std::abs(Dot(normalToPlane, way)) > cadcam::kRounding)
        misc::ThrowException("start and end point must be in the same plane defined by normalToPlane");
    const double size = std::abs(bulge);
    if (size <= cadcam::kRounding)
        misc::ThrowException("Zero bulge factor not allowed");

    const double chord = Length(way);
    const double radius = chord * (size * size + 1) / (4 * size);
    const double angle = 4 * std::atan(size);

    const Vector along = Normalized(way);
    const Vector left = Normalized(Cross(normalToPlane, along));
    const double halfChord = chord / 2;
    // Positive is to the left of the way. A chord of 2 with a bulge of 0.5 gives 0.75 and a radius
    // of 1.25; for sizes above 1 the centre moves to the right.
    const double toCenter = (1 / size - size) * chord / 4;
    const Vector center = start + along * halfChord + left * toCenter;

    // From the centre to the start, and the same turned by a quarter about the normal.
    const Vector i = -(along * halfChord + left * toCenter);
    const Vector j = GetOrthogonalOnBase(i, along * toCenter - left * halfChord);
    // Both sweeps reach the same end: 0.5 gives about 1.85, and -0.5 gives 1.85 - 6.28 = -4.43.
    return {{radius, 0, bulge > 0 ? angle : angle - 2 * std::numbers::pi},
        misc::MakeAutoPointer<qdTijCoordSystem3d<double>>(center, Normalized(i), j), link};
}
} // namespace geoDef
