/*
 * Checks revolved tools that are computed from dimensions, with an end mill as the example.
 * Cutting part, shoulder, arbor and holder are stacked from the tip at z = 0 upwards, and the
 * tests verify the resulting heights and boxes, the limits on the dimensions, and the conversion
 * of units. The constructor does the checking, so invalid input shows up as an exception while the
 * mill is being built.
 */
#include "tools/revolved/qdTypedRevolvedTool.h"

#include "tests/tools/GetErrors.h"
#include "tools/mills/qdEndMill.h"
#include "tools/parts/qdWireSolidDefinition.h"
#include "tools/revolved/qdRevolvedPartBuilders.h"

#include <gtest/gtest.h>

#include <limits>

namespace
{
using namespace cadcam;
using Units = measures::qdMeasurable::Units;
using Shoulder = qdTypedRevolvedTool::Shoulder;
using Errors = std::vector<std::uint32_t>;

constexpr double kNotANumber = std::numeric_limits<double>::quiet_NaN();
constexpr double kEndless = std::numeric_limits<double>::infinity();
const auto kArbor = MakeCylinderArbor(8, 4, Units::Metric);
const auto kHolder = MakeCylinderHolder(50, 30, Units::Metric);

TEST(qdTypedRevolvedTool, StacksItsPartsFromTheTipUp)
{
    // The shoulder length comes before the flute length and is measured from the tip, so it
    // includes the flutes. The heights add up as 20, 40, 40 + 4 = 44 and 44 + 30 = 74.
    const qdEndMill mill(10, kHolder, 40, 20, kArbor, Units::Metric);
    EXPECT_DOUBLE_EQ(mill.GetPartsHeight(kCuttingPart), 20);
    EXPECT_DOUBLE_EQ(mill.GetPartsHeight(kCuttingPart | kNonCuttingPart), 40);
    EXPECT_DOUBLE_EQ(mill.GetPartsHeight(kCuttingPart | kNonCuttingPart | kArborPart), 44);
    EXPECT_DOUBLE_EQ(mill.GetPartsHeight(kCuttingPart | kNonCuttingPart | kArborPart | kHolderPart), 74);
    EXPECT_DOUBLE_EQ(mill.GetFluteLength(), 20);
    EXPECT_DOUBLE_EQ(mill.GetShoulderLength(), 40);
    // The overall length ends at the top of the arbor; the holder does not count.
    EXPECT_DOUBLE_EQ(mill.GetOverallLength(), 44);
    EXPECT_FALSE(mill.HasDistinctShoulder());
}

TEST(qdTypedRevolvedTool, PlacesPartsThatAreAskedForAlone)
{
    // The shoulder of diameter 12 starts at 20, where the flutes end, and is wider than the
    // cutter.
    const qdEndMill mill(10, kHolder, 30, 20, kArbor, Shoulder(12, 20, Units::Metric), Units::Metric);
    EXPECT_TRUE(mill.HasDistinctShoulder());
    EXPECT_EQ(mill.GetBoundingBox(kNonCuttingPart), (qd3dBoundingBox<double>({-6, -6, 20}, {6, 6, 30})));
    EXPECT_EQ(mill.GetBoundingBox(kArborPart), (qd3dBoundingBox<double>({-4, -4, 30}, {4, 4, 34})));
    // A part keeps its place even if those below it are not asked for: the holder still ends at 30
    // + 4 + 30 = 64. The box spans both parts and the gap between them.
    EXPECT_EQ(mill.GetBoundingBox(kCuttingPart | kHolderPart), (qd3dBoundingBox<double>({-25, -25, 0}, {25, 25, 64})));
    EXPECT_FALSE(mill.GetBoundingBox(0).IsInitialized());
}

TEST(qdTypedRevolvedTool, ChecksItsDimensions)
{
    // The flutes may exceed the shoulder by rounding errors: 5e-7 passes and 2e-6 does not. Most
    // failures report 2158 followed by the code of the dimension at fault. A diameter of 0 gives
    // 2185 alone, the code that the shoulder's own setter reports for 0.
    const struct
    {
        double diameter, fluteLength, shoulderLength;
        Errors errors;
    } cases[] = {
        {10, 20, 20, {}},
        {10, 20 + 5e-7, 20, {}},
        {10, 20 + 2e-6, 20, {2158, 2103}},
        {10, 0, 20, {2158, 2103}},
        {-1, 20, 20, {2158, 2105}},
        {0, 20, 20, {2185}},
        {kNotANumber, 20, 20, {2158, 2105}},
        {10, kNotANumber, 20, {2158, 2103}},
        {10, 20, kNotANumber, {2158, 2103}},
        {kEndless, 20, 20, {2158, 2105}},
        {10, kEndless, kEndless, {2158, 2103}},
        {10, 20, kEndless, {2158, 2107}},
    };
    for (const auto& c : cases)
    {
        const auto makeMill = [&]
        { qdEndMill(c.diameter, kHolder, c.shoulderLength, c.fluteLength, kArbor, Units::Metric); };
        EXPECT_EQ(GetErrors(makeMill), c.errors) << c.diameter << ' ' << c.fluteLength << ' ' << c.shoulderLength;
    }
    try
    {
        qdEndMill(10, kHolder, 40, 50, kArbor, Units::Metric);
        // Without this line the test would pass if nothing were thrown.
        ADD_FAILURE();
    }
    catch (const misc::qdException& exception)
    {
        EXPECT_TRUE(exception.GetFullMessage().ToUtf8().ends_with("50 exceeds the shoulder length of 40"));
    }
}

TEST(qdTypedRevolvedTool, ChecksItsShoulder)
{
    // The shoulder may begin anywhere from the end of the flutes at 20 to the shoulder length of
    // 30, both included; 19 and 35 fall outside.
    const auto makeMill = [](double diameter, double baseLength)
    { qdEndMill(diameter, kHolder, 30, 20, kArbor, Shoulder(12, baseLength, Units::Metric), Units::Metric); };
    EXPECT_EQ(GetErrors([&] { makeMill(10, 20); }), Errors());
    EXPECT_EQ(GetErrors([&] { makeMill(10, 30); }), Errors());
    EXPECT_EQ(GetErrors([&] { makeMill(10, 19); }), Errors{2187});
    EXPECT_EQ(GetErrors([&] { makeMill(10, 35); }), Errors{2187});
    EXPECT_EQ(GetErrors([&] { makeMill(0, 20); }), (Errors{2158, 2105}));

    Shoulder shoulder(12, 20, Units::Metric);
    EXPECT_EQ(GetErrors([&] { shoulder.SetShoulderDiameter(0); }), Errors{2185});
    EXPECT_EQ(GetErrors([&] { shoulder.SetShoulderDiameter(kEndless); }), Errors{2185});
    EXPECT_EQ(GetErrors([&] { shoulder.SetShoulderBaseLength(kNotANumber); }), Errors{2186});
    // A refused value must leave the old one in place, so the object is still usable after the
    // exceptions.
    EXPECT_EQ(shoulder.GetShoulderDiameter(), 12);
    EXPECT_EQ(shoulder.GetShoulderBaseLength(), 20);
}

TEST(qdTypedRevolvedTool, ConvertsAllItsLengths)
{
    const qdEndMill metric(25.4, kHolder, 50.8, 25.4, kArbor, Units::Metric);
    qdEndMill mill = metric;
    // With false the lengths are converted: 50.8 / 25.4 = 2 for the shoulder, and the arbor adds 4
    // / 25.4.
    mill.SetUnits(Units::Inch, false);
    EXPECT_DOUBLE_EQ(mill.GetToolDiameter(), 1);
    EXPECT_DOUBLE_EQ(mill.GetShoulderLength(), 2);
    EXPECT_DOUBLE_EQ(mill.GetOverallLength(), 2 + 4 / 25.4);
    EXPECT_DOUBLE_EQ(mill.GetHolder().GetSolidDefinition().GetHeight(), 30 / 25.4);
    // No shoulder was given, so its diameter follows the tool's and has to be converted along with
    // it.
    EXPECT_DOUBLE_EQ(mill.GetShoulderDefinition().GetShoulderDiameter(), 1);
    EXPECT_EQ(mill.GetShoulderDefinition().GetUnits(), Units::Inch);
    EXPECT_DOUBLE_EQ(metric.GetOverallLength(), 54.8);

    // With true only the unit changes and the numbers stay, so the diameter of 1 inch becomes 1
    // millimetre.
    mill.SetUnits(Units::Metric, true);
    EXPECT_DOUBLE_EQ(mill.GetToolDiameter(), 1);
    EXPECT_DOUBLE_EQ(mill.GetArbor().GetSolidDefinition().GetHeight(), 4 / 25.4);
    EXPECT_TRUE(mill.GetArbor().GetSolidDefinition().IsMetric());
}

TEST(qdTypedRevolvedTool, TakesPartsThatAreEmptyOrNotRevolved)
{
    // Holder and arbor of zero size are accepted and add no height, which allows a bare tool.
    const qdEndMill bare(
        10, MakeCylinderHolder(0, 0, Units::Metric), 40, 20, MakeCylinderArbor(0, 0, Units::Metric), Units::Metric);
    EXPECT_DOUBLE_EQ(bare.GetPartsHeight(kArborPart | kHolderPart), 0);

    // A holder need not be a revolved solid: the wire's length of 7 serves as its height, and its
    // negative diameter does not keep the mill from being built.
    const qdHolderDefinition<double> wire(qdWireSolidDefinition<double>(-1, 7, Units::Metric, false));
    const qdEndMill mill(10, wire, 40, 20, kArbor, Units::Metric);
    EXPECT_DOUBLE_EQ(mill.GetPartsHeight(kHolderPart), 7);
}
} // namespace
