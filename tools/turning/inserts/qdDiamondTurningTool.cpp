/*
 * Builds a rhombic insert on the inscribed-circle base, adding only the form angle and its check.
 */
#include "tools/turning/inserts/qdDiamondTurningTool.h"

#include "qdverifiermath/qdcadcamError.h"
#include "tools/qdToolChecks.h"

namespace cadcam
{
qdDiamondTurningTool::qdDiamondTurningTool(Units units) : qdToolKind(units, InsertType::Diamond), m_formAngle(55) {}

qdDiamondTurningTool::qdDiamondTurningTool(const qdHolderDefinition<double>& holder, double thickness,
    double cornerRadius, double inscribedCircleDiameter, double formAngle)
    : qdToolKind(holder, thickness, cornerRadius, inscribedCircleDiameter), m_formAngle(formAngle)
{
    // Runs in the constructor's body, when the holder and all sizes are stored. The corner check
    // comes last because it compares two sizes.
    CheckTool(Error::InvalidDiamondTool,
        [this]
        {
            ValidateSize(InsertType::Diamond);
            ValidateFormAngle(m_formAngle);
            ValidateCorners();
        });
}
} // namespace cadcam
