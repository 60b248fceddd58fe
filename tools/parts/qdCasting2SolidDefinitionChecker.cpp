#include "tools/parts/qdCasting2SolidDefinitionChecker.h"

#include "foundation/qdException.h"
#include "tools/parts/qdRevolvedSolidDefinition.h"

namespace cadcam
{
template <class T>
void qdCasting2SolidDefinitionChecker<T>::Visit(const qdWireSolidDefinition<T>&)
{
    misc::ThrowException("Illegal conversion of qdWireSolidDefinition& to qdRevolvedSolidDefinition& type object");
}

template <class T>
void qdCasting2SolidDefinitionChecker<T>::Visit(const qdContourTurningSolidDefinition<T>&)
{
    misc::ThrowException("cadcam::qdCasting2SolidDefinitionChecker<double>::Visit: "
                         "Illegal conversion of qdContourTurningSolidDefinition& to qdRevolvedSolidDefinition& type "
                         "object");
}

template <class T>
void qdCasting2SolidDefinitionChecker<T>::Visit(const qdTurningSolidDefinition<T>&)
{
    misc::ThrowException("Illegal conversion of qdTurningSolidDefinition& to qdRevolvedSolidDefinition& type object");
}

template <class T>
void qdCasting2SolidDefinitionChecker<T>::Visit(const qdMeshSolidDefinition<T>&)
{
    misc::ThrowException("Illegal conversion of qdMeshSolidDefinition& to qdRevolvedSolidDefinition& type object");
}

template <class T>
void qdCasting2SolidDefinitionChecker<T>::Visit(const qdExtrudedSolidDefinition<T>&)
{
    misc::ThrowException("Illegal conversion of qdExtrudedSolidDefinition& to qdRevolvedSolidDefinition& type object");
}

template <class T>
void qdCasting2SolidDefinitionChecker<T>::Visit(const qdSolidDefinition<T>&)
{
    misc::ThrowException("Illegal conversion of qdSolidDefinition& to qdRevolvedSolidDefinition& type object");
}

template class qdCasting2SolidDefinitionChecker<double>;

const qdRevolvedSolidDefinition<double>& CastToRevolvedSolidDefinition(const qdSolidDefinition<double>& solid)
{
    qdCasting2SolidDefinitionChecker<double> checker;
    solid.AcceptVisitor(checker);
    return static_cast<const qdRevolvedSolidDefinition<double>&>(solid);
}
} // namespace cadcam
