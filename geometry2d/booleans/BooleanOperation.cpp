#include "geometry2d/booleans/BooleanOperation.h"

#include "foundation/qdException.h"
#include "geometry2d/booleans/RestoreArcs.h"
#include "geometry2d/shaping/qd2dContourUtils.h"
#include "geometry2d/shaping/qd2dGeometryPolygonizer.h"

#pragma GCC diagnostic ignored "-Wmaybe-uninitialized" // the library's boxes of nothing
#include <boost/exception/diagnostic_information.hpp>
#include <boost/geometry.hpp>
#include <boost/geometry/geometries/multi_polygon.hpp>
#include <boost/geometry/geometries/point_xy.hpp>
#include <boost/geometry/geometries/polygon.hpp>

namespace cadcam
{
namespace
{
using BoostPoint = boost::geometry::model::d2::point_xy<double>;
using Polygon = boost::geometry::model::polygon<BoostPoint>;
using Polygons = boost::geometry::model::multi_polygon<Polygon>;

Polygon ToPolygon(const qd2dPolyLine<double>& polyLine)
{
    if (!polyLine.IsClosed())
        misc::ThrowException("src must be closed poly line.");
    Polygon polygon;
    for (const auto& point : polyLine.GetPoints())
        polygon.outer().emplace_back(point.x, point.y);
    boost::geometry::correct(polygon);
    return polygon;
}

/// Every outline turns its inside over: material becomes a hole, a hole an island.
Polygons ToPolygons(const std::vector<qd2dPolyLine<double>>& polyLines)
{
    Polygons polygons;
    for (const qd2dPolyLine<double>& polyLine : polyLines)
    {
        Polygons combined;
        boost::geometry::sym_difference(polygons, ToPolygon(polyLine), combined);
        polygons = std::move(combined);
    }
    return polygons;
}

void AppendRing(const Polygon::ring_type& ring, std::vector<qd2dPolyLine<double>>& polyLines)
{
    qd2dPolyLine<double> polyLine;
    for (const BoostPoint& point : ring)
        polyLine.AddPoint({point.x(), point.y()});
    if (polyLine.GetPoints().size() < 3)
        return;
    polyLine.Close();
    polyLines.push_back(std::move(polyLine));
}

std::vector<qd2dPolyLine<double>> ToPolyLines(const Polygons& polygons)
{
    std::vector<qd2dPolyLine<double>> polyLines;
    for (const Polygon& polygon : polygons)
    {
        AppendRing(polygon.outer(), polyLines);
        for (const auto& hole : polygon.inners())
            AppendRing(hole, polyLines);
    }
    return polyLines;
}

Polygons Apply(const Polygons& first, const Polygons& second, BooleanOperationType operation)
{
    Polygons result;
    switch (operation)
    {
    case BooleanOperationType::Intersection:
        boost::geometry::intersection(first, second, result);
        return result;
    case BooleanOperationType::SymmetricDifference:
        boost::geometry::difference(first, second, result);
        boost::geometry::difference(second, first, result); // appends
        return result;
    case BooleanOperationType::Difference:
        boost::geometry::difference(first, second, result);
        return result;
    case BooleanOperationType::Union:
        boost::geometry::union_(first, second, result);
        return result;
    }
    misc::ThrowException("Operation is not defined.");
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
try
{
    return ToPolyLines(Apply(ToPolygons(first), ToPolygons(second), operation));
}
catch (const misc::qdException&)
{
    throw;
}
catch (const std::exception& exception)
{
    misc::ThrowException(("Exception from boost::geometry: " + boost::diagnostic_information(exception)).c_str());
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
