/*
 * Cuts arcs at a first angle and at regular steps from it, and passes other elements through
 * uncut. SplitAtAngles flattens a geometry and hands its arcs to SplitArcAtAngles; SplitContour
 * adds a tolerance that grows with the scale of the contour.
 */
#include "geometry2d/split/qd2dQuadrantSplit.h"

#include "geometry2d/measure/qdScaleCalculator.h"
#include "geometry2d/qd2dArc.h"
#include "geometry2d/shaping/qd2dContourFlattener.h"
#include "qdverifiermath/MATH.h"
#include "qdverifiermath/qdvReal.h"

#include <algorithm>
#include <cmath>

namespace cadcam
{
template <class T>
std::vector<qd2dArc<T>> SplitArcAtAngles(const qd2dArc<T>& arc, std::type_identity_t<T> first,
    std::type_identity_t<T> step, std::type_identity_t<T> tolerance)
{
    constexpr T kSameAngle = Verifier::Math::Epsilon<T>();
    // Clockwise arcs are mirrored by negating their angles, so that the loop runs upwards for both
    // directions. A sweep of -150 from 100 becomes the range -100 to 50; with first 90 and step
    // 180 the loop skips -270 and cuts at -90, which is 90 on the arc.
    const T direction = arc.GetSweepAngle() < 0 ? T(-1) : T(1);
    const T start = arc.GetStartAngle() * direction; // runs upwards from here
    const T end = start + std::abs(arc.GetSweepAngle());
    first *= direction;

    std::vector<qd2dArc<T>> pieces;
    qd2dArc<T> rest = arc;
    T restStart = start;
    // Begins at the last cut angle not above the start. The step must be positive, or the loop
    // would not advance.
    for (T angle = first + step * std::floor((start - first) / step); angle < end - kSameAngle; angle += step)
    {
        const T toEnd = std::min(angle - start, end - angle);
        // The straight distance from the cut to the nearer end, as the tolerance is a length and
        // not an angle: 60 degrees at radius 10 give 10.
        const T chord = 2 * arc.GetRadius() * MATH::SinDeg(toEnd / 2);
        if (angle <= start + kSameAngle || !(std::abs(chord) > tolerance))
            continue;
        auto [piece, behind] = rest.SplitAt((angle - restStart) * direction, arc.GetPointAtAngle(angle * direction));
        pieces.push_back(piece);
        rest = behind;
        restStart = angle;
    }
    // Without a cut this is the whole arc, so the result is never empty.
    pieces.push_back(rest);
    return pieces;
}

template <class T>
qd2dContour<T> SplitAtAngles(const qd2dGeometry<T>& geometry, std::type_identity_t<T> first,
    std::type_identity_t<T> step, std::type_identity_t<T> tolerance)
{
    qd2dContour<T> pieces;
    const qd2dContour<T> elements = qd2dContourFlattener<T>::Flatten(geometry);
    for (const auto& element : elements.GetElements())
        if (const auto* const arc = dynamic_cast<const qd2dArc<T>*>(element.Get()))
            for (const qd2dArc<T>& piece : SplitArcAtAngles(*arc, first, step, tolerance))
                pieces.AddGeometry(misc::MakeAutoPointer<qd2dArc<T>>(piece));
        else
            pieces.AddGeometry(element);
    return pieces;
}

template <class T>
qd2dContour<T> SplitContour(const qd2dContour<T>& contour)
{
    return SplitContour(contour, Verifier::Math::Epsilon<T>() * qdScaleCalculator<T>::GetScale(contour));
}

template std::vector<qd2dArc<float>> SplitArcAtAngles(const qd2dArc<float>&, float, float, float);
template std::vector<qd2dArc<double>> SplitArcAtAngles(const qd2dArc<double>&, double, double, double);
template qd2dContour<float> SplitAtAngles(const qd2dGeometry<float>&, float, float, float);
template qd2dContour<double> SplitAtAngles(const qd2dGeometry<double>&, double, double, double);
template qd2dContour<float> SplitContour(const qd2dContour<float>&);
template qd2dContour<double> SplitContour(const qd2dContour<double>&);
} // namespace cadcam
