/*
 * Checks the turning inserts from construction to generic tool: which dimensions and holders they
 * refuse, which outlines are drawn for insert and holder, and how these become extruded solids.
 * MakeHolder and MakeInsert build matching pairs, and ForEachHeldInsert runs a check over the
 * allowed ones. Other tests compare single outlines with coordinates worked out by hand. The
 * outlines lie in a plane whose origin is the centre of the cutting corner's arc for inserts given
 * by dimensions.
 */
#include "geometry2d/intersect/qd2dSelfIntersectionChecker.h"
#include "geometry2d/qd2dArc.h"
#include "geometry2d/qd2dLine.h"
#include "geometry2d/shaping/qd2dContourUtils.h"
#include "tests/GetError.h"
#include "tests/tools/GetErrors.h"
#include "tools/approximation/qdToolToGenericToolConverter.h"
#include "tools/mills/qdEndMill.h"
#include "tools/parts/qdContourTurningSolidDefinition.h"
#include "tools/parts/qdExtrudedSolidDefinition.h"
#include "tools/parts/qdTurningHolderChecks.h"
#include "tools/turning/ConvertToGenericExtrudedTool.h"
#include "tools/turning/inserts/qdContourTurningTool.h"
#include "tools/turning/inserts/qdDiamondTurningTool.h"
#include "tools/turning/inserts/qdParallelogramTurningTool.h"
#include "tools/turning/inserts/qdRegularTurningTools.h"
#include "tools/turning/inserts/qdRoundTurningTool.h"
#include "tools/turning/outlines/GetCuttingPartContour.h"
#include "tools/turning/outlines/GetHolderContour.h"
#include "tools/turning/outlines/SmoothPolylineCorners.h"
#include "tools/turning/qdTurningToolHelper.h"

#include <gtest/gtest.h>

namespace
{
using namespace cadcam;
using Units = measures::qdMeasurable::Units;
using Errors = std::vector<std::uint32_t>;
using HolderSolid = qdTurningSolidDefinition<double>;
using InsertType = HolderSolid::InsertType;
using HolderType = HolderSolid::HolderType;
using Holder = qdHolderDefinition<double>;
using Groove = qdGrooveTurningTool;
using Contour = qd2dContour<double>;

// The insert type given here must match the insert that is put in: a triangle in a holder for
// squares is refused with 2337.
Holder MakeHolder(InsertType insert, HolderType type = HolderType::GenericA, Units units = Units::Metric)
{
    return Holder(HolderSolid(HolderSolid::Parameters(units, insert, type)));
}

// The holder must have been made for the same type, as the constructors check it. Thickness is 3
// throughout, and the corner radius 0.8 except for the round insert, which takes none, and the
// groove.
misc::qdAutoPointer<qdTool> MakeInsert(const Holder& holder, InsertType type)
{
    switch (type)
    {
    case InsertType::Triangle:
        return misc::MakeAutoPointer<qdTriangleTurningTool>(holder, 3, 0.8, 10);
    case InsertType::Diamond:
        return misc::MakeAutoPointer<qdDiamondTurningTool>(holder, 3, 0.8, 10, 55);
    case InsertType::Parallelogram:
        return misc::MakeAutoPointer<qdParallelogramTurningTool>(holder, 3, 0.8, 70, 10, 12);
    case InsertType::Square:
        return misc::MakeAutoPointer<qdSquareTurningTool>(holder, 3, 0.8, 10);
    case InsertType::Octagon:
        return misc::MakeAutoPointer<qdOctagonalTurningTool>(holder, 3, 0.8, 10);
    case InsertType::Pentagon:
        return misc::MakeAutoPointer<qdPentagonalTurningTool>(holder, 3, 0.8, 10);
    case InsertType::Round:
        return misc::MakeAutoPointer<qdRoundTurningTool>(holder, 3, 10);
    case InsertType::Hexagon:
        return misc::MakeAutoPointer<qdHexagonalTurningTool>(holder, 3, 0.8, 10);
    case InsertType::Groove:
        // Leaves the switch so that the return below also serves values outside the enumerators,
        // and each path returns a tool.
        break;
    }
    return misc::MakeAutoPointer<Groove>(holder, 3, Groove::Type::A, 0.5, Groove::Parameters{8, 4, 5, 6, 0});
}

/// Calls for every insert in every holder that can carry it.
template <class Check>
void ForEachHeldInsert(const Check& check)
{
    // Both bounds are counts of enumerators, which are taken to run from 0. A new insert or holder
    // type goes unchecked until its bound is raised.
    for (std::uint32_t insert = 0; insert < 9; ++insert)
        for (std::uint32_t holder = 0; holder < 12; ++holder)
            if (qdTurningHolderChecks::IsHolderTypeAllowed(insert, holder))
            {
                // Names the pair in each failure that is reported inside the check.
                SCOPED_TRACE(testing::Message() << "insert " << insert << " in holder " << holder);
                const auto type = static_cast<InsertType>(insert);
                // The tool lives until the check returns, so the check must not keep a reference
                // to it.
                check(*MakeInsert(MakeHolder(type, static_cast<HolderType>(holder)), type));
            }
}

bool IsSimpleOutline(const Contour& contour)
{
    // The outline must be valid before its ends are compared, and the ends must meet within 1e-9
    // to count as closed. The search for crossings comes last and is skipped when one of the
    // others fails.
    return contour.IsValid(1e-9) && Length(contour.GetStartPoint() - contour.GetEndPoint()) < 1e-9 &&
           !qd2dSelfIntersectionChecker::HasSelfIntersections(contour);
}

TEST(TurningInserts, HaveSimpleOutlinesAndHoldersInEveryHolder)
{
    ForEachHeldInsert(
        [](const qdTool& tool)
        {
            EXPECT_TRUE(IsSimpleOutline(GetCuttingPartContour(tool)));
            EXPECT_TRUE(IsSimpleOutline(GetHolderContour(tool)));
            // Inserts given by dimensions have no box of their own; the conversion below is what
            // gives them one.
            EXPECT_FALSE(tool.GetBoundingBox(kCuttingPart | kHolderPart).IsInitialized());
            const auto generic = qdToolToGenericToolConverter::Convert(tool);
            EXPECT_GT(generic->GetBoundingBox(kCuttingPart).GetMaximum().x, 0);
        });
}

// The codes come in pairs. The first goes with the kind of insert, such as 2326 for the triangle
// and 2327 for the diamond, and the second with the reason. A bad thickness is different: it
// starts with 2325, as it does for other extruded tools.
TEST(TurningInserts, SayWhatIsWrong)
{
    using enum InsertType;
    // Takes the type as a number, so that one outside the enumerators can be tried as well.
    const auto groove = [](std::uint32_t type, Groove::Parameters parameters, double radius = 0.2)
    {
        return GetErrors(
            [&] {
                qdGrooveTurningTool(
                    MakeHolder(InsertType::Groove), 3, static_cast<Groove::Type>(type), radius, parameters);
            });
    };
    // With a size of 10 the corner radius may be 5, which is half of it, and 5.1 is too large. The
    // limit itself is accepted.
    EXPECT_EQ(GetErrors([] { qdTriangleTurningTool(MakeHolder(Triangle), 3, 5, 10); }), Errors{});
    EXPECT_EQ(GetErrors([] { qdTriangleTurningTool(MakeHolder(Triangle), 3, 5.1, 10); }), (Errors{2326, 2344}));
    EXPECT_EQ(GetErrors([] { qdTriangleTurningTool(MakeHolder(Triangle), 0, 1, 10); }), (Errors{2325, 2338}));
    EXPECT_EQ(GetErrors([] { qdTriangleTurningTool(MakeHolder(Square), 3, 1, 10); }), (Errors{2326, 2337}));
    // A holder given by an outline can't carry an insert given by dimensions. The opposite pairing
    // is tried in the test of the contour inserts.
    EXPECT_EQ(GetErrors(
                  []
                  {
                      const Holder holder(qdContourTurningSolidDefinition<double>(Units::Metric));
                      qdTriangleTurningTool(holder, 3, 1, 10);
                  }),
        (Errors{2326, 3414}));
    EXPECT_EQ(GetErrors([] { qdDiamondTurningTool(MakeHolder(Diamond), 3, 1, 10, 0); }), (Errors{2327, 2346}));
    // The limit lies between the two radii tried, with the same angle and sides in both.
    EXPECT_EQ(GetErrors([] { qdParallelogramTurningTool(MakeHolder(Parallelogram), 3, 3, 30, 10, 12); }), Errors{});
    EXPECT_EQ(GetErrors([] { qdParallelogramTurningTool(MakeHolder(Parallelogram), 3, 3.1, 30, 10, 12); }),
        (Errors{2328, 2278}));
    EXPECT_EQ(GetErrors([] { qdRoundTurningTool(MakeHolder(Round), 3, 0); }), (Errors{2331, 2349}));
    EXPECT_EQ(groove(1, {8, 4, 5, 4, 0}), (Errors{2334, 2261}));
    // A radius of 2 is half of the smallest length, 4, and still fits; 2.1 doesn't.
    EXPECT_EQ(groove(0, {8, 4, 5, 4, 0}, 2), Errors{});
    EXPECT_EQ(groove(0, {8, 4, 5, 4, 0}, 2.1), (Errors{2334, 2278}));
    EXPECT_EQ(groove(3, {8, 4, 5, 4, 0}), (Errors{2334, 2277}));
    EXPECT_EQ(groove(5, {0, 0, 0, 0, 0}), (Errors{2334, 2276}));
    // The fifth parameter is an angle here, and 90 is already too much.
    EXPECT_EQ(groove(0, {8, 4, 5, 4, 90}), (Errors{2334, 2061}));
}

// Both tools start from their defaults in inches, so the expected lengths are those defaults times
// 25.4. The form angle of 55 and the groove's parameter E of 50 must come through unchanged.
TEST(TurningInserts, ConvertTheirLengthsOnly)
{
    qdDiamondTurningTool diamond(Units::Inch);
    diamond.SetUnits(Units::Metric, false);
    EXPECT_DOUBLE_EQ(diamond.GetThickness(), 0.11 * 25.4);
    EXPECT_DOUBLE_EQ(diamond.GetCornerRadius(), 0.039 * 25.4);
    EXPECT_DOUBLE_EQ(diamond.GetInscribedCircleDiameter(), 0.39 * 25.4);
    EXPECT_EQ(diamond.GetFormAngle(), 55);

    Groove groove(Units::Inch);
    // Called while the tool is in inches, so that 0.28 is filled in as an inch value and then
    // converted with the rest.
    groove.SetDefaultParameters(Groove::Type::C);
    groove.SetUnits(Units::Metric, false);
    EXPECT_DOUBLE_EQ(groove.GetParameterA(), 0.28 * 25.4);
    EXPECT_EQ(groove.GetParameterE(), 50);
}

TEST(GetCuttingPartContour, CentersTheCuttingCornerAndTurnsItAsHeld)
{
    using enum InsertType;
    // The arc is returned by value, because the contour it belongs to ends with the lambda. If the
    // outline doesn't begin with an arc, the cast throws and the test fails.
    const auto getFirstArc = [](const qdTool& tool)
    {
        const Contour contour = GetCuttingPartContour(tool);
        return dynamic_cast<const qd2dArc<double>&>(*contour.GetElements().front());
    };
    const auto triangle = getFirstArc(qdTriangleTurningTool(MakeHolder(Triangle), 3, 0.8, 12.7));
    EXPECT_NEAR(Length(triangle.GetCenter()), 0, 1e-12);
    EXPECT_DOUBLE_EQ(triangle.GetRadius(), 0.8);
    // The arc ends 30 degrees off the negative x axis: 0.8 times the cosine of 30 degrees is about
    // 0.693.
    EXPECT_NEAR(triangle.GetEndPoint().x, -0.8 * std::sqrt(3) / 2 - 0.0, 1e-9);

    const Contour square =
        GetCuttingPartContour(qdSquareTurningTool(MakeHolder(Square, HolderType::GenericE), 3, 0.8, 12.7));
    // This holder turns the square by 45 degrees, so one corner points straight up. Its arc is
    // centred on the origin, which makes the top equal to the radius 0.8.
    EXPECT_NEAR(square.GetBoundingBox().GetMaximum().y, 0.8, 1e-9);
    // Half the diagonal of the sharp square is 12.7 / sqrt(2) = 8.9803. Rounding takes 0.8 *
    // (sqrt(2) - 1) = 0.3314 off the left corner, which leaves -8.6489.
    EXPECT_NEAR(square.GetBoundingBox().GetMinimum().x, -8.9803 + 0.8 * (std::sqrt(2) - 1), 1e-4);
    // An end mill isn't an insert, so the visitor falls back to its default and throws.
    EXPECT_EQ(GetError([] { GetCuttingPartContour(qdEndMill()); }),
        "`anonymous-namespace'::TypeExtrudedToolCuttingPartDefinitionGetter::Default: "
        "Unsupported qdTypedExtrudedTool tool");
}

// The cutting corner's arc is centred on the origin with radius 0.2. With a height of 10, each
// outline therefore runs from y 0.2 down to -9.8. The types A, B and C get the same parameters and
// the same width of 5, and differ in how far the body reaches to the left.
TEST(GetCuttingPartContour, DrawsEveryGroove)
{
    struct Case
    {
        Groove::Type type;
        Groove::Parameters parameters;
        qdTPoint2d<double> minimum;
        qdTPoint2d<double> maximum;
    };
    for (const Case& groove : {
             // Naming the type once lets the braced list be deduced; the rows after it are
             // converted to Case.
             Case{Groove::Type::A, {10, 3, 4, 5, 5}, {-0.2, -9.8}, {4.8, 0.2}},
             {Groove::Type::B, {10, 3, 4, 5, 5}, {-1, -9.8}, {4, 0.2}},
             {Groove::Type::C, {10, 3, 4, 5, 5}, {-2.2, -9.8}, {2.8, 0.2}},
             {Groove::Type::D, {10, 6, 4, 4, 5}, {-0.2, -9.8}, {5.8, 0.2}},
             {Groove::Type::E, {10, 6, 4, 4, 5}, {-0.2, -9.8}, {5.8, 0.2}},
         })
    {
        const qdGrooveTurningTool tool(MakeHolder(InsertType::Groove), 3, groove.type, 0.2, groove.parameters);
        const Contour contour = GetCuttingPartContour(tool);
        SCOPED_TRACE(static_cast<int>(groove.type));
        EXPECT_TRUE(IsSimpleOutline(contour));
        const auto box = contour.GetBoundingBox();
        // The expected corners are rounded, hence the wide margin.
        EXPECT_NEAR(Length(box.GetMinimum() - groove.minimum), 0, 0.01);
        EXPECT_NEAR(Length(box.GetMaximum() - groove.maximum), 0, 0.01);
        EXPECT_NEAR(qdTurningToolHelper::GetMinCornerRadius(tool), 0.2, 1e-12);
    }
}

// Each dimension can be found in the points: 30 is the width, 20 the full depth and 12 the depth
// of the step. The step stands at 30 - 8 = 22, and the cut corner runs from 6 below the top to 30
// - 5 = 25.
TEST(GetHolderContour, FollowsTheParameters)
{
    HolderSolid::Parameters parameters(Units::Metric);
    parameters.dimensions = {20, 12, 8, 30, 6, 5};
    const Contour contour = GetHolderContour(qdTriangleTurningTool(Holder(HolderSolid(parameters)), 3, 1, 10));
    std::vector<qdTPoint2d<double>> points;
    // The start points alone give each corner once, since the last line ends where the first
    // begins.
    for (const auto& line : contour.GetElements())
        points.push_back(line->GetStartPoint());
    EXPECT_EQ(points,
        (std::vector<qdTPoint2d<double>>{{0, 0}, {0, -12}, {22, -12}, {22, -20}, {30, -20}, {30, -6}, {25, 0}}));
}

// Hand::Right must give the outline of Hand::Left reflected in the y axis: the smallest x of one
// is minus the largest x of the other, and heights stay the same.
TEST(ConvertToGenericExtrudedTool, MirrorsRightHandedTools)
{
    const auto getBox = [](HolderSolid::Hand hand)
    {
        HolderSolid::Parameters parameters(Units::Metric);
        parameters.hand = hand;
        const qdTriangleTurningTool insert(Holder(HolderSolid(parameters)), 3, 1, 10);
        // A tolerance just above 1e-12, which is itself refused below. It keeps the outline as
        // close to the exact one as the converter allows.
        const auto tool = ConvertToGenericExtrudedTool(insert, 1.1e-12);
        // The cast throws if the cutting part isn't an extruded solid. The box is returned by
        // value, so it outlives the tool.
        return dynamic_cast<const qdExtrudedSolidDefinition<double>&>(tool->GetCuttingPart().GetSolidDefinition())
            .GetContour()
            .outlines.front()
            .GetBoundingBox();
    };
    const auto left = getBox(HolderSolid::Hand::Left);
    const auto right = getBox(HolderSolid::Hand::Right);
    EXPECT_NEAR(left.GetMinimum().x, -right.GetMaximum().x, 1e-12);
    EXPECT_EQ(left.GetMaximum().y, right.GetMaximum().y);

    const qdTriangleTurningTool insert(Units::Metric);
    EXPECT_EQ(GetError([&] { ConvertToGenericExtrudedTool(insert, 1e-12); }),
        "cadcam::qdTypedExtrudedToGenericExtrudedConverter::Convert: Profile tolerance must be greater than zero.");
    EXPECT_EQ(GetError([] { ConvertToGenericExtrudedTool(qdEndMill(), 1); }),
        "cadcam::TypedToGenericExtrudedConverter::Default: Unsupported tool type.");
}

TEST(qdToolToGenericToolConverter, TakesContourInsertsWithSharpCornersAndWithoutAHolder)
{
    // The holder's own outline is left empty, which is why no holder box exists after the
    // conversion.
    const qdContourTurningSolidDefinition<double> holder(
        {}, 7, HolderSolid::Hand::Left, HolderSolid::SK_RECTANGULAR, Units::Metric);
    EXPECT_EQ(holder.GetHeight(), 7);
    const Contour square = CreateContourFromPoints(qd2dPolyLine<double>({{0, 0}, {4, 0}, {4, 4}, {0, 4}, {0, 0}}));
    const auto tool = qdToolToGenericToolConverter::Convert(qdContourTurningTool(Holder(holder), square, 3));
    // The square of side 4 ends up in x and z, both from -4 to 0, and the thickness of 3 goes down
    // along y.
    EXPECT_EQ(tool->GetBoundingBox(kCuttingPart), (qd3dBoundingBox<double>({-4, -3, -4}, {0, 0, 0})));
    EXPECT_FALSE(tool->GetBoundingBox(kHolderPart).IsInitialized());
    // A holder given by dimensions, which can't carry an insert given by its outline.
    const Holder forOthers{qdTurningSolidDefinition<double>(Units::Metric)};
    EXPECT_EQ(GetError([&] { ConvertToGenericExtrudedTool(qdContourTurningTool(forOthers, square, 3), 1); }),
        "An insert with an outline needs a holder with an outline: a qdContourTurningSolidDefinition");
}

// A square with all corners rounded has four sides and four arcs. At radius 0.5 the arcs meet in
// the middle of the sides of length 1, so the four sides vanish. With an index list just the named
// corner is rounded, which gives 4 + 1 = 5, and a radius of 1e-13 is too small to leave an arc.
TEST(SmoothPolylineCorners, LeavesOutSidesThatTheArcsUseUp)
{
    const qd2dPolyLine<double> square({{0, 0}, {1, 0}, {1, 1}, {0, 1}, {0, 0}});
    EXPECT_EQ(SmoothPolylineCorners(square, 0.25).GetElements().size(), 8);
    EXPECT_EQ(SmoothPolylineCorners(square, 0.5).GetElements().size(), 4);
    EXPECT_EQ(SmoothPolylineCorners(square, 0.25, {2}).GetElements().size(), 5);
    EXPECT_EQ(SmoothPolylineCorners(square, 1e-13, {2}).GetElements().size(), 4);
    // The point (1, 0) lies on a straight stretch, where there is no corner for an arc to fit
    // into.
    const qd2dPolyLine<double> withStraightCorner({{0, 0}, {1, 0}, {2, 0}, {0, 2}, {0, 0}});
    EXPECT_EQ(GetError([&] { SmoothPolylineCorners(withStraightCorner, 0.25); }),
        "Polyline2dCornerSmoother::Build: Unexpected arc found.");
}
} // namespace
