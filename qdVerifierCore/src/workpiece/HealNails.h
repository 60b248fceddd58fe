#pragma once

#include "qdVerifierCore/src/workpiece/qdvWorkpiece.h"

#include <cstddef>

namespace Verifier
{
/// Changes the nails that are alone with what they have at a grid point, so that no defects are left. Nails without
/// defects in the region stay as they are. Returns how many nails have changed.
std::size_t HealNails(qdvExtFieldWorkpiece& stock, const geom::TAlignedBox3<float>& region = kEverywhere);
} // namespace Verifier
