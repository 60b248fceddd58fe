#pragma once

#include "foundation/qdAutoPointer.h"
#include "foundation/streams/qdMemoryIOStream.h"
#include "qdVerifierCore/src/names/Declarations.h"
#include "tools/Declarations.h"

#include <cstdint>
#include <string>
#include <vector>

namespace Verifier
{
/// Makes the engine's tools, ready for the tool list. Many hosts hand in a tool before each move, be it the same or an
/// equal one: such tools share what was made of the first.
class ToolMaker
{
public:
    misc::qdAutoPointer<qdvTool> Make(
        const misc::qdAutoPointer<const cadcam::qdTool>& hostTool, std::int32_t index, std::int32_t customId);

    /// Whether the host has changed its tool since this one was made of it.
    bool IsOutdated(const qdvTool& tool);

    /// Lets the next tools share with one that was made elsewhere, as those of a file are.
    void Learn(const qdvTool& tool);

private:
    struct KnownTool
    {
        std::string text; ///< tells what the host's tool was; the host may have changed it
        misc::qdAutoPointer<qdvTool> tool;
    };

    void Keep(const KnownTool& known);

    std::vector<KnownTool> m_known;  ///< the newest last
    misc::qdMemoryIOStream m_stream; ///< kept for its memory
};
} // namespace Verifier
