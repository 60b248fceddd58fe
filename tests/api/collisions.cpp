/*
 * Sends tools through a stock and compares, after each move, which of their parts the engine
 * reports as colliding or too close. The pattern is the same throughout: build a host, set
 * tolerances, a tool and which of its parts are checked, cut, and read the verification result of
 * that last move. Moves build on each other, because what one has removed is no longer in the way
 * of the next. So many tests first cut something and then ask whether a rapid move, another tool
 * or a wider part may go there.
 */
#include "foundation/streams/qdMemoryIOStream.h"
#include "tests/api/MillingHost.h"
#include "tests/api/SaveSimulation.h"
#include "tests/api/Switched.h"
#include "tests/meshes/MeshTesting.h"
#include "tests/qdVerifierCore/src/tooltraces/GenericToolBuilder.h"
#include "tools/mills/qdChamferMill.h"
#include "tools/mills/qdRadMill.h"
#include "tools/parts/qdMeshSolidDefinition.h"
#include "tools/revolved/qdGenericRevolvedTool.h"

#include <gtest/gtest.h>

#include <functional>
#include <tuple>
#include <utility>

namespace
{
using enum VerifierUtil::WorkpieceRepresentations;
using Result = VerifierUtil::VerificationResult;
// Tests that hang on overhanging material, such as the wall of a leaning hole, list the other
// models themselves, because QDV_FM_FIELD doesn't keep an overhang.
constexpr auto kModels = {QDV_FM_FIELD, QDV_FM_EXTFIELD, QDV_FM_DEXELBLOCK};

/// A host that lets the engine choose all tolerances.
MillingHost MakeHost(VerifierUtil::WorkpieceRepresentations model)
{
    // Close to the largest float, so no real tolerance can have this value.
    constexpr float kNotSet = 3e38f;
    // The top of this stock is at z = 40. Many depths and tool lengths in the tests below are
    // chosen from that.
    MillingHost host({0, 0, 0}, {100, 60, 40}, 0.5f, model);
    host.engine->SetCollisionTolerance(kNotSet);
    host.engine->SetRapidCollisionTolerance(kNotSet);
    host.engine->EnableVolumeTracking(false);
    return host;
}

/// A move, the level of all its coordinates given, and what it must report.
struct Step
{
    const char* name;
    bool isRapid;
    MillingHost::Point from;
    MillingHost::Point to;
    // The default of 0 means that the move must report nothing at all.
    std::uint32_t flags = 0;
};

// Runs the moves in order on one engine, so each meets the stock that the moves before it have
// left. The rapid mode of the last step stays set afterwards, and a caller that goes on with Cut
// has to set its own if it needs another.
void ExpectFlags(qdKinetraVerifier& engine, const std::vector<Step>& steps)
{
    for (const Step& step : steps)
    {
        engine.SetRapidMode(step.isRapid);
        // The empty rotations keep the tool upright, so a step describes only where the tip goes.
        engine.Cut({step.from, {}}, {step.to, {}});
        Result result;
        engine.GetVerificationResult(result);
        // The flags are compared as a whole: one flag too many fails just as one too few does.
        EXPECT_EQ(result.collisionFlags, step.flags) << step.name << " on model " << engine.GetCurrentStockDataModel();
        EXPECT_FALSE(result.maybeCollision) << step.name << " on model " << engine.GetCurrentStockDataModel();
    }
}

TEST(Collisions, ToolsMayGoWhereTheyHaveCut)
{
    for (const auto model : kModels)
    {
        MillingHost host = MakeHost(model);
        qdKinetraVerifier& engine = *host.engine;
        // The arguments are the diameter, the end of the flute, the end of the shaft, the diameter
        // and height of the arbor and the diameter of the holder. Here the shaft goes from 10 to
        // 45 and the holder begins at 49, so at the deepest slot, z = 8, it is still at 57, above
        // the stock.
        engine.SetTool(host.MakeEndMill(10, 10, 45, 10, 4, 50), 0);
        VerifierUtil::qdvToolBehavior behavior;
        behavior.Shaft.IsCollisionChecked = true;
        behavior.Arbor.IsCollisionChecked = true;
        behavior.Holder.IsCollisionChecked = true;
        engine.SetToolBehavior(behavior, false);

        // The passes are 8 apart and the flute is 10 long, so each time the shaft enters only what
        // earlier passes have opened. At z = 8 it begins at 18 and stands 22 deep in the slot.
        for (const float z : {32.f, 24.f, 16.f, 8.f}) // in the end the shaft stands in the slot
            ExpectFlags(
                engine, {{"plunge", false, {20, 40, z + 20}, {20, 40, z}}, {"slot", false, {20, 40, z}, {70, 47, z}},
                            {"back", true, {70, 47, z}, {20, 40, z}}, {"again", true, {20, 40, z}, {70, 47, z}},
                            {"retract", true, {70, 47, z}, {70, 47, 60}}});
        // Here the steps are as long as the flute, so the shaft begins exactly where the hole
        // ended before. The rapid move down ends exactly on that floor, and touching it is no
        // collision.
        for (const float z : {30.f, 20.f, 10.f})
            ExpectFlags(
                engine, {{"down to the last depth", true, {10, 10, 60}, {10, 10, z + 10}},
                            {"drill", false, {10, 10, z + 10}, {10, 10, z}}, {"out", true, {10, 10, z}, {10, 10, 60}}});
        // In the hole down to 10 the shaft begins at 20, so moving 2 aside presses it into the
        // wall, while the flute may cut there. On the ramp the tool goes 1 aside while it sinks
        // 35: the shaft ends at x = 41, but the flute passed the heights above it when it was not
        // yet so far. The last move leaves the end of a slot at rapid speed, with the shaft above
        // the stock, so only the flute is reported.
        ExpectFlags(engine, {{"into the wall", false, {10, 10, 10}, {12, 10, 10}, Result::ShaftCollision},
                                {"steep ramp", false, {40, 20, 45}, {41, 20, 10}, Result::ShaftCollision},
                                {"rapid into the wall", true, {70, 47, 32}, {72, 47, 32}, Result::FluteCollision}});
    }
}

/// Hosts may go back to the start of a pass without a move.
TEST(Collisions, OnlyWhatBeginsInTheMaterialIsAnAlarm)
{
    for (const auto model : kModels)
    {
        MillingHost host = MakeHost(model);
        host.engine->SetTool(host.MakeEndMill(10, 15), 0);
        VerifierUtil::qdvToolBehavior behavior;
        behavior.Shaft.IsCollisionChecked = true;
        host.engine->SetToolBehavior(behavior, false);
        // The second pass starts at -10 although the first has ended at 50. That jump must not
        // count as a move. The last step starts where nothing was cut: with the tip at 5 the shaft
        // begins at 20, in solid material, so it collides at once.
        ExpectFlags(*host.engine,
            {{"pass", false, {-10, 30, 30}, {50, 30, 30}}, {"spring pass", false, {-10, 30, 30}, {50, 30, 30}},
                {"rapid along it", true, {-10, 30, 30}, {50, 30, 30}},
                {"deep in the material", false, {70, 15, 5}, {71, 15, 5}, Result::ShaftCollision}});
    }
}

TEST(Collisions, RoundedMillsMayReturnToTheirCuts)
{
    constexpr auto kMetric = MillingHost::kMetric;
    const auto holder = cadcam::MakeCylinderHolder(40, 50, kMetric);
    const auto arbor = cadcam::MakeCylinderArbor(10, 5, kMetric);
    const MillingHost::Tool tools[] = {misc::MakeAutoPointer<cadcam::qdSpherMill>(8, holder, 50, 40, arbor, kMetric),
        misc::MakeAutoPointer<cadcam::qdBullMill>(
            8, holder, 50, 40, arbor, 2, cadcam::qdBullMill::Shoulder(8, 40, kMetric), kMetric),
        misc::MakeAutoPointer<cadcam::qdRadMill>(
            6, holder, 60, 20, arbor, 5, cadcam::qdTypedRevolvedTool::Shoulder(16, 60, kMetric), kMetric)};
    for (const auto model : kModels)
        for (const MillingHost::Tool& tool : tools)
        {
            MillingHost host = MakeHost(model);
            // Close to exact, so a rapid move back is free only if the engine takes the rounded
            // bottom to be where the feed move has cut it. The larger tolerance that it would
            // choose itself could hide a difference.
            host.engine->SetRapidCollisionTolerance(0.01f);
            host.engine->SetTool(tool, 0);
            // Only the ramp, the plunge and the slot cut. Each rapid move goes back along one of
            // them or stays above what they have opened, so nothing may be reported.
            ExpectFlags(*host.engine,
                {{"ramp", false, {20, 20, 35}, {23, 20, 35.5f}}, {"retract", true, {23, 20, 35.5f}, {23, 20, 50}},
                    {"down again", true, {23, 20, 50}, {23, 20, 35.5f}}, {"back", true, {23, 20, 35.5f}, {20, 20, 35}},
                    {"plunge", false, {40, 20, 50}, {40, 20, 30}}, {"out", true, {40, 20, 30}, {40, 20, 50}},
                    {"in", true, {40, 20, 50}, {40, 20, 30}}, {"slot", false, {40, 20, 30}, {60, 20, 30}},
                    {"to its start", true, {60, 20, 30}, {40, 20, 30}}});
        }
}

/// Without any tolerance, and tilted, so that every height is rounded.
TEST(Collisions, ShaftsMayTouchTheWallsThatTheirFlutesLeave)
{
    using Part = GenericToolBuilder::Part;
    const auto makeBox = [](float height) {
        return cadcam::qdMeshSolidDefinition<double>(cadcam::MakeBox<double>({-4, -3, 0}, {4, 3, height}));
    };
    // Both tools have a shaft exactly as wide as the flute, one as a cylinder of radius 4, the
    // other as a box. The wall that the flute leaves is therefore also the surface of the shaft,
    // and rounding decides on which side it falls.
    const MillingHost::Tool tools[] = {
        GenericToolBuilder().Add(Part::Flute, 4, 0, 5).Add(Part::Shaft, 4, 5, 25).Build(),
        GenericToolBuilder().Add(Part::Flute, makeBox(5), 0).Add(Part::Shaft, makeBox(20), 5).Build()};
    for (const auto model : {QDV_FM_EXTFIELD, QDV_FM_DEXELBLOCK})
        for (const MillingHost::Tool& tool : tools)
        {
            MillingHost host({0, 0, 0}, {40, 40, 20}, 0.5f, model);
            host.engine->SetTool(tool, 0);
            VerifierUtil::qdvToolBehavior behavior;
            behavior.Shaft.IsCollisionChecked = true;
            host.engine->SetToolBehavior(behavior, false);
            const auto orientation = MATH::Quaternion<float>::FromDirection({0.2f, 0.1f, 1});
            // This is 18 back along the tool's own axis, so the first cut is a plunge straight
            // along it and shaft and flute share one hole.
            const MillingHost::Point out = orientation.Rotate({0, 0, 18});
            const MillingHost::Point deep{17.3f, 18.1f, 6.7f};
            host.engine->Cut({deep + out, orientation}, {deep, orientation});
            EXPECT_EQ(host.engine->GetVerificationResult(), 0u);
            // Only 0.1 aside, and the shaft must be reported. So the touching that was accepted
            // before isn't forgiven by a hidden allowance.
            host.engine->Cut({deep, orientation}, {deep + MillingHost::Point{0.1f, 0, 0}, orientation});
            EXPECT_EQ(host.engine->GetVerificationResult(), Result::ShaftCollision);
        }
}

TEST(Collisions, ToolsMayGoBelowAStockThatIsCutThrough)
{
    for (const auto model : kModels)
    {
        MillingHost host = MakeHost(model);
        host.engine->SetTool(host.MakeEndMill(10, 60), 0);
        // The first pass reaches 1 below the stock and leaves two halves. The rapid move then runs
        // back 2 deeper, where there has been no material at any time.
        ExpectFlags(*host.engine,
            {{"cut through", false, {-10, 30, -1}, {110, 30, -1}}, {"below", true, {110, 30, -3}, {-10, 30, -3}}});
        // ExpectFlags has left the engine in rapid mode.
        host.engine->SetRapidMode(false);
        host.engine->Cut(host.At(-10, 30, -5), host.At(110, 30, -5));
        Result result;
        host.engine->GetVerificationResult(result);
        EXPECT_FALSE(result.removedMaterial);
    }
}

TEST(Collisions, ToolsRiseIntoTheMaterialWithTheirUpperEnd)
{
    using enum Verifier::qdvToolElementType;
    const auto oneFlute = GenericToolBuilder().Add(Flute, 5, 0, 10).Add(Shaft, 5, 10, 40);
    const auto twoFlutes = GenericToolBuilder().Add(Flute, 5, 0, 6).Add(Flute, 5, 6, 10).Add(Shaft, 5, 10, 40);
    // The second tool is the first with its flute in two pieces, joined at 6. The joint must make
    // no difference.
    for (const GenericToolBuilder& tool : {oneFlute, twoFlutes})
    {
        MillingHost host = MakeHost(QDV_FM_DEXELBLOCK);
        host.engine->SetTool(tool.Build(), 0);
        VerifierUtil::qdvToolBehavior behavior;
        behavior.Shaft.IsCollisionChecked = true;
        host.engine->SetToolBehavior(behavior, false);
        // Coming from below, the upper end goes first. At the start the shaft reaches up to -20,
        // and it meets the lower side of the stock before the flute has cut anything. From above
        // the flute goes first and opens the whole way for a shaft of the same radius.
        ExpectFlags(*host.engine, {{"from below", false, {50, 30, -60}, {50, 30, 60}, Result::ShaftCollision},
                                      {"from above", false, {20, 30, 60}, {20, 30, -60}}});
    }
}

/// Whether or not it removes what it hits.
TEST(Collisions, AShaftThatStandsInTheStockTouchesItWhenTheToolPlunges)
{
    using enum Verifier::qdvToolElementType;
    // The shaft is 0.5 narrower than the flute and only 5 long, so the whole tool fits into the
    // stock: with the tip at 30 it ends at 39, below the top at 40.
    const auto tool = GenericToolBuilder().Add(Flute, 3, 0, 4).Add(Shaft, 2.5, 4, 9).Build();
    for (const auto model : kModels)
        for (const bool removes : {false, true})
        {
            MillingHost host = MakeHost(model);
            host.engine->SetTool(tool, 0);
            VerifierUtil::qdvToolBehavior behavior;
            behavior.Shaft = {.RemovesMaterial = removes, .IsCollisionChecked = true};
            host.engine->SetToolBehavior(behavior, false);
            // The first move starts with the shaft in solid material, so it collides even though
            // the flute goes ahead. The second starts above, and the flute clears the way. In the
            // third the shaft rises first and the flute follows at rapid speed, so both are
            // reported.
            ExpectFlags(*host.engine, {{"within the stock", false, {30, 30, 30}, {30, 30, 25}, Result::ShaftCollision},
                                          {"from above", false, {50, 30, 41}, {50, 30, 25}},
                                          {"out, followed by the flute", true, {70, 30, 30}, {70, 30, 45},
                                              Result::FluteCollision | Result::ShaftCollision}});
        }
}

/// The tool turns on its way, at first down along its axis and then up; half of the way is beside the stock.
TEST(Collisions, TheirCheckChangesNoCut)
{
    const auto lean = [](float x) { return MATH::Quaternion<float>::FromDirection({x, 0, 1}); };
    for (const auto model : kModels)
        for (const bool isRapid : {false, true})
        {
            // Indexed by isChecked: the volume left without the check and the one left with it.
            float volumes[2];
            for (const bool isChecked : {false, true})
            {
                MillingHost host = MakeHost(model);
                host.engine->SetTool(host.MakeEndMill(10, 60), 0);
                VerifierUtil::qdvToolBehavior behavior;
                behavior.Holder.IsCollisionChecked = isChecked;
                host.engine->SetToolBehavior(behavior, false);
                host.engine->Cut({{100, -1, 5}, lean(0.2f)}, {{100, 0, 5}, lean(0.2f)});
                host.engine->SetRapidMode(isRapid);
                // The stock ends at y = 60, so the tool leaves it half way to 120 while it goes on
                // turning.
                host.engine->Cut({{100, 0, 5}, lean(0.2f)}, {{99, 120, 5}, lean(-2)});
                host.engine->OnSimulationEnded();
                volumes[isChecked] = host.engine->GetCurrentStockVolume();
            }
            // The allowance of 60 is 0.025 percent of the 240000 that the stock has at first.
            EXPECT_NEAR(volumes[0], volumes[1], 60) << model << (isRapid ? " rapid" : "");
        }
}

/// It rises, but goes ahead with its tip.
TEST(Collisions, AShaftFollowsItsLeaningFlute)
{
    using enum Verifier::qdvToolElementType;
    for (const auto model : kModels)
    {
        MillingHost host = MakeHost(model);
        host.engine->SetTool(GenericToolBuilder().Add(Flute, 3, 0, 6).Add(Shaft, 2, 6, 12).Build(), 0);
        VerifierUtil::qdvToolBehavior behavior;
        behavior.Shaft.IsCollisionChecked = true;
        host.engine->SetToolBehavior(behavior, false);
        const auto leaning = MATH::Quaternion<float>::FromDirection({1, 0, 1});
        // The axis points to higher x and up, and the move goes by -9 in x and +1 in z. Along the
        // axis that is (-9 + 1) / sqrt(2), which is negative, so the tool goes ahead with its tip
        // even though it rises. Judged by height alone, the shaft would seem to go first.
        host.engine->Cut({{99, 30, 36}, leaning}, {{90, 30, 37}, leaning});
        EXPECT_EQ(host.engine->GetVerificationResult(), 0u) << model;
    }
}

/// Above the leaning hole there is still stock, and a flute that is checked leaves a skin in it until it is away.
TEST(Collisions, AShaftFollowsItsFluteAlongALeaningAxis)
{
    using enum Verifier::qdvToolElementType;
    const auto leaning = MATH::Quaternion<float>::FromDirection({0.2f, 0.1f, 1});
    const MillingHost::Point deep{17.3f, 18.1f, 25};
    for (const auto model : kModels)
        for (const bool isCutting : {false, true})
        {
            MillingHost host = MakeHost(model);
            host.engine->SetCollisionTolerance(0.1f);
            // The shaft is only 0.001 narrower than the flute, while a checked flute may leave as
            // much as the tolerance of 0.1 standing. The shaft reaches into that skin and must not
            // be blamed for it.
            host.engine->SetTool(GenericToolBuilder().Add(Flute, 4, 0, 5).Add(Shaft, 3.999, 5, 25).Build(), 0);
            VerifierUtil::qdvToolBehavior behavior;
            behavior.Flute.IsCollisionChecked = isCutting;
            behavior.Shaft = {.RemovesMaterial = isCutting, .IsCollisionChecked = true};
            host.engine->SetToolBehavior(behavior, false);
            host.engine->Cut({deep + leaning.Rotate({0, 0, 25}), leaning}, {deep, leaning});
            // Adding to 0u makes a plain number of the enumerator, so both sides of the
            // conditional have one type. The shaft must not be reported in either case.
            EXPECT_EQ(host.engine->GetVerificationResult(), isCutting ? 0u + Result::FluteCollision : 0u) << model;
        }
}

/// The tip stays where the last cut has ended, so no way of acceleration goes before it.
TEST(Collisions, ARapidTurnOnTheSpotMeetsTheWall)
{
    for (const auto model : kModels)
    {
        MillingHost host = MakeHost(model);
        host.engine->SetTool(host.MakeEndMill(10, 30), 0);
        ExpectFlags(*host.engine, {{"slot", false, {-10, 30, 20}, {50, 30, 20}}});
        host.engine->SetRapidMode(true);
        // The axis tilts by half the height, so from the tip at 20 up to the top at 40 the tool
        // goes 10 aside. The slot leaves it no room there. Both ends of the move have the same
        // tip, so a check that looks only at the way of the tip would see no move at all.
        host.engine->Cut(host.At(50, 30, 20), {{50, 30, 20}, MATH::Quaternion<float>::FromDirection({0, 1, 2})});
        EXPECT_EQ(host.engine->GetVerificationResult(), Result::FluteCollision) << model;
    }
}

TEST(Collisions, ATurningToolFollowsItsFlute)
{
    using enum Verifier::qdvToolElementType;
    const auto tool = GenericToolBuilder().Add(Flute, 3, 0, 6).Add(Shaft, 3, 6, 10).Build();
    const auto lean = [](float x) { return MATH::Quaternion<float>::FromDirection({x, 0, 1}); };
    for (const auto model : {QDV_FM_EXTFIELD, QDV_FM_DEXELBLOCK})
    {
        MillingHost host = MakeHost(model);
        host.engine->SetTool(tool, 0);
        VerifierUtil::qdvToolBehavior behavior;
        behavior.Shaft.IsCollisionChecked = true;
        host.engine->SetToolBehavior(behavior, false);

        // Leaning forwards at first, the shaft is above the stock. Leaning back it reaches down into the slot.
        host.engine->Cut({{20, 30, 36}, lean(0.3f)}, {{70, 30, 36}, lean(-0.6f)});
        // Leaning by 0.3 the lowest edge of the shaft is at 36 + 5.75 - 0.86 = 40.9, above the
        // stock. Leaning back by 0.6 it comes down to 36 + 5.14 - 1.54 = 39.6, but on the side
        // that trails, where the flute has already cut.
        EXPECT_EQ(host.engine->GetVerificationResult(), 0u);
        // Here the tool travels to the side that it leans to, so the same low edge is in front and
        // meets material that the flute has not reached yet.
        host.engine->Cut({{70, 10, 36}, lean(-0.3f)}, {{20, 10, 36}, lean(-0.6f)}); // the shaft goes ahead
        EXPECT_EQ(host.engine->GetVerificationResult(), Result::ShaftCollision);
    }
}

/// The pitch is so small that in the end the chaser has cut all that its shank reaches into.
TEST(Collisions, AShankThatGoesAheadOnAThreadMeetsTheBar)
{
    using enum Verifier::qdvToolElementType;
    const auto makeBox = [](double from, double to, double width, double low, double high)
    {
        return cadcam::qdMeshSolidDefinition<double>(
            cadcam::MakeBox<double>({from, -width / 2, low}, {to, width / 2, high}));
    };
    for (const auto model : {QDV_FM_EXTFIELD, QDV_FM_DEXELBLOCK})
        for (const bool isChecked : {false, true})
            for (const auto& [from, to, isHit] : {std::tuple(-6., 0.5, false), std::tuple(-0.5, 6., true)})
            {
                MillingHost host({0, -10, -10}, {20, 10, 10}, 1, model);
                host.engine->SetStockCylinder(15, 10, {0, 0, 0}, {1, 0, 0}, {}, {});
                // With the tip at z = 5 the chaser cuts down to a radius of 5. The shank begins 3
                // higher, at 8, so it reaches 2 into the bar of radius 10.
                host.engine->SetTool(GenericToolBuilder()
                                         .Add(Flute, makeBox(-1, 1, 1, 0, 5.5), 0)
                                         .Add(Shaft, makeBox(from, to, 0.7, 3, 15), 0)
                                         .Build(),
                    0);
                VerifierUtil::qdvToolBehavior behavior;
                // Either kind of check alone has to find the shank: contact, or less than the
                // safety distance of 0.1.
                behavior.Shaft = {.IsCollisionChecked = isChecked, .IsSafetyDistanceChecked = !isChecked};
                host.engine->SetToolBehavior(behavior, false);
                host.engine->SetSafetyDistance(0.1f);
                // The pitch of 1.5 is less than the chaser's width of 2, so neighbouring turns
                // overlap and leave nothing standing behind it.
                host.engine->ThreadCut(host.At(-10, 0, 5), host.At(25, 0, 5), 1.5f, 0, true);
                EXPECT_EQ(host.engine->GetVerificationResult() != 0, isHit) << model << ' ' << isChecked;
            }
}

TEST(Collisions, AToolHitsWhatHasComeBackWhereItHasCut)
{
    // Each entry fills the pocket at (20, 20) again in its own way: by a box around it, by a
    // partner that is whole there, or by turning the stock about Z, far from whose axis the pocket
    // lies. What the engine remembers of the tool's cut must not outlive that.
    const std::pair<const char*, void (*)(qdKinetraVerifier&)> returns[] = {
        {"added",
            [](qdKinetraVerifier& engine)
            {
                engine.BooleanUnify(
                    misc::MakeAutoPointer<cadcam::qdTMesh<float>>(cadcam::MakeBox<float>({10, 10, 10}, {30, 30, 30})));
            }},
        {"merged",
            [](qdKinetraVerifier& engine)
            {
                const MillingHost partner({-30, -30, 0}, {30, 30, 30}, 0.5f, QDV_FM_DEXELBLOCK);
                engine.MergeChunksAfterSplit(*partner.engine);
            }},
        {"turned", [](qdKinetraVerifier& engine) { engine.SetTurningSpindleMode(VerifierUtil::TURNING_SPINDLE_ON); }},
    };
    for (const auto& [name, bringBack] : returns)
    {
        MillingHost host({-30, -30, 0}, {30, 30, 30}, 0.5f, QDV_FM_DEXELBLOCK);
        host.engine->SetTurningRotaryAxis(VerifierUtil::Z_AXIS);
        host.engine->SetTool(host.MakeEndMill(8, 30), 0);
        ExpectFlags(*host.engine, {{"pocket", false, {20, 20, 40}, {20, 20, 20}}});
        bringBack(*host.engine);
        // Taken after the material has come back and before the rapid move. Going back to it must
        // bring the full pocket again and no memory that the tool once cut there, so the same move
        // has to be reported a second time.
        const misc::qdstring before = host.engine->GetExperimentalMethods().CreateRestorePoint();
        ExpectFlags(*host.engine, {{name, true, {20, 20, 20}, {20, 20, 40}, Result::FluteCollision}});
        host.engine->GetExperimentalMethods().Restore(before);
        ExpectFlags(*host.engine, {{name, true, {20, 20, 20}, {20, 20, 40}, Result::FluteCollision}});
    }
}

/// Without history, tools get the numbers of others that are gone. None may leave the cut of another one at rapid
/// speed.
TEST(Collisions, AToolDoesntGoOnFromTheCutOfAnotherOne)
{
    MillingHost host = MakeHost(QDV_FM_FIELD);
    host.engine->SetNoCutHistory(true);
    // After its own cut a tool may go on at rapid speed for 5 without a report. The move of 2
    // below would be free for the tool that cut the slot, but for none of the others.
    host.engine->SetRapidAccelerationTolerance(5);
    host.engine->SetTool(host.MakeEndMill(10, 30), 0);
    ExpectFlags(*host.engine, {{"slot", false, {-10, 30, 20}, {50, 30, 20}}});
    VerifierUtil::qdvToolBehavior behavior;
    // The flute takes nothing away, so the end of the slot stays where it is and each of the 99
    // tools meets the same wall.
    behavior.Flute = {.RemovesMaterial = false, .IsCollisionChecked = true};
    for (int i = 1; i < 100; ++i)
    {
        host.engine->SetTool(host.MakeEndMill(10, 30), i);
        host.engine->SetToolBehavior(behavior, false);
        ExpectFlags(*host.engine, {{"on", true, {50, 30, 20}, {52, 30, 20}, Result::FluteCollision}});
    }
}

TEST(Collisions, AToolMayPassWhereAnotherOneHasCut)
{
    for (const auto model : {QDV_FM_EXTFIELD, QDV_FM_DEXELBLOCK})
        for (const bool isNewTool : {false, true})
        {
            MillingHost host = MakeHost(model);
            qdKinetraVerifier& engine = *host.engine;
            const auto mill = host.MakeEndMill(10, 30);
            // The same mill under two numbers: for the engine these are different tools, though
            // both fit the slot exactly.
            engine.SetTools({{mill, 0}, {mill, 1}});
            VerifierUtil::qdvToolBehavior behavior;
            behavior.Flute.IsCollisionChecked = true; // so a little of its cut waits until it has gone
            engine.SetToolBehavior(behavior, true);
            ExpectFlags(engine, {{"first", false, {-10, 30.2f, 32}, {110, 30.2f, 32}, Result::FluteCollision}});
            if (isNewTool)
                engine.SetTool(mill, 2);
            else
                engine.SetCurrentCutTool(1);
            // Goes back through the whole slot at rapid speed. What the first tool had still left
            // waiting has to be cut by the time another one takes over, whether that one is new or
            // was set before.
            ExpectFlags(engine, {{"second", true, {110, 30.2f, 32}, {-10, 30.2f, 32}}});
        }
}

TEST(Collisions, ANeckIsAsFarFromTheWallAsItsFluteKeepsIt)
{
    using enum Verifier::qdvToolElementType;
    const auto tool = GenericToolBuilder().Add(Flute, 5.5, 0, 10).Add(Shaft, 3, 10, 30).Build();
    VerifierUtil::qdvToolBehavior behavior;
    behavior.Shaft.IsSafetyDistanceChecked = true;
    for (const auto model : kModels)
        for (const float climb : {-1.f, 0.f, 1.f})
            for (const auto& [distance, flags] : {std::pair(2.f, 0u), std::pair(3.f, 0u + Result::ShaftProximity)})
            {
                // The neck is 5.5 - 3 = 2.5 from the wall at the side and about 1 above its edge,
                // which makes 2.7 straight. That keeps a distance of 2 and violates 3.
                MillingHost host = MakeHost(model);
                host.engine->SetSafetyDistance(distance);
                host.engine->SetTool(tool, 0);
                host.engine->SetToolBehavior(behavior, false);
                const float z = 31; // the neck begins a millimetre above the stock
                // Climbing or sinking by 1 in all moves the start of the neck between 40.5 and
                // 41.5. The straight distance to the edge then stays between 2.55 and 2.92, so the
                // same flags hold for each climb.
                ExpectFlags(*host.engine, {{"slot", false, {-10, 30, z - climb / 2}, {110, 30, z + climb / 2}, flags}});
            }
}

/// The flute ends flush with the stock, so on one side it leaves a film that is thinner than a hundredth.
TEST(Collisions, ANeckMayPassTheFilmThatItsFluteLeavesAskew)
{
    using enum Verifier::qdvToolElementType;
    VerifierUtil::qdvToolBehavior behavior;
    behavior.Shaft.IsSafetyDistanceChecked = true;
    for (const auto model : kModels)
        for (const float angle : {0.02f, 0.025f, 0.03f})
            for (const float depth : {30.f, 29.f, 25.f})
            {
                MillingHost host = MakeHost(model);
                // The length 40 - depth puts the end of the flute exactly at the top of the stock,
                // at any depth. Tilted by 0.03 degrees, a radius of 4 dips by 0.002 on one side,
                // and that is the thickness of the film.
                host.engine->SetTool(
                    GenericToolBuilder().Add(Flute, 4, 0, 40 - depth).Add(Shaft, 3.5, 40 - depth, 60).Build(), 0);
                host.engine->SetToolBehavior(behavior, false);
                const auto askew = MATH::Quaternion<float>::FromAxisAngle(angle, {1, 0, 0});
                // The first level leaves the film. At the second, 4 lower, the neck itself passes
                // through it. The neck is 0.5 narrower than the flute, so the distance of 0.2 is
                // kept from all that is really a wall.
                for (const float level : {depth, depth - 4})
                    for (const bool isRapid : {false, true})
                    {
                        // Rapid moves are checked for contact only, so they get no distance.
                        host.engine->SetSafetyDistance(isRapid ? 0 : 0.2f);
                        host.engine->SetRapidMode(isRapid);
                        host.engine->Cut({{-10, 30, level}, askew}, {{110, 31, level}, askew});
                        EXPECT_EQ(host.engine->GetVerificationResult(), 0u)
                            << model << ", " << angle << ", " << level << (isRapid ? " rapid" : "");
                    }
            }
}

/// The bar is as wide as the flute, which is checked and so leaves a skin until the tool is away.
TEST(Collisions, AShaftMayPassWhatItsFluteHasCutButForASkin)
{
    using enum Verifier::qdvToolElementType;
    VerifierUtil::qdvToolBehavior behavior;
    behavior.Flute.IsCollisionChecked = behavior.Shaft.IsCollisionChecked = true;
    for (const auto model : {QDV_FM_EXTFIELD, QDV_FM_DEXELBLOCK})
    {
        MillingHost host({0, 0, 0}, {10, 10, 10}, 0.5f, model);
        host.engine->SetCollisionTolerance(0.05f);
        host.engine->SetStockCylinder(20, 3, {0, 0, 0}, {0, 0, 1}, {}, {});
        // With the tip at 5 the flute ends at 14, and the shaft above it stands 6 deep in a bar
        // that is 20 high.
        host.engine->SetTool(GenericToolBuilder().Add(Flute, 3, 0, 9).Add(Shaft, 2, 9, 30).Build(), 0);
        host.engine->SetToolBehavior(behavior, false);
        // The first move takes the whole bar above 5 except for the skin. After that the shaft
        // passes through the place of the bar twice, 1 and then 3 aside, and only the flute may be
        // reported for what it still meets.
        ExpectFlags(*host.engine,
            {{"down", false, {0, 0, 30}, {0, 0, 5}, Result::FluteCollision},
                {"aside", false, {0, 0, 5}, {1, 0, 5}, Result::FluteCollision}, {"away", false, {1, 0, 5}, {4, 0, 5}}});
    }
}

/// A check of the flute lets its cut wait until the tool has left it. Of a height field that takes all above, too.
TEST(Collisions, AShaftMayGoAgainWhereItsCheckedFluteHasCut)
{
    using enum Verifier::qdvToolElementType;
    VerifierUtil::qdvToolBehavior behavior;
    behavior.Flute.IsCollisionChecked = behavior.Shaft.IsCollisionChecked = true;
    // The shaft is as wide as the top of the flute and begins at 36 with the tip at 30. When the
    // tool moves 3 aside, it meets the wall up to the top at 40, just as the flute does below.
    constexpr auto kBoth = Result::FluteCollision | Result::ShaftCollision;
    for (const double tip : {4.0, 0.8}) // a cone passes the outermost nails only with its rim
    {
        MillingHost host({0, 0, 0}, {100, 60, 40}, 0.4f, QDV_FM_FIELD);
        host.engine->SetCollisionTolerance(0.1f);
        host.engine->SetTool(
            GenericToolBuilder().Add(Flute, GenericToolBuilder::MakeCone(tip, 4, 6), 0).Add(Shaft, 4, 6, 40).Build(),
            0);
        host.engine->SetToolBehavior(behavior, false);
        // The last step runs back over the way of the second one. What flute and shaft have hit
        // there is gone by then, so it must be free, although the cut of the checked flute was put
        // off until the tool had left.
        ExpectFlags(*host.engine, {{"plunge", false, {20, 30, 45}, {20, 30, 30}, Result::FluteCollision},
                                      {"into the wall", false, {20, 30, 30}, {23, 30, 31}, kBoth},
                                      {"back", false, {23, 30, 31}, {20, 30, 30}}});
    }
}

// The axis points from the tip to the holder. It may have any length but zero, since it is brought
// to length 1 before the rotation is made.
MATH::Frame<float> GetPlace(const MillingHost::Point& tip, const MillingHost::Point& axis)
{
    return {tip, MATH::Quaternion<float>::FromDirection(Normalized(axis))};
}

/// The tolerance would leave a film of what the flute has hit, in the way of the tool.
TEST(Collisions, AToolMayWithdrawFromWhereItHasHitTheStock)
{
    VerifierUtil::qdvToolBehavior behavior;
    behavior.Flute.IsCollisionChecked = true;
    // The centre of the mill's end is 2 above the stock, but leaning along (1, 1, 1) its rim
    // reaches 5 * 0.816 = 4.08 lower, to 17.9. So the mill digs about 2 deep with one side only.
    const auto hit = GetPlace({3, 16, 22}, {1, 1, 1});
    for (const auto model : kModels)
    {
        MillingHost host({0, 0, 0}, {40, 30, 20}, 0.5f, model);
        host.engine->EnableVolumeTracking(false);
        host.engine->SetCollisionTolerance(0.1f);
        host.engine->SetTool(host.MakeEndMill(10, 6), 0);
        host.engine->SetToolBehavior(behavior, false);
        host.engine->Cut(GetPlace({3, 16, 22}, {0, -1, 1}), hit);
        EXPECT_EQ(host.engine->GetVerificationResult(), 0u + Result::FluteCollision) << model;
        // Withdraws straight along the axis, by 10 in each coordinate, with nothing but its own
        // cut around it.
        host.engine->Cut(hit, GetPlace({13, 26, 32}, {1, 1, 1}));
        EXPECT_EQ(host.engine->GetVerificationResult(), 0u) << model;
    }
}

/// What the tolerance lets a checked flute take later changes nothing for rapid moves, whether it was saved or not.
TEST(Collisions, RapidMovesHitTheSameAfterARestorePoint)
{
    VerifierUtil::qdvToolBehavior behavior;
    behavior.Flute.IsCollisionChecked = behavior.Shaft.IsCollisionChecked = true;
    for (const auto model : kModels)
        for (const bool isSaved : {false, true})
        {
            MillingHost host({0, 0, 0}, {40, 30, 20}, 0.5f, model);
            host.engine->SetCollisionTolerance(0.1f);
            host.engine->SetRapidCollisionTolerance(0.1f);
            host.engine->SetTool(host.MakeEndMill(6, 6, 10, 6, 4, 20), 0);
            host.engine->SetToolBehavior(behavior, false);
            // Cuts a slot with a leaning tool. One of its walls hangs over, which the field can't
            // show. That is why the flags expected below depend on the model.
            host.engine->Cut(GetPlace({34, 21, 12}, {0, 1, 2}), GetPlace({11, 21, 12}, {0, 1, 2}));
            misc::qdMemoryIOStream saved;
            if (isSaved)
                host.engine->SaveRestorePoint(saved);
            host.engine->SetRapidMode(true);
            // Starts at the tip of the last cut but upright, and leans again while it rises by 16.
            // So it doesn't follow the slot, and the flute hits in each model.
            host.engine->Cut(GetPlace({11, 21, 12}, {0, 0, 1}), GetPlace({11, 21, 28}, {0, 1, 2}));
            const bool hasOverhang = model != QDV_FM_FIELD; // of the slot, beside which the shaft rises
            EXPECT_EQ(host.engine->GetVerificationResult(),
                0u + Result::FluteCollision + (hasOverhang ? 0u + Result::ShaftCollision : 0u))
                << model << (isSaved ? ", saved before the rapid move" : "");
        }
}

/// Wheels swing as meshes and stand as solids, and no tool sweeps quite the same on its way back.
TEST(Collisions, ToolsMayStayWhereTheyHaveSwungAndSwingBack)
{
    const std::tuple<MillingHost::Tool, MATH::Frame<float>, MATH::Frame<float>> cuts[] = {
        {MillingHost::MakeEndMill(22, 5), GetPlace({33, 3, 15}, {1, 0, 1}), GetPlace({28, 1, 13}, {1, 1, 1})},
        {MillingHost::MakeBallMill(10), GetPlace({31, 0, 22}, {0, -1, 1}), GetPlace({30, 23, 9}, {1, 1, 1})}};
    VerifierUtil::qdvToolBehavior checked;
    checked.Flute.IsCollisionChecked = true;
    for (const auto model : kModels)
        for (const auto& [tool, start, end] : cuts)
            for (const bool isRapid : {false, true})
            {
                MillingHost host({0, 0, 0}, {40, 30, 20}, 0.5f, model);
                // Without this a rapid move could go some way from the end of the cut without a
                // report, and the test would pass for the wrong reason.
                host.engine->SetRapidAccelerationTolerance(0);
                host.engine->SetTool(tool, 0);
                host.engine->Cut(start, end);
                // The check starts only after the first cut, which has removed the material
                // without a report. From here on any contact of the flute means that the swing
                // back is seen as wider than the swing itself.
                host.engine->SetToolBehavior(checked, false);
                host.engine->SetRapidMode(isRapid);
                // The first round has equal ends, so the tool just stands where it has arrived.
                // The second takes it back to the start.
                for (const auto& next : {end, start})
                {
                    host.engine->Cut(end, next);
                    EXPECT_EQ(host.engine->GetVerificationResult() & Result::FluteCollision, 0u)
                        << model << (isRapid ? ", rapid" : "");
                }
            }
}

/// What a swing has left of the material that the flute takes is cut before the shaft comes there.
TEST(Collisions, AShaftMayRiseWhereItsCheckedFluteHasSwung)
{
    VerifierUtil::qdvToolBehavior checked;
    checked.Flute.IsCollisionChecked = checked.Shaft.IsCollisionChecked = true;
    for (const float lean : {-0.2f, 0.2f})
    {
        MillingHost host({0, 0, 0}, {40, 30, 20});
        host.engine->SetTool(host.MakeEndMill(9, 11, 25, 9, 4, 20), 0);
        host.engine->SetToolBehavior(checked, false);
        host.engine->Cut(GetPlace({20, 12, 9}, {0, lean, 1}), host.At(20, 7, 6));
        // Upright with the tip at 6, the shaft begins at 17, which is 3 below the top of the
        // stock. Rising by 3 it passes walls that only the swing before has opened.
        host.engine->Cut(host.At(20, 7, 6), host.At(20, 7, 9));
        EXPECT_EQ(host.engine->GetVerificationResult() & Result::ShaftCollision, 0u) << lean;
    }
}

/// A leaning tool goes along the chords of an arc, and a part of the arc has others.
TEST(Collisions, LeaningToolsMayGoAgainOverAPartOfTheirArc)
{
    constexpr float kRadius = 12;
    const auto at = [](float x, float y) {
        return GetPlace({18 + kRadius * x, 30 + kRadius * y, 12}, {0.2f, 0.1f, 1});
    };
    VerifierUtil::qdvToolBehavior checked;
    checked.Flute.IsCollisionChecked = true;
    for (const auto model : kModels)
    {
        MillingHost host({0, 0, 0}, {60, 60, 20}, 0.5f, model);
        host.engine->SetTool(MillingHost::MakeBallMill(8), 0);
        // Both end points lie on the unit circle: (0.8, 0.6) is at 36.9 degrees and (0.96, 0.28),
        // used below, at 16.3. So the second arc is a part of the first. Its chords end elsewhere,
        // though, and may lie slightly outside those that were cut.
        host.engine->CircularCut(at(1, 0), at(0.8f, 0.6f), {18, 30, 12}, {0, 0, 1});
        host.engine->SetToolBehavior(checked, false);
        host.engine->CircularCut(at(1, 0), at(0.96f, 0.28f), {18, 30, 12}, {0, 0, 1});
        EXPECT_EQ(host.engine->GetVerificationResult(), 0u) << model;
    }
}

/// Most arcs are cut as chords, but programs go to where the arc is: here from above, and back across a round pocket.
TEST(Collisions, RapidMovesMayReturnToArcs)
{
    using Frame = MillingHost::Frame;
    const MillingHost::Point center{50, 30, 30};
    // The hollow is an arc of radius 15 in an upright plane. The pocket is a full circle of radius
    // 9, which is less than the mill's radius of 10, so no core stays in the middle and the mill
    // can cross it.
    const struct
    {
        const char* name;
        MillingHost::Tool tool;
        MATH::Quaternion<float> axes; ///< of the tool
        MillingHost::Point normal;    ///< in these axes
        MillingHost::Point start;     ///< from the centre
        float sweep;
        bool isPocket;
    } kCases[] = {
        {"hollow", MillingHost::MakeBallMill(10), {}, {0, -1, 0}, {-12, 0, -9}, 70, false},
        {"leaning pocket", MillingHost::MakeEndMill(20, 60), MATH::Quaternion<float>::FromAxisAngle(20, {0, 1, 0}),
            {0, 0, 1}, {9, 0, 0}, 360, true},
    };
    for (const auto model : kModels)
        for (const auto& [name, tool, axes, normal, start, sweep, isPocket] : kCases)
        {
            // All of the pocket leans by 20 degrees, so one side of it hangs over, which this
            // model can't hold.
            if (isPocket && model == QDV_FM_FIELD)
                continue;
            MillingHost host = MakeHost(model);
            qdKinetraVerifier& engine = *host.engine;
            // Turns the start about the normal, adds the height along the tool's axis, and only
            // then applies the tilt of the whole case. So a height of 50 is a retreat along the
            // axis of the tool, not straight up.
            const auto at = [&](float angle, float height = 0)
            {
                const auto onArc = MATH::Quaternion<float>::FromAxisAngle(angle, normal).Rotate(start);
                return Frame{center + axes.Rotate(onArc + MillingHost::Point{0, 0, height}), axes};
            };
            const auto expect = [&](const Frame& from, const Frame& to, bool isFree)
            {
                // Asked before the cut, since the cut may change the stock. A move runs from time
                // 0 to 1, so a time above 1 means that nothing is hit on the way. Both answers
                // must agree.
                EXPECT_EQ(engine.FindToolCollisionTime(from, to, 0.01f) > 1, isFree) << name << " on model " << model;
                engine.Cut(from, to);
                EXPECT_EQ(engine.GetVerificationResult() == 0, isFree) << name << " on model " << model;
            };
            engine.SetTool(tool, 0);
            engine.CircularSweepCut(at(0), sweep, center, axes.Rotate(normal), 0, 0);
            engine.SetRapidMode(true);
            // The angles go from 5 to 60, all within the sweep of 70, and a step of 11 reaches
            // them at places that needn't be ends of chords.
            for (float angle = 5; angle < 70; angle += 11)
            {
                expect(at(angle, 50), at(angle), true);
                if (isPocket)
                    expect(at(angle), at(angle + 150), true);
                expect(at(angle), at(angle, 50), true);
            }
            engine.SetTool(tool, 1); // another one of the same size
            expect(at(40, 50), at(40), true);
            // Adds a post in a far corner of the stock. A change elsewhere must not make the
            // engine forget where the arc is.
            engine.BooleanUnify(
                misc::MakeAutoPointer<cadcam::qdTMesh<float>>(cadcam::MakeBox<float>({2, 2, 35}, {8, 8, 45})));
            expect(at(30, 50), at(30), true);
            LoadSimulation(engine, SaveSimulation(engine));
            expect(at(20, 50), at(20), true);
            // Only 0.1 deeper than the arc, and it must be reported. That limits how generous the
            // engine may be in the cases before.
            expect(at(40, 50), at(40, -0.1f), false);
        }
}

/// Without the history of cuts nobody knows the arcs.
TEST(Collisions, RapidMovesMayReturnToForgottenArcs)
{
    for (const auto model : kModels)
    {
        MillingHost host = MakeHost(model);
        host.engine->SetNoCutHistory(true);
        host.engine->SetCollisionTolerance(0.5f);
        host.engine->SetTool(MillingHost::MakeBallMill(10), 0);
        host.engine->CircularSweepCut(host.At(35, 30, 40), 180, {50, 30, 40}, {0, -1, 0}, 0, 0);
        host.engine->SetRapidMode(true);
        // Comes down from 50 above to a point of the arc. The angle is in radians, with 0 at the
        // start of the arc and about 1.57 at its bottom.
        const auto isFree = [&host](float angle, float radius)
        {
            const MillingHost::Point place{50 - radius * std::cos(angle), 30, 40 - radius * std::sin(angle)};
            host.engine->Cut({place + MillingHost::Point{0, 0, 50}, {}}, {place, {}});
            return host.engine->GetVerificationResult() == 0;
        };
        for (float angle = 0.1f; angle < 3; angle += 0.1f)
            EXPECT_TRUE(isFree(angle, 15)) << angle << " on model " << model;
        // At the bottom 0.05 more radius is 0.05 more depth, which has to be found even though the
        // arc itself was forgotten and the feed tolerance is 0.5.
        EXPECT_FALSE(isFree(1.5f, 15.05f)) << model;
    }
}

/// Elsewhere they may not go as deep as arcs can be out of place, neither at once nor step by step.
TEST(Collisions, RapidMovesMayNotSkimFaces)
{
    for (const auto model : kModels)
    {
        MillingHost host = MakeHost(model);
        qdKinetraVerifier& engine = *host.engine;
        engine.SetTool(MillingHost::MakeEndMill(10, 60), 0);
        // An arc elsewhere in the stock gives the engine a reason to be generous with arcs. Flat
        // faces that have nothing to do with it must not profit from that.
        engine.CircularSweepCut(MillingHost::At(30, 20, 35), 90, {20, 20, 35}, {0, 0, 1}, 0, 0);
        engine.SetRapidMode(true);
        const auto expectCollision = [&](const char* name, const MillingHost::Frame& from, const MillingHost::Frame& to)
        {
            // A time of at most 1 means that the prediction finds the contact too, not only the
            // cut.
            EXPECT_LE(engine.FindToolCollisionTime(from, to, 0.01f), 1) << name << " on " << model;
            engine.Cut(from, to);
            EXPECT_NE(engine.GetVerificationResult(), 0u) << name << " on " << model;
        };
        expectCollision("across", MillingHost::At(-10, 50, 39.995f), MillingHost::At(110, 50, 39.995f));
        // Each step goes 0.005 deeper and starts where the last one has ended. If what one step
        // may do were measured from the step before, none would be reported and the tool could
        // sink without limit.
        for (float z = 40; z > 39.95f; z -= 0.005f)
            expectCollision("down", MillingHost::At(80, 20, z), MillingHost::At(80, 20, z - 0.005f));
    }
}

/// The tip of a leaning tool rounds a sharp corner, while the rim of its holder swings far out, over a post.
TEST(Collisions, AHolderHitsWhatItSwingsOverAtACorner)
{
    const auto lean = MATH::Quaternion<float>::FromAxisAngle(25, {0, 1, 0});
    const auto at = [&](float angle)
    {
        const auto turn = MATH::Quaternion<float>::FromAxisAngle(angle, {0, 0, 1});
        return MillingHost::Frame{turn.Rotate({0.2f, 0, 2}), turn * lean};
    };
    VerifierUtil::qdvToolBehavior behavior;
    behavior.Holder.IsCollisionChecked = true;
    // The holder has radius 20 and begins at 80 + 4 = 84, so this is a point on its lower rim,
    // half way through the turn. The tip moves on a radius of 0.2, but this point is about 54 from
    // the axis of the turn and travels more than 80.
    const MillingHost::Point rim = at(45).Transform({20, 0, 84});
    for (const float depth : {-0.1f, 0.1f})
    {
        // The post is 2 wide and ends 0.1 below or above the rim's way. A swing that is cut into
        // chords too coarsely would miss it, or hit the one that is too low.
        MillingHost host({rim.x - 1, rim.y - 1, 0}, {rim.x + 1, rim.y + 1, rim.z + depth}, 0.2f, QDV_FM_DEXELBLOCK);
        host.engine->SetTool(host.MakeEndMill(10, 20, 80, 10, 4, 40), 0);
        host.engine->SetToolBehavior(behavior, false);
        host.engine->CircularCut(at(0), at(90), {0, 0, 2}, {0, 0, 1});
        EXPECT_EQ(host.engine->GetVerificationResult(), depth > 0 ? 0u + Result::HolderCollision : 0u) << depth;
    }
}

/// A head swivels from one side to the other, below a plate that its holder hits half way.
TEST(Collisions, AreFoundOnNearlyHalfATurn)
{
    VerifierUtil::qdvToolBehavior behavior;
    behavior.Holder.IsCollisionChecked = true;
    MillingHost host({-30, -10, 60}, {30, 10, 70}, 0.5f, QDV_FM_DEXELBLOCK);
    host.engine->SetTool(MillingHost::MakeEndMill(10, 30), 0); // the holder begins at 54
    host.engine->SetToolBehavior(behavior, false);
    const auto at = [](float angle) {
        return MillingHost::Frame{{}, MATH::Quaternion<float>::FromAxisAngle(angle, {0, 1, 0})};
    };
    // The two ends are 179.99 degrees apart, so the shorter way between them still is clear:
    // through the upright position, where the holder at 54 and above meets the plate from 60 to
    // 70. At both ends the tool lies flat, far below the plate.
    host.engine->Cut(at(-89.995f), at(89.995f));
    EXPECT_EQ(host.engine->GetVerificationResult(), 0u + Result::HolderCollision);
}

/// However large the stock is, a shaft in its hole may not lean.
TEST(Collisions, AreFoundWhereAMoveBeginsAskew)
{
    constexpr float kLean = 0.008f;
    VerifierUtil::qdvToolBehavior behavior;
    behavior.Shaft.IsCollisionChecked = true;
    for (const auto model : kModels)
    {
        MillingHost host({0, 0, 0}, {1000, 60, 80}, 0.5f, model);
        host.engine->SetCollisionTolerance(0.1f);
        host.engine->SetTool(host.MakeEndMill(10, 20, 100, 10, 4, 50), 0);
        host.engine->SetToolBehavior(behavior, false);
        host.engine->Cut(host.At(500, 30, 90), host.At(500, 30, 10));
        EXPECT_EQ(host.engine->GetVerificationResult(), 0u) << model;
        // The tip is where the hole ends, but the axis leans by 0.008. At the top of the stock, 70
        // above the tip, that is 0.56 aside, more than the tolerance of 0.1. The move ends
        // upright, so only its beginning can show the collision.
        host.engine->Cut(GetPlace({500, 30, 10}, {kLean, 0, 1}), host.At(500, 30, 11));
        EXPECT_EQ(host.engine->GetVerificationResult(), 0u + Result::ShaftCollision) << model;
    }
}

/// Hosts divide moves, and each step goes less deep than a tool may touch. What they do between them hides no
/// collision.
TEST(Collisions, AreFoundInStepsHoweverShort)
{
    struct Habit
    {
        const char* name;
        std::function<void(qdKinetraVerifier&, bool isOddStep)> call; ///< before each step
        // When false, the engine runs without a history of cuts.
        bool hasHistory = true;
    };
    const std::vector<Habit> habits = {
        {"nothing", [](auto&, bool) {}},
        {"loads what was saved", [](auto& engine, bool) { LoadSimulation(engine, SaveSimulation(engine)); }},
        {"saves the stock",
            [](auto& engine, bool)
            {
                misc::qdMemoryIOStream stock;
                engine.SaveStock(stock, nullptr);
            }},
        {"goes back to a restore point",
            [](auto& engine, bool)
            {
                misc::qdMemoryIOStream point;
                engine.SaveRestorePoint(point);
                point.SetPosition(0);
                engine.LoadRestorePoint(point);
            },
            false},
        {"deletes chunks that aren't there",
            [](auto& engine, bool)
            {
                EXPECT_EQ(engine.DeleteChunks({4711}), 0u);
                // This place is far above the stock, so no chunk touches it. The one in the next
                // call is in a corner that the tool doesn't reach, so the stock touches it and is
                // no chunk to be deleted. Both calls must therefore leave everything as it is.
                EXPECT_EQ(engine.DeleteChunksTouching({{39, 29, 100}}, 1), 0u);
                EXPECT_EQ(engine.DeleteChunksNotTouching({{39, 29, 1}}, 1), 0u);
            }},
        {"measures every other step",
            [](auto& engine, bool isOddStep)
            {
                engine.SetCollidingChunksEnabled(isOddStep);
                isOddStep ? engine.StartEngagementTracking(0.5f, 0, 0) : engine.StopEngagementTracking();
            }},
    };
    constexpr float kRadius = 5;
    // Less than the tolerance of 0.1, so no step on its own goes deeper than is allowed.
    constexpr float kStep = 0.03f;
    constexpr float kNotSet = 3e38f;
    VerifierUtil::qdvToolBehavior behavior;
    behavior.Flute.IsCollisionChecked = true;
    for (const auto model : kModels)
        for (const bool isRapid : {false, true})
            for (const float turn : {0.f, 0.01f})
                for (const float tolerance : {kNotSet, 0.1f})
                    for (const Habit& habit : habits)
                    {
                        MillingHost host({0, 0, 0}, {40, 30, 20}, 0.5f, model);
                        host.engine->SetNoCutHistory(!habit.hasHistory);
                        host.engine->SetCollisionTolerance(tolerance);
                        host.engine->SetRapidCollisionTolerance(tolerance);
                        host.engine->SetTool(host.MakeEndMill(2 * kRadius, 30), 0);
                        host.engine->SetToolBehavior(behavior, false);
                        host.engine->SetRapidMode(isRapid);
                        const auto getPlace = [&](int step)
                        {
                            // The depth to which the flute has passed the face at x = 0. It starts
                            // at -0.1, still outside, and becomes positive with step 4, at 0.02.
                            const float depth = kStep * static_cast<float>(step) - 0.1f;
                            // The tool also rises by 0.3 with each step and, if turn isn't zero,
                            // leans a little more, so no two steps sweep the same places.
                            return GetPlace({depth - kRadius, 15, 5 + 10 * depth}, {0, turn * depth, 1});
                        };
                        int step = 0;
                        do
                        {
                            habit.call(*host.engine, step % 2 == 1);
                            host.engine->Cut(getPlace(step), getPlace(step + 1));
                        } while (++step < 40 && host.engine->GetVerificationResult() == 0);
                        // The loop ends with the first report, or at 40 without one. A count of at
                        // most 26 means that the flute was no deeper than 0.03 * 26 - 0.1 = 0.68
                        // when it was reported.
                        EXPECT_LT(step, 27) << habit.name << ", " << model << (isRapid ? ", rapid" : "") << ", turn "
                                            << turn << ", tolerance " << tolerance;
                    }
}

TEST(Collisions, AreFoundHoweverThinAToolIsThatTurns)
{
    for (const auto model : kModels)
    {
        MillingHost host({0, 0, 0}, {40, 30, 20}, 0.5f, model);
        // Only 0.1 wide, while the host is made with 0.5, so the tool can pass between places
        // where the stock is sampled.
        host.engine->SetTool(GenericToolBuilder().Add(Verifier::qdvToolElementType::Flute, 0.05, 0, 30).Build(), 0);
        host.engine->SetRapidMode(true);
        host.engine->Cut(GetPlace({20, 10, 25}, {0, 0, 1}), GetPlace({20, 10, 15}, {0.1f, 0, 1}));
        EXPECT_EQ(host.engine->GetVerificationResult(), Result::FluteCollision) << model;
    }
}

/// The flute swings past the corner nail, which the shaft then meets.
TEST(Collisions, AShaftMayReachBelowAHeightField)
{
    using enum Verifier::qdvToolElementType;
    MillingHost host({0, 0, 0}, {24, 16, 12}, 0.5f, QDV_FM_FIELD);
    host.engine->SetRapidCollisionTolerance(0.05f);
    host.engine->SetTool(GenericToolBuilder().Add(Flute, 5, 0, 10).Add(Shaft, 4.95, 10, 18).Build(), 0);
    VerifierUtil::qdvToolBehavior behavior;
    behavior.Shaft.IsCollisionChecked = true;
    host.engine->SetToolBehavior(behavior, false);
    host.engine->Cut(GetPlace({-1, 4, 7}, {1, 0, 1}), GetPlace({20.5f, 11.5f, 4}, {1, 0, 1}));
    host.engine->SetRapidMode(true);
    // The tool lies along X now. At the end the flute covers x from 12.5 to 22.5 and the shaft
    // goes on over the end of the stock at 24. With its axis at 4.5 and a radius of 4.95 the shaft
    // reaches below the lower side at 0. That part must not count as a collision of the shaft.
    host.engine->Cut(GetPlace({20.5f, 10, 4}, {1, 0, 0}), GetPlace({12.5f, 14.5f, 4.5f}, {1, 0, 0}));
    EXPECT_EQ(host.engine->GetVerificationResult(), Result::FluteCollision);
}

TEST(Collisions, AShaftHitsTheCornerThatItsCheckedFluteMisses)
{
    VerifierUtil::qdvToolBehavior behavior;
    behavior.Flute.IsCollisionChecked = behavior.Shaft.IsCollisionChecked = true;
    // The mill's radius is 3, so here it reaches to x = 38.8, 1.2 into the stock that ends at 40.
    // From here it straightens up and moves away until it just touches that face: 43 - 3 = 40.
    // What is hit on the way belongs to both parts.
    const auto between = GetPlace({41.8f, 26, 10}, {0, 1, 2});
    for (const auto model : kModels)
    {
        MillingHost host({0, 0, 0}, {40, 30, 20}, 0.5f, model);
        host.engine->EnableVolumeTracking(false);
        host.engine->SetTool(host.MakeEndMill(6, 6), 0);
        host.engine->SetToolBehavior(behavior, false);
        host.engine->Cut(GetPlace({48, 33, 9}, {1, 0, 0}), between);
        host.engine->Cut(between, GetPlace({43, 32, 9}, {0, 0, 1}));
        EXPECT_EQ(host.engine->GetVerificationResult(), 0u + Result::FluteCollision + Result::ShaftCollision) << model;
    }
}

TEST(Collisions, ANeckFollowsItsFluteDownAHelix)
{
    using enum Verifier::qdvToolElementType;
    for (const auto model : kModels)
        for (const auto& [pitch, flags] : {std::pair(2.f, 0u), std::pair(16.f, 0u + Result::ShaftCollision)})
        {
            MillingHost host = MakeHost(model);
            host.engine->SetTool(GenericToolBuilder().Add(Flute, 5, 0, 8).Add(Shaft, 4, 8, 60).Build(), 0);
            VerifierUtil::qdvToolBehavior behavior;
            behavior.Shaft.IsCollisionChecked = true;
            host.engine->SetToolBehavior(behavior, false);
            // The helix goes 32 deep, in 16 turns or in 2. With a pitch of 2 the flute of length 8
            // passes each height four times before the neck gets there. With a pitch of 16 it is
            // through after half a turn, and the neck meets the other half of the circle uncut.
            host.engine->CircularSweepCut(host.At(38, 30, 42), 360 * 32 / pitch, {30, 30, 42}, {0, 0, 1}, -32, 0);
            EXPECT_EQ(host.engine->GetVerificationResult(), flags) << model << ' ' << pitch;
        }
}

/// The flute takes the rib away under the arbor, but only after that has passed above it.
TEST(Collisions, WhatTheFluteTakesLaterIsStillInTheWay)
{
    VerifierUtil::qdvToolBehavior behavior;
    behavior.Arbor.IsSafetyDistanceChecked = true;
    for (const auto model : kModels)
        for (const int steps : {1, 60})
            for (const auto& [distance, flags] : {std::pair(0.9f, 0u), std::pair(1.5f, 0u + Result::ArborProximity)})
            {
                MillingHost host({0, 0, 0}, {40, 4, 20}, 0.4f, model);
                host.engine->SetSafetyDistance(distance);
                // The arbor follows the flute directly. It is 30 wide and begins 10 above the tip,
                // so at 21, which is 1 above the rib. Its rim goes 12 ahead of the flute's, over
                // material that is still there. Hence 0.9 is kept and 1.5 isn't.
                host.engine->SetTool(host.MakeEndMill(6, 10, 10, 30, 4, 30), 0);
                host.engine->SetToolBehavior(behavior, false);
                std::uint32_t reported = 0;
                const auto getPlace = [steps](int i)
                { return MillingHost::At(-20 + 80 * static_cast<float>(i) / static_cast<float>(steps), 2, 11); };
                for (int i = 0; i < steps; ++i)
                {
                    host.engine->Cut(getPlace(i), getPlace(i + 1));
                    // In many short steps only some come too close, so their flags are gathered.
                    // The sum must be the same as for the one long move.
                    reported |= host.engine->GetVerificationResult();
                }
                EXPECT_EQ(reported, flags) << "in " << steps << " steps on model " << model;
            }
}

TEST(Collisions, AMeshedShaftIsNotTooCloseToWhatItsWiderFluteCovers)
{
    using enum Verifier::qdvToolElementType;
    const cadcam::qdMeshSolidDefinition<double> shaft(cadcam::MakeBox<double>({-3, -3, 0}, {3, 3, 20}));
    const cadcam::qdMeshSolidDefinition<double> flute(cadcam::MakeBox<double>({-3, -3, 0}, {3, 3, 1}));
    // The flute is wider than the box on it: a corner of the box is 3 * sqrt(2) = 4.24 from the
    // axis, the flute's rim 7. The floor that the flute cuts is only 1 below the shaft, but it is
    // covered by the flute and doesn't count. What counts is beyond the rim, at least 2.76 away,
    // so 2 is kept and 5 isn't.
    const auto onWideFlute = GenericToolBuilder().Add(Flute, 7, 0, 1).Add(Shaft, shaft, 1).Build();
    // Here the shaft is as wide as the flute, so the top of the stock begins right beside it, 0.8
    // below its edge. That violates 1.2.
    const auto onSquareFlute = GenericToolBuilder().Add(Flute, flute, 0).Add(Shaft, 3, 1, 20).Build();
    VerifierUtil::qdvToolBehavior behavior;
    behavior.Shaft.IsSafetyDistanceChecked = true;
    for (const auto model : kModels)
        for (const auto& [tool, distance, flags] :
            {std::tuple(onWideFlute, 2.f, 0u), std::tuple(onWideFlute, 5.f, 0u + Result::ShaftProximity),
                std::tuple(onSquareFlute, 1.2f, 0u + Result::ShaftProximity)})
        {
            MillingHost host = MakeHost(model);
            host.engine->SetSafetyDistance(distance);
            host.engine->SetTool(tool, 0);
            host.engine->SetToolBehavior(behavior, false);
            ExpectFlags(*host.engine, {{"over the top", false, {-10, 30, 39.8f}, {110, 30, 39.8f}, flags}});
        }
}

TEST(Collisions, AHolderIsTooCloseToWhatOnlyAWiderArborCovers)
{
    using enum Verifier::qdvToolElementType;
    VerifierUtil::qdvToolBehavior behavior;
    behavior.Holder.IsSafetyDistanceChecked = true;
    for (const auto model : kModels)
    {
        MillingHost host = MakeHost(model);
        host.engine->SetSafetyDistance(2);
        host.engine->SetTool(
            GenericToolBuilder().Add(Flute, 2, 0, 3).Add(Arbor, 4, 3, 5).Add(Holder, 2, 5, 20).Build(), 0);
        host.engine->SetToolBehavior(behavior, false);
        // At the end the arbor is at 39.5, half a millimetre in the stock, and the holder at 41.5,
        // so 1.5 above it. The arbor covers that material but doesn't cut it, so it can't excuse
        // the holder the way a wider flute would. The arbor isn't checked itself, so only the
        // holder is reported.
        ExpectFlags(
            *host.engine, {{"down into the top", false, {50, 30, 50}, {50, 30, 36.5f}, Result::HolderProximity}});
    }
}

/// The rim of a holder passes the upper edge of the stock, as far aside as above.
TEST(Collisions, DistancesAreMeasuredStraightFromRimToEdge)
{
    VerifierUtil::qdvToolBehavior behavior;
    behavior.Holder.IsSafetyDistanceChecked = true;
    for (const auto model : kModels)
        for (const auto& [gap, flags] : {std::pair(1.5f, 0u + Result::HolderProximity), std::pair(2.3f, 0u)})
        {
            MillingHost host({0, 0, 0}, {40, 30, 20}, 0.5f, model);
            host.engine->SetSafetyDistance(3);
            host.engine->SetTool(host.MakeEndMill(2, 40, 60, 2, 4, 20), 0);
            host.engine->SetToolBehavior(behavior, false);
            // The holder has radius 10 and begins 64 above the tip. These values put its rim at 40
            // + gap in x and 20 + gap in z, so the straight distance to the edge is gap * sqrt(2):
            // 2.12 violates the 3, and 3.25 keeps it. Measured along one axis, 2.3 would be too
            // close as well.
            const float x = 40 + 10 + gap;
            const float z = 20 + gap - 64;
            ExpectFlags(*host.engine, {{"beside the edge", false, {x, 10, z}, {x, 20, z}, flags}});
        }
}

/// Otherwise this takes minutes.
TEST(Collisions, TiltingToolsAreCheckedAtAnyDistance)
{
    using enum Verifier::qdvToolElementType;
    const cadcam::qdMeshSolidDefinition<double> mesh(cadcam::MakeBox<double>({-3, -3, 0}, {3, 3, 20}));
    const auto withMesh = GenericToolBuilder().Add(Flute, 5, 0, 10).Add(Shaft, mesh, 10).Build();
    const auto revolved = GenericToolBuilder().Add(Flute, 5, 0, 10).Add(Shaft, 3, 10, 30).Build();
    VerifierUtil::qdvToolBehavior behavior;
    behavior.Shaft.IsSafetyDistanceChecked = true;
    const auto tilted = MATH::Quaternion<float>::FromAxisAngle(30, {0, 1, 0});
    for (const auto model : kModels)
        for (const auto& tool : {withMesh, revolved})
            for (const auto& [distance, flags] : {std::pair(15.f, 0u), std::pair(25.f, 0u + Result::ShaftProximity),
                     std::pair(10000.f, 0u + Result::ShaftProximity)})
            {
                MillingHost host = MakeHost(model);
                host.engine->SetSafetyDistance(distance);
                host.engine->SetTool(tool, 0);
                host.engine->SetToolBehavior(behavior, false);
                // While it tilts by 30 degrees, the lowest edge of the shaft comes down to 50 +
                // 8.66 - 1.5 = 57.2, still more than 15 above the stock. The distance of 10000 is
                // far larger than stock and tool, so the effort must not grow with it.
                host.engine->Cut(host.At(20, 30, 50), {{60, 30, 50}, tilted}); // the shaft stays 20 above the stock
                EXPECT_EQ(host.engine->GetVerificationResult(), flags) << model << ' ' << distance;
            }
}

/// A lying tool goes ahead with its holder, which cuts what the flute would cut later. Neither end is the upper one.
TEST(Collisions, CountForThePartThatComesFirst)
{
    for (const float lean : {-1e-5f, 0.f, 1e-5f})
    {
        MillingHost host = MakeHost(QDV_FM_FIELD);
        host.engine->SetTool(host.MakeEndMill(6, 10, 30, 5, 4, 5), 0);
        VerifierUtil::qdvToolBehavior behavior;
        behavior.Holder.RemovesMaterial = true;
        behavior.Holder.IsCollisionChecked = true;
        host.engine->SetToolBehavior(behavior, false);
        // The axis points along the move, so the holder, which begins 34 behind the tip in tool
        // terms, is the part in front. The tiny leans to both sides of level make sure that the
        // order isn't decided by which end is higher.
        const auto lying = MATH::Quaternion<float>::FromDirection({1, 0, lean});
        host.engine->Cut({{-70, 30, 36}, lying}, {{100, 30, 36}, lying});
        EXPECT_EQ(host.engine->GetVerificationResult(), Result::HolderCollision) << lean;
    }
}

/// The tolerance of feed moves forgives the hole's wall, which is 0.2 too narrow, but nothing beside the axis.
TEST(Collisions, RapidMovesMayEnterAHoleThatIsHardlyTooNarrow)
{
    const struct
    {
        const char* name;
        MillingHost::Point from;
        float lean; ///< at the end
        // The hole is 9.6 wide and the tool 10. Entering aslant from x = 49, the tool is still 0.6
        // aside at the top of the stock. Leaning by 0.015 it is 0.22 aside there at the end, 15
        // above the tip. The lean of 1e-6 is mere rounding and must count as upright.
        std::uint32_t flags;
    } kCases[] = {{"along its axis", {50, 30, 50}, 0, 0}, {"standing in it", {50, 30, 25}, 0, 0},
        {"with a rounded axis", {50, 30, 50}, 1e-6f, 0}, {"aslant", {49, 30, 50}, 0, Result::FluteCollision},
        {"turning", {50, 30, 50}, 0.015f, Result::FluteCollision}};
    for (const auto model : kModels)
        for (const auto& [name, from, lean, flags] : kCases)
        {
            MillingHost host = MakeHost(model);
            host.engine->SetTool(host.MakeEndMill(9.6, 30), 0);
            host.engine->Cut(host.At(50, 30, 50), host.At(50, 30, 20));
            host.engine->SetTool(host.MakeEndMill(10, 30), 1);
            // Set only after the hole is drilled, so they hold for the rapid moves alone. The wall
            // in the way is 0.2 thick: within the feed tolerance, far outside the rapid one.
            host.engine->SetCollisionTolerance(0.5f);
            host.engine->SetRapidCollisionTolerance(0.01f);
            host.engine->SetRapidMode(true);
            // Ends 5 above the floor of the hole, so only its wall can be hit. In the case that
            // stands in it, both ends are the same and the tool doesn't move.
            host.engine->Cut({from, {}}, {{50, 30, 25}, MATH::Quaternion<float>::FromDirection({lean, 0, 1})});
            EXPECT_EQ(host.engine->GetVerificationResult(), flags) << name << " on model " << model;
        }
}

/// The tolerance of feed moves forgives nothing in front of the tool.
TEST(Collisions, RapidMovesMayNotRunIntoAFace)
{
    constexpr auto kMetric = MillingHost::kMetric;
    const auto engraver = misc::MakeAutoPointer<cadcam::qdChamferMill>(0., cadcam::MakeCylinderHolder(40, 50, kMetric),
        50, 40, cadcam::MakeCylinderArbor(10, 5, kMetric), 0., 15., 10., cadcam::qdCornerRadiusType::None, kMetric);
    for (const auto model : kModels)
        for (const MillingHost::Tool& tool : {MillingHost::MakeEndMill(10, 30), MillingHost::Tool(engraver)})
            for (const float depth : {0.005f, 0.1f})
            {
                MillingHost host = MakeHost(model);
                host.engine->SetTool(tool, 0);
                host.engine->SetCollisionTolerance(0.5f);
                host.engine->SetRapidCollisionTolerance(0.01f);
                host.engine->SetRapidMode(true);
                host.engine->Cut(host.At(50, 30, 50), host.At(50, 30, 40 - depth));
                // A depth of 0.005 is within the rapid tolerance and 0.1 is not. Only the feed
                // tolerance of 0.5 would cover that, and it must not be used for a face that the
                // tool runs into. A pointed tool touches it with hardly any area and must be found
                // all the same.
                EXPECT_EQ(host.engine->GetVerificationResult(), depth > 0.01f ? 0u + Result::FluteCollision : 0u)
                    << model;
            }
}

/// Where its tip is as deep as before, its ledge must not count as deeper.
TEST(Collisions, StepDrillsMayReturnToTheEndOfTheirHole)
{
    constexpr auto kMetric = MillingHost::kMetric;
    // Half of the profile, as radius and height: a pointed tip up to radius 3, then at height 10 a
    // ledge out to radius 6. With the tip at 20 the ledge stands at 30, so the hole has two
    // floors.
    const cadcam::qdTPoint2d<double> outline[] = {{0, 0}, {3, 4}, {3, 10}, {6, 10}, {6, 60}};
    const auto drill = misc::MakeAutoPointer<cadcam::qdGenericRevolvedTool>(cadcam::MakeCylinderHolder(50, 30, kMetric),
        cadcam::MakeCylinderArbor(12, 4, kMetric), cadcam::qdNonCuttingPartDefinition<double>(kMetric),
        cadcam::qdCuttingPartDefinition<double>(cadcam::MakeRevolvedSolidFromPoints(outline, kMetric)), kMetric);
    for (const auto model : kModels)
    {
        MillingHost host = MakeHost(model);
        host.engine->SetCollisionTolerance(0.1f);
        host.engine->SetRapidCollisionTolerance(0.001f);
        host.engine->SetTool(drill, 0);
        host.engine->Cut(host.At(50, 30, 50), host.At(50, 30, 20));
        host.engine->SetRapidMode(true);
        // The same way again at rapid speed, with only 0.001 allowed. Both floors have to be
        // recognised as cut to exactly this depth.
        host.engine->Cut(host.At(50, 30, 50), host.At(50, 30, 20));
        EXPECT_EQ(host.engine->GetVerificationResult(), 0u) << model;
    }
}

/// A core drill has gone around it on a helix.
TEST(Collisions, RapidMovesMayNotTouchACoreThatWasLeftStanding)
{
    // Half of the profile: a ring from radius 12 to 16 that is open below, closed by a disc from
    // height 30 up. Circling with a radius of 1 leaves a core of radius 11.
    const std::vector<cadcam::qdTPoint2d<double>> outline{{0, 30}, {12, 30}, {12, 0}, {16, 0}, {16, 60}, {0, 60}};
    const cadcam::qdRevolvedSolidDefinition<double> crown(cadcam::qd2dPolyLine<double>(outline), MillingHost::kMetric);
    VerifierUtil::qdvToolBehavior behavior;
    // Needed for the hollow to count. Without it the ring would cut like a full cylinder, and
    // there would be no core to hit.
    behavior.Flute.SimulateHoles = true;
    for (const auto model : {QDV_FM_EXTFIELD, QDV_FM_DEXELBLOCK})
    {
        MillingHost host({0, 0, 0}, {1000, 60, 40}, 1, model); // where arcs may be out of place by a tenth
        host.engine->SetToolBehavior(behavior, false);
        host.engine->SetTool(GenericToolBuilder().Add(Verifier::qdvToolElementType::Flute, crown, 0).Build(), 0);
        // Ten turns of radius 1, going down 20. The hollow is 30 high, so its ceiling stays 10
        // above the core, whose top remains at 40.
        host.engine->CircularSweepCut(host.At(51, 30, 40), 3600, {50, 30, 40}, {0, 0, 1}, -20, 0);
        host.engine->SetTool(host.MakeEndMill(8, 60), 1);
        host.engine->SetRapidMode(true);
        // Goes 0.05 into the top of the core. That is less than arcs may be out of place here, and
        // it lies within the outline of the helix, but this face was not made by an arc.
        host.engine->Cut(host.At(50, 30, 60), host.At(50, 30, 39.95f));
        EXPECT_NE(host.engine->GetVerificationResult(), 0u) << model;
    }
}

/// What the machine has travelled before a cut doesn't count after it, though the cut ends where the travel did.
TEST(Collisions, AMachineAcceleratesAnewAfterEachCut)
{
    for (const auto model : kModels)
    {
        MillingHost host = MakeHost(model);
        host.engine->SetRapidAccelerationTolerance(5);
        host.engine->SetTool(host.MakeEndMill(10, 30), 0);
        // The rapid moves there and back add up to 60, far more than the allowance of 5, and they
        // end at the same point as the later cut. The last move goes 4 into the wall. It is free
        // only if the count starts anew after the cut.
        ExpectFlags(*host.engine,
            {{"slot", false, {-10, 30, 20}, {50, 30, 20}}, {"back", true, {50, 30, 20}, {20, 30, 20}},
                {"there again", true, {20, 30, 20}, {50, 30, 20}}, {"cut", false, {50, 30, 20}, {55, 30, 20}},
                {"back", false, {55, 30, 20}, {50, 30, 20}}, {"aside", true, {50, 30, 20}, {50, 34, 20}}});
    }
}

/// The machine may travel 5 from the end of each cut. Places with three decimals make that 5.0007.
TEST(Collisions, AMachineAcceleratesFromMoveToMove)
{
    for (const auto model : kModels)
    {
        MillingHost host = MakeHost(model);
        host.engine->SetRapidAccelerationTolerance(5);
        host.engine->SetTool(host.MakeEndMill(10, 30), 0);
        // The allowance is used up by travel: 2, then 4, then 6, which is too far. A new slot
        // starts the count again. After a rapid move elsewhere the tool no longer goes on from the
        // end of its cut, so the next step is reported although it would only make 4. The last
        // move is 3.536 * sqrt(2) = 5.0007 long, and that excess is rounding.
        ExpectFlags(
            *host.engine, {{"slot", false, {-10, 30, 20}, {50, 30, 20}}, {"on", true, {50, 30, 20}, {52, 30, 20}},
                              {"further", true, {52, 30, 20}, {54, 30, 20}},
                              {"too far", true, {54, 30, 20}, {56, 30, 20}, Result::FluteCollision},
                              {"another slot", false, {-10, 10, 20}, {50, 10, 20}},
                              {"on", true, {50, 10, 20}, {52, 10, 20}}, {"elsewhere", true, {20, 10, 20}, {30, 10, 20}},
                              {"on after that", true, {52, 10, 20}, {54, 10, 20}, Result::FluteCollision},
                              {"the last slot", false, {-10, 50, 20}, {50, 50, 20}},
                              {"aslant", true, {50, 50, 20}, {53.536f, 46.464f, 20}}});
    }
}

/// What the tolerance forgives stays until the tool has left. Otherwise short moves could go ever deeper.
TEST(Collisions, AreFoundInEachStepOfACheckedFlute)
{
    VerifierUtil::qdvToolBehavior behavior;
    behavior.Flute.IsCollisionChecked = true;
    for (const auto model : kModels)
        for (const bool isRound : {false, true})
        {
            MillingHost host({0, 0, 0}, {40, 30, 20}, 1, model);
            host.engine->SetCollisionTolerance(1);
            host.engine->SetTool(isRound ? host.MakeBallMill(8) : host.MakeEndMill(8, 40), 0);
            host.engine->SetToolBehavior(behavior, false);
            // Each step of 0.5 is only half of the tolerance, so none of them could exceed it
            // alone. All sixteen must be reported, because what was forgiven before is still
            // standing and adds up.
            for (float y = 0; y < 8; y += 0.5f)
            {
                host.engine->Cut(host.At(27, y, 11), host.At(27, y + 0.5f, 11));
                EXPECT_EQ(host.engine->GetVerificationResult(), Result::FluteCollision)
                    << (isRound ? "ball mill" : "end mill") << " from " << y << " on model " << model;
            }
        }
}

/// A mill goes down into the floor of a wide hole. Its arbor, which cuts as well, stays above the floor.
TEST(Collisions, SeeTheFloorBelowPartsThatCutFurtherUp)
{
    MillingHost host({0, 0, 0}, {80, 40, 40}, 1);
    host.engine->SetTool(host.MakeEndMill(13, 30), 0);
    // Opens a hole of radius 6.5 with its floor at 20.
    host.engine->Cut(host.At(45, 15, 50), host.At(45, 15, 20));
    // The flute has radius 2 and ends at 10, where an arbor of radius 6 begins. Seen from above,
    // the arbor covers all that the flute does.
    host.engine->SetTool(host.MakeEndMill(4, 10, 10, 12, 4, 20), 1);
    VerifierUtil::qdvToolBehavior behavior;
    behavior.Flute.IsSafetyDistanceChecked = true;
    behavior.Arbor.RemovesMaterial = true;
    behavior.Arbor.IsCollisionChecked = true;
    host.engine->SetToolBehavior(behavior, false);
    host.engine->SetSafetyDistance(1);
    // The flute is 4.5 from the wall, so only the floor can be too close: the tip ends 1 below it.
    // The arbor ends at 29 and cuts nothing there, so it must not hide the floor.
    ExpectFlags(*host.engine, {{"down", false, {45, 15, 45}, {45, 15, 19}, Result::FluteProximity}});
}

TEST(Collisions, RapidFlutesCutTheFilmsThatTheyPass)
{
    MillingHost host = MakeHost(QDV_FM_EXTFIELD);
    // The two boxes reach beyond the stock on all sides and take all above 5 except what lies
    // between 20 and 20.02. That leaves a free film of 0.02.
    for (const auto& [low, high] : {std::pair(5.f, 20.f), std::pair(20.02f, 45.f)})
        host.engine->BooleanSubtract(misc::MakeAutoPointer<cadcam::FloatMesh>(
            cadcam::MakeBox(MillingHost::Point{-5, -5, low}, MillingHost::Point{105, 65, high})));
    host.engine->SetTool(host.MakeEndMill(20, 30), 0);
    // The result is dropped: it takes the volume of the boxes out of the account, so that the next
    // call counts the rapid move alone.
    host.TakeFall();
    ExpectFlags(*host.engine, {{"through the film", true, {-20, 30, 10}, {120, 30, 10}, 0}});
    // The tool is 20 wide and crosses 100 of stock, so 40 of the film must be gone, although the
    // move reports nothing.
    EXPECT_NEAR(host.TakeFall(), 100 * 20 * 0.02, 2);
}

/// The holder passes 10 above the stock.
TEST(Collisions, DistancesFromTheSettingsHoldForTheNextMoveAndEndWithTheSetting)
{
    MillingHost host({0, 0, 0}, {40, 30, 20}, 1, VerifierUtil::QDV_FM_DEXELBLOCK);
    // The holder begins at 20 + 5 = 25, so at 30 when the tip is at 5, and the stock ends at 20.
    // The distance of 12 is violated.
    host.engine->SetTool(host.MakeEndMill(8, 10, 20, 8, 5, 30), 0);
    VerifierUtil::qdvToolBehavior behavior;
    behavior.Holder.IsSafetyDistanceChecked = true;
    host.engine->SetToolBehavior(behavior, false);
    const auto cutAt = [&](float y)
    {
        host.engine->Cut(host.At(-10, y, 5), host.At(50, y, 5));
        return host.engine->GetVerificationResult();
    };
    // Each pass has a row of its own, 10 beside the last, so it cuts fresh material and doesn't
    // profit from the one before.
    EXPECT_EQ(cutAt(5), 0u);
    {
        const Switched distance(*host.engine, "HolderSafetyDistance", "12");
        EXPECT_EQ(cutAt(15), VerifierUtil::VerificationResult::HolderProximity);
    }
    EXPECT_EQ(cutAt(25), 0u);
}

/// Flutes up to 10, a shaft up to 30, an arbor up to 40, then the holder; all 10 wide. A tolerance of 0.5 must not open
/// the joints between them.
TEST(Collisions, AreFoundWherePartsOfTheToolJoin)
{
    const struct
    {
        const char* name;
        float thickness;
        float tip; ///< above the stock's lower side
        // In the first case only 0.4 of the stock is beside the shaft, the rest beside the flutes.
        // In the others the rib lies half on each side of a joint: from 29.8 to 30.2 or from 39.8
        // to 40.2 along the tool.
        std::uint32_t flags;
    } kCases[] = {{"0.4 above the flutes", 10.4f, 0, Result::ShaftCollision},
        {"a rib where the arbor begins", 0.4f, -29.8f, Result::ShaftCollision | Result::ArborCollision},
        {"a rib where the holder begins", 0.4f, -39.8f, Result::ArborCollision | Result::HolderCollision}};
    for (const auto model : {QDV_FM_FIELD, QDV_FM_DEXELBLOCK})
        for (const auto& [name, thickness, tip, flags] : kCases)
        {
            SCOPED_TRACE(testing::Message() << name << " on model " << model);
            MillingHost host({0, -20, 0}, {20, 20, thickness}, 0.25f, model);
            host.engine->SetTool(host.MakeEndMill(10, 10, 30, 10, 10, 10), 1);
            VerifierUtil::qdvToolBehavior behavior;
            behavior.Shaft.IsCollisionChecked = behavior.Arbor.IsCollisionChecked = true;
            behavior.Holder.IsCollisionChecked = true;
            host.engine->SetToolBehavior(behavior, false);
            host.engine->SetCollisionTolerance(0.5f);
            // Stops with the axis at -1, so the tool of radius 5 reaches 4 into the stock.
            host.engine->Cut(host.At(-20, 0.1f, tip), host.At(-1, 0.1f, tip));
            // One of the flags is enough. A rib across a joint may be charged to either part, but
            // not to none of them.
            EXPECT_NE(host.engine->GetVerificationResult() & flags, 0u);
        }
}

TEST(Collisions, AShaftThatBeginsWhereTheStockEndsMayPass)
{
    for (const auto model : kModels)
        for (const float z : {8.1f, 12.3f, 17.7f, 23.6f})
        {
            MillingHost host = MakeHost(model);
            // The flute is exactly long enough to end at the top of the stock, whatever z is. The
            // odd values make z + (40 - z) a matter of rounding, and the shaft must not seem to
            // begin a trifle below the surface.
            host.engine->SetTool(host.MakeEndMill(10, 40 - z, 60, 10, 4, 50), 0);
            VerifierUtil::qdvToolBehavior behavior;
            behavior.Shaft.IsCollisionChecked = true;
            host.engine->SetToolBehavior(behavior, false);
            ExpectFlags(*host.engine, {{"slot", false, {-10, 30, z}, {80, 30, z}}});
            for (const float angle : {1e-4f, 0.02f})
                for (const float depth : {z, z - 5}) // the second time in a film that the flute has left
                {
                    // At 0.02 degrees the rim of a shaft of radius 5 dips by 0.0017 below the top.
                    // That is thin enough to be a film and must not be reported.
                    const auto askew = MATH::Quaternion<float>::FromAxisAngle(angle, {1, 0, 0});
                    // At y = 15 the tool is clear of the slot at 30, whose wall is at 25. So it
                    // cuts fresh material the first time and passes its own slot 5 deeper the
                    // second.
                    host.engine->Cut({{-10, 15, depth}, askew}, {{80, 15, depth}, askew});
                    EXPECT_EQ(host.engine->GetVerificationResult(), 0u) << model << ", " << depth << ", " << angle;
                }
        }
}

TEST(Collisions, AreAsFineWithRoomForMaterialToCome)
{
    MillingHost host({0, 0, 0}, {100, 100, 50}, 5, QDV_FM_DEXELBLOCK);
    // The stock itself stays 100 long, but the room reserved for it is 5000. An accuracy taken
    // from that room would be much too coarse for the cut below.
    host.engine->SetStockCube({0, 0, 0}, {100, 100, 50}, {0, 0, 0}, {5000, 100, 50});
    host.engine->SetCollisionTolerance(0.01f);
    host.engine->SetTool(host.MakeEndMill(10, 30), 1);
    VerifierUtil::qdvToolBehavior behavior;
    behavior.Flute = {.IsCollisionChecked = true};
    host.engine->SetToolBehavior(behavior, false);
    // The tool goes 0.03 deep, three times the tolerance of 0.01, while the host is made with 5.
    ExpectFlags(*host.engine, {{"0.03 deep", false, {-10, 50, 49.97f}, {110, 50, 49.97f}, Result::FluteCollision}});
}

/// Unless only what collides is to be marked, that holds for all that the tool has cut in the move.
TEST(Collisions, AreToldByAPickOfTheirTrace)
{
    for (const bool isRapid : {false, true})
        for (const bool isMarkedAlone : {false, true})
        {
            MillingHost host({0, 0, 0}, {60, 60, 40}, 1, QDV_FM_DEXELBLOCK);
            host.engine->SetMarkCollidingElementsOnly(isMarkedAlone);
            host.engine->SetTool(host.MakeEndMill(10, 10), 0); // the holder reaches 6 into the stock
            VerifierUtil::qdvToolBehavior behavior;
            behavior.Holder.IsCollisionChecked = true;
            host.engine->SetToolBehavior(behavior, false);
            host.engine->SetRapidMode(isRapid);
            host.engine->Cut(host.At(-40, 30, 0), host.At(100, 30, 0));
            bool isCut = false;
            bool isCollision = false;
            // The picked point is in the middle of the slot, 5 from either wall and at a height
            // where the flute ends and the shaft begins, far below the holder at 34. So what is
            // found there was not cut by the part that collides.
            host.engine->SelectSurfaceInfo3d({30, 30, 10}, nullptr, nullptr, nullptr, nullptr, nullptr, nullptr, &isCut,
                &isCollision, nullptr, nullptr, nullptr, 6);
            EXPECT_TRUE(isCut);
            // At rapid speed the flute collides too, so the mark is right either way. In a feed
            // move only the holder does, and this place is marked only if a collision counts for
            // all of the move's trace.
            EXPECT_EQ(isCollision, isRapid || !isMarkedAlone);
        }
}
} // namespace
