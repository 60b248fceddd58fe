/*
 * Replaces one of two optional corners at each further pick; at equal distances the second one
 * gives way.
 */
#include "qdVerifierCore/src/engine/qdvZoom.h"

namespace Verifier
{
void qdvZoom::PickCorner(const cadcam::qdTPoint3d<float>& point)
{
    if (!firstCorner)
        firstCorner = point;
    else if (!secondCorner || Length(point - *secondCorner) <= Length(point - *firstCorner))
        secondCorner = point;
    else
        firstCorner = point;
}
} // namespace Verifier
