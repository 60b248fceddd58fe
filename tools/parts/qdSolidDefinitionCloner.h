#pragma once

#include "foundation/qdAutoPointer.h"
#include "tools/parts/qdSolidDefinitionVisitorGetter.h"

namespace cadcam
{
/// Puts a copy of the visited solid into the pointer that it was given.
template <class T>
class QD_API qdSolidDefinitionCloner : public qdSolidDefinitionVisitorGetter<T>
{
public:
    explicit qdSolidDefinitionCloner(misc::qdAutoPointer<qdSolidDefinition<T>>* target) : m_target(target) {}

    /// A copy of the solid, with its kind.
    static misc::qdAutoPointer<qdSolidDefinition<T>> Clone(const qdSolidDefinition<T>& solid);

    void Visit(const qdWireSolidDefinition<T>& solid) override;
    void Visit(const qdContourTurningSolidDefinition<T>& solid) override;
    void Visit(const qdTurningSolidDefinition<T>& solid) override;
    void Visit(const qdMeshSolidDefinition<T>& solid) override;
    void Visit(const qdExtrudedSolidDefinition<T>& solid) override;
    void Visit(const qdRevolvedSolidDefinition<T>& solid) override;
    void Visit(const qdSolidDefinition<T>& solid) override; ///< throws `qdcadcamException` 2183

private:
    misc::qdAutoPointer<qdSolidDefinition<T>>* m_target;
};

extern template class qdSolidDefinitionCloner<double>;
} // namespace cadcam
