#include "geometry2d/measure/qdGeometryEvaluator.h"
#include "tests/geometry2d/GeometryTesting.h"

#include <limits>

/// Points, directions and parts at parameters.
namespace
{
using namespace cadcam;
using namespace qdGeometryEvaluator;

TEST(qdGeometryEvaluator, MeasuresParametersByLength)
{
    const PolyLine corner({{0, 0}, {3, 0}, {3, 0}, {3, 1}});
    const Contour nested = MakeContour(Line({-4, 0}, {0, 0}), MakeContour(corner), Line({3, 1}, {3, 1}));
    const struct
    {
        double parameter;
        Point point;
    } cases[] = {{0, {-4, 0}}, {0.25, {-2, 0}}, {0.5, {0, 0}}, {0.875, {3, 0}}, {0.9375, {3, 0.5}}, {1, {3, 1}}};
    for (const auto& [parameter, point] : cases)
    {
        ExpectNear(GetPointFromParameter<double>(nested, parameter), point);
        EXPECT_NEAR(GetParameterFromPoint<double>(nested, point), parameter, 1e-12);
    }
    ExpectNear(GetPointFromParameter<double>(Line({0, 0}, {1, 0}), 2), {2, 0}); // lines and arcs go on
}

TEST(qdGeometryEvaluator, TakesWhatRoundingPutsBeyondTheEnd)
{
    const PolyLine longLine({{0, 0}, {1000, 0}, {1000, 1000}});
    const double beyond = std::nextafter(1., 2.);
    ExpectNear(GetPointFromParameter<double>(longLine, beyond), {1000, 1000});

    // A point just past the end of an arc belongs to its end, not to its start.
    const Arc arc({0, 0}, 1, 0, 300);
    EXPECT_EQ(GetParameterFromPoint<double>(arc, arc.GetPointAtAngle(300 + 1e-11)), 1);
    EXPECT_EQ(GetParameterFromPoint<double>(arc, arc.GetPointAtAngle(-1e-11)), 0);
}

TEST(qdGeometryEvaluator, RefusesWhatHasNoAnswer)
{
    const std::string prefix = "cadcam::qdGeometryEvaluator::";
    const PolyLine line({{0, 0}, {1, 0}});
    EXPECT_EQ(GetError([&] { GetPointFromParameter<double>(line, 1.1); }),
        prefix + "GetPointFromParameter: Param should be within [0, 1] range");
    EXPECT_EQ(GetError([&] { GetPointFromParameter<double>(Contour(), 0); }),
        prefix + "GetPointFromParameter: Impossible to evaluate zero-length geometry.");
    EXPECT_EQ(GetError(
                  [&] {
                      GetParameterFromPoint<double>(line, {0.5, 0.1});
                  }),
        prefix + "GetParameterFromPoint: Point is not on the given geometry.");
}
} // namespace
