/*
 * Fills stocks from meshes that are closed, open, inside out or in pieces, and compares the volume
 * with one worked out by hand. Most shapes come from the points of a double pyramid, which the
 * helpers turn, flip or take apart before qdvInitStockMesh hands them to the stock. With three
 * boards each one is measured alone, so that a board filled wrongly cannot hide behind the others.
 * Height fields are measured through the stock itself.
 */
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"
#include "qdVerifierCore/src/workpiece/qdvFieldWorkpiece.h"
#include "qdVerifierUtil/src/stocks/qdvInitStockMesh.h"
#include "qdverifiermath/Quaternion.h"
#include "tests/meshes/MeshTesting.h"
#include "tests/qdVerifierCore/src/workpiece/MeasureBoard.h"

namespace
{
using namespace Verifier;
using cadcam::Corners;
using cadcam::FloatMesh;
using cadcam::FloatPoint;
using MeshPointer = misc::qdAutoPointer<FloatMesh>;

/// Two pyramids on one base, which stands in for any closed mesh, and the middle of a side.
const std::vector<FloatPoint> kPoints{
    {20, 0, 0}, {0, 20, 0}, {-20, 0, 0}, {0, -20, 0}, {0, 0, 20}, {0, 0, -20}, {10, 10, 0}};
// Corners run counterclockwise as seen from outside, here and in kBottom; TurnInsideOut reverses
// just that.
const std::vector<Corners> kTop{{0, 1, 4}, {1, 2, 4}, {2, 3, 4}, {3, 0, 4}};
const std::vector<Corners> kBottom{{1, 0, 5}, {2, 1, 5}, {3, 2, 5}, {0, 3, 5}};
// The base is a square with diagonals of 40 and so an area of 800; times 20 / 3 that is about 5333
// for one pyramid.
constexpr float kPyramid = 20 * 20 * 20 * 2 / 3.0f;

MeshPointer MakeMesh(
    const std::vector<Corners>& triangles, const FloatPoint& move = {}, const MATH::Quaternion<float>& turn = {})
{
    std::vector<FloatPoint> points = kPoints;
    // Turns about the origin first and moves afterwards, so the move is not turned along.
    for (FloatPoint& point : points)
        point = turn.Rotate(point) + move;
    return misc::MakeAutoPointer<FloatMesh>(cadcam::MakeMesh(points, triangles));
}

std::vector<Corners> Join(std::vector<Corners> a, const std::vector<Corners>& b)
{
    a.insert(a.end(), b.begin(), b.end());
    return a;
}

std::vector<Corners> TurnInsideOut(std::vector<Corners> triangles)
{
    for (Corners& corners : triangles)
        std::swap(corners[0], corners[1]);
    return triangles;
}

/// Surfaces that touch each other as far as rounding lets them, but have no points in common.
MeshPointer TakeApart(const std::vector<Corners>& triangles, const MATH::Quaternion<float>& turn)
{
    std::vector<FloatPoint> points;
    std::vector<Corners> apart;
    for (const auto& [a, b, c] : triangles)
    {
        const auto first = static_cast<std::uint32_t>(points.size());
        // The body surrounds the origin, so the sum of the corners points outwards. For the first
        // triangle the shift is 0.00002 along each axis, some ten steps of a float at 20.
        // Neighbours shift in different directions, so corners they shared are no longer equal.
        const FloatPoint outwards = (kPoints[a] + kPoints[b] + kPoints[c]) * 1e-6f;
        for (const std::uint32_t corner : {a, b, c})
            points.push_back(turn.Rotate(kPoints[corner] + outwards));
        apart.push_back({first, first + 1, first + 2});
    }
    return misc::MakeAutoPointer<FloatMesh>(cadcam::MakeMesh(points, apart));
}

TEST(MeshNails, FillStocks)
{
    const std::vector<Corners> closed = Join(kTop, kBottom);
    // Splits the first triangle at the middle of its lower side, while the triangle below keeps
    // that side whole. The two surfaces then meet without having a side in common.
    const std::vector<Corners> divided = Join({{0, 6, 4}, {6, 1, 4}}, {kTop.begin() + 1, kTop.end()});
    const std::vector<Corners> withoutOne(closed.begin() + 1, closed.end());
    const auto pipe = misc::MakeAutoPointer<FloatMesh>(cadcam::MakeBox<float>({0, 0, 0}, {40, 40, 40}));
    auto& sides = pipe->GetTriangles();
    sides.erase(sides.begin(), sides.begin() + 4);
    const auto pot = misc::MakeAutoPointer<FloatMesh>(cadcam::MakeBox<float>({0, 0, 0}, {40, 40, 40}));
    pot->GetTriangles().erase(pot->GetTriangles().begin() + 2, pot->GetTriangles().begin() + 4);
    // Needs points and triangles of its own, or the swaps below would turn the pot over as well.
    const auto potInsideOut = pot.DeepCopy();
    for (auto& triangle : potInsideOut->GetTriangles())
        std::swap(triangle.vertexIndices[0], triangle.vertexIndices[1]);
    const auto coarse = misc::MakeAutoPointer<FloatMesh>(
        cadcam::qdContainerMesh<float>(kPoints, MakeMesh(kTop)->GetTriangles(), cadcam::kMetric, 0.001f));
    const auto turn = MATH::Quaternion<float>::FromAxisAngle(34, {1, 2, 3});
    // An open mesh is expected to be filled as if a flat lid closed it. Over another mesh, the one
    // open below reaches down to the lowest point of both instead: the second one ends at z = -30,
    // which adds a prism of 800 * 30 under the first. Material that two meshes share counts once,
    // so one in the other gives the volume of a single one.
    const struct
    {
        const char* name;
        std::vector<MeshPointer> meshes;
        float volume;
    } cases[] = {
        {"upright", {MakeMesh(closed)}, 2 * kPyramid},
        {"turned", {MakeMesh(closed, {100, -30, 7}, turn)}, 2 * kPyramid},
        {"inside out", {MakeMesh(TurnInsideOut(closed), {}, turn)}, 2 * kPyramid},
        {"every triangle twice", {MakeMesh(Join(closed, closed), {}, turn)}, 2 * kPyramid},
        {"two apart", {MakeMesh(closed, {}, turn), MakeMesh(closed, {50, 0, 0})}, 4 * kPyramid},
        {"one in the other", {MakeMesh(closed), MakeMesh(closed)}, 2 * kPyramid},
        {"open below", {MakeMesh(kTop, {3, 4, 5})}, kPyramid},
        {"open below, over another one", {MakeMesh(kTop), MakeMesh(closed, {50, 0, -10})},
            kPyramid + 800 * 30 + 2 * kPyramid},
        {"open below, inside out", {MakeMesh(TurnInsideOut(kTop))}, kPyramid},
        {"open below, with a precision of its own", {coarse}, kPyramid},
        {"open above", {MakeMesh(kBottom)}, kPyramid},
        {"open at a side", {MakeMesh(withoutOne, {}, turn)}, 2 * kPyramid},
        {"open at both ends", {pipe}, 40 * 40 * 40},
        {"a pot", {pot}, 40 * 40 * 40},
        {"a pot inside out", {potInsideOut}, 40 * 40 * 40},
        {"without common sides", {TakeApart(Join(divided, kBottom), turn)}, 2 * kPyramid},
        {"without common points", {TakeApart(closed, turn)}, 2 * kPyramid},
    };
    for (const auto& c : cases)
    {
        const VerifierUtil::qdvInitStockMesh geometry(c.meshes);
        qdvExtFieldWorkpiece stock;
        stock.Set3Ortho(true);
        stock.Initialize(geometry, 0, {}, 0.25f, {});
        for (qdvListSurface& board : stock.GetSurfaces())
            EXPECT_NEAR(MeasureBoard(board, stock.GetNailVolumes()), c.volume, 0.015f * c.volume)
                << c.name << ' ' << board.GetDirection();
    }
}

/// They have neither sides nor an underside.
TEST(MeshNails, FillSkinsDownToTheFloor)
{
    constexpr std::uint32_t kCells = 80;
    constexpr float kCell = 0.25f;
    constexpr float kDepth = 7;
    for (const bool looksDown : {false, true})
        for (const float unit : {1.0f, 1 / 25.4f})
        {
            std::vector<FloatPoint> points;
            std::vector<Corners> triangles;
            // Points 7 to 73 in both directions lie on the floor at 0 and the others at 7, so the
            // rim stands around a pocket without material.
            const auto isPocket = [](std::uint32_t i) { return i > 6 && i < kCells - 6; };
            for (std::uint32_t j = 0; j <= kCells; ++j)
                for (std::uint32_t i = 0; i <= kCells; ++i)
                    points.push_back(FloatPoint{i * kCell, j * kCell, isPocket(i) && isPocket(j) ? 0 : kDepth} * unit);
            for (std::uint32_t j = 0; j < kCells; ++j)
                for (std::uint32_t i = 0; i < kCells; ++i)
                {
                    // A row has one point more than cells, 81 in all. Cell 2 of row 1 starts at
                    // point 83, and its other corners are 84, 165 and 164.
                    const std::uint32_t corner = j * (kCells + 1) + i;
                    triangles.push_back({corner, corner + 1, corner + kCells + 2});
                    triangles.push_back({corner, corner + kCells + 2, corner + kCells + 1});
                }
            double volume = 0;
            // Under a flat triangle the volume down to z = 0 is its mean height times the area of
            // half a cell. The points are scaled already, so only the cell still needs the unit.
            for (const auto& [a, b, c] : triangles)
                volume += (points[a].z + points[b].z + points[c].z) / 3 * (kCell * unit) * (kCell * unit) / 2;

            const auto mesh = misc::MakeAutoPointer<FloatMesh>(
                cadcam::MakeMesh(points, looksDown ? TurnInsideOut(triangles) : triangles));
            qdvExtFieldWorkpiece stock;
            stock.Set3Ortho(true);
            stock.Initialize(VerifierUtil::qdvInitStockMesh(mesh), 0, {}, 0.25f * unit, {});
            // As a ratio, the same tolerance holds for both units.
            for (qdvListSurface& board : stock.GetSurfaces())
                EXPECT_NEAR(MeasureBoard(board, stock.GetNailVolumes()) / volume, 1, 0.03) << looksDown << ' ' << unit;
        }
}

/// A height field has no room below an overhang.
TEST(MeshNails, FillHeightFields)
{
    // The lower pyramid counts as the whole prism around it, 800 * 20, because everything beneath
    // the surface is filled down to the lowest point.
    qdvFieldWorkpiece stock;
    stock.Initialize(VerifierUtil::qdvInitStockMesh(MakeMesh(Join(kTop, kBottom))), 0, {}, 0.25f, {});
    EXPECT_NEAR(stock.GetMaterialVolume(), kPyramid + 20 * 800, 0.015f * 20 * 800);

    // A wedge whose upright sides are those of the stock.
    const auto wedge = misc::MakeAutoPointer<FloatMesh>(
        cadcam::MakeMesh<float>({{0, 0, 0}, {30, 0, 0}, {30, 20, 0}, {0, 20, 0}, {30, 0, 10}, {30, 20, 10}},
            {{0, 2, 1}, {0, 3, 2}, {1, 2, 5}, {1, 5, 4}, {0, 4, 5}, {0, 5, 3}, {0, 1, 4}, {3, 5, 2}}));
    qdvFieldWorkpiece field;
    field.Initialize(VerifierUtil::qdvInitStockMesh(wedge), 0, {}, 1, {});
    // Half a block of 30 by 20 by 10.
    EXPECT_NEAR(field.GetMaterialVolume(), 3000, 30);
}
} // namespace
