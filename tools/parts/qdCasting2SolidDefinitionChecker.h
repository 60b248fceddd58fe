#pragma once

#include "tools/parts/qdSolidDefinitionVisitorGetter.h"

namespace cadcam
{
/// Lets revolved solids pass and throws `misc::qdException` for all others.
template <class T>
class QD_API qdCasting2SolidDefinitionChecker : public qdSolidDefinitionVisitorGetter<T>
{
public:
    void Visit(const qdWireSolidDefinition<T>&) override;
    void Visit(const qdContourTurningSolidDefinition<T>&) override;
    void Visit(const qdTurningSolidDefinition<T>&) override;
    void Visit(const qdMeshSolidDefinition<T>&) override;
    void Visit(const qdExtrudedSolidDefinition<T>&) override;
    void Visit(const qdRevolvedSolidDefinition<T>&) override {}
    void Visit(const qdSolidDefinition<T>&) override;
};

extern template class qdCasting2SolidDefinitionChecker<double>;

/// The same solid as its true class; throws `misc::qdException` when it is of another.
QD_API const qdRevolvedSolidDefinition<double>& CastToRevolvedSolidDefinition(const qdSolidDefinition<double>& solid);
} // namespace cadcam
