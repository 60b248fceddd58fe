#include "geometry2d/booleans/BooleanOperation.h"

#include "foundation/qdException.h"
#include "geometry2d/booleans/RestoreArcs.h"
#include "geometry2d/shaping/qd2dContourUtils.h"
#include "geometry2d/shaping/qd2dGeometryPolygonizer.h"

namespace cadcam
{
namespace
{
qd2dRegion ToRegion(const std::vector<qd2dPolyLine<double>>& polyLines)
{
    std::vector<qd2dPolygon> outlines;
    for (const qd2dPolyLine<double>& polyLine : polyLines)
    {
        if (!polyLine.IsClosed())
            misc::ThrowException("src must be closed poly line.");
        outlines.push_back(polyLine.GetPoints());
    }
    return MakeRegion(outlines);
}

std::vector<qd2dPolyLine<double>> ToPolyLines(qd2dRegion region)
{
    std::vector<qd2dPolyLine<double>> polyLines;
    for (qd2dPolygon& polygon : region)
    {
        qd2dPolyLine<double>& polyLine = polyLines.emplace_back(std::move(polygon));
        polyLine.Reverse();
        polyLine.Close();
    }
    return polyLines;
}

std::vector<qd2dPolyLine<double>> Polygonize(const std::vector<qd2dContour<double>>& contours, double tolerance)
{
    std::vector<qd2dPolyLine<double>> polyLines;
    for (const qd2dContour<double>& contour : contours)
        if (auto polyLine = qd2dGeometryPolygonizer<double>::Polygonize(contour, tolerance);
            polyLine.GetPoints().size() > 1)
            polyLines.push_back(std::move(polyLine));
    return polyLines;
}
} // namespace

std::vector<qd2dPolyLine<double>> BooleanOperation(const std::vector<qd2dPolyLine<double>>& first,
    const std::vector<qd2dPolyLine<double>>& second, BooleanOperationType operation)
{
    return ToPolyLines(Combine(ToRegion(first), ToRegion(second), operation));
}

std::vector<qd2dContour<double>> BooleanOperation(const std::vector<qd2dContour<double>>& first,
    const std::vector<qd2dContour<double>>& second, BooleanOperationType operation, double tolerance)
{
    std::vector<qd2dContour<double>> sources = first;
    sources.insert(sources.end(), second.begin(), second.end());
    const auto polyLines = BooleanOperation(Polygonize(first, tolerance), Polygonize(second, tolerance), operation);
    return RestoreArcs(CreateContoursFromPolylines(polyLines), sources, tolerance);
}
} // namespace cadcam
