#pragma once

#include "qdVerifierCore/src/triangulation/Surface.h"

namespace Verifier
{
/// How many pairs of triangles go through each other. Those that only touch don't count.
std::size_t CountCuts(const Dual::Surface& surface);
} // namespace Verifier
