#pragma once

#include "qdVerifierGeom/TAlignedBox3.h"

namespace Verifier
{
/// All places that count, with room for margins around them.
inline constexpr geom::TAlignedBox3<float> kEverywhere{{-1e30f, -1e30f, -1e30f}, {1e30f, 1e30f, 1e30f}};
} // namespace Verifier
