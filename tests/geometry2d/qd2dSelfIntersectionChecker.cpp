/*
 * Tests where a contour or polyline stops joining itself and starts to intersect. Neighbours may
 * share their common end and the last element may meet the first, while other contact counts, even
 * a mere touch. Hand-made shapes fix these rules; beads and combs then repeat them in float and
 * double, where rounding could tip the answer. Input whose lengths differ too much, or that nests
 * contours, is refused with an exception.
 */
#include "geometry2d/intersect/qd2dSelfIntersectionChecker.h"

#include "geometry2d/shaping/qd2dContourUtils.h"
#include "tests/geometry2d/GeometryTesting.h"

#include <cmath>
#include <random>

namespace
{
using namespace cadcam;
using Checker = qd2dSelfIntersectionChecker;

TEST(qd2dSelfIntersectionChecker, TellsTouchingFromJoining)
{
    // Contact is judged by where it happens: the square may end on its own start, but the last
    // shape ends at (1, 0), in the middle of its first segment. Neighbours that run back over each
    // other share more than their joint and count too.
    const struct
    {
        const char* name;
        std::vector<Point> points;
        bool isIntersecting;
    } cases[] = {
        {"one segment", {{0, 0}, {0, 0}}, false},
        {"corner", {{0, 0}, {1, 0}, {1, 1}}, false},
        {"back and forth", {{0, 0}, {1, 0}, {0, 0}}, true},
        {"folded back", {{0, 0}, {2, 0}, {1, 0}}, true},
        {"closed square", {{0, 0}, {1, 0}, {1, 1}, {0, 1}, {0, 0}}, false},
        {"figure of eight", {{0, 0}, {1, 1}, {1, 0}, {0, 1}, {0, 0}}, true},
        {"ends on its first segment", {{0, 0}, {2, 0}, {2, 1}, {1, 1}, {1, 0}}, true},
    };
    for (const auto& c : cases)
        EXPECT_EQ(Checker::HasSelfIntersections(PolyLine(c.points)), c.isIntersecting) << c.name;
}

TEST(qd2dSelfIntersectionChecker, KnowsArcs)
{
    const Arc dome({0, 0}, {1, 0}, {-1, 0}, false);
    EXPECT_FALSE(Checker::HasSelfIntersections(MakeContour(dome, Line({-1, 0}, {1, 0}))));
    // At y = 0.5 the circle is at x = -0.866 and 0.866, so the last line cuts the dome twice,
    // whereas the chord above merely meets its ends.
    EXPECT_TRUE(Checker::HasSelfIntersections(MakeContour(dome, Line({-1, 0}, {-1, 0.5}), Line({-1, 0.5}, {1, 0.5}))));
    EXPECT_FALSE(Checker::HasSelfIntersections(MakeBullNose()));
}

/// Two half-round beads on a base line meet in a cusp, where their arcs are closer to each other than rounding.
template <class T>
bool DoBeadsMeet(T x, T height, T radius, T lean)
{
    // Both arcs run clockwise over the top and are vertical at the joint. A lean raises the second
    // centre while the end points stay, so its radius grows a little and the arc first swings back
    // to the left, into the other bead.
    qd2dContour<T> outline;
    const qdTPoint2d<T> joint(x + 2 * radius, height);
    const qdTPoint2d<T> end(x + 4 * radius, height);
    outline.AddGeometry(misc::MakeAutoPointer<qd2dArc<T>>(qdTPoint2d<T>(x + radius, height), radius, 180, -180));
    outline.AddGeometry(
        misc::MakeAutoPointer<qd2dArc<T>>(qdTPoint2d<T>(x + 3 * radius, height + lean), joint, end, true));
    return qd2dSelfIntersectionChecker::HasSelfIntersections(outline);
}

TEST(qd2dSelfIntersectionChecker, LetsRoundBeadsStandSideBySide)
{
    for (int i = 0; i < 100; ++i)
    {
        const double x = 0.37 * i;
        const double height = 5 + 0.113 * i;
        const double radius = 3.1 + 0.017 * i;
        EXPECT_FALSE(DoBeadsMeet<double>(x, height, radius, 0)) << i;
        EXPECT_FALSE(DoBeadsMeet<float>(x, height, radius, 0)) << i;
        // The arc swings back by about lean * lean / (2 * radius), here 1.6e-7 for a radius of
        // 3.1. Floats near 40 lie 4e-6 apart and can't show that, so they get a lean of 0.1.
        EXPECT_TRUE(DoBeadsMeet<double>(x, height, radius, 1e-3)) << i << ": the second leans into the first";
        EXPECT_TRUE(DoBeadsMeet<float>(x, height, radius, 0.1f)) << i;
    }
}

TEST(qd2dSelfIntersectionChecker, RefusesWhatItCantJudge)
{
    const std::string lengths =
        "cadcam::ValidateGeometriesLengths: qd2dSelfIntersectionChecker: Unsupported contour or "
        "polyline. There are too big and too small geometries together.";
    // What counts is the ratio of the longest length to the shortest: 1e12 is still accepted, 2e12
    // is not, and a zero length fails beside any other. Alone, as in the first test, it passes.
    EXPECT_EQ(GetError([] { Checker::HasSelfIntersections(PolyLine({{0, 0}, {0, 0}, {1, 0}})); }), lengths);
    EXPECT_EQ(GetError([] { Checker::HasSelfIntersections(PolyLine({{0, 0}, {1, 0}, {1, 2e12}})); }), lengths);
    EXPECT_EQ(GetError([] { Checker::HasSelfIntersections(PolyLine({{0, 0}, {1, 0}, {1, 1e12}})); }), "nothing thrown");

    const Contour nested = MakeContour(Line({0, 0}, {1, 0}), MakeContour(Line({1, 0}, {1, 1})));
    EXPECT_EQ(GetError([&] { Checker::HasSelfIntersections(nested); }),
        "qd2dSelfIntersectionChecker: Unsupported contour. Only Arc and Line geometries are supported.");
}

TEST(qd2dSelfIntersectionChecker, FindsPolylinesThatMeet)
{
    const PolyLine square({{0, 0}, {1, 0}, {1, 1}, {0, 1}, {0, 0}});
    // Both are closed and free of crossings by themselves; the corner they share at (1, 1) is
    // enough.
    EXPECT_TRUE(Checker::HasSelfIntersections({square, PolyLine({{1, 1}, {2, 1}, {2, 2}, {1, 1}})}));
    EXPECT_FALSE(Checker::HasSelfIntersections({square, PolyLine({{1.1, 1}, {2, 1}, {2, 2}, {1.1, 1}})}));
}

/// A comb whose teeth stand side by side, and one tooth that may lean over into others.
template <class T>
qd2dContour<T> MakeComb(int toothCount, T width, T height, int leaningTooth, T lean)
{
    qd2dPolyLine<T> comb;
    for (int i = 0; i < toothCount; ++i)
    {
        // A tooth fills the first half of its share of the width, with the tip a quarter in, so
        // upright teeth keep a gap. Sine and cosine make heights and feet uneven, so that they
        // don't line up.
        const T left = i * width / toothCount;
        const T tip = left + width / toothCount / 4 + (i == leaningTooth ? lean : 0);
        comb.AddPoint({left, 0});
        comb.AddPoint({tip, height + T(0.1) * std::sin(T(i))});
        comb.AddPoint({left + width / toothCount / 2, T(0.05) * std::cos(T(i))});
    }
    comb.AddPoint({width, -5});
    comb.AddPoint({0, -5});
    comb.Close();
    return CreateContourFromPoints(comb);
}

TEST(qd2dSelfIntersectionChecker, FindsCrossingsAmongManySegments)
{
    std::mt19937 random(1);
    for (const auto& [width, height] : {std::pair(100., 40.), {20., 300.}})
        for (int round = 0; round < 100; ++round)
        {
            const int toothCount = 20 + static_cast<int>(random() % 10);
            // Leaves at least four teeth to the right. The lean of 2.3 shares puts the tip 2.55
            // shares from the tooth's left foot, across the next tooth and still within the comb.
            const int tooth = static_cast<int>(random() % (toothCount - 4));
            const double lean = width / toothCount * 2.3;
            EXPECT_FALSE(Checker::HasSelfIntersections(MakeComb<double>(toothCount, width, height, tooth, 0)));
            EXPECT_TRUE(Checker::HasSelfIntersections(MakeComb<double>(toothCount, width, height, tooth, lean)));
            EXPECT_FALSE(Checker::HasSelfIntersections(MakeComb<float>(toothCount, width, height, tooth, 0)));
            EXPECT_TRUE(Checker::HasSelfIntersections(MakeComb<float>(toothCount, width, height, tooth, lean)));
        }
}
} // namespace
