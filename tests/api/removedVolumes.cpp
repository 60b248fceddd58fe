#include "tests/api/MillingHost.h"
#include "tests/api/OpenGLView.h"
#include "tests/api/Switched.h"

#include <gtest/gtest.h>

namespace
{
/// From above, the first move took a slot of 10 × 30, the second one another beside it.
TEST(RemovedVolumes, ShowInThePictureUntilTheNextRun)
{
    OpenGLView view(64);
    const MillingHost host({0, 0, 0}, {30, 60, 20}, 1, VerifierUtil::QDV_FM_DEXELBLOCK);
    qdKinetraVerifier& engine = *host.engine;
    engine.SetWorkpieceVisibility(false);
    engine.SetToolVisibility(false);
    engine.SetTool(MillingHost::MakeEndMill(10, 20), 0);
    const auto isRedAt = [&](double x, double y)
    {
        view.Clear();
        engine.Draw();
        return view.GetColor(x / OpenGLView::kSize, y / OpenGLView::kSize) == OpenGLView::Color{255, 0, 0};
    };

    const Switched shown(engine, "DebugRemovedVolume");
    engine.BufferedCut(MillingHost::At(-10, 10, 10), MillingHost::At(40, 10, 10));
    engine.BufferedCut(MillingHost::At(-10, 30, 10), MillingHost::At(40, 30, 10));
    std::vector<VerifierUtil::VerificationResult> results;
    engine.SimulateBufferedCuts(results);
    EXPECT_TRUE(isRedAt(15.5, 10.5));
    EXPECT_TRUE(isRedAt(15.5, 30.5));
    EXPECT_FALSE(isRedAt(15.5, 20.5));
    engine.Cut(MillingHost::At(-10, 50, 10), MillingHost::At(40, 50, 10));
    EXPECT_FALSE(isRedAt(15.5, 10.5));
    EXPECT_TRUE(isRedAt(15.5, 50.5));
}
} // namespace
