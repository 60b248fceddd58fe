/*
 * Draws a bull mill as a bottom line from the axis, a corner arc where one remains, and the shaft
 * that FinishProfile adds before sharing out the outline.
 */
#include "tools/approximation/qdBullMillApproximation.h"

#include "geometry2d/qd2dArc.h"

namespace cadcam
{
qdBullMillApproximation<double>::qdBullMillApproximation(
    const qdBullMill& tool, double chordTolerance, double profileTolerance)
    : qdRevolvedKindApproximation(tool, chordTolerance, profileTolerance)
{
    qdBullMillApproximation::ApproximateProfile();
}

void qdBullMillApproximation<double>::ApproximateProfile()
{
    constexpr double kSharp = 1e-12;
    const double radius = GetReducedRadius(m_typedTool.GetToolDiameter(), "profile tolerance larger than toolRadius");
    const double bottom = GetProfileTolerance();
    // The arc's centre keeps its height and the radius takes up the tolerance: a corner radius of
    // 2 gives 1.5 at tolerance 0.5 and 2.5 at -0.5. From tolerance 2 on the corner is sharp.
    const double cornerRadius = std::max(0.0, m_typedTool.GetCornerRadius() - bottom);

    Contour outline;
    Point last{radius - cornerRadius, bottom};
    AddIfNotEmpty(outline, MakeLine({0, bottom}, last));
    if (cornerRadius > kSharp)
    {
        const Point center{last.x, m_typedTool.GetCornerRadius()};
        const Point top{radius, center.y};
        outline.AddGeometry(misc::MakeAutoPointer<qd2dArc<double>>(center, last, top, false));
        last = top;
    }
    FinishProfile(outline, last);
}
} // namespace cadcam
