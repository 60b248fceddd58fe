/*
 * Solves the plane equation for t, apart from rays that hardly approach the plane.
 */
#include "qdVerifierGeom/RayPlaneQuery.h"

#include <cmath>

namespace Verifier::geom
{
bool RayPlaneQuery::Find(bool oneSided)
{
    const float distance = Dot(normal, origin) - constant;
    const float approach = Dot(normal, direction);
    if (oneSided ? approach < -Math::Epsilon() : !(std::abs(approach) <= Math::Epsilon()))
    {
        t = -distance / approach;
        return true;
    }
    // With `oneSided`, planes facing away also come here and count only at the origin.
    if (std::abs(distance) > Math::Epsilon())
        return false;
    t = 0;
    return true;
}
} // namespace Verifier::geom
