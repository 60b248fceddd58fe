#include "tools/parts/qdTypedExtrudedSolidDefinition.h"

#include "foundation/Require.h"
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
    constexpr double kLowest = 1e-12;
    CheckToolValue(hand <= Hand::Right, 2266);
    CheckToolValue(shank != SK_CYLINDRICAL, 2259);
    CheckToolValue(shank == SK_RECTANGULAR, 2265);
    CheckToolValue(height > kLowest, 2036);
}

const qdTypedExtrudedSolidDefinition<double>& GetTypedExtrudedSolidDefinition(const qdSolidDefinition<double>& solid)
{
    const auto* const typed = dynamic_cast<const qdTypedExtrudedSolidDefinition<double>*>(&solid);
    misc::Require(typed, "`anonymous-namespace'::TypedExtrudedSolidDefinitionGetter::Default: Unexpected solid!");
    return *typed;
}
} // namespace cadcam
