#include "foundation/streams/qdMemoryIOStream.h"
#include "settings/qdDebugSettings.h"
#include "tests/api/MillingHost.h"
#include "tests/foundation/streams/StreamTesting.h"
#include "tests/meshes/MeshTesting.h"

#include <gtest/gtest.h>

namespace
{
constexpr VerifierUtil::WorkpieceRepresentations kModels[] = {
    VerifierUtil::QDV_FM_FIELD, VerifierUtil::QDV_FM_EXTFIELD, VerifierUtil::QDV_FM_DEXELBLOCK};

using Engine = qdKinetraVerifier;

auto MakeMesh(const MillingHost::Point& corner, const MillingHost::Point& oppositeCorner)
{
    return misc::MakeAutoPointer<cadcam::qdTMesh<float>>(cadcam::MakeBox(corner, oppositeCorner));
}

std::string SaveAll(Engine& engine)
{
    misc::qdMemoryIOStream stream;
    engine.SaveSimulation(stream, nullptr);
    return GetContent(stream);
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
        EXPECT_EQ(SaveAll(*other.engine), SaveAll(*host.engine));
        EXPECT_EQ(other.engine->GetCurrentStockVolume(), host.engine->GetCurrentStockVolume());
    }
}
} // namespace
