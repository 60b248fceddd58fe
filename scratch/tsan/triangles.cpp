// A host counts the triangles that are drawn while its stock is refined. See README.md.
#include "qdVerifierUtil/src/interface/RefineNotifier.h"
#include "tests/api/MillingHost.h"
#include "tests/api/OpenGLView.h"

#include <atomic>
#include <cstdio>
#include <thread>

// The counting loop in main runs until ends is raised, which only OnFinished does.
struct Notifier : VerifierUtil::RefineNotifier
{
    void OnRedrawNeeded() override { ++redraws; }
    void OnStarted(bool) override {}
    void OnFinished() override { ++ends; }
    void OnFailed(misc::qdAutoPointer<misc::qdException>) override {}
    void OnProgress(float, float, float) override {}
    std::atomic<int> redraws = 0, ends = 0;
};

int main()
{
    // One view serves all 40 runs, while the engine and the notifier are new in each, so that ends
    // starts at 0 again.
    const OpenGLView view(64);
    for (int run = 0; run < 40; ++run)
    {
        MillingHost host({0, 0, 0}, {64, 64, 10}, 2, VerifierUtil::QDV_FM_DEXELBLOCK);
        auto& e = *host.engine;
        const auto notifier = misc::MakeAutoPointer<Notifier>();
        e.SetRefineNotifier(notifier);
        e.SetTool(MillingHost::MakeEndMill(5, 40), 0);
        for (const float y : {10.f, 33.f, 50.f})
            e.Cut(host.At(-5, y, 5), host.At(70, y, 5));
        e.Draw();
        std::vector<VerifierUtil::RefineBox> boxes;
        // Eight slabs side by side fill the stock along x: the first from 0 to 8, the last from 56
        // to 64. Neighbours differ, with 4 for even ones and 2 for odd ones.
        for (int i = 0; i < 8; ++i)
            boxes.push_back({{8.f * i, 0, 0}, {8.f * i + 8, 64, 10}, i % 2 ? 2 : 4, i});
        e.StartRefine(boxes, 0);
        std::uint64_t most = 0, calls = 0;
        // Asks without a pause, to meet as many moments of the refinement as possible. The largest
        // answer is kept, so a single wrong one is enough to show below.
        for (; notifier->ends == 0; ++calls)
            most = std::max(most, e.GetTrianglesDrawn());
        if (most > 10'000'000)
            std::printf("%llu triangles\n", static_cast<unsigned long long>(most));
        // Prints after runs 9, 19, 29 and 39, and flushes so that progress shows at once.
        if (run % 10 == 9)
            std::printf("run %d: %llu calls, %d redraws\n", run, static_cast<unsigned long long>(calls), notifier->redraws.load()), std::fflush(stdout);
    }
}
