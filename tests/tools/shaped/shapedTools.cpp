/*
 * Checks two tools that hold a shaped insert by an arbor: the codes for impossible diamond
 * inserts, the boxes of both kinds, and their change to inches. The refusal table names just the
 * fields that differ from the defaults of Shape.
 */
#include "tests/tools/GetErrors.h"
#include "tools/revolved/qdRevolvedPartBuilders.h"
#include "tools/shaped/qdOpticDiamondTool.h"
#include "tools/shaped/qdSpeedShapeTool.h"

#include <gtest/gtest.h>

#include <limits>

namespace
{
using namespace cadcam;
using Units = measures::qdMeasurable::Units;
using Errors = std::vector<std::uint32_t>;
using Shape = qdOpticDiamondTool::Shape;

const auto kArbor = MakeCylinderArbor(6, 10, Units::Metric);
const auto kHolder = MakeCylinderHolder(50, 30, Units::Metric);

// Zero and not-a-number must give the same code for the radius. The last row also enlarges length
// and width, so that the codes for a narrow or short insert don't appear beside 3409.
TEST(qdOpticDiamondTool, RefusesImpossibleInserts)
{
    constexpr double kNotANumber = std::numeric_limits<double>::quiet_NaN();
    const struct
    {
        const char* name;
        Shape shape;
        Errors errors;
    } cases[] = {
        {"default", {}, {}},
        {"cylindrical", {.clearanceType = qdOpticDiamondTool::CT_CYLINDRICAL}, {}},
        {"left half", {.radiusType = qdOpticDiamondTool::RT_LEFT}, {3410}},
        {"radius", {.radius = 0}, {3400}},
        {"radius", {.radius = kNotANumber}, {3400}},
        {"included angle", {.includedAngle = 90}, {3401}},
        {"rake", {.rakeAngle = -90}, {3402}},
        {"clearance", {.clearanceAngle = -1}, {3403}},
        {"length", {.length = 0}, {3404}},
        {"narrow", {.width = 0.5}, {3407}},
        {"short", {.length = 0.5}, {3408}},
        {"thick", {.clearanceAngle = 45, .rakeAngle = 0, .length = 40, .width = 20, .thickness = 2}, {3409}},
    };
    for (const auto& [name, shape, errors] : cases)
        EXPECT_EQ(GetErrors([&] { qdOpticDiamondTool(kHolder, kArbor, shape, Units::Metric); }), errors) << name;
}

TEST(ShapedTools, StandInTheirHolderInEveryUnit)
{
    qdOpticDiamondTool diamond(kHolder, kArbor, {}, Units::Metric);
    qdSpeedShapeTool blade(kHolder, kArbor, {.width = 10, .conicLength = 5}, Units::Metric);
    EXPECT_EQ(diamond.GetBoundingBox(kCuttingPart), qd3dBoundingBox<double>({-1, 0, 0}, {1, 1, 4}));
    EXPECT_EQ(blade.GetBoundingBox(kCuttingPart), qd3dBoundingBox<double>({-10, -5, 0}, {0, 5, 5}));
    // The cutting part's 4 and the 10 given for the arbor; the holder's 30 isn't counted.
    EXPECT_DOUBLE_EQ(diamond.GetOverallLength(), 14);

    // The casts give both pointers one type, without which the type of the braced list can't be
    // deduced.
    for (qdTool* tool : {static_cast<qdTool*>(&diamond), static_cast<qdTool*>(&blade)})
    {
        // Must be read before the units change, as it is the value to compare with.
        const double height = tool->GetPartsHeight(kCuttingPart | kArborPart | kHolderPart);
        tool->SetUnits(Units::Inch, false);
        EXPECT_NEAR(tool->GetPartsHeight(kCuttingPart | kArborPart | kHolderPart), height / 25.4, 1e-12);
    }
    // Angles stay as they are while the radius is divided by 25.4.
    EXPECT_EQ(diamond.GetRakeAngle(), -15);
    EXPECT_DOUBLE_EQ(diamond.GetRadius(), 0.5 / 25.4);
}
} // namespace
