/*
 * Clones solids through a visitor: the solid's class selects the `Visit` overload, and `Copy`
 * builds a new object of exactly that class. The result goes to a pointer outside the visitor,
 * which `Clone` supplies and returns.
 */
#pragma once

#include "qdverifiermath/qdcadcamError.h"
#include "qdverifiermath/qdcadcamException.h"
#include "tools/parts/AllSolidDefinitions.h"

namespace cadcam
{
// Declared without a body, so that only types with a specialisation can be used.
template <class T>
class qdSolidDefinitionCloner;

/// Puts a copy of the visited solid into the pointer that it was given.
template <>
class QD_API qdSolidDefinitionCloner<double> : public qdSolidDefinitionVisitorGetter<double>
{
public:
    // The target is not owned and must outlive the visitor; a further visit replaces what it
    // holds.
    explicit qdSolidDefinitionCloner(misc::qdAutoPointer<qdSolidDefinition<double>>* target) : m_target(target) {}

    /// A copy of the solid, with its kind.
    static misc::qdAutoPointer<qdSolidDefinition<double>> Clone(const qdSolidDefinition<double>& solid)
    {
        misc::qdAutoPointer<qdSolidDefinition<double>> clone;
        qdSolidDefinitionCloner cloner(&clone);
        solid.AcceptVisitor(cloner);
        return clone;
    }

    void Visit(const qdWireSolidDefinition<double>& solid) override { Copy(solid); }
    void Visit(const qdContourTurningSolidDefinition<double>& solid) override { Copy(solid); }
    void Visit(const qdTurningSolidDefinition<double>& solid) override { Copy(solid); }
    void Visit(const qdMeshSolidDefinition<double>& solid) override { Copy(solid); }
    void Visit(const qdExtrudedSolidDefinition<double>& solid) override { Copy(solid); }
    void Visit(const qdRevolvedSolidDefinition<double>& solid) override { Copy(solid); }
    void Visit(const qdSolidDefinition<double>&) override { throw qdcadcamException(Error::UnknownSolid); }

private:
    // `Solid` comes from the parameter type of the calling overload, which is why each kind needs
    // its own, even though the bodies look alike.
    template <class Solid>
    void Copy(const Solid& solid)
    {
        *m_target = misc::MakeAutoPointer<Solid>(solid);
    }

    misc::qdAutoPointer<qdSolidDefinition<double>>* m_target;
};
} // namespace cadcam
