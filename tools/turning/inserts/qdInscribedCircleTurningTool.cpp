/*
 * Keeps the corner radius and inscribed circle shared by several inserts. Derived classes call the
 * checks from their own constructors, since only they know their insert type.
 */
#include "tools/turning/inserts/qdInscribedCircleTurningTool.h"

namespace cadcam
{
qdInscribedCircleTurningTool::qdInscribedCircleTurningTool(Units units, InsertType insertType)
    : qdTypedExtrudedTool(MakeDefaultHolder(units, insertType), units),
      m_cornerRadius(units == Units::Metric ? 1 : 0.039),
      m_inscribedCircleDiameter(units == Units::Metric ? 10 : 0.39)
{
}

// The units come from the holder, so the thickness and both sizes must be given in the holder's
// units.
qdInscribedCircleTurningTool::qdInscribedCircleTurningTool(
    const qdHolderDefinition<double>& holder, double thickness, double cornerRadius, double inscribedCircleDiameter)
    : qdTypedExtrudedTool(holder, thickness, holder.GetUnits()),
      m_cornerRadius(cornerRadius),
      m_inscribedCircleDiameter(inscribedCircleDiameter)
{
}

void qdInscribedCircleTurningTool::ValidateSize(InsertType insertType) const
{
    ValidateHolder(insertType);
    ValidateCornerRadius(m_cornerRadius);
    ValidateInscribedCircleDiameter(m_inscribedCircleDiameter);
}
} // namespace cadcam
