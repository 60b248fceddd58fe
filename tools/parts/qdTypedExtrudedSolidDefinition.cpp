/*
 * Keeps the height, shank and hand that holders of turning inserts share, checks them on
 * construction, and finds this base again in a general solid.
 */
#include "tools/parts/qdTypedExtrudedSolidDefinition.h"

#include "foundation/Require.h"
#include "qdverifiermath/Rounding.h"
#include "qdverifiermath/qdcadcamError.h"
#include "tools/qdToolChecks.h"

namespace cadcam
{
qdTypedExtrudedSolidDefinition<double>::qdTypedExtrudedSolidDefinition(Units units)
    : qdSolidDefinition(units), m_height(units == Units::Metric ? 10 : 0.393)
{
}

qdTypedExtrudedSolidDefinition<double>::qdTypedExtrudedSolidDefinition(
    Hand hand, Shank shank, double height, Units units)
    : qdSolidDefinition(units), m_height(height), m_shank(shank), m_hand(hand)
{
    CheckToolValue(hand <= Hand::Right, Error::UnknownHand);
    // Tested before the general shank check, which would refuse it too, so that it gets an error
    // of its own.
    CheckToolValue(shank != SK_CYLINDRICAL, Error::CylindricalShank);
    CheckToolValue(shank == SK_RECTANGULAR, Error::UnknownShank);
    CheckToolValue(height > kRounding, Error::HeightNotPositive);
}

const qdTypedExtrudedSolidDefinition<double>& GetTypedExtrudedSolidDefinition(const qdSolidDefinition<double>& solid)
{
    // The visitor has no entry for this base class, so a cast finds it, whatever the derived type.
    // The result refers to the argument and lives no longer.
    const auto* const typed = dynamic_cast<const qdTypedExtrudedSolidDefinition<double>*>(&solid);
    misc::Require(typed, "`anonymous-namespace'::TypedExtrudedSolidDefinitionGetter::Default: Unexpected solid!");
    return *typed;
}
} // namespace cadcam
