#pragma once

#include "foundation/qdAutoPointer.h"
#include "tools/parts/qdSolidDefinitionVisitorGetter.h"

namespace cadcam
{
template <class T>
class qdSolidDefinitionCloner;

/// Puts a copy of the visited solid into the pointer that it was given.
template <>
class QD_API qdSolidDefinitionCloner<double> : public qdSolidDefinitionVisitorGetter<double>
{
public:
    explicit qdSolidDefinitionCloner(misc::qdAutoPointer<qdSolidDefinition<double>>* target) : m_target(target) {}

    /// A copy of the solid, with its kind.
    static misc::qdAutoPointer<qdSolidDefinition<double>> Clone(const qdSolidDefinition<double>& solid);

    void Visit(const qdWireSolidDefinition<double>& solid) override;
    void Visit(const qdContourTurningSolidDefinition<double>& solid) override;
    void Visit(const qdTurningSolidDefinition<double>& solid) override;
    void Visit(const qdMeshSolidDefinition<double>& solid) override;
    void Visit(const qdExtrudedSolidDefinition<double>& solid) override;
    void Visit(const qdRevolvedSolidDefinition<double>& solid) override;
    void Visit(const qdSolidDefinition<double>& solid) override; ///< throws `qdcadcamException` 2183

private:
    misc::qdAutoPointer<qdSolidDefinition<double>>* m_target;
};
} // namespace cadcam
