/*
 * Builds the outline of an insert in the position in which its holder carries it. The visitor
 * finds the concrete kind of tool, and its overloads leave their result in one public member,
 * which the free function moves out. Inserts that cut with a single corner start as sharp
 * polygons, are moved until the centre of that corner's arc lies on the origin, are turned about
 * it and are rounded last. The move is worked out for the unturned polygon, so it must come before
 * the turn.
 */
#include "tools/turning/outlines/GetCuttingPartContour.h"

#include "foundation/qdException.h"
#include "geometry2d/qd2dArc.h"
#include "geometry2d/shaping/qdPointTransforms.h"
#include "tools/EveryKindVisitor.h"
#include "tools/turning/inserts/qdContourTurningTool.h"
#include "tools/turning/inserts/qdDiamondTurningTool.h"
#include "tools/turning/inserts/qdGrooveTurningTool.h"
#include "tools/turning/inserts/qdParallelogramTurningTool.h"
#include "tools/turning/inserts/qdRegularTurningTools.h"
#include "tools/turning/inserts/qdRoundTurningTool.h"
#include "tools/turning/outlines/GrooveInsertContour.h"
#include "tools/turning/outlines/MakeClosedPolyLine.h"
#include "tools/turning/outlines/SmoothPolylineCorners.h"

#include <cmath>
#include <numbers>

namespace cadcam
{
namespace
{
using Contour = qd2dContour<double>;
using PolyLine = qd2dPolyLine<double>;
using Holder = qdTurningSolidDefinition<double>;
using HolderType = Holder::HolderType;

constexpr double kPi = std::numbers::pi;
constexpr double kRadians = kPi / 180;

/// A polygon about the origin, counter-clockwise from the corner that lies in the direction of the angle, in radians.
PolyLine MakeRegularPolygon(double inscribedRadius, double startAngle, int sides)
{
    // The corners lie further out than the sides: a triangle with an inscribed radius of 5 has
    // them at 5 / cos(60°) = 10.
    const double radius = inscribedRadius / std::cos(kPi / sides);
    PolyLine polygon;
    for (int i = 0; i < sides; ++i)
    {
        // The first point lies exactly at the start angle; SmoothCornered takes that one as the
        // cutting corner.
        const double angle = i * 2 * kPi / sides + startAngle;
        polygon.AddPoint({radius * std::cos(angle), radius * std::sin(angle)});
    }
    polygon.Close();
    return polygon;
}

/// In radians.
double GetTriangleStartAngle(const Holder& holder)
{
    switch (holder.GetHolderType())
    {
    case HolderType::GenericA:
    case HolderType::BoreA:
        // The corners lie at 150, 270 and 30 degrees: the cutting one is at the upper left, and
        // the upper side is level.
        return 5 * kPi / 6;
    case HolderType::GenericB:
    case HolderType::GenericC:
        // The cutting corner points straight up, and the side opposite is level.
        return kPi / 2;
    case HolderType::GenericD:
        // F turns the triangle clockwise from the position above: with 15 degrees the cutting
        // corner lies at 135.
        return 5 * kPi / 6 - holder.GetParameterF() * kRadians;
    default:
        misc::ThrowException("`anonymous-namespace'::TypeExtrudedToolCuttingPartDefinitionGetter::GetStartAngle: "
                             "Unexpected triangle insert holder type tool.");
    }
}

/// How far the holder turns an insert whose cutting corner points along +y, in degrees.
double GetRotatedAngle(const Holder& holder, double cornerAngle)
{
    // This counter-clockwise turn makes the upper side of the corner level: 45 degrees for a
    // square, 62.5 for a corner of 55. The holder's own angle is then taken off, so that the side
    // falls to the right by that much.
    const double upright = 90 - cornerAngle / 2;
    switch (holder.GetHolderType())
    {
    case HolderType::GenericA:
    case HolderType::GenericC:
        return upright - holder.GetParameterF();
    case HolderType::GenericB:
    case HolderType::GenericD:
    case HolderType::BoreB:
        return upright - holder.GetParameterG();
    case HolderType::GenericE:
    case HolderType::GenericF:
    case HolderType::GenericG:
        return 0;
    case HolderType::BoreA:
        return upright - holder.GetParameterD();
    case HolderType::BoreC:
        // The corner points along -x, whatever its angle.
        return 90;
    }
    misc::ThrowException("`anonymous-namespace'::TypeExtrudedToolCuttingPartDefinitionGetter::GetRotatedAngle: "
                         "Unexpected square insert holder type tool.");
}

class TypeExtrudedToolCuttingPartDefinitionGetter : public EveryInsertVisitor
{
public:
    void Visit(const qdContourTurningTool& tool) override { contour = Contour(tool.GetContour()); }
    void Visit(const qdGrooveTurningTool& tool) override { contour = BuildGrooveInsertContour(tool); }

    void Visit(const qdTriangleTurningTool& tool) override
    {
        // The start angle already includes the holder's turn, so none is left to apply.
        SmoothCornered(tool, 3, GetTriangleStartAngle(GetTurningSolidDefinition(tool)), 0);
    }

    void Visit(const qdSquareTurningTool& tool) override
    {
        // The corner starts on +y, as GetRotatedAngle expects.
        SmoothCornered(tool, 4, kPi / 2, GetRotatedAngle(GetTurningSolidDefinition(tool), 90));
    }

    void Visit(const qdPentagonalTurningTool& tool) override { SmoothCentered(tool, 5, kPi / 2); }
    void Visit(const qdHexagonalTurningTool& tool) override { SmoothCentered(tool, 6, kPi / 2); }
    // Corners are 45 degrees apart here, so this start puts one on +y as well.
    void Visit(const qdOctagonalTurningTool& tool) override { SmoothCentered(tool, 8, kPi / 4); }

    void Visit(const qdDiamondTurningTool& tool) override
    {
        const double halfAngle = tool.GetFormAngle() * kRadians / 2;
        // Half the diagonals of the rhombus around the circle: a diameter of 10 and an angle of 60
        // degrees give 5 / sin(30°) = 10 here and 5 / cos(30°) = 5.77 for the width.
        const double halfHeight = tool.GetInscribedCircleDiameter() / 2 / std::sin(halfAngle);
        const double halfWidth = tool.GetInscribedCircleDiameter() / 2 / std::cos(halfAngle);
        PolyLine outline =
            MakeClosedPolyLine({{0, 0}, {-halfWidth, -halfHeight}, {0, -2 * halfHeight}, {halfWidth, -halfHeight}});
        // The arc's centre lies this far below the sharp corner: 2 for a radius of 1 and an angle
        // of 60 degrees.
        TranslatePolyLine(outline, {0, tool.GetCornerRadius() / std::sin(halfAngle)});
        RotatePolyLine(outline, GetRotatedAngle(GetTurningSolidDefinition(tool), tool.GetFormAngle()));
        contour = SmoothPolylineCorners(outline, tool.GetCornerRadius());
    }

    void Visit(const qdParallelogramTurningTool& tool) override
    {
        const double angle = tool.GetFormAngle() * kRadians;
        const double width = tool.GetWidth();
        const double length = tool.GetLength();
        // How much lower the right side starts than the left: with 85 degrees and a width of 10 it
        // is 10 * tan(5°) = 0.87. A right angle gives 0.
        const double shift = width * std::tan(kPi / 2 - angle);
        PolyLine outline = MakeClosedPolyLine({{0, 0}, {0, -length}, {width, -length - shift}, {width, -shift}});
        // The arc's centre is one radius from the upright left side, hence the x. Its depth below
        // the corner is measured along that side.
        TranslatePolyLine(outline, {-tool.GetCornerRadius(), tool.GetCornerRadius() / std::tan(angle / 2)});

        // one side of the corner is upright, not its middle
        const double turn = GetRotatedAngle(GetTurningSolidDefinition(tool), tool.GetFormAngle());
        // For 85 degrees and no tilt by the holder this is 47.5 - 42.5 = 5, just enough to level
        // the upper side.
        RotatePolyLine(outline, turn - tool.GetFormAngle() / 2);
        contour = SmoothPolylineCorners(outline, tool.GetCornerRadius());
    }

    void Visit(const qdRoundTurningTool& tool) override
    {
        // AddGeometry appends, so the contour is emptied first.
        contour = {};
        contour.AddGeometry(
            misc::MakeAutoPointer<qd2dArc<double>>(qdTPoint2d<double>{}, tool.GetDiameter() / 2, 0, 360));
    }

    void Default() override
    {
        misc::ThrowException("`anonymous-namespace'::TypeExtrudedToolCuttingPartDefinitionGetter::Default: "
                             "Unsupported qdTypedExtrudedTool tool");
    }

    Contour contour;

private:
    void SmoothCornered(const qdInscribedCircleTurningTool& tool, int sides, double startAngle, double turn)
    {
        const double inscribedRadius = tool.GetInscribedCircleDiameter() / 2;
        PolyLine outline = MakeRegularPolygon(inscribedRadius, startAngle, sides);
        const qdTPoint2d<double> corner = outline.GetPoints().front(); // its arc gets its centre in the origin
        // The arc's centre lies on the line from the polygon's centre to the corner, at 1 - radius
        // / inscribedRadius of the way. For a square with an inscribed radius of 5 and a corner
        // radius of 1, the corner goes from y = 7.07 down by 5.66 to 1.41, and the centre of its
        // arc to 0.
        TranslatePolyLine(outline, corner * (tool.GetCornerRadius() / inscribedRadius - 1));
        RotatePolyLine(outline, turn);
        contour = SmoothPolylineCorners(outline, tool.GetCornerRadius());
    }

    void SmoothCentered(const qdInscribedCircleTurningTool& tool, int sides, double startAngle)
    {
        // Neither moved nor turned: the origin stays the insert's centre.
        contour = SmoothPolylineCorners(
            MakeRegularPolygon(tool.GetInscribedCircleDiameter() / 2, startAngle, sides), tool.GetCornerRadius());
    }
};
} // namespace

Contour GetCuttingPartContour(const qdTool& tool)
{
    TypeExtrudedToolCuttingPartDefinitionGetter getter;
    tool.AcceptVisitor(getter);
    // A member of a local object would be copied on return without the move.
    return std::move(getter.contour);
}
} // namespace cadcam
