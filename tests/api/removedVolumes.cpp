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
    for (const auto model :
        {VerifierUtil::QDV_FM_FIELD, VerifierUtil::QDV_FM_EXTFIELD, VerifierUtil::QDV_FM_DEXELBLOCK})
    {
        SCOPED_TRACE(testing::Message() << "model " << model);
        const MillingHost host({0, 0, 0}, {30, 60, 20}, 1, model);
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
}

TEST(RemovedVolumes, LeaveOutWhatEarlierMovesTook)
{
    const MillingHost host({0, 0, 0}, {60, 60, 30}, 0.5f, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->EnableVolumeTracking(false);
    host.engine->SetTool(MillingHost::MakeEndMill(10, 20), 0);
    host.engine->Cut(host.At(-10, 30, 20), host.At(20, 30, 20));
    host.engine->EnableVolumeTracking(true);
    host.engine->Cut(host.At(20, 30, 20), host.At(21, 30, 20));
    EXPECT_NEAR(host.GetRemovedVolume(), 10 * 10, 5);
}

/// Though nails are farther apart than the layers are thick, or lie in their faces.
TEST(RemovedVolumes, MeasureThinLayers)
{
    constexpr float kPrecision = 0.2f;
    for (const float thickness : {0.1f, 0.2f, 0.3f, 0.5f, 1.0f})
    {
        SCOPED_TRACE(testing::Message() << thickness << " thick");
        MillingHost host({0, 0, 0}, {60, 40, 20}, kPrecision, VerifierUtil::QDV_FM_DEXELBLOCK);
        host.engine->SetTool(MillingHost::MakeEndMill(60, 30), 0);
        for (const float layers : {1.0f, 2.0f})
        {
            const float z = 20 - layers * thickness;
            host.engine->Cut(host.At(-40, 20, z), host.At(100, 20, z));
            EXPECT_NEAR(host.GetRemovedVolume() / (60 * 40 * thickness), 1, 0.01);
        }
        host.engine->Cut(host.At(-40, 60, 5), host.At(100, 60, 5)); // leaves 30 of the width
        host.GetRemovedVolume();
        host.engine->Cut(host.At(-40, 60 - thickness, 5), host.At(100, 60 - thickness, 5));
        EXPECT_NEAR(host.GetRemovedVolume() / (60 * (15 - 2 * thickness) * thickness), 1, 0.02);
    }
}

/// A slot of 100 x 10 x 10, by a flute that cuts, is checked for collisions, or does so in rapid.
TEST(RemovedVolumes, CountWhateverPassTakesThem)
{
    using enum VerifierUtil::WorkpieceRepresentations;
    for (const auto model : {QDV_FM_FIELD, QDV_FM_DEXELBLOCK})
        for (const auto& [isChecked, isRapid] : {std::pair(false, false), {true, false}, {false, true}})
        {
            SCOPED_TRACE(testing::Message()
                         << "model " << model << (isChecked ? ", checked" : "") << (isRapid ? ", rapid" : ""));
            MillingHost host({0, 0, 0}, {100, 60, 40}, 0.5f, model);
            qdKinetraVerifier& engine = *host.engine;
            engine.SetTool(MillingHost::MakeEndMill(10, 20), 0);
            VerifierUtil::qdvToolBehavior behavior;
            behavior.Flute.IsCollisionChecked = isChecked;
            engine.SetToolBehavior(behavior, false);
            engine.SetRapidMode(isRapid);
            engine.Cut(MillingHost::At(-10, 15.2f, 30), MillingHost::At(110, 15.2f, 30));
            EXPECT_NEAR(host.GetRemovedVolume(), 10000, 200);

            // What the first pass leaves within the tolerance waits. It is this move's, but the next report tells of
            // it.
            engine.SetCollisionTolerance(1);
            engine.SetRapidCollisionTolerance(1);
            engine.Cut(MillingHost::At(-10, 30.2f, 30), MillingHost::At(110, 30.2f, 30));
            const float told = host.GetRemovedVolume();
            engine.Cut(MillingHost::At(-10, 45.2f, 50), MillingHost::At(110, 45.2f, 50));
            EXPECT_NEAR(told + host.GetRemovedVolume(), 10000, 200);
            std::vector<float> volumes;
            std::vector<float> ids;
            engine.GetExperimentalMethods().GetRemovedVolumesAndMoveIds(volumes, ids);
            ASSERT_GE(volumes.size(), 2u);
            EXPECT_NEAR(volumes[1], 10000, 200);
        }
}
} // namespace
