/*
 * Checks the measures that mills derive from their arguments and the errors for those that don't
 * fit together. As a rule a test makes a few valid mills and compares shoulders, corners or
 * conversions to inches, then runs a table of calls through ExpectErrors, where an empty list of
 * numbers means that the tool must be accepted. Constructors with and without a shoulder are both
 * used: without one, the mill works out the shoulder from its own shape. Arbor, holder and
 * shoulder are constants shared by the tests, and several expected values depend on their sizes.
 */
#include "tests/tools/GetErrors.h"
#include "tools/mills/qdBullMill.h"
#include "tools/mills/qdChamferMill.h"
#include "tools/mills/qdConvexTipMill.h"
#include "tools/mills/qdDoveMill.h"
#include "tools/mills/qdFaceMill.h"
#include "tools/mills/qdLolMill.h"
#include "tools/mills/qdRadMill.h"
#include "tools/mills/qdSlotMill.h"
#include "tools/mills/qdSpherMill.h"
#include "tools/mills/qdTaperMill.h"
#include "tools/revolved/qdRevolvedPartBuilders.h"

#include <gtest/gtest.h>

#include <cmath>
#include <limits>

namespace
{
using namespace cadcam;
using Units = measures::qdMeasurable::Units;
using Shoulder = qdTypedRevolvedTool::Shoulder;
using enum qdCornerRadiusType;

constexpr double kNotANumber = std::numeric_limits<double>::quiet_NaN();
constexpr auto kMetric = Units::Metric;
// A value outside the known types, to see that constructors check the type instead of falling
// through to some default.
constexpr auto kUnknownType = static_cast<qdCornerRadiusType>(3);
const auto kArbor = MakeCylinderArbor(6, 10, kMetric);
const auto kHolder = MakeCylinderHolder(50, 30, kMetric);
const Shoulder kShoulder(10, 20, kMetric);

TEST(qdSpherMill, IsRoundToItsFullRadius)
{
    qdSpherMill mill(10, kHolder, 30, 20, kArbor, kMetric);
    EXPECT_EQ(mill.GetCornerRadiusType(), Full);
    mill.SetUnits(Units::Inch, false);
    // The radius follows from the diameter, 10 / 2 = 5, and is converted along with it.
    EXPECT_DOUBLE_EQ(mill.GetCornerRadius(), 5 / 25.4);
}

TEST(qdBullMill, FitsItsCornerIntoTheDiameter)
{
    const auto make = [](double cornerRadius)
    { return qdBullMill(10, kHolder, 30, 20, kArbor, cornerRadius, kShoulder, kMetric); };
    // A radius this slightly below zero is accepted and kept as it is, not set to zero. The table
    // shows that -1 is refused.
    EXPECT_EQ(make(-1e-7).GetCornerRadius(), -1e-7);
    // Half the diameter is the largest corner, so 5 passes and 5.01 doesn't. What isn't a number
    // ends in the same error as a negative radius.
    ExpectErrors({
        {"full", [&] { make(5); }, {}},
        {"too large", [&] { make(5.01); }, {2116, 2117}},
        {"negative", [&] { make(-1); }, {2116, 2163}},
        {"not a number", [&] { make(kNotANumber); }, {2116, 2163}},
    });

    qdBullMill mill = make(2);
    mill.SetUnits(Units::Inch, false);
    EXPECT_DOUBLE_EQ(mill.GetCornerRadius(), 2 / 25.4);
}

TEST(qdRadMill, TakesAnyCornerRadius)
{
    // The corner may be far larger than the tool's radius of 5, unlike that of a bull mill.
    EXPECT_EQ(qdRadMill(10, kHolder, 30, 20, kArbor, 50, kShoulder, kMetric).GetCornerRadius(), 50);
    ExpectErrors({{"no diameter", [] { qdRadMill(0, kHolder, 30, 20, kArbor, 1, kShoulder, kMetric); }, {2158, 2105}}});
}

TEST(qdChamferMill, WidensToItsShaft)
{
    // The cone widens from 2 to 20 at 45 degrees and is (20 - 2) / 2 = 9 high. The flutes of 20
    // reach beyond it, so the shoulder starts at 20.
    const qdChamferMill mill(2, kHolder, 25, 20, kArbor, 0, 45, 20, Full, kMetric);
    EXPECT_EQ(mill.GetShoulderDefinition().GetShoulderDiameter(), 20);
    EXPECT_EQ(mill.GetShoulderDefinition().GetShoulderBaseLength(), 20);
    EXPECT_FALSE(mill.HasDistinctShoulder());
    // The full corner touches both the end face and the cone with its centre on the axis. The
    // profile turns by 45 degrees there, so the radius is 1 / tan(22.5 degrees) = sqrt(2) + 1.
    EXPECT_NEAR(mill.GetCornerRadius(), std::sqrt(2) + 1, 1e-12);
    // Flutes of 5 end within the cone, so here its height of 9 decides where the shoulder starts.
    EXPECT_NEAR(qdChamferMill(2, kHolder, 25, 5, kArbor, 0, 45, 20, None, kMetric)
                    .GetShoulderDefinition()
                    .GetShoulderBaseLength(),
        9, 1e-12);
}

TEST(qdChamferMill, ChecksItsCone)
{
    const auto make =
        [](double diameter, double cornerRadius, double taperAngle, double outsideDiameter, qdCornerRadiusType type)
    {
        qdChamferMill(
            diameter, kHolder, 30, 20, kArbor, cornerRadius, taperAngle, outsideDiameter, type, kShoulder, kMetric);
    };
    // A diameter of 0 makes a point, which is fine without a corner but leaves no end face for
    // one. The corner of 2.5 is just above the full corner of 2.414. An outside diameter of 70
    // needs a cone 34 high, more than the shoulder length of 30; in the last entry a cone of 9
    // meets a length of 8.
    ExpectErrors({
        {"pointed", [&] { make(0, 0, 45, 20, None); }, {}},
        {"pointed with a corner", [&] { make(0, 0.5, 45, 20, Corner); }, {2121, 2251}},
        {"corner above the end face", [&] { make(2, 2.5, 45, 20, Corner); }, {2121, 2152}},
        {"negative corner", [&] { make(2, -1, 45, 20, Corner); }, {2121, 2163}},
        {"unknown corner", [&] { make(2, 1, 45, 20, kUnknownType); }, {2121, 2109}},
        {"too steep", [&] { make(2, 0, 89.5, 2, None); }, {2121, 2122}},
        {"no outside diameter", [&] { make(2, 0, 45, 0, None); }, {2121, 2147}},
        {"narrower outside", [&] { make(2, 0, 45, 1, None); }, {2121, 2155}},
        {"cone above the shaft", [&] { make(2, 0, 45, 70, None); }, {3423}},
        {"cone above the shaft, no shoulder given",
            [] { qdChamferMill(2, kHolder, 8, 5, kArbor, 0, 45, 20, None, kMetric); }, {3423}},
    });
}

TEST(qdDoveMill, LeansInwards)
{
    // 10 high at 45 degrees: the radius shrinks from 20 to 10.
    const qdDoveMill mill(40, kHolder, 30, 10, kArbor, 0, 45, None, kMetric);
    // Without a given shoulder, its diameter is what the cone leaves at the top of the flutes.
    EXPECT_NEAR(mill.GetShoulderDefinition().GetShoulderDiameter(), 20, 1e-12);
    EXPECT_FALSE(mill.HasDistinctShoulder());

    const auto make = [](double fluteLength, double cornerRadius, double taperAngle, qdCornerRadiusType type)
    {
        qdDoveMill(
            20, kHolder, 30, fluteLength, kArbor, cornerRadius, taperAngle, type, Shoulder(8, 30, kMetric), kMetric);
    };
    // The radius is 10 and shrinks by the height at 45 degrees, so flutes of 12 pass through the
    // axis and flutes of 10 end on it, each with its own error. A corner of 4 touches the cone at
    // 4 + 4 * sin(45 degrees), about 6.83, above flutes of 6; a corner of 1 needs only 1.71.
    ExpectErrors({
        {"good", [&] { make(6, 1, 45, Corner); }, {}},
        {"through the axis", [&] { make(12, 0, 45, None); }, {2127, 2141}},
        {"to the axis", [&] { make(10, 0, 45, None); }, {2127, 2164}},
        {"corner above the flutes", [&] { make(6, 4, 45, Corner); }, {2127, 2141}},
        {"negative corner", [&] { make(6, -1, 45, Corner); }, {2127, 2163}},
        {"too upright", [&] { make(6, 0, 0.05, None); }, {2127, 2122}},
    });
}

TEST(qdFaceMill, FitsBelowItsOutsideDiameter)
{
    const auto make = [](double cornerRadius, double outsideDiameter, double taperAngle, qdCornerRadiusType type)
    {
        return qdFaceMill(
            10, kHolder, 30, 20, kArbor, cornerRadius, outsideDiameter, taperAngle, type, kShoulder, kMetric);
    };
    // A full corner sets the radius to 0 whatever was passed, but the type stays. The other way
    // round, a corner with a radius of 0 turns into no corner at all.
    EXPECT_EQ(make(3, 20, 45, Full).GetCornerRadius(), 0);
    EXPECT_EQ(make(3, 20, 45, Full).GetCornerRadiusType(), Full);
    EXPECT_EQ(make(0, 20, 45, Corner).GetCornerRadiusType(), None);
    // An angle of exactly 90 degrees is allowed here, while the chamfer and taper mills refuse
    // 89.5.
    ExpectErrors({
        {"flat", [&] { make(0, 20, 90, None); }, {}},
        {"beyond flat", [&] { make(0, 20, 90.1, None); }, {2133, 2122}},
        {"corner too wide", [&] { make(10, 20, 45, Corner); }, {2133, 2123}},
        {"not a number", [&] { make(kNotANumber, 20, 45, Corner); }, {2133, 2123}},
    });
}

TEST(qdLolMill, HasANeckBelowItsShaft)
{
    // Flutes of 3 end below the ball's equator at 5. This constructor accepts that, while the one
    // with a shoulder refuses even 4.
    EXPECT_FALSE(qdLolMill(10, kHolder, 30, 3, kArbor, 6, kMetric).HasDistinctShoulder());
    // When no neck is given, its diameter is taken from the arbor, which is 6 wide. An arbor
    // without width therefore leads to an error in the last entry below.
    EXPECT_DOUBLE_EQ(qdLolMill(10, kHolder, 30, 20, kArbor, kMetric).GetOutsideDiameter(), 6);

    const auto make = [](double fluteLength, double neck, double shaft)
    { qdLolMill(10, kHolder, 30, fluteLength, kArbor, neck, Shoulder(shaft, 20, kMetric), kMetric); };
    // The neck of 6 has to fit between two limits: not wider than the ball of 10 and not wider
    // than the shaft above it.
    ExpectErrors({
        {"good", [&] { make(20, 6, 8); }, {}},
        {"shaft thinner than the neck", [&] { make(20, 6, 5); }, {2316, 2240}},
        {"flutes below the equator", [&] { make(4, 6, 8); }, {2316, 2241}},
        {"neck wider than the ball", [&] { make(20, 11, 12); }, {2316, 2191}},
        {"no neck", [&] { make(20, 0, 8); }, {2316, 2155}},
        {"no arbor to measure", [] { qdLolMill(10, kHolder, 30, 20, MakeCylinderArbor(0, 0, kMetric), kMetric); },
            {2138}},
    });
}

TEST(qdSlotMill, RoundsItsRim)
{
    const qdSlotMill full(50, kHolder, 4, kArbor, 0, Full, kMetric);
    // Half the thickness of 4, regardless of the 0 that was passed.
    EXPECT_EQ(full.GetCornerRadius(), 2);
    EXPECT_EQ(full.GetShoulderLength(), 4);

    // What a file has of a tool makes the same tool, also where a full corner is larger than the disc.
    const qdSlotMill narrow(16, kHolder, 20, kArbor, 1, Full, kMetric);
    // The full corner is half of 20, more than the disc's radius of 8. Passing the derived 10 back
    // in must neither fail nor change it, so a full corner is exempt from the limit that the table
    // checks for given corners.
    EXPECT_EQ(qdSlotMill(16, kHolder, 20, kArbor, narrow.GetCornerRadius(), Full, kMetric).GetCornerRadius(), 10);

    const auto make = [](double diameter, double cornerRadius)
    { qdSlotMill(diameter, kHolder, 4, kArbor, cornerRadius, Corner, kMetric); };
    // A given corner may be at most half the thickness, 2, and has to fit the disc's radius too: a
    // diameter of 3 has only 1.5.
    ExpectErrors({
        {"good", [&] { make(50, 2); }, {}},
        {"thicker than the disc", [&] { make(50, 2.1); }, {2124, 2125}},
        {"wider than the disc", [&] { make(3, 2); }, {2124, 2336}},
        {"negative", [&] { make(50, -1); }, {2124, 2163}},
    });
}

TEST(qdTaperMill, WidensUpToItsShoulder)
{
    const qdTaperMill mill(6, kHolder, 30, 28, kArbor, 0, 45, None, kMetric);
    // The cone is followed up to the shoulder length of 30, not just to the end of the flutes at
    // 28: 6 + 2 * 30 = 66.
    EXPECT_NEAR(mill.GetShoulderDefinition().GetShoulderDiameter(), 66, 1e-12);
    EXPECT_FALSE(mill.HasDistinctShoulder());

    const auto make = [](double cornerRadius, double taperAngle, qdCornerRadiusType type)
    { return qdTaperMill(6, kHolder, 30, 20, kArbor, cornerRadius, taperAngle, type, kShoulder, kMetric); };
    EXPECT_TRUE(make(1, 8, Corner).HasDistinctShoulder());
    // The radius of 1 is ignored, as a full corner is half the diameter.
    EXPECT_EQ(make(1, 8, Full).GetCornerRadius(), 3);
    EXPECT_EQ(make(1, 8, Full).GetCornerRadiusType(), Full);
    // The unknown type goes through the constructor without a shoulder and raises its error alone,
    // without the 2126 that comes first in the others.
    ExpectErrors({
        {"corner too wide", [&] { make(3.1, 8, Corner); }, {2126, 2117}},
        {"too flat", [&] { make(0, 89.5, None); }, {2126, 2122}},
        {"unknown corner", [] { qdTaperMill(6, kHolder, 30, 20, kArbor, 1, 8, kUnknownType, kMetric); }, {2109}},
    });
}

TEST(qdConvexTipMill, FitsItsDomeBetweenTheCorners)
{
    const auto make = [](double cornerRadius, double tipRadius, double flatnessRadius) {
        return qdConvexTipMill(
            10, kHolder, 30, 20, kArbor, cornerRadius, tipRadius, flatnessRadius, kShoulder, kMetric);
    };
    // There is no argument for the type; it follows from whether the corner has a radius.
    EXPECT_EQ(make(1, 10, 0).GetCornerRadiusType(), Corner);
    EXPECT_EQ(make(0, 10, 0).GetCornerRadiusType(), None);
    // Across the radius of 5, the flat, the dome and the corner share the room. A flat of 4 and a
    // corner of 1 use it up, so no dome is left. A dome with a radius of 4 is rounder than the
    // tool itself.
    ExpectErrors({
        {"negative corner", [&] { make(-1, 10, 0); }, {2421, 2163}},
        {"negative flat", [&] { make(1, 10, -1); }, {2421, 2235}},
        {"flat up to the corner", [&] { make(1, 10, 4); }, {2421, 2234}},
        {"dome too round", [&] { make(1, 4, 0.5); }, {2421, 2422}},
    });
}
} // namespace
