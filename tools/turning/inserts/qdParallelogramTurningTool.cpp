#include "tools/turning/inserts/qdParallelogramTurningTool.h"

#include "tools/qdToolChecks.h"
#include "tools/turning/qdTurningToolHelper.h"

namespace cadcam
{
qdParallelogramTurningTool::qdParallelogramTurningTool(Units units)
    : qdToolKind(MakeDefaultHolder(units, InsertType::Parallelogram), units),
      m_cornerRadius(units == Units::Metric ? 1 : 0.039),
      m_formAngle(85),
      m_width(units == Units::Metric ? 10 : 0.39),
      m_length(units == Units::Metric ? 12 : 0.47)
{
}

qdParallelogramTurningTool::qdParallelogramTurningTool(const qdHolderDefinition<double>& holder, double thickness,
    double cornerRadius, double formAngle, double width, double length)
    : qdToolKind(holder, thickness, holder.GetUnits()),
      m_cornerRadius(cornerRadius),
      m_formAngle(formAngle),
      m_width(width),
      m_length(length)
{
    CheckTool(2328, [this] { Validate(); });
}

void qdParallelogramTurningTool::Validate() const
{
    ValidateHolder(InsertType::Parallelogram);
    ValidateCornerRadius(m_cornerRadius);
    ValidateFormAngle(m_formAngle);
    ValidateWidth(m_width);
    ValidateCuttingEdgeDistance(m_length);
    CheckToolValue(qdTurningToolHelper::IsCornerRadiusValid(m_cornerRadius, m_formAngle, m_width, m_length), 2278);
}
} // namespace cadcam
