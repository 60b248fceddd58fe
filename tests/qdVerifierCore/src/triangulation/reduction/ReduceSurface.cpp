/*
 * Runs ReduceSurface on large computed surfaces and on small ones made by hand, and checks what is
 * left. The large ones must lose more than half of their triangles without the sides of a wall
 * cutting each other, or edges straying beyond the tolerance. The small ones have triangles whose
 * corners lie on one line, or vertices almost in one place: depending on what surrounds them, such
 * triangles must gain an area or go.
 */
#include "qdVerifierCore/src/triangulation/reduction/ReduceSurface.h"

#include "qdVerifierCore/src/triangulation/reduction/CutEachOther.h"

#include <gtest/gtest.h>

#include <cmath>
#include <numbers>

namespace
{
using namespace Verifier::Dual;

/// A ball, or with its inside out a hollow.
void AddBall(Surface& surface, float radius, bool isHollow)
{
    constexpr std::uint32_t kRows = 60;
    constexpr std::uint32_t kColumns = 2 * kRows;
    const auto first = static_cast<std::uint32_t>(surface.vertices.size());
    for (std::uint32_t row = 1; row < kRows; ++row)
        for (std::uint32_t column = 0; column < kColumns; ++column)
        {
            const float down = std::numbers::pi_v<float> * row / kRows;
            // Odd rows are shifted by half a column, 1.5 of 3 degrees, so each corner lies between
            // two of the next row.
            const float around = std::numbers::pi_v<float> * (2 * column + row % 2) / kColumns;
            surface.vertices.push_back(
                Vector(std::sin(down) * std::cos(around), std::sin(down) * std::sin(around), std::cos(down)) * radius);
        }
    // Taken before the poles are added, so it marks the end of the rows and is also the index of
    // the upper pole; the lower one is last + 1.
    const auto last = static_cast<std::uint32_t>(surface.vertices.size());
    surface.vertices.insert(surface.vertices.end(), {{0, 0, radius}, {0, 0, -radius}});
    // Swapping two corners reverses the winding, and the normal, which is derived from the places
    // in that order, turns towards the centre with it.
    const auto add = [&](std::uint32_t a, std::uint32_t b, std::uint32_t c)
    {
        if (isHollow)
            std::swap(b, c);
        const auto& places = surface.vertices;
        surface.triangles.push_back({{a, b, c}, Normalized(Cross(places[b] - places[a], places[c] - places[a]))});
    };
    for (std::uint32_t column = 0; column < kColumns; ++column)
    {
        const std::uint32_t next = (column + 1) % kColumns;
        add(last, first + column, first + next);
        for (std::uint32_t row = first; row + kColumns < last; row += kColumns)
        {
            add(row + column, row + kColumns + column, row + kColumns + next);
            add(row + column, row + kColumns + next, row + next);
        }
        add(last + 1, last - kColumns + next, last - kColumns + column);
    }
}

TEST(ReduceSurface, KeepsTheSidesOfThinWallsApart)
{
    // The tolerance of 0.2 is more than the two thinner walls measure, so keeping to it wouldn't
    // by itself keep their sides from passing through each other.
    for (const float thickness : {0.3f, 0.1f, 0.02f})
        for (const std::int32_t threadCount : {1, 8})
        {
            Surface shell;
            AddBall(shell, 10, false);
            AddBall(shell, 10 - thickness, true);
            const std::size_t before = shell.triangles.size();
            ReduceSurface(shell, {0.2f, 1}, threadCount);
            EXPECT_TRUE(FindCuts(shell).empty()) << "the sides cut each other in a wall of " << thickness;
            EXPECT_LT(shell.triangles.size(), before / 2) << "triangles left of a wall of " << thickness;
        }
}

TEST(ReduceSurface, LeavesNoTriangleWithoutAnArea)
{
    const Vector up{0, 0, 1};
    // The first triangle runs along y = 0, and its corner at 5 lies on the long side of the
    // second, which is 0.02 high. Divided there, the second gives two triangles with an area, so
    // the count stays at two.
    const Surface besideThinOne{{{0, 0, 0}, {5, 0, 0}, {10, 0, 0}, {5, 0.02f, 0}},
        {{{2, 0, 1}, up}, {{0, 2, 3}, {0, 0.8f, -0.6f}}}}; // whose normal is that of the surface around it
    // Vertices 0 to 3 lie on the x axis, so the first two triangles have no area. They share the
    // side from 0 to 3, and each has one neighbour with an area, one below the axis and one above.
    const Surface besideEachOther{{{0, 0, 0}, {1, 0, 0}, {2, 0, 0}, {3, 0, 0}, {2, -5, 0}, {1, 5, 0}},
        {{{0, 1, 3}, up}, {{0, 3, 2}, up}, {{3, 1, 4}, up}, {{0, 2, 5}, up}}};
    for (const Surface& surface : {besideThinOne, besideEachOther})
    {
        Surface reduced = surface;
        ReduceSurface(reduced, {0.01f, 1}, 1);
        EXPECT_EQ(reduced.triangles.size(), surface.triangles.size()) << "triangles left";
        for (const auto& [corners, normal, kind] : reduced.triangles)
        {
            const Vector& place = reduced.vertices[corners[0]];
            EXPECT_GT(Cross(reduced.vertices[corners[1]] - place, reduced.vertices[corners[2]] - place).z, 0)
                << "a triangle has no area, or lies upside down";
        }
    }
}

/// Another triangle has the side already that would divide the one beyond. Far away floats tell only larger steps.
TEST(ReduceSurface, WidensTrianglesWithoutAnAreaThatHaveToStay)
{
    const Vector up{0, 0, 1};
    // Vertex 1 lies on the side from 0 to 2 of the first triangle. Beyond that side is {3, 2, 0},
    // and dividing it would need a side from 1 to 3, which {1, 3, 0} already has.
    const Surface besideFold{{{0, 0, 0}, {2, 0, 0}, {3, 0, 0}, {2, -4, 0}, {2, 4, 0}, {1, 4, 0}},
        {{{2, 1, 0}, up}, {{1, 3, 0}, up}, {{3, 2, 0}, up}, {{2, 4, 1}, up}, {{4, 5, 1}, up}}};
    std::vector surfaces{besideFold};
    // Here the side in the way is that from 2 to 3, which the upright third triangle has. Near 1e4
    // neighbouring floats are about 0.001 apart, so a much smaller step in y would be lost in
    // rounding.
    for (const float y : {0.0f, 1e4f})
        surfaces.push_back({{{0, y, 0}, {4, y, 0}, {2, y, 0}, {2, y - 4, 0}, {2, y + 2, 3}},
            {{{0, 1, 2}, up}, {{1, 0, 3}, up}, {{2, 3, 4}, {1, 0, 0}}}});
    for (Surface& surface : surfaces)
    {
        const std::size_t count = surface.triangles.size();
        ReduceSurface(surface, {0.01f, 1}, 1);
        EXPECT_EQ(surface.triangles.size(), count) << "triangles left";
        for (const auto& [corners, normal, kind] : surface.triangles)
        {
            const Vector& place = surface.vertices[corners[0]];
            EXPECT_GT(Length(Cross(surface.vertices[corners[1]] - place, surface.vertices[corners[2]] - place)), 0)
                << "a triangle has no area";
        }
    }
}

/// On the way to a corner that lies on their line, too, they would come to lie on others.
TEST(ReduceSurface, WidensNoTriangleAlongItsLine)
{
    // Vertices 0 to 3 lie on the x axis at 0, 4, 3 and 6. The first two triangles have no other
    // corners, so moving one of these along the axis would give neither an area.
    Surface surface{{{0, 0, 0}, {4, 0, 0}, {3, 0, 0}, {6, 0, 0}, {4, 5, 0}, {4, 3, 3}, {4, 3, -3}},
        {{{0, 1, 2}, {0, 0, 1}}, {{1, 0, 3}, {0, 0, 1}}, {{3, 0, 4}, {0, 0, 1}}, {{2, 3, 5}, {0, 1, 0}},
            {{1, 4, 6}, {1, 0, 0}}}};
    const std::vector<Vector> before = surface.vertices;
    ReduceSurface(surface, {0.01f, 1}, 1);
    EXPECT_EQ(surface.triangles.size(), 5u) << "triangles left";
    ASSERT_EQ(surface.vertices.size(), before.size()) << "vertices left";
    // A tenth of the tolerance leaves room for a small step aside, but not for the way to another
    // corner, which is at least 1 long.
    for (std::size_t i = 0; i < before.size(); ++i)
        EXPECT_LT(Length(surface.vertices[i] - before[i]), 0.001f) << "way of vertex " << i;
    for (const auto& [corners, normal, kind] : surface.triangles)
    {
        const Vector& place = surface.vertices[corners[0]];
        EXPECT_GT(Length(Cross(surface.vertices[corners[1]] - place, surface.vertices[corners[2]] - place)), 0)
            << "a triangle has no area";
    }
}

TEST(ReduceSurface, DropsTrianglesOnOneLineThatLieBackToBack)
{
    const Vector up{0, 0, 1};
    // The first two triangles have the same three corners in opposite order and no area. Without
    // them vertex 1 belongs to no triangle, so it goes too, and vertices 2, 3 and 4 become 1, 2
    // and 3.
    Surface surface{{{0, 0, 0}, {1, 0, 0}, {2, 0, 0}, {2, 5, 0}, {0, 5, 0}},
        {{{1, 2, 0}, up}, {{1, 0, 2}, up}, {{0, 2, 3}, up}, {{0, 3, 4}, up}}};
    ReduceSurface(surface, {0.01f, 1}, 1);
    EXPECT_EQ(surface.triangles, (std::vector<Triangle>{{{0, 1, 2}, up}, {{0, 2, 3}, up}}));
    EXPECT_EQ(surface.vertices, (std::vector<Vector>{{0, 0, 0}, {2, 0, 0}, {2, 5, 0}, {0, 5, 0}}));
}

TEST(ReduceSurface, LeavesOneVertexAtATip)
{
    // Vertices 0 to 3 lie within 0.00009 of each other. Once they are one, the six triangles with
    // two or more corners among them vanish, and {1, 4, 5}, {2, 7, 4}, {3, 5, 6} and {3, 6, 7} are
    // left.
    Surface tip{{{0, 0, 1.00009f}, {0, 0, 1.00007f}, {0, 0, 1.00003f}, {0, 0, 1}, {-4, -4, 0}, {4, -4, 0}, {4, 4, 0},
                    {-4, 4, 0}},
        {}};
    for (const Corners& corners : {Corners{1, 3, 0}, {1, 0, 4}, {1, 4, 5}, {1, 5, 3}, {2, 0, 3}, {2, 3, 7}, {2, 7, 4},
             {2, 4, 0}, {3, 5, 6}, {3, 6, 7}})
        tip.triangles.push_back({corners, {0, 0, 1}});
    ReduceSurface(tip, {0.01f, 1}, 1);
    EXPECT_EQ(tip.triangles.size(), 4u) << "triangles around the tip";
}

TEST(ReduceSurface, NeverStraysByMoreThanTheTolerance)
{
    constexpr int kSide = 100;
    constexpr int kSteps = 16; // along a side
    const auto getHeight = [](int x, int y) { return 0.3f * std::sin(0.23f * x + 0.06f * y) * std::cos(0.17f * y); };
    // Height of the old surface at a place, from the two triangles of its cell, which meet on the
    // diagonal from (x, y) to (x + 1, y + 1). At 0.75 and 0.25 into the cell the weights are 0.25,
    // 0.5 and 0.25, in the order of the sum.
    const auto interpolate = [&](const Vector& place)
    {
        // A place on the far edge, at 100, belongs to cell 99, as there is no cell beyond.
        const int x = std::min(static_cast<int>(place.x), kSide - 1);
        const int y = std::min(static_cast<int>(place.y), kSide - 1);
        const float ofX = place.x - x;
        const float ofY = place.y - y;
        const float between = ofX > ofY ? getHeight(x + 1, y) : getHeight(x, y + 1);
        return (1 - std::max(ofX, ofY)) * getHeight(x, y) + std::abs(ofX - ofY) * between +
               std::min(ofX, ofY) * getHeight(x + 1, y + 1);
    };
    Surface before;
    for (int y = 0; y <= kSide; ++y)
        for (int x = 0; x <= kSide; ++x)
            before.vertices.emplace_back(x, y, getHeight(x, y));
    for (std::uint32_t y = 0; y < kSide; ++y)
        for (std::uint32_t x = 0; x < kSide; ++x)
        {
            // The two triangles must share the diagonal that interpolate() assumes; opposite is
            // one row of 101 and one column further, so first + 102.
            const std::uint32_t first = y * (kSide + 1) + x;
            const std::uint32_t opposite = first + kSide + 2;
            before.triangles.push_back({{first, first + 1, opposite}, {0, 0, 1}});
            before.triangles.push_back({{first, opposite, opposite - 1}, {0, 0, 1}});
        }
    for (const float tolerance : {0.01f, 0.03f, 0.1f})
    {
        Surface reduced = before;
        ReduceSurface(reduced, {tolerance, 1}, 1);
        EXPECT_LT(reduced.triangles.size(), before.triangles.size() / 4)
            << "triangles left with the tolerance " << tolerance;
        float farthest = 0;
        for (const Triangle& triangle : reduced.triangles)
            for (int i = 0; i < 3; ++i)
            {
                const Vector& from = reduced.vertices[triangle.corners[i]];
                const Vector way = reduced.vertices[triangle.corners[(i + 1) % 3]] - from;
                for (int step = 0; step <= kSteps; ++step)
                {
                    const Vector place = from + way * (static_cast<float>(step) / kSteps);
                    // Measured along z, which is never less than the shortest distance to the old
                    // surface.
                    farthest = std::max(farthest, std::abs(place.z - interpolate(place)));
                }
            }
        EXPECT_LT(farthest, 1.01f * tolerance) << "distance from the old surface";
    }
}
} // namespace
