/*
 * Cuts blocks and a bar with tools that stand upright or lean, and compares what is gone with
 * figures worked out by hand. A test sets up a host with its stock, calls SetTool, then Cut, or
 * BufferedCut followed by SimulateBufferedCuts, and reads the loss with TakeFall. TakeFall counts
 * from its previous call, so a call whose result is dropped sets the starting point for the next
 * cut. The disc test instead measures mesh points against the places the tool passed through.
 */
#include "meshes/qdTMesh.h"
#include "tests/api/MillingHost.h"
#include "tests/qdVerifierCore/src/tooltraces/GenericToolBuilder.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <numbers>
#include <random>

namespace
{
constexpr auto kThreeBoards = VerifierUtil::QDV_FM_DEXELBLOCK;

/// Of a cut that is few nails wide.
void ExpectVolume(float volume, float expected)
{
    EXPECT_NEAR(volume, expected, 0.03f * expected);
}

TEST(TiltedTools, DrillCrossingHoles)
{
    MillingHost host({0, 0, 0}, {60, 60, 40}, 0.5f, kThreeBoards);
    EXPECT_FLOAT_EQ(host.engine->GetCurrentStockVolume(), 144000);
    host.TakeFall();
    host.engine->SetTool(host.MakeEndMill(10, 80), 0);

    const MATH::Quaternion<float> alongY{0.7071068f, 0.7071068f, 0, 0}; // the tool's axis points to -Y
    // The tip starts 5 before the block and ends 5 behind it, so the hole of radius 5 takes pi *
    // 25 * 60 = 4712.39.
    EXPECT_TRUE(host.engine->Cut({{30.1f, -5, 20.1f}, alongY}, {{30.1f, 65, 20.1f}, alongY}));
    ExpectVolume(host.GetRemovedVolume(), 4712.39f);
    ExpectVolume(host.TakeFall(), 4712.39f);
    // Alone, this hole would take pi * 25 * 40 = 3141.59. Both axes meet, so the first hole has
    // already cleared the common body of two cylinders of radius 5, which is 16 / 3 * 125 =
    // 666.67, and 2474.93 is left to remove.
    EXPECT_TRUE(host.engine->Cut(host.At(30.1f, 30.2f, 45), host.At(30.1f, 30.2f, -5)));
    ExpectVolume(host.GetRemovedVolume(), 2474.93f);
    ExpectVolume(host.TakeFall(), 2474.93f);
    EXPECT_NEAR(host.engine->GetCurrentStockVolume(), 136812.7f, 50);
}

TEST(TiltedTools, LeanAboutTheirTip)
{
    MillingHost host({-30, -30, 10}, {30, 30, 20}, 0.5f, kThreeBoards);
    EXPECT_FLOAT_EQ(host.engine->GetCurrentStockVolume(), 36000);
    host.TakeFall();
    host.engine->SetTool(host.MakeEndMill(10, 40), 0);

    host.engine->Cut(host.At(0, 0, 25), host.At(0, 0, 0));
    ExpectVolume(host.TakeFall(), 785.4f);
    // The tip stays at the origin, 10 below the stock, while the axis leans by 20 degrees towards
    // +Y. At height z this clears 10 * z * tan(20) plus half the growth of the section from circle
    // to ellipse: 54.6 + 2.5 = 57.1 at the mean height of 15, times 10 of thickness.
    host.engine->Cut(host.At(0, 0, 0), {{0, 0, 0}, {0.9848078f, -0.1736482f, 0, 0}});
    ExpectVolume(host.TakeFall(), 571.16f);
}

TEST(TiltedTools, CutLikeOnTheHeightFieldWhenUpright)
{
    MillingHost host({0, 0, 0}, {100, 60, 40}, 0.5f, kThreeBoards);
    host.TakeFall();
    host.engine->SetTool(host.MakeEndMill(10, 20), 0);
    host.engine->BufferedCut(host.At(-10, 30.25f, 30), host.At(110, 30.25f, 30));
    // Passes 10 above the stock, so this move has to report that it removed nothing and still keep
    // its place among the results.
    host.engine->BufferedCut(host.At(-10, 30.25f, 50), host.At(110, 30.25f, 50));
    // 15 deep and 60 long gives 9000, less the 10 * 10 * 10 that the first slot has already
    // cleared where they cross.
    host.engine->BufferedCut(host.At(50.25f, -10, 25), host.At(50.25f, 70, 25));
    std::vector<VerifierUtil::VerificationResult> results;
    host.engine->SimulateBufferedCuts(results);
    ASSERT_EQ(results.size(), 3u);
    EXPECT_FALSE(results[1].removedMaterial);
    ExpectVolume(host.TakeFall(), 18000);

    std::vector<float> removed;
    host.engine->GetRemovedVolumes(removed);
    ExpectVolume(removed[0], 10000);
    ExpectVolume(removed[2], 8000);

    // An undercut, which no height field can hold.
    host.engine->SetTool(host.MakeEndMill(10, 10), 0);
    // Turns the tool's axis to -X, so the slot runs from z = 10 to 20 with stock left above it.
    const MATH::Quaternion<float> alongX{0.7071068f, 0, -0.7071068f, 0};
    host.engine->Cut({{110, 10, 15}, alongX}, {{-10, 10, 15}, alongX});
    EXPECT_GT(host.TakeFall(), 1000);
}

TEST(TiltedTools, StandUprightWithoutAnOrientation)
{
    // A quaternion of zeros describes no rotation; the cut must come out as with a default one.
    constexpr MATH::Quaternion<float> kNone{0, 0, 0, 0};
    float falls[2];
    for (const bool hasOrientation : {false, true})
    {
        MillingHost host({0, 0, 0}, {100, 60, 40}, 0.5f, kThreeBoards);
        host.engine->SetTool(host.MakeEndMill(10, 20), 0);
        host.TakeFall();
        const auto rotation = hasOrientation ? MATH::Quaternion<float>() : kNone;
        host.engine->Cut({{-10, 30.2f, 30}, rotation}, {{110, 30.2f, 30}, rotation});
        falls[hasOrientation] = host.TakeFall();
    }
    EXPECT_FLOAT_EQ(falls[0], falls[1]);
}

TEST(TiltedTools, CutTheSameWithSeveralThreadsAsMoveByMove)
{
    MillingHost single({0, 0, 0}, {40, 40, 40}, 0.5f, kThreeBoards);
    MillingHost buffered({0, 0, 0}, {40, 40, 40}, 0.5f, kThreeBoards);
    // The fixed seed gives the same moves on every run.
    std::mt19937 random(5);
    std::uniform_real_distribution<float> coordinate(0, 40);
    std::uniform_real_distribution<float> lean(-1, 1);
    for (MillingHost* host : {&single, &buffered})
    {
        host->engine->EnableVolumeTracking(false); // or each way ends with its move
        host->engine->SetTool(host->MakeEndMill(6, 15), 0);
    }
    MATH::Frame<float> position;
    for (int i = 0; i < 100; ++i)
    {
        MATH::Frame<float> next{{coordinate(random), coordinate(random), coordinate(random)},
            MATH::Quaternion<float>::FromDirection({lean(random), lean(random), 1})};
        // Every third move keeps the rotation and only shifts the tool; the others turn it on the
        // way too.
        if (i % 3 == 0)
            next.rotation = position.rotation;
        single.engine->Cut(position, next);
        buffered.engine->BufferedCut(position, next);
        position = next;
    }
    std::vector<VerifierUtil::VerificationResult> results;
    buffered.engine->SimulateBufferedCuts(results);
    EXPECT_EQ(results.size(), 100u);
    const float volume = single.engine->GetCurrentStockVolume();
    // Of 64000 at the start. Without a real loss, the comparison below would hold for two blocks
    // that were hardly cut.
    EXPECT_LT(volume, 60000);
    EXPECT_NEAR(buffered.engine->GetCurrentStockVolume(), volume, 1e-5f * volume);
}

/// The sharp edge of a disc grinds a flute into a bar, which turns a little from move to move.
TEST(TiltedTools, LeaveWhatTheEdgeOfATurningDiscSweeps)
{
    constexpr double kBar = 3;
    constexpr double kCore = 0.6;
    constexpr double kDisc = 20;
    constexpr double kWidth = 2.5;
    constexpr double kLean = std::numbers::pi / 6;
    // With this rise the path at the bar's surface runs 30 degrees off Z, which lies in the plane
    // of the disc.
    const double rise = kBar / std::tan(kLean); // along the bar, for an angle of 1
    MillingHost host({-4, -4, 0}, {4, 4, 12}, 0.1f, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetStockCylinder(12, kBar, {0, 0, 0}, {0, 0, 1}, {}, {});
    host.engine->SetTool(
        GenericToolBuilder().Add(GenericToolBuilder::Part::Flute, kDisc, -kWidth / 2, kWidth / 2).Build(), 0);
    // The centre keeps kDisc + kCore = 20.6 from the axis, so the rim reaches down to a core of
    // radius 0.6.
    const auto getPlace = [&](double angle)
    {
        const auto turn = MATH::Quaternion<double>{std::cos(angle / 2), 0, 0, std::sin(angle / 2)};
        return MATH::Frame<double>{turn.Rotate({kDisc + kCore, 0, 0}) + cadcam::qdTPoint3d<double>{0, 0, rise * angle},
            turn * MATH::Quaternion<double>::FromDirection({0, -std::cos(kLean), std::sin(kLean)})};
    };
    const auto toFloat = [](const MATH::Frame<double>& frame) -> MillingHost::Frame
    {
        const auto& [w, x, y, z] = frame.rotation;
        return {cadcam::qdTPoint3d<float>(frame.position),
            {static_cast<float>(w), static_cast<float>(x), static_cast<float>(y), static_cast<float>(z)}};
    };
    constexpr double kStep = 0.03;
    // From about z = -5 to 17, so the disc enters and leaves beyond both ends of the bar.
    for (double angle = -1; angle < 3.4; angle += kStep)
        host.engine->Cut(toFloat(getPlace(angle)), toFloat(getPlace(angle + kStep)));

    int count = 0;
    double farthest = 0;
    const auto mesh = host.engine->GetMesh(nullptr, 0, false);
    for (std::size_t i = 0; i < mesh->GetTrianglesCount(); ++i)
    {
        const auto point =
            (mesh->GetTriangleVertex(i, 0) + mesh->GetTriangleVertex(i, 1) + mesh->GetTriangleVertex(i, 2)) / 3.f;
        // Leaves out the bar's own surface and the parts near its ends, so that only the flute is
        // measured.
        if (std::hypot(point.x, point.y) > kBar - 0.2 || std::abs(point.z - 6) > 3)
            continue;
        double distance = 1e30;
        for (double angle = -0.5; angle < 2.9; angle += 0.002)
        {
            const auto seen = getPlace(angle).Inverse().Transform(cadcam::qdTPoint3d<double>(point));
            // Negative inside the disc and positive outside. The least value over all places is 0
            // on the swept surface: below 0 stock was left standing, above 0 too much was taken.
            distance = std::min(distance, std::max(std::hypot(seen.x, seen.y) - kDisc, std::abs(seen.z) - kWidth / 2));
        }
        farthest = std::max(farthest, std::abs(distance));
        ++count;
    }
    // Without enough points in the flute, the check of the farthest one would prove nothing.
    EXPECT_GT(count, 100);
    EXPECT_LT(farthest, 0.02) << count;
}
} // namespace
