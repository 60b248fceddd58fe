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

class qd2dGeometryTypeConvVisitor : public qd2dGeometryConstVisitor<double>
{
public:
    void Visit(const qd2dPolyLine<double>& polyLine) override { Keep(ConvertPolyLine<float>(polyLine)); }
    void Visit(const qd2dContour<double>& contour) override { Keep(Convert(contour)); }
    void Visit(const qd2dArc<double>& arc) override
    {
        Keep(qd2dArc<float>(ToFloat(arc.GetCenter()), static_cast<float>(arc.GetRadius()),
            static_cast<float>(arc.GetStartAngle()), static_cast<float>(arc.GetSweepAngle()),
            ToFloat(arc.GetStartPoint()), ToFloat(arc.GetEndPoint())));
    }
    void Visit(const qd2dLine<double>& line) override
    {
        Keep(qd2dLine<float>(ToFloat(line.GetStartPoint()), ToFloat(line.GetEndPoint())));
    }
    void Visit(const qd2dPoint<double>& point) override { Keep(qd2dPoint<float>(ToFloat(point.GetPoint()))); }

    qd2dContour<float>::Element result;

private:
    template <class Kind>
    void Keep(Kind converted)
    {
        result = misc::MakeAutoPointer<Kind>(std::move(converted));
    }
};
} // namespace

qd2dContour<float>::Element Convert(const qd2dGeometry<double>& geometry)
{
    qd2dGeometryTypeConvVisitor visitor;
    geometry.AcceptVisitor(visitor);
    return visitor.result;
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
