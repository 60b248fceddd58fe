#pragma once

#include "tools/parts/qdRevolvedSolidDefinition.h"

namespace cadcam
{
/// Copies the revolved solid that it visits; every other kind throws a `qdcadcamException` that names it.
template <class T>
class QD_API qdRevolvedSolidExtractor : public qdSolidDefinitionVisitorGetter<T>
{
public:
    const qdRevolvedSolidDefinition<T>& GetSolid() const { return m_solid; }

    void Visit(const qdWireSolidDefinition<T>&) override;
    void Visit(const qdContourTurningSolidDefinition<T>&) override;
    void Visit(const qdTurningSolidDefinition<T>&) override;
    void Visit(const qdMeshSolidDefinition<T>&) override;
    void Visit(const qdExtrudedSolidDefinition<T>&) override;
    void Visit(const qdRevolvedSolidDefinition<T>& solid) override { m_solid = solid; }
    void Visit(const qdSolidDefinition<T>&) override;

private:
    qdRevolvedSolidDefinition<T> m_solid{measures::qdMeasurable::Units::Metric};
};

extern template class qdRevolvedSolidExtractor<double>;
} // namespace cadcam
