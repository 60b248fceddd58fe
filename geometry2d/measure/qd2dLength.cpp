/*
 * Compares lengths with a limit, adding up the pieces of polylines and contours only until the
 * answer is settled. Stopping early relies on lengths not being negative: no later piece can bring
 * the sum back under the limit.
 */
#include "geometry2d/measure/qd2dLength.h"

#include <cmath>

namespace cadcam
{
namespace
{
/// Measures the elements one by one until they are longer than the limit.
bool IsLonger(const auto& elements, auto limit)
{
    decltype(limit) length = 0;
    for (const auto& element : elements)
    {
        length += element->GetLength();
        if (length > limit)
            return true;
    }
    return false;
}
} // namespace

// Overloads go by static type: a polyline passed as a qd2dGeometry comes here and is measured
// whole.
template <class T>
bool IsZeroLength(const qd2dGeometry<T>& geometry, std::type_identity_t<T> tolerance)
{
    return geometry.GetLength() <= tolerance;
}

template <class T>
bool IsZeroLength(const qd2dPolyLine<T>& polyLine, std::type_identity_t<T> tolerance)
{
    T length = 0;
    // With a tolerance of 1 and lines of 0.6, the third is no longer measured.
    for (auto line = polyLine.BeginLines(); line != polyLine.EndLines() && length <= tolerance; ++line)
        length += (*line).GetLength();
    return length <= tolerance;
}

template <class T>
bool IsZeroLength(const qd2dContour<T>& contour, std::type_identity_t<T> tolerance)
{
    return !IsLonger(contour.GetElements(), tolerance);
}

template <class T>
bool IsNegligible(const qd2dArc<T>& arc, std::type_identity_t<T> tolerance)
{
    // Sweep is tested separately: with a tolerance of 0.01, 0.005 degrees is negligible even at
    // radius 10000, where the arc is about 0.87 long.
    return arc.GetRadius() <= tolerance || std::abs(arc.GetSweepAngle()) <= tolerance || arc.GetLength() <= tolerance;
}

bool IsLongerThan(const qd2dContour<double>& contour, double length, double tolerance)
{
    return IsLonger(contour.GetElements(), length + tolerance);
}

template bool IsNegligible(const qd2dArc<float>&, float);
template bool IsNegligible(const qd2dArc<double>&, double);
template bool IsZeroLength(const qd2dGeometry<float>&, float);
template bool IsZeroLength(const qd2dGeometry<double>&, double);
template bool IsZeroLength(const qd2dPolyLine<float>&, float);
template bool IsZeroLength(const qd2dPolyLine<double>&, double);
template bool IsZeroLength(const qd2dContour<float>&, float);
template bool IsZeroLength(const qd2dContour<double>&, double);
} // namespace cadcam
