/*
 * Checks the normal form of revolved profiles, in which x is the distance from the axis and y the
 * height. A normed profile runs counter-clockwise, either from the axis up to the axis or as a
 * closed ring, without short or collinear lines. The first tests feed ToNormedProfile drawings
 * that are reversed, shuffled, broken or doubled and expect that form back. Those of AddProfile
 * then build unions of such profiles, and the last ones ask the predicates about single rules.
 */
#include "tools/profiles/qdRevolvedProfileNormalization.h"

#include "geometry2d/booleans/BooleanOperation.h"
#include "geometry2d/measure/qdMinSquaredDistance.h"
#include "geometry2d/qd2dArc.h"
#include "geometry2d/qd2dPoint.h"
#include "platform/qdDebugOutput.h"
#include "tests/tools/profiles/ProfileTesting.h"

#include <numbers>

namespace
{
using namespace qdRevolvedProfileNormalization;

TEST(ToNormedProfile, RunsFromTheAxisUpToTheAxisOrRound)
{
    // Many of the drawings below describe this same cylinder and must all end up as these four
    // points.
    const Points kBlock{{0, 0}, {5, 0}, {5, 10}, {0, 10}};
    // Open ends are linked to the axis, except where both lie at one height: then (2, 0) and (3,
    // 0) are joined into a ring. Anything left of the axis is cut off, and the rim out to 7
    // encloses no area and goes. The hollow keeps its lines on the axis above and below it, since
    // they connect the outline.
    const struct
    {
        const char* name;
        Points given, normed;
    } cases[] = {
        {"empty", {}, {}},
        {"closed along the axis", {{0, 0}, {5, 0}, {5, 10}, {0, 10}, {0, 0}}, kBlock},
        {"clockwise", {{0, 10}, {5, 10}, {5, 0}, {0, 0}}, kBlock},
        {"not up to the axis", {{3, 0}, {5, 0}, {5, 10}, {3, 10}}, kBlock},
        {"one line", {{5, 0}, {5, 10}}, kBlock},
        {"one falling line", {{5, 10}, {5, 0}}, kBlock},
        {"nearly at the axis", {{4e-6, 0}, {5, 4e-6}, {5, 10}, {-4e-6, 10}}, kBlock},
        {"ends at one height", {{3, 0}, {5, 0}, {5, 10}, {2, 10}, {2, 0}}, {{2, 0}, {5, 0}, {5, 10}, {2, 10}, {2, 0}}},
        {"across the axis", {{-2, 0}, {5, 0}, {5, 10}, {-2, 10}, {-2, 0}}, kBlock},
        {"a rim without height", {{0, 0}, {5, 0}, {5, 10}, {7, 10}, {0, 10}}, kBlock},
        {"a hollow on the axis", {{0, 0}, {5, 0}, {5, 10}, {0, 10}, {0, 6}, {3, 6}, {3, 2}, {0, 2}, {0, 0}},
            {{0, 0}, {5, 0}, {5, 10}, {0, 10}, {0, 6}, {3, 6}, {3, 2}, {0, 2}, {0, 0}}},
        {"a ring", {{3, 10}, {5, 10}, {5, 0}, {3, 0}, {3, 10}}, {{3, 0}, {5, 0}, {5, 10}, {3, 10}, {3, 0}}},
    };
    for (const auto& c : cases)
        EXPECT_EQ(GetPoints(ToNormedProfile(MakeProfile(c.given), kTolerance)), c.normed) << c.name;
}

TEST(ToNormedProfile, KeepsArcs)
{
    // The arc starts at 270 degrees and sweeps 90, so it leads from (0, 0) to (5, 5).
    const auto tip = misc::MakeAutoPointer<qd2dArc<double>>(qdTPoint2d<double>{0, 5}, 5, 270, 90);
    Contour ball;
    ball.AddGeometry(tip);
    ball.AddGeometry(misc::MakeAutoPointer<qd2dLine<double>>(qdTPoint2d<double>{5, 5}, qdTPoint2d<double>{5, 20}));
    // The drawing now runs down to the tip, so the arc has to be turned round along with the line.
    ball.Reverse();

    const Contour normed = ToNormedProfile(ball, kTolerance);
    ExpectPoints(normed, {{0, 0}, {5, 5}, {5, 20}, {0, 20}}, "ball mill");
    // A quarter circle of radius 5 is 2.5 * pi long, about 7.85. The chord would have the same
    // ends but only 7.07, so this tells whether the arc survived.
    EXPECT_DOUBLE_EQ(normed.GetElements().front()->GetLength(), 2.5 * std::numbers::pi);
    EXPECT_EQ(ball.GetStartPoint(), (qdTPoint2d<double>{5, 20})) << "the argument changed";
}

TEST(ToNormedProfile, JoinsWhatBelongsTogether)
{
    const auto makeLine = [](const auto& start, const auto& end)
    { return misc::MakeAutoPointer<qd2dLine<double>>(start, end); };
    using Point = qdTPoint2d<double>;
    Contour inner;
    // Starts 5e-6 above the end of the arc, a gap within the tolerance.
    inner.AddGeometry(makeLine(Point{5, 5 + 5e-6}, Point{5, 8}));
    inner.AddGeometry(makeLine(Point{5, 9}, Point{5, 8})); // the wrong way round
    Contour drawn;
    drawn.AddGeometry(misc::MakeAutoPointer<qd2dArc<double>>(Point{0, 5}, 5, 270, 90));
    // A contour nested in another must be taken apart into its elements.
    drawn.AddGeometry(misc::MakeAutoPointer<Contour>(inner));
    // Single points count as corners: the profile goes on from (5, 9) to (3, 12) and from there to
    // the axis.
    drawn.AddGeometry(misc::MakeAutoPointer<qd2dPoint<double>>(Point{3, 12}));
    drawn.AddGeometry(misc::MakeAutoPointer<qd2dPoint<double>>(Point{0, 12}));
    // The wider tolerance allows the joint near (5, 5) to lie on either side of the small gap.
    ExpectPoints(ToNormedProfile(drawn, kTolerance), {{0, 0}, {5, 5}, {5, 9}, {3, 12}, {0, 12}}, "pieces", kTolerance);
}

/// Also where they end a little before or beyond their joints, and where one is drawn twice.
TEST(ToNormedProfile, TakesPiecesInAnyOrderAndDirection)
{
    const Points kShaft{{0, 0}, {5, 0}, {5, 10}, {3, 12}, {0, 12}};
    const Points kRing{{2, 0}, {5, 0}, {5, 10}, {2, 12}, {2, 0}};
    // The excess of 1e-3 is a hundred times the tolerance, so the ends overshoot or miss their
    // joints clearly. Negative values shorten the pieces.
    for (const Points& outline : {kShaft, kRing})
        for (const double excess : {0., 1e-3, -1e-3})
            for (const std::vector<std::size_t>& pieces : {std::vector<std::size_t>{1, 2, 3, 4}, {1, 2, 2, 3, 4}})
            {
                // Starts sorted, as next_permutation needs to reach every order: 24 for four
                // pieces and 60 when piece 2 occurs twice.
                std::vector<std::size_t> order = pieces;
                do
                    for (unsigned reversed = 0; reversed < 16; ++reversed)
                    {
                        Contour drawn;
                        for (const std::size_t i : order)
                        {
                            // Piece i leads from point i - 1 to point i and is lengthened at both
                            // ends along its own direction.
                            const auto more = Normalized(outline[i] - outline[i - 1]) * excess;
                            drawn.AddGeometries(MakeProfile({outline[i - 1] - more, outline[i] + more}));
                            // Bit i - 1 turns piece i round. Both copies of a doubled piece share
                            // the bit and so run the same way.
                            if (reversed >> (i - 1) & 1)
                                drawn.GetElements().back()->Reverse();
                        }
                        // The default tolerance of 1e-9 is far below the excess, so the joints
                        // must be restored to the true corners.
                        ExpectPoints(ToNormedProfile(drawn, kTolerance), outline, "pieces");
                    }
                while (std::ranges::next_permutation(order).found);
            }
}

/// Without the first drawing, the order would look like that of a loop with a gap.
TEST(ToNormedProfile, KeepsThePlaceOfWhatIsDrawnAgainLater)
{
    const Points kSide{{3, 0}, {3, 2}, {5, 2}, {5, 8}};
    const Contour normed = ToNormedProfile(MakeProfile(kSide), kTolerance);
    for (std::size_t again = 1; again < kSide.size(); ++again)
    {
        Contour drawn = MakeProfile(kSide);
        // The repeated line follows the complete side; with again = 1 it leads from (3, 0) to (3,
        // 2). It must be dropped here and not at its first place.
        drawn.AddGeometries(MakeProfile({kSide[again - 1], kSide[again]}));
        ExpectPoints(ToNormedProfile(drawn, kTolerance), GetPoints(normed), "side");
    }
}

TEST(ToNormedProfile, BridgesGapsOfLoopsWhereverTheyStart)
{
    const Points kRing{{2, 0}, {5, 0}, {5, 10}, {3, 12}, {2, 11}, {2, 0}};
    const Points kClosedShaft{{0, 0}, {5, 0}, {5, 10}, {3, 12}, {0, 12}, {0, 0}};
    for (const Points& outline : {kRing, kClosedShaft})
        for (std::size_t missing = 1; missing < 4; ++missing)
            for (std::size_t first = 0; first < 5; ++first)
            {
                if (first == missing || first == missing + 1)
                    continue; // then it is an open path
                Contour drawn;
                for (std::size_t i = first; i < first + 5; ++i)
                    if (i % 5 != missing)
                        drawn.AddGeometries(MakeProfile({outline[i % 5], outline[i % 5 + 1]}));
                // The missing line was straight, so bridging the gap must give the same result as
                // the full outline.
                const Contour whole = ToNormedProfile(MakeProfile(outline), kTolerance);
                ExpectPoints(ToNormedProfile(drawn, kTolerance), GetPoints(whole), "loop");
            }
}

/// A line leads to the hole and back.
TEST(ToNormedProfile, FollowsSmallGapsInTheOrderOfTheDrawing)
{
    // The line from (1, 0) to (3, 3) is used in both directions and the inner square is a hole.
    // Neither belongs to the outer outline, which is all that should remain.
    const Points kKeyhole{{1, 0}, {9, 0}, {9, 9}, {1, 9}, {1, 0}, {3, 3}, {3, 6}, {6, 6}, {6, 3}, {3, 3}, {1, 0}};
    Contour drawn;
    // Each line stops 1e-3 short of its end, beyond the tolerance, so only the order of drawing
    // tells which line comes next at (1, 0), where several meet.
    for (std::size_t i = 1; i < kKeyhole.size(); ++i)
        drawn.AddGeometries(
            MakeProfile({kKeyhole[i - 1], kKeyhole[i] - Normalized(kKeyhole[i] - kKeyhole[i - 1]) * 1e-3}));
    ExpectPoints(ToNormedProfile(drawn, kTolerance), {{1, 0}, {9, 0}, {9, 9}, {1, 9}, {1, 0}}, "keyhole", 1e-3);
}

/// Holders and arbors without a diameter are drawn so.
TEST(ToNormedProfile, LeavesNothingOfProfilesOnTheAxis)
{
    // On the axis, within the tolerance on either side of it, and wholly to its left.
    for (const double radius : {0., 1e-6, -1e-6, -5.})
    {
        EXPECT_TRUE(ToNormedProfile(MakeProfile({{radius, 0}, {radius, 20}}), kTolerance).IsEmpty()) << radius;
        Contour shaft = MakeProfile({{5, 0}, {5, 10}});
        // Adding such a profile counts as success and leaves no trace, but the shaft is still
        // brought to its normal form.
        EXPECT_TRUE(AddProfile(shaft, MakeProfile({{radius, 15}, {radius, 20}}), kTolerance)) << radius;
        ExpectPoints(shaft, {{0, 0}, {5, 0}, {5, 10}, {0, 10}}, "shaft");
    }
}

/// Each joint alone is nearly straight.
TEST(ToNormedProfile, DoesNotStraightenFineCurves)
{
    // The points lie about 2e-4 apart on a radius of 10. Dropping one moves the outline by only
    // 2e-9, but replacing the whole curve by its chord would move it by 5e-4, fifty times the
    // tolerance. Merging must therefore measure against all the points it has dropped, not only
    // the latest.
    Points points;
    for (int i = 0; i <= 1000; ++i)
        points.push_back({10 * std::cos(i * 2e-5), 10 * std::sin(i * 2e-5)});
    const Contour normed = ToNormedProfile(MakeProfile(points), kTolerance);
    // The distance comes back squared, hence the root.
    for (const auto& point : points)
        EXPECT_LE(std::sqrt(qdMinSquaredDistance::Calculate<double>(point, normed)), 2 * kTolerance);
}

/// However the outline is drawn, the same ring comes out.
TEST(ToNormedProfile, TakesOutlinesDrawnAnyWay)
{
    // A fixed seed repeats the same outlines in each run, so a failure can be reproduced.
    std::mt19937 random(1);
    for (int round = 0; round < 200; ++round)
    {
        // With radii up to 8 round x = 20 the ring stays at x = 12 or more, so the axis cuts
        // nothing off and the area can be compared.
        const Contour ring = MakeStar(random, {20, 0});
        Contour drawn = ring;
        auto& elements = drawn.GetElements();
        // Moves up to nine leading lines to the end, which changes the starting corner but not the
        // shape.
        elements.splice(elements.end(), elements, elements.begin(), std::next(elements.begin(), random() % 10));
        if (round % 2)
            drawn.Reverse();
        // Every third round has one line running against the others.
        if (round % 3 == 0)
            (*std::next(elements.begin(), random() % 10))->Reverse();

        const Contour normed = ToNormedProfile(drawn, kTolerance);
        EXPECT_TRUE(IsNormalized(normed, kTolerance));
        // The area is signed and the star counter-clockwise, so this also fails if the direction
        // is wrong.
        EXPECT_NEAR(GetArea(normed), GetArea(ring), 1e-9);
    }
}

TEST(Normalize, TellsOfProfilesThatCrossThemselves)
{
    std::wstring output;
    // The sink writes to a local string, so the old one must be put back before the test ends.
    const auto oldSink = platform::SetDebugOutputSink([&output](std::wstring_view text) { output += text; });
    // The lines (1, 0) to (5, 10) and (5, 0) to (1, 10) cross. Normalize warns about the input and
    // again about the result, and returns false.
    Contour eight = MakeProfile({{1, 0}, {5, 10}, {5, 0}, {1, 10}, {1, 0}});
    EXPECT_FALSE(Normalize(eight, kTolerance));
    // A line straight out from the axis has no height and therefore encloses nothing, which has a
    // warning of its own.
    Contour flat = MakeProfile({{0, 0}, {5, 0}});
    Normalize(flat, kTolerance);
    platform::SetDebugOutputSink(oldSink);
    EXPECT_EQ(output, L"cadcam::qdRevolvedProfileNormalization::Normalize:\t"
                      L"Warning: input profile is self intersecting !!\n"
                      L"cadcam::qdRevolvedProfileNormalization::Normalize:\t"
                      L"Warning: returning self intersecting profile !!\n"
                      L"cadcam::qdRevolvedProfileNormalization::NormalizeProfile:\t"
                      L"Warning: degenerated input profile with size below tolerance !!\n");
}

const Points kShaft{{0, 0}, {5, 0}, {5, 10}, {0, 10}};

TEST(AddProfile, OutlinesTheUnion)
{
    // Separate parts are linked along the axis, as between 10 and 12 in the first two cases, which
    // also show that the order of adding does not matter. Where parts touch, the shared stretch
    // disappears: a part of radius 3 on the shaft leaves only the shoulder from 5 to 3. The ring
    // from 4 to 7 loses what lies inside the shaft's radius of 5.
    const struct
    {
        const char* name;
        Points first, second;
        Points outline;
    } cases[] = {
        {"above", kShaft, {{0, 12}, {3, 12}, {3, 20}, {0, 20}},
            {{0, 0}, {5, 0}, {5, 10}, {0, 10}, {0, 12}, {3, 12}, {3, 20}, {0, 20}}},
        {"below", {{0, 12}, {3, 12}, {3, 20}, {0, 20}}, kShaft,
            {{0, 0}, {5, 0}, {5, 10}, {0, 10}, {0, 12}, {3, 12}, {3, 20}, {0, 20}}},
        {"standing on it", kShaft, {{0, 10}, {3, 10}, {3, 20}, {0, 20}},
            {{0, 0}, {5, 0}, {5, 10}, {3, 10}, {3, 20}, {0, 20}}},
        {"overlapping", kShaft, {{0, 5}, {8, 5}, {8, 20}, {0, 20}}, {{0, 0}, {5, 0}, {5, 5}, {8, 5}, {8, 20}, {0, 20}}},
        {"within it", kShaft, {{0, 5}, {3, 5}, {3, 8}, {0, 8}}, kShaft},
        {"a ring round it", kShaft, {{4, 2}, {7, 2}, {7, 4}, {4, 4}, {4, 2}},
            {{0, 0}, {5, 0}, {5, 2}, {7, 2}, {7, 4}, {5, 4}, {5, 10}, {0, 10}}},
        {"a ring standing on it", kShaft, {{3, 10}, {5, 10}, {5, 12}, {3, 12}, {3, 10}},
            {{0, 0}, {5, 0}, {5, 12}, {3, 12}, {3, 10}, {0, 10}}},
        {"a ring on a ring", {{2, 0}, {4, 0}, {4, 1}, {2, 1}, {2, 0}}, {{2, 1}, {3, 1}, {3, 2}, {2, 2}, {2, 1}},
            {{2, 0}, {4, 0}, {4, 1}, {3, 1}, {3, 2}, {2, 2}, {2, 0}}},
    };
    for (const auto& c : cases)
    {
        Contour composite;
        // The first profile goes into an empty composite by the same call, so it is normed as
        // well.
        EXPECT_TRUE(AddProfile(composite, MakeProfile(c.first), kTolerance));
        EXPECT_TRUE(AddProfile(composite, MakeProfile(c.second), kTolerance)) << c.name;
        ExpectPoints(composite, c.outline, c.name);
    }
}

TEST(AddProfile, CoversWhatEitherProfileCovers)
{
    std::mt19937 random(1);
    for (int round = 0; round < 100; ++round)
    {
        const Contour first = MakeStar(random, {20, 0});
        // The centres are about 3.6 apart, so the stars overlap in changing ways but remain clear
        // of the axis.
        const Contour second = MakeStar(random, {22, 3});
        double area = 0;
        // Outer outlines of the union come with negative areas and holes with positive ones.
        // Taking the minimum with zero skips the holes, and subtracting makes the sum positive
        // like the composite's area.
        for (const Contour& outline : BooleanOperation({first}, {second}, BooleanOperationType::Union, kTolerance))
            area -= std::min(0., GetArea(outline)); // without holes
        Contour composite;
        AddProfile(composite, first, kTolerance);
        EXPECT_TRUE(AddProfile(composite, second, kTolerance));
        EXPECT_NEAR(GetArea(composite), area, 1e-4);
    }
}

TEST(AddProfile, KeepsTheTipOfABallMill)
{
    Contour composite;
    composite.AddGeometry(misc::MakeAutoPointer<qd2dArc<double>>(qdTPoint2d<double>{0, 5}, 5, 270, 90));
    composite.AddGeometry(misc::MakeAutoPointer<qd2dLine<double>>(qdTPoint2d<double>{5, 5}, qdTPoint2d<double>{5, 20}));
    EXPECT_TRUE(AddProfile(composite, MakeProfile({{5, 20}, {5, 40}}), kTolerance));
    EXPECT_TRUE(AddProfile(composite, MakeProfile({{8, 40}, {8, 50}}), kTolerance));
    // Added last although it lies below the top, so it must be worked into the middle: the radius
    // goes from 5 to 6 at 30 and back at 35.
    EXPECT_TRUE(AddProfile(composite, MakeProfile({{6, 30}, {6, 35}}), kTolerance));
    ExpectPoints(composite, {{0, 0}, {5, 5}, {5, 30}, {6, 30}, {6, 35}, {5, 35}, {5, 40}, {8, 40}, {8, 50}, {0, 50}},
        "ball mill");
    // Three unions later the tip must still be one arc, not a row of short lines.
    EXPECT_NEAR(composite.GetElements().front()->GetLength(), 2.5 * std::numbers::pi, 1e-9);
}

TEST(AddProfile, LeavesItsArgumentAlone)
{
    const Contour falling = MakeProfile({{5, 10}, {5, 0}});
    Contour composite;
    EXPECT_TRUE(AddProfile(composite, falling, kTolerance));
    // Inside the composite the line runs upwards. Elements are held by pointer, so turning a
    // shared one would show up here.
    EXPECT_EQ(GetPoints(falling), (Points{{5, 10}, {5, 0}}));
}

TEST(AddProfile, KeepsPiecesThatDoNotFit)
{
    const Points kInner{{1, 0}, {2, 0}, {2, 4}, {1, 4}, {1, 0}};
    const Points kOuter{{3, 0}, {4, 0}, {4, 4}, {3, 4}, {3, 0}};
    const Points kTouching{{2, 2}, {3, 1}, {3, 3}, {2, 2}}; // its tip meets the inner ring's side
    const struct
    {
        const char* name;
        Points first, second;
        double start; ///< the piece nearer to the axis comes first
    } cases[] = {
        {"outwards", kInner, kOuter, 1},
        {"inwards", kOuter, kInner, 1},
        {"touching in one point", kInner, kTouching, 1},
    };
    for (const auto& c : cases)
    {
        const Contour first = MakeProfile(c.first);
        const Contour second = MakeProfile(c.second);
        Contour composite = first;
        // Pieces that share no edge cannot form one outline. The call reports this by returning
        // false but still keeps both.
        EXPECT_FALSE(AddProfile(composite, second, kTolerance)) << c.name;
        // Two rings with a circumference of 10 each must give 20, so no line was lost and none was
        // added to connect them.
        EXPECT_NEAR(composite.GetLength(), first.GetLength() + second.GetLength(), 1e-9) << c.name;
        EXPECT_EQ(composite.GetStartPoint().x, c.start) << c.name;
    }
}

TEST(IsNormalized, AsksForEveryRule)
{
    // The refused profiles each break a rule of the normal form. The short line is about 4.2e-6
    // long, below the tolerance of 1e-5. The last one is the accepted cylinder with a closing line
    // along the axis, which is fine as input for ToNormedProfile but not as its result.
    const struct
    {
        const char* name;
        Points points;
        bool isNormalized;
    } cases[] = {
        {"empty", {}, true},
        {"from axis to axis", {{0, 0}, {5, 0}, {5, 10}, {0, 10}}, true},
        {"ring", {{2, 0}, {5, 0}, {5, 10}, {2, 10}, {2, 0}}, true},
        {"ring from another corner", {{5, 0}, {5, 10}, {2, 10}, {2, 0}, {5, 0}}, false},
        {"clockwise", {{0, 10}, {5, 10}, {5, 0}, {0, 0}}, false},
        {"off the axis", {{1, 0}, {5, 0}, {5, 10}, {0, 10}}, false},
        {"left of the axis", {{0, 0}, {5, 0}, {5, 10}, {-1, 5}, {0, 10}}, false},
        {"collinear lines", {{0, 0}, {2, 0}, {5, 0}, {5, 10}, {0, 10}}, false},
        {"short line", {{0, 0}, {5, 0}, {5 + 3e-6, 3e-6}, {5, 10}, {0, 10}}, false},
        {"crossing itself", {{0, 0}, {5, 8}, {5, 2}, {0, 10}}, false},
        {"along the axis", {{0, 0}, {5, 0}, {5, 10}, {0, 10}, {0, 0}}, false},
    };
    for (const auto& c : cases)
        EXPECT_EQ(IsNormalized(MakeProfile(c.points), kTolerance), c.isNormalized) << c.name;
}

TEST(IsSelfIntersecting, OverlooksSpikesAndProfilesWithoutArea)
{
    // Going back over the same line touches it everywhere but crosses nothing; the same holds for
    // the spike from (5, 5) to (9, 5) and back.
    EXPECT_FALSE(IsSelfIntersecting(MakeProfile({{0, 0}, {0, 10}, {0, 3}})));
    EXPECT_FALSE(IsSelfIntersecting(MakeProfile({{0, 0}, {5, 0}, {5, 5}, {9, 5}, {5, 5}, {5, 10}, {0, 10}})));
    // Here the first and the last line really cross, at (3.125, 5).
    EXPECT_TRUE(IsSelfIntersecting(MakeProfile({{0, 0}, {5, 8}, {5, 2}, {0, 10}})));
}
} // namespace
