/*
 * Cuts a cube with a wire, given as a flute of radius 1, and compares the result with distances or
 * volumes computed apart from the tested code. WireMachine ties a stock from the caller to the
 * tool and the parameters, and its Cut sends one straight move through IntersectMove. The random
 * test measures against FindDistance, the others against slots simple enough to calculate. Volumes
 * after a cut are read only once InvalidateRegion has been called.
 */
#include "qdVerifierCore/src/intersection/WireCutting.h"

#include "qdVerifierCore/src/intersection/qdvCommonIntersectionStructures.h"
#include "qdVerifierCore/src/tooltraces/qdvAdditionalToolData.h"
#include "qdVerifierCore/src/tooltraces/qdvTool.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"
#include "qdVerifierCore/src/workpiece/qdvFieldWorkpiece.h"
#include "qdVerifierUtil/src/stocks/qdvInitStockCube.h"
#include "settings/qdDebugSettings.h"
#include "tests/GetError.h"
#include "tests/qdVerifierCore/src/intersection/CountWrongPoints.h"
#include "tests/qdVerifierCore/src/tooltraces/GenericToolBuilder.h"
#include "tools/parts/qdWireSolidDefinition.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <numbers>
#include <random>

namespace
{
using namespace Verifier;
using namespace Verifier::qdvMoveIntersection;
using Point = cadcam::qdTPoint3d<double>;

constexpr float kSize = 30;
constexpr double kRadius = 1;

struct WireMachine
{
    // A length of 0 stands for an endless wire. The constructor already initializes the stock, so
    // a test that wants Set3Ortho has to call it before.
    WireMachine(qdvWorkpiece& stock, double length)
        : stock(stock),
          tool(GenericToolBuilder()
                   .Add(qdvToolElementType::Flute,
                       cadcam::qdWireSolidDefinition<double>(
                           2 * kRadius, length, measures::qdMeasurable::Units::Metric, length == 0),
                       0)
                   .Build(),
              0)
    {
        toolData.PrecomputeNewTool(tool);
        stock.Initialize(VerifierUtil::qdvInitStockCube({0, 0, 0}, {kSize, kSize, kSize}), 0, {}, 0.5f, {});
        PrepareStock(stock, 1);
        parameters.workpiece = &stock;
        parameters.toolElement = &tool.GetElements().front();
        parameters.toolData = &toolData;
        parameters.cutting = true;
    }

    Result Cut(const Frame& start, const Frame& end)
    {
        const LinearizedToolTrace pieces{{{start, end}}, 0};
        return IntersectMove(pieces.segments.front(), pieces, parameters);
    }

    // Belongs to the caller and has to outlive the machine, as the parameters point to it as well.
    qdvWorkpiece& stock;
    qdvTool tool;
    qdvAdditionalToolData toolData;
    Parameters parameters;
};

/// The smallest distance of a point from a wire whose two guides go straight, or from the wire between them.
double FindDistance(const Point& point, const std::array<Point, 4>& guides, bool isEndless)
{
    // Tries 1001 positions of the wire, both ends of the move included. Guides 0 and 1 are the two
    // points on the wire at the start, 2 and 3 the same points at the end.
    constexpr int kSteps = 1000;
    double smallest = 1e30;
    for (int i = 0; i <= kSteps; ++i)
    {
        const double t = static_cast<double>(i) / kSteps;
        const Point first = guides[0] + (guides[2] - guides[0]) * t;
        const Point wire = guides[1] + (guides[3] - guides[1]) * t - first;
        const Point axis = cadcam::Normalized(wire);
        const double beside = Length(Cross(point - first, axis)) - kRadius;
        const double along = Dot(point - first, axis);
        // Negative between the ends of the wire. An endless one has no ends, so the value is too
        // low to ever decide.
        const double beyond = isEndless ? -1e30 : std::max(-along, along - Length(wire));
        // Outside, only the positive parts count: 0.5 beside the wire and 0.3 past its end make
        // 0.58. If neither is positive the point is inside, and the nearer surface gives the
        // depth, so -0.2 beside and -4 along yield -0.2.
        const double outside = std::hypot(std::max(beside, 0.0), std::max(beyond, 0.0));
        smallest = std::min(smallest, outside > 0 ? outside : std::max(beside, beyond));
    }
    return smallest;
}

TEST(WireCutting, TakesAllThatTheWireTouchesBetweenItsGuides)
{
    std::mt19937 random(5);
    const auto pick = [&random](float low, float high) { return std::uniform_real_distribution(low, high)(random); };
    for (int move = 0; move < 18; ++move)
    {
        // The remainders mix the cases: every third wire has ends, every fourth move keeps its
        // direction, and odd moves of endless wires are guided by planes.
        const double length = move % 3 == 0 ? 25 : 0; // 0 for an endless wire
        qdvExtFieldWorkpiece stock;
        stock.Set3Ortho(true);
        WireMachine machine(stock, length);
        const auto pickFrame = [&]() -> Frame
        {
            // The axis leans by less than 45 degrees, as x and y stay within 0.7 of a z of 1. This
            // keeps axis.z well away from 0 for the division in cross.
            return {{pick(0, kSize), pick(0, kSize), pick(-5, 0)},
                MATH::Quaternion<float>::FromDirection({pick(-0.7f, 0.7f), pick(-0.7f, 0.7f), 1})};
        };
        const Frame start = pickFrame();
        const Frame end = move % 4 == 0 ? Frame{pickFrame().position, start.rotation} : pickFrame();
        const bool hasPlanes = length == 0 && move % 2 == 1;
        std::array<Point, 4> guides;
        for (int i = 0; i < 2; ++i)
        {
            const Point tip((i == 0 ? start : end).position);
            const Point axis((i == 0 ? start : end).GetAxis());
            // Follows the axis to a given height: from a tip at -5 up to 40 with an axis.z of 0.9
            // takes 45 / 0.9 = 50.
            const auto cross = [&](double height) { return tip + axis * ((height - tip.z) / axis.z); };
            // With planes, the points where the wire passes the heights -10 and 40 go straight;
            // without them, the tip and a second point on the axis do. That changes the cut
            // surface when the wire turns on its way. For an endless wire the second point may be
            // 1 away, since only the line through both counts.
            guides[2 * i] = hasPlanes ? cross(-10) : tip;
            guides[2 * i + 1] = hasPlanes ? cross(40) : tip + axis * (length > 0 ? length : 1);
        }
        if (hasPlanes)
            machine.parameters.wirePlane = {{0, 0, 1}, -10, 40};
        EXPECT_EQ(machine.Cut(start, end).flags, Result::Touched);
        constexpr double kTolerance = 0.12;
        EXPECT_EQ(CountWrongPoints(
                      stock, kTolerance, [&](const Point& point) { return FindDistance(point, guides, length == 0); }),
            0)
            << move;
    }
}

TEST(WireCutting, SettingsShowOnlySomeOfAMove)
{
    // A straight way is one step, and the wire on this one three parts.
    constexpr double kLength = 40;
    constexpr float kWay = 2;
    constexpr float kPart = kLength / 3;
    constexpr float kBelowStock = 5;
    // Steps and parts count from 0 and the limits are inclusive. The wire reaches from -5 to 35 in
    // parts of 13.33, so the first one ends at 8.33: alone it cuts 8.33 of the stock, and without
    // it 21.67 remain. A minimum of 3 lies past the last part and leaves nothing to cut.
    const struct
    {
        const wchar_t* setting;
        const wchar_t* value;
        float height; ///< of what it cuts out of the stock
    } cases[] = {{L"WireMaxStep", L"0", kSize}, {L"WireMinStep", L"1", 0},
        {L"WireMaxPartition", L"0", kPart - kBelowStock}, {L"WireMinPartition", L"1", kSize + kBelowStock - kPart},
        {L"WireMinPartition", L"3", 0}};
    for (const auto& [setting, value, height] : cases)
    {
        qdvExtFieldWorkpiece stock;
        stock.Set3Ortho(true);
        WireMachine machine(stock, kLength);
        const float before = stock.GetMaterialVolume();
        qdDebugSettings::SetValue(setting, value);
        // Made anew after SetValue, because the machine built its settings before the value was
        // there.
        machine.parameters.settings = {};
        machine.Cut({{10, 15.2f, -kBelowStock}, {}}, {{10 + kWay, 15.2f, -kBelowStock}, {}});
        // Has to be put back before the next case, whose height counts on this limit being gone.
        qdDebugSettings::SetValue(setting, L"-1");
        stock.InvalidateRegion({{0, 0, 0}, {kSize, kSize, kSize}});
        // The wire's circle drawn out by the way: 4 + 3.14 = 7.14. The tolerance is 3 percent of a
        // full cut, about 6.4, also for the cases that expect a height of 0.
        constexpr float kArea = kRadius * (2 * kWay + std::numbers::pi * kRadius);
        EXPECT_NEAR(before - stock.GetMaterialVolume(), kArea * height, 0.03f * kArea * kSize)
            << setting << " = " << value;
    }
}

TEST(WireCutting, EndsWhereTheWireDoes)
{
    qdvExtFieldWorkpiece stock;
    stock.Set3Ortho(true);
    WireMachine machine(stock, 10);
    const float before = stock.GetMaterialVolume();
    machine.parameters.cutting = false;
    // The wire is 10 long, so from 25 it covers the top 5 of the stock. Starting at 31 it is
    // wholly above the stock, which ends at 30.
    EXPECT_EQ(machine.Cut({{-5, 15.2f, 25}, {}}, {{35, 15.2f, 25}, {}}).flags, Result::Touched);
    EXPECT_EQ(machine.Cut({{-5, 15.2f, 31}, {}}, {{35, 15.2f, 31}, {}}).flags, 0u);
    EXPECT_EQ(stock.GetMaterialVolume(), before);

    machine.parameters.cutting = true;
    const Result result = machine.Cut({{-5, 15.2f, 25}, {}}, {{35, 15.2f, 25}, {}});
    const qdvWorkpiece::Box changed = result.changedBox;
    stock.InvalidateRegion(changed);
    // The way begins and ends outside the stock, so the slot runs through all of it: 30 long, 2
    // wide and 5 deep makes 300.
    constexpr float kSlot = kSize * 2 * kRadius * 5;
    EXPECT_NEAR(before - stock.GetMaterialVolume(), kSlot, 0.04f * kSlot);
}

TEST(WireCutting, NeedsTheExtendedModel)
{
    qdvFieldWorkpiece stock;
    // Building the machine on this stock has to work, as it happens outside GetError; the error is
    // expected from the cut.
    WireMachine machine(stock, 0);
    EXPECT_EQ(GetError(
                  [&] {
                      machine.Cut({{-5, 15, 0}, {}}, {{35, 15, 0}, {}});
                  }),
        "Wire-simulation only supported for 5ax-mode. Please choose a 5ax-workpiece-model!");
}
} // namespace
