/*
 * Writes points, boxes and contours as labelled text, each opened by a line with its class. The
 * operators build on one another: boxes and lines print their corners through the one for points,
 * and contours use them all. A contour goes through its elements in order, calls itself for nested
 * contours and leaves the rest to callbacks chosen by kind.
 */
#include "geometry2d/qd2dTextOutput.h"

#include "geometry2d/ForEachElement.h"

namespace cadcam
{
// Returns the output it was given, so that the caller's chain goes on after the last value.
const misc::qdTxtOutput& operator<<(const misc::qdTxtOutput& output, const qdTPoint2d<double>& point)
{
    output << "class cadcam::qdTPoint2d\n";
    output << "x                  = " << point.x << "\n";
    return output << "y                  = " << point.y << "\n";
}

const misc::qdTxtOutput& operator<<(const misc::qdTxtOutput& output, const qd2dBoundingBox<double>& box)
{
    output << "class cadcam::qd2dBoundingBox\n";
    // The point writes its class line right behind the label, then x and y on lines of their own.
    // As it ends its last line itself, the newline here leaves a blank one.
    output << "GetBottomLeftCorner = " << box.GetBottomLeftCorner() << "\n";
    output << "GetTopRightCorner   = " << box.GetTopRightCorner() << "\n";
    output << "GetWidth            = " << box.GetWidth() << "\n";
    output << "GetHeight           = " << box.GetHeight() << "\n";
    output << "GetDiagonalLength   = " << box.GetDiagonalLength() << "\n";
    output << "IsLine              = " << box.IsLine() << "\n";
    output << "GetMinX             = " << box.GetMinX() << "\n";
    output << "GetMinY             = " << box.GetMinY() << "\n";
    output << "GetMaxX             = " << box.GetMaxX() << "\n";
    output << "GetMaxY             = " << box.GetMaxY() << "\n";
    return output << "IsInitialized       = " << box.IsInitialized() << "\n";
}

const misc::qdTxtOutput& operator<<(const misc::qdTxtOutput& output, const qd2dContour<double>& contour)
{
    output << "class cadcam::qd2dContour\n";
    // The cast gives null for other kinds. Nested contours are caught here so that each gets its
    // own opening and closing line; the callbacks below cover just arcs, lines and points.
    for (const auto& element : contour.GetElements())
        if (const auto* const nested = dynamic_cast<const qd2dContour<double>*>(&*element))
            output << *nested;
        else
            ForEachElement(
                *element,
                [&](const qd2dArc<double>& arc)
                {
                    output << "class cadcam::qd2dArc\n";
                    output << "GetCenter     = " << arc.GetCenter() << "\n";
                    output << "GetRadius     = " << arc.GetRadius() << "\n";
                    output << "GetStartAngle = " << arc.GetStartAngle() << "\n";
                    output << "GetSweepAngle = " << arc.GetSweepAngle() << "\n";
                },
                [&](const qd2dLine<double>& line)
                {
                    output << "class cadcam::qd2dLine\n";
                    output << "GetStartPoint  = " << line.GetStartPoint() << "\n";
                    output << "GetEndPoint    = " << line.GetEndPoint() << "\n";
                    output << "GetLength      = " << line.GetLength() << "\n";
                    // The box brings its own class line and all its values, so this one label is
                    // followed by a whole block.
                    output << "GetBoundingBox = " << line.GetBoundingBox() << "\n";
                },
                [&](const qd2dPoint<double>& point) { output << point.GetPoint(); });
    // Nothing is indented, so this marker is what shows where a nested contour stops and the outer
    // one goes on.
    return output << "class cadcam::qd2dContour end\n";
}
} // namespace cadcam
