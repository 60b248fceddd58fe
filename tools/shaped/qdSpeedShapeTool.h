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
    /// A section in the y-z plane that goes to -x. Angles are in degrees.
    struct Shape
    {
        double width = 0;        ///< at the bottom
        double length = 0;       ///< no effect
        double cornerRadius = 0; ///< between bottom and sides
        double conicLength = 0;  ///< the height
        double conicAngle = 0;   ///< how far the sides lean outwards
        double rampAngle = 0;    ///< how steeply the bottom rises on the way
        double arcRadius = 0;    ///< of the arc along which the section narrows on the way
        double depth = 0;        ///< how far the section goes at most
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
