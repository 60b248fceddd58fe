/*
 * Collects in memory what an engine draws, and gives tests the tools to mill or turn a stock, to
 * measure the picture and to compare it with the stock's mesh. The engine fills a Renderer's maps
 * of triangles and lines group by group through the update calls, and the measuring methods read
 * the groups as one picture. A test therefore sets a tool, cuts, renders and measures in that
 * order, since a measurement sees just what has been drawn by then. When the Renderer of a failed
 * test goes out of scope, its destructor hands the same maps to SavePicture.
 */
#include "tests/api/pictures/PictureTesting.h"

#include "geometry2d/qd2dLine.h"
#include "meshes/TriangleTree.h"
#include "tests/api/pictures/SavePicture.h"
#include "tests/meshes/MeshTesting.h"
#include "tools/mills/qdSpherMill.h"
#include "tools/parts/qdExtrudedSolidDefinition.h"
#include "tools/turning/inserts/qdDiamondTurningTool.h"
#include "tools/turning/qdGenericExtrudedTool.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstddef>
#include <cstdint>
#include <filesystem>
#include <iostream>
#include <map>
#include <numbers>
#include <ranges>
#include <span>
#include <string>
#include <utility>
#include <vector>

// Runs while the test that owns the renderer is still the current one, so checks that failed
// before this point count, fatal or not. Outside a test, current_test_info() gives null and
// nothing is saved.
Renderer::~Renderer()
{
    const testing::TestInfo* const test = testing::UnitTest::GetInstance()->current_test_info();
    if (triangles.empty() || test == nullptr || !testing::Test::HasFailure())
        return;
    static int count = 0; // some tests draw several times
    std::string name = std::string(test->test_suite_name()) + '.' + test->name() + '.' + std::to_string(++count);
    // Names of parameterized tests contain slashes, which would make directories:
    // "Models/RenderedSurfaces.X/HeightField.1" becomes "Models.RenderedSurfaces.X.HeightField.1".
    std::ranges::replace(name, '/', '.');
    const auto file = std::filesystem::current_path() / "failedPictures" / (name + ".ppm");
    create_directories(file.parent_path());
    SavePicture(file, triangles, lines);
    std::cout << "What it drew: " << file.string() << '\n';
}

void Renderer::DeleteGroup(std::uint32_t group)
{
    triangles.erase(group);
    lines.erase(group);
}

void Renderer::UpdateTriangles(
    std::uint32_t group, const qdvRenderTriangle* all, std::size_t count, const VerifierUtil::qdvRenderAttributeArrays&)
{
    // Replaces what the group held before. In the copies, moveIds still points to where the
    // engine's triangle did, so it mustn't be read after the call.
    triangles[group].assign(all, all + count);
}

void Renderer::UpdateLines(std::uint32_t group, const qdvRenderLine* all, std::size_t count)
{
    lines[group].assign(all, all + count);
}

float Renderer::MeasureFloor(float height, float left, float right) const
{
    float area = 0;
    for (const qdvRenderTriangle& triangle : triangles | std::views::values | std::views::join)
    {
        const auto& [a, b, c] = triangle.positions;
        const auto isThere = [&](const auto& p) { return std::abs(p.z - height) < 0.01f; };
        if (!isThere(a) || !isThere(b) || !isThere(c))
            continue;
        std::array x{a.x, b.x, c.x};
        std::ranges::sort(x);
        // Left of the middle corner the area grows with the square of the distance from the first
        // corner, right of it the rest shrinks likewise. With corners at 0, 4 and 10, the share
        // before 2 is 2 * 2 / (4 * 10) = 0.1, and before 4 it is 1 - 6 * 6 / (6 * 10) = 0.4.
        const auto getShareBefore = [&](float end) // of the triangle
        {
            // Returning here for ends outside the triangle also keeps the divisors below from
            // being zero if two or three corners have the same X.
            if (end <= x[0] || end >= x[2])
                return end <= x[0] ? 0.0f : 1.0f;
            return end < x[1] ? (end - x[0]) * (end - x[0]) / ((x[1] - x[0]) * (x[2] - x[0]))
                              : 1 - (x[2] - end) * (x[2] - end) / ((x[2] - x[1]) * (x[2] - x[0]));
        };
        area += Length(Cross(b - a, c - a)) / 2 * (getShareBefore(right) - getShareBefore(left));
    }
    return area;
}

float MeasureBetween(const qdvRenderLine& line, float left, float right)
{
    // A line from X = 2 to X = 6 that is 5 long has 5 * (6 - 4) / 4 = 2.5 of its length between 4
    // and 10.
    const auto [first, last] = std::minmax({line.start.x, line.end.x});
    const float length = Length(line.end - line.start);
    // A line across X has no extent to divide by, so it counts as a whole or not at all, and not
    // if it lies right on a limit.
    return first == last ? length * (first > left && first < right)
                         : length * std::max(std::min(last, right) - std::max(first, left), 0.0f) / (last - first);
}

std::size_t Renderer::CountBadEdges() const
{
    std::map<std::array<float, 3>, std::uint32_t> vertices;
    std::vector<cadcam::Corners> all;
    for (const qdvRenderTriangle& triangle : triangles | std::views::values | std::views::join)
        for (cadcam::Corners& corners = all.emplace_back(); const int corner : {0, 1, 2})
        {
            const auto& [x, y, z] = triangle.positions[corner];
            // Corners become one vertex only if their coordinates are exactly equal. A known place
            // keeps its number, a new one gets the count so far, so even a gap of one rounding
            // step separates two triangles.
            corners[corner] = vertices.emplace(std::array{x, y, z}, vertices.size()).first->second;
        }
    return cadcam::GetTopology(all).badEdges;
}

MillingHost::Tool MakeBallMill(double diameter)
{
    constexpr auto kMetric = MillingHost::kMetric;
    return misc::MakeAutoPointer<cadcam::qdSpherMill>(diameter, cadcam::MakeCylinderHolder(40, 30, kMetric), 60, 45,
        cadcam::MakeCylinderArbor(10, 5, kMetric), kMetric);
}

MillingHost::Tool MakeInsert(std::span<const cadcam::qdTPoint2d<double>> corners)
{
    cadcam::qd2dContour<double> outline;
    // The modulo joins the last corner to the first, so callers don't repeat the first one.
    for (std::size_t i = 0; i < corners.size(); ++i)
        outline.AddGeometry(
            misc::MakeAutoPointer<cadcam::qd2dLine<double>>(corners[i], corners[(i + 1) % corners.size()]));
    using Part = cadcam::qdExtrudedSolidDefinition<double>;
    const Part insert({outline}, 1e-6, {0, 0, -3}, 0, MillingHost::kMetric);
    const Part nothing(MillingHost::kMetric);
    return misc::MakeAutoPointer<cadcam::qdGenericExtrudedTool>(cadcam::qdCuttingPartDefinition<double>(insert),
        cadcam::qdHolderDefinition<double>(nothing), MillingHost::kMetric);
}

MillingHost::Tool MakeThreadInsert(double depth, double tip)
{
    // Each flank leans 30 degrees from the insert's axis, and tan(30°) is 1 / sqrt(3). A depth of
    // 3 and a tip of 0.5 give 0.25 + 1.732 = 1.982 on either side.
    const double side = tip / 2 + depth * std::numbers::inv_sqrt3;
    return MakeInsert(
        std::array<cadcam::qdTPoint2d<double>, 4>{{{0, -tip / 2}, {depth, -side}, {depth, side}, {0, tip / 2}}});
}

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
    // X grows by 4 while Z falls by 4, which makes the 45 degrees.
    host.engine->Cut(at(rim - 0.934f, top + 1.5f), at(rim + 3.066f, top - 2.5f));
}

void ExpectToShowTheStock(const MillingHost& host, const Renderer& renderer, double mostAstray)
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
    // Without this check, an empty picture would lead to a division of zero by zero.
    ASSERT_GT(count, 0);
    // The comparison is strict, so a limit of 0 can't be met. A corner counts once for each
    // triangle that has it.
    EXPECT_LT(static_cast<double>(astray) / static_cast<double>(count), mostAstray);
}

// The radius is that of the tool's path. The walls lie the tool's radius farther out and farther
// in. Two half circles are cut because the ends of a full one would coincide.
void MillCircle(MillingHost& host, float x, float y, float z, float radius)
{
    const auto left = MillingHost::At(x - radius, y, z);
    const auto right = MillingHost::At(x + radius, y, z);
    host.engine->CircularCut(right, left, {x, y, z}, {0, 0, 1});
    host.engine->CircularCut(left, right, {x, y, z}, {0, 0, 1});
}

// The names become part of the tests' names, which must be unique: another kind of stock needs its
// own branch here, as it would otherwise be a second "ThreeBoards".
INSTANTIATE_TEST_SUITE_P(Models, RenderedSurfaces,
    testing::Values(VerifierUtil::QDV_FM_FIELD, VerifierUtil::QDV_FM_EXTFIELD, VerifierUtil::QDV_FM_DEXELBLOCK),
    [](const auto& model)
    {
        return model.param == VerifierUtil::QDV_FM_FIELD      ? "HeightField"
               : model.param == VerifierUtil::QDV_FM_EXTFIELD ? "UprightNails"
                                                              : "ThreeBoards";
    });
