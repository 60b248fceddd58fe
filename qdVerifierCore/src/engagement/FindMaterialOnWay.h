#pragma once

#include "qdverifiermath/qdTPoint3d.h"

#include <utility>

namespace Verifier
{
class qdvWorkpiece;

/// From which share of a straight way to which one it leads through material, as the nearest nails along Z have it,
/// which every stock has; backwards when it doesn't. What lies between two pieces of material counts.
std::pair<float, float> FindMaterialOnWay(
    const qdvWorkpiece& stock, const cadcam::qdTPoint3d<float>& from, const cadcam::qdTPoint3d<float>& to);
} // namespace Verifier
