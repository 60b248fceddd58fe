/*
 * Checks a helix fit from outside: what it takes in, what it refuses and by which message, and
 * that refused moves leave it as it was. The tests build the same half turn of radius 1, then
 * insert moves near its middle. Since errors are compared as whole texts, a changed wording in the
 * fit breaks these tests too.
 */
#include "cadio/toolpath/qdTPHelixFit.h"

#include "tests/GetError.h"
#include "tests/cadio/toolpath/MoveTesting.h"

#include <gtest/gtest.h>

#include <cmath>
#include <numbers>

namespace cadcam
{
namespace
{
using Point = qdTPoint3d<double>;

constexpr const char* kNotOnHelix =
    "cadcam::qdTPHelixFit::InsertMove: Move insertion does not approximate anymore to the helix parameters";
constexpr const char* kBeforeFirst =
    "cadcam::qdTPHelixFit::InsertMove: Moves can not be inserted before the first move of the helix";

/// Half a turn about a vertical axis, 10 up.
qdTPHelixFit MakeHalfTurn(const Point& center, double bulge, const qdTPHelixFit::Tolerance& tolerance)
{
    // The ends lie on opposite sides of the axis, so a bulge of 1 or -1 gives a half turn, and its
    // sign picks the side. The axis passed along needs no unit length.
    const auto start = MakeMove(center + Point{1, 0, 0});
    return {start, {0, 0, 2}, bulge, tolerance, {start, MakeMove(center + Point{-1, 0, 10})}};
}

TEST(qdTPHelixFit, TakesMovesOnItsHelix)
{
    const struct
    {
        Point center;
        double bulge;
        double side; ///< where the helix passes
    } cases[] = {{{0, 0, 0}, 1, 1}, {{0, 0, 0}, -1, -1}, {{5e4, 7e4, -9e4}, 1, 1}, {{5e4, 7e4, -9e4}, -1, -1}};
    for (const auto& c : cases)
    {
        // The chord from an end to the middle of the half turn comes within 0.3 of the helix.
        qdTPHelixFit fit = MakeHalfTurn(c.center, c.bulge, {.distance = 0.3, .angle = 1});
        const auto middle = MakeMove(c.center + Point{0, c.side, 5});
        fit.AddMoveAtEnd(middle);
        EXPECT_EQ(*std::next(fit.begin()), middle);

        // At 45 degrees, a quarter of the half turn, the helix has climbed a quarter of 10, hence
        // 2.5.
        const double angle = std::numbers::pi / 4;
        const auto quarter = MakeMove(c.center + Point{std::cos(angle), c.side * std::sin(angle), 2.5});
        fit.AddMoveAtBeginning(quarter);
        EXPECT_EQ(*std::next(fit.begin()), quarter);
        EXPECT_EQ(std::distance(fit.begin(), fit.end()), 4);

        // These fail one by one: the wrong side of the axis, 0.4 too high, and 0.4 too far out,
        // against a tolerance of 0.3.
        for (const Point& outside : {Point{0, -c.side, 5}, Point{0, c.side, 5.4}, Point{0, 1.4 * c.side, 5}})
            EXPECT_EQ(GetError([&] { fit.AddMoveAtEnd(MakeMove(c.center + outside)); }), kNotOnHelix);
        EXPECT_EQ(std::distance(fit.begin(), fit.end()), 4);
    }
}

TEST(qdTPHelixFit, LimitsHowFarMovesStray)
{
    // The middle is tilted by one degree, between the limits 0.9 and 1.1. The chord from an end
    // strays 1 - cos(45°) = 0.293 from the helix, between 0.29 and 0.3.
    const double tilt = std::numbers::pi / 180;
    const auto middle = MakeMove({0, 1, 5});
    middle->SetOrientation({std::sin(tilt), 0, std::cos(tilt)});
    const struct
    {
        qdTPHelixFit::Tolerance tolerance;
        const char* error;
    } cases[] = {{{0.3, 1.1}, "nothing thrown"}, {{0.3, 0.9}, kNotOnHelix}, {{0.29, 1.1}, kNotOnHelix}};
    for (const auto& c : cases)
        EXPECT_EQ(GetError([&] { MakeHalfTurn({}, 1, c.tolerance).AddMoveAtEnd(middle); }), c.error);
}

TEST(qdTPHelixFit, KeepsItsEnds)
{
    // With tolerances this wide, the refusals below come from the place in the list.
    qdTPHelixFit fit = MakeHalfTurn({}, 1, {10, 90});
    const auto middle = MakeMove({0, 1, 5});
    EXPECT_EQ(GetError([&] { fit.InsertMoveOnHelix(fit.begin(), middle); }), kBeforeFirst);
    EXPECT_EQ(GetError([&] { fit.InsertMoveOnHelix(fit.end(), middle); }), kNotOnHelix);

    // With one move left, the place before the last is also the place before the first, and the
    // place after the first is the end. So the two calls fail with the messages of the two ends.
    fit.EraseMoves(std::next(fit.begin()), fit.end());
    EXPECT_EQ(GetError([&] { fit.AddMoveAtEnd(middle); }), kBeforeFirst);
    EXPECT_EQ(GetError([&] { fit.AddMoveAtBeginning(middle); }), kNotOnHelix);
}

TEST(qdTPHelixFit, NeedsAHelix)
{
    EXPECT_EQ(GetError([] { MakeHalfTurn({}, 0, {}); }), "Zero bulge factor not allowed");
    EXPECT_EQ(GetError(
                  [] {
                      qdTPHelixFit(MakeMove(0), {0, 0, 1}, 1, {}, {});
                  }),
        "cadcam::qdTPHelixFit::qdTPHelixFit: Invalid helix fit parameters, empty list of points is not allowed");
}
} // namespace
} // namespace cadcam
