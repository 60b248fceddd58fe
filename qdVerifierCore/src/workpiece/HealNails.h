#pragma once

#include "qdVerifierCore/src/workpiece/qdvWorkpiece.h"

#include <cstddef>

namespace Verifier
{
/// Repairs defects: grid points that lie in material for some of their three nails but not for the others. At each of
/// them, the nail that disagrees with the other two is changed. Returns how many nails have changed. A host that stops
/// it gets a stock that is only repaired in part.
std::size_t HealNails(qdvExtFieldWorkpiece& stock, const geom::TAlignedBox3<float>& region = kEverywhere,
    qdKinetraVerifierProgressHandler* progressHandler = nullptr);
} // namespace Verifier
