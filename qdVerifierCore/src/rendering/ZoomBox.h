#pragma once

#include "qdVerifierGeom/TAlignedBox3.h"

#include <optional>

namespace Verifier
{
/// The part of the stock that the user wants to look closer at, picked by two corners.
struct ZoomBox
{
    /// Takes the place of a corner that is missing. Others move the nearer side of the box on each axis.
    void PickCorner(const cadcam::qdTPoint3d<float>& point);

    std::optional<cadcam::qdTPoint3d<float>> firstCorner;
    std::optional<cadcam::qdTPoint3d<float>> secondCorner;
};
} // namespace Verifier
