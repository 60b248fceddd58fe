#pragma once

#include "qdVerifierCore/src/persistence/qdvSerialization.h"

namespace Verifier
{
/// The targets of an engine's state, in an archive of their own within the stream.
void SaveTargets(misc::qdBinOutputStream& stream, const qdvSerialization::EngineState& state, const HostData& host,
    std::uint64_t steps);
void LoadTargets(misc::qdBinInputStream& stream, qdvSerialization::EngineState& state, const HostData& host);
} // namespace Verifier
