/*
 * Checks that tools of many shapes clear the volume their shape predicts, and that the engine
 * works with a tool as it was at SetTool. For revolved tools the prediction comes from the outline
 * of the converted tool: its widest place at or below a height gives the hole's radius there, and
 * slices of that add up to a volume. The later tests change a tool, or a part it shares, after
 * SetTool and expect the old shape until SetTool is called again, even when the stock is replaced
 * in between.
 */
#include "foundation/streams/qdMemoryIOStream.h"
#include "tests/api/MillingHost.h"
#include "tests/meshes/MeshTesting.h"
#include "tests/qdVerifierCore/src/tooltraces/GenericToolBuilder.h"
#include "tests/tools/RevolvedTools.h"
#include "tools/approximation/qdToolToGenericToolConverter.h"
#include "tools/parts/qdCasting2SolidDefinitionChecker.h"
#include "tools/parts/qdMeshSolidDefinition.h"
#include "tools/parts/qdRevolvedSolidDefinition.h"
#include "tools/parts/qdToolPartDefinition.h"
#include "tools/revolved/qdGenericRevolvedTool.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <numbers>

namespace
{
using Outline = std::vector<cadcam::qdTPoint2d<double>>;

// Takes the first cutting part only, so the tool needs at least one, and it must be a revolved
// solid. The points are returned by value because the converted tool ends with this function.
Outline GetCuttingOutline(const cadcam::qdTool& tool)
{
    const auto genericTool = cadcam::qdToolToGenericToolConverter::Convert(tool);
    const auto& solid = genericTool->GetCuttingParts().front().first->GetSolidDefinition();
    return cadcam::CastToRevolvedSolidDefinition(solid).GetPolygon(1e-4).GetPoints();
}

/// How wide the outline is at the height or below: a plunging tool clears as much there.
double GetPlungedRadius(const Outline& outline, double height)
{
    double radius = 0;
    for (std::size_t i = 1; i < outline.size(); ++i)
    {
        // Orders the two ends by height, as the outline may run up or down.
        const auto& [lower, upper] =
            std::minmax(outline[i - 1], outline[i], [](auto& a, auto& b) { return a.y < b.y; });
        if (lower.y > height)
            continue;
        // The part of the edge that lies below the height. From (3, 5) to (5, 6) at 5.5 it is 0.5,
        // which gives a radius of 4. A level edge takes the branch with 1, so nothing is divided
        // by zero.
        const double share = upper.y > height ? (height - lower.y) / (upper.y - lower.y) : 1;
        radius = std::max({radius, lower.x, lower.x + share * (upper.x - lower.x)});
    }
    return radius;
}

double GetPlungedVolume(const Outline& outline, double depth)
{
    constexpr int kSlices = 2000;
    double sum = 0;
    for (int i = 0; i < kSlices; ++i)
    {
        // Samples the middle of each slice.
        const double radius = GetPlungedRadius(outline, depth * (i + 0.5) / kSlices);
        sum += radius * radius;
    }
    return std::numbers::pi * sum * depth / kSlices;
}

/// Lets the tool plunge into a block and compares the hole with its outline.
void ExpectHole(const misc::qdAutoPointer<const cadcam::qdTool>& tool)
{
    const Outline outline = GetCuttingOutline(*tool);
    // Staying below the full flute length keeps what sits above the flute out of the hole.
    const double depth = 0.9 * tool->GetFluteLength();
    const float radius = static_cast<float>(GetPlungedRadius(outline, depth));
    const float top = static_cast<float>(depth);

    const float half = 1.25f * radius;
    // The block is wider than the hole and reaches below z = 0, where the tip stops, so the hole
    // is blind and the shape of the tip counts. The nail distance follows the radius, which keeps
    // the relative error alike for small and large tools.
    MillingHost host({-half, -half, -0.1f * top}, {half, half, top}, radius / 100);
    host.engine->SetTool(tool, 0);
    host.TakeFall();
    EXPECT_TRUE(host.engine->Cut(host.At(0, 0, 2 * top), host.At(0, 0, 0)));
    EXPECT_NEAR(host.TakeFall() / GetPlungedVolume(outline, depth), 1, 0.001) << typeid(*tool).name();
}

TEST(ToolKinds, PlungeHolesOfTheirOwnShape)
{
    for (const auto& tool : MakeRevolvedTools())
        ExpectHole(tool);

    // Radius 3 up to 5, a cone to radius 5 at 6, then straight up to 20.
    const cadcam::qdTPoint2d<double> steps[] = {{3, 0}, {3, 5}, {5, 6}, {5, 20}};
    const cadcam::qdCuttingPartDefinition<double> cutter(
        cadcam::MakeRevolvedSolidFromPoints(steps, MillingHost::kMetric));
    const cadcam::qdNonCuttingPartDefinition<double> shaft(MillingHost::kMetric);
    ExpectHole(
        misc::MakeAutoPointer<cadcam::qdGenericRevolvedTool>(cadcam::MakeCylinderHolder(50, 30, MillingHost::kMetric),
            cadcam::MakeCylinderArbor(8, 4, MillingHost::kMetric), shaft, cutter, MillingHost::kMetric));
}

TEST(ToolKinds, LeaveTheCoreStandingWhenTheyAreHollow)
{
    // A ring from radius 3 to 5 whose hollow is 10 deep. The cut goes only 8 deep, so the core
    // does not touch the hollow's ceiling.
    const std::vector<cadcam::qdTPoint2d<double>> outline{{0, 10}, {3, 10}, {3, 0}, {5, 0}, {5, 20}, {0, 20}};
    const cadcam::qdRevolvedSolidDefinition<double> crown(cadcam::qd2dPolyLine<double>(outline), MillingHost::kMetric);
    for (const bool isSimulated : {false, true})
    {
        MillingHost host({0, 0, 0}, {20, 20, 20}, 0.25f, VerifierUtil::QDV_FM_DEXELBLOCK);
        host.engine->SetTool(GenericToolBuilder().Add(Verifier::qdvToolElementType::Flute, crown, 0).Build(), 0);
        VerifierUtil::qdvToolBehavior behavior;
        behavior.Flute.SimulateHoles = isSimulated;
        host.engine->SetToolBehavior(behavior, false);
        host.TakeFall();
        host.engine->Cut(host.At(10.1f, 10.1f, 25), host.At(10.1f, 10.1f, 12));
        // pi * 16 * 8 = 402 where the core stays, pi * 25 * 8 = 628 where the hollow counts as
        // solid.
        const float volume = std::numbers::pi_v<float> * (25 - (isSimulated ? 9 : 0)) * 8;
        EXPECT_NEAR(host.TakeFall(), volume, 0.03f * volume) << (isSimulated ? "with" : "without") << " the hole";
    }
}

/// Parts, their matrices and meshes belong to the host, which may change them in place.
TEST(ToolKinds, CutAsTheyWereWhenTheyWereSet)
{
    using Flute = cadcam::qdCuttingPartDefinition<double>;
    using MeshSolid = cadcam::qdMeshSolidDefinition<double>;
    const auto makeBox = [](double width) { return cadcam::MakeBox<double>({-5, -width / 2, 0}, {5, width / 2, 30}); };
    enum class Change
    {
        Part,
        Matrix,
        Mesh
    };
    // The slot's width times its depth after the change. The matrix lifts the box by 4, so a slot
    // of depth 10 becomes 6 deep; the other two changes narrow it from 10 to 4.
    const std::pair<Change, int> kAreas[] = {{Change::Part, 4 * 10}, {Change::Matrix, 10 * 6}, {Change::Mesh, 4 * 10}};
    for (const auto& [change, area] : kAreas)
    {
        const auto mesh = misc::MakeAutoPointer<cadcam::qdTMesh<double>>(makeBox(10));
        const auto flute = misc::MakeAutoPointer<Flute>(MeshSolid(mesh));
        const auto matrix = misc::MakeAutoPointer<cadcam::qdGenericTool::Placement>();
        const auto tool = misc::MakeAutoPointer<cadcam::qdGenericTool>(cadcam::qdGenericTool::HolderParts(),
            cadcam::qdGenericTool::ArborParts(), cadcam::qdGenericTool::NonCuttingParts(),
            cadcam::qdGenericTool::CuttingParts{{flute, matrix}}, MillingHost::kMetric);

        MillingHost host({0, 0, 0}, {40, 60, 20}, 0.5f, VerifierUtil::QDV_FM_DEXELBLOCK);
        // The two slots, at y = 15.2 and 45.2, lie apart, so the second meets untouched stock.
        const auto cutSlot = [&](float y)
        {
            host.TakeFall();
            host.engine->Cut(host.At(-10, y, 10), host.At(50, y, 10));
            return host.TakeFall();
        };
        host.engine->SetTool(tool, 1);
        if (change == Change::Part)
            *flute = Flute(MeshSolid(makeBox(4)));
        else if (change == Change::Matrix)
            (*matrix)(2, 3) = 4;
        else
            *mesh = makeBox(4);
        // Still the old box, although the tool was changed after SetTool.
        EXPECT_NEAR(cutSlot(15.2f), 40 * 10 * 10, 40) << static_cast<int>(change);
        host.engine->SetTool(tool, 1);
        EXPECT_NEAR(cutSlot(45.2f), 40 * area, 40) << static_cast<int>(change);
    }
}

/// Stocks come and go while a tool stays active.
TEST(ToolKinds, CutOtherStocksAsTheyWereWhenTheyWereSet)
{
    MillingHost host({0, 0, 0}, {40, 60, 20}, 0.5f, VerifierUtil::QDV_FM_DEXELBLOCK);
    misc::qdMemoryIOStream stock;
    // Saved before any tool is set, so the file can bring no tool shape of its own.
    host.engine->SaveStock(stock, nullptr);
    // Back to the start, where loading begins to read.
    stock.SetPosition(0);
    const auto mill = misc::MakeAutoPointer<cadcam::qdEndMill>(host.MakeMill(10));
    host.engine->SetTool(mill, 1);
    *mill = host.MakeMill(4);
    // Cuts at the same place each time, so a new stock has to be set or loaded before each call.
    const auto expectWidth = [&](float width)
    {
        host.TakeFall();
        host.engine->Cut(host.At(-10, 15.2f, 10), host.At(50, 15.2f, 10));
        EXPECT_NEAR(host.TakeFall(), 40 * 10 * width, 40);
    };
    host.engine->SetStockCube({0, 0, 0}, {40, 60, 20}, {}, {});
    expectWidth(10);
    host.engine->LoadStock(stock, nullptr);
    expectWidth(10);
    // Only now does the engine take over the narrower mill.
    host.engine->SetTool(mill, 1);
    host.engine->SetStockCube({0, 0, 0}, {40, 60, 20}, {}, {});
    expectWidth(4);
}
} // namespace
