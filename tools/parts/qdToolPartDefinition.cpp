/*
 * Gives each tool part a solid of its own, cloned from the solid or part that it is made from or
 * assigned, and passes unit changes on to it.
 */
#include "tools/parts/qdToolPartDefinition.h"

#include "tools/parts/qdRevolvedSolidDefinition.h"
#include "tools/parts/qdSolidDefinitionCloner.h"

namespace cadcam
{
qdToolPartDefinition<double>::qdToolPartDefinition(Units units)
    : qdMeasurable(units), m_solid(misc::MakeAutoPointer<qdRevolvedSolidDefinition<double>>(units))
{
}

qdToolPartDefinition<double>::qdToolPartDefinition(const qdSolidDefinition<double>& solid)
    : qdMeasurable(solid.GetUnits()), m_solid(qdSolidDefinitionCloner<double>::Clone(solid))
{
}

qdToolPartDefinition<double>::qdToolPartDefinition(const qdToolPartDefinition& other)
    : qdMeasurable(other), m_solid(qdSolidDefinitionCloner<double>::Clone(*other.m_solid))
{
}

qdToolPartDefinition<double>& qdToolPartDefinition<double>::operator=(const qdToolPartDefinition& other)
{
    // The clone is complete before the old solid is let go, so assigning a part to itself works,
    // and a clone that throws changes nothing.
    m_solid = qdSolidDefinitionCloner<double>::Clone(*other.m_solid);
    qdMeasurable::operator=(other);
    return *this;
}

void qdToolPartDefinition<double>::Scale(Units newUnits, const double& factor)
{
    m_solid->SetUnits(newUnits, factor == 1.0);
}
} // namespace cadcam
