/*
 * Holds a tool body as a shaft of separate parts and derives its sizes from them whenever asked.
 * The shaft is a list of pointers, so copying and converting clone the parts first; only the
 * constructor that takes a Shaft shares them. Boxes are stacked from the body up to the arbor and
 * then the holder.
 */
#include "tools/revolved/qdGenericRevolvedTool.h"

#include "tools/revolved/qdRevolvedPartBuilders.h"

namespace cadcam
{
qdGenericRevolvedTool::qdGenericRevolvedTool()
    : qdToolKind(qdHolderDefinition<double>(Units::Metric), MakeCylinderArbor(1, 0.5, Units::Metric), Units::Metric)
{
}

qdGenericRevolvedTool::qdGenericRevolvedTool(const qdHolderDefinition<double>& holder,
    const qdArborDefinition<double>& arbor, const qdNonCuttingPartDefinition<double>& nonCuttingPart,
    const qdCuttingPartDefinition<double>& cuttingPart, Units units)
    : qdToolKind(holder, arbor, units), m_shaft(qdToolShaft::MakeShaft(cuttingPart, nonCuttingPart))
{
}

qdGenericRevolvedTool::qdGenericRevolvedTool(const qdHolderDefinition<double>& holder,
    const qdArborDefinition<double>& arbor, const qdToolShaft::Shaft& shaft, Units units)
    : qdToolKind(holder, arbor, units), m_shaft(qdToolShaft::CopyValidated(shaft))
{
}

qdGenericRevolvedTool::qdGenericRevolvedTool(const qdGenericRevolvedTool& other)
    : qdToolKind(other), m_shaft(qdToolShaft::Clone(other.m_shaft)), m_label(other.m_label)
{
}

qdGenericRevolvedTool& qdGenericRevolvedTool::operator=(const qdGenericRevolvedTool& other)
{
    // Cloning can throw on a part of a wrong kind, so it comes before anything here is changed; it
    // also makes self-assignment harmless.
    auto shaft = qdToolShaft::Clone(other.m_shaft);
    qdToolKind::operator=(other);
    m_shaft = std::move(shaft);
    m_label = other.m_label;
    return *this;
}

qd3dBoundingBox<double> qdGenericRevolvedTool::GetBoundingBox(std::uint32_t partMask) const
{
    const auto measures = qdToolShaft::Measure(m_shaft);
    qd3dBoundingBox<double> result;
    if (partMask & kCuttingPart)
        result.Extend(measures.cuttingBox);
    if (partMask & kNonCuttingPart)
        result.Extend(measures.nonCuttingBox);

    // The stack begins with the whole body whatever the mask says, because arbor and holder keep
    // their height even when the body isn't asked for.
    auto stack = measures.cuttingBox;
    stack.Extend(measures.nonCuttingBox);
    StackPartBox(stack, result, partMask, GetArbor().GetSolidDefinition().GetBoundingBox(), kArborPart);
    StackPartBox(stack, result, partMask, GetHolder().GetSolidDefinition().GetBoundingBox(), kHolderPart);
    return result;
}

void qdGenericRevolvedTool::Scale(Units newUnits, const double& factor)
{
    // The host may hold the parts too, and expects them in its own units.
    auto shaft = qdToolShaft::Clone(m_shaft);
    // A factor of exactly 1 asks the parts to keep their numbers; m_shaft is replaced only after
    // both conversions succeed.
    qdToolShaft::SetUnits(shaft, newUnits, factor == 1.0);
    qdRevolvedTool::Scale(newUnits, factor);
    m_shaft = std::move(shaft);
}
} // namespace cadcam
