#pragma once

#include "foundation/qdExport.h"
#include "tools/parts/qdSolidDefinitionVisitorGetter.h"

namespace cadcam
{
template <class T>
class qdCasting2SolidDefinitionChecker;

/// Lets revolved solids pass and throws `misc::qdException` for all others.
template <>
class QD_API qdCasting2SolidDefinitionChecker<double> : public qdSolidDefinitionVisitorGetter<double>
{
public:
    void Visit(const qdWireSolidDefinition<double>&) override { Refuse("qdWireSolidDefinition"); }
    void Visit(const qdContourTurningSolidDefinition<double>&) override
    {
        Refuse("qdContourTurningSolidDefinition", "cadcam::qdCasting2SolidDefinitionChecker<double>::Visit: ");
    }
    void Visit(const qdTurningSolidDefinition<double>&) override { Refuse("qdTurningSolidDefinition"); }
    void Visit(const qdMeshSolidDefinition<double>&) override { Refuse("qdMeshSolidDefinition"); }
    void Visit(const qdExtrudedSolidDefinition<double>&) override { Refuse("qdExtrudedSolidDefinition"); }
    void Visit(const qdRevolvedSolidDefinition<double>&) override {}
    void Visit(const qdSolidDefinition<double>&) override { Refuse("qdSolidDefinition"); }

private:
    [[noreturn]] static void Refuse(const char* kind, const char* prefix = "");
};

/// The same solid as its true class; throws `misc::qdException` when it is of another.
QD_API const qdRevolvedSolidDefinition<double>& CastToRevolvedSolidDefinition(const qdSolidDefinition<double>& solid);
} // namespace cadcam
