/*
 * Draws an end mill as one line from the axis to the corner and leaves the shaft and the sharing
 * out to FinishProfile.
 */
#include "tools/approximation/qdEndMillApproximation.h"

namespace cadcam
{
qdEndMillApproximation<double>::qdEndMillApproximation(
    const qdEndMill& tool, double chordTolerance, double profileTolerance)
    : qdRevolvedKindApproximation(tool, chordTolerance, profileTolerance)
{
    // The base constructor can't reach this override, so the call has to come from here.
    qdEndMillApproximation::ApproximateProfile();
}

void qdEndMillApproximation<double>::ApproximateProfile()
{
    const double radius = GetReducedRadius(m_typedTool.GetToolDiameter(), "profile tolerance larger than toolRadius");
    const Point corner{radius, GetProfileTolerance()};

    Contour outline;
    AddIfNotEmpty(outline, MakeLine({0, corner.y}, corner));
    FinishProfile(outline, corner);
}
} // namespace cadcam
