/*
 * Tests KeepApart, which moves the vertices of two patches in one cell so that the patches don't
 * go through each other. Helpers build patches from a closed rim, whose pieces each run from a
 * start over a bend to an end, and the tests give each patch one vertex inside. They then check
 * the vertices that KeepApart leaves, or span triangles from them to the rims and look for cuts.
 */
#include "qdVerifierCore/src/triangulation/cells/CellPatches.h"

#include "qdVerifierCore/src/triangulation/reduction/CutEachOther.h"

#include <gtest/gtest.h>

namespace
{
using namespace Verifier::Dual;

/// Around a cell of size 1, at the heights of its four corners.
Patch MakeSheet(const std::array<float, 4>& heights)
{
    constexpr std::array<std::array<float, 2>, 4> kCorners{{{0, 0}, {1, 0}, {1, 1}, {0, 1}}};
    // The remainder lets corner 4 be corner 0 again, so the last piece closes the rim.
    const auto getPlace = [&](int i) { return Vector{kCorners[i % 4][0], kCorners[i % 4][1], heights[i % 4]}; };
    Patch sheet;
    for (int i = 0; i < 4; ++i)
        sheet.rim.push_back({{}, {{}, {getPlace(i), (getPlace(i) + getPlace(i + 1)) / 2, getPlace(i + 1)}}, 0, {}});
    return sheet;
}

/// The planes of thin films meet far away, so both sides like to have their vertices there.
TEST(KeepApart, KeepsTheSidesOfFilmsOnTheirSides)
{
    const std::array heights{0.2f, 0.5f, 0.9f, 0.4f};
    std::array above = heights;
    for (float& height : above)
        height += 0.01f;
    const auto keepApart = [&](const Vector& first, const Vector& second)
    {
        // Built anew for each call, as KeepApart changes the patches in place. The lower sheet
        // comes first.
        std::array sheets{MakeSheet(heights), MakeSheet(above)};
        sheets[0].vertices = {first};
        sheets[1].vertices = {second};
        KeepApart(sheets);
        return std::array{sheets[0].vertices.front(), sheets[1].vertices.front()};
    };
    // Starts with the sides swapped: the vertex of the lower sheet is at 0.9 and that of the upper
    // one at 0.6.
    const std::array vertices = keepApart({0.3f, 0.6f, 0.9f}, {0.5f, 0.5f, 0.6f});
    EXPECT_LT(vertices[0].z, vertices[1].z) << "the lower side stays below the upper one";

    // The lower sheet is at about 0.37 where its vertex has 0.1, and the upper one at about 0.58
    // where its vertex has 0.9. Both vertices already lie on their own sides, so they must come
    // back exactly equal.
    const std::array sound{Vector{0.3f, 0.3f, 0.1f}, Vector{0.6f, 0.6f, 0.9f}};
    EXPECT_EQ(keepApart(sound[0], sound[1]), sound) << "sides that are apart stay where they are";
}

/// Around a cell of size 1, from corner to corner with a bend between them.
Patch MakePatch(const std::vector<Vector>& rim)
{
    Patch patch;
    // Takes corners and bends in turn, so the rim needs an even number of places: 10 of them make
    // 5 pieces.
    for (std::size_t i = 0; i < rim.size(); i += 2)
        patch.rim.push_back({{}, {{}, {rim[i], rim[i + 1], rim[(i + 2) % rim.size()]}}, 0, {}});
    patch.vertices = {GetMiddle(patch.rim)};
    return patch;
}

/// From the middles of their rims, these two go through each other.
TEST(KeepApart, LetsPatchesMeetThatNothingElseKeepsApart)
{
    std::array patches{MakePatch({{1, 0.06f, 1}, {0.08f, 0.93f, 1}, {0, 0.79f, 1}, {0, 0.86f, 0.75f}, {0, 0.87f, 0},
                           {0.05f, 0.92f, 0}, {0.13f, 1, 0}, {0.13f, 1, 0.92f}, {1, 1, 0.6f}, {1, 0.53f, 0.81f}}),
        MakePatch({{0.36f, 0, 0}, {0.2f, 0.47f, 0}, {0.39f, 1, 0}, {0.63f, 1, 0.73f}, {1, 1, 0.54f}, {1, 0.33f, 0.82f},
            {1, 0, 0.82f}, {0.67f, 0, 0.46f}})};
    KeepApart(patches);
    std::vector<Vector> places;
    std::array<std::vector<Corners>, 2> triangles;
    // Both patches put their places into one list, as CutEachOther looks up the corners of both
    // triangles there. Each piece of a rim adds four places and two triangles, which meet at the
    // bend and at the patch's vertex.
    for (int i = 0; i < 2; ++i)
        for (const Patch::Corner& corner : patches[i].rim)
        {
            const auto& [start, bend, end] = corner.line.way;
            const auto first = static_cast<std::uint32_t>(places.size());
            places.insert(places.end(), {start, bend, end, patches[i].vertices.front()});
            triangles[i].insert(triangles[i].end(), {{first, first + 1, first + 3}, {first + 1, first + 2, first + 3}});
        }
    for (const Corners& first : triangles[0])
        for (const Corners& second : triangles[1])
            EXPECT_FALSE(CutEachOther(places, first, second)) << "the patches go through each other";
}
} // namespace
