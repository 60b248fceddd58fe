#pragma once

#include "qdVerifierCore/src/nails/qdvVertexData.h"
#include "qdVerifierUtil/src/Declarations.h"
#include "qdVerifierUtil/src/interface/qdDrawingTypes.h"

#include <string>
#include <vector>

namespace Verifier
{
/// A point of the stock that the user has picked, with what is known of the surface there.
struct MeasuredPoint
{
    cadcam::qdTPoint3d<float> place;
    cadcam::qdTPoint3d<float> direction{0, 0, 1}; ///< away from the surface; the label stands there
    qdvVertexData data{};
    float deviation = 0;
    std::int32_t part = -1;
    std::int32_t tool = -1;
    float moveId = -1;
    bool isCollision = false;
};

/// Writes the texts of labels.
class LabelTexts
{
public:
    using Lines = std::vector<std::wstring>;
    using Mask = VerifierUtil::qdLabelTextMask;

    /// Sets the texts that the host wants. Throws if one can't show its numbers, and changes nothing then.
    void SetMask(const Mask& mask);

    /// Describes a gouge or excess. `deviationOffset` is what the host adds to all deviations.
    Lines DescribeRegion(Mask::Text title, const VerifierUtil::GougeReport& region, float deviationOffset) const;
    Lines DescribePoint(const MeasuredPoint& point, float deviationOffset) const;
    Lines DescribeDistance(float distance) const;

private:
    template <class... Numbers>
    void Add(Lines& lines, Mask::Text text, Numbers... numbers) const;
    void AddDeviation(Lines& lines, float relative, float absolute, float deviationOffset) const;

    Mask m_mask;
};
} // namespace Verifier
