// One host thread sets and asks what pictures consist of, while its stock is refined in the background. See README.md.
#include "qdVerifierUtil/src/interface/RefineNotifier.h"
#include "tests/api/MillingHost.h"
#include "tests/api/OpenGLView.h"

#include <atomic>
#include <chrono>
#include <cstdio>
#include <iostream>
#include <thread>

// Its ends tell the loop in main to stop. They are atomic, as the refinement reports from the
// background.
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

int main()
{
    MillingHost host({0, 0, 0}, {64, 64, 10}, 2, VerifierUtil::QDV_FM_DEXELBLOCK);
    auto& e = *host.engine;
    const auto notifier = misc::MakeAutoPointer<Notifier>();
    const OpenGLView view(64);
    e.SetRefineNotifier(notifier);
    e.SetTool(MillingHost::MakeEndMill(5, 40), 0);
    // Three passes at half the height of the stock, each from before its edge at x = 0 to beyond
    // the one at 64.
    for (const float y : {10.f, 33.f, 50.f})
        e.Cut(host.At(-5, y, 5), host.At(70, y, 5));
    e.Draw();
    e.StartRefine({{{-10, -10, -10}, {100, 100, 100}, 4, 0}}, 0);
    int calls = 0;
    const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(300);
    // Changes what a picture would show but draws none, so setters and getters meet the refinement
    // without a Draw between them. The deadline ends the loop if no end is reported.
    while (notifier->ends == 0 && std::chrono::steady_clock::now() < end)
    {
        // Goes from 0 to 0.8 in steps of 0.1 and starts again, so the colour and the threshold
        // differ from round to round.
        const float value = 0.1f * static_cast<float>(calls++ % 9);
        e.GetTrianglesDrawn();
        e.SetSharpEdgeColor(value, 0, 0, 1);
        e.SetClimbAndConventionalThreshold(value);
        e.HasStock(), e.GetCurrentCutToolPosition(), e.GetCurrentStockPrecision(), e.GetTargetCount();
        e.SetMoveID(value), e.SetPrecision(2), e.SetSectionPlane({0, 1, 0}, value, false), e.SetRapidMode(false);
        // Short, so that many rounds fall into one refinement: up to 1,500,000 in 300 seconds.
        std::this_thread::sleep_for(std::chrono::microseconds(200));
    }
    std::printf("%d calls, %d redraws, %d ends\n", calls, notifier->redraws.load(), notifier->ends.load());
}
