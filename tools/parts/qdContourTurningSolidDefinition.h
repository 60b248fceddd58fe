#pragma once

#include "geometry2d/qd2dContour.h"
#include "tools/parts/qdTypedExtrudedSolidDefinition.h"

namespace cadcam
{
class qdTool;

/// A holder given by its outline, for a `qdContourTurningTool`, which says how the outline lies. By itself the solid
/// has the first coordinate as x, the second one as z, and reaches along y up to its height.
template <class T>
class QD_API qdContourTurningSolidDefinition : public qdTypedExtrudedSolidDefinition<T>
{
public:
    using Base = qdTypedExtrudedSolidDefinition<T>;
    using Units = typename Base::Units;

    explicit qdContourTurningSolidDefinition(Units units) : Base(units) {}

    /// Throws `qdcadcamException` 3415 unless the contour is empty, or closed without crossing itself.
    qdContourTurningSolidDefinition(
        const qd2dContour<T>& contour, T height, typename Base::Hand hand, typename Base::Shank shank, Units units);

    const qd2dContour<T>& GetContour() const { return m_contour; }

    qd3dBoundingBox<T> GetBoundingBox() const override;
    void AcceptVisitor(qdSolidDefinitionVisitorGetter<T>& visitor) const override;

protected:
    void Scale(Units newUnits, const double& factor) override;

private:
    qd2dContour<T> m_contour;
};

extern template class qdContourTurningSolidDefinition<double>;

/// A copy of the tool's holder; throws a `qdcadcamException` when that is another solid.
QD_API qdContourTurningSolidDefinition<double> GetContourTurningSolidDefinition(const qdTool& tool);
} // namespace cadcam
