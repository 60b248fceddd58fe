#include "tests/api/MillingHost.h"
#include "tests/meshes/MeshTesting.h"

#include <random>

/// Meshes of stocks with three boards of nails.
namespace
{
using cadcam::Topology;

class ExtendedHost : public MillingHost
{
public:
    explicit ExtendedHost(const Point& size) : MillingHost({0, 0, 0}, size, 0.5f, VerifierUtil::QDV_FM_DEXELBLOCK) {}

    void Cut(double diameter, const Point& from, const Point& to, const MATH::Quaternion<float>& orientation = {})
    {
        engine->SetTool(MakeEndMill(diameter, 80), 0);
        engine->Cut({from, orientation}, {to, orientation});
    }
};

MATH::Quaternion<float> Lean(float angle, float direction)
{
    const float sine = std::sin(angle / 2);
    return {std::cos(angle / 2), sine * std::cos(direction), sine * std::sin(direction), 0};
}

TEST(ExtendedMesh, HasTheTunnelsOfCrossedHoles)
{
    ExtendedHost host({60, 60, 40});
    constexpr float kQuarterTurn = 1.57079633f;
    host.Cut(10, {30.1f, -5, 20.1f}, {30.1f, 65, 20.1f}, Lean(kQuarterTurn, 0));
    host.Cut(10, {30.1f, 30.2f, 45}, {30.1f, 30.2f, -5});
    const auto mesh = host.engine->GetMesh(nullptr, 0, false);
    EXPECT_EQ(cadcam::GetTopology(GetCorners(*mesh)), (Topology{.pieces = 1, .eulerNumber = -4}));
    EXPECT_NEAR(cadcam::GetVolume(*mesh), 136812.7, 50);
}

TEST(ExtendedMesh, KeepsWallsAndSlotsThatAreThinnerThanACell)
{
    const Topology solid{.pieces = 1, .eulerNumber = 2};
    for (const float width : {0.05f, 0.2f, 0.45f, 0.55f, 1.2f})
    {
        SCOPED_TRACE(width);
        ExtendedHost walled({20, 30, 12});
        walled.Cut(10, {-10, 10, 5}, {30, 10, 5});
        walled.Cut(10, {-10, 20 + width, 5}, {30, 20 + width, 5});
        const auto wall = walled.engine->GetMesh(nullptr, 0, false);
        EXPECT_EQ(cadcam::GetTopology(GetCorners(*wall)), solid);
        EXPECT_NEAR(cadcam::GetVolume(*wall), 7200 - 2 * 20 * 10 * 7, 10);

        ExtendedHost slotted({20, 30, 12});
        slotted.Cut(width, {-10, 10, 5}, {30, 14, 5});
        const auto slot = slotted.engine->GetMesh(nullptr, 0, false);
        EXPECT_EQ(cadcam::GetTopology(GetCorners(*slot)), solid);
        EXPECT_NEAR(cadcam::GetVolume(*slot), 7200 - width * std::hypot(20, 2) * 7, 10);
    }
}

TEST(ExtendedMesh, IsClosedWhateverWasCut)
{
    std::mt19937 random(1);
    const auto pick = [&random](float low, float high)
    { return std::uniform_real_distribution<float>(low, high)(random); };
    for (const double diameter : {6.0, 2.0, 0.3})
    {
        SCOPED_TRACE(diameter);
        ExtendedHost host({30, 30, 20});
        for (int i = 0; i < 100; ++i)
        {
            const MATH::Quaternion<float> orientation = Lean(pick(0, 0.6f), pick(0, 6.28f));
            const auto pickPlace = [&] { return MillingHost::Point(pick(-5, 35), pick(-5, 35), pick(8, 18)); };
            host.Cut(diameter, pickPlace(), pickPlace(), orientation);
        }
        const auto mesh = host.engine->GetMesh(nullptr, 0, false);
        EXPECT_EQ(cadcam::GetTopology(GetCorners(*mesh)).badEdges, 0);
        EXPECT_NEAR(cadcam::GetVolume(*mesh) / host.engine->GetCurrentStockVolume(), 1, 0.04);
    }
}
} // namespace
