#pragma once

#include "foundation/qdcadcamException.h"
#include "tools/parts/qdRevolvedSolidDefinition.h"

namespace cadcam
{
/// Copies the revolved solid that it visits; every other kind throws a `qdcadcamException` that names it.
template <class T>
class QD_API qdRevolvedSolidExtractor : public qdSolidDefinitionVisitorGetter<T>
{
public:
    const qdRevolvedSolidDefinition<T>& GetSolid() const { return m_solid; }

    void Visit(const qdWireSolidDefinition<T>&) override { throw qdcadcamException(2173); }
    void Visit(const qdContourTurningSolidDefinition<T>&) override { throw qdcadcamException(3414); }
    void Visit(const qdTurningSolidDefinition<T>&) override { throw qdcadcamException(2030); }
    void Visit(const qdMeshSolidDefinition<T>&) override { throw qdcadcamException(2172); }
    void Visit(const qdExtrudedSolidDefinition<T>&) override { throw qdcadcamException(2171); }
    void Visit(const qdRevolvedSolidDefinition<T>& solid) override { m_solid = solid; }
    void Visit(const qdSolidDefinition<T>&) override { throw qdcadcamException(2177); }

private:
    qdRevolvedSolidDefinition<T> m_solid{measures::qdMeasurable::Units::Metric};
};
} // namespace cadcam
