#include "geometry2d/split/qd2dGeometryMonotoneSplitter.h"

#include "geometry2d/qd2dArc.h"
#include "geometry2d/shaping/qd2dContourFlattener.h"
#include "geometry2d/split/qd2dQuadrantSplit.h"

namespace cadcam
{
namespace
{
/// Cuts arcs at an angle and at its opposite.
qd2dContour<double> SplitAtExtremes(const qd2dGeometry<double>& geometry, double extremeAngle)
{
    constexpr double kSliver = 1e-12; // of the radius: no piece of its own
    const qd2dContour<double> elements = qd2dContourFlattener<double>::Flatten(geometry);
    qd2dContour<double> pieces;
    for (const auto& element : elements.GetElements())
    {
        const auto* const arc = dynamic_cast<const qd2dArc<double>*>(element.Get());
        if (!arc)
            pieces.AddGeometry(element);
        else if (arc->GetSweepAngle() != 0)
            for (const qd2dArc<double>& piece : SplitArcAtAngles(*arc, extremeAngle, 180, kSliver * arc->GetRadius()))
                pieces.AddGeometry(misc::MakeAutoPointer<qd2dArc<double>>(piece));
    }
    return pieces;
}
} // namespace

qd2dContour<double> qd2dGeometryYMonotoneSplitter<double>::Split(const qd2dGeometry<double>& geometry)
{
    return SplitAtExtremes(geometry, 90);
}

qd2dContour<double> qd2dGeometryXMonotoneSplitter<double>::Split(const qd2dGeometry<double>& geometry)
{
    return SplitAtExtremes(geometry, 0);
}
} // namespace cadcam
