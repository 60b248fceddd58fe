#include "foundation/streams/qdMemoryIOStream.h"
#include "meshes/qdTMesh.h"
#include "qdVerifierUtil/src/interface/qdExperimentalMethods.h"
#include "qdVerifierUtil/src/interface/qdMoveTypes.h"
#include "tests/api/MillingHost.h"
#include "tests/meshes/MeshTesting.h"

#include <gtest/gtest.h>

#include <random>

/// Whatever a host did, all ways that bring a state back bring the same stock, pieces and answers.
namespace
{
using Engine = qdKinetraVerifier;
using Point = MillingHost::Point;

class Random
{
public:
    explicit Random(int seed) : m_generator(seed) {}

    int Pick(int count) { return std::uniform_int_distribution<int>(0, count - 1)(m_generator); }
    float In(int from, int to) { return static_cast<float>(10 * from + Pick(10 * (to - from) + 1)) / 10; }

private:
    std::mt19937 m_generator;
};

using Step = void (*)(Engine& engine, Random& random);

void CutAcross(Engine& engine, Random& random, float depth)
{
    const float x = random.In(0, 30);
    const float y = random.In(0, 20);
    if (random.Pick(2) == 0)
        engine.Cut(MillingHost::At(x, -5, depth), MillingHost::At(x, 25, depth));
    else
        engine.Cut(MillingHost::At(-5, y, depth), MillingHost::At(random.In(5, 35), y, depth));
}

int PickChunk(Engine& engine, Random& random)
{
    std::vector<int> ids;
    return engine.GetChunks(ids) == 0 ? 1 : ids[random.Pick(static_cast<int>(ids.size()))];
}

const Step kSteps[] = {
    [](Engine& engine, Random& random) { CutAcross(engine, random, -1); },
    [](Engine& engine, Random& random) { CutAcross(engine, random, -1); },
    [](Engine& engine, Random& random) { CutAcross(engine, random, random.In(1, 9)); },
    [](Engine& engine, Random& random) { engine.SetTool(MillingHost::MakeEndMill(1 + random.Pick(4), 30), 1); },
    [](Engine& engine, Random& random) { engine.DeleteChunk(PickChunk(engine, random)); },
    [](Engine& engine, Random& random) {
        engine.DeleteChunksTouching({{random.In(0, 30), random.In(0, 20), random.In(0, 10)}}, random.In(0, 1));
    },
    [](Engine& engine, Random& random) {
        engine.DeleteChunksNotTouching({{random.In(0, 30), random.In(0, 20), random.In(0, 10)}}, random.In(0, 1));
    },
    [](Engine& engine, Random&) { engine.MarkChunks(); },
    [](Engine& engine, Random& random)
    { engine.GetExperimentalMethods().SetChunkVisible(PickChunk(engine, random), random.Pick(2) == 0); },
    [](Engine& engine, Random& random)
    {
        const Point low{random.In(0, 20), random.In(0, 10), random.In(0, 5)};
        const auto box = misc::MakeAutoPointer<cadcam::qdTMesh<float>>(
            cadcam::MakeBox<float>(low, low + Point{random.In(1, 9), random.In(1, 9), random.In(1, 5)}));
        random.Pick(2) == 0 ? engine.BooleanUnify(box) : engine.BooleanSubtract(box);
    },
    [](Engine& engine, Random& random)
    {
        const MillingHost partner;
        engine.SplitOffChunksWithIds({PickChunk(engine, random)}, *partner.engine);
        CutAcross(*partner.engine, random, 5);
        engine.MergeChunksAfterSplit(*partner.engine);
    },
};

/// Some stocks refuse some of it.
void Work(Engine& engine, Random& random, int count)
{
    for (int i = 0; i < count; ++i)
        try
        {
            kSteps[random.Pick(std::size(kSteps))](engine, random);
        }
        catch (const misc::qdException&)
        {
        }
}

struct Answers
{
    std::vector<int> chunks;
    std::vector<float> volumes; ///< of the chunks, and of the stock
    std::vector<Point> surface;

    friend bool operator==(const Answers&, const Answers&) = default;
};

Answers Ask(Engine& engine)
{
    Answers answers;
    engine.GetChunks(answers.chunks);
    for (const int id : answers.chunks)
    {
        answers.volumes.push_back(engine.GetExperimentalMethods().GetChunkVolume(id));
        engine.GetExperimentalMethods().SetChunkVisible(id, true); // which no state has
    }
    answers.volumes.push_back(engine.GetCurrentStockVolume());
    answers.surface = engine.GetMesh(nullptr, 0, false)->GetPoints();
    return answers;
}

void Replay(Engine& engine, misc::qdMemoryIOStream& log)
{
    log.SetPosition(0);
    engine.OpenPlayer(log);
    while (!engine.PlayNextStep().empty())
        ;
}

/// Returns the engine that has the state in the end.
struct Way
{
    const char* name;
    bool needsRestorePoints;
    Engine& (*go)(Engine& engine, Engine& other, Random& random);
};

const Way kWays[] = {
    {"simulated again", false,
        [](Engine& engine, Engine&, Random&) -> Engine&
        {
            engine.ResimulateStock();
            return engine;
        }},
    {"saved and loaded", false,
        [](Engine& engine, Engine& other, Random&) -> Engine&
        {
            misc::qdMemoryIOStream file;
            engine.SaveSimulation(file, nullptr);
            file.SetPosition(0);
            other.LoadSimulation(file, nullptr);
            return other;
        }},
    {"loaded and simulated again", false,
        [](Engine& engine, Engine& other, Random& random) -> Engine&
        {
            Engine& loaded = kWays[1].go(engine, other, random);
            loaded.SetPrecision(1);
            loaded.ResimulateStock();
            return loaded;
        }},
    {"taken back", true,
        [](Engine& engine, Engine&, Random& random) -> Engine&
        {
            const misc::qdstring point = engine.GetExperimentalMethods().CreateRestorePoint();
            Work(engine, random, 4);
            engine.GetExperimentalMethods().Restore(point);
            return engine;
        }},
    {"taken back after it was simulated again", true,
        [](Engine& engine, Engine&, Random& random) -> Engine&
        {
            const misc::qdstring point = engine.GetExperimentalMethods().CreateRestorePoint();
            Work(engine, random, 2);
            engine.ResimulateStock();
            Work(engine, random, 2);
            engine.GetExperimentalMethods().Restore(point);
            return engine;
        }},
};
} // namespace

TEST(RandomReturns, BringTheSameStockAndPieces)
{
    constexpr int kJobs = 60;
    for (int seed = 0; seed < kJobs; ++seed)
    {
        Random random(seed);
        const auto model = VerifierUtil::WorkpieceRepresentations(1 + seed % 3);
        const MillingHost host({0, 0, 0}, {30, 20, 10}, 1, model);
        host.engine->SetTool(MillingHost::MakeEndMill(3, 30), 1);
        Work(*host.engine, random, 1 + random.Pick(10));
        for (int i = 0; i < 3; ++i)
        {
            const Way& way = kWays[random.Pick(std::size(kWays))];
            if (way.needsRestorePoints && model == VerifierUtil::QDV_FM_FIELD)
                continue;
            SCOPED_TRACE(std::to_string(seed) + ", " + way.name);
            const Answers before = Ask(*host.engine);
            const MillingHost other;
            const Answers after = Ask(way.go(*host.engine, *other.engine, random));
            EXPECT_EQ(after.chunks, before.chunks);
            EXPECT_EQ(after.volumes, before.volumes);
            EXPECT_TRUE(after.surface == before.surface);
            Work(*host.engine, random, 2);
        }
    }
}

/// What the host's handlers call is in the log as well.
TEST(RandomReturns, ReplayToTheSameStockAndPieces)
{
    struct Handler : VerifierUtil::qdvMoveFinishedHandler
    {
        Handler(Engine& engine, Random& random) : engine(engine), random(random) {}

        void OnMoveFinished() override
        {
            if (isWorking || random.Pick(4) != 0)
                return;
            isWorking = true;
            Work(engine, random, 1);
            isWorking = false;
        }
        void OnEngineDestroyed() override {}

        Engine& engine;
        Random& random;
        bool isWorking = false;
    };

    constexpr int kJobs = 60;
    for (int seed = 0; seed < kJobs; ++seed)
    {
        SCOPED_TRACE(seed);
        Random random(seed);
        const auto model = VerifierUtil::WorkpieceRepresentations(1 + seed % 3);
        const MillingHost host({0, 0, 0}, {30, 20, 10}, 1, model);
        Engine& engine = *host.engine;
        engine.SetTool(MillingHost::MakeEndMill(3, 30), 1);
        Work(engine, random, random.Pick(10));

        misc::qdMemoryIOStream log;
        engine.StartRecord(log);
        Handler handler(engine, random);
        engine.RegisterMoveFinishedHandler(&handler);
        Work(engine, random, 2 + random.Pick(10));
        engine.UnregisterMoveFinishedHandler(&handler);
        engine.StopRecord();

        const MillingHost replay;
        Replay(*replay.engine, log);
        EXPECT_TRUE(Ask(*replay.engine) == Ask(engine));
    }
}

/// Loading leaves the search for chunks to whoever needs them, but cuts that come first must not change their numbers.
TEST(RandomReturns, LetLoadedStocksGoOnWithTheirPieces)
{
    constexpr int kJobs = 60;
    for (int seed = 0; seed < kJobs; ++seed)
    {
        SCOPED_TRACE(seed);
        Random random(seed);
        const MillingHost host({0, 0, 0}, {30, 20, 10}, 1, VerifierUtil::WorkpieceRepresentations(1 + seed % 3));
        host.engine->SetTool(MillingHost::MakeEndMill(3, 30), 1);
        for (int i = random.Pick(4); i > 0; --i)
        {
            CutAcross(*host.engine, random, -1);
            host.engine->GetNumberOfChunks(); // so that they are numbered in their order
        }
        host.engine->GetNumberOfChunks();
        const MillingHost other;
        Engine& loaded = kWays[1].go(*host.engine, *other.engine, random);
        for (Engine* const engine : {&*host.engine, &loaded})
        {
            Random same(seed);
            for (int i = 0; i < 3; ++i)
                CutAcross(*engine, same, -1);
        }
        EXPECT_TRUE(Ask(loaded) == Ask(*host.engine));
    }
}
