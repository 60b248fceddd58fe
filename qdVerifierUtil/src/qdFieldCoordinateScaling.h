#pragma once

#include <cstdint>

namespace VerifierUtil
{
/// One axis of a nail grid. The outermost nails lie on the faces of the stock.
struct qdFieldCoordinateScaling
{
    std::int32_t count = 0;
    float spacing = 1;
    float length = 0; ///< from the first nail to the last
    float start = 0;  ///< where the first nail lies

    float GetCoordinate(std::int32_t index) const { return static_cast<float>(index) * spacing + start; }

    friend bool operator==(const qdFieldCoordinateScaling&, const qdFieldCoordinateScaling&) = default;
};
} // namespace VerifierUtil
