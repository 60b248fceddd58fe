#pragma once

#include "qdverifiermath/qdMatrix.h"
#include "qdverifiermath/qdTPoint3d.h"

#include <cstdint>
#include <limits>
#include <vector>

namespace Verifier
{
/// From where a picture is seen, and how far from the eye its surface is at each pixel of the window or a part of it.
struct Screen
{
    using Point = cadcam::qdTPoint3d<float>;
    using Depths = std::vector<std::uint32_t>; ///< row by row from the bottom
    static constexpr std::uint32_t kFarthest = std::numeric_limits<std::uint32_t>::max();

    /// Returns a vector that leads from a point towards the eye.
    Point FindWay(const Point& point) const { return eye - point * nearness; }

    Point eye;                               ///< its position times `nearness`
    float nearness;                          ///< almost 0 without perspective, where the eye is very far away
    float pixel;                             ///< diagonal of a pixel, as a share of the distance to the eye
    cadcam::qdMatrix<double, 4, 4> toPixels; ///< is multiplied by a point from the left
    int width;
    int height;
    Depths depths{};
    int left = 0; ///< where the part begins in the window
    int bottom = 0;
};
} // namespace Verifier
