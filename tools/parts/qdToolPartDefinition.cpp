#include "tools/parts/qdToolPartDefinition.h"

#include "tools/parts/qdRevolvedSolidDefinition.h"
#include "tools/parts/qdSolidDefinitionCloner.h"

namespace cadcam
{
template <class T>
qdToolPartDefinition<T>::qdToolPartDefinition(Units units)
    : qdMeasurable(units), m_solid(misc::MakeAutoPointer<qdRevolvedSolidDefinition<T>>(units))
{
}

template <class T>
qdToolPartDefinition<T>::qdToolPartDefinition(const qdSolidDefinition<T>& solid)
    : qdMeasurable(solid.GetUnits()), m_solid(qdSolidDefinitionCloner<T>::Clone(solid))
{
}

template <class T>
qdToolPartDefinition<T>::qdToolPartDefinition(const qdToolPartDefinition& other)
    : qdMeasurable(other), m_solid(qdSolidDefinitionCloner<T>::Clone(*other.m_solid))
{
}

template <class T>
qdToolPartDefinition<T>& qdToolPartDefinition<T>::operator=(const qdToolPartDefinition& other)
{
    m_solid = qdSolidDefinitionCloner<T>::Clone(*other.m_solid);
    qdMeasurable::operator=(other);
    return *this;
}

template <class T>
void qdToolPartDefinition<T>::Scale(Units newUnits, const double& factor)
{
    m_solid->SetUnits(newUnits, factor == 1.0);
}

template class qdToolPartDefinition<double>;
} // namespace cadcam
