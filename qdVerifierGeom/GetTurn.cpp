#include "qdVerifierGeom/GetTurn.h"

#include <boost/multiprecision/cpp_int.hpp>

#include <cmath>

namespace Verifier::geom
{
namespace
{
using Point = cadcam::qdTPoint2d<double>;

int GetExactTurn(const Point& a, const Point& b, const Point& c)
{
    using Exact = boost::multiprecision::cpp_rational;
    const Exact x(c.x);
    const Exact y(c.y);
    return Exact((a.x - x) * (b.y - y)).compare(Exact((a.y - y) * (b.x - x)));
}
} // namespace

int GetTurn(const Point& a, const Point& b, const Point& c)
{
    if (a == c || b == c || (a.x == c.x && b.x == c.x) || (a.y == c.y && b.y == c.y))
        return 0; // the common cases
    const double left = (a.x - c.x) * (b.y - c.y);
    const double right = (a.y - c.y) * (b.x - c.x);
    constexpr double kLargestError = 4e-16; // of the difference, as a part of the two products' sizes
    constexpr double kSmallest = 1e-290;    // below it, digits are lost
    const double size = std::abs(left) + std::abs(right);
    if (size > kSmallest && std::abs(left - right) > kLargestError * size)
        return left > right ? 1 : -1;
    return std::isfinite(a.x + a.y + b.x + b.y + c.x + c.y) ? GetExactTurn(a, b, c) : 0;
}
} // namespace Verifier::geom
