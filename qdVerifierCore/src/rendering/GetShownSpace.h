#pragma once

#include "qdVerifierGeom/TAlignedBox3.h"

namespace Verifier
{
/// What settings for debugging leave to be seen of the stock; without them all space.
geom::TAlignedBox3<float> GetShownSpace();
} // namespace Verifier
