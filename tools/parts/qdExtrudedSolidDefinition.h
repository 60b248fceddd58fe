#pragma once

#include "geometry2d/qd2dContour.h"
#include "geometry2d/qd2dPolyLine.h"
#include "tools/parts/qdSolidDefinition.h"

#include <vector>

namespace cadcam
{
/// Closed outlines in a plane, moved along a vector. Outline, offset and vector share a local frame: (u, v, offset).
/// The normal says which tool axis the third coordinate is: the one with a coordinate of exactly 1, or else Y.
template <class T>
class QD_API qdExtrudedSolidDefinition : public qdSolidDefinition<T>
{
public:
    using Units = measures::qdMeasurable::Units;

    template <class Outline>
    struct PlaneProfile
    {
        std::vector<Outline> outlines;
        T offset = 0; ///< of the plane along its normal
        qdTPoint3d<T> normal{0, 1, 0};
    };
    using ContourProfile = PlaneProfile<qd2dContour<T>>;
    using PolygonProfile = PlaneProfile<qd2dPolyLine<T>>;

    explicit qdExtrudedSolidDefinition(Units units); ///< without outlines

    /// Skips empty contours, closes gaps up to the tolerance and joins open ends by a line. Throws `qdcadcamException`
    /// 2190 when nothing is left of a contour, and `misc::qdException` when it can't be closed.
    qdExtrudedSolidDefinition(const std::vector<qd2dContour<T>>& contours, T gapTolerance,
        const qdTPoint3d<T>& extrusionVector, T planeOffset, Units units);

    /// For a profile that has been through the other constructor, so its contours are closed.
    qdExtrudedSolidDefinition(const ContourProfile& profile, const qdTPoint3d<T>& extrusionVector, Units units);

    qdExtrudedSolidDefinition(const qdExtrudedSolidDefinition&) = default;
    qdExtrudedSolidDefinition& operator=(const qdExtrudedSolidDefinition& other);

    const ContourProfile& GetContour() const { return m_contour; }
    const PolygonProfile& GetPolygon() const { return m_polygon; } ///< the same outlines as closed polylines

    const qdTPoint3d<T>& GetExtrusionVector() const { return m_extrusion; }
    void SetExtrusionVector(const qdTPoint3d<T>& extrusionVector) { m_extrusion = extrusionVector; }

    /// A point of the local frame in that of the tool.
    qdTPoint3d<T> ToTool(const qdTPoint3d<T>& point) const;

    qd3dBoundingBox<T> GetBoundingBox() const override;
    void AcceptVisitor(qdSolidDefinitionVisitorGetter<T>& visitor) const override;

protected:
    void Scale(Units newUnits, const double& factor) override;

private:
    ContourProfile m_contour;
    PolygonProfile m_polygon;
    qdTPoint3d<T> m_extrusion;
};

extern template class qdExtrudedSolidDefinition<double>;
} // namespace cadcam
