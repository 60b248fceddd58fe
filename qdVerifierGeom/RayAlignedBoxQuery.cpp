/*
 * Cuts the line by the two planes of one axis after another and keeps the stretch between the
 * latest entry and the earliest exit.
 */
#include "qdVerifierGeom/RayAlignedBoxQuery.h"

#include <limits>
#include <utility>

namespace Verifier::geom
{
bool RayAlignedBoxQuery::Find()
{
    entry = -std::numeric_limits<float>::infinity();
    exit = std::numeric_limits<float>::infinity();
    for (int axis = 0; axis < 3; ++axis)
    {
        // There is nothing to divide by: such a line lies between the two planes for all t or for
        // none.
        if (direction[axis] == 0)
        {
            if (origin[axis] < min[axis] || origin[axis] > max[axis])
                return false;
            continue;
        }

        const float inverse = 1 / direction[axis];
        float near = (min[axis] - origin[axis]) * inverse;
        float far = (max[axis] - origin[axis]) * inverse;
        int farFace = axis + 1;
        if (inverse < 0)
        {
            std::swap(near, far);
            farFace = -farFace;
        }
        if (near > exit || entry > far)
            return false;
        if (near > entry)
        {
            entry = near;
            // The line enters opposite to where it leaves: with a negative y direction `farFace`
            // is -2 and the entry face 2.
            entryFace = -farFace;
        }
        if (exit > far)
        {
            exit = far;
            exitFace = farFace;
        }
    }
    return true;
}
} // namespace Verifier::geom
