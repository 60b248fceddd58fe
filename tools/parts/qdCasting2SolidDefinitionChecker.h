#pragma once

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
    void Visit(const qdWireSolidDefinition<double>&) override;
    void Visit(const qdContourTurningSolidDefinition<double>&) override;
    void Visit(const qdTurningSolidDefinition<double>&) override;
    void Visit(const qdMeshSolidDefinition<double>&) override;
    void Visit(const qdExtrudedSolidDefinition<double>&) override;
    void Visit(const qdRevolvedSolidDefinition<double>&) override {}
    void Visit(const qdSolidDefinition<double>&) override;
};

/// The same solid as its true class; throws `misc::qdException` when it is of another.
QD_API const qdRevolvedSolidDefinition<double>& CastToRevolvedSolidDefinition(const qdSolidDefinition<double>& solid);
} // namespace cadcam
