#pragma once

#include "qdVerifierCore/src/names/Declarations.h"
#include "qdVerifierGeom/TAlignedBox3.h"

#include <cstdint>

namespace Verifier
{
/// The chunk that all material around a box belongs to, if that surely hangs together there: then whatever has happened
/// in the box hasn't parted it. Else `qdvVertexData::kNone`, also where a quick look can't tell.
std::int32_t FindOnlyChunk(const qdvWorkpiece& stock, const geom::TAlignedBox3<float>& box);
} // namespace Verifier
