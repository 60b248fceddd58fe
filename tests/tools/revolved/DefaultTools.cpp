/*
 * Runs every tool from MakeRevolvedTools through checks that hold for all kinds: sensible lengths,
 * conversion to inches and copying. A kind added to that list is covered without changes here.
 */
#include "tests/tools/RevolvedTools.h"

#include <gtest/gtest.h>

namespace
{
using namespace cadcam;

constexpr std::uint32_t kAllParts = kCuttingPart | kNonCuttingPart | kArborPart | kHolderPart;

TEST(DefaultTools, AreCompleteAndConvertible)
{
    for (const auto& tool : MakeRevolvedTools())
    {
        SCOPED_TRACE(typeid(*tool).name());
        EXPECT_GT(tool->GetToolDiameter(), 0);
        EXPECT_GT(tool->GetFluteLength(), 0);
        EXPECT_GE(tool->GetShoulderLength(), tool->GetFluteLength());
        // Strictly greater, because the arbor has to add height above the shoulder.
        EXPECT_GT(tool->GetOverallLength(), tool->GetShoulderLength()) << "no arbor";

        // Has to be read before SetUnits, which converts the tool in place.
        const double height = tool->GetPartsHeight(kAllParts);
        tool->SetUnits(measures::qdMeasurable::Units::Inch, false);
        EXPECT_NEAR(tool->GetPartsHeight(kAllParts), height / 25.4, 1e-9);
    }
}

TEST(DefaultTools, CopyWithTheirKind)
{
    for (const auto& tool : MakeRevolvedTools())
    {
        const misc::qdAutoPointer<qdTool> copy = tool->Clone();
        EXPECT_EQ(typeid(*copy), typeid(*tool));
        EXPECT_EQ(copy->GetOverallLength(), tool->GetOverallLength());
    }
}
} // namespace
