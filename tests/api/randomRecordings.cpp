#include "foundation/streams/qdMemoryIOStream.h"
#include "qdVerifierUtil/src/interface/qdExperimentalMethods.h"
#include "tests/api/MillingHost.h"
#include "tests/api/SaveSimulation.h"
#include "tests/meshes/MeshTesting.h"

#include <gtest/gtest.h>

#include <random>

/// Whatever a host calls, a replay ends with the same stock, simulation and answers.
namespace
{
using Engine = qdKinetraVerifier;
using Point = MillingHost::Point;
using Frame = MillingHost::Frame;

class Random
{
public:
    explicit Random(int seed) : m_generator(seed) {}

    int Pick(int count) { return std::uniform_int_distribution<int>(0, count - 1)(m_generator); }
    bool Toss() { return Pick(2) == 1; }
    float In(float from, float to) { return std::uniform_real_distribution<float>(from, to)(m_generator); }
    Point PointIn(const Point& low, const Point& high)
    {
        return {In(low.x, high.x), In(low.y, high.y), In(low.z, high.z)};
    }
    Frame Place()
    {
        const float tilt = Pick(4) == 0 ? In(-40, 40) : 0;
        return {PointIn({-5, -5, 2}, {25, 20, 12}), MATH::Quaternion<float>::FromAxisAngle(tilt, {1, 0, 0})};
    }
    Frame Beside(const Frame& place) { return {Place().position, place.rotation}; }
    MillingHost::Tool Tool() { return MillingHost::MakeEndMill(2 + Pick(4), 8 + Pick(10)); }
    qdKinetraVerifier::MeshPointer Mesh()
    {
        const auto box = cadcam::MakeBox<float>(PointIn({0, 0, 0}, {8, 5, 4}), PointIn({10, 10, 6}, {18, 15, 10}));
        return misc::MakeAutoPointer<cadcam::qdTMesh<float>>(box);
    }

private:
    std::mt19937 m_generator;
};

/// Saves the engine with one operation, and loads that with another.
template <class Save, class Load>
void SaveAndLoad(const Save& save, const Load& load)
{
    misc::qdMemoryIOStream stream;
    save(stream);
    stream.SetPosition(0);
    load(stream);
}

using Step = void (*)(Engine& engine, Random& random);

const Step kCuts[] = {
    [](Engine& engine, Random& random)
    {
        const Frame start = random.Place();
        engine.Cut(start, random.Beside(start));
    },
    [](Engine& engine, Random& random)
    {
        const Frame start = random.Place();
        engine.BufferedCut(start, random.Beside(start));
    },
    [](Engine& engine, Random&)
    {
        std::vector<VerifierUtil::VerificationResult> results;
        engine.SimulateBufferedCuts(results);
    },
    [](Engine& engine, Random& random)
    {
        const Frame start{random.Place().position, {}};
        engine.CircularSweepCut(
            start, random.In(20, 700), start.position + Point{4, 0, 0}, {0, 0, 1}, random.In(-3, 3), 0);
    },
};

const Step kOthers[] = {
    [](Engine& engine, Random& random) {
        engine.SetTools({{random.Tool(), random.Pick(9)}, {random.Tool(), 2}});
    },
    [](Engine& engine, Random& random) { engine.SetCurrentCutTool(random.Pick(2)); },
    [](Engine& engine, Random& random) { engine.SetRapidMode(random.Toss()); },
    [](Engine& engine, Random& random) { engine.SetSafetyDistance(random.In(0, 2)); },
    [](Engine& engine, Random& random) { engine.SetHolderSafetyDistance(random.In(0, 2)); },
    [](Engine& engine, Random& random) { engine.SetMoveModes(random.Toss(), random.Toss(), true, true); },
    [](Engine& engine, Random& random) { engine.SetCuttingPart(true, random.Toss(), false, false); },
    [](Engine& engine, Random& random) { engine.SetCuttingPartForCutToolOnly(true, random.Toss(), false, false); },
    [](Engine& engine, Random& random) { engine.SetTarget(random.Mesh(), random.Toss()); },
    [](Engine& engine, Random& random) {
        engine.SetTargets({{random.Mesh(), -0.5f, 0.5f, 1, 0, 0, 1}}, random.Toss(), random.Toss());
    },
    [](Engine& engine, Random&) { engine.ClearTargets(); },
    [](Engine& engine, Random& random) { engine.SetGougeThreshold(random.In(-1, 0), -1); },
    [](Engine& engine, Random& random) { engine.SetDeviationOffset(random.In(0, 1)); },
    [](Engine& engine, Random& random) { engine.BooleanSubtract(random.Mesh()); },
    [](Engine& engine, Random& random) { engine.AddCollisionMesh(random.Mesh(), 1, random.Place()); },
    [](Engine& engine, Random& random)
    { engine.SetTurningSpindleMode(VerifierUtil::TurningSpindleMode(random.Pick(3))); },
    [](Engine& engine, Random& random)
    { engine.SetTurningRotaryAxis(VerifierUtil::TurningRotaryAxis(random.Pick(3))); },
    [](Engine& engine, Random&) { engine.ResetTurningSpindleAutoMode(); },
    [](Engine& engine, Random&) {
        engine.IncreaseZoomToBB({5, 5, 5}, {10, 10, 10});
    },
    [](Engine& engine, Random&) { engine.DecreaseZoom(); },
    [](Engine& engine, Random&) { engine.ResetToInitialStock(); },
    [](Engine& engine, Random&) { engine.Reset(); },
    [](Engine& engine, Random& random) {
        engine.SetStockCylinder(10, 6, {5, 5, 0}, random.PointIn({0, 0, 0.5f}, {1, 1, 1}), {}, {});
    },
    [](Engine& engine, Random& random)
    {
        const misc::qdstring point = engine.GetExperimentalMethods().CreateRestorePoint();
        kCuts[0](engine, random);
        engine.GetExperimentalMethods().Restore(point);
    },
    [](Engine& engine, Random&)
    {
        SaveAndLoad([&](auto& stream) { engine.SaveStock(stream, nullptr); },
            [&](auto& stream) { engine.LoadStock(stream, nullptr); });
    },
    [](Engine& engine, Random&)
    {
        SaveAndLoad([&](auto& stream) { engine.SaveRestorePoint(stream); },
            [&](auto& stream) { engine.LoadRestorePoint(stream); });
    },
    [](Engine& engine, Random&)
    {
        SaveAndLoad([&](auto& stream) { engine.SaveSimulation(stream, nullptr); },
            [&](auto& stream) { engine.LoadSimulation(stream, nullptr); });
    },
    [](Engine& engine, Random& random)
    {
        const Engine::ToolPointer tool = engine.GetCurrentCutTool();
        engine.SetTool(tool, 2);
        kCuts[random.Pick(2)](engine, random);
        engine.SetTool(tool, 2); // once more
    },
};

/// What no saved state has.
std::vector<float> Ask(Engine& engine)
{
    bool modes[4];
    bool cuts[4];
    engine.GetMoveModes(modes[0], modes[1], modes[2], modes[3]);
    engine.GetCuttingPart(cuts[0], cuts[1], cuts[2], cuts[3]);
    std::vector<float> answers(modes, modes + 4);
    answers.insert(answers.end(), cuts, cuts + 4);
    answers.insert(answers.end(), {engine.GetSafetyDistance(), engine.GetDeviationOffset()});
    if (engine.HasStock())
        for (const VerifierUtil::GougeReport& gouge : engine.GetGougeList())
            answers.push_back(gouge.deviation);
    return answers;
}

/// The engine refuses some calls, also when they are replayed.
void Work(Engine& engine, Random& random, int stepCount)
{
    for (int i = 0; i < stepCount; ++i)
        try
        {
            (random.Toss() ? kCuts[random.Pick(std::size(kCuts))] : kOthers[random.Pick(std::size(kOthers))])(
                engine, random);
        }
        catch (const misc::qdException&)
        {
        }
}
} // namespace

TEST(RandomRecordings, ReplayToTheSameState)
{
    constexpr int kJobs = 80;
    for (int seed = 0; seed < kJobs; ++seed)
    {
        SCOPED_TRACE(seed);
        Random random(seed);
        MillingHost host({0, 0, 0}, {20, 15, 10}, 1, VerifierUtil::WorkpieceRepresentations(1 + seed % 3));
        Engine& engine = *host.engine;
        engine.SetTools({{random.Tool(), 3}, {random.Tool(), 4}});
        Work(engine, random, random.Pick(10));
        SaveAndLoad([&](auto& stream) { engine.SaveSimulation(stream, nullptr); }, // leaves only what can be saved
            [&](auto& stream) { engine.LoadSimulation(stream, nullptr); });

        misc::qdMemoryIOStream log;
        engine.StartRecord(log);
        Work(engine, random, 1 + random.Pick(12));
        engine.StopRecord();

        MillingHost replay;
        log.SetPosition(0);
        replay.engine->OpenPlayer(log);
        while (!replay.engine->PlayNextStep().empty())
            ;
        EXPECT_EQ(Ask(*replay.engine), Ask(engine));
        EXPECT_TRUE(SaveSimulation(*replay.engine) == SaveSimulation(engine));
    }
}
