/*
 * Fetches a tool's holder solid as a concrete class by double dispatch. `ExtractHolderSolid` sends
 * a visitor to the holder's solid, which calls the `Visit` overload for its own class, and that
 * overload passes it to `Take` with an error number for its kind. `Take` then keeps a copy or
 * throws.
 */
#pragma once

#include "foundation/qdcadcamException.h"
#include "tools/parts/qdContourTurningSolidDefinition.h"
#include "tools/parts/qdHolderDefinition.h"
#include "tools/parts/qdSolidDefinitionVisitorGetter.h"
#include "tools/parts/qdTurningSolidDefinition.h"
#include "tools/qdTool.h"

#include <optional>

namespace cadcam
{
/// Takes solids of one kind; all others throw their `qdcadcamException`.
template <class Wanted>
class HolderSolidExtractor : public qdSolidDefinitionVisitorGetter<double>
{
public:
    void Visit(const qdWireSolidDefinition<double>& solid) override { Take(solid, 2173); }
    void Visit(const qdContourTurningSolidDefinition<double>& solid) override { Take(solid, 3414); }
    void Visit(const qdTurningSolidDefinition<double>& solid) override { Take(solid, 2030); }
    void Visit(const qdMeshSolidDefinition<double>& solid) override { Take(solid, 2172); }
    void Visit(const qdExtrudedSolidDefinition<double>& solid) override { Take(solid, 2171); }
    void Visit(const qdRevolvedSolidDefinition<double>& solid) override { Take(solid, 2170); }
    void Visit(const qdSolidDefinition<double>& solid) override { Take(solid, 2177); }

    // Empty until a visit succeeds; being optional, it doesn't ask `Wanted` for a default
    // constructor.
    std::optional<Wanted> solidDefinition;

private:
    template <class Solid>
    void Take(const Solid& solid, std::uint32_t error)
    {
        // Settled at compile time, so the assignment is compiled just for `Wanted` itself.
        if constexpr (std::is_same_v<Solid, Wanted>)
            solidDefinition = solid;
        else
            throw qdcadcamException(error);
    }
};

template <class Wanted>
Wanted ExtractHolderSolid(const qdTool& tool)
{
    HolderSolidExtractor<Wanted> extractor;
    tool.GetHolder().GetSolidDefinition().AcceptVisitor(extractor);
    // Holds a value here, since a solid of another kind has already left through the exception.
    return *extractor.solidDefinition;
}
} // namespace cadcam
