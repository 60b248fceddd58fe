/*
 * Throws if a coordinate of the box's minimum or maximum is farther than 1e7 from zero.
 */
#include "qdVerifierCore/src/bodies/CheckExtent.h"

#include "foundation/qdException.h"

#include <cmath>

namespace Verifier
{
void CheckExtent(const cadcam::qd3dBoundingBox<float>& box, const std::string& name)
{
    constexpr float kFarthest = 1e7;
    // The comparison below is negated so that NaN throws too.
    for (const auto& corner : {box.GetMinimum(), box.GetMaximum()})
        for (int axis = 0; axis < 3; ++axis)
            if (!(std::abs(corner[axis]) <= kFarthest))
                misc::ThrowException((name + " must lie within 1e7 of their origin!").c_str());
}
} // namespace Verifier
