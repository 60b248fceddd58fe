/*
 * Copies a solid known only by its base class into a new object of its own class. `Clone` gives
 * the visitor the address of an empty pointer, the solid selects the `Visit` overload, and that
 * overload writes the copy through the address.
 */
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
misc::qdAutoPointer<qdSolidDefinition<double>> qdSolidDefinitionCloner<double>::Clone(
    const qdSolidDefinition<double>& solid)
{
    // Declared before the cloner, which keeps only its address and must not outlive it.
    misc::qdAutoPointer<qdSolidDefinition<double>> clone;
    qdSolidDefinitionCloner cloner(&clone);
    solid.AcceptVisitor(cloner);
    return clone;
}

void qdSolidDefinitionCloner<double>::Visit(const qdWireSolidDefinition<double>& solid)
{
    *m_target = misc::MakeAutoPointer<qdWireSolidDefinition<double>>(solid);
}

void qdSolidDefinitionCloner<double>::Visit(const qdContourTurningSolidDefinition<double>& solid)
{
    *m_target = misc::MakeAutoPointer<qdContourTurningSolidDefinition<double>>(solid);
}

void qdSolidDefinitionCloner<double>::Visit(const qdTurningSolidDefinition<double>& solid)
{
    *m_target = misc::MakeAutoPointer<qdTurningSolidDefinition<double>>(solid);
}

// The new solid still shares the mesh with the source, until `StopSharing` or a change of scale
// separates them.
void qdSolidDefinitionCloner<double>::Visit(const qdMeshSolidDefinition<double>& solid)
{
    *m_target = misc::MakeAutoPointer<qdMeshSolidDefinition<double>>(solid);
}

void qdSolidDefinitionCloner<double>::Visit(const qdExtrudedSolidDefinition<double>& solid)
{
    *m_target = misc::MakeAutoPointer<qdExtrudedSolidDefinition<double>>(solid);
}

// A derived class that doesn't override `AcceptVisitor` also lands here and is copied as a plain
// revolved solid.
void qdSolidDefinitionCloner<double>::Visit(const qdRevolvedSolidDefinition<double>& solid)
{
    *m_target = misc::MakeAutoPointer<qdRevolvedSolidDefinition<double>>(solid);
}

// The base class is abstract, so no copy can be made of it; a new kind of solid needs an overload
// of its own.
void qdSolidDefinitionCloner<double>::Visit(const qdSolidDefinition<double>&)
{
    constexpr std::uint32_t kUnknownSolidDefinition = 2183;
    throw qdcadcamException(kUnknownSolidDefinition);
}
} // namespace cadcam
