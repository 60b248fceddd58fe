/*
 * Stores an insert's free outline next to the holder and thickness kept by the base, and scales
 * them together.
 */
#include "tools/turning/inserts/qdContourTurningTool.h"

#include "tools/parts/GetScaledContour.h"
#include "tools/parts/qdContourTurningSolidDefinition.h"

namespace cadcam
{
qdContourTurningTool::qdContourTurningTool(Units units)
    : qdToolKind(qdHolderDefinition<double>(qdContourTurningSolidDefinition<double>(units)), units)
{
}

qdContourTurningTool::qdContourTurningTool(
    const qdHolderDefinition<double>& holder, const qd2dContour<double>& contour, double thickness)
    : qdToolKind(holder, thickness, holder.GetUnits()), m_contour(contour)
{
}

void qdContourTurningTool::Scale(Units newUnits, const double& factor)
{
    // The base doesn't know the outline, so it is scaled separately, by the same factor, to keep
    // its proportion to the thickness.
    qdTypedExtrudedTool::Scale(newUnits, factor);
    m_contour = GetScaledContour(m_contour, factor);
}
} // namespace cadcam
