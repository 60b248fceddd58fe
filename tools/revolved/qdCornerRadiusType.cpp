/*
 * Makes a corner's type and radius agree, whichever of the two decides.
 */
#include "tools/revolved/qdCornerRadiusType.h"

#include "qdverifiermath/qdcadcamError.h"
#include "tools/qdToolChecks.h"

#include <cmath>

namespace cadcam
{
qdCornerRadiusType NormalizeCornerRadiusType(qdCornerRadiusType type, double radius)
{
    constexpr double kSmallestRadius = 1e-6;
    // A Corner of radius 5e-7 becomes None and one of 2e-6 stays; -1 stays too and is left for a
    // radius check to reject.
    return type == qdCornerRadiusType::Corner && std::abs(radius) <= kSmallestRadius ? qdCornerRadiusType::None : type;
}

void NormalizeCorner(qdCornerRadiusType& type, double& radius, double fullRadius)
{
    type = NormalizeCornerRadiusType(type, radius);
    switch (type)
    {
    case qdCornerRadiusType::None:
        radius = 0;
        return;
    case qdCornerRadiusType::Corner:
        return;
    case qdCornerRadiusType::Full:
        radius = fullRadius;
        return;
    }
    // Reached only by a value outside the enum, with the radius unchanged.
    throw qdcadcamException(Error::UnknownCornerRadiusType);
}
} // namespace cadcam
