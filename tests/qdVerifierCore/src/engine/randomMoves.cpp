/*
 * Checks the engine's stock after random cuts in two ways. One test works out by itself how low
 * the tool comes over each nail and compares the heights within a small limit. The other makes the
 * same moves one by one and buffered, and wants exactly equal volumes and heights. Fixed seeds
 * repeat the moves from run to run, and both tests end the simulation before they read heights.
 */
#include "qdVerifierCore/src/recording/qdvRecordedEngine.h"
#include "qdVerifierCore/src/workpiece/qdvFieldWorkpiece.h"
#include "tools/mills/qdBullMill.h"
#include "tools/mills/qdEndMill.h"
#include "tools/mills/qdSpherMill.h"
#include "tools/revolved/qdRevolvedPartBuilders.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <random>

namespace
{
using namespace Verifier;
using Point = cadcam::qdTPoint3d<float>;
using Frame = MATH::Frame<float>;

constexpr auto kMetric = measures::qdMeasurable::Units::Metric;

/// A flat mill with a rounded corner: without one an end mill, with all of its radius a ball mill.
struct Mill
{
    double radius;
    double corner;

    qdKinetraVerifier::ToolPointer Make() const
    {
        const auto holder = cadcam::MakeCylinderHolder(50, 30, kMetric);
        const auto arbor = cadcam::MakeCylinderArbor(10, 5, kMetric);
        const double diameter = 2 * radius;
        // Exact comparisons will do for sizes written as literals: {4, 0} gives the end mill, {3,
        // 3} the ball mill and {5, 1.5} the one with a rounded corner.
        if (corner == 0)
            return misc::MakeAutoPointer<cadcam::qdEndMill>(diameter, holder, 60, 40, arbor, kMetric);
        if (corner == radius)
            return misc::MakeAutoPointer<cadcam::qdSpherMill>(diameter, holder, 60, 40, arbor, kMetric);
        return misc::MakeAutoPointer<cadcam::qdBullMill>(
            diameter, holder, 60, 40, arbor, corner, cadcam::qdBullMill::Shoulder(diameter, 40, kMetric), kMetric);
    }

    // How far the tool's underside is above its tip at a distance from the axis: flat at first,
    // then a quarter circle. With radius 5 and corner 1.5, the distance 4.4 is 0.9 into the
    // corner, so the height is 1.5 - 1.2 = 0.3.
    double GetHeight(double distance) const
    {
        // The limit keeps the root real when rounding brings the distance slightly over the
        // radius.
        const double x = std::min(distance - (radius - corner), corner);
        return x <= 0 ? 0 : corner - std::sqrt(corner * corner - x * x);
    }

    /// The lowest place over a point on a straight way, found by halving: the height is convex on the way.
    double FindLowest(const Point& start, const Point& end, double x, double y) const
    {
        const double dx = end.x - start.x;
        const double dy = end.y - start.y;
        const double dz = end.z - start.z;
        const double length2 = dx * dx + dy * dy;
        const double toX = x - start.x;
        const double toY = y - start.y;
        // The share of the way at which the axis comes nearest to the point, which may lie before
        // the start or past the end. A tool that moves straight down has no such share, and its
        // distance stays the same.
        const double nearest = length2 > 0 ? (toX * dx + toY * dy) / length2 : 0;
        const double aside2 = length2 > 0 ? std::pow(toX * dy - toY * dx, 2) / length2 : toX * toX + toY * toY;
        if (aside2 > radius * radius)
            return kNowhere;
        // The tool covers the point only this far to both sides of the nearest share. With radius
        // 5, 3 aside and a way of length 8, that is 4 / 8 = 0.5, so a nearest share of 0.25 leaves
        // 0 to 0.75. Straight down, 1 keeps the whole way.
        const double reach = length2 > 0 ? std::sqrt((radius * radius - aside2) / length2) : 1;
        double low = std::max(nearest - reach, 0.0);
        double high = std::min(nearest + reach, 1.0);
        if (low > high)
            return kNowhere;
        const auto getHeight = [&](double t)
        { return start.z + t * dz + GetHeight(std::sqrt(aside2 + std::pow(t - nearest, 2) * length2)); };
        // Each round keeps two thirds of the range, so after 100 of them it is narrower than a
        // double can tell.
        for (int i = 0; i < 100; ++i)
        {
            const double a = (2 * low + high) / 3;
            const double b = (low + 2 * high) / 3;
            (getHeight(a) < getHeight(b) ? high : low) = getHeight(a) < getHeight(b) ? b : a;
        }
        return getHeight((low + high) / 2);
    }

    // Higher than the stock, so the minimum leaves a nail as it was.
    static constexpr double kNowhere = 1e30;
};

TEST(Engine, LeavesEveryNailAtTheLowestHeightOfTheTool)
{
    constexpr float kSize = 40;
    constexpr float kHeight = 30;
    const Mill mills[] = {{4, 0}, {3, 3}, {5, 1.5}, {2.5, 2.4}, {0.4, 0}};

    std::mt19937 random(1);
    const auto pick = [&random](float low, float high) { return std::uniform_real_distribution(low, high)(random); };
    // Places reach 5 past the sides and 3 above the stock, so some moves miss it. None goes below
    // 5, so no nail is cut away entirely.
    const auto pickPoint = [&] { return Point{pick(-5, kSize + 5), pick(-5, kSize + 5), pick(5, kHeight + 3)}; };

    qdvRecordedEngine engine;
    engine.SetPrecision(0.5f);
    engine.SetStockCube({0, 0, 0}, {kSize, kSize, kHeight}, {}, {});
    // Throws unless the engine keeps its stock as a height field. The field is held by reference
    // up to the final comparison, so the engine must keep this workpiece.
    auto& stock = dynamic_cast<qdvFieldWorkpiece&>(engine.GetActiveWorkpiece());
    const qdvHeightField2d& field = stock.GetHeightField();
    std::vector<double> expected(field.GetNailCount(), kHeight);

    for (const Mill& mill : mills)
    {
        engine.SetTool(mill.Make(), 0);
        Point position = pickPoint();
        for (int move = 0; move < 60; ++move)
        {
            const Point start = move % 5 == 0 ? pickPoint() : position; // most moves go on where the last one ended
            position = pickPoint();
            // Of seven moves, one goes straight up or down, one keeps y and one keeps both x and
            // the height. The first has a length of exactly zero in the plane, which FindLowest
            // treats apart.
            if (move % 7 == 0)
                position = {start.x, start.y, position.z};
            else if (move % 7 == 1)
                position.y = start.y;
            else if (move % 7 == 2)
                position = {start.x, position.y, start.z};
            engine.BufferedCut({start, {}}, {position, {}});
            for (std::int32_t j = 0; j < field.GetAxisY().count; ++j)
                for (std::int32_t i = 0; i < field.GetAxisX().count; ++i)
                {
                    // Updated before the engine has cut anything, which is fine because a minimum
                    // doesn't depend on the order of the moves.
                    double& height = expected[field.GetIndex(i, j)];
                    height = std::min(height, mill.FindLowest(start, position, field.GetAxisX().GetCoordinate(i),
                                                  field.GetAxisY().GetCoordinate(j)));
                }
        }
        std::vector<VerifierUtil::VerificationResult> results;
        // Cuts what is buffered before the next mill is set.
        engine.SimulateBufferedCuts(results);
        engine.OnSimulationEnded();
    }

    double worst = 0;
    for (std::size_t i = 0; i < expected.size(); ++i)
        worst = std::max(worst, std::abs(expected[i] - field.GetHeight(i)));
    EXPECT_LT(worst, 2e-3);
}

TEST(Engine, CutsTheSameWithSeveralThreadsAsMoveByMove)
{
    std::mt19937 random(2);
    std::uniform_real_distribution<float> coordinate(-5, 45);
    const Mill mill{3, 1};
    qdvRecordedEngine single;
    qdvRecordedEngine buffered;
    for (qdvEngine* engine : {&single, &buffered})
    {
        engine->SetStockCube({0, 0, 0}, {40, 40, 40}, {}, {});
        engine->SetTool(mill.Make(), 0);
    }

    std::vector<VerifierUtil::VerificationResult> results;
    std::vector<VerifierUtil::VerificationResult> singleResults(300);
    Frame position;
    for (auto& result : singleResults)
    {
        // Braces fix the order in which the coordinates are drawn, and both engines get the same
        // frame.
        const Frame next{{coordinate(random), coordinate(random), coordinate(random)}, {}};
        buffered.BufferedCut(position, next);
        single.Cut(position, next);
        single.GetVerificationResult(result);
        position = next;
    }
    buffered.SimulateBufferedCuts(results);

    // Stops the test here, as the loop below uses one index for both lists.
    ASSERT_EQ(results.size(), singleResults.size());
    // Compared exactly, so sharing the work among threads must not change even the rounding of a
    // volume.
    for (std::size_t i = 0; i < results.size(); ++i)
        EXPECT_EQ(results[i].removedMaterial, singleResults[i].removedMaterial) << i;
    const auto getHeights = [](qdvEngine& engine)
    {
        engine.OnSimulationEnded();
        const auto heights =
            dynamic_cast<qdvFieldWorkpiece&>(engine.GetActiveWorkpiece()).GetHeightField().GetHeights();
        return std::vector<float>(heights.begin(), heights.end());
    };
    EXPECT_EQ(getHeights(single), getHeights(buffered));
}
} // namespace
