/*
 * Simulates long rows of moves in ways that must come to the same end: move by move or in batches,
 * with one thread or eight, in one go or with an interruption. RandomProgram draws a Program once,
 * and Run then plays it on several engines, where the given function decides whether a move is cut
 * at once or buffered until SimulateBufferedCuts. When programs are compared, OnSimulationEnded
 * comes before the final volumes are read. The last tests look at listeners that hear of resets,
 * of finished moves and of the engine's end.
 */
#include "foundation/AtEnd.h"
#include "foundation/ParallelFor.h"
#include "settings/qdDebugSettings.h"
#include "tests/api/MillingHost.h"
#include "tests/api/Switched.h"
#include "tests/foundation/ImpatientUser.h"

#include <gtest/gtest.h>

#include <atomic>
#include <cmath>
#include <functional>
#include <latch>
#include <random>
#include <thread>

namespace
{
using enum VerifierUtil::WorkpieceRepresentations;
using Engine = qdKinetraVerifier;
using Frame = MATH::Frame<float>;
using Results = std::vector<VerifierUtil::VerificationResult>;

/// A host's program: moves, and what changes between them.
struct Program
{
    /// One thing that the host does; moves are given to the function.
    using Cut = std::function<void(const Frame&, const Frame&)>;
    std::vector<std::function<void(Engine&, const Cut&)>> steps;

    // Changes act on the engine at once, even if the given function merely buffers the moves. So a
    // buffered move must be simulated with the settings from its place in the row, not with the
    // latest ones.
    void Run(Engine& engine, const Cut& cut) const
    {
        for (const auto& step : steps)
            step(engine, cut);
    }
};

class RandomProgram
{
public:
    RandomProgram(unsigned seed, bool leans) : m_random(seed), m_leans(leans) {}

    // All random numbers are drawn here and not when the steps run, so every run of the program is
    // the same. Each move begins where the last one ended, and about a third of them follow a
    // change of settings.
    Program Make(int moves)
    {
        Program program;
        program.steps.push_back(PickTools());
        for (int i = 0; i < moves; ++i)
        {
            if (PickNumber(3) == 0)
                program.steps.push_back(PickChange());
            const Frame from = m_position;
            m_position = PickNext();
            program.steps.push_back([from, to = m_position](Engine&, const Program::Cut& cut) { cut(from, to); });
        }
        return program;
    }

private:
    using Step = std::function<void(Engine&, const Program::Cut&)>;

    int PickNumber(int count) { return std::uniform_int_distribution(0, count - 1)(m_random); }
    float Pick(float low, float high) { return std::uniform_real_distribution(low, high)(m_random); }

    Step PickTools()
    {
        return [](Engine& engine, const Program::Cut&)
        {
            std::vector<VerifierUtil::qdSetToolParameters> tools;
            // Gives the sizes 4, 7 and 10 the numbers 0, 1 and 2, the same range from which
            // PickChange takes the current tool.
            for (int i = 0; i < 3; ++i)
                tools.push_back({MillingHost::MakeEndMill(4 + 3 * i, 10, 15, 12, 4, 20), i});
            engine.SetTools(tools);
        };
    }

    Step PickChange()
    {
        switch (PickNumber(6))
        {
        case 0:
            return PickTools();
        case 1:
            return [tool = PickNumber(3)](Engine& engine, const auto&) { engine.SetCurrentCutTool(tool); };
        case 2:
            return [isRapid = PickNumber(3) == 0](Engine& engine, const auto&) { engine.SetRapidMode(isRapid); };
        case 3:
            return [size = Pick(0, 0.3f)](Engine& engine, const auto&) { engine.SetCollisionTolerance(size); };
        case 4:
            return [size = Pick(0, 2)](Engine& engine, const auto&) { engine.SetSafetyDistance(size); };
        default:
            return PickBehavior();
        }
    }

    Step PickBehavior()
    {
        VerifierUtil::qdvToolBehavior behavior;
        for (auto* part : {&behavior.Flute, &behavior.Shaft, &behavior.Arbor, &behavior.Holder})
        {
            // The flute removes material in 4 of 5 draws and the other parts in 2 of 3, so that
            // shaft, arbor and holder may cut as well.
            part->RemovesMaterial = PickNumber(part == &behavior.Flute ? 5 : 3) != 1;
            part->IsCollisionChecked = PickNumber(2) == 0;
            part->IsSafetyDistanceChecked = PickNumber(4) == 0;
        }
        return [behavior, ofTool = PickNumber(2) == 0](Engine& engine, const auto&)
        { engine.SetToolBehavior(behavior, ofTool); };
    }

    Frame PickNext()
    {
        // Starts from the last place, so whatever a case leaves alone is kept, including the tilt.
        // The range from -10 to 50 reaches 10 past the block of 40 on both sides, so that moves
        // also enter and leave it from outside.
        Frame next = m_position;
        switch (PickNumber(6))
        {
        case 0:
            next.position.z = Pick(5, 60);
            break;
        case 1:
            next.position.x = Pick(-10, 50);
            break;
        case 2:
            next.position = {Pick(-10, 50), Pick(-10, 50), next.position.z};
            break;
        case 3: // stands still
            break;
        default:
            next.position = {Pick(-10, 50), Pick(-10, 50), Pick(15, 60)};
        }
        // Comes after the switch, so even a move that stands still may turn. With 1 upwards and at
        // most 0.5 in x and y, the axis leans by no more than about 35 degrees.
        if (m_leans && PickNumber(3) == 0)
            next.rotation = MATH::Quaternion<float>::FromDirection({Pick(-0.5f, 0.5f), Pick(-0.5f, 0.5f), 1});
        return next;
    }

    std::mt19937 m_random;
    bool m_leans;
    Frame m_position = MillingHost::At(20, 20, 60);
};

MillingHost MakeHost(VerifierUtil::WorkpieceRepresentations model)
{
    MillingHost host({0, 0, 0}, {40, 40, 40}, 1, model);
    host.engine->EnableVolumeTracking(false); // or each way ends with its move
    return host;
}

Results CutMoveByMove(Engine& engine, const Program& program)
{
    Results results;
    program.Run(engine,
        [&](const Frame& from, const Frame& to)
        {
            engine.Cut(from, to);
            engine.GetVerificationResult(results.emplace_back());
        });
    return results;
}

Results CutInBatches(Engine& engine, const Program& program)
{
    // Has a fixed seed of its own, so the same program is always cut into the same batches, of
    // about 30 moves on average.
    std::mt19937 random(1);
    Results all;
    const auto simulate = [&]
    {
        Results results;
        engine.SimulateBufferedCuts(results);
        all.insert(all.end(), results.begin(), results.end());
    };
    program.Run(engine,
        [&](const Frame& from, const Frame& to)
        {
            engine.BufferedCut(from, to);
            if (random() % 30 == 0)
                simulate();
        });
    // Cuts what is still waiting since the last batch; without it, results would be missing at the
    // end.
    simulate();
    return all;
}

TEST(LongPrograms, DoTheSameMoveByMoveInBatchesAndOnceMore)
{
    for (const auto model : {QDV_FM_FIELD, QDV_FM_EXTFIELD, QDV_FM_DEXELBLOCK})
        for (const unsigned seed : {1, 2})
        {
            const Program program = RandomProgram(seed, seed % 2 == 0).Make(80);
            MillingHost single = MakeHost(model);
            MillingHost buffered = MakeHost(model);
            const Results expected = CutMoveByMove(*single.engine, program);
            const Results results = CutInBatches(*buffered.engine, program);
            ASSERT_EQ(results.size(), expected.size());
            for (std::size_t i = 0; i < results.size(); ++i)
            {
                EXPECT_EQ(results[i].collisionFlags, expected[i].collisionFlags) << model << " " << seed << " " << i;
                EXPECT_EQ(results[i].customToolId, expected[i].customToolId);
            }

            single.engine->OnSimulationEnded();
            buffered.engine->OnSimulationEnded();
            const float volume = single.engine->GetCurrentStockVolume();
            const float tolerance = 1e-5f * volume;
            EXPECT_NEAR(buffered.engine->GetCurrentStockVolume(), volume, tolerance) << model << " " << seed;

            single.engine->ResimulateStock();
            single.engine->Cut(MillingHost::At(0, 0, 60), MillingHost::At(40, 40, 60)); // lets waiting cuts happen
            single.engine->OnSimulationEnded();
            EXPECT_NEAR(single.engine->GetCurrentStockVolume(), volume, tolerance) << model << " " << seed;
        }
}

TEST(LongPrograms, DoTheSameWithOneThreadAndWithEight)
{
    const auto simulate = [](auto model, const Program& program, bool measures, const wchar_t* threads)
    {
        MillingHost host = MakeHost(model);
        host.engine->EnableVolumeTracking(measures);
        // The setting does not belong to the host and would outlive it, so it is set back to 0
        // below before the next run.
        qdDebugSettings::SetValue(L"ParallelSolidThreadCount", threads);
        std::string report;
        for (const auto& result : CutInBatches(*host.engine, program))
            report += std::to_string(result.collisionFlags) + (result.removedMaterial ? "r" : "") +
                      (result.maybeCutting ? "m" : "") + (result.maybeCollision ? "c " : " ");
        host.engine->OnSimulationEnded();
        std::vector<float> volumes;
        std::vector<float> ids;
        host.engine->GetExperimentalMethods().GetRemovedVolumesAndMoveIds(volumes, ids);
        // Compares hundredths, so that the tiniest differences seldom count: 12.344 and 12.341
        // both become 1234.
        for (const float volume : volumes)
            report += std::to_string(std::lround(100 * volume)) + " ";
        qdDebugSettings::SetValue(L"ParallelSolidThreadCount", L"0");
        return report + std::to_string(host.engine->GetCurrentStockVolume());
    };
    for (const auto model : {QDV_FM_FIELD, QDV_FM_EXTFIELD, QDV_FM_DEXELBLOCK})
        for (const unsigned seed : {1, 2, 3, 4})
        {
            const Program program = RandomProgram(seed, seed % 2 == 0).Make(150);
            for (const bool measures : {false, true})
                EXPECT_EQ(simulate(model, program, measures, L"8"), simulate(model, program, measures, L"1"))
                    << "model " << model << ", program " << seed << (measures ? ", measured" : "");
        }
}

/// Stops the simulation, or fails when it has come to some position.
class Interrupter : public qdKinetraVerifierProgressHandler
{
public:
    // With 0 it never throws but asks for a stop at the first question; with a positive number it
    // throws as soon as that position is reached or passed.
    explicit Interrupter(std::int32_t failsAt) : m_failsAt(failsAt) {}

    bool IsAborted() override { return m_failsAt == 0; }
    void SetCount(std::int32_t) override {}
    void SetPosition(std::int32_t position) override
    {
        if (m_failsAt > 0 && position >= m_failsAt)
            throw misc::qdException(77, L"The host has failed.");
    }
    void SetOperationKind(std::int32_t) override {}

private:
    std::int32_t m_failsAt;
};

TEST(LongPrograms, GoOnAfterAnInterruption)
{
    constexpr int kMoves = 605; // the last ones are only reported together
    constexpr float kStep = 0.05f;
    for (const bool isMeasured : {true, false})
        for (const std::int32_t failsAt : {1, kMoves, 0})
        {
            MillingHost host;
            qdKinetraVerifier& engine = *host.engine;
            const Switched threads(engine, "ParallelSolidThreadCount", "4");
            engine.EnableVolumeTracking(isMeasured);
            engine.SetTool(host.MakeEndMill(10, 50), 0);
            for (int i = 0; i < kMoves; ++i)
            {
                // Every layer is 0.05 thick and frees 1000 * 0.05 = 50. After 605 layers the mill
                // stands at 40 - 30.25 = 9.75, and 240000 - 30250 = 209750 is left.
                const float z = 40 - kStep * static_cast<float>(i + 1);
                engine.BufferedCut(host.At(-10, 30.25f, z), host.At(110, 30.25f, z));
            }

            Interrupter interrupter(failsAt);
            engine.SetProgressHandler(&interrupter);
            Results results;
            std::vector<float> volumes;
            std::vector<float> allVolumes;
            try
            {
                engine.SimulateBufferedCuts(results);
                // Reached only if nothing was thrown, which is right for the stop alone. Then the
                // volumes so far are fetched here; after a failure they stay with the engine until
                // the call after the second run, so the lists make up 605 volumes either way.
                EXPECT_EQ(failsAt, 0);
                engine.GetRemovedVolumes(allVolumes);
            }
            catch (const misc::qdException& exception)
            {
                EXPECT_EQ(exception.GetCode(), 77u);
            }
            EXPECT_LT(results.size(), kMoves);

            engine.SetProgressHandler(nullptr);
            // Goes on with the moves that are left. A move done twice or lost would show in the
            // number of volumes or in the final stock.
            engine.SimulateBufferedCuts(results);
            engine.GetRemovedVolumes(volumes);
            allVolumes.insert(allVolumes.end(), volumes.begin(), volumes.end());
            ASSERT_EQ(allVolumes.size(), kMoves);
            // Without measuring, the engine reports -1 for every move.
            for (const float volume : allVolumes)
                ASSERT_NEAR(volume, isMeasured ? 1000 * kStep : -1, 0.1f);
            EXPECT_NEAR(engine.GetCurrentStockVolume(), 240000 - 1000 * kStep * kMoves, 1);
        }
}

TEST(LongPrograms, StopSoonWhenOneThreadDoesTheWorkOfFour)
{
    constexpr int kPatience = 30;
    class User : public ImpatientUser
    {
    public:
        bool IsAborted() override { return ++questions > kPatience; }

        std::atomic<int> questions = 0;
    };
    const std::int32_t threadCount = 8 + qdOpenMPParams::GetThreadCount(); // more than other tests have called
    // Has one place more than there are workers, for this thread: once it gets past, all workers
    // are held and none of them is free to help the simulation.
    std::latch allAreBusy(threadCount + 1);
    std::latch isDone(1);
    const std::jthread otherWork(
        [&]
        {
            misc::RunTogether(threadCount,
                [&](std::int32_t)
                {
                    allAreBusy.arrive_and_wait();
                    isDone.wait();
                });
        });
    // Made after otherWork and so destroyed before it: the workers are let go first, and then the
    // jthread can join. The other way round the test would wait forever, also when it leaves early
    // by an exception.
    const misc::AtEnd end([&] { isDone.count_down(); });
    allAreBusy.arrive_and_wait();

    MillingHost host;
    const Switched threads(*host.engine, "ParallelSolidThreadCount", "4");
    host.engine->EnableVolumeTracking(false);
    host.engine->SetTool(host.MakeEndMill(10, 50), 0);
    for (int i = 0; i < 5000; ++i)
        host.engine->BufferedCut(host.At(50, 30, 38), host.At(51, 30, 38));
    User user;
    host.engine->SetProgressHandler(&user);
    Results results;
    host.engine->SimulateBufferedCuts(results);
    EXPECT_LT(results.size(), 5000u);
    // Question 31 is the first to get true. The limit of 34 leaves room for the three other shares
    // of the work to ask once more, but not for 5000 moves to go on asking.
    EXPECT_LE(user.questions, kPatience + 4);
}

TEST(LongPrograms, EndForHostsThatWantToKnow)
{
    class Listener : public VerifierUtil::qdvResettable
    {
    public:
        void OnReset() override { ++resets; }
        void OnEngineDestroyed() override { isDestroyed = true; }

        int resets = 0;
        bool isDestroyed = false;
    };
    Listener listener;
    Listener deafListener;
    {
        MillingHost host;
        host.engine->RegisterResettable(&listener);
        // A second registration must not count: the two resets below give 2 and not 4.
        // ResimulateStock is no reset for listeners.
        host.engine->RegisterResettable(&listener);
        host.engine->RegisterResettable(&deafListener);
        host.engine->UnregisterResettable(&deafListener);
        host.engine->ResimulateStock();
        EXPECT_EQ(listener.resets, 0);
        host.engine->ResetToInitialStock();
        host.engine->Reset();
        EXPECT_EQ(listener.resets, 2);
    }
    EXPECT_TRUE(listener.isDestroyed);
    EXPECT_FALSE(deafListener.isDestroyed || deafListener.resets > 0);
}

TEST(LongPrograms, TellHandlersTheResultOfTheirMove)
{
    class Handler : public VerifierUtil::qdvMoveFinishedHandler
    {
    public:
        explicit Handler(Engine& engine) : m_engine(engine) {}

        void OnMoveFinished() override
        {
            // Stored before the nested Cut, which calls this method again: the list then holds two
            // entries, so the second call starts no further move. Otherwise the handler would call
            // itself without end.
            flags.push_back(m_engine.GetVerificationResult());
            if (flags.size() == 1)
                m_engine.Cut(MillingHost::At(0, 0, 60), MillingHost::At(9, 0, 60)); // a handler may go on
        }
        void OnEngineDestroyed() override { m_engine.UnregisterMoveFinishedHandler(this); }

        std::vector<std::uint32_t> flags;

    private:
        Engine& m_engine;
    };

    MillingHost host;
    Handler handler(*host.engine);
    host.engine->RegisterMoveFinishedHandler(&handler);
    host.engine->SetTool(host.MakeEndMill(10, 10), 0);
    host.engine->SetRapidMode(true);
    EXPECT_TRUE(host.engine->Cut(host.At(-10, 30, 35), host.At(110, 30, 35)));
    // The rapid move at z = 35 goes through the stock and collides; the handler's own move at z =
    // 60 passes above it and gives 0.
    EXPECT_EQ(handler.flags, (std::vector<std::uint32_t>{VerifierUtil::VerificationResult::FluteCollision, 0}));
    host.engine->UnregisterMoveFinishedHandler(&handler); // it goes first
}
} // namespace
