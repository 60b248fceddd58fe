/*
 * Holds the measures of a parallelogram insert, with defaults for either unit system, and checks a
 * given set of them in the constructor.
 */
#include "tools/turning/inserts/qdParallelogramTurningTool.h"

#include "qdverifiermath/qdcadcamError.h"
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

// The tool takes its units from the holder, so the three lengths must be in those units too.
qdParallelogramTurningTool::qdParallelogramTurningTool(const qdHolderDefinition<double>& holder, double thickness,
    double cornerRadius, double formAngle, double width, double length)
    : qdToolKind(holder, thickness, holder.GetUnits()),
      m_cornerRadius(cornerRadius),
      m_formAngle(formAngle),
      m_width(width),
      m_length(length)
{
    // The members must be set before this, as Validate reads them and not the arguments.
    CheckTool(Error::InvalidParallelogramTool, [this] { Validate(); });
}

void qdParallelogramTurningTool::Validate() const
{
    ValidateHolder(InsertType::Parallelogram);
    ValidateCornerRadius(m_cornerRadius);
    ValidateFormAngle(m_formAngle);
    ValidateWidth(m_width);
    ValidateCuttingEdgeDistance(m_length);
    // Needs all four values together, so it follows the checks of each one alone.
    CheckToolValue(qdTurningToolHelper::IsCornerRadiusValid(m_cornerRadius, m_formAngle, m_width, m_length),
        Error::CornerDoesNotFitInsert);
}
} // namespace cadcam
