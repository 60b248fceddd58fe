/*
 * Turns each kind of tool trace into straight pieces and checks their number, their joints and how
 * far they stray from the trace. Convert does these checks for a single trace; tests whose pieces
 * are uneven, mere marks or refused call ConvertToGeneralLinearToolTrace themselves. All
 * conversions of a test write into the same m_pieces.
 */
#include "qdVerifierCore/src/intersection/ToolTraceConversion.h"
#include "qdVerifierCore/src/tooltraces/ToolTraceUtil.h"
#include "qdVerifierCore/src/tooltraces/VisitToolTrace.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"
#include "qdVerifierUtil/src/stocks/qdvInitStockCube.h"
#include "tests/GetError.h"

#include <gtest/gtest.h>

#include <cmath>
#include <numbers>

namespace Verifier
{
namespace
{
using Frame = MATH::Frame<float>;
using VerifierUtil::Z_AXIS;

// In radians, as the thread traces take their angles. The sweeps of helices and the rotations in
// these tests are in degrees.
constexpr float kFullTurn = 2 * std::numbers::pi_v<float>;

class ToolTraceConversion : public testing::Test
{
protected:
    ToolTraceConversion()
    {
        m_stock.SetInitialGeometryPointer(VerifierUtil::qdvInitStockCube({0, 0, 0}, {100, 60, 40}).Clone());
    }

    /// Checks that the pieces are one way from the start of the trace to its end, and how far a point on the tool's
    /// axis leaves it.
    std::size_t Convert(const qdvToolTrace& trace, float allowedDeviation, float height = 0)
    {
        const float deviation = ToolTraceUtil::ConvertToGeneralLinearToolTrace(trace, m_pieces, m_stock, height);
        EXPECT_LE(deviation, allowedDeviation);
        // Each piece has to start exactly where the one before it ended, and the last has to end
        // exactly at the end of the trace, so rounding must not add up along the way.
        Frame reached = trace.GetStartPosition();
        for (std::size_t i = 0; i < m_pieces.size(); ++i)
        {
            EXPECT_EQ(m_pieces[i].GetStartPosition(), reached);
            reached = m_pieces[i].GetEndPosition();
            // Compares in the middle of a piece, where a chord is farthest from its arc. Piece i
            // is looked for at (i + 0.5) / n of the trace, which holds only if all pieces cover
            // equal shares. The limit is the returned deviation, so that value has to be honest
            // and not just small enough.
            const Frame onTrace = trace.GetPositionAt((i + 0.5f) / m_pieces.size());
            EXPECT_LE(
                Length(m_pieces[i].GetPositionAt(0.5f).Transform({0, 0, height}) - onTrace.Transform({0, 0, height})),
                deviation + 1e-4f);
        }
        EXPECT_EQ(reached, trace.GetEndPosition());
        return m_pieces.size();
    }

    qdvExtFieldWorkpiece m_stock;
    // Starts with five pieces and is used again by later conversions, so the expected counts hold
    // only if each conversion replaces the old content.
    std::vector<qdvGeneralLinearToolTrace> m_pieces{5};
};

TEST_F(ToolTraceConversion, FollowsEveryTrace)
{
    const Frame start{{10, 0, 0}, {}};
    const Frame end{{0, 10, 0}, {}};
    EXPECT_EQ(Convert(qdvGeneralLinearToolTrace(start, end), 0), 1u);
    EXPECT_EQ(Convert(qdvRevolvedLinearToolTrace(start.position, {0, 0, 1}, end.position, {1, 0, 0}), 0), 1u);
    // A quarter turn in 18 pieces makes 5 degrees each, and on a radius of 10 such a chord strays
    // by 10 * (1 - cos 2.5°) = 0.0095. With 17 pieces it would be 0.0107, more than allowed. A
    // full turn needs 71 in the same way.
    EXPECT_EQ(Convert(qdvTwoPointHelixToolTrace(start, {}, {0, 0, 1}, end), 0.01f), 18u);
    EXPECT_EQ(Convert(qdvSweepHelixToolTrace(start, {}, {0, 0, 1}, -360, 5, 0), 0.01f), 71u);
    EXPECT_EQ(Convert(qdvThreadToolTrace(start, {{10, 0, -5}, {}}, 0, kFullTurn, Z_AXIS), 0.01f), 120u);
    EXPECT_EQ(Convert(qdvThreadToolTrace(start, {{10, 0, -5}, {}}, 0, 0.01f, Z_AXIS), 0.01f), 1u);
    EXPECT_EQ(Convert(qdvThreadToolTrace({{10, 0, 500}, {}}, {{10, 0, 495}, {}}, 0, kFullTurn, Z_AXIS), 0.01f), 120u);
    // A length of 10 at a pitch of 4 makes 2.5 turns of 120 pieces each.
    EXPECT_EQ(Convert(qdvOldThreadToolTrace(start, {{10, 0, 10}, {}}, 4, 1, Z_AXIS, false), 0.01f), 300u);
    EXPECT_EQ(Convert(qdvOldThreadToolTrace(start, {{10, 0, 10}, {}}, 0, 1, Z_AXIS, false), 0), 1u);
}

/// A tool that leans by 30 degrees goes round a corner.
TEST_F(ToolTraceConversion, KeepsTheFarEndOfATurningToolOnItsWay)
{
    const auto lean = MATH::Quaternion<float>::FromAxisAngle(30, {0, 1, 0});
    const auto quarter = MATH::Quaternion<float>::FromAxisAngle(90, {0, 0, 1});
    // At a height of 150, a lean of 30 degrees puts the checked point 75 to the side of the tip.
    // It swings far out even when the tip itself turns on a radius of 0.1, so the tip's arc alone
    // can't decide the number of pieces.
    for (const float radius : {0.1f, 3.f, 50.f})
        Convert(qdvTwoPointHelixToolTrace({{radius, 0, 0}, lean}, {}, {0, 0, 1}, {{0, radius, 0}, quarter * lean}),
            0.01f, 150);
}

TEST_F(ToolTraceConversion, RepeatsTheStepsOfAHelixInEachTurn)
{
    for (const float turns : {2.f, 2.55f, -4.01f})
    {
        const qdvSweepHelixToolTrace helix({{10, 0, 0}, {}}, {}, {0, 0, 1}, 360 * turns, 5, 0);
        ToolTraceUtil::ConvertToGeneralLinearToolTrace(helix, m_pieces, m_stock);
        constexpr std::size_t kPerTurn = 71;
        // Pieces keep the size of 1/71 turn and the last takes what remains: 2.55 turns give
        // 181.05, so 182 pieces. Spreading the turns evenly over them would shift the steps from
        // one turn to the next.
        ASSERT_EQ(m_pieces.size(), std::ceil(kPerTurn * std::abs(turns)));
        for (std::size_t i = kPerTurn; i < m_pieces.size(); ++i)
        {
            const auto way =
                m_pieces[i].GetStartPosition().position - m_pieces[i - kPerTurn].GetStartPosition().position;
            ASSERT_LE(std::hypot(way.x, way.y), 1e-4f) << turns << " turns, piece " << i;
        }
        EXPECT_EQ(m_pieces.back().GetEndPosition(), helix.GetEndPosition());
    }
}

TEST_F(ToolTraceConversion, MarksTheStockOnceAPitch)
{
    // Marks lie at the offset plus whole pitches, as far as they fall between 0 and the length,
    // both included. An offset of 9 with a pitch of -4 gives 9, 5 and 1, expected in rising order.
    // A way without length gets one mark or none.
    const struct
    {
        float length;
        float pitch;
        float offset;
        std::vector<float> heights;
    } cases[] = {{10, 4, 0, {0, 4, 8}}, {10, -4, 9, {1, 5, 9}}, {10, 4, -1, {3, 7}}, {8, 4, 1e9f, {0, 4, 8}},
        {0, 4, 0, {0}}, {0, 4, 0.5f, {}}};
    for (const auto& [length, pitch, offset, heights] : cases)
    {
        const qdvOldThreadToolTrace marks({{10, 0, 0}, {}}, {{10, 0, length}, {}}, pitch, offset, Z_AXIS, true);
        ToolTraceUtil::ConvertToGeneralLinearToolTrace(marks, m_pieces, m_stock);
        ASSERT_EQ(m_pieces.size(), heights.size()) << offset;
        for (std::size_t i = 0; i < heights.size(); ++i)
        {
            EXPECT_NEAR(m_pieces[i].GetStartPosition().position.z, heights[i], 1e-4);
            // A mark is a piece that doesn't move.
            EXPECT_EQ(m_pieces[i].GetStartPosition(), m_pieces[i].GetEndPosition());
        }
    }

    // Without a pitch there is no next mark to go to.
    const qdvOldThreadToolTrace noPitch({{10, 0, 0}, {}}, {{10, 0, 5}, {}}, 0, 0, Z_AXIS, true);
    ToolTraceUtil::ConvertToGeneralLinearToolTrace(noPitch, m_pieces, m_stock);
    EXPECT_EQ(m_pieces.size(), 1u);
}

TEST_F(ToolTraceConversion, RefusesMoreTurnsThanAnybodyWaitsFor)
{
    const Frame start{{10, 0, 0}, {}};
    const Frame end{{10, 0, 20}, {}};
    const auto convert = [&](const qdvToolTrace& trace)
    { return GetError([&] { ToolTraceUtil::ConvertToGeneralLinearToolTrace(trace, m_pieces, m_stock); }); };
    const std::string thread =
        "Verifier::ToolTraceUtil::ConvertToGeneralLinearToolTrace: The thread has too many turns!";
    EXPECT_EQ(convert(qdvThreadToolTrace(start, end, 0, 1e9f, Z_AXIS)), thread);
    // A length of 20 at this pitch makes two million turns. The marks below are refused with the
    // same text.
    EXPECT_EQ(convert(qdvOldThreadToolTrace(start, end, 1e-5f, 0, Z_AXIS, false)), thread);
    EXPECT_EQ(convert(qdvOldThreadToolTrace(start, end, 1e-5f, 0, Z_AXIS, true)), thread);
    EXPECT_EQ(convert(qdvSweepHelixToolTrace(start, {}, {0, 0, 1}, 1e9f, 20, 0)),
        "Verifier::ToolTraceUtil::ConvertToGeneralLinearToolTrace: The arc has too many turns!");
}
} // namespace
} // namespace Verifier
