#pragma once

#include "qdVerifierCore/src/triangulation/colors/qdvColorData.h"

#include <cstdint>

namespace Verifier
{
/// For debugging: the colour of a part whose grid is so many times finer than that of the stock.
qdvColorData GetColorOfFactor(std::int32_t factor);
} // namespace Verifier
