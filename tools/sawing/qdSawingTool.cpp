#include "tools/sawing/qdSawingTool.h"

#include "tools/qdToolChecks.h"
#include "tools/revolved/qdRevolvedTool.h"

namespace cadcam
{
qdSawingTool::qdSawingTool(const qdHolderDefinition<double>& holder, double thickness, Units units)
    : qdToolFamily(holder, qdArborDefinition<double>(holder.GetUnits()), units), m_thickness(thickness)
{
    CheckTool(2300,
        [&]
        {
            qdRevolvedTool::ValidateHolder(holder);
            CheckToolValue(thickness > kRounding, 2302);
        });
}

void qdSawingTool::Scale(Units newUnits, const double& factor)
{
    qdHeldTool::Scale(newUnits, factor);
    m_thickness *= factor;
}
} // namespace cadcam
