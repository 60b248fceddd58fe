/*
 * Sets up and checks what saws share, a holder and a thickness, and keeps the thickness in step
 * with changes of units.
 */
#include "tools/sawing/qdSawingTool.h"

#include "qdverifiermath/Rounding.h"
#include "qdverifiermath/qdcadcamError.h"
#include "tools/qdToolChecks.h"
#include "tools/revolved/qdRevolvedTool.h"

namespace cadcam
{
// The empty arbor takes the holder's units, not those passed for the tool.
qdSawingTool::qdSawingTool(const qdHolderDefinition<double>& holder, double thickness, Units units)
    : qdToolFamily(holder, qdArborDefinition<double>(holder.GetUnits()), units), m_thickness(thickness)
{
    CheckTool(Error::InvalidSawingTool,
        [&]
        {
            qdRevolvedTool::ValidateHolder(holder);
            CheckToolValue(thickness > kRounding, Error::InvalidBladeThickness);
        });
}

void qdSawingTool::Scale(Units newUnits, const double& factor)
{
    qdHeldTool::Scale(newUnits, factor);
    // The base class doesn't know this member: 5 mm become 5 / 25.4 = 0.197 inches here.
    m_thickness *= factor;
}
} // namespace cadcam
