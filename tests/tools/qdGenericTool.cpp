/*
 * Checks a tool made of freely placed parts, each a pair of a shared part and its own matrix. The
 * tests build such pairs from cylinders, then verify where the bounding boxes land, which matrices
 * the constructor accepts, and that converting a copy's units leaves the shared parts as they
 * were.
 */
#include "tools/qdGenericTool.h"

#include "qdverifiermath/qdMatrix.h"
#include "tests/tools/GetErrors.h"
#include "tools/parts/qdToolPartDefinition.h"
#include "tools/revolved/qdRevolvedPartBuilders.h"

#include <gtest/gtest.h>

namespace
{
using namespace cadcam;
using Units = measures::qdMeasurable::Units;
using Box = qd3dBoundingBox<double>;
using Placement = qdGenericTool::Placement;

// Row 2, column 3 is the shift along z; the rest stays the identity that a new Placement starts
// with.
Placement MakePlacement(double z)
{
    Placement placement;
    placement(2, 3) = z;
    return placement;
}

template <class Part>
qdGenericTool::PlacedParts<Part> MakeParts(double diameter, double height, const Placement& placement)
{
    const qdRevolvedSolidDefinition<double> solid(MakeCylinderProfile(diameter, height), Units::Metric);
    return {{misc::MakeAutoPointer<Part>(solid), misc::MakeAutoPointer<Placement>(placement)}};
}

TEST(qdGenericTool, PutsEachPartWhereItsMatrixSays)
{
    // Read by rows, this maps x' = z, y' = y, z' = 50 - x. A cylinder of diameter 10 and height 20
    // thus spans x from 0 to 20 and z from 45 to 55.
    const Placement lyingAlongX({0, 0, 1, 0, 0, 1, 0, 0, -1, 0, 0, 50, 0, 0, 0, 1});
    const qdGenericTool tool(MakeParts<qdHolderDefinition<double>>(40, 30, MakePlacement(100)), {}, {},
        MakeParts<qdCuttingPartDefinition<double>>(10, 20, lyingAlongX), Units::Metric);
    EXPECT_EQ(tool.GetBoundingBox(kCuttingPart), Box({0, -5, 45}, {20, 5, 55}));
    EXPECT_EQ(tool.GetBoundingBox(kHolderPart), Box({-20, -20, 100}, {20, 20, 130}));
    // Measured along the tool's z after placement: 55 - 45 = 10, not the cylinder's own height of
    // 20.
    EXPECT_EQ(tool.GetFluteLength(), 10);
    EXPECT_EQ(tool.GetHolderPartsHeight(), 30);
    EXPECT_EQ(tool.GetArborPartsHeight(), 0);
    EXPECT_EQ(qdGenericTool().GetOverallLength(), 0);
    EXPECT_THROW(tool.GetHolder(), misc::qdException);
}

TEST(qdGenericTool, TakesOnlyMatricesThatKeepShapes)
{
    const auto isIsometric = [](int row, int column, double value)
    {
        Placement placement;
        placement(row, column) = value;
        return qdGenericTool::IsIsometric(placement);
    };
    // Shifts of any size, mirroring and a scaled corner element pass. In the 3x3 part a deviation
    // of 1e-6 is tolerated and 1e-3 is not, whereas the bottom row refuses even 1e-11.
    EXPECT_TRUE(isIsometric(0, 3, 1e9));
    EXPECT_TRUE(isIsometric(2, 2, -1));
    EXPECT_TRUE(isIsometric(3, 3, 2));
    EXPECT_TRUE(isIsometric(1, 1, 1.000001));
    EXPECT_FALSE(isIsometric(1, 1, 1.001));
    EXPECT_FALSE(isIsometric(3, 2, 1e-11));
    // The quotient is NaN, for which every ordered comparison is false, so a test of the form
    // "deviation > tolerance" would let it through.
    EXPECT_FALSE(isIsometric(0, 1, 0.0 / 0.0));

    Placement stretched;
    stretched(0, 0) = 2;
    const auto makeTool = [&]
    { qdGenericTool({}, MakeParts<qdArborDefinition<double>>(10, 20, stretched), {}, {}, Units::Metric); };
    EXPECT_THROW(makeTool(), misc::qdException);
}

TEST(qdGenericTool, LeavesSharedPartsAloneWhenItsUnitsChange)
{
    const auto arbors = MakeParts<qdArborDefinition<double>>(10, 25.4, MakePlacement(50.8));
    const qdGenericTool metric({}, arbors, {}, {}, Units::Metric);
    // The second round would expose a conversion that wrote into the shared part or matrix,
    // because the lengths would be divided by 25.4 twice. Expected are 50.8 / 25.4 = 2 and 76.2 /
    // 25.4 = 3.
    for (int i = 0; i < 2; ++i)
    {
        qdGenericTool copy = metric;
        copy.SetUnits(Units::Inch, false);
        EXPECT_NEAR(copy.GetBoundingBox(kArborPart).GetMinimum().z, 2, 1e-12);
        EXPECT_NEAR(copy.GetBoundingBox(kArborPart).GetMaximum().z, 3, 1e-12);
    }
    EXPECT_EQ(metric.GetArborParts()[0].first, arbors[0].first);
    EXPECT_DOUBLE_EQ(metric.GetBoundingBox(kArborPart).GetMaximum().z, 76.2);
}
} // namespace
