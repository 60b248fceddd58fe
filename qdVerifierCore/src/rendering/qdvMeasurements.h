#pragma once

#include "qdVerifierCore/src/rendering/LabelTexts.h"

#include <array>
#include <optional>
#include <vector>

namespace Verifier
{
/// What the user measures in the picture, pick by pick. Two picks that are no farther apart than `reach` are at the
/// same place.
struct qdvMeasurements
{
    struct Distance
    {
        std::array<MeasuredPoint, 2> ends;

        float GetLength() const { return Length(ends[0].place - ends[1].place); }
    };

    /// Two picks make a distance; one at an end of a distance removes it.
    void PickDistance(const MeasuredPoint& point, float reach);

    std::vector<MeasuredPoint> points;
    std::vector<Distance> distances;
    std::optional<MeasuredPoint> firstEnd; ///< of a distance that still lacks the other one
};

/// A second pick at the same place takes the first one back.
void TogglePoint(std::vector<MeasuredPoint>& points, const MeasuredPoint& point, float reach);
} // namespace Verifier
