/*
 * Checks when the engine takes the stock as turning, and about which axis, while zooms, settings,
 * restore points, files and repeated simulations come in between. Many tests begin with a bar
 * about Z and two kinds of cut: after a slot the automatic mode takes the stock as standing still,
 * after a groove made with the spindle on as turning. The state shows in the query itself, in the
 * rotational profile and in collisions, because a turning stock brings material round to where a
 * tool stands.
 */
#include "foundation/qdKinetraVerifierProgressHandler.h"
#include "foundation/streams/qdMemoryIOStream.h"
#include "geometry2d/qd2dPolyLine.h"
#include "qdVerifierUtil/src/interface/qdExperimentalMethods.h"
#include "tests/api/MillingHost.h"
#include "tests/api/SaveSimulation.h"
#include "tests/api/Switched.h"
#include "tests/meshes/MeshTesting.h"

#include <gtest/gtest.h>

#include <functional>
#include <optional>
#include <utility>

/// Whether the stock turns, and about which axis, through all that a host does with it.
namespace
{
/// Its stock is a bar of radius 20 about Z.
class Bar : public MillingHost
{
public:
    // The cube of size 1 is only a start. The bar replaces it and reaches from z = 0 to 40.
    Bar() : MillingHost({0, 0, 0}, {1, 1, 1}, 1, VerifierUtil::QDV_FM_DEXELBLOCK)
    {
        engine->SetStockCylinder(40, 20, {0, 0, 0}, {0, 0, 1}, {}, {});
        engine->SetTool(MakeEndMill(8, 60), 1);
    }

    bool IsOn() { return engine->GetExperimentalMethods().IsTurningSpindleOn(); }
    void Zoom() { engine->IncreaseZoomToBB({-5, -5, 10}, {5, 5, 20}); }
    // The mill is 8 wide, so it takes y from 11 to 19 above z = 20, on one side of the axis only.
    // After that the bar is no longer round.
    void CutSlot() { engine->Cut(At(-30, 15, 20), At(30, 15, 20)); }
    // The mill stops with its edge at 22 - 4 = 18, which turns the bar down to that radius above z
    // = 30. The mode then goes back to automatic, so that a test sees what the engine itself
    // concludes from the cuts.
    void CutGroove()
    {
        engine->SetTurningSpindleMode(VerifierUtil::TURNING_SPINDLE_ON);
        engine->Cut(At(30, 0, 30), At(22, 0, 30));
        engine->SetTurningSpindleMode(VerifierUtil::TURNING_SPINDLE_AUTO_SELECT);
    }
};

TEST(Spindle, IsThatOfTheWholeStockWhileAPartIsShown)
{
    Bar bar;
    // The box lies wholly inside the bar and contains nothing of its round surface, so the answers
    // below can't come from the part shown.
    bar.Zoom();
    EXPECT_TRUE(bar.IsOn());
    EXPECT_TRUE(bar.engine->GetStockIsRotationalSymmetric());
    const auto outlines = bar.engine->GetRotationalProfileLinearized(0.01f);
    ASSERT_EQ(outlines->size(), 1u);
    // Half of the lengthwise section, radius 20 by length 40.
    EXPECT_NEAR(outlines->front().GetSignedArea(), 800, 1);

    bar.engine->SetTurningSpindleMode(VerifierUtil::TURNING_SPINDLE_OFF);
    EXPECT_FALSE(bar.IsOn());
    bar.engine->DecreaseZoom();
    EXPECT_FALSE(bar.IsOn());
    bar.engine->SetTurningSpindleMode(VerifierUtil::TURNING_SPINDLE_AUTO_SELECT);
    for (const auto axis : {VerifierUtil::X_AXIS, VerifierUtil::Z_AXIS})
    {
        bar.Zoom();
        // The axis changes while only a part is shown and must count for the whole bar afterwards.
        // X comes first, so Z also has to switch the spindle on again.
        bar.engine->SetTurningRotaryAxis(axis);
        bar.engine->DecreaseZoom();
        EXPECT_EQ(bar.IsOn(), axis == VerifierUtil::Z_AXIS);
    }
}

TEST(Spindle, FollowsASettingFromTheNextCallOn)
{
    /// Changes the setting in the middle of a call.
    struct Brake : qdKinetraVerifierProgressHandler
    {
        bool IsAborted() override { return false; }
        void SetCount(std::int32_t) override {}
        void SetOperationKind(std::int32_t) override {}
        void SetPosition(std::int32_t) override
        {
            // Only the first report changes the setting. The spindle must stay on in this and all
            // later reports, because the cut began with it on.
            if (!setting)
                setting.emplace(*bar.engine, "TurningSpindle", "0");
            EXPECT_TRUE(bar.IsOn());
        }

        // Stands before the setting, which refers to this engine and must be destroyed first.
        // Members go in reverse order.
        Bar bar;
        std::optional<Switched> setting;
    };
    Brake brake;
    brake.bar.engine->SetTurningSpindleMode(VerifierUtil::TURNING_SPINDLE_ON);
    brake.bar.engine->SetProgressHandler(&brake);
    brake.bar.CutSlot();
    // SetPosition expects the spindle to be on, so it must not be called any more once the setting
    // counts.
    brake.bar.engine->SetProgressHandler(nullptr);
    // Shows that the cut did report progress. Otherwise nothing would have been changed in the
    // middle of it.
    ASSERT_TRUE(brake.setting);
    EXPECT_FALSE(brake.bar.IsOn());
    brake.bar.Zoom();
    brake.setting.reset();
    EXPECT_TRUE(brake.bar.IsOn());
}

TEST(Spindle, StandsStillOnceALongBarHasAFlat)
{
    MillingHost host({0, 0, 0}, {10, 10, 10}, 0.5f, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetTurningRotaryAxis(VerifierUtil::X_AXIS);
    // With the spindle on, the mill would turn the bar down instead of leaving a flat.
    host.engine->SetTurningSpindleMode(VerifierUtil::TURNING_SPINDLE_OFF);
    host.engine->SetStockCylinder(500, 10, {0, 0, 0}, {1, 0, 0}, {}, {});
    EXPECT_TRUE(host.engine->GetStockIsRotationalSymmetric());
    host.engine->SetTool(host.MakeEndMill(30, 40), 0);
    // The flat is only 0.4 deep, less than the precision of 0.5, and about 5.6 wide, since 10² -
    // 9.6² = 2.8². The path begins and ends 30 outside the bar, so the mill of radius 15 passes
    // both ends completely.
    host.engine->Cut(host.At(-30, 0, 9.6f), host.At(530, 0, 9.6f));
    EXPECT_FALSE(host.engine->GetStockIsRotationalSymmetric());
}

TEST(Spindle, LetsToolsPassTheCoreThatTheyLeft)
{
    Bar bar;
    bar.engine->SetTurningSpindleMode(VerifierUtil::TURNING_SPINDLE_ON);
    bar.engine->SetRapidCollisionTolerance(0);
    // The edge of the mill stays 0.0205 away from the axis and leaves a core of that radius. The
    // way back at 4.0195 enters it by 0.001, which must not count as a collision even with a
    // tolerance of 0.
    bar.engine->Cut(bar.At(4.0205f, 0, 10), bar.At(4.0205f, 0, 60));
    bar.engine->SetRapidMode(true);
    bar.engine->BufferedCut(bar.At(4.0195f, 0, 60), bar.At(4.0195f, 0, 10));
    std::vector<VerifierUtil::VerificationResult> results;
    bar.engine->SimulateBufferedCuts(results);
    for (const auto& result : results)
        EXPECT_EQ(result.collisionFlags, 0u);
}

/// Where a mill has cut, there is material again once the stock turns.
TEST(Spindle, BringsMaterialToWhereAToolHasCut)
{
    const Bar bar;
    bar.engine->SetRapidAccelerationTolerance(50);
    bar.engine->Cut(bar.At(0, 30, 20), bar.At(0, 12, 20));
    // The mill still stands in its slot at y = 12. As soon as the stock turns, uncut material at
    // the same radius comes round to it, so the way out collides.
    bar.engine->SetTurningSpindleMode(VerifierUtil::TURNING_SPINDLE_ON);
    bar.engine->SetRapidMode(true);
    bar.engine->Cut(bar.At(0, 12, 20), bar.At(0, 30, 20));
    EXPECT_EQ(bar.engine->GetVerificationResult(), VerifierUtil::VerificationResult::FluteCollision);
}

/// What the tolerance forgave in the groove is cut before that.
TEST(Spindle, LetsAToolLeaveItsGrooveWhenItStops)
{
    const Bar bar;
    bar.engine->SetCollisionTolerance(0.5f);
    VerifierUtil::qdvToolBehavior behavior;
    behavior.Flute.IsCollisionChecked = true;
    bar.engine->SetToolBehavior(behavior, false);
    bar.engine->SetTurningSpindleMode(VerifierUtil::TURNING_SPINDLE_ON);
    bar.engine->Cut(bar.At(0, 30, 20), bar.At(0, 12, 20));
    // Unlike in the test before, the cut was made while the stock turned. The groove goes all the
    // way round, so stopping brings nothing new to the tool and it can leave.
    bar.engine->SetTurningSpindleMode(VerifierUtil::TURNING_SPINDLE_OFF);
    bar.engine->SetRapidMode(true);
    bar.engine->Cut(bar.At(0, 12, 20), bar.At(0, 30, 20));
    EXPECT_EQ(bar.engine->GetVerificationResult(), 0u);
}

/// A rapid move may begin in material that the tool has just added, but not when the stock turns since.
TEST(Spindle, TurnsMaterialAwayThatAToolHasAdded)
{
    for (const bool turns : {false, true})
    {
        const Bar bar;
        // The box reaches to 30 and gives room for what the mill adds at y from 21 to 29, outside
        // the bar.
        bar.engine->SetStockCylinder(40, 20, {0, 0, 0}, {0, 0, 1}, {-30, -30, 0}, {30, 30, 40});
        VerifierUtil::qdvToolBehavior behavior;
        behavior.Flute = {.RemovesMaterial = false, .AddMaterial = true};
        bar.engine->SetToolBehavior(behavior, false);
        bar.engine->Cut(bar.At(0, 25, 20), bar.At(0, 25, 19));
        // The only difference between the two passes: the same way out is free without it and
        // collides with it.
        if (turns)
            bar.engine->SetTurningSpindleMode(VerifierUtil::TURNING_SPINDLE_ON);
        bar.engine->SetRapidMode(true);
        bar.engine->Cut(bar.At(0, 25, 19), bar.At(0, 40, 19));
        EXPECT_EQ(bar.engine->GetVerificationResult() != 0, turns);
    }
}

TEST(Spindle, GoesBackWithTheStock)
{
    for (const bool isTurned : {false, true})
    {
        SCOPED_TRACE(isTurned);
        Bar bar;
        bar.CutSlot();
        if (isTurned)
            bar.CutGroove();
        auto& methods = bar.engine->GetExperimentalMethods();
        const misc::qdstring point = methods.CreateRestorePoint();
        // The other kind of cut, so that the spindle would have the wrong state if going back
        // restored only the shape.
        if (isTurned)
            bar.CutSlot();
        else
            bar.CutGroove();
        bar.engine->SetTurningRotaryAxis(VerifierUtil::Y_AXIS);
        methods.Restore(point);
        EXPECT_EQ(bar.IsOn(), isTurned);
        EXPECT_EQ(bar.engine->GetTurningRotaryAxis(), VerifierUtil::Z_AXIS);
        const auto outlines = bar.engine->GetRotationalProfileLinearized(0.01f);
        ASSERT_EQ(outlines->size(), 1u);
        // The profile has the radius as y. Below z = 20 neither cut has touched the bar, so the
        // largest one is still 20.
        EXPECT_NEAR(outlines->front().GetBoundingBox().GetMaximum().y, 20, 0.1);
    }
}

/// Without a history of cuts, only the stock tells about which axis it turned.
TEST(Spindle, IsSavedAsItWasAtTheRestorePoint)
{
    for (const bool isInFile : {false, true})
    {
        const Bar bar;
        auto& engine = *bar.engine;
        engine.SetNoCutHistory(true);
        misc::qdMemoryIOStream file;
        misc::qdstring point;
        if (isInFile)
            engine.SaveRestorePoint(file);
        else
            point = engine.GetExperimentalMethods().CreateRestorePoint();
        engine.SetTurningRotaryAxis(VerifierUtil::Y_AXIS);
        file.SetPosition(0);
        isInFile ? engine.LoadRestorePoint(file) : engine.GetExperimentalMethods().Restore(point);
        const MillingHost other;
        // The other host can know the axis only from the saved data.
        LoadSimulation(*other.engine, SaveSimulation(engine));
        EXPECT_EQ(other.engine->GetTurningRotaryAxis(), VerifierUtil::Z_AXIS) << (isInFile ? "file" : "memory");
    }
}

/// The host that saved it had chosen a third one.
TEST(Spindle, TurnsALoadedStockAboutTheAxisOfTheHostUnlessItIsRoundAboutAnother)
{
    for (const bool isRound : {false, true})
    {
        const Bar bar;
        if (!isRound)
            bar.engine->SetStockCube({0, 0, 0}, {10, 20, 30}, {}, {});
        // Three different axes tell the sources apart: X would come from the host that saved, Y
        // from the one that loads and Z from the shape of the bar.
        bar.engine->SetTurningRotaryAxis(VerifierUtil::X_AXIS);
        misc::qdMemoryIOStream file;
        bar.engine->SaveStock(file, nullptr);
        file.SetPosition(0);
        const MillingHost other;
        other.engine->SetTurningRotaryAxis(VerifierUtil::Y_AXIS);
        other.engine->LoadStock(file, nullptr);
        EXPECT_EQ(other.engine->GetTurningRotaryAxis(), isRound ? VerifierUtil::Z_AXIS : VerifierUtil::Y_AXIS);
    }
}

TEST(Spindle, StaysAsItIsWhenAllMovesAreSimulatedAgain)
{
    Bar bar;
    bar.CutSlot();
    bar.CutGroove();
    EXPECT_TRUE(bar.IsOn());
    bar.engine->ResimulateStock();
    EXPECT_TRUE(bar.IsOn());
    // The slot has left the bar out of round, and the end of the simulation switches the spindle
    // off. Simulating again must keep either state rather than work it out anew from the moves.
    bar.engine->OnSimulationEnded();
    EXPECT_FALSE(bar.IsOn());
    bar.engine->ResimulateStock();
    EXPECT_FALSE(bar.IsOn());
}

/// The rapid move may enter the stock a little, and what it takes there waits until the tool leaves.
TEST(Spindle, ChangesAfterTheSameCutsWhenAllMovesAreSimulatedAgain)
{
    using Change = std::function<void(qdKinetraVerifier&)>;
    const std::pair<const char*, Change> changes[] = {
        {"same axis", [](auto& engine) { engine.SetTurningRotaryAxis(engine.GetTurningRotaryAxis()); }},
        {"other axis", [](auto& engine) { engine.SetTurningRotaryAxis(VerifierUtil::Y_AXIS); }},
        {"same mode", [](auto& engine) { engine.SetTurningSpindleMode(engine.GetTurningSpindleMode()); }},
        {"other mode", [](auto& engine) { engine.SetTurningSpindleMode(VerifierUtil::TURNING_SPINDLE_OFF); }},
        {"reset", [](auto& engine) { engine.ResetTurningSpindleAutoMode(); }},
    };
    for (const auto& [name, change] : changes)
    {
        const MillingHost host({0, 0, 0}, {20, 15, 10}, 1, VerifierUtil::QDV_FM_DEXELBLOCK);
        host.engine->SetTool(MillingHost::MakeEndMill(4, 10), 3);
        host.engine->SetRapidMode(true);
        host.engine->Cut({{-41, -53.5f, 24}, {}}, {{7, 6, 2}, {0.999164224f, 0, -0.0408762209f, 0}});
        // Even a call that sets the value already there must come at the same place among the cuts
        // when they are repeated. Otherwise the volume would differ from the one read next.
        change(*host.engine);
        const float volume = host.engine->GetCurrentStockVolume();
        host.engine->ResimulateStock();
        EXPECT_EQ(host.engine->GetCurrentStockVolume(), volume) << name;
    }
}

TEST(Spindle, LetsWhatWasAddedToARoundBarHitAFixture)
{
    Bar bar;
    const auto makeBox = [](const MillingHost::Point& low, const MillingHost::Point& high)
    { return misc::MakeAutoPointer<cadcam::qdTMesh<float>>(cadcam::MakeBox(low, high)); };
    bar.engine->SetStockCylinder(40, 20, {0, 0, 0}, {0, 0, 1}, {-40, -40, 0}, {40, 40, 40});
    bar.engine->AddCollisionMesh(makeBox({25, -2, 10}, {30, 2, 20}), {1}, bar.At(0, 0, 0));
    EXPECT_FALSE(bar.engine->CheckCollisionMeshes());
    // The fixture begins at x = 25, 5 away from the bar, and the new block sticks out to 30 on the
    // opposite side. Only when the stock turns does the block sweep through the fixture, as their
    // heights, 5 to 25 and 10 to 20, overlap.
    bar.engine->BooleanUnify(makeBox({-30, -5, 5}, {0, 5, 25}));
    bar.engine->SetTurningSpindleMode(VerifierUtil::TURNING_SPINDLE_ON);
    EXPECT_TRUE(bar.engine->CheckCollisionMeshes());
}
} // namespace
