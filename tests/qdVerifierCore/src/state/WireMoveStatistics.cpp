/*
 * Feeds single linear moves to WireMoveStatistics and reads its flags after them. One test tilts
 * the wire and then adds a tool that is no endless wire; the other leads the wire along a circle
 * in steps and varies the precision of the stock.
 */
#include "qdVerifierCore/src/state/WireMoveStatistics.h"

#include "qdVerifierCore/src/tooltraces/qdvGeneralLinearToolTrace.h"
#include "qdVerifierCore/src/tooltraces/qdvTool.h"
#include "tools/qdWireTool.h"

#include <gtest/gtest.h>

#include <cmath>
#include <numbers>

namespace Verifier
{
namespace
{
using Frame = MATH::Frame<float>;

qdvTool MakeWire(double diameter, bool isEndless = true)
{
    return {
        misc::MakeAutoPointer<cadcam::qdWireTool>(diameter, 10, measures::qdMeasurable::Units::Metric, isEndless), 0};
}

Frame TiltedTo(float axisZ)
{
    const float degrees = std::acos(axisZ) * 180 / std::numbers::pi_v<float>;
    return {{1, 0, 0}, MATH::Quaternion<float>::FromAxisAngle(degrees, {1, 0, 0})};
}
} // namespace

TEST(WireMoveStatistics, TellsHowTheWireStood)
{
    // The limit of a strong tilt lies between the last two cases: 0.5 is neither vertical nor
    // strongly tilted.
    const struct
    {
        float axisZ;
        bool isVertical;
        bool isStronglyTilted;
    } cases[] = {{1, true, false}, {0.5f, false, false}, {0.4f, false, true}};
    for (const auto& [axisZ, isVertical, isStronglyTilted] : cases)
    {
        SCOPED_TRACE(axisZ);
        WireMoveStatistics statistics;
        statistics.AddMove(qdvGeneralLinearToolTrace({}, TiltedTo(axisZ)), MakeWire(0.2));
        EXPECT_TRUE(statistics.GetFlags().wireMoveSeen);
        EXPECT_FALSE(statistics.GetFlags().otherMoveSeen);
        EXPECT_EQ(statistics.GetFlags().alwaysVertical, isVertical);
        EXPECT_EQ(statistics.GetFlags().stronglyTilted, isStronglyTilted);

        statistics.AddMove(qdvGeneralLinearToolTrace({}, {}), MakeWire(0.2, false));
        EXPECT_TRUE(statistics.GetFlags().otherMoveSeen);
        // Without moves the wire counts as vertical, even if it was tilted before the reset.
        statistics.Reset();
        EXPECT_FALSE(statistics.GetFlags().otherMoveSeen);
        EXPECT_TRUE(statistics.GetFlags().alwaysVertical);
    }
}

TEST(WireMoveStatistics, FindsCirclesThatTheStockCanNotShow)
{
    // Four steps of a sixth of a circle, 1 mm wide. Three nail distances must be wider than the hole in the middle.
    for (const auto& [precision, isSmall] : {std::pair(0.5f, true), std::pair(0.2f, false), std::pair(0.f, false)})
    {
        SCOPED_TRACE(precision);
        WireMoveStatistics statistics;
        statistics.SetStockGeometry(precision, {{0, 0, 0}, {10, 10, 10}});
        Frame last{{0.5f, 0, 0}, {}};
        for (int step = 1; step <= 4; ++step)
        {
            // Checked before each move, so three steps, half a circle, must not be enough; the
            // fourth brings it to 240 degrees.
            EXPECT_FALSE(statistics.GetFlags().smallCircleDetected);
            const float angle = step * 2 * std::numbers::pi_v<float> / 6;
            const Frame next{{std::cos(angle) / 2, std::sin(angle) / 2, 0}, {}};
            statistics.AddMove(qdvGeneralLinearToolTrace(last, next), MakeWire(0.2));
            last = next;
        }
        EXPECT_EQ(statistics.GetFlags().smallCircleDetected, isSmall);
    }
}
} // namespace Verifier
