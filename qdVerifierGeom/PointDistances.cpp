/*
 * Measures squared distances from a point to a flat box and to a triangle, and leaves the nearest
 * place in the query. The box takes a clamp per axis. For the triangle, weights of the corners are
 * worked out in double, and one helper turns them into a place and keeps the nearest.
 */
#include "qdVerifierGeom/PointDistances.h"

#include <algorithm>
#include <limits>

namespace Verifier::geom
{
double SquaredDistancePointAlignedBox2(PointAlignedBox2Query& query)
{
    const math::TVector2<double>& p = query.point;
    query.closest = {std::min(std::max(p.x, query.box.min.x), query.box.max.x),
        std::min(std::max(p.y, query.box.min.y), query.box.max.y)};
    const math::TVector2<double> way = p - query.closest;
    return Dot(way, way);
}

/// The nearest place lies straight below the point, or else on a side.
float SquaredDistancePointTriangle3(PointTriangle3Query& query)
{
    using Vector = math::TVector3<double>;
    constexpr double kFlat = 1e-14; // a triangle that is hardly more than its sides
    const Vector point(query.point);
    const auto& [a, b, c] = query.triangle;
    const std::array ways{Vector(a) - point, Vector(b) - point, Vector(c) - point};
    double nearest = std::numeric_limits<double>::infinity();
    const auto look = [&](const std::array<double, 3>& shares)
    {
        const Vector way = ways[0] * shares[0] + ways[1] * shares[1] + ways[2] * shares[2];
        // Written so that NaN is turned away too; the results then stay as they were.
        if (!(Dot(way, way) < nearest))
            return;
        nearest = Dot(way, way);
        query.closest = math::TVector3<float>(point + way);
        for (int i = 0; i < 3; ++i)
            query.barycentric[i] = static_cast<float>(shares[i]);
    };
    const Vector first = ways[1] - ways[0];
    const Vector last = ways[2] - ways[0];
    const Vector normal = Cross(first, last);
    const double square = Dot(normal, normal);
    // These sum to `square`, so dividing by it makes them weights. A negative one puts the foot of
    // the point beyond the side opposite that corner.
    const std::array parts{Dot(Cross(ways[1], ways[2]), normal), Dot(Cross(ways[2], ways[0]), normal),
        Dot(Cross(ways[0], ways[1]), normal)};
    if (square > kFlat * Dot(first, first) * Dot(last, last) && std::ranges::min(parts) >= 0)
        look({parts[0] / square, parts[1] / square, parts[2] / square});
    else
        for (int i = 0; i < 3; ++i)
        {
            const Vector side = ways[(i + 1) % 3] - ways[i];
            const double length = Dot(side, side);
            std::array<double, 3> shares{};
            // With the ends at 0 and 4 and the point above 1, this is 4 / 16 = 0.25. A side
            // without length falls back to its first corner.
            shares[(i + 1) % 3] = length > 0 ? std::clamp(-Dot(ways[i], side) / length, 0.0, 1.0) : 0;
            shares[i] = 1 - shares[(i + 1) % 3];
            look(shares);
        }
    return static_cast<float>(nearest);
}
} // namespace Verifier::geom
