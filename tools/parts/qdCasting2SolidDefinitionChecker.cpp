#include "tools/parts/qdCasting2SolidDefinitionChecker.h"

#include "foundation/qdException.h"
#include "tools/parts/qdRevolvedSolidDefinition.h"

namespace cadcam
{
void qdCasting2SolidDefinitionChecker<double>::Visit(const qdWireSolidDefinition<double>&)
{
    misc::ThrowException("Illegal conversion of qdWireSolidDefinition& to qdRevolvedSolidDefinition& type object");
}

void qdCasting2SolidDefinitionChecker<double>::Visit(const qdContourTurningSolidDefinition<double>&)
{
    misc::ThrowException("cadcam::qdCasting2SolidDefinitionChecker<double>::Visit: "
                         "Illegal conversion of qdContourTurningSolidDefinition& to qdRevolvedSolidDefinition& type "
                         "object");
}

void qdCasting2SolidDefinitionChecker<double>::Visit(const qdTurningSolidDefinition<double>&)
{
    misc::ThrowException("Illegal conversion of qdTurningSolidDefinition& to qdRevolvedSolidDefinition& type object");
}

void qdCasting2SolidDefinitionChecker<double>::Visit(const qdMeshSolidDefinition<double>&)
{
    misc::ThrowException("Illegal conversion of qdMeshSolidDefinition& to qdRevolvedSolidDefinition& type object");
}

void qdCasting2SolidDefinitionChecker<double>::Visit(const qdExtrudedSolidDefinition<double>&)
{
    misc::ThrowException("Illegal conversion of qdExtrudedSolidDefinition& to qdRevolvedSolidDefinition& type object");
}

void qdCasting2SolidDefinitionChecker<double>::Visit(const qdSolidDefinition<double>&)
{
    misc::ThrowException("Illegal conversion of qdSolidDefinition& to qdRevolvedSolidDefinition& type object");
}

const qdRevolvedSolidDefinition<double>& CastToRevolvedSolidDefinition(const qdSolidDefinition<double>& solid)
{
    qdCasting2SolidDefinitionChecker<double> checker;
    solid.AcceptVisitor(checker);
    return static_cast<const qdRevolvedSolidDefinition<double>&>(solid);
}
} // namespace cadcam
