/*
 * Checks the meshes and closed surfaces made from tool elements: that they enclose the right
 * volume, exist for a wire without ends, and get finer or coarser with a debug setting. It also
 * checks the export of a mesh to a file. The settings are static and outlive a test, so each test
 * that changes one has to put it back.
 */
#include "qdVerifierCore/src/tooltraces/qdvToolMeshUtility.h"

#include "qdVerifierCore/src/bodies/ClosedSurface.h"
#include "qdVerifierCore/src/tooltraces/qdvTool.h"
#include "settings/qdDebugSettings.h"
#include "tests/foundation/streams/StreamTesting.h"
#include "tests/meshes/MeshTesting.h"
#include "tools/mills/qdEndMill.h"
#include "tools/qdWireTool.h"
#include "tools/revolved/qdRevolvedPartBuilders.h"
#include "tools/sawing/qdChainSawTool.h"
#include "tools/turning/inserts/qdRegularTurningTools.h"

#include <gtest/gtest.h>

#include <numbers>

namespace
{
using namespace cadcam;
using Units = measures::qdMeasurable::Units;

TEST(qdvToolElement, HasAClosedMeshWithItsNormalsOutside)
{
    const Verifier::qdvTool mill(misc::MakeAutoPointer<qdEndMill>(10, MakeCylinderHolder(50, 30, Units::Metric), 40, 20,
                                     MakeCylinderArbor(10, 4, Units::Metric), Units::Metric),
        0);
    for (const Verifier::qdvToolElement& element : mill.GetElements())
    {
        // The parts of this mill are cylinders around the z axis, so the box gives both the radius
        // and the height for the expected volume.
        const auto& box = element.GetBox();
        const double radius = box.GetMaximum().x;
        const double volume = std::numbers::pi * radius * radius * (box.GetMaximum().z - box.GetMinimum().z);
        // The ratio is compared with +1 and not by its absolute value, so the sign of the volume
        // is part of the check. The one percent leaves room for flat triangles on a round wall.
        EXPECT_NEAR(GetVolume(element.GetMesh()) / volume, 1, 0.01);
    }

    const Verifier::qdvTool insert(misc::MakeAutoPointer<qdSquareTurningTool>(Units::Metric), 0);
    const Verifier::qdvToolElement& flute = insert.GetElements().front();
    // Rounding a corner with radius 1 removes 1 - pi / 4, so four corners remove 4 - pi, about
    // 0.86. With a thickness of 3 the expected volume is about 297.4.
    const double area = 10 * 10 - (4 - std::numbers::pi); // the corners are round
    EXPECT_NEAR(GetVolume(flute.GetMesh()) / (area * 3), 1, 0.01);
}

TEST(qdvToolElement, HasAMeshAlsoWhenItsSolidHasNoEnd)
{
    const Verifier::qdvTool wire(misc::MakeAutoPointer<qdWireTool>(0.2, 10, Units::Metric, true), 0);
    const auto box = wire.GetElements().front().GetMesh().GetBoundingBox();
    // The first argument of the wire is its diameter, so 0.2 reaches out to 0.1. The mesh needs
    // finite ends, which lie at exactly 10000 on both sides.
    EXPECT_NEAR(box.GetMaximum().x, 0.1, 1e-6);
    EXPECT_EQ(box.GetMinimum().z, -10000);
    EXPECT_EQ(box.GetMaximum().z, 10000);
}

TEST(qdvToolElement, IsSweptAsFinelyAsTheSettingsAsk)
{
    const Verifier::qdvTool mill(misc::MakeAutoPointer<qdEndMill>(), 0);
    const Verifier::qdvToolElement& flute = mill.GetElements().front();
    // The setting is read again at each call: the same element with the same offset gives a
    // different surface after a change, and the usual one once the multiplier is back at 1. A
    // smaller multiplier means more triangles.
    const std::size_t usual = flute.GetClosedSurface(0)->triangles.size();
    qdDebugSettings::SetValue("MeshCuttingToleranceMultiplier", "0.25");
    const std::size_t finer = flute.GetClosedSurface(0)->triangles.size();
    qdDebugSettings::SetValue("MeshCuttingToleranceMultiplier", "4");
    const std::size_t coarser = flute.GetClosedSurface(0)->triangles.size();
    qdDebugSettings::SetValue("MeshCuttingToleranceMultiplier", "1");
    EXPECT_GT(finer, 1.5 * usual);
    EXPECT_LT(1.5 * coarser, usual);
    EXPECT_EQ(flute.GetClosedSurface(0)->triangles.size(), usual);
}

TEST(qdvToolElement, WritesItsMeshForWhoLooksForFaults)
{
    const TemporaryFolder folder;
    const misc::qdstring oldLocation = qdDebugSettings::GetValue("LogFilesLocation");
    qdDebugSettings::SetValue("LogFilesLocation", folder.File(""));
    qdDebugSettings::SetValue("ExportMeshTools", "1");
    const Verifier::qdvTool saw(misc::MakeAutoPointer<qdChainSawTool>(), 3);
    Verifier::qdvToolMeshUtility::CreateToolElementMesh(saw.GetElements().back(), 0.5f, 0);
    // The second export has no usable folder to go to. The call must still return normally, as an
    // exception here would skip the lines that restore the settings.
    qdDebugSettings::SetValue("LogFilesLocation", "/nowhere/");
    Verifier::qdvToolMeshUtility::CreateToolElementMesh(saw.GetElements().back(), 0.5f, 0);
    qdDebugSettings::SetValue("ExportMeshTools", "0");
    qdDebugSettings::SetValue("LogFilesLocation", oldLocation);
    // The name holds the id of the tool, 3, and the tolerance and offset passed above. The words
    // looked for introduce a triangle in a text STL, so an empty file would not pass.
    EXPECT_NE(LoadBytes(folder.File("id_3-1_elem_4_tol_0.5_offset_0.stl")).find("facet normal"), std::string::npos);
}
} // namespace
