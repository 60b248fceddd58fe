/*
 * Runs engines in several threads and processes and checks that this changes no result and blocks
 * nothing. A host driven by a seeded random generator makes the same calls whenever it gets the
 * same seed, so a run alone can be compared with one beside other hosts or with refinement in the
 * background. Other tests fork in the middle of a refinement, move chunks between two engines in
 * both directions, or draw a window while a recording is played. Threads are joined before the
 * objects they refer to are destroyed.
 */
#include "foundation/streams/qdMemoryIOStream.h"
#include "qdVerifierUtil/src/interface/RefineNotifier.h"
#include "qdVerifierUtil/src/interface/qdExperimentalMethods.h"
#include "tests/api/MillingHost.h"
#include "tests/api/OpenGLView.h"
#include "tests/api/Switched.h"
#include "tests/foundation/streams/StreamTesting.h"
#include "tests/meshes/MeshTesting.h"

#include <gtest/gtest.h>

#include <sys/wait.h>
#include <unistd.h>

#include <atomic>
#include <chrono>
#include <filesystem>
#include <random>
#include <thread>

/// What may happen at the same time: hosts work with several engines, and an engine refines its stock meanwhile.
namespace
{
constexpr VerifierUtil::RefineBox kAll{{-10, -10, -10}, {100, 100, 100}, 2, 0};

/// Does what chance wants, so that two hosts with the same seed do the same.
class RandomHost : public MillingHost
{
public:
    /// What several hosts share.
    struct Shared
    {
        std::vector<Tool> tools{MakeEndMill(8, 20), MakeEndMill(3, 12),
            misc::MakeAutoPointer<cadcam::qdSpherMill>(6, cadcam::MakeCylinderHolder(30, 20, kMetric), 30, 15,
                cadcam::MakeCylinderArbor(6, 4, kMetric), kMetric)};
        qdKinetraVerifier::MeshPointer target =
            misc::MakeAutoPointer<cadcam::qdTMesh<float>>(cadcam::MakeBox<float>({2, 2, 0}, {38, 28, 12}));
    };

    RandomHost(unsigned seed, const Shared& shared)
        : MillingHost({0, 0, 0}, {40, 30, 15}, 1, VerifierUtil::QDV_FM_DEXELBLOCK), m_random(seed), m_shared(shared)
    {
        engine->SetTool(shared.tools.front(), 0);
        engine->SetTarget(shared.target, false);
    }

    void Work(int callCount)
    {
        for (int i = 0; i < callCount; ++i)
            CallAnything();
    }

    std::vector<float> GetResults()
    {
        std::vector<int> chunks;
        engine->GetChunks(chunks);
        // The tests compare these numbers for equality, without a tolerance.
        return {engine->GetCurrentStockVolume(), static_cast<float>(chunks.size()),
            static_cast<float>(engine->GetGougeList().size())};
    }

private:
    // Both ends belong to the range, so count must be at least 1. The distribution is made anew
    // each time, which leaves the whole state in m_random.
    int Choose(int count) { return std::uniform_int_distribution(0, count - 1)(m_random); }

    Frame ChooseFrame()
    {
        // Two statements fix the order of these draws, which C++ leaves open among function
        // arguments. x goes from -5 to 44, y from -5 to 34 and z from 4 to 15, so moves may also
        // begin or end beside the stock of 40 by 30 by 15.
        const auto x = static_cast<float>(Choose(50) - 5);
        const auto y = static_cast<float>(Choose(40) - 5);
        return At(x, y, static_cast<float>(4 + Choose(12)));
    }

    void CallAnything()
    {
        const Frame from = ChooseFrame();
        const Frame to = ChooseFrame();
        std::vector<VerifierUtil::VerificationResult> results;
        // Eleven of the 14 numbers have a case of their own, so 3 calls in 14 are plain cuts on
        // average.
        switch (Choose(14))
        {
        case 0:
            engine->SetTool(m_shared.tools[Choose(3)], Choose(5));
            break;
        case 1:
        {
            VerifierUtil::qdvToolBehavior behavior;
            behavior.Shaft.RemovesMaterial = Choose(2);
            engine->SetToolBehavior(behavior, Choose(2));
            break;
        }
        case 2:
            engine->SetMoveModes(true, Choose(2), false, true);
            break;
        case 3:
            for (int i = 0; i < 12; ++i)
                engine->BufferedCut(At(to.position.x, i, 9), At(from.position.x, i, 9));
            engine->SimulateBufferedCuts(results);
            break;
        case 4:
            engine->GetMesh(nullptr, 0.01f, false);
            break;
        case 5:
            engine->GetGougeList();
            break;
        case 6:
        {
            misc::qdMemoryIOStream stream;
            engine->SaveSimulation(stream, nullptr);
            // Loading begins at the current position, which is behind the data after saving.
            stream.SetPosition(0);
            const bool refines = engine->IsAutoRefine();
            engine->LoadSimulation(stream, nullptr);
            EXPECT_EQ(engine->IsAutoRefine(), refines);
            break;
        }
        case 7:
        {
            auto& methods = engine->GetExperimentalMethods();
            const misc::qdstring point = methods.CreateRestorePoint();
            // The cut lies between making the point and going back to it, so it should leave no
            // trace in the results.
            engine->Cut(from, to);
            methods.Restore(point);
            break;
        }
        case 8:
            engine->SetCollisionTolerance(0.1f * static_cast<float>(Choose(3)));
            engine->GetExperimentalMethods().SetToolRefineFactor(Choose(5), 2);
            break;
        case 9:
            engine->MarkChunks();
            // Three times in four it stays with marking. Otherwise the host begins again with the
            // stock and the tool it had after its constructor.
            if (Choose(4) > 0)
                break;
            engine->ResetToInitialStock();
            engine->SetTool(m_shared.tools.front(), 0);
            break;
        case 10:
            engine->DeleteChunksNotTouching({{1, 1, 1}}, 1);
            break;
        default:
            engine->Cut(from, to);
        }
    }

    std::minstd_rand m_random;
    // Only a reference, so the shared objects must outlive the host.
    const Shared& m_shared;
};

class Notifier : public VerifierUtil::RefineNotifier
{
public:
    void OnRedrawNeeded() override {}
    void OnStarted(bool) override {}
    void OnFinished() override {}
    // Makes an error of the refinement fail the test. Without this override nothing here would
    // report it.
    void OnFailed(misc::qdAutoPointer<misc::qdException> exception) override
    {
        if (exception)
            ADD_FAILURE() << exception->GetFullMessage().ToUtf8();
    }
    void OnProgress(float, float, float) override {}
};

TEST(SeveralThreads, ChangeNoResult)
{
    constexpr int kHosts = 3;
    constexpr int kCalls = 60;
    const RandomHost::Shared shared;
    std::vector<std::vector<float>> alone(kHosts);
    for (int i = 0; i < kHosts; ++i)
    {
        // First one host after another and without refinement, as the measure for the threads.
        RandomHost host(i, shared);
        host.Work(kCalls);
        alone[i] = host.GetResults();
    }
    // The last of the locals, so its destructor joins the threads while the objects that they
    // refer to still exist.
    std::vector<std::jthread> threads;
    for (int i = 0; i < kHosts; ++i)
        threads.emplace_back(
            [&, i]
            {
                RandomHost host(i, shared);
                host.engine->SetRefineNotifier(misc::MakeAutoPointer<Notifier>());
                host.engine->StartAutoRefine(0, {kAll});
                host.Work(kCalls);
                EXPECT_EQ(host.GetResults(), alone[i]);
            });
}

/// One half goes to another engine with all that the first one knows.
TEST(SeveralThreads, WorkOnHalvesOfOneStock)
{
    constexpr int kCalls = 20;
    const RandomHost::Shared shared;
    const auto work = [&](bool atOnce)
    {
        RandomHost left(1, shared);
        RandomHost right(2, shared);
        // The mill is 8 wide and goes through the bottom at x = 20. That leaves two blocks 16
        // long, of 16 * 30 * 15 = 7200 each, and the point given next lies in the right one.
        left.engine->Cut(left.At(20, -10, -1), left.At(20, 40, -1));
        left.engine->SplitOffClampedChunks({{39, 1, 1}}, 1, *right.engine);
        EXPECT_NEAR(left.engine->GetCurrentStockVolume(), right.engine->GetCurrentStockVolume(), 500);
        std::jthread other([&] { right.Work(kCalls); });
        // Either the right half is finished before the left one begins, or both work at once. In
        // both cases the thread has ended before its results are read.
        if (!atOnce)
            other.join();
        left.Work(kCalls);
        if (atOnce)
            other.join();
        return std::pair(left.GetResults(), right.GetResults());
    };
    EXPECT_EQ(work(true), work(false));
}

/// A server forks workers while an engine keeps its stock refined. They have none of its threads.
TEST(SeveralThreads, StayBehindWhenAProcessForks)
{
    constexpr auto kModel = VerifierUtil::QDV_FM_DEXELBLOCK;
    constexpr unsigned kPatience = 60; // seconds, until the system ends the worker
    const VerifierUtil::RefineBox everywhere{{0, 0, 0}, {60, 40, 20}, 4, 0};
    MillingHost host({0, 0, 0}, {60, 40, 20}, 1, kModel);
    host.engine->SetTool(MillingHost::MakeBallMill(8), 1);
    host.engine->StartAutoRefine(0, {everywhere});
    for (int i = 0; i < 4; ++i)
    {
        const auto y = static_cast<float>(5 + 10 * i);
        host.engine->Cut(MillingHost::At(-10, y, 15), MillingHost::At(70, y + 3, 15));
        // The pause grows from 60 to 90 milliseconds, so the forks come at different moments of
        // the refinement.
        std::this_thread::sleep_for(std::chrono::milliseconds(60 + 10 * i)); // the refinement begins meanwhile
        const pid_t worker = fork();
        if (worker == 0)
        {
            // A worker that hangs is ended by the signal, so waitpid returns and the status is not
            // 0.
            alarm(kPatience);
            {
                const MillingHost job({0, 0, 0}, {60, 40, 20}, 1, kModel);
                job.engine->SetTool(MillingHost::MakeBallMill(8), 1);
                job.engine->Cut(MillingHost::At(-10, y, 15), MillingHost::At(70, y, 15));
                job.engine->Refine({everywhere});
            }
            // The copy of the parent's engine must come to an end here too, though the threads
            // that worked for it don't exist in this process.
            host.engine.reset();
            // Skips the exit handlers and buffered output inherited from the parent, which would
            // otherwise run and appear a second time.
            _exit(0);
        }
        int status = -1;
        waitpid(worker, &status, 0);
        EXPECT_EQ(status, 0);
    }
}

TEST(SeveralThreads, MoveChunksBothWaysBetweenTwoEngines)
{
    const RandomHost::Shared shared;
    RandomHost first(0, shared);
    RandomHost second(1, shared);
    const auto exchange = [](RandomHost& from, RandomHost& to)
    {
        for (int i = 0; i < 20; ++i)
            from.engine->MergeChunksAfterSplit(*to.engine);
    };
    // Both threads name the same two engines, but in opposite order. No result is compared: the
    // test is that neither waits for the other forever.
    const std::jthread other([&] { exchange(second, first); });
    exchange(first, second);
}

/// The window shows what the steps took, and its messages come to a thread of its own.
TEST(SeveralThreads, ShowAReplayWhileItGoesOn)
{
    struct WindowFile
    {
        ~WindowFile() { std::filesystem::remove("VerifierDebug.ini"); }
    };
    // Declared before the host and therefore destroyed after it, when the engine has written the
    // file.
    const WindowFile windowFile; // the overlay writes it when the engine ends
    MillingHost host;
    host.engine->SetTool(MillingHost::MakeEndMill(8, 20), 0);
    const Switched overlay(*host.engine, "DebugOverlay");
    const Switched profiling(*host.engine, "ZrbProfiling");
    misc::qdMemoryIOStream log;
    host.engine->StartRecord(log);
    constexpr int kCuts = 200;
    for (int i = 0; i < kCuts; ++i)
        host.engine->Cut(host.At(5, static_cast<float>(i % 60), 30), host.At(90, static_cast<float>(i % 60), 30));
    host.engine->StopRecord();
    std::string content = GetContent(log);

    std::atomic<bool> isPlaying = true;
    std::jthread window(
        [&]
        {
            // Made in this thread because an OpenGL context is current only in the thread that
            // made it so.
            const OpenGLView view(10);
            while (isPlaying)
                host.engine->DrawDebugOverlay(nullptr);
        });
    std::jthread messages(
        [&]
        {
            while (isPlaying)
                host.engine->IterateDebugOverlay(512, 0, 20 | 20 << 16);
        });
    misc::qdMemoryIOStream stream;
    stream.Attach(content.data(), content.size());
    host.engine->OpenPlayer(stream);
    int steps = 0;
    while (!host.engine->PlayNextStep().empty())
        ++steps;
    // Ends both loops. Otherwise the destructors of the threads would wait for them forever.
    isPlaying = false;
    EXPECT_GE(steps, kCuts);
}
} // namespace
