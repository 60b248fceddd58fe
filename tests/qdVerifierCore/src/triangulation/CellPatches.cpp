#include "qdVerifierCore/src/triangulation/CellPatches.h"

#include <gtest/gtest.h>

namespace
{
using namespace Verifier::Dual;

/// Around a cell of size 1, at the heights of its four corners.
Patch MakeSheet(const std::array<float, 4>& heights)
{
    constexpr std::array<std::array<float, 2>, 4> kCorners{{{0, 0}, {1, 0}, {1, 1}, {0, 1}}};
    const auto getPlace = [&](int i) { return Vector{kCorners[i % 4][0], kCorners[i % 4][1], heights[i % 4]}; };
    Patch sheet;
    for (int i = 0; i < 4; ++i)
        sheet.rim.push_back({{}, 0, {}, {getPlace(i), (getPlace(i) + getPlace(i + 1)) / 2, getPlace(i + 1)}});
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
        std::array sheets{MakeSheet(heights), MakeSheet(above)};
        sheets[0].vertices = {first};
        sheets[1].vertices = {second};
        KeepApart(sheets);
        return std::array{sheets[0].vertices.front(), sheets[1].vertices.front()};
    };
    const std::array vertices = keepApart({0.3f, 0.6f, 0.9f}, {0.5f, 0.5f, 0.6f});
    EXPECT_LT(vertices[0].z, vertices[1].z);

    const std::array sound{Vector{0.3f, 0.3f, 0.1f}, Vector{0.6f, 0.6f, 0.9f}};
    EXPECT_EQ(keepApart(sound[0], sound[1]), sound);
}
} // namespace
