#pragma once

#include "qdVerifierCore/src/rendering/LabelTexts.h"
#include "qdVerifierGeom/TAlignedBox3.h"

#include <array>
#include <optional>
#include <vector>

namespace Verifier
{
/// What the user measures in the picture, pick by pick. Picks no farther apart than `reach` are at the same place.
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

/// The part of the stock that the user wants to look closer at, picked by two corners.
struct ZoomBox
{
    /// Sets a corner that is missing. If there are two, the nearer side of the box moves to the point on each axis.
    void PickCorner(const cadcam::qdTPoint3d<float>& point);

    std::optional<cadcam::qdTPoint3d<float>> firstCorner;
    std::optional<cadcam::qdTPoint3d<float>> secondCorner;
};
} // namespace Verifier
