/*
 * Holds geometric laws against pseudo-random profiles instead of comparing with stored results.
 * The test parameter seeds one generator, which first makes the fixture's profile and then
 * supplies the further contours, lines, points and heights that a test draws, so the order of
 * draws decides the input. Results are judged by what an operation must preserve, such as length,
 * area or closedness, or by a second way to the same answer, such as a fine polygon. A separate
 * test works on integer grid points, where curves often coincide.
 */
#include "geometry2d/booleans/BooleanOperation.h"
#include "geometry2d/intersect/qd2dIntersections.h"
#include "geometry2d/intersect/qd2dPointLocator.h"
#include "geometry2d/intersect/qd2dScanLine.h"
#include "geometry2d/measure/GetXAtHeight.h"
#include "geometry2d/measure/qdGeometryEvaluator.h"
#include "geometry2d/measure/qdMinSquaredDistance.h"
#include "geometry2d/shaping/qd2dContourUtils.h"
#include "geometry2d/shaping/qdGeometryTypeConverter.h"
#include "geometry2d/shaping/qdParallelSegmentsEliminator.h"
#include "geometry2d/split/CalculateRightEnvelope.h"
#include "geometry2d/split/qd2dContourSplit.h"
#include "geometry2d/split/qd2dConvexDecomposition.h"
#include "geometry2d/split/qd2dGeometryMonotoneSplitter.h"
#include "geometry2d/split/qdSplitGeometries.h"
#include "tests/geometry2d/RandomProfile.h"

/// What has to hold for any profile, tried on many.
namespace
{
using namespace cadcam;
using Elements = std::vector<Contour::Element>;

// The distance within which splitting and the Boolean operations may treat points as one. Split
// pieces are then allowed to stray up to four times this far from each other.
constexpr double kTolerance = 1e-8;

Contour ToContour(const Elements& elements)
{
    Contour contour;
    for (const auto& element : elements)
        contour.AddGeometry(element);
    return contour;
}

/// How far one piece strays from another between their common end and where else they cross.
double MeasureCrossing(const qd2dGeometry<double>& piece, const qd2dGeometry<double>& other)
{
    double distance = 0;
    for (const auto& crossing : IntersectGeometries(piece, other))
    {
        // Rounding the parameter picks the nearer end, 0 or 1. A crossing at 0.9 is probed at 0.95
        // and one at 0.5 at 0.75, so a true crossing shows a clear distance there. A crossing
        // right at an end is probed at that end and adds next to nothing, and so do pieces that
        // run along each other from there.
        const double nearerEnd = std::round(crossing.m_firstParam);
        const Point between =
            qdGeometryEvaluator::GetPointFromParameter(piece, (crossing.m_firstParam + nearerEnd) / 2);
        // The calculator returns a squared distance, so the root is needed before comparing it
        // with a length tolerance.
        distance = std::max(distance, std::sqrt(qdMinSquaredDistance::Calculate(between, other)));
    }
    return distance;
}

// The fields depend on each other in declaration order: the generator feeds the profile, and the
// profile gives the area. Reordering them would read a field before it is initialised.
class RandomProfiles : public testing::TestWithParam<int>
{
protected:
    Random m_random{static_cast<unsigned>(GetParam())};
    // The second argument runs from 3 to 22 and starts over at parameter 20, where another seed
    // still gives another profile.
    Contour m_profile = MakeRandomProfile(m_random, 3 + GetParam() % 20);
    double m_area = GetArea(m_profile);
};

TEST_P(RandomProfiles, StayWholeWhenSplit)
{
    const auto elements = CollectElementCopies(m_profile);
    // The pieces are put together in the order in which they come back, so the closedness check
    // below also demands that splitting keeps the order along the profile.
    const Contour split = ToContour(qdSplitGeometries::Split(elements, kTolerance));
    EXPECT_TRUE(split.IsClosed());
    EXPECT_NEAR(GetArea(split), m_area, 1e-4);
    EXPECT_NEAR(split.GetLength(), m_profile.GetLength(), 1e-6);
    EXPECT_TRUE(AreAllWithinEndpointsBoundingBox(CollectElementCopies(split)));
}

TEST_P(RandomProfiles, MeetOnlyAtEndsOnceSplit)
{
    const Contour other = MakeRandomProfile(m_random, 9, {Draw(m_random, -9, 9), Draw(m_random, -9, 9)});
    std::vector<Point> splitPoints;
    // Both contours go into one call, so that crossings between them are split as well as those
    // within one contour.
    const Elements pieces =
        qdSplitGeometries::Split(CollectElementCopies(std::vector{m_profile, other}), kTolerance, splitPoints);
    double length = 0;
    for (std::size_t i = 0; i < pieces.size(); ++i)
    {
        length += pieces[i]->GetLength();
        // Looks the start up by equality, without a tolerance: a piece has to begin at a reported
        // split point, not just near one.
        EXPECT_TRUE(std::ranges::count(splitPoints, pieces[i]->GetStartPoint()));
        for (std::size_t j = 0; j < i; ++j)
            EXPECT_LE(MeasureCrossing(*pieces[i], *pieces[j]), 4 * kTolerance);
    }
    // Stretches shared by both contours count twice on either side, so a piece dropped as a
    // duplicate would show up here.
    EXPECT_NEAR(length, m_profile.GetLength() + other.GetLength(), 1e-6);
}

TEST_P(RandomProfiles, CombineAsTheirPolygonsDo)
{
    using enum BooleanOperationType;
    const Contour other = MakeRandomProfile(m_random, 9, {Draw(m_random, -9, 9), Draw(m_random, -9, 9)});
    for (const auto operation : {Intersection, Difference, SymmetricDifference, Union})
    {
        double area = 0;
        for (const Contour& outline : BooleanOperation(std::vector{m_profile}, {other}, operation, kTolerance))
        {
            EXPECT_TRUE(outline.IsClosed());
            // The area is signed, so that holes, which run against their outlines, are subtracted.
            area += GetSignedArea(outline);
        }
        double expected = 0;
        for (const PolyLine& outline :
            BooleanOperation(std::vector{qd2dGeometryPolygonizer<double>::Polygonize(m_profile, 1e-4)},
                {qd2dGeometryPolygonizer<double>::Polygonize(other, 1e-4)}, operation))
            expected += outline.GetSignedArea();
        // The polygons may stray 1e-4 from the curves, which over a boundary of length 100 already
        // amounts to an area of up to 0.01.
        EXPECT_NEAR(area, expected, 0.02);
    }
}

TEST_P(RandomProfiles, KeepTheirLengthWhenCutByALine)
{
    const Line cut({-20, Draw(m_random, -8, 8)}, {20, Draw(m_random, -8, 8)});
    Contour left;
    Contour right;
    // A line lying along the cut has no side of its own. It must go to exactly one contour, since
    // adding it to both or skipping it would spoil the sum of lengths.
    intersect::qd2dContourSplit<double> splitter(left, right, cut, intersect::ImpossibleSplitOption::AddToFirst);
    m_profile.AcceptVisitor(splitter);
    EXPECT_NEAR(left.GetLength() + right.GetLength(), m_profile.GetLength(), 1e-5);
}

TEST_P(RandomProfiles, DecomposeIntoConvexPieces)
{
    // A coarse polygon will do, because the pieces are compared with this polygon and not with the
    // curved profile.
    const PolyLine polygon = qd2dGeometryPolygonizer<double>::Polygonize(m_profile, 0.1);
    std::vector<PolyLine> pieces;
    qd2dConvexDecomposition::Decompose(polygon, pieces);
    double area = 0;
    for (const PolyLine& piece : pieces)
    {
        EXPECT_TRUE(IsConvex(piece));
        // Checked piece by piece, as a negative area could otherwise cancel an excess elsewhere in
        // the sum.
        EXPECT_GT(piece.GetSignedArea(), 0);
        area += piece.GetSignedArea();
    }
    EXPECT_NEAR(area, polygon.GetSignedArea(), 1e-9);

    // Each diagonal can mend two reflex corners at best.
    const auto& points = polygon.GetPoints();
    std::size_t reflexCount = 0;
    // The last point repeats the first, so the corner after the last one is points[1]. Stopping at
    // points[0] would give a zero vector and miss a reflex corner at the start. A negative cross
    // product is a right turn, which is reflex in a counter-clockwise polygon; straight corners
    // don't count.
    for (std::size_t i = 1; i < points.size(); ++i)
        reflexCount += Cross(points[i] - points[i - 1], points[i + 1 < points.size() ? i + 1 : 1] - points[i]) < 0;
    // With three reflex corners at least two diagonals are needed, which makes three pieces, and
    // one diagonal per corner gives at most four.
    EXPECT_GE(pieces.size(), 1 + (reflexCount + 1) / 2);
    EXPECT_LE(pieces.size(), 1 + reflexCount);
}

TEST_P(RandomProfiles, StayClosedInSinglePrecision)
{
    const qd2dContour<float> converted = qdGeometryTypeConverter::Convert(m_profile);
    EXPECT_TRUE(converted.IsClosed());
    EXPECT_EQ(converted.GetElements().size(), m_profile.GetElements().size());
    EXPECT_NEAR(qd2dGeometryPolygonizer<float>::Polygonize(converted, 1e-3f).GetSignedArea(), m_area, 0.1);
}

TEST_P(RandomProfiles, KeepTheirShapeWithoutNeedlessVertices)
{
    for (const double tolerance : {1e-9, 0.01, 0.3})
    {
        Contour simplified = m_profile;
        qdParallelSegmentsEliminator::Eliminate(simplified, tolerance);
        EXPECT_TRUE(simplified.IsClosed());
        // Moving the boundary by the tolerance along its whole length changes the area by about
        // tolerance times length. The constant takes over at 1e-9, where that product is smaller
        // than the rounding to be expected.
        EXPECT_LE(std::abs(GetArea(simplified) - m_area), 2 * tolerance * m_profile.GetLength() + 1e-4);
        EXPECT_LE(simplified.GetElements().size(), m_profile.GetElements().size());
    }
}

TEST_P(RandomProfiles, FindThePlaceOfAParameterAgain)
{
    for (int i = 0; i < 50; ++i)
    {
        // On a closed profile 0 and 1 name the same point, so the way back is unambiguous only
        // between them.
        const double parameter = Draw(m_random, 0, 1);
        const Point point = qdGeometryEvaluator::GetPointFromParameter<double>(m_profile, parameter);
        EXPECT_NEAR(qdGeometryEvaluator::GetParameterFromPoint<double>(m_profile, point), parameter, 1e-9);
    }
}

TEST_P(RandomProfiles, AgreeWithTheirPolygonAboutPoints)
{
    const qd2dPointLocator locator({m_profile});
    const PolyLine polygon = qd2dGeometryPolygonizer<double>::Polygonize(m_profile, 1e-7);
    for (int i = 0; i < 200; ++i)
    {
        const Point point{Draw(m_random, -12, 12), Draw(m_random, -12, 12)};
        // Skips points closer than 1e-5, as the limit is squared. The polygon strays up to 1e-7
        // from the arcs, so nearer to the boundary both answers could rightly differ.
        if (qdMinSquaredDistance::Calculate<double>(point, m_profile) > 1e-10)
        {
            EXPECT_EQ(locator.GetLocation(point, 1e-9), GetPointLocation(point, polygon, 1e-9));
        }
    }
    const Point corner = m_profile.GetStartPoint();
    EXPECT_EQ(locator.GetLocation(corner, 1e-9), qd2dLocation::OnBoundary);
}

TEST_P(RandomProfiles, AreCrossedWhereALineEntersAndLeaves)
{
    const qd2dPointLocator locator({m_profile});
    for (int i = 0; i < 20; ++i)
    {
        // Through a corner every other time.
        const Point origin = i % 2 ? Point{0, Draw(m_random, -10, 10)}
                                   : std::next(m_profile.GetElements().begin(), i / 2 % 3)->Get()->GetStartPoint();
        // Together with the choice of origin this repeats every four rounds: corner and
        // horizontal, y axis and horizontal, corner and slanted, y axis and slanted. Angles up to
        // 7 cover more than a full turn.
        const double angle = i % 4 < 2 ? 0 : Draw(m_random, 0, 7);
        const Point direction{std::cos(angle), std::sin(angle)};
        const auto crossings = FindScanLineCrossings(m_profile, origin, direction);
        // A line enters a closed profile as often as it leaves it. The checks below pair the
        // crossings up, so they make no sense after an odd count.
        ASSERT_EQ(crossings.size() % 2, 0u);
        for (double along = -25; along < 25; along += 0.37)
        {
            const Point point = origin + direction * along;
            // The direction has unit length, so the dot product is the distance from the origin
            // along the line. After one crossing the point must be inside, after two outside
            // again.
            const auto before = std::ranges::count_if(
                crossings, [&](const auto& crossing) { return Dot(crossing.point - origin, direction) < along; });
            const auto location = locator.GetLocation(point, 1e-6);
            if (location != qd2dLocation::OnBoundary)
            {
                EXPECT_EQ(before % 2 == 1, location == qd2dLocation::Inside);
            }
        }
        // Relies on crossings sorted along the line, with even ones entering. Going right, a line
        // enters a counter-clockwise profile where the boundary runs down, which gives a negative
        // cross product. The slack admits boundaries nearly parallel to the line.
        for (std::size_t k = 0; k < crossings.size(); ++k)
            EXPECT_GE(Cross(direction, crossings[k].direction) * (k % 2 ? 1 : -1), -1e-6); // counter-clockwise
    }
}

TEST_P(RandomProfiles, HaveARightEnvelope)
{
    const Contour envelope = CalculateRightEnvelope(m_profile);
    EXPECT_TRUE(envelope.IsValid(1e-9));
    // Monotone pieces pass a height at most once, so a single x per piece is enough.
    const Contour pieces = qd2dGeometryYMonotoneSplitter<double>::Split(m_profile);
    const auto findRightmost = [](const Contour& contour, double height)
    {
        // Lies left of the profiles and remains only if no piece spans the height.
        double x = -100;
        // Only rising pieces are looked at, because the right side of a counter-clockwise outline
        // runs upwards. The strict comparisons leave out horizontal pieces, which have no single
        // x.
        for (const auto& piece : contour.GetElements())
            if (piece->GetStartPoint().y < height && height < piece->GetEndPoint().y)
                x = std::max(x, GetXAtHeight(*piece, height));
        return x;
    };
    const auto box = m_profile.GetBoundingBox();
    for (int i = 0; i < 50; ++i)
    {
        const double height = Draw(m_random, box.GetMinY(), box.GetMaxY());
        EXPECT_NEAR(findRightmost(envelope, height), findRightmost(pieces, height), 1e-7);
    }
}

/// Where everything lies on a grid, curves overlap, touch and end on each other all the time.
TEST(qdSplitGeometries, CopesWithAGrid)
{
    Random random(3);
    const auto draw = [&](int from, int to) { return std::uniform_int_distribution(from, to)(random); };
    for (int i = 0; i < 300; ++i)
    {
        Elements elements;
        double length = 0;
        for (int k = 0; k < 12; ++k)
        {
            // Both points may coincide and the sweep below may be 0, so curves without length are
            // among the input too.
            const Point a{1. * draw(0, 5), 1. * draw(0, 5)};
            const Point b{1. * draw(0, 5), 1. * draw(0, 5)};
            elements.push_back(k % 2 ? Contour::Element(misc::MakeAutoPointer<Line>(a, b))
                                     : misc::MakeAutoPointer<Arc>(a, draw(1, 6), 90. * draw(0, 3), 90. * draw(-4, 4)));
            length += elements.back()->GetLength();
        }
        const Elements pieces = qdSplitGeometries::Split(elements, kTolerance);
        for (std::size_t k = 0; k < pieces.size(); ++k)
        {
            // Takes off what was summed up before the split; overlapping curves must each keep
            // their full length, so nothing but rounding may remain.
            length -= pieces[k]->GetLength();
            for (std::size_t j = 0; j < k; ++j)
                EXPECT_LE(MeasureCrossing(*pieces[k], *pieces[j]), 4 * kTolerance);
        }
        EXPECT_NEAR(length, 0, 1e-6);
    }
}

// Covers the seeds 0 to 39, so every size from 3 to 22 comes up twice.
INSTANTIATE_TEST_SUITE_P(Some, RandomProfiles, testing::Range(0, 40));
} // namespace
