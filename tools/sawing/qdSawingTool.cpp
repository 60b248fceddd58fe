#include "tools/sawing/qdSawingTool.h"

#include "tools/qdToolBranchVisitor.h"
#include "tools/qdToolChecks.h"
#include "tools/qdToolVisitor.h"
#include "tools/revolved/qdRevolvedTool.h"

namespace cadcam
{
qdSawingTool::qdSawingTool(const qdHolderDefinition<double>& holder, double thickness, Units units)
    : qdHeldTool(holder, qdArborDefinition<double>(holder.GetUnits()), units), m_thickness(thickness)
{
    CheckTool(2300,
        [&]
        {
            qdRevolvedTool::ValidateHolder(holder);
            CheckToolValue(thickness > 1e-12, 2302);
        });
}

void qdSawingTool::AcceptVisitor(qdToolBranchVisitor& visitor) const
{
    visitor.Visit(*this);
}

void qdSawingTool::AcceptVisitor(qdToolVisitor& visitor) const
{
    visitor.Visit(static_cast<const qdTool&>(*this));
}

void qdSawingTool::Scale(Units newUnits, const double& factor)
{
    qdHeldTool::Scale(newUnits, factor);
    m_thickness *= factor;
}
} // namespace cadcam
