#include "tools/profiles/qdRevolvedProfileValidation.h"

namespace cadcam::qdRevolvedProfileValidation
{
bool IsSelfIntersecting(const qd2dContour<double>&)
{
    // QD_NOT_BUILT_YET: refusing profiles that cross themselves
    return false;
}
} // namespace cadcam::qdRevolvedProfileValidation
