#pragma once

#include "geometry2d/qd2dContour.h"
#include "tools/Declarations.h"
#include "tools/parts/qdTypedExtrudedSolidDefinition.h"

namespace cadcam
{
/// A holder given by its outline, for a `qdContourTurningTool`, which says how the outline lies. By itself the solid
/// has the first coordinate as x, the second one as z, and reaches along y up to its height.
template <>
class QD_API qdContourTurningSolidDefinition<double> : public qdTypedExtrudedSolidDefinition<double>
{
public:
    using Base = qdTypedExtrudedSolidDefinition<double>;

    explicit qdContourTurningSolidDefinition(Units units) : Base(units) {}

    /// Throws `qdcadcamError::ContourNotClosed` unless the contour is empty, or closed without crossing itself.
    qdContourTurningSolidDefinition(
        const qd2dContour<double>& contour, double height, Base::Hand hand, Base::Shank shank, Units units);

    const qd2dContour<double>& GetContour() const { return m_contour; }

    qd3dBoundingBox<double> GetBoundingBox() const override;
    void AcceptVisitor(qdSolidDefinitionVisitorGetter<double>& visitor) const override { visitor.Visit(*this); }

protected:
    void Scale(Units newUnits, const double& factor) override;

private:
    qd2dContour<double> m_contour;
};

/// A copy of the tool's holder; throws a `qdcadcamException` when that is another solid.
QD_API qdContourTurningSolidDefinition<double> GetContourTurningSolidDefinition(const qdTool& tool);
} // namespace cadcam
