/*
 * Boxes around the space that a moving tool sweeps are tested from two sides: random moves show
 * that no touched point lies outside, and moves worked out by hand show that the box is tight. The
 * first tests call the functions for a cylinder, a box, a wire or a turned box directly. The
 * fixture SweepOfATool then drives Compute, which goes through a list of elements and fills a box
 * for those that count, and one around them all. Its tests change behavior, parameters or mill
 * between calls, and the next Compute has to follow.
 */
#include "qdVerifierCore/src/intersection/qdSweepBBox.h"
#include "qdVerifierCore/src/tooltraces/qdvAdditionalMoveParameters.h"
#include "qdVerifierCore/src/tooltraces/qdvAdditionalToolData.h"
#include "qdVerifierCore/src/tooltraces/qdvCollisionHandling.h"
#include "qdVerifierCore/src/tooltraces/qdvTool.h"
#include "qdVerifierCore/src/tooltraces/qdvTwoPointHelixToolTrace.h"
#include "qdVerifierCore/src/workpiece/qdvFieldWorkpiece.h"
#include "qdVerifierUtil/src/interface/qdToolTypes.h"
#include "qdVerifierUtil/src/stocks/qdvInitStockCube.h"
#include "tests/qdVerifierCore/src/tooltraces/MakeMill.h"

#include <gtest/gtest.h>

#include <cmath>
#include <numbers>
#include <random>

namespace Verifier::qdSweepBBox
{
namespace
{
using Quaternion = MATH::Quaternion<float>;

void ExpectNear(const Box& a, const Box& b)
{
    EXPECT_LE(Length(a.min - b.min) + Length(a.max - b.max), 1e-3f);
}

/// By how much a point lies outside.
float GetExcess(const Box& box, const Point& point)
{
    // On each axis the larger of the signed distances past the two faces, negative between them.
    // With a box from 0 to 10 in x, a point at 12 gives max(2, -12) = 2.
    const Point beyond = Maximum(point - box.max, box.min - point);
    return std::max({beyond.x, beyond.y, beyond.z});
}

// The fixed seed gives the same moves in each run, so a failure can be repeated.
class RandomMoves
{
public:
    float Next(float low, float high) { return std::uniform_real_distribution<float>(low, high)(m_engine); }
    Point NextPoint(float size) { return {Next(-size, size), Next(-size, size), Next(-size, size)}; }
    Frame NextFrame() { return {NextPoint(20), Quaternion::FromAxisAngle(Next(-180, 180), NextPoint(1))}; }

    /// From nearly nothing to half a turn.
    qdvGeneralLinearToolTrace NextMove()
    {
        const Frame start = NextFrame();
        // The cube crowds the angles towards zero: 0.5 becomes 0.125 and so 22 degrees, 0.1 only
        // 0.18. At most 179 keeps the shorter way round unambiguous.
        const Frame change{NextPoint(15), Quaternion::FromAxisAngle(std::pow(Next(0, 1), 3.f) * 179, NextPoint(1))};
        return {start, start * change};
    }

private:
    std::mt19937 m_engine{7};
};

// Nothing that the tool touches may lie outside: it would stay uncut.
TEST(qdSweepBBox, HoldsEveryPointOfACylinder)
{
    RandomMoves random;
    for (int i = 0; i < 300; ++i)
    {
        const qdvGeneralLinearToolTrace move = random.NextMove();
        const Frame start = move.GetStartPosition();
        const Frame end = move.GetEndPosition();
        const float bottom = random.Next(-5, 60);
        // Radius and height stay at least 0.1, because a cylinder without either has no valid box
        // to compare with.
        const Cylinder cylinder{random.Next(0.1f, 30), bottom, bottom + random.Next(0.1f, 50)};
        const Box box = ComputeCylinderSweep(start.position, end.position, start.GetAxis(), end.GetAxis(), cylinder);
        for (int n = 0; n < 200; ++n)
        {
            const float angle = random.Next(0, 2 * std::numbers::pi_v<float>);
            // Points on the two rims are enough: a cylinder is the convex hull of its rims, so a
            // box that holds both holds all of it. Even n takes the top, odd n the bottom.
            const Point onRim{cylinder.radius * std::cos(angle), cylinder.radius * std::sin(angle),
                n % 2 ? cylinder.bottom : cylinder.top};
            const Point point = move.GetPositionAt(random.Next(0, 1)).Transform(onRim);
            ASSERT_LE(GetExcess(box, point), 2e-3f);
        }
    }
}

TEST(qdSweepBBox, HoldsEveryPointOfABox)
{
    RandomMoves random;
    for (int i = 0; i < 300; ++i)
    {
        const qdvGeneralLinearToolTrace move = random.NextMove();
        const Box element = Box::Between(random.NextPoint(30), random.NextPoint(30));
        const Box box = ComputeBoxSweep(move.GetStartPosition(), move.GetEndPosition(), element);
        for (int n = 0; n < 200; ++n)
        {
            // The three low bits of n choose the corner, so 200 samples visit each of the eight 25
            // times, at random moments. n = 5 takes the least x, the greatest y and the least z.
            const Point corner{(n & 1 ? element.min : element.max).x, (n & 2 ? element.min : element.max).y,
                (n & 4 ? element.min : element.max).z};
            const Point point = move.GetPositionAt(random.Next(0, 1)).Transform(corner);
            ASSERT_LE(GetExcess(box, point), 2e-3f);
        }
    }
}

// Without a tilt the box is that of the tool's two boxes, no larger.
TEST(qdSweepBBox, FitsToolsThatKeepTheirAxis)
{
    const Cylinder cylinder{5, 10, 30};
    const Point z{0, 0, 1};
    ExpectNear(ComputeCylinderSweep({1, 2, 3}, {50, -8, 3}, z, z, cylinder), Box({-4, -13, 13}, {55, 7, 33}));
    // A disc of radius 5 across this axis reaches 5 * 0.8 = 4 in x, 5 in y and 5 * 0.6 = 3 in z.
    // Its center lies at (6, 0, 8) for the bottom and (18, 0, 24) for the top, both shifted by the
    // tip.
    ExpectNear(ComputeCylinderSweep({1, 2, 3}, {1, 2, 3}, {0.6f, 0, 0.8f}, {0.6f, 0, 0.8f}, cylinder),
        Box({1 + 6 - 4, -3, 3 + 8 - 3}, {1 + 18 + 4, 7, 3 + 24 + 3}));
    // A cylinder without radius or without height sweeps nothing, however far it moves, and gets
    // an invalid box.
    EXPECT_FALSE(ComputeCylinderSweep({}, {9, 9, 9}, z, z, {0, 0, 10}).IsValid());
    EXPECT_FALSE(ComputeCylinderSweep({}, {9, 9, 9}, z, z, {5, 10, 10}).IsValid());

    const Box element({-1, -2, 0}, {1, 2, 9});
    ExpectNear(ComputeBoxSweep({{10, 0, 0}, {}}, {{0, 0, 5}, {}}, element), Box({-1, -2, 0}, {11, 2, 14}));
}

TEST(qdSweepBBox, JoinsTheBoxesOfAllPieces)
{
    // Two pieces that form an L. A box from the first start to the first end alone would miss the
    // 20 in y.
    const Pieces corner{{{{0, 0, 0}, {}}, {{50, 0, 0}, {}}}, {{{50, 0, 0}, {}}, {{50, 20, 0}, {}}}};
    SweptElement mill;
    mill.cylinder = {5, 0, 30};
    SweptElement insert;
    insert.box = Box({0, 0, 0}, {4, 1, 3});
    ExpectNear(ComputeElementSweep(corner, mill, {}), Box({-5, -5, 0}, {55, 25, 30}));
    ExpectNear(ComputeElementSweep(corner, insert, {}), Box({0, 0, 0}, {54, 21, 3}));
    EXPECT_FALSE(ComputeElementSweep({}, mill, {}).IsValid());
    EXPECT_FALSE(ComputeElementSweep(corner, {}, {}).IsValid());

    // Held 10 beside a spindle that lies along X: the tip goes from there to 50 further on.
    const Pieces along{{{{0, 10, 0}, {}}, {{50, 10, 0}, {}}}};
    // Turning about X, the mill's farthest edge lies 10 + 5 = 15 aside and 30 up, hence the
    // hypotenuse in y and z. The 7 lies along the spindle and leaves x at 0 - 5 to 50 + 5.
    ExpectNear(ComputeEccentricElementSweep(along, mill, {}, {7, 0, 0}, {1, 0, 0}),
        Box({-5, -std::hypot(15.f, 30.f), -std::hypot(15.f, 30.f)},
            {55, std::hypot(15.f, 30.f), std::hypot(15.f, 30.f)}));
}

// A saw cut begins and ends outside the stock, far above it.
TEST(qdSweepBBox, WireReachesThroughTheStock)
{
    const Pieces cut{{{{-20, 5, 200}, {}}, {{120, 5, 200}, {}}}};
    // In z the wire spans the stock, 0 to 40 plus its radius, and not the height of 200 at which
    // it is guided. In x the overrun beyond the stock stays.
    ExpectNear(ComputeWireSweep(cut, 0.25f, Box({0, 0, 0}, {100, 60, 40})),
        Box({-20.25f, 4.75f, -0.25f}, {120.25f, 5.25f, 40.25f}));
}

TEST(qdSweepBBox, TurnsAboutAnAxis)
{
    const Box box({2, -4, 1}, {3, 1, 8});
    // The corner farthest from Z is (3, -4), at distance 5, which becomes the reach in x and y.
    // Heights along the axis stay as they are.
    ExpectNear(ComputeTurnedBox(box, VerifierUtil::Z_AXIS), Box({-5, -5, 1}, {5, 5, 8}));
    ExpectNear(ComputeTurnedBox(Box({3, 0, 0}, {7, 6, 8}), VerifierUtil::X_AXIS), Box({3, -10, -10}, {7, 10, 10}));
    EXPECT_FALSE(ComputeTurnedBox({}, VerifierUtil::Z_AXIS).IsValid());
}
class SweepOfATool : public testing::Test
{
protected:
    SweepOfATool()
    {
        m_stock.SetInitialGeometryPointer(VerifierUtil::qdvInitStockCube({0, 0, 0}, {100, 60, 40}).Clone());
        m_parameters.moveNumber = 0;
    }

    // Returns the fixture's own boxes, which the next call fills anew; tests may also read m_boxes
    // directly afterwards.
    const SweptBoxes& Compute(const qdvToolTrace& trace, bool includeInactiveElements)
    {
        qdSweepBBox::Compute(m_boxes, trace, m_parameters, m_mill, m_context, includeInactiveElements);
        return m_boxes;
    }

    qdvFieldWorkpiece m_stock;
    qdvAdditionalMoveParameters m_parameters;
    VerifierUtil::qdvToolBehavior m_behavior;
    qdvCollisionHandling::SafetyDistances m_distances{{0, 0, 0, 2}};
    // Stays below the members it is built from. Tests change m_behavior later without touching the
    // context, so it has to refer to that member.
    SweepContext m_context{m_stock, m_behavior, m_distances, {}};
    // The arbor has no shape and so yields no box: of three elements at most two are counted.
    std::vector<SweptElement> m_mill{{qdvToolElementType::Flute, {5, 0, 20}, 0, {}},
        {qdvToolElementType::Arbor, {}, 0, {}}, {qdvToolElementType::Holder, {20, 30, 60}, 0, {}}};
    SweptBoxes m_boxes;
};

TEST_F(SweepOfATool, IsTheHullOfTheToolAtBothEnds)
{
    const qdvGeneralLinearToolTrace move({{-10, 30, 30}, {}}, {{110, 30, 25}, {}});
    EXPECT_EQ(Compute(move, false).elementBoxes.size(), 1u);
    ExpectNear(m_boxes.box, Box({-15, 25, 25}, {115, 35, 50}));

    // What is only checked counts when the caller wants it, as near as it may come.
    m_behavior.Holder.IsSafetyDistanceChecked = true;
    EXPECT_EQ(Compute(move, true).elementBoxes.size(), 2u);
    // The holder's radius of 20 grows by its safety distance of 2, so x starts at -10 - 22 = -32.
    // In z it runs from 25 + 30 - 2 = 53 to 30 + 60 + 2 = 92.
    ExpectNear(m_boxes.elementBoxes[1], Box({-32, 8, 53}, {132, 52, 92}));
    ExpectNear(m_boxes.box, Box({-32, 8, 25}, {132, 52, 92}));

    // Adding material changes the stock just as cutting does, so the flute counts even without the
    // inactive elements.
    m_behavior.Flute = {.AddMaterial = true};
    EXPECT_TRUE(Compute(move, false).box.IsValid());
    m_behavior.Flute = m_behavior.Holder = {};
    EXPECT_FALSE(Compute(move, false).box.IsValid());

    // Without a valid move number nothing is computed, even when inactive elements are asked for.
    m_parameters.moveNumber = -1;
    EXPECT_TRUE(Compute(move, true).elementBoxes.empty());
}

TEST_F(SweepOfATool, KnowsTheElementsOfAMill)
{
    const qdvTool tool(MakeMill(), 0);
    qdvAdditionalToolData data;
    data.PrecomputeNewTool(tool);
    m_mill = DescribeElements(tool, data);

    const Point start{-10, 30, 30};
    const Point end{110, 35, 25};
    Compute(qdvGeneralLinearToolTrace({start, {}}, {end, {}}), true);
    ASSERT_EQ(m_boxes.elementBoxes.size(), tool.GetElements().size());
    for (std::size_t i = 0; i < m_boxes.elementBoxes.size(); ++i)
    {
        const Box still = data.GetToolElementData(tool.GetElements()[i].GetId()).box;
        // The tool keeps its orientation, so the hull is the resting box moved to the least and
        // the greatest coordinates of both tips, here (-10, 30, 25) and (110, 35, 30).
        ExpectNear(m_boxes.elementBoxes[i], Box(Minimum(start, end) + still.min, Maximum(start, end) + still.max));
    }
}

TEST_F(SweepOfATool, HoldsTheWholeArc)
{
    // The arc has a radius of 10 and passes (50, 40), so the flute reaches y = 40 + 5. Its two
    // ends alone would give only 35.
    const qdvTwoPointHelixToolTrace halfTurn({{60, 30, 10}, {}}, {50, 30, 0}, {0, 0, 1}, {{40, 30, 10}, {}});
    const Box box = Compute(halfTurn, false).box;
    EXPECT_GE(box.max.y, 45);
    EXPECT_LE(box.max.y, 45.03f);
}

TEST_F(SweepOfATool, TurnsWithTheStock)
{
    m_context.spindle.mode = qdvMoveMode::Turning;
    const qdvGeneralLinearToolTrace move({{10, 0, 30}, {}}, {{40, 0, 30}, {}});
    // The flute's top edge lies 5 aside and 30 + 20 = 50 above the X axis, about which the stock
    // turns.
    const float radius = std::hypot(5.f, 50.f);
    ExpectNear(Compute(move, false).box, Box({5, -radius, -radius}, {45, radius, radius}));
}
} // namespace
} // namespace Verifier::qdSweepBBox
