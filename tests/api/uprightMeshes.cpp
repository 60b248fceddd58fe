#include "tests/api/MillingHost.h"
#include "tests/meshes/MeshTesting.h"

#include <numbers>

/// Meshes of stocks that may overhang, but only have nails along Z.
namespace
{
using cadcam::Topology;
using Point = MillingHost::Point;

class UprightHost : public MillingHost
{
public:
    explicit UprightHost(const Point& size, float precision = 0.5f)
        : MillingHost({0, 0, 0}, size, precision, VerifierUtil::QDV_FM_EXTFIELD)
    {
    }

    void Cut(double diameter, const Point& from, const Point& to, const MATH::Quaternion<float>& orientation = {})
    {
        engine->SetTool(MakeEndMill(diameter, 80), 0);
        engine->Cut({from, orientation}, {to, orientation});
    }
};

const MATH::Quaternion<float> kAlongY{std::sqrt(0.5f), std::sqrt(0.5f), 0, 0};
constexpr Topology kSolid{.pieces = 1, .eulerNumber = 2};

TEST(UprightMesh, OfABoxIsThatBox)
{
    const UprightHost host({60, 50, 40});
    const auto mesh = host.engine->GetMesh(nullptr, 0, false);
    EXPECT_EQ(cadcam::GetTopology(GetCorners(*mesh)), kSolid);
    EXPECT_NEAR(cadcam::GetVolume(*mesh), 60 * 50 * 40, 0.5);
    EXPECT_LT(mesh->GetTrianglesCount(), 1000u);
}

TEST(UprightMesh, HasOverhangsAndTunnels)
{
    UprightHost host({60, 60, 40}, 0.25f);
    const double boreArea = std::numbers::pi * 5 * 5;
    host.Cut(10, {30.1f, -5, 20.1f}, {30.1f, 65, 20.1f}, kAlongY);
    const auto bored = host.engine->GetMesh(nullptr, 0, false);
    EXPECT_EQ(cadcam::GetTopology(GetCorners(*bored)), (Topology{.pieces = 1, .eulerNumber = 0}));
    EXPECT_NEAR(cadcam::GetVolume(*bored), 60 * 60 * 40 - 60 * boreArea, 10);

    host.Cut(10, {30.1f, 30.2f, 45}, {30.1f, 30.2f, -5});
    const auto crossed = host.engine->GetMesh(nullptr, 0, false);
    EXPECT_EQ(cadcam::GetTopology(GetCorners(*crossed)), (Topology{.pieces = 1, .eulerNumber = -4}));
    const double common = 16.0 / 3 * 5 * 5 * 5;
    EXPECT_NEAR(cadcam::GetVolume(*crossed), 60 * 60 * 40 - 100 * boreArea + common, 50);
}

TEST(UprightMesh, KeepsPartsThatAreAsThinAsANail)
{
    UprightHost host({20, 30, 12});
    host.Cut(10, {-10, 10, -1}, {8, 10, -1});
    host.Cut(10, {-10, 20.6f, -1}, {8, 20.6f, -1});
    const auto mesh = host.engine->GetMesh(nullptr, 0, false);
    EXPECT_EQ(cadcam::GetTopology(GetCorners(*mesh)), kSolid);
    EXPECT_NEAR(mesh->GetBoundingBox().GetMinimum().x, 0, 1e-5);
    const auto wall = host.engine->GetMeshInBoundingBox({0, 13, 0}, {7, 17, 12}, 0);
    const auto box = wall->GetBoundingBox();
    EXPECT_NEAR(box.GetMaximum().y - box.GetMinimum().y, 0.6, 0.5);
}
} // namespace
