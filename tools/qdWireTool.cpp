/*
 * Checks, measures and rescales a wire that consists of a cutting part alone.
 */
#include "tools/qdWireTool.h"

#include "qdverifiermath/qdcadcamError.h"
#include "tools/qdToolChecks.h"

namespace cadcam
{
qdWireTool::qdWireTool() : qdToolKind(Units::Metric) {}

qdWireTool::qdWireTool(double wireDiameter, double wireLength, Units units, bool infiniteLength)
    : qdToolKind(units), m_wireDiameter(wireDiameter), m_wireLength(wireLength), m_infiniteLength(infiniteLength)
{
    CheckToolValue(wireDiameter > 0 && wireDiameter <= kLargestToolSize, Error::InvalidToolDiameter, wireDiameter);
    // An endless wire may carry any length, even 0, and the bounding box still ends there.
    CheckToolValue(
        infiniteLength || (wireLength > 0 && wireLength <= kLargestToolSize), Error::InvalidFluteLength, wireLength);
}

qd3dBoundingBox<double> qdWireTool::GetBoundingBox(std::uint32_t partMask) const
{
    if (!(partMask & kCuttingPart))
        return {};
    const double radius = m_wireDiameter / 2;
    // Diameter 0.5 and length 100 give -0.25 to 0.25 in x and y and 0 to 100 in z.
    return {{-radius, -radius, 0}, {radius, radius, m_wireLength}};
}

void qdWireTool::Scale(Units, const double& factor)
{
    m_wireDiameter *= factor;
    m_wireLength *= factor;
}
} // namespace cadcam
