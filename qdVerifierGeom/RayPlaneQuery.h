#pragma once

#include "qdverifiermath/TVector3.h"

namespace Verifier::geom
{
/// Where a ray meets the plane `normal * x = constant`: at `origin + t * direction`.
struct RayPlaneQuery
{
    /// Looks on both sides of the origin, and with `oneSided` only at planes that face the ray. A ray within the plane
    /// meets it at its origin.
    bool Find(bool oneSided);

    /// Only from the origin on.
    bool FindForward() { return Find(false) && t >= 0; }

    math::TVector3<float> origin;
    math::TVector3<float> direction;
    math::TVector3<float> normal;
    float constant = 0;

    float t = 0; ///< the result
};
} // namespace Verifier::geom
