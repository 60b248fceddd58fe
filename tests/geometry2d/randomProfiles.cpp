#include "geometry2d/intersect/qd2dPointLocator.h"
#include "geometry2d/measure/qdGeometryEvaluator.h"
#include "geometry2d/measure/qdMinSquaredDistance.h"
#include "geometry2d/shaping/qd2dContourUtils.h"
#include "geometry2d/shaping/qdGeometryTypeConverter.h"
#include "geometry2d/shaping/qdParallelSegmentsEliminator.h"
#include "geometry2d/split/qd2dContourSplit.h"
#include "geometry2d/split/qd2dConvexDecomposition.h"
#include "tests/geometry2d/RandomProfile.h"

/// What has to hold for any profile, tried on many.
namespace
{
using namespace cadcam;

class RandomProfiles : public testing::TestWithParam<int>
{
protected:
    Random m_random{static_cast<unsigned>(GetParam())};
    Contour m_profile = MakeRandomProfile(m_random, 3 + GetParam() % 20);
    double m_area = GetArea(m_profile);
};

TEST_P(RandomProfiles, KeepTheirLengthWhenCutByALine)
{
    const Line cut({-20, Draw(m_random, -8, 8)}, {20, Draw(m_random, -8, 8)});
    Contour left;
    Contour right;
    intersect::qd2dContourSplit<double> splitter(left, right, cut, intersect::ImpossibleSplitOption::AddToFirst);
    m_profile.AcceptVisitor(splitter);
    EXPECT_NEAR(left.GetLength() + right.GetLength(), m_profile.GetLength(), 1e-5);
}

TEST_P(RandomProfiles, DecomposeIntoConvexPieces)
{
    const PolyLine polygon = qd2dGeometryPolygonizer<double>::Polygonize(m_profile, 0.1);
    std::vector<PolyLine> pieces;
    qd2dConvexDecomposition::Decompose(polygon, pieces);
    double area = 0;
    for (const PolyLine& piece : pieces)
    {
        EXPECT_TRUE(IsConvex(piece));
        EXPECT_GT(piece.GetSignedArea(), 0);
        area += piece.GetSignedArea();
    }
    EXPECT_NEAR(area, polygon.GetSignedArea(), 1e-9);

    // Each diagonal can mend two reflex corners at best.
    const auto& points = polygon.GetPoints();
    std::size_t reflexCount = 0;
    for (std::size_t i = 1; i < points.size(); ++i)
        reflexCount += Cross(points[i] - points[i - 1], points[i + 1 < points.size() ? i + 1 : 1] - points[i]) < 0;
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
        EXPECT_LE(std::abs(GetArea(simplified) - m_area), 2 * tolerance * m_profile.GetLength() + 1e-4);
        EXPECT_LE(simplified.GetElements().size(), m_profile.GetElements().size());
    }
}

TEST_P(RandomProfiles, FindThePlaceOfAParameterAgain)
{
    for (int i = 0; i < 50; ++i)
    {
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
        if (qdMinSquaredDistance::Calculate<double>(point, m_profile) > 1e-10)
        {
            EXPECT_EQ(locator.GetLocation(point, 1e-9), GetPointLocation(point, polygon, 1e-9));
        }
    }
    const Point corner = m_profile.GetStartPoint();
    EXPECT_EQ(locator.GetLocation(corner, 1e-9), qd2dLocation::OnBoundary);
}

INSTANTIATE_TEST_SUITE_P(Some, RandomProfiles, testing::Range(0, 40));
} // namespace
