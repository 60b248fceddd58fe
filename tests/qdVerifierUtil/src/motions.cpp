/*
 * Checks the containers that keep motions by id, and the test for whether the positions of
 * consecutive frames form a straight way. Only the number and the positions of the frames matter
 * here, so the motions are made of default frames.
 */
#include "qdVerifierUtil/src/interface/qdMoveTypes.h"
#include "tests/GetError.h"

#include <gtest/gtest.h>

#include <stdexcept>

namespace VerifierUtil
{
namespace
{
using Point = cadcam::qdTPoint3d<float>;

qdMotion MakeMotion(std::size_t frameCount)
{
    return {std::vector<MATH::Frame<float>>(frameCount)};
}

TEST(qdMotions, FindMotionsByTheirId)
{
    qdMotions motions;
    EXPECT_EQ(motions.GetMaxFrameCount(), 0u);
    motions.toolMotions.Set(7, MakeMotion(3));
    motions.toolMotions.Set(-2, MakeMotion(5));
    motions.meshMotions.Set(7, MakeMotion(7));
    // No frames were set for id 9, yet this creates an entry: it is listed among the ids, but
    // asking for its last frame throws.
    motions.toolMotions.SetRapid(9, true);
    EXPECT_EQ(motions.GetMaxFrameCount(), 7u);
    EXPECT_TRUE(motions.toolMotions.GetMotion(9).rapid);
    // The 1 is a leftover that must be replaced, not kept in front of the ascending ids.
    std::vector<std::int32_t> ids{1};
    motions.toolMotions.GetIds(ids);
    EXPECT_EQ(ids, (std::vector<std::int32_t>{-2, 7, 9}));
    EXPECT_THROW(motions.toolMotions.GetMotion(9).GetLastFrame(), std::out_of_range);
    EXPECT_EQ(GetError([&] { motions.meshMotions.GetMotion(42); }), "There is no motion defined for id: 42");
}

// What counts as straight is probed in one go, so frames that run back or beyond the end would be missed.
TEST(qdMotion, IsStraightOnlyWithoutTurningBack)
{
    // An offset of 1e-5 over a length of 2 is already not straight, while the rounding in
    // coordinates such as 110.1f must be tolerated. Frames that all stand still count as straight.
    const struct
    {
        std::vector<Point> positions;
        bool isStraight;
    } cases[] = {{{{0, 0, 0}, {1, 1, 1}, {2, 2, 2}}, true}, {{{0, 0, 0}, {1, 0, 0}, {2, 0, 1e-5f}}, false},
        {{{0, 0, 0}, {9, 9, 9}}, true}, {{{0, 0, 0}, {10, 0, 0}, {5, 0, 0}}, false},
        {{{0, 0, 0}, {6, 0, 0}, {4, 0, 0}, {10, 0, 0}}, false}, {{{1, 2, 3}, {1, 2, 3}, {1, 2, 3}}, true},
        {{{1, 2, 3}, {1, 2, 4}, {1, 2, 3}}, false},
        {{{100.1f, 200.2f, 50}, {110.1f, 210.2f, 50}, {120.1f, 220.2f, 50}, {300.1f, 400.2f, 50}}, true}};
    for (const auto& [positions, isStraight] : cases)
    {
        std::vector<MATH::Frame<float>> frames;
        for (const Point& position : positions)
            frames.push_back({position, {}});
        EXPECT_EQ(AreFramePositionsCollinear(frames, 0, frames.size() - 1), isStraight) << positions[1].x;
    }
}
} // namespace
} // namespace VerifierUtil
