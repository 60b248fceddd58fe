#pragma once

#include <cstdint>

namespace VerifierUtil
{
/// One axis of a nail grid. Its outermost lines may lie on the faces of the stock.
struct qdFieldCoordinateScaling
{
    std::int32_t count = 0;
    float spacing = 1;
    float length = 0; ///< from the first line to the last
    float start = 0;  ///< where the first line lies

    /// How far nails stand beside their lines, as a share of the spacing: more than rounding, but nothing that surfaces
    /// would show. No round number, so that nothing just touches there either.
    float aside = 2.3e-3f;

    /// Where a nail stands, by its index in a `qdCuttingResultEntry`: a hair beside its line, towards the next one, and
    /// the last one towards the stock. So at round numbers nothing just touches a nail. Of two bodies that share a wall
    /// one has the nails there, and what ends on a face of the stock reaches the nails on it.
    float GetCoordinate(std::int32_t index) const
    {
        return GetLine(index) + (index == count - 1 ? -aside : aside) * spacing;
    }

    /// The place that the nail stands for in boxes and pictures.
    float GetLine(std::int32_t index) const { return static_cast<float>(index) * spacing + start; }

    friend bool operator==(const qdFieldCoordinateScaling&, const qdFieldCoordinateScaling&) = default;
};
} // namespace VerifierUtil
