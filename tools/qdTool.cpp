/*
 * Measures a tool by stacking the boxes of its parts along z and taking the height of those that
 * the mask selects. The base `Clone` only throws, so a kind has to override it.
 */
#include "tools/qdTool.h"

#include "qdverifiermath/qdcadcamError.h"
#include "qdverifiermath/qdcadcamException.h"

namespace cadcam
{
misc::qdAutoPointer<qdTool> qdTool::Clone() const
{
    throw qdcadcamException(Error::UnknownToolType);
}

double qdTool::GetShoulderLength() const
{
    return GetPartsHeight(kCuttingPart | kNonCuttingPart);
}

double qdTool::GetOverallLength() const
{
    return GetPartsHeight(kCuttingPart | kNonCuttingPart | kArborPart);
}

double qdTool::GetPartsHeight(std::uint32_t partMask) const
{
    const qd3dBoundingBox<double> box = GetBoundingBox(partMask);
    return box.IsInitialized() ? box.GetMaximum().z - box.GetMinimum().z : 0.0;
}

void qdTool::StackPartBox(qd3dBoundingBox<double>& stack, qd3dBoundingBox<double>& result, std::uint32_t partMask,
    const qd3dBoundingBox<double>& partBox, qdToolPartMask part)
{
    // Each part's bit exceeds all lower bits together, so a smaller mask names nothing from this
    // part upwards: mask 3 skips the arbor, 4.
    if (partMask < part || !partBox.IsInitialized())
        return;

    const qdTPoint3d<double> up{0, 0, stack.IsInitialized() ? stack.GetMaximum().z : 0.0};
    const qd3dBoundingBox<double> placed(partBox.GetMinimum() + up, partBox.GetMaximum() + up);
    // Done even for a part that the mask leaves out, because the parts above stand on it: with a
    // body up to 50, an arbor from 0 to 30 lands at 50 to 80.
    stack.Extend(placed);
    if (partMask & part)
        result.Extend(placed);
}
} // namespace cadcam
