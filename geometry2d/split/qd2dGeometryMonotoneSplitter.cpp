#include "geometry2d/split/qd2dGeometryMonotoneSplitter.h"

#include "geometry2d/qd2dArc.h"
#include "geometry2d/qd2dElementVisitor.h"
#include "geometry2d/qd2dLine.h"
#include "geometry2d/qd2dPoint.h"
#include "geometry2d/qdGeometryCopy.h"
#include "qdverifiermath/MATH.h"

#include <cmath>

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
        if (arc.GetSweepAngle() == 0)
            return;
        qd2dArc<double> rest = arc;
        for (double sweep = GetSweepToExtreme(rest); std::abs(sweep) + kSliver < std::abs(rest.GetSweepAngle());
             sweep = GetSweepToExtreme(rest))
        {
            const auto [piece, remaining] = rest.SplitAt(sweep, rest.GetPointAtAngle(rest.GetStartAngle() + sweep));
            result.AddGeometry(qdGeometryCopy::Copy(piece));
            rest = remaining;
        }
        result.AddGeometry(qdGeometryCopy::Copy(rest));
    }

    void Visit(const qd2dLine<double>& line) override { result.AddGeometry(qdGeometryCopy::Copy(line)); }
    void Visit(const qd2dPoint<double>& point) override { result.AddGeometry(qdGeometryCopy::Copy(point)); }

    qd2dContour<double> result;

private:
    /// Degrees that rounding may leave between an end and an extreme point, and that are no piece of their own.
    static constexpr double kSliver = 1e-10;

    double GetSweepToExtreme(const qd2dArc<double>& arc) const
    {
        const double direction = arc.IsClockwise() ? -1 : 1;
        const double beyondExtreme = FlooredRemainder<double>(direction * (arc.GetStartAngle() - m_extremeAngle), 180);
        const double sweep = 180 - beyondExtreme;
        return direction * (sweep > kSliver ? sweep : sweep + 180);
    }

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
