/*
 * Builds a flat plate of square cells, displaces some of its vertices or recolours some cells,
 * runs SmoothBorders on it and compares the result with the plate as it was. MakePlate makes the
 * mesh and MakeToothed puts a jagged border between two kinds into it. Vertices lie row by row, so
 * that y * kCount + x finds the same vertex before and after, also in pieces cut from one plate. A
 * surface in pieces needs more steps: SmoothInnerBorders has to give the margins of both pieces
 * before FindMovesOfEnds can find how their common vertices move, and these moves then go into
 * SmoothBorders.
 */
#include "qdVerifierCore/src/rendering/SmoothBorders.h"

#include "qdVerifierCore/src/triangulation/colors/JoinFaces.h"

#include <gtest/gtest.h>

#include <array>
#include <cmath>
#include <functional>

namespace
{
using namespace Verifier;

// Twenty vertices make 19 cells in a row, so loops over cells stop at y + 1 < kCount.
constexpr std::uint32_t kCount = 20; ///< of vertices in each row

/// A plate of square cells, before its vertices are moved.
Dual::Surface MakePlate(const std::function<Dual::SurfaceKind(std::uint32_t x, std::uint32_t y)>& getKind)
{
    Dual::Surface surface;
    for (std::uint32_t i = 0; i < kCount * kCount; ++i)
        surface.vertices.emplace_back(i % kCount, i / kCount, 0);
    for (std::uint32_t y = 0; y + 1 < kCount; ++y)
        for (std::uint32_t x = 0; x + 1 < kCount; ++x)
        {
            const std::uint32_t first = y * kCount + x;
            // Both triangles share the diagonal from the first corner and run counterclockwise
            // seen from +z, which agrees with the normal. Tests that compute normals from the
            // corners or look for a triangle by its corners rely on this order.
            surface.triangles.push_back({{first, first + 1, first + kCount + 1}, {0, 0, 1}, getKind(x, y)});
            surface.triangles.push_back({{first, first + kCount + 1, first + kCount}, {0, 0, 1}, getKind(x, y)});
        }
    return surface;
}

// The column of vertices on the upright part of the border, which turns at row 4 into a part along
// that row.
constexpr std::uint32_t kLeft = 6;
// Rows 4 to 9 stay straight, so that the corner at (6, 4) is tested apart from the teeth.
constexpr std::uint32_t kFirstTooth = 10;

/// The upper right part has another colour, with teeth along one side, away from its corner.
Dual::Surface MakeToothed(Dual::SurfaceKind kind, Dual::SurfaceKind other)
{
    Dual::Surface surface =
        MakePlate([=](std::uint32_t x, std::uint32_t y) { return x >= kLeft && y >= 4 ? other : kind; });
    // Odd rows go right and even rows left: row 10 gets x = 5.6 and row 11 gets x = 6.4. Just x
    // changes, so the rows keep their y.
    for (std::uint32_t y = kFirstTooth; y < kCount; ++y)
        surface.vertices[y * kCount + kLeft].x += y % 2 ? 0.4f : -0.4f;
    return surface;
}

TEST(SmoothBorders, TakesTeethAwayButNoCorners)
{
    Dual::Surface surface = MakeToothed(kOfFace | 1, kOfFace | 2);
    const std::vector<Dual::Vector> toothed = surface.vertices;
    SmoothBorders(surface, 1);
    for (std::uint32_t i = 0; i < toothed.size(); ++i)
    {
        const std::uint32_t y = i / kCount;
        const bool wasToothed = i % kCount == kLeft && y >= kFirstTooth;
        const bool mayGoOn = y + 1 == kCount; // in another piece
        // A tooth is 0.4 off the line, so it needs more room to move than the 0.3 that other
        // vertices get, corners included. The last row gets the smaller limit too, as a border
        // that reaches the end of the surface may continue elsewhere.
        EXPECT_LT(Length(surface.vertices[i] - toothed[i]), wasToothed && !mayGoOn ? 0.6f : 0.3f)
            << "how far a " << (wasToothed ? "tooth" : "vertex") << " has moved at " << i % kCount << ", " << y;
        // The last two rows are left out, as the open end holds them back. In the others an
        // unsmoothed tooth would fail, being 0.4 away where 0.15 is allowed.
        if (wasToothed && y + 2 < kCount)
        {
            EXPECT_NEAR(surface.vertices[i].x, kLeft, 0.15f) << "the border should be straight in row " << y;
        }
    }
}

/// As where two ball mills leave nearly the same surface.
TEST(SmoothBorders, TakesLongWavesAway)
{
    constexpr float kMiddle = 10;
    Dual::Surface surface = MakePlate([](std::uint32_t x, std::uint32_t) { return kOfFace | (x < kMiddle ? 1 : 2); });
    // One wave takes about 10.5 rows (2 * pi / 0.6), so neighbouring vertices hardly differ and
    // smoothing over a few of them would not be enough.
    for (std::uint32_t y = 0; y < kCount; ++y)
        surface.vertices[y * kCount + 10].x += 0.4f * std::sin(y * 0.6f);
    SmoothBorders(surface, 1);
    // Rows near both ends are skipped, where the border has neighbours on one side only.
    for (std::uint32_t y = 5; y < 15; ++y)
        EXPECT_NEAR(surface.vertices[y * kCount + 10].x, kMiddle, 0.2f) << "the border should be straight in row " << y;
}

/// Teeth also lie where two pieces meet.
TEST(SmoothBorders, PassesFromPieceToPiece)
{
    constexpr float kSeam = 15;
    const Dual::Surface whole = MakeToothed(kOfFace | 1, kOfFace | 2);
    std::array pieces{whole, whole};
    std::array<BorderMargin, 2> margins;
    for (std::size_t i = 0; i < 2; ++i)
    {
        // Piece 0 keeps the cells of rows 0 to 14 and piece 1 those from row 15 on. For row 14 the
        // two sums are 29 and 30, for row 15 they are 31 and 32, and 2 * kSeam is 30. The vertices
        // stay complete in both pieces, so the same index means the same vertex. Row 15, which has
        // a tooth, belongs to both.
        std::erase_if(pieces[i].triangles,
            [&](const Dual::Triangle& triangle) {
                return (whole.vertices[triangle.corners[1]].y + whole.vertices[triangle.corners[2]].y > 2 * kSeam) ==
                       (i == 0);
            });
        margins[i] = SmoothInnerBorders(pieces[i], {{0, i * kSeam, -1}, {kCount, i == 0 ? kSeam : kCount, 1}}, 1);
    }
    const std::array<const BorderMargin*, 2> all{&margins[0], &margins[1]};
    for (std::size_t i = 0; i < 2; ++i)
    {
        // Needs the margins of both pieces, hence the separate loop before. If the pieces found
        // different moves for row 15, a crack would open between them.
        const Moves moves = FindMovesOfEnds(margins[i], all, 1);
        ASSERT_EQ(moves, FindMovesOfEnds(margins[1 - i], all, 1)) << "both pieces move their common vertices alike";
        SmoothBorders(pieces[i], 1, moves);
        // Piece 0 is checked in rows 12 to 15 and piece 1 in rows 15 to 18, so the common row is
        // checked in both.
        for (std::uint32_t y = i == 0 ? 12 : 15; y <= 15 + 3 * i; ++y)
            EXPECT_NEAR(pieces[i].vertices[y * kCount + kLeft].x, kLeft, 0.15f)
                << "the border should be straight in row " << y << " of piece " << i;
    }
}

TEST(SmoothBorders, LeavesColorsThatSayMoreThanWhichToolWasThere)
{
    // The second kind lacks kOfFace, and this alone must keep the teeth, as the surface is
    // otherwise that of the first test.
    Dual::Surface surface = MakeToothed(kOfFace | 1, 2);
    const Dual::Surface toothed = surface;
    SmoothBorders(surface, 1);
    EXPECT_EQ(surface, toothed) << "the border should stay";
}

/// They are numbered as threads and earlier pictures come to them.
TEST(SmoothBorders, MakesTheSameOfKindsInAnotherOrder)
{
    std::array surfaces{MakeToothed(kOfFace | 1, kOfFace | 2), MakeToothed(kOfFace | 2, kOfFace | 1)};
    for (Dual::Surface& surface : surfaces)
    {
        // Makes the teeth unequal, so that a result which depends on the order of the kinds can't
        // hide behind their regularity.
        for (std::uint32_t y = kFirstTooth; y < kCount; ++y)
            surface.vertices[y * kCount + kLeft].x += 0.03f * std::sin(7.0f * y);
        surface.vertices[(kFirstTooth - 2) * kCount + kLeft].z += 0.05f; // turns to neither side
        SmoothBorders(surface, 1);
    }
    // Compared exactly, without a tolerance. The triangles are left out because their kinds differ
    // by construction.
    EXPECT_EQ(surfaces[0].vertices, surfaces[1].vertices) << "the numbers of kinds should make no difference";
}

/// Unless their colour says more than which tool has left them, or they are larger, or dimples of some nails. At an
/// edge, what lies beyond it doesn't count.
TEST(SmoothBorders, GivesCrumbsTheColorAround)
{
    // Returns how many cells still have the crumb's kind after smoothing. The crumb is a square of
    // size * size cells from (8, 8) on; depth lowers the vertex (9, 9), which is the middle of a
    // crumb of 2 * 2 cells but a corner of a single cell.
    const auto countCells = [](Dual::SurfaceKind face, Dual::SurfaceKind crumb, std::uint32_t size, float depth = 0,
                                std::uint32_t edge = kCount, bool isKnown = false)
    {
        Dual::Surface surface = MakePlate(
            [&](std::uint32_t x, std::uint32_t y) {
                return x >= edge ? kOfFace | 3 : x >= 8 && x < 8 + size && y >= 8 && y < 8 + size ? crumb : face;
            });
        surface.vertices[9 * kCount + 9].z -= depth;
        // Beyond the edge the plate falls by one per column, a slope of 45 degrees. Taking the
        // maximum first keeps the unsigned difference from wrapping left of the edge; with the
        // default edge nothing sinks.
        for (std::uint32_t i = 0; i < surface.vertices.size(); ++i)
            surface.vertices[i].z -= std::max(i % kCount, edge) - edge;
        for (Dual::Triangle& triangle : surface.triangles)
        {
            const auto getPlace = [&](int corner) { return surface.vertices[triangle.corners[corner]]; };
            // Has to follow the moves of vertices above, as MakePlate's upright normals no longer
            // fit a dimple or a slope.
            triangle.normal = Normalized(Cross(getPlace(1) - getPlace(0), getPlace(2) - getPlace(0)));
        }
        std::vector<Dual::Vector> places;
        // With known normals, triangles share no vertices: each corner gets its own copy and one
        // entry in known at the same index. The old vertices are read until the loop ends, so they
        // are replaced after it.
        for (Dual::Triangle& triangle : surface.triangles)
            for (std::uint32_t& corner : triangle.corners)
                if (isKnown)
                {
                    places.push_back(surface.vertices[corner]);
                    surface.known.push_back({triangle.normal, true, false});
                    corner = static_cast<std::uint32_t>(places.size()) - 1;
                }
        if (isKnown)
            surface.vertices = places;
        SmoothBorders(surface, 1);
        return std::ranges::count(surface.triangles, crumb, &Dual::Triangle::kind) / 2;
    };
    EXPECT_EQ(countCells(kOfFace | 1, kOfFace | 2, 2), 0) << "cells left of a crumb";
    EXPECT_EQ(countCells(kOfFace | 1, kOfFace | 2, 4), 16) << "cells of a larger spot";
    EXPECT_EQ(countCells(kOfFace | 1, 2, 2), 4) << "cells whose colour says more than the tool";
    EXPECT_EQ(countCells(kOfFace | 1, kOfFace | 2, 2, 0.02f), 0) << "cells left of a flat crumb";
    EXPECT_EQ(countCells(kOfFace | 1, kOfFace | 2, 2, 0.2f), 4) << "cells of a dimple";
    EXPECT_EQ(countCells(kOfFace | 1, kOfFace | 2, 1, 0.2f), 0) << "cells left of a dimple at one nail";
    // With the edge at column 10 the crumb of columns 8 and 9 touches the third kind beyond it,
    // which must not keep it from taking the colour of its own side.
    for (const bool isKnown : {false, true})
        EXPECT_EQ(countCells(kOfFace | 1, kOfFace | 2, 2, 0, 10, isKnown), 0)
            << "cells left of a crumb at an edge, " << (isKnown ? "with" : "without") << " known normals";
}

/// Upright nails see how wide a strip of a wall is, but not how high.
TEST(SmoothBorders, GivesNarrowStripsOfWallsTheColorAround)
{
    constexpr float kHeight = 6;
    const auto isStrip = [](std::uint32_t x, std::uint32_t y, std::uint32_t width)
    { return x >= 8 && x < 8 + width && y == 8; };
    // Counts triangles, not cells: a strip 4 cells wide has 8 and keeps them, while one of 2 cells
    // loses its 4.
    for (const auto& [width, left] : {std::pair(2, 0), {4, 8}})
    {
        Dual::Surface surface =
            MakePlate([&](std::uint32_t x, std::uint32_t y) { return kOfFace | (isStrip(x, y, width) ? 2 : 1); });
        // Stands the plate up in the plane y = 0 with cells 1 wide and 6 high. The corners then
        // run so that the normal is -y, as set below.
        for (Dual::Vector& vertex : surface.vertices)
            vertex = {vertex.x, 0, kHeight * vertex.y};
        for (Dual::Triangle& triangle : surface.triangles)
            triangle.normal = {0, -1, 0};
        surface.known.assign(surface.vertices.size(), {{0, -1, 0}, true, false});
        SmoothBorders(surface, 1);
        EXPECT_EQ(std::ranges::count(surface.triangles, kOfFace | 2, &Dual::Triangle::kind), left)
            << "triangles left of a strip " << width << " nails wide";
    }
}

/// Unless it may be the tip of something large, or go on widely there.
TEST(SmoothBorders, GivesCrumbsTheColorAroundWhereTheSurfaceEnds)
{
    for (const auto& [side, left] : {std::pair(0.1f, 0), {0.28f, 2}, {1.0f, 2}})
    {
        Dual::Surface surface =
            MakePlate([](std::uint32_t x, std::uint32_t y) { return kOfFace | (x == 8 && y == 8 ? 2 : 1); });
        const std::uint32_t first = 8 * kCount + 8;
        surface.vertices[first + 1].x = 8 + side;
        // Removes the triangle below the crumb's lower side, so that the surface ends there. Its
        // corners are those of the second triangle of cell (8, 7). The vertex moved above sets how
        // long this open side is: 0.1 still lets the crumb vanish, 0.28 already keeps both its
        // triangles.
        std::erase_if(surface.triangles,
            [&](const Dual::Triangle& triangle) {
                return triangle.corners == std::array{first - kCount, first + 1, first};
            });
        SmoothBorders(surface, 1);
        EXPECT_EQ(std::ranges::count(surface.triangles, kOfFace | 2, &Dual::Triangle::kind), left)
            << "triangles left of a crumb that goes " << side << " along the end";
    }
}
} // namespace
