/*
 * Checks how barrel mills work out their profiles and which measures they refuse. Each test has a
 * small function that makes its mill with the less interesting arguments fixed, compares derived
 * measures with values found by geometry, and then passes a table to ExpectErrors with a label, a
 * call and the error numbers it must raise, where an empty list stands for success. Many entries
 * lie on or just beyond a limit, so changing a fixed argument can move an entry to the other side.
 */
#include "tests/tools/GetErrors.h"
#include "tools/mills/barrel/qdBarrelAdvancedMill.h"
#include "tools/mills/barrel/qdBarrelLensMill.h"
#include "tools/mills/barrel/qdBarrelMill.h"
#include "tools/mills/barrel/qdBarrelTangentMill.h"
#include "tools/mills/barrel/qdBarrelTaperMill.h"

#include <gtest/gtest.h>

#include <cmath>
#include <limits>

namespace
{
using namespace cadcam;
using Units = measures::qdMeasurable::Units;
using Shoulder = qdTypedRevolvedTool::Shoulder;
using FluteHeight = qdBarrelAdvancedMill::FluteHeightDefinition;
using AxialPosition = qdBarrelAdvancedMill::AxialPositionDefinition;
using RadialPosition = qdBarrelAdvancedMill::RadialPositionDefinition;
using enum qdCornerRadiusType;

// Every comparison with this value is false, so a check written as "refuse if too large" would let
// it pass. The tables make sure that it is refused.
constexpr double kNotANumber = std::numeric_limits<double>::quiet_NaN();
constexpr auto kMetric = Units::Metric;
const qdArborDefinition<double> kArbor(kMetric);
const qdHolderDefinition<double> kHolder(kMetric);

TEST(qdBarrelMill, FitsItsFlankBetweenTheDiameters)
{
    const auto make = [](double upperDiameter, double fluteLength, double cornerRadius, double profileRadius)
    { return qdBarrelMill(upperDiameter, 20, kHolder, 30, fluteLength, kArbor, cornerRadius, profileRadius, kMetric); };

    const qdBarrelMill mill = make(10, 18, 0.1, 12);
    // The centre is 12 - 10 = 2 beyond the axis, so at the upper radius of 5 it is 7 away, and
    // sqrt(144 - 49) = sqrt(95), about 9.747, is left for the height. The widest point then lies
    // at 18 - 9.747 = 8.253.
    EXPECT_DOUBLE_EQ(mill.GetHU(), std::sqrt(95)); // a flank radius of 12 whose centre lies 2 beyond the axis
    EXPECT_FALSE(mill.HasDistinctShoulder());

    // The limits follow from the mill above. Flutes of 9 are shorter than 9.747, and a corner of 9
    // is higher than 8.253. With flutes of 21.6 the widest point rises to 11.853, and a corner of
    // 0.1 that touches the flank would have its centre at sqrt(11.9 * 11.9 - 11.753 * 11.753) - 2,
    // about -0.14, past the axis.
    ExpectErrors({
        {"no upper diameter", [&] { make(0, 18, 0.1, 12); }, {2185}},
        {"upper diameter above the tool's", [&] { make(21, 18, 0.1, 12); }, {2167, 2312}},
        {"widest below the tip", [&] { make(10, 9, 0.1, 12); }, {2167, 2313}},
        {"too flat", [&] { make(10, 18, 0.1, 2); }, {2167, 2313}},
        {"corner larger than the flank", [&] { make(10, 18, 13, 12); }, {2167, 2314}},
        {"corner above the widest point", [&] { make(10, 18, 9, 12); }, {2167, 2315}},
        {"corner beyond the axis", [&] { make(10, 21.6, 0.1, 12); }, {2167, 2315}},
        {"negative corner", [&] { make(10, 18, -0.1, 12); }, {2167, 2163}},
        {"not a number", [&] { make(10, 18, kNotANumber, 12); }, {2167, 2314}},
    });
}

TEST(qdBarrelAdvancedMill, FollowsFromEitherMeasure)
{
    // Each of the three definitions holds a kind of measure and its value; empty braces take the
    // defaults.
    const auto make = [](const FluteHeight& fluteHeight, const AxialPosition& axial, const RadialPosition& radial,
                          qdCornerRadiusType type = Corner, double cornerRadius = 0.1)
    {
        return qdBarrelAdvancedMill(fluteHeight, axial, radial, type, cornerRadius, 30, 12, kHolder, kArbor,
            Shoulder(10, 20, kMetric), kMetric);
    };

    const qdBarrelAdvancedMill first = make({}, {}, {});
    EXPECT_DOUBLE_EQ(first.GetFluteLength(), 18);
    EXPECT_EQ(first.GetToolDiameter(), 20);
    // This agrees with the flank's diameter at the height of the tip: with the centre 2 beyond the
    // axis and 18 - sqrt(95), about 8.2532, up, it is 2 * (sqrt(144 - 68.115) - 2).
    EXPECT_NEAR(first.GetReferenceDiameter(), 13.4224, 1e-4);
    // Made from the measures that the first mill derived, this one has to arrive back at the same
    // geometry. The diameter of 20 gives the radial distance of 10 - 12 = -2.
    const qdBarrelAdvancedMill second = make({FluteHeight::kFluteLength, first.GetFluteLength(), kMetric},
        {AxialPosition::kReferenceDiameter, first.GetReferenceDiameter(), kMetric},
        {RadialPosition::kMaximumDiameter, 20, kMetric});
    EXPECT_NEAR(second.GetUpperDiameter(), first.GetUpperDiameter(), 1e-12);
    EXPECT_NEAR(second.GetAxialDistance(), first.GetAxialDistance(), 1e-12);
    EXPECT_EQ(second.GetRadialDistance(), -2);

    // The fullest corner touches the axis: as far from the flank's centre as the two radii differ.
    const double full = make({}, {}, {}, Full).GetCornerRadius();
    // For an axial distance of 8.2532 this is solved by a corner of about 9.593. The last entry of
    // the table below goes 0.1 beyond it.
    EXPECT_NEAR(std::hypot(2, first.GetAxialDistance() - full), 12 - full, 1e-12);

    qdBarrelAdvancedMill converted = first;
    converted.SetUnits(Units::Inch, false);
    // The definitions keep values of their own, which must change units together with the mill.
    EXPECT_DOUBLE_EQ(converted.GetRadialPositionDefinition().GetValue(), -2 / 25.4);

    ExpectErrors({
        {"no flute height", [] { FluteHeight(0, 0, kMetric); }, {2290}},
        {"no axial distance", [] { AxialPosition(0, kNotANumber, kMetric); }, {2291}},
        {"unknown type", [] { RadialPosition(2, 1, kMetric); }, {2283}},
        {"centre too far beyond the axis",
            [&] {
                // A flank with a radius of 12 whose centre is 12 beyond the axis only just reaches
                // the axis, so no width is left.
                make({}, {}, {0, -12, kMetric});
            },
            {2282}},
        {"centre too high",
            [&] {
                // From a centre higher than its radius the flank can't reach down to the tip.
                make({}, {0, 12.1, kMetric}, {});
            },
            {2284}},
        {"reference diameter too large",
            [&] {
                make({}, {1, 21, kMetric}, {});
            },
            {2285}},
        {"upper diameter too large",
            [&] {
                make({0, 21, kMetric}, {}, {});
            },
            {2287}},
        {"flutes too long",
            [&] {
                // The centre lies at about 8.2532, so the arc ends below 20.26 and can't carry
                // flutes of 21.
                make({1, 21, kMetric}, {}, {});
            },
            {2288}},
        {"corner too large", [&] { make({}, {}, {}, Corner, full + 0.1); }, {2167, 2293}},
    });
}

TEST(qdBarrelLensMill, LeavesRoomForItsLens)
{
    const auto make = [](double cornerRadius, double tipRadius)
    { qdBarrelLensMill(10, kHolder, 40, 20, kArbor, cornerRadius, tipRadius, Shoulder(10, 20, kMetric), kMetric); };
    // For a diameter of 10, a tip radius of 5 is the smallest allowed and makes a ball. A corner
    // of 5 takes up the whole radius and leaves no width for the lens.
    ExpectErrors({
        {"ball", [&] { make(0, 5); }, {}},
        {"no lens", [&] { make(5, 10); }, {3430, 3431}},
        {"lens rounder than a ball", [&] { make(1, 4.9); }, {3430, 3432}},
        {"negative corner", [&] { make(-1, 10); }, {3430, 2163}},
    });
}

TEST(qdBarrelTangentMill, TouchesItsRoundTip)
{
    const auto make = [](double upperDiameter, double profileRadius, double lowerRadius, double fluteLength)
    {
        return qdBarrelTangentMill(upperDiameter, profileRadius, lowerRadius, kHolder, 40, fluteLength, kArbor,
            Shoulder(upperDiameter, 30, kMetric), kMetric);
    };
    const qdBarrelTangentMill mill = make(20, 12, 0.1, 5);
    // The tip touches the flank from inside, so their centres are 12 - 0.1 = 11.9 apart, 2 of it
    // sideways: 11.9 * 11.9 - 4 = 137.61. The tip's own centre is 0.1 up.
    EXPECT_DOUBLE_EQ(mill.GetAxialDistance(), 0.1 + std::sqrt(137.61));
    // Flutes of 5 were asked for, but they are lengthened to the widest point at about 11.83.
    // Longer ones stay as given.
    EXPECT_EQ(mill.GetFluteLength(), mill.GetAxialDistance()) << "flutes end below the widest point";
    EXPECT_EQ(make(20, 12, 0.1, 25).GetFluteLength(), 25);

    // The limits are strict: a flank radius of 12 isn't enough for a diameter of 24, as its centre
    // would lie on the axis.
    ExpectErrors({
        {"flank ends before the axis", [&] { make(24, 12, 0.1, 25); }, {2298}},
        {"tip wider than the flank allows", [&] { make(20, 12, 10.5, 25); }, {2297}},
        {"no tip", [&] { make(20, 12, 0, 25); }, {2296}},
        {"not a number", [&] { make(20, kNotANumber, 0.1, 25); }, {2298}},
    });
}

TEST(qdBarrelTaperMill, LeansByItsTaperAngle)
{
    const auto make = [](double taperAngle, double lowerRadius, double profileRadius, double upperRadius, double flat)
    {
        return qdBarrelTaperMill(16, taperAngle, lowerRadius, profileRadius, upperRadius, flat, kHolder, 40, 5, kArbor,
            Shoulder(16, 30, kMetric), kMetric);
    };
    qdBarrelTaperMill mill = make(20, 4, 500, 8, 0);
    // The constructor is given flutes of 5, which are too short for this profile and are replaced
    // by its height.
    EXPECT_NEAR(mill.GetFluteLength(), 15.6505, 1e-4);
    mill.SetUnits(Units::Inch, false);
    // Lengths are converted, the angle isn't.
    EXPECT_EQ(mill.GetTaperAngle(), 20);
    EXPECT_DOUBLE_EQ(mill.GetProfileRadius(), 500 / 25.4);

    // An angle of 90 is refused by itself, while 89 passes that check and fails only when the arc
    // is fitted. Lower and flank radii must differ from the tool's radius of 8, but the upper
    // radius may equal it, as in the mill above.
    ExpectErrors({
        {"no room for an arc", [&] { make(89, 4, 500, 8, 0); }, {3435}},
        {"too flat", [&] { make(90, 4, 500, 8, 0); }, {2122}},
        {"no lower radius", [&] { make(20, 0, 500, 8, 0); }, {2296}},
        {"no profile radius", [&] { make(20, 4, 0, 8, 0); }, {2166}},
        {"no upper radius", [&] { make(20, 4, 500, 0, 0); }, {3433}},
        {"negative flat", [&] { make(20, 4, 500, 8, -1); }, {3437}},
        {"tip as wide as the tool", [&] { make(20, 8, 500, 8, 0); }, {2297}},
        {"flank rounder than the tool", [&] { make(20, 4, 8, 8, 0); }, {2298}},
        {"upper radius too large", [&] { make(20, 4, 500, 8.1, 0); }, {3436}},
        {"not a number", [&] { make(kNotANumber, 4, 500, 8, 0); }, {2122}},
    });
}
} // namespace
