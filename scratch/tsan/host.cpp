// Several threads in one engine, for the thread sanitizer. See README.md.
#include "qdVerifierUtil/src/interface/RefineNotifier.h"
#include "qdVerifierUtil/src/interface/qdExperimentalMethods.h"
#include "qdVerifierUtil/src/interface/qdvChunkDetectionHandler.h"
#include "tests/api/MillingHost.h"
#include "tests/api/OpenGLView.h"
#include "tests/meshes/MeshTesting.h"

#include <atomic>
#include <cstdio>
#include <cstdlib>
#include <iostream>
#include <random>
#include <thread>

using F = MATH::Frame<float>;
using P = cadcam::qdTPoint3d<float>;

// Counts reports for the summary at the end; no thread waits for them. A refinement may report
// while other threads work, hence the atomic counters.
struct Notifier : VerifierUtil::RefineNotifier
{
    void OnRedrawNeeded() override { ++redraws; }
    void OnStarted(bool) override {}
    void OnFinished() override { ++ends; }
    void OnFailed(misc::qdAutoPointer<misc::qdException> e) override
    {
        if (e)
            std::cerr << "REFINEMENT: " << e->GetFullMessage().ToUtf8() << "\n";
    }
    void OnProgress(float, float, float) override {}
    std::atomic<int> redraws = 0, ends = 0;
};

struct Chunks : VerifierUtil::qdvChunkDetectionHandler
{
    // Asks the engine again from inside its own report, so GetChunks must be callable while that
    // report is under way. The call is counted only once GetChunks has returned.
    void OnChunksChanged(qdKinetraVerifier& engine, std::uint64_t, std::uint64_t) override
    {
        std::vector<int> ids;
        engine.GetChunks(ids);
        ++calls;
    }
    std::atomic<int> calls = 0;
};

// Runs one round of a thread's loop. A qdException ends that round only, is printed with the name
// of the thread, and the loop goes on. Without this it would leave the thread's function and
// terminate the program, as exceptions of other types still do.
template <class Work>
void Try(const char* who, const Work& work)
{
    try
    {
        work();
    }
    catch (const misc::qdException& e)
    {
        std::cerr << who << ": " << e.GetFullMessage().ToUtf8() << "\n";
    }
}

int main(int argc, char** argv)
{
    const int model = std::atoi(argv[1]);   // 0 height field, 1 three boards
    // The model and the seconds must both be given; only the third argument may be missing.
    const int seconds = std::atoi(argv[2]);
    const bool readsValues = argc > 3 && std::atoi(argv[3]); // also calls that take no lock
    MillingHost host({0, 0, 0}, {30, 20, 20}, 1, model ? VerifierUtil::QDV_FM_DEXELBLOCK : VerifierUtil::QDV_FM_FIELD);
    auto& e = *host.engine;
    const auto notifier = misc::MakeAutoPointer<Notifier>();
    const auto chunks = misc::MakeAutoPointer<Chunks>();
    // The target's top is at 12 and the cutter's usual heights start at 8, so some cuts go into
    // the target and others stay above it.
    const auto target =
        misc::MakeAutoPointer<cadcam::qdTMesh<float>>(cadcam::MakeBox<float>({2, 2, 0}, {28, 18, 12}));
    e.SetTarget(target, false);
    e.SetRefineNotifier(notifier);
    // The notifier is set before this, so that it is there for the first refinement.
    if (model)
        e.StartAutoRefine(0, {{{-10, -10, -10}, {100, 100, 100}, 2, 0}});
    e.EnableIncrementalChunkDetection(chunks);
    e.EnableEngagementTracking(true);
    const std::vector<MillingHost::Tool> tools{
        MillingHost::MakeEndMill(8, 20), MillingHost::MakeEndMill(3, 20), MillingHost::MakeBallMill(6)};
    // A tool must be there before the first cut, as the cutter sets one in only about one round of
    // 40.
    e.SetTool(tools[0], 0);

    // This flag and the counters are declared outside the block, so they outlive the threads that
    // refer to them.
    std::atomic<bool> goesOn = true;
    std::atomic<int> cuts = 0, pictures = 0, meshes = 0, states = 0;
    {
        std::jthread cutter([&] {
            // The fixed seed gives the same row of random numbers in each run, though the threads
            // interleave differently.
            std::minstd_rand random(1);
            const auto choose = [&](int n) { return int(random() % n); };
            const auto frame = [&](bool tilts) {
                // x is -5 to 34 and y is -5 to 24, so cuts also start or end beside the stock. In
                // eight of nine cases z is 8 to 20; otherwise it is -1, below the bottom of the
                // stock, so that a cut can go right through.
                F f = MillingHost::At(choose(40) - 5.f, choose(30) - 5.f, choose(9) ? 8.f + choose(13) : -1.f);
                // The direction leans by 0, 0.2 or 0.4 in x and in y for 1 in z, so one in nine is
                // still upright.
                if (tilts)
                    f = F{f.position, MATH::Quaternion<float>::FromDirection({choose(3) * 0.2f, choose(3) * 0.2f, 1})};
                return f;
            };
            for (int i = 0; goesOn; ++i)
                Try("cutter", [&] {
                    std::vector<VerifierUtil::VerificationResult> results;
                    // 0 to 7 stand for special actions, the other 32 of 40 for a plain cut. A 5
                    // resets the stock only if choose(4) gives 0, about once in 160 rounds;
                    // otherwise it falls through to the plain cut.
                    const int what = choose(40);
                    e.SetMoveID(float(i));
                    // The 3 must match the number of tools above.
                    if (what == 0)
                        e.SetTool(tools[choose(3)], choose(5));
                    else if (what == 1)
                    {
                        for (int k = 0; k < 12; ++k)
                            e.BufferedCut(frame(false), frame(false));
                        e.SimulateBufferedCuts(results);
                    }
                    else if (what == 2)
                        e.MarkChunks();
                    else if (what == 3)
                        e.DeleteChunksNotTouching({{1, 1, 1}}, 1);
                    else if (what == 4)
                    {
                        // The point is taken before the cut, so that Restore goes back over a
                        // change that other threads may have seen.
                        auto& x = e.GetExperimentalMethods();
                        const auto point = x.CreateRestorePoint();
                        e.Cut(frame(false), frame(false));
                        x.Restore(point);
                    }
                    else if (what == 5 && !choose(4))
                        e.ResetToInitialStock(), e.SetTool(tools[0], 0);
                    else if (what == 6)
                        e.SetCollisionTolerance(0.1f * choose(3));
                    else if (what == 7)
                        e.SetPrecision(1);
                    else
                    {
                        // Only the model of three boards gets tilted tools, in about a third of
                        // its plain cuts. The end takes over the rotation of the start, so the
                        // tool doesn't turn on its way.
                        const F from = frame(model && choose(3) == 0);
                        const F to{frame(false).position, from.rotation};
                        e.Cut(from, to);
                    }
                    // Counts rounds that didn't throw, whatever they did: twelve buffered cuts
                    // count as one, and so does MarkChunks.
                    ++cuts;
                });
        });
        std::jthread viewer([&] {
            // Made in the thread that draws, because an OpenGL context is current for one thread
            // at a time.
            const OpenGLView view(60);
            constexpr VerifierUtil::WorkpieceDrawModes modes[] = {
                VerifierUtil::WDM_SOLID, VerifierUtil::WDM_DEVIATION};
            for (int i = 0; goesOn; ++i)
                Try("viewer", [&] {
                    // Rounds 0 to 9 are solid, 10 to 19 show the deviation, and so on in turn.
                    if (i % 10 == 0)
                        e.SetDrawMode(modes[i / 10 % 2]);
                    // The flag is true in rounds 0, 14 and 28 and false in 7 and 21. As 7 and 10
                    // share no factor, sections meet both draw modes.
                    if (i % 7 == 0)
                        e.SetSectionPlane({0, 1, 0}, 20.f, i % 14 == 0);
                    e.Draw();
                    P point, normal;
                    float moveId, deviation;
                    int part, tool;
                    e.SelectSurfaceInfo(30, 30, {}, &point, &normal, &moveId, &deviation, &part, &tool);
                    ++pictures;
                });
        });
        std::jthread asker([&] {
            for (int i = 0; goesOn; ++i)
                Try("asker", [&] {
                    e.GetMesh(nullptr, 0.01f, false);
                    std::vector<int> ids;
                    e.GetChunks(ids);
                    // The cutter may change the chunks after GetChunks, so an id can be out of
                    // date here. If the engine throws a qdException for it, Try drops the rest of
                    // the round.
                    for (const int id : ids)
                        e.GetChunkMesh(id, nullptr, 0.01f);
                    e.GetIntersectionPlanesStock({0, 0, 1}, {5.f, 10.f});
                    e.GetGougeList();
                    e.GetMeshAboveZLevel(10, 0.01f);
                    ++meshes;
                });
        });
        std::jthread reader([&] {
            while (goesOn)
                Try("reader", [&] {
                    std::vector<float> values;
                    e.GetCurrentStockVolume();
                    e.GetRemovedVolumes(values);
                    e.GetEngagementVolumes(values);
                    P a, b;
                    e.GetCurrentStockBoundingBox(a, b);
                    std::map<std::int32_t, VerifierUtil::ToolRecord> tools;
                    std::map<std::int32_t, VerifierUtil::MoveRecord> moves;
                    e.GetExperimentalMethods().GetToolsAndMoves(tools, moves);
                    // The thread sanitizer reports a read without a lock that meets a write of the
                    // cutter. With these calls on request only, a run without them shows what the
                    // locking calls do alone.
                    if (readsValues)
                    {
                        e.HasStock();
                        e.GetCurrentStockDataModel();
                        e.GetCurrentStockPrecision();
                        e.GetCurrentCutTool();
                        e.GetCurrentCutToolPosition();
                        e.GetVerificationResult();
                        e.GetNumberOfChunks();
                        e.GetWorldBoundingBox(a, b);
                        e.GetInitialStockVolume();
                        e.GetTrianglesDrawn();
                        e.GetCollisionTolerance();
                        e.GetTargetCount();
                        e.IsAutoRefine();
                        VerifierUtil::qdvToolBehavior behavior;
                        e.GetToolBehavior(behavior, true);
                    }
                    ++states;
                    std::this_thread::sleep_for(std::chrono::milliseconds(1));
                });
        });
        std::this_thread::sleep_for(std::chrono::seconds(seconds));
        // Must come before the end of the block, where the destructors of the threads join them.
        // The threads take no stop token, so this flag alone ends their loops, each after its
        // current round.
        goesOn = false;
    }
    // The four threads have been joined, so their own counters are final here.
    std::printf("model %d: %d cuts, %d pictures, %d meshes, %d states, %d chunk reports, %d redraws, %d refined\n", model,
        cuts.load(), pictures.load(), meshes.load(), states.load(), chunks->calls.load(), notifier->redraws.load(),
        notifier->ends.load());
}
