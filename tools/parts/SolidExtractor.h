#pragma once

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
    const Wanted& GetSolid() const { return m_solid; }

    void Visit(const qdWireSolidDefinition<double>& solid) override { Take(solid, 2173); }
    void Visit(const qdContourTurningSolidDefinition<double>& solid) override { Take(solid, 3414); }
    void Visit(const qdTurningSolidDefinition<double>& solid) override { Take(solid, 2030); }
    void Visit(const qdMeshSolidDefinition<double>& solid) override { Take(solid, 2172); }
    void Visit(const qdExtrudedSolidDefinition<double>& solid) override { Take(solid, 2171); }
    void Visit(const qdRevolvedSolidDefinition<double>& solid) override { Take(solid, 2170); }
    void Visit(const qdSolidDefinition<double>& solid) override { Take(solid, 2177); }

private:
    template <class Solid>
    void Take(const Solid& solid, std::uint32_t error)
    {
        if constexpr (std::is_same_v<Solid, Wanted>)
            m_solid = solid;
        else
            throw qdcadcamException(error);
    }

    Wanted m_solid{Wanted::Units::Metric};
};
} // namespace cadcam
