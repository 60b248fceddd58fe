/*
 * Checks the data precomputed for each tool: overlaps, tolerances, joints between parts, boxes,
 * wire diameters and profiles. A builder puts a tool together, Precompute turns it into data under
 * tool index 0, and the tests query that by tool index or by a pair of tool and element index.
 * Queries for data that was not precomputed have to throw.
 */
#include "qdVerifierCore/src/tooltraces/qdvAdditionalToolData.h"

#include "geometry2d/qdvRevolvedToolElementProfileData.h"
#include "qdVerifierCore/src/tooltraces/qdvTool.h"
#include "settings/qdDebugSettings.h"
#include "tests/foundation/streams/StreamTesting.h"
#include "tests/meshes/MeshTesting.h"
#include "tests/qdVerifierCore/src/tooltraces/GenericToolBuilder.h"
#include "tools/parts/qdExtrudedSolidDefinition.h"
#include "tools/parts/qdMeshSolidDefinition.h"
#include "tools/parts/qdWireSolidDefinition.h"

#include <gtest/gtest.h>

namespace
{
using namespace Verifier;
using enum qdvToolElementType;
using Units = measures::qdMeasurable::Units;
using Box = cadcam::qd3dBoundingBox<float>;

const cadcam::qdWireSolidDefinition<double> kWire(0.25, 0, Units::Metric, true);
// A box with no height, which makes a flute that covers a single z value.
const cadcam::qdMeshSolidDefinition<double> kFlatMesh(cadcam::MakeBox<double>({-5, -5, 0}, {5, 5, 0}));

/// Data of one tool, with index 0.
qdvAdditionalToolData Precompute(const GenericToolBuilder& tool)
{
    qdvAdditionalToolData data;
    data.PrecomputeNewTool(qdvTool(tool.Build(), 0));
    return data;
}

TEST(qdvAdditionalToolData, TellsHowPartsStandBesideTheFlute)
{
    // Parts that only touch, as at 20 in the first case, do not overlap. Where heights are shared,
    // the tolerance is negative if the other part is wider than the flute (20 against 5) and
    // positive if it is narrower (2 against 5). A wire never counts as overlapping here, and the
    // flat flute overlaps but keeps the small default.
    const struct
    {
        const char* name;
        GenericToolBuilder tool;
        bool overlaps;
        float downwardsTolerance;
    } cases[] = {
        {"stacked", GenericToolBuilder().Add(Flute, 5, 0, 20).Add(Shaft, 3, 20, 60), false, 1e-6f},
        {"wide holder over the flute", GenericToolBuilder().Add(Flute, 5, 0, 20).Add(Holder, 20, 10, 40), true, -0.5f},
        {"core in the flute", GenericToolBuilder().Add(Flute, 5, 0, 20).Add(Shaft, 2, 10, 30), true, 0.5f},
        {"wire", GenericToolBuilder().Add(Flute, kWire, 0).Add(Holder, 20, 10, 40), false, 0},
        {"flat flute", GenericToolBuilder().Add(Flute, kFlatMesh, 10).Add(Holder, 20, 0, 40), true, 1e-6f},
    };
    for (const auto& c : cases)
    {
        const qdvAdditionalToolData data = Precompute(c.tool);
        EXPECT_EQ(data.HasZOverlappingElements(0), c.overlaps) << c.name;
        EXPECT_FLOAT_EQ(data.GetDownwardsTolerance(0), c.downwardsTolerance) << c.name;
    }
}

TEST(qdvAdditionalToolData, KnowsWherePartsStandOnEachOther)
{
    // The holder reaches down over the shaft, and a nut sits beside the way from the flute to the holder.
    const auto data = Precompute(GenericToolBuilder()
                                     .Add(Flute, GenericToolBuilder::MakeCone(2, 5, 20), 0)
                                     .Add(Shaft, 3, 20, 60)
                                     .Add(Arbor, 8, 55, 58)
                                     .Add(Holder, 25, 59, 90));
    struct Joints
    {
        float lowerHeight;
        float lowerRadius;
        float upperHeight;
        float upperRadius;
    };
    // In order: flute, shaft, arbor, holder. Flute and shaft meet at 20 with the smaller radius, 3
    // and not 5. Shaft and holder meet at 59, where the holder begins, although the shaft reaches
    // 60. The arbor from 55 to 58 is the nut and takes no part, so it has only zeros, as have the
    // ends without a neighbour.
    const Joints expected[] = {{0, 0, 20, 3}, {20, 3, 59, 3}, {0, 0, 0, 0}, {59, 3, 0, 0}};
    for (std::int32_t i = 0; i < 4; ++i)
    {
        const auto& joints = data.GetToolElementProfileData({0, i}).GetJoints();
        EXPECT_FLOAT_EQ(joints.m_lowerHeight, expected[i].lowerHeight) << i;
        EXPECT_NEAR(joints.m_lowerRadius, expected[i].lowerRadius, 1e-3f) << i;
        EXPECT_FLOAT_EQ(joints.m_upperHeight, expected[i].upperHeight) << i;
        EXPECT_NEAR(joints.m_upperRadius, expected[i].upperRadius, 1e-3f) << i;
    }
}

TEST(qdvAdditionalToolData, KnowsWiresByTheirDiameter)
{
    const qdvAdditionalToolData data = Precompute(GenericToolBuilder().Add(Flute, kWire, 0));
    EXPECT_EQ(data.GetWireDiameter(0), 0.25f);
    // A wire gets neither a box nor a bounding radius, so code that handles elements must not
    // count on the box being initialised.
    EXPECT_FALSE(data.GetToolElementData({0, 0}).box.IsInitialized());
    EXPECT_EQ(data.GetToolElementData({0, 0}).boundingRadius, 0);
}

TEST(qdvAdditionalToolData, PlacesTheBoxesOfMeshes)
{
    const cadcam::qdMeshSolidDefinition<double> mesh(cadcam::MakeBox<double>({-2, -5, 0}, {8, 5, 50}));
    const qdvAdditionalToolData data = Precompute(GenericToolBuilder().Add(Flute, mesh, 5));
    // Only z is shifted, by the height of 5. The box stays off centre in x, from -2 to 8, as it is
    // not made symmetrical about the axis.
    EXPECT_EQ(data.GetToolElementData({0, 0}).box, Box({-2, -5, 5}, {8, 5, 55}));
}

TEST(qdvAdditionalToolData, RefusesToolsThatTheEngineCannotCutWith)
{
    GenericToolBuilder::Placement aside;
    // A hundredth beside the axis is already too much for a revolved part.
    aside(0, 3) = 0.01;
    // A quarter turn about y, which lays the cone's axis along x.
    GenericToolBuilder::Placement turned({0, 0, 1, 0, 0, 1, 0, 0, -1, 0, 0, 0, 0, 0, 0, 1});
    const auto cone = GenericToolBuilder::MakeCone(5, 5, 20);
    for (const auto& placement : {aside, turned})
        EXPECT_EQ(GetError([&] { Precompute(GenericToolBuilder().Add(Flute, cone, placement)); }),
            "Verifier::qdvAdditionalToolData::PrecomputeNewTool::SolidDispatcher::SolidDispatcher: "
            "Unexpected solid transform");
}

TEST(qdvAdditionalToolData, ForgetsTheOldToolOfAnIndex)
{
    const cadcam::qdMeshSolidDefinition<double> mesh(cadcam::MakeBox<double>({-5, -5, 0}, {5, 5, 50}));
    qdvAdditionalToolData data = Precompute(GenericToolBuilder().Add(Flute, mesh, 0).Add(Shaft, kWire, 0));
    // Uses index 0 again with a tool of one element. Element 1 and the wire of the old tool must
    // go, or they would be taken for parts of the new one.
    data.PrecomputeNewTool(qdvTool(GenericToolBuilder().Add(Flute, 5, 0, 20).Build(), 0));
    EXPECT_TRUE(data.HasToolElementProfileData({0, 0}));
    EXPECT_FALSE(data.HasToolElementData({0, 1}));
    // 0 is the answer for a tool without a wire.
    EXPECT_EQ(data.GetWireDiameter(0), 0);
}

TEST(qdvAdditionalToolData, WritesProfilesForWhoLooksForFaults)
{
    const TemporaryFolder folder;
    // The settings outlive this test, so the old location is kept and put back at the end.
    const misc::qdstring oldLocation = qdDebugSettings::GetValue("LogFilesLocation");
    qdDebugSettings::SetValue("LogFilesLocation", folder.File(""));
    qdDebugSettings::SetValue("ExportToolProfiles", "1");
    Precompute(GenericToolBuilder().Add(Flute, 5, 0, 20).Add(Holder, 25, 20, 90));
    qdDebugSettings::SetValue("ExportToolProfiles", "0");
    Precompute(GenericToolBuilder().Add(Flute, 5, 0, 20));
    qdDebugSettings::SetValue("LogFilesLocation", oldLocation);

    // One file for each of the first tool's two elements; the second tool was made with the export
    // switched off and adds none.
    EXPECT_EQ(folder.CountFiles(), 2);
    // The holder's outer line runs from radius 25 at height 20 to radius 25 at height 90, written
    // as radius, height and 0.
    EXPECT_NE(
        LoadBytes(folder.File("tool0_element0-1_type4.txt")).find("_Lines\n25,20,0\n25,90,0\n"), std::string::npos);
}

TEST(qdvAdditionalToolData, SaysWhatIsMissing)
{
    // Nothing has been precomputed, so each query below must throw its own message rather than
    // return a default value.
    const qdvAdditionalToolData data;
    const std::string place = "Verifier::qdvAdditionalToolData::";
    EXPECT_EQ(GetError([&] { data.GetToolData(0); }), place + "GetToolData: ToolData does not exist!");
    EXPECT_EQ(GetError([&] { data.HasZOverlappingElements(0); }),
        place + "HasZOverlappingElements: Info about overlapping is missing!");
    EXPECT_EQ(GetError([&] { data.GetDownwardsTolerance(0); }),
        place + "GetDownwardsTolerance: Info about downwards move tolerance is missing!");
    EXPECT_EQ(GetError(
                  [&] {
                      data.GetToolElementData({0, 0});
                  }),
        place + "GetToolElementData: ToolElementData does not exist!");
    EXPECT_EQ(GetError(
                  [&] {
                      data.GetExtrudedToolElementData({0, 0});
                  }),
        place + "GetExtrudedToolElementData: Additional extruded data missing!");
    // This message names the class at its end, so the common prefix is not used.
    EXPECT_EQ(GetError(
                  [&] {
                      data.GetToolElementProfileData({0, 0});
                  }),
        "Additional revolved data missing in qdvAdditionalToolData::GetToolElementProfileData!");
}
} // namespace
