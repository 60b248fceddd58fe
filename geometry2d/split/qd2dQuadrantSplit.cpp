#include "geometry2d/split/qd2dQuadrantSplit.h"

#include "geometry2d/measure/qdScaleCalculator.h"
#include "geometry2d/qd2dArc.h"
#include "geometry2d/qd2dLine.h"
#include "geometry2d/qd2dPoint.h"
#include "qdverifiermath/MATH.h"
#include "qdverifiermath/qdvReal.h"

#include <algorithm>
#include <cmath>

namespace cadcam
{
namespace
{
template <class T>
class SplitterVisitor : public qd2dGeometryConstVisitorParam<T>
{
public:
    explicit SplitterVisitor(T tolerance) : m_tolerance(tolerance) {}
    using qd2dGeometryConstVisitorParam<T>::Visit;

    void Visit(const qd2dLine<T>& line) override { Append(line); }
    void Visit(const qd2dPoint<T>& point) override { Append(point); }
    void Visit(const qd2dArc<T>& arc) override
    {
        for (const qd2dArc<T>& piece : SplitArcAtQuadrants(arc, m_tolerance))
            Append(piece);
    }

    qd2dContour<T> pieces;

private:
    template <class Geometry>
    void Append(const Geometry& geometry)
    {
        pieces.AddGeometry(misc::MakeAutoPointer<Geometry>(geometry));
    }

    T m_tolerance;
};
} // namespace

template <class T>
std::vector<qd2dArc<T>> SplitArcAtAngles(const qd2dArc<T>& arc, std::type_identity_t<T> first,
    std::type_identity_t<T> step, std::type_identity_t<T> tolerance)
{
    constexpr T kSameAngle = Verifier::Math::Epsilon<T>();
    const T direction = arc.GetSweepAngle() < 0 ? T(-1) : T(1);
    const T start = arc.GetStartAngle() * direction; // runs upwards from here
    const T end = start + std::abs(arc.GetSweepAngle());
    first *= direction;

    std::vector<qd2dArc<T>> pieces;
    qd2dArc<T> rest = arc;
    T restStart = start;
    for (T angle = first + step * std::floor((start - first) / step); angle < end - kSameAngle; angle += step)
    {
        const T toEnd = std::min(angle - start, end - angle);
        const T chord = 2 * arc.GetRadius() * MATH::SinDeg(toEnd / 2);
        if (angle <= start + kSameAngle || !(std::abs(chord) > tolerance))
            continue;
        auto [piece, behind] = rest.SplitAt((angle - restStart) * direction, arc.GetPointAtAngle(angle * direction));
        pieces.push_back(piece);
        rest = behind;
        restStart = angle;
    }
    pieces.push_back(rest);
    return pieces;
}

template <class T>
qd2dContour<T> SplitContour(const qd2dContour<T>& contour, std::type_identity_t<T> tolerance)
{
    SplitterVisitor<T> splitter(tolerance);
    for (const auto& element : contour.GetElements())
        element->AcceptVisitor(splitter);
    return std::move(splitter.pieces);
}

template <class T>
qd2dContour<T> SplitContour(const qd2dContour<T>& contour)
{
    return SplitContour(contour, Verifier::Math::Epsilon<T>() * qdScaleCalculator<T>::GetScale(contour));
}

template std::vector<qd2dArc<float>> SplitArcAtAngles(const qd2dArc<float>&, float, float, float);
template std::vector<qd2dArc<double>> SplitArcAtAngles(const qd2dArc<double>&, double, double, double);
template qd2dContour<float> SplitContour(const qd2dContour<float>&, float);
template qd2dContour<double> SplitContour(const qd2dContour<double>&, double);
template qd2dContour<float> SplitContour(const qd2dContour<float>&);
template qd2dContour<double> SplitContour(const qd2dContour<double>&);
} // namespace cadcam
