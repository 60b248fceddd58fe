/*
 * Holds a round insert, whose only measure besides its thickness is the diameter, and checks it
 * against the holder.
 */
#include "tools/turning/inserts/qdRoundTurningTool.h"

#include "qdverifiermath/Rounding.h"
#include "qdverifiermath/qdcadcamError.h"
#include "tools/qdToolChecks.h"

namespace cadcam
{
qdRoundTurningTool::qdRoundTurningTool(Units units)
    : qdToolKind(MakeDefaultHolder(units, InsertType::Round), units), m_diameter(units == Units::Metric ? 10 : 0.39)
{
}

qdRoundTurningTool::qdRoundTurningTool(const qdHolderDefinition<double>& holder, double thickness, double diameter)
    : qdToolKind(holder, thickness, holder.GetUnits()), m_diameter(diameter)
{
    CheckTool(Error::InvalidRoundTool,
        [this]
        {
            ValidateHolder(InsertType::Round);
            // Comes before the comparison with the holder, so that a zero or negative diameter is
            // reported as such.
            CheckToolValue(m_diameter > kRounding, Error::InsertDiameterNotPositive);
            ValidateInsertDiameter(GetTurningSolidDefinition(*this), m_diameter);
        });
}
} // namespace cadcam
