#include "tools/qdHeldTool.h"

namespace cadcam
{
qdHeldTool::qdHeldTool(Units units) : qdTool(units), m_arbor(units), m_holder(units) {}

qdHeldTool::qdHeldTool(const qdHolderDefinition<double>& holder, const qdArborDefinition<double>& arbor, Units units)
    : qdTool(units), m_arbor(arbor), m_holder(holder)
{
}

void qdHeldTool::Scale(Units newUnits, const double& factor)
{
    const bool keepValues = factor == 1.0;
    m_arbor.SetUnits(newUnits, keepValues);
    m_holder.SetUnits(newUnits, keepValues);
}
} // namespace cadcam
