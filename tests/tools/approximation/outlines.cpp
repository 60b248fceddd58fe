/*
 * Checks the outlines that the approximation derives from drills and mills of many kinds. The
 * helpers build tools with shared lengths, so that a table row gives little more than the measures
 * of its kind. The first test compares the cutting and the shaft outline with points worked out
 * from those measures; the second runs each default tool through growing and shrinking and looks
 * for outlines that cross themselves; the third expects an error where the tolerance leaves no
 * valid shape. Points are pairs of radius and height, with the tip at height 0.
 */
#include "tests/GetError.h"
#include "tests/tools/RevolvedTools.h"
#include "tests/tools/profiles/ProfileTesting.h"
#include "tools/approximation/qdRevolvedToolApproximation.h"
#include "tools/profiles/qdRevolvedProfileNormalization.h"

#include <gtest/gtest.h>

namespace
{
using Approximation = qdRevolvedToolApproximation<double>;
using Units = measures::qdMeasurable::Units;
using Shoulder = qdTypedRevolvedTool::Shoulder;
using Tool = misc::qdAutoPointer<qdTypedRevolvedTool>;
using enum qdCornerRadiusType;

constexpr auto kMetric = Units::Metric;
// Neither the arbor nor the holder is given a shape, as the outlines compared here are those of
// the cutter and the shaft.
const qdArborDefinition<double> kArbor(kMetric);
const qdHolderDefinition<double> kHolder(kMetric);

/// A tool whose shaft is 10 wide from the flute length of 20 on, up to 40.
template <class Kind, class... Parameters>
Tool Make(double diameter, Parameters... parameters)
{
    // The 40 is the shoulder length and the 20 the flute length. The kind's own parameters must
    // stand between the arbor and the shoulder in its constructor; kinds with another order have a
    // helper of their own below.
    return misc::MakeAutoPointer<Kind>(
        diameter, kHolder, 40, 20, kArbor, parameters..., Shoulder(10, 20, kMetric), kMetric);
}

/// For kinds that find their shaft themselves.
template <class Kind, class... Parameters>
Tool MakeWithoutShoulder(double diameter, double shoulderLength, double fluteLength, Parameters... parameters)
{
    // Has no Shoulder argument, so the shaft's width comes from the kind's measures: the
    // lollipop's 6.0 gives a shaft of radius 3.
    return misc::MakeAutoPointer<Kind>(diameter, kHolder, shoulderLength, fluteLength, kArbor, parameters..., kMetric);
}

Tool MakeReamer(double tipRatio)
{
    // The tip ratio comes after the units, which doesn't fit the order that Make passes.
    return misc::MakeAutoPointer<qdReamer>(10, kHolder, 40, 20, kArbor, Shoulder(10, 20, kMetric), kMetric, tipRatio);
}

Tool MakeSlotMill(double diameter, double thickness, double cornerRadius, double shoulderLength, double shaftDiameter)
{
    // The thickness takes the place of the flute length, and the shaft starts where the disc ends.
    // With a shoulder length equal to the thickness, no shaft is left and its outline is empty.
    return misc::MakeAutoPointer<qdSlotMill>(diameter, kHolder, thickness, kArbor, cornerRadius, Corner, shoulderLength,
        Shoulder(shaftDiameter, thickness, kMetric), kMetric);
}

Tool MakeTaperBarrel(double flatDiameter)
{
    return misc::MakeAutoPointer<qdBarrelTaperMill>(
        16, 20, 4, 500, 8, flatDiameter, kHolder, 60, 40, kArbor, Shoulder(16, 40, kMetric), kMetric);
}

// Some rows can be followed by hand. The lollipop is a ball of radius 5 around height 5, which a
// shaft of radius 3 meets at 5 + sqrt(25 - 9) = 9. The centre drill has a pilot of radius 2 whose
// 90 degree tip is 2 high; the pilot ends at 6, tip included, and its 60 degree cone needs 3 /
// tan(30) = sqrt(27) more to reach radius 5. In the row with the 2 degree cone, that cone never
// reaches radius 5, so it goes on through the shaft up to 40.
TEST(ToolOutlines, HaveTheMeasuresOfTheirKind)
{
    const struct
    {
        const char* name;
        Tool tool;
        // How far the outline is moved inwards. The countersink shows it: its tip arc keeps its
        // centre at height 1 while the radius goes from 1 to 0.9, so it ends at 0.9 * sqrt(0.5) =
        // 0.636396 from the axis and 1 - 0.636396 = 0.363604 high. From there the 45 degree flank
        // rises by 4.9 - 0.636396 to 4.627208.
        double tolerance;
        // The shaft begins with the point at which the cutting part ends. A step at the flute
        // length belongs to the cutting part, as in the drill's {4, 20}, {5, 20}.
        Points cutting, shaft;
    } cases[] = {
        {"lollipop", MakeWithoutShoulder<qdLolMill>(10, 40, 20, 6.0), 0, {{0, 0}, {3, 9}, {3, 20}}, {{3, 20}, {3, 40}}},
        {"lollipop on a cone", Make<qdLolMill>(10, 6.0), 0, {{0, 0}, {3, 9}, {5, 20}}, {{5, 20}, {5, 40}}},
        {"radius mill", Make<qdRadMill>(10, 2.0), 0.01, {{0, 0.01}, {4.99, 0.01}, {6.98, 2}, {6.98, 20}},
            {{6.98, 20}, {6.98, 40}}},
        {"radius mill with a short arc", Make<qdRadMill>(10, 50.0), 0, {{0, 0}, {5, 0}, {55 - std::sqrt(2100), 20}},
            {{55 - std::sqrt(2100), 20}, {25, 40}}},
        {"face mill", Make<qdFaceMill>(10, 1.0, 20.0, 45.0, Corner), 0,
            {{0, 0}, {5, 0}, {5 + std::sqrt(0.5), 1 - std::sqrt(0.5)}, {10, 6 - std::sqrt(2)}, {10, 20}},
            {{10, 20}, {10, 40}}},
        {"flat face mill", Make<qdFaceMill>(10, 1.0, 20.0, 90.0, Corner), 0, {{0, 0}, {5, 0}, {10, 0}, {10, 20}},
            {{10, 20}, {10, 40}}},
        {"slot mill", MakeSlotMill(20, 5, 1, 12, 8), 0, {{0, 0}, {9, 0}, {10, 1}, {10, 4}, {9, 5}, {4, 5}},
            {{4, 5}, {4, 12}}},
        {"slot mill without a shaft", MakeSlotMill(20, 5, 1, 5, 8), 0.01,
            {{0, 0.01}, {9, 0.01}, {9.99, 1}, {9.99, 4}, {9, 4.99}, {0, 4.99}}, {}},
        {"chamfer mill", MakeWithoutShoulder<qdChamferMill>(2, 25, 20, 1.0, 45.0, 10.0, Corner), 0.01,
            {{0, 0.01}, {0.579929, 0.01}, {1.279964, 0.299964}, {4.99, 4}, {4.99, 20}}, {{4.99, 20}, {4.99, 25}}},
        {"pointed chamfer mill", MakeWithoutShoulder<qdChamferMill>(0, 25, 20, 0.0, 45.0, 10.0, None), 0,
            {{0, 0}, {5, 5}, {5, 20}}, {{5, 20}, {5, 25}}},
        {"taper mill", MakeWithoutShoulder<qdTaperMill>(10, 30, 30, 1.0, 10.0, Corner), 0.01,
            {{0, 0.01}, {4, 0.01}, {4.974960, 0.828088}, {10.120518, 30}}, {}},
        {"dovetail mill", MakeWithoutShoulder<qdDoveMill>(20, 40, 5, 1.0, 15.0, Corner), 0.01,
            {{0, 0.01}, {9, 0.01}, {9.956267, 1.256231}, {8.950447, 5}}, {{8.950447, 5}, {8.950447, 40}}},
        {"bore bar", Make<qdBoreBar>(10, 0.5, 5.0, Corner), 0.01,
            {{0, 0.01}, {4.5, 0.01}, {4.988135, 0.542706}, {3.285843, 20}}, {{3.285843, 20}, {3.285843, 40}}},
        {"counterbore", Make<qdCntrBore>(12), 0.01, {{0, 0.01}, {5.99, 0.01}, {5.99, 20}}, {{5.99, 20}, {5.99, 40}}},
        {"drill", Make<qdDrill>(8, 90.0), 0, {{0, 0}, {4, 4}, {4, 20}, {5, 20}}, {{5, 20}, {5, 40}}},
        {"spot drill", Make<qdSpotDrill>(10, 90.0), 0.01, {{0, 0.01}, {4.99, 4.99}, {4.99, 20}},
            {{4.99, 20}, {4.99, 40}}},
        {"centre drill", Make<qdCtrDrill>(10, 90.0, 60.0, 4.0, 6.0), 0,
            {{0, 0}, {2, 2}, {2, 6}, {5, 6 + std::sqrt(27)}, {5, 20}}, {{5, 20}, {5, 40}}},
        {"centre drill with a cone above its shaft", Make<qdCtrDrill>(10, 90.0, 2.0, 4.0, 1.0), 0,
            {{0, 0}, {2, 2}, {2 + 18 * std::tan(std::numbers::pi / 180), 20}},
            {{2 + 18 * std::tan(std::numbers::pi / 180), 20}, {2 + 38 * std::tan(std::numbers::pi / 180), 40}}},
        {"countersink", Make<qdCSink>(10, 1.0, Corner, 90.0), 0.1,
            {{0, 0.1}, {0.636396103, 0.363603897}, {4.9, 4.627207794}, {4.9, 20}}, {{4.9, 20}, {4.9, 40}}},
        {"tap", Make<qdTapLH>(10, 0.0, None, 90.0, 3), 0, {{0, 0}, {5, 5}, {5, 20}}, {{5, 20}, {5, 40}}},
        {"reamer", MakeReamer(0.1), 0, {{0, 0}, {4.5, 0}, {5, 0.5}, {5, 20}}, {{5, 20}, {5, 40}}},
        {"reamer without a chamfer", MakeReamer(0), 0.1, {{0, 0.1}, {4.9, 0.1}, {4.9, 20}}, {{4.9, 20}, {4.9, 40}}},
        {"domed mill", Make<qdConvexTipMill>(10, 1.0, 10.0, 2.0), 0.1,
            {{0, 0.1}, {1.96, 0.1}, {4.204, 0.357673}, {4.9, 1.234248}, {4.9, 20}}, {{4.9, 20}, {4.9, 40}}},
        {"lens mill", Make<qdBarrelLensMill>(10, 1.0, 10.0), 0.01,
            {{0, 0.01}, {4.44, 1.050894}, {4.99, 1.937742}, {4.99, 20}}, {{4.99, 20}, {4.99, 40}}},
        {"conical barrel mill", MakeTaperBarrel(4), 0.01,
            {{0, 0.01}, {2, 0.01}, {5.740314, 2.610700}, {7.518416, 7.474790}, {7.99, 10.179142}, {7.99, 40}},
            {{7.99, 40}, {7.99, 60}}},
    };
    for (const auto& [name, tool, tolerance, cutting, shaft] : cases)
    {
        const Approximation approximation(*tool, 0, tolerance);
        // The allowance of 1e-6 suits the expected points, some of which are rounded to six
        // decimals.
        ExpectPoints(approximation.GetFirstProfileDefinition(), cutting, name, 1e-6);
        ExpectPoints(approximation.GetSecondProfileDefinition(), shaft, name, 1e-6);
    }
}

/// Every kind must keep a clean outline when it grows by a safety distance or shrinks by a tolerance.
TEST(ToolOutlines, StayWholeWithinTolerances)
{
    for (const auto& tool : MakeRevolvedTools())
    {
        const double diameter = tool->GetToolDiameter();
        // Negative shares let the tool grow, positive ones shrink it. They are taken of the
        // diameter, so that small and large default tools are strained alike.
        for (const double share : {-0.5, -0.01, 0.01, 0.04})
        {
            SCOPED_TRACE(testing::Message() << typeid(*tool).name() << " grows by " << share << " diameters");
            const auto profile =
                Approximation(*tool, 0.001, share * diameter).GetProfile(kCuttingPart | kNonCuttingPart);
            // The two parts are joined into one closed profile first, so a crossing between cutter
            // and shaft would be found as well.
            const auto box = profile.GetBoundingBox();
            EXPECT_FALSE(qdRevolvedProfileNormalization::IsSelfIntersecting(profile));
            // The outline closes along the axis and must not reach beyond it.
            EXPECT_NEAR(box.GetMinX(), 0, 1e-9);
            // The tip moves by the whole tolerance: with a diameter of 10 and a share of -0.5 the
            // lowest point lies at -5, give or take 0.01.
            EXPECT_NEAR(box.GetMinY(), share * diameter, 0.001 * diameter);
        }
    }
}

TEST(ToolOutlines, RefuseTolerancesThatLeaveNothing)
{
    // In the last row the tolerance equals the counterbore's radius of 5, so a width of 0 would
    // remain. The lens mill and the domed mill are refused at tolerances far below their radius,
    // because of the shape of their tip.
    const struct
    {
        Tool tool;
        double tolerance;
        const char* error;
    } cases[] = {
        {Make<qdBarrelLensMill>(10, 4.5, 10.0), 0.6, "Corner radius too large"},
        {Make<qdConvexTipMill>(10, 1.0, 10.0, 3.99), 0.1, "profile flathnes to large"},
        {Make<qdCntrBore>(10), 5, "profile tolerance larger than toolRadius or cornerRadius"},
    };
    // The constructor does the work and throws by itself; no profile has to be asked for.
    for (const auto& [tool, tolerance, error] : cases)
        EXPECT_EQ(GetError([&] { Approximation(*tool, 0, tolerance); }), error);
}
} // namespace
