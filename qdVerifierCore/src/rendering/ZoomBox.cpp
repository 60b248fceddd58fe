/*
 * Sets one corner after the other, then moves one coordinate of the box on each axis.
 */
#include "qdVerifierCore/src/rendering/ZoomBox.h"

#include <cmath>

namespace Verifier
{
void ZoomBox::PickCorner(const cadcam::qdTPoint3d<float>& point)
{
    if (!firstCorner)
        firstCorner = point;
    else if (!secondCorner)
        secondCorner = point;
    else
        for (int axis = 0; axis < 3; ++axis)
        {
            // References, so the assignment changes the box itself. At equal distances the second
            // corner moves.
            float& first = (*firstCorner)[axis];
            float& second = (*secondCorner)[axis];
            (std::abs(point[axis] - first) < std::abs(point[axis] - second) ? first : second) = point[axis];
        }
}
} // namespace Verifier
