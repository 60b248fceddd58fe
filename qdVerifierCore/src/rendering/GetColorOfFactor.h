#pragma once

#include "qdVerifierCore/src/triangulation/colors/qdvColorData.h"

#include <cstdint>

namespace Verifier
{
/// For debugging: finer grids have other colours.
qdvColorData GetColorOfFactor(std::int32_t factor);
} // namespace Verifier
