/*
 * Turns a reference to the base class into a copy of the concrete solid. The visited solid selects
 * the `Visit` overload by its class, `Take` compares that class with `Wanted`, and the caller then
 * reads the copy through `GetSolid`. So the visit has to come before the read.
 */
#pragma once

#include "qdverifiermath/qdcadcamError.h"
#include "qdverifiermath/qdcadcamException.h"
#include "tools/parts/qdSolidDefinitionVisitorGetter.h"

#include <cstdint>
#include <type_traits>

namespace cadcam
{
/// Copies the solid that it visits if it is one of the wanted kind; every other kind throws a `qdcadcamException` that
/// names it.
template <class Wanted>
class SolidExtractor : public qdSolidDefinitionVisitorGetter<double>
{
public:
    // The reference ends with the extractor; callers that need the solid longer must copy it.
    const Wanted& GetSolid() const { return m_solid; }

    void Visit(const qdWireSolidDefinition<double>& solid) override { Take(solid, Error::WireSolidNotHandled); }
    void Visit(const qdContourTurningSolidDefinition<double>& solid) override
    {
        Take(solid, Error::ContourSolidNotHandled);
    }
    void Visit(const qdTurningSolidDefinition<double>& solid) override { Take(solid, Error::TurningSolidNotHandled); }
    void Visit(const qdMeshSolidDefinition<double>& solid) override { Take(solid, Error::MeshSolidNotHandled); }
    void Visit(const qdExtrudedSolidDefinition<double>& solid) override { Take(solid, Error::ExtrudedSolidNotHandled); }
    void Visit(const qdRevolvedSolidDefinition<double>& solid) override { Take(solid, Error::RevolvedSolidNotHandled); }
    void Visit(const qdSolidDefinition<double>& solid) override { Take(solid, Error::SolidNotHandled); }

private:
    template <class Solid>
    void Take(const Solid& solid, Error error)
    {
        if constexpr (std::is_same_v<Solid, Wanted>)
            m_solid = solid;
        else
            throw qdcadcamException(error);
    }

    // The solids need units to be constructed, so this metric one stands in until a visit assigns
    // over it.
    Wanted m_solid{Wanted::Units::Metric};
};
} // namespace cadcam
