#include "geometry2d/shaping/qdGeometryTypeConverter.h"

#include "geometry2d/qd2dArc.h"
#include "geometry2d/qd2dPoint.h"

namespace cadcam::qdGeometryTypeConverter
{
namespace
{
qdTPoint2d<float> ToFloat(const qdTPoint2d<double>& point)
{
    return static_cast<qdTPoint2d<float>>(point);
}

template <class Kind>
qd2dContour<float>::Element ToElement(Kind converted)
{
    return misc::MakeAutoPointer<Kind>(std::move(converted));
}
} // namespace

qd2dContour<float>::Element Convert(const qd2dGeometry<double>& geometry)
{
    return misc::Visit(
        geometry, &qd2dGeometry<double>::AcceptVisitor,
        [](const qd2dPolyLine<double>& polyLine) { return ToElement(ConvertPolyLine<float>(polyLine)); },
        [](const qd2dContour<double>& contour) { return ToElement(Convert(contour)); },
        [](const qd2dArc<double>& arc)
        {
            return ToElement(qd2dArc<float>(ToFloat(arc.GetCenter()), static_cast<float>(arc.GetRadius()),
                static_cast<float>(arc.GetStartAngle()), static_cast<float>(arc.GetSweepAngle()),
                ToFloat(arc.GetStartPoint()), ToFloat(arc.GetEndPoint())));
        },
        [](const qd2dLine<double>& line)
        { return ToElement(qd2dLine<float>(ToFloat(line.GetStartPoint()), ToFloat(line.GetEndPoint()))); },
        [](const qd2dPoint<double>& point) { return ToElement(qd2dPoint<float>(ToFloat(point.GetPoint()))); });
}

qd2dContour<float> Convert(const qd2dContour<double>& contour)
{
    qd2dContour<float> converted;
    for (const auto& element : contour.GetElements())
        converted.AddGeometry(Convert(*element));
    return converted;
}

template <class T, class U>
qd2dPolyLine<T> ConvertPolyLine(const qd2dPolyLine<U>& polyLine)
{
    qd2dPolyLine<T> converted;
    for (const auto& point : polyLine.GetPoints())
        converted.AddPoint(static_cast<qdTPoint2d<T>>(point));
    if (converted.GetPoints().size() > 1 && polyLine.IsClosed())
        converted.Close();
    return converted;
}

template qd2dPolyLine<float> ConvertPolyLine(const qd2dPolyLine<double>&);
template qd2dPolyLine<double> ConvertPolyLine(const qd2dPolyLine<float>&);
} // namespace cadcam::qdGeometryTypeConverter
