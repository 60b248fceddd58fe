#pragma once

#include "tools/qdHeldTool.h"
#include "tools/qdToolFamily.h"
#include "tools/qdToolKind.h"

namespace cadcam
{
/// A blade whose corner arc opens into a cone. The host answers for its values: they aren't checked.
class QD_API qdSpeedShapeTool : public qdToolKind<qdSpeedShapeTool, qdToolFamily<qdSpeedShapeTool, qdHeldTool>>
{
public:
    /// Angles are in degrees.
    struct Shape
    {
        double width = 0;
        double length = 0;
        double cornerRadius = 0;
        double conicLength = 0;
        double conicAngle = 0;
        double rampAngle = 0;
        double arcRadius = 0;
        double depth = 0;
    };

    qdSpeedShapeTool() : qdSpeedShapeTool(Units::Metric) {}
    qdSpeedShapeTool(const qdHolderDefinition<double>& holder, const qdArborDefinition<double>& arbor,
        const Shape& shape, Units units);

    double GetWidth() const { return m_shape.width; }
    double GetLength() const { return m_shape.length; }
    double GetCornerRadius() const { return m_shape.cornerRadius; }
    double GetConicLength() const { return m_shape.conicLength; }
    double GetConicAngleDegree() const { return m_shape.conicAngle; }
    double GetRampAngleDegree() const { return m_shape.rampAngle; }
    double GetArcRadius() const { return m_shape.arcRadius; }
    double GetDepth() const { return m_shape.depth; }
    void SetWidth(double width) { m_shape.width = width; }
    void SetCornerRadius(double radius) { m_shape.cornerRadius = radius; }
    void SetConicLength(double length) { m_shape.conicLength = length; }
    void SetArcRadius(double radius) { m_shape.arcRadius = radius; }
    void SetDepth(double depth) { m_shape.depth = depth; }

    qd3dBoundingBox<double> GetBoundingBox(std::uint32_t partMask) const override;

protected:
    explicit qdSpeedShapeTool(Units units) : qdToolKind(units) {}
    std::vector<double*> GetLengths() override
    {
        return {&m_shape.width, &m_shape.length, &m_shape.cornerRadius, &m_shape.conicLength, &m_shape.arcRadius,
            &m_shape.depth};
    }

private:
    Shape m_shape;
};
} // namespace cadcam
