/*
 * Checks the revolved tool that is stacked from given parts instead of being computed from
 * dimensions. A cutter, a shaft, an arbor and a holder shared by the tests are put together, and
 * the tests look at the position of each part, at who owns the parts after copying and converting,
 * and at the parts that are refused.
 */
#include "tools/revolved/qdGenericRevolvedTool.h"

#include "tests/tools/GetErrors.h"
#include "tests/tools/profiles/ProfileTesting.h"
#include "tools/approximation/qdToolToGenericToolConverter.h"
#include "tools/parts/qdToolPartDefinition.h"
#include "tools/parts/qdWireSolidDefinition.h"
#include "tools/revolved/qdRevolvedPartBuilders.h"

#include <gtest/gtest.h>

namespace
{
using Units = measures::qdMeasurable::Units;
using Errors = std::vector<std::uint32_t>;
using Box = qd3dBoundingBox<double>;
using Cutter = qdCuttingPartDefinition<double>;
using Shaft = qdNonCuttingPartDefinition<double>;

constexpr auto kMetric = Units::Metric;
const auto kArbor = MakeCylinderArbor(8, 4, kMetric);
const auto kHolder = MakeCylinderHolder(50, 30, kMetric);

template <class Part>
Part MakePart(const Points& points)
{
    return Part(MakeRevolvedSolidFromPoints(points, kMetric));
}

// The tip reaches down to z = -1, so the height is 21 although the top is at 20. That tells a
// part's height apart from the position of its top.
const Cutter kCutter = MakePart<Cutter>({{0, -1}, {5, 0}, {5, 20}});
const Shaft kShaft = MakePart<Shaft>({{4, 0}, {4, 30}});

TEST(qdGenericRevolvedTool, StacksItsParts)
{
    // Each part starts where the one below ends: cutter -1 to 20, shaft 20 to 50, arbor 50 to 54,
    // holder 54 to 84.
    const qdGenericRevolvedTool tool(kHolder, kArbor, kShaft, kCutter, kMetric);
    EXPECT_EQ(tool.GetBoundingBox(kCuttingPart), Box({-5, -5, -1}, {5, 5, 20}));
    EXPECT_EQ(tool.GetBoundingBox(kNonCuttingPart), Box({-4, -4, 20}, {4, 4, 50}));
    EXPECT_EQ(tool.GetBoundingBox(kHolderPart), Box({-25, -25, 54}, {25, 25, 84}));
    EXPECT_EQ(tool.GetToolDiameter(), 10);
    EXPECT_EQ(tool.GetBottom(), -1);
    ASSERT_EQ(tool.GetNonCuttingParts().size(), 1u);
    // This height is the level at which the shaft begins, not its length of 30.
    EXPECT_EQ(tool.GetNonCuttingParts().front().height, 20);

    const auto converted = qdToolToGenericToolConverter::Convert(tool);
    for (const auto part : {kCuttingPart, kNonCuttingPart, kArborPart, kHolderPart})
        EXPECT_EQ(converted->GetBoundingBox(part), tool.GetBoundingBox(part)) << part;

    EXPECT_EQ(qdGenericRevolvedTool().GetToolDiameter(), 0);
    EXPECT_EQ(qdGenericRevolvedTool().GetFluteLength(), 0);
}

TEST(qdGenericRevolvedTool, LeavesThePartsOfOthersAlone)
{
    const auto part = misc::MakeAutoPointer<Cutter>(kCutter);
    qdGenericRevolvedTool tool(kHolder, kArbor, {part}, kMetric);
    tool.SetLabel("stepped");
    const qdGenericRevolvedTool copy = tool;
    // The tool keeps the caller's part itself, whereas copying the tool gives the copy a part of
    // its own.
    EXPECT_EQ(tool.GetParts().front(), part);
    EXPECT_NE(copy.GetParts().front(), part);
    EXPECT_EQ(copy.GetLabel(), L"stepped");

    tool.SetUnits(Units::Inch, false);
    EXPECT_DOUBLE_EQ(tool.GetToolDiameter(), 10 / 25.4);
    // Converting the tool must not reach the part that the caller still holds, so its height stays
    // 20 - (-1) = 21 millimetres.
    EXPECT_EQ(part->GetSolidDefinition().GetHeight(), 21);
    EXPECT_EQ(copy.GetToolDiameter(), 10);
}

TEST(qdGenericRevolvedTool, RefusesPartsThatMakeNoBody)
{
    // Builds a tool whose only body part is the given one; its type is deduced, so holders and
    // arbors can be tried as well as cutters.
    const auto make = [](const auto& part)
    { qdGenericRevolvedTool(kHolder, kArbor, {misc::MakeAutoPointer<std::decay_t<decltype(part)>>(part)}, kMetric); };
    EXPECT_EQ(GetErrors([&] { make(kHolder); }), Errors{2232});
    EXPECT_EQ(GetErrors([&] { make(kArbor); }), Errors{2231});
    EXPECT_EQ(GetErrors([&] { make(Cutter(qdWireSolidDefinition<double>(1, 10, kMetric, false))); }), Errors{2173});
    // Just the number of errors is checked for a null part, so its code is left open.
    EXPECT_EQ(GetErrors([&] { qdGenericRevolvedTool(kHolder, kArbor, {nullptr}, kMetric); }).size(), 1u);
}
} // namespace
