#include "qdVerifierGeom/TriangleQueries.h"

#include "qdverifiermath/qdvReal.h"

#include <algorithm>
#include <cmath>

namespace Verifier::geom
{
/// They are apart when they are so in the direction of one of the box's axes, of the triangle's normal, or of a vector
/// that is perpendicular to an axis and to a side.
bool TestTriangleBoxOverlap(const Triangle<float>& triangle, const TBox3<float>& box)
{
    using Vector = math::TVector3<float>;
    const math::TMatrix3<float> toBox = box.rotation.GetTransposed();
    const Vector corners[] = {
        toBox * (triangle[0] - box.center), toBox * (triangle[1] - box.center), toBox * (triangle[2] - box.center)};

    const auto areApartAlong = [&](const Vector& direction)
    {
        const auto [low, high] =
            std::minmax({Dot(direction, corners[0]), Dot(direction, corners[1]), Dot(direction, corners[2])});
        const float reach = Dot(box.extent, {std::abs(direction.x), std::abs(direction.y), std::abs(direction.z)});
        return low > reach || high < -reach;
    };

    const Vector axes[] = {{1, 0, 0}, {0, 1, 0}, {0, 0, 1}};
    const Vector sides[] = {corners[1] - corners[0], corners[2] - corners[0], corners[2] - corners[1]};
    if (std::ranges::any_of(axes, areApartAlong) || areApartAlong(Cross(sides[0], sides[1])))
        return false;
    for (const Vector& side : sides)
        for (const Vector& axis : axes)
            if (areApartAlong(Cross(side, axis)))
                return false;
    return true;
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
    if (std::abs(determinant) <= kEpsilon)
        return false;

    // The hit lies at triangle[0] + (u * side1 + v * side2) / size.
    const T sign = determinant < 0 ? T(-1) : T(1);
    const T size = std::abs(determinant);
    const T u = sign * Dot(direction, Cross(toOrigin, side2));
    const T v = sign * Dot(direction, Cross(side1, toOrigin));
    const T distance = -sign * Dot(normal, toOrigin);
    return u >= -kEpsilon && v >= -kEpsilon && u + v <= size + kEpsilon && distance >= -kEpsilon;
}

template bool RayHitsTriangle(const math::TVector3<float>&, const math::TVector3<float>&, const Triangle<float>&);
template bool RayHitsTriangle(const math::TVector3<double>&, const math::TVector3<double>&, const Triangle<double>&);
} // namespace Verifier::geom
