#pragma once

#include "qdVerifierCore/src/nails/ChangedSpace.h"
#include "qdVerifierCore/src/names/Declarations.h"

#include <cstdint>

namespace Verifier
{
/// The chunk that all material around a change belongs to, if that surely hangs together there: then whatever has
/// happened there hasn't parted it. Else `qdvVertexData::kNone`, also where a quick look can't tell.
std::int32_t FindOnlyChunk(const qdvWorkpiece& stock, const ChangedSpace& changed);
} // namespace Verifier
