/*
 * Builds the box axis by axis from the stock box, widened by the precision, and lets it start at 0
 * where the cut goes through the turning axis.
 */
#include "qdVerifierCore/src/turning/GetTurningSection.h"

#include "qdVerifierCore/src/workpiece/qdvWorkpiece.h"
#include "settings/qdDebugSettings.h"

namespace Verifier
{
geom::TAlignedBox3<float> GetTurningSection(const qdvWorkpiece& workpiece)
{
    const bool isQuarter = qdDebugSettings::GetTurningSection() != 0;
    if ((!isQuarter && !qdDebugSettings::GetRotationalDebugView()) || !workpiece.GetSpindleState().IsOn())
        return {};
    const float beyond = workpiece.GetPrecision();
    const auto& box = workpiece.GetStockBox();
    geom::TAlignedBox3<float> section;
    for (int axis = 0; axis < 3; ++axis)
    {
        // 0 is the turning axis itself, 1 and 2 follow cyclically: for turning axis 1, the axes 0,
        // 1, 2 get 2, 0, 1. Half a stock is bounded at 0 in one direction, a quarter in two.
        const int turn = (axis + 3 - static_cast<int>(workpiece.GetSpindleState().GetTurningAxis())) % 3;
        const bool startsAtAxis = turn == 2 || (turn == 1 && isQuarter);
        section.min[axis] = startsAtAxis ? 0 : box.min[axis] - beyond;
        section.max[axis] = box.max[axis] + beyond;
    }
    return section;
}
} // namespace Verifier
