/*
 * Checks the intersector that cuts a height field from one side, mainly by comparing it with a
 * slow but simple search for the lowest passage of the tool over each nail. A test makes a board,
 * describes a mill by discs and the walls between them, and passes the moves to Intersect one by
 * one. The intersector holds back the end of a move until it knows whether the next one goes on
 * from there, so Flush has to follow the last move before the heights are complete. Other tests
 * compare two ways of cutting the same thing, which must agree closely or exactly.
 */
#include "qdVerifierCore/SolidIntersection/src/qdvSolidIntersectorOneSide.h"

#include "qdVerifierCore/src/tooltraces/qdvRevolvedLinearToolTrace.h"

#include <gtest/gtest.h>

#include <cmath>
#include <functional>
#include <memory>
#include <random>

namespace
{
using namespace Verifier;
using Vector = cadcam::qdTPoint3d<float>;

constexpr float kTop = 40;

std::unique_ptr<qdvHeightField2d> MakeBoard()
{
    // The nails are 0.5 apart, so nail i lies at i / 2, and the board measures 60 by 50.
    auto board = std::make_unique<qdvHeightField2d>();
    board->Initialize({121, 0.5f, 60, 0}, {101, 0.5f, 50, 0}, 0, kTop);
    board->SetAllHeights(kTop);
    return board;
}

IntersectorCallContext MakeContext(bool cuts = true, bool reportsNails = false)
{
    // With cuts set to false, the intersector looks for contacts and leaves the heights as they
    // are.
    return {{}, reportsNails, qdvNailCallbackCaller({}, NailDirection(2, 0)), cuts};
}

constexpr double kRadius = 6;

/// A mill whose tip has the given lower discs and walls.
SI::qdvConvexSolid MakeMill(std::vector<SI::qdvConvexSolid::Disc> tip, std::vector<SI::qdvConvexSolid::Wall> walls = {})
{
    // The widest disc is repeated at 60, which lies above the stock's top of 40 at every depth
    // used here, so the underside alone decides the heights. A wall joins two successive discs, so
    // the added disc needs an upright wall of its own.
    tip.push_back({tip.back().radius, 60});
    walls.push_back({0, 0});
    return {tip, walls};
}

/// The lowest passage over a point, searched between the two places of the way where the rim meets the point: from one
/// to the other the underside first comes down and then goes up.
float FindLowest(const Vector& from, const Vector& to, double x, double y, const std::function<double(double)>& profile)
{
    const double wayX = double(to.x) - from.x;
    const double wayY = double(to.y) - from.y;
    const double length = std::hypot(wayX, wayY);
    const auto distance = [&](double t) { return std::hypot(x - (from.x + t * wayX), y - (from.y + t * wayY)); };
    const auto height = [&](double t)
    { return from.z + t * (double(to.z) - from.z) + profile(std::min(distance(t), kRadius)); };

    // On a way that goes straight up or down, the distance to the point doesn't change, and all of
    // the way from 0 to 1 is searched.
    double low = 0;
    double high = 1;
    if (length > 0)
    {
        // The place nearest to the point on the endless line through the way, as a fraction of the
        // way. It may be below 0 or above 1.
        const double nearest = ((x - from.x) * wayX + (y - from.y) * wayY) / (length * length);
        // Half the chord that the rim's circle cuts from the line, as a fraction of the way: if a
        // way of 20 leads right over the point, it is 6 / 20 = 0.3. The maximum with 0 keeps the
        // root real for points that the mill passes by.
        const double chord = std::sqrt(std::max(kRadius * kRadius - std::pow(distance(nearest), 2), 0.0)) / length;
        if (distance(nearest) > kRadius)
            return kTop;
        low = std::max(low, nearest - chord);
        high = std::min(high, nearest + chord);
    }
    // If low is above high, the rim would meet the point only before the start or beyond the end.
    // The distance sorts out points beside a plunge, for which no chord was computed.
    if (low > high || distance(low) > kRadius + 1e-6)
        return kTop;
    // The profile is convex and the way is straight, so the height has a single valley, and the
    // third beyond the higher of the two probes can't hold its lowest place. If both are equal,
    // the valley lies between them and either outer third may go. Each round keeps two thirds, so
    // 57 rounds are enough.
    while (high - low > 1e-10)
    {
        const double third = (high - low) / 3;
        if (height(low + third) <= height(high - third))
            high -= third;
        else
            low += third;
    }
    return static_cast<float>(std::min(height(low), height(high)));
}

// Cuts 20 random chains of five moves, each chain with one intersector, and compares each nail
// with the search. The profile gives the height of the underside above the tip at a distance from
// the axis. It has to be convex, or the search may settle in the wrong valley, and it has to
// describe the same shape as the mill.
void CompareWithSearch(const SI::qdvConvexSolid& mill, const std::function<double(double)>& profile)
{
    // A fixed seed, so that a failure comes back with the same run and nail.
    std::mt19937 random(5);
    const auto pick = [&random](float from, float to)
    { return std::uniform_real_distribution<float>(from, to)(random); };
    for (int run = 0; run < 20; ++run)
    {
        const auto board = MakeBoard();
        const qdvHeightField2d& field = *board;
        qdvSolidIntersectorOneSide intersector(*board, {}, mill);
        std::vector<Vector> way{{pick(0, 60), pick(0, 50), pick(5, 38)}};
        for (int move = 0; move < 5; ++move)
        {
            // Also along the axes, level, straight up and down, and with round numbers.
            Vector next{pick(0, 60), pick(0, 50), pick(5, 38)};
            if (random() % 3 == 0)
                next.x = way.back().x;
            if (random() % 3 == 0)
                next.y = way.back().y;
            if (random() % 2 == 0)
                next = {std::round(next.x), std::round(next.y), std::round(next.z)};
            // This comes after the rounding, which would undo the single float step down.
            if (random() % 3 == 0)
                next.z = random() % 2 == 0 ? way.back().z : std::nextafter(way.back().z, 0.0f);
            intersector.Intersect(
                qdvRevolvedLinearToolTrace(way.back(), {0, 0, 1}, next, {0, 0, 1}), {move}, MakeContext());
            way.push_back(next);
        }
        // Without this the end of the last move would still be missing from the field.
        intersector.Flush();

        for (int j = 0; j < field.GetAxisY().count; ++j)
            for (int i = 0; i < field.GetAxisX().count; ++i)
            {
                const float x = field.GetAxisX().GetCoordinate(i);
                const float y = field.GetAxisY().GetCoordinate(j);
                float expected = kTop;
                for (std::size_t move = 1; move < way.size(); ++move)
                    expected = std::min(expected, FindLowest(way[move - 1], way[move], x, y, profile));
                const float height = field.GetHeight(field.GetIndex(i, j));
                // On a rim the surface is upright, so there rounding may decide whether a nail is met.
                const bool isOnRim = [&]
                {
                    // A nail that differs from the search is accepted if one of four points, 1e-4
                    // beside it along both axes, would get nearly its height. This lets through a
                    // nail that was met or missed by a hair at a rim.
                    for (const float dx : {-1e-4f, 1e-4f})
                        for (const float dy : {-1e-4f, 1e-4f})
                        {
                            float beside = kTop;
                            for (std::size_t move = 1; move < way.size(); ++move)
                                beside =
                                    std::min(beside, FindLowest(way[move - 1], way[move], x + dx, y + dy, profile));
                            if (std::abs(beside - height) < 0.1f)
                                return true;
                        }
                    return false;
                }();
                ASSERT_TRUE(std::abs(height - expected) < 2e-3f || isOnRim)
                    << "run " << run << " nail " << i << ' ' << j << ": " << height << " instead of " << expected;
            }
    }
}

TEST(qdvSolidIntersectorOneSide, BallLeavesItsLowestPassage)
{
    // A wall starts with the part of its normal along the axis, at its lower and at its upper
    // disc: here -1 at the tip, where the ball faces down, and 0 at its equator. Then come the
    // radius of the arc, the distance of its centre from the axis and the height of that centre.
    CompareWithSearch(
        MakeMill({{0, 0}, {6, 6}}, {{-1, 0, 6, 0, 6}}), [](double d) { return 6 - std::sqrt(36 - d * d); });
}

TEST(qdvSolidIntersectorOneSide, ABallLeavesNothingOnWaysThatAreLevelButForRounding)
{
    const auto cut = [](const Vector& to)
    {
        auto board = MakeBoard();
        qdvSolidIntersectorOneSide intersector(*board, {}, MakeMill({{0, 0}, {6, 6}}, {{-1, 0, 6, 0, 6}}));
        intersector.Intersect(qdvRevolvedLinearToolTrace({10, 10, 20}, {0, 0, 1}, to, {0, 0, 1}), {1}, MakeContext());
        intersector.Flush();
        return board;
    };
    // The ways are long and short, askew and along X. Each one is also cut with its end one float
    // step lower and higher, which may not change a nail by more than 1e-4.
    for (const Vector& to : {Vector{40, 30, 20}, Vector{10.5f, 40, 20}, Vector{11, 10.25f, 20}, Vector{40, 10, 20}})
        for (const float side : {0.0f, kTop})
        {
            const auto level = cut(to);
            const auto sloping = cut({to.x, to.y, std::nextafter(to.z, side)});
            for (std::size_t i = 0; i < level->GetHeights().size(); ++i)
                ASSERT_NEAR(sloping->GetHeight(i), level->GetHeight(i), 1e-4f) << to.x << ' ' << to.y << ' ' << side;
        }
}

TEST(qdvSolidIntersectorOneSide, FlatEndLeavesItsLowestPassage)
{
    CompareWithSearch(MakeMill({{6, 0}}), [](double) { return 0.0; });
}

TEST(qdvSolidIntersectorOneSide, RoundedCornerLeavesItsLowestPassage)
{
    CompareWithSearch(MakeMill({{4, 0}, {6, 2}}, {{-1, 0, 2, 4, 2}}),
        [](double d)
        {
            const double e = std::max(d - 4, 0.0);
            return 2 - std::sqrt(4 - e * e);
        });
}

TEST(qdvSolidIntersectorOneSide, TheUpperHalfOfACornerLeavesItsLowestPassage)
{
    // The arc has radius 4 around a centre 2 off the axis, but only its part from radius 4 to 6
    // belongs to the mill. So the underside has a kink where the flat ends: it starts to rise
    // there at 30 degrees, with -sqrt(12) / 4 = -sqrt(0.75) as the normal's part along the axis.
    CompareWithSearch(MakeMill({{4, 0}, {6, std::sqrt(12)}}, {{-std::sqrt(0.75), 0, 4, 2, std::sqrt(12)}}),
        [](double d)
        {
            const double e = std::max(d - 2, 2.0);
            return std::sqrt(12.0) - std::sqrt(16 - e * e);
        });
}

TEST(qdvSolidIntersectorOneSide, LensLeavesItsLowestPassage)
{
    // At radius 6 a ball of radius 12 has risen by 12 - sqrt(108), about 1.6, and its normal has
    // -sqrt(108) / 12 = -sqrt(0.75) along the axis.
    CompareWithSearch(MakeMill({{0, 0}, {6, 12 - std::sqrt(108)}}, {{-1, -std::sqrt(0.75), 12, 0, 12}}),
        [](double d) { return 12 - std::sqrt(144 - d * d); });
}

TEST(qdvSolidIntersectorOneSide, ConeLeavesItsLowestPassage)
{
    // The cone rises by 3 from radius 2 to 6, so its slope is 0.75 and its normal has -0.8 along
    // the axis at both ends.
    CompareWithSearch(MakeMill({{2, 0}, {6, 3}}, {{-0.8, -0.8}}), [](double d) { return std::max(d - 2, 0.0) * 0.75; });
}

/// One after the other, arcs leave what they leave each on its own. Some rise or fall, if only by rounding.
TEST(qdvSolidIntersectorOneSide, ArcsOfNearlyHalfATurnLeaveNothingAtTheirJoints)
{
    constexpr float kArcRadius = 7;
    const std::pair<const char*, SI::qdvConvexSolid> mills[] = {{"flat", MakeMill({{6, 0}})},
        {"cone", MakeMill({{2, 0}, {6, 3}}, {{-0.8, -0.8}})},
        {"corner", MakeMill({{4, 0}, {6, std::sqrt(12)}}, {{-std::sqrt(0.75), 0, 4, 2, std::sqrt(12)}})}};
    for (const auto& [name, mill] : mills)
        for (const float rise : {0.0f, -1e-6f, -1e-4f, -2.0f, 2.0f})
        {
            const auto cut = [&, &mill = mill](bool together)
            {
                auto board = MakeBoard();
                const qdvSolidIntersectorStaticOptions options;
                auto intersector = std::make_unique<qdvSolidIntersectorOneSide>(*board, options, mill);
                Vector from{12, 25, 20};
                for (int move = 0; move < 3; ++move)
                {
                    // 2.8 is a little less than pi, so each arc ends short of half a turn. The
                    // changing sign makes the path snake along X, by 7 - 7 * cos(2.8) or about
                    // 13.6 with each move.
                    const float turn = move == 1 ? 2.8f : -2.8f;
                    const Vector center = from + Vector{kArcRadius, 0, 0};
                    const Vector to = center + Vector{-kArcRadius * std::cos(turn), -kArcRadius * std::sin(turn), rise};
                    IntersectorCallContext context = MakeContext();
                    context.center = center;
                    // A new intersector knows nothing of the arc before. Flushed at once, it cuts
                    // its arc to the very end, and this gives the heights that the joined arcs
                    // have to match.
                    if (!together)
                        intersector = std::make_unique<qdvSolidIntersectorOneSide>(*board, options, mill);
                    intersector->Intersect(qdvRevolvedLinearToolTrace(from, {0, 0, 1}, to, {0, 0, 1}), {move}, context);
                    if (!together)
                        intersector->Flush();
                    from = to;
                }
                intersector->Flush();
                return board;
            };
            const auto together = cut(true);
            const auto apart = cut(false);
            for (std::size_t i = 0; i < apart->GetHeights().size(); ++i)
                ASSERT_NEAR(together->GetHeight(i), apart->GetHeight(i), 1e-3f) << name << ' ' << rise << " nail " << i;
        }
}

TEST(qdvSolidIntersectorOneSide, APlungeThatIsUprightButForRoundingGoesNoDeeper)
{
    const auto board = MakeBoard();
    const qdvHeightField2d& field = *board;
    qdvSolidIntersectorOneSide intersector(*board, {}, MakeMill({{2, 0}}));
    const Vector bottom{4, 4, 5};
    // The ends differ in Y by one float step, so the way drops by 4 over about 2.4e-7. Carried on
    // across the mill's radius, such a slope would lead far below the bottom, yet the lowest nail
    // has to be exactly 5.
    const Vector top{4, std::nextafter(4.0f, 0.0f), 9};
    intersector.Intersect(qdvRevolvedLinearToolTrace(top, {0, 0, 1}, bottom, {0, 0, 1}), {0}, MakeContext());
    intersector.Intersect(qdvRevolvedLinearToolTrace(bottom, {0, 0, 1}, top, {0, 0, 1}), {1}, MakeContext());
    intersector.Flush();
    EXPECT_EQ(*std::ranges::min_element(field.GetHeights()), 5);
}

TEST(qdvSolidIntersectorOneSide, SlicesTogetherCutLikeTheWholeGrid)
{
    const qdvRevolvedLinearToolTrace move({3, 7, 20}, {0, 0, 1}, {40, 31, 12}, {0, 0, 1});
    const auto cut = [&move](int slices)
    {
        const auto board = MakeBoard();
        const qdvHeightField2d& field = *board;
        for (int i = 0; i < slices; ++i)
        {
            qdvSolidIntersectorStaticOptions options;
            // The number of slices and the index of the one to cut. Each slice has an intersector
            // of its own on the shared board, and the heights are compared without a tolerance, so
            // a nail may not depend on the slice it falls into.
            options.m_interleaving = {slices, i};
            qdvSolidIntersectorOneSide intersector(*board, options, MakeMill({{0, 0}, {5, 5}}, {{-1, 0, 5, 0, 5}}));
            intersector.Intersect(move, {}, MakeContext());
            intersector.Flush();
        }
        return std::vector<float>(field.GetHeights().begin(), field.GetHeights().end());
    };
    const auto whole = cut(1);
    EXPECT_EQ(cut(3), whole);
    EXPECT_EQ(cut(8), whole);
}

TEST(qdvSolidIntersectorOneSide, ACheckFindsContactsButLeavesTheStock)
{
    const auto board = MakeBoard();
    const qdvHeightField2d& field = *board;
    qdvSolidIntersectorOneSide intersector(*board, {}, MakeMill({{5, 0}}));
    const auto at = [](float z) { return qdvRevolvedLinearToolTrace({10, 10, z}, {0, 0, 1}, {30, 10, z}, {0, 0, 1}); };
    // A mill that slides along the top touches the stock without a contact. One that goes 1 deeper
    // reports a change, although a check doesn't make it.
    EXPECT_FALSE(intersector.Intersect(at(kTop), {}, MakeContext(false)).changed);
    const auto result = intersector.Intersect(at(kTop - 1), {}, MakeContext(false));
    EXPECT_TRUE(result.changed);
    EXPECT_EQ(*std::ranges::min_element(field.GetHeights()), kTop);
}

TEST(qdvSolidIntersectorOneSide, TheEndOfAWayWaitsForItsContinuation)
{
    const auto board = MakeBoard();
    const qdvHeightField2d& field = *board;
    qdvSolidIntersectorOneSide intersector(*board, {}, MakeMill({{0, 0}, {5, 5}}, {{-1, 0, 5, 0, 5}}));
    const std::size_t behindTheEnd = field.GetIndex(66, 20); // 3 mm behind
    const qdvRevolvedLinearToolTrace move({10, 10, 20}, {0, 0, 1}, {30, 10, 20}, {0, 0, 1});
    intersector.Intersect(move, {7}, MakeContext());
    EXPECT_EQ(field.GetHeight(behindTheEnd), kTop);

    // It is cut by the move that led there, when the next one starts elsewhere.
    const qdvRevolvedLinearToolTrace elsewhere({50, 40, 20}, {0, 0, 1}, {55, 40, 20}, {0, 0, 1});
    intersector.Intersect(elsewhere, {8}, MakeContext());
    // At 3 from its centre line, a ball of radius 5 with its tip at 20 leaves 20 + 5 - sqrt(25 -
    // 9) = 21.
    EXPECT_NEAR(field.GetHeight(behindTheEnd), 21, 0.01);
    EXPECT_EQ(field.GetVertexData(behindTheEnd).GetMove(), 7);
    // The end of the second move was still waiting, so the first flush has something to cut and
    // the second has not.
    EXPECT_TRUE(intersector.Flush());
    EXPECT_FALSE(intersector.Flush());
}
} // namespace
