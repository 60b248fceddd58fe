/*
 * Checks the conversion of tools into generic ones, which hold a list of solids for each kind of
 * part. An end mill, the default revolved tools, a chain saw and a diamond tool are converted, and
 * the bounding boxes of their parts show whether size and place were kept. The last test converts
 * a tool that is generic already.
 */
#include "tools/approximation/qdToolToGenericToolConverter.h"

#include "tests/tools/RevolvedTools.h"
#include "tools/parts/qdCasting2SolidDefinitionChecker.h"
#include "tools/parts/qdRevolvedSolidDefinition.h"
#include "tools/parts/qdToolPartDefinition.h"
#include "tools/qdToolKindQuery.h"
#include "tools/revolved/qdRevolvedPartBuilders.h"
#include "tools/sawing/qdChainSawTool.h"
#include "tools/shaped/qdOpticDiamondTool.h"

#include <gtest/gtest.h>

namespace
{
using namespace cadcam;
using Units = measures::qdMeasurable::Units;
using Box = qd3dBoundingBox<double>;

const auto kArbor = MakeCylinderArbor(8, 4, Units::Inch);
const auto kHolder = MakeCylinderHolder(50, 30, Units::Inch);
// Initialized after the arbor and the holder above, from which it is built; the three must stay in
// this order.
const qdEndMill kMill(10, kHolder, 40, 20, kArbor, Units::Inch);

TEST(qdToolToGenericToolConverter, MakesOneRevolvedSolidOfEachPartOfARevolvedTool)
{
    const auto tool = qdToolToGenericToolConverter::Convert(kMill);
    EXPECT_EQ(tool->GetUnits(), Units::Inch);
    EXPECT_TRUE(IsRevolvedTool(tool.Get()));
    // The boxes follow from the stack of parts: diameter 10 gives 5 to each side, the flutes end
    // at 20, the shaft at 40, the arbor adds 4 and the holder 30.
    EXPECT_EQ(tool->GetBoundingBox(kCuttingPart), Box({-5, -5, 0}, {5, 5, 20}));
    EXPECT_EQ(tool->GetBoundingBox(kNonCuttingPart), Box({-5, -5, 20}, {5, 5, 40}));
    EXPECT_EQ(tool->GetBoundingBox(kArborPart), Box({-4, -4, 40}, {4, 4, 44}));
    EXPECT_EQ(tool->GetBoundingBox(kHolderPart), Box({-25, -25, 44}, {25, 25, 74}));

    // Must stop the test on failure, as front() needs an element.
    ASSERT_EQ(tool->GetCuttingParts().size(), 1u);
    const auto& solid = tool->GetCuttingParts().front().first->GetSolidDefinition();
    // The polygon is half of the section, closed along the axis by {0, 20}.
    EXPECT_EQ(CastToRevolvedSolidDefinition(solid).GetPolygon().GetPoints(),
        (std::vector<qdTPoint2d<double>>{{0, 0}, {5, 0}, {5, 20}, {0, 20}}));
}

TEST(qdToolToGenericToolConverter, LeavesEachPartWhereItIs)
{
    for (const auto& tool : MakeRevolvedTools())
    {
        const auto converted = qdToolToGenericToolConverter::Convert(*tool);
        // Arbor and holder must match exactly, while the lengths below may differ by rounding.
        for (const auto part : {kArborPart, kHolderPart})
            EXPECT_EQ(converted->GetBoundingBox(part), tool->GetBoundingBox(part))
                << typeid(*tool).name() << (part == kArborPart ? ", arbor" : ", holder");
        EXPECT_NEAR(converted->GetFluteLength(), tool->GetFluteLength(), 1e-9) << typeid(*tool).name();
        EXPECT_NEAR(converted->GetShoulderLength(), tool->GetShoulderLength(), 1e-9) << typeid(*tool).name();
    }
}

TEST(qdToolToGenericToolConverter, MakesMeshesOfSawsAndDiamonds)
{
    // The blade's box shows the 100 as its width, the 2 as its thickness and the 500 as its
    // height, on which the holder then sits.
    const qdChainSawTool saw(kHolder, 20, 0, 0, 100, 2, 500, 300, 80, Units::Inch);
    const auto blade = qdToolToGenericToolConverter::Convert(saw);
    EXPECT_EQ(blade->GetBoundingBox(kCuttingPart), Box({-50, -1, 0}, {50, 1, 500}));
    EXPECT_EQ(blade->GetBoundingBox(kHolderPart), Box({-25, -25, 500}, {25, 25, 530}));
    EXPECT_TRUE(blade->GetNonCuttingParts().empty() && blade->GetArborParts().empty());

    // The other fields of the definition keep their defaults, from which the box of the shank
    // results. It ends at 4, so the arbor reaches 4 + 4 = 8 and the holder 8 + 30 = 38.
    const qdOpticDiamondTool diamond(kHolder, kArbor, {.rakeAngle = 0}, Units::Inch);
    const auto insert = qdToolToGenericToolConverter::Convert(diamond);
    EXPECT_NEAR(insert->GetBoundingBox(kCuttingPart).GetMinimum().z, 0, 1e-9);
    EXPECT_EQ(insert->GetBoundingBox(kNonCuttingPart), Box({-1, -1, 0.5}, {0, 1, 4}));
    EXPECT_EQ(insert->GetBoundingBox(kArborPart).GetMaximum().z, 8);
    EXPECT_EQ(insert->GetBoundingBox(kHolderPart).GetMaximum().z, 38);
}

TEST(qdToolToGenericToolConverter, CopiesGenericTools)
{
    const auto tool = qdToolToGenericToolConverter::Convert(kMill);
    const auto copy = qdToolToGenericToolConverter::Convert(*tool);
    // Even a generic tool comes back as a new object, with equal lists of parts.
    EXPECT_NE(copy, tool);
    EXPECT_EQ(copy->GetCuttingParts(), tool->GetCuttingParts());
    EXPECT_EQ(copy->GetHolderParts(), tool->GetHolderParts());
}
} // namespace
