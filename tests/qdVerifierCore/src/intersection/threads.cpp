/*
 * Cuts threads into a block of stock and compares what is left with distances computed directly
 * from the cutter's motion. Cut prepares the stock, builds a tool with one flute, splits the trace
 * into linear pieces and intersects them. FindDistance knows nothing of those pieces: it searches
 * the original trace for the moment when the cutter comes nearest to a point. CountWrongPoints
 * brings the two together, and a last test expects the simpler workpiece to refuse such moves.
 */
#include "qdVerifierCore/src/intersection/ToolTraceConversion.h"
#include "qdVerifierCore/src/intersection/qdvCommonIntersectionStructures.h"
#include "qdVerifierCore/src/intersection/qdvMoveIntersection.h"
#include "qdVerifierCore/src/tooltraces/ToolTraceUtil.h"
#include "qdVerifierCore/src/tooltraces/qdvAdditionalToolData.h"
#include "qdVerifierCore/src/tooltraces/qdvOldThreadToolTrace.h"
#include "qdVerifierCore/src/tooltraces/qdvTool.h"
#include "qdVerifierCore/src/workpiece/qdvFieldWorkpiece.h"
#include "qdVerifierUtil/src/stocks/qdvInitStockCube.h"
#include "tests/GetError.h"
#include "tests/qdVerifierCore/src/intersection/CountWrongPoints.h"
#include "tests/qdVerifierCore/src/tooltraces/GenericToolBuilder.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <numbers>
#include <random>

/// Milling and grinding threads while the stock turns about its spindle.
namespace
{
using namespace Verifier;
using namespace Verifier::qdvMoveIntersection;
using VerifierUtil::Z_AXIS;

/// A cylinder that stands on its tip.
struct Cutter
{
    double radius;
    double height;
};

// The stock has to be initialized first, since converting the trace takes it too. Its changes are
// flushed before the callers compare it.
Result Cut(qdvWorkpiece& stock, const Cutter& cutter, const qdvToolTrace& trace)
{
    stock.Initialize(VerifierUtil::qdvInitStockCube({-15, -15, 0}, {15, 15, 30}), 0, {}, 0.5f, {});
    PrepareStock(stock, 1);
    const qdvTool tool(GenericToolBuilder().Add(qdvToolElementType::Flute, cutter.radius, 0, cutter.height).Build(), 0);
    qdvAdditionalToolData toolData;
    toolData.PrecomputeNewTool(tool);

    Parameters parameters;
    // The parameters hold bare pointers to the stock, the tool element and the tool data, which
    // therefore have to live until IntersectMove returns.
    parameters.workpiece = &stock;
    parameters.toolElement = &tool.GetElements().front();
    parameters.toolData = &toolData;
    parameters.spindle.mode = MoveMode::Threading;
    parameters.cutting = true;
    parameters.stampingAngle = 1;
    LinearizedToolTrace pieces;
    pieces.deviation = ToolTraceUtil::ConvertToGeneralLinearToolTrace(trace, pieces.segments, stock);
    const Result result = IntersectMove(trace, pieces, parameters);
    stock.FlushChanges();
    return result;
}

// Negative when the cutter passes through the point at some moment, positive when it stays clear
// of it.
double FindDistance(const cadcam::qdTPoint3d<double>& point, const Cutter& cutter, const qdvToolTrace& trace)
{
    const auto getDistance = [&](double time)
    {
        // The inverse position brings the point into the cutter's frame, where the cylinder stands
        // upright on the origin.
        const cadcam::qdTPoint3d<double> seen(
            trace.GetPositionAt(static_cast<float>(time)).Inverse().Transform(cadcam::qdTPoint3d<float>(point)));
        const double aside = std::hypot(seen.x, seen.y) - cutter.radius;
        // A point is inside only if all three are negative. For radius 3 and height 6, a point
        // seen at (4, 0, 2) gives max(1, -2, -4) = 1. Beyond an edge this is less than the true
        // distance, but the sign holds.
        return std::max({aside, -seen.z, seen.z - cutter.height});
    };
    constexpr int kSteps = 300;
    double smallest = 1e30;
    double nearest = 0;
    const auto look = [&](double from, double to, int steps)
    {
        for (int i = 0; i <= steps; ++i)
        {
            // The finer windows can reach past either end of the move; clamping keeps the time
            // within it.
            const double time = std::clamp(std::lerp(from, to, static_cast<double>(i) / steps), 0., 1.);
            if (const double distance = getDistance(time); distance < smallest)
            {
                smallest = distance;
                nearest = time;
            }
        }
    };
    look(0, 1, kSteps);
    // Each round searches one step to both sides of the best time in 20 parts, a tenth of the step
    // each. Three rounds bring the spacing from 1/300 down to about 3e-6. The coarse pass has to
    // come first, as it picks the valley to refine.
    for (double step = 1. / kSteps; step > 1e-5; step /= 10)
        look(nearest - step, nearest + step, 20);
    return smallest;
}

TEST(Threads, AreWhatTheCutterPassesWhileTheStockTurns)
{
    constexpr float kTurn = 2 * std::numbers::pi_v<float>;
    const auto across = MATH::Quaternion<float>::FromDirection({1, 0.2f, 0.3f});
    // A wheel of radius 9 at 20 from the spindle leaves a core of radius 11 and climbs 20 in two
    // turns.
    const qdvThreadToolTrace wheelOutside({{20, 0, 2}, {}}, {{20, 0, 22}, {}}, 0, 2 * kTurn, Z_AXIS);
    const qdvThreadToolTrace tapering({{4, 0, 25}, {}}, {{8, 0, 5}, {}}, 1, 1 - 3 * kTurn, Z_AXIS);
    const qdvThreadToolTrace fromTheSide({{10, 1, 8}, across}, {{10, 1, 20}, across}, 0, 0.8f * kTurn, Z_AXIS);
    const qdvOldThreadToolTrace byPitch({{12, 0, 28}, {}}, {{12, 0, 4}, {}}, 8, 2, Z_AXIS, false);
    const struct
    {
        const char* name;
        Cutter cutter;
        const qdvToolTrace& trace;
    } cases[] = {{"wheel", {9, 3}, wheelOutside}, {"tapering", {3, 6}, tapering}, {"side", {2, 12}, fromTheSide},
        {"pitch", {3, 3}, byPitch}};
    for (const auto& [name, cutter, trace] : cases)
    {
        qdvExtFieldWorkpiece stock;
        stock.Set3Ortho(true);
        // Makes sure that the cutter met the stock at all before the shapes are compared.
        EXPECT_TRUE(Cut(stock, cutter, trace).flags & Result::Touched) << name;
        constexpr double kTolerance = 0.03;
        EXPECT_EQ(
            CountWrongPoints(stock, kTolerance, [&](const auto& point) { return FindDistance(point, cutter, trace); }),
            0)
            << name;
    }
}

/// Half of the numbers are round.
TEST(Threads, AreAsDeepAsTheWheelWhateverItsSize)
{
    // The same seed flag gives the same wheels again, which is how a failure can be repeated.
    std::mt19937 random(GTEST_FLAG_GET(random_seed));
    for (int i = 0; i < 8; ++i)
    {
        const auto pick = [&](double from, double to)
        {
            const double number = std::uniform_real_distribution(from, to)(random);
            return static_cast<float>(i % 2 == 0 ? std::round(number) : number);
        };
        const Cutter wheel{pick(10, 300), pick(1, 8)};
        // The product favors small leans and reaches 40 degrees. In the rounded runs the first
        // factor is often 0, which leaves the wheel upright.
        const auto lean = MATH::Quaternion<float>::FromAxisAngle(pick(0, 2) * pick(0, 20), {1, 0, 0});
        const float core = pick(2, 18); // what the wheel leaves around the spindle
        const float start = pick(-5, 30);
        const float angle = pick(0, 3);
        // The radius is added to the distance from the spindle, so the depth does not depend on
        // it: a core of 10 and a radius of 300 put the wheel at 310. Towards the end it may draw
        // back by up to 5.
        const qdvThreadToolTrace trace({{static_cast<float>(core + wheel.radius), 0, start}, lean},
            {{static_cast<float>(core + pick(0, 1) * pick(0, 5) + wheel.radius), 0, start + pick(-20, 20)}, lean},
            angle, angle + pick(-9, 9), Z_AXIS);
        qdvExtFieldWorkpiece stock;
        stock.Set3Ortho(true);
        Cut(stock, wheel, trace);
        constexpr double kTolerance = 0.02;
        EXPECT_EQ(
            CountWrongPoints(stock, kTolerance, [&](const auto& point) { return FindDistance(point, wheel, trace); }),
            0)
            << i << ": radius " << wheel.radius << ", height " << wheel.height;
    }
}

TEST(Threads, NeedTheExtendedModel)
{
    const qdvThreadToolTrace trace({{20, 0, 2}, {}}, {{20, 0, 22}, {}}, 0, 6, Z_AXIS);
    qdvFieldWorkpiece stock;
    // On the same trace the flat cutter is refused as grinding and the slender one as threading.
    EXPECT_EQ(GetError([&] { Cut(stock, {9, 3}, trace); }), "Grinding is only supported for 5axis model");
    EXPECT_EQ(GetError([&] { Cut(stock, {2, 5}, trace); }), "Threading is only supported for 5axis model!");
}
} // namespace
