#include "qdVerifierGeom/PointDistances.h"

#include "qdVerifierGeom/ConvexDistance.h"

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

float SquaredDistancePointTriangle3(PointTriangle3Query& query)
{
    using Vector = math::TVector3<double>;
    const auto& [a, b, c] = query.triangle;
    const std::array corners{Vector(a), Vector(b), Vector(c)};
    const std::array point{Vector(query.point)};
    const NearestOfConvex nearest = *FindNearestOfConvex(corners, point, std::numeric_limits<double>::infinity());
    query.closest = math::TVector3<float>(nearest.GetPoint<double>(corners));
    query.barycentric = {};
    for (const auto& [corner, share] : nearest.shares)
        query.barycentric[corner] += static_cast<float>(share);
    return static_cast<float>(nearest.distance * nearest.distance);
}
} // namespace Verifier::geom
