/*
 * Checks how whole meshes are subtracted from the stock or united with it, comparing volumes,
 * exported meshes and saved simulations with values worked out from box sizes. A test sets up a
 * host, applies boxes through its engine, and may then cut, resimulate, split or reload to see
 * that the result lasts. BooleanSubtract and BooleanUnify are expected to tell whether they
 * changed the stock, and to raise an error when there is a mesh but no stock. Where changes of
 * volume are measured, TakeFall has to be called beforehand to set the level from which the next
 * call counts.
 */
#include "tests/GetError.h"
#include "tests/api/MillingHost.h"
#include "tests/api/SaveSimulation.h"
#include "tests/foundation/ImpatientUser.h"
#include "tests/meshes/MeshTesting.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>

/// Meshes that are added to the stock or taken away at once.
namespace
{
constexpr VerifierUtil::WorkpieceRepresentations kModels[] = {
    VerifierUtil::QDV_FM_FIELD, VerifierUtil::QDV_FM_EXTFIELD, VerifierUtil::QDV_FM_DEXELBLOCK};

misc::qdAutoPointer<cadcam::FloatMesh> MakeBox(const MillingHost::Point& low, const MillingHost::Point& high)
{
    return misc::MakeAutoPointer<cadcam::FloatMesh>(cadcam::MakeBox(low, high));
}

TEST(MeshBooleans, TakeAwayAndAddWhatMeshesEnclose)
{
    for (const auto model : kModels)
    {
        SCOPED_TRACE(static_cast<int>(model));
        MillingHost host({0, 0, 0}, {40, 30, 20}, 0.25f, model);
        const float whole = host.engine->GetCurrentStockVolume();
        // Sets the starting level, so that the next call gives only what the first subtraction
        // takes.
        host.TakeFall();

        // Only the part within the stock counts: x from 30 to 40, y from 0 to 30 and z from 5 to
        // 20, which makes 4500.
        EXPECT_TRUE(host.engine->BooleanSubtract(MakeBox({30, -5, 5}, {40, 35, 25}))); // flush with a face
        EXPECT_NEAR(host.TakeFall(), 10 * 30 * 15, 150);
        // This box meets only the pocket just made and the space outside the stock, and the next
        // one lies wholly in solid material, so neither may report a change.
        EXPECT_FALSE(host.engine->BooleanSubtract(MakeBox({30.5f, -5, 6}, {45, 35, 25})));
        EXPECT_FALSE(host.engine->BooleanUnify(MakeBox({10, 10, 5}, {20, 20, 15})));

        // Filling from z = 5 to 12 gives back 2100, which TakeFall counts as negative. What sticks
        // out beyond the stock must not add volume.
        EXPECT_TRUE(host.engine->BooleanUnify(MakeBox({30, -5, 5}, {50, 35, 12}))); // as far as the stock's space
        EXPECT_NEAR(host.TakeFall(), -10 * 30 * 7, 150);
        EXPECT_TRUE(host.engine->BooleanUnify(MakeBox({29, -5, 5}, {50, 35, 30})));
        EXPECT_NEAR(host.engine->GetCurrentStockVolume(), whole, 10);
    }
}

/// Later cuts must not bring back what a move had taken before.
TEST(MeshBooleans, FillWhatWasCutBefore)
{
    for (const auto model : kModels)
    {
        const MillingHost host({0, 0, 0}, {40, 30, 10}, 0.5f, model);
        host.engine->SetTool(host.MakeEndMill(6, 20), 0);
        // The slot spans about x = 7 to 33 and y = 12 to 18 above z = 4, so the box added next
        // encloses it and fills it to the top.
        host.engine->Cut(host.At(10, 15, 4), host.At(30, 15, 4));
        host.engine->BooleanUnify(MakeBox({5, 10, 2}, {35, 20, 10}));
        host.engine->SetTool(host.MakeBallMill(0.7), 1);
        // Runs 0.3 deep over the filled box, from about x = 12.5 to 33.9. If the old slot came
        // back there, the volume would miss its tolerance of 2 by far.
        host.engine->Cut(host.At(4, 6, 9.7f), host.At(36, 21, 9.7f));
        // The path is sqrt(32² + 15²) = 35.3 long, and a ball of diameter 0.7 sunk by 0.3 has a
        // section of roughly 0.15.
        const double slot = 35 * 0.15; // about
        EXPECT_NEAR(cadcam::GetVolume(*host.engine->GetMesh(nullptr, 0, false)), 40 * 30 * 10 - slot, 2) << model;
    }
}

TEST(MeshBooleans, ChangeNothingWithoutMaterialToTakeOrAdd)
{
    for (const auto model : kModels)
    {
        SCOPED_TRACE(static_cast<int>(model));
        MillingHost host({0, 0, 0}, {40, 30, 20}, 0.5f, model);
        const float whole = host.engine->GetCurrentStockVolume();
        // The first box ends 5 below the stock, the second just touches its bottom.
        for (const float top : {-5.0f, 0.0f})
            EXPECT_FALSE(host.engine->BooleanSubtract(MakeBox({-10, -10, -20}, {50, 40, top})));
        EXPECT_FALSE(host.engine->BooleanUnify(MakeBox({0, 0, 0}, {40, 30, 20})));
        EXPECT_EQ(host.engine->GetCurrentStockVolume(), whole);
        EXPECT_FALSE(host.engine->GetMesh(nullptr, 0, false)->GetTriangles().empty());
    }
}

TEST(MeshBooleans, AreRepeatedForFinerNailsThatMeetThem)
{
    const auto plate = MakeBox({-1.5f, -0.1f, 5}, {1.5f, 0.1f, 30}); // between the nails, and askew
    // Sets the plate at 45 degrees. The mapping keeps lengths, so the volume within the stock
    // stays 3 * 0.2 * 15 = 9. The new point is built from the old x and y before it is assigned.
    for (auto& point : plate->GetPoints())
        point = {10.5f + (point.x - point.y) * std::sqrt(0.5f), 10.8f - (point.x + point.y) * std::sqrt(0.5f), point.z};
    // The body stays 0.5 above the stock; only the rib merged into it goes in, 5 deep, and takes
    // 0.6 * 10 * 5 = 30.
    const auto electrode = MakeBox({5, 5, 20.5f}, {35, 25, 40});
    electrode->Merge(*MakeBox({10.2f, 10, 15}, {10.8f, 20, 20.5f}));
    const struct
    {
        const char* name;
        misc::qdAutoPointer<cadcam::FloatMesh> first; ///< taken away before
        misc::qdAutoPointer<cadcam::FloatMesh> mesh;
        bool isAdded;
        // Volume that the full block lacks in the end. The two pockets together span x = 10.1 to
        // 20.9, hence 10.8 * 10 * 15 = 1620, while the filled slit leaves nothing missing.
        double missing;
    } cases[] = {
        {"plate", {}, plate, false, 3 * 0.2 * 15},
        {"electrode with a rib", {}, electrode, false, 0.6 * 10 * 5},
        {"wider pocket", MakeBox({10.1f, 10, 5}, {20.1f, 20, 30}), MakeBox({10.5f, 10, 5}, {20.9f, 20, 30}), false,
            10.8 * 10 * 15},
        {"filled slit", MakeBox({10.2f, -5, 10}, {10.8f, 35, 30}), MakeBox({5, 0, 5}, {15, 30, 20}), true, 0},
    };
    for (const auto& [name, first, mesh, isAdded, missing] : cases)
        for (const auto model : kModels)
        {
            SCOPED_TRACE(testing::Message() << name << ", " << model);
            const MillingHost host({0, 0, 0}, {40, 30, 20}, 1, model);
            // Cases without a first mesh pass an empty pointer, which changes nothing.
            host.engine->BooleanSubtract(first);
            isAdded ? host.engine->BooleanUnify(mesh) : host.engine->BooleanSubtract(mesh);
            // The finer precision must be set before resimulating, since it is the repeated
            // operations that have to find what the coarse nails missed.
            host.engine->SetPrecision(0.05f);
            host.engine->ResimulateStock();
            EXPECT_NEAR(40 * 30 * 20 - host.engine->GetCurrentStockVolume(), missing, 1.5 + 0.01 * missing);
        }
}

/// Hosts whose tools are meshes subtract them all along their way.
TEST(MeshBooleans, InTheAirLeaveNothingInFiles)
{
    for (const auto model : kModels)
    {
        const MillingHost host({0, 0, 0}, {40, 30, 20}, 1, model);
        host.engine->BooleanSubtract(MakeBox({10, 10, 5}, {20, 20, 30}));
        const std::size_t size = SaveSimulation(*host.engine).size();
        // Fits into the pocket with 2 to spare on its sides and below, and its holder starts at z
        // = 25, above the stock's top at 20.
        const auto tool = MakeBox({12, 12, 7}, {18, 18, 25});
        tool->Merge(*MakeBox({5, 5, 25}, {25, 25, 40})); // its holder
        EXPECT_FALSE(host.engine->BooleanSubtract(tool));
        EXPECT_FALSE(host.engine->BooleanSubtract(MakeBox({50, 10, 5}, {60, 20, 30})));
        // Operations that took nothing must not be recorded, or files would grow with every step
        // of a tool in the air.
        EXPECT_EQ(SaveSimulation(*host.engine).size(), size) << model;
    }
}

/// A height field takes them for the end of what is above or below.
TEST(MeshBooleans, CutAndFillHeightFieldsUpToOpenSurfaces)
{
    const auto makeSheet = [](float z)
    {
        const auto sheet = MakeBox({0, 0, z}, {40, 30, z + 1});
        // Leaves an open surface of two triangles. The volumes expected below need these to be the
        // face at height z.
        sheet->GetTriangles().resize(2);
        return sheet;
    };
    MillingHost host({0, 0, 0}, {40, 30, 20}, 0.5f);
    EXPECT_FALSE(host.engine->BooleanSubtract(MakeBox({0, 0, -5}, {40, 30, 5e-5f}))) << "flush but for rounding";
    // Takes all above z = 8; the sheet at 15 then fills everything below itself, which gives 9600
    // and 18000.
    EXPECT_TRUE(host.engine->BooleanSubtract(makeSheet(8)));
    EXPECT_NEAR(host.engine->GetCurrentStockVolume(), 40 * 30 * 8, 10);
    EXPECT_TRUE(host.engine->BooleanUnify(makeSheet(15)));
    EXPECT_NEAR(host.engine->GetCurrentStockVolume(), 40 * 30 * 15, 10);
}

/// A checked flute has the last of its cut done when it has gone away.
TEST(MeshBooleans, AddMaterialThatNoEarlierCutTakes)
{
    MillingHost host({0, 0, 0}, {40, 30, 20}, 0.5f, VerifierUtil::QDV_FM_DEXELBLOCK);
    // The tip runs 1 below the stock, so the mill of diameter 4 cuts right through and takes 4 *
    // 30 * 20 = 2400.
    const auto cutAcross = [&host](float x) { host.engine->Cut(host.At(x, -10, -1), host.At(x, 40, -1)); };
    host.engine->SetCollisionTolerance(0.1f);
    host.engine->SetTool(host.MakeEndMill(4, 40), 0);
    VerifierUtil::qdvToolBehavior behavior;
    behavior.Flute.IsCollisionChecked = true;
    host.engine->SetToolBehavior(behavior, false);

    cutAcross(15);
    host.engine->BooleanUnify(MakeBox({10, 0, 0}, {20, 30, 20}));
    // Brings about the rest of the checked cut, which must spare the material added since.
    host.engine->OnSimulationEnded();
    EXPECT_NEAR(host.engine->GetCurrentStockVolume(), 40 * 30 * 20, 10);

    const float volume = host.engine->GetCurrentStockVolume();
    host.engine->ResimulateStock();
    EXPECT_EQ(host.engine->GetCurrentStockVolume(), volume);
    const MillingHost other;
    // The stock is in one piece here, and the clamped point lies on its face at y = 0.
    host.engine->SplitOffClampedChunks({{35, 0, 10}}, 1, *other.engine);
    // Through the whole stock this would take 2400, far beyond the tolerance of 100 below. So
    // material merged in afterwards must not be touched by it.
    cutAcross(30);
    host.engine->MergeChunksAfterSplit(*other.engine);
    // The first round checks the merged stock, the second the stock as resimulated at the end of
    // the first.
    for (int i = 0; i < 2; ++i)
    {
        host.engine->OnSimulationEnded();
        EXPECT_NEAR(host.engine->GetCurrentStockVolume(), volume, 100);
        host.engine->ResimulateStock();
    }
}

/// Between the nails, height fields ask how high the stock was there before the cuts.
TEST(MeshBooleans, LeaveNoSpikesBesideLaterCuts)
{
    // Looks only at points at least 2 away from the pocket's walls, so that their upper edges at z
    // = 20 don't count. Without such points it returns 0, which fails the checks too.
    const auto getHighest = [](qdKinetraVerifier& engine)
    {
        const auto mesh = engine.GetMesh(nullptr, 0, false);
        float highest = 0;
        for (const auto& point : mesh->GetPoints())
            if (point.x > 20 && point.x < 40 && point.y > 10 && point.y < 30)
                highest = std::max(highest, point.z);
        return highest;
    };
    const MillingHost host({0, 0, 0}, {60, 40, 20}, 1);
    host.engine->BooleanSubtract(MakeBox({18, 8, 12}, {42, 32, 40}));
    host.engine->SetTool(host.MakeEndMill(5, 40), 0);
    // Cuts 2 deeper than the pocket's floor and slightly askew, so the highest points left between
    // the walls must still be those of the floor at z = 12.
    host.engine->Cut(host.At(-5, 14.3f, 10), host.At(65, 17.1f, 10));
    EXPECT_NEAR(getHighest(*host.engine), 12, 0.01);

    const MillingHost other;
    LoadSimulation(*other.engine, SaveSimulation(*host.engine));
    EXPECT_NEAR(getHighest(*other.engine), 12, 0.01);
}

TEST(MeshBooleans, DoNothingWhenTheUserStopsThem)
{
    MillingHost host({0, 0, 0}, {40, 30, 20}, 0.5f, VerifierUtil::QDV_FM_DEXELBLOCK);
    const auto whole = host.engine->GetMesh(nullptr, 0, false);
    ImpatientUser user;
    host.engine->SetProgressHandler(&user);
    EXPECT_EQ(GetError([&] { host.engine->BooleanSubtract(MakeBox({10, 10, 5}, {20, 20, 25})); }), "USER_BREAK");
    // The user is destroyed before the host, being declared after it, so the engine must not keep
    // the pointer.
    host.engine->SetProgressHandler(nullptr);
    EXPECT_EQ(host.engine->GetMesh(nullptr, 0, false)->GetPoints(), whole->GetPoints());
}

// An empty mesh gives false even without a stock, whereas a real mesh raises an error: the mesh is
// looked at first.
TEST(MeshBooleans, NeedAStockAndAMesh)
{
    const std::unique_ptr<qdKinetraVerifier, decltype(&FreeVerifier)> engine(CreateVerifier(), &FreeVerifier);
    EXPECT_FALSE(engine->BooleanUnify({}));
    EXPECT_FALSE(engine->BooleanSubtract({}));
    EXPECT_EQ(GetError(
                  [&] {
                      engine->BooleanUnify(MakeBox({}, {1, 1, 1}));
                  }),
        "Cannot combine mesh to stock, because stock is not initialized yet! Call SetStock...() first.");
    EXPECT_EQ(GetError(
                  [&] {
                      engine->BooleanSubtract(MakeBox({}, {1, 1, 1}));
                  }),
        "Cannot subtract mesh to stock, because stock is not initialized yet! Call SetStock...() first.");
}
} // namespace
