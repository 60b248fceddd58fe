/*
 * Compares the text written for a contour with the expected one, character by character. The
 * stream wrapper passes everything on to a wide string stream, and a nested contour is written in
 * place with an end line of its own.
 */
#include "geometry2d/qd2dTextOutput.h"

#include "geometry2d/qd2dArc.h"
#include "geometry2d/qd2dLine.h"

#include <gtest/gtest.h>

#include <sstream>

namespace
{
using namespace cadcam;

TEST(qd2dTextOutput, WritesContoursWithNestedOnes)
{
    qd2dContour<double> inner;
    inner.AddGeometry(misc::MakeAutoPointer<qd2dArc<double>>(qdTPoint2d<double>{10, 5}, 5, 270, 90));
    qd2dContour<double> contour;
    // Runs 3 across and 4 up, so width, height and length come out as 3, 4 and 5 and can't be
    // mixed up unnoticed.
    contour.AddGeometry(misc::MakeAutoPointer<qd2dLine<double>>(qdTPoint2d<double>{7, 0}, qdTPoint2d<double>{10, 4}));
    contour.AddGeometry(misc::MakeAutoPointer<qd2dContour<double>>(inner));

    std::wostringstream stream;
    misc::MakeTxtOutputStream(&stream) << contour;
    // In a raw string line breaks and blanks are part of the value, so the text has to stay at the
    // left margin; indenting it would fail the test.
    EXPECT_EQ(stream.str(), LR"(class cadcam::qd2dContour
class cadcam::qd2dLine
GetStartPoint  = class cadcam::qdTPoint2d
x                  = 7.000000
y                  = 0.000000

GetEndPoint    = class cadcam::qdTPoint2d
x                  = 10.000000
y                  = 4.000000

GetLength      = 5.000000
GetBoundingBox = class cadcam::qd2dBoundingBox
GetBottomLeftCorner = class cadcam::qdTPoint2d
x                  = 7.000000
y                  = 0.000000

GetTopRightCorner   = class cadcam::qdTPoint2d
x                  = 10.000000
y                  = 4.000000

GetWidth            = 3.000000
GetHeight           = 4.000000
GetDiagonalLength   = 5.000000
IsLine              = false
GetMinX             = 7.000000
GetMinY             = 0.000000
GetMaxX             = 10.000000
GetMaxY             = 4.000000
IsInitialized       = true

class cadcam::qd2dContour
class cadcam::qd2dArc
GetCenter     = class cadcam::qdTPoint2d
x                  = 10.000000
y                  = 5.000000

GetRadius     = 5.000000
GetStartAngle = 270.000000
GetSweepAngle = 90.000000
class cadcam::qd2dContour end
class cadcam::qd2dContour end
)");
}
} // namespace
