/*
 * Holds what inserts given by dimensions have in common: a thickness, a default holder and checks
 * on values and holder. The constructors hand the holder to the base class, and only the one with
 * an explicit thickness validates it. Derived tools can call the other checks once the base is
 * built.
 */
#include "tools/turning/qdTypedExtrudedTool.h"

#include "qdverifiermath/qdcadcamError.h"
#include "tools/turning/qdTurningToolHelper.h"

namespace cadcam
{
namespace
{
double GetDefaultThickness(measures::qdMeasurable::Units units)
{
    return units == measures::qdMeasurable::Units::Metric ? 3 : 0.11;
}
} // namespace

qdTypedExtrudedTool::qdTypedExtrudedTool(Units units) : qdExtrudedTool(units), m_thickness(GetDefaultThickness(units))
{
}

qdTypedExtrudedTool::qdTypedExtrudedTool(const qdHolderDefinition<double>& holder, Units units)
    : qdExtrudedTool(holder, qdArborDefinition<double>(units), units), m_thickness(GetDefaultThickness(units))
{
}

qdTypedExtrudedTool::qdTypedExtrudedTool(const qdHolderDefinition<double>& holder, double thickness, Units units)
    : qdExtrudedTool(holder, qdArborDefinition<double>(Units::Metric), units), m_thickness(thickness)
{
    CheckTool(Error::InvalidTypedExtrudedTool, [&] { ValidateThickness(thickness); });
}

qdHolderDefinition<double> qdTypedExtrudedTool::MakeDefaultHolder(Units units, InsertType insertType)
{
    return qdHolderDefinition<double>(qdTurningSolidDefinition<double>(units, insertType));
}

// The helper itself throws for negative sizes, so the error named here covers only a radius above
// half the diameter.
void qdTypedExtrudedTool::ValidateCornerRadiusAgainstDiameter(double cornerRadius, double inscribedCircleDiameter)
{
    CheckToolValue(qdTurningToolHelper::IsCornerRadiusValid(cornerRadius, inscribedCircleDiameter),
        Error::CornerLargerThanInscribedCircle);
}

// Reads the holder back from the tool, so it can run only after the base class has received it.
void qdTypedExtrudedTool::ValidateHolder(InsertType insertType) const
{
    CheckToolValue(GetTurningSolidDefinition(*this).GetInsertType() == insertType, Error::HolderOfOtherInsert);
}

void qdTypedExtrudedTool::Scale(Units newUnits, const double& factor)
{
    qdExtrudedTool::Scale(newUnits, factor);
    // The thickness is a length and has to follow the unit change: 3 with a factor of 1 / 25.4
    // becomes about 0.118.
    m_thickness *= factor;
}
} // namespace cadcam
