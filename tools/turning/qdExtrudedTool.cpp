#include "tools/turning/qdExtrudedTool.h"

#include "tools/qdToolBranchVisitor.h"
#include "tools/qdToolVisitor.h"

namespace cadcam
{
qdExtrudedTool::qdExtrudedTool(Units units) : qdTool(units), m_arbor(units), m_holder(units) {}

qdExtrudedTool::qdExtrudedTool(
    const qdHolderDefinition<double>& holder, const qdArborDefinition<double>& arbor, Units units)
    : qdTool(units), m_arbor(arbor), m_holder(holder)
{
}

void qdExtrudedTool::AcceptVisitor(qdToolBranchVisitor& visitor) const
{
    visitor.Visit(*this);
}

void qdExtrudedTool::AcceptVisitor(qdToolVisitor& visitor) const
{
    visitor.Visit(static_cast<const qdTool&>(*this));
}

void qdExtrudedTool::Scale(Units newUnits, const double& factor)
{
    const bool keepValues = factor == 1.0;
    m_arbor.SetUnits(newUnits, keepValues);
    m_holder.SetUnits(newUnits, keepValues);
}
} // namespace cadcam
