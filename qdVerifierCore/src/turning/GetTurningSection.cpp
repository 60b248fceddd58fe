#include "qdVerifierCore/src/turning/GetTurningSection.h"

#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"
#include "settings/qdDebugSettings.h"

namespace Verifier
{
geom::TAlignedBox3<float> GetTurningSection(const qdvWorkpiece& workpiece)
{
    const auto* const stock = dynamic_cast<const qdvExtFieldWorkpiece*>(&workpiece);
    if (qdDebugSettings::GetTurningSection() == 0 || !stock || !stock->GetSpindleState().IsOn())
        return {};
    const float beyond = stock->GetPrecision();
    const auto& box = stock->GetStockBox();
    geom::TAlignedBox3<float> section;
    for (int axis = 0; axis < 3; ++axis)
    {
        const bool isTurningAxis = axis == static_cast<int>(stock->GetSpindleState().GetTurningAxis());
        section.min[axis] = isTurningAxis ? box.GetMinimum()[axis] - beyond : 0;
        section.max[axis] = box.GetMaximum()[axis] + beyond;
    }
    return section;
}
} // namespace Verifier
