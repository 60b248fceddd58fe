/*
 * Cuts simple shapes out of a block of stock and checks what the engine then says about the
 * contact between tool and material: area, width, depth, angles and volume. The expected values
 * come from geometry, such as half a cylinder wall for a slot, or from a slow search around the
 * tool. The fixture sets up a host, a tool and tracking; a test then cuts, and a Report or a
 * single getter collects the results of that last call. Tests that start over on the same host
 * reset the stock, then set the tool and switch tracking on again before they cut. The
 * parameterised tests run once for each of three stock representations, the plain ones at the end
 * once.
 */
#include "tests/GetError.h"
#include "tests/api/MillingHost.h"
#include "tests/api/Switched.h"

#include <gtest/gtest.h>

#include <cmath>
#include <numbers>
#include <random>

namespace
{
using Floats = std::vector<float>;
using Intervals = qdKinetraVerifier::AngleIntervals;
using Profiles = std::vector<misc::qdAutoPointer<const cadcam::qd2dPolyLine<double>>>;

constexpr float kPi = std::numbers::pi_v<float>;
constexpr float kRadius = 5;
constexpr float kTop = 20;
constexpr float kSpacing = 0.25f;
// The angle that two grid cells span on the tool's circumference: 2 * 0.25 / 5 = 0.1 radians.
constexpr float kAngleTolerance = 2 * kSpacing / kRadius;
// Marks a move made while tracking was off. A tracked move that touches nothing reports 0 instead,
// so the two can be told apart.
constexpr float kNotTracked = -std::numeric_limits<float>::infinity();

// Sums the lengths of the ranges in radians. An empty list gives 0, and overlapping ranges would
// count twice.
float GetTotal(const Intervals::value_type& ranges)
{
    float total = 0;
    for (const auto& [from, to] : ranges)
        total += to - from;
    return total;
}

/// What the host learns of the last call.
struct Report
{
    // Has to be built after the cut. The outer index of the lists is the move within the last
    // call: one entry after a Cut, one for each buffered move after SimulateBufferedCuts.
    explicit Report(qdKinetraVerifier& engine)
    {
        engine.GetEngagementAreas(areas);
        engine.GetEngagementWidths(widths);
        engine.GetEngagementDepths(depths);
        engine.GetEngagementAngles(profiles, angles);
        engine.GetEngagementAngles(byHeight, byRadius);
        engine.GetEngagementVolumes(volumes);
    }

    Floats areas;
    Floats widths;
    Floats depths;
    Profiles profiles;
    // By move, then by segment of the tool's profile, so one list fewer than the profile has
    // points. Angle 0 is the direction of travel here.
    std::vector<Intervals> angles;
    // By move, then by slice along the axis, counted from the tip. Unlike in the list above, angle
    // 0 lies to the left of the way.
    std::vector<Intervals> byHeight;
    // By move, then by ring from the axis outwards.
    std::vector<Intervals> byRadius;
    // Stays empty unless StartEngagementTracking has asked for slices.
    Floats volumes;
};

/// All stocks tell the same, whichever nails they have.
class Engagement : public testing::TestWithParam<VerifierUtil::WorkpieceRepresentations>
{
protected:
    Engagement()
    {
        m_host.engine->SetTool(m_host.MakeEndMill(2 * kRadius, 15), 0);
        m_host.engine->EnableEngagementTracking(true);
    }

    // Replaces the constructor's end mill by a ball of the same radius. Tracking stays on, so a
    // test only has to call this before its first cut.
    void UseBallMill()
    {
        const auto holder = cadcam::MakeCylinderHolder(50, 30, m_host.kMetric);
        const auto arbor = cadcam::MakeCylinderArbor(2 * kRadius, 4, m_host.kMetric);
        m_host.engine->SetTool(
            misc::MakeAutoPointer<cadcam::qdSpherMill>(2 * kRadius, holder, 30, 15, arbor, m_host.kMetric), 0);
    }

    MillingHost m_host{{0, 0, 0}, {40, 30, kTop}, kSpacing, GetParam()};
};

// The tip runs at 12 under a top at 20, so the slot is 8 deep, and the front half of the wall
// touches: pi * 5 * 8, about 126.
TEST_P(Engagement, OfASlotIsHalfATurn)
{
    m_host.engine->StartEngagementTracking(1, 0, 0);
    EXPECT_EQ(m_host.engine->GetEngagementPrecision(), 1);
    // The tool spans 10.1 to 20.1 in y and stays clear of the sides of the stock at 0 and 30. It
    // starts wholly outside, as its front reaches only x = -5.
    m_host.engine->Cut(m_host.At(-10, 15.1f, 12), m_host.At(20, 15.1f, 12));
    const Report report(*m_host.engine);

    ASSERT_EQ(report.areas.size(), 1u);
    EXPECT_NEAR(report.areas[0], kPi * kRadius * 8, 10);
    EXPECT_NEAR(report.widths[0], 2 * kRadius, kSpacing);
    EXPECT_NEAR(report.depths[0], 8, kSpacing);
    EXPECT_NEAR(m_host.engine->GetCutterDepth(), 8, kSpacing);
    EXPECT_NEAR(report.volumes[0], m_host.GetRemovedVolume(), 0.1f);
    // Seen from above, the way takes a rectangle of 20 by 10 from the edge of the stock to the
    // tool's centre, and half a disc ahead of it: 8 * (200 + 39.3), about 1914.
    EXPECT_NEAR(report.volumes[0], 8 * (20 * 2 * kRadius + kPi * kRadius * kRadius / 2), 50);

    // With a precision of 1 the slices are 1 high, so the lower eight lie in the material. There
    // may be more above the stock, hence no check for equality.
    ASSERT_GE(report.byHeight[0].size(), 8u);
    for (std::size_t i = 0; i < 8; ++i)
        EXPECT_NEAR(GetTotal(report.byHeight[0][i]), kPi, kAngleTolerance) << i;
    EXPECT_EQ(report.angles[0].size() + 1, report.profiles[0]->GetPoints().size());

    // The getter for a single move must agree exactly with the first entries of the lists.
    float volume = 0;
    Intervals byHeight;
    Intervals byRadius;
    m_host.engine->GetEngagmentAngles(volume, byHeight, byRadius);
    EXPECT_EQ(volume, report.volumes[0]);
    EXPECT_EQ(byHeight, report.byHeight[0]);
    EXPECT_EQ(byRadius, report.byRadius[0]);
}

/// Though no nail but the upright ones knows its walls.
TEST_P(Engagement, OfAFinishingPassIsAsLowAsThat)
{
    // The first three depths are below the grid spacing of 0.25, the last two above it.
    for (const float depth : {0.01f, 0.1f, 0.2f, 0.4f, 0.7f})
    {
        // Without fresh stock the pass at 0.1 would find the slot of the pass at 0.01 and report
        // too little.
        m_host.engine->ResetToInitialStock();
        m_host.engine->SetTool(m_host.MakeEndMill(2 * kRadius, 15), 0);
        m_host.engine->EnableEngagementTracking(true);
        m_host.engine->Cut(m_host.At(-10, 15.1f, kTop - depth), m_host.At(20, 15.1f, kTop - depth));
        const Report report(*m_host.engine);
        // Compares the ratio, as the area at depth 0.01 is only 0.157 and would vanish in an
        // absolute tolerance like that of the deeper slot.
        EXPECT_NEAR(report.areas.at(0) / (kPi * kRadius * depth), 1, 0.1) << depth;
        EXPECT_NEAR(report.widths.at(0), 2 * kRadius, kSpacing) << depth;
        // The depth must be far finer than the grid, or 0.01 could not be told from 0.1.
        EXPECT_NEAR(report.depths.at(0), depth, 1e-3) << depth;
    }
}

TEST_P(Engagement, TellsOnWhichSideTheMaterialLies)
{
    constexpr float kWidth = 2.5f;
    // The contact reaches from the side of the tool to where the edge of the stock crosses its
    // circle: acos(1 - 2.5 / 5) = pi / 3, or 60 degrees.
    const float engaged = std::acos(1 - kWidth / kRadius);
    const struct
    {
        float from;
        float to;
        float first; ///< angle from the left
        // Going towards +X the material lies on the left, so the contact spans 0 to 60 degrees. On
        // the way back it lies on the right, which gives 120 to 180.
        float last;
    } cases[] = {{-10, 20, 0, engaged}, {50, 20, kPi - engaged, kPi}};
    for (const auto& c : cases)
    {
        m_host.engine->ResetToInitialStock();
        m_host.engine->SetTool(m_host.MakeEndMill(2 * kRadius, 15), 0);
        m_host.engine->EnableEngagementTracking(true);
        m_host.engine->StartEngagementTracking(1, 0, 0);
        // The centre runs at y = -2.5, outside the stock, so that only a strip of 2.5 is cut.
        const float y = kWidth - kRadius;
        m_host.engine->Cut(m_host.At(c.from, y, 12), m_host.At(c.to, y, 12));
        const Report report(*m_host.engine);
        EXPECT_NEAR(report.areas[0], kRadius * 8 * engaged, 5);
        EXPECT_NEAR(report.widths[0], kWidth, 2 * kSpacing);
        ASSERT_GE(report.byHeight[0].size(), 8u);
        // Slice 4 is in the middle of the eight engaged ones, away from both the tool's bottom and
        // the top of the stock.
        EXPECT_NEAR(GetTotal(report.byHeight[0][4]), engaged, kAngleTolerance);
        for (const auto& [from, to] : report.byHeight[0][4])
        {
            // A contact that begins slightly behind the left side is given near a full turn.
            // Taking 2 * pi off makes it comparable: 6.25 becomes -0.03, which is within the
            // tolerance of 0.1.
            const bool wraps = from > 1.5f * kPi; // half a contact lies beyond angle 0
            EXPECT_GE(wraps ? from - 2 * kPi : from, c.first - kAngleTolerance);
            EXPECT_LE(wraps ? to - 2 * kPi : to, c.last + kAngleTolerance);
        }
    }
}

/// Its bottom hardly moves into the material, and angles count from the way also where the axis turns on the spot.
TEST_P(Engagement, OfASlotIsHalfATurnAlsoWhileTheAxisTurns)
{
    m_host.engine->SetCuttingTolerance(kSpacing / 4);
    // The way runs along Y, so the first hinge tilts the tool along the way and the second one
    // across it.
    for (const MillingHost::Point& hinge : {MillingHost::Point(1, 0, 0), MillingHost::Point(0, 1, 0)})
    {
        const auto turned = MATH::Quaternion<float>::FromAxisAngle(0.02f, hinge);
        m_host.engine->Cut(m_host.At(20.1f, -10, 12), {{20.1f, 15, 12}, turned});
        const Report report(*m_host.engine);
        EXPECT_NEAR(report.areas[0], kPi * kRadius * 8, 10);
        EXPECT_NEAR(report.widths[0], 2 * kRadius, 2 * kSpacing);
        // The remainder brings the middle of a range into -pi to pi, so 350 degrees counts as -10.
        // Contact may then lie at most a quarter turn to either side of the way.
        for (const auto& ranges : report.angles[0])
            for (const auto& [from, to] : ranges)
                EXPECT_LE(std::abs(std::remainder((from + to) / 2, 2 * kPi)), kPi / 2 + kAngleTolerance);
        m_host.engine->ResetToInitialStock();
        m_host.engine->SetTool(m_host.MakeEndMill(2 * kRadius, 15), 0);
        m_host.engine->EnableEngagementTracking(true);
    }
}

// The tip ends 5 below the top, yet the wall adds nothing to the area: only the disc of pi * 25,
// about 78.5, moves into material.
TEST_P(Engagement, OfAPlungeIsTheWholeBottom)
{
    m_host.engine->StartEngagementTracking(1, 0, 0);
    m_host.engine->Cut(m_host.At(20, 15, 25), m_host.At(20, 15, 15));
    const Report report(*m_host.engine);
    EXPECT_NEAR(report.areas[0], kPi * kRadius * kRadius, 3);
    EXPECT_NEAR(report.widths[0], 2 * kRadius, 2 * kSpacing);
    EXPECT_NEAR(m_host.engine->GetCutterDepth(), 5, kSpacing);
    // Rings of width 1 under a radius of 5 make five, and the bottom touches all around in each of
    // them.
    ASSERT_GE(report.byRadius[0].size(), 5u);
    for (std::size_t i = 0; i < 5; ++i)
        EXPECT_NEAR(GetTotal(report.byRadius[0][i]), 2 * kPi, 0.01f) << i;
}

/// All pieces of the move have left what touches the tool in the end: its bottom, and the side towards which it turns.
TEST_P(Engagement, OfAPlungeThatTurnsTheAxisIsTheBottomAndHalfTheSide)
{
    constexpr float kDepth = 5;
    const auto turned = MATH::Quaternion<float>::FromAxisAngle(3, {1, 0, 0});
    m_host.engine->Cut(m_host.At(20, 15, kTop), {{20, 15, kTop - kDepth}, turned});
    const Report report(*m_host.engine);
    // The disc gives pi * 5 * 5 and half the wall pi * 5 * 5 again, together about 157.
    EXPECT_NEAR(report.areas[0], kPi * kRadius * (kRadius + kDepth), 8);
}

TEST_P(Engagement, OfABallIsHalfItsCap)
{
    UseBallMill();
    constexpr float kDepth = 2;
    m_host.engine->Cut(m_host.At(-10, 15.1f, kTop - kDepth), m_host.At(20, 15.1f, kTop - kDepth));
    const Report report(*m_host.engine);
    // A cap of height 2 on a ball of radius 5 has the area 2 * pi * 5 * 2, and its front half is
    // about 31.4.
    EXPECT_NEAR(report.areas[0], kPi * kRadius * kDepth, 3);
    EXPECT_NEAR(report.depths[0], kDepth, kSpacing);
    // The width is the chord where the top of the stock cuts the ball: 2 * sqrt(25 - 9) = 8.
    EXPECT_NEAR(report.widths[0], 2 * std::sqrt(kRadius * kRadius - (kRadius - kDepth) * (kRadius - kDepth)), 0.5f);
}

TEST_P(Engagement, OfABallThatPlungesIsItsLowerHalf)
{
    UseBallMill();
    m_host.engine->Cut(m_host.At(20.1f, 15.1f, 40), m_host.At(20.1f, 15.1f, 5));
    const Report report(*m_host.engine);
    EXPECT_NEAR(report.areas[0] / (2 * kPi * kRadius * kRadius), 1, 0.05);
    // The tip ends 15 below the top, but the depth counts only the height of the touching half
    // ball.
    EXPECT_NEAR(report.depths[0], kRadius, kSpacing);
}

TEST_P(Engagement, VolumesAddUpToWhatTheStockLoses)
{
    m_host.engine->StartEngagementTracking(1, 0, 0);
    // Called once before the loop so that the first comparison covers only the first move.
    m_host.TakeFall();
    // The hinge must have length 1, and 0.6 and 0.8 give that. It leans to both X and Y, so the
    // tilt follows neither grid direction.
    const auto at = [](float x, float degrees) -> MillingHost::Frame {
        return {{x, 15, 12}, MATH::Quaternion<float>::FromAxisAngle(degrees, {0.6f, 0.8f, 0})};
    };
    for (int i = 0; i < 5; ++i)
    {
        const auto x = static_cast<float>(10 + 2 * i);
        // Moves join without a jump, as the tilt is 20 - 3 * x at both ends: the first goes from
        // -10 degrees at x = 10 to -16 at x = 12, where the second begins.
        m_host.engine->Cut(at(x, 20 - 3 * x), at(x + 2, 14 - 3 * x));
        EXPECT_NEAR(Report(*m_host.engine).volumes.at(0), m_host.TakeFall(), 0.1f) << i;
    }
}

TEST_P(Engagement, IsReportedForEveryMove)
{
    m_host.engine->BufferedCut(m_host.At(-10, 15, 12), m_host.At(20, 15, 12));
    m_host.engine->BufferedCut(m_host.At(20, 15, 12), m_host.At(-10, 15, 12)); // through its own slot
    m_host.engine->BufferedCut(m_host.At(20, 15, 30), m_host.At(-10, 15, 30)); // above the stock
    // The switch applies to moves buffered after it, not to the whole batch when it is simulated.
    // So only move 3 goes untracked.
    m_host.engine->EnableEngagementTracking(false);
    m_host.engine->BufferedCut(m_host.At(20, 15, 12), m_host.At(22, 15, 12));
    m_host.engine->EnableEngagementTracking(true);
    m_host.engine->BufferedCut(m_host.At(22, 15, 12), m_host.At(24, 15, 12));
    std::vector<VerifierUtil::VerificationResult> results;
    m_host.engine->SimulateBufferedCuts(results);
    const Report report(*m_host.engine);

    const float full = report.areas.at(0);
    EXPECT_NEAR(full, kPi * kRadius * 8, 10);
    ASSERT_EQ(report.areas.size(), 5u);
    EXPECT_EQ(report.areas[1], 0);
    EXPECT_EQ(report.areas[2], 0);
    EXPECT_EQ(report.areas[3], kNotTracked);
    // Move 3 has cut although it was not tracked, so move 4 meets fresh material and is a full
    // slot again.
    EXPECT_NEAR(report.areas[4], full, 5);
    EXPECT_EQ(report.depths[2], 0);
    EXPECT_EQ(report.widths[3], kNotTracked);
    // A tracked move without contact still has a list for each profile segment, but all of them
    // are empty. An untracked one has neither profile nor lists.
    for (const std::size_t move : {1, 2})
    {
        EXPECT_EQ(report.angles[move].size(), report.angles[0].size());
        for (const auto& ranges : report.angles[move])
            EXPECT_TRUE(ranges.empty());
    }
    EXPECT_TRUE(report.profiles[3].IsNull());
    EXPECT_TRUE(report.angles[3].empty());
    EXPECT_TRUE(report.volumes.empty()); // nobody asked for slices
    // Remains 0 even though the last move cut 8 deep, as this depth needs StartEngagementTracking.
    EXPECT_EQ(m_host.engine->GetCutterDepth(), 0);

    // One by one the moves give the same.
    MillingHost single({0, 0, 0}, {40, 30, kTop}, kSpacing, GetParam());
    single.engine->SetTool(single.MakeEndMill(2 * kRadius, 15), 0);
    single.engine->EnableEngagementTracking(true);
    // Leaves out the two buffered moves that took nothing. Step 0 is move 0, step 1 is move 3 and
    // step 2 is move 4.
    const float xs[] = {-10, 20, 22, 24};
    for (std::size_t i = 0; i < 3; ++i)
    {
        single.engine->Cut(single.At(xs[i], 15, 12), single.At(xs[i + 1], 15, 12));
        const Report alone(*single.engine);
        const std::size_t move = i == 0 ? 0 : 4;
        // Step 1 has no angles to compare with, but it has to be cut, or step 2 would start from a
        // different stock.
        if (i != 1)
        {
            EXPECT_EQ(alone.angles.at(0), report.angles[move]) << i;
        }
    }
}

TEST_P(Engagement, HoldsOnArcsAndForStepsBelowTheGrid)
{
    const auto getShareOfSlot = [this](float depth)
    {
        Floats areas;
        m_host.engine->GetEngagementAreas(areas);
        return areas.at(0) / (kPi * kRadius * depth);
    };
    // A quarter circle of radius 10 that ends heading towards +Y, the direction in which the short
    // step below goes on.
    m_host.engine->CircularCut(m_host.At(20, 5, 15), m_host.At(30, 15, 15), {20, 15, 15}, {0, 0, 1});
    EXPECT_NEAR(getShareOfSlot(5), 1, 0.05f);
    // A step of 0.1 is less than half a grid cell and may reach few new nails, yet the tool still
    // touches with its whole front.
    m_host.engine->Cut(m_host.At(30, 15, 15), m_host.At(30, 15.1f, 15));
    EXPECT_NEAR(getShareOfSlot(5), 1, 0.05f);
    // A move without length has no front, so it reports no contact although the tool stands in its
    // slot.
    m_host.engine->Cut(m_host.At(30, 15.1f, 15), m_host.At(30, 15.1f, 15));
    EXPECT_EQ(getShareOfSlot(5), 0);

    // A rapid move counts as one without contact, 0 rather than the mark for untracked moves, even
    // where it runs on into material.
    m_host.engine->SetRapidMode(true);
    m_host.engine->Cut(m_host.At(30, 15.1f, 15), m_host.At(30, 17, 15));
    EXPECT_EQ(getShareOfSlot(5), 0);
}

/// Slots at one depth, so that the material around the tool can be told from the ways before.
TEST_P(Engagement, AgreesWithAPlainSearchAroundTheTool)
{
    struct Way
    {
        float x0, y0, x1, y1;

        float GetDistance(float x, float y) const
        {
            const float dx = x1 - x0;
            const float dy = y1 - y0;
            // Clamping to the ends gives the way round caps, as the tool leaves them. Start and
            // end must differ, or this divides by zero.
            const float t = std::clamp(((x - x0) * dx + (y - y0) * dy) / (dx * dx + dy * dy), 0.0f, 1.0f);
            return std::hypot(x - x0 - t * dx, y - y0 - t * dy);
        }
    };
    std::vector<Way> ways;
    // Works in the plane only, which holds because every way runs at the same depth.
    const auto isMaterial = [&ways](float x, float y)
    {
        return x > 0 && x < 40 && y > 0 && y < 30 &&
               std::ranges::none_of(ways, [&](const Way& way) { return way.GetDistance(x, y) < kRadius; });
    };

    constexpr float kDepth = 3;
    // The seed is fixed so that a failing move can be reproduced.
    std::mt19937 random(7);
    std::uniform_real_distribution<float> alongX(-5, 45);
    std::uniform_real_distribution<float> alongY(-5, 35);
    Way way{alongX(random), alongY(random), 0, 0};
    for (int move = 0; move < 12; ++move)
    {
        // Starts where the move before ended; only the end is drawn anew.
        way = {way.x0, way.y0, alongX(random), alongY(random)};
        const float ahead = std::atan2(way.y1 - way.y0, way.x1 - way.x0);
        constexpr int kSteps = 1000;
        int touched = 0;
        for (int i = 0; i < kSteps; ++i)
        {
            // Samples the middles of 1000 equal steps from a quarter turn right of the way to a
            // quarter turn left of it. The back of the tool runs in its own slot and is left out.
            const float angle = ahead + kPi * ((static_cast<float>(i) + 0.5f) / kSteps - 0.5f);
            touched += isMaterial(way.x1 + kRadius * std::cos(angle), way.y1 + kRadius * std::sin(angle));
        }
        m_host.engine->Cut(m_host.At(way.x0, way.y0, kTop - kDepth), m_host.At(way.x1, way.y1, kTop - kDepth));
        Floats areas;
        m_host.engine->GetEngagementAreas(areas);
        // Area over radius and depth is the contact angle in radians, the same measure as the
        // share of touched samples times pi.
        EXPECT_NEAR(areas.at(0) / kRadius / kDepth, kPi * static_cast<float>(touched) / kSteps, 0.3f) << move;
        // Only now, as the search has to see the stock before this move: its own way would leave
        // nothing to touch.
        ways.push_back(way);
        way = {way.x1, way.y1, 0, 0};
    }
}

TEST_P(Engagement, HandsOutWhatMovesTakeFromTheNails)
{
    std::vector<VerifierUtil::qdCuttingResultEntry> z;
    VerifierUtil::CuttingResult_TransformationInfo info;
    // Asks for cutting results along z only, with no lists for the other two directions. The info
    // then turns the indices of an entry into coordinates.
    m_host.engine->SetCuttingResultCallback_And_GetTransformationInfo(info, {.cutting = true}, &z, nullptr, nullptr);
    m_host.engine->SetMoveID(7);
    m_host.engine->Cut(m_host.At(20, 15, 25), m_host.At(20, 15, 15));
    ASSERT_FALSE(z.empty());
    float volume = 0;
    for (const auto& entry : z)
    {
        // An entry stands for a column over one grid cell, so its length times the cell's area is
        // its volume. The sum should be 5 * pi * 25, about 393.
        volume += std::abs(entry.upper - entry.lower) * info.x.spacing * info.y.spacing;
        EXPECT_LE(std::hypot(info.x.GetCoordinate(entry.i) - 20, info.y.GetCoordinate(entry.j) - 15), kRadius + 0.01f);
        EXPECT_EQ(entry.moveId, 7);
        EXPECT_EQ(entry.move, 0);
    }
    EXPECT_NEAR(volume, 5 * kPi * kRadius * kRadius, 8);

    const std::size_t count = z.size();
    // With only the holder selected, a plunge into fresh material must add nothing. The list is
    // not emptied either, so its size stays the same.
    m_host.engine->SetCuttingResultCallback_And_GetTransformationInfo(info, {.holder = true}, &z, nullptr, nullptr);
    m_host.engine->Cut(m_host.At(10, 15, 25), m_host.At(10, 15, 15));
    EXPECT_EQ(z.size(), count);
}

INSTANTIATE_TEST_SUITE_P(Stocks, Engagement,
    testing::Values(VerifierUtil::QDV_FM_FIELD, VerifierUtil::QDV_FM_EXTFIELD, VerifierUtil::QDV_FM_DEXELBLOCK));

TEST(EngagementTracking, FollowsTiltedTools)
{
    MillingHost host({0, 0, 0}, {40, 40, 40}, kSpacing, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetTool(host.MakeEndMill(2 * kRadius, 15), 0);
    host.engine->EnableEngagementTracking(true);
    const MATH::Quaternion<float> lying{0.7071068f, 0.7071068f, 0, 0}; // the tool's axis points to -Y
    // The cases share one stock and build on each other: the second widens the hole of the first
    // sideways, and the third repeats the second and finds nothing left.
    const struct
    {
        MATH::Frame<float> from;
        MATH::Frame<float> to;
        float area;
        float depth;
    } cases[] = {
        {{{20, -5, 20}, lying}, {{20, 15, 20}, lying}, kPi * kRadius * kRadius, 0}, // drills
        {{{20, 15, 20}, lying}, {{25, 15, 20}, lying}, kPi * kRadius * 15, 15},
        {{{20, 15, 20}, lying}, {{25, 15, 20}, lying}, 0, 0}, // once more
    };
    for (const auto& c : cases)
    {
        host.engine->Cut(c.from, c.to);
        const Report report(*host.engine);
        EXPECT_NEAR(report.areas[0], c.area, 10);
        EXPECT_NEAR(report.depths[0], c.depth, kSpacing);
    }
}

TEST(EngagementTracking, TellsNumbersOnlyWithTheAlgorithmThatMeasures)
{
    const MillingHost host;
    host.engine->SetTool(host.MakeEndMill(10, 15), 0);
    host.engine->EnableEngagementTracking(true);
    for (const bool measures : {true, false})
    {
        // Declared inside the loop, so that the setting lasts for this pass only.
        const Switched algorithm(*host.engine, "EngagementAlgorithm", measures ? "0" : "2");
        // The second pass runs 30 beside the first, so a missing area cannot come from material
        // already gone.
        host.engine->Cut(host.At(-10, measures ? 15 : 45, 30), host.At(20, measures ? 15 : 45, 30));
        const Report report(*host.engine);
        EXPECT_EQ(report.areas.front() > 0, measures);
        EXPECT_EQ(report.profiles.front().IsNull(), false);
    }
    // The unknown value is accepted here; the error comes only with the next cut.
    const Switched unknown(*host.engine, "EngagementAlgorithm", "3");
    EXPECT_EQ(GetError([&] { host.engine->Cut(host.At(0, 0, 30), host.At(20, 0, 30)); }),
        "Verifier::qdvEngagement::Facade::GetNailCallback: Unknown engagement algorithm");
}

TEST(EngagementTracking, KeepsItsRules)
{
    MillingHost host;
    host.engine->SetFloatingPointExceptionsEnabled(true);
    EXPECT_EQ(host.engine->GetEngagementPrecision(), -3e38f);
    host.engine->StartEngagementTracking(0, 0, 0);
    // A precision of 0 is replaced by one taken from the grid, while the negative value below is
    // kept as it is.
    EXPECT_EQ(host.engine->GetEngagementPrecision(), 0.5f); // the grid's
    host.engine->StartEngagementTracking(-3e38f, 0, 0);
    EXPECT_EQ(host.engine->GetEngagementPrecision(), -3e38f);

    // Nothing has been cut yet. The values are set beforehand to show that the getter leaves its
    // arguments alone rather than clearing them.
    float volume = 3;
    Intervals kept{{{1.0f, 2.0f}}};
    host.engine->GetEngagementAngles(volume, kept, kept);
    EXPECT_EQ(volume, 3);
    EXPECT_EQ(kept.size(), 1u);

    host.engine->SetTool(host.MakeEndMill(10, 20), 0);
    // EnableEngagementTracking has not been called here: StartEngagementTracking alone is enough
    // for the cutter depth, and stopping sets it back to 0.
    host.engine->Cut(host.At(-10, 30, 35), host.At(50, 30, 35));
    EXPECT_NEAR(host.engine->GetCutterDepth(), 5, 0.01f);
    host.engine->StopEngagementTracking();
    EXPECT_EQ(host.engine->GetCutterDepth(), 0);

    VerifierUtil::qdvToolBehavior behavior;
    behavior.Flute.IsCollisionChecked = true;
    host.engine->SetToolBehavior(behavior, false);
    // Switching on is accepted even with collision checks for the flute. The conflict is reported
    // by the cut, and the same cut succeeds once tracking is off.
    host.engine->EnableEngagementTracking(true);
    EXPECT_NE(GetError([&] { host.engine->Cut(host.At(50, 30, 35), host.At(60, 30, 35)); })
                  .find("Cannot enable Engagement Tracking together"),
        std::string::npos);
    host.engine->EnableEngagementTracking(false);
    EXPECT_TRUE(host.engine->Cut(host.At(50, 30, 35), host.At(60, 30, 35)));

    EXPECT_EQ(host.engine->GetClimbAndConventionalThreshold(), 45);
    host.engine->SetClimbAndConventionalThreshold(30);
    EXPECT_EQ(host.engine->GetClimbAndConventionalThreshold(), 30);
}
} // namespace
