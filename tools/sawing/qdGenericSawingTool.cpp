/*
 * Builds a saw from holder and thickness alone and refuses to give a bounding box, since no other
 * blade size is stored.
 */
#include "tools/sawing/qdGenericSawingTool.h"

#include "qdverifiermath/qdcadcamException.h"

namespace cadcam
{
// Delegates, so the default values pass through the base class's checks too.
qdGenericSawingTool::qdGenericSawingTool()
    : qdGenericSawingTool(qdHolderDefinition<double>(Units::Metric), 5, Units::Metric)
{
}

qdGenericSawingTool::qdGenericSawingTool(const qdHolderDefinition<double>& holder, double thickness, Units units)
    : qdToolKind(holder, thickness, units)
{
}

qd3dBoundingBox<double> qdGenericSawingTool::GetBoundingBox(std::uint32_t) const
{
    throw qdcadcamException(2685);
}
} // namespace cadcam
