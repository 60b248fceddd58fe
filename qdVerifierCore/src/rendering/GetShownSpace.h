#pragma once

#include "qdVerifierGeom/TAlignedBox3.h"

#include <optional>

namespace Verifier
{
/// What settings for debugging leave to be seen of the stock; without them all space.
geom::TAlignedBox3<float> GetShownSpace();

/// Puts a picked space in the place of the settings', or takes it away; returns the one before.
std::optional<geom::TAlignedBox3<float>> SetPickedSpace(const std::optional<geom::TAlignedBox3<float>>& space);
} // namespace Verifier
