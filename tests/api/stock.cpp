#include "tests/GetError.h"
#include "tests/api/MillingHost.h"
#include "tests/api/Switched.h"
#include "tests/foundation/ImpatientUser.h"
#include "tests/meshes/MeshTesting.h"

#include <gtest/gtest.h>

#include <cmath>
#include <numbers>

namespace
{
TEST(Stock, StaysWhenTheUserStopsMakingItAgain)
{
    MillingHost host;
    host.engine->SetTool(host.MakeEndMill(10, 20), 0);
    for (int i = 0; i < 600; ++i) // he is asked now and then
        host.engine->Cut(host.At(0.1f * i, 30.25f, 30), host.At(0.1f * (i + 1), 30.25f, 30));
    const float volume = host.engine->GetCurrentStockVolume();
    ImpatientUser user;
    host.engine->SetProgressHandler(&user);
    EXPECT_EQ(GetError([&] { host.engine->ResimulateStock(); }), "USER_BREAK");
    host.engine->SetProgressHandler(nullptr);
    EXPECT_EQ(host.engine->GetCurrentStockVolume(), volume);
}

TEST(Stock, MayBeACylinder)
{
    MillingHost host;
    host.engine->SetStockCylinder(30, 20, {50, 50, 0}, {0, 0, 1}, {50, 50, 0}, {50, 50, 0});
    constexpr float kPi = 3.14159265f;
    EXPECT_NEAR(host.engine->GetCurrentStockVolume() / (kPi * 400 * 30), 1, 0.005);
    host.engine->SetTool(host.MakeEndMill(10, 20), 0);
    host.TakeFall();
    host.engine->Cut(host.At(50.25f, 10, 20), host.At(50.25f, 90, 20));
    EXPECT_NEAR(host.TakeFall() / (10 * 10 * 39.6f), 1, 0.01);
}

TEST(Stock, MayConsistOfMeshes)
{
    using Mesh = cadcam::qdTMesh<float>;
    const auto makeBox = [](const MillingHost::Point& low, const MillingHost::Point& high)
    { return misc::MakeAutoPointer<Mesh>(cadcam::MakeBox(low, high)); };
    const auto lower = makeBox({0, 0, 0}, {40, 40, 10});
    const auto upper = makeBox({10, 10, 5}, {30, 30, 20});
    for (const auto model : {VerifierUtil::QDV_FM_FIELD, VerifierUtil::QDV_FM_DEXELBLOCK})
    {
        MillingHost host({0, 0, 0}, {100, 60, 40}, 0.5f, model);
        host.engine->SetMeshes({lower, upper}, -1, {0, 0, 0}, {0, 0, 0});
        EXPECT_NEAR(host.engine->GetCurrentStockVolume() / (40 * 40 * 10 + 20 * 20 * 10), 1, 0.03);

        const float volume = host.engine->GetCurrentStockVolume();
        EXPECT_EQ(GetError(
                      [&] {
                          host.engine->SetMeshes({lower, nullptr}, -1, {}, {});
                      }),
            "Cannot process null-pointer mesh in SetMesh!");
        EXPECT_NE(GetError([&] { host.engine->SetMeshes({}, -1, {}, {}); }), "nothing thrown");
        const float nan = std::numeric_limits<float>::quiet_NaN();
        EXPECT_NE(GetError(
                      [&] {
                          host.engine->SetMesh(makeBox({0, 0, 0}, {1, nan, 1}), -1, {}, {});
                      }),
            "nothing thrown");
        EXPECT_EQ(host.engine->GetCurrentStockVolume(), volume);
    }
}

TEST(Stock, IsWhatAnyBodyInAMeshEncloses)
{
    cadcam::FloatMesh bodies = cadcam::MakeBox<float>({0, 0, 0}, {20, 20, 10});
    bodies.Merge(cadcam::MakeBox<float>({10, 10, 0}, {30, 30, 20})); // on the same ground, into the first one
    cadcam::FloatMesh doubled = bodies;
    for (const auto& [a, b, c] : {cadcam::Corners{4, 5, 7}, {4, 7, 6}}) // the top of the first one, upside down
        doubled.GetTriangles().push_back({.vertexIndices = {a, c, b}});
    cadcam::FloatMesh insideOut = bodies;
    for (auto& triangle : insideOut.GetTriangles())
        std::swap(triangle.vertexIndices[0], triangle.vertexIndices[1]);
    for (const cadcam::FloatMesh& mesh : {bodies, doubled, insideOut})
    {
        MillingHost host({0, 0, 0}, {10, 10, 10}, 0.25f, VerifierUtil::QDV_FM_DEXELBLOCK);
        host.engine->SetMesh(misc::MakeAutoPointer<cadcam::FloatMesh>(mesh), -1, {}, {});
        EXPECT_NEAR(host.engine->GetCurrentStockVolume() / (20 * 20 * 10 + 20 * 20 * 20 - 10 * 10 * 10), 1, 0.03);
    }
}

TEST(Stock, GetsTheSidesThatItsMeshLacksWhenASettingWantsThem)
{
    const auto mesh = misc::MakeAutoPointer<cadcam::FloatMesh>(cadcam::MakeBox<float>({0, 0, 0}, {20, 15, 10}));
    mesh->GetTriangles().resize(4); // bottom and top
    MillingHost host({0, 0, 0}, {10, 10, 10}, 0.5f, VerifierUtil::QDV_FM_DEXELBLOCK);
    const Switched repair(*host.engine, "TryMeshRepair");
    host.engine->SetMesh(mesh, 0, {}, {});
    EXPECT_NEAR(cadcam::GetVolume(*mesh), 20 * 15 * 10, 1e-2);
    EXPECT_NEAR(cadcam::GetVolume(*host.engine->GetMesh(nullptr, 0, false)), 20 * 15 * 10, 30);
}

TEST(Stock, OfAMeshLooksRoundWhenItsNormalsAreSmoothed)
{
    constexpr float kRadius = 8;
    cadcam::FloatMesh cylinder(MillingHost::kMetric);
    cylinder.Assign(cadcam::MakeCylinder(kRadius, 0, 20, 24));

    MillingHost host({0, 0, 0}, {10, 10, 10}, 0.25f, VerifierUtil::QDV_FM_DEXELBLOCK);
    float volume = 0;
    for (const bool smooth : {false, true})
    {
        host.engine->SetMeshImportSmoothNormals(smooth);
        host.engine->SetMesh(misc::MakeAutoPointer<cadcam::FloatMesh>(cylinder), 0, {-10, -10, -2}, {10, 10, 22});
        float largestError = 0;
        for (int degrees = 0; degrees < 360; degrees += 5)
        {
            const float angle = static_cast<float>(degrees) * std::numbers::pi_v<float> / 180;
            const MillingHost::Point outwards{std::cos(angle), std::sin(angle), 0};
            MillingHost::Point point;
            MillingHost::Point normal;
            ASSERT_TRUE(host.engine->SelectSurfaceInfo3d(outwards * kRadius + MillingHost::Point{0, 0, 10.1f}, &point,
                &normal, nullptr, nullptr, nullptr, nullptr, nullptr, nullptr, nullptr, nullptr, nullptr, 1));
            largestError =
                std::max(largestError, Length(normal - cadcam::Normalized(MillingHost::Point{point.x, point.y, 0})));
        }
        EXPECT_NEAR(largestError, smooth ? 0 : 0.13f, 0.02f); // half the angle between two sides
        const float newVolume = host.engine->GetCurrentStockVolume();
        EXPECT_TRUE(!smooth || newVolume == volume);
        volume = newVolume;
    }
}
} // namespace
