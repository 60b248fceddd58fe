/*
 * Tests that reducing a surface with two close walls makes it much smaller without letting the
 * walls cut each other. A helper appends the vertices and triangles of a ball to a surface, and a
 * second, smaller ball turned inside out makes it a hollow shell. The shell is reduced in place,
 * with one thread and with eight, and then searched for cuts.
 */
#include "qdVerifierCore/src/triangulation/ReduceSurface.h"

#include "qdVerifierCore/src/triangulation/CutEachOther.h"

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
            // Odd rows are turned by half a column, so their vertices lie between two of the next
            // row.
            const float around = std::numbers::pi_v<float> * (2 * column + row % 2) / kColumns;
            surface.vertices.push_back(
                Vector(std::sin(down) * std::cos(around), std::sin(down) * std::sin(around), std::cos(down)) * radius);
        }
    const auto last = static_cast<std::uint32_t>(surface.vertices.size());
    surface.vertices.insert(surface.vertices.end(), {{0, 0, radius}, {0, 0, -radius}});
    const auto add = [&](std::uint32_t a, std::uint32_t b, std::uint32_t c)
    {
        // The normal is computed after this swap, so winding and normal turn together and a hollow
        // faces its centre.
        if (isHollow)
            std::swap(b, c);
        const auto& places = surface.vertices;
        surface.triangles.push_back({{a, b, c}, Normalized(Cross(places[b] - places[a], places[c] - places[a]))});
    };
    for (std::uint32_t column = 0; column < kColumns; ++column)
    {
        const std::uint32_t next = (column + 1) % kColumns;
        add(last, first + column, first + next);
        // Stops before the last row, which the lower pole at last + 1 closes.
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
    for (const float thickness : {0.3f, 0.1f, 0.02f})
        for (const std::int32_t threadCount : {1, 8})
        {
            Surface shell;
            AddBall(shell, 10, false);
            // Vertices of both balls lie in the same directions, so the inner one is a scaled copy
            // and the walls start without cuts.
            AddBall(shell, 10 - thickness, true);
            const std::size_t before = shell.triangles.size();
            ReduceSurface(shell, {0.2f, 1}, threadCount);
            EXPECT_EQ(CountCuts(shell), 0) << thickness;
            EXPECT_LT(shell.triangles.size(), before / 2) << thickness;
        }
}
} // namespace
