#include "foundation/streams/qdMemoryIOStream.h"
#include "qdVerifierUtil/src/interface/qdExperimentalMethods.h"
#include "tests/api/MillingHost.h"
#include "tests/api/SaveSimulation.h"
#include "tests/api/Switched.h"
#include "tests/foundation/streams/StreamTesting.h"
#include "tests/meshes/MeshTesting.h"
#include "tests/qdVerifierCore/src/tooltraces/GenericToolBuilder.h"
#include "tools/parts/qdMeshSolidDefinition.h"
#include "tools/turning/inserts/qdGrooveTurningTool.h"

#include <gtest/gtest.h>

#include <numeric>
#include <set>
#include <thread>

namespace
{
constexpr VerifierUtil::WorkpieceRepresentations kModels[] = {
    VerifierUtil::QDV_FM_FIELD, VerifierUtil::QDV_FM_EXTFIELD, VerifierUtil::QDV_FM_DEXELBLOCK};

using Engine = qdKinetraVerifier;

auto MakeMesh(const MillingHost::Point& corner, const MillingHost::Point& oppositeCorner)
{
    return misc::MakeAutoPointer<cadcam::qdTMesh<float>>(cadcam::MakeBox(corner, oppositeCorner));
}

/// Replays a whole log.
std::vector<std::string> Play(Engine& engine, std::string log)
{
    misc::qdMemoryIOStream stream;
    stream.Attach(log.data(), log.size());
    engine.OpenPlayer(stream);
    std::vector<std::string> steps;
    for (misc::qdstring text = engine.PlayNextStep(); !text.empty(); text = engine.PlayNextStep())
        steps.push_back(text.ToUtf8());
    EXPECT_FALSE(engine.IsPlaying());
    return steps;
}

/// The log of what the host does.
template <class Action>
std::string Record(Engine& engine, const Action& action)
{
    misc::qdMemoryIOStream stream;
    engine.StartRecord(stream);
    action();
    engine.StopRecord();
    return GetContent(stream);
}

/// A job that uses most of what the interface has.
void Work(Engine& engine)
{
    const auto At = &MillingHost::At;
    engine.SetTarget(MakeMesh({2, 2, 0}, {58, 38, 12}), false);
    engine.SetTools({{MillingHost::MakeEndMill(10, 20), 3}, {MillingHost::MakeEndMill(6, 12), 4}});
    engine.SetCurrentCutTool(1);
    engine.SetOperation(5);
    engine.SetMoveID(17.5f);
    engine.SetMoveDescription(L"Fräsen");
    engine.SetSafetyDistance(0.5f);
    engine.Cut(At(-10, 10, 16), At(70, 10, 16));
    engine.SetCurrentCutTool(0);
    engine.CircularCut(At(40, 20, 14), At(20, 20, 14), {30, 20, 14}, {0, 0, 1});
    engine.CircularSweepCut(At(35, 20, 12), 720, {30, 20, 12}, {0, 0, -1}, 2, 1);
    engine.SetToolColor(1, 0.5f, 0.25f, 1);
    engine.BufferedCut(At(-10, 30, 15), At(70, 30, 15));
    engine.BufferMove(VerifierUtil::qdCircularMove(At(40, 30, 13), At(20, 30, 13), {30, 30, 13}, {0, 0, 1}));
    std::vector<VerifierUtil::VerificationResult> results;
    engine.SimulateBufferedCuts(results);

    const int clamp = engine.AddCollisionMesh(MakeMesh({0, 0, 0}, {5, 5, 5}), {3, 1}, At(30, 0, 18));
    engine.SetSafetyDistances(clamp, {2, 1});
    if (engine.GetDataModel() != VerifierUtil::QDV_FM_FIELD)
        engine.CheckCollisionMeshes();
    engine.MoveCollisionMesh(clamp, At(30, 50, 0));

    engine.SetRapidMode(true);
    engine.SimulateMove(VerifierUtil::qdLinearMove(At(0, 0, 30), At(60, 40, 10)));
    engine.SetRapidMode(false);
    VerifierUtil::qdMotions motions;
    motions.toolMotions.Set(0, {{At(0, 0, 12), At(0, 40, 12), At(10, 40, 12)}, false});
    VerifierUtil::qdSimulateMotionResults motionResults;
    engine.SimulateMotion(motions, {}, motionResults);

    engine.SetDrawMode(VerifierUtil::WDM_DEVIATION);
    engine.GetColorScheme(VerifierUtil::WDM_DEVIATION)->Add(0.25f, 1, 0, 1);
    engine.GetColorScheme(VerifierUtil::WDM_DEVIATION)->ScaleValues(2);
    engine.SetSectionPlane({0, 0, 1}, 5, true);
    engine.SetCollisionColor(0, 1, 0, 0.5f);
    VerifierUtil::RenderOptions options;
    options.ReduceTVertices = true;
    engine.SetRenderOptions(options);
    engine.GetGougeList();
    VerifierUtil::qdvExperimentalSettings settings;
    settings.m_treatBooleanAsToolOperation = true;
    settings.m_meshCuttingMaxStepAngle = 2;
    engine.SetExperimentalSettings(settings);

    if (engine.GetDataModel() != VerifierUtil::QDV_FM_DEXELBLOCK)
        return;
    const misc::qdstring point = engine.GetExperimentalMethods().CreateRestorePoint();
    engine.Cut(At(0, 5, 8), At(60, 5, 8));
    engine.GetExperimentalMethods().Restore(point);
    engine.BooleanSubtract(MakeMesh({50, 30, -1}, {70, 50, 30}));
    engine.BooleanUnify(MakeMesh({50, 35, 5}, {55, 40, 10}));
    engine.SetTurningRotaryAxis(VerifierUtil::Z_AXIS);
    engine.SetTurningSpindleMode(VerifierUtil::TURNING_SPINDLE_ON);
    engine.Cut(At(25, 0, 25), At(25, 0, 10));
    engine.DeleteChunksTouching({{59, 1, 1}}, 1);
}

/// What the engine answers, as far as no saved state has it.
std::vector<float> Ask(Engine& engine)
{
    std::vector<float> answers;
    engine.GetRemovedVolumes(answers);
    std::vector<VerifierUtil::MeshCollisionReport> collisions;
    engine.GetCollidingMeshes(collisions);
    for (const VerifierUtil::MeshCollisionReport& report : collisions)
        answers.push_back(report.x);
    for (const VerifierUtil::GougeReport& gouge : engine.GetGougeList())
        answers.push_back(gouge.deviation);
    VerifierUtil::VerificationResult result;
    engine.GetVerificationResult(result);
    answers.push_back(result.moveId);
    answers.push_back(static_cast<float>(result.collisionFlags));
    answers.push_back(engine.GetCurrentStockVolume());
    VerifierUtil::qdvExperimentalSettings settings;
    engine.GetExperimentalSettings(settings);
    answers.push_back(settings.m_treatBooleanAsToolOperation);
    answers.push_back(settings.m_meshCuttingMaxStepAngle);
    return answers;
}

TEST(Recording, ReplaysAWholeJobToTheSameState)
{
    for (const auto model : kModels)
    {
        SCOPED_TRACE(model);
        MillingHost host({0, 0, 0}, {60, 40, 20}, 1, model);
        const std::string log = Record(*host.engine, [&] { Work(*host.engine); });
        MillingHost other;
        Play(*other.engine, log);
        EXPECT_EQ(SaveSimulation(*other.engine), SaveSimulation(*host.engine));
        EXPECT_EQ(Ask(*other.engine), Ask(*host.engine));
    }
}

/// The calls that a log names, without their numbers and without the two that every log starts with.
std::vector<std::string> GetCalls(std::string log)
{
    MillingHost host;
    std::vector<std::string> steps = Play(*host.engine, std::move(log));
    steps.erase(steps.begin(), steps.begin() + std::min<std::size_t>(2, steps.size()));
    for (std::string& step : steps)
        step.erase(0, step.find(": ") + 2);
    return steps;
}

TEST(Recording, StartsInTheMiddleOfAJob)
{
    MillingHost host({0, 0, 0}, {30, 20, 10}, 1, VerifierUtil::QDV_FM_DEXELBLOCK);
    Engine& engine = *host.engine;
    engine.SetTools({{MillingHost::MakeEndMill(10, 20), 3}, {MillingHost::MakeEndMill(6, 12), 4}});
    engine.Cut(host.At(0, 0, 8), host.At(30, 0, 8));
    engine.SetCurrentCutTool(1);
    engine.SetMoveID(5);
    engine.BufferedCut(host.At(0, 15, 5), host.At(30, 15, 5));
    engine.SetTurningSpindleMode(VerifierUtil::TURNING_SPINDLE_ON); // holds only for those behind it
    const std::string log = Record(engine,
        [&]
        {
            std::vector<VerifierUtil::VerificationResult> results;
            engine.BufferedCut(host.At(0, 5, 6), host.At(30, 5, 6));
            engine.SimulateBufferedCuts(results);
            EXPECT_EQ(results.size(), 2u);
        });
    MillingHost other;
    other.engine->SetMoveID(99);
    Play(*other.engine, log);
    EXPECT_EQ(SaveSimulation(*other.engine), SaveSimulation(engine));
}

/// The engine keeps them once, and a call of the host names each.
TEST(Recording, KeepsToolsOnceThatTheHostSetsAgain)
{
    for (const bool isFromStart : {true, false})
    {
        MillingHost host({0, 0, 0}, {60, 30, 20}, 1);
        Engine& engine = *host.engine;
        const MillingHost::Tool mill = MillingHost::MakeEndMill(10, 20);
        const MillingHost::Tool other = MillingHost::MakeEndMill(10, 20); // equal, but not the same
        const auto work = [&]
        {
            for (const std::uint64_t tool : {0, 1})
            {
                engine.SetTools({{mill, 11}, {other, 12}});
                engine.SetCurrentCutTool(tool);
                engine.Cut(host.At(0, 15, 15 - 2.0f * tool), host.At(60, 15, 15 - 2.0f * tool));
            }
        };
        if (!isFromStart)
            work();
        const std::string log = Record(engine,
            [&]
            {
                work();
                engine.SetTools({{other, 11}, {mill, 12}});
                engine.SetTool(mill, 13);
                engine.SetTool(mill, 13);
                engine.SetTool(other, 13);
                std::vector<std::int32_t> ids;
                engine.GetExperimentalMethods().GetAllCustomToolIds(ids);
                std::iota(ids.begin(), ids.end(), 1);
                engine.GetExperimentalMethods().SetAllCustomToolIds(ids);
            });
        MillingHost replay;
        Play(*replay.engine, log);
        EXPECT_EQ(SaveSimulation(*replay.engine), SaveSimulation(engine))
            << (isFromStart ? "recorded from the start" : "recorded later");
    }
}

/// The log has them as they have cut, and as they are when the host sets them again.
TEST(Recording, TellsHowTheHostHasChangedItsTools)
{
    MillingHost host({0, 0, 0}, {60, 30, 20}, 1);
    const auto mill = misc::MakeAutoPointer<cadcam::qdEndMill>(host.MakeMill(10));
    const auto cut = [&](float x) { host.engine->Cut(host.At(x, 0, 15), host.At(x, 30, 15)); };
    host.engine->SetTool(mill, 1);
    cut(10);
    *mill = host.MakeMill(4);
    const std::string log = Record(*host.engine,
        [&]
        {
            cut(25);
            host.engine->SetTool(mill, 1);
            cut(40);
            *mill = host.MakeMill(6);
            cut(50);
            *mill = host.MakeMill(4);
            host.engine->SetTool(mill, 1);
        });
    MillingHost replay;
    Play(*replay.engine, log);
    EXPECT_EQ(SaveSimulation(*replay.engine), SaveSimulation(*host.engine));
}

TEST(Recording, KnowsOfMovesThatWaitBesideTheStock)
{
    for (const bool hasOtherTool : {false, true})
    {
        MillingHost host({0, 0, 0}, {30, 20, 10}, 1);
        Engine& engine = *host.engine;
        engine.SetTool(host.MakeEndMill(10, 20), 3);
        engine.BufferedCut(host.At(-40, 10, 5), host.At(-20, 10, 5));
        if (hasOtherTool)
            engine.SetTool(host.MakeEndMill(8, 20), 4);
        const std::string log = Record(
            engine, [&] { EXPECT_THROW(engine.Cut(host.At(-20, 10, 5), host.At(40, 10, 5)), misc::qdException); });
        MillingHost other;
        Play(*other.engine, log);
        EXPECT_EQ(other.engine->GetCurrentStockVolume(), 6000) << hasOtherTool;
    }
}

TEST(Recording, LetsMovesWaitInTheirOrder)
{
    MillingHost host({0, 0, 0}, {30, 20, 10}, 1);
    Engine& engine = *host.engine;
    for (const int tool : {3, 4})
    {
        const auto y = static_cast<float>(5 * tool - 10);
        engine.SetTool(host.MakeEndMill(4, 20), tool);
        engine.BufferedCut(host.At(-40, y, 5), host.At(-20, y, 5));
        engine.BufferedCut(host.At(-20, y, 5), host.At(50, y, 5));
    }
    engine.BufferedCut(host.At(50, 0, 5), host.At(70, 0, 5));
    MillingHost other;
    Play(*other.engine, Record(engine, [] {}));
    for (Engine* const each : {&engine, &*other.engine})
    {
        std::vector<VerifierUtil::VerificationResult> results;
        each->SimulateBufferedCuts(results);
        std::vector<int> tools;
        for (const auto& result : results)
            tools.push_back(result.removedMaterial ? result.customToolId : -result.customToolId);
        EXPECT_EQ(tools, std::vector({-3, 3, -4, 4, -4}));
        std::vector<float> volumes;
        each->GetRemovedVolumes(volumes);
        ASSERT_EQ(volumes.size(), 5u);
        EXPECT_NEAR(volumes[1], 30 * 4 * 5, 60);
        EXPECT_EQ(volumes[2], 0);
        EXPECT_EQ(each->GetCurrentCutToolPosition(), host.At(70, 0, 5));
    }
}

TEST(Recording, TellsWhichOfItsToolsAWaitingMoveHad)
{
    MillingHost host({0, 0, 0}, {30, 20, 10}, 1);
    Engine& engine = *host.engine;
    engine.SetTools({{host.MakeEndMill(10, 20), 3}, {host.MakeEndMill(6, 12), 4}});
    engine.SetCurrentCutTool(1);
    engine.BufferedCut(host.At(-40, 10, 5), host.At(-20, 10, 5));
    engine.BufferedCut(host.At(-20, 10, 5), host.At(40, 10, 5));
    engine.SetTool(host.MakeEndMill(8, 20), 5);
    engine.BufferedCut(host.At(-40, 0, 5), host.At(40, 0, 5));
    MillingHost other;
    Play(*other.engine, Record(engine, [] {}));
    for (Engine* const each : {&engine, &*other.engine})
    {
        std::vector<VerifierUtil::VerificationResult> results;
        each->SimulateBufferedCuts(results);
        std::vector<std::uint64_t> tools;
        for (const auto& result : results)
            tools.push_back(result.relativeToolIndex);
        EXPECT_EQ(tools, (std::vector<std::uint64_t>{1, 1, 0}));
    }
}

/// A cut that was forgiven as a slight collision is done by the next move, and is told with it.
TEST(Recording, GoesOnTellingWhatEarlierMovesRemove)
{
    MillingHost host({0, 0, 0}, {30, 20, 10}, 1, VerifierUtil::QDV_FM_DEXELBLOCK);
    Engine& engine = *host.engine;
    engine.SetTool(host.MakeEndMill(10, 20), 3);
    VerifierUtil::qdvToolBehavior behavior;
    behavior.Flute.IsCollisionChecked = true;
    engine.SetToolBehavior(behavior, false);
    engine.SetCollisionTolerance(1);
    engine.Cut(host.At(-10, 10, 9.5f), host.At(15, 10, 9.5f));
    std::vector<float> volumes;
    engine.GetRemovedVolumes(volumes);
    MillingHost other;
    Play(*other.engine, Record(engine, [] {}));
    for (Engine* const each : {&engine, &*other.engine})
    {
        each->Cut(host.At(15, 10, 20), host.At(15, 10, 30));
        each->GetRemovedVolumes(volumes);
        ASSERT_EQ(volumes.size(), 1u);
        EXPECT_NEAR(volumes[0], 0.5 * (150 + 39), 10);
    }
}

/// Whatever the host wants of its next stock.
TEST(Recording, KnowsThatALoadedStockStaysAsItWasMade)
{
    MillingHost source({0, 0, 0}, {30, 20, 10}, 0.5f, VerifierUtil::QDV_FM_DEXELBLOCK);
    misc::qdMemoryIOStream file;
    source.engine->SaveStock(file, nullptr);
    for (const bool choosesAnother : {false, true})
    {
        MillingHost host;
        host.engine->ForceDataModel(VerifierUtil::QDV_FM_FIELD);
        host.engine->SetPrecision(1);
        file.SetPosition(0);
        host.engine->LoadStock(file, nullptr);
        if (choosesAnother)
            host.engine->ForceDataModel(VerifierUtil::QDV_FM_FIELD);
        const std::string saved = SaveSimulation(*host.engine);
        MillingHost replay;
        Play(*replay.engine, Record(*host.engine, [&] { host.engine->ResimulateStock(); }));
        MillingHost loaded;
        LoadSimulation(*loaded.engine, saved);
        loaded.engine->ResimulateStock();
        for (const MillingHost* const each : {&host, &replay, &loaded})
        {
            EXPECT_EQ(each->engine->GetCurrentStockDataModel(),
                choosesAnother ? VerifierUtil::QDV_FM_FIELD : VerifierUtil::QDV_FM_DEXELBLOCK);
            EXPECT_EQ(each->engine->GetCurrentStockPrecision(), 0.5f);
            EXPECT_EQ(each->engine->GetDataModel(), VerifierUtil::QDV_FM_FIELD);
        }
    }
}

/// Cuts are only exact up to a tolerance, and what the engine knows of the nails decides where they end within it.
TEST(Recording, CutsTheSameNailsAsItsReplay)
{
    MillingHost host({0, 0, 0}, {20, 15, 10}, 1, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetTool(host.MakeEndMill(6, 16), 3);
    host.engine->BooleanSubtract(MakeMesh({4, 0, 1}, {17, 16, 10}));
    const auto leaning = MATH::Quaternion<float>::FromAxisAngle(1, {1, 1, 0});
    MillingHost replay;
    Play(*replay.engine, Record(*host.engine,
                             [&] {
                                 host.engine->Cut(host.At(16.2f, 1.8f, 8.5f), {{-2.6f, -5, 5}, leaning});
                             }));
    EXPECT_TRUE(SaveSimulation(*replay.engine) == SaveSimulation(*host.engine));
}

/// A stock that turns because the last cut was turned.
void TurnGroove(Engine& engine)
{
    engine.ForceDataModel(VerifierUtil::QDV_FM_DEXELBLOCK);
    engine.SetStockCube({0, -10, -10}, {40, 10, 10}, {}, {});
    const auto insert = misc::MakeAutoPointer<cadcam::qdGrooveTurningTool>(MillingHost::kMetric);
    insert->SetDefaultParameters(cadcam::qdGrooveTurningTool::Type::A);
    engine.SetTool(insert, 1);
    engine.SetTurningSpindleMode(VerifierUtil::TURNING_SPINDLE_ON);
    engine.Cut(MillingHost::At(20, 0, 15), MillingHost::At(20, 0, 8));
    engine.SetTurningSpindleMode(VerifierUtil::TURNING_SPINDLE_AUTO_SELECT);
    ASSERT_TRUE(engine.GetExperimentalMethods().IsTurningSpindleOn());
}

TEST(Recording, GoesBackToAStockThatTurned)
{
    MillingHost host;
    Engine& engine = *host.engine;
    TurnGroove(engine);
    auto& methods = engine.GetExperimentalMethods();
    const misc::qdstring point = methods.CreateRestorePoint();
    MillingHost replay;
    Play(*replay.engine, Record(engine, [&] { methods.Restore(point); }));
    EXPECT_TRUE(methods.IsTurningSpindleOn());
    EXPECT_TRUE(replay.engine->GetExperimentalMethods().IsTurningSpindleOn());
}

/// A reset writes the whole stock into the log, and hosts may make one before each operation.
TEST(Recording, GetsAResetOfTheSpindleOnlyWhereItChangesSomething)
{
    MillingHost host;
    TurnGroove(*host.engine);
    MillingHost replay;
    const auto countSteps = [&](int resetCount)
    {
        const auto reset = [&]
        {
            for (int i = 0; i < resetCount; ++i)
                host.engine->ResetTurningSpindleAutoMode();
        };
        return Play(*replay.engine, Record(*host.engine, reset)).size();
    };
    const std::size_t withOne = countSteps(1);
    EXPECT_FALSE(replay.engine->GetExperimentalMethods().IsTurningSpindleOn());
    const std::size_t withNone = countSteps(0);
    EXPECT_GT(withOne, withNone);
    EXPECT_EQ(countSteps(3), withNone);

    host.engine->BufferedCut(host.At(30, 0, 15), host.At(30, 0, 8)); // may turn once it is simulated
    EXPECT_EQ(countSteps(1), withOne);
}

TEST(Recording, GoesOnMeasuringTheEngagement)
{
    MillingHost host({0, 0, 0}, {30, 20, 10}, 1, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetTool(host.MakeEndMill(4, 20), 1);
    host.engine->StartEngagementTracking(1, 0, 0);
    auto& methods = host.engine->GetExperimentalMethods();
    const misc::qdstring point = methods.CreateRestorePoint();
    MillingHost other;
    Play(*other.engine, Record(*host.engine, [&] { methods.Restore(point); }));
    other.engine->Cut(host.At(-5, 10, 6), host.At(20, 10, 6));
    EXPECT_NEAR(other.engine->GetCutterDepth(), 4, 0.1);
}

TEST(Recording, KnowsWhereTheToolHasGoneBesideTheStock)
{
    MillingHost host({0, 0, 0}, {30, 20, 10}, 1);
    Engine& engine = *host.engine;
    engine.SetTool(host.MakeEndMill(10, 20), 3);
    engine.BufferedCut(host.At(-40, 10, 5), host.At(40, 10, 5));
    engine.BufferedCut(host.At(40, 10, 5), host.At(60, 10, 5));
    std::vector<VerifierUtil::VerificationResult> results;
    const std::string log = Record(engine, [&] { engine.SimulateBufferedCuts(results); });
    MillingHost other;
    Play(*other.engine, log);
    EXPECT_EQ(other.engine->GetCurrentCutToolPosition(), host.At(60, 10, 5));
}

TEST(Recording, NamesOnlyWhatTheHostCalls)
{
    MillingHost host({0, 0, 0}, {30, 20, 10}, 1);
    Engine& engine = *host.engine;
    engine.EnableVolumeTracking(false);
    engine.SetTool(host.MakeEndMill(10, 20), 3);
    const std::string log = Record(engine,
        [&]
        {
            engine.SetMoveID(7); // passed on as a float
            EXPECT_THROW(engine.CircularSweepCut({}, NAN, {}, {}, 0, 0), misc::qdException);
            engine.SetTarget({}, true); // there was none
            engine.SetNotificationHandler({});
            engine.SetRefineNotifier({});
            engine.SetFeed(2.5f);
        });
    const std::string setFeed("\x0F\0\0\0\0\0\x20\x40", 8);
    EXPECT_TRUE(log.ends_with(setFeed));
    const auto calls = GetCalls(log.substr(0, log.size() - setFeed.size()));
    EXPECT_EQ(calls, (std::vector<std::string>{"SetMoveID(7.000000)"}));
}

TEST(Recording, DescribesCuts)
{
    MillingHost host({0, 0, 0}, {30, 20, 10}, 1);
    Engine& engine = *host.engine;
    engine.EnableVolumeTracking(false);
    engine.SetTool(host.MakeEndMill(10, 20), 3);
    const auto start = host.At(0, 0, 20);
    const auto end = host.At(10, 0, 20);
    const std::string log = Record(engine,
        [&]
        {
            engine.Cut(start, end);
            engine.CircularCut(start, end, {5, 0, 20}, {0, 0, 1});
            engine.CircularSweepCut(end, 90, {5, 0, 20}, {0, 0, 1}, 0, 0);
            engine.BufferedCut(start, end);
            engine.BufferedThreadCut(start, end, 2, 0, true);
        });
    const std::string way =
        "from (0.0/0.0/20.0),(0.0/0.0/1.0)(0.0) to (10.0/0.0/20.0),(0.0/0.0/1.0)(0.0), length=10.000000";
    const std::vector<std::string> expected = {
        "Cut: " + way + " returned 0",
        "CircularCut: " + way +
            ", center (5.000000000/0.000000000/20.000000000), normal (0.000000000/0.000000000/1.000000000)"
            ", radius(5.000000,5.000000) returned 0",
        "CircularSweepCut() from (10.0/0.0/20.0),(0.0/0.0/1.0)(0.0), sweepAngle(90.0000)"
        ", center(5.000000/0.000000/20.000000), normal(0.000000/0.000000/1.000000)) returned 0",
        "BufferedCut: " + way,
        "BufferedThreadCut() " + way + "(pitch 2.000000, startOffset 0.000000, helix 1 returned 0",
    };
    EXPECT_EQ(GetCalls(log), expected);
}

/// The values one after the other, as they lie in a log.
template <class... Values>
std::string Bytes(Values... values)
{
    std::string bytes;
    (bytes.append(reinterpret_cast<const char*>(&values), sizeof values), ...);
    return bytes;
}

TEST(Recording, WritesCallsAsOlderPlayersReadThem)
{
    constexpr std::uint32_t kArchive = 0x585A4451;
    constexpr std::uint32_t kVersion = 2055;
    const struct
    {
        void (*call)(Engine& engine);
        std::string bytes;
    } kCases[] = {
        {[](Engine& engine) { engine.SetMoveDescription(L"\u00F8"); }, Bytes(39, std::uint64_t{1}, u'\u00F8')},
        {[](Engine& engine) { engine.SetTool({}, 7); }, Bytes(43, 7, false)},
        {[](Engine& engine) {
             engine.SetSectionPlane({0, 0, 1}, 5, true);
         },
            Bytes(31, 0.0, 0.0, 1.0, 5.0f, true)},
        {[](Engine& engine) {
             engine.BufferedCut({{1, 2, 3}, {}}, {{4, 5, 6}, {0, 1, 0, 0}});
         },
            Bytes(45, 1.0, 2.0, 3.0, 1.0f, 0.0f, 0.0f, 0.0f, 4.0, 5.0, 6.0, 0.0f, 1.0f, 0.0f, 0.0f)},
        {[](Engine& engine) { engine.SetRenderOptions({.ReduceTVertices = true, .requestedAttributes = 3}); },
            Bytes(156, 2, true, true, true, 3)},
        {[](Engine& engine) {
             engine.SetCollisionColorMode({true, false, true});
         },
            Bytes(170, kArchive, kVersion, true, false, std::uint32_t{0}, true, false, true)},
    };
    MillingHost host({0, 0, 0}, {30, 20, 10}, 1);
    for (const auto& [call, bytes] : kCases)
    {
        const std::string log = Record(*host.engine,
            [&]
            {
                try
                {
                    call(*host.engine);
                }
                catch (const misc::qdException&) // there is no tool
                {
                }
            });
        EXPECT_EQ(log.substr(log.size() - bytes.size()), bytes);
    }
}

TEST(Recording, NeedsNoneOfTheHostsFiles)
{
    const TemporaryFolder folder;
    const misc::qdstring saved = folder.File("saved");
    MillingHost host({0, 0, 0}, {30, 20, 10}, 1, VerifierUtil::QDV_FM_DEXELBLOCK);
    Engine& engine = *host.engine;
    engine.SetTools({{host.MakeEndMill(10, 20), 3}, {host.MakeEndMill(6, 12), 4}});
    const std::string log = Record(engine,
        [&]
        {
            engine.SetCurrentCutTool(1);
            engine.SetMoveID(12);
            engine.SaveStock(saved, nullptr);
            engine.LoadStock(saved, nullptr); // keeps the tool
            engine.SerializeCurrentStock(saved);
            engine.Cut(host.At(0, 0, 8), host.At(30, 0, 8));
            engine.DeserializeCurrentStock(saved);
            engine.Cut(host.At(0, 20, 7), host.At(30, 20, 7));
            engine.BufferedCut(host.At(0, 20, 1), host.At(30, 20, 1)); // forgotten by the save
            engine.SaveSimulation(saved, nullptr);
            std::vector<VerifierUtil::VerificationResult> results;
            engine.SimulateBufferedCuts(results);
            engine.Reset();
            engine.LoadSimulation(saved, nullptr);
            engine.Cut(host.At(0, 10, 5), host.At(30, 10, 5));
        });
    std::filesystem::remove(saved.ToUtf8());
    MillingHost other;
    const std::vector<std::string> steps = Play(*other.engine, log);
    const auto isThere = [&](const char* step)
    {
        return std::ranges::any_of(
            steps, [&](const std::string& text) { return text.ends_with(step + saved.ToUtf8() + ")"); });
    };
    EXPECT_TRUE(isThere(": LoadStock("));
    EXPECT_TRUE(isThere(": DeserializeCurrentStock("));
    EXPECT_TRUE(isThere(": LoadSimulation("));
    EXPECT_EQ(SaveSimulation(*other.engine), SaveSimulation(engine));
    EXPECT_EQ(folder.CountFiles(), 0);
}

/// Restore points have the names that the host was told, and those that it never saw.
/// Older logs have a call that saves the moves, under a name that whoever sent the log has chosen.
TEST(Recording, LeavesTheUsersFilesAlone)
{
    const MillingHost host;
    std::string log = Record(*host.engine,
        [&]
        {
            host.engine->GetMesh(nullptr, 0, false);
            host.engine->GetMesh(nullptr, 0, false);
            host.engine->SetMoveDescription(L"mine");
            host.engine->SetMoveDescription(L"new1");
            host.engine->SetMoveDescription(L"new1");
        });
    constexpr std::size_t kRecord = 4 + 8 + 2 * 4; // command, length and text
    constexpr char kSaveMoves = 85;
    for (int i = 3; i > 0; --i)
    {
        const std::size_t start = log.size() - i * kRecord;
        log[start] = kSaveMoves;
        log.insert(start + kRecord, 1, '\1');
    }

    const TemporaryFolder folder;
    for (const char* name : {"mine", "GetMesh_3.stl"})
        StoreBytes(folder.File(name), "three years of work");
    const auto oldPath = std::filesystem::current_path();
    std::filesystem::current_path(folder.File(""));
    const MillingHost replay;
    const auto steps = Play(*replay.engine, log);
    std::filesystem::current_path(oldPath);
    for (const char* name : {"mine", "GetMesh_3.stl"})
        EXPECT_EQ(LoadBytes(folder.File(name)), "three years of work");
    for (const char* name : {"new1", "GetMesh_4.stl"})
        EXPECT_GT(LoadBytes(folder.File(name)).size(), 100u);
    EXPECT_EQ(folder.CountFiles(), 4);
    EXPECT_EQ(steps[3], "4: GetMesh(NULL) not written to GetMesh_3.stl with tolerance 0.000000");
    EXPECT_EQ(steps[4], "5: GetMesh(NULL) written to GetMesh_4.stl with tolerance 0.000000");
}

TEST(Recording, KeepsTheThresholdsThatTargetsCameWith)
{
    MillingHost host({0, 0, 0}, {30, 20, 10}, 1);
    host.engine->SetGougeThreshold(-0.8f, -1); // only for the targets of that time, and for `SetTarget`
    const auto box = misc::MakeAutoPointer<cadcam::qdTMesh<float>>(cadcam::MakeBox<float>({0, 0, 0}, {30, 20, 5}));
    const std::string log = Record(*host.engine, [&] { host.engine->SetTargets({{box, -0.5f, 0.5f}}, false, false); });
    MillingHost other;
    Play(*other.engine, log);
    EXPECT_EQ(host.engine->GetGougeThreshold(0), -0.5f);
    EXPECT_EQ(other.engine->GetGougeThreshold(0), -0.5f);
}

TEST(Recording, GoesBackToSavedRestorePoints)
{
    MillingHost host({0, 0, 0}, {30, 20, 10}, 1, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetTool(host.MakeEndMill(10, 20), 3);
    misc::qdMemoryIOStream saved;
    const std::string log = Record(*host.engine,
        [&]
        {
            host.engine->SaveRestorePoint(saved);
            const misc::qdstring identifier = host.engine->GetExperimentalMethods().CreateRestorePoint();
            host.engine->Cut(host.At(0, 0, 5), host.At(30, 0, 5));
            host.engine->GetExperimentalMethods().Restore(identifier);
            host.engine->Cut(host.At(0, 0, 8), host.At(30, 0, 8));
            saved.SetPosition(0);
            host.engine->LoadRestorePoint(saved);
        });
    MillingHost other;
    const std::vector<std::string> steps = Play(*other.engine, log);
    const auto save =
        std::ranges::find_if(steps, [](const auto& step) { return step.find("SaveRestorePoint(") != step.npos; });
    ASSERT_NE(save, steps.end());
    EXPECT_FALSE(save->ends_with("()")) << "no identifier";
    EXPECT_EQ(SaveSimulation(*other.engine), SaveSimulation(*host.engine));
}

TEST(Recording, KeepsChunksThatGoToAnotherEngineApart)
{
    MillingHost host({0, 0, 0}, {30, 20, 10}, 1, VerifierUtil::QDV_FM_DEXELBLOCK);
    MillingHost partner;
    misc::qdMemoryIOStream partnerLog;
    partner.engine->StartRecord(partnerLog);
    const std::string log = Record(*host.engine,
        [&]
        {
            host.engine->SetTool(host.MakeEndMill(10, 20), 3);
            host.engine->Cut(host.At(15, -10, -1), host.At(15, 30, -1));
            host.engine->SplitOffClampedChunks({{1, 1, 1}}, 1, *partner.engine);
            partner.engine->Cut(host.At(0, 0, 5), host.At(10, 0, 5));
            host.engine->MergeChunksAfterSplit(*partner.engine);
        });
    partner.engine->StopRecord();

    MillingHost other;
    Play(*other.engine, log);
    EXPECT_EQ(other.engine->GetCurrentStockVolume(), host.engine->GetCurrentStockVolume());
    EXPECT_EQ(other.engine->GetNumberOfChunks(), host.engine->GetNumberOfChunks());
    Play(*other.engine, GetContent(partnerLog));
    EXPECT_EQ(SaveSimulation(*other.engine), SaveSimulation(*partner.engine));
}

TEST(Recording, WritesFilesThatStayReadable)
{
    const TemporaryFolder folder;
    const std::string plain = folder.File("plain.zrb");
    const std::string compressed = folder.File("compressed.zrb");
    MillingHost host({0, 0, 0}, {30, 20, 10}, 1);
    Engine& engine = *host.engine;
    engine.SetRecordFlushing(true);
    engine.StartRecord(misc::qdstring(plain));
    engine.SetFeed(1);
    const std::string whileRecording = LoadBytes(plain); // all that a crash would leave
    EXPECT_TRUE(whileRecording.starts_with("QDZX"));
    EXPECT_EQ(GetCalls(whileRecording).back(), "SetFeed(1.000000)");

    engine.SetRecordFlushing(false);
    engine.StartRecord(misc::qdstring(compressed)); // ends the other one
    engine.SetFeed(2);
    engine.StopRecord();
    EXPECT_EQ(LoadBytes(plain), whileRecording);
    EXPECT_TRUE(LoadBytes(compressed).starts_with("BZIP2"));
    EXPECT_LT(LoadBytes(compressed).size(), whileRecording.size() / 2);
    engine.OpenPlayer(misc::qdstring(compressed));
    misc::qdstring last;
    for (misc::qdstring text = engine.PlayNextStep(); !text.empty(); text = engine.PlayNextStep())
        last = text;
    EXPECT_TRUE(last.ToUtf8().ends_with("SetFeed(2.000000)"));
}

TEST(Recording, LetsTheHostWorkOnWhenThereCanBeNoLog)
{
    MillingHost host({0, 0, 0}, {30, 20, 10}, 1);
    Engine& engine = *host.engine;
    engine.StartRecord(misc::qdstring("/no/such/folder/log.zrb"));
    EXPECT_FALSE(engine.IsRecording());
    misc::qdMemoryIOStream stream;
    engine.StartRecord(stream);
    engine.StartRecord(misc::qdstring());
    EXPECT_TRUE(engine.IsRecording()); // still
    engine.StartRecord(misc::qdstring("/dev/full"));
    EXPECT_FALSE(engine.IsRecording());
    engine.SetFeed(1);
    EXPECT_EQ(engine.PlayNextStep(), misc::qdstring());
}

TEST(Recording, EndsWithTheLastCallThatTheDiskHadRoomFor)
{
    const TemporaryFolder folder;
    const std::string name = folder.File("log.zrb");
    MillingHost host({0, 0, 0}, {6, 4, 2}, 1);
    Engine& engine = *host.engine;
    engine.EnableVolumeTracking(false);
    engine.SetRecordFlushing(true);
    engine.StartRecord(misc::qdstring(name));
    std::size_t callCount = 0;
    {
        const FileSizeLimit fullDisk(std::filesystem::file_size(name) + 1001);
        for (; engine.IsRecording(); ++callCount)
            engine.SetMoveDescription(L"Fr\u00E4sen 'x' \"y\" \u03A9");
    }
    engine.SetMoveDescription(L"unrecorded");
    EXPECT_NO_THROW(engine.StopRecord());
    engine.OpenPlayer(misc::qdstring(name));
    for (std::size_t i = 0; i < callCount + 1; ++i)
        EXPECT_FALSE(engine.PlayNextStep().empty());
    EXPECT_THROW(engine.PlayNextStep(), misc::qdException); // half a call

    engine.SetRecordFlushing(false);
    engine.StartRecord(misc::qdstring(name));
    const FileSizeLimit fullDisk(8);
    EXPECT_NO_THROW(engine.StopRecord()); // which writes all
}

TEST(Recording, EndsWhereTheStreamOfTheHostThrows)
{
    struct HostStream : misc::qdMemoryIOStream
    {
        using misc::qdMemoryIOStream::Read;
        void Read(void* buffer, std::size_t& size) override
        {
            const std::size_t wanted = size;
            misc::qdMemoryIOStream::Read(buffer, size);
            if (size < wanted)
                fail();
        }
        void (*fail)();
    } stream;
    MillingHost host;
    std::string log = Record(*host.engine, [&] { host.engine->SetFeed(1); });
    for (void (*const fail)() : {+[] { misc::ThrowException("end"); }, +[] { throw std::ios_base::failure("end"); }})
    {
        stream.Attach(log.data(), log.size());
        stream.fail = fail;
        host.engine->OpenPlayer(stream);
        while (!host.engine->PlayNextStep().empty())
            ;
        EXPECT_FALSE(host.engine->IsPlaying());
    }
}

TEST(Recording, HoldsTheReplayOfAnotherLog)
{
    MillingHost host({0, 0, 0}, {60, 40, 20}, 1, VerifierUtil::QDV_FM_DEXELBLOCK);
    const std::string log = Record(*host.engine, [&] { Work(*host.engine); });
    MillingHost replay;
    const std::string second = Record(*replay.engine, [&] { Play(*replay.engine, log); });
    MillingHost other;
    Play(*other.engine, second);
    EXPECT_EQ(SaveSimulation(*other.engine), SaveSimulation(*host.engine));
    EXPECT_EQ(Ask(*other.engine), Ask(*host.engine));
}

/// Notifiers of the refinement call from its thread.
TEST(Recording, HoldsCallsOfSeveralThreads)
{
    constexpr int kCalls = 500;
    MillingHost host({0, 0, 0}, {6, 4, 2}, 1);
    host.engine->EnableVolumeTracking(false);
    const std::string log = Record(*host.engine,
        [&]
        {
            const auto call = [&]
            {
                for (int i = 0; i < kCalls; ++i)
                    host.engine->SetFeed(1);
            };
            std::thread other(call);
            call();
            other.join();
        });
    EXPECT_EQ(GetCalls(log), std::vector<std::string>(2 * kCalls, "SetFeed(1.000000)"));
}

TEST(Recording, NamesTheRestorePointThatEachThreadGot)
{
    MillingHost host({0, 0, 0}, {6, 4, 2}, 1, VerifierUtil::QDV_FM_DEXELBLOCK);
    std::vector<std::string> points[2];
    const std::string log = Record(*host.engine,
        [&]
        {
            const auto call = [&](std::vector<std::string>& own)
            {
                for (int i = 0; i < 1000; ++i)
                {
                    host.engine->SetSafetyDistance(static_cast<float>(i % 2));
                    own.push_back("CreateRestorePoint(" +
                                  host.engine->GetExperimentalMethods().CreateRestorePoint().ToUtf8() + ")");
                }
            };
            std::thread other([&] { call(points[1]); });
            call(points[0]);
            other.join();
        });
    const std::vector<std::string> calls = GetCalls(log);
    const std::set<std::string> known(calls.begin(), calls.end());
    for (const auto& own : points)
        for (const std::string& point : own)
            EXPECT_TRUE(known.contains(point)) << point;
}

/// What is left of a log after a crash, or was damaged on its way.
TEST(Recording, PlaysWhatIsWholeOfADamagedLog)
{
    MillingHost host({0, 0, 0}, {6, 4, 2}, 1);
    std::size_t startSize = 0;
    misc::qdMemoryIOStream stream;
    host.engine->StartRecord(stream);
    startSize = stream.GetSize();
    host.engine->SetTool(host.MakeEndMill(2, 5), 3);
    host.engine->Cut(host.At(0, 0, 1), host.At(6, 0, 1));
    host.engine->AddCollisionMesh(MakeMesh({0, 0, 0}, {1, 1, 1}), 1, host.At(0, 0, 5));
    host.engine->SetMoveDescription(L"last");
    host.engine->StopRecord();
    const std::string log = GetContent(stream);

    MillingHost other({0, 0, 0}, {6, 4, 2}, 1);
    const auto play = [&](std::string damaged)
    {
        try
        {
            Play(*other.engine, std::move(damaged));
        }
        catch (const misc::qdException&)
        {
        }
        EXPECT_FALSE(other.engine->IsPlaying());
    };
    constexpr std::size_t kSettingsStep = 997; // the list of all settings is long
    for (std::size_t size = 0; size < log.size(); size += size < 2000 || size >= startSize ? 1 : kSettingsStep)
        play(log.substr(0, size));
    for (std::size_t i = startSize; i < log.size(); ++i)
        for (const char flipped : {'\x01', '\xFF'})
        {
            std::string damaged = log;
            damaged[i] ^= flipped;
            play(damaged);
        }
    Play(*other.engine, log);
    EXPECT_EQ(SaveSimulation(*other.engine), SaveSimulation(*host.engine));
}

TEST(Recording, KeepsItsToolsForOtherReplays)
{
    const TemporaryFolder folder;
    const misc::qdstring log = folder.File("log.zrb");
    const misc::qdstring tools = log + L".tl";
    MillingHost host({0, 0, 0}, {30, 20, 10}, 1);
    Engine& engine = *host.engine;
    {
        const Switched toolLog(engine, "ToolLog");
        engine.StartRecord(log);
        engine.SetTools({{host.MakeEndMill(2, 20), 3}, {host.MakeEndMill(4, 20), 4}});
        engine.SetTool(host.MakeEndMill(10, 20), 3); // takes the place of the other one
        engine.StopRecord();
    }
    EXPECT_TRUE(LoadBytes(tools.ToUtf8()).starts_with("BZIP2"));
    EXPECT_EQ(folder.CountFiles(), 2);

    const auto cut = [](Engine& engine, double diameter, double otherDiameter)
    {
        engine.SetTool(MillingHost::MakeEndMill(diameter, 20), 3);
        engine.Cut(MillingHost::At(0, 10, 5), MillingHost::At(30, 10, 5));
        engine.SetTool(MillingHost::MakeEndMill(otherDiameter, 20), 7);
        engine.Cut(MillingHost::At(0, 0, 5), MillingHost::At(30, 0, 5));
        engine.SetTools({{MillingHost::MakeEndMill(6, 20), 4}});
    };
    const std::string recorded = Record(engine, [&] { cut(engine, 6, 2); });
    MillingHost expected({0, 0, 0}, {30, 20, 10}, 1);
    cut(*expected.engine, 10, 2);

    const Switched replaces(engine, "ZrbLogReplaceTools");
    const Switched file(engine, "ZrbLogReplaceToolFileName", tools);
    MillingHost other;
    const std::vector<std::string> steps = Play(*other.engine, recorded);
    ASSERT_GE(steps.size(), 5u);
    EXPECT_TRUE(steps[steps.size() - 5].ends_with(": SetTool(tool,3), replaced"));
    EXPECT_TRUE(steps[steps.size() - 3].ends_with(": SetTool(tool,7), not replaced"));
    EXPECT_TRUE(steps.back().ends_with(": SetTools(::VerifierUtil::SetToolsParameters) replaced"));
    EXPECT_EQ(other.engine->GetCurrentStockVolume(), expected.engine->GetCurrentStockVolume());
}

/// Whose vectors a replay doesn't have.
TEST(Recording, TellsTheLogWhatMovesRemoveInPlaceOfTheHost)
{
    MillingHost host({0, 0, 0}, {6, 4, 2}, 1);
    host.engine->SetTool(host.MakeEndMill(2, 5), 3);
    const std::string log = Record(*host.engine,
        [&]
        {
            std::vector<VerifierUtil::qdCuttingResultEntry> entries;
            VerifierUtil::CuttingResult_TransformationInfo info;
            host.engine->SetCuttingResultCallback_And_GetTransformationInfo(
                info, {.cutting = true}, &entries, nullptr, nullptr);
            host.engine->Cut(host.At(0, 0, 1), host.At(6, 0, 1));
            host.engine->SetCuttingResultCallback_And_GetTransformationInfo(info, {}, nullptr, nullptr, nullptr);
            host.engine->Cut(host.At(0, 4, 1), host.At(6, 4, 1));
        });

    MillingHost other;
    std::wostringstream stream;
    other.engine->SetDebugOutputStream(stream);
    const Switched messages(*other.engine, "ShowDebugMessages");
    Play(*other.engine, log);
    EXPECT_NE(stream.str().find(L"CuttingResultZ:"), std::wstring::npos);
    EXPECT_NE(stream.str().find(L"move = 0 "), std::wstring::npos);
    EXPECT_EQ(stream.str().find(L"move = 1 "), std::wstring::npos);
}

TEST(Recording, GoesOnBehindCallsThatFailed)
{
    MillingHost host;
    host.engine->SetTool(MillingHost::MakeEndMill(10, 20), 0);
    const std::string log = Record(*host.engine,
        [&]
        {
            VerifierUtil::qdMotions motions;
            motions.toolMotions.Set(0, {{MillingHost::At(0, 0, 20), MillingHost::At(9, 0, 20)}});
            motions.toolMotions.Set(1, {{MillingHost::At(0, 0, 20)}});
            VerifierUtil::qdSimulateMotionResults results;
            EXPECT_ANY_THROW(host.engine->SimulateMotion(motions, {}, results));
            EXPECT_ANY_THROW(host.engine->GetColorScheme(VerifierUtil::WDM_DEVIATION)->Remove(99));
            EXPECT_ANY_THROW(host.engine->SetCurrentCutTool(7));
            EXPECT_ANY_THROW(
                host.engine->CircularCut(MillingHost::At(0, 0, 20), MillingHost::At(9, 0, 20), {0, 0, 20}, {0, 0, 1}));
            host.engine->Cut(MillingHost::At(-10, 30, 30), MillingHost::At(110, 30, 30));
        });
    MillingHost replay;
    const std::vector<std::string> steps = Play(*replay.engine, log);
    EXPECT_EQ(replay.engine->GetCurrentStockVolume(), host.engine->GetCurrentStockVolume());
    for (const char* const call : {": SimulateMotion, failed: ", ": GetColorScheme()->Remove(), failed: ",
             ": SetCurrentCutTool(indexInArray=7), failed: The current-cut-tool-index",
             "center (0.000000000/0.000000000/20.000000000), normal (0.000000000/0.000000000/1.000000000), "
             "radius(0.000000,9.000000) returned nothing, failed: An arc needs"})
        EXPECT_TRUE(std::ranges::any_of(steps, [&](const std::string& step) { return step.find(call) != step.npos; }))
            << call;
}

/// A call that no log can hold takes the meshes with it that it had before its fault.
TEST(Recording, GoesOnBehindToolsOfNoKind)
{
    class NoKind : public cadcam::qdTypedRevolvedTool
    {
    };
    const auto mesh = misc::MakeAutoPointer<cadcam::qdTMesh<double>>(cadcam::MakeBox<double>({-2, -2, 0}, {2, 2, 9}));
    const auto meshTool = GenericToolBuilder()
                              .Add(Verifier::qdvToolElementType::Flute, cadcam::qdMeshSolidDefinition<double>(mesh), 0)
                              .Build();
    MillingHost host({0, 0, 0}, {30, 20, 10}, 1, VerifierUtil::QDV_FM_EXTFIELD);
    const std::string log = Record(*host.engine,
        [&]
        {
            EXPECT_THROW(
                host.engine->SetTools({{meshTool, 1}, {misc::MakeAutoPointer<NoKind>(), 2}}), misc::qdException);
            host.engine->SetTool(meshTool, 1);
            host.engine->Cut(host.At(0, 10, 5), host.At(30, 10, 5));
        });
    MillingHost other;
    Play(*other.engine, log);
    EXPECT_EQ(SaveSimulation(*other.engine), SaveSimulation(*host.engine));
}

TEST(Recording, HoldsExperimentalCalls)
{
    const auto makeHost = []
    {
        auto host = std::make_unique<MillingHost>(
            MillingHost::Point{0, 0, 0}, MillingHost::Point{30, 20, 10}, 1.0f, VerifierUtil::QDV_FM_DEXELBLOCK);
        host->engine->SetTool(MillingHost::MakeEndMill(4, 20), 3);
        host->engine->Cut(MillingHost::At(10, -5, -1), MillingHost::At(10, 25, -1));
        return host;
    };
    const auto host = makeHost();
    auto& methods = host->engine->GetExperimentalMethods();
    const std::string log = Record(*host->engine,
        [&]
        {
            std::vector<std::int32_t> ids;
            methods.SetNailCallback(nullptr, nullptr, nullptr, 5);
            methods.GetAllNails();
            methods.GetAllCustomToolIds(ids);
            methods.SetAllCustomToolIds({8});
            methods.SetToolRefineFactor(8, 2);
            methods.ResetToolRefineFactors();
            methods.EnableStopOnCollision(true);
            methods.GetChunkVolume(2);
            methods.GetChunkMovabilityInDirection(1, {1, 0, 0});
            methods.GetChunkMovabilityAlongAllMainAxes();
            methods.InvertStock();
        });

    const auto replay = makeHost();
    const std::vector<std::string> steps = Play(*replay->engine, log);
    for (const char* text : {"SetNailCallbacks(0, 0, 0, 5)", "GetAllNails()", "GetAllCustomToolIds()",
             "SetAllCustomToolIds()", "SetToolRefineFactor(8, 2)", "ResetOperationRefineFactors()",
             "EnableStopOnCollision(1)", "GetChunkInfo(2) => is valid chunk: 1",
             "GetChunkMovabilityInDirection(1, (1.000000,0.000000,0.000000)) => freely movable obstructedByChunk -1",
             "GetChunkMovabilityAlongAllMainAxes(): found data for numChunks: 2", "InvertStock()"})
        EXPECT_TRUE(std::ranges::any_of(
            steps, [text](const std::string& step) { return step.find(text) != std::string::npos; }))
            << text;
    EXPECT_TRUE(replay->engine->GetExperimentalMethods().IsStopOnCollisionEnabled());
    EXPECT_EQ(replay->engine->GetCurrentStockVolume(), host->engine->GetCurrentStockVolume());
}
} // namespace
