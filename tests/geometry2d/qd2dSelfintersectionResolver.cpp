/*
 * Tests how a closed polyline that crosses or touches itself is taken apart into loops. Stretches
 * run both ways cancel out, crossings become corners, and a shift above zero moves places visited
 * twice apart. Small cases compare exact points; random tangles compare lengths, areas and the
 * verdict of the self-intersection checker.
 */
#include "geometry2d/split/qd2dSelfintersectionResolver.h"

#include "geometry2d/intersect/qd2dSelfIntersectionChecker.h"
#include "tests/geometry2d/RandomProfile.h"

namespace
{
using namespace cadcam;
using namespace cadcam::qd2dSelfintersectionResolver;
using Points = std::vector<Point>;

std::vector<Points> Resolve(const Points& points, double shift)
{
    std::vector<Points> loops;
    for (const PolyLine& loop : ResolvePolyLines(PolyLine(points), shift))
        loops.push_back(loop.GetPoints());
    return loops;
}

TEST(qd2dSelfintersectionResolver, MakesLoops)
{
    // The bow tie shows the rule for crossings: at (1, 1) the path turns off instead of going
    // straight on, so the right half is run the other way and both halves end up
    // counter-clockwise. A shift of 0.125 splits the crossing into y = 0.875 and 1.125. A simple
    // polyline stays as it is, even clockwise and with a corner on a straight line, and one that
    // encloses nothing gives no loop.
    const struct
    {
        const char* name;
        Points points;
        double shift;
        std::vector<Points> loops;
    } cases[] = {
        {"simple and clockwise", {{0, 0}, {0, 2}, {1, 2}, {2, 2}, {0, 0}}, 0.1,
            {{{0, 0}, {0, 2}, {1, 2}, {2, 2}, {0, 0}}}},
        {"bow tie", {{0, 0}, {2, 2}, {2, 0}, {0, 2}, {0, 0}}, 0,
            {{{0, 0}, {1, 1}, {2, 0}, {2, 2}, {1, 1}, {0, 2}, {0, 0}}}},
        {"bow tie with a waist", {{0, 0}, {2, 2}, {2, 0}, {0, 2}, {0, 0}}, 0.125,
            {{{0, 0}, {1, 0.875}, {2, 0}, {2, 2}, {1, 1.125}, {0, 2}, {0, 0}}}},
        {"square in a corner of a square", {{0, 0}, {4, 0}, {4, 4}, {0, 4}, {0, 0}, {1, 0}, {1, 1}, {0, 1}, {0, 0}}, 0,
            {{{0, 0}, {1, 0}, {4, 0}, {4, 4}, {0, 4}, {0, 1}, {0, 0}}, {{0, 0}, {1, 0}, {1, 1}, {0, 1}, {0, 0}}}},
        {"spike on a spike", {{0, 0}, {2, 0}, {2, 2}, {5, 2}, {5, 3}, {5, 2}, {2, 2}, {0, 2}, {0, 0}}, 0,
            {{{0, 0}, {2, 0}, {2, 2}, {0, 2}, {0, 0}}}},
        {"starts on a spike", {{5, 0}, {2, 0}, {2, 2}, {0, 2}, {0, 0}, {2, 0}, {5, 0}}, 0,
            {{{2, 2}, {0, 2}, {0, 0}, {2, 0}, {2, 2}}}},
        {"nothing but a spike", {{0, 0}, {1, 0}, {0, 0}}, 0, {}},
        {"a single place", {{1, 1}, {1, 1}}, 0, {}},
    };
    for (const auto& c : cases)
        EXPECT_EQ(Resolve(c.points, c.shift), c.loops) << c.name;
}

TEST(qd2dSelfintersectionResolver, MovesTouchingLoopsApart)
{
    // A hole in a square, with a bridge to the border that the polyline runs along both ways.
    const PolyLine keyhole(
        {{0, 0}, {6, 0}, {6, 6}, {0, 6}, {0, 3}, {2, 3}, {2, 4}, {4, 4}, {4, 2}, {2, 2}, {2, 3}, {0, 3}, {0, 0}});
    const std::vector<PolyLine> loops = ResolvePolyLines(keyhole, 0.01);
    ASSERT_EQ(loops.size(), 2);
    // The bridge cancels out, so the square gets its full 6 * 6. The hole comes second, as a loop
    // with positive area although the input runs round it clockwise.
    EXPECT_NEAR(loops[0].GetSignedArea(), 36, 0.1);
    EXPECT_NEAR(loops[1].GetSignedArea(), 4, 0.1);
    EXPECT_FALSE(qd2dSelfIntersectionChecker::HasSelfIntersections(loops));

    // The single version gives the first loop, or an empty polyline where there is none.
    EXPECT_EQ(ResolvePolyLine(keyhole, 0.01).GetPoints(), loops[0].GetPoints());
    EXPECT_TRUE(ResolvePolyLine(PolyLine({{0, 0}, {1, 0}, {0, 0}}), 0.01).GetPoints().empty());
}

TEST(qd2dSelfintersectionResolver, KeepsEverySegmentOfTangledPolylines)
{
    Random random(7);
    for (int round = 0; round < 200; ++round)
    {
        SCOPED_TRACE(round);
        PolyLine tangle;
        for (int i = 0; i < 12; ++i)
            tangle.AddPoint({Draw(random, 0, 100), Draw(random, 0, 100)});
        tangle.Close();

        // Random segments cross but don't run along each other, so nothing cancels and the loops
        // must add up to the input's length. That needs a shift of 0, as moved corners would
        // change it.
        double length = 0;
        for (const PolyLine& loop : ResolvePolyLines(tangle, 0))
        {
            length += loop.GetLength();
            EXPECT_GT(loop.GetSignedArea(), 0);
        }
        EXPECT_NEAR(length, tangle.GetLength(), 1e-6);

        // Checked one by one: this says nothing about loops that touch one another.
        for (const PolyLine& loop : ResolvePolyLines(tangle, 1e-4))
            EXPECT_FALSE(qd2dSelfIntersectionChecker::HasSelfIntersections(loop));
    }
}

TEST(qd2dSelfintersectionResolver, RefusesOpenPolylines)
{
    EXPECT_EQ(GetError(
                  [] {
                      ResolvePolyLines(PolyLine({{0, 0}, {1, 0}, {1, 1}}), 0);
                  }),
        "cadcam::qd2dSelfintersectionResolver::PrepareInput: Can't process open polyLine.");
    // An empty polyline fails earlier, when it's asked whether it is closed, hence the different
    // message.
    EXPECT_EQ(GetError([] { ResolvePolyLines(PolyLine(), 0); }), "Empty contour can't be checked for closeness");
}
} // namespace
