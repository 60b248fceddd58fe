#pragma once

#include "geometry2d/qd2dContour.h"
#include "tools/qdToolKind.h"
#include "tools/turning/qdTypedExtrudedTool.h"

namespace cadcam
{
/// An insert of any outline.
class QD_API qdContourTurningTool : public qdToolKind<qdContourTurningTool, qdTypedExtrudedTool>
{
public:
    explicit qdContourTurningTool(Units units); ///< without outline
    qdContourTurningTool(
        const qdHolderDefinition<double>& holder, const qd2dContour<double>& contour, double thickness);

    const qd2dContour<double>& GetContour() const { return m_contour; }

protected:
    void ScaleParameters(Units newUnits, double factor) override;

private:
    qd2dContour<double> m_contour;
};
} // namespace cadcam
