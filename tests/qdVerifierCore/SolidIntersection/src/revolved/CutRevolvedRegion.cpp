/*
 * Cuts a revolved region out of a block of fine nails and compares the length left on each nail of
 * the diagonal with what the region itself says it takes away.
 */
#include "qdVerifierCore/SolidIntersection/src/revolved/CutRevolvedRegion.h"

#include "qdVerifierCore/SolidIntersection/src/revolved/qdvRevolvedRegion.h"
#include "qdVerifierCore/src/nails/qdvListSurface.h"
#include "qdVerifierCore/src/nails/qdvMoveConstantVertexData.h"
#include "qdVerifierCore/src/nails/qdvSolidIntersectorInterface.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>

namespace Verifier::SI
{
/// Near the bottom of a shallow groove the rounded surface leans the other way than its nearest side.
TEST(CutRevolvedRegion, TakesNailsThatLeaveItBesideARoundedCorner)
{
    // On the diagonal the radii run from about 14.07 to 14.21, so the nails pass just below and
    // above the groove's bottom at 14.1.
    const VerifierUtil::qdFieldCoordinateScaling axis{101, 0.001f, 0.1f, 9.95f};
    qdvListSurface board(2);
    board.Initialize(axis, axis, 0, 10);
    board.FillBox({{9.9f, 9.9f, 0}, {10.1f, 10.1f, 10}});
    const auto getRadius = [&](std::int32_t i) { return std::hypot(axis.GetCoordinate(i), axis.GetCoordinate(i)); };

    qdvRevolvedRegion region;
    region.Add({{{-1, 0}, {11, 0}, {11, 14.3}, {5, 14.1}, {4.8, 14.11}, {-1, 14.4}}}, 0.02);
    board.PrepareForDivisionCount(1);
    CutRevolvedRegion(region, VerifierUtil::Z_AXIS, board, {}, {{}, false, {{}, board.GetNailDirection()}, true});
    std::vector<qdvRevolvedRegion::Interval> lost;
    for (std::int32_t i = 0; i < axis.count; ++i)
    {
        region.FindLengths(getRadius(i), lost);
        double left = 10;
        for (const auto& [low, high] : lost)
            left -= std::max(std::min(high.place, 10.0) - std::max(low.place, 0.0), 0.0);
        double found = 0;
        // The heights alternate between entering and leaving the material. Subtracting the sum so
        // far from each one gives, for four of them, h4 - h3 + h2 - h1, the length of both pieces
        // together.
        for (const qdvSurfaceElement& point : board.GetNail(i, i))
            found = point.height - found;
        EXPECT_NEAR(found, left, 0.02) << "nail " << i;
    }
}
} // namespace Verifier::SI
