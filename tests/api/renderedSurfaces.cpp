#include "geometry2d/qd2dLine.h"
#include "meshes/TriangleTree.h"
#include "qdVerifierUtil/src/interface/qdvAbstractRenderer.h"
#include "tests/api/MillingHost.h"
#include "tests/foundation/streams/StreamTesting.h"
#include "tests/meshes/MeshTesting.h"
#include "tools/drills/qdDrill.h"
#include "tools/mills/qdBullMill.h"
#include "tools/mills/qdChamferMill.h"
#include "tools/mills/qdRadMill.h"
#include "tools/mills/qdTaperMill.h"
#include "tools/parts/qdExtrudedSolidDefinition.h"
#include "tools/revolved/qdGenericRevolvedTool.h"
#include "tools/turning/inserts/qdDiamondTurningTool.h"
#include "tools/turning/inserts/qdGrooveTurningTool.h"
#include "tools/turning/qdGenericExtrudedTool.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <map>
#include <numbers>
#include <ranges>
#include <set>
#include <span>
#include <tuple>
#include <utility>

namespace
{
using VerifierUtil::qdvRenderLine;
using VerifierUtil::qdvRenderTriangle;

class Renderer : public VerifierUtil::qdvAbstractRenderer
{
public:
    void DeleteGroup(std::uint32_t group) override
    {
        triangles.erase(group);
        lines.erase(group);
    }
    void UpdateTriangles(std::uint32_t group, const qdvRenderTriangle* all, std::size_t count,
        const VerifierUtil::qdvRenderAttributeArrays&) override
    {
        triangles[group].assign(all, all + count);
    }
    void UpdateLines(std::uint32_t group, const qdvRenderLine* all, std::size_t count) override
    {
        lines[group].assign(all, all + count);
    }

    /// The length of the lines in the region, as far as they run in the direction.
    template <class IsInside>
    float MeasureLines(const MillingHost::Point& direction, const IsInside& isInside) const
    {
        float length = 0;
        for (const auto& [group, all] : lines)
            for (const qdvRenderLine& line : all)
                if (isInside((line.start + line.end) / 2))
                    length += std::abs(Dot(line.end - line.start, direction));
        return length;
    }

    /// The area of what lies level at a height.
    float MeasureFloor(float height, float left, float right) const
    {
        float area = 0;
        for (const qdvRenderTriangle& triangle : triangles | std::views::values | std::views::join)
        {
            const auto& [a, b, c] = triangle.positions;
            const auto isThere = [&](const auto& p)
            { return std::abs(p.z - height) < 0.01f && p.x > left && p.x < right; };
            if (isThere(a) && isThere(b) && isThere(c))
                area += Length(Cross(b - a, c - a)) / 2;
        }
        return area;
    }

    std::size_t CountBadEdges() const
    {
        std::map<std::array<float, 3>, std::uint32_t> vertices;
        std::vector<cadcam::Corners> all;
        for (const qdvRenderTriangle& triangle : triangles | std::views::values | std::views::join)
            for (cadcam::Corners& corners = all.emplace_back(); const int corner : {0, 1, 2})
            {
                const auto& [x, y, z] = triangle.positions[corner];
                corners[corner] = vertices.emplace(std::array{x, y, z}, vertices.size()).first->second;
            }
        return cadcam::GetTopology(all).badEdges;
    }

    std::map<std::uint32_t, std::vector<qdvRenderTriangle>> triangles;
    std::map<std::uint32_t, std::vector<qdvRenderLine>> lines;
};

MillingHost::Tool MakeBallMill(double diameter)
{
    constexpr auto kMetric = MillingHost::kMetric;
    return misc::MakeAutoPointer<cadcam::qdSpherMill>(diameter, cadcam::MakeCylinderHolder(40, 30, kMetric), 60, 45,
        cadcam::MakeCylinderArbor(10, 5, kMetric), kMetric);
}

/// Of a turning tool, in its XZ plane.
MillingHost::Tool MakeInsert(std::span<const cadcam::qdTPoint2d<double>> corners)
{
    cadcam::qd2dContour<double> outline;
    for (std::size_t i = 0; i < corners.size(); ++i)
        outline.AddGeometry(
            misc::MakeAutoPointer<cadcam::qd2dLine<double>>(corners[i], corners[(i + 1) % corners.size()]));
    using Part = cadcam::qdExtrudedSolidDefinition<double>;
    const Part insert({outline}, 1e-6, {0, 0, -3}, 0, MillingHost::kMetric);
    const Part nothing(MillingHost::kMetric);
    return misc::MakeAutoPointer<cadcam::qdGenericExtrudedTool>(cadcam::qdCuttingPartDefinition<double>(insert),
        cadcam::qdHolderDefinition<double>(nothing), MillingHost::kMetric);
}

/// An insert for threads of 60 degrees. The tip is its width there.
MillingHost::Tool MakeThreadInsert(double depth, double tip)
{
    const double side = tip / 2 + depth * std::numbers::inv_sqrt3;
    return MakeInsert(
        std::array<cadcam::qdTPoint2d<double>, 4>{{{0, -tip / 2}, {depth, -side}, {depth, side}, {0, tip / 2}}});
}

/// Of 45 degrees, on a bar around the Z axis that ends there.
void TurnBevel(MillingHost& host, float rim, float top)
{
    using Holder = cadcam::qdTurningSolidDefinition<double>;
    host.engine->SetTool(
        misc::MakeAutoPointer<cadcam::qdDiamondTurningTool>(
            cadcam::qdHolderDefinition<double>{Holder(MillingHost::kMetric, Holder::InsertType::Diamond)}, 2.0, 0.4,
            6.35, 55.0),
        0);
    const auto at = [](float x, float z) -> MATH::Frame<float> {
        return {{x, 0, z}, MATH::Quaternion<float>::FromDirection({1, 0, 0}, 180)};
    };
    host.engine->Cut(at(rim - 0.934f, top + 1.5f), at(rim + 3.066f, top - 2.5f));
}

/// All that its nails meet, however narrow it is: finer nails show the same. Where surfaces meet between nails, some
/// corners of triangles may lie farther from the mesh.
void ExpectToShowTheStock(const MillingHost& host, const Renderer& renderer, double mostAstray = 0.01)
{
    constexpr double kNear = 0.3; // in nail distances
    const auto mesh = host.engine->GetMesh(nullptr, 0, false);
    std::vector<cadcam::TriangleTree::Triangle> triangles;
    for (std::int32_t i = 0; i < static_cast<std::int32_t>(mesh->GetTrianglesCount()); ++i)
        triangles.push_back(
            {{mesh->GetTriangleVertex(i, 0), mesh->GetTriangleVertex(i, 1), mesh->GetTriangleVertex(i, 2)}, i});
    const cadcam::TriangleTree stock(std::move(triangles));
    std::size_t count = 0;
    std::size_t astray = 0;
    for (const qdvRenderTriangle& triangle : renderer.triangles | std::views::values | std::views::join)
        for (const MillingHost::Point& place : triangle.positions)
        {
            ++count;
            astray += !stock.FindNearest(cadcam::TriangleTree::ExactPoint(place), kNear * host.engine->GetPrecision());
        }
    ASSERT_GT(count, 0);
    EXPECT_LT(static_cast<double>(astray) / static_cast<double>(count), mostAstray);
}

void MillCircle(MillingHost& host, float x, float y, float z, float radius)
{
    const auto left = MillingHost::At(x - radius, y, z);
    const auto right = MillingHost::At(x + radius, y, z);
    host.engine->CircularCut(right, left, {x, y, z}, {0, 0, 1});
    host.engine->CircularCut(left, right, {x, y, z}, {0, 0, 1});
}

class RenderedSurfaces : public testing::TestWithParam<VerifierUtil::WorkpieceRepresentations>
{
};

TEST_P(RenderedSurfaces, ShowRoundWallsSmoothInTheColorOfTheirCut)
{
    constexpr float kDegrees = 57.29578f;
    constexpr float kRadius = 20;
    MillingHost host({0, 0, 0}, {64, 64, 20}, 0.5f, GetParam());
    host.engine->SetMeshColor(0, 0, 1, 1);
    host.engine->SetTool(host.MakeEndMill(10, 40), 0);
    MillCircle(host, 32, 32, 10, kRadius - 5);
    Renderer renderer;
    host.engine->Render(&renderer);

    float area = 0;
    float error = 0;
    for (const auto& [group, triangles] : renderer.triangles)
        for (const qdvRenderTriangle& triangle : triangles)
        {
            const auto& [a, b, c] = triangle.positions;
            const auto middle = (a + b + c) / 3;
            const auto face = Cross(b - a, c - a);
            if (std::abs(std::hypot(middle.x - 32, middle.y - 32) - kRadius) > 1 || std::abs(face.z) > Length(face) / 2)
                continue;
            for (int i = 0; i < 3; ++i)
            {
                const auto& place = triangle.positions[i];
                const auto inwards = Normalized(MillingHost::Point{32 - place.x, 32 - place.y, 0});
                EXPECT_NEAR(Length(triangle.normals[i]), 1, 1e-3f);
                error += Length(face) * std::acos(std::clamp(Dot(triangle.normals[i], inwards), -1.0f, 1.0f));
                EXPECT_LT(triangle.colors[i].blue, 0.9f) << "looks uncut";
            }
            area += Length(face);
        }
    ASSERT_GT(area, 1000);
    EXPECT_LT(error / (3 * area) * kDegrees, GetParam() == VerifierUtil::QDV_FM_FIELD ? 0.2f : 4);
    EXPECT_LT(renderer.MeasureLines({0, 0, 1}, [](const auto& p) { return std::hypot(p.x - 32, p.y - 32) < 25; }), 3);
    EXPECT_GT(renderer.MeasureLines({1, 0, 0}, [](const auto& p) { return p.z > 19 && p.x > 1 && p.x < 63; }), 100)
        << "the rims";
}

/// Also where a ball mill leaves its flank below a wall, and where nothing is left beside one.
TEST_P(RenderedSurfaces, HaveTheColorOfEachCutWhereItWas)
{
    constexpr float kPi = 3.14159265f;
    MillingHost host({0, 0, 0}, {60, 40, 20}, 0.5f, GetParam());
    host.engine->SetMeshColor(0, 0, 1, 1);
    host.engine->SetTool(MakeBallMill(8), 0);
    host.engine->Cut(host.At(-10, 25, 8), host.At(70, 25, 8));
    host.engine->SetTool(host.MakeEndMill(10, 40), 1);
    host.engine->Cut(host.At(30, 10, 30), host.At(30, 10, -1));
    Renderer renderer;
    host.engine->Render(&renderer);

    float uncut = 0;
    float slot = 0;
    float hole = 0;
    for (const auto& [group, triangles] : renderer.triangles)
        for (const qdvRenderTriangle& triangle : triangles)
        {
            const auto& [a, b, c] = triangle.positions;
            const bool isUncut = triangle.colors[0].blue > 0.99f && triangle.colors[0].red < 0.01f;
            (isUncut ? uncut : (a + b + c).y / 3 > 18 ? slot : hole) += Length(Cross(b - a, c - a)) / 2;
        }
    const float ofSlot = 60 * (4 * kPi + 2 * 8);
    const float ofHole = 10 * kPi * 20;
    const float gaps = 2 * (60 * 8 / 2 + 25 * kPi) + 2 * (8 * 8 + 8 * kPi); // in top and bottom, and in two sides
    EXPECT_NEAR(slot, ofSlot, 0.05f * ofSlot);
    EXPECT_NEAR(hole, ofHole, 0.1f * ofHole);
    EXPECT_NEAR(uncut, 2 * (60 * 40 + 60 * 20 + 40 * 20) - gaps, 100);
}

TEST_P(RenderedSurfaces, HaveTheColorOfAddedMaterialOnAllOfItsSides)
{
    MillingHost host({0, 0, 0}, {60, 40, 20}, 0.5f, GetParam());
    host.engine->SetStockCube({0, 0, 0}, {60, 40, 8}, {0, 0, 0}, {60, 40, 20});
    host.engine->SetMeshColor(0, 0, 1, 1);
    host.engine->SetTool(host.MakeEndMill(10, 6), 0);
    VerifierUtil::qdvToolBehavior behavior;
    behavior.Flute = {.AddMaterial = true};
    host.engine->SetToolBehavior(behavior, false);
    host.engine->Cut(host.At(20, 20, 8), host.At(40, 20, 8));
    Renderer renderer;
    host.engine->Render(&renderer);

    float side = 0;
    for (const qdvRenderTriangle& triangle : renderer.triangles | std::views::values | std::views::join)
    {
        const auto& [a, b, c] = triangle.positions;
        const auto face = Cross(b - a, c - a);
        if ((a + b + c).z > 3 * 8.01f && std::abs(face.z) < Length(face) / 2 && triangle.colors[0].blue < 0.99f)
            side += Length(face) / 2;
    }
    const float all = (2 * 20 + 10 * std::numbers::pi_v<float>)*6;
    EXPECT_NEAR(side, all, 0.03f * all);
}

/// Its flank gets upright within the groove, up to its rim, or goes on in a wall.
TEST_P(RenderedSurfaces, AreRoundUpToTheRimOfADeepGroove)
{
    constexpr float kRadius = 5;
    constexpr float kTop = 20;
    for (const float depth : {4.5f, 5.0f, 8.0f})
    {
        SCOPED_TRACE(depth);
        MillingHost host({0, 0, 0}, {41, 31, kTop}, 0.25f, GetParam());
        host.engine->SetTool(MakeBallMill(2 * kRadius), 0);
        const MillingHost::Point from{-15, 12.3f, kTop - depth};
        const MillingHost::Point to{55, 17.1f, kTop - depth};
        host.engine->Cut({from, {}}, {to, {}});
        Renderer renderer;
        host.engine->Render(&renderer);
        const MillingHost::Point way = Normalized(to - from);
        float area = 0;
        float turned = 0;
        for (const auto& [group, triangles] : renderer.triangles)
            for (const qdvRenderTriangle& triangle : triangles)
            {
                const auto& [a, b, c] = triangle.positions;
                const auto middle = (a + b + c) / 3;
                auto out = middle - from - MillingHost::Point{0, 0, kRadius};
                out = out - way * Dot(out, way);
                out.z = std::min(out.z, 0.0f);
                if (Length(out) > 1.2f * kRadius || middle.z > kTop - 0.05f || middle.x < 1 || middle.x > 40)
                    continue;
                const auto face = Cross(b - a, c - a);
                area += Length(face);
                turned += -Dot(face, Normalized(out)) < 0.87f * Length(face) ? Length(face) : 0;
            }
        ASSERT_GT(area, 500);
        EXPECT_LT(turned / area, 0.003f);
    }
}

/// Up to a wall that only has nails on one side.
TEST_P(RenderedSurfaces, LightTheFilletBelowARoundWall)
{
    if (GetParam() != VerifierUtil::QDV_FM_FIELD)
        GTEST_SKIP() << "know their walls from level nails";
    constexpr float kRadius = 3;
    MillingHost host({-20, -20, 0}, {20, 20, 20}, 0.25f, GetParam());
    host.engine->SetTool(MakeBallMill(2 * kRadius), 0);
    MillCircle(host, 0, 0, 5, 8);
    Renderer renderer;
    host.engine->Render(&renderer);
    float turn = 0;
    for (const auto& [group, triangles] : renderer.triangles)
        for (const qdvRenderTriangle& triangle : triangles)
            for (int i = 0; i < 3; ++i)
            {
                const MillingHost::Point& place = triangle.positions[i];
                const MillingHost::Point outwards = Normalized(MillingHost::Point{place.x, place.y, 0});
                const MillingHost::Point inside = outwards * 8 + MillingHost::Point{0, 0, 5 + kRadius} - place;
                if (place.z < 5 + 0.9f * kRadius && Dot(inside, outwards) < 0 && Length(inside) < kRadius + 0.1f)
                    turn = std::max(turn, std::acos(std::min(Dot(Normalized(inside), triangle.normals[i]), 1.0f)));
            }
    EXPECT_GT(turn, 0);
    EXPECT_LT(turn, 0.1f);
}

/// Also where its length is a multiple of that of the patches in which surfaces are made.
TEST_P(RenderedSurfaces, ShowAllOfTheTop)
{
    for (const float length : {80.0f, 82.0f, 100.0f})
    {
        const MillingHost host({0, 0, 0}, {length, 40, 10}, 0.25f, GetParam());
        Renderer renderer;
        host.engine->Render(&renderer);
        float area = 0;
        for (const auto& [group, triangles] : renderer.triangles)
            for (const auto& [a, b, c] : triangles | std::views::transform(&qdvRenderTriangle::positions))
                area += std::min({a.z, b.z, c.z}) == 10 ? Length(Cross(b - a, c - a)) / 2 : 0;
        EXPECT_NEAR(area, length * 40, 1);
    }
}

TEST_P(RenderedSurfaces, AreRoundAllAroundALyingCylinder)
{
    if (GetParam() == VerifierUtil::QDV_FM_FIELD)
        GTEST_SKIP() << "has no undersides";
    for (const float space : {20.0f, 25.0f}) // to the sides of the workspace
    {
        SCOPED_TRACE(space);
        MillingHost host({0, 0, 0}, {1, 1, 1}, 0.4f, GetParam());
        host.engine->SetStockCylinder(50, 20, {0, 0, 0}, {1, 0, 0}, {0, -space, -space}, {50, space, space});
        Renderer renderer;
        host.engine->Render(&renderer);
        EXPECT_LT(renderer.MeasureLines({1, 0, 0}, [](const auto&) { return true; }), 1);
        float area = 0;
        float alike = 0;
        for (const auto& [group, triangles] : renderer.triangles)
            for (const qdvRenderTriangle& triangle : triangles)
            {
                const auto& [a, b, c] = triangle.positions;
                const auto face = Cross(b - a, c - a);
                if (std::abs(face.x) > Length(face) / 2)
                    continue;
                area += Length(face) / 2;
                for (int i = 0; i < 3; ++i)
                    alike += Length(face) / 6 *
                             Dot(triangle.normals[i],
                                 Normalized(MillingHost::Point{0, triangle.positions[i].y, triangle.positions[i].z}));
            }
        constexpr float kPi = 3.14159265f;
        EXPECT_NEAR(area, 2 * kPi * 20 * 50, 100);
        EXPECT_GT(alike, 0.998f * area);
    }
}

/// Each nail ends in another pass.
TEST_P(RenderedSurfaces, LightADomeEvenlyWhosePassesAreAsFineAsItsNails)
{
    constexpr float kStep = 0.5f;
    const MillingHost::Point center{15, 15, -12};
    const auto getHeight = [&](float x, float y)
    { return center.z + std::sqrt(25 * 25 - (x - center.x) * (x - center.x) - (y - center.y) * (y - center.y)) - 3; };
    MillingHost host({0, 0, 0}, {30, 30, 14}, kStep, GetParam());
    host.engine->SetTool(MakeBallMill(6), 0);
    for (float y = 0; y <= 30; y += kStep)
        for (float x = 0; x < 30; x += kStep)
            host.engine->Cut(host.At(x, y, getHeight(x, y)), host.At(x + kStep, y, getHeight(x + kStep, y)));
    Renderer renderer;
    host.engine->Render(&renderer);
    float worst = 0;
    for (const auto& [group, triangles] : renderer.triangles)
        for (const qdvRenderTriangle& triangle : triangles)
            for (int i = 0; i < 3; ++i)
                if (const MillingHost::Point out = triangle.positions[i] - center;
                    out.z > 12 && std::hypot(out.x, out.y) < 10)
                    worst = std::max(worst, Length(Cross(triangle.normals[i], Normalized(out))));
    EXPECT_LT(worst, 0.045f);
}

TEST_P(RenderedSurfaces, HaveNoEdgesInASmoothHollow)
{
    MillingHost host({-30, -30, 0}, {30, 30, 9}, 0.2f, GetParam());
    host.engine->SetTool(MakeBallMill(6), 0);
    for (float radius = 0.5f; radius <= 12; radius += 0.5f) // from just below where nails lie
        MillCircle(host, 0, 0, 5 + radius * radius / 120, radius);
    Renderer renderer;
    host.engine->Render(&renderer);
    const auto isHollow = [](const auto& p) { return p.z > 1 && std::hypot(p.x, p.y) < 13; };
    EXPECT_EQ(renderer.MeasureLines({1, 0, 0}, isHollow) + renderer.MeasureLines({0, 1, 0}, isHollow), 0);
}

/// Though their nails are half a millimetre apart.
TEST_P(RenderedSurfaces, HaveRoundRims)
{
    MillingHost host({0, 0, 0}, {60, 60, 20}, 0.5f, GetParam());
    host.engine->SetTool(host.MakeEndMill(8, 40), 0);
    MillCircle(host, 30, 30, 10, 16); // leaves an island with a radius of 12
    host.engine->Cut(host.At(30, 30, 30), host.At(30, 30, -1));
    Renderer renderer;
    host.engine->Render(&renderer);
    const auto getDistance = [](const MillingHost::Point& place)
    {
        const float radius = std::hypot(place.x - 30, place.y - 30);
        return std::min({std::abs(radius - 4), std::abs(radius - 12.045f), std::abs(radius - 20)});
    };
    float length = 0;
    for (const auto& [group, lines] : renderer.lines)
        for (const qdvRenderLine& line : lines)
            if (std::hypot(line.start.x - 30, line.start.y - 30) < 22)
            {
                length += Length(line.end - line.start);
                EXPECT_LT(getDistance(line.start), 0.3f);
            }
    constexpr float kPi = 3.14159265f;
    EXPECT_NEAR(length, 4 * kPi * (4 + 12 + 20), 20) << "at the top and at the bottom";
}

/// A wall that runs slowly across the grid is as straight as if its place were known.
TEST_P(RenderedSurfaces, HaveStraightRims)
{
    MillingHost host({0, 0, 0}, {60, 40, 20}, 0.5f, GetParam());
    host.engine->SetTool(host.MakeEndMill(10, 40), 0);
    host.engine->Cut(host.At(-10, 15, 9.9f), host.At(70, 25, 9.9f));
    Renderer renderer;
    host.engine->Render(&renderer);
    const MillingHost::Point along = Normalized(MillingHost::Point{8, 1, 0});
    float length = 0;
    for (const auto& [group, lines] : renderer.lines)
        for (const qdvRenderLine& line : lines)
            if (const auto middle = (line.start + line.end) / 2;
                middle.x > 3 && middle.x < 57 && middle.y > 1 && middle.y < 39 && middle.z > 9)
            {
                const float distance =
                    std::abs(Length(Cross(line.start - MillingHost::Point{-10, 15, line.start.z}, along)) - 5);
                EXPECT_LT(distance, 0.25f) << line.start.x;
                length += Length(line.end - line.start);
            }
    EXPECT_NEAR(length, 4 * 54, 25) << "at the top and at the bottom";
}

/// The flat top around them doesn't tell how they look up to their rims, not even where only edges part them.
TEST_P(RenderedSurfaces, HaveEdgesAllAroundHollows)
{
    constexpr float kRadius = 3.95f;
    MillingHost host({0, 0, 0}, {60, 50, 20}, 0.5f, GetParam());
    host.engine->SetDrawMode(VerifierUtil::WDM_SOLID);
    host.engine->SetTool(MakeBallMill(8), 0);
    const float depth = 4 - std::sqrt(16 - kRadius * kRadius);
    for (int i = 0; i < 20; ++i)
    {
        const float x = 6 + 9.3f * static_cast<float>(i % 5);
        const float y = 6 + 9.2f * static_cast<float>(i / 5);
        host.engine->Cut(host.At(x, y, 25), host.At(x, y, 20 - depth));
    }
    Renderer renderer;
    host.engine->Render(&renderer);
    const auto isRim = [](const auto& p) { return p.z > 19 && p.x > 1 && p.x < 59 && p.y > 1 && p.y < 49; };
    EXPECT_NEAR(renderer.MeasureLines({1, 0, 0}, isRim), 20 * 4 * kRadius, 10);
    EXPECT_NEAR(renderer.MeasureLines({0, 1, 0}, isRim), 20 * 4 * kRadius, 10);
}

/// Only some nails hit the tip's floor, unless it is wider than their distance: then three boards may show one edge for
/// both. Height fields always show two.
TEST_P(RenderedSurfaces, HaveWholeLinesAlongTheBottomOfAnEngravedGroove)
{
    if (GetParam() == VerifierUtil::QDV_FM_EXTFIELD)
        GTEST_SKIP() << "doesn't know its walls exactly";
    constexpr auto kMetric = MillingHost::kMetric;
    for (const auto& [nails, aside] : {std::pair(0.25f, 0.0f), {0.25f, 3.0f}, {0.25f, 10.0f}, {0.25f, 20.0f},
             {1.0f, 20.0f}, {0.15f, 0.0f}, {0.15f, 20.0f}})
    {
        SCOPED_TRACE(testing::Message() << "nails " << nails << ", aside " << aside);
        MillingHost host({0, 0, 0}, {50, 50, 10}, nails, GetParam());
        host.engine->SetTool(
            misc::MakeAutoPointer<cadcam::qdChamferMill>(0.2, cadcam::MakeCylinderHolder(40, 30, kMetric), 60, 12,
                cadcam::MakeCylinderArbor(8, 5, kMetric), 0, 45, 8, cadcam::qdCornerRadiusType::None, kMetric),
            0);
        const float start = 5 + nails / 4;
        host.engine->Cut(host.At(5, start, 9), host.At(45, start + aside, 9));
        Renderer renderer;
        host.engine->Render(&renderer);
        constexpr float kStep = 0.5f;
        const int fewest = GetParam() == VerifierUtil::QDV_FM_FIELD || nails < 0.2f ? 2 : 1;
        for (float x = 10 + kStep / 3; x < 40; x += kStep)
        {
            int count = 0;
            for (const auto& [group, lines] : renderer.lines)
                count += static_cast<int>(std::ranges::count_if(lines,
                    [x](const qdvRenderLine& line)
                    {
                        const auto [first, last] = std::minmax(line.start.x, line.end.x);
                        return line.start.z > 8 && line.start.z < 9.3f && first < x && last >= x;
                    }));
            ASSERT_GE(count, fewest) << x;
            ASSERT_LE(count, 2) << x;
        }
    }
}

/// The nails' distance is larger than their depth.
TEST_P(RenderedSurfaces, HaveWholeRimsAroundShallowPockets)
{
    if (GetParam() == VerifierUtil::QDV_FM_EXTFIELD)
        GTEST_SKIP() << "only knows rims that its levels meet";
    for (const auto& [radius, depth] : {std::pair(9.0f, 0.15f), {9.0f, 0.3f}, {9.0f, 0.6f}, {6.0f, 0.1f}})
    {
        SCOPED_TRACE(depth);
        MillingHost host({0, 0, 0}, {50, 40, 10}, 0.4f, GetParam());
        host.engine->SetDrawMode(VerifierUtil::WDM_SOLID);
        host.engine->SetTool(host.MakeEndMill(6, 40), 0);
        MillCircle(host, 25.2f, 20.0f, 10 - depth, radius);
        Renderer renderer;
        host.engine->Render(&renderer);
        const auto isUpperRim = [reach = radius + 4](const auto& p)
        { return p.z > 9.99f && std::hypot(p.x - 25.2f, p.y - 20.0f) < reach; };
        EXPECT_NEAR(renderer.MeasureLines({1, 0, 0}, isUpperRim), 8 * radius, 0.5f);
    }
}

/// A bull mill rounds the foot of the walls. Above that they are flat, however large their triangles are.
TEST_P(RenderedSurfaces, AreFlatDownToAFillet)
{
    if (GetParam() != VerifierUtil::QDV_FM_DEXELBLOCK)
        GTEST_SKIP() << "doesn't know its walls exactly";
    constexpr auto kMetric = MillingHost::kMetric;
    MillingHost host({0, 0, 0}, {80, 60, 30}, 0.5f, GetParam());
    host.engine->SetTool(
        misc::MakeAutoPointer<cadcam::qdBullMill>(10, cadcam::MakeCylinderHolder(40, 30, kMetric), 60, 45,
            cadcam::MakeCylinderArbor(10, 5, kMetric), 2, cadcam::qdBullMill::Shoulder(10, 60, kMetric), kMetric),
        0);
    host.engine->Cut(host.At(20, 30, 5), host.At(60, 30, 5));
    Renderer renderer;
    host.engine->Render(&renderer);
    float area = 0;
    float error = 0;
    for (const auto& [group, triangles] : renderer.triangles)
        for (const qdvRenderTriangle& triangle : triangles)
        {
            const auto& [a, b, c] = triangle.positions;
            const auto isOnWall = [](const MillingHost::Point& place)
            { return std::abs(std::abs(place.y - 30) - 5) < 0.1f && place.x > 19 && place.x < 61 && place.z > 6; };
            if (!isOnWall(a) || !isOnWall(b) || !isOnWall(c))
                continue;
            const float size = Length(Cross(b - a, c - a)) / 2;
            area += size;
            for (const auto& normal : triangle.normals)
                error += size / 3 * (1 - std::abs(normal.y));
        }
    EXPECT_GT(area, 2 * 40 * 22);
    EXPECT_LT(error / area, 0.002f);
}

/// Some nails end in it, and many miss it.
TEST(RenderedFields, HaveAWholeNotchThatRoughingHasCutIntoAFillet)
{
    constexpr auto kMetric = MillingHost::kMetric;
    constexpr float kFillet = 4;
    constexpr float kLeft = 1.2f;          // by the roughing tool, beside the walls
    constexpr float kPiece = 3;            // of the notch
    const auto getWidth = [](float height) // of the fillet there
    { return kFillet - std::sqrt(kFillet * kFillet - std::pow(kFillet - height, 2.0f)); };
    for (const auto& [depth, slant] :
        {std::pair(0.06f, 1.0f), {0.09f, 1.0f}, {0.09f, 12.0f}, {0.15f, 1.0f}, {0.3f, 3.0f}})
    {
        MillingHost host({0, 0, 0}, {80, 60, 20}, 0.4f, VerifierUtil::QDV_FM_FIELD);
        const auto cut = [&](const MillingHost::Tool& tool, float height)
        {
            host.engine->SetTool(tool, 0);
            host.engine->Cut(host.At(-9, 30, height), host.At(89, 30 + slant, height));
        };
        const float height = getWidth(kLeft) - depth; // it is as wide as high there
        cut(host.MakeEndMill(10 - 2 * kLeft, 40), 5 + height);
        cut(misc::MakeAutoPointer<cadcam::qdBullMill>(10, cadcam::MakeCylinderHolder(40, 30, kMetric), 60, 45,
                cadcam::MakeCylinderArbor(10, 5, kMetric), kFillet, cadcam::qdBullMill::Shoulder(10, 60, kMetric),
                kMetric),
            5);
        Renderer renderer;
        host.engine->Render(&renderer);
        const float area = 2 * kPiece * (getWidth(height) - kLeft); // on both sides
        float least = area;
        for (float x = 0; x + kPiece < 80; ++x)
            least = std::min(least, renderer.MeasureFloor(5 + height, x, x + kPiece));
        EXPECT_GT(least, area / 2) << depth << ' ' << slant;
    }
}

/// Some nails end in it and others miss it.
TEST(RenderedBoards, ShowAFilletAsWideAsTheNailsDistance)
{
    constexpr auto kMetric = MillingHost::kMetric;
    constexpr float kFloor = 8;
    constexpr float kIsland = 7.5f;
    for (const double radius : {0.3, 0.5, 0.8, 1.0, 1.25})
    {
        SCOPED_TRACE(radius);
        MillingHost host({-25, -25, 0}, {25, 25, 15}, 0.5f, VerifierUtil::QDV_FM_DEXELBLOCK);
        host.engine->SetTool(misc::MakeAutoPointer<cadcam::qdBullMill>(10, cadcam::MakeCylinderHolder(40, 30, kMetric),
                                 60, 45, cadcam::MakeCylinderArbor(10, 5, kMetric), radius,
                                 cadcam::qdBullMill::Shoulder(10, 60, kMetric), kMetric),
            0);
        MillCircle(host, 0, 0, kFloor, kIsland + 5);
        Renderer renderer;
        host.engine->Render(&renderer);
        ExpectToShowTheStock(host, renderer);
    }
}

/// Passes meet in scallops less than a nail distance below the rim, where some nails see one and others the next.
TEST(RenderedBoards, HaveAnEvenRimAboveADraftedWall)
{
    constexpr auto kMetric = MillingHost::kMetric;
    constexpr float kTop = 9.998f; // just below a layer of nails
    constexpr float kIsland = 10.2f;
    MillingHost host({-20, -20, 0}, {20, 20, kTop}, 0.5f, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetTool(
        misc::MakeAutoPointer<cadcam::qdBullMill>(12, cadcam::MakeCylinderHolder(40, 30, kMetric), 60, 45,
            cadcam::MakeCylinderArbor(12, 5, kMetric), 2, cadcam::qdBullMill::Shoulder(12, 60, kMetric), kMetric),
        0);
    for (int level = 0; level < 5; ++level)
        MillCircle(host, 0, 0, kTop - 2 - static_cast<float>(level), kIsland + 6 + 0.07f * static_cast<float>(level));
    Renderer renderer;
    host.engine->Render(&renderer);
    float length = 0;
    for (const qdvRenderLine& line : renderer.lines | std::views::values | std::views::join)
        if (const float radius = std::hypot(line.start.x, line.start.y); line.start.z > kTop - 0.1f && radius < 12)
        {
            EXPECT_NEAR(radius, kIsland, 0.05f); // a tenth of a nail distance
            length += Length(line.end - line.start);
        }
    EXPECT_NEAR(length, 2 * std::numbers::pi * kIsland, 0.5);
}

/// Only some nails meet it.
TEST(RenderedBoards, ShowALedgeThatIsNarrowerThanTheNailsDistance)
{
    constexpr float kFloor = 3;
    constexpr float kRadius = 5;
    MillingHost host({0, 0, 0}, {60, 40, 14}, 1, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetTool(host.MakeEndMill(2 * kRadius, 40), 0);
    const auto cut = [&](float distance, float z)
    {
        const float y = 25 - distance / 0.966f;
        host.engine->Cut(host.At(-10, y - 40 * 0.268f, z), host.At(70, y + 40 * 0.268f, z));
    };
    cut(kRadius + 0.3f, kFloor);
    cut(kRadius, kFloor + 0.5f);
    Renderer renderer;
    host.engine->Render(&renderer);
    ExpectToShowTheStock(host, renderer, 0.03);
}

/// The mill's tip leaves it at the foot of the chamfer. It is half a nail distance wide.
TEST(RenderedBoards, ShowTheLedgeBelowAChamferAlongASlantingWall)
{
    constexpr auto kMetric = MillingHost::kMetric;
    constexpr float kTop = 14;
    constexpr float kLedge = kTop - 1.1f;
    constexpr float kTip = 0.5f;
    for (const float slope : {0.03f, 0.268f, 0.9f})
    {
        MillingHost host({0, 0, 0}, {60, 60, kTop}, 1, VerifierUtil::QDV_FM_DEXELBLOCK);
        const float length = std::hypot(1.0f, slope);
        const auto cut = [&](float distance, float z)
        {
            const float y = 30 - distance * length;
            host.engine->Cut(host.At(-10, y - 40 * slope, z), host.At(70, y + 40 * slope, z));
        };
        host.engine->SetTool(host.MakeEndMill(10, 40), 0);
        cut(5, -1);
        host.engine->SetTool(
            misc::MakeAutoPointer<cadcam::qdChamferMill>(2 * kTip, cadcam::MakeCylinderHolder(40, 30, kMetric), 80, 60,
                cadcam::MakeCylinderArbor(12, 5, kMetric), 0, 45, 12, cadcam::qdCornerRadiusType::None, kMetric),
            1);
        cut(0, kLedge);
        Renderer renderer;
        host.engine->Render(&renderer);
        ExpectToShowTheStock(host, renderer);
    }
}

/// Both of its sides are in grid planes, so the nails of one board end in it beside those of another one.
TEST(RenderedBoards, HaveNoEdgeInAFilletAsWideAsTwoNailDistances)
{
    constexpr auto kMetric = MillingHost::kMetric;
    MillingHost host({0, 0, 0}, {60, 30, 50}, 0.25f, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetTool(
        misc::MakeAutoPointer<cadcam::qdBullMill>(8, cadcam::MakeCylinderHolder(40, 30, kMetric), 80, 60,
            cadcam::MakeCylinderArbor(8, 5, kMetric), 0.5, cadcam::qdBullMill::Shoulder(8, 80, kMetric), kMetric),
        0);
    const auto sideways = MATH::Quaternion<float>::FromDirection({0, -1, 0});
    host.engine->Cut({{-10, 4, 46}, sideways}, {{70, 4, 46}, sideways});
    Renderer renderer;
    host.engine->Render(&renderer);
    const auto isAtFoot = [](const auto& p) { return p.x > 1 && p.x < 59 && p.y > 3 && p.y < 5 && p.z < 43; };
    EXPECT_EQ(renderer.MeasureLines({1, 0, 0}, isAtFoot), 0);
}

/// It is two nails' distances wide, and the walls above it have much larger triangles.
TEST(RenderedBoards, ShadeAFilletAtARoundWallEvenly)
{
    constexpr auto kMetric = MillingHost::kMetric;
    constexpr float kFloor = 8;
    constexpr float kIsland = 17.5f;
    constexpr float kRadius = 1;
    MillingHost host({-25, -25, 0}, {25, 25, 15}, 0.5f, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetTool(
        misc::MakeAutoPointer<cadcam::qdBullMill>(6, cadcam::MakeCylinderHolder(40, 30, kMetric), 60, 45,
            cadcam::MakeCylinderArbor(6, 5, kMetric), kRadius, cadcam::qdBullMill::Shoulder(6, 60, kMetric), kMetric),
        0);
    MillCircle(host, 0, 0, kFloor, kIsland + 3);
    Renderer renderer;
    host.engine->Render(&renderer);
    float area = 0;
    float error = 0;
    for (const auto& [group, triangles] : renderer.triangles)
        for (const qdvRenderTriangle& triangle : triangles)
            for (int i = 0; i < 3; ++i)
            {
                const auto& places = triangle.positions;
                const float aside = std::max(0.0f, kRadius - std::hypot(places[i].x, places[i].y) + kIsland);
                const float below = std::max(0.0f, kFloor + kRadius - places[i].z);
                if (std::abs(std::hypot(aside, below) - kRadius) > 0.1f || below == 0)
                    continue;
                const float size = Length(cadcam::Cross(places[1] - places[0], places[2] - places[0]));
                area += size;
                error += size * std::abs(triangle.normals[i].z - below / std::hypot(aside, below));
            }
    ASSERT_GT(area, 100);
    EXPECT_LT(error / area, 0.04f);
}

/// It is one and a half nail distances wide. Nails beside it meet the wall where that has turned.
TEST(RenderedBoards, HaveNoEdgesInTheFilletAroundASmallBoss)
{
    constexpr auto kMetric = MillingHost::kMetric;
    constexpr float kFloor = 8;
    constexpr float kBoss = 5;
    for (const float radius : {0.7f, 0.75f})
    {
        MillingHost host({-15, -15, 0}, {15, 15, 15}, 0.5f, VerifierUtil::QDV_FM_DEXELBLOCK);
        host.engine->SetTool(misc::MakeAutoPointer<cadcam::qdBullMill>(6, cadcam::MakeCylinderHolder(40, 30, kMetric),
                                 60, 45, cadcam::MakeCylinderArbor(6, 5, kMetric), radius,
                                 cadcam::qdBullMill::Shoulder(6, 60, kMetric), kMetric),
            0);
        MillCircle(host, 0, 0, kFloor, kBoss + 3);
        Renderer renderer;
        host.engine->Render(&renderer);
        const auto isInFillet = [&](const auto& p)
        { return p.z > kFloor + 0.05f && p.z < kFloor + 1 && std::hypot(p.x, p.y) < kBoss + radius; };
        EXPECT_EQ(renderer.MeasureLines({1, 0, 0}, isInFillet), 0) << radius;
    }
}

/// It is one and a half nail distances wide, so single nails meet wide pieces of it.
TEST(RenderedBoards, LightTheFilletOfASlantingWallEvenly)
{
    constexpr auto kMetric = MillingHost::kMetric;
    constexpr float kRadius = 0.3f;
    MillingHost host({0, 0, 0}, {100, 70, 20}, 0.2f, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetTool(
        misc::MakeAutoPointer<cadcam::qdBullMill>(12, cadcam::MakeCylinderHolder(40, 30, kMetric), 60, 45,
            cadcam::MakeCylinderArbor(12, 5, kMetric), kRadius, cadcam::qdBullMill::Shoulder(12, 60, kMetric), kMetric),
        0);
    const MillingHost::Point way = Normalized(MillingHost::Point{0.94f, 0.342f, 0});
    const MillingHost::Point foot{36.19f, 27.564f, 10 + kRadius};
    const MillingHost::Point start = foot + MillingHost::Point{way.y, -way.x, 0} * 6;
    host.engine->Cut(host.At(start.x, start.y, 10), host.At(start.x + 30 * way.x, start.y + 30 * way.y, 10));
    Renderer renderer;
    host.engine->Render(&renderer);
    float area = 0;
    float wrong = 0;
    for (const qdvRenderTriangle& triangle : renderer.triangles | std::views::values | std::views::join)
        for (int i = 0; i < 3; ++i)
        {
            const auto& places = triangle.positions;
            const MillingHost::Point from = places[i] - foot;
            const float aside = kRadius - (from.x * way.y - from.y * way.x);
            const float along = Dot(from, way);
            if (along < 1 || along > 29 || aside < 0 || aside > 0.4f || from.z > 0 || from.z < -0.4f)
                continue;
            const float size = Length(Cross(places[1] - places[0], places[2] - places[0]));
            area += size;
            if (std::abs(triangle.normals[i].z + from.z / std::hypot(aside, from.z)) > 0.1f)
                wrong += size;
        }
    ASSERT_GT(area, 100);
    EXPECT_LT(wrong / area, 0.04f);
}

/// It narrows towards its collar, where the tool's nose leaves a fillet that is two nails' distances wide.
TEST(RenderedBoards, HaveNoEdgesWhereATurnedBallMeetsItsCollar)
{
    constexpr double kNose = 0.8;
    MillingHost host({0, 0, 0}, {1, 1, 1}, 0.4f, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetStockCylinder(56, 28, {0, 0, 0}, {0, 0, 1}, {}, {});
    host.engine->SetTool(misc::MakeAutoPointer<cadcam::qdDiamondTurningTool>(
                             cadcam::qdHolderDefinition<double>{cadcam::qdTurningSolidDefinition<double>(
                                 MillingHost::kMetric, cadcam::qdTurningSolidDefinition<double>::InsertType::Diamond)},
                             2.0, kNose, 9.525, 35.0),
        0);
    const auto at = [](int degrees) -> MATH::Frame<float>
    {
        const float angle = static_cast<float>(degrees) * 3.14159265f / 180;
        return {{25 * std::sin(angle), 0, 28 + 25 * std::cos(angle)},
            MATH::Quaternion<float>::FromDirection({1, 0, 0}, 180)};
    };
    for (int degrees = 30; degrees < 132; degrees += 2)
        host.engine->Cut(at(degrees), at(degrees + 2));
    host.engine->Cut(at(132), {{32, 0, 12}, at(0).rotation});
    Renderer renderer;
    host.engine->Render(&renderer);
    float length = 0;
    for (const auto& [group, lines] : renderer.lines)
        for (const qdvRenderLine& line : lines)
            if (line.start.z < 20 && std::hypot(line.start.x, line.start.y) < 25)
                length += Length(line.end - line.start);
    EXPECT_LT(length, 1);
}

/// Its floor rises towards the walls, more and more steeply. That is no fillet, which would look like a corner.
TEST(RenderedBoards, ShowTheFloorOfARampUpToItsWalls)
{
    constexpr float kRadius = 6;
    constexpr float kSlope = 0.15f;
    MillingHost host({0, 0, 0}, {100, 30, 20}, 0.4f, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetTool(host.MakeEndMill(2 * kRadius, 40), 0);
    host.engine->Cut(host.At(10, 15, 20), host.At(90, 15, 20 - 80 * kSlope));
    Renderer renderer;
    host.engine->Render(&renderer);
    float deepest = 0;
    for (const auto& [group, triangles] : renderer.triangles)
        for (const qdvRenderTriangle& triangle : triangles)
            for (const auto& [x, y, z] : triangle.positions)
                if (const float aside = std::abs(y - 15); z > 0 && x > 30 && x < 80 && aside < kRadius + 0.01f)
                {
                    const float behind = std::sqrt(std::max(0.0f, kRadius * kRadius - aside * aside));
                    deepest = std::max(deepest, 20 - kSlope * (x - 10 + behind) - z);
                }
    EXPECT_LT(deepest, 0.25f);
}

/// They turn hardly more than a fillet does from nail to nail.
TEST(RenderedBoards, HaveEdgesBetweenTheLevelsOfABallMill)
{
    for (const float step : {1.8f, 2.3f})
    {
        MillingHost host({-20, -20, 0}, {20, 20, 20}, 0.4f, VerifierUtil::QDV_FM_DEXELBLOCK);
        host.engine->SetTool(MakeBallMill(6), 0);
        constexpr int kEdges = 5;
        for (int level = 0; level <= kEdges; ++level)
        {
            const float depth = step * static_cast<float>(level);
            MillCircle(host, 0.1f, 0.2f, 16 - depth, 9 - 0.3f * depth);
        }
        Renderer renderer;
        host.engine->Render(&renderer);
        float length = 0;
        for (const auto& [group, lines] : renderer.lines)
            for (const qdvRenderLine& line : lines)
                if (line.start.z > 5 && line.start.z < 18.5f && std::hypot(line.start.x, line.start.y) > 6.5f)
                    length += Length(line.end - line.start);
        constexpr float kShortest = 9.5f; // radius
        EXPECT_GT(length, kEdges * 2 * 3.14159265f * kShortest) << step;
    }
}

/// Few nails meet a step narrower than their distance. The others tell it from the walls above and below.
TEST(RenderedBoards, HaveBothEdgesAlongNarrowStepsOfARoundWall)
{
    constexpr float kRadius = 15;
    MillingHost host({-26, -26, 0}, {26, 26, 12}, 0.4f, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetTool(host.MakeEndMill(10, 40), 0);
    float radius = kRadius;
    for (const auto& [width, z] : {std::pair(0.0f, 10.0f), {0.1f, 8.0f}, {0.2f, 6.0f}, {0.3f, 4.0f}})
    {
        radius += width;
        MillCircle(host, 0, 0, z, radius + 5);
    }
    Renderer renderer;
    host.engine->Render(&renderer);
    float length = 0;
    for (const auto& [group, lines] : renderer.lines)
        for (const qdvRenderLine& line : lines)
            if (line.start.z > 5 && line.start.z < 11 && std::hypot(line.start.x, line.start.y) < kRadius + 1)
            {
                length += Length(line.end - line.start);
                EXPECT_NEAR(line.start.z, std::round(line.start.z / 2) * 2, 0.1f);
            }
    constexpr float kPi = 3.14159265f;
    EXPECT_NEAR(length, 3 * 2 * 2 * kPi * kRadius, 20);
}

/// The drill goes hardly deeper than its point is long: nails miss the wall above that.
TEST(RenderedBoards, HaveRoundRimsAroundDrilledSpots)
{
    using Point = MillingHost::Point;
    constexpr auto kMetric = MillingHost::kMetric;
    constexpr float kHalf = 7; // of the stock
    constexpr float kRadius = 4;
    for (const Point& axis : {Point{0, 0, 1}, {0, -1, 0}, {1, 0, 0}})
    {
        MillingHost host({-kHalf, -kHalf, -kHalf}, {kHalf, kHalf, kHalf}, 0.15f, VerifierUtil::QDV_FM_DEXELBLOCK);
        host.engine->SetTool(
            misc::MakeAutoPointer<cadcam::qdDrill>(2 * kRadius, cadcam::MakeCylinderHolder(40, 30, kMetric), 80, 60,
                cadcam::MakeCylinderArbor(8, 5, kMetric), 118, cadcam::qdDrill::Shoulder(2 * kRadius, 80, kMetric),
                kMetric),
            0);
        const auto orientation = MATH::Quaternion<float>::FromDirection(axis);
        host.engine->Cut({axis * 20, orientation}, {axis * (kHalf - 2.45f), orientation});
        Renderer renderer;
        host.engine->Render(&renderer);
        float farthest = 0;
        for (const qdvRenderLine& line : renderer.lines | std::views::values | std::views::join)
            if (const float radius = Length(Cross(Point(line.start), axis)); radius < kRadius + 1)
                farthest = std::max(farthest, std::abs(radius - kRadius));
        EXPECT_GT(farthest, 0);
        EXPECT_LT(farthest, 0.02f);
    }
}

/// On one side the countersink is so narrow that all nails miss it.
TEST(RenderedBoards, HaveRoundRimsAboveSlantedBores)
{
    constexpr auto kMetric = MillingHost::kMetric;
    constexpr float kTop = 9.5f;
    constexpr float kRadius = 2.6f;
    const auto way = Normalized(MillingHost::Point{0.7f, 0, 1});
    const auto turn = MATH::Quaternion<float>::FromDirection(way);
    for (const float x : {8.1f, 8.15f})
    {
        MillingHost host({0, 0, 0}, {16, 16, kTop}, 0.26f, VerifierUtil::QDV_FM_DEXELBLOCK);
        const MillingHost::Point middle{x, 8, kTop};
        host.engine->SetTool(host.MakeEndMill(4, 40), 0);
        host.engine->Cut({middle + way * 20, turn}, {middle - way * 9, turn});
        host.engine->SetTool(
            misc::MakeAutoPointer<cadcam::qdChamferMill>(0.2, cadcam::MakeCylinderHolder(40, 30, kMetric), 60, 12,
                cadcam::MakeCylinderArbor(8, 5, kMetric), 0, 45, 8, cadcam::qdCornerRadiusType::None, kMetric),
            1);
        host.engine->Cut(host.At(x, 8, 20), host.At(x, 8, kTop - kRadius + 0.1f));
        Renderer renderer;
        host.engine->Render(&renderer);
        float least = kRadius;
        for (const qdvRenderLine& line : renderer.lines | std::views::values | std::views::join)
            if (std::abs(line.start.z - kTop) < 0.01f)
                least = std::min(least, std::hypot(line.start.x - x, line.start.y - 8));
        EXPECT_GT(least, kRadius - 0.07f) << x;
    }
}

/// On one side the floor of a leaning seat meets a slope. Beside there its wall hangs over, and ends just before a
/// nail.
TEST(RenderedBoards, HaveNoThornsWhereLeaningSeatsEndInASlope)
{
    using Point = MillingHost::Point;
    constexpr float kRadius = 2.2f;
    const Point slope = Normalized(Point{0, -0.6f, 0.8f});
    const Point axis = Normalized(Point{0.54f, -0.47f, 0.7f});
    const auto plunge = [](MillingHost& host, const Point& tip, const Point& way)
    {
        const auto turn = MATH::Quaternion<float>::FromDirection(way);
        host.engine->Cut({tip + way * 20, turn}, {tip, turn});
    };
    for (const Point& aside : {Point{0.102f, 0, 0}, {0, 0.068f, 0}, {0.051f, 0.119f, 0}, {0.051f, 0.136f, 0}})
    {
        MillingHost host({-6, -6, -6}, {6, 6, 6}, 0.17f, VerifierUtil::QDV_FM_DEXELBLOCK);
        host.engine->SetTool(host.MakeEndMill(30, 40), 0);
        plunge(host, {0, 0, 0}, slope);
        host.engine->SetTool(host.MakeEndMill(2 * kRadius, 40), 1);
        const Point tip = aside - slope * 0.66f;
        plunge(host, tip, axis);
        Renderer renderer;
        host.engine->Render(&renderer);
        float farthest = 0; // of its rim, from what the mill has swept
        for (const qdvRenderLine& line : renderer.lines | std::views::values | std::views::join)
            if (const Point way = Point(line.start) - tip;
                std::abs(Dot(Point(line.start), slope)) < 0.01f && Length(way) < 2 * kRadius)
                farthest = std::max(farthest, std::abs(std::max(Length(Cross(way, axis)) - kRadius, -Dot(way, axis))));
        EXPECT_GT(farthest, 0);
        EXPECT_LT(farthest, 0.1f) << aside.x << " " << aside.y;
    }
}

/// It is far narrower than the nails' distance.
TEST(RenderedBoards, ShowTheChamferOfADeburredBore)
{
    constexpr auto kMetric = MillingHost::kMetric;
    constexpr float kRadius = 8;
    for (const float precision : {0.5f, 0.6f, 0.7f})
    {
        SCOPED_TRACE(precision);
        MillingHost host({-15, -15, 0}, {15, 15, 10}, precision, VerifierUtil::QDV_FM_DEXELBLOCK);
        host.engine->SetTool(host.MakeEndMill(10, 40), 0);
        MillCircle(host, 0, 0, 4, kRadius - 5);
        host.engine->SetTool(
            misc::MakeAutoPointer<cadcam::qdChamferMill>(0.2, cadcam::MakeCylinderHolder(40, 30, kMetric), 60, 12,
                cadcam::MakeCylinderArbor(8, 5, kMetric), 0, 45, 8, cadcam::qdCornerRadiusType::None, kMetric),
            1);
        MillCircle(host, 0, 0, 8, kRadius + 0.3f - 2.1f);
        Renderer renderer;
        host.engine->Render(&renderer);
        ExpectToShowTheStock(host, renderer);
    }
}

/// It is flat, but narrower than the nails' distance, and some nails meet it.
TEST(RenderedBoards, HaveNoTeethInTheRootOfAThread)
{
    constexpr auto kMetric = MillingHost::kMetric;
    using Insert = cadcam::qdGrooveTurningTool;
    using Holder = cadcam::qdTurningSolidDefinition<double>;
    constexpr float kPitch = 1.5f;
    constexpr float kRoot = 7.1f;
    MillingHost host({0, 0, 0}, {1, 1, 1}, 0.4f, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetStockCylinder(20, 7.7f, {0, 0, 0}, {0, 0, 1}, {}, {});
    host.engine->SetTool(
        misc::MakeAutoPointer<Insert>(cadcam::qdHolderDefinition<double>{Holder(kMetric, Holder::InsertType::Groove)},
            2.0, Insert::Type::B, 0.05, Insert::Parameters{20, 0.2, 5, 9, 30}),
        0);
    const auto at = [](float z) -> MATH::Frame<float> {
        return {{kRoot, 0, z}, MATH::Quaternion<float>::FromDirection({1, 0, 0}, 180)};
    };
    host.engine->ThreadCut(at(23), at(-3), kPitch, 0, true);
    Renderer renderer;
    host.engine->Render(&renderer);
    const float rise = renderer.MeasureLines({0, 0, 1}, [](const MillingHost::Point& place)
        { return place.z > 2.5f && place.z < 17.5f && std::hypot(place.x, place.y) < kRoot + 0.3f; });
    EXPECT_LT(rise, 25); // a smooth edge along it rises by 15
}

/// They lie just below the surface that the thread leaves beside it.
TEST(RenderedBoards, HaveNoTicksAlongTheSharpCrestsOfAThread)
{
    constexpr float kRadius = 23;
    constexpr float kCrest = 22.9f;
    MillingHost host({0, 0, 0}, {1, 1, 1}, 0.21f, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetStockCylinder(10, kRadius, {0, 0, 0}, {0, 0, 1}, {}, {});
    host.engine->SetTool(MakeThreadInsert(1.4, 0.2), 0);
    host.engine->ThreadCut({{21.8f, 0, -5}, {}}, {{21.8f, 0, 8}, {}}, 1.5f, 0, true);
    Renderer renderer;
    host.engine->Render(&renderer);
    const float rise = renderer.MeasureLines({0, 0, 1}, [](const MillingHost::Point& place)
        { return place.z > 1 && place.z < 6 && std::hypot(place.x, place.y) > kCrest - 0.2f; });
    EXPECT_NEAR(rise, 5, 0.2);
}

/// They or the grooves between them are hardly as wide as the nails' distance, so nails miss them for long stretches.
TEST(RenderedBoards, HaveBothEdgesAlongTheCrestsOfAThread)
{
    constexpr auto kMetric = MillingHost::kMetric;
    using Insert = cadcam::qdGrooveTurningTool;
    using Holder = cadcam::qdTurningSolidDefinition<double>;
    constexpr float kRadius = 7.7f;
    for (const auto& [precision, pitch] : {std::pair(0.23f, 1.25f), {0.25f, 1.25f}, {0.25f, 1.3f}, {0.7f, 2.1f}})
    {
        SCOPED_TRACE(std::to_string(precision) + " " + std::to_string(pitch));
        MillingHost host({0, 0, 0}, {1, 1, 1}, precision, VerifierUtil::QDV_FM_DEXELBLOCK);
        host.engine->SetMeshColor(0, 0, 1, 1);
        host.engine->SetStockCylinder(20, kRadius, {0, 0, 0}, {0, 0, 1}, {}, {});
        host.engine->SetTool(misc::MakeAutoPointer<Insert>(
                                 cadcam::qdHolderDefinition<double>{Holder(kMetric, Holder::InsertType::Groove)}, 2.0,
                                 Insert::Type::B, 0.05, Insert::Parameters{20, 0.2, 5, 9, 30}),
            0);
        const auto at = [](float z) -> MATH::Frame<float> {
            return {{kRadius - 0.6f, 0, z}, MATH::Quaternion<float>::FromDirection({1, 0, 0}, 180)};
        };
        host.engine->ThreadCut(at(23), at(-3), pitch, 0, true);
        Renderer renderer;
        host.engine->Render(&renderer);
        const auto isOnCrest = [](const MillingHost::Point& place)
        { return place.z > 2.5f && place.z < 17.5f && std::hypot(place.x, place.y) > kRadius - 0.05f; };
        EXPECT_NEAR(renderer.MeasureLines({0, 0, 1}, isOnCrest), 2 * 15, 0.5);
        const auto isAtRoot = [](const MillingHost::Point& place)
        { return place.z > 2.5f && place.z < 17.5f && std::hypot(place.x, place.y) < kRadius - 0.55f; };
        EXPECT_NEAR(renderer.MeasureLines({0, 0, 1}, isAtRoot), precision > 0.5f ? 15 : 2 * 15, 13);
        std::set<bool> looksUncut;
        for (const auto& [group, triangles] : renderer.triangles)
            for (const qdvRenderTriangle& triangle : triangles)
                if (std::abs(triangle.normals[0].z) < 0.5f && std::ranges::all_of(triangle.positions, isOnCrest))
                    looksUncut.insert(triangle.colors[0].blue > 0.99f && triangle.colors[0].red < 0.01f);
        EXPECT_EQ(looksUncut, std::set{true});
    }
}

/// Nails miss its crests and roots here and there, in all turns alike where the pitch is a multiple of their distance.
TEST(RenderedBoards, HaveEvenEdgesAlongFineThreads)
{
    constexpr float kRadius = 17;
    for (const auto& [precision, pitch] : {std::pair(0.28f, 1.058f), {0.25f, 1.0f}, {0.25f, 1.5f}})
    {
        SCOPED_TRACE(pitch);
        MillingHost host({0, 0, 0}, {1, 1, 1}, precision, VerifierUtil::QDV_FM_DEXELBLOCK);
        host.engine->SetStockCylinder(12, kRadius, {0, 0, 0}, {0, 0, 1}, {}, {});
        host.engine->SetTool(MakeThreadInsert(1.4, 0.12), 0);
        const float root = kRadius - 0.6f * pitch;
        host.engine->ThreadCut({{root, 0, 16}, {}}, {{root, 0, -4}, {}}, pitch, 0, true);
        Renderer renderer;
        host.engine->Render(&renderer);
        const auto isInside = [](const MillingHost::Point& place) { return place.z > 3 && place.z < 9; };
        EXPECT_NEAR(renderer.MeasureLines({0, 0, 1}, isInside), 4 * 6, 0.5);
    }
}

/// Nails beside a thread may also meet what isn't round.
TEST(RenderedBoards, HaveEvenThreadsUpToCrossBores)
{
    const auto measure = [](bool hasBore)
    {
        MillingHost host({0, 0, 0}, {1, 1, 1}, 0.25f, VerifierUtil::QDV_FM_DEXELBLOCK);
        host.engine->SetStockCylinder(20, 12, {0, 0, 0}, {0, 0, 1}, {}, {});
        host.engine->SetTool(MakeThreadInsert(1.4, 0.12), 0);
        host.engine->ThreadCut({{11.1f, 0, 24}, {}}, {{11.1f, 0, -4}, {}}, 1.5f, 0, true);
        host.engine->SetTool(host.MakeEndMill(3, 30), 1);
        const auto turn = MATH::Quaternion<float>::FromDirection({1, 0, 0}, 0);
        if (hasBore)
            host.engine->Cut({{20, 0, 10}, turn}, {{6, 0, 10}, turn});
        Renderer renderer;
        host.engine->Render(&renderer);
        const auto isBeside = [](const MillingHost::Point& place)
        { return place.x > 0 && std::abs(place.z - 10) < 3 && std::abs(place.y) > 1.8f && std::abs(place.y) < 2.2f; };
        return renderer.MeasureLines({0, 1, 0}, isBeside);
    };
    EXPECT_NEAR(measure(true), measure(false), 1);
}

/// Level nails of the turns beside miss the same as those there, as the pitch is a multiple of their distance.
TEST(RenderedBoards, HaveNoTeethWhereAThreadRunsOutOverAChamferIntoAFace)
{
    struct Thread
    {
        float spacing;
        float radius;
        float chamfer;
        float root;
        float pitch;
        double depth;
        double tip;
        float most; ///< ways of edges inwards and outwards there
    };
    constexpr float kTop = 8;
    for (const Thread& thread :
        {Thread{0.1f, 5, 0.4f, 4.55f, 2.4f, 0.5, 0.06, 1}, {0.25f, 9, 1, 8.08f, 1.5f, 1.05, 0.1, 3.1f}})
    {
        MillingHost host({0, 0, 0}, {1, 1, 1}, thread.spacing, VerifierUtil::QDV_FM_DEXELBLOCK);
        cadcam::qd2dContour<float> profile;
        const std::array<cadcam::qdTPoint2d<float>, 5> corners{{{0, 0}, {0, thread.radius},
            {kTop - thread.chamfer, thread.radius}, {kTop, thread.radius - thread.chamfer}, {kTop, 0}}};
        for (std::size_t i = 1; i < corners.size(); ++i)
            profile.AddGeometry(misc::MakeAutoPointer<cadcam::qd2dLine<float>>(corners[i - 1], corners[i]));
        host.engine->SetStockRevolved(profile, VerifierUtil::Z_AXIS, {}, {});
        host.engine->SetTool(MakeThreadInsert(thread.depth, thread.tip), 0);
        const float start = kTop + 4 + 0.375f * thread.pitch;
        host.engine->ThreadCut({{thread.root, 0, start}, {}}, {{thread.root, 0, 1}, {}}, thread.pitch, 0, true);
        Renderer renderer;
        host.engine->Render(&renderer);
        float way = 0;
        for (const qdvRenderLine& line : renderer.lines | std::views::values | std::views::join)
            if (line.start.z > kTop - thread.chamfer / 2)
                way += std::abs(std::hypot(line.end.x, line.end.y) - std::hypot(line.start.x, line.start.y));
        EXPECT_LT(way, thread.most) << thread.pitch;
    }
}

/// Also where each groove has a small fillet at the wall between them.
TEST(RenderedBoards, HaveSmoothWallsBetweenTurnedGrooves)
{
    constexpr auto kMetric = MillingHost::kMetric;
    using Insert = cadcam::qdGrooveTurningTool;
    using Holder = cadcam::qdTurningSolidDefinition<double>;
    MillingHost host({0, 0, 0}, {1, 1, 1}, 0.3f, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetStockCylinder(16, 10, {0, 0, 0}, {0, 0, 1}, {}, {});
    host.engine->SetTool(
        misc::MakeAutoPointer<Insert>(cadcam::qdHolderDefinition<double>{Holder(kMetric, Holder::InsertType::Groove)},
            2.0, Insert::Type::A, 0.05, Insert::Parameters{10, 1, 7, 4, 0}),
        0);
    for (const float z : {12.0f, 10.9f, 9.7f, 8.4f})
    {
        const auto at = [z](float x) -> MATH::Frame<float> {
            return {{x, 0, z}, MATH::Quaternion<float>::FromDirection({1, 0, 0}, 180)};
        };
        host.engine->Cut(at(12), at(8.8f));
        host.engine->Cut(at(8.8f), at(12));
    }
    Renderer renderer;
    host.engine->Render(&renderer);
    EXPECT_LT(renderer.MeasureLines({0, 0, 1}, [](const MillingHost::Point& place) { return place.z < 14; }), 1);
}

/// Its triangles are as long as the stock and far narrower than the nails' distance.
TEST(RenderedBoards, HaveNoEdgeInTheFilletOfAStraightSlot)
{
    constexpr auto kMetric = MillingHost::kMetric;
    for (const float x : {16.4f, 16.5f, 16.7f})
    {
        MillingHost host({0, 0, 0}, {40, 10, 6}, 0.2f, VerifierUtil::QDV_FM_DEXELBLOCK);
        host.engine->SetTool(
            misc::MakeAutoPointer<cadcam::qdBullMill>(4, cadcam::MakeCylinderHolder(40, 30, kMetric), 60, 45,
                cadcam::MakeCylinderArbor(4, 5, kMetric), 0.4, cadcam::qdBullMill::Shoulder(4, 45, kMetric), kMetric),
            0);
        host.engine->Cut(host.At(x, -5, 3), host.At(x, 15, 3));
        Renderer renderer;
        host.engine->Render(&renderer);
        const auto isInSlot = [](const auto& place)
        { return place.z > 2.9f && place.z < 5.5f && place.y > 0.1f && place.y < 9.9f; };
        EXPECT_EQ(renderer.MeasureLines({0, 1, 0}, isInSlot), 0) << x;
    }
}

/// Low steps in a floor end at the slot's walls, whose cells then have several vertices.
TEST(RenderedBoards, HaveNoSpikesBesideASlotInARoughFloor)
{
    MillingHost host({0, 0, 0}, {40, 40, 10}, 1, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetMeshColor(0, 0, 1, 1);
    host.engine->SetTool(MakeBallMill(8), 0);
    for (int i = 0; i < 30; ++i)
    {
        const float y = 2.5f * static_cast<float>(i) - 36;
        host.engine->Cut(host.At(-10, y, 8.6f), host.At(50, y + 17, 8.6f));
    }
    host.engine->SetTool(host.MakeEndMill(4, 40), 1);
    host.engine->Cut(host.At(20, -10, -1), host.At(20, 50, -1));
    Renderer renderer;
    host.engine->Render(&renderer);
    std::map<std::array<float, 2>, float> farthest; // from the middle of the slot, by color
    for (const qdvRenderTriangle& triangle : renderer.triangles | std::views::values | std::views::join)
        for (const MillingHost::Point& place : triangle.positions)
        {
            float& distance = farthest[{triangle.colors[0].red, triangle.colors[0].blue}];
            distance = std::max(distance, std::abs(place.x - 20));
        }
    ASSERT_EQ(farthest.size(), 3u) << "stock, floor and slot";
    EXPECT_NEAR(std::ranges::min(farthest | std::views::values), 2, 0.05f);
}

/// No nail runs across the upper one of two levels, so none meets the walls.
TEST(RenderedBoards, ShowTheWallsOfAShallowGrooveInItsColor)
{
    MillingHost host({0, 0, 0}, {40, 20, 5}, 1, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetMeshColor(0, 0, 1, 1);
    host.engine->SetTool(host.MakeEndMill(1.3, 10), 0);
    host.engine->Cut(host.At(5, 10.3f, 4.2f), host.At(35, 10.3f, 4.2f));
    Renderer renderer;
    host.engine->Render(&renderer);
    float walls = 0;
    for (const qdvRenderTriangle& triangle : renderer.triangles | std::views::values | std::views::join)
    {
        const auto& [a, b, c] = triangle.positions;
        const auto face = Cross(b - a, c - a);
        const auto middle = (a + b + c) / 3;
        if (std::abs(middle.y - 10) > 5 || middle.x < 7 || middle.x > 33 || std::abs(face.z) > Length(face) / 2)
            continue;
        walls += Length(face) / 2;
        EXPECT_LT(triangle.colors[0].blue, 0.9f) << "looks uncut at " << middle.x << ' ' << middle.y;
    }
    EXPECT_GT(walls, 2 * 26 * 0.7f);
}

/// At half a right angle to the grid the nails of all boards see its steep sides, but only upright ones see both at
/// once.
TEST(RenderedBoards, HaveNoTeethAtTheBottomOfASlantingEngravedLine)
{
    constexpr auto kMetric = MillingHost::kMetric;
    for (const float offset : {0.0f, 0.05f, 0.1f, 0.15f})
    {
        MillingHost host({0, 0, 0}, {10, 10, 3}, 0.2f, VerifierUtil::QDV_FM_DEXELBLOCK);
        host.engine->SetTool(
            misc::MakeAutoPointer<cadcam::qdChamferMill>(0.2, cadcam::MakeCylinderHolder(40, 30, kMetric), 60, 4,
                cadcam::MakeCylinderArbor(8, 5, kMetric), 0, 30, 8, cadcam::qdCornerRadiusType::None, kMetric),
            0);
        host.engine->Cut(host.At(2 + offset, 2, 2.5f), host.At(8 + offset, 8, 2.5f));
        Renderer renderer;
        host.engine->Render(&renderer);
        const auto isAtBottom = [](const auto& place)
        { return place.x > 3 && place.x < 7 && place.z > 1 && place.z < 2.9f; };
        EXPECT_GT(renderer.MeasureLines({1, 0, 0}, isAtBottom), 3) << offset;
        EXPECT_LT(renderer.MeasureLines({1, -1, 0}, isAtBottom), 0.5f) << offset;
    }
}

/// The small cone there has few strips, and where two pieces of the picture meet in it, each knows only some of them.
TEST(RenderedBoards, HaveNoEdgesInTheRoundEndOfAnEngravedLine)
{
    constexpr auto kMetric = MillingHost::kMetric;
    using Place = std::array<float, 3>;
    for (const auto& [tip, floor, x] : {Place{0.1f, 2.3f, 18.85f}, {0.1f, 2.3f, 18.9f}, {0.1f, 2.3f, 19.1f},
             {0.1f, 2.3f, 19.3f}, {0.1f, 2.3f, 19.5f}, {0.1f, 2.3f, 19.6f}, {0.1f, 2.3f, 19.8f}, {0.1f, 2.3f, 20.2f},
             {0.2f, 2.5f, 18.8f}, {0.2f, 2.5f, 18.9f}, {0.2f, 2.5f, 19.1f}, {0.2f, 2.5f, 19.3f}, {0.2f, 2.5f, 19.9f}})
    {
        MillingHost host({0, 0, 0}, {26, 8, 3}, 0.22f, VerifierUtil::QDV_FM_DEXELBLOCK);
        host.engine->SetTool(
            misc::MakeAutoPointer<cadcam::qdChamferMill>(tip, cadcam::MakeCylinderHolder(40, 30, kMetric), 60, 4,
                cadcam::MakeCylinderArbor(3, 5, kMetric), 0, 30, 3, cadcam::qdCornerRadiusType::None, kMetric),
            0);
        host.engine->Cut(host.At(x, 2, floor), host.At(x, 5, floor));
        host.engine->Cut(host.At(x, 5, floor), host.At(x - 1.2f, 2.7f, floor));
        Renderer renderer;
        host.engine->Render(&renderer);
        const auto isInEnd = [&](const auto& place)
        { return place.y > 5.1f && place.z > floor + 0.2f && place.z < 2.95f; };
        EXPECT_EQ(renderer.MeasureLines({0, 0, 1}, isInEnd), 0) << tip << " " << x;
    }
}

/// However they lie on the nails.
TEST(RenderedBoards, ShowTheEndsOfSmallStrokes)
{
    constexpr auto kMetric = MillingHost::kMetric;
    constexpr float kTop = 4;
    for (const float radius : {1.1f, 1.3f, 1.6f})
    {
        MillingHost host({0, 0, 0}, {72, 40, kTop}, 1, VerifierUtil::QDV_FM_DEXELBLOCK);
        host.engine->SetTool(
            misc::MakeAutoPointer<cadcam::qdChamferMill>(0.2, cadcam::MakeCylinderHolder(40, 30, kMetric), 60, 4,
                cadcam::MakeCylinderArbor(8, 5, kMetric), 0, 45, 8, cadcam::qdCornerRadiusType::None, kMetric),
            0);
        for (int i = 0; i < 28; ++i)
        {
            const MillingHost::Point middle(5.6f + 10.07f * (i % 7), 5.53f + 9.13f * (i / 7), kTop + 0.1f - radius);
            const MillingHost::Point half(3 * std::cos(0.05f + 0.11f * i), 3 * std::sin(0.05f + 0.11f * i), 0);
            host.engine->Cut({middle - half, {}}, {middle + half, {}});
        }
        Renderer renderer;
        host.engine->Render(&renderer);
        ExpectToShowTheStock(host, renderer);
    }
}

/// Their strips turn around axes that lean, and next to the tip all nails are near to each other.
TEST(RenderedBoards, HaveHardlyAnyEdgesInSmallCountersinks)
{
    constexpr auto kMetric = MillingHost::kMetric;
    constexpr float kTop = 3;
    constexpr float kPitch = 6.13f;
    MillingHost host({0, 0, 0}, {70, 42, kTop}, 1, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetTool(
        misc::MakeAutoPointer<cadcam::qdChamferMill>(0.2, cadcam::MakeCylinderHolder(40, 30, kMetric), 60, 4,
            cadcam::MakeCylinderArbor(8, 5, kMetric), 0, 45, 8, cadcam::qdCornerRadiusType::None, kMetric),
        0);
    for (int i = 0; i < 66; ++i)
    {
        const MillingHost::Point tip(4 + kPitch * (i % 11), 4 + kPitch * (i / 11), kTop - 1.9f);
        host.engine->Cut(host.At(tip.x, tip.y, kTop + 1), {tip, {}});
    }
    Renderer renderer;
    host.engine->Render(&renderer);
    std::set<std::array<int, 2>> withEdges;
    for (const qdvRenderLine& line : renderer.lines | std::views::values | std::views::join)
        if (const MillingHost::Point middle = (line.start + line.end) / 2;
            middle.x > 1 && middle.x < 69 && middle.y > 1 && middle.y < 41 && middle.z > 0 && middle.z < kTop - 0.3f)
            withEdges.insert({static_cast<int>(middle.x / kPitch), static_cast<int>(middle.y / kPitch)});
    EXPECT_LE(withEdges.size(), 6u); // of 66
}

/// They are no corners between both sides.
TEST(RenderedBoards, HaveRoundEndsOfStrokesHardlyWiderThanTwoNailDistances)
{
    using Point = MillingHost::Point;
    constexpr auto kMetric = MillingHost::kMetric;
    constexpr float kTop = 4;
    constexpr float kTip = 0.1f;
    for (const float radius : {1.1f, 1.25f})
        for (const float slope : {0.0f, 0.5f, 1.0f}) // of the mill's side
        {
            MillingHost host({0, 0, 0}, {60, 10, kTop}, 1, VerifierUtil::QDV_FM_DEXELBLOCK);
            host.engine->SetMeshColor(0, 0, 1, 1);
            MillingHost::Tool mill = MillingHost::MakeEndMill(2 * radius, 10);
            if (slope > 0)
                mill = misc::MakeAutoPointer<cadcam::qdChamferMill>(2 * kTip,
                    cadcam::MakeCylinderHolder(40, 30, kMetric), 60, 4, cadcam::MakeCylinderArbor(8, 5, kMetric), 0,
                    std::atan(slope) * 180 / std::numbers::pi, 8, cadcam::qdCornerRadiusType::None, kMetric);
            host.engine->SetTool(mill, 0);
            const float floor = kTop - (slope > 0 ? (radius - kTip) / slope : 1.5f);
            std::vector<std::array<Point, 2>> strokes;
            for (int i = 0; i < 7; ++i)
            {
                const Point middle(6.1f + 8.07f * i, 5.03f, floor);
                const Point half(2 * std::cos(0.1f + 0.45f * i), 2 * std::sin(0.1f + 0.45f * i), 0);
                const auto& [start, end] = strokes.emplace_back(std::array{middle - half, middle + half});
                host.engine->Cut({start, {}}, {end, {}});
            }
            const auto getDistance = [&](const Point& place)
            {
                float nearest = 100;
                for (const auto& [start, end] : strokes)
                {
                    const Point way = end - start;
                    const float share = std::clamp(Dot(place - start, way) / Dot(way, way), 0.0f, 1.0f);
                    const Point aside = place - start - way * share;
                    nearest = std::min(nearest, std::hypot(aside.x, aside.y));
                }
                return nearest;
            };
            Renderer renderer;
            host.engine->Render(&renderer);
            float farthest = 0;
            for (const qdvRenderTriangle& triangle : renderer.triangles | std::views::values | std::views::join)
                for (const Point& place : triangle.positions)
                    if (triangle.colors[0].blue != 1)
                        farthest = std::max(farthest, getDistance(place));
            EXPECT_LT(farthest, radius + 0.45f) << radius << " " << slope;
        }
}

/// Some nails end in these, others pass beside them.
TEST(RenderedBoards, ShowFloorsWhereNarrowStrokesMeet)
{
    constexpr auto kMetric = MillingHost::kMetric;
    constexpr float kTop = 4.35f;
    constexpr float kFloor = kTop - 0.85f;
    for (const float offset : {0.0f, 0.17f, 0.33f, 0.5f, 0.67f, 0.83f}) // nails lie in some of these floors
    {
        MillingHost host({0, 0, 0}, {30, 20, 6}, 1, VerifierUtil::QDV_FM_DEXELBLOCK);
        host.engine->SetTool(host.MakeEndMill(40, 40), 1);
        host.engine->Cut(host.At(-25, 10, kTop), host.At(55, 10, kTop));
        host.engine->SetTool(
            misc::MakeAutoPointer<cadcam::qdChamferMill>(0.38, cadcam::MakeCylinderHolder(40, 30, kMetric), 60, 4,
                cadcam::MakeCylinderArbor(8, 5, kMetric), 0, 45, 8, cadcam::qdCornerRadiusType::None, kMetric),
            0);
        const std::vector<std::array<float, 2>> way{{12, 16}, {4, 16}, {4, 5}, {4, 10}, {12, 10}, {16, 14}, {22, 14}};
        for (std::size_t i = 1; i < way.size(); ++i)
            host.engine->Cut(host.At(way[i - 1][0] + offset, way[i - 1][1] + offset, kFloor),
                host.At(way[i][0] + offset, way[i][1] + offset, kFloor));
        Renderer renderer;
        host.engine->Render(&renderer);
        ExpectToShowTheStock(host, renderer);
    }
}

/// Both sides don't go on below it until they meet.
TEST(RenderedBoards, HaveRoundFloorsInStrokesOfSmallBallMills)
{
    constexpr float kTop = 4.35f;
    constexpr float kRadius = 1.3f;
    constexpr int kStrokes = 7;
    MillingHost host({0, 0, 0}, {60, 10, 5}, 1, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetTool(host.MakeEndMill(20, 40), 1);
    host.engine->Cut(host.At(-15, 5, kTop), host.At(75, 5, kTop));
    host.engine->SetTool(MillingHost::MakeBallMill(2 * kRadius), 0);
    for (int i = 0; i < kStrokes; ++i)
    {
        const MillingHost::Point middle(6.1f + 8.07f * i, 5.03f, kTop - kRadius / 2);
        const MillingHost::Point half(2 * std::cos(0.1f + 0.45f * i), 2 * std::sin(0.1f + 0.45f * i), 0);
        host.engine->Cut({middle - half, {}}, {middle + half, {}});
    }
    Renderer renderer;
    host.engine->Render(&renderer);
    const auto isBelowRim = [](const auto& place) { return place.z > kTop / 2 && place.z < kTop - 0.1f; };
    const float edges = renderer.MeasureLines({1, 0, 0}, isBelowRim) + renderer.MeasureLines({0, 1, 0}, isBelowRim);
    EXPECT_LT(edges, 2 * kStrokes); // bits at ends; an edge all along one is twice as long
}

/// The tip leaves a hollow floor there, which is hardly as wide as the nails' distance.
TEST(RenderedBoards, ShowTheBottomOfAnEngravedLineThatClimbs)
{
    constexpr auto kMetric = MillingHost::kMetric;
    const MillingHost::Point middle{12, 8, 8.6f};
    const MillingHost::Point along{0.5f, 0.866f, 0};
    for (const auto& [slope, edges] : {std::pair(0.1f, 2), {0.3f, 1}, {0.4f, 1}})
    {
        MillingHost host({0, 0, 0}, {24, 16, 10}, 0.28f, VerifierUtil::QDV_FM_DEXELBLOCK);
        host.engine->SetTool(
            misc::MakeAutoPointer<cadcam::qdChamferMill>(0.3, cadcam::MakeCylinderHolder(40, 30, kMetric), 60, 4,
                cadcam::MakeCylinderArbor(3, 5, kMetric), 0, 30, 3, cadcam::qdCornerRadiusType::None, kMetric),
            0);
        const auto at = [&](float way) -> MATH::Frame<float> {
            return {middle + along * way + MillingHost::Point{0, 0, slope * way}, {}};
        };
        host.engine->Cut(at(-5), at(5));
        Renderer renderer;
        host.engine->Render(&renderer);
        ExpectToShowTheStock(host, renderer);
    }
}

/// Some lie between nails.
TEST(RenderedBoards, HaveAllNarrowLandsBetweenGrooves)
{
    constexpr auto kMetric = MillingHost::kMetric;
    constexpr float kTop = 8;
    for (const float land : {0.05f, 0.1f, 0.14f})
    {
        MillingHost host({0, 0, 0}, {26, 4, kTop}, 0.16f, VerifierUtil::QDV_FM_DEXELBLOCK);
        host.engine->SetTool(
            misc::MakeAutoPointer<cadcam::qdChamferMill>(0.1, cadcam::MakeCylinderHolder(40, 30, kMetric), 60, 20,
                cadcam::MakeCylinderArbor(10, 5, kMetric), 0, 45, 10, cadcam::qdCornerRadiusType::None, kMetric),
            0);
        for (int i = 0; i < 9; ++i)
        {
            const float x = 3 + (2.1f + land) * static_cast<float>(i);
            host.engine->Cut(host.At(x, -4, kTop - 1), host.At(x, 8, kTop - 1));
        }
        Renderer renderer;
        host.engine->Render(&renderer);
        EXPECT_NEAR(renderer.MeasureFloor(kTop, 3, 20), 8 * 4 * land, 0.1f) << land;
    }
}

/// Some nails meet the floor that the cutter's tip leaves, others pass beside it or below where its sides would meet.
TEST(RenderedBoards, ShowTheBottomOfALineEngravedOnATurnedFace)
{
    constexpr auto kMetric = MillingHost::kMetric;
    const MillingHost::Point outwards{-0.505f, -0.863f, 0};
    const MillingHost::Point aside{0.863f, -0.505f, 0};
    const auto at = [&](float x, float y, float height) -> MATH::Frame<float>
    {
        return {outwards * height + aside * x + MillingHost::Point{0, 0, y},
            MATH::Quaternion<float>::FromDirection(outwards, 0)};
    };
    for (const float rise : {-0.7f, 0.7f})
    {
        MillingHost host({-5, -5, -4}, {5, 5, 4}, 0.14f, VerifierUtil::QDV_FM_DEXELBLOCK);
        host.engine->SetTool(host.MakeEndMill(14, 40), 0);
        host.engine->Cut(at(-12, 0, 1), at(12, 0, 1));
        host.engine->SetTool(
            misc::MakeAutoPointer<cadcam::qdChamferMill>(0.1, cadcam::MakeCylinderHolder(40, 30, kMetric), 60, 4,
                cadcam::MakeCylinderArbor(3, 5, kMetric), 0, 35, 3, cadcam::qdCornerRadiusType::None, kMetric),
            1);
        host.engine->Cut(at(-3, -3 * rise, 0.4f), at(3, 3 * rise, 0.4f));
        Renderer renderer;
        host.engine->Render(&renderer);
        ExpectToShowTheStock(host, renderer, 0.08);
    }
}

/// On a ramp the floor rises steeply next to its sides.
TEST(RenderedBoards, HaveBothEdgesAlongTheNarrowFloorOfASlopingGroove)
{
    constexpr auto kMetric = MillingHost::kMetric;
    constexpr float kFall = 0.21f;
    constexpr float kHalf = 5; // of the length that is measured
    for (const float degrees : {9, 36, 45, 72})
    {
        const float angle = degrees * std::numbers::pi_v<float> / 180;
        const MillingHost::Point along{std::cos(angle), std::sin(angle), 0};
        const MillingHost::Point aside{-along.y, along.x, 0};
        MillingHost host({-8, -8, 0}, {8, 8, 7}, 0.16f, VerifierUtil::QDV_FM_DEXELBLOCK);
        host.engine->SetTool(
            misc::MakeAutoPointer<cadcam::qdChamferMill>(0.3, cadcam::MakeCylinderHolder(40, 30, kMetric), 60, 20,
                cadcam::MakeCylinderArbor(12, 5, kMetric), 0, 30, 12, cadcam::qdCornerRadiusType::None, kMetric),
            0);
        host.engine->Cut(
            host.At(-14 * along.x, -14 * along.y, 4 + 14 * kFall), host.At(14 * along.x, 14 * along.y, 4 - 14 * kFall));
        Renderer renderer;
        host.engine->Render(&renderer);
        for (const float side : {-1.0f, 1.0f})
        {
            const auto isThere = [&](const MillingHost::Point& place)
            { return std::abs(Dot(place, along)) < kHalf && std::abs(side * Dot(place, aside) - 0.15f) < 0.1f; };
            EXPECT_NEAR(renderer.MeasureLines(along, isThere), 2 * kHalf, 1) << degrees;
        }
    }
}

/// It climbs and falls along an arc, so that few nails come near its edges where these hardly slant.
TEST(RenderedBoards, ShowTheNarrowFloorOfABentGroove)
{
    constexpr auto kMetric = MillingHost::kMetric;
    MillingHost host({0, 0, 0}, {24, 12, 8}, 0.18f, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetTool(
        misc::MakeAutoPointer<cadcam::qdChamferMill>(0.4, cadcam::MakeCylinderHolder(40, 30, kMetric), 60, 20,
            cadcam::MakeCylinderArbor(3, 5, kMetric), 0, 45, 3, cadcam::qdCornerRadiusType::None, kMetric),
        0);
    const auto at = [&](float y)
    { return host.At(12 - 0.02f * (y - 6) * (y - 6), y, 7.2f - 0.012f * (y - 6) * (y - 6)); };
    for (float y = -1; y < 13; y += 0.25f)
        host.engine->Cut(at(y), at(y + 0.25f));
    Renderer renderer;
    host.engine->Render(&renderer);
    ExpectToShowTheStock(host, renderer);
}

/// Elsewhere than at the crossing, too.
TEST(RenderedBoards, ShowTheFloorsOfCrossingGroovesThatAreAsWideAsTheNailsDistance)
{
    constexpr auto kMetric = MillingHost::kMetric;
    constexpr float kFloor = 5.2f;
    constexpr float kWidth = 0.2f;
    constexpr float kSlope = 0.5f; // of both grooves against Y
    MillingHost host({0, 0, 0}, {20, 20, 6}, 0.19f, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetTool(
        misc::MakeAutoPointer<cadcam::qdChamferMill>(kWidth, cadcam::MakeCylinderHolder(40, 30, kMetric), 60, 20,
            cadcam::MakeCylinderArbor(3, 5, kMetric), 0, 45, 3, cadcam::qdCornerRadiusType::None, kMetric),
        0);
    for (const float side : {-1.0f, 1.0f})
        host.engine->Cut(host.At(10 - side * 14 * kSlope, -4, kFloor), host.At(10 + side * 14 * kSlope, 24, kFloor));
    Renderer renderer;
    host.engine->Render(&renderer);
    const float across = kWidth * std::hypot(1.0f, kSlope); // along X
    EXPECT_NEAR(renderer.MeasureFloor(kFloor, 0, 20), 2 * 20 * across - across * across / (2 * kSlope), 0.3f);
}

/// One nail meets one of their sides, and none the other one.
TEST(RenderedBoards, HaveBothSidesOfEngravedLinesHardlyWiderThanTheNailsDistance)
{
    constexpr auto kMetric = MillingHost::kMetric;
    constexpr float kTop = 5;
    MillingHost host({0, 0, 0}, {40, 30, kTop}, 1, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetMeshColor(0, 0, 1, 1);
    host.engine->SetTool(
        misc::MakeAutoPointer<cadcam::qdChamferMill>(0.2, cadcam::MakeCylinderHolder(40, 30, kMetric), 60, 4,
            cadcam::MakeCylinderArbor(8, 5, kMetric), 0, 45, 8, cadcam::qdCornerRadiusType::None, kMetric),
        0);
    constexpr std::array<float, 5> kLines{5.2f, 10.4f, 15.3f, 20.6f, 25.8f};
    for (const float y : kLines)
        host.engine->Cut(host.At(5, y, kTop - 0.6f), host.At(35, y, kTop - 0.6f));
    Renderer renderer;
    host.engine->Render(&renderer);
    std::array<std::pair<float, float>, kLines.size()> sides{};
    for (const qdvRenderTriangle& triangle : renderer.triangles | std::views::values | std::views::join)
        for (const MillingHost::Point& place : triangle.positions)
            if (triangle.colors[0].blue != 1)
            {
                const auto line = static_cast<std::size_t>(place.y / 5 - 0.5f);
                auto& [low, high] = sides[line];
                low = std::min(low, place.y - kLines[line]);
                high = std::max(high, place.y - kLines[line]);
            }
    for (const auto& [low, high] : sides)
    {
        EXPECT_NEAR(low, -0.7f, 0.03f);
        EXPECT_NEAR(high, 0.7f, 0.03f);
    }
}

/// As in the letters A and 4.
TEST(RenderedBoards, KeepSharpCornersOfAFaceBetweenEngravedLines)
{
    constexpr auto kMetric = MillingHost::kMetric;
    constexpr float kTop = 5;
    MillingHost host({0, 0, 0}, {56, 24, kTop}, 1, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetTool(
        misc::MakeAutoPointer<cadcam::qdChamferMill>(0.2, cadcam::MakeCylinderHolder(40, 30, kMetric), 60, 4,
            cadcam::MakeCylinderArbor(8, 5, kMetric), 0, 45, 8, cadcam::qdCornerRadiusType::None, kMetric),
        0);
    for (const float x : {5.0f, 22.3f, 39.6f})
        for (const auto& [from, to] : {std::pair(host.At(x, 3, kTop - 1.2f), host.At(x, 21, kTop - 1.2f)),
                 {host.At(x, 21, kTop - 1.2f), host.At(x + 12, 3, kTop - 1.2f)},
                 {host.At(x + 12, 3, kTop - 1.2f), host.At(x, 3, kTop - 1.2f)}})
            host.engine->Cut(from, to);
    Renderer renderer;
    host.engine->Render(&renderer);
    std::array<float, 3> left{}; // of the face within each triangle
    for (const qdvRenderTriangle& triangle : renderer.triangles | std::views::values | std::views::join)
    {
        const auto& [a, b, c] = triangle.positions;
        const auto middle = (a + b + c) / 3;
        for (std::size_t i = 0; i < left.size() && std::min({a.z, b.z, c.z}) > kTop - 0.01f; ++i)
            if (const float x = middle.x - 5 - 17.3f * i; x > 0 && middle.y > 3 && x / 12 + (middle.y - 3) / 18 < 1)
                left[i] += Length(Cross(b - a, c - a)) / 2;
    }
    const float inside = 2 * 108 / (30 + std::hypot(12.f, 18.f)); // the radius of the circle that touches all lines
    for (const float area : left)
        EXPECT_NEAR(area, 108 * std::pow(1 - 1.3f / inside, 2), 0.1);
}

/// There the face's last nail has both chamfers beside it, as if the face were narrow.
TEST(RenderedBoards, HaveWholeCornersWhereNarrowChamfersMeet)
{
    constexpr auto kMetric = MillingHost::kMetric;
    constexpr float kTop = 5;
    constexpr float kSize = 20;
    for (const float width : {0.9f, 1.0f, 1.1f, 1.2f, 1.3f, 1.4f})
    {
        const float aside = 3 - width;
        MillingHost host({0, 0, 0}, {kSize, kSize, kTop}, 1, VerifierUtil::QDV_FM_DEXELBLOCK);
        host.engine->SetTool(
            misc::MakeAutoPointer<cadcam::qdChamferMill>(2, cadcam::MakeCylinderHolder(40, 30, kMetric), 60, 4,
                cadcam::MakeCylinderArbor(8, 5, kMetric), 0, 45, 10, cadcam::qdCornerRadiusType::None, kMetric),
            0);
        const std::array corners{host.At(-aside, -aside, kTop - 2), host.At(kSize + aside, -aside, kTop - 2),
            host.At(kSize + aside, kSize + aside, kTop - 2), host.At(-aside, kSize + aside, kTop - 2)};
        for (std::size_t i = 0; i < corners.size(); ++i)
            host.engine->Cut(corners[i], corners[(i + 1) % corners.size()]);
        Renderer renderer;
        host.engine->Render(&renderer);
        const auto isOfChamfer = [&](const auto& place) { return place.z > kTop - width - 0.01f; };
        EXPECT_NEAR(renderer.MeasureLines({0, 0, 1}, isOfChamfer), 4 * width, 0.1f) << width;
        EXPECT_NEAR(renderer.MeasureLines({1, 0, 0}, isOfChamfer), 4 * kSize, 0.1f) << width;
    }
}

/// It falls from the face to the floor, and is as thin as a knife at its end.
TEST(RenderedBoards, HaveAWholeRidgeInASharpCornerBetweenEngravedLines)
{
    constexpr auto kMetric = MillingHost::kMetric;
    constexpr float kTop = 5;
    constexpr float kDepth = 2.5f;
    for (const float x : {15.2f, 15.3f})
    {
        MillingHost host({0, 0, 0}, {50, 50, kTop}, 1, VerifierUtil::QDV_FM_DEXELBLOCK);
        host.engine->SetTool(
            misc::MakeAutoPointer<cadcam::qdChamferMill>(1.5, cadcam::MakeCylinderHolder(40, 30, kMetric), 60, 6,
                cadcam::MakeCylinderArbor(8, 5, kMetric), 0, 45, 20, cadcam::qdCornerRadiusType::None, kMetric),
            0);
        const auto end = host.At(x, 40, kTop - kDepth);
        host.engine->Cut(host.At(x, 10, kTop - kDepth), end);
        host.engine->Cut(end, host.At(x + 12, 10, kTop - kDepth));
        Renderer renderer;
        host.engine->Render(&renderer);
        const auto isBetween = [](const auto& p)
        { return p.z < kTop - 0.1f && p.z > kTop - kDepth + 0.25f && p.y > 12.5f && p.y < 37.5f; };
        EXPECT_LT(renderer.MeasureLines({1, 0, 0}, isBetween), 4) << x; // more where it has teeth
    }
}

/// There the face ends in a cell that none of its nails meets.
TEST(RenderedBoards, KeepTheColorOfAFaceInSharpCornersBetweenEngravedLines)
{
    constexpr auto kMetric = MillingHost::kMetric;
    constexpr float kTop = 5;
    for (const double angle : {45.0, 60.0}) // of the sides
    {
        MillingHost host({0, 0, 0}, {56, 24, kTop}, 1, VerifierUtil::QDV_FM_DEXELBLOCK);
        host.engine->SetMeshColor(0, 0, 1, 1);
        host.engine->SetTool(
            misc::MakeAutoPointer<cadcam::qdChamferMill>(0.2, cadcam::MakeCylinderHolder(40, 30, kMetric), 60, 4,
                cadcam::MakeCylinderArbor(8, 5, kMetric), 0, angle, 8, cadcam::qdCornerRadiusType::None, kMetric),
            0);
        for (const float x : {5.0f, 22.3f, 39.6f})
        {
            host.engine->Cut(host.At(x, 3, kTop - 1.2f), host.At(x, 21, kTop - 1.2f));
            host.engine->Cut(host.At(x, 21, kTop - 1.2f), host.At(x + 12, 3, kTop - 1.2f));
        }
        Renderer renderer;
        host.engine->Render(&renderer);
        float engraved = 0; // in the face
        for (const qdvRenderTriangle& triangle : renderer.triangles | std::views::values | std::views::join)
        {
            const auto& [a, b, c] = triangle.positions;
            if (triangle.colors[0].blue != 1 && std::min({a.z, b.z, c.z}) > kTop - 0.01f)
                engraved += Length(Cross(b - a, c - a)) / 2;
        }
        EXPECT_LT(engraved, 0.02f) << angle;
    }
}

/// Where its root is close below the face, a lip as sharp as a knife ends there.
TEST(RenderedBoards, HaveNoTeethWhereAThreadBeginsInAFace)
{
    constexpr auto kMetric = MillingHost::kMetric;
    constexpr float kTop = 12;
    MillingHost host({0, 0, 0}, {1, 1, 1}, 0.4f, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetStockCylinder(kTop, 10.2f, {0, 0, 0}, {0, 0, 1}, {}, {});
    host.engine->SetTool(
        misc::MakeAutoPointer<cadcam::qdChamferMill>(0.04, cadcam::MakeCylinderHolder(40, 30, kMetric), 60, 6.93,
            cadcam::MakeCylinderArbor(8, 5, kMetric), 0, 30, 8, cadcam::qdCornerRadiusType::None, kMetric),
        0);
    const auto at = [](int step) -> MATH::Frame<float>
    {
        const float angle = static_cast<float>(step) * std::numbers::pi_v<float> / 18;
        const MillingHost::Point outwards{std::cos(angle), std::sin(angle), 0};
        return {outwards * 8.6f + MillingHost::Point{0, 0, kTop + 1.7f - 2.5f * static_cast<float>(step) / 36},
            MATH::Quaternion<float>::FromDirection(outwards, 0)};
    };
    for (int step = 0; step < 72; ++step)
        host.engine->Cut(at(step), at(step + 1));
    Renderer renderer;
    host.engine->Render(&renderer);
    float way = 0;
    for (const auto& [group, lines] : renderer.lines)
        for (const qdvRenderLine& line : lines)
            if (const float radius = std::hypot(line.start.x, line.start.y);
                std::min(line.start.z, line.end.z) > kTop - 0.1f && radius < 9.7f)
                way += std::abs(std::hypot(line.end.x, line.end.y) - radius);
    EXPECT_LT(way, 3.3f); // from one side of the thread to the other
}

/// It first leaves a lip at the chamfer's rim whose sides are narrower than the nails' distance.
TEST(RenderedBoards, HaveNoCrumbsWhereAThreadBeginsInAChamfer)
{
    constexpr auto kMetric = MillingHost::kMetric;
    using Insert = cadcam::qdGrooveTurningTool;
    using Holder = cadcam::qdTurningSolidDefinition<double>;
    constexpr float kTop = 12;
    MillingHost host({0, 0, 0}, {1, 1, 1}, 0.125f, VerifierUtil::QDV_FM_DEXELBLOCK);
    cadcam::qd2dContour<float> profile;
    const std::array<cadcam::qdTPoint2d<float>, 5> corners{{{0, 0}, {0, 10}, {kTop - 1, 10}, {kTop, 9}, {kTop, 0}}};
    for (std::size_t i = 1; i < corners.size(); ++i)
        profile.AddGeometry(misc::MakeAutoPointer<cadcam::qd2dLine<float>>(corners[i - 1], corners[i]));
    host.engine->SetStockRevolved(profile, VerifierUtil::Z_AXIS, {}, {});
    host.engine->SetTool(
        misc::MakeAutoPointer<Insert>(cadcam::qdHolderDefinition<double>{Holder(kMetric, Holder::InsertType::Groove)},
            2.0, Insert::Type::B, 0.05, Insert::Parameters{20, 0.2, 5, 9, 30}),
        0);
    const auto at = [](float z) -> MATH::Frame<float> {
        return {{9.05f, 0, z}, MATH::Quaternion<float>::FromDirection({1, 0, 0}, 180)};
    };
    host.engine->ThreadCut(at(kTop + 4), at(3), 1.5f, 0, true);
    Renderer renderer;
    host.engine->Render(&renderer);
    float way = 0;
    for (const auto& [group, lines] : renderer.lines)
        for (const qdvRenderLine& line : lines)
            if (line.start.z > kTop - 0.3f)
                way += std::abs(std::hypot(line.end.x, line.end.y) - std::hypot(line.start.x, line.start.y));
    EXPECT_LT(way, 3);
}

/// There both its root and its upper flank are narrower than the nails' distance.
TEST(RenderedBoards, HaveAWholeFirstTurnWhereAThreadComesInOverAChamfer)
{
    using Holder = cadcam::qdTurningSolidDefinition<double>;
    constexpr float kTop = 10;
    MillingHost host({0, 0, 0}, {1, 1, 1}, 0.08f, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetStockCylinder(kTop, 3, {0, 0, 0}, {0, 0, 1}, {}, {});
    host.engine->SetTool(
        misc::MakeAutoPointer<cadcam::qdDiamondTurningTool>(
            cadcam::qdHolderDefinition<double>{Holder(MillingHost::kMetric, Holder::InsertType::Diamond)}, 2.0, 0.2,
            6.35, 55.0),
        0);
    const auto at = [](float x, float z) -> MATH::Frame<float> {
        return {{x, 0, z}, MATH::Quaternion<float>::FromDirection({1, 0, 0}, 180)};
    };
    host.engine->Cut(at(2.5f, 10.4f), at(3.4f, 9.5f));
    host.engine->SetTool(MakeThreadInsert(0.32, 0.06), 1);
    host.engine->ThreadCut({{2.7f, 0, 12}, {}}, {{2.7f, 0, 4}, {}}, 0.5f, 0, true);
    Renderer renderer;
    host.engine->Render(&renderer);
    float teeth = 0; // the thread itself rises by a thirtieth
    for (const qdvRenderLine& line : renderer.lines | std::views::values | std::views::join)
    {
        const MillingHost::Point way = line.end - line.start;
        if (line.start.z > kTop - 0.2f && line.end.z < kTop - 0.01f && std::abs(way.z) > 0.1f * Length(way))
            teeth += std::abs(way.z);
    }
    EXPECT_LT(teeth, 0.5f);
}

/// The thread's root begins below the cone, which hangs over it with less than two nails' distances.
TEST(RenderedBoards, HaveNoTeethAtTheFootOfAConeWhereAThreadBegins)
{
    constexpr float kTop = 12;
    constexpr float kSlope = 0.36f;
    MillingHost host({0, 0, 0}, {1, 1, 1}, 0.12f, VerifierUtil::QDV_FM_DEXELBLOCK);
    const std::array<cadcam::qdTPoint2d<float>, 5> corners{{{0, 0}, {0, 3}, {7, 3}, {kTop, 1.2f}, {kTop, 0}}};
    cadcam::qd2dContour<float> profile;
    for (std::size_t i = 1; i < corners.size(); ++i)
        profile.AddGeometry(misc::MakeAutoPointer<cadcam::qd2dLine<float>>(corners[i - 1], corners[i]));
    host.engine->SetStockRevolved(profile, VerifierUtil::Z_AXIS, {}, {});
    host.engine->SetTool(MakeThreadInsert(1.8, 1.6), 0);
    host.engine->ThreadCut({{2.15f, 0, 16.7f}, {}}, {{2.15f, 0, 2}, {}}, 2.75f, 0, true);
    Renderer renderer;
    host.engine->Render(&renderer);
    float teeth = 0; // the thread rises by a fifth
    for (const qdvRenderLine& line : renderer.lines | std::views::values | std::views::join)
    {
        const MillingHost::Point way = line.end - line.start;
        const float radius = 1.2f + kSlope * (kTop - line.start.z);
        if (std::abs(std::hypot(line.start.x, line.start.y) - radius) < 0.1f && std::abs(way.z) > 0.4f * Length(way))
            teeth += std::abs(way.z);
    }
    EXPECT_LT(teeth, 0.5f);
}

/// Its fillet is smaller than nails show. The thread has no next turn there.
TEST(RenderedBoards, ShowTheFootOfANeckWhereAThreadEnds)
{
    using Holder = cadcam::qdTurningSolidDefinition<double>;
    constexpr float kRadius = 3;
    constexpr float kFoot = 4;
    MillingHost host({0, 0, 0}, {1, 1, 1}, 0.12f, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetStockCylinder(14, 4, {0, 0, 0}, {0, 0, 1}, {}, {});
    host.engine->SetTool(
        misc::MakeAutoPointer<cadcam::qdDiamondTurningTool>(
            cadcam::qdHolderDefinition<double>{Holder(MillingHost::kMetric, Holder::InsertType::Diamond)}, 2.0, 0.2,
            6.35, 55.0),
        0);
    const auto at = [](float x, float z) -> MATH::Frame<float> {
        return {{x, 0, z}, MATH::Quaternion<float>::FromDirection({1, 0, 0}, 180)};
    };
    host.engine->Cut(at(kRadius + 0.5f, 16), at(kRadius + 0.5f, kFoot + 0.5f));
    host.engine->Cut(at(kRadius, 16), at(kRadius, kFoot));
    host.engine->Cut(at(kRadius, kFoot), at(kRadius + 1.2f, kFoot - 2));
    host.engine->SetTool(MakeThreadInsert(1, 1.5), 1);
    host.engine->ThreadCut({{2.15f, 0, 17}, {}}, {{2.15f, 0, kFoot + 1.1f}, {}}, 2.75f, 0, true);
    Renderer renderer;
    host.engine->Render(&renderer);
    ExpectToShowTheStock(host, renderer);
}

/// Where the thread leaves only a narrow strip of the bar below the chamfer. Its root doesn't end the thin wedge above.
TEST(RenderedBoards, HaveAWholeEdgeAndNoPatchesOfTheBarInAChamferThatAThreadCrosses)
{
    MillingHost host({0, 0, 0}, {1, 1, 1}, 0.17f, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetMeshColor(0, 0, 1, 1);
    host.engine->SetStockCylinder(16, 4, {0, 0, 0}, {0, 0, 1}, {}, {});
    TurnBevel(host, 3, 16);
    host.engine->SetTool(MakeThreadInsert(0.75, 0.12), 1);
    host.engine->ThreadCut({{3.4f, 0, 19}, {}}, {{3.4f, 0, 6}, {}}, 1, 0, true);
    Renderer renderer;
    host.engine->Render(&renderer);
    float patches = 0;
    for (const qdvRenderTriangle& triangle : renderer.triangles | std::views::values | std::views::join)
    {
        const auto& [a, b, c] = triangle.positions;
        const auto face = Cross(b - a, c - a);
        if (triangle.colors[0].blue == 1 && std::abs(face.z / Length(face) - 0.7f) < 0.1f)
            patches += Length(face) / 2;
    }
    EXPECT_LT(patches, 0.01f);
    float edge = 4; // the least radius of the chamfer's lower edge, which is at least 3.47
    for (const MillingHost::Point& place : renderer.lines | std::views::values | std::views::join |
                                               std::views::transform(&VerifierUtil::qdvRenderLine::start))
        if (place.x > -3.1f && place.x < -2.6f && place.y < 0 && std::abs(place.z - 15.52f) < 0.02f)
            edge = std::min(edge, std::hypot(place.x, place.y));
    EXPECT_GT(edge, 3.46f);
    EXPECT_LT(edge, 3.5f);
    const auto isBeforeThread = [](const VerifierUtil::qdvRenderLine& line) // where it is too shallow for nails
    {
        const float angle = std::atan2(line.start.y, line.start.x);
        return angle > 2 && angle < 2.4f && line.start.z > 15.4f && line.start.z < 15.9f;
    };
    EXPECT_TRUE(std::ranges::none_of(renderer.lines | std::views::values | std::views::join, isBeforeThread));
}

/// The flank between its root and the chamfer lies between two rows of nails for long stretches.
TEST(RenderedBoards, HaveASmoothBorderWhereAThreadLeavesAChamfer)
{
    constexpr float kTop = 8;
    constexpr float kRadius = 14;
    MillingHost host({0, 0, 0}, {1, 1, 1}, 0.22f, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetStockCylinder(kTop, kRadius, {0, 0, 0}, {0, 0, 1}, {}, {});
    TurnBevel(host, 12.5f, kTop);
    host.engine->SetTool(MakeThreadInsert(1.2, 0.09), 1);
    host.engine->ThreadCut({{13.08f, 0, kTop + 3}, {}}, {{13.08f, 0, -3}, {}}, 1.5f, 0, true);
    Renderer renderer;
    host.engine->Render(&renderer);
    float farthest = 0; // from where the flank meets the chamfer, which falls by the same amount all along
    for (const qdvRenderLine& line : renderer.lines | std::views::values | std::views::join)
        if (const float angle = std::atan2(line.start.y, line.start.x);
            angle > -2.6f && angle < -1.8f && std::hypot(line.start.x, line.start.y) > 13.1f &&
            std::abs(line.start.z - 7.2f) < 0.1f)
            farthest = std::max(farthest, std::abs(line.start.z - 6.867f + 0.151f * angle));
    EXPECT_LT(farthest, 0.01f);
}

/// The notch that it leaves in the bevel begins just below the rim, or its root is narrower than the nails' distance
/// there.
TEST(RenderedBoards, HaveARoundRimWhereAThreadBegins)
{
    constexpr float kTop = 8;
    struct Case
    {
        float nails;
        float radius;
        float rim;
        float root;
        float start;
        float pitch;
    };
    for (const auto& [nails, radius, rim, root, start, pitch] :
        {Case{0.25f, 7, 6, 6.08f, 11, 1.5f}, {0.1f, 5, 4.6f, 4.55f, 10, 2.4f}, {0.2f, 6, 5, 4.93f, 12, 1.75f}})
    {
        MillingHost host({0, 0, 0}, {1, 1, 1}, nails, VerifierUtil::QDV_FM_DEXELBLOCK);
        host.engine->SetStockCylinder(kTop, radius, {0, 0, 0}, {0, 0, 1}, {}, {});
        TurnBevel(host, rim, kTop);
        host.engine->SetTool(MakeThreadInsert(1.1, 0.22), 1);
        host.engine->ThreadCut({{root, 0, start}, {}}, {{root, 0, -3}, {}}, pitch, 0, true);
        Renderer renderer;
        host.engine->Render(&renderer);
        float least = 9;
        float most = 0;
        for (const qdvRenderLine& line : renderer.lines | std::views::values | std::views::join)
            if (line.start.z == kTop)
            {
                const float place = std::hypot(line.start.x, line.start.y);
                least = std::min(least, place), most = std::max(most, place);
            }
        EXPECT_NEAR(least, std::min(rim, root), 0.02f);
        EXPECT_NEAR(most, rim, 0.02f);
    }
}

/// It fades in a bevel at the neck's foot, which becomes narrow there.
void TurnThreadAtNeck(MillingHost& host, float start)
{
    using Holder = cadcam::qdTurningSolidDefinition<double>;
    host.engine->SetStockCylinder(14, 13.5f, {0, 0, 0}, {0, 0, 1}, {}, {});
    host.engine->SetTool(
        misc::MakeAutoPointer<cadcam::qdDiamondTurningTool>(
            cadcam::qdHolderDefinition<double>{Holder(MillingHost::kMetric, Holder::InsertType::Diamond)}, 2.0, 0.4,
            6.35, 55.0),
        0);
    const auto at = [](float x, float z) -> MATH::Frame<float> {
        return {{x, 0, z}, MATH::Quaternion<float>::FromDirection({1, 0, 0}, 180)};
    };
    host.engine->Cut(at(12.4f, 16), at(12.4f, 9.667f));
    host.engine->Cut(at(12.4f, 9.667f), at(15.566f, 6.5f));
    host.engine->SetTool(MakeThreadInsert(1.6, 0.24), 1);
    host.engine->ThreadCut({{12.27f, 0, start}, {}}, {{12.27f, 0, -5}, {}}, 2, 0, true);
}

TEST(RenderedBoards, ShowTheFilletAtTheFootOfANeckWhereAThreadFades)
{
    MillingHost host({0, 0, 0}, {1, 1, 1}, 0.24f, VerifierUtil::QDV_FM_DEXELBLOCK);
    TurnThreadAtNeck(host, 9);
    Renderer renderer;
    host.engine->Render(&renderer);
    ExpectToShowTheStock(host, renderer);
}

/// The small fillet at the neck's foot doesn't cut it off.
TEST(RenderedBoards, HaveAThreadUpToWhereItFadesAtTheFootOfANeck)
{
    MillingHost host({0, 0, 0}, {1, 1, 1}, 0.28f, VerifierUtil::QDV_FM_DEXELBLOCK);
    TurnThreadAtNeck(host, 10);
    Renderer renderer;
    host.engine->Render(&renderer);
    float length = 0; // of its edges in the bevel, and of the bevel's lower one
    for (const VerifierUtil::qdvRenderLine& line : renderer.lines | std::views::values | std::views::join)
        if (std::hypot(line.start.x, line.start.y) > 12.2f && line.start.z > 8.1f)
            length += Length(line.end - line.start);
    EXPECT_GT(length, 155);
}

/// It leaves only a narrow strip of the bevel below the rim.
TEST(RenderedBoards, HaveAWholeRimWhereAMilledThreadRunsOutThroughABevel)
{
    constexpr auto kMetric = MillingHost::kMetric;
    constexpr float kTop = 12;
    constexpr float kRadius = 6.2f;
    MillingHost host({0, 0, 0}, {18, 18, kTop}, 0.3f, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetTool(host.MakeEndMill(10.2, 40), 0);
    host.engine->Cut(host.At(9, 9, 20), host.At(9, 9, -1));
    host.engine->SetTool(
        misc::MakeAutoPointer<cadcam::qdChamferMill>(0.2, cadcam::MakeCylinderHolder(40, 30, kMetric), 60, 12,
            cadcam::MakeCylinderArbor(8, 5, kMetric), 0, 45, 14, cadcam::qdCornerRadiusType::None, kMetric),
        1);
    host.engine->Cut(host.At(9, 9, 20), host.At(9, 9, kTop - kRadius + 0.1f));
    const std::array<cadcam::qdTPoint2d<double>, 7> tooth{
        {{0, 0}, {2.7, 0}, {4, 0.76}, {4, 0.98}, {2.7, 1.74}, {2.7, 30}, {0, 30}}};
    const auto cutter = cadcam::MakeRevolvedSolidFromPoints(tooth, kMetric);
    host.engine->SetTool(
        misc::MakeAutoPointer<cadcam::qdGenericRevolvedTool>(cadcam::MakeCylinderHolder(0, 0, kMetric),
            cadcam::MakeCylinderArbor(0, 0, kMetric), cadcam::qdNonCuttingPartDefinition<double>(kMetric),
            cadcam::qdCuttingPartDefinition<double>(cutter), kMetric),
        2);
    host.engine->CircularSweepCut(host.At(11, 9, 4), 5 * 360, {9, 9, 4}, {0, 0, 1}, 8.75f, 0);
    Renderer renderer;
    host.engine->Render(&renderer);
    float least = kRadius;
    for (const qdvRenderLine& line : renderer.lines | std::views::values | std::views::join)
        if (line.start.z == kTop)
            least = std::min(least, std::hypot(line.start.x - 9, line.start.y - 9));
    EXPECT_GT(least, kRadius - 0.05f);
}

/// There its notch in the bevel is too narrow for nails.
TEST(RenderedBoards, HaveNoHooksWhereMilledThreadsBeginInBevels)
{
    constexpr auto kMetric = MillingHost::kMetric;
    constexpr float kTop = 29.5f;
    MillingHost host({0, 0, 0}, {56, 56, kTop}, 0.3f, VerifierUtil::QDV_FM_DEXELBLOCK);
    const std::array<cadcam::qdTPoint2d<double>, 13> teeth{{{0, 0}, {2.7, 0}, {4, 0.76}, {4, 0.98}, {2.7, 1.74},
        {4, 2.51}, {4, 2.73}, {2.7, 3.49}, {4, 4.26}, {4, 4.48}, {2.7, 5.24}, {2.7, 50}, {0, 50}}};
    const auto cutter = cadcam::MakeRevolvedSolidFromPoints(teeth, kMetric);
    const std::array<cadcam::qdTPoint2d<float>, 4> holes{{{14, 14}, {42, 14}, {14, 42}, {42, 42}}};
    for (const auto& [x, y] : holes)
    {
        host.engine->SetTool(host.MakeEndMill(10.2, 80), 0);
        host.engine->Cut(host.At(x, y, 40), host.At(x, y, -1));
        host.engine->SetTool(
            misc::MakeAutoPointer<cadcam::qdChamferMill>(0.2, cadcam::MakeCylinderHolder(40, 30, kMetric), 60, 12,
                cadcam::MakeCylinderArbor(8, 5, kMetric), 0, 45, 14, cadcam::qdCornerRadiusType::None, kMetric),
            1);
        host.engine->Cut(host.At(x, y, 40), host.At(x, y, kTop - 6.1f));
        host.engine->SetTool(
            misc::MakeAutoPointer<cadcam::qdGenericRevolvedTool>(cadcam::MakeCylinderHolder(0, 0, kMetric),
                cadcam::MakeCylinderArbor(0, 0, kMetric), cadcam::qdNonCuttingPartDefinition<double>(kMetric),
                cadcam::qdCuttingPartDefinition<double>(cutter), kMetric),
            2);
        host.engine->CircularSweepCut(host.At(x + 2, y, 23), 360, {x, y, 23}, {0, 0, 1}, 1.75f, 0);
    }
    Renderer renderer;
    host.engine->Render(&renderer);
    float way = 0; // towards the bores and away from them
    for (const auto& [x, y] : holes)
        for (const qdvRenderLine& line : renderer.lines | std::views::values | std::views::join)
        {
            const float start = std::hypot(line.start.x - x, line.start.y - y);
            const float end = std::hypot(line.end.x - x, line.end.y - y);
            if (std::max(start, end) < 6.15f && line.start.z > kTop - 1 && line.start.z < kTop - 0.05f)
                way += std::abs(end - start);
        }
    EXPECT_LT(way, 9);
}

/// The last teeth of the mill go beyond the rim.
TEST(RenderedBoards, HaveNoCrumbsWhereMilledThreadsEndInCountersinks)
{
    constexpr auto kMetric = MillingHost::kMetric;
    constexpr float kTop = 48;
    MillingHost host({30, 0, 24}, {60, 34, kTop}, 0.24f, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetTool(host.MakeEndMill(16.5, 80), 0);
    host.engine->Cut(host.At(45, 17, 60), host.At(45, 17, 34));
    host.engine->SetTool(
        misc::MakeAutoPointer<cadcam::qdChamferMill>(0.2, cadcam::MakeCylinderHolder(40, 30, kMetric), 60, 12,
            cadcam::MakeCylinderArbor(8, 5, kMetric), 0, 45, 24, cadcam::qdCornerRadiusType::None, kMetric),
        1);
    host.engine->Cut(host.At(45, 17, 60), host.At(45, 17, kTop - 9.1f));
    std::vector<cadcam::qdTPoint2d<double>> teeth{{0, 0}};
    for (int i = 0; i < 4; ++i)
        for (const auto& [x, y] : {std::pair(4.9, 0.0), {6.0, 0.635}, {6.0, 0.825}, {4.9, 1.46}})
            teeth.push_back({x, y + 1.5 * i});
    teeth.insert(teeth.end(), {{4.9, 50}, {0, 50}});
    const auto cutter = cadcam::MakeRevolvedSolidFromPoints(teeth, kMetric);
    host.engine->SetTool(
        misc::MakeAutoPointer<cadcam::qdGenericRevolvedTool>(cadcam::MakeCylinderHolder(0, 0, kMetric),
            cadcam::MakeCylinderArbor(0, 0, kMetric), cadcam::qdNonCuttingPartDefinition<double>(kMetric),
            cadcam::qdCuttingPartDefinition<double>(cutter), kMetric),
        2);
    host.engine->CircularSweepCut(host.At(48, 17, 35), 6 * 360, {45, 17, 35}, {0, 0, 1}, 9, 0);
    Renderer renderer;
    host.engine->Render(&renderer);
    float length = 0; // of lines across the countersink
    for (const qdvRenderLine& line : renderer.lines | std::views::values | std::views::join)
        if (line.start.z > kTop - 1 && std::abs(line.end.z - line.start.z) > 0.2f * Length(line.end - line.start))
            length += Length(line.end - line.start);
    EXPECT_LT(length, 2);
}

/// The floor is as steep as the thread's flank, and just below it.
TEST(RenderedBoards, HaveNoStepsWhereMilledThreadsBeginInDrilledFloors)
{
    constexpr auto kMetric = MillingHost::kMetric;
    MillingHost host({0, 0, 0}, {110, 60, 49.6f}, 0.3f, VerifierUtil::QDV_FM_DEXELBLOCK);
    const auto use = [&](const std::vector<cadcam::qdTPoint2d<double>>& outline, int tool)
    {
        const auto cutter = cadcam::MakeRevolvedSolidFromPoints(outline, kMetric);
        host.engine->SetTool(
            misc::MakeAutoPointer<cadcam::qdGenericRevolvedTool>(cadcam::MakeCylinderHolder(0, 0, kMetric),
                cadcam::MakeCylinderArbor(0, 0, kMetric), cadcam::qdNonCuttingPartDefinition<double>(kMetric),
                cadcam::qdCuttingPartDefinition<double>(cutter), kMetric),
            tool);
    };
    constexpr std::array<float, 3> kHoles{25, 55, 85};
    use({{0, 0}, {8.25, 4.957}, {8.25, 80}, {0, 80}}, 0);
    for (const float x : kHoles)
        host.engine->Cut(host.At(x, 30, 60), host.At(x, 30, 31.6f));
    use({{0, 0}, {4.875, 0}, {6, 0.65}, {6, 0.837}, {4.875, 1.487}, {4.875, 50}, {0, 50}}, 1);
    for (const float x : kHoles)
        host.engine->CircularSweepCut(host.At(x + 3, 30, 34.6f), 3 * 360, {x, 30, 34.6f}, {0, 0, 1}, 4.5f, 0);
    Renderer renderer;
    host.engine->Render(&renderer);
    const auto getRadius = [&](const auto& place)
    {
        const auto getDistance = [&](float x) { return std::hypot(place.x - x, place.y - 30); };
        return getDistance(std::ranges::min(kHoles, {}, getDistance));
    };
    float way = 0; // of the flank's border towards the bores and away from them
    for (const qdvRenderLine& line : renderer.lines | std::views::values | std::views::join)
        if (std::min(line.start.z, line.end.z) > 36.6f && std::max(line.start.z, line.end.z) < 36.8f)
            way += std::abs(getRadius(line.end) - getRadius(line.start));
    EXPECT_LT(way, 1);
}

/// The mill comes on half a circle around an axis of its own, and its teeth leave a strip of wall that is narrower than
/// the nails' distance.
TEST(RenderedBoards, HaveEvenBordersWhereThreadMillsComeOnArcs)
{
    constexpr auto kMetric = MillingHost::kMetric;
    constexpr float kPi = std::numbers::pi_v<float>;
    constexpr float kFloor = 2;
    struct Hole
    {
        float hand;
        float end; // of the drill's tip: the thread begins in the floor, or above it
    };
    for (const auto& [hand, end] : {Hole{1, kFloor}, {-1, kFloor}, {1, -8}, {-1, -8}})
    {
        MillingHost host({0, 0, 0}, {24, 24, 12}, 0.3f, VerifierUtil::QDV_FM_DEXELBLOCK);
        const auto use = [&](const std::vector<cadcam::qdTPoint2d<double>>& outline, int tool)
        {
            const auto cutter = cadcam::MakeRevolvedSolidFromPoints(outline, kMetric);
            host.engine->SetTool(
                misc::MakeAutoPointer<cadcam::qdGenericRevolvedTool>(cadcam::MakeCylinderHolder(0, 0, kMetric),
                    cadcam::MakeCylinderArbor(0, 0, kMetric), cadcam::qdNonCuttingPartDefinition<double>(kMetric),
                    cadcam::qdCuttingPartDefinition<double>(cutter), kMetric),
                tool);
        };
        use({{0, 0}, {8.25, 4.957}, {8.25, 80}, {0, 80}}, 0);
        host.engine->Cut(host.At(12, 12, 60), host.At(12, 12, end));
        use({{0, 0}, {4.875, 0}, {6, 0.65}, {6, 0.837}, {4.875, 1.487}, {4.875, 50}, {0, 50}}, 1);
        MillingHost::Point last{12, 12, kFloor + 3.25f};
        const auto go = [&](const MillingHost::Point& next)
        {
            host.engine->Cut(host.At(last.x, last.y, last.z), host.At(next.x, next.y, next.z));
            last = next;
        };
        for (int i = 1; i <= 20; ++i)
            go({13.5f - 1.5f * std::cos(i * kPi / 20), 12 - hand * 1.5f * std::sin(i * kPi / 20),
                kFloor + 3.25f + 0.0375f * i});
        for (int i = 1; i <= 120; ++i)
            go({12 + 3 * std::cos(i * kPi / 30), 12 + hand * 3 * std::sin(i * kPi / 30), kFloor + 4 + 0.025f * i});
        Renderer renderer;
        host.engine->Render(&renderer);
        float length = 0; // of lines across the border
        for (const qdvRenderLine& line : renderer.lines | std::views::values | std::views::join)
            if (const auto [low, high] = std::minmax(line.start.z, line.end.z);
                low > kFloor && high > kFloor + 4.2f && high < kFloor + 4.9f &&
                high - low > 0.3f * Length(line.end - line.start))
                length += Length(line.end - line.start);
        EXPECT_LT(length, 1) << hand << ' ' << end;
    }
}

/// The mill climbs by a quarter of its way there, so its corners leave roundings nearly as wide as the nails' distance.
TEST(RenderedBoards, HaveWholeEdgesAlongRootsWhereThreadMillsLeave)
{
    constexpr auto kMetric = MillingHost::kMetric;
    constexpr float kBend = 2.05f; // radius of its way
    constexpr float kRadius = 8;
    constexpr int kFirst = 20; // hundredths of the angle
    constexpr int kEnd = 110;
    for (const float precision : {0.19f, 0.2f, 0.21f})
    {
        MillingHost host({0, 0, 0}, {26, 26, 9}, precision, VerifierUtil::QDV_FM_DEXELBLOCK);
        host.engine->SetTool(host.MakeEndMill(20.75f, 20), 0);
        host.engine->Cut(host.At(12, 12, 20), host.At(12, 12, -1));
        const std::vector<cadcam::qdTPoint2d<double>> tooth{
            {0, 0}, {5.75, 0}, {kRadius, 1.3}, {kRadius, 1.675}, {5.75, 2.975}, {5.75, 50}, {0, 50}};
        host.engine->SetTool(
            misc::MakeAutoPointer<cadcam::qdGenericRevolvedTool>(cadcam::MakeCylinderHolder(0, 0, kMetric),
                cadcam::MakeCylinderArbor(0, 0, kMetric), cadcam::qdNonCuttingPartDefinition<double>(kMetric),
                cadcam::qdCuttingPartDefinition<double>(cadcam::MakeRevolvedSolidFromPoints(tooth, kMetric)), kMetric),
            1);
        host.engine->CircularSweepCut(host.At(12 + 2 * kBend, 12, 3), 180, {12 + kBend, 12, 3}, {0, 0, 1}, 1.5f, 0);
        Renderer renderer;
        host.engine->Render(&renderer);
        std::set<int> shown;
        const auto getAngle = [](const auto& place) { return 100 * std::atan2(place.y - 12, place.x - 12 - kBend); };
        const auto isAtRoot = [](const auto& place)
        { return std::abs(std::hypot(place.x - 12 - kBend, place.y - 12) - kBend - kRadius) < 0.05f; };
        for (const qdvRenderLine& line : renderer.lines | std::views::values | std::views::join)
            if (const auto [first, last] = std::minmax({getAngle(line.start), getAngle(line.end)});
                isAtRoot(line.start) && isAtRoot(line.end) && line.start.z < 4.5f + 0.0048f * first)
                for (int i = std::max(kFirst, static_cast<int>(std::ceil(first))); i < std::min(last, float{kEnd}); ++i)
                    shown.insert(i);
        EXPECT_EQ(shown.size(), kEnd - kFirst) << precision;
    }
}

/// Below a bevel the crest is narrower than the nails' distance for half a turn.
TEST(RenderedBoards, HaveWholeCrestsWhereMilledThreadsBeginInBevels)
{
    constexpr auto kMetric = MillingHost::kMetric;
    constexpr float kRadius = 10.9f;
    constexpr float kFoot = 12.9f; // of the bevel
    MillingHost host({-14, -14, 4}, {14, 14, 14}, 0.22f, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetTool(host.MakeEndMill(2 * kRadius, 40), 0);
    host.engine->Cut(host.At(0, 0, 20), host.At(0, 0, -1));
    host.engine->SetTool(
        misc::MakeAutoPointer<cadcam::qdChamferMill>(2, cadcam::MakeCylinderHolder(40, 30, kMetric), 60, 12,
            cadcam::MakeCylinderArbor(8, 5, kMetric), 0, 45, 30, cadcam::qdCornerRadiusType::None, kMetric),
        1);
    host.engine->Cut(host.At(0, 0, 30), host.At(0, 0, kFoot + 1 - kRadius));
    const std::array<cadcam::qdTPoint2d<double>, 7> tooth{
        {{0, 0}, {6.5, 0}, {8, 0.866}, {8, 1.116}, {6.5, 1.982}, {6.5, 40}, {0, 40}}};
    const auto cutter = cadcam::MakeRevolvedSolidFromPoints(tooth, kMetric);
    host.engine->SetTool(
        misc::MakeAutoPointer<cadcam::qdGenericRevolvedTool>(cadcam::MakeCylinderHolder(0, 0, kMetric),
            cadcam::MakeCylinderArbor(0, 0, kMetric), cadcam::qdNonCuttingPartDefinition<double>(kMetric),
            cadcam::qdCuttingPartDefinition<double>(cutter), kMetric),
        2);
    host.engine->CircularSweepCut(host.At(4, 0, 1), 8 * 360, {0, 0, 1}, {0, 0, 1}, 16, 0);
    Renderer renderer;
    host.engine->Render(&renderer);
    float length = 0; // of the bevel's foot
    for (const qdvRenderLine& line : renderer.lines | std::views::values | std::views::join)
        if (std::abs(line.start.z - kFoot) < 0.02f && std::abs(line.end.z - kFoot) < 0.02f)
            length += Length(line.end - line.start);
    EXPECT_GT(length, 18);
}

/// Its root is narrower there than the nails' distance, and only the flanks tell where it is.
TEST(RenderedBoards, HaveWholeGroovesWhereMilledThreadsOfBoltsEndInBevels)
{
    constexpr auto kMetric = MillingHost::kMetric;
    constexpr float kTop = 12;
    constexpr int kFirst = -300; // hundredths of the angle
    constexpr int kEnd = -135;
    for (const float precision : {0.24f, 0.25f, 0.26f})
    {
        MillingHost host({0, 0, 0}, {1, 1, 1}, precision, VerifierUtil::QDV_FM_DEXELBLOCK);
        const std::array<cadcam::qdTPoint2d<float>, 5> corners{{{0, 0}, {0, 8}, {kTop - 1, 8}, {kTop, 7}, {kTop, 0}}};
        cadcam::qd2dContour<float> profile;
        for (std::size_t i = 1; i < corners.size(); ++i)
            profile.AddGeometry(misc::MakeAutoPointer<cadcam::qd2dLine<float>>(corners[i - 1], corners[i]));
        host.engine->SetStockRevolved(profile, VerifierUtil::Z_AXIS, {}, {});
        const std::array<cadcam::qdTPoint2d<double>, 7> tooth{
            {{0, 0}, {4.875, 0}, {6, 0.65}, {6, 0.837}, {4.875, 1.487}, {4.875, 50}, {0, 50}}};
        host.engine->SetTool(
            misc::MakeAutoPointer<cadcam::qdGenericRevolvedTool>(cadcam::MakeCylinderHolder(0, 0, kMetric),
                cadcam::MakeCylinderArbor(0, 0, kMetric), cadcam::qdNonCuttingPartDefinition<double>(kMetric),
                cadcam::qdCuttingPartDefinition<double>(cadcam::MakeRevolvedSolidFromPoints(tooth, kMetric)), kMetric),
            0);
        host.engine->CircularSweepCut(host.At(13.08f, 0, -8), 14 * 360, {0, 0, -8}, {0, 0, 1}, 21, 0);
        Renderer renderer;
        host.engine->Render(&renderer);
        std::set<int> shown;
        const auto getAngle = [](const auto& place) { return 100 * std::atan2(place.y, place.x); };
        const auto isAtRoot = [](const auto& place)
        { return std::hypot(place.x, place.y) < 7.15f && place.z > kTop - 1 && place.z < kTop - 0.01f; };
        for (const qdvRenderLine& line : renderer.lines | std::views::values | std::views::join)
            if (const auto [first, last] = std::minmax({getAngle(line.start), getAngle(line.end)});
                isAtRoot(line.start) && isAtRoot(line.end))
                for (int i = std::max(kFirst, static_cast<int>(std::ceil(first))); i < std::min(last, float{kEnd}); ++i)
                    shown.insert(i);
        EXPECT_EQ(shown.size(), kEnd - kFirst) << precision;
    }
}

/// The moves' places are rounded as in programs.
TEST(RenderedBoards, HaveNoTeethWhereThreadsOfShortMovesBeginInLeaningBevels)
{
    constexpr auto kMetric = MillingHost::kMetric;
    constexpr float kRadius = 6.2f; // of the bevel at the axis' start
    const MillingHost::Point top{12, 12, 9};
    const MillingHost::Point axis{0, -0.5f, std::sqrt(0.75f)};
    const MillingHost::Point aside{0, axis.z, 0.5f};
    const auto turn = MATH::Quaternion<float>::FromDirection(axis, 0);
    MillingHost host({0, 0, 0}, {24, 24, 12}, 0.24f, VerifierUtil::QDV_FM_DEXELBLOCK);
    const auto plunge = [&](float depth) { host.engine->Cut({top + axis * 20.0f, turn}, {top - axis * depth, turn}); };
    host.engine->SetTool(host.MakeEndMill(10.2, 40), 0);
    plunge(20);
    const std::array<cadcam::qdTPoint2d<double>, 7> tooth{
        {{0, 0}, {2.7, 0}, {4, 0.76}, {4, 0.98}, {2.7, 1.74}, {2.7, 30}, {0, 30}}};
    const auto cutter = cadcam::MakeRevolvedSolidFromPoints(tooth, kMetric);
    host.engine->SetTool(
        misc::MakeAutoPointer<cadcam::qdGenericRevolvedTool>(cadcam::MakeCylinderHolder(0, 0, kMetric),
            cadcam::MakeCylinderArbor(0, 0, kMetric), cadcam::qdNonCuttingPartDefinition<double>(kMetric),
            cadcam::qdCuttingPartDefinition<double>(cutter), kMetric),
        1);
    const auto getPlace = [&](int step)
    {
        const float angle = step * std::numbers::pi_v<float> / 30;
        const auto place = top + MillingHost::Point{2 * std::cos(angle), 0, 0} + aside * (2 * std::sin(angle)) +
                           axis * (step * 1.75f / 60 - 7);
        const auto round = [](float value) { return std::round(value * 1000) / 1000; };
        return MillingHost::Point{round(place.x), round(place.y), round(place.z)};
    };
    for (int step = 0; step < 360; ++step)
        host.engine->Cut({getPlace(step), turn}, {getPlace(step + 1), turn});
    host.engine->SetTool(
        misc::MakeAutoPointer<cadcam::qdChamferMill>(0.2, cadcam::MakeCylinderHolder(40, 30, kMetric), 60, 12,
            cadcam::MakeCylinderArbor(8, 5, kMetric), 0, 45, 20, cadcam::qdCornerRadiusType::None, kMetric),
        2);
    plunge(kRadius - 0.1f);
    Renderer renderer;
    host.engine->Render(&renderer);
    float way = 0; // off the bevel
    for (const qdvRenderLine& line : renderer.lines | std::views::values | std::views::join)
    {
        const auto getHeight = [&](const MillingHost::Point& place)
        {
            const float height = Dot(place - top, axis);
            return height + kRadius - Length(place - top - axis * height);
        };
        const float start = getHeight(line.start);
        const float end = getHeight(line.end);
        if (std::max(std::abs(start), std::abs(end)) < 0.1f)
            way += std::abs(end - start);
    }
    EXPECT_LT(way, 0.9f);
}

/// Where they face the spindle's axis, their floors seem to go around it.
TEST(RenderedBoards, HaveNoCrumbsAtTheFeetOfLeaningBores)
{
    constexpr float kRadius = 5;
    MillingHost host({0, 0, 0}, {1, 1, 1}, 0.24f, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetStockCylinder(12, 20, {0, 0, 0}, {0, 0, 1}, {}, {});
    host.engine->SetTool(host.MakeEndMill(2 * kRadius, 40), 0);
    std::vector<std::array<MillingHost::Point, 2>> floors;
    for (const float angle : {0.55f, 2.35f, 4.0f, 5.2f})
    {
        const MillingHost::Point outwards{std::cos(angle), std::sin(angle), 0};
        const auto axis = Normalized(outwards * 0.6f + MillingHost::Point{0, 0, 1});
        const auto& floor = floors.emplace_back(std::array{outwards * 11.5f + MillingHost::Point{0, 0, 8}, axis});
        const auto turn = MATH::Quaternion<float>::FromDirection(axis, 0);
        host.engine->Cut({floor[0] + axis * 20.0f, turn}, {floor[0], turn});
    }
    Renderer renderer;
    host.engine->Render(&renderer);
    float highest = 0;
    for (const qdvRenderLine& line : renderer.lines | std::views::values | std::views::join)
        for (const auto& [place, axis] : floors)
            if (const float height = Dot(line.start - place, axis);
                std::abs(height) < 0.25f && Length(line.start - place - axis * height) < kRadius + 0.1f)
                highest = std::max(highest, std::abs(height));
    EXPECT_LT(highest, 0.02f);
}

/// It goes a bit deeper than its cone is high, so that a low ring stays above the cone.
TEST(RenderedBoards, HaveNoTeethAroundACountersinkInARoundFace)
{
    constexpr auto kMetric = MillingHost::kMetric;
    constexpr float kRadius = 1.1f;
    MillingHost host({0, 0, 0}, {1, 1, 1}, 0.07f, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetStockCylinder(10, 10.8f, {0, 0, 0}, {0, 0, 1}, {}, {});
    host.engine->SetTool(
        misc::MakeAutoPointer<cadcam::qdChamferMill>(0.4, cadcam::MakeCylinderHolder(40, 30, kMetric), 60, 12,
            cadcam::MakeCylinderArbor(2, 5, kMetric), 0, 45, 2 * kRadius, cadcam::qdCornerRadiusType::None, kMetric),
        0);
    const MillingHost::Point way{std::sin(0.2f), -std::cos(0.2f), 0};
    const MillingHost::Point foot{0, 0, 5.1f};
    const auto turn = MATH::Quaternion<float>::FromDirection(way, 0);
    host.engine->Cut({foot + way * 20.0f, turn}, {foot + way * 9.85f, turn});
    Renderer renderer;
    host.engine->Render(&renderer);
    float farthest = 0;
    for (const qdvRenderLine& line : renderer.lines | std::views::values | std::views::join)
        if (const auto place = line.start - foot; Dot(place, way) > 10 && std::abs(place.z) < 2)
            farthest = std::max(farthest, Length(place - way * Dot(place, way)));
    EXPECT_NEAR(farthest, kRadius, 0.005f);
}

/// Nails miss it here and there.
TEST(RenderedBoards, HaveNoGapsInTheRootOfAThreadThatIsNarrowerThanTheNailsDistance)
{
    constexpr auto kMetric = MillingHost::kMetric;
    using Insert = cadcam::qdGrooveTurningTool;
    using Holder = cadcam::qdTurningSolidDefinition<double>;
    constexpr float kRoot = 4.4f;
    MillingHost host({0, 0, 0}, {1, 1, 1}, 0.2f, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetStockCylinder(12, 5.2f, {0, 0, 0}, {0, 0, 1}, {}, {});
    host.engine->SetTool(
        misc::MakeAutoPointer<Insert>(cadcam::qdHolderDefinition<double>{Holder(kMetric, Holder::InsertType::Groove)},
            2.0, Insert::Type::B, 0.001, Insert::Parameters{20, 0.185, 5, 9, 30}),
        0);
    const auto at = [](float z) -> MATH::Frame<float> {
        return {{kRoot, 0, z}, MATH::Quaternion<float>::FromDirection({1, 0, 0}, 180)};
    };
    host.engine->ThreadCut(at(16), at(-4), 1.5f, 0, true);
    Renderer renderer;
    host.engine->Render(&renderer);
    float way = 0;
    for (const auto& [group, lines] : renderer.lines)
        for (const qdvRenderLine& line : lines)
            if (const float radius = std::hypot(line.start.x, line.start.y);
                radius < kRoot + 0.1f && line.start.z > 2 && line.start.z < 10)
                way += std::abs(std::hypot(line.end.x, line.end.y) - radius);
    EXPECT_LT(way, 1);
}

/// Nails across miss the strip of the root that is left below the face.
TEST(RenderedBoards, HaveNoTeethWhereTheRootOfAThreadEndsInAFace)
{
    constexpr auto kMetric = MillingHost::kMetric;
    using Insert = cadcam::qdGrooveTurningTool;
    using Holder = cadcam::qdTurningSolidDefinition<double>;
    constexpr float kTop = 12;
    constexpr float kRoot = 8.5f;
    MillingHost host({0, 0, 0}, {1, 1, 1}, 0.2f, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetStockCylinder(kTop, 10, {0, 0, 0}, {0, 0, 1}, {}, {});
    host.engine->SetTool(
        misc::MakeAutoPointer<Insert>(cadcam::qdHolderDefinition<double>{Holder(kMetric, Holder::InsertType::Groove)},
            2.0, Insert::Type::B, 0.05, Insert::Parameters{20, 0.4, 5, 9, 20}),
        0);
    const auto at = [](float z) -> MATH::Frame<float> {
        return {{kRoot, 0, z}, MATH::Quaternion<float>::FromDirection({1, 0, 0}, 180)};
    };
    host.engine->ThreadCut(at(kTop + 5), at(3), 2, 0, true);
    Renderer renderer;
    host.engine->Render(&renderer);
    float way = 0;
    for (const auto& [group, lines] : renderer.lines)
        for (const qdvRenderLine& line : lines)
            if (const float radius = std::hypot(line.start.x, line.start.y);
                line.start.z > kTop - 0.1f && radius < kRoot + 0.4f)
                way += std::abs(std::hypot(line.end.x, line.end.y) - radius);
    EXPECT_LT(way, 2.2f);
}

/// Between them a strip of the face is left that is far narrower than the nails' distance.
TEST(RenderedBoards, ShowWhereAChamferMeetsTheWallOfAGroove)
{
    constexpr auto kMetric = MillingHost::kMetric;
    using Insert = cadcam::qdGrooveTurningTool;
    using Holder = cadcam::qdTurningSolidDefinition<double>;
    MillingHost host({0, 0, 0}, {1, 1, 1}, 0.4f, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetStockCylinder(20, 16, {0, 0, 0}, {0, 0, 1}, {}, {});
    host.engine->SetTool(
        misc::MakeAutoPointer<Insert>(cadcam::qdHolderDefinition<double>{Holder(kMetric, Holder::InsertType::Groove)},
            2.0, Insert::Type::A, 0.2, Insert::Parameters{14, 3, 11, 6, 0}),
        0);
    host.engine->Cut(host.At(9, 0, 40), host.At(9, 0, 16));
    host.engine->SetTool(
        misc::MakeAutoPointer<cadcam::qdDiamondTurningTool>(
            cadcam::qdHolderDefinition<double>{Holder(kMetric, Holder::InsertType::Diamond)}, 2.0, 0.8, 6.0, 55.0),
        1);
    const auto at = [](float x, float z) -> MATH::Frame<float> {
        return {{x, 0, z}, MATH::Quaternion<float>::FromDirection({1, 0, 0}, 180)};
    };
    host.engine->Cut(at(12, 21), at(18, 15));
    Renderer renderer;
    host.engine->Render(&renderer);
    ExpectToShowTheStock(host, renderer, 0.13);
}

/// Its root is rounder than the nails can tell. Those along the spindle miss it where others meet it.
TEST(RenderedBoards, ShowTheRootOfATurnedGroove)
{
    constexpr auto kMetric = MillingHost::kMetric;
    using Insert = cadcam::qdTurningSolidDefinition<double>;
    MillingHost host({0, 0, 0}, {1, 1, 1}, 0.4f, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetStockCylinder(20, 15, {0, 0, 0}, {0, 0, 1}, {}, {});
    host.engine->SetTool(
        misc::MakeAutoPointer<cadcam::qdDiamondTurningTool>(
            cadcam::qdHolderDefinition<double>{Insert(kMetric, Insert::InsertType::Diamond)}, 2.0, 0.2, 9.525, 35.0),
        0);
    const auto at = [](float x, float z) -> MATH::Frame<float> {
        return {{x, 0, z}, MATH::Quaternion<float>::FromDirection({1, 0, 0}, 180)};
    };
    host.engine->Cut(at(16, 13), at(9, 10));
    host.engine->Cut(at(9, 10), at(16, 7));
    Renderer renderer;
    host.engine->Render(&renderer);
    ExpectToShowTheStock(host, renderer);
}

/// The flank of an insert leaves a cone, and its nose a fillet of two nails' distances. Wherever that begins, nails may
/// meet it only near its borders.
TEST(RenderedBoards, HaveNoEdgeAtTheFootOfATurnedCone)
{
    constexpr auto kMetric = MillingHost::kMetric;
    using Insert = cadcam::qdTurningSolidDefinition<double>;
    const cadcam::qdHolderDefinition<double> holder{Insert(kMetric, Insert::InsertType::Diamond)};
    const auto at = [](float x, float z) -> MATH::Frame<float> {
        return {{x, 0, z}, MATH::Quaternion<float>::FromDirection({1, 0, 0}, 180)};
    };
    for (const float z : {10.0f, 10.2f, 10.37f})
    {
        MillingHost host({0, 0, 0}, {1, 1, 1}, 0.4f, VerifierUtil::QDV_FM_DEXELBLOCK);
        host.engine->SetStockCylinder(20, 15, {0, 0, 0}, {0, 0, 1}, {}, {});
        host.engine->SetTool(misc::MakeAutoPointer<cadcam::qdDiamondTurningTool>(holder, 2.0, 0.8, 6.35, 55.0), 0);
        host.engine->Cut(at(17, z), at(12.8f, z));
        host.engine->Cut(at(12.8f, z), at(12.8f, z - 4));
        Renderer renderer;
        host.engine->Render(&renderer);
        float length = 0;
        for (const auto& [group, lines] : renderer.lines)
            for (const qdvRenderLine& line : lines)
                if (line.start.z > 8 && line.start.z < 14 && std::hypot(line.start.x, line.start.y) < 13)
                    length += Length(line.end - line.start);
        EXPECT_EQ(length, 0) << z;
    }
}

/// Ridges between rows are too smooth for edges, also where they come to lie on nails again.
TEST(RenderedBoards, HaveNoLinesAcrossTheRoundBottomOfAValleyMilledInRows)
{
    MillingHost host({0, 0, 0}, {4, 8, 4.4f}, 0.1f, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetTool(MakeBallMill(0.6), 0);
    const auto getPlace = [](float x, float y)
    { return MillingHost::At(x, y, 1 + 0.59f * std::abs(x - 2.05f) + 0.222f * y + 0.055f); };
    for (int i = 0; i < 93; ++i)
    {
        const float y = 0.09f * static_cast<float>(i);
        host.engine->Cut(getPlace(-1, y), getPlace(2.05f, y));
        host.engine->Cut(getPlace(2.05f, y), getPlace(5, y));
    }
    Renderer renderer;
    host.engine->Render(&renderer);
    const auto isInside = [](const auto& place) { return std::abs(place.x - 2) < 1 && std::abs(place.y - 4) < 3; };
    EXPECT_EQ(renderer.MeasureLines({1, 0, 0}, isInside), 0);
}

/// One row may be passed by a nail, and the next one by another, where they look the same way: that is no step.
TEST(RenderedBoards, HaveNoSliversBetweenRowsInARoundHollow)
{
    MillingHost host({0, 0, 0}, {84, 84, 30}, 0.2933f, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetTool(MakeBallMill(3), 0);
    host.engine->Cut(host.At(53.0073f, 37.3539f, 17.7763f), host.At(52.4416f, 36.7882f, 17.4981f));
    host.engine->Cut(host.At(51.817f, 36.6586f, 17.5988f), host.At(52.3827f, 37.2243f, 17.8757f));
    host.engine->Cut(host.At(52.3827f, 37.2243f, 17.8757f), host.At(52.7598f, 37.6014f, 18.057f));
    Renderer renderer;
    host.engine->Render(&renderer);
    const auto isInside = [](const auto& place) { return std::abs(place.x - 52) < 2 && place.z > 15 && place.z < 29; };
    EXPECT_EQ(renderer.MeasureLines({0, 1, 0}, isInside), 0);
}

/// Between sides that lean towards each other no corner could be shown.
TEST(RenderedBoards, HaveNoLinesAlongTheRoundEdgeOfALeaningBlade)
{
    constexpr float kRadius = 0.22f;
    constexpr float kTurn = 2.54f; // from one side to the other
    constexpr float kStep = kTurn / 12;
    const MillingHost::Point lean{0.13f, 0.07f, 1};
    const auto getMiddle = [&](float z) { return MillingHost::Point{4.46f, 1.84f, 0} + lean * z; };
    MillingHost host({0, 0, 0}, {10, 8, 10}, 0.2f, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetTool(host.MakeEndMill(6, 60), 0);
    const auto at = [&](float angle, float beyond) -> MATH::Frame<float>
    {
        const MillingHost::Point outwards{std::sin(angle), -std::cos(angle), 0};
        const MillingHost::Point along{outwards.y, -outwards.x, 0};
        return {getMiddle(-12) + outwards * (3 + kRadius) + along * beyond,
            MATH::Quaternion<float>::FromDirection(Normalized(lean))};
    };
    host.engine->Cut(at(-kTurn / 2, 8), at(-kTurn / 2, 0));
    for (int i = 0; i < 12; ++i)
        host.engine->Cut(at(i * kStep - kTurn / 2, 0), at((i + 1) * kStep - kTurn / 2, 0));
    host.engine->Cut(at(kTurn / 2, 0), at(kTurn / 2, -8));
    Renderer renderer;
    host.engine->Render(&renderer);
    const auto isAtEdge = [&](const auto& p) { return p.z > 0.5f && p.z < 9.5f && Length(p - getMiddle(p.z)) < 0.5f; };
    EXPECT_LT(renderer.MeasureLines({0, 0, 1}, isAtEdge), 0.2f);
    float count = 0;
    float turn = 0; // of the light from how the edge lies
    for (const qdvRenderTriangle& triangle : renderer.triangles | std::views::values | std::views::join)
        for (int i = 0; i < 3; ++i)
        {
            const MillingHost::Point& place = triangle.positions[i];
            const MillingHost::Point out = place - getMiddle(place.z);
            const MillingHost::Point outwards = Normalized(out - lean * (Dot(out, lean) / Dot(lean, lean)));
            if (!isAtEdge(place) || -outwards.y < std::cos(kTurn / 2))
                continue;
            turn += Length(triangle.normals[i] - outwards);
            ++count;
        }
    ASSERT_GT(count, 500);
    EXPECT_LT(turn / count, 0.14f);
}

/// They turn a bit less than edges do at least.
TEST(RenderedBoards, HaveNoHooksOnRidgesBetweenRowsOnASlope)
{
    MillingHost host({0, 0, 0}, {8, 8, 12}, 0.44f, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetTool(MillingHost::MakeBallMill(3), 0);
    const auto getPlace = [](float along, float across)
    {
        const float x = std::cos(1.2f) * along - std::sin(1.2f) * across;
        const float y = std::sin(1.2f) * along + std::cos(1.2f) * across;
        return MillingHost::At(4 + x, 4 + y, 6 + 0.7f * x - 0.9f * y);
    };
    for (int i = -15; i < 15; ++i)
        host.engine->Cut(getPlace(-6, 0.4f * static_cast<float>(i)), getPlace(6, 0.4f * static_cast<float>(i)));
    Renderer renderer;
    host.engine->Render(&renderer);
    const auto isInside = [](const auto& place)
    { return std::abs(place.x - 4) < 3 && std::abs(place.y - 4) < 3 && place.z < 11; };
    EXPECT_EQ(renderer.MeasureLines({0, 0, 1}, isInside), 0);
}

/// An end mill on a helix around a bar goes askew to its axis and leaves a fillet at the foot of the wing, two nails'
/// distances wide and turning most at one side.
TEST(RenderedBoards, HaveNoEdgeAtTheFootOfAMilledWing)
{
    constexpr float kCore = 6;
    constexpr float kLead = 18;
    constexpr float kStep = 0.1f; // of the angle
    MillingHost host({0, 0, 0}, {1, 1, 1}, 0.13f, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetStockCylinder(20, 8, {0, 0, 0}, {0, 0, 1}, {}, {});
    host.engine->SetTool(host.MakeEndMill(7.5, 20), 0);
    const auto at = [](float angle) -> MATH::Frame<float>
    {
        const MillingHost::Point outwards{std::cos(angle), std::sin(angle), 0};
        return {outwards * kCore + MillingHost::Point{0, 0, 10 + kLead * angle / (2 * std::numbers::pi_v<float>)},
            MATH::Quaternion<float>::FromDirection(outwards)};
    };
    for (float angle = -1; angle < 1; angle += kStep)
        host.engine->Cut(at(angle), at(angle + kStep));
    Renderer renderer;
    host.engine->Render(&renderer);
    const auto isAtFoot = [](const auto& p) { return p.x > 5 && std::hypot(p.x, p.y) < 7; };
    EXPECT_EQ(renderer.MeasureLines({0, 1, 0}, isAtFoot), 0);
}

/// Where the groove climbs, its floor rises gently to the wall before it meets it.
TEST(RenderedBoards, HaveAWholeEdgeAtTheFloorOfAGrooveAroundADrum)
{
    constexpr float kFloor = 21;
    constexpr float kStep = 0.026f; // of the angle
    constexpr float kClimb = 15;    // for an angle of 1
    constexpr float kAngle = 0.29f; // so far the edges are measured, to both sides
    MillingHost host({0, 0, 0}, {1, 1, 1}, 0.17f, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetStockCylinder(40, 26, {0, 0, 0}, {0, 0, 1}, {}, {});
    host.engine->SetTool(host.MakeEndMill(8, 20), 0);
    const auto at = [](float angle) -> MATH::Frame<float>
    {
        const MillingHost::Point outwards{std::cos(angle), std::sin(angle), 0};
        return {outwards * kFloor + MillingHost::Point{0, 0, 20 + kClimb * angle},
            MATH::Quaternion<float>::FromDirection(outwards)};
    };
    for (float angle = -0.6f; angle < 0.6f; angle += kStep)
        host.engine->Cut(at(angle), at(angle + kStep));
    Renderer renderer;
    host.engine->Render(&renderer);
    float length = 0;
    for (const qdvRenderLine& line : renderer.lines | std::views::values | std::views::join)
        if (std::abs(line.start.y) < kFloor * std::sin(kAngle) && std::hypot(line.start.x, line.start.y) < kFloor + 2)
            length += Length(line.end - line.start);
    EXPECT_NEAR(length, 4 * kAngle * std::hypot(kFloor, kClimb), 2);
}

/// Where a mill climbs, its floor rises to the wall like a fillet that is smaller than the nails' distance.
TEST(RenderedBoards, ShowTheFootOfAWallBesideARamp)
{
    constexpr float kHub = 16;
    MillingHost host({0, 0, 0}, {1, 1, 1}, 0.16f, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetStockCylinder(14, 21, {0, 0, 0}, {0, 0, 1}, {}, {});
    host.engine->SetTool(host.MakeEndMill(6, 20), 0);
    host.engine->CircularSweepCut(host.At(kHub + 3, 0, 3), 180, {0, 0, 3}, {0, 0, 1}, 8.7f, 0);
    Renderer renderer;
    host.engine->Render(&renderer);
    ExpectToShowTheStock(host, renderer);
}

/// Its floor is hardly wider than two nails' distances, and its corners are rounded with less than one.
TEST(RenderedBoards, ShowTheSmallFilletsOfANarrowTurnedFloor)
{
    using Groove = cadcam::qdGrooveTurningTool;
    using Insert = cadcam::qdTurningSolidDefinition<double>;
    const auto at = [](float x, float z) -> MATH::Frame<float> {
        return {{x, 0, z}, MATH::Quaternion<float>::FromDirection({1, 0, 0}, 180)};
    };
    MillingHost host({0, 0, 0}, {1, 1, 1}, 0.15f, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetStockCylinder(8, 5, {0, 0, 0}, {0, 0, 1}, {}, {});
    host.engine->SetTool(misc::MakeAutoPointer<Groove>(cadcam::qdHolderDefinition<double>{Insert(
                                                           MillingHost::kMetric, Insert::InsertType::Groove)},
                             2.0, Groove::Type::A, 0.1, Groove::Parameters{12, 0.8, 9, 2.8, 0}),
        0);
    for (const float z : {2.03f, 4.08f, 6.13f})
        host.engine->Cut(at(7, z), at(4.4f, z));
    Renderer renderer;
    host.engine->Render(&renderer);
    ExpectToShowTheStock(host, renderer);
}

/// Each cell around the bar meets another bit of them, but all show the same ring: no edge, and no corner beside it.
TEST(RenderedBoards, ShowSmallTurnedFilletsAsEvenRings)
{
    constexpr auto kMetric = MillingHost::kMetric;
    using Insert = cadcam::qdTurningSolidDefinition<double>;
    constexpr float kRadius = 6.8f;
    constexpr float kFloor = 4.3f;
    for (const float nose : {0.4f, 0.8f, 1.6f})
    {
        MillingHost host({0, 0, 0}, {1, 1, 1}, 1, VerifierUtil::QDV_FM_DEXELBLOCK);
        host.engine->SetStockCylinder(21, 10, {0, 0, 0}, {0, 0, 1}, {}, {});
        host.engine->SetTool(misc::MakeAutoPointer<cadcam::qdDiamondTurningTool>(
                                 cadcam::qdHolderDefinition<double>{Insert(kMetric, Insert::InsertType::Diamond)}, 2.0,
                                 nose, 9.525, 55.0),
            0);
        const auto at = [](float x, float z) -> MATH::Frame<float> {
            return {{x, 0, z}, MATH::Quaternion<float>::FromDirection({1, 0, 0}, 180)};
        };
        host.engine->Cut(at(kRadius, 24), at(kRadius, kFloor));
        host.engine->Cut(at(kRadius, kFloor), at(12, kFloor));
        Renderer renderer;
        host.engine->Render(&renderer);
        const auto isInside = [](const MillingHost::Point& place)
        { return place.z > 2 && place.z < 20 && std::hypot(place.x, place.y) < 9.5f; };
        for (const qdvRenderLine& line : renderer.lines | std::views::values | std::views::join)
            EXPECT_FALSE(isInside(line.start) && isInside(line.end)) << nose;
        ExpectToShowTheStock(host, renderer);
    }
}

/// A nose of 1.2 to 1.7 nails' distances leaves it, be the shoulder square or not. That hardly goes on behind it.
TEST(RenderedBoards, ShowTheFilletAtTheFootOfANarrowShoulder)
{
    constexpr auto kMetric = MillingHost::kMetric;
    using Insert = cadcam::qdTurningSolidDefinition<double>;
    const cadcam::qdHolderDefinition<double> holder{Insert(kMetric, Insert::InsertType::Diamond)};
    struct Shoulder
    {
        float precision;
        float nose;
        float fall; ///< of the nose on its way outwards
        float foot; ///< below the nose's middle, in radii
    };
    for (const auto& [precision, nose, fall, foot] : {Shoulder{0.5f, 0.6f, 0, 1}, {0.5f, 0.8f, 0, 1},
             {0.5f, 0.8f, 5, std::numbers::sqrt2_v<float> - 1}, {0.12f, 0.16f, 0, 1}, {0.24f, 0.4f, 8.5f, 0.2723f}})
    {
        MillingHost host({0, 0, 0}, {1, 1, 1}, precision, VerifierUtil::QDV_FM_DEXELBLOCK);
        host.engine->SetStockCylinder(30, 14, {0, 0, 0}, {0, 0, 1}, {}, {});
        host.engine->SetTool(misc::MakeAutoPointer<cadcam::qdDiamondTurningTool>(holder, 2.0, nose, 6.35, 55.0), 0);
        const auto at = [](float x, float z) -> MATH::Frame<float> {
            return {{x, 0, z}, MATH::Quaternion<float>::FromDirection({1, 0, 0}, 180)};
        };
        host.engine->Cut(at(9, 33), at(9, 0));
        host.engine->Cut(at(7, 33), at(7, 15));
        host.engine->Cut(at(7, 15), at(12, 15 - fall));
        Renderer renderer;
        host.engine->Render(&renderer);
        ExpectToShowTheStock(host, renderer);
    }
}

/// An undercut takes the neck and leaves less than a nail distance of the fillet at its foot.
TEST(RenderedBoards, ShowLowTurnedSteps)
{
    constexpr float kNeck = 9;
    constexpr float kNose = 0.4f;
    constexpr float kFoot = 4.03f;
    using Insert = cadcam::qdTurningSolidDefinition<double>;
    const cadcam::qdHolderDefinition<double> holder{Insert(MillingHost::kMetric, Insert::InsertType::Diamond)};
    const auto at = [](float x, float z) -> MATH::Frame<float> {
        return {{x, 0, z}, MATH::Quaternion<float>::FromDirection({1, 0, 0}, 180)};
    };
    for (const float step : {0.15f, 0.2f, 0.25f, 0.3f})
    {
        MillingHost host({0, 0, 0}, {1, 1, 1}, 0.24f, VerifierUtil::QDV_FM_DEXELBLOCK);
        host.engine->SetStockCylinder(10, 14, {0, 0, 0}, {0, 0, 1}, {}, {});
        host.engine->SetTool(misc::MakeAutoPointer<cadcam::qdDiamondTurningTool>(holder, 2.0, kNose, 6.35, 55.0), 0);
        host.engine->Cut(at(kNeck + kNose, 12), at(kNeck + kNose, kFoot + kNose));
        host.engine->Cut(at(kNeck + kNose, kFoot + kNose), at(16, kFoot + kNose));
        host.engine->SetTool(
            MakeInsert(std::array<cadcam::qdTPoint2d<double>, 4>{{{0, 0}, {9, 0}, {9, 2}, {0, 2}}}), 1);
        host.engine->Cut({{16, 0, kFoot + step}, {}}, {{8, 0, kFoot + step}, {}});
        Renderer renderer;
        host.engine->Render(&renderer);
        ExpectToShowTheStock(host, renderer);
    }
}

/// The tool's nose leaves it.
TEST(RenderedBoards, ShowTheFilletAtTheFootOfATurnedNeck)
{
    constexpr auto kMetric = MillingHost::kMetric;
    using Insert = cadcam::qdTurningSolidDefinition<double>;
    const cadcam::qdHolderDefinition<double> holder{Insert(kMetric, Insert::InsertType::Diamond)};
    const auto at = [](float x, float z) -> MATH::Frame<float> {
        return {{x, 0, z}, MATH::Quaternion<float>::FromDirection({1, 0, 0}, 180)};
    };
    for (const float foot : {4.06f, 4.08f, 4.1f})
    {
        MillingHost host({0, 0, 0}, {1, 1, 1}, 0.24f, VerifierUtil::QDV_FM_DEXELBLOCK);
        host.engine->SetStockCylinder(10, 14, {0, 0, 0}, {0, 0, 1}, {}, {});
        host.engine->SetTool(misc::MakeAutoPointer<cadcam::qdDiamondTurningTool>(holder, 2.0, 0.4, 6.35, 55.0), 0);
        host.engine->Cut(at(11.4f, 12), at(11.4f, foot + 0.4f));
        host.engine->Cut(at(11.4f, foot + 0.4f), at(16, foot + 0.4f));
        Renderer renderer;
        host.engine->Render(&renderer);
        ExpectToShowTheStock(host, renderer);
    }
}

/// The neck's border wavers from nail to nail, but not the light beside it.
TEST(RenderedBoards, LightATurnedFilletAsItRises)
{
    constexpr float kNose = 1.2f;
    constexpr float kNeck = 10;
    using Insert = cadcam::qdTurningSolidDefinition<double>;
    const cadcam::qdHolderDefinition<double> holder{Insert(MillingHost::kMetric, Insert::InsertType::Diamond)};
    const auto at = [](float x, float z) -> MATH::Frame<float> {
        return {{x, 0, z}, MATH::Quaternion<float>::FromDirection({1, 0, 0}, 180)};
    };
    for (const float foot : {4.0f, 4.07f, 4.15f})
    {
        MillingHost host({0, 0, 0}, {1, 1, 1}, 0.24f, VerifierUtil::QDV_FM_DEXELBLOCK);
        host.engine->SetStockCylinder(10, 14, {0, 0, 0}, {0, 0, 1}, {}, {});
        host.engine->SetTool(misc::MakeAutoPointer<cadcam::qdDiamondTurningTool>(holder, 2.0, kNose, 6.35, 55.0), 0);
        host.engine->Cut(at(kNeck + kNose, 12), at(kNeck + kNose, foot + kNose));
        host.engine->Cut(at(kNeck + kNose, foot + kNose), at(16, foot + kNose));
        Renderer renderer;
        host.engine->Render(&renderer);
        float farthest = 0;
        for (const qdvRenderTriangle& triangle : renderer.triangles | std::views::values | std::views::join)
            for (int i = 0; i < 3; ++i)
                if (const float rise = (foot + kNose - triangle.positions[i].z) / kNose;
                    std::hypot(triangle.positions[i].x, triangle.positions[i].y) < kNeck + kNose / 2 && rise > 0 &&
                    rise < 0.5f)
                    farthest = std::max(farthest, std::abs(triangle.normals[i].z - rise));
        EXPECT_LT(farthest, 0.04f) << foot;
    }
}

/// A second insert takes the fillet at the foot of a neck, and of the face there nothing.
TEST(RenderedBoards, HaveCirclesBetweenColorsOnATurnedFace)
{
    constexpr float kFoot = 4.4f;
    using Insert = cadcam::qdTurningSolidDefinition<double>;
    const cadcam::qdHolderDefinition<double> holder{Insert(MillingHost::kMetric, Insert::InsertType::Diamond)};
    const auto at = [](float x, float z) -> MATH::Frame<float> {
        return {{x, 0, z}, MATH::Quaternion<float>::FromDirection({1, 0, 0}, 180)};
    };
    for (const float neck : {9.0f, 9.06f, 9.12f, 9.18f})
    {
        MillingHost host({0, 0, 0}, {1, 1, 1}, 0.24f, VerifierUtil::QDV_FM_DEXELBLOCK);
        host.engine->SetStockCylinder(10, 14, {0, 0, 0}, {0, 0, 1}, {}, {});
        for (const auto& [number, radius] : {std::pair(0, neck), {1, 8.0f}})
        {
            host.engine->SetTool(
                misc::MakeAutoPointer<cadcam::qdDiamondTurningTool>(holder, 2.0, 0.4, 6.35, 55.0), number);
            host.engine->Cut(at(radius, 12), at(radius, kFoot));
            host.engine->Cut(at(radius, kFoot), at(16, kFoot));
        }
        Renderer renderer;
        host.engine->Render(&renderer);
        std::vector<float> radii;
        for (const qdvRenderLine& line : renderer.lines | std::views::values | std::views::join)
            if (const float radius = std::hypot(line.start.x, line.start.y); radius > 8.2f && radius < 13)
                radii.push_back(radius);
        ASSERT_FALSE(radii.empty());
        const auto [least, most] = std::ranges::minmax(radii);
        EXPECT_LT(most - least, 0.03f) << neck;
    }
}

/// Below the bevel of its head, the nails across a stock miss the cylinder that an insert has left, and meet its fillet
/// or a flat instead.
TEST(RenderedBoards, HaveACircleAroundTheStocksEndBelowABevel)
{
    constexpr float kRadius = 16;
    constexpr float kNose = 0.4f;
    using Insert = cadcam::qdTurningSolidDefinition<double>;
    const cadcam::qdHolderDefinition<double> holder{Insert(MillingHost::kMetric, Insert::InsertType::Diamond)};
    const auto at = [](float x, float z) -> MATH::Frame<float> {
        return {{x, 0, z}, MATH::Quaternion<float>::FromDirection({1, 0, 0}, 180)};
    };
    MillingHost host({0, 0, 0}, {1, 1, 1}, 0.24f, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetStockCylinder(6, 18.2f, {0, 0, 0}, {0, 0, 1}, {}, {});
    host.engine->SetTool(misc::MakeAutoPointer<cadcam::qdDiamondTurningTool>(holder, 2.0, kNose, 6.35, 55.0), 0);
    host.engine->Cut(at(kRadius + kNose + 4.4f, 2.572f), at(kRadius + kNose, -0.028f));
    host.engine->Cut(at(kRadius + kNose, -0.028f), at(kRadius + kNose, -2));
    host.engine->SetTool(host.MakeEndMill(16, 40), 1);
    host.engine->Cut(host.At(-20, kRadius + 8, -1), host.At(20, kRadius + 8, -1));
    Renderer renderer;
    host.engine->Render(&renderer);
    float length = 0;
    for (const qdvRenderLine& line : renderer.lines | std::views::values | std::views::join)
        if (std::max(line.start.z, line.end.z) < 0.05f)
        {
            length += Length(line.end - line.start);
            EXPECT_NEAR(std::hypot(line.start.x, line.start.y), kRadius, 0.02f);
        }
    EXPECT_NEAR(length, 2 * std::numbers::pi_v<float> * kRadius, 0.5f);
}

/// Within two nail distances on both sides, the bevel between them is narrower than these.
TEST(RenderedBoards, HaveACircleAroundAFaceThatFlatsTouch)
{
    constexpr float kRadius = 14;
    constexpr float kTop = 5.99f;
    MillingHost host({0, 0, 0}, {1, 1, 1}, 0.24f, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetStockCylinder(6, 17, {0, 0, 0}, {0, 0, 1}, {}, {});
    TurnBevel(host, kRadius, 6);
    host.engine->SetTool(host.MakeEndMill(16, 40), 1);
    for (const float side : {-1.0f, 1.0f})
        host.engine->Cut(host.At(-30, side * (kRadius + 8), 2), host.At(30, side * (kRadius + 8), 2));
    Renderer renderer;
    host.engine->Render(&renderer);
    float length = 0;
    for (const qdvRenderLine& line : renderer.lines | std::views::values | std::views::join)
        if (std::min(line.start.z, line.end.z) > kTop)
        {
            length += Length(line.end - line.start);
            EXPECT_NEAR(std::hypot(line.start.x, line.start.y), kRadius, 0.03f);
        }
    EXPECT_NEAR(length, 2 * std::numbers::pi_v<float> * kRadius, 1);
}

/// They turn too little for a line, and yet light shows where each of them ends.
TEST(RenderedBoards, LightBothSidesOfABluntEdgeSharply)
{
    using Insert = cadcam::qdTurningSolidDefinition<double>;
    constexpr float kNose = 0.4f;
    constexpr float kShaft = 10;
    constexpr float kEdge = 8.1f;
    constexpr float kTurn = 0.35f;
    const auto at = [](float x, float z) -> MATH::Frame<float> {
        return {{x, 0, z}, MATH::Quaternion<float>::FromDirection({1, 0, 0}, 180)};
    };
    const auto onCone = [&](float z)
    { return at(kShaft - (z - kEdge) * std::tan(kTurn) + kNose / std::cos(kTurn), z); };
    MillingHost host({0, 0, 0}, {1, 1, 1}, 0.2f, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetStockCylinder(16, 12, {0, 0, 0}, {0, 0, 1}, {}, {});
    host.engine->SetTool(
        misc::MakeAutoPointer<cadcam::qdDiamondTurningTool>(
            cadcam::qdHolderDefinition<double>{Insert(MillingHost::kMetric, Insert::InsertType::Diamond)}, 2.0, kNose,
            6.35, 55.0),
        0);
    host.engine->Cut(at(kShaft + kNose, 18), at(kShaft + kNose, 5));
    host.engine->Cut(onCone(18), onCone(5));
    Renderer renderer;
    host.engine->Render(&renderer);
    int count = 0;
    for (const qdvRenderTriangle& triangle : renderer.triangles | std::views::values | std::views::join)
        for (int i = 0; i < 3; ++i)
            if (std::abs(triangle.positions[i].z - kEdge) < 0.05f)
            {
                const float rise = triangle.normals[i].z;
                EXPECT_LT(std::min(std::abs(rise), std::abs(rise - std::sin(kTurn))), 0.02f);
                ++count;
            }
    EXPECT_GT(count, 500);
}

/// They end where it begins.
TEST(RenderedBoards, ShowTheFilletAtTheFootOfAShoulderThatNailsRunAlong)
{
    using Insert = cadcam::qdTurningSolidDefinition<double>;
    constexpr float kNose = 0.4f;
    constexpr float kFoot = 8;
    const auto at = [](float x, float z) -> MATH::Frame<float> {
        return {{x + kNose, 0, z + kNose}, MATH::Quaternion<float>::FromDirection({1, 0, 0}, 180)};
    };
    for (const auto& [shaft, precision] :
        {std::pair(11.0f, 0.23f), {11.0f, 0.24f}, {11.0f, 0.4f}, {9.75f, 0.245f}, {10.75f, 0.23f}, {10.5f, 0.235f}})
    {
        MillingHost host({0, 0, 0}, {1, 1, 1}, precision, VerifierUtil::QDV_FM_DEXELBLOCK);
        host.engine->SetStockCylinder(16, 14, {0, 0, 0}, {0, 0, 1}, {}, {});
        host.engine->SetTool(
            misc::MakeAutoPointer<cadcam::qdDiamondTurningTool>(
                cadcam::qdHolderDefinition<double>{Insert(MillingHost::kMetric, Insert::InsertType::Diamond)}, 2.0,
                kNose, 6.35, 55.0),
            0);
        host.engine->Cut(at(shaft, 20), at(shaft, kFoot));
        host.engine->Cut(at(shaft, kFoot), at(20, kFoot));
        Renderer renderer;
        host.engine->Render(&renderer);
        ExpectToShowTheStock(host, renderer);
    }
}

/// The taper below it looks more like the shaft than the fillet between does.
TEST(RenderedBoards, HaveOneRoundEdgeAtTheFootOfALowShoulderAboveATaper)
{
    using Insert = cadcam::qdTurningSolidDefinition<double>;
    constexpr float kNose = 0.4f;
    constexpr float kFoot = 12;
    const auto at = [](float x, float z) -> MATH::Frame<float> {
        return {{x + kNose, 0, z + kNose}, MATH::Quaternion<float>::FromDirection({1, 0, 0}, 180)};
    };
    for (const float shaft : {8.5725f, 8.575f, 8.6575f}) // nails stand in the fillet just beside it
    {
        MillingHost host({0, 0, 0}, {1, 1, 1}, 0.25f, VerifierUtil::QDV_FM_DEXELBLOCK);
        host.engine->SetStockCylinder(20, 12, {0, 0, 0}, {0, 0, 1}, {}, {});
        host.engine->SetTool(
            misc::MakeAutoPointer<cadcam::qdDiamondTurningTool>(
                cadcam::qdHolderDefinition<double>{Insert(MillingHost::kMetric, Insert::InsertType::Diamond)}, 2.0,
                kNose, 6.35, 55.0),
            0);
        host.engine->Cut(at(shaft, 22), at(shaft, kFoot));
        host.engine->Cut(at(shaft, kFoot), at(shaft + 0.5f, kFoot));
        host.engine->Cut(at(shaft + 0.5f, kFoot), at(shaft + 2, kFoot - 13));
        Renderer renderer;
        host.engine->Render(&renderer);
        float highest = 0;
        for (const qdvRenderLine& line : renderer.lines | std::views::values | std::views::join)
            if (line.start.z < 15)
                highest = std::max(highest, line.start.z);
        EXPECT_NEAR(highest, kFoot, 0.2f) << shaft;
    }
}

/// Nails that run beside it miss it.
TEST(RenderedBoards, ShowTheSmallRoundingAroundATurnedFace)
{
    using Insert = cadcam::qdTurningSolidDefinition<double>;
    constexpr float kNose = 0.4f;
    constexpr float kRounding = 0.35f;
    constexpr float kFace = 12.3f;
    constexpr float kShaft = 8;
    constexpr int kSteps = 10;
    const auto at = [](float x, float z) -> MATH::Frame<float> {
        return {{x, 0, z}, MATH::Quaternion<float>::FromDirection({1, 0, 0}, 180)};
    };
    const auto onEdge = [&](int step)
    {
        const float angle = std::numbers::pi_v<float> / 2 * static_cast<float>(step) / kSteps;
        constexpr float kWay = kRounding + kNose;
        return at(kShaft - kRounding + kWay * std::sin(angle), kFace - kRounding + kWay * std::cos(angle));
    };
    for (const float precision : {0.3f, 0.32f, 0.35f})
    {
        MillingHost host({0, 0, 0}, {1, 1, 1}, precision, VerifierUtil::QDV_FM_DEXELBLOCK);
        host.engine->SetStockCylinder(14, 10, {0, 0, 0}, {0, 0, 1}, {}, {});
        host.engine->SetTool(
            misc::MakeAutoPointer<cadcam::qdDiamondTurningTool>(
                cadcam::qdHolderDefinition<double>{Insert(MillingHost::kMetric, Insert::InsertType::Diamond)}, 2.0,
                kNose, 6.35, 55.0),
            0);
        host.engine->Cut(at(12, kFace + kNose), at(-1, kFace + kNose));
        for (int step = 0; step < kSteps; ++step)
            host.engine->Cut(onEdge(step), onEdge(step + 1));
        host.engine->Cut(onEdge(kSteps), at(kShaft + kNose, 5));
        host.engine->Cut(at(kShaft + kNose, 5), at(12, 5));
        Renderer renderer;
        host.engine->Render(&renderer);
        ExpectToShowTheStock(host, renderer);
    }
}

/// It is one nails' distance wide and askew to them, so the surface beside it runs above itself here and there.
TEST(RenderedBoards, HaveNoLinesThatRunOutOfANarrowStrokeOverTheFlatTop)
{
    constexpr auto kMetric = MillingHost::kMetric;
    constexpr float kTop = 8;
    MillingHost host({0, 0, 0}, {72, 44, kTop}, 0.28f, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetTool(
        misc::MakeAutoPointer<cadcam::qdChamferMill>(0.05, cadcam::MakeCylinderHolder(40, 30, kMetric), 80, 60,
            cadcam::MakeCylinderArbor(8, 4, kMetric), 0, 30, 4, cadcam::qdCornerRadiusType::None, kMetric),
        0);
    const MillingHost::Point start{9.132f, 24.27f, kTop - 0.2f};
    const MillingHost::Point end{10.468f, 39.73f, kTop - 0.2f};
    host.engine->Cut(host.At(start.x, start.y, start.z), host.At(end.x, end.y, end.z));
    Renderer renderer;
    host.engine->Render(&renderer);
    const MillingHost::Point way = Normalized(end - start);
    float farthest = 0;
    for (const qdvRenderLine& line : renderer.lines | std::views::values | std::views::join)
        if (line.start.x > 1 && line.start.x < 71 && line.start.y > 1 && line.start.y < 43)
            for (const MillingHost::Point& place : {line.start, line.end})
                farthest = std::max(farthest, Length(Cross(place - start, way)));
    EXPECT_LT(farthest, 0.5f);
}

/// Its rim lies between two rows of nails, and the floor of the groove below stands where it could end, too.
TEST(RenderedBoards, HaveNoTeethInTheRimOfACollar)
{
    constexpr auto kMetric = MillingHost::kMetric;
    using Insert = cadcam::qdTurningSolidDefinition<double>;
    using Groove = cadcam::qdGrooveTurningTool;
    const auto at = [](float x, float z) -> MATH::Frame<float> {
        return {{x, 0, z}, MATH::Quaternion<float>::FromDirection({1, 0, 0}, 180)};
    };
    MillingHost host({0, 0, 0}, {1, 1, 1}, 1, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetStockCylinder(60, 16, {0, 0, 0}, {0, 0, 1}, {}, {});
    host.engine->SetTool(
        misc::MakeAutoPointer<cadcam::qdDiamondTurningTool>(
            cadcam::qdHolderDefinition<double>{Insert(kMetric, Insert::InsertType::Diamond)}, 2.0, 0.8, 6.35, 55.0),
        0);
    host.engine->Cut(at(13, 62), at(13, 10));
    host.engine->Cut(at(13, 10), at(15, 8));
    host.engine->Cut(at(15, 8), at(15, 3));
    host.engine->SetTool(
        misc::MakeAutoPointer<Groove>(cadcam::qdHolderDefinition<double>{Insert(kMetric, Insert::InsertType::Groove)},
            2.0, Groove::Type::A, 0.1, Groove::Parameters{12, 2, 9, 4, 0}),
        1);
    host.engine->Cut(at(17, 5), at(13.5f, 5));
    Renderer renderer;
    host.engine->Render(&renderer);
    float way = 0;
    for (const auto& [group, lines] : renderer.lines)
        for (const qdvRenderLine& line : lines)
            if (line.start.z > 6 && line.start.z < 9)
                way += std::abs(std::hypot(line.end.x, line.end.y) - std::hypot(line.start.x, line.start.y));
    EXPECT_LT(way, 15);
}

/// Its floor bends so much within a cell that planes at the ends of nails there miss the corner with the cone.
TEST(RenderedBoards, HaveARoundRimAlongARoundGrooveInACone)
{
    constexpr double kNose = 0.6;
    constexpr float kRadius = 10; // of the cone at the groove
    std::vector<cadcam::qdTPoint2d<double>> nose{{6, -kNose}};
    for (int i = 0; i <= 24; ++i)
        nose.emplace_back(-kNose * std::sin(i * std::numbers::pi / 24), -kNose * std::cos(i * std::numbers::pi / 24));
    nose.emplace_back(6, kNose);
    MillingHost host({0, 0, 0}, {1, 1, 1}, 0.2f, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetStockCylinder(6, 12, {0, 0, 0}, {0, 0, 1}, {}, {});
    host.engine->SetTool(MakeInsert(nose), 0);
    host.engine->Cut(host.At(kRadius + 2.246f, 0, 7), host.At(kRadius - 0.954f, 0, -1));
    host.engine->SetTool(MakeInsert(nose), 1);
    host.engine->Cut(host.At(14, 0, 3), host.At(kRadius, 0, 3));
    Renderer renderer;
    host.engine->Render(&renderer);
    float length = 0;
    float low = 3;
    float high = 0;
    for (const qdvRenderLine& line : renderer.lines | std::views::values | std::views::join)
        if (line.start.z > 2 && line.start.z < 3)
        {
            length += Length(line.end - line.start);
            low = std::min(low, line.start.z);
            high = std::max(high, line.start.z);
        }
    EXPECT_GT(length, 60);
    EXPECT_LT(high - low, 0.05f);
}

/// Nails that just reach into a cell lose the vote there, but tell best how the floor looks.
TEST(RenderedBoards, LightTheFootOfAWallThatAMillLeavesInStepsAroundADrum)
{
    constexpr float kFloor = 21.4f;
    constexpr float kPi = std::numbers::pi_v<float>;
    const auto climb = [](int degrees)
    {
        const float share = static_cast<float>(degrees - 190) / 100;
        return 14 + 30 * share - 15 / kPi * std::sin(2 * kPi * share);
    };
    const auto at = [&](int degrees) -> MATH::Frame<float>
    {
        const float turn = static_cast<float>(degrees) * kPi / 180;
        const MillingHost::Point outwards{std::cos(turn), std::sin(turn), 0};
        const int odd = degrees % 2;
        return {outwards * kFloor + MillingHost::Point{0, 0, (climb(degrees - odd) + climb(degrees + odd)) / 2},
            MATH::Quaternion<float>::FromDirection(outwards)};
    };
    MillingHost host({0, 0, 0}, {1, 1, 1}, 0.24f, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetStockCylinder(44, 30, {0, 0, 0}, {0, 0, 1}, {}, {});
    host.engine->SetTool(host.MakeEndMill(10, 40), 0);
    for (int i = 260; i < 290; ++i)
        host.engine->Cut(at(i), at(i + 1));
    Renderer renderer;
    host.engine->Render(&renderer);
    float highest = 0;
    for (const qdvRenderTriangle& triangle : renderer.triangles | std::views::values | std::views::join)
        for (const int i : {0, 1, 2})
            if (const auto& [x, y, z] = triangle.positions[i];
                x > 1 && x < 3 && y < 0 && z < 40 && std::hypot(x, y) < kFloor + 0.2f)
                highest = std::max(highest, triangle.normals[i].z);
    EXPECT_LT(highest, 0.95f);
}

/// They turn just enough for an edge, or not quite, and where the nose went around it in steps, some nails end between
/// its sides.
TEST(RenderedBoards, HaveWholeEdgesOrNoneBetweenTurnedCones)
{
    constexpr auto kMetric = MillingHost::kMetric;
    constexpr float kNose = 0.3f;
    constexpr float kRadius = 21;
    using Insert = cadcam::qdTurningSolidDefinition<double>;
    struct Case
    {
        float above; // how far the surface looks up there, as an angle
        float below;
        float precision;
        bool hasEdge = true;
    };
    for (const auto& [above, below, precision, hasEdge] : {Case{std::atan(3.0f), std::atan(1.0f), 0.15f},
             Case{std::atan(0.5f), 0, 0.16f}, Case{std::atan(0.5f), 0, 0.2f}, Case{std::atan(0.42f), 0, 0.16f, false}})
    {
        MillingHost host({0, 0, 0}, {1, 1, 1}, precision, VerifierUtil::QDV_FM_DEXELBLOCK);
        host.engine->SetStockCylinder(2.7f, 22, {0, 0, 0}, {0, 0, 1}, {}, {});
        host.engine->SetTool(misc::MakeAutoPointer<cadcam::qdDiamondTurningTool>(
                                 cadcam::qdHolderDefinition<double>{Insert(kMetric, Insert::InsertType::Diamond)}, 2.0,
                                 kNose, 6.35, 55.0),
            0);
        const auto at = [](float steep, float beyond) -> MATH::Frame<float>
        {
            const float x = kRadius + beyond * std::sin(steep) + kNose * std::cos(steep);
            const float z = 1.5f - beyond * std::cos(steep) + kNose * std::sin(steep);
            return {{x, 0, z}, MATH::Quaternion<float>::FromDirection({1, 0, 0}, 180)};
        };
        MATH::Frame<float> last = at(above, -6);
        for (int i = 0; i <= 9; ++i)
        {
            const auto next = at(above + (below - above) * std::min(i / 8.0f, 1.0f), i > 8 ? 3.0f : 0.0f);
            host.engine->Cut(last, next);
            last = next;
        }
        Renderer renderer;
        host.engine->Render(&renderer);
        float around = 0;
        for (const qdvRenderLine& line : renderer.lines | std::views::values | std::views::join)
            if (std::abs(line.start.z - 1.5f) < 0.05f && std::abs(line.end.z - 1.5f) < 0.05f)
                around += Length(line.end - line.start);
        EXPECT_NEAR(around, hasEdge ? 2 * std::numbers::pi_v<float> * kRadius : 0, 2) << above << ", " << precision;
    }
}

/// Flats leave short pieces of a turned chamfer, at whose ends the face is narrower than the nails' distance.
TEST(RenderedBoards, HaveWholeEdgesAlongPiecesOfATurnedChamfer)
{
    constexpr auto kMetric = MillingHost::kMetric;
    constexpr float kNose = 0.2f;
    constexpr float kRadius = 8.6f; // of the face
    constexpr float kSlope = 0.695f;
    using Insert = cadcam::qdTurningSolidDefinition<double>;
    MillingHost host({0, 0, 0}, {1, 1, 1}, 0.2f, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetStockCylinder(10.5f, 10, {0, 0, 0}, {0, 0, 1}, {}, {});
    host.engine->SetTool(
        misc::MakeAutoPointer<cadcam::qdDiamondTurningTool>(
            cadcam::qdHolderDefinition<double>{Insert(kMetric, Insert::InsertType::Diamond)}, 2.0, kNose, 6.35, 55.0),
        0);
    const auto at = [](float x, float z) -> MATH::Frame<float> {
        return {{x, 0, z + kNose}, MATH::Quaternion<float>::FromDirection({1, 0, 0}, 180)};
    };
    const float aside = kNose * std::sin(kSlope);
    const float down = kNose - kNose * std::cos(kSlope);
    host.engine->Cut(at(0, 10), at(kRadius, 10));
    host.engine->Cut(at(kRadius, 10), at(kRadius + aside, 10 - down));
    host.engine->Cut(at(kRadius + aside, 10 - down), at(kRadius + aside + 2.4f, 10 - down - 2));
    host.engine->SetTool(host.MakeEndMill(12, 40), 0);
    for (int i = 0; i < 6; ++i)
    {
        const float turn = static_cast<float>(i) * std::numbers::pi_v<float> / 3;
        const MillingHost::Point outwards{std::cos(turn), std::sin(turn), 0};
        const MillingHost::Point along{-outwards.y, outwards.x, 0};
        const auto middle = outwards * 14.5f - MillingHost::Point{0, 0, 1};
        host.engine->Cut({middle - along * 14.0f, {}}, {middle + along * 14.0f, {}});
    }
    Renderer renderer;
    host.engine->Render(&renderer);
    const auto isOnEdge = [](const auto& place)
    { return std::abs(place.z - 10) < 0.02f && std::abs(std::hypot(place.x, place.y) - kRadius) < 0.03f; };
    float length = 0;
    for (const qdvRenderLine& line : renderer.lines | std::views::values | std::views::join)
        if (isOnEdge(line.start) && isOnEdge(line.end))
            length += Length(line.end - line.start);
    EXPECT_GT(length, 4 * 4.5f) << "misses more than the two shortest pieces";
}

/// A chamfer half as wide as it is high, and a groove with small fillets whose walls are lower than the nails'
/// distance.
TEST(RenderedBoards, ShowNarrowTurnedSurfaces)
{
    constexpr auto kMetric = MillingHost::kMetric;
    using Insert = cadcam::qdTurningSolidDefinition<double>;
    using Groove = cadcam::qdGrooveTurningTool;
    const auto at = [](float x, float z) -> MATH::Frame<float> {
        return {{x, 0, z}, MATH::Quaternion<float>::FromDirection({1, 0, 0}, 180)};
    };
    MillingHost host({0, 0, 0}, {1, 1, 1}, 1, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetStockCylinder(45, 36, {0, 0, 0}, {0, 0, 1}, {}, {});
    host.engine->SetTool(
        misc::MakeAutoPointer<cadcam::qdDiamondTurningTool>(
            cadcam::qdHolderDefinition<double>{Insert(kMetric, Insert::InsertType::Diamond)}, 2.0, 0.4, 6.35, 55.0),
        0);
    host.engine->Cut(at(33, 48), at(35, 44));
    host.engine->Cut(at(35, 44), at(35, -2));
    host.engine->SetTool(
        misc::MakeAutoPointer<Groove>(cadcam::qdHolderDefinition<double>{Insert(kMetric, Insert::InsertType::Groove)},
            2.0, Groove::Type::A, 0.1, Groove::Parameters{12, 2, 9, 4, 0}),
        1);
    host.engine->Cut(at(40, 28), at(34, 28));
    Renderer renderer;
    host.engine->Render(&renderer);
    ExpectToShowTheStock(host, renderer);
}

/// Its corners leave them on the floor, half a millimeter high and as sharp as a knife.
TEST(RenderedBoards, ShowRidgesBetweenPlungesOfAGrooveTool)
{
    constexpr float kFloor = 11.5f;
    constexpr int kSectors = 24;
    const auto at = [](float x, float z) -> MATH::Frame<float> {
        return {{x, 0, z}, MATH::Quaternion<float>::FromDirection({1, 0, 0}, 180)};
    };
    for (const float precision : {0.25f, 0.4f})
    {
        MillingHost host({0, 0, 0}, {1, 1, 1}, precision, VerifierUtil::QDV_FM_DEXELBLOCK);
        host.engine->SetStockCylinder(20, 15, {0, 0, 0}, {0, 0, 1}, {}, {});
        host.engine->SetTool(misc::MakeAutoPointer<cadcam::qdGrooveTurningTool>(MillingHost::kMetric), 0);
        for (const float z : {6.0f, 10.0f, 14.0f})
            host.engine->Cut(at(16, z), at(12, z));
        Renderer renderer;
        host.engine->Render(&renderer);
        std::array<float, kSectors> tops{};
        for (const auto& [group, triangles] : renderer.triangles)
            for (const qdvRenderTriangle& triangle : triangles)
                for (const auto& [x, y, z] : triangle.positions)
                    if (z > 9 && z < 11)
                    {
                        const float sector = (std::atan2(y, x) / (2 * std::numbers::pi_v<float>)+0.5f) * kSectors;
                        float& top = tops[std::min(static_cast<int>(sector), kSectors - 1)];
                        top = std::max(top, std::hypot(x, y));
                    }
        EXPECT_GT(std::ranges::min(tops), kFloor + 0.25f) << precision;
        EXPECT_LT(std::ranges::max(tops), kFloor + 0.6f) << precision;
    }
}

/// The light of this shaft changes within two nails' distances where its cone begins and where it ends.
TEST(RenderedBoards, AreLitEvenlyUpToWhereACylinderTurnsIntoACone)
{
    constexpr float kPrecision = 0.2f;
    constexpr float kNose = 0.4f;
    constexpr float kLow = 6;
    constexpr float kHigh = 16;
    using Insert = cadcam::qdTurningSolidDefinition<double>;
    const cadcam::qdHolderDefinition<double> holder{Insert(MillingHost::kMetric, Insert::InsertType::Diamond)};
    const auto at = [](float x, float z) -> MATH::Frame<float> {
        return {{x, 0, z}, MATH::Quaternion<float>::FromDirection({1, 0, 0}, 180)};
    };
    for (const float degrees : {4.0f, 6.0f})
    {
        const float angle = degrees * std::numbers::pi_v<float> / 180;
        MillingHost host({0, 0, 0}, {1, 1, 1}, kPrecision, VerifierUtil::QDV_FM_DEXELBLOCK);
        host.engine->SetStockCylinder(22, 14, {0, 0, 0}, {0, 0, 1}, {}, {});
        host.engine->SetTool(misc::MakeAutoPointer<cadcam::qdDiamondTurningTool>(holder, 2.0, kNose, 6.35, 55.0), 0);
        const float rise = kNose * std::tan(angle / 2); // of the middle of the nose
        const float low = 13 + kNose;
        const float high = low - (kHigh - kLow) * std::tan(angle);
        host.engine->Cut(at(high, 24), at(high, kHigh + rise));
        host.engine->Cut(at(high, kHigh + rise), at(low, kLow + rise));
        host.engine->Cut(at(low, kLow + rise), at(low, -1));
        Renderer renderer;
        host.engine->Render(&renderer);
        float wrong = 0; // area
        for (const auto& [group, triangles] : renderer.triangles)
            for (const qdvRenderTriangle& triangle : triangles)
            {
                const auto& [a, b, c] = triangle.positions;
                const float z = (a.z + b.z + c.z) / 3;
                const bool isNearTurn = std::min(std::abs(z - kLow), std::abs(z - kHigh)) < 2 * kPrecision;
                if (isNearTurn || z < 1 || z > 21)
                    continue;
                const float right = z > kLow && z < kHigh ? std::sin(angle) : 0;
                if (std::abs((triangle.normals[0].z + triangle.normals[1].z + triangle.normals[2].z) / 3 - right) >
                    std::sin(angle) / 4)
                    wrong += Length(Cross(b - a, c - a)) / 2;
            }
        EXPECT_LT(wrong, 15) << degrees;
    }
}

/// The cone of this hole turns into its bore by hardly more than edges do at least.
TEST(RenderedBoards, AreLitEvenlyUpToABluntEdge)
{
    constexpr auto kMetric = MillingHost::kMetric;
    MillingHost host({0, 0, 0}, {40, 40, 20}, 0.5f, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetTool(host.MakeEndMill(16, 40), 0);
    host.engine->Cut(host.At(20.3f, 20.1f, 30), host.At(20.3f, 20.1f, 5));
    host.engine->SetTool(
        misc::MakeAutoPointer<cadcam::qdTaperMill>(16, cadcam::MakeCylinderHolder(40, 30, kMetric), 30, 25,
            cadcam::MakeCylinderArbor(70, 5, kMetric), 0, 26.6, cadcam::qdCornerRadiusType::None, kMetric),
        1);
    host.engine->Cut(host.At(20.3f, 20.1f, 30), host.At(20.3f, 20.1f, 12));
    Renderer renderer;
    host.engine->Render(&renderer);
    int count = 0;
    for (const auto& [group, triangles] : renderer.triangles)
        for (const qdvRenderTriangle& triangle : triangles)
        {
            const auto isOnCone = [](const auto& p)
            { return p.z > 11.9f && std::hypot(p.x - 20.3f, p.y - 20.1f) < 12.3f; };
            if (!std::ranges::all_of(triangle.positions, isOnCone))
                continue;
            for (const auto& normal : triangle.normals)
                EXPECT_NEAR(normal.z, std::sin(26.6 * 3.14159265 / 180), 0.05);
            ++count;
        }
    EXPECT_GT(count, 50);
}

TEST(RenderedBoards, LightFlatFacesEvenlyUpToARoundingBetweenThem)
{
    constexpr auto kMetric = MillingHost::kMetric;
    constexpr float kTop = 12;
    constexpr float kRadius = 3;
    MillingHost host({0, 0, 0}, {30, 20, kTop}, 0.2f, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetTool(
        misc::MakeAutoPointer<cadcam::qdRadMill>(3, cadcam::MakeCylinderHolder(40, 30, kMetric), 40, 9,
            cadcam::MakeCylinderArbor(10, 5, kMetric), kRadius, cadcam::qdRadMill::Shoulder(10, 40, kMetric), kMetric),
        0);
    host.engine->Cut(host.At(-10, -1.5f, kTop - kRadius), host.At(40, -1.5f, kTop - kRadius));
    host.engine->SetTool(MillingHost::MakeBallMill(4), 1);
    host.engine->Cut(host.At(9, 10, kTop + 2), host.At(9, 10, kTop - 1));
    Renderer renderer;
    host.engine->Render(&renderer);
    float area = 0;
    for (const qdvRenderTriangle& triangle : renderer.triangles | std::views::values | std::views::join)
        for (const auto& [height, face] : {std::pair(kTop, MillingHost::Point(0, 0, 1)), {0.0f, {0, -1, 0}}})
        {
            const auto isInFace = [&](const MillingHost::Point& place)
            { return std::abs(Dot(place, face) - height) < 0.001f; };
            if (!std::ranges::all_of(triangle.positions, isInFace))
                continue;
            const auto& [a, b, c] = triangle.positions;
            area += Length(Cross(b - a, c - a)) / 2;
            for (const MillingHost::Point& normal : triangle.normals)
                EXPECT_LT(Length(normal - face), 0.001f);
        }
    EXPECT_GT(area, 700);
}

/// Two nails beside its edge, the groove looks like the face.
TEST(RenderedBoards, LightAFaceEvenlyUpToAShallowGroove)
{
    constexpr float kTop = 6;
    MillingHost host({0, 0, 0}, {12, 8, kTop}, 0.2f, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetTool(MillingHost::MakeBallMill(2), 0);
    const float depth = 1 - std::cos(0.5f); // so that the edges turn by 29 degrees
    host.engine->Cut(host.At(-2, 2.3f, kTop - depth), host.At(14, 4.9f, kTop - depth));
    Renderer renderer;
    host.engine->Render(&renderer);
    float turn = 0;
    float count = 0;
    for (const qdvRenderTriangle& triangle : renderer.triangles | std::views::values | std::views::join)
        if (std::ranges::all_of(triangle.positions, [](const auto& place) { return place.z > kTop - 0.001f; }))
            for (const auto& normal : triangle.normals)
            {
                turn += std::hypot(normal.x, normal.y);
                ++count;
            }
    ASSERT_GT(count, 100);
    EXPECT_LT(turn / count, 0.05f);
}

/// Each nail ends in another scallop, also where pieces of the picture meet.
TEST(RenderedBoards, LightAWallEvenlyThatWasFinishedLevelByLevel)
{
    MillingHost host({0, 0, 0}, {60, 20, 20}, 0.4f, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetTool(host.MakeBallMill(2), 0);
    for (int i = 0; i < 60; ++i)
    {
        const float y = 10 - 0.03f * static_cast<float>(i);
        const float z = 20 - 0.3f * static_cast<float>(i);
        host.engine->Cut(host.At(-5, y, z), host.At(65, y, z));
    }
    Renderer renderer;
    host.engine->Render(&renderer);
    const MillingHost::Point wall = Normalized(MillingHost::Point{0, -10, 1});
    int count = 0;
    float least = 1;
    for (const auto& [group, triangles] : renderer.triangles)
        for (const qdvRenderTriangle& triangle : triangles)
            for (int i = 0; i < 3; ++i)
                if (const auto& [x, y, z] = triangle.positions[i];
                    y > 8 && y < 11.5f && z > 4 && z < 18 && x > 1 && x < 59)
                {
                    ++count;
                    least = std::min(least, Dot(triangle.normals[i], wall));
                }
    EXPECT_GT(count, 500);
    EXPECT_GT(least, 0.998f);
}

/// Each is about as wide as three nails. Their scallops turn four times as much.
TEST(RenderedBoards, LightAFloorEvenlyWhosePassesAreCoarse)
{
    for (const float step : {1.1f, 1.3f})
    {
        MillingHost host({0, 0, 0}, {40, 40, 20}, 0.4f, VerifierUtil::QDV_FM_DEXELBLOCK);
        host.engine->SetTool(host.MakeBallMill(8), 0);
        for (float y = -2; y < 42; y += step)
            host.engine->Cut(host.At(-5, y, 14 - 0.2f * y), host.At(45, y, 15 - 0.2f * y));
        Renderer renderer;
        host.engine->Render(&renderer);
        const MillingHost::Point floor = Normalized(MillingHost::Point{-0.02f, 0.2f, 1});
        int count = 0;
        float turn = 0;
        for (const qdvRenderTriangle& triangle : renderer.triangles | std::views::values | std::views::join)
            for (int i = 0; i < 3; ++i)
                if (const auto& [x, y, z] = triangle.positions[i]; std::min(x, y) > 4 && std::max(x, y) < 36 && z > 2)
                {
                    ++count;
                    turn += Length(triangle.normals[i] - floor);
                }
        ASSERT_GT(count, 500);
        EXPECT_LT(turn / static_cast<float>(count), 0.02f) << step;
    }
}

/// Its rim leaves the floor, also where one move ends and the next one begins.
TEST(RenderedBoards, HaveNoStrokesOnAFloorThatALeaningFlatMillLeaves)
{
    MillingHost host({-20, -20, 0}, {20, 20, 20}, 0.4f, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetTool(host.MakeEndMill(12, 60), 0);
    constexpr int kMoves = 120;
    const auto getFrame = [](int move) -> MillingHost::Frame
    {
        const float angle = 2 * std::numbers::pi_v<float> / kMoves * static_cast<float>(move);
        const MillingHost::Point out{std::cos(angle), std::sin(angle), 0};
        const MillingHost::Point axis = MillingHost::Point{0, 0, std::cos(0.3f)} - out * std::sin(0.3f);
        return {out * 22 + MillingHost::Point{0, 0, 5}, MATH::Quaternion<float>::FromDirection(axis)};
    };
    for (int move = 0; move < kMoves; ++move)
        host.engine->Cut(getFrame(move), getFrame(move + 1));
    Renderer renderer;
    host.engine->Render(&renderer);
    const auto isOnFloor = [](const MillingHost::Point& place)
    {
        const float radius = std::hypot(place.x, place.y);
        return radius > 17 && radius < 19.8f && place.z > 1 && place.z < 6;
    };
    const auto canBeSeen = [](const qdvRenderTriangle& triangle)
    {
        const auto& [a, b, c] = triangle.positions;
        return std::max(Length(b - a), Length(c - a)) > 0.01f;
    };
    int count = 0;
    for (const auto& [group, triangles] : renderer.triangles)
        for (const qdvRenderTriangle& triangle : triangles)
            if (canBeSeen(triangle) && std::ranges::all_of(triangle.positions, isOnFloor))
            {
                ++count;
                for (const auto& normal : triangle.normals)
                    EXPECT_GT(normal.z, 0.9f);
            }
    EXPECT_GT(count, 50);
}

/// A ball mill that just reaches the side leaves next to nothing there between its passes.
TEST(RenderedBoards, HaveNoSliversWherePassesReachTheSide)
{
    for (const float precision : {0.25f, 0.4f, 1.0f})
    {
        SCOPED_TRACE(precision);
        MillingHost host({0, 0, 0}, {20, 40, 20}, precision, VerifierUtil::QDV_FM_DEXELBLOCK);
        host.engine->SetTool(host.MakeBallMill(8), 0);
        for (float y = -4; y <= 44; y += 0.8f)
            host.engine->Cut(host.At(-5, y, 5), host.At(16, y, 5));
        Renderer renderer;
        host.engine->Render(&renderer);
        float highest = 0;
        for (const auto& [group, triangles] : renderer.triangles)
            for (const qdvRenderTriangle& triangle : triangles)
                for (const auto& place : triangle.positions)
                    highest = std::max(highest, place.z);
        EXPECT_NEAR(highest, 9, precision);
    }
}

/// There, nails meet material so thin that their ends could be moved past each other.
TEST(RenderedBoards, ShowTheTopOfABarBesideRowsThatEndAtItsSide)
{
    MillingHost host({}, {1, 1, 1}, 0.14f / 1.5f, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetStockCylinder(6, 16, {0, 0, 0}, {0, 0, 1}, {}, {});
    host.engine->SetTool(MakeBallMill(3), 0);
    host.engine->Cut(host.At(-6.597f, 13.86f, 3), host.At(-1.601f, 13.86f, 3));
    host.engine->Cut(host.At(-1.215f, 14.04f, 3), host.At(-6.205f, 14.04f, 3));
    host.engine->Cut(host.At(-5.78f, 14.22f, 3), host.At(-0.771f, 14.22f, 3));
    Renderer renderer;
    host.engine->Render(&renderer);
    EXPECT_NEAR(renderer.MeasureFloor(6, -16, 16), 781, 1);
}

/// What passes leave at a side is no thicker, but this holds the part.
TEST(RenderedBoards, HaveAFloorAsThinAsASkin)
{
    MillingHost host({0, 0, 0}, {20, 20, 10}, 0.4f, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetTool(host.MakeEndMill(10, 40), 0);
    host.engine->Cut(host.At(10, -10, 0.03f), host.At(10, 30, 0.03f));
    Renderer renderer;
    host.engine->Render(&renderer);
    float area = 0;
    for (const auto& [group, triangles] : renderer.triangles)
        for (const qdvRenderTriangle& triangle : triangles)
            if (const auto& [a, b, c] = triangle.positions; std::max({a.z, b.z, c.z}) < 0.1f)
                area += std::max(Cross(b - a, c - a).z / 2, 0.0f);
    EXPECT_NEAR(area, 10 * 20, 5);
}

/// Both edges of such a terrace often pass the same cell of the grid.
TEST(RenderedBoards, HaveRoundTerracesHardlyWiderThanTheNailsDistance)
{
    MillingHost host({0, 0, 0}, {40, 40, 12}, 0.5f, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetDrawMode(VerifierUtil::WDM_SOLID);
    host.engine->SetTool(host.MakeEndMill(8, 40), 0);
    float length = 0;
    for (int i = 0; i < 5; ++i)
    {
        const float radius = 12 - 0.6f * static_cast<float>(i);
        MillCircle(host, 20.3f, 20.1f, 11 - static_cast<float>(i), radius);
        length += 2 * 4 * (radius + 4); // rim and foot of the wall, there and back
    }
    Renderer renderer;
    host.engine->Render(&renderer);
    const auto isOnTerrace = [](const auto& p)
    { return std::abs(std::hypot(p.x - 20.3f, p.y - 20.1f) - 14.8f) < 1.5f; };
    EXPECT_NEAR(renderer.MeasureLines({1, 0, 0}, isOnTerrace), length, 0.01f * length);
}

/// Also where nothing but the colour tells the cuts apart.
TEST_P(RenderedSurfaces, HaveRoundBordersBetweenColors)
{
    MillingHost host({0, 0, 0}, {50, 40, 15}, 0.5f, GetParam());
    host.engine->SetTool(host.MakeEndMill(100, 40), 0);
    host.engine->Cut(host.At(-80, 20, 8), host.At(120, 20, 8));
    host.engine->SetTool(host.MakeEndMill(6, 40), 1);
    MillCircle(host, 25, 20, 7.99f, 10);
    Renderer renderer;
    host.engine->Render(&renderer);
    float length = 0;
    for (const auto& [group, lines] : renderer.lines)
        for (const qdvRenderLine& line : lines)
            if (std::hypot(line.start.x - 25, line.start.y - 20) < 15)
                length += Length(line.end - line.start);
    constexpr float kPi = 3.14159265f;
    EXPECT_NEAR(length, 2 * kPi * (7 + 13), 8);
}

/// However blunt these are, and wherever nails meet them.
TEST_P(RenderedSurfaces, HaveWholeRimsOfShallowDents)
{
    constexpr float kTop = 4.7f;
    for (const float depth : {0.08f, 0.12f, 0.2f, 0.3f})
    {
        MillingHost host({0, 0, 0}, {20, 20, 5}, 0.2f, GetParam());
        host.engine->SetTool(host.MakeEndMill(60, 40), 0);
        host.engine->Cut(host.At(-40, 10, kTop), host.At(60, 10, kTop));
        host.engine->SetTool(MakeBallMill(8), 1);
        const float radius = std::sqrt(depth * (8 - depth));
        for (int i = 0; i < 25; ++i)
        {
            const float x = 2.3f + 3.87f * static_cast<float>(i % 5);
            const float y = 2.1f + 3.93f * static_cast<float>(i / 5);
            host.engine->Cut(host.At(x, y, 20), host.At(x, y, kTop - depth));
        }
        Renderer renderer;
        host.engine->Render(&renderer);
        const auto isInside = [](const auto& p) {
            return std::min({p.x, p.y, 20 - p.x, 20 - p.y}) > 0.1f && p.z > kTop - 0.1f;
        };
        const float length = 25 * 4 * radius; // of circles across one way
        EXPECT_NEAR(renderer.MeasureLines({1, 0, 0}, isInside), length, 0.02f * length) << depth;
    }
}

/// Grooves with rims of 35 degrees run through many blocks of the grid. Only in some of them, nails beside each other
/// tell that colors meet in a face.
TEST(RenderedBoards, HaveNoSlitsAlongBordersBetweenColors)
{
    MillingHost host({0, 0, 0}, {60, 60, 12}, 0.5f, VerifierUtil::QDV_FM_EXTFIELD);
    host.engine->SetTool(host.MakeBallMill(20), 0);
    for (const float y : {5.0f, 22.0f, 39.0f})
        host.engine->Cut(host.At(-15, y, 10.2f), host.At(75, y + 10, 10.2f));
    Renderer renderer;
    host.engine->Render(&renderer);
    EXPECT_EQ(renderer.CountBadEdges(), 0u);
}

/// A finer ball mill goes along the foot again, and takes what the rows of the first one have left, here and there.
TEST(RenderedSurfaces, HaveSmoothBordersBetweenColorsOnASteepWall)
{
    constexpr float kLength = 20;
    constexpr float kSlope = 0.364f; // of 20 degrees
    constexpr float kTurn = 0.05f;   // towards the grid
    for (const auto& [model, most] : {std::pair(VerifierUtil::QDV_FM_FIELD, 1), {VerifierUtil::QDV_FM_EXTFIELD, 5}})
    {
        MillingHost host({0, 0, 0}, {kLength, 20, 12}, 0.2f, model);
        const auto cutLevels = [&](std::int32_t number, float radius, float top, float step)
        {
            host.engine->SetTool(MillingHost::MakeBallMill(2 * radius), number);
            for (float z = top; z > 2; z -= step)
            {
                const float y = 14 - (12 - z - radius) * kSlope - radius * std::hypot(1.0f, kSlope);
                host.engine->Cut(host.At(-20, y - 20 * kTurn, z), host.At(40, y + 40 * kTurn, z));
            }
        };
        cutLevels(0, 4, 11.5f, 0.45f);
        cutLevels(1, 1.5f, 6, 0.25f);
        Renderer renderer;
        host.engine->Render(&renderer);
        const auto isOnWall = [](const auto& p)
        { return p.z > 3 && p.z < 10 && p.x > 0.1f && p.x < kLength - 0.1f && p.y > 5 && p.y < 16; };
        float length = 0;
        for (const qdvRenderLine& line : renderer.lines | std::views::values | std::views::join)
            if (isOnWall(line.start) && isOnWall(line.end))
                length += Length(line.end - line.start);
        EXPECT_NEAR(length, kLength, most) << model;
    }
}

/// Between the rows of a ball mill there was something left, which an end mill takes at the same height.
TEST_P(RenderedSurfaces, HaveStraightBordersOfAFloorThatRowsReachInto)
{
    constexpr float kLength = 20;
    MillingHost host({0, 0, 0}, {30, kLength, 8}, 0.22f, GetParam());
    host.engine->SetTool(MillingHost::MakeBallMill(8), 0);
    for (float y = -6; y < kLength + 6; y += 0.45f)
        host.engine->Cut(host.At(-6, y, 4), host.At(18, y + 4, 4));
    host.engine->SetTool(MillingHost::MakeEndMill(8, 20), 1);
    for (const float x : {18.0f, 23.0f, 28.0f})
        host.engine->Cut(host.At(x, -6, 4), host.At(x, 26, 4));
    Renderer renderer;
    host.engine->Render(&renderer);
    float length = 0;
    for (const qdvRenderLine& line : renderer.lines | std::views::values | std::views::join)
        if (line.start.z < 7 && line.start.x > 10 && line.start.x < 29 && line.start.y > 0.1f &&
            line.start.y < kLength - 0.1f)
            length += Length(line.end - line.start);
    const bool hasTeeth = GetParam() == VerifierUtil::QDV_FM_DEXELBLOCK; // half a nail distance high
    EXPECT_NEAR(length, kLength, hasTeeth ? 12 : 2);
}

TEST_P(RenderedSurfaces, HaveTheColorOfARibThatWasClearedLater)
{
    MillingHost host({0, 0, 0}, {50, 44.5f, 15}, 0.5f, GetParam());
    host.engine->SetTool(host.MakeEndMill(20, 40), 0);
    for (const float y : {10.25f, 34.25f})
        host.engine->Cut(host.At(-20, y, 8), host.At(70, y, 8));
    host.engine->SetTool(host.MakeEndMill(6, 40), 1);
    host.engine->Cut(host.At(-20, 22.25f, 8), host.At(70, 22.25f, 8));
    Renderer renderer;
    host.engine->Render(&renderer);
    const auto isBorder = [](const auto& p) { return std::abs(std::abs(p.y - 22.25f) - 2) < 0.3f && p.z > 7; };
    EXPECT_NEAR(renderer.MeasureLines({1, 0, 0}, isBorder), 2 * 50, 1);
}

/// Nails meet a strip that is narrower than their distance here and there. It has a border all around, too.
TEST(RenderedBoards, ShowTheStripOfAFloorThatAFinerMillClearsBesideTheWall)
{
    constexpr float kRadius = 7;
    for (const auto& [left, mostWrong] : {std::pair(0.1f, 2.5f), {0.3f, 2.5f}, {0.4f, 0.5f}, {0.5f, 0.5f}})
    {
        MillingHost host({0, 0, 0}, {24, 24, 6}, 0.36f, VerifierUtil::QDV_FM_DEXELBLOCK);
        host.engine->SetTool(host.MakeEndMill(8, 40), 0);
        MillCircle(host, 12, 12, 3, kRadius + left + 4);
        host.engine->SetTool(host.MakeEndMill(3, 40), 1);
        MillCircle(host, 12, 12, 3, kRadius + 1.5f);
        Renderer renderer;
        host.engine->Render(&renderer);
        const auto isAtFoot = [](const auto& p)
        { return std::hypot(p.x - 12, p.y - 12) < kRadius + 1 && std::abs(p.z - 3) < 0.1f; };
        const float length =
            std::hypot(renderer.MeasureLines({1, 0, 0}, isAtFoot), renderer.MeasureLines({0, 1, 0}, isAtFoot));
        EXPECT_NEAR(length, std::numbers::sqrt2_v<float> * 4 * (2 * kRadius + left), mostWrong) << left;
    }
}

/// What turns looks round from outside, without the hole and the flat that a mill has left before.
TEST(RenderedBoards, HaveNoMillsColorWhileTheStockTurns)
{
    MillingHost host({-1, -1, -1}, {1, 1, 1}, 0.5f, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetStockCylinder(30, 10, {-15, 0, 0}, {1, 0, 0}, {}, {});
    host.engine->SetStockSpindleMode(VerifierUtil::TURNING_SPINDLE_OFF);
    host.engine->SetTool(host.MakeEndMill(6, 50), 1);
    host.engine->Cut(host.At(6, 0, 14), host.At(6, 0, -14));
    host.engine->Cut(host.At(-6, -14, 7), host.At(-6, 14, 7));
    host.engine->SetStockSpindleMode(VerifierUtil::TURNING_SPINDLE_ON);
    Renderer renderer;
    host.engine->Render(&renderer);
    std::set<std::array<float, 3>> colors;
    for (const qdvRenderTriangle& triangle : renderer.triangles | std::views::values | std::views::join)
        if (std::hypot(triangle.positions[0].y, triangle.positions[0].z) > 5) // the hole also crosses the axis
            colors.insert({triangle.colors[0].red, triangle.colors[0].green, triangle.colors[0].blue});
    EXPECT_EQ(colors.size(), 1);
}

TEST(RenderedBoards, ShowWhichToolMilledTheFootOfAStraightWall)
{
    for (const float band : {0.9f, 2.0f, 3.0f}) // 4, 9 and 14 nails
    {
        MillingHost host({0, 0, 0}, {30, 30, 16}, 0.22f, VerifierUtil::QDV_FM_DEXELBLOCK);
        for (const std::int32_t tool : {0, 1})
        {
            host.engine->SetTool(host.MakeEndMill(12, 40), tool);
            host.engine->Cut(host.At(-6, 8, 9 - tool * band), host.At(36, 24, 9 - tool * band));
        }
        Renderer renderer;
        host.engine->Render(&renderer);
        const auto isBorder = [](const auto& p) { return std::abs(p.z - 9) < 0.15f; };
        EXPECT_NEAR(renderer.MeasureLines({1, 0, 0}, isBorder), 60, 0.5f) << band;
    }
}

/// On slopes, neighbouring nails may end in different levels of the grid.
TEST(RenderedBoards, KeepTheColorOfASlopeThatAFinerMillHardlyTouches)
{
    for (const float aside : {0.0f, 0.06f, 0.12f, 0.18f})
    {
        MillingHost host({0, 0, 0}, {8, 6, 4}, 0.24f, VerifierUtil::QDV_FM_DEXELBLOCK);
        host.engine->SetDrawMode(VerifierUtil::WDM_TOOL);
        const auto cut = [&](float x, float z)
        { host.engine->Cut(host.At(x + aside, -9, z), host.At(x + aside, 15, z)); };
        host.engine->SetTool(MillingHost::MakeBallMill(6), 0);
        cut(2.8f, 1.851f);
        cut(3.15f, 2.154f);
        host.engine->SetTool(MillingHost::MakeBallMill(3), 1);
        cut(4, 2.411f);
        Renderer renderer;
        host.engine->Render(&renderer);
        std::set<std::array<float, 3>> colors;
        for (const qdvRenderTriangle& triangle : renderer.triangles | std::views::values | std::views::join)
            if (const auto middle = (triangle.positions[0] + triangle.positions[1] + triangle.positions[2]) / 3;
                std::abs(middle.x - 4) < 2 && std::abs(middle.y - 3) < 2.9f && middle.z > 1)
                colors.insert({triangle.colors[0].red, triangle.colors[0].green, triangle.colors[0].blue});
        EXPECT_EQ(colors.size(), 1) << aside;
    }
}

/// Their surfaces tell where a cone begins, even if it is flat.
TEST(RenderedBoards, HaveStraightBordersBetweenColorsWhereAConeBegins)
{
    for (const float slope : {0.08f, 0.15f, 0.25f})
    {
        MillingHost host({0, 0, 0}, {1, 1, 1}, 0.4f, VerifierUtil::QDV_FM_DEXELBLOCK);
        host.engine->SetStockCylinder(40, 9, {0, 0, 0}, {0, 0, 1}, {}, {});
        host.engine->SetTool(misc::MakeAutoPointer<cadcam::qdDiamondTurningTool>(MillingHost::kMetric), 0);
        const auto at = [&](float z) -> MATH::Frame<float> {
            return {{9 + slope * (25 - z), 0, z}, MATH::Quaternion<float>::FromDirection({1, 0, 0}, 180)};
        };
        host.engine->Cut(at(45), at(-10));
        Renderer renderer;
        host.engine->Render(&renderer);
        float low = 40;
        float high = 0;
        for (const auto& [group, lines] : renderer.lines)
            for (const qdvRenderLine& line : lines)
                if (line.start.z > 1 && line.start.z < 39)
                {
                    low = std::min(low, line.start.z);
                    high = std::max(high, line.start.z);
                }
        EXPECT_GE(high, low);
        EXPECT_LT(high - low, 0.05f) << slope;
    }
}

/// Its triangles are as long as the edge and also touch the oblique wall that ends them.
TEST(RenderedBoards, HaveAWholeEdgeBetweenAChamferAndANarrowLedge)
{
    constexpr auto kMetric = MillingHost::kMetric;
    MillingHost host({0, 0, 0}, {120, 40, 25}, 1, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetTool(host.MakeEndMill(16, 60), 0);
    host.engine->Cut(host.At(-10, 12, -1), host.At(20, -10, -1));
    host.engine->SetTool(
        misc::MakeAutoPointer<cadcam::qdChamferMill>(2, cadcam::MakeCylinderHolder(40, 30, kMetric), 60, 12,
            cadcam::MakeCylinderArbor(16, 5, kMetric), 0, 45, 16, cadcam::qdCornerRadiusType::None, kMetric),
        1);
    host.engine->Cut(host.At(0, 0, 23), host.At(120, 0, 23));
    Renderer renderer;
    host.engine->Render(&renderer);
    float length = 0;
    for (const auto& [group, lines] : renderer.lines)
        for (const qdvRenderLine& line : lines)
            if (std::abs(line.start.y - 1) < 0.2f && std::abs(line.end.y - 1) < 0.2f)
                length += Length(line.end - line.start);
    EXPECT_GT(length, 95);
}

/// Upright nails stand beside its wall, and no level one may meet that.
TEST(RenderedBoards, HaveASmoothRimAroundAShallowLand)
{
    constexpr float kRadius = 5.5f;
    constexpr float kStep = 0.05f; // of the angle
    for (const auto& [precision, depth] : {std::pair(0.45f, 0.08f), {0.3f, 0.04f}, {0.3f, 0.1f}})
    {
        SCOPED_TRACE(depth / precision);
        MillingHost host({-8, -8, 0}, {8, 8, 6}, precision, VerifierUtil::QDV_FM_DEXELBLOCK);
        host.engine->SetTool(host.MakeEndMill(4, 20), 0);
        for (const float way : {kRadius - 2, 1.5f})
            for (float angle = 0; angle < 2 * std::numbers::pi_v<float>; angle += kStep)
                host.engine->Cut(host.At(way * std::cos(angle), way * std::sin(angle), 6 - depth),
                    host.At(way * std::cos(angle + kStep), way * std::sin(angle + kStep), 6 - depth));
        Renderer renderer;
        host.engine->Render(&renderer);
        float length = 0; // of the rim
        for (const auto& [group, lines] : renderer.lines)
            for (const qdvRenderLine& line : lines)
                if (line.start.z == 6 && line.end.z == 6 && std::hypot(line.start.x, line.start.y) < 7)
                {
                    EXPECT_NEAR(std::hypot(line.start.x, line.start.y), kRadius, 0.05f * precision);
                    length += Length(line.end - line.start);
                }
        EXPECT_NEAR(length, 2 * std::numbers::pi * kRadius, 0.2f);
        const auto isOnTop = [](const MillingHost::Point& place) { return place.z == 6; };
        for (const qdvRenderTriangle& triangle : renderer.triangles | std::views::values | std::views::join)
            for (const MillingHost::Point& normal : triangle.normals)
                EXPECT_TRUE(normal.z > 0.99999f || !std::ranges::all_of(triangle.positions, isOnTop)); // evenly lit
    }
}

/// Some nails meet it, others miss it.
TEST(RenderedBoards, ShowARebateThatIsNarrowerThanTheNailsDistance)
{
    constexpr float kTop = 6;
    for (const auto& [angle, width] : {std::pair(0.1f, 0.2f), {0.1f, 0.33f}, {0.6f, 0.2f}, {0.6f, 0.33f}})
    {
        SCOPED_TRACE(testing::Message() << angle << ' ' << width);
        MillingHost host({-12, -12, 0}, {12, 12, kTop}, 0.35f, VerifierUtil::QDV_FM_DEXELBLOCK);
        host.engine->SetTool(host.MakeEndMill(6, 20), 0);
        const MillingHost::Point along{std::cos(angle), std::sin(angle), 0};
        const MillingHost::Point across{-along.y, along.x, 0};
        for (const auto& [wall, height] : {std::pair(4 + width, kTop - 0.28f), {4.0f, 2.0f}})
        {
            const MillingHost::Point middle = across * (wall - 3) + MillingHost::Point{0, 0, height};
            host.engine->Cut({middle - along * 30.0f, {}}, {middle + along * 30.0f, {}});
        }
        Renderer renderer;
        host.engine->Render(&renderer);
        ExpectToShowTheStock(host, renderer, 0.05);
    }
}

/// A corner-rounding mill begins flatly there, and few nails meet the first of its facets.
TEST(RenderedBoards, HaveASmoothBorderBetweenAFaceAndARoundedEdge)
{
    constexpr auto kMetric = MillingHost::kMetric;
    constexpr float kRadius = 16;
    for (const auto& [precision, top] : {std::pair(0.5f, 20.0f), {0.8f, 20.0f}, {1.0f, 20.0f}, {1.2f, 20.0f},
             {0.5f, 19.15f}, {0.4f, 19.3f}}) // the last two are just above level nails
    {
        SCOPED_TRACE(precision);
        MillingHost host({-24, -24, 0}, {24, 24, 20}, precision, VerifierUtil::QDV_FM_DEXELBLOCK);
        host.engine->SetTool(host.MakeEndMill(60, 40), 2);
        host.engine->Cut(host.At(-90, 0, top), host.At(90, 0, top));
        host.engine->SetTool(host.MakeEndMill(10, 40), 0);
        MillCircle(host, 0, 0, 5, kRadius + 3 + 5);
        host.engine->SetTool(
            misc::MakeAutoPointer<cadcam::qdRadMill>(4, cadcam::MakeCylinderHolder(40, 30, kMetric), 40, 6,
                cadcam::MakeCylinderArbor(10, 5, kMetric), 3, cadcam::qdRadMill::Shoulder(10, 40, kMetric), kMetric),
            1);
        MillCircle(host, 0, 0, top - 3, kRadius + 3 + 2);
        Renderer renderer;
        host.engine->Render(&renderer);
        float length = 0;
        for (const auto& [group, lines] : renderer.lines)
            for (const qdvRenderLine& line : lines)
                if (line.start.z > top - 1 && std::hypot(line.start.x, line.start.y) < kRadius + 2)
                {
                    EXPECT_NEAR(std::hypot(line.start.x, line.start.y), kRadius, 0.25f * precision);
                    length += Length(line.end - line.start);
                }
        EXPECT_NEAR(length, 2 * std::numbers::pi * kRadius, 1);
    }
}

/// Along an edge that passes the nails askew.
TEST(RenderedBoards, HaveStraightBordersAlongASmallRounding)
{
    constexpr auto kMetric = MillingHost::kMetric;
    constexpr float kLength = 20;
    constexpr float kSlope = 0.19f;
    constexpr float kRadius = 0.5f;
    for (const float precision : {0.2f, 0.28f, 0.35f, 0.45f, 0.5f})
    {
        SCOPED_TRACE(precision);
        MillingHost host({0, 0, 0}, {kLength, 30, 6}, precision, VerifierUtil::QDV_FM_DEXELBLOCK);
        const auto cut = [&](float away, float z)
        {
            const float y = 8 - away * std::hypot(1.0f, kSlope);
            host.engine->Cut(host.At(-10, y - 10 * kSlope, z), host.At(kLength + 10, y + (kLength + 10) * kSlope, z));
        };
        host.engine->SetTool(host.MakeEndMill(6, 20), 0);
        cut(3, 2);
        host.engine->SetTool(misc::MakeAutoPointer<cadcam::qdRadMill>(2, cadcam::MakeCylinderHolder(40, 30, kMetric),
                                 40, 6, cadcam::MakeCylinderArbor(10, 5, kMetric), kRadius,
                                 cadcam::qdRadMill::Shoulder(10, 40, kMetric), kMetric),
            1);
        cut(1, 6 - kRadius);
        Renderer renderer;
        host.engine->Render(&renderer);
        float length = 0;
        for (const qdvRenderLine& line : renderer.lines | std::views::values | std::views::join)
            if (const float aside = (line.start.y - kSlope * line.start.x - 8) / std::hypot(1.0f, kSlope);
                line.start.z > 4 && std::abs(aside) < 1 && line.start.x > 1 && line.start.x < kLength - 1)
            {
                EXPECT_NEAR(aside, aside < kRadius / 2 ? 0 : kRadius, 0.07f * precision);
                length += std::max(std::min(line.end.x, kLength - 1) - std::max(line.start.x, 1.0f), 0.0f);
            }
        EXPECT_NEAR(length, 2 * (kLength - 2), 2 * precision);
    }
}

TEST(RenderedBoards, HaveNoEdgeInARoundingOfTwoNailDistances)
{
    constexpr auto kMetric = MillingHost::kMetric;
    MillingHost host({0, 0, 0}, {60, 30, 10}, 0.75f, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetTool(
        misc::MakeAutoPointer<cadcam::qdRadMill>(3, cadcam::MakeCylinderHolder(40, 30, kMetric), 40, 6,
            cadcam::MakeCylinderArbor(10, 5, kMetric), 1.5, cadcam::qdRadMill::Shoulder(10, 40, kMetric), kMetric),
        0);
    host.engine->Cut(host.At(-10, -1.5f, 8.5f), host.At(70, -1.5f, 8.5f));
    Renderer renderer;
    host.engine->Render(&renderer);
    const auto isInside = [](const auto& p) { return p.x > 1 && p.x < 59 && p.y > 0.2f && p.y < 1.3f && p.z < 9.8f; };
    EXPECT_EQ(renderer.MeasureLines({1, 0, 0}, isInside), 0);
}

/// It is two nail distances round, and was finished level by level in short steps.
TEST(RenderedBoards, HaveNoLinesInTheRoundEdgeOfATwistedBlade)
{
    constexpr float kStep = 3.14159265f / 60;
    for (const float turn : {0.02f, 0.04f, 0.13f})
    {
        const auto getPlace = [&](float around, float z)
        {
            const float up = (z - 14) / 60;
            const float x = (13 - 3 * up) * std::cos(around);
            const float y = (3.2f - 1.4f * up + 3 * std::sin(around)) * std::sin(around);
            const float twist = 0.6f * up + turn;
            return MillingHost::Point{
                x * std::cos(twist) - y * std::sin(twist), x * std::sin(twist) + y * std::cos(twist), z};
        };
        const auto getFrame = [&](int step, float z)
        {
            const float around = step * kStep;
            const MillingHost::Point way = Normalized(getPlace(around + 0.01f, z) - getPlace(around - 0.01f, z));
            return MillingHost::Frame(getPlace(around, z), MATH::Quaternion<float>::FromDirection({way.y, -way.x, 0}));
        };
        MillingHost host({-12, -9, 60}, {-6, -2, 69}, 0.15f, VerifierUtil::QDV_FM_DEXELBLOCK);
        host.engine->SetTool(MillingHost::MakeBallMill(6), 0);
        for (float z = 69; z > 59; z -= 0.4f)
            for (int i = 52; i < 68; ++i)
                host.engine->Cut(getFrame(i, z), getFrame(i + 1, z));
        Renderer renderer;
        host.engine->Render(&renderer);
        const auto isInside = [&](const auto& p)
        { return std::abs(p.z - 64.5f) < 4 && Length(p - getPlace(60 * kStep, p.z)) < 0.6f; };
        EXPECT_EQ(renderer.MeasureLines({0, 0, 1}, isInside), 0) << turn;
    }
}

/// Its levels leave low ribs, which nails meet here and there. In the second case a pocket behind the wall is as deep
/// as one of the rows of nails that do.
TEST(RenderedBoards, HaveSmoothDraftedWallsThatAreMilledInLevels)
{
    constexpr auto kMetric = MillingHost::kMetric;
    constexpr float kSlope = 0.105f;
    for (const float top : {11.32f, 11.24f})
    {
        SCOPED_TRACE(top);
        MillingHost host({0, 0, 0}, {12, 6, 12}, 0.24f, VerifierUtil::QDV_FM_DEXELBLOCK);
        host.engine->SetTool(
            misc::MakeAutoPointer<cadcam::qdBullMill>(8, cadcam::MakeCylinderHolder(40, 30, kMetric), 60, 40,
                cadcam::MakeCylinderArbor(8, 5, kMetric), 1, cadcam::qdBullMill::Shoulder(8, 60, kMetric), kMetric),
            0);
        for (float z = top; z > 1; z -= 0.6f)
            host.engine->Cut(host.At(kSlope * z + 3, -10, z), host.At(kSlope * z - 4.8f, 16, z));
        host.engine->SetTool(host.MakeEndMill(3, 40), 1);
        host.engine->Cut(host.At(8.5f, -10, 7.92f), host.At(8.5f, 16, 7.92f));
        Renderer renderer;
        host.engine->Render(&renderer);
        const auto isOnWall = [](const auto& p)
        { return p.x > 3 && p.x < 6 && p.y > 1 && p.y < 5 && p.z > 3 && p.z < 11; };
        EXPECT_EQ(renderer.MeasureLines({0, 1, 0}, isOnWall), 0);
        float farthest = 0;
        for (const qdvRenderTriangle& triangle : renderer.triangles | std::views::values | std::views::join)
            for (int i = 0; i < 3; ++i)
                if (isOnWall(triangle.positions[i]))
                    farthest = std::max(farthest, std::abs(triangle.normals[i].z - kSlope));
        EXPECT_LT(farthest, 0.04f);
    }
}

/// Also a single row of nails has a top or a floor between two walls.
TEST_P(RenderedSurfaces, KeepRibsAndSlotsThatAreAsThinAsANail)
{
    constexpr float kWidth = 0.75f;
    for (const bool isRib : {true, false})
    {
        SCOPED_TRACE(isRib ? "rib" : "slot");
        MillingHost host({0, 0, 0}, {40, 20, 10}, 0.5f, GetParam());
        host.engine->SetTool(host.MakeEndMill(isRib ? 6 : kWidth, 40), 0);
        for (const float y : {10 - 3 - kWidth / 2, 10 + 3 + kWidth / 2})
            host.engine->Cut(host.At(-10, isRib ? y : 10, 5), host.At(30, isRib ? y : 10, 5));
        Renderer renderer;
        host.engine->Render(&renderer);
        float area = 0;
        for (const auto& [group, triangles] : renderer.triangles)
            for (const qdvRenderTriangle& triangle : triangles)
                if (std::ranges::all_of(triangle.positions, [&](const MillingHost::Point& corner)
                        { return std::abs(corner.y - 10) < 1 && std::abs(corner.z - (isRib ? 10 : 5)) < 0.01f; }))
                    area += Length(Cross(triangle.positions[1] - triangle.positions[0],
                                triangle.positions[2] - triangle.positions[0])) /
                            2;
        EXPECT_NEAR(area, 30 * kWidth, 30 * 0.26f);
    }
}

/// Where two cuts meet, single nails end in the flank of the mill, which hardly touched them.
TEST_P(RenderedSurfaces, HaveNoSpecksWhereALeaningMillTurns)
{
    MillingHost host({0, 0, 0}, {80, 80, 20}, 0.5f, GetParam());
    host.engine->SetTool(host.MakeEndMill(16, 60), 0);
    const auto getPlace = [](float degrees)
    {
        const auto turn = MATH::Quaternion<float>::FromAxisAngle(degrees, {0, 0, 1});
        const auto lean = MATH::Quaternion<float>::FromAxisAngle(-20, {0, 1, 0});
        return MillingHost::Frame{turn.Rotate({38, 0, 12}), turn * lean};
    };
    for (float degrees = 0; degrees < 90; degrees += 5)
        host.engine->Cut(getPlace(degrees), getPlace(degrees + 5));
    Renderer renderer;
    host.engine->Render(&renderer);
    const auto isGround = [](const auto& p)
    { return std::abs(std::hypot(p.x, p.y) - 38) < 5 && std::min(p.x, p.y) > 10; };
    EXPECT_LT(renderer.MeasureLines({1, 0, 0}, isGround) + renderer.MeasureLines({0, 1, 0}, isGround), 4);
}

TEST_P(RenderedSurfaces, HaveEdgesWhereTheyTurnAsSharplyAsTheSettingSays)
{
    for (const auto& [degrees, hasEdge] : {std::pair(20.0f, false), {31.0f, true}, {45.0f, true}})
    {
        MillingHost host({0, 0, 0}, {60, 60, 30}, 1, GetParam());
        host.engine->SetTool(host.MakeEndMill(60, 60), 0);
        const auto tilt = MATH::Quaternion<float>::FromAxisAngle(degrees, {1, 0, 0});
        const auto along = tilt.Rotate({0, 1, 0}) * (tilt.Rotate({0, 1, 0}).z < 0 ? 25.0f : -25.0f);
        const MillingHost::Point ridge{0, 30, 30}; // a slope falls from there
        host.engine->Cut({ridge + along + MillingHost::Point{-40, 0, 0}, tilt},
            {ridge + along + MillingHost::Point{100, 0, 0}, tilt});
        host.engine->SetRenderOptions({.ShowColorEdges = false});
        Renderer renderer;
        host.engine->Render(&renderer);
        const float length = renderer.MeasureLines({1, 0, 0},
            [&](const auto& p) {
                return Length(p - MillingHost::Point{p.x, 30, 30}) < 2;
            });
        EXPECT_NEAR(length, hasEdge ? 60 : 0, 2) << degrees;
    }
}

TEST_P(RenderedSurfaces, DontShowMovesThatCameWithALoadedStock)
{
    const TemporaryFolder folder;
    const misc::qdstring file(folder.File("stock.qdst"));
    MillingHost first({0, 0, 0}, {80, 40, 20}, 1, GetParam());
    first.engine->SetTool(MillingHost::MakeEndMill(4, 40), 3);
    first.engine->Cut(first.At(-5, 20, 12), first.At(85, 20, 12));
    first.engine->SaveStock(file, nullptr);

    MillingHost host({0, 0, 0}, {10, 10, 10}, 1, GetParam());
    host.engine->SetMeshColor(0, 0, 1, 1);
    host.engine->LoadStock(file, nullptr);
    host.engine->SetTool(MillingHost::MakeEndMill(4, 40), 4);
    host.engine->Cut(host.At(40, -5, 12), host.At(40, 45, 12));
    Renderer renderer;
    host.engine->Render(&renderer);
    std::set<bool> looksUncut[2]; // the old slot and the new one
    for (const auto& [group, triangles] : renderer.triangles)
        for (const qdvRenderTriangle& triangle : triangles)
        {
            const auto middle = (triangle.positions[0] + triangle.positions[1] + triangle.positions[2]) / 3;
            const bool isFloor = std::ranges::all_of(
                triangle.positions, [](const MillingHost::Point& corner) { return std::abs(corner.z - 12) < 0.1f; });
            if (isFloor && (middle.x < 30 || std::abs(middle.y - 20) > 10))
                looksUncut[middle.x > 30].insert(triangle.colors[0].blue > 0.99f && triangle.colors[0].red < 0.01f);
        }
    EXPECT_EQ(looksUncut[0], std::set{true});
    EXPECT_EQ(looksUncut[1], std::set{false});
}

/// Copies what is only there during the call.
class MoveIdRenderer : public Renderer
{
public:
    void UpdateTriangles(std::uint32_t, const qdvRenderTriangle* all, std::size_t count,
        const VerifierUtil::qdvRenderAttributeArrays&) override
    {
        for (std::size_t i = 0; i < count; ++i)
            if (const std::int32_t* const moveIds = all[i].moveIds)
                ids.insert(moveIds, moveIds + 3);
            else
                hasOthers = true;
    }

    std::set<std::int32_t> ids;
    bool hasOthers = false;
};

/// What such nails know of the surface is its wall.
TEST(RenderedHeightFields, HaveWholeWallsBesideNailsThatACutHardlyReached)
{
    const auto cutHelix = [](MillingHost& host, float x)
    {
        host.engine->SetTool(host.MakeEndMill(6, 40), 0);
        host.engine->CircularSweepCut(host.At(x + 20, 30, 20), 900, {x, 30, 20}, {0, 0, 1}, -14, -8);
    };
    const auto cutTwistedFlank = [](MillingHost& host)
    {
        const auto lean = [](float x) -> MillingHost::Frame
        {
            const float angle = 0.1f + (x + 8) / 384;
            return {{x, 30 + 2 * std::sin(x / 12), 9},
                MATH::Quaternion<float>::FromDirection({0, std::sin(angle), std::cos(angle)})};
        };
        host.engine->SetTool(host.MakeEndMill(10, 60), 0);
        for (float x = -8; x < 80; x += 2)
            host.engine->Cut(lean(x), lean(x + 2));
    };
    std::vector<std::function<void(MillingHost&)>> cuts{cutTwistedFlank};
    for (const float x : {58.0f, 58.002f, 58.003f, 58.004f, 58.005f, 58.007f, 58.03f, 58.07f, 58.1f, 58.12f, 58.21f})
        cuts.push_back([&cutHelix, x](MillingHost& host) { cutHelix(host, x); });
    for (const auto& cut : cuts)
    {
        MillingHost host({0, 0, 0}, {70, 60, 20}, 0.25f);
        cut(host);
        Renderer renderer;
        host.engine->Render(&renderer);
        for (const auto& [group, triangles] : renderer.triangles)
            for (const qdvRenderTriangle& triangle : triangles)
            {
                const auto& [a, b, c] = triangle.positions;
                const auto face = Cross(b - a, c - a);
                if (std::max({a.z, b.z, c.z}) < 19 || std::abs(face.z) > 0.5f * Length(face) || Length(face) < 0.05f)
                    continue;
                for (const auto& corner : triangle.normals)
                    ASSERT_GT(Dot(corner, face), 0.3f * Length(face)) << "at " << a.x << ", " << a.y;
            }
    }
}

/// Its floor would end steeply beside the wall, but there is none below the stock.
TEST(RenderedHeightFields, HaveNoLinesDownBoresMilledOnAHelixThroughThem)
{
    MillingHost host({0, 0, 0}, {40, 40, 14}, 0.16f);
    host.engine->SetTool(host.MakeEndMill(12, 40), 0);
    host.engine->CircularSweepCut(host.At(24, 20, 14), 1716, {20, 20, 14}, {0, 0, 1}, -14.3f, 0);
    Renderer renderer;
    host.engine->Render(&renderer);
    const auto isOnWall = [](const auto& place)
    { return place.z > 3 && place.z < 13.9f && std::abs(std::hypot(place.x - 20, place.y - 20) - 10) < 1; };
    EXPECT_EQ(renderer.MeasureLines({0, 0, 1}, isOnWall), 0);
}

/// On the far side of a leaning mill it slopes, on the near one what hangs over is gone. Where one goes over into the
/// other, a steep surface lies between floor and top in one cell, beside the wall.
TEST(RenderedHeightFields, HaveNoLinesDownTheWallOfAPocketThatLeans)
{
    MillingHost host({0, 0, 0}, {40, 40, 14}, 0.13f);
    host.engine->SetTool(host.MakeEndMill(27, 60), 0);
    const MillingHost::Point axis = Normalized(MillingHost::Point{0, 1, 4});
    const auto lean = MATH::Quaternion<float>::FromDirection(axis);
    const MillingHost::Point floor{20, 20, 10};
    host.engine->Cut({floor + axis * 25, lean}, {floor, lean});
    Renderer renderer;
    host.engine->Render(&renderer);
    const auto isOnWall = [](const auto& place) { return place.y > 18 && place.z > 11 && place.z < 13.9f; };
    EXPECT_EQ(renderer.MeasureLines({0, 0, 1}, isOnWall), 0);
}

/// The slot's corner lies so near to a nail that no finer one shows both walls.
TEST(RenderedHeightFields, HaveNoLineDownARoundWallBelowASlotThatOpensInIt)
{
    MillingHost host({0, 0, 0}, {94, 94, 24}, 0.15f);
    host.engine->SetTool(host.MakeEndMill(12, 40), 0);
    MillCircle(host, 47, 47, -0.3f, 50);
    host.engine->SetTool(host.MakeEndMill(2.5, 40), 1);
    constexpr float kAngle = 19 * std::numbers::pi_v<float> / 18;
    const MillingHost::Point way{std::cos(kAngle), std::sin(kAngle), 0};
    const MillingHost::Point middle{47, 47, 6};
    host.engine->Cut({middle + way * 29, {}}, {middle + way * 47, {}});
    Renderer renderer;
    host.engine->Render(&renderer);
    const auto isBelowSlot = [](const auto& place) { return place.z > 0.1f && place.z < 5.9f; };
    EXPECT_EQ(renderer.MeasureLines({0, 0, 1}, isBelowSlot), 0);
}

/// As where an edge is rounded after its wall, and the two ways differ by their tolerance.
TEST(RenderedHeightFields, HaveNoLinesDownWallsThatLaterCutsTakeALittleDeeper)
{
    for (const float deeper : {0.0005f, 0.003f, 0.01f, 0.107f})
    {
        MillingHost host({0, 0, 0}, {60, 40, 22}, 0.22f);
        host.engine->SetTool(host.MakeEndMill(40, 60), 0);
        const MillingHost::Point way{48, 15, 0};
        const MillingHost::Point aside = Normalized(MillingHost::Point{15, -48, 0});
        for (const auto& [height, distance] : {std::pair(-0.3f, 20.115f), {14.0f, 20.115f - deeper}})
        {
            const MillingHost::Point middle = MillingHost::Point{30, 20, height} + aside * distance;
            host.engine->Cut({middle - way, {}}, {middle + way, {}});
        }
        Renderer renderer;
        host.engine->Render(&renderer);
        const auto isOnWall = [](const auto& place) { return place.x > 0.1f && place.x < 59.9f && place.y < 39; };
        EXPECT_EQ(renderer.MeasureLines({0, 0, 1}, isOnWall), 0) << deeper;
    }
}

/// Beside its middle, the mill's face leaves the floor as it stands at the end.
TEST(RenderedBoards, HaveNoLinesInTheFloorWhereAMillStopsOnItsWayAroundABar)
{
    MillingHost host({-21, -21, 0}, {21, 21, 44}, 0.22f, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetStockCylinder(44, 21, {}, {0, 0, 1}, {}, {});
    host.engine->SetTool(host.MakeEndMill(10, 60), 0);
    const MillingHost::Point middle{0, 0, 22};
    const auto stand = [&](float angle)
    {
        const MillingHost::Point out{std::cos(angle), std::sin(angle), 0};
        return MillingHost::Frame{middle + out * 10, MATH::Quaternion<float>::FromDirection(out)};
    };
    const MillingHost::Frame end = stand(-1.7f);
    host.engine->BufferedCut(stand(-2.05f), end);
    std::vector<VerifierUtil::VerificationResult> results;
    host.engine->SimulateBufferedCuts(results);
    Renderer renderer;
    host.engine->Render(&renderer);
    float length = 0;
    for (const auto& [group, lines] : renderer.lines)
        for (const qdvRenderLine& line : lines)
            if (line.start.x > end.position.x && cadcam::Length((line.start + line.end) / 2 - end.position) < 4.93f)
                length += cadcam::Length(line.end - line.start);
    EXPECT_EQ(length, 0);
}

/// It gets blunt where the two bores' walls touch, and meets no other line.
TEST(RenderedBoards, HaveAnEdgeWhereBoresCross)
{
    constexpr float kRadius = 4;
    MillingHost host({0, 0, 0}, {40, 40, 20}, 0.25f, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetTool(host.MakeEndMill(2 * kRadius, 60), 0);
    const auto alongY = MATH::Quaternion<float>::FromDirection({0, -1, 0});
    host.engine->Cut({{20, -1, 10}, alongY}, {{20, 41, 10}, alongY});
    const auto alongX = MATH::Quaternion<float>::FromDirection({-1, 0, 0});
    host.engine->Cut({{-1, 20, 10}, alongX}, {{41, 20, 10}, alongX});
    Renderer renderer;
    host.engine->Render(&renderer);
    float length = 0;
    for (const auto& [group, lines] : renderer.lines)
        for (const qdvRenderLine& line : lines)
            if (std::abs(line.start.x - 20) < kRadius + 1 && std::abs(line.start.y - 20) < kRadius + 1)
                length += Length(line.end - line.start);
    EXPECT_GT(length, 0.7f * 2 * 30.6f) << "of two ellipses";
}

/// Where a cut leaves the wall of another one little by little.
TEST(RenderedHeightFields, HaveNoLineAcrossAWallWhereAnotherCutMeetsItAtASmallAngle)
{
    for (const float aside : {0.0f, 0.07f, 0.16f})
    {
        MillingHost host({0, 0, 0}, {46, 40, 30}, 0.25f);
        host.engine->SetTool(host.MakeEndMill(10, 60), 0);
        host.engine->Cut(host.At(-10, 20 + aside, 20), host.At(60, 20 + aside, 20));
        host.engine->Cut(host.At(-37, 19.4f + aside, 8), host.At(83, 20.6f + aside, 8));
        Renderer renderer;
        host.engine->Render(&renderer);
        const auto isOnWall = [](const auto& place)
        { return place.x > 0.1f && place.x < 45.9f && std::abs(place.y - 20) < 6; };
        EXPECT_EQ(renderer.MeasureLines({0, 0, 1}, isOnWall), 0) << aside;
        EXPECT_EQ(renderer.CountBadEdges(), 0) << aside;
    }
}

/// The round end of the deeper cut leaves the slot's wall little by little.
TEST(RenderedHeightFields, HaveNoLinesUpTheWallsOfASlotWhereADeeperCutBegins)
{
    for (const MillingHost::Point& start : {MillingHost::Point{60, 20, 8}, {23, 20, 32}})
    {
        MillingHost host({0, 0, 0}, {46, 40, 30}, 0.25f);
        host.engine->SetTool(host.MakeEndMill(10, 60), 0);
        host.engine->Cut(host.At(-10, 20, 20), host.At(60, 20, 20));
        host.engine->Cut({start, {}}, host.At(23, 20, 8));
        Renderer renderer;
        host.engine->Render(&renderer);
        const auto isAboveStep = [](const auto& place)
        { return place.x > 0.1f && place.x < 45.9f && place.z > 20.1f && std::abs(place.y - 20) < 5.5f; };
        EXPECT_EQ(renderer.MeasureLines({0, 0, 1}, isAboveStep), 0) << start.x;
        EXPECT_EQ(renderer.CountBadEdges(), 0) << start.x;
    }
}

/// Of a picture that is made anew, each with its normal, as far as they lie to the right.
std::multiset<std::array<float, 6>> DrawCorners(const MillingHost& host, float left = -1)
{
    Renderer renderer;
    host.engine->ForceRedraw();
    host.engine->Render(&renderer);
    std::multiset<std::array<float, 6>> corners;
    for (const qdvRenderTriangle& triangle : renderer.triangles | std::views::values | std::views::join)
        for (const int i : {0, 1, 2})
            if (const auto& [place, normal] = std::tie(triangle.positions[i], triangle.normals[i]); place.x > left)
                corners.insert({place.x, place.y, place.z, normal.x, normal.y, normal.z});
    return corners;
}

/// Before anything is cut, and when a mill has taken less than a nail's distance all around.
TEST(RenderedHeightFields, StayTheSameWhereABallMillOnlyTouchesTheTop)
{
    const MillingHost host({0, 0, 0}, {24, 20, 10});
    host.engine->SetTool(MakeBallMill(2), 0);
    host.engine->Cut(host.At(25, 12, 7), host.At(-2.5f, 8, 7));
    const auto before = DrawCorners(host);
    host.engine->Cut(host.At(15, 14, 10), host.At(24, 1.5f, 10));
    EXPECT_EQ(DrawCorners(host), before);
}

/// Nails along X lead from one to the other.
TEST(RenderedBoards, StayTheSameFarFromACut)
{
    const MillingHost host({0, 0, 0}, {50, 40, 12}, 0.49f, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetTool(host.MakeEndMill(7, 30), 3);
    host.engine->Cut(host.At(12, 6, 10), host.At(32, 14, 10));
    host.engine->Cut(host.At(12, 7, 10), host.At(28, 22, 10));
    host.engine->SetTool(host.MakeEndMill(8, 30), 2);
    host.engine->Cut(host.At(47, 4, 10), host.At(53.2f, 16, 10));
    host.engine->Cut(host.At(47, 5, 10), host.At(35, 14, 10));
    host.engine->SetTool(host.MakeBallMill(8.7), 3);
    host.engine->Cut(host.At(37.1f, 17, 10), host.At(77, 12.2f, 10.01f));
    host.engine->SetTool(host.MakeBallMill(28), 0);
    host.engine->Cut(host.At(8, 13, 10), host.At(24, 25, 10));
    const auto before = DrawCorners(host, 30);
    host.engine->SetTool(host.MakeBallMill(10.43), 1);
    host.engine->Cut(host.At(7.5f, 16.9f, 9.95f), host.At(-19, 19.6f, 10));
    EXPECT_EQ(DrawCorners(host, 30), before);
}

TEST(RenderedHeightFields, AreAsRoundAsTheirStock)
{
    for (const float depth : {0.0f, 0.3f})
    {
        SCOPED_TRACE(depth);
        MillingHost host;
        host.engine->SetPrecision(1);
        host.engine->SetStockCylinder(30, 70, {5, 3, 0}, {0, 0, 1}, {}, {});
        host.engine->SetTool(host.MakeEndMill(10, 40), 0);
        if (depth > 0)
            MillCircle(host, 5, 3, -1, 75 - depth);
        Renderer renderer;
        host.engine->Render(&renderer);
        float length = 0;
        for (const auto& [group, lines] : renderer.lines)
            for (const qdvRenderLine& line : lines)
            {
                EXPECT_NEAR(std::hypot(line.start.x - 5, line.start.y - 3), 70 - depth, 0.03f);
                length += Length(line.end - line.start);
            }
        EXPECT_NEAR(length, 4 * std::numbers::pi * (70 - depth), 5) << "at the top and at the bottom";
    }
}

/// The ends of long walls tell where these stand, also in pieces of the picture that a cut there doesn't reach.
TEST(RenderedHeightFields, StayClosedWhereTheEndOfALongSlotIsWidened)
{
    MillingHost host({0, 0, 0}, {140, 60, 10}, 1);
    host.engine->SetTool(MillingHost::MakeEndMill(4, 20), 0);
    Renderer renderer;
    host.engine->Cut(host.At(-10, 30, 5), host.At(150, 30, 5));
    host.engine->Render(&renderer);
    host.engine->Cut(host.At(90, 31, 5), host.At(160, 31, 5));
    host.engine->Render(&renderer);
    EXPECT_EQ(renderer.CountBadEdges(), 0);
}

/// Finer nails show it, and cells side by side see others around the edge that they share.
TEST(RenderedHeightFields, StayClosedWhereARoundCornerIsFinishedInAnotherColor)
{
    MillingHost host({0, 0, 0}, {80, 60, 20}, 0.25f);
    const auto cutCorner = [&](float radius, float x, float y)
    {
        host.engine->Cut(host.At(x + radius, 30, 8), host.At(x + radius, y, 8));
        host.engine->CircularCut(host.At(x + radius, y, 8), host.At(x, y + radius, 8), {x, y, 8}, {0, 0, 1});
    };
    host.engine->SetTool(MillingHost::MakeEndMill(12, 60), 0);
    cutCorner(2.2f, 61.6f, 41.6f);
    host.engine->SetTool(MillingHost::MakeEndMill(10, 60), 1);
    cutCorner(3, 62, 42);
    Renderer renderer;
    host.engine->Render(&renderer);
    EXPECT_EQ(renderer.CountBadEdges(), 0);
    const auto isAside = [](const auto& p)
    {
        const float toBorder = std::hypot(p.x - 61.6f, p.y - 41.6f) - 8.2f;
        const float toWall = std::hypot(p.x - 62, p.y - 42) - 8;
        return p.x > 62 && p.y > 42 && p.z > 7.9f && p.z < 8.1f &&
               std::min(std::abs(toBorder), std::abs(toWall)) > 0.02f;
    };
    EXPECT_EQ(renderer.MeasureLines({1, 0, 0}, isAside) + renderer.MeasureLines({0, 1, 0}, isAside), 0);
}

/// Its deepest nails are level, as those on a floor between fillets.
TEST(RenderedHeightFields, ShowEngravingsOfABallMillRound)
{
    constexpr float kRadius = 0.5f;
    MillingHost host({0, 0, 0}, {20, 24, 5}, 0.4f);
    host.engine->SetTool(MakeBallMill(2 * kRadius), 0);
    host.engine->Cut(host.At(5, 11.99f, 4.6f), host.At(15, 12.01f, 4.6f));
    Renderer renderer;
    host.engine->Render(&renderer);
    int count = 0;
    for (const auto& [group, triangles] : renderer.triangles)
        for (const qdvRenderTriangle& triangle : triangles)
            for (const auto& [x, y, z] : triangle.positions)
                if (const float aside = std::abs(y - 12); aside < 0.45f && x > 6 && x < 14 && z > 1)
                {
                    EXPECT_NEAR(z, 4.6f + kRadius - std::sqrt(kRadius * kRadius - aside * aside), 0.1f) << y;
                    ++count;
                }
    EXPECT_GT(count, 0);
}

/// Few nails end in them, and each row of those at another place.
TEST(RenderedHeightFields, HaveRoundRimsAtTheEndsAndBendsOfEngravedStrokes)
{
    constexpr float kPrecision = 0.4f;
    constexpr std::array<MillingHost::Point, 4> kStroke{{{5, 5, 8.8f}, {5, 15, 8.8f}, {10, 15, 8.8f}, {14, 11, 8.8f}}};
    for (const float shift : {0.0f, 0.07f, 0.2f, 0.33f})
    {
        SCOPED_TRACE(shift);
        MillingHost host({0, 0, 0}, {20, 20, 10}, kPrecision);
        host.engine->SetTool(MakeBallMill(2), 0);
        const MillingHost::Point aside{shift, shift / 2, 0};
        for (std::size_t i = 1; i < kStroke.size(); ++i)
            host.engine->Cut({kStroke[i - 1] + aside, {}}, {kStroke[i] + aside, {}});
        Renderer renderer;
        host.engine->Render(&renderer);
        const auto getDistance = [&](const MillingHost::Point& place)
        {
            float least = std::numeric_limits<float>::infinity();
            for (std::size_t i = 1; i < kStroke.size(); ++i)
            {
                const MillingHost::Point way = kStroke[i] - kStroke[i - 1];
                const MillingHost::Point from = place - kStroke[i - 1] - aside;
                const float share = std::clamp(Dot(from, way) / Dot(way, way), 0.0f, 1.0f);
                least = std::min(least, std::hypot(from.x - way.x * share, from.y - way.y * share));
            }
            return least;
        };
        const auto isAside = [&](const MillingHost::Point& place)
        {
            const float aside = std::abs(getDistance(place) - 1);
            return place.z > 9.9f && aside > 0.2f * kPrecision && aside < 1;
        };
        EXPECT_LT(renderer.MeasureLines({1, 0, 0}, isAside), 1.5f * kPrecision);
    }
}

/// However little they reach over a row of nails.
TEST(RenderedHeightFields, HaveWholeRimsAtTheEndsOfNarrowStrokes)
{
    constexpr float kRim = 0.245f; // of a ball of 0.5 that goes 0.2 deep
    for (const float end : {2.03f, 2.035f, 2.04f, 2.045f})
    {
        SCOPED_TRACE(end);
        MillingHost host({0, 0, 0}, {8, 6, 5}, 0.15f);
        host.engine->SetTool(MakeBallMill(0.5), 0);
        host.engine->Cut({{4, 4, 4.8f}, {}}, {{4, end, 4.8f}, {}});
        Renderer renderer;
        host.engine->Render(&renderer);
        for (const qdvRenderLine& line : renderer.lines | std::views::values | std::views::join)
        {
            const float out = std::hypot(line.start.x - 4, line.start.y - end);
            EXPECT_FALSE(line.start.y < end && out < 1 && std::abs(out - kRim) > 0.02f) << out;
        }
    }
}

/// Where these reach over a row of nails their flanks are near the face, though deep below it.
TEST(RenderedHeightFields, HaveWholeRimsAtTheEndsOfSteepStrokes)
{
    constexpr auto kMetric = MillingHost::kMetric;
    constexpr float kEnd = 2.283f;
    MillingHost host({0, 0, 0}, {9, 8, 5}, 1);
    host.engine->SetTool(
        misc::MakeAutoPointer<cadcam::qdChamferMill>(0.2, cadcam::MakeCylinderHolder(40, 30, kMetric), 60, 12,
            cadcam::MakeCylinderArbor(8, 5, kMetric), 0, 30, 8, cadcam::qdCornerRadiusType::None, kMetric),
        0);
    host.engine->Cut({{4.5f, 6, 4.5f}, {}}, {{4.5f, kEnd, 4.5f}, {}});
    Renderer renderer;
    host.engine->Render(&renderer);
    float lowest = kEnd;
    for (const qdvRenderLine& line : renderer.lines | std::views::values | std::views::join)
        if (line.start.y > 1)
            lowest = std::min(lowest, line.start.y);
    EXPECT_NEAR(lowest, kEnd - 0.1f - 0.5f * std::numbers::inv_sqrt3_v<float>, 0.02f);
}

/// It is only two nails wide.
TEST(RenderedHeightFields, HaveNoEdgeAtTheFootOfAFillet)
{
    constexpr auto kMetric = MillingHost::kMetric;
    MillingHost host({0, 0, 0}, {60, 60, 15}, 1);
    host.engine->SetTool(
        misc::MakeAutoPointer<cadcam::qdBullMill>(10, cadcam::MakeCylinderHolder(40, 30, kMetric), 60, 45,
            cadcam::MakeCylinderArbor(10, 5, kMetric), 2, cadcam::qdBullMill::Shoulder(10, 60, kMetric), kMetric),
        0);
    for (const float y : {10.0f, 16.0f, 22.0f})
        host.engine->Cut(host.At(10, y, 8), host.At(50, y, 8));
    Renderer renderer;
    host.engine->Render(&renderer);
    EXPECT_EQ(
        renderer.MeasureLines({1, 0, 0}, [](const auto& p) { return p.z > 7 && p.z < 9 && p.x > 15 && p.x < 45; }), 0);
}

/// Some nails end in the fillet below, others on the floor beside it.
TEST(RenderedHeightFields, HaveRoundWallsAboveNarrowFillets)
{
    constexpr auto kMetric = MillingHost::kMetric;
    for (const float depth : {1.0f, 3.0f})
    {
        SCOPED_TRACE(depth);
        MillingHost host({0, 0, 0}, {50, 50, 10}, 1);
        host.engine->SetTool(
            misc::MakeAutoPointer<cadcam::qdBullMill>(8, cadcam::MakeCylinderHolder(40, 30, kMetric), 60, 45,
                cadcam::MakeCylinderArbor(8, 5, kMetric), 0.5, cadcam::qdBullMill::Shoulder(8, 60, kMetric), kMetric),
            0);
        MillCircle(host, 25.3f, 25.1f, 10 - depth, 8);
        Renderer renderer;
        host.engine->Render(&renderer);
        float length = 0;
        for (const auto& [group, lines] : renderer.lines)
            for (const qdvRenderLine& line : lines)
                if (const float radius = std::hypot(line.start.x - 25.3f, line.start.y - 25.1f);
                    line.start.z > 5 && radius < 15)
                {
                    length += Length(line.end - line.start);
                    EXPECT_NEAR(radius, radius < 8 ? 4 : 12, 0.11f);
                }
        EXPECT_NEAR(length, 2 * 3.14159265f * (12 + 4), 2) << "at the top; the fillet has no edges";
    }
}

/// Most of its turn is in the last nail distance.
TEST(RenderedHeightFields, ShadeAFilletAtARoundWallEvenly)
{
    constexpr auto kMetric = MillingHost::kMetric;
    constexpr float kRadius = 1.5f;
    MillingHost host({0, 0, 0}, {50, 50, 10}, 0.5f);
    host.engine->SetTool(
        misc::MakeAutoPointer<cadcam::qdBullMill>(8, cadcam::MakeCylinderHolder(40, 30, kMetric), 60, 45,
            cadcam::MakeCylinderArbor(8, 5, kMetric), kRadius, cadcam::qdBullMill::Shoulder(8, 60, kMetric), kMetric),
        0);
    MillCircle(host, 25, 25, 4, 8);
    Renderer renderer;
    host.engine->Render(&renderer);
    float area = 0;
    float error = 0;
    for (const auto& [group, triangles] : renderer.triangles)
        for (const qdvRenderTriangle& triangle : triangles)
        {
            const auto& [a, b, c] = triangle.positions;
            const auto middle = (a + b + c) / 3;
            const float share = 1 - (12 - std::hypot(middle.x - 25, middle.y - 25)) / kRadius;
            if (middle.z < 4 || middle.z > 4 + kRadius || share < 0 || share > 1)
                continue;
            const float size = Length(Cross(b - a, c - a));
            const auto& normals = triangle.normals;
            const float up = (normals[0].z + normals[1].z + normals[2].z) / 3;
            area += size;
            error += size * std::abs(up - std::sqrt(1 - share * share));
        }
    ASSERT_GT(area, 100);
    EXPECT_LT(error / area, 0.05f) << "though middles look less steep than the mean of the corners";
}

/// Slots end in it far above its foot, but below its middle.
TEST(RenderedHeightFields, LightAWallEvenlyBelowItsSlots)
{
    MillingHost host({0, 0, 0}, {40, 30, 30}, 0.2f);
    host.engine->SetTool(MillingHost::MakeEndMill(10, 60), 0);
    host.engine->Cut(host.At(-10, 5, 10), host.At(50, 5, 10));
    host.engine->SetTool(MillingHost::MakeEndMill(4, 60), 1);
    for (const float x : {11.0f, 18.0f, 25.0f})
        host.engine->Cut(host.At(x, 0, 18), host.At(x, 40, 18));
    Renderer renderer;
    host.engine->Render(&renderer);
    int count = 0;
    for (const auto& [group, triangles] : renderer.triangles)
        for (const qdvRenderTriangle& triangle : triangles)
        {
            const auto& [a, b, c] = triangle.positions;
            const MillingHost::Point across = Cross(b - a, c - a);
            if (std::abs(a.y - 10) > 0.2f || std::abs(a.x - 20) > 15 || -across.y < 0.9f * Length(across))
                continue;
            ++count;
            for (const auto& normal : triangle.normals)
                EXPECT_LT(normal.y, -0.999f) << triangle.positions[0].x;
        }
    EXPECT_GT(count, 5);
}

/// From one nail to the next one they rise by eight of their distances, or by more than all of the wall: then some
/// nails end in it, and others around don't. Ball mills leave them on levels, whose scallops lean by 3 degrees more or
/// less.
TEST(RenderedHeightFields, ShadeDraftedWallsEvenlyDownToTheirFillets)
{
    constexpr auto kMetric = MillingHost::kMetric;
    constexpr float kRadius = 1.5f;
    for (const auto& [draft, isOnLevels] : {std::pair(7.0f, false), {1.0f, false}, {7.0f, true}, {3.0f, true}})
    {
        SCOPED_TRACE(testing::Message() << draft << (isOnLevels ? " on levels" : ""));
        MillingHost host({0, 0, 0}, {40, 40, 16}, 0.4f);
        const float slope = std::tan(draft * std::numbers::pi_v<float> / 180);
        const auto taperMill =
            misc::MakeAutoPointer<cadcam::qdTaperMill>(5, cadcam::MakeCylinderHolder(40, 30, kMetric), 60, 50,
                cadcam::MakeCylinderArbor(5, 5, kMetric), kRadius, draft, cadcam::qdCornerRadiusType::Corner, kMetric);
        host.engine->SetTool(isOnLevels ? MakeBallMill(2 * kRadius) : taperMill, 0);
        for (float z = isOnLevels ? 15.7f : 4; z >= 4; z -= 0.15f)
            MillCircle(host, 20, 20, z, 12 + slope * (z - 4));
        Renderer renderer;
        host.engine->Render(&renderer);
        float area = 0;
        float error = 0;
        for (const auto& [group, triangles] : renderer.triangles)
            for (const qdvRenderTriangle& triangle : triangles)
            {
                const auto& [a, b, c] = triangle.positions;
                const auto middle = (a + b + c) / 3;
                const bool isOuterWall = std::abs(std::hypot(middle.x - 20, middle.y - 20) - 14.5f) < 2.5f;
                if (middle.z < 4.1f || middle.z > 15.9f || !isOuterWall)
                    continue;
                const float size = Length(Cross(b - a, c - a));
                const auto& normals = triangle.normals;
                const float up = (normals[0].z + normals[1].z + normals[2].z) / 3;
                area += size;
                const float ofFillet = (4 + kRadius - middle.z) / kRadius;
                error += size * std::abs(up - std::max(ofFillet, slope / std::hypot(slope, 1.0f)));
            }
        EXPECT_GT(area, 500);
        EXPECT_LT(error / area, 0.006f);
    }
}

/// A smaller ball mill goes along its foot again. The side of that tool meets what the lowest level has left.
TEST(RenderedHeightFields, HaveExactBordersBetweenColorsOnADraftedWall)
{
    constexpr float kLength = 30;
    constexpr float kFloor = 1;
    constexpr float kRadius = 5;
    constexpr float kSmallRadius = 3;
    for (const auto& [draft, slope] :
        {std::pair(0.105f, 0.0f), {0.105f, 0.03f}, {0.105f, 0.7f}, {0.0175f, 0.0f}, {0.0175f, 0.03f}})
    {
        SCOPED_TRACE(testing::Message() << draft << ' ' << slope);
        const auto getDistance = [&](float radius)
        { return radius * (std::hypot(1.0f, draft) - draft); }; // from the foot
        const float beside = getDistance(kRadius) - getDistance(kSmallRadius) + kSmallRadius;
        const float border = kFloor + kRadius - std::sqrt(kRadius * kRadius - beside * beside);
        MillingHost host({0, 0, 0}, {kLength, 40, 14}, 0.28f);
        const auto cut = [&](float radius, float z)
        {
            const float y =
                35 - kLength * slope + (draft * (z - kFloor) - getDistance(radius)) * std::hypot(1.0f, slope);
            host.engine->Cut(host.At(-10, y - 10 * slope, z), host.At(kLength + 10, y + (kLength + 10) * slope, z));
        };
        host.engine->SetTool(MakeBallMill(2 * kRadius), 0);
        for (float z = 13; z >= kFloor; z -= 0.5f)
            cut(kRadius, z);
        host.engine->SetTool(MakeBallMill(2 * kSmallRadius), 1);
        cut(kSmallRadius, kFloor);
        Renderer renderer;
        host.engine->Render(&renderer);
        float length = 0;
        for (const qdvRenderLine& line : renderer.lines | std::views::values | std::views::join)
            if (const auto middle = (line.start + line.end) / 2; middle.x > 1 && middle.x < kLength - 1 &&
                                                                 middle.z > kFloor + 1.5f && middle.z < 12 &&
                                                                 middle.y > 33 - (kLength - middle.x) * slope)
            {
                EXPECT_NEAR(middle.z, border, 0.08f);
                length += std::abs(line.end.x - line.start.x);
            }
        EXPECT_NEAR(length, kLength - 2, 1);
    }
}

/// They meet at 12 degrees, and all nails of a row end in the same one.
TEST(RenderedHeightFields, LightASteepSlopeEvenlyWhosePassesRunAlongIt)
{
    const MillingHost::Point slope = Normalized(MillingHost::Point{0, -2.2f, 1});
    for (const auto& [diameter, step, likeness] : {std::tuple(8.0, 0.35f, 0.999f), {3.4, 0.27f, 0.995f}})
    {
        MillingHost host({0, 0, 0}, {6, 12, 24}, 0.17f);
        host.engine->SetTool(MakeBallMill(diameter), 0);
        for (float y = -4; y < 14; y += step)
            host.engine->Cut(host.At(-5, y, 2.2f * y), host.At(11, y, 2.2f * y));
        Renderer renderer;
        host.engine->Render(&renderer);
        int count = 0;
        for (const auto& [group, triangles] : renderer.triangles)
            for (const qdvRenderTriangle& triangle : triangles)
                for (int i = 0; i < 3; ++i)
                    if (const auto& [x, y, z] = triangle.positions[i];
                        std::min(x, y) > 1 && x < 5 && y < 11 && z > 2 && z < 22)
                    {
                        ++count;
                        EXPECT_GT(Dot(triangle.normals[i], slope), likeness) << y;
                    }
        EXPECT_GT(count, 10);
    }
}

/// Programs follow them within a tolerance, so each level wavers in its own way, and few nails end near the rim.
TEST(RenderedHeightFields, LightSteepWallsEvenlyUpToTheirRims)
{
    constexpr float kDraft = 0.14f;
    constexpr float kWaver = 0.01f;
    MillingHost host({0, 0, 0}, {24, 14, 10}, 0.2f);
    const MillingHost::Point along{std::cos(0.15f), std::sin(0.15f), 0};
    const MillingHost::Point wall = Normalized(MillingHost::Point{along.y, -along.x, kDraft});
    host.engine->SetTool(MakeBallMill(3), 0);
    int stop = 0;
    for (float z = 9.9f; z > 3; z -= 0.22f)
        for (float way = -4; way < 28; way += 0.7f, ++stop)
        {
            const auto get = [&](float share, int number)
            {
                const float out = kDraft * z + kWaver * static_cast<float>(number * number % 7 - 3) / 3;
                return MillingHost::Point{0, 7, z} + along * share + MillingHost::Point{-along.y, along.x, 0} * out;
            };
            const auto from = get(way, stop);
            const auto to = get(way + 0.7f, stop + 1);
            host.engine->Cut(host.At(from.x, from.y, from.z), host.At(to.x, to.y, to.z));
        }
    Renderer renderer;
    host.engine->Render(&renderer);
    int count = 0;
    float error = 0;
    for (const qdvRenderTriangle& triangle : renderer.triangles | std::views::values | std::views::join)
        for (int i = 0; i < 3; ++i)
            if (const auto& [x, y, z] = triangle.positions[i];
                x > 3 && x < 21 && z > 7 && Dot(triangle.normals[i], wall) > 0.8f)
            {
                ++count;
                error += std::abs(Dot(triangle.normals[i], along));
            }
    ASSERT_GT(count, 500);
    EXPECT_LT(error / static_cast<float>(count), 0.004f);
}

/// Nails lie far above each other there, and each ends somewhere in a scallop.
TEST(RenderedHeightFields, LightDraftedWallsEvenlyUpToTheirRoundedEdges)
{
    constexpr float kDraft = 0.105f;
    constexpr float kRadius = 5; // of the mill, and of the edge
    constexpr float kMiddle = 15;
    MillingHost host({0, 0, 0}, {40, 30, 20}, 0.28f);
    const MillingHost::Point along{std::cos(0.3f), std::sin(0.3f), 0};
    const MillingHost::Point out{along.y, -along.x, 0};
    const MillingHost::Point edge{20, 18, kMiddle};
    const auto cut = [&](float outwards, float up)
    {
        const MillingHost::Point tip = edge + out * outwards + MillingHost::Point{0, 0, up - kRadius};
        host.engine->Cut({tip - along * 40, {}}, {tip + along * 40, {}});
    };
    host.engine->SetTool(MakeBallMill(2 * kRadius), 0);
    const float last = std::numbers::pi_v<float> / 2 - kDraft;
    for (int i = 0; i <= 14; ++i)
        cut(2 * kRadius * std::sin(last * i / 14), 2 * kRadius * std::cos(last * i / 14));
    for (float down = 0.5f; down < 14; down += 0.5f)
        cut(2 * kRadius * std::sin(last) + down * std::tan(kDraft), 2 * kRadius * std::cos(last) - down);
    Renderer renderer;
    host.engine->Render(&renderer);
    int count = 0;
    float worst = 0;
    for (const qdvRenderTriangle& triangle : renderer.triangles | std::views::values | std::views::join)
        for (int i = 0; i < 3; ++i)
        {
            const MillingHost::Point place = triangle.positions[i];
            if (std::abs(Dot(place - edge, along)) > 12 || place.z < 8 || place.z > 18.5f)
                continue;
            const float rise = std::max((place.z - kMiddle) / kRadius, std::sin(kDraft));
            const auto ideal = out * std::sqrt(1 - rise * rise) + MillingHost::Point{0, 0, rise};
            ++count;
            worst = std::max(worst, Length(triangle.normals[i] - ideal));
        }
    ASSERT_GT(count, 1000);
    EXPECT_LT(worst, 0.07f);
}

/// What a program doesn't follow exactly bevels the rim here and there, no wider than two nails are apart.
TEST(RenderedHeightFields, LightSteepWallsEvenlyBelowNarrowBevels)
{
    constexpr float kRadius = 3;
    constexpr float kDraft = 0.14f;
    constexpr float kTop = 10;
    MillingHost host({0, 0, 0}, {30, 14, kTop}, 0.2f);
    const MillingHost::Point along{std::cos(0.15f), std::sin(0.15f), 0};
    const MillingHost::Point out{along.y, -along.x, 0};
    const MillingHost::Point wall = Normalized(out + MillingHost::Point{0, 0, kDraft});
    const auto mill = [&](const MillingHost::Point& place, const MillingHost::Point& normal, float depth)
    {
        const MillingHost::Point tip = place + normal * (kRadius - depth) - MillingHost::Point{0, 0, kRadius};
        host.engine->Cut({tip - along * 4, {}}, {tip + along * 34, {}});
    };
    const MillingHost::Point rim{0, 7, kTop};
    host.engine->SetTool(MakeBallMill(2 * kRadius), 0);
    for (float depth = 0.1f; depth < 7; depth += 0.2f)
        mill(rim + out * (kDraft * depth) - MillingHost::Point{0, 0, depth}, wall, 0);
    for (float x = 2; x < 28; x += 3)
    {
        const MillingHost::Point bevel = Normalized(out + MillingHost::Point{0, 0, 1});
        const auto tip = rim + along * x + bevel * (kRadius - 0.06f) - MillingHost::Point{0, 0, kRadius};
        host.engine->Cut({tip, {}}, {tip + along * 1.5f, {}});
    }
    Renderer renderer;
    host.engine->Render(&renderer);
    float area = 0; // of what is lit as a bevel
    for (const qdvRenderTriangle& triangle : renderer.triangles | std::views::values | std::views::join)
    {
        const auto& [a, b, c] = triangle.positions;
        const auto isOnBevel = [&](const auto& normal) { return normal.z < 0.99f && Dot(normal, wall) < 0.97f; };
        if (const auto middle = (a + b + c) / 3; middle.x > 2 && middle.x < 28 && middle.z > 8)
            area += Length(Cross(b - a, c - a)) / 6 *
                    static_cast<float>(std::ranges::count_if(triangle.normals, isOnBevel));
    }
    EXPECT_LT(area, 3) << "as wide as it is";
}

/// They are as wide as three nails' distances, and end in upright walls.
TEST(RenderedHeightFields, LightRoundFilletsWithoutTeeth)
{
    constexpr auto kMetric = MillingHost::kMetric;
    MillingHost host({0, 0, 0}, {50, 50, 16}, 1);
    host.engine->SetTool(
        misc::MakeAutoPointer<cadcam::qdBullMill>(12, cadcam::MakeCylinderHolder(40, 30, kMetric), 60, 45,
            cadcam::MakeCylinderArbor(12, 5, kMetric), 3, cadcam::qdBullMill::Shoulder(12, 60, kMetric), kMetric),
        0);
    MillCircle(host, 25, 25, 4, 12);
    Renderer renderer;
    host.engine->Render(&renderer);
    int count = 0;
    float worst = 0;
    for (const auto& [group, triangles] : renderer.triangles)
        for (const qdvRenderTriangle& triangle : triangles)
            for (int i = 0; i < 3; ++i)
            {
                const MillingHost::Point& place = triangle.positions[i];
                const MillingHost::Point out = Normalized(MillingHost::Point{place.x - 25, place.y - 25, 0});
                const MillingHost::Point middle = MillingHost::Point{25, 25, 7} + out * 15;
                if (place.z < 4 || place.z > 6.9f || std::abs(Dot(place - middle, out) - 2) > 1.5f)
                    continue;
                ++count;
                worst = std::max(worst, Length(triangle.normals[i] - Normalized(middle - place)));
            }
    ASSERT_GT(count, 300);
    EXPECT_LT(worst, 0.1f);
}

/// They turn less than pictures show with a line.
TEST(RenderedHeightFields, LightBothSidesOfAMitreEvenly)
{
    constexpr auto kMetric = MillingHost::kMetric;
    constexpr float kSlope = 15 * std::numbers::pi_v<float> / 180;
    MillingHost host({0, 0, 0}, {30, 30, 10}, 0.4f);
    host.engine->SetTool(
        misc::MakeAutoPointer<cadcam::qdChamferMill>(2, cadcam::MakeCylinderHolder(40, 30, kMetric), 60, 12,
            cadcam::MakeCylinderArbor(10, 5, kMetric), 0, 75, 30, cadcam::qdCornerRadiusType::None, kMetric),
        0);
    host.engine->Cut(host.At(1, 29, 6), host.At(1, 1, 6));
    host.engine->Cut(host.At(1, 1, 6), host.At(29, 1, 6));
    Renderer renderer;
    host.engine->Render(&renderer);
    float area = 0;
    float error = 0;
    for (const qdvRenderTriangle& triangle : renderer.triangles | std::views::values | std::views::join)
    {
        const auto& [a, b, c] = triangle.positions;
        const auto middle = (a + b + c) / 3;
        if (std::min(middle.x, middle.y) < 3 || std::max(middle.x, middle.y) > 14 || middle.z < 6)
            continue;
        const float fall = -std::sin(kSlope);
        const bool isLeft = middle.x < middle.y;
        const MillingHost::Point ideal{isLeft ? fall : 0, isLeft ? 0 : fall, std::cos(kSlope)};
        const float size = Length(Cross(b - a, c - a)) / 2;
        area += size;
        for (const auto& normal : triangle.normals)
            error += size * Length(normal - ideal) / 3;
    }
    EXPECT_GT(area, 115);
    EXPECT_LT(error / area, 1e-3f);
}

/// Some of their nails have others of the same wall on one side only.
TEST(RenderedHeightFields, LightRoundDraftedWallsWithoutStreaks)
{
    constexpr auto kMetric = MillingHost::kMetric;
    constexpr float kDraft = 3 * std::numbers::pi_v<float> / 180;
    MillingHost host({0, 0, 0}, {40, 40, 16}, 1);
    host.engine->SetTool(
        misc::MakeAutoPointer<cadcam::qdTaperMill>(5, cadcam::MakeCylinderHolder(40, 30, kMetric), 60, 50,
            cadcam::MakeCylinderArbor(5, 5, kMetric), 0, 3, cadcam::qdCornerRadiusType::Corner, kMetric),
        0);
    MillCircle(host, 20, 20, 4, 12);
    Renderer renderer;
    host.engine->Render(&renderer);
    float area = 0;
    float worst = 0;
    for (const auto& [group, triangles] : renderer.triangles)
        for (const qdvRenderTriangle& triangle : triangles)
        {
            const auto& [a, b, c] = triangle.positions;
            const auto middle = (a + b + c) / 3;
            const float radius = std::hypot(middle.x - 20, middle.y - 20);
            if (middle.z < 4.1f || middle.z > 15.9f || radius < 12 || radius > 16)
                continue;
            area += Length(Cross(b - a, c - a)) / 2;
            for (int i = 0; i < 3; ++i)
            {
                const auto beside = triangle.positions[i] - decltype(middle){20, 20, 0};
                const auto inwards = Normalized(decltype(middle){-beside.x, -beside.y, 0});
                const auto ideal = inwards * std::cos(kDraft) + decltype(middle){0, 0, std::sin(kDraft)};
                worst = std::max(worst, Length(triangle.normals[i] - ideal));
            }
        }
    EXPECT_GT(area, 900);
    EXPECT_LT(worst, 0.1f);
}

/// Nails end in the middle or at the rim of a scallop, as it happens, but all of these look towards the middle.
TEST(RenderedHeightFields, LightRoundDraftedWallsOnLevelsTowardsTheirMiddle)
{
    MillingHost host({0, 0, 0}, {40, 40, 14}, 0.16f);
    host.engine->SetTool(MakeBallMill(6), 0);
    for (float z = 14; z >= 3; z -= 0.35f)
        MillCircle(host, 20, 20, z, 12 + 0.035f * (z - 3));
    Renderer renderer;
    host.engine->Render(&renderer);
    int count = 0;
    for (const auto& [group, triangles] : renderer.triangles)
        for (const qdvRenderTriangle& triangle : triangles)
            for (int i = 0; i < 3; ++i)
            {
                const auto& [x, y, z] = triangle.positions[i];
                const auto& normal = triangle.normals[i];
                if (z < 7 || z > 13.5f || std::abs(std::hypot(x - 20, y - 20) - 15) > 1)
                    continue;
                ++count;
                EXPECT_NEAR((normal.x * (y - 20) - normal.y * (x - 20)) / 15, 0, 0.06f) << x << " " << y << " " << z;
            }
    EXPECT_GT(count, 100);
}

/// Nails end anywhere in the scallops, which turn by up to 13 degrees to each side. On reliefs only some rows
/// are level.
TEST(RenderedHeightFields, LightSteepSlopesMilledInRowsEvenly)
{
    constexpr float kRadius = 1.5f;
    for (const auto& [slope, step, rise] :
        {std::array{1.5f, 0.28f, 0.0f}, {2, 0.28f, 0}, {2.25f, 0.28f, 0}, {2.4f, 0.28f, 0}, {3, 0.18f, 0.01f}})
    {
        SCOPED_TRACE(slope);
        MillingHost host({0, 0, 0}, {6, 8, 18}, 0.17f);
        host.engine->SetTool(MakeBallMill(2 * kRadius), 0);
        const float length = std::hypot(slope, 1.0f);
        int row = 0;
        for (float y = -1; y < 9; y += step)
        {
            const float z = std::max(2 + slope * (y - 2) + kRadius * (length - 1), 1.0f);
            host.engine->Cut(host.At(-3, y, z), host.At(9, y, row++ % 4 == 0 ? z : z + rise));
        }
        Renderer renderer;
        host.engine->Render(&renderer);
        int count = 0;
        int strayed = 0;
        for (const auto& [group, triangles] : renderer.triangles)
            for (const qdvRenderTriangle& triangle : triangles)
                for (int i = 0; i < 3; ++i)
                {
                    const auto& [x, y, z] = triangle.positions[i];
                    const auto& normal = triangle.normals[i];
                    if (z < 4 || y > 7 || x < 1 || x > 5 || normal.z < 0.1f)
                        continue;
                    ++count;
                    strayed += Length(normal - MillingHost::Point(0, -slope, 1) / length) >= 0.06f;
                }
        EXPECT_GT(count, 100);
        EXPECT_LE(strayed, slope > 2.3f ? count / 10 : 0); // there, scallops meet as sharply as edges
    }
}

/// Nails then meet the ridges between the rows from all sides.
TEST(RenderedHeightFields, LightSteepSlopesMilledInSlantingRowsEvenly)
{
    const MillingHost::Point normal = Normalized(MillingHost::Point(0.5f, -0.8f, 0.34f));
    for (const float angle : {0.5f, 0.8f, 1.1f})
    {
        SCOPED_TRACE(angle);
        MillingHost host({0, 0, 0}, {5, 5, 24}, 0.18f);
        host.engine->SetTool(MakeBallMill(2), 0);
        const auto getPlace = [&](float along, float aside)
        {
            const float x = std::cos(angle) * along - std::sin(angle) * aside;
            const float y = std::sin(angle) * along + std::cos(angle) * aside;
            return host.At(2.5f + x, 2.5f + y, 11 + (1 - normal.x * x - normal.y * y) / normal.z);
        };
        for (float aside = 4.5f; aside > -4.5f; aside -= 0.22f)
            host.engine->Cut(getPlace(-5, aside), getPlace(5, aside));
        Renderer renderer;
        host.engine->Render(&renderer);
        int count = 0;
        int strayed = 0;
        for (const qdvRenderTriangle& triangle : renderer.triangles | std::views::values | std::views::join)
            for (int i = 0; i < 3; ++i)
            {
                const auto& [x, y, z] = triangle.positions[i];
                if (std::max(std::abs(x - 2.5f), std::abs(y - 2.5f)) > 1.5f || z < 3 || z > 21)
                    continue;
                ++count;
                strayed += Length(triangle.normals[i] - normal) > 0.06f;
            }
        EXPECT_EQ(strayed, 0);
    }
}

/// The passes shift along it as those of a spiral do, so that they meet at edges in some places only, or in low walls.
TEST(RenderedHeightFields, HaveNoLinesBetweenPassesAtTheSteepFootOfARoundBead)
{
    constexpr float kRadius = 3;
    constexpr float kBead = 10;
    MillingHost host({0, 0, 0}, {40, 20, 14}, 0.27f);
    host.engine->SetTool(MakeBallMill(2 * kRadius), 0);
    const auto getPlace = [&](float x, float row)
    {
        const float y = row + x / 80;
        const float square = (kBead + kRadius) * (kBead + kRadius) - y * y;
        return host.At(x, y, std::sqrt(std::max(square, kRadius * kRadius)));
    };
    for (float row = -1; row < 24; row += 0.5f)
        for (float x = -4; x < 44; x += 4)
            host.engine->Cut(getPlace(x, row), getPlace(x + 4, row));
    Renderer renderer;
    host.engine->Render(&renderer);
    const auto isOnFlank = [](const MillingHost::Point& place)
    { return place.x > 1 && place.x < 39 && place.y > 1 && place.y < 19 && place.z > 1; };
    EXPECT_EQ(renderer.MeasureLines({1, 0, 0}, isOnFlank), 0);
}

/// The fillet is one to three nails wide, and its floor isn't level.
TEST(RenderedHeightFields, HaveStraightRimsAboveTheFilletsOfRamps)
{
    constexpr auto kMetric = MillingHost::kMetric;
    for (const float precision : {0.3f, 0.5f, 1.0f})
    {
        SCOPED_TRACE(precision);
        MillingHost host({0, 0, 0}, {80, 24, 20}, precision);
        host.engine->SetTool(
            misc::MakeAutoPointer<cadcam::qdBullMill>(10, cadcam::MakeCylinderHolder(40, 30, kMetric), 60, 45,
                cadcam::MakeCylinderArbor(10, 5, kMetric), 1, cadcam::qdBullMill::Shoulder(10, 60, kMetric), kMetric),
            0);
        host.engine->Cut(host.At(10, 10, 19), host.At(70, 12, 12));
        Renderer renderer;
        host.engine->Render(&renderer);
        float length = 0;
        for (const auto& [group, lines] : renderer.lines)
            for (const qdvRenderLine& line : lines)
                if (line.start.z > 19.9f && line.end.z > 19.9f && line.start.x > 20 && line.start.x < 60 &&
                    std::abs(line.start.y - 11) < 8)
                {
                    length += Length(line.end - line.start);
                    const float aside = std::abs(line.start.y - 10 - (line.start.x - 10) / 30);
                    EXPECT_NEAR(aside, 5, 0.2f * precision) << line.start.x;
                }
        EXPECT_NEAR(length, 80, 4);
    }
}

/// The floor of a helical ramp bends up so sharply beside its walls that it may look like a fillet there. Where it
/// ends, one nail stands between the wall above and that to the floor.
TEST(RenderedHeightFields, HaveRoundRimsAboveHelicalRamps)
{
    MillingHost host({0, 0, 0}, {64, 70, 22}, 0.4f);
    host.engine->SetTool(host.MakeEndMill(12, 60), 0);
    const auto getPlace = [&](int step)
    {
        const float angle = static_cast<float>(step) * std::numbers::pi_v<float> / 36;
        return host.At(32 + 16 * std::cos(angle), 35 + 16 * std::sin(angle), 22 - static_cast<float>(step) * 7 / 72);
    };
    for (int step = 0; step < 144; ++step)
        host.engine->Cut(getPlace(step), getPlace(step + 1));
    Renderer renderer;
    host.engine->Render(&renderer);
    int count = 0;
    for (const auto& [group, lines] : renderer.lines)
        for (const auto& [x, y, z] : lines | std::views::transform(&qdvRenderLine::start))
            if (const float radius = std::hypot(x - 32, y - 35); z > 21.9f && radius < 24)
            {
                EXPECT_NEAR(radius, radius < 16 ? 10 : 22, 0.13f) << x << " " << y;
                ++count;
            }
    EXPECT_GT(count, 300);
}

/// The floor of a slot rises next to its walls while the mill goes down, and leads upright into them.
TEST(RenderedHeightFields, HaveEdgesAtTheFootOfTheWallsOfRamps)
{
    for (const float fall : {0.05f, 1.0f, 4.0f, 16.0f})
        for (const float aside : {0.0f, 7.0f})
        {
            SCOPED_TRACE(testing::Message() << fall << " " << aside);
            MillingHost host({0, 0, 0}, {80, 40, 20}, 0.3f);
            host.engine->SetTool(host.MakeEndMill(10, 40), 0);
            host.engine->Cut(host.At(10, 15, 18), host.At(70, 15 + aside, 18 - fall));
            Renderer renderer;
            host.engine->Render(&renderer);
            const auto isAtFoot = [](const auto& p) { return p.z > 1 && p.z < 19 && p.x > 20 && p.x < 60; };
            EXPECT_NEAR(renderer.MeasureLines({1, 0, 0}, isAtFoot), 80, 2);
        }
}

/// Nearly upright surfaces don't show at which height they end beside a wall whose place is hardly known.
TEST(RenderedHeightFields, HaveStraightBordersBetweenWallsAndRoundedEdges)
{
    MillingHost host({0, 0, 0}, {60, 30, 18}, 0.4f);
    host.engine->SetTool(MillingHost::MakeEndMill(10, 60), 0);
    host.engine->SetToolColor(1, 0, 0, 1);
    host.engine->Cut(host.At(10, 3, 4), host.At(50, 3, 4));
    host.engine->SetTool(MillingHost::MakeBallMill(6), 1);
    host.engine->SetToolColor(0, 1, 0, 1);
    for (int i = 0; i <= 20; ++i)
    {
        const double angle = i * std::numbers::pi / 40;
        const auto y = static_cast<float>(13 - 8 * std::sin(angle));
        const auto z = static_cast<float>(5 + 8 * std::cos(angle));
        host.engine->Cut(host.At(10, y, z), host.At(50, y, z));
    }
    Renderer renderer;
    host.engine->Render(&renderer);
    float length = 0;
    for (const auto& [group, lines] : renderer.lines)
        for (const qdvRenderLine& line : lines)
            if (std::abs(line.start.x - 30) < 15 && std::abs(line.start.y - 8) < 0.4f && std::abs(line.start.z - 7) < 2)
            {
                length += Length(line.end - line.start);
                EXPECT_NEAR(line.start.z, 8, 0.3f) << line.start.x;
            }
    EXPECT_NEAR(length, 30, 2);
}

/// Its edge is rounded by passes of a ball mill, whose last one leaves a hollow above the wall.
TEST(RenderedHeightFields, HaveSmoothRoundingsAndStraightGroovesOnSteepWallsOnLevels)
{
    constexpr auto kMetric = MillingHost::kMetric;
    constexpr float kDraft = 0.105f;
    constexpr float kLastPass = 1.44f; // its angle on the rounding
    MillingHost host({0, 0, 0}, {50, 40, 24}, 0.3f);
    const MillingHost::Point along{std::cos(0.4f), std::sin(0.4f), 0};
    const MillingHost::Point out{along.y, -along.x, 0};
    const auto getPlace = [&](float aside, float outwards, float z) {
        return MillingHost::Point{25, 22, z} + along * aside + out * outwards;
    };
    const auto cut = [&](const MillingHost::Point& from, const MillingHost::Point& to)
    { host.engine->Cut(host.At(from.x, from.y, from.z), host.At(to.x, to.y, to.z)); };
    host.engine->SetTool(
        misc::MakeAutoPointer<cadcam::qdBullMill>(10, cadcam::MakeCylinderHolder(40, 30, kMetric), 60, 40,
            cadcam::MakeCylinderArbor(10, 5, kMetric), 1, cadcam::qdBullMill::Shoulder(10, 60, kMetric), kMetric),
        0);
    host.engine->SetToolColor(1, 0, 0, 1);
    for (float z = 19.5f; z > 4; z -= 0.5f)
        for (const float outwards : {19, 12, 5})
            cut(getPlace(-40, (24 - z) * kDraft + outwards, z), getPlace(40, (24 - z) * kDraft + outwards, z));
    host.engine->SetTool(MakeBallMill(8), 1);
    host.engine->SetToolColor(0, 1, 0, 1);
    for (float angle = 0; angle < kLastPass + 0.03f; angle += 0.06f)
    {
        const float outwards = 0.315f - 3 + 7 * std::sin(angle);
        const float z = 17 + 7 * std::cos(angle);
        cut(getPlace(-40, outwards, z), getPlace(40, outwards, z));
    }
    host.engine->SetTool(MakeBallMill(6), 2);
    host.engine->SetToolColor(0, 0, 1, 1);
    cut(getPlace(8, 1.8f + 4 * kDraft, 20), getPlace(8, 1.8f + 18 * kDraft, 6));
    Renderer renderer;
    host.engine->Render(&renderer);
    float area = 0;
    float error = 0;
    for (const qdvRenderTriangle& triangle : renderer.triangles | std::views::values | std::views::join)
    {
        const auto& [a, b, c] = triangle.positions;
        const float z = (a.z + b.z + c.z) / 3;
        if (triangle.colors[0].green < 0.5f || z < 20.7f || z > 22 ||
            Dot((a + b + c) / 3 - getPlace(0, 0, 0), along) > 4)
            continue;
        const float size = Length(Cross(b - a, c - a));
        const float up = (triangle.normals[0].z + triangle.normals[1].z + triangle.normals[2].z) / 3;
        area += size;
        error += size * std::abs(up - std::max((z - 21) / 3, (17 + 7 * std::cos(kLastPass) + 4 - z) / 4));
    }
    EXPECT_GT(area, 50);
    EXPECT_LT(error / area, 0.04f);
    const auto isGroove = [&](const MillingHost::Point& place) {
        return std::hypot(place.x - getPlace(8, 0, 0).x, place.y - getPlace(8, 0, 0).y) < 4 &&
               std::abs(place.z - 13) < 5;
    };
    EXPECT_NEAR(renderer.MeasureLines({0, 0, 1}, isGroove), 20, 2);
    EXPECT_LT(renderer.MeasureLines(along, isGroove), 0.5f);
}

/// Each nail above the wall ends in another part of the rounding. Some stand just in the wall, which may end in a
/// fillet as upright as the rounding does.
TEST(RenderedHeightFields, HaveSmoothBordersBelowTheRoundedEdgeOfABoss)
{
    constexpr auto kMetric = MillingHost::kMetric;
    constexpr float kRadius = 12;
    constexpr float kFoot = 10; // of the rounding
    const MillingHost::Tool bullMill =
        misc::MakeAutoPointer<cadcam::qdBullMill>(12, cadcam::MakeCylinderHolder(40, 30, kMetric), 60, 40,
            cadcam::MakeCylinderArbor(12, 5, kMetric), 2, cadcam::qdBullMill::Shoulder(12, 60, kMetric), kMetric);
    for (const MillingHost::Tool& tool : {MillingHost::MakeEndMill(12, 40), bullMill})
    {
        MillingHost host({-20, -20, 0}, {20, 20, 15}, 0.4f);
        host.engine->SetTool(misc::MakeAutoPointer<cadcam::qdRadMill>(6, cadcam::MakeCylinderHolder(40, 30, kMetric),
                                 60, 20, cadcam::MakeCylinderArbor(16, 5, kMetric), 5,
                                 cadcam::qdTypedRevolvedTool::Shoulder(16, 60, kMetric), kMetric),
            0);
        MillCircle(host, 0, 0, kFoot, kRadius + 3);
        host.engine->SetTool(tool, 1);
        host.engine->SetToolColor(1, 0, 0, 1);
        MillCircle(host, 0, 0, 2, kRadius + 6);
        Renderer renderer;
        host.engine->Render(&renderer);
        const auto isBorder = [](const auto& p)
        { return std::abs(std::hypot(p.x, p.y) - kRadius) < 0.6f && std::abs(p.z - kFoot) < 5; };
        EXPECT_GT(renderer.MeasureLines({1, 0, 0}, isBorder), 3.9f * kRadius);
        EXPECT_LT(renderer.MeasureLines({0, 0, 1}, isBorder), 25);
    }
}

/// Most nails pass the flank by, and those that end in it are far apart.
TEST(RenderedHeightFields, HaveRoundRimsAboveWallsOfLittleDraft)
{
    constexpr auto kMetric = MillingHost::kMetric;
    for (const float angle : {0.5f, 1.0f, 3.0f})
    {
        SCOPED_TRACE(angle);
        MillingHost host({0, 0, 0}, {30, 30, 20}, 0.4f);
        host.engine->SetTool(
            misc::MakeAutoPointer<cadcam::qdTaperMill>(6, cadcam::MakeCylinderHolder(40, 30, kMetric), 60, 40,
                cadcam::MakeCylinderArbor(10, 5, kMetric), 1, angle, cadcam::qdCornerRadiusType::Corner, kMetric),
            0);
        MillCircle(host, 15.1f, 14.9f, 8, 6);
        const float rim = 6 + 3 + 12 * std::tan(angle / 57.29578f);
        Renderer renderer;
        host.engine->Render(&renderer);
        float length = 0;
        for (const auto& [group, lines] : renderer.lines)
            for (const qdvRenderLine& line : lines)
                if (const float radius = std::hypot(line.start.x - 15.1f, line.start.y - 14.9f);
                    line.start.z == 20 && radius < 13 && radius > 5)
                {
                    length += Length(line.end - line.start);
                    EXPECT_NEAR(radius, rim, 0.11f);
                }
        EXPECT_NEAR(length, 2 * std::numbers::pi_v<float> * rim, 2);
    }
}

/// Rows run along the rim, across it, and at all angles between. Some nails stand on it.
TEST(RenderedSurfaces, HaveWholeRoundRimsThatABallMillFinishesInRows)
{
    constexpr float kBall = 10; // its radius
    constexpr float kRim = 20;
    constexpr float kTop = 25;
    for (const auto& [model, pitch, step, slopes] :
        {std::tuple(VerifierUtil::QDV_FM_FIELD, 2.5f, 2.0f, std::vector{0.7f, 1.0f, 1.2f, 2.0f, 3.0f}),
            {VerifierUtil::QDV_FM_DEXELBLOCK, 1.8f, 2.5f, {1.0f, 1.2f, 2.0f, 3.0f}}})
        for (const float slope : slopes)
        {
            SCOPED_TRACE(testing::Message() << "model " << model << ", slope " << slope);
            MillingHost host({0, 0, 0}, {60, 60, 30}, 1, model);
            host.engine->SetTool(MakeBallMill(2 * kBall), 0);
            const auto getTip = [&](float x, float y) -> MillingHost::Point
            {
                const float beside = std::max(std::hypot(x - 30, y - 30) - kRim, 0.0f);
                const float steepness = std::hypot(1.0f, slope);
                const float fall = beside < kBall * slope / steepness
                                       ? kBall - std::sqrt(kBall * kBall - beside * beside)
                                       : beside * slope - kBall * (steepness - 1);
                return {x, y, std::max(kTop - fall, 5.0f)};
            };
            for (float y = -10; y <= 70; y += pitch)
                for (float x = -10; x < 70; x += step)
                    host.engine->Cut({getTip(x, y), {}}, {getTip(x + step, y), {}});
            Renderer renderer;
            host.engine->Render(&renderer);
            float length = 0;
            for (const qdvRenderLine& line : renderer.lines | std::views::values | std::views::join)
                if (std::abs(std::hypot(line.start.x - 30, line.start.y - 30) - kRim) < 1.5f && line.start.z > kTop - 3)
                    length += Length(line.end - line.start);
            EXPECT_GT(length, 0.99f * 2 * std::numbers::pi_v<float> * kRim);
        }
}

/// It is only a little rounder than the nails are apart, so single nails on it look like a ridge.
TEST(RenderedHeightFields, HaveNoPiecesOfALineAlongARoundCrest)
{
    constexpr float kBall = 7.5f; // its radius
    for (const auto& [radius, slope] : {std::pair(1.5f, 0.85f), {1.8f, 0.7f}, {1.8f, 1.5f}})
    {
        SCOPED_TRACE(radius);
        const float round = kBall + radius;
        MillingHost host({0, 0, 0}, {60, 60, 30}, 1);
        host.engine->SetTool(MakeBallMill(2 * kBall), 0);
        const auto getTip = [&](float x, float y) -> MillingHost::Point
        {
            const float beside = std::abs(std::hypot(x - 30, y - 30) - 18);
            const float steepness = std::hypot(1.0f, slope);
            const float fall = beside < round * slope / steepness ? round - std::sqrt(round * round - beside * beside)
                                                                  : beside * slope - round * (steepness - 1);
            return {x, y, std::max(25 - fall, 8.0f)};
        };
        for (float x = -10; x <= 70; x += 1.4f)
            for (float y = -10; y < 70; ++y)
                host.engine->Cut({getTip(x, y), {}}, {getTip(x, y + 1), {}});
        Renderer renderer;
        host.engine->Render(&renderer);
        const auto isOnCrest = [](const auto& p) { return p.z > 22 && p.z < 26; };
        EXPECT_EQ(renderer.MeasureLines({1, 0, 0}, isOnCrest), 0);
    }
}

/// Between the rows beside it the surface turns the same way as at the crest, though less. They also make the crest
/// blunter here and there than edges are at least.
TEST(RenderedBoards, HaveWholeLinesAtACrestBetweenHollowsThatABallMillFinishesInRows)
{
    constexpr float kBall = 4; // its radius
    constexpr float kHollow = 17;
    constexpr float kRise = 0.6f;
    const float steepness = std::hypot(1.0f, kRise);
    for (const auto& [steepest, crest] : // the sine where both hollows meet, and where that is
        {std::pair(0.305f, 4.0f), {0.305f, 4.02f}, {0.305f, 4.05f}, {0.23f, 4.0f}, {0.23f, 4.02f}, {0.23f, 4.05f}})
    {
        SCOPED_TRACE(testing::Message() << "sine " << steepest << ", at " << crest);
        MillingHost host({0, 0, 0}, {8, 6, 10}, 0.1f, VerifierUtil::QDV_FM_DEXELBLOCK);
        host.engine->SetTool(MakeBallMill(2 * kBall), 0);
        for (float x = -5; x <= 5; x += 0.5f)
        {
            const float beside = std::abs(x);
            const float inHollow = kHollow * steepest - beside; // from its middle
            const float middle = beside < kBall * steepest
                                     ? std::sqrt(kBall * kBall - beside * beside)
                                     : kHollow * std::sqrt(1 - steepest * steepest) -
                                           std::sqrt((kHollow - kBall) * (kHollow - kBall) - inHollow * inHollow);
            const float tip = 5 + middle * steepness - kBall;
            host.engine->Cut(host.At(crest + x, -6, tip - 6 * kRise), host.At(crest + x, 12, tip + 12 * kRise));
        }
        Renderer renderer;
        host.engine->Render(&renderer);
        const auto isOnCrest = [&](const auto& p) { return std::abs(p.x - crest) < 0.2f; };
        EXPECT_NEAR(renderer.MeasureLines({0, 1, 0}, isOnCrest), 6, 0.3f);
    }
}

/// Such nails end between both sides, and no other one of their board ends beyond the crest.
TEST(RenderedBoards, HaveStraightLinesAtCrestsThatNailsGraze)
{
    constexpr float kBall = 2; // its radius
    constexpr float kSlope = 1.4f;
    constexpr float kTurn = 0.1f; // of the crest, which rises as much
    const float steepness = std::hypot(1.0f, kSlope);
    for (const float top : {5.0f, 5.03f, 5.1f})
    {
        SCOPED_TRACE(top);
        MillingHost host({0, 0, 0}, {20, 8, 8}, 0.2f, VerifierUtil::QDV_FM_DEXELBLOCK);
        host.engine->SetTool(MakeBallMill(2 * kBall), 0);
        const auto getTip = [&](float x, float y)
        {
            const float beyond = std::max(y - 4 - kTurn * (x - 10), 0.0f);
            const float fall = beyond < kBall * kSlope / steepness ? kBall - std::sqrt(kBall * kBall - beyond * beyond)
                                                                   : beyond * kSlope - kBall * (steepness - 1);
            return host.At(x, y, top + kTurn * (x - 10) - std::min(fall, 2.4f));
        };
        for (float y = -1; y <= 9; y += 0.35f)
            for (float x = -2; x < 22; x += 0.5f)
                host.engine->Cut(getTip(x, y), getTip(x + 0.5f, y));
        Renderer renderer;
        host.engine->Render(&renderer);
        const auto isOnCrest = [&](const auto& p) { return std::abs(p.y - 4 - kTurn * (p.x - 10)) < 0.3f; };
        EXPECT_NEAR(renderer.MeasureLines({1, 0, 0}, isOnCrest), 20, 0.08f);
    }
}

/// The uppermost piece of such a wall looks like a chamfer, but the wall gets steeper bit by bit.
TEST(RenderedBoards, HaveAStraightLineAtTheRimOfAWallThatBendsOver)
{
    constexpr float kBall = 3.5f; // its radius
    constexpr float kTop = 6;
    constexpr float kTurn = 0.05f;  // of the rim
    constexpr float kSlope = 0.19f; // at the rim
    constexpr float kSteepest = 2.7f;
    constexpr float kBend = 4; // of the slope
    MillingHost host({0, 0, 0}, {20, 18, kTop}, 0.2f, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetTool(MakeBallMill(2 * kBall), 0);
    for (float y = 0; y < 1.5f; y += 0.05f)
    {
        const float bent = std::min(y, (kSteepest - kSlope) / kBend);
        const float slope = kSlope + kBend * bent;
        const float depth = kSlope * bent + kBend / 2 * bent * bent + slope * (y - bent);
        const float steepness = std::hypot(1.0f, slope);
        const auto getTip = [&](float x)
        { return host.At(x, 4 + kTurn * x + y + kBall * slope / steepness, kTop - depth + kBall / steepness - kBall); };
        host.engine->Cut(getTip(-4), getTip(24));
    }
    Renderer renderer;
    host.engine->Render(&renderer);
    const auto isAtRim = [&](const auto& p) { return std::abs(p.y - 4 - kTurn * p.x) < 0.5f && p.z > kTop - 0.3f; };
    EXPECT_NEAR(renderer.MeasureLines({1, 0, 0}, isAtRim), 20, 0.05f);
}

/// It is hardly wider than the nails' distance, so that nails in it and on the top beside it may lie on one arc.
TEST(RenderedHeightFields, ShadeTheNarrowChamferOfABossEvenly)
{
    constexpr auto kMetric = MillingHost::kMetric;
    constexpr float kRadius = 10;
    MillingHost host({-20, -20, 0}, {20, 20, 15}, 0.4f);
    host.engine->SetTool(MillingHost::MakeEndMill(12, 40), 0);
    MillCircle(host, 0, 0, 2, kRadius + 6);
    host.engine->SetTool(
        misc::MakeAutoPointer<cadcam::qdChamferMill>(0.04, cadcam::MakeCylinderHolder(40, 30, kMetric), 60, 4,
            cadcam::MakeCylinderArbor(8, 5, kMetric), 0, 45, 8, cadcam::qdCornerRadiusType::None, kMetric),
        1);
    MillCircle(host, 0, 0, 13.5f, kRadius + 1);
    Renderer renderer;
    host.engine->Render(&renderer);
    int count = 0;
    for (const auto& [group, triangles] : renderer.triangles)
        for (const qdvRenderTriangle& triangle : triangles)
        {
            const auto& [a, b, c] = triangle.positions;
            if (const float z = (a.z + b.z + c.z) / 3; z < 14.55f || z > 14.95f)
                continue;
            ++count;
            for (const MillingHost::Point& normal : triangle.normals)
                EXPECT_NEAR(normal.z, std::numbers::sqrt2 / 2, 0.1f) << a.x << ", " << a.y;
        }
    EXPECT_GT(count, 100);
}

/// It rises to the wall of a pocket, in which a single row of nails ends.
TEST(RenderedHeightFields, ShowTheFarSideOfAGrooveUpToThePocketBesideIt)
{
    constexpr auto kMetric = MillingHost::kMetric;
    MillingHost host({0, 0, 0}, {30, 40, 20}, 0.4f);
    host.engine->SetTool(MillingHost::MakeEndMill(10, 40), 0);
    host.engine->Cut(host.At(13, 0, 8), host.At(13, 40, 8));
    host.engine->SetTool(
        misc::MakeAutoPointer<cadcam::qdChamferMill>(0.04, cadcam::MakeCylinderHolder(40, 30, kMetric), 60, 4,
            cadcam::MakeCylinderArbor(8, 5, kMetric), 0, 45, 8, cadcam::qdCornerRadiusType::None, kMetric),
        1);
    host.engine->Cut(host.At(7.5f, 0, 17.5f), host.At(7.5f, 40, 17.5f));
    Renderer renderer;
    host.engine->Render(&renderer);
    const auto isRim = [](const auto& p) // which the nails around leave half their distance to lie in
    { return std::abs(p.x - 8) < 0.25f && std::abs(p.z - p.x - 9.98f) < 0.05f && p.y > 2 && p.y < 38; };
    EXPECT_NEAR(renderer.MeasureLines({0, 1, 0}, isRim), 36, 1);
}

TEST(RenderedHeightFields, HaveWholeEdgesAlongLowSteps)
{
    for (const float height : {0.05f, 0.1f}) // from a tenth of the precision on
    {
        SCOPED_TRACE(height);
        MillingHost host({0, 0, 0}, {80, 40, 12}, 0.5f);
        host.engine->SetTool(MillingHost::MakeEndMill(16, 60), 0);
        host.engine->Cut(host.At(-10, 12, 11), host.At(90, 12, 11));
        host.engine->Cut(host.At(-10, 27, 11 - height), host.At(90, 27, 11 - height));
        Renderer renderer;
        host.engine->Render(&renderer);
        float length = 0;
        for (const auto& [group, lines] : renderer.lines)
            for (const qdvRenderLine& line : lines)
                if (line.start.z > 10.97f && std::max(std::abs(line.start.y - 19), std::abs(line.end.y - 19)) < 0.5f)
                    length += Length(line.end - line.start);
        EXPECT_NEAR(length, 80, 1);
    }
}

/// Tools that go around corners in arcs and leave something on make these a bit round.
TEST(RenderedHeightFields, HaveAllUprightEdgesOfPosts)
{
    constexpr float kPi = std::numbers::pi_v<float>;
    for (const auto& [count, leftOn] : {std::pair(6, 0.0f), {6, 0.05f}, {8, 0.0f}, {8, 0.05f}})
    {
        MillingHost host({0, 0, 0}, {40, 40, 12}, 0.1f);
        const MillingHost::Point middle(20.13f, 20.07f, 4);
        const auto go = [](const MillingHost::Point& from, float angle, float distance)
        { return from + MillingHost::Point(std::cos(angle), std::sin(angle), 0) * distance; };
        host.engine->SetTool(MillingHost::MakeEndMill(6, 60), 0);
        for (int i = 0; i < count; ++i)
        {
            const float half = kPi / count;
            const float angle = 0.1f + 2 * half * i;
            const auto corner = go(middle, angle, 6);
            const auto start = go(corner, angle - half, 3 + leftOn);
            const auto end = go(corner, angle + half, 3 + leftOn);
            host.engine->CircularCut({start, {}}, {end, {}}, corner, {0, 0, 1});
            host.engine->Cut({end, {}}, {go(go(middle, angle + 2 * half, 6), angle + half, 3 + leftOn), {}});
        }
        Renderer renderer;
        host.engine->Render(&renderer);
        const float length = renderer.MeasureLines(
            {0, 0, 1}, [&](const auto& place) { return std::hypot(place.x - middle.x, place.y - middle.y) < 7; });
        EXPECT_NEAR(length, 8.0f * count, 1) << count << ' ' << leftOn;
    }
}

/// Also where no nail stands on it.
TEST(RenderedHeightFields, HaveWholeStepsNarrowerThanTheNailsDistance)
{
    constexpr float kWidth = 0.3f;
    const float slope = std::tan(std::numbers::pi_v<float> / 12);
    for (const bool isRound : {false, true})
    {
        MillingHost host({0, 0, 0}, {60, 40, 10}, 0.5f);
        if (isRound)
            host.engine->SetStockCylinder(10, 40, {30, 20, 0}, {0, 0, 1}, {}, {});
        host.engine->SetTool(MillingHost::MakeEndMill(10, 60), 0);
        for (const auto& [y, z] : {std::pair(15.0f, 2.0f), {15 + kWidth * std::hypot(1.0f, slope), 5.0f}})
            host.engine->Cut(host.At(-10, y - 40 * slope, z), host.At(70, y + 40 * slope, z));
        Renderer renderer;
        host.engine->Render(&renderer);
        EXPECT_NEAR(renderer.MeasureFloor(5, 15, 45), 30 * kWidth * std::hypot(1.0f, slope), 0.5f) << isRound;
    }
}

/// Some nails meet them and others don't.
TEST(RenderedHeightFields, HaveWholeWallsThinnerThanTheNailsDistance)
{
    constexpr float kWidth = 0.2f;
    const float slope = std::tan(std::numbers::pi_v<float> / 12);
    const float stretch = std::hypot(1.0f, slope);
    for (const float floor : {2.0f, 2.01f, 5.0f}) // beside one at 2
    {
        SCOPED_TRACE(floor);
        MillingHost host({0, 0, 0}, {60, 40, 10}, 0.5f);
        host.engine->SetTool(MillingHost::MakeEndMill(60, 60), 0);
        for (const auto& [y, z] : {std::pair(20 - 30 * stretch, 2.0f), {20 + (30 + kWidth) * stretch, floor}})
            host.engine->Cut(host.At(-10, y - 40 * slope, z), host.At(70, y + 40 * slope, z));
        Renderer renderer;
        host.engine->Render(&renderer);
        EXPECT_NEAR(renderer.MeasureFloor(10, 15, 45), 30 * kWidth * stretch, 0.3f);
        EXPECT_EQ(renderer.CountBadEdges(), 0u);
    }
}

/// Between two circles at one height.
TEST(RenderedHeightFields, HaveWholeRingsThinnerThanTheNailsDistance)
{
    MillingHost host({0, 0, 0}, {60, 60, 10}, 0.5f);
    host.engine->SetTool(MillingHost::MakeEndMill(10, 60), 0);
    for (const float radius : {20.0f, 9.8f})
        host.engine->CircularSweepCut(host.At(30 + radius, 30, 5), 360, {30, 30, 5}, {0, 0, 1}, 0, 0);
    Renderer renderer;
    host.engine->Render(&renderer);
    const float cut = std::numbers::pi_v<float> * (25 * 25 - 15 * 15 + 14.8f * 14.8f - 4.8f * 4.8f);
    EXPECT_NEAR(renderer.MeasureFloor(10, -1, 61), 60 * 60 - cut, 1);
}

/// Where the mill stops, what it left of the boss is infinitely thin.
TEST(RenderedHeightFields, HaveWholeBossesBelowAMillThatTouchesTheirWallFromInside)
{
    MillingHost host({0, 0, 0}, {60, 60, 16}, 0.2f);
    host.engine->SetTool(MillingHost::MakeEndMill(12, 60), 0);
    host.engine->CircularSweepCut(host.At(56, 30, 3), 360, {30, 30, 3}, {0, 0, 1}, 0, 0);
    host.engine->SetTool(MillingHost::MakeEndMill(8, 60), 0);
    const float start = 0.3f + 2 * std::numbers::pi_v<float> / 3;
    host.engine->CircularSweepCut(
        host.At(30 + 16 * std::cos(start), 30 + 16 * std::sin(start), 5), 92, {30, 30, 5}, {0, 0, 1}, 6, 0);
    Renderer renderer;
    host.engine->Render(&renderer);
    const auto isBelow = [](const MillingHost::Point& place)
    { return place.z > 3 && place.z < 9 && place.y < 20 && std::hypot(place.x - 30, place.y - 30) < 21; };
    EXPECT_NEAR(renderer.MeasureLines({0, 0, 1}, isBelow), 0, 0.1f);
}

TEST(RenderedHeightFields, HaveWholeNarrowLedgesAtTheSideOfARoundStock)
{
    constexpr float kWidth = 0.5f;
    constexpr float kRadius = 50; // some nails just touch it
    MillingHost host;
    host.engine->SetPrecision(1);
    host.engine->SetStockCylinder(10, kRadius, {0, 0, 0}, {0, 0, 1}, {}, {});
    host.engine->SetTool(host.MakeEndMill(10, 40), 0);
    MillCircle(host, 0, 0, 5, kRadius - kWidth + 5);
    Renderer renderer;
    host.engine->Render(&renderer);
    const float area = std::numbers::pi_v<float> * kWidth * (2 * kRadius - kWidth);
    EXPECT_NEAR(renderer.MeasureFloor(5, -100, 100), area, 0.01f * area);
    EXPECT_EQ(renderer.CountBadEdges(), 0u);
    float farthest = 0;
    for (const qdvRenderLine& line : renderer.lines | std::views::values | std::views::join)
        if (line.start.z < 1)
            farthest = std::max(farthest, std::abs(std::hypot(line.start.x, line.start.y) - kRadius));
    EXPECT_LT(farthest, 0.03f) << "from the edge of the base";
}

/// The upright part of its walls ends at one height all around, also where two of them meet.
TEST(RenderedHeightFields, ShowDraftedBlocksWithoutEarsAtTheirCorners)
{
    constexpr auto kMetric = MillingHost::kMetric;
    for (const float angle : {5.0f, 20.0f})
    {
        SCOPED_TRACE(angle);
        MillingHost host({0, 0, 0}, {40, 30, 14}, 1);
        const auto goAround = [&](float away, float z)
        {
            const std::array corners{host.At(10 - away, 8 - away, z), host.At(30 + away, 8 - away, z),
                host.At(30 + away, 22 + away, z), host.At(10 - away, 22 + away, z)};
            for (std::size_t i = 0; i < corners.size(); ++i)
                host.engine->Cut(corners[i], corners[(i + 1) % corners.size()]);
        };
        host.engine->SetTool(host.MakeEndMill(12, 40), 0);
        goAround(6, 3);
        host.engine->SetTool(
            misc::MakeAutoPointer<cadcam::qdTaperMill>(6, cadcam::MakeCylinderHolder(40, 30, kMetric), 60, 40,
                cadcam::MakeCylinderArbor(10, 5, kMetric), 0, angle, cadcam::qdCornerRadiusType::Corner, kMetric),
            1);
        goAround(3, 5);
        Renderer renderer;
        host.engine->Render(&renderer);
        for (const qdvRenderTriangle& triangle : renderer.triangles | std::views::values | std::views::join)
            for (const auto& [x, y, z] : triangle.positions)
            {
                const float inside = 10 - std::max(std::abs(x - 20), std::abs(y - 15) + 3);
                const float top = 5.1f + std::max(inside + 0.06f, 0.0f) / std::tan(angle / 57.29578f);
                EXPECT_TRUE(z < top || inside < -0.1f) << x << ' ' << y << ' ' << z;
            }
    }
}

/// They pass so near to nails that these end in either wall, and that the higher one of two may stand on either side.
TEST(RenderedHeightFields, HaveStraightEdgesBetweenDraftedWalls)
{
    constexpr auto kMetric = MillingHost::kMetric;
    constexpr float kAngle = 10;
    constexpr float kFloor = 3;
    constexpr float kTop = 6;
    MillingHost host({0, 0, 0}, {10, 10, kTop}, 0.1f);
    host.engine->SetTool(
        misc::MakeAutoPointer<cadcam::qdTaperMill>(1, cadcam::MakeCylinderHolder(40, 30, kMetric), 30, 25,
            cadcam::MakeCylinderArbor(15, 5, kMetric), 0, kAngle, cadcam::qdCornerRadiusType::None, kMetric),
        0);
    const std::array corners{host.At(2.5f, 2.5f, kFloor), host.At(7.5f, 2.5f, kFloor), host.At(7.5f, 7.5f, kFloor),
        host.At(2.5f, 7.5f, kFloor)};
    for (std::size_t i = 0; i < corners.size(); ++i)
        host.engine->Cut(corners[i], corners[(i + 1) % corners.size()]);
    Renderer renderer;
    host.engine->Render(&renderer);
    float length = 0;
    for (const qdvRenderLine& line : renderer.lines | std::views::values | std::views::join)
        if (const auto middle = (line.start + line.end) / 2;
            std::max(std::abs(middle.x - 5), std::abs(middle.y - 5)) < 2 && middle.z > kFloor + 0.1f &&
            middle.z < kTop - 0.1f)
        {
            const float inside = 2 - std::abs(middle.x - 5);
            EXPECT_NEAR(middle.z, kFloor + inside / std::tan(kAngle / 57.29578f), 0.03f);
            length += std::abs(line.end.z - line.start.z);
        }
    EXPECT_NEAR(length, 4 * (kTop - kFloor), 1);
}

/// They run between the nails, and no nail knows of them, or one or two do.
TEST(RenderedHeightFields, HaveWholeCutsAsNarrowAsTheNailsDistance)
{
    struct Cut
    {
        double width;
        MillingHost::Point from;
        MillingHost::Point to;
    };
    constexpr float kDepth = 1;
    MillingHost host({-0.3f, -300, 0}, {80, 30, 5}, 1); // nails stand a little closer along one axis
    Renderer renderer;
    host.engine->Render(&renderer);
    double last = 80.3 * 330 * 5;
    for (const auto& [width, from, to] : {Cut{0.9, {5, 10.5f, 4}, {70, 10.5f, 4}}, {0.5, {5, 14.2f, 4}, {30, 16.9f, 4}},
             {0.3, {40.6f, 20, 4}, {40.4f, 25, 4}}, {0.6, {50.5f, 20.5f, 6}, {50.5f, 20.5f, 4}},
             {1.3, {60.2f, 20.3f, 6}, {60.2f, 20.3f, 4}}, {1.3, {61.3f, 21.4f, 6}, {61.3f, 21.4f, 4}}})
    {
        SCOPED_TRACE(width);
        host.engine->SetTool(MillingHost::MakeEndMill(width, 20), 0);
        host.engine->Cut({from, {}}, {to, {}});
        host.engine->Render(&renderer);
        double volume = 0;
        for (const qdvRenderTriangle& triangle : renderer.triangles | std::views::values | std::views::join)
        {
            const auto& [a, b, c] = triangle.positions;
            volume += Dot(a, Cross(b, c)) / 6;
        }
        const auto radius = static_cast<float>(width / 2);
        const float area =
            2 * radius * std::hypot(to.x - from.x, to.y - from.y) + std::numbers::pi_v<float> * radius * radius;
        EXPECT_NEAR(std::exchange(last, volume) - volume, area * kDepth, 0.05f * area * kDepth);
        EXPECT_EQ(renderer.CountBadEdges(), 0);
        EXPECT_NEAR(cadcam::GetVolume(*host.engine->GetMesh(nullptr, 0, false)), volume, 0.2f);
    }
}

/// Beside it nails end at one height, though in different flanks.
TEST(RenderedHeightFields, HaveWholeRidgesWhereGroovesCross)
{
    constexpr auto kMetric = MillingHost::kMetric;
    MillingHost host({0, 0, 0}, {30, 21, 5}, 1);
    host.engine->SetTool(
        misc::MakeAutoPointer<cadcam::qdChamferMill>(0, cadcam::MakeCylinderHolder(40, 30, kMetric), 60, 12,
            cadcam::MakeCylinderArbor(8, 5, kMetric), 0, 45, 8, cadcam::qdCornerRadiusType::None, kMetric),
        0);
    host.engine->Cut({{-5, 0.5f, 2}, {}}, {{35, 20.5f, 2}, {}});
    host.engine->Cut({{-5, 20.5f, 2}, {}}, {{35, 0.5f, 2}, {}});
    Renderer renderer;
    host.engine->Render(&renderer);
    const auto isOnRidge = [](const auto& p) { return std::abs(p.y - 10.5f) < 0.1f && p.z < 4.99f; };
    EXPECT_NEAR(renderer.MeasureLines({1, 0, 0}, isOnRidge), 2 * 3 * std::sqrt(5.0f), 0.5f);
}

/// The last pass leaves it level there, much narrower than the nails' distance.
TEST(RenderedHeightFields, HaveOneLineAtARidgeWithANarrowCrest)
{
    constexpr auto kMetric = MillingHost::kMetric;
    MillingHost host({0, 0, 0}, {30, 21, 5}, 1);
    host.engine->SetTool(
        misc::MakeAutoPointer<cadcam::qdChamferMill>(1, cadcam::MakeCylinderHolder(40, 30, kMetric), 60, 12,
            cadcam::MakeCylinderArbor(8, 5, kMetric), 0, 45, 8, cadcam::qdCornerRadiusType::None, kMetric),
        0);
    for (const auto& [y, z] : {std::pair(7.5f, 2.0f), {13.5f, 2.0f}, {10.5f, 4.3f}})
        host.engine->Cut({{-5, y, z}, {}}, {{35, y, z}, {}});
    Renderer renderer;
    host.engine->Render(&renderer);
    const auto isOnRidge = [](const auto& p) { return std::abs(p.y - 10.5f) < 0.4f && p.x > 0.1f && p.x < 29.9f; };
    EXPECT_NEAR(renderer.MeasureLines({1, 0, 0}, isOnRidge), 30, 0.1f);
}

/// Where passes turn them bit by bit, and some nails stand on them.
TEST(RenderedHeightFields, HaveWholeLinesAtRoundRidgesThatABallMillFinishesInRows)
{
    constexpr float kSlope = 0.5f;
    constexpr float kBall = 11;
    constexpr float kRidge = 66;
    constexpr float kStep = 4;
    const float nearest = kBall * kSlope / std::hypot(1.0f, kSlope); // to the ridge, where the ball touches a flank
    for (const float aside : {0.0f, 0.3f, 0.6f})
    {
        SCOPED_TRACE(aside);
        MillingHost host({0, 0, 0}, {80, 50, 40}, 1);
        host.engine->SetTool(MakeBallMill(2 * kBall), 0);
        const auto drop = [&](float x, float y)
        {
            const float distance = std::abs(std::hypot(x - 40, y - 80 - aside) - kRidge);
            const float rise = distance < nearest ? std::sqrt(kBall * kBall - distance * distance)
                                                  : kBall * std::hypot(1.0f, kSlope) - kSlope * distance;
            return host.At(x, y, 30 - kBall + rise);
        };
        for (float y = 0; y <= 50; y += 2.3f)
            for (float x = 0; x < 80; x += kStep)
                host.engine->Cut(drop(x, y), drop(x + kStep, y));
        Renderer renderer;
        host.engine->Render(&renderer);
        const auto isOnRidge = [](const auto& p) { return p.x > 2 && p.x < 78 && p.z > 25 && p.y > 1 && p.y < 49; };
        EXPECT_NEAR(renderer.MeasureLines({1, 0, 0}, isOnRidge), 76, 1);
    }
}

/// Single nails along the ridge belong to its near side, all others to the far one, which is flat but for them.
TEST(RenderedHeightFields, HaveWholeLinesAtRidgesThatPassSingleNailsOnTheOtherSide)
{
    constexpr float kSlope = 0.35f;
    constexpr float kBall = 5;
    constexpr MillingHost::Point kTurn{0.08f, -0.1f, 0}; // of the surface in these nails
    const float onFlank = kBall * (std::hypot(1.0f, kSlope) - 1);
    const float onRidge = kBall * (std::sqrt(1 - Dot(kTurn, kTurn)) - 1) - 0.01f;
    MillingHost host({0, 0, 0}, {520, 32, 20}, 0.5f); // on long ones, surfaces turn more within a triangle
    host.engine->SetTool(MakeBallMill(2 * kBall), 0);
    for (float x = 0; x <= 64; x += 0.5f)
        for (const float side : {-1.0f, 1.0f})
            host.engine->Cut(host.At(x, 16 + 22 * side, 15 + onFlank - 22 * kSlope), host.At(x, 16, 15 + onFlank));
    for (float x = 2; x < 62; x += 4)
    {
        const auto place = host.At(x + kBall * kTurn.x, 16 + kBall * kTurn.y, 15 + onRidge);
        host.engine->Cut(place, place);
    }
    Renderer renderer;
    host.engine->Render(&renderer);
    const auto isOnRidge = [](const auto& p) { return std::abs(p.y - 16) < 0.3f && p.x < 60; };
    EXPECT_NEAR(renderer.MeasureLines({1, 0, 0}, isOnRidge), 60, 0.5f);
}

/// Though they are much narrower than the nails' distance.
TEST(RenderedHeightFields, HaveWholeFloorsOfEngravedLines)
{
    constexpr auto kMetric = MillingHost::kMetric;
    constexpr float kWidth = 0.2f;
    for (const float aside : {1.0f, 5.0f, 13.0f})
    {
        SCOPED_TRACE(aside);
        MillingHost host({0, 0, 0}, {50, 30, 5}, 1);
        host.engine->SetTool(
            misc::MakeAutoPointer<cadcam::qdChamferMill>(kWidth, cadcam::MakeCylinderHolder(40, 30, kMetric), 60, 12,
                cadcam::MakeCylinderArbor(8, 5, kMetric), 0, 45, 8, cadcam::qdCornerRadiusType::None, kMetric),
            0);
        host.engine->Cut({{5, 8.3f, 4}, {}}, {{45, 8.3f + aside, 4}, {}});
        Renderer renderer;
        host.engine->Render(&renderer);
        const float area = kWidth * std::hypot(40.0f, aside);
        EXPECT_NEAR(renderer.MeasureFloor(4, 0, 50), area, 0.1f * area);
    }
}

/// Their nails all end in the same flanks, as if there were one surface.
TEST(RenderedHeightFields, HaveAllEdgesOfGroovesAsFarApartAsTheirNails)
{
    constexpr auto kMetric = MillingHost::kMetric;
    constexpr int kCount = 6;
    for (const float aside : {0.3f, 0.6f})
    {
        SCOPED_TRACE(aside);
        MillingHost host({0, 0, 0}, {30, 20, 5}, 1);
        host.engine->SetTool(
            misc::MakeAutoPointer<cadcam::qdChamferMill>(0, cadcam::MakeCylinderHolder(40, 30, kMetric), 60, 12,
                cadcam::MakeCylinderArbor(8, 5, kMetric), 0, 45, 8, cadcam::qdCornerRadiusType::None, kMetric),
            0);
        for (int i = 0; i < kCount; ++i)
            host.engine->Cut({{-9, 7 + aside + i, 4}, {}}, {{39, 7 + aside + i, 4}, {}});
        Renderer renderer;
        host.engine->Render(&renderer);
        const auto isBetween = [](const auto& p) { return p.z > 3.9f && p.z < 4.6f; };
        EXPECT_NEAR(renderer.MeasureLines({1, 0, 0}, isBetween), 30 * (2 * kCount - 1), 3);
    }
}

/// Whichever nails the tool has hardly touched.
TEST(RenderedHeightFields, HaveAllOfTheRimWhereHollowsMeetAFlatTop)
{
    constexpr float kRim = 2 * 3.14159265f * 12;
    for (const float precision : {0.2f, 0.5f, 1.0f})
    {
        SCOPED_TRACE(precision);
        MillingHost host({0, 0, 0}, {60, 50, 20}, precision);
        host.engine->SetTool(MakeBallMill(20), 0);
        MillCircle(host, 30.3f, 25.1f, 18, 6);
        Renderer renderer;
        host.engine->Render(&renderer);
        float length = 0;
        for (const auto& [group, lines] : renderer.lines)
            for (const qdvRenderLine& line : lines)
                if (const float radius = std::hypot(line.start.x - 30.3f, line.start.y - 25.1f);
                    line.start.z > 19.9f && std::abs(radius - 12) < 2)
                {
                    length += Length(line.end - line.start);
                    EXPECT_NEAR(radius, 12, 0.2f * precision);
                }
        EXPECT_NEAR(length, kRim, 0.01f * kRim);
        for (const auto& [group, triangles] : renderer.triangles)
            for (const qdvRenderTriangle& triangle : triangles)
            {
                const auto& [a, b, c] = triangle.positions;
                if (std::min({a.z, b.z, c.z}) < 20)
                    continue;
                for (const auto& normal : triangle.normals)
                    EXPECT_GT(normal.z, 0.99f);
            }
    }
}

/// Many of their rims are too blunt for edges, but two tools' colours meet there, also beside necks of a nail's width.
TEST(RenderedHeightFields, HaveWholeRimsOfDentsThatNearlyTouch)
{
    constexpr float kTop = 9.7f;
    MillingHost host({0, 0, 0}, {50, 50, 10}, 0.2f);
    host.engine->SetTool(host.MakeEndMill(40, 30), 0);
    for (const float x : {10.0f, 40.0f})
        host.engine->Cut(host.At(x, -30, kTop), host.At(x, 80, kTop));
    host.engine->SetTool(MakeBallMill(8), 1);
    unsigned seed = 7;
    const auto getShare = [&] { return static_cast<float>((seed = seed * 1664525 + 1013904223) >> 8) / 0x1p24f; };
    for (float y = 3; y < 46; y += 3.1f)
        for (float x = 3; x < 46; x += 3.1f)
        {
            const MillingHost::Point place{x + 1.6f * getShare(), y + 1.6f * getShare(), kTop - 0.25f};
            host.engine->Cut(
                {place + MillingHost::Point{0, 0, 9}, {}}, {place - MillingHost::Point{0, 0, 0.2f * getShare()}, {}});
        }
    Renderer renderer;
    host.engine->Render(&renderer);
    std::map<std::array<float, 3>, std::pair<float, MillingHost::Point>> borders; // by their middles
    for (const qdvRenderTriangle& triangle : renderer.triangles | std::views::values | std::views::join)
        for (int i = 0; i < 3; ++i)
        {
            const auto& from = triangle.positions[i];
            const auto& to = triangle.positions[(i + 1) % 3];
            const auto middle = (from + to) / 2;
            auto& [green, way] = borders[{middle.x, middle.y, middle.z}];
            green = triangle.colors[0].green - green;
            way = to - from;
        }
    float length = 0;
    float missing = 0;
    for (const auto& [place, border] : borders)
        if (place[2] > kTop - 0.2f && place[2] < kTop + 0.01f && std::abs(border.first) > 0.01f)
        {
            const auto isNear = [&](const qdvRenderLine& line)
            {
                const auto way = line.end - line.start;
                const auto from = MillingHost::Point{place[0], place[1], place[2]} - line.start;
                return Length(from - way * std::clamp(Dot(from, way) / Dot(way, way), 0.0f, 1.0f)) < 0.1f;
            };
            length += Length(border.second);
            if (std::ranges::none_of(renderer.lines | std::views::values | std::views::join, isNear))
                missing += Length(border.second);
        }
    EXPECT_GT(length, 1000);
    EXPECT_LT(missing, 0.001f);
}

/// It is four nails wide, and some of them end where it is level.
TEST(RenderedHeightFields, HaveTwoRoundEdgesAlongAnEngravedRing)
{
    constexpr float kHalfWidth = 0.48989795f;
    MillingHost host({0, 0, 0}, {10, 10, 5}, 0.25f);
    host.engine->SetTool(MakeBallMill(1), 0);
    MillCircle(host, 5, 5, 4.6f, 2.5f);
    Renderer renderer;
    host.engine->Render(&renderer);
    float length = 0;
    for (const auto& [group, lines] : renderer.lines)
        for (const qdvRenderLine& line : lines)
            if (const float radius = std::hypot(line.start.x - 5, line.start.y - 5);
                radius < 4 && line.start.z > 4 && line.end.z > 4)
            {
                EXPECT_NEAR(std::abs(radius - 2.5f), kHalfWidth, 0.04f);
                length += Length(line.end - line.start);
            }
    EXPECT_NEAR(length, 2 * 3.14159265f * 5, 0.2f);
}

/// It is less than two nails wide, so many of them miss one of its flanks.
TEST(RenderedHeightFields, HaveRoundRimsAlongANarrowEngravedRing)
{
    constexpr auto kMetric = MillingHost::kMetric;
    constexpr float kHalfWidth = 0.05f + 0.7f / 1.7320508f;
    MillingHost host({0, 0, 0}, {10, 10, 5}, 0.5f);
    host.engine->SetTool(
        misc::MakeAutoPointer<cadcam::qdChamferMill>(0.1, cadcam::MakeCylinderHolder(40, 30, kMetric), 60, 12,
            cadcam::MakeCylinderArbor(10, 5, kMetric), 0, 30, 4, cadcam::qdCornerRadiusType::None, kMetric),
        0);
    MillCircle(host, 5, 5, 4.3f, 2.5f);
    Renderer renderer;
    host.engine->Render(&renderer);
    float length = 0;
    for (const auto& [group, lines] : renderer.lines)
        for (const qdvRenderLine& line : lines)
            if (const float radius = std::hypot(line.start.x - 5, line.start.y - 5);
                radius < 4 && std::min(line.start.z, line.end.z) > 4.95f)
            {
                EXPECT_NEAR(std::abs(radius - 2.5f), kHalfWidth, 0.08f);
                length += Length(line.end - line.start);
            }
    EXPECT_NEAR(length, 2 * 3.14159265f * 5, 1.5f);
}

/// The countersink is hardly wider than a nail.
TEST(RenderedHeightFields, HaveNoEdgesAcrossACountersink)
{
    constexpr auto kMetric = MillingHost::kMetric;
    MillingHost host({0, 0, 0}, {120, 20, 12}, 0.8f);
    const auto drill = [&](float z)
    {
        for (float x = 8; x < 120; x += 13)
            host.engine->Cut(host.At(x, 9, 20), host.At(x, 9, z));
    };
    host.engine->SetTool(host.MakeEndMill(5, 40), 0);
    drill(-4);
    host.engine->SetTool(
        misc::MakeAutoPointer<cadcam::qdTaperMill>(0.1, cadcam::MakeCylinderHolder(40, 30, kMetric), 30, 25,
            cadcam::MakeCylinderArbor(70, 5, kMetric), 0, 45, cadcam::qdCornerRadiusType::None, kMetric),
        1);
    drill(8.5f);
    Renderer renderer;
    host.engine->Render(&renderer);
    const auto isBetweenRims = [](const auto& p) { return p.z > 11.2f && p.z < 11.8f; };
    EXPECT_LT(renderer.MeasureLines({1, 0, 0}, isBetweenRims) + renderer.MeasureLines({0, 1, 0}, isBetweenRims), 0.1f);
}

/// They are hardly wider than a nail.
TEST(RenderedHeightFields, HaveStraightEdgesAlongShallowFlanks)
{
    constexpr auto kMetric = MillingHost::kMetric;
    constexpr float kRim = 1 + 0.4f * 1.7320508f;
    MillingHost host({0, 0, 0}, {40, 20, 12}, 0.5f);
    host.engine->SetTool(
        misc::MakeAutoPointer<cadcam::qdChamferMill>(2, cadcam::MakeCylinderHolder(40, 30, kMetric), 60, 12,
            cadcam::MakeCylinderArbor(10, 5, kMetric), 0, 60, 10, cadcam::qdCornerRadiusType::None, kMetric),
        0);
    host.engine->Cut(host.At(5, 8, 11.6f), host.At(35, 11, 11.6f));
    Renderer renderer;
    host.engine->Render(&renderer);
    const MillingHost::Point along = Normalized(MillingHost::Point{10, 1, 0});
    float length = 0;
    for (const auto& [group, lines] : renderer.lines)
        for (const qdvRenderLine& line : lines)
            if (line.start.x > 8 && line.start.x < 32 && line.start.y > 1 && line.start.y < 19 && line.start.z > 11)
            {
                const float aside = std::abs(Cross(line.start - MillingHost::Point{5, 8, 0}, along).z);
                EXPECT_NEAR(aside, line.start.z > 11.8f ? kRim : 1, 0.05f) << line.start.x;
                length += Length(line.end - line.start);
            }
    EXPECT_NEAR(length, 4 * 24, 4);
}

/// Its floor is as narrow as a nail, and gets steeper towards the flanks as the depth changes.
TEST(RenderedHeightFields, HaveAllEdgesOfAnEngravedLine)
{
    constexpr auto kMetric = MillingHost::kMetric;
    const MillingHost::Point from{3, 7, 3.2f};
    const MillingHost::Point way{6, 1, 0.2f};
    MillingHost host({0, 0, 0}, {12, 14, 4}, 0.1f);
    host.engine->SetTool(
        misc::MakeAutoPointer<cadcam::qdTaperMill>(0.1, cadcam::MakeCylinderHolder(40, 30, kMetric), 30, 25,
            cadcam::MakeCylinderArbor(15, 5, kMetric), 0, 30, cadcam::qdCornerRadiusType::None, kMetric),
        0);
    host.engine->Cut({from, {}}, {from + way, {}});
    Renderer renderer;
    host.engine->Render(&renderer);
    const float length =
        renderer.MeasureLines({1, 0, 0}, [](const auto& p) { return p.x > 4 && p.x < 8 && p.z > 3 && p.z < 3.9f; });
    EXPECT_NEAR(length, 2 * 4, 0.2f);
}

/// Its floor is as wide as the nails' distance, and the flanks lean by half a right angle.
TEST(RenderedHeightFields, HaveBothEdgesAlongTheFloorOfAGroove)
{
    constexpr auto kMetric = MillingHost::kMetric;
    MillingHost host({0, 0, 0}, {50, 36, 6}, 0.2f);
    host.engine->SetTool(
        misc::MakeAutoPointer<cadcam::qdChamferMill>(0.2, cadcam::MakeCylinderHolder(40, 30, kMetric), 60, 12,
            cadcam::MakeCylinderArbor(10, 5, kMetric), 0, 45, 8, cadcam::qdCornerRadiusType::None, kMetric),
        0);
    host.engine->Cut(host.At(22, 23, 5), host.At(47, 17, 5));
    Renderer renderer;
    host.engine->Render(&renderer);
    const auto isFloor = [](const auto& p) { return p.x > 25 && p.x < 45 && p.z > 4 && p.z < 5.5f; };
    EXPECT_NEAR(renderer.MeasureLines({1, 0, 0}, isFloor), 2 * 20, 2);
}

/// Such an end is round, so lines run around it only: along its rim and its floor.
TEST(RenderedHeightFields, HaveNoLinesDownTheEndsOfFineGrooves)
{
    constexpr auto kMetric = MillingHost::kMetric;
    MillingHost host({0, 0, 0}, {30, 10, 1.6f}, 0.08f);
    host.engine->SetTool(
        misc::MakeAutoPointer<cadcam::qdChamferMill>(0.1, cadcam::MakeCylinderHolder(40, 30, kMetric), 60, 12,
            cadcam::MakeCylinderArbor(3, 5, kMetric), 0, 30, 3, cadcam::qdCornerRadiusType::None, kMetric),
        0);
    for (int i = 0; i < 54; ++i)
        host.engine->Cut(host.At(1.5f + 0.507f * i, 12, 1.45f), host.At(1.5f + 0.507f * i, 5 + 0.021f * i, 1.45f));
    Renderer renderer;
    host.engine->Render(&renderer);
    float length = 0;
    for (const auto& [group, lines] : renderer.lines)
        for (const qdvRenderLine& line : lines)
            if (line.start.y > 1 && line.start.y < 9 && line.end.y < 9)
                length += std::abs(line.end.z - line.start.z);
    EXPECT_LT(length, 0.1f);
}

/// There the floor gets as steep as the flanks just before it meets them.
TEST(RenderedHeightFields, HaveBothEdgesAlongTheFloorOfAGrooveThatFalls)
{
    constexpr auto kMetric = MillingHost::kMetric;
    constexpr float kRadius = 9;
    for (const float tip : {0.05f, 0.4f})
        for (const float angle : {0.0f, 0.26f, 0.78f, 1.2f})
            for (const bool isArc : {false, true})
            {
                SCOPED_TRACE(testing::Message() << "tip " << tip << ", angle " << angle << ", arc " << isArc);
                MillingHost host({-15, -15, 0}, {15, 15, 12}, 0.13f);
                host.engine->SetTool(
                    misc::MakeAutoPointer<cadcam::qdChamferMill>(tip, cadcam::MakeCylinderHolder(40, 30, kMetric), 60,
                        12, cadcam::MakeCylinderArbor(14, 5, kMetric), 0, 30, 12, cadcam::qdCornerRadiusType::None,
                        kMetric),
                    0);
                const MillingHost::Point along{std::cos(angle), std::sin(angle), 0};
                const auto from = host.At(kRadius * along.x, kRadius * along.y, 11);
                const auto to = host.At(-kRadius * along.x, -kRadius * along.y, 7);
                if (isArc)
                    host.engine->CircularCut(from, to, {0, 0, 11}, {0, 0, 1});
                else
                    host.engine->Cut(from, to);
                Renderer renderer;
                host.engine->Render(&renderer);
                const auto isBesideFloor = [&](const MillingHost::Point& p)
                {
                    const float aside = isArc ? std::hypot(p.x, p.y) - kRadius : Cross(along, p).z;
                    return std::abs(Dot(along, p)) < 6 && std::abs(std::abs(aside) - tip / 2) < 0.02f;
                };
                EXPECT_NEAR(renderer.MeasureLines(along, isBesideFloor), 2 * 12, 0.5f);
            }
}

/// Finished in steps that are as fine as the nails.
TEST(RenderedHeightFields, HaveRoundRimsAboveSteepSlopes)
{
    for (const auto& [slope, step] : {std::pair(0.09f, 0.5f), {0.2f, 0.5f}, {0.3f, 0.4f}})
    {
        MillingHost host({0, 0, 0}, {60, 60, 25}, 0.5f);
        host.engine->SetTool(host.MakeEndMill(10, 40), 0);
        for (float z = 25 - step; z >= 6; z -= step)
            MillCircle(host, 30, 30, z, 17 + (25 - z) * slope);
        Renderer renderer;
        host.engine->Render(&renderer);
        const float rim = 12 + step * slope;
        float length = 0;
        float error = 0;
        float worst = 0;
        for (const auto& [group, lines] : renderer.lines)
            for (const qdvRenderLine& line : lines)
                if (const float radius = std::hypot(line.start.x - 30, line.start.y - 30);
                    line.start.z == 25 && radius < 15)
                {
                    length += Length(line.end - line.start);
                    worst = std::max(worst, std::abs(radius - rim));
                    error += Length(line.end - line.start) * std::abs(radius - rim);
                }
        EXPECT_GT(length, 70);
        EXPECT_LT(worst, 0.24f) << slope;
        EXPECT_LT(error / length, 0.11f) << slope;
    }
}

/// The nails that end in them belong to different steps.
TEST(RenderedHeightFields, HaveNoEdgesOnDraftedWalls)
{
    constexpr auto kMetric = MillingHost::kMetric;
    MillingHost host({0, 0, 0}, {90, 50, 24}, 0.5f);
    host.engine->SetTool(
        misc::MakeAutoPointer<cadcam::qdBullMill>(5, cadcam::MakeCylinderHolder(40, 30, kMetric), 60, 45,
            cadcam::MakeCylinderArbor(10, 5, kMetric), 1, cadcam::qdBullMill::Shoulder(5, 45, kMetric), kMetric),
        0);
    for (float z = 23; z >= 6; z -= 0.4f)
        MillCircle(host, 16, 14, z, 9 - (23 - z) * 0.05f);
    Renderer renderer;
    host.engine->Render(&renderer);
    const auto isWall = [](const auto& p) { return p.z > 8 && p.z < 22 && std::hypot(p.x - 16, p.y - 14) < 13; };
    EXPECT_EQ(renderer.MeasureLines({0, 0, 1}, isWall), 0);
}

/// From nail to nail the surface turns less than the ridge does.
TEST(RenderedHeightFields, HaveWholeEdgesAtLongRidgesWhereverTheNailsStand)
{
    constexpr auto kMetric = MillingHost::kMetric;
    for (const float start : {0.0f, 0.25f, 0.5f, 0.75f})
    {
        MillingHost host({0, 0, 0}, {80, 30, 20}, 1);
        host.engine->SetTool(
            misc::MakeAutoPointer<cadcam::qdBullMill>(10, cadcam::MakeCylinderHolder(40, 30, kMetric), 60, 45,
                cadcam::MakeCylinderArbor(10, 5, kMetric), 3, cadcam::qdBullMill::Shoulder(10, 45, kMetric), kMetric),
            0);
        for (const float y : {start + 11, start + 17})
            host.engine->Cut(host.At(-10, y, 12), host.At(90, y, 12));
        Renderer renderer;
        host.engine->Render(&renderer);
        const auto isRidge = [&](const auto& p) { return std::abs(p.y - start - 14) < 1 && p.z > 12 && p.z < 13; };
        EXPECT_NEAR(renderer.MeasureLines({1, 0, 0}, isRidge), 80, 1) << start;
    }
}

/// Its floor lies in steps as fine as the nails, and rises towards the ridge.
TEST(RenderedHeightFields, HaveWholeEdgesAtRidgesOfAFinelyDividedRamp)
{
    constexpr float kSlope = 0.3f;
    for (const float start : {0.0f, 0.25f, 0.5f, 0.75f})
    {
        MillingHost host({0, 0, 0}, {80, 30, 40}, 1);
        host.engine->SetTool(host.MakeEndMill(12, 60), 0);
        for (const float y : {start + 11, start + 19})
            for (float x = -10; x < 90; ++x)
                host.engine->Cut(host.At(x, y, 10 + kSlope * x), host.At(x + 1, y, 10 + kSlope * (x + 1)));
        Renderer renderer;
        host.engine->Render(&renderer);
        const auto isRidge = [&](const auto& p) { return std::abs(p.y - start - 15) < 1 && p.x > 10 && p.x < 60; };
        EXPECT_NEAR(renderer.MeasureLines({1, 0, 0}, isRidge), 50, 2) << start;
    }
}

/// They are marks of the tool.
TEST(RenderedHeightFields, HaveNoEdgesAtShortRidgesBetweenPasses)
{
    MillingHost host({0, 0, 0}, {60, 40, 20}, 0.5f);
    host.engine->SetTool(host.MakeBallMill(6), 0);
    host.engine->Cut(host.At(10, 20, 18), host.At(25, 20, 18));
    host.engine->Cut(host.At(10, 20, 18), host.At(25, 22.6f, 18));
    Renderer renderer;
    host.engine->Render(&renderer);
    EXPECT_EQ(renderer.MeasureLines({1, 0, 0}, [](const auto& p) { return p.z > 1 && p.z < 19; }), 0);
}

TEST(RenderedHeightFields, LightSteepSlopesOfFinePassesEvenly)
{
    MillingHost host({0, 0, 0}, {60, 60, 25}, 0.3f);
    host.engine->SetTool(MakeBallMill(2), 0);
    for (float z = 24.5f; z >= 6; z -= 0.5f)
        MillCircle(host, 30, 30, z, 14 + (25 - z) * 0.2f);
    Renderer renderer;
    host.engine->Render(&renderer);
    int count = 0;
    float error = 0;
    for (const auto& [group, triangles] : renderer.triangles)
        for (const qdvRenderTriangle& triangle : triangles)
            for (int i = 0; i < 3; ++i)
            {
                const MillingHost::Point& place = triangle.positions[i];
                const MillingHost::Point out = Normalized(MillingHost::Point{place.x - 30, place.y - 30, 0});
                if (place.z < 10 || place.z > 22 || Length(place - out * 15 - MillingHost::Point{30, 30, place.z}) > 5)
                    continue;
                ++count;
                error += std::acos(
                    std::min(Dot(triangle.normals[i], Normalized(out + MillingHost::Point{0, 0, 0.2f})), 1.0f));
            }
    ASSERT_GT(count, 1000);
    EXPECT_LT(error / static_cast<float>(count), 0.06f);
}

/// All nails of a row end in the same side of their pass, when these are two nails apart.
TEST(RenderedHeightFields, LightASlopeEvenlyWhosePassesKeepStepWithTheNails)
{
    const MillingHost::Point slope = Normalized(MillingHost::Point{-0.3f, 0.1f, 1});
    for (const float start : {0.0f, 0.1f, 0.2f, 0.3f})
    {
        SCOPED_TRACE(start);
        MillingHost host({0, 0, 0}, {40, 40, 30}, 0.4f);
        host.engine->SetTool(MakeBallMill(8), 0);
        for (float y = start - 1.6f; y < 42; y += 0.8f)
            host.engine->Cut(host.At(-5, y, 8.5f - 0.1f * y), host.At(45, y, 23.5f - 0.1f * y));
        Renderer renderer;
        host.engine->Render(&renderer);
        float least = 1;
        int count = 0;
        for (const auto& [group, triangles] : renderer.triangles)
            for (const qdvRenderTriangle& triangle : triangles)
                for (int i = 0; i < 3; ++i)
                    if (const auto& [x, y, z] = triangle.positions[i];
                        std::min(x, y) > 2 && std::max(x, y) < 38 && z > 5)
                    {
                        least = std::min(least, Dot(triangle.normals[i], slope));
                        ++count;
                    }
        EXPECT_GT(count, 100);
        EXPECT_GT(least, 0.9985f); // passes lean by 0.1
    }
}

/// Where it gets steeper, some nails lie where two passes meet, and end in both.
TEST(RenderedHeightFields, LightAHollowEvenlyWhosePassesKeepStepWithTheNails)
{
    constexpr float kRadius = 40;
    MillingHost host({0, 0, 0}, {40, 40, 20}, 0.4f);
    host.engine->SetTool(MakeBallMill(8), 0);
    for (float y = 0; y < 40.1f; y += 0.8f)
    {
        const float z = kRadius + 1 - std::sqrt((kRadius - 4) * (kRadius - 4) - (y - 20) * (y - 20)) - 4;
        host.engine->Cut(host.At(-5, y, z), host.At(45, y, z));
    }
    Renderer renderer;
    host.engine->Render(&renderer);
    float least = 1;
    for (const auto& [group, triangles] : renderer.triangles)
        for (const qdvRenderTriangle& triangle : triangles)
            for (int i = 0; i < 3; ++i)
                if (const auto& [x, y, z] = triangle.positions[i];
                    std::min(x, y) > 2 && std::max(x, y) < 38 && z > 0.5f)
                {
                    const float across = (20 - y) / kRadius;
                    least = std::min(least, Dot(triangle.normals[i], {0, across, std::sqrt(1 - across * across)}));
                }
    EXPECT_GT(least, 0.9995f); // passes lean by 0.1
}

/// What the first pass leaves for the last one is mostly thinner than the nails' distance, so few nails tell of it.
TEST(RenderedHeightFields, HaveTheColorOfTheLastPassOnWallsAndBesideThem)
{
    constexpr float kLeft = 0.3f;
    constexpr float kFloor = 5;
    for (const auto mode : {VerifierUtil::WDM_TOOL, VerifierUtil::WDM_OPERATION})
        for (const bool isRound : {true, false})
        {
            SCOPED_TRACE(std::to_string(mode) + (isRound ? " round" : " straight"));
            MillingHost host({0, 0, 0}, {60, 60, 15});
            host.engine->SetDrawMode(mode);
            for (const int pass : {0, 1})
            {
                const float left = pass == 0 ? kLeft : 0;
                host.engine->SetTool(host.MakeEndMill(12, 40), pass);
                host.engine->SetOperation(pass + 1);
                if (isRound)
                    MillCircle(host, 30, 30, kFloor, 21 + left);
                else
                    host.engine->Cut(host.At(-10, 8.4f - left, kFloor), host.At(70, 8.4f - left, kFloor));
            }
            Renderer renderer;
            host.engine->Render(&renderer);

            std::map<std::array<float, 3>, std::array<float, 2>> areas; // of the wall and the floor, by colour
            for (const auto& [group, triangles] : renderer.triangles)
                for (const qdvRenderTriangle& triangle : triangles)
                {
                    const auto& [a, b, c] = triangle.positions;
                    const auto middle = (a + b + c) / 3;
                    const auto face = Cross(b - a, c - a);
                    const float distance = isRound ? std::hypot(middle.x - 30, middle.y - 30) - 15 : 14.4f - middle.y;
                    const bool isWall = std::abs(face.z) < Length(face) / 2;
                    const bool isWanted = isWall ? std::abs(distance) < 0.1f && std::abs(middle.x - 30) < 29
                                                 : std::abs(middle.z - kFloor) < 0.01f;
                    if (isWanted)
                        areas[{triangle.colors[0].red, triangle.colors[0].green, triangle.colors[0].blue}][!isWall] +=
                            Length(face) / 2;
                }
            const float length = isRound ? 2 * std::numbers::pi_v<float> * 15 : 60;
            ASSERT_EQ(areas.size(), 2);
            const auto [last, first] = std::minmax(areas.begin()->second, areas.rbegin()->second,
                [](const auto& a, const auto& b) { return a[1] < b[1]; });
            EXPECT_EQ(first[0], 0);
            EXPECT_NEAR(last[0], length * 10, length / 2);
            EXPECT_NEAR(last[1], length * kLeft, 0.1f * length * kLeft);
        }
}

/// Programs have three decimals, so a second way along a wall goes a little deeper here and there. Where only one tool
/// went down to the foot, it has finished all of the wall.
TEST(RenderedHeightFields, KeepTheColorOfWallsThatAnotherToolFinishesAgain)
{
    constexpr float kSlope = 0.035f;
    constexpr float kFoot = 5;
    for (const auto& [deeper, floors] :
        {std::pair(-0.001f, std::array{kFoot, kFoot}), {0.0001f, {kFoot, kFoot}}, {0.0004f, {kFoot, kFoot}},
            {0.002f, {kFoot, kFoot}}, {-0.002f, {10.5f, kFoot}}, {0.002f, {10.5f, kFoot}}, {0.002f, {kFoot, 10.5f}}})
    {
        SCOPED_TRACE(testing::Message() << deeper << ' ' << floors[0] << ' ' << floors[1]);
        MillingHost host({0, 0, 0}, {60, 40, 16}, 0.17f);
        host.engine->SetDrawMode(VerifierUtil::WDM_TOOL);
        for (const int pass : {0, 1})
        {
            const float radius = pass == 0 ? 3.0f : 1.5f;
            host.engine->SetTool(host.MakeEndMill(2 * radius, 40), pass);
            const float y = 20 + (pass == 0 ? 0 : deeper) - radius * std::hypot(1.0f, kSlope);
            host.engine->Cut(host.At(-10, y - 10 * kSlope, floors[pass]), host.At(70, y + 70 * kSlope, floors[pass]));
        }
        Renderer renderer;
        host.engine->Render(&renderer);

        std::set<std::array<float, 3>> colors;
        std::set<std::array<float, 3>> colorsAtFoot;
        for (const auto& [group, triangles] : renderer.triangles)
            for (const qdvRenderTriangle& triangle : triangles)
            {
                const auto& [a, b, c] = triangle.positions;
                const auto middle = (a + b + c) / 3;
                const auto face = Cross(b - a, c - a);
                const bool isInWall =
                    std::abs(face.y) > 0.9f * Length(face) && std::abs(middle.y - 20 - kSlope * middle.x) < 0.1f;
                if (isInWall || std::abs(middle.z - kFoot) < 0.01f)
                    (isInWall ? colors : colorsAtFoot)
                        .insert({triangle.colors[0].red, triangle.colors[0].green, triangle.colors[0].blue});
            }
        EXPECT_EQ(colors.size(), 1);
        EXPECT_TRUE(std::ranges::includes(colorsAtFoot, colors));
    }
}

/// On some of its way the second tool goes a little deeper, on some it doesn't reach the wall.
TEST(RenderedHeightFields, KeepTheColorOfDraftedWallsThatAnotherToolFinishesAgain)
{
    using cadcam::kMetric;
    constexpr float kSlope = 0.025f;
    MillingHost host({0, 0, 0}, {60, 40, 16}, 0.14f);
    host.engine->SetDrawMode(VerifierUtil::WDM_TOOL);
    for (const int pass : {0, 1})
    {
        const float diameter = pass == 0 ? 6.0f : 3.0f;
        const float deeper = pass == 0 ? 0 : 0.0008f;
        host.engine->SetTool(
            misc::MakeAutoPointer<cadcam::qdTaperMill>(diameter, cadcam::MakeCylinderHolder(40, 30, kMetric), 60, 50,
                cadcam::MakeCylinderArbor(14, 4, kMetric), 0, 3, cadcam::qdCornerRadiusType::None, kMetric),
            pass);
        const float y = 20 - diameter / 2 * std::hypot(1.0f, kSlope);
        host.engine->Cut(host.At(-10, y - deeper, 5), host.At(70, y + 80 * kSlope + deeper, 5));
    }
    Renderer renderer;
    host.engine->Render(&renderer);

    std::set<std::array<float, 3>> colors;
    for (const auto& [group, triangles] : renderer.triangles)
        for (const qdvRenderTriangle& triangle : triangles)
        {
            const auto& [a, b, c] = triangle.positions;
            const auto face = Cross(b - a, c - a);
            const bool isVisible = Length(face) > 0.001f;
            if (isVisible && std::abs(face.y) > 0.9f * Length(face) && std::abs(face.z) > 0.03f * Length(face))
                colors.insert({triangle.colors[0].red, triangle.colors[0].green, triangle.colors[0].blue});
        }
    EXPECT_EQ(colors.size(), 1);
}

/// A deeper cut leaves it there bit by bit, so a ledge begins that is narrower than the nails' distance.
TEST(RenderedHeightFields, HaveNoLinesOnAWallAboveTheStartOfALedge)
{
    constexpr auto kMetric = MillingHost::kMetric;
    for (const float wall : {20.0f, 20.066f})
    {
        MillingHost host({0, 0, 0}, {30, 40, 20}, 0.25f, VerifierUtil::QDV_FM_FIELD);
        host.engine->SetTool(
            misc::MakeAutoPointer<cadcam::qdBullMill>(10, cadcam::MakeCylinderHolder(50, 30, kMetric), 60, 40,
                cadcam::MakeCylinderArbor(10, 4, kMetric), 2, cadcam::qdBullMill::Shoulder(10, 40, kMetric), kMetric),
            0);
        const float x = wall - 5;
        host.engine->Cut(host.At(x, -10, 12), host.At(x, 50, 12));
        host.engine->Cut(host.At(x, -10, 4), host.At(x, 20, 4));
        host.engine->CircularCut(host.At(x, 20, 4), host.At(x - 3, 23, 4), {x - 3, 20, 4}, {0, 0, 1});
        Renderer renderer;
        host.engine->Render(&renderer);
        const auto isOnWall = [&](const auto& p)
        { return std::abs(p.x - wall) < 0.1f && p.z > 14 && p.y > 1 && p.y < 39; };
        EXPECT_EQ(renderer.MeasureLines({0, 0, 1}, isOnWall), 0) << wall;
    }
}

/// The border passes nails where these are finer on both sides.
TEST(RenderedHeightFields, HaveWholeLinesBetweenColorsFromAWallIntoItsFillet)
{
    constexpr auto kMetric = MillingHost::kMetric;
    MillingHost host({0, 0, 0}, {80, 60, 20}, 0.24f, VerifierUtil::QDV_FM_FIELD);
    for (const float radius : {5.0f, 2.5f}) // the finer mill clears corners that the other one has left
    {
        const double diameter = 2 * radius;
        host.engine->SetTool(
            misc::MakeAutoPointer<cadcam::qdBullMill>(diameter, cadcam::MakeCylinderHolder(50, 30, kMetric), 60, 40,
                cadcam::MakeCylinderArbor(diameter, 4, kMetric), 2, cadcam::qdBullMill::Shoulder(diameter, 40, kMetric),
                kMetric),
            radius == 5 ? 0 : 1);
        for (int i = 0; i < 12; ++i)
        {
            const float angle = 0.3f + 0.5f * static_cast<float>(i);
            const MillingHost::Point along(std::cos(angle), std::sin(angle), 0);
            const MillingHost::Point aside(-along.y, along.x, 0);
            const MillingHost::Point middle(
                10.0f + 20 * static_cast<float>(i % 4), 10.0f + 20 * static_cast<float>(i / 4), 8);
            const auto at = [&](float x, float y)
            {
                const auto [px, py, pz] = middle + along * (x + radius - 7) + aside * (y + radius - 7);
                return host.At(px, py, pz);
            };
            host.engine->Cut(at(4, 0), at(0, 0));
            host.engine->Cut(at(0, 0), at(0, 4));
        }
    }
    Renderer renderer;
    host.engine->Render(&renderer);
    using Place = std::array<float, 3>;
    using Edge = std::pair<Place, Place>;
    const auto getEdge = [](const MillingHost::Point& a, const MillingHost::Point& b) -> Edge {
        return std::minmax(Place{a.x, a.y, a.z}, Place{b.x, b.y, b.z});
    };
    std::set<Edge> lines;
    for (const qdvRenderLine& line : renderer.lines | std::views::values | std::views::join)
        lines.insert(getEdge(line.start, line.end));
    std::map<Edge, float> greens; // of the first triangle
    float border = 0;
    float missing = 0;
    for (const qdvRenderTriangle& triangle : renderer.triangles | std::views::values | std::views::join)
        for (int i = 0; i < 3; ++i)
        {
            const auto& a = triangle.positions[i];
            const auto& b = triangle.positions[(i + 1) % 3];
            const auto [known, isNew] = greens.emplace(getEdge(a, b), triangle.colors[0].green);
            if (isNew || known->second == triangle.colors[0].green || std::max(a.z, b.z) > 19)
                continue;
            border += Length(b - a);
            missing += lines.contains(known->first) ? 0 : Length(b - a);
        }
    EXPECT_GT(border, 100);
    EXPECT_LT(missing, 0.05f);
}

TEST(RenderedHeightFields, TellMoveIdsInsteadOfColors)
{
    MillingHost host({0, 0, 0}, {40, 40, 10}, 1);
    host.engine->SetTool(MillingHost::MakeEndMill(8, 40), 7);
    host.engine->SetDrawMode(static_cast<VerifierUtil::WorkpieceDrawModes>(9999));
    host.engine->SetOperation(5);
    host.engine->Cut(host.At(-5, 20, 5), host.At(45, 20, 5));
    MoveIdRenderer renderer;
    host.engine->Render(&renderer);
    EXPECT_EQ(renderer.ids, (std::set<std::int32_t>{-1, 5}));
    EXPECT_FALSE(renderer.hasOthers);
}

INSTANTIATE_TEST_SUITE_P(Models, RenderedSurfaces,
    testing::Values(VerifierUtil::QDV_FM_FIELD, VerifierUtil::QDV_FM_EXTFIELD, VerifierUtil::QDV_FM_DEXELBLOCK),
    [](const auto& model)
    {
        return model.param == VerifierUtil::QDV_FM_FIELD      ? "HeightField"
               : model.param == VerifierUtil::QDV_FM_EXTFIELD ? "UprightNails"
                                                              : "ThreeBoards";
    });
} // namespace
