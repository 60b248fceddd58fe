/*
 * Keeps a holder outline that is extruded along y, checks it on construction and fetches it back
 * from a tool. The outline lies in the x-z plane, which the bounding box has to allow for.
 */
#include "tools/parts/qdContourTurningSolidDefinition.h"

#include "geometry2d/intersect/qd2dSelfIntersectionChecker.h"
#include "qdverifiermath/qdcadcamError.h"
#include "tools/parts/GetScaledContour.h"
#include "tools/parts/SolidExtractor.h"
#include "tools/parts/qdToolPartDefinition.h"
#include "tools/qdTool.h"
#include "tools/qdToolChecks.h"

namespace cadcam
{
qdContourTurningSolidDefinition<double>::qdContourTurningSolidDefinition(
    const qd2dContour<double>& contour, double height, Base::Hand hand, Base::Shank shank, Units units)
    : Base(hand, shank, height, units), m_contour(contour)
{
    // An empty contour passes at once; the search for self-intersections runs only on closed ones.
    CheckToolValue(
        m_contour.IsEmpty() || (m_contour.IsClosed() && !qd2dSelfIntersectionChecker::HasSelfIntersections(m_contour)),
        Error::ContourNotClosed);
}

qd3dBoundingBox<double> qdContourTurningSolidDefinition<double>::GetBoundingBox() const
{
    if (m_contour.IsEmpty())
        return {};
    const qd2dBoundingBox<double> outline = m_contour.GetBoundingBox();
    const auto minimum = outline.GetMinimum();
    const auto maximum = outline.GetMaximum();
    // The outline's y becomes z: one from (0, 0) to (10, 4) with height 3 gives (0, 0, 0) to (10,
    // 3, 4).
    return {{minimum.x, 0, minimum.y}, {maximum.x, GetHeight(), maximum.y}};
}

void qdContourTurningSolidDefinition<double>::Scale(Units newUnits, const double& factor)
{
    // The contour is this class's own, so it is scaled here by the factor that the base gets.
    Base::Scale(newUnits, factor);
    m_contour = GetScaledContour(m_contour, factor);
}

qdContourTurningSolidDefinition<double> GetContourTurningSolidDefinition(const qdTool& tool)
{
    SolidExtractor<qdContourTurningSolidDefinition<double>> extractor;
    tool.GetHolder().GetSolidDefinition().AcceptVisitor(extractor);
    return extractor.GetSolid();
}
} // namespace cadcam
