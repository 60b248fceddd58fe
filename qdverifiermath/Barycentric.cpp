/*
 * Finds the weights of a triangle's corners for a point and blends corner values with such
 * weights. Both jobs use float arithmetic where it is precise enough, and otherwise rational
 * numbers, which lose nothing until the result is rounded to float.
 */
#include "qdverifiermath/Barycentric.h"

#include <boost/multiprecision/cpp_int.hpp>

#include <algorithm>
#include <cmath>

namespace MATH
{
namespace
{
using Point = cadcam::qdTPoint2d<float>;
using Exact = boost::multiprecision::cpp_rational;

/// The exact type takes only finite numbers.
bool AreFinite(std::initializer_list<float> values)
{
    return std::all_of(values.begin(), values.end(), [](float value) { return std::isfinite(value); });
}

/// Computes with numbers of the type; false when the corners span no more than the smallest determinant.
template <class T>
bool GetCoordinates(const Point& p, const Point& a, const Point& b, const Point& c, const T& smallestDeterminant,
    float& wa, float& wb, float& wc)
{
    using TypedPoint = cadcam::qdTPoint2d<T>;
    const TypedPoint origin(a);
    const TypedPoint e1 = TypedPoint(b) - origin;
    const TypedPoint e2 = TypedPoint(c) - origin;
    const TypedPoint d = TypedPoint(p) - origin;
    const T determinant = Cross(e1, e2);
    using std::abs;
    // Negated so that a NaN determinant fails too. No weight has been assigned yet, so the exact
    // attempt can follow a failed float one.
    if (!(abs(determinant) > smallestDeterminant))
        return false;
    // With a (0, 0), b (4, 0), c (0, 4) and p (1, 1) the determinant is 16, both shares are 4 / 16
    // = 0.25 and wa is 0.5.
    const T shareB = Cross(d, e2) / determinant;
    const T shareC = Cross(e1, d) / determinant;
    wa = static_cast<float>(T(1 - shareB - shareC));
    wb = static_cast<float>(shareB);
    wc = static_cast<float>(shareC);
    return true;
}
} // namespace

bool GetBarycentricCoordinates2d(
    const Point& p, const Point& a, const Point& b, const Point& c, float& wa, float& wb, float& wc)
{
    constexpr float kSmallestDeterminant = 1e-4f;
    return GetCoordinates(p, a, b, c, kSmallestDeterminant, wa, wb, wc) ||
           (AreFinite({p.x, p.y, a.x, a.y, b.x, b.y, c.x, c.y}) && GetCoordinates<Exact>(p, a, b, c, 0, wa, wb, wc));
}

float InterpolateBarycentric(float q0, float q1, float q2, float w0, float w1, float w2)
{
    constexpr float kNearlyEqual = 1e-4f;
    const float smallestDifference = std::min({std::abs(q0 - q1), std::abs(q0 - q2), std::abs(q1 - q2)});
    const float largest = std::max({std::abs(q0), std::abs(q1), std::abs(q2)});
    // For 1000, 1000.05 and 2000 the smallest difference, 0.05, is below 2000 · 1e-4 = 0.2, so the
    // sum is computed exactly.
    if (largest * kNearlyEqual <= smallestDifference || !AreFinite({q0, q1, q2, w0, w1, w2}))
        return q0 * w0 + q1 * w1 + q2 * w2;
    return static_cast<float>(Exact(Exact(q0) * w0 + Exact(q1) * w1 + Exact(q2) * w2));
}
} // namespace MATH
