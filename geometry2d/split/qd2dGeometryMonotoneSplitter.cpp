#include "geometry2d/split/qd2dGeometryMonotoneSplitter.h"

#include "geometry2d/measure/qdScaleCalculator.h"
#include "geometry2d/shaping/qdArcCreation.h"
#include "geometry2d/split/qd2dQuadrantSplit.h"

namespace cadcam
{
namespace
{
/// Cuts arcs at an angle and at its opposite.
qd2dContour<double> SplitAtExtremes(const qd2dGeometry<double>& geometry, double extremeAngle)
{
    constexpr double kSliver = 1e-12; // of the size: no piece of its own
    qd2dContour<double> pieces =
        SplitAtAngles(geometry, extremeAngle, 180, kSliver * qdScaleCalculator<double>::GetScale(geometry));
    pieces.GetElements().remove_if([](const auto& piece) { return IsArc(*piece) && piece->GetLength() == 0; });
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
