/*
 * Draws a spherical mill's profile as one arc, already reduced by the profile tolerance, which the
 * base class then finishes.
 */
#include "tools/approximation/qdSpherMillApproximation.h"

#include "geometry2d/qd2dArc.h"

namespace cadcam
{
qdSpherMillApproximation<double>::qdSpherMillApproximation(
    const qdSpherMill& tool, double chordTolerance, double profileTolerance)
    : qdRevolvedKindApproximation(tool, chordTolerance, profileTolerance)
{
    // The base constructor cannot dispatch to this override, so it is called here.
    qdSpherMillApproximation::ApproximateProfile();
}

void qdSpherMillApproximation<double>::ApproximateProfile()
{
    const double radius =
        GetReducedRadius(m_typedTool.GetToolDiameter(), "profile tolerance larger than toolRadius or cornerRadius");
    // For corner radius 5 and tolerance 0.1 the arc starts 4.9 below its centre.
    const Point tip{0, GetProfileTolerance()};
    const Point center{0, m_typedTool.GetCornerRadius()};
    const Point equator{radius, center.y};

    Contour outline;
    outline.AddGeometry(misc::MakeAutoPointer<qd2dArc<double>>(center, tip, equator, false));
    FinishProfile(outline, equator);
}
} // namespace cadcam
