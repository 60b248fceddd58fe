/*
 * Draws half the cross section of a revolved tool, with x as the radius and y as the height,
 * pulled inwards by the tolerance. DrawRevolvedTool sends a ToolDrawer to the tool, whose Visit
 * picks the Draw overload for that kind. Each Draw moves one pen from the axis at the tip,
 * outwards and up, and mostly ends in DrawShaft or DrawStraightSide. Each step starts where the
 * pen stands, so the order of the calls is the shape, and a drawer serves for one tool. A
 * tolerance that leaves nothing of the radius throws.
 */
#include "tools/approximation/DrawRevolvedTool.h"

#include "foundation/Require.h"
#include "qdverifiermath/MATH.h"
#include "qdverifiermath/Rounding.h"
#include "tools/AllToolKinds.h"
#include "tools/approximation/qdProfilePen.h"
#include "tools/mills/barrel/BarrelProfiles.h"
#include "tools/qdToolVisitor.h"

#include <algorithm>

namespace cadcam
{
namespace
{
using Point = qdTPoint2d<double>;

// Replaces the default text of GetRadius for the kinds that pass it.
constexpr const char* kNothingLeftOfRadiusOrCorner = "profile tolerance larger than toolRadius or cornerRadius";

/// How steeply the cone of a pointed tool rises, in degrees.
double GetFlankAngle(double tipAngle)
{
    // A tip of 120 degrees gives 30, and a tip of 180 gives 0, a flat face.
    return 90 - tipAngle / 2;
}

/// Knows what makes each kind of tool.
class ToolDrawer : public qdToolVisitor
{
public:
    // The pen starts on the axis, one tolerance above the real tip.
    explicit ToolDrawer(double tolerance) : m_tolerance(tolerance), m_pen({0, tolerance}) {}

    // Refers to the pen's own contour, so it must be copied before the drawer ends.
    const qd2dContour<double>& GetContour() const { return m_pen.GetContour(); }

    using qdToolVisitor::Visit;
// Left empty, so that the list of kinds yields overrides just for the typed revolved ones. A kind
// added to that list compiles here once a Draw accepts it.
#define QD_TOOL_KIND(kind, family, isTyped)
#define QD_TYPED_REVOLVED(kind)                                                                                        \
    void Visit(const kind& tool) override                                                                              \
    {                                                                                                                  \
        Draw(tool);                                                                                                    \
    }
#include "tools/ToolKinds.inc"

private:
    void Draw(const qdEndMill& tool)
    {
        m_pen.LineTo({GetRadius(tool.GetToolDiameter()), m_tolerance});
        DrawShaft(tool);
    }

    // The corner shrinks with the tool and keeps its centre. Diameter 10, corner 2 and tolerance
    // 0.1 give radius 4.9 and corner 1.9 around (3, 2), which is also the centre of the full-sized
    // corner.
    void Draw(const qdBullMill& tool)
    {
        const double radius = GetRadius(tool.GetToolDiameter());
        const double corner = GetCornerRadius(tool.GetCornerRadius(), radius);
        const Point center{radius - corner, m_tolerance + corner};
        m_pen.LineTo({center.x, m_tolerance});
        m_pen.ArcTo(center, {radius, center.y});
        DrawShaft(tool);
    }

    void Draw(const qdSpherMill& tool)
    {
        const double radius = GetRadius(tool.GetToolDiameter(), kNothingLeftOfRadiusOrCorner);
        // Tolerance plus reduced radius is the full radius again, so the ball keeps its real
        // centre.
        const Point center{0, m_tolerance + radius};
        m_pen.ArcTo(center, {radius, center.y});
        DrawShaft(tool);
    }

    void Draw(const qdLolMill& tool)
    {
        const double radius = GetRadius(tool.GetToolDiameter());
        // The neck can't be wider than the ball, or there would be no point on the ball where it
        // could begin.
        const double neckRadius = std::clamp(tool.GetOutsideDiameter() / 2 - m_tolerance, 0.0, radius);
        const Point center{0, m_tolerance + radius};
        // The arc goes on past the widest point until it meets the neck. Leaving the tolerance
        // aside, a ball radius of 5 and a neck radius of 3 meet 4 above the centre.
        m_pen.ArcTo(center, {neckRadius, center.y + GetOtherLeg(radius, neckRadius)});

        // The neck leaves the ball as a cone, not straight up as other flutes do.
        if (tool.HasDistinctShoulder())
            DrawConeToShaft(tool);
        // After the cone the pen already stands at the shaft radius, so this merely continues
        // straight up.
        DrawShaft(tool);
    }

    void Draw(const qdSlotMill& tool)
    {
        const double radius = GetRadius(tool.GetToolDiameter());
        const double top = std::max(m_tolerance, tool.GetFluteLength() - m_tolerance);
        // There is a corner at the bottom and one at the top, so each may take half the height at
        // most. With flute length 6 and tolerance 0.1 the disc reaches from 0.1 to 5.9, and the
        // corner is limited to 2.9.
        const double corner = GetCornerRadius(tool.GetCornerRadius(), std::min(radius, (top - m_tolerance) / 2));
        const double flatRadius = radius - corner;
        m_pen.LineTo({flatRadius, m_tolerance});
        m_pen.ArcTo({flatRadius, m_tolerance + corner}, {radius, m_tolerance + corner});
        m_pen.LineTo({radius, top - corner});
        m_pen.ArcTo({flatRadius, top - corner}, {flatRadius, top});

        const bool hasShaft = tool.GetShoulderLength() > tool.GetFluteLength() + kRounding;
        // Runs inwards along the top of the disc, to the shaft, or to the axis when the shoulder
        // doesn't rise above the flutes.
        m_pen.LineTo({hasShaft ? GetShaftRadius(tool) : 0, top});
        if (hasShaft)
            DrawStraightSide(tool);
    }

    void Draw(const qdRadMill& tool)
    {
        const double radius = GetRadius(tool.GetToolDiameter());
        const double corner = std::max(0.0, tool.GetCornerRadius() - m_tolerance);
        // A short shoulder cuts the arc off before its full quarter.
        const double height = std::clamp(tool.GetShoulderLength() - m_tolerance, 0.0, corner);
        const Point center{radius + corner, m_tolerance};
        m_pen.LineTo({radius, m_tolerance});
        // The centre lies outside the tool, which makes the flank hollow; this is the one arc
        // drawn with the extra flag. For a corner of 5 and a height of 3 the arc ends 4 inside the
        // centre, so 1 outside the tool radius.
        m_pen.ArcTo(center, {center.x - GetOtherLeg(corner, height), m_tolerance + height}, true);
        DrawStraightSide(tool);
    }

    void Draw(const qdFaceMill& tool)
    {
        const double radius = GetRadius(tool.GetToolDiameter());
        // Never less than the tool radius, so the flank can't turn inwards.
        const double outsideRadius = std::max(radius, tool.GetOutsideDiameter() / 2 - m_tolerance);
        const double flankAngle = std::max(0.0, 90 - tool.GetTaperAngle());
        m_pen.LineTo({radius, m_tolerance});
        m_pen.RoundCorner(
            GetCornerRadius(tool.GetCornerRadius(), (outsideRadius - radius) / MATH::SinDeg(flankAngle)), flankAngle);

        // Rounding has moved the pen, so the flank must be measured from here and not from the end
        // of the face.
        const Point corner = m_pen.GetPosition();
        m_pen.LineTo({outsideRadius, corner.y + (outsideRadius - corner.x) * MATH::TanDeg(flankAngle)},
            tool.GetShoulderLength());
        DrawStraightSide(tool);
    }

    void Draw(const qdChamferMill& tool)
    {
        const double outsideRadius = GetRadius(tool.GetOutsideDiameter());
        const double radius = std::clamp(tool.GetToolDiameter() / 2 - m_tolerance, 0.0, outsideRadius);
        const double flankAngle = 90 - tool.GetTaperAngle();
        // A corner of radius r between the face and a flank at this angle takes r * tan(angle / 2)
        // from each of them. At 45 degrees that is 0.414 for a radius of 1.
        const double facePerRadius = MATH::TanDeg(flankAngle / 2); // how much of face and flank the corner takes
        const double flankWidth = outsideRadius - radius;
        // The shorter of face and flank sets the limit. A larger corner would begin beyond the
        // axis or end past the flank's upper end.
        const double corner = GetCornerRadius(
            tool.GetCornerRadius(), std::min(radius, flankWidth / MATH::CosDeg(flankAngle)) / facePerRadius);
        m_pen.LineTo({radius - corner * facePerRadius, m_tolerance});
        m_pen.RoundCorner(corner, flankAngle);
        // The height comes from the flank's width and angle. The larger value is taken so that the
        // outline doesn't drop below the end of the corner.
        m_pen.LineTo({outsideRadius, std::max(m_pen.GetPosition().y, flankWidth * MATH::TanDeg(flankAngle))});
        DrawShaft(tool);
    }

    void Draw(const qdTaperMill& tool)
    {
        // Doesn't throw like GetRadius, because a tapered tool may come to a point: with nothing
        // left of the radius the flank starts on the axis.
        const double radius = std::max(0.0, tool.GetToolDiameter() / 2 - m_tolerance);
        const double corner = GetCornerRadius(tool.GetCornerRadius(), radius);
        m_pen.LineTo({radius - corner, m_tolerance});
        m_pen.RoundCorner(corner, 90 - tool.GetTaperAngle());

        const Point start = m_pen.GetPosition();
        // Without a distinct shoulder there is no separate shaft, so the taper runs on up to the
        // shoulder length.
        const double top =
            std::max(start.y, tool.HasDistinctShoulder() ? tool.GetFluteLength() : tool.GetShoulderLength());
        // For a taper of 45 degrees, a start at (2, 1), a top at 11 and a tolerance of 0.1, the
        // flank ends at 2 + 10.1 = 12.1.
        m_pen.LineTo({start.x + (top - start.y + m_tolerance) * MATH::TanDeg(tool.GetTaperAngle()), top});
        DrawShaft(tool);
    }

    void Draw(const qdDoveMill& tool)
    {
        // The last argument lengthens the flank by the tolerance when its inward lean is worked
        // out; the bore bar passes 0. It also differs in going straight up afterwards, whatever
        // shaft it names.
        DrawInwardFlank(tool, tool.GetCornerRadius(), tool.GetTaperAngle(), m_tolerance);
        DrawShaft(tool);
    }

    void Draw(const qdBoreBar& tool)
    {
        DrawInwardFlank(tool, tool.GetCornerRadius(), tool.GetTaperAngle(), 0);
        DrawStraightSide(tool);
    }

    void Draw(const qdConvexTipMill& tool)
    {
        const double toolRadius = tool.GetToolDiameter() / 2;
        // The flat shrinks in the same proportion as the tool. For radius 10, flat 4 and tolerance
        // 0.1 it is 4 * 9.9 / 10 = 3.96.
        const double flatRadius = tool.GetFlatnessRadius() * (toolRadius - m_tolerance) / toolRadius;
        // Compares with the full corner radius. In the same example a corner of 6 leaves 9.9 - 6 =
        // 3.9 for the flat, less than 3.96, and throws.
        if (flatRadius - kRounding > toolRadius - m_tolerance - tool.GetCornerRadius())
            misc::ThrowException("profile flathnes to large");
        DrawDome(GetRadius(tool.GetToolDiameter()), flatRadius, tool.GetConvexTipRadius(), tool.GetCornerRadius());
        DrawShaft(tool);
    }

    void Draw(const qdBarrelLensMill& tool)
    {
        if (tool.GetToolDiameter() / 2 - m_tolerance - tool.GetCornerRadius() < -kRounding)
            misc::ThrowException("Corner radius too large");
        // The dome starts at the axis, as this kind has no flat.
        DrawDome(GetRadius(tool.GetToolDiameter()), 0, tool.GetConvexTipRadius(), tool.GetCornerRadius());
        DrawShaft(tool);
    }

    void Draw(const qdBarrelMill& tool)
    {
        const double radius = GetRadius(tool.GetToolDiameter());
        const double profileRadius = tool.GetProfileRadius() - m_tolerance;
        // The height goes in less the tolerance because DrawBarrel lifts the computed points by
        // it.
        DrawBarrel(ComputeBarrelMillFillet(radius, profileRadius,
                       GetCornerRadius(tool.GetCornerRadius(), profileRadius), tool.GetHL() - m_tolerance),
            {tool.GetUpperDiameter() / 2 - m_tolerance, tool.GetFluteLength()});
        DrawShaft(tool);
    }

    void Draw(const qdBarrelAdvancedMill& tool)
    {
        GetRadius(tool.GetToolDiameter()); // something must be left
        const double profileRadius = tool.GetProfileRadius() - m_tolerance;
        DrawBarrel(ComputeBarrelAdvancedFillet(profileRadius, GetCornerRadius(tool.GetCornerRadius(), profileRadius),
                       tool.GetAxialDistance() - m_tolerance, tool.GetRadialDistance()),
            {tool.GetUpperDiameter() / 2 - m_tolerance, tool.GetFluteLength()});
        DrawShaft(tool);
    }

    void Draw(const qdBarrelTangentMill& tool)
    {
        const double radius = GetRadius(tool.GetToolDiameter());
        const double profileRadius = tool.GetProfileRadius() - m_tolerance;
        // The radial distance is passed on as it is, while both radii and the axial distance are
        // reduced.
        DrawBarrel(ComputeBarrelAdvancedFillet(profileRadius, GetCornerRadius(tool.GetLowerRadius(), profileRadius),
                       tool.GetAxialDistance() - m_tolerance, tool.GetRadialDistance()),
            {radius, tool.GetAxialDistance()});
        DrawShaft(tool);
    }

    void Draw(const qdBarrelTaperMill& tool)
    {
        const double radius = GetRadius(tool.GetToolDiameter());
        // Called for its check alone. Both arcs need a radius above the tolerance, or moving their
        // points inwards would carry them to the centre or beyond. The factor 2 is there because
        // GetRadius halves what it gets.
        GetRadius(2 * std::min(tool.GetLowerRadius(), tool.GetUpperRadius()), kNothingLeftOfRadiusOrCorner);
        // Computed from the full dimensions; the tolerance is taken off afterwards, point by
        // point.
        const auto profile = ComputeBarrelTaperProfile(tool.GetUpperDiameter(), tool.GetTaperAngle(),
            tool.GetLowerRadius(), tool.GetProfileRadius(), tool.GetUpperRadius(), tool.GetFlatDiameter());
        // Shortens the distance to the arc's centre by the tolerance: a point 5 away ends up 4.9
        // away for a tolerance of 0.1.
        const auto moveInwards = [this](const Point& point, const Point& center)
        { return point + (center - point) * (m_tolerance / Length(center - point)); };

        // The flat ends right below the lower centre, so the first arc leaves it without a kink.
        m_pen.LineTo({profile.lowerCenter.x, m_tolerance});
        m_pen.ArcTo(profile.lowerCenter, moveInwards(profile.lowerTangentPoint, profile.lowerCenter));
        m_pen.ArcTo(profile.profileCenter, moveInwards(profile.upperTangentPoint, profile.profileCenter));
        m_pen.ArcTo(profile.upperCenter, {radius, profile.upperCenter.y});
        DrawShaft(tool);
    }

    void Draw(const qdDrill& tool)
    {
        DrawPoint(GetRadius(tool.GetToolDiameter()), 0, tool.GetTipAngle());
        DrawShaft(tool);
    }

    void Draw(const qdSpotDrill& tool)
    {
        const double radius = GetRadius(tool.GetToolDiameter());
        // The height is measured from the real tip and not from the pen's start. For a tip of 90
        // degrees and a radius of 4.9 the cone ends at height 4.9.
        m_pen.LineTo({radius, std::max(m_tolerance, radius * MATH::TanDeg(GetFlankAngle(tool.GetTipAngle())))});
        DrawStraightSide(tool);
    }

    // From the tip up: the point, the straight pilot, the cone to the full radius, and the body.
    // Each top is at least as high as the one before, so the outline doesn't turn back when the
    // tolerance exceeds a short step.
    void Draw(const qdCtrDrill& tool)
    {
        const double radius = GetRadius(tool.GetToolDiameter());
        const double pilotRadius = std::clamp(tool.GetPilotDiameter() / 2 - m_tolerance, 0.0, radius);
        const double pointTop = std::max(m_tolerance, pilotRadius * MATH::TanDeg(GetFlankAngle(tool.GetTipAngle())));
        const double pilotTop = std::max(pointTop, tool.GetPilotLength() - m_tolerance);
        // A radius of 5 over a pilot radius of 2 with a shoulder angle of 60 degrees rises by 3 *
        // tan(60) = 5.196.
        const double coneTop = pilotTop + (radius - pilotRadius) * MATH::TanDeg(GetFlankAngle(tool.GetShoulderAngle()));
        m_pen.LineTo({pilotRadius, pointTop});
        m_pen.LineTo({pilotRadius, pilotTop}, tool.GetShoulderLength());
        m_pen.LineTo({radius, coneTop}, tool.GetShoulderLength());
        DrawStraightSide(tool);
    }

    void Draw(const qdCSink& tool)
    {
        DrawRoundedPoint(tool, tool.GetCornerRadius(), tool.GetTipAngle());
    }

    void Draw(const qdTap& tool)
    {
        DrawRoundedPoint(tool, tool.GetCornerRadius(), tool.GetTipAngle());
    }

    void Draw(const qdCntrBore& tool)
    {
        m_pen.LineTo({GetRadius(tool.GetToolDiameter(), kNothingLeftOfRadiusOrCorner), m_tolerance});
        DrawStraightSide(tool);
    }

    void Draw(const qdReamer& tool)
    {
        const double radius = GetRadius(tool.GetToolDiameter());
        // The ratio is the share of the radius that the chamfer takes, at most all of it: 0.2 of
        // radius 5 is 1, so the face ends at 4. Zero, negative and not-a-number ratios give none.
        const double chamfer = radius * (tool.GetTipRatio() > 0 ? std::min(1.0, tool.GetTipRatio()) : 0);
        m_pen.LineTo({radius - chamfer, m_tolerance});
        m_pen.LineTo({radius, std::max(m_tolerance, chamfer)});
        DrawShaft(tool);
    }

    /// Half the diameter less the tolerance; throws the text when nothing is left.
    double GetRadius(double diameter, const char* error = "profile tolerance larger than toolRadius") const
    {
        const double radius = diameter / 2 - m_tolerance;
        // A radius within rounding of zero counts as nothing left.
        misc::Require(radius > kRounding, error);
        return radius;
    }

    /// A radius less the tolerance, as far as there is room. Corners that the tolerance uses up are sharp.
    double GetCornerRadius(double radius, double limit) const
    {
        // The inner max keeps the upper bound from falling below the lower one, for which
        // std::clamp is undefined.
        return std::clamp(radius - m_tolerance, 0.0, std::max(0.0, limit));
    }

    double GetShaftRadius(const qdTypedRevolvedTool& tool) const
    {
        // A shaft may shrink to nothing without an error, unlike the cutting radius.
        return std::max(0.0, tool.GetShoulderDefinition().GetShoulderDiameter() / 2 - m_tolerance);
    }

    /// A cone that rises from the axis up to the radius, with or without a rounded point.
    void DrawPoint(double radius, double cornerRadius, double tipAngle)
    {
        const double flankAngle = GetFlankAngle(tipAngle);
        // The pen is still on the axis here, so the rounding begins at the very tip.
        m_pen.RoundCorner(cornerRadius, flankAngle);
        const Point start = m_pen.GetPosition();
        // The cone starts where the rounding ended, and keeps its angle up to the radius. At a tip
        // of 90 degrees it rises as much as it widens.
        m_pen.LineTo({radius, start.y + (radius - start.x) * MATH::TanDeg(flankAngle)});
    }

    void DrawRoundedPoint(const qdTypedRevolvedTool& tool, double cornerRadius, double tipAngle)
    {
        const double radius = GetRadius(tool.GetToolDiameter());
        // An arc from the axis that turns by the flank angle widens by its radius times the sine
        // of that angle. The limit makes it end at the tool radius at the latest: radius 5 at 30
        // degrees allows 5 / 0.5 = 10.
        DrawPoint(radius, GetCornerRadius(cornerRadius, radius / MATH::SinDeg(GetFlankAngle(tipAngle))), tipAngle);
        DrawStraightSide(tool);
    }

    /// A flat face, a corner, and a flank that leans inwards up to the flute length.
    void DrawInwardFlank(const qdTypedRevolvedTool& tool, double cornerRadius, double taperAngle, double extraHeight)
    {
        const double radius = GetRadius(tool.GetToolDiameter());
        const double corner = GetCornerRadius(cornerRadius, radius);
        m_pen.LineTo({radius - corner, m_tolerance});
        // More than a quarter turn, since the flank leans back over the face.
        m_pen.RoundCorner(corner, 90 + taperAngle);

        const Point start = m_pen.GetPosition();
        const double top = std::max(start.y, tool.GetFluteLength());
        // With a taper of 45 degrees and 5 of height the flank moves in by 5 plus the extra
        // height. It stops at the axis, so that a steep taper can't cross it.
        m_pen.LineTo({std::max(0.0, start.x - (top - start.y + extraHeight) * MATH::TanDeg(taperAngle)), top});
    }

    /// A flat face, a large arc that rises from its rim, and a corner.
    void DrawDome(double radius, double flatRadius, double tipRadius, double cornerRadius)
    {
        const double reducedTipRadius = tipRadius - m_tolerance;
        const double corner = GetCornerRadius(cornerRadius, radius);
        const double flat = std::max(flatRadius, radius - reducedTipRadius); // a smaller one leaves a gap to the dome

        // The corner touches the dome from inside, so the centres are as far apart as the radii
        // differ.
        const double distance = reducedTipRadius - corner;
        const Point tipCenter{flat, tipRadius};
        // The height follows from the right triangle between the centres. Without tolerance, tip
        // radius 7, corner 2, flat 0 and radius 5 give a distance of 5 and an offset of 3, so the
        // corner's centre is 4 below the dome's, at (3, 3).
        const Point cornerCenter{radius - corner, tipRadius - GetOtherLeg(distance, radius - corner - flat)};
        m_pen.LineTo({flat, m_tolerance});
        // The arcs meet on the line through both centres, one dome radius from the dome's. The
        // example continues with (0, 7) + (3, -4) * 7 / 5 = (4.2, 1.4), which is 2 from the
        // corner's centre.
        m_pen.ArcTo(tipCenter, tipCenter + (cornerCenter - tipCenter) * (reducedTipRadius / distance));
        m_pen.ArcTo(cornerCenter, {radius, cornerCenter.y});
    }

    void DrawBarrel(const BarrelFilletParameters& fillet, const Point& end)
    {
        // The fillet is computed as if the tool stood at height 0, so each of its points is raised
        // by the tolerance. The end point is not, and callers pass its final height.
        const Point up{0, m_tolerance};
        m_pen.LineTo(fillet.bottomTangentPoint + up);
        m_pen.ArcTo(fillet.cornerCenter + up, fillet.profileTangentPoint + up);

        const Point profileCenter = fillet.profileCenter + up;
        // Measured after the corner is drawn, when the pen stands at the start of the profile arc.
        // The end is computed with the same radius, so both lie on one circle.
        const double profileRadius = Length(m_pen.GetPosition() - profileCenter);
        // Finds the arc's point at the end's height: around (-3, 5) with radius 13 and height 10
        // the leg is 12, so x is 9. The line after it closes what is left to the given end at the
        // same height.
        m_pen.ArcTo(profileCenter, {profileCenter.x + GetOtherLeg(profileRadius, end.y - profileCenter.y), end.y});
        m_pen.LineTo(end);
    }

    /// Ends the outline with the shaft that the tool names: straight up to the flute length, from there as a cone to
    /// the shaft's foot, and on to the shoulder length.
    void DrawShaft(const qdTypedRevolvedTool& tool)
    {
        if (tool.HasDistinctShoulder())
        {
            // The side must reach the flute length before the cone begins, or the cone would start
            // at the end of the tip.
            DrawSideUpTo(tool.GetFluteLength());
            DrawConeToShaft(tool);
        }
        DrawStraightSide(tool);
    }

    void DrawConeToShaft(const qdTypedRevolvedTool& tool)
    {
        // A shaft foot below the pen doesn't pull the outline down; the step to the shaft is then
        // level.
        m_pen.LineTo({GetShaftRadius(tool),
            std::max(m_pen.GetPosition().y, tool.GetShoulderDefinition().GetShoulderBaseLength())});
    }

    /// Ends the outline straight up, whatever shaft the tool names.
    void DrawStraightSide(const qdTypedRevolvedTool& tool)
    {
        DrawSideUpTo(tool.GetShoulderLength());
    }

    void DrawSideUpTo(double height)
    {
        const Point start = m_pen.GetPosition();
        // A pen that is already higher stays where it is.
        m_pen.LineTo({start.x, std::max(start.y, height)});
    }

    double m_tolerance;
    qdProfilePen m_pen;
};
} // namespace

// The contour is returned as a copy, since the drawer and its pen end here.
qd2dContour<double> DrawRevolvedTool(const qdRevolvedTool& tool, double tolerance)
{
    ToolDrawer drawer(tolerance);
    tool.AcceptVisitor(drawer);
    return drawer.GetContour();
}
} // namespace cadcam
