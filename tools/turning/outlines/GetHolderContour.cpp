/*
 * Builds the outline of the holder around an insert placed with its cutting arc or its centre on
 * the origin. The visitor works out from the insert what its holder needs, such as the sides
 * between the centres of its corner arcs, and passes it to a builder. The builder switches on the
 * holder type and lists the corners of a closed polygon, which becomes the contour. The holder's
 * angles must be used here just as in the insert's outline, or the pocket no longer follows the
 * insert.
 */
#include "tools/turning/outlines/GetHolderContour.h"

#include "foundation/qdException.h"
#include "geometry2d/shaping/qd2dContourUtils.h"
#include "geometry2d/shaping/qdPointTransforms.h"
#include "tools/EveryKindVisitor.h"
#include "tools/parts/qdContourTurningSolidDefinition.h"
#include "tools/turning/inserts/qdContourTurningTool.h"
#include "tools/turning/inserts/qdDiamondTurningTool.h"
#include "tools/turning/inserts/qdParallelogramTurningTool.h"
#include "tools/turning/inserts/qdRegularTurningTools.h"
#include "tools/turning/inserts/qdRoundTurningTool.h"
#include "tools/turning/outlines/GrooveInsertContour.h"
#include "tools/turning/outlines/MakeClosedPolyLine.h"

#include <cmath>
#include <numbers>
#include <string>

namespace cadcam
{
namespace
{
using PolyLine = qd2dPolyLine<double>;
using Point = qdTPoint2d<double>;
using Holder = qdTurningSolidDefinition<double>;
using HolderType = Holder::HolderType;

constexpr double kRadians = std::numbers::pi / 180;

double Tan(double degrees)
{
    return std::tan(degrees * kRadians);
}

// Being marked as not returning, it lets the builders end on a call to it without returning an
// outline.
[[noreturn]] void ThrowUnexpectedHolder(const char* builder, const char* insert)
{
    const std::string text = "TypedExtrudedToolHolderSolidDefinitionConverter::" + std::string(builder) +
                             ": Unexpected " + insert + " insert solid definition type.";
    misc::ThrowException(text.c_str());
}

PolyLine MakeTriangleHolder(const Holder& holder, const qdTriangleTurningTool& insert)
{
    // The names are just the parameters' letters: what each one measures depends on the holder
    // type, so read every case by itself.
    const auto& [a, b, c, d, e, f, g, h, i] = holder.GetParameters();
    switch (holder.GetHolderType())
    {
    case HolderType::GenericA:
        // The shank is c wide with its right side at x = d, and reaches down to -a. The head above
        // it ends at -b.
        return MakeClosedPolyLine({{0, 0}, {0, -b}, {d - c, -b}, {d - c, -a}, {d, -a}, {d, -e}, {d - f, 0}});
    case HolderType::GenericB:
    {
        // the insert's corners, joined through the centers of their arcs
        const double side = (insert.GetInscribedCircleDiameter() / 2 - insert.GetCornerRadius()) * 2 * Tan(60);
        // The left side of an upright triangle runs down at 240 degrees. With a diameter of 10 and
        // a radius of 1, the side between the arc centres is 4 * 2 * tan(60°) = 13.86, which puts
        // this point at (-6.93, -12).
        const Point next(side * std::cos(240 * kRadians), side * std::sin(240 * kRadians));
        // Here d counts from the insert's lower left arc centre and not from the origin.
        const double right = d + next.x;
        // The last point closes back to the origin along an edge that leans from the vertical by e
        // degrees: at right = 20 and e = 45 it lies at y = -20.
        return MakeClosedPolyLine(
            {{0, 0}, next, {next.x, -b}, {right - c, -b}, {right - c, -a}, {right, -a}, {right, -right / Tan(e)}});
    }
    case HolderType::GenericC:
        // Symmetrical about the cutting corner, narrowing from the shank's width to a point.
        return MakeClosedPolyLine({{0, 0}, {-c / 2, -b}, {-c / 2, -a}, {c / 2, -a}, {c / 2, -b}});
    case HolderType::GenericD:
        return MakeClosedPolyLine({{0, 0}, {0, -b}, {d - c, -b}, {d - c, -a}, {d, -a}, {d, -d / Tan(e)}});
    case HolderType::BoreA:
        // Here b is counted up from the shank's lower end: with a = 100 and b = 80 the shank
        // begins at y = -20.
        return MakeClosedPolyLine({{0, 0}, {0, -g}, {d - c, b - a}, {d - c, -a}, {d, -a}, {d, -e}, {d - f, 0}});
    default:
        ThrowUnexpectedHolder("Convert", "triangle");
    }
}

/// The parallelogram that joins the centers of an insert's corner arcs.
struct ArcCenters
{
    // The side that runs down from the cutting corner and that the pocket follows; sideB is its
    // neighbour at that corner.
    double sideA;
    double sideB;
    double angle; ///< in degrees, at the cutting corner
};

/// The side along an insert whose edge leans by so many degrees, down to the height. It leaves the insert where the
/// insert ends.
PolyLine MakePocketSide(const ArcCenters& centers, double lean, double height)
{
    constexpr double kRightAngle = std::numbers::pi / 2;
    // The lean of the insert's lower side from the vertical, positive if it runs inwards. A corner
    // of 55 degrees with a lean of 5 gives 30.
    const double angle = kRightAngle - (lean + centers.angle) * kRadians;
    // A side that runs inwards is simply extended to the full height: 30 degrees and a height of
    // 20 end at x = 11.5. The small limit sends a side that is upright but for rounding to the
    // other branch.
    if (angle > 1e-12)
        return PolyLine({{0, 0}, {height * std::tan(angle), -height}});
    // A side that leans outwards is followed only to its arc centre, then straight down. With -10
    // degrees and a side of 10 the turning point is (-1.74, -9.85).
    const Point end(centers.sideA * std::sin(angle), -centers.sideA * std::cos(angle));
    return PolyLine({{0, 0}, end, {end.x, -height}});
}

/// For an upright shank with the pocket at its end, in its middle.
PolyLine MakeCenteredHolder(double length, double width, double neck, double pocketEnd)
{
    // The pocket's end comes as a y coordinate, already negative, while the neck and length come
    // as positive depths.
    const double x = width / 2;
    return MakeClosedPolyLine(
        {{0, 0}, {-x, pocketEnd}, {-x, -neck}, {-x, -length}, {x, -length}, {x, -neck}, {x, pocketEnd}});
}

PolyLine MakeParallelogramHolder(const Holder& holder, const ArcCenters& centers)
{
    const auto& [a, b, c, d, e, f, g, h, i] = holder.GetParameters();
    // Half the angle, because GenericE, GenericG and BoreC hold the corner with its bisector along
    // an axis.
    const double cosine = std::cos(centers.angle / 2 * kRadians);
    const double sine = std::sin(centers.angle / 2 * kRadians);
    switch (holder.GetHolderType())
    {
    case HolderType::GenericA:
        return MakeClosedPolyLine({{0, 0}, {0, -b}, {d - c, -b}, {d - c, -a}, {d, -a}, {d, -d / Tan(e)}});
    case HolderType::GenericB:
        return MakeClosedPolyLine({{0, 0}, {0, -b}, {d - c, -b}, {d - c, -a}, {d, -a}, {d, -e}, {d - f, 0}});
    case HolderType::GenericC:
        // The pocket side leads from the origin down to -b, and the listed points continue from
        // there. Its lean is f, the same angle that turns the insert for this type.
        return MakeClosedPolyLine({{d - c, -b}, {d - c, -a}, {d, -a}, {d, -d / Tan(e)}}, MakePocketSide(centers, f, b));
    case HolderType::GenericD:
    {
        // The upper edge falls at the insert's angle g up to x = d - f: with g = 10 and d - f = 20
        // it drops by 3.53.
        const double drop = -Tan(g) * (d - f);
        return MakeClosedPolyLine(
            {{d - c, -b}, {d - c, -a}, {d, -a}, {d, drop - e}, {d - f, drop}}, MakePocketSide(centers, g, b));
    }
    case HolderType::GenericE:
        // The height at which the insert's sides cross those of the shank: for c = 20 and a corner
        // of 60 degrees it is -10 / tan(30°) = -17.3.
        return MakeCenteredHolder(a, c, b, -c / 2 * cosine / sine);
    case HolderType::GenericF:
        // The same crossing, but with the holder's angle d in place of half the corner.
        return MakeCenteredHolder(a, c, b, -c / 2 / Tan(d));
    case HolderType::GenericG:
    {
        // The insert stands upright, so its left side runs down at half the corner's angle to the
        // next arc centre.
        const Point end(-centers.sideA * sine, -centers.sideA * cosine);
        const double right = d + end.x;
        return MakeClosedPolyLine(
            {{0, 0}, end, {end.x, -b}, {right - c, -b}, {right - c, -a}, {right, -a}, {right, -right / Tan(e)}});
    }
    case HolderType::BoreA:
    {
        const PolyLine side = MakePocketSide(centers, d, b);
        // The shank continues straight down from where the pocket side ends, so its position
        // depends on the insert's angle and not on a parameter alone.
        const double left = side.GetEndPoint().x;
        // Where the upper edge ends, f short of the shank's right side. That edge falls by d
        // degrees, like the insert's.
        const double end = left + c - f;
        return MakeClosedPolyLine(
            {{left, -a}, {left + c, -a}, {left + c, -Tan(d) * end - e}, {end, -Tan(d) * end}}, side);
    }
    case HolderType::BoreB:
        // The edge from here to the shank's top rises as far as it runs, so it is at 45 degrees:
        // with d - c = 5 and b = 30 it joins (0, -25) to (5, -30).
        return MakeClosedPolyLine({{0, 0}, {0, d - c - b}, {d - c, -b}, {d - c, -a}, {d, -a}, {d, -e}, {d - f, 0}});
    case HolderType::BoreC:
    {
        // The corner points along -x, so its two neighbours lie to the right, one below the axis
        // and one above.
        const Point low(centers.sideA * cosine, -centers.sideA * sine);
        const Point high(centers.sideB * cosine, centers.sideB * sine);
        // The width counts from the lower arc centre. The depths below count from -low.y, as far
        // above the axis as that centre lies under it: with low.y = -7 and b = 30 the shank begins
        // at y = -23.
        const double right = d + low.x;
        return MakeClosedPolyLine({{0, 0}, low, {right - c, -low.y - b}, {right - c, -low.y - a}, {right, -low.y - a},
            {right, -low.y - e}, {d + high.x - f, high.y}, high});
    }
    }
    ThrowUnexpectedHolder("ParallelogramHolderProfile", "parallelogram");
}

/// For a shank that is wider than what it carries.
PolyLine MakeFlaredHolder(double length, double neckLength, double width, double neckWidth, double flareAngle)
{
    // The shank stands out equally on both sides of the neck, whose upper left corner is the
    // origin. Callers move the outline from there.
    const double overhang = (width - neckWidth) / 2;
    // For a width of 20, a neck 10 wide and 30 long and an angle of 45 degrees, the overhang is 5
    // and the flare ends at y = -35.
    const double flareEnd = -neckLength - overhang / Tan(flareAngle);
    return MakeClosedPolyLine({{0, 0}, {0, -neckLength}, {-overhang, flareEnd}, {-overhang, -length},
        {width - overhang, -length}, {width - overhang, flareEnd}, {neckWidth, -neckLength}, {neckWidth, 0}});
}

/// For inserts that touch the holder's sides at half their width and cut at the tip, both seen from the insert's
/// center.
PolyLine MakeRoundHolder(const Holder& holder, double halfWidth, double tipDistance)
{
    const auto& [a, b, c, d, e, f, g, h, i] = holder.GetParameters();
    PolyLine outline;
    // Centres a neck of width d under the insert; BoreA replaces it.
    Point offset(-d / 2, 0);
    switch (holder.GetHolderType())
    {
    case HolderType::GenericA:
        outline = MakeFlaredHolder(a, b, c, d, e);
        break;
    case HolderType::GenericB:
    {
        // Both flanks fall by this much for each unit of x, so they are parallel. With b = 30, c =
        // 20, d = 10, f = 15 and e = 45, the right one ends at -40, and the left one runs from (0,
        // -35) to (5, -40).
        const double slope = 1 / Tan(e);
        const double flareEnd = -b - (c - d) * slope;
        outline = MakeClosedPolyLine({{0, 0}, {0, flareEnd + (c - f) * slope}, {c - f, flareEnd}, {c - f, -a}, {c, -a},
            {c, flareEnd}, {d, -b}, {d, 0}});
        break;
    }
    case HolderType::BoreA:
        outline = MakeClosedPolyLine(
            {{0, 0}, {0, (d - c) / Tan(i) - (a - b)}, {d - c, b - a}, {d - c, -a}, {d, -a}, {d, -e}, {d - f, 0}});
        // The insert then stands out by h on the left and by g at the tip: with a half width of 5
        // and h = 1 the holder's left side is at x = -4.
        offset = {h - halfWidth, tipDistance - g};
        break;
    default:
        ThrowUnexpectedHolder("RoundHolderProfile", "round");
    }
    TranslatePolyLine(outline, offset);
    return outline;
}

PolyLine MakeGrooveHolder(const Holder& holder, const qdGrooveTurningTool& insert)
{
    const auto& [a, b, c, d, e, f, g, h, i] = holder.GetParameters();
    const auto type = insert.GetType();
    const bool hasSideTip = type == qdGrooveTurningTool::Type::A || type == qdGrooveTurningTool::Type::C;
    Point offset = qdTypedExtrudedToolConverterHelper::GetTranslatePoint(insert);
    // Both branches raise the holder by the height of the insert's body. With a tip at the side, C
    // is the tip's length and the body has the rest of A, such as 8 - 5 = 3. Otherwise C is the
    // body's height itself, and the holder's neck is centred on the body's width.
    if (hasSideTip)
        offset.y += insert.GetParameterA() - insert.GetParameterC();
    else
        offset += {(insert.GetParameterD() - d) / 2, insert.GetParameterC()};

    PolyLine outline;
    switch (holder.GetHolderType())
    {
    case HolderType::GenericA:
        outline = MakeFlaredHolder(a, b, c, d, e);
        break;
    case HolderType::GenericB:
        // Flush on the left: the whole flare from d to c lies on the right side.
        outline = MakeClosedPolyLine({{0, 0}, {0, -a}, {c, -a}, {c, -b - (c - d) / Tan(e)}, {d, -b}, {d, 0}});
        break;
    case HolderType::GenericC:
        outline = MakeClosedPolyLine({{0, 0}, {b, 0}, {b, d - a}, {b + c, d - a}, {b + c, d}, {0, d}});
        // Turns the offset a quarter turn counter-clockwise, so (2, 3) becomes (-3, 2), because
        // this holder carries the insert lying on its side.
        offset = {-offset.y, offset.x};
        break;
    default:
        ThrowUnexpectedHolder("Convert", "groove");
    }
    TranslatePolyLine(outline, offset);
    return outline;
}

/// From the center of a regular insert to the end of a rounded corner.
double GetTipDistance(const qdInscribedCircleTurningTool& insert, int sides)
{
    const double halfCorner = std::numbers::pi * (sides - 2) / (2 * sides);
    const double radius = insert.GetCornerRadius();
    // The distance to the sharp corner less what the rounding cuts off. A hexagon with a diameter
    // of 10 and a radius of 1 gives 5.77 - 0.15 = 5.62.
    return insert.GetInscribedCircleDiameter() / 2 / std::sin(halfCorner) - (radius / std::sin(halfCorner) - radius);
}

class TypedExtrudedToolHolderConverter : public EveryInsertVisitor
{
public:
    void Visit(const qdContourTurningTool& tool) override
    {
        // The holder brings its own outline, already in the insert's plane, so no builder is
        // needed.
        contour = GetContourTurningSolidDefinition(tool).GetContour();
    }

    void Visit(const qdTriangleTurningTool& tool) override { Take(MakeTriangleHolder(GetHolder(tool), tool)); }
    void Visit(const qdGrooveTurningTool& tool) override { Take(MakeGrooveHolder(GetHolder(tool), tool)); }

    void Visit(const qdDiamondTurningTool& tool) override
    {
        // The rhombus through the arc centres has an inscribed circle smaller by one radius all
        // round: (10 - 2) / sin(55°) = 9.77.
        const double side =
            (tool.GetInscribedCircleDiameter() - 2 * tool.GetCornerRadius()) / std::sin(tool.GetFormAngle() * kRadians);
        Take(MakeParallelogramHolder(GetHolder(tool), {side, side, tool.GetFormAngle()}));
    }

    void Visit(const qdSquareTurningTool& tool) override
    {
        const double side = tool.GetInscribedCircleDiameter() - 2 * tool.GetCornerRadius();
        Take(MakeParallelogramHolder(GetHolder(tool), {side, side, 90}));
    }

    void Visit(const qdParallelogramTurningTool& tool) override
    {
        const double angle = tool.GetFormAngle();
        // What the arcs at both ends take from a side, the cutting corner and its supplement: for
        // 85 degrees and a radius of 1 it is 1.09 + 0.92 = 2.01, which leaves 9.99 of a length of
        // 12.
        const double toCenters = tool.GetCornerRadius() / Tan(angle / 2) + tool.GetCornerRadius() / Tan(90 - angle / 2);
        // The width is measured square to the long sides, so the slanted short side is longer by 1
        // / sin(angle).
        Take(MakeParallelogramHolder(GetHolder(tool),
            {tool.GetLength() - toCenters, tool.GetWidth() / std::sin(angle * kRadians) - toCenters, angle}));
    }

    void Visit(const qdRoundTurningTool& tool) override
    {
        Take(MakeRoundHolder(GetHolder(tool), tool.GetDiameter() / 2, tool.GetDiameter() / 2));
    }

    void Visit(const qdPentagonalTurningTool& tool) override
    {
        const double radius = tool.GetCornerRadius();
        // The widest corners of an upright pentagon lie 18 degrees above the x axis. With a
        // diameter of 10 and a radius of 1 the arc centres are 4.94 out, so the half width is 1 +
        // 4.70 = 5.70.
        const double toArcCenter = (tool.GetInscribedCircleDiameter() / 2 - radius) / std::cos(36 * kRadians);
        Take(MakeRoundHolder(GetHolder(tool), radius + std::cos(18 * kRadians) * toArcCenter, GetTipDistance(tool, 5)));
    }

    void Visit(const qdHexagonalTurningTool& tool) override
    {
        // With a corner on top the hexagon has upright sides left and right, so its half width is
        // the inscribed radius.
        Take(MakeRoundHolder(GetHolder(tool), tool.GetInscribedCircleDiameter() / 2, GetTipDistance(tool, 6)));
    }

    void Visit(const qdOctagonalTurningTool& tool) override
    {
        // An octagon has corners both on top and at the sides, so one distance serves for both.
        const double tipDistance = GetTipDistance(tool, 8);
        Take(MakeRoundHolder(GetHolder(tool), tipDistance, tipDistance));
    }

    qd2dContour<double> contour;

private:
    // Returns a copy, which lasts until the end of the full expression and so outlives the builder
    // called in it.
    static Holder GetHolder(const qdTool& tool) { return GetTurningSolidDefinition(tool); }
    void Take(const PolyLine& outline) { contour = CreateContourFromPoints(outline); }
};
} // namespace

qd2dContour<double> GetHolderContour(const qdTool& tool)
{
    TypedExtrudedToolHolderConverter converter;
    tool.AcceptVisitor(converter);
    return std::move(converter.contour);
}
} // namespace cadcam
