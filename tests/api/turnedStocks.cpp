#include "geometry2d/qd2dArc.h"
#include "geometry2d/qd2dLine.h"
#include "tests/GetError.h"
#include "tests/api/MillingHost.h"

#include <gtest/gtest.h>

#include <array>
#include <numbers>

namespace
{
using Contour = cadcam::qd2dContour<float>;
using Point2d = cadcam::qdTPoint2d<float>;
using Axis = VerifierUtil::TurningRotaryAxis;

constexpr float kPi = std::numbers::pi_v<float>;

Contour MakeProfile(const std::vector<Point2d>& points)
{
    Contour profile;
    for (std::size_t i = 0; i + 1 < points.size(); ++i)
        profile.AddGeometry(misc::MakeAutoPointer<cadcam::qd2dLine<float>>(points[i], points[i + 1]));
    return profile;
}

/// Open at the axis: a shaft of radius 20 up to 30, then a cone down to 10 at 60.
Contour MakeShaft()
{
    return MakeProfile({{0, 0}, {0, 20}, {30, 20}, {60, 10}, {60, 0}});
}

/// Away from the axis.
Contour MakeRing(float distance, float radius)
{
    Contour profile;
    profile.AddGeometry(misc::MakeAutoPointer<cadcam::qd2dArc<float>>(Point2d{0, distance}, radius, 0.0f, 360.0f));
    return profile;
}

/// Closed.
Contour MakeBall(float radius)
{
    Contour profile;
    profile.AddGeometry(misc::MakeAutoPointer<cadcam::qd2dLine<float>>(Point2d{-radius, 0}, Point2d{radius, 0}));
    profile.AddGeometry(misc::MakeAutoPointer<cadcam::qd2dArc<float>>(Point2d{0, 0}, radius, 0.0f, 180.0f));
    return profile;
}

class TurningHost : public MillingHost
{
public:
    explicit TurningHost(VerifierUtil::WorkpieceRepresentations model = VerifierUtil::QDV_FM_DEXELBLOCK)
        : MillingHost({0, 0, 0}, {10, 20, 30}, 0.5f, model)
    {
    }

    void SetStock(const Contour& profile, Axis axis = VerifierUtil::X_AXIS)
    {
        engine->SetStockRevolved(profile, axis, {}, {});
    }
};
} // namespace

TEST(TurnedStocks, HaveTheVolumeOfTheirProfile)
{
    const struct
    {
        Contour profile;
        float volume;
    } cases[] = {
        {MakeShaft(), kPi * (400 * 30 + 30 * (400 + 200 + 100) / 3.0f)},
        {MakeRing(20, 5), 2 * kPi * 20 * kPi * 25},
        {MakeBall(15), 4 * kPi * 15 * 15 * 15 / 3},
        {MakeProfile({{0, 5}, {40, 5}, {40, 10}, {0, 10}, {0, 5}}), kPi * 75 * 40},
    };
    TurningHost host;
    for (const auto& [profile, volume] : cases)
        for (const Axis axis : {VerifierUtil::X_AXIS, VerifierUtil::Y_AXIS, VerifierUtil::Z_AXIS})
            for (const auto model : {VerifierUtil::QDV_FM_EXTFIELD, VerifierUtil::QDV_FM_DEXELBLOCK})
            {
                host.engine->ForceDataModel(model);
                host.SetStock(profile, axis);
                EXPECT_NEAR(host.engine->GetCurrentStockVolume(), volume, volume * 0.01f) << axis << ", " << model;
            }
}

TEST(TurnedStocks, RefuseProfilesThatMakeNoSense)
{
    Contour mixed = MakeShaft();
    mixed.AddGeometry(misc::MakeAutoPointer<Contour>(MakeRing(20, 5)));
    const struct
    {
        Contour profile;
        const char* error;
    } cases[] = {
        {{}, "SetStockRevolved: Could not process empty contour."},
        {mixed, "Contour with mix of arcs/lines and subcontours found."},
        {MakeProfile({{0, 0}, {0, 20}, {30, 0}, {30, 20}, {0, 0}}),
            "2d contour for revolved stock has self-intersections."},
        {MakeProfile({{0, 5}, {0, 20}, {30, 20}}), "2d contour for revolved stock may only be open at y=0."},
        {MakeRing(4, 5), "2d contour for revolved stock must satisfy y>=0."},
    };
    TurningHost host;
    const float volume = host.engine->GetCurrentStockVolume();
    for (const auto& [profile, error] : cases)
    {
        EXPECT_EQ(GetError([&] { host.SetStock(profile); }), error);
        EXPECT_EQ(host.engine->GetCurrentStockVolume(), volume);
    }
}

TEST(TurnedStocks, AreFoundToBeSymmetric)
{
    TurningHost host;
    EXPECT_FALSE(host.engine->GetStockIsRotationalSymmetric());
    host.engine->SetTurningRotaryAxis(VerifierUtil::Y_AXIS);
    EXPECT_FALSE(host.engine->GetStockIsRotationalSymmetric());
    for (const Contour& profile : {MakeShaft(), MakeRing(20, 5), MakeBall(15)})
        for (const Axis axis : {VerifierUtil::X_AXIS, VerifierUtil::Y_AXIS, VerifierUtil::Z_AXIS})
        {
            host.engine->SetTurningRotaryAxis(VerifierUtil::Y_AXIS);
            host.SetStock(profile, axis);
            EXPECT_TRUE(host.engine->GetStockIsRotationalSymmetric());
            EXPECT_EQ(host.engine->GetTurningRotaryAxis(),
                profile.GetBoundingBox().GetMinimum().x == -15 ? VerifierUtil::Z_AXIS : axis);
        }
}

TEST(TurnedStocks, KeepOnlyWhatLiesInATurnedProfile)
{
    TurningHost host;
    host.engine->SetStockCube({-50, -50, -50}, {50, 50, 50}, {}, {});
    EXPECT_FALSE(
        host.engine->BooleanIntersect(MakeProfile({{-99, 0}, {-99, 99}, {99, 99}, {99, 0}}), VerifierUtil::X_AXIS));
    EXPECT_TRUE(host.engine->BooleanIntersect(MakeBall(40), VerifierUtil::X_AXIS));
    const float ball = 4 * kPi * 40 * 40 * 40 / 3;
    EXPECT_NEAR(host.engine->GetCurrentStockVolume(), ball, ball * 0.005f);
    EXPECT_TRUE(host.engine->GetStockIsRotationalSymmetric());

    // A bore along Z of radius 10.
    EXPECT_TRUE(host.engine->BooleanIntersect(
        MakeProfile({{-60, 10}, {-60, 60}, {60, 60}, {60, 10}, {-60, 10}}), VerifierUtil::Z_AXIS));
    const float rest = 4 * kPi / 3 * std::pow(40.0f * 40 - 100, 1.5f);
    EXPECT_NEAR(host.engine->GetCurrentStockVolume(), rest, rest * 0.005f);

    const float volume = host.engine->GetCurrentStockVolume();
    host.engine->ResimulateStock();
    EXPECT_NEAR(host.engine->GetCurrentStockVolume(), volume, 1);
}
