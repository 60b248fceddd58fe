/*
 * Draws a groove insert as a closed outline with rounded tip corners, then moves it into its final
 * frame. The insert's type picks a tip routine, which leads one shared pen around body and tip;
 * the pen keeps what it has drawn, so a drawer serves for a single outline.
 * BuildGrooveInsertContour then shifts the outline and, for a GenericC holder, turns it.
 * GetTranslatePoint computes the first corner's centre on its own, so a change to that centre in a
 * tip routine must be repeated there.
 */
#include "tools/turning/outlines/GrooveInsertContour.h"

#include "geometry2d/shaping/qd2dContourTransformationVisitor.h"
#include "geometry2d/shaping/qd2dTranslator.h"
#include "tools/approximation/qdProfilePen.h"

#include <cmath>
#include <numbers>

namespace cadcam
{
namespace
{
using Contour = qd2dContour<double>;
using Point = qdTPoint2d<double>;
using Type = qdGrooveTurningTool::Type;

constexpr double kRadians = std::numbers::pi / 180;

/// All start and end at the origin, the body's left bottom corner.
class GrooveDrawer
{
public:
    explicit GrooveDrawer(const qdGrooveTurningTool& tool)
        : m_radius(tool.GetCornerRadius()), m_parameters(tool.GetParameters()), m_pen({0, 0})
    {
    }

    Contour Draw(Type type)
    {
        // The type's number is the index, so this order must follow the enumerators A to E, and a
        // type beyond E would read past the table.
        constexpr void (GrooveDrawer::*kTips[])() = {&GrooveDrawer::DrawSideTip, &GrooveDrawer::DrawTaperedTip,
            &GrooveDrawer::DrawSlantedSideTip, &GrooveDrawer::DrawWideTip, &GrooveDrawer::DrawSlantedWideTip};
        (this->*kTips[static_cast<std::size_t>(type)])();
        // The tip routines stop short of the origin, so this line closes the outline for each of
        // them.
        m_pen.LineTo({0, 0});
        return m_pen.GetContour();
    }

private:
    void DrawSideTip()
    {
        // Here c is the height of the tip above the body. With a = 10, b = 4, c = 3 and d = 6 the
        // body ends at y = 7 and the tip fills x from 0 to 4 up to y = 10.
        const auto& [a, b, c, d, e] = m_parameters;
        m_pen.LineTo({d, 0});
        m_pen.LineTo({d, a - c});
        m_pen.LineTo({b, a - c});
        DrawArc({b - m_radius, a - m_radius}, {1, 0}, {0, 1}, false);
        DrawArc({m_radius, a - m_radius}, {0, 1}, {-1, 0}, false);
    }

    void DrawTaperedTip()
    {
        const auto& [a, b, c, d, e] = m_parameters;
        const double cosine = std::cos(e * kRadians);
        const double sine = std::sin(e * kRadians);
        const Point right((d + b) / 2, a - m_radius);
        const Point left((d - b) / 2, a - m_radius);
        // The flank leaves the right arc at its tangent point and widens by tan(e) per unit of
        // descent down to y = c. With a = 10, b = 2, c = 4, d = 20, e = 45 and radius 1 that is 11
        // + 0.707 + 5.707 = 17.414, and the left foot mirrors it at 2.586.
        const double foot = right.x + m_radius * cosine + sine / cosine * (right.y + m_radius * sine - c);

        m_pen.LineTo({d, 0});
        m_pen.LineTo({d, c});
        m_pen.LineTo({foot, c});
        DrawArc(right, {cosine, sine}, {0, 1}, false);
        DrawArc(left, {0, 1}, {-cosine, sine}, false);
        m_pen.LineTo({d - foot, c});
        m_pen.LineTo({0, c});
    }

    void DrawSlantedSideTip()
    {
        const auto& [a, b, c, d, e] = m_parameters;
        // The tip is flush with the body's right side, so its left side is at d - b. This outline
        // runs clockwise, unlike those of types A, B and D, hence the clockwise arc in
        // DrawSlantedEnd.
        const Point center(d - b + m_radius, a - m_radius);
        m_pen.LineTo({0, a - c});
        m_pen.LineTo({d - b, a - c});
        DrawSlantedEnd(center, {-1, 0}, d);
        m_pen.LineTo({d, 0});
    }

    void DrawWideTip()
    {
        const auto& [a, b, c, d, e] = m_parameters;
        // The flank's slope above the horizontal, which needs b > d. With a = 10, b = 10, c = 6
        // and d = 4 it climbs 4 over an overhang of 3, so the right arc starts in direction (0.8,
        // -0.6). Both arcs pass through the horizontal, which keeps the tip's full width at b.
        const double angle = std::atan((a - c) / ((b - d) / 2));
        const double cosine = std::cos(angle);
        const double sine = std::sin(angle);
        m_pen.LineTo({d, 0});
        m_pen.LineTo({d, c});
        DrawArc({(b + d) / 2 - m_radius, a - m_radius}, {sine, -cosine}, {0, 1}, false);
        DrawArc({(d - b) / 2 + m_radius, a - m_radius}, {0, 1}, {-sine, -cosine}, false);
        m_pen.LineTo({0, c});
    }

    void DrawSlantedWideTip()
    {
        const auto& [a, b, c, d, e] = m_parameters;
        // Measured from the vertical, and only up to the height of the arc's center. An overhang
        // of 3 over a height of 4 gives the start direction (-0.8, -0.6).
        const double angle = std::atan((b - d) / 2 / (a - c - m_radius));
        m_pen.LineTo({0, c});
        DrawSlantedEnd({(d - b) / 2 + m_radius, a - m_radius}, {-std::cos(angle), -std::sin(angle)}, (b + d) / 2);
        m_pen.LineTo({d, c});
        m_pen.LineTo({d, 0});
    }

    /// A line to the arc's start, then the arc. Both directions are seen from the center.
    void DrawArc(const Point& center, const Point& startDirection, const Point& endDirection, bool isClockwise)
    {
        m_pen.LineTo(center + startDirection * m_radius);
        m_pen.ArcTo(center, center + endDirection * m_radius, isClockwise);
    }

    /// The tip's only round corner, and its end that falls from there to the right side.
    void DrawSlantedEnd(const Point& center, const Point& startDirection, double rightSide)
    {
        // The end falls by e degrees, so its normal leans right by the same angle and marks where
        // the arc passes into the line without a kink. For center (3, 9), radius 1, e = 30 and
        // right side 6 the line runs from (3.5, 9.866) down to y = 8.423.
        const double angle = m_parameters.e * kRadians;
        const Point normal(std::sin(angle), std::cos(angle));
        const Point top = center + normal * m_radius;
        DrawArc(center, startDirection, normal, true);
        m_pen.LineTo({rightSide, top.y - std::tan(angle) * (rightSide - top.x)});
    }

    double m_radius;
    const qdGrooveTurningTool::Parameters& m_parameters;
    qdProfilePen m_pen;
};
} // namespace

Contour BuildGrooveInsertContour(const qdGrooveTurningTool& tool)
{
    const Contour drawn = GrooveDrawer(tool).Draw(tool.GetType());
    const Contour placed =
        qd2dTranslator::Translate(drawn, qdTypedExtrudedToolConverterHelper::GetTranslatePoint(tool));
    const auto holderType = GetTurningSolidDefinition(tool).GetHolderType();
    if (holderType != qdTurningSolidDefinition<double>::HolderType::GenericC)
        return placed;
    // Maps (x, y) to (-y, x). The turn must follow the shift: the first corner's center is at the
    // origin by then and stays there.
    const qdMatrix<double, 3, 3> quarterTurn({0, -1, 0, 1, 0, 0, 0, 0, 1});
    return qd2dContourTransformationVisitor<double>::Transform(placed, quarterTurn);
}

// Negates the center of the left tip corner as the matching tip routine places it. For type D with
// a = 10, b = 10, d = 4 and radius 1 that center is (-2, 9), so the result is (2, -9).
Point qdTypedExtrudedToolConverterHelper::GetTranslatePoint(const qdGrooveTurningTool& tool)
{
    const auto& [a, b, c, d, e] = tool.GetParameters();
    const double radius = tool.GetCornerRadius();
    const double y = radius - a;
    switch (tool.GetType())
    {
    case Type::A:
        return {-radius, y};
    case Type::B:
        return {(b - d) / 2, y};
    case Type::C:
        return {b - d - radius, y};
    case Type::D:
    case Type::E:
        break;
    }
    return {(b - d) / 2 - radius, y};
}
} // namespace cadcam
