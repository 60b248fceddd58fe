#pragma once

#include "tools/qdHeldTool.h"
#include "tools/qdToolFamily.h"
#include "tools/qdToolKind.h"

namespace cadcam
{
/// A diamond insert for optics: a round cutting edge between a rake face and a conical or cylindrical clearance. The
/// tip points to -z, the rake face to +x.
class QD_API qdOpticDiamondTool : public qdToolKind<qdOpticDiamondTool, qdToolFamily<qdOpticDiamondTool, qdHeldTool>>
{
public:
    enum ClearanceType : std::uint32_t
    {
        CT_CONICAL,
        CT_CYLINDRICAL
    };

    enum RadiusType : std::uint32_t
    {
        RT_FULL,
        RT_LEFT,
        RT_RIGHT
    };

    /// Angles are in degrees.
    struct Shape
    {
        double radius = 0.5;
        double includedAngle = 60;
        ClearanceType clearanceType = CT_CONICAL;
        double clearanceAngle = 25;
        double rakeAngle = -15;
        RadiusType radiusType = RT_FULL;
        double length = 4;
        double width = 2;
        double thickness = 1;
    };

    qdOpticDiamondTool() : qdToolKind(Units::Metric) {}

    /// Throws a `qdcadcamException` that tells what makes the insert impossible.
    qdOpticDiamondTool(const qdHolderDefinition<double>& holder, const qdArborDefinition<double>& arbor,
        const Shape& shape, Units units);

    double GetRadius() const { return m_shape.radius; }
    double GetIncludedAngle() const { return m_shape.includedAngle; }
    ClearanceType GetClearanceType() const { return m_shape.clearanceType; }
    double GetClearanceAngle() const { return m_shape.clearanceAngle; }
    double GetRakeAngle() const { return m_shape.rakeAngle; }
    RadiusType GetRadiusType() const { return m_shape.radiusType; }
    double GetLength() const { return m_shape.length; }
    double GetWidth() const { return m_shape.width; }
    double GetThickness() const { return m_shape.thickness; }

    qd3dBoundingBox<double> GetBoundingBox(std::uint32_t partMask) const override;

protected:
    std::vector<double*> GetLengths() override
    {
        return {&m_shape.radius, &m_shape.length, &m_shape.width, &m_shape.thickness};
    }

private:
    void ValidateValues() const;
    void ValidateGeometry() const;

    Shape m_shape;
};
} // namespace cadcam
