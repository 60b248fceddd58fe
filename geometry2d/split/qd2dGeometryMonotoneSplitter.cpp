#include "geometry2d/split/qd2dGeometryMonotoneSplitter.h"

#include "geometry2d/qd2dArc.h"
#include "geometry2d/qd2dElementVisitor.h"
#include "geometry2d/qd2dLine.h"
#include "geometry2d/qd2dPoint.h"
#include "geometry2d/qdGeometryCopy.h"
#include "geometry2d/split/qd2dQuadrantSplit.h"

namespace cadcam
{
namespace
{
/// Cuts arcs at an angle and at its opposite.
class MonotoneSplitVisitor : public qd2dElementVisitor<double>
{
public:
    explicit MonotoneSplitVisitor(double extremeAngle) : m_extremeAngle(extremeAngle) {}

    void Visit(const qd2dArc<double>& arc) override
    {
        constexpr double kSliver = 1e-12; // of the radius: no piece of its own
        if (arc.GetSweepAngle() == 0)
            return;
        for (const qd2dArc<double>& piece : SplitArcAtAngles(arc, m_extremeAngle, 180, kSliver * arc.GetRadius()))
            result.AddGeometry(qdGeometryCopy::Copy(piece));
    }

    void Visit(const qd2dLine<double>& line) override { result.AddGeometry(qdGeometryCopy::Copy(line)); }
    void Visit(const qd2dPoint<double>& point) override { result.AddGeometry(qdGeometryCopy::Copy(point)); }

    qd2dContour<double> result;

private:
    double m_extremeAngle;
};

qd2dContour<double> SplitAtExtremes(const qd2dGeometry<double>& geometry, double extremeAngle)
{
    MonotoneSplitVisitor visitor(extremeAngle);
    geometry.AcceptVisitor(visitor);
    return std::move(visitor.result);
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
