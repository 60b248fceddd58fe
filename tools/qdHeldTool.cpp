/*
 * Keeps the arbor and holder of a tool and works on both together. For bounding boxes the tool's
 * body is stacked first, then the arbor, then the holder, since each part starts at the top of
 * what is already there. A change of units goes to the two parts first and then to the tool's own
 * lengths.
 */
#include "tools/qdHeldTool.h"

namespace cadcam
{
qdHeldTool::qdHeldTool(Units units) : qdTool(units), m_arbor(units), m_holder(units) {}

qdHeldTool::qdHeldTool(const qdHolderDefinition<double>& holder, const qdArborDefinition<double>& arbor, Units units)
    : qdTool(units), m_arbor(arbor), m_holder(holder)
{
}

void qdHeldTool::StopSharing()
{
    m_arbor.StopSharing();
    m_holder.StopSharing();
}

qd3dBoundingBox<double> qdHeldTool::GetBoundingBoxOnBody(
    const qd3dBoundingBox<double>& body, std::uint32_t partMask) const
{
    qd3dBoundingBox<double> stack;
    qd3dBoundingBox<double> result;
    // The body counts as cutting part and shaft at once, so it goes in under whichever the mask
    // names. With the shaft alone, mask 2, it is passed as `kNonCuttingPart` and lands in the
    // result.
    StackPartBox(stack, result, partMask, body, partMask & kCuttingPart ? kCuttingPart : kNonCuttingPart);
    StackPartBox(stack, result, partMask, m_arbor.GetSolidDefinition().GetBoundingBox(), kArborPart);
    StackPartBox(stack, result, partMask, m_holder.GetSolidDefinition().GetBoundingBox(), kHolderPart);
    return result;
}

void qdHeldTool::Scale(Units newUnits, const double& factor)
{
    const bool keepValues = factor == 1.0;
    m_arbor.SetUnits(newUnits, keepValues);
    m_holder.SetUnits(newUnits, keepValues);
    ScaleParameters(newUnits, factor);
}

void qdHeldTool::ScaleParameters(Units, double factor)
{
    // Works in place through the pointers, so a length listed twice would be scaled twice.
    for (double* const length : GetLengths())
        *length *= factor;
}
} // namespace cadcam
