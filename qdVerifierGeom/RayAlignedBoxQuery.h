#pragma once

#include "qdverifiermath/TVector3.h"

namespace Verifier::geom
{
/// Where the line of a ray passes through an aligned box. Its points are `origin + t * direction`; the stretch inside
/// the box may lie behind the origin.
struct RayAlignedBoxQuery
{
    using Vector = math::TVector3<float>;

    RayAlignedBoxQuery(const Vector& origin, const Vector& direction, const Vector& min, const Vector& max)
        : origin(origin), direction(direction), min(min), max(max)
    {
    }

    /// False when the line misses the box, and then the results mean nothing. Touching is a hit.
    bool Find();

    Vector origin;
    Vector direction;
    Vector min;
    Vector max;

    float entry = 0; ///< the t where the line enters
    float exit = 0;
    int entryFace = 0; ///< 1, 2 or 3 for the upper face on x, y or z, the negative number for the lower one
    int exitFace = 0;
};
} // namespace Verifier::geom
