#pragma once

#include "geometry2d/qd2dContour.h"
#include "geometry2d/qd2dPolyLine.h"
#include "tools/parts/qdSolidDefinition.h"

#include <vector>

namespace cadcam
{
/// Closed outlines in a plane, moved along a vector. Outline, offset and vector share a local frame: (u, v, offset).
/// The normal says which tool axis the third coordinate is: the one with a coordinate of exactly 1, or else Y.
template <>
class QD_API qdExtrudedSolidDefinition<double> : public qdSolidDefinition<double>
{
public:
    template <class Outline>
    struct PlaneProfile
    {
        std::vector<Outline> outlines;
        double offset = 0; ///< of the plane along its normal
        qdTPoint3d<double> normal{0, 1, 0};
    };
    using ContourProfile = PlaneProfile<qd2dContour<double>>;
    using PolygonProfile = PlaneProfile<qd2dPolyLine<double>>;

    explicit qdExtrudedSolidDefinition(Units units) : qdSolidDefinition(units) {} ///< without outlines

    /// Skips empty contours, closes gaps up to the tolerance and joins open ends by a line. Throws `qdcadcamException`
    /// 2190 when nothing is left of a contour, and `misc::qdException` when it can't be closed.
    qdExtrudedSolidDefinition(const std::vector<qd2dContour<double>>& contours, double gapTolerance,
        const qdTPoint3d<double>& extrusionVector, double planeOffset, Units units);

    /// For a profile that has been through the other constructor, so its contours are closed.
    qdExtrudedSolidDefinition(const ContourProfile& profile, const qdTPoint3d<double>& extrusionVector, Units units);

    qdExtrudedSolidDefinition(const qdExtrudedSolidDefinition&) = default;
    qdExtrudedSolidDefinition& operator=(const qdExtrudedSolidDefinition& other);

    const ContourProfile& GetContour() const { return m_contour; }

    /// The same outlines as closed polylines, without those that come down to a line.
    PolygonProfile GetPolygon() const;

    const qdTPoint3d<double>& GetExtrusionVector() const { return m_extrusion; }
    void SetExtrusionVector(const qdTPoint3d<double>& extrusionVector) { m_extrusion = extrusionVector; }

    /// A point of the local frame in that of the tool.
    qdTPoint3d<double> ToTool(const qdTPoint3d<double>& point) const;

    qd3dBoundingBox<double> GetBoundingBox() const override;
    void AcceptVisitor(qdSolidDefinitionVisitorGetter<double>& visitor) const override { visitor.Visit(*this); }

protected:
    void Scale(Units newUnits, const double& factor) override;

private:
    ContourProfile m_contour;
    qdTPoint3d<double> m_extrusion;
};
} // namespace cadcam
