#include "qdVerifierCore/src/rendering/ZoomBox.h"

namespace Verifier
{
void ZoomBox::PickCorner(const cadcam::qdTPoint3d<float>& point)
{
    if (!firstCorner)
        firstCorner = point;
    else if (!secondCorner || Length(point - *secondCorner) <= Length(point - *firstCorner))
        secondCorner = point;
    else
        firstCorner = point;
}
} // namespace Verifier
