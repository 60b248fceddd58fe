#pragma once

#include "qdVerifierGeom/TAlignedBox3.h"

#include <optional>

namespace Verifier
{
/// Returns the box outside of which debug settings hide the stock. Without them it holds all space.
geom::TAlignedBox3<float> GetShownSpace();

/// Shows this box instead of that of the settings; without a value, theirs again. Returns the previous box.
std::optional<geom::TAlignedBox3<float>> SetPickedSpace(const std::optional<geom::TAlignedBox3<float>>& space);
} // namespace Verifier
