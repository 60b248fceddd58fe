/*
 * Moves tools that add material, by themselves and mixed with cuts, and checks what the stock has
 * become. The fixture makes a fresh host for each parameterized test, and a test then gives the
 * tool a behavior, moves it and reads the result. Added volume shows as a negative fall,
 * collisions show in the result of the last cut, and surfaces tell the number of the move that
 * made them. The order of calls matters: the behavior goes to the tool that is set at the time,
 * and a rapid mode or tolerance holds for the moves after it.
 */
#include "foundation/streams/qdMemoryIOStream.h"
#include "tests/api/MillingHost.h"
#include "tests/api/SaveSimulation.h"
#include "tests/foundation/streams/StreamTesting.h"
#include "tests/meshes/MeshTesting.h"
#include "tools/qdWireTool.h"

#include <gtest/gtest.h>

#include <numbers>
#include <utility>
#include <vector>

/// Tools that leave material where they go.
namespace
{
using Representation = VerifierUtil::WorkpieceRepresentations;

class AddingMaterial : public testing::TestWithParam<Representation>
{
protected:
    // The stock ends at 40 and its space at 48, so at most 8 mm can be added on top. The first
    // fall is taken and dropped, so that setting the stock up doesn't count in the first
    // measurement of a test.
    AddingMaterial() : host({0, 0, 0}, {100, 60, 40}, 0.5f, GetParam())
    {
        host.engine->SetStockCube({0, 0, 0}, {100, 60, 40}, {0, 0, 0}, {100, 60, 48}); // with room above
        host.TakeFall();
    }

    void SetTool(bool adds)
    {
        host.engine->SetTool(host.MakeEndMill(10, 10), 0);
        SetBehavior(adds);
    }

    // A flute either removes or adds here, never both. The behavior is built from its defaults, so
    // what an earlier call has set doesn't carry over.
    void SetBehavior(bool adds)
    {
        VerifierUtil::qdvToolBehavior behavior;
        behavior.Flute = {.RemovesMaterial = !adds, .AddMaterial = adds};
        host.engine->SetToolBehavior(behavior, false);
    }

    MillingHost host;
};

// The way itself gives 40 * 10 = 400, and the two half circles at its ends make a full one of
// radius 5, about 78.5 more.
constexpr double kSlotArea = 40 * 10 + std::numbers::pi * 25; ///< of a way of 40 with a tool that is 10 wide

TEST_P(AddingMaterial, RaisesTheStockUpToTheEndOfItsSpace)
{
    SetTool(true);
    // The flute is 10 long and reaches from 36 to 46. The stock already fills it up to 40, so 6 mm
    // are new.
    host.engine->Cut(host.At(30.1f, 30.2f, 36), host.At(70.1f, 30.2f, 36));
    EXPECT_NEAR(host.TakeFall(), -6 * kSlotArea, 0.02 * 6 * kSlotArea);
    // From 42 the flute would reach 52, but the space ends at 48. The first bead went up to 46,
    // which leaves 2 mm. The tolerance is taken from all 8 mm, as the error of the first bead
    // counts here too.
    host.engine->Cut(host.At(30.1f, 30.2f, 42), host.At(70.1f, 30.2f, 42));
    EXPECT_NEAR(host.TakeFall(), -2 * kSlotArea, 0.02 * 8 * kSlotArea);
}

TEST_P(AddingMaterial, GoesAlongWithCutsInOneBatch)
{
    // The tool and its behavior change between moves that still wait, so each move has to be
    // simulated with those it was buffered with. The first takes 32 to 40, the second fills 32 to
    // 42 and the third takes all above 39. Compared with the old top at 40, one millimeter is
    // missing, which is kSlotArea.
    const auto go = [this](bool adds, float z)
    {
        SetTool(adds);
        host.engine->BufferedCut(host.At(30.1f, 30.2f, z), host.At(70.1f, 30.2f, z));
    };
    go(false, 32);
    go(true, 32);  // fills the slot and 2 more, also where the tool stood last
    go(false, 39); // cuts all that is above
    std::vector<VerifierUtil::VerificationResult> results;
    host.engine->SimulateBufferedCuts(results);
    EXPECT_NEAR(host.TakeFall(), kSlotArea, 0.03 * kSlotArea);
}

/// Where a cut has ended, a rapid move may begin in material.
TEST_P(AddingMaterial, StandsInTheWayWhereTheLastCutHasEnded)
{
    SetTool(false);
    // Both moves go the same way: the first opens a slot from 32 up and the second fills it again,
    // so the tool ends in solid material.
    for (const bool adds : {false, true})
    {
        SetBehavior(adds);
        host.engine->Cut(host.At(30.1f, 30.2f, 32), host.At(70.1f, 30.2f, 32));
    }
    // With a flute that cuts again, the way straight up counts as a collision, although an adding
    // tool may withdraw from its own bead.
    SetBehavior(false);
    host.engine->SetRapidAccelerationTolerance(30);
    host.engine->SetRapidMode(true);
    host.engine->Cut(host.At(70.1f, 30.2f, 32), host.At(70.1f, 30.2f, 60));
    EXPECT_EQ(host.engine->GetVerificationResult(), VerifierUtil::VerificationResult::FluteCollision);
}

/// A motion first looks ahead with tools that add nothing.
TEST_P(AddingMaterial, DoesntStopMotionsThatLeaveIt)
{
    SetTool(true);
    host.engine->Cut(host.At(30, 30, 40), host.At(70, 30, 40));
    VerifierUtil::qdMotions motions;
    // The first step rises only 1 mm, from 40 to 41. The tool is then still inside the bead, which
    // goes up to 48, so it must be let go on the second step as well.
    motions.toolMotions.Set(0, {{host.At(70, 30, 40), host.At(70, 30, 41), host.At(70, 30, 60)}, true});
    VerifierUtil::qdSimulateMotionResults results;
    EXPECT_FALSE(host.engine->SimulateMotion(motions, {.stopOnCollision = true}, results));
}

/// The tool stands in what it has just added. It may leave that by any way, but not come back or hit anything else.
TEST_P(AddingMaterial, DoesntCollideWithWhatItLeaves)
{
    using Ways = std::vector<MillingHost::Frame>;
    // Each way starts at (70, 30, 40), where the second of two beads has ended. They lie along y =
    // 10 and y = 30 and fill 40 to 48. The older one reaches from y = 5 to 15, so a tool at y = 10
    // runs into it, and a way that ends at 35 goes 5 mm into the stock.
    const struct
    {
        const char* name;
        Ways way;
        bool collides;
    } cases[] = {
        {"up", {host.At(70, 30, 60)}, false},
        {"up in short steps", {host.At(70, 30, 41), host.At(70, 30, 43), host.At(70, 30, 60)}, false},
        {"back along the bead", {host.At(40, 30, 40), host.At(30, 30, 60)}, false},
        {"aslant", {host.At(90, 40, 50)}, false},
        {"back from above", {host.At(70, 30, 60), host.At(60, 30, 60), host.At(60, 30, 41)}, true},
        {"into an older bead", {host.At(70, 10, 41)}, true},
        {"into the stock", {host.At(90, 30, 35)}, true},
    };
    for (const auto& [name, way, collides] : cases)
    {
        SCOPED_TRACE(name);
        // A new stock takes away the beads of the case before.
        host.engine->SetStockCube({0, 0, 0}, {100, 60, 40}, {0, 0, 0}, {100, 60, 48});
        SetTool(true);
        // The case before has left rapid mode on, and the beads must be laid with ordinary cuts.
        host.engine->SetRapidMode(false);
        for (const float y : {10.0f, 30.0f})
            host.engine->Cut(host.At(30, y, 40), host.At(70, y, 40));
        host.engine->SetRapidMode(true);
        // The engine tells the result of the last cut, so the flags of all steps are gathered
        // here.
        std::uint32_t flags = 0;
        MillingHost::Frame from = host.At(70, 30, 40);
        // A time below 1 means a collision before the end of the step. Just the first step is
        // asked about, so "back from above" must give none here, though its last step collides.
        EXPECT_EQ(host.engine->FindToolCollisionTime(from, way.front(), 0.01f) < 1, collides && way.size() == 1);
        for (const MillingHost::Frame& to : way)
        {
            host.engine->Cut(from, to);
            flags |= host.engine->GetVerificationResult();
            from = to;
        }
        EXPECT_EQ(flags != 0, collides);
    }
}

/// Not only when it comes back, but as long as it stays.
TEST_P(AddingMaterial, CollidesWithAllThatTheToolHasLeftOnce)
{
    SetTool(true);
    host.engine->Cut(host.At(30, 30, 40), host.At(70, 30, 40));
    host.engine->SetRapidMode(true);
    host.engine->Cut(host.At(70, 30, 40), host.At(70, 30, 60));
    // This comes down on the bead that was left, and the next cut slides along inside it. The
    // result is read after the second one, so coming back once doesn't make the bead the tool's
    // own again.
    host.engine->Cut(host.At(70, 30, 60), host.At(70, 30, 41));
    host.engine->Cut(host.At(70, 30, 41), host.At(50, 30, 41));
    EXPECT_EQ(host.engine->GetVerificationResult(), VerifierUtil::VerificationResult::FluteCollision);
}

// Which material the tool may still leave has to be stored with the simulation. Otherwise the
// first rapid move after loading would start in a bead that looks like any other.
TEST_P(AddingMaterial, DoesntCollideWithWhatItLeavesAfterLoading)
{
    SetTool(true);
    host.engine->Cut(host.At(30, 30, 40), host.At(70, 30, 40));
    LoadSimulation(*host.engine, SaveSimulation(*host.engine));
    host.engine->SetRapidMode(true);
    host.engine->Cut(host.At(70, 30, 40), host.At(70, 30, 60));
    EXPECT_EQ(host.engine->GetVerificationResult(), 0u);
}

/// A slanting bead leaves room beside it, where the tool has left it.
TEST_P(AddingMaterial, CollidesWhenTheToolComesBackFromBeside)
{
    SetTool(true);
    const auto start = host.At(20, 10, 40);
    const auto end = host.At(70, 50, 40);
    host.engine->Cut(start, end);
    host.engine->SetRapidMode(true);
    const auto above = host.At(45, 30, 60);
    // The middle of the bead: (20 + 70) / 2 = 45 and (10 + 50) / 2 = 30.
    const auto middle = host.At(45, 30, 41);
    EXPECT_LT(host.engine->FindToolCollisionTime(above, middle, 0.1f), 1);
    // The tool leaves the bead sideways without a collision. The next cut goes back along the
    // other diagonal and crosses the bead at (45, 30).
    host.engine->Cut(end, host.At(70, 10, 40));
    EXPECT_EQ(host.engine->GetVerificationResult(), 0);
    host.engine->Cut(host.At(70, 10, 40), host.At(20, 50, 40));
    EXPECT_EQ(host.engine->GetVerificationResult(), VerifierUtil::VerificationResult::FluteCollision);

    host.engine->SetRapidMode(false);
    // The same bead is laid once more, so that the tool stands in it again before it jumps.
    host.engine->Cut(start, end);
    host.engine->SetRapidMode(true);
    host.engine->Cut(above, middle); // without the way up
    EXPECT_EQ(host.engine->GetVerificationResult(), VerifierUtil::VerificationResult::FluteCollision);
}

/// What the tolerance forgives a checked flute is cut when it has left. Material that was added in the meantime stays.
TEST_P(AddingMaterial, StaysWhereACutWasDelayed)
{
    host.engine->SetCollisionTolerance(1);
    host.engine->SetTool(host.MakeEndMill(10, 10), 0);
    VerifierUtil::qdvToolBehavior behavior;
    behavior.Flute.IsCollisionChecked = true;
    behavior.Shaft.IsCollisionChecked = true; // so that the cut is still in the way
    host.engine->SetToolBehavior(behavior, false);
    host.engine->Cut(host.At(30.1f, 30.2f, 32), host.At(70.1f, 30.2f, 32));
    behavior.Flute = {.RemovesMaterial = false, .AddMaterial = true};
    host.engine->SetToolBehavior(behavior, false);
    // The tool adds around the place where the cut has ended, before the engine has settled what
    // the tolerance put off there.
    host.engine->Cut(host.At(70.1f, 30.2f, 32), host.At(70.1f, 30.2f, 31));
    const float volume = host.engine->GetCurrentStockVolume();
    host.engine->OnSimulationEnded();
    // Exact equality is wanted: the end of the simulation may not take even a sliver of the new
    // material.
    EXPECT_EQ(host.engine->GetCurrentStockVolume(), volume);
}

TEST_P(AddingMaterial, JoinsChunks)
{
    SetTool(false);
    // No two heights are more than 9 apart and the flute is 10 long, so no web stays between the
    // passes. The slot reaches from x = 45.1 to 55.1.
    for (const float z : {32.0f, 24.0f, 16.0f, 8.0f, -1.0f})
        host.engine->Cut(host.At(50.1f, -10, z), host.At(50.1f, 70, z));
    EXPECT_EQ(host.engine->GetNumberOfChunks(), 2u);
    SetTool(true);
    // With its radius of 5 the bead reaches from x = 35.1 to 65.1 and so bridges the slot.
    host.engine->Cut(host.At(40.1f, 30.2f, 10), host.At(60.1f, 30.2f, 10));
    EXPECT_EQ(host.engine->GetNumberOfChunks(), 1u);
}

/// Nails along Z don't end in upright sides. These still belong to what has made them: a slot, the beads beside it, and
/// the cut that has finished some of their way.
TEST_P(AddingMaterial, MakesTheSidesOfWhatItAdds)
{
    const struct
    {
        bool adds;
        MillingHost::Point from;
    } moves[] = {{false, {20, 10, 30}}, {true, {20, 20, 40}}, {true, {20, 20, 43}}, {false, {50, 11, 41}}};
    for (int move = 0; const auto& [adds, from] : moves)
    {
        // The flute is only 3 long for adding, which gives beads from 40 to 43 and from 43 to 46.
        // The slot below and both beads share the side at y = 15.
        host.engine->SetTool(host.MakeEndMill(10, adds ? 3 : 10), 0);
        SetBehavior(adds);
        host.engine->SetMoveID(static_cast<float>(++move));
        host.engine->Cut({from, {}}, {from + MillingHost::Point(30, 0, 0), {}});
    }
    const auto check = [this]
    {
        // The surface at a place must name a move from first to last. The fourth place lies at y =
        // 11 + 5 = 16, on the side that the last cut has made in the beads.
        const struct
        {
            MillingHost::Point place;
            float first;
            float last;
        } sides[] = {{{35, 15, 35}, 1, 1}, {{35, 15, 41}, 2, 3}, {{35, 15, 44.5f}, 3, 3}, {{50, 16, 44}, 4, 4}};
        for (const auto& [place, first, last] : sides)
        {
            float move = -1;
            host.engine->SelectSurfaceInfo3d(place, nullptr, nullptr, &move, nullptr, nullptr, nullptr, nullptr,
                nullptr, nullptr, nullptr, nullptr, 1);
            EXPECT_TRUE(move >= first && move <= last) << move << " at height " << place.z;
        }
    };
    check();
    misc::qdMemoryIOStream output;
    host.engine->SerializeCurrentStock(output);
    std::string bytes = GetContent(output);
    misc::qdMemoryIOStream input;
    input.Attach(bytes.data(), bytes.size());
    host.engine->DeserializeCurrentStock(input);
    check();
}

/// Lines of nails lie in the sides of the workspace, or between them.
TEST(AddedMaterial, FillsTheWorkspaceInNailsAsInMeshes)
{
    for (const Representation model :
        {VerifierUtil::QDV_FM_FIELD, VerifierUtil::QDV_FM_EXTFIELD, VerifierUtil::QDV_FM_DEXELBLOCK})
        for (const float low : {4.5f, 4.6f})
        {
            // The precision is 0.2, so 4.6 is 23 whole steps and 4.5 is 22 and a half.
            const MillingHost host({0, 0, 0}, {16, 16, 10}, 0.2f, model);
            host.engine->SetStockCube({low, low, 0}, {low + 7, low + 7, 10}, {0, 0, 0}, {16, 16, 10});
            host.engine->SetTool(host.MakeEndMill(30, 20), 0);
            VerifierUtil::qdvToolBehavior behavior;
            behavior.Flute = {.AddMaterial = true};
            host.engine->SetToolBehavior(behavior, false);
            // The tool has a radius of 15, and the corners are 8 * 1.414 = 11.3 from its start. It
            // covers the whole space, so 16 * 16 * 10 = 2560 must be full.
            host.engine->Cut(host.At(8, 8, 0), host.At(8, 9, 0));
            EXPECT_NEAR(cadcam::GetVolume(*host.engine->GetMesh(nullptr, 0, false)), 2560, 1) << model << ' ' << low;
            EXPECT_NEAR(host.engine->GetCurrentStockVolume(), 2560, 1) << model << ' ' << low;
        }
}

/// A host that asks for it must not hear that it has worked.
TEST(AddingMaterialInVain, IsNotReportedAsDone)
{
    using Tool = MillingHost::Tool;
    const Tool wire = misc::MakeAutoPointer<cadcam::qdWireTool>(4, 0.0, MillingHost::kMetric, true);
    // A wire and an end mill in eccentric mode are both asked to add, and neither may report it.
    for (const auto& [tool, eccentricMode] : {std::pair(wire, 0), std::pair(MillingHost::MakeEndMill(10, 10), 1)})
    {
        MillingHost host({0, 0, 0}, {60, 40, 30}, 0.5f, VerifierUtil::QDV_FM_DEXELBLOCK);
        host.engine->SetTool(tool, 0);
        VerifierUtil::qdvToolBehavior behavior;
        behavior.Flute = {.AddMaterial = true};
        behavior.EccentricMode = eccentricMode;
        behavior.EccentricDirection = {0, 0, 1};
        host.engine->SetToolBehavior(behavior, false);
        host.engine->BufferedCut(host.At(20, 20, 10), host.At(30, 20, 10));
        std::vector<VerifierUtil::VerificationResult> results;
        host.engine->SimulateBufferedCuts(results);
        EXPECT_FALSE(results.front().addedMaterial) << eccentricMode;
    }
}

// Runs every TEST_P above once for each of the three models. The plain tests choose their models
// themselves.
INSTANTIATE_TEST_SUITE_P(Stocks, AddingMaterial,
    testing::Values(VerifierUtil::QDV_FM_FIELD, VerifierUtil::QDV_FM_EXTFIELD, VerifierUtil::QDV_FM_DEXELBLOCK));
} // namespace
