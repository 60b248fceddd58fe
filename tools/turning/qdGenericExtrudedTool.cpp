/*
 * Keeps a freely shaped cutting part beside the holder and arbor of the base class, and measures
 * the tool from the solids themselves. The base class does not know the cutting part, so sharing
 * and unit changes are passed on to it here, after the base has done its share. Boxes and lengths
 * are computed anew on each call.
 */
#include "tools/turning/qdGenericExtrudedTool.h"

#include "geometry2d/qd2dContourBoxes.h"
#include "tools/parts/qdExtrudedSolidDefinition.h"
#include "tools/revolved/qdRevolvedPartBuilders.h"

namespace cadcam
{
namespace
{
using ExtrudedSolid = qdExtrudedSolidDefinition<double>;

double GetSign(double value)
{
    return (value > 0) - (value < 0);
}
} // namespace

qdGenericExtrudedTool::qdGenericExtrudedTool() : qdToolKind(Units::Metric), m_cuttingPart(Units::Metric) {}

qdGenericExtrudedTool::qdGenericExtrudedTool(
    const qdCuttingPartDefinition<double>& cuttingPart, const qdHolderDefinition<double>& holder, Units units)
    : qdToolKind(holder, MakeCylinderArbor(0, 0, Units::Metric), units), m_cuttingPart(cuttingPart)
{
}

void qdGenericExtrudedTool::StopSharing()
{
    qdExtrudedTool::StopSharing();
    m_cuttingPart.StopSharing();
}

qd3dBoundingBox<double> qdGenericExtrudedTool::GetBoundingBox(std::uint32_t partMask) const
{
    // Bits for other parts are ignored.
    qd3dBoundingBox<double> box;
    if (partMask & kCuttingPart)
        box.Extend(m_cuttingPart.GetSolidDefinition().GetBoundingBox());
    if (partMask & kHolderPart)
        box.Extend(GetHolder().GetSolidDefinition().GetBoundingBox());
    return box;
}

double qdGenericExtrudedTool::GetOverallLength() const
{
    const auto& holder = GetHolder().GetSolidDefinition();
    const auto holderBox = holder.GetBoundingBox();
    // An uninitialized box stands for a missing holder. An insert that is not extruded then counts
    // as 0.
    if (!holderBox.IsInitialized())
    {
        const auto* insert = dynamic_cast<const ExtrudedSolid*>(&m_cuttingPart.GetSolidDefinition());
        return insert ? GetContoursBoundingBox(insert->GetContour().outlines).GetHeight() : 0;
    }

    const auto* extrudedHolder = dynamic_cast<const ExtrudedSolid*>(&holder);
    if (!extrudedHolder)
        return 0;
    const auto size = holderBox.GetSize();
    // The sign of the extrusion's z decides whether the y size is taken off or added. A box with y
    // = 20 and z = 30 gives 10 for a positive z, 50 for a negative one and 30 for zero.
    return size.z - size.y * GetSign(extrudedHolder->GetExtrusionVector().z);
}

void qdGenericExtrudedTool::Scale(Units newUnits, const double& factor)
{
    qdExtrudedTool::Scale(newUnits, factor);
    m_cuttingPart.SetUnits(newUnits, factor == 1.0);
}
} // namespace cadcam
