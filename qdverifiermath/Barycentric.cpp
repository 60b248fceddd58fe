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

struct ExactPoint
{
    explicit ExactPoint(const Point& p) : x(p.x), y(p.y) {}
    ExactPoint(const Exact& x, const Exact& y) : x(x), y(y) {}

    ExactPoint operator-(const ExactPoint& other) const { return {x - other.x, y - other.y}; }

    Exact x;
    Exact y;
};

Exact Cross(const ExactPoint& a, const ExactPoint& b)
{
    return a.x * b.y - a.y * b.x;
}

/// The exact type takes only finite numbers.
bool AreFinite(std::initializer_list<float> values)
{
    return std::all_of(values.begin(), values.end(), [](float value) { return std::isfinite(value); });
}

bool GetExactCoordinates(
    const Point& p, const Point& a, const Point& b, const Point& c, float& wa, float& wb, float& wc)
{
    const ExactPoint origin(a);
    const ExactPoint e1 = ExactPoint(b) - origin;
    const ExactPoint e2 = ExactPoint(c) - origin;
    const ExactPoint d = ExactPoint(p) - origin;
    const Exact determinant = Cross(e1, e2);
    if (determinant == 0)
        return false;
    const Exact exactB = Cross(d, e2) / determinant;
    const Exact exactC = Cross(e1, d) / determinant;
    wa = static_cast<float>(Exact(1 - exactB - exactC));
    wb = static_cast<float>(exactB);
    wc = static_cast<float>(exactC);
    return true;
}
} // namespace

bool GetBarycentricCoordinates2d(
    const Point& p, const Point& a, const Point& b, const Point& c, float& wa, float& wb, float& wc)
{
    constexpr float kSmallestDeterminant = 1e-4f;
    const Point e1 = b - a;
    const Point e2 = c - a;
    const Point d = p - a;
    const float determinant = e1.x * e2.y - e2.x * e1.y;
    if (!(std::abs(determinant) > kSmallestDeterminant))
        return AreFinite({p.x, p.y, a.x, a.y, b.x, b.y, c.x, c.y}) && GetExactCoordinates(p, a, b, c, wa, wb, wc);

    const float inverse = 1 / determinant;
    wb = (d.x * e2.y - d.y * e2.x) * inverse;
    wc = (d.y * e1.x - d.x * e1.y) * inverse;
    wa = 1 - wb - wc;
    return true;
}

float InterpolateBarycentric(float q0, float q1, float q2, float w0, float w1, float w2)
{
    constexpr float kNearlyEqual = 1e-4f;
    const float smallestDifference = std::min({std::abs(q0 - q1), std::abs(q0 - q2), std::abs(q1 - q2)});
    const float largest = std::max({std::abs(q0), std::abs(q1), std::abs(q2)});
    if (largest * kNearlyEqual <= smallestDifference || !AreFinite({q0, q1, q2, w0, w1, w2}))
        return q0 * w0 + q1 * w1 + q2 * w2;
    return static_cast<float>(Exact(Exact(q0) * w0 + Exact(q1) * w1 + Exact(q2) * w2));
}
} // namespace MATH
