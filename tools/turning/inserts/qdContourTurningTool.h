#pragma once

#include "geometry2d/qd2dContour.h"
#include "tools/qdToolKind.h"
#include "tools/turning/qdTypedExtrudedTool.h"

namespace cadcam
{
/// An insert of any closed outline, for threads, forms and bores. It needs a holder with an outline, too, a
/// `qdContourTurningSolidDefinition`; no other insert can have one.
///
/// Both outlines lie in the same plane, around the position of a move. Their first coordinate is the tool's x, mirrored
/// with a left holder, and their second one counts against its z: the insert's tip is up at +y and comes out at -z, and
/// the shank goes down to -y.
class QD_API qdContourTurningTool : public qdToolKind<qdContourTurningTool, qdTypedExtrudedTool>
{
public:
    explicit qdContourTurningTool(Units units); ///< without outline
    qdContourTurningTool(
        const qdHolderDefinition<double>& holder, const qd2dContour<double>& contour, double thickness);

    const qd2dContour<double>& GetContour() const { return m_contour; }

protected:
    void Scale(Units newUnits, const double& factor) override;

private:
    qd2dContour<double> m_contour;
};
} // namespace cadcam
