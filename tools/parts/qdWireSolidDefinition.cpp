/*
 * Models a wire by diameter and length, centred on the z axis, with a flag that makes it endless
 * and its length meaningless for the bounding box.
 */
#include "tools/parts/qdWireSolidDefinition.h"

#include "qdverifiermath/qdcadcamError.h"
#include "tools/qdToolChecks.h"

#include <cmath>
#include <limits>

namespace cadcam
{
qdWireSolidDefinition<double>::qdWireSolidDefinition(
    double wireDiameter, double wireLength, Units units, bool infiniteLength)
    : qdSolidDefinition(units), m_wireDiameter(wireDiameter), m_wireLength(wireLength), m_infiniteLength(infiniteLength)
{
    CheckToolValue(
        std::abs(wireDiameter) <= kLargestToolSize, Error::InvalidToolDiameter, wireDiameter); // 0 in old files
    // An endless wire may come with any length, which is still stored and scaled.
    CheckToolValue(infiniteLength || std::abs(wireLength) <= kLargestToolSize, Error::InvalidFluteLength, wireLength);
}

qd3dBoundingBox<double> qdWireSolidDefinition<double>::GetBoundingBox() const
{
    // A diameter of 0.5 and a length of 100 give -0.25 to 0.25 across and 0 to 100 along z. An
    // endless wire has infinite ends, whose midpoint would be NaN.
    constexpr double kInfinity = std::numeric_limits<double>::infinity();
    const double radius = m_wireDiameter / 2;
    const double bottom = m_infiniteLength ? -kInfinity : 0;
    const double top = m_infiniteLength ? kInfinity : m_wireLength;
    return {{-radius, -radius, bottom}, {radius, radius, top}};
}

void qdWireSolidDefinition<double>::Scale(Units, const double& factor)
{
    m_wireDiameter *= factor;
    m_wireLength *= factor;
}
} // namespace cadcam
