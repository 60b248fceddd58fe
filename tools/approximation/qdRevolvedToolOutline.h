#pragma once

#include "tools/approximation/qdProfilePen.h"
#include "tools/qdToolVisitor.h"

namespace cadcam
{
struct BarrelFilletParameters;
class qdTypedRevolvedTool;

/// Draws cutting part and shaft of the visited typed revolved tool, from the tip on the axis up to the shoulder length.
/// The outline lies `tolerance` inside the tool, or outside when it is negative; a tolerance that leaves nothing of the
/// tool throws `misc::qdException`.
class qdRevolvedToolOutline : public qdToolVisitor
{
public:
    explicit qdRevolvedToolOutline(double tolerance) : m_tolerance(tolerance), m_pen({0, tolerance}) {}

    const qd2dContour<double>& GetContour() const { return m_pen.GetContour(); }

    using qdToolVisitor::Visit;
#define QD_TOOL_KIND(kind, family, isTyped)
#define QD_TYPED_REVOLVED(kind) void Visit(const kind& tool) override;
#include "tools/ToolKinds.inc"

private:
    /// Half the diameter less the tolerance; throws the text when nothing is left.
    double GetRadius(double diameter, const char* error = "profile tolerance larger than toolRadius") const;

    /// A radius less the tolerance, as far as there is room. Corners that the tolerance uses up are sharp.
    double GetCornerRadius(double radius, double limit) const;

    double GetShaftRadius(const qdTypedRevolvedTool& tool) const;

    /// A cone that rises from the axis up to the radius, with or without a rounded point.
    void DrawPoint(double radius, double cornerRadius, double tipAngle);
    void DrawRoundedPoint(const qdTypedRevolvedTool& tool, double cornerRadius, double tipAngle);

    /// A flat face, a corner, and a flank that leans inwards up to the flute length.
    void DrawInwardFlank(const qdTypedRevolvedTool& tool, double cornerRadius, double taperAngle, double extraHeight);

    /// A flat face, a large arc that rises from its rim, and a corner.
    void DrawDome(double radius, double flatRadius, double tipRadius, double cornerRadius);

    void DrawBarrel(const BarrelFilletParameters& fillet, const qdTPoint2d<double>& end);

    /// Ends the outline with the shaft that the tool names: straight up to the flute length, from there as a cone to
    /// the shaft's foot, and on to the shoulder length.
    void DrawShaft(const qdTypedRevolvedTool& tool);
    void DrawConeToShaft(const qdTypedRevolvedTool& tool);

    /// Ends the outline straight up, whatever shaft the tool names.
    void DrawStraightSide(const qdTypedRevolvedTool& tool);
    void DrawSideUpTo(double height);

    double m_tolerance;
    qdProfilePen m_pen;
};
} // namespace cadcam
