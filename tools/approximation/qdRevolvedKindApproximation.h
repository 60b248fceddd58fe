#pragma once

#include "tools/approximation/qdRevolvedToolApproximation.h"

namespace cadcam
{
/// What the approximations of all kinds of revolved tools have in common. Their constructors call `ApproximateProfile`,
/// which fills the two contours.
template <class Tool>
class QD_API qdRevolvedKindApproximation : public qdRevolvedToolApproximation<double>
{
public:
    const Contour& GetFirstProfileDefinition() const override { return m_cuttingContour; }
    const Contour& GetSecondProfileDefinition() const override { return m_nonCuttingContour; }
    const Tool& GetTool() const override { return m_typedTool; }

protected:
    qdRevolvedKindApproximation(const Tool& tool, double chordTolerance, double profileTolerance)
        : qdRevolvedToolApproximation(tool, chordTolerance, profileTolerance), m_typedTool(tool)
    {
    }

    /// For typed tools: goes on from the last point of the cutting end to the top of the shaft and shares it all out.
    void FinishProfile(Contour& outline, const Point& last)
    {
        outline.AddGeometries(BuildShank(last));
        SplitProfile(outline, m_cuttingContour, m_nonCuttingContour);
    }

    const Tool& m_typedTool;
    Contour m_cuttingContour;
    Contour m_nonCuttingContour;
};
} // namespace cadcam
