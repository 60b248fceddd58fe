#include "qdVerifierCore/src/bodies/CheckExtent.h"

#include "foundation/qdException.h"

#include <cmath>

namespace Verifier
{
template <class T>
void CheckExtent(const cadcam::qd3dBoundingBox<T>& box, const std::string& name)
{
    constexpr T kFarthest = 1e7;
    for (const auto& corner : {box.GetMinimum(), box.GetMaximum()})
        for (int axis = 0; axis < 3; ++axis)
            if (!(std::abs(corner[axis]) <= kFarthest))
                misc::ThrowException((name + " must lie within 1e7 of their origin!").c_str());
}

template void CheckExtent(const cadcam::qd3dBoundingBox<float>&, const std::string&);
template void CheckExtent(const cadcam::qd3dBoundingBox<double>&, const std::string&);
} // namespace Verifier
