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
template <class T>
class MonotoneSplitVisitor : public qd2dElementVisitor<T>
{
public:
    explicit MonotoneSplitVisitor(T extremeAngle) : m_extremeAngle(extremeAngle) {}

    void Visit(const qd2dArc<T>& arc) override
    {
        if (arc.GetSweepAngle() == 0)
            return;
        qd2dArc<T> rest = arc;
        for (T sweep = GetSweepToExtreme(rest); std::abs(sweep) + kSliver < std::abs(rest.GetSweepAngle());
             sweep = GetSweepToExtreme(rest))
        {
            const auto [piece, remaining] = rest.SplitAt(sweep, rest.GetPointAtAngle(rest.GetStartAngle() + sweep));
            result.AddGeometry(qdGeometryCopy::Copy(piece));
            rest = remaining;
        }
        result.AddGeometry(qdGeometryCopy::Copy(rest));
    }

    void Visit(const qd2dLine<T>& line) override { result.AddGeometry(qdGeometryCopy::Copy(line)); }
    void Visit(const qd2dPoint<T>& point) override { result.AddGeometry(qdGeometryCopy::Copy(point)); }

    qd2dContour<T> result;

private:
    /// Degrees that rounding may leave between an end and an extreme point, and that are no piece of their own.
    static constexpr T kSliver = std::is_same_v<T, float> ? T(1e-4) : T(1e-10);

    T GetSweepToExtreme(const qd2dArc<T>& arc) const
    {
        const T direction = arc.IsClockwise() ? -1 : 1;
        const T beyondExtreme = FlooredRemainder<T>(direction * (arc.GetStartAngle() - m_extremeAngle), 180);
        const T sweep = 180 - beyondExtreme;
        return direction * (sweep > kSliver ? sweep : sweep + 180);
    }

    T m_extremeAngle;
};

template <class T>
qd2dContour<T> SplitAtExtremes(const qd2dGeometry<T>& geometry, T extremeAngle)
{
    MonotoneSplitVisitor<T> visitor(extremeAngle);
    geometry.AcceptVisitor(visitor);
    return std::move(visitor.result);
}
} // namespace

template <class T>
qd2dContour<T> qd2dGeometryYMonotoneSplitter<T>::Split(const qd2dGeometry<T>& geometry)
{
    return SplitAtExtremes<T>(geometry, 90);
}

template <class T>
qd2dContour<T> qd2dGeometryXMonotoneSplitter<T>::Split(const qd2dGeometry<T>& geometry)
{
    return SplitAtExtremes<T>(geometry, 0);
}

template class qd2dGeometryYMonotoneSplitter<double>;
template class qd2dGeometryXMonotoneSplitter<double>;
} // namespace cadcam
