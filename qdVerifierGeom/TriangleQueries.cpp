/*
 * Tests a triangle against an oriented box and against a ray. The box test treats both as convex
 * sets of corners and looks for their nearest points; the ray test solves for the hit directly
 * with triple products.
 */
#include "qdVerifierGeom/TriangleQueries.h"

#include "qdVerifierGeom/ConvexDistance.h"
#include "qdverifiermath/qdvReal.h"

#include <cmath>

namespace Verifier::geom
{
bool TestTriangleBoxOverlap(const Triangle<float>& triangle, const TBox3<float>& box)
{
    using Vector = math::TVector3<double>;
    constexpr double kTouching = 1e-9; // what rounding leaves between them
    std::array<math::TVector3<float>, 8> corners;
    box.GetCorners(corners, CornerOrder::TwoQuads);
    const std::vector<Vector> boxCorners(corners.begin(), corners.end());
    const std::array triangleCorners{Vector(triangle[0]), Vector(triangle[1]), Vector(triangle[2])};
    return FindNearestOfConvex(triangleCorners, boxCorners, kTouching).has_value();
}

template <class T>
bool RayHitsTriangle(const math::TVector3<T>& origin, const math::TVector3<T>& direction, const Triangle<T>& triangle)
{
    constexpr T kEpsilon = Math::Epsilon<T>();
    const math::TVector3<T> side1 = triangle[1] - triangle[0];
    const math::TVector3<T> side2 = triangle[2] - triangle[0];
    const math::TVector3<T> toOrigin = origin - triangle[0];
    const math::TVector3<T> normal = Cross(side1, side2);
    const T determinant = Dot(direction, normal);
    // Zero for rays along the triangle's plane and for triangles without area; both count as
    // misses.
    if (std::abs(determinant) <= kEpsilon)
        return false;

    // The hit lies at triangle[0] + (u * side1 + v * side2) / size.
    const T sign = determinant < 0 ? T(-1) : T(1);
    // The three results below stay multiplied by this, which avoids a division, and the sign makes
    // hits from either side alike.
    const T size = std::abs(determinant);
    const T u = sign * Dot(direction, Cross(toOrigin, side2));
    const T v = sign * Dot(direction, Cross(side1, toOrigin));
    const T distance = -sign * Dot(normal, toOrigin);
    // For the corners (0, 0, 0), (1, 0, 0), (0, 1, 0) and a ray from (0.25, 0.25, 1) along (0, 0,
    // -1), u and v are 0.25, size and distance 1: a hit.
    return u >= -kEpsilon && v >= -kEpsilon && u + v <= size + kEpsilon && distance >= -kEpsilon;
}

template bool RayHitsTriangle(const math::TVector3<float>&, const math::TVector3<float>&, const Triangle<float>&);
template bool RayHitsTriangle(const math::TVector3<double>&, const math::TVector3<double>&, const Triangle<double>&);
} // namespace Verifier::geom
