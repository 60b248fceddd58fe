#include "geometry2d/split/GetSubGeometry.h"

#include "geometry2d/measure/qdGeometryEvaluator.h"
#include "geometry2d/qd2dArc.h"
#include "geometry2d/qd2dLine.h"

namespace cadcam
{
namespace
{
using Element = qd2dContour<double>::Element;

Element GetPartInEitherDirection(const qd2dGeometry<double>& geometry, const qd2dPlace& from, const qd2dPlace& to)
{
    if (from.parameter <= to.parameter)
        return GetSubGeometry(geometry, from, to);
    const Element part = GetSubGeometry(geometry, to, from);
    part->Reverse();
    return part;
}
} // namespace

Element GetSubGeometry(const qd2dGeometry<double>& geometry, const qd2dPlace& from, const qd2dPlace& to)
{
    qd2dArcOrLineConstVisitor<double> kind;
    geometry.AcceptVisitor(kind);
    if (kind.GetLine())
        return misc::MakeAutoPointer<qd2dLine<double>>(from.point, to.point);

    const qd2dArc<double>& arc = *kind.GetArc();
    const double sweep = arc.GetSweepAngle();
    const qd2dArc<double> beforeEnd = arc.SplitAt(to.parameter * sweep, to.point).first;
    return misc::MakeAutoPointer<qd2dArc<double>>(beforeEnd.SplitAt(from.parameter * sweep, from.point).second);
}

Element GetSubGeometry(const qd2dGeometry<double>& geometry, double from, double to)
{
    using qdGeometryEvaluator::GetPointFromParameter;
    return GetPartInEitherDirection(
        geometry, {from, GetPointFromParameter(geometry, from)}, {to, GetPointFromParameter(geometry, to)});
}

Element GetSubGeometry(
    const qd2dGeometry<double>& geometry, const qdTPoint2d<double>& from, const qdTPoint2d<double>& to)
{
    using qdGeometryEvaluator::GetParameterFromPoint;
    return GetPartInEitherDirection(
        geometry, {GetParameterFromPoint(geometry, from), from}, {GetParameterFromPoint(geometry, to), to});
}
} // namespace cadcam
