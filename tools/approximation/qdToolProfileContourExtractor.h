#pragma once

#include "foundation/qdAutoPointer.h"
#include "tools/approximation/qdRevolvedToolApproximation.h"

namespace cadcam
{
/// Gives the profiles of a revolved tool's parts: x is the radius, y the height above the tip.
class QD_API qdToolProfileContourExtractor
{
public:
    using Contour = qd2dContour<double>;

    /// Throws `misc::qdException` for turning inserts, speed shapes and optic diamonds.
    explicit qdToolProfileContourExtractor(const qdTool& tool);

    /// The outline of the parts in the mask (`qdToolPartMask`), new for every caller; an empty pointer when the tool
    /// isn't revolved.
    misc::qdAutoPointer<Contour> GetContour(std::uint32_t partMask) const;

private:
    misc::qdAutoPointer<const qdRevolvedToolApproximation<double>> m_approximation;
};
} // namespace cadcam
