#include "tools/parts/qdSolidDefinitionCloner.h"

#include "foundation/qdcadcamException.h"
#include "tools/parts/qdContourTurningSolidDefinition.h"
#include "tools/parts/qdExtrudedSolidDefinition.h"
#include "tools/parts/qdMeshSolidDefinition.h"
#include "tools/parts/qdRevolvedSolidDefinition.h"
#include "tools/parts/qdTurningSolidDefinition.h"
#include "tools/parts/qdWireSolidDefinition.h"

namespace cadcam
{
template <class T>
misc::qdAutoPointer<qdSolidDefinition<T>> qdSolidDefinitionCloner<T>::Clone(const qdSolidDefinition<T>& solid)
{
    misc::qdAutoPointer<qdSolidDefinition<T>> clone;
    qdSolidDefinitionCloner cloner(&clone);
    solid.AcceptVisitor(cloner);
    return clone;
}

template <class T>
void qdSolidDefinitionCloner<T>::Visit(const qdWireSolidDefinition<T>& solid)
{
    *m_target = misc::MakeAutoPointer<qdWireSolidDefinition<T>>(solid);
}

template <class T>
void qdSolidDefinitionCloner<T>::Visit(const qdContourTurningSolidDefinition<T>& solid)
{
    *m_target = misc::MakeAutoPointer<qdContourTurningSolidDefinition<T>>(solid);
}

template <class T>
void qdSolidDefinitionCloner<T>::Visit(const qdTurningSolidDefinition<T>& solid)
{
    *m_target = misc::MakeAutoPointer<qdTurningSolidDefinition<T>>(solid);
}

template <class T>
void qdSolidDefinitionCloner<T>::Visit(const qdMeshSolidDefinition<T>& solid)
{
    *m_target = misc::MakeAutoPointer<qdMeshSolidDefinition<T>>(solid);
}

template <class T>
void qdSolidDefinitionCloner<T>::Visit(const qdExtrudedSolidDefinition<T>& solid)
{
    *m_target = misc::MakeAutoPointer<qdExtrudedSolidDefinition<T>>(solid);
}

template <class T>
void qdSolidDefinitionCloner<T>::Visit(const qdRevolvedSolidDefinition<T>& solid)
{
    *m_target = misc::MakeAutoPointer<qdRevolvedSolidDefinition<T>>(solid);
}

template <class T>
void qdSolidDefinitionCloner<T>::Visit(const qdSolidDefinition<T>&)
{
    constexpr std::uint32_t kUnknownSolidDefinition = 2183;
    throw qdcadcamException(kUnknownSolidDefinition);
}

template class qdSolidDefinitionCloner<double>;
} // namespace cadcam
