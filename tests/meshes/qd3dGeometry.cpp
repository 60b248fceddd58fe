/*
 * Checks lines and polylines in space with sides whose lengths are whole numbers, so results can
 * be compared exactly. Reversing must swap the ends but leave length and box alone. The short
 * cases fix the exact texts of the errors.
 */
#include "MeshTesting.h"
#include "meshes/qd3dPoint.h"
#include "meshes/qd3dPolyLine.h"

namespace cadcam
{
namespace
{
using Line = qd3dLine<double>;
using PolyLine = qd3dPolyLine<double>;

TEST(CurvesInSpace, LineHasLengthAndBoxInBothDirections)
{
    Line line({0, 0, 0}, {3, 4, 12});
    // The loop reverses the line after each of its two rounds, so it leaves in its first
    // direction, and the single call below turns it around.
    for (int i = 0; i < 2; ++i, line.Reverse())
    {
        EXPECT_EQ(line.GetLength(), 13);
        EXPECT_EQ(line.GetBoundingBox(), qd3dBoundingBox<double>({0, 0, 0}, {3, 4, 12}));
    }
    line.Reverse();
    EXPECT_EQ(line.GetStartPoint(), DoublePoint(3, 4, 12));
}

TEST(CurvesInSpace, PolylineWalksItsSegments)
{
    // The segments are 5 and 12 long, which makes 17.
    PolyLine chain({{0, 0, 0}, {3, 4, 0}, {3, 4, 12}});
    EXPECT_EQ(chain.GetLength(), 17);
    EXPECT_EQ(chain.GetBoundingBox(), qd3dBoundingBox<double>({0, 0, 0}, {3, 4, 12}));
    std::vector<double> lengths;
    for (auto line = chain.BeginLines(); line != chain.EndLines(); ++line)
        lengths.push_back((*line).GetLength());
    EXPECT_EQ(lengths, std::vector<double>({5, 12}));
    chain.Reverse();
    EXPECT_EQ(chain.GetEndPoint(), DoublePoint(0, 0, 0));
    EXPECT_FALSE(chain.IsClosed());
}

TEST(CurvesInSpace, ShortPolylines)
{
    // A single point is valid but has no segment, so the first iterator is already the end and
    // can't be dereferenced. Without any point there is no start to ask for either.
    const PolyLine point({{1, 2, 3}});
    EXPECT_TRUE(point.IsValid());
    EXPECT_EQ(point.GetLength(), 0);
    EXPECT_EQ(point.BeginLines(), point.EndLines());
    EXPECT_EQ(GetError([&] { *point.BeginLines(); }),
        "cadcam::qdLineContainerConstIteratorConvertor<struct cadcam::qdTPoint3d<double>,class "
        "cadcam::qd3dLine<double> >::operator *: Dereference of bad pointer");

    const PolyLine empty;
    EXPECT_FALSE(empty.IsValid());
    EXPECT_EQ(GetError([&] { empty.GetStartPoint(); }), "Empty polyline doesn't have start/end points");
    EXPECT_EQ(GetError([&] { empty.IsClosed(); }), "Empty contour can't be checked for closeness");
    EXPECT_EQ(GetError([] { qd3dPoint<double>().Reverse(); }), "Not implemented");
}
} // namespace
} // namespace cadcam
