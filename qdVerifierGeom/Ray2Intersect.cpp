/*
 * Intersects two rays by cross products and, when they are parallel, checks whether they share a
 * line and which way they run along it.
 */
#include "qdVerifierGeom/Ray2Intersect.h"

#include "qdverifiermath/qdvReal.h"

#include <cmath>

namespace Verifier::geom
{
namespace
{
int IntersectCollinear(Ray2Query& query, const math::TVector2<float>& way)
{
    query.distanceA = Dot(query.directionA, way);
    query.distanceB = 0;
    // The origin of B lies on ray A, so the common part starts there.
    if (query.distanceA >= 0)
        return kRaysOverlap;
    if (!(Dot(query.directionA, query.directionB) > 0))
        return 0; // they look away from each other
    query.distanceA = 0;
    query.distanceB = -Dot(query.directionB, way);
    return kRaysOverlap;
}
} // namespace

int Ray2Intersect(Ray2Query& query, float dotThreshold)
{
    math::Check(dotThreshold >= 0, "dotThreshold >= 0");
    const math::TVector2<float> way = query.originB - query.originA;
    const float sine = Cross(query.directionA, query.directionB);
    if (std::abs(sine) > dotThreshold)
    {
        // Follows from way = distanceA * directionA - distanceB * directionB: crossing it with one
        // direction removes that term.
        query.distanceA = Cross(way, query.directionB) / sine;
        query.distanceB = Cross(way, query.directionA) / sine;
        return query.distanceA >= 0 && query.distanceB >= 0 ? 1 : 0;
    }

    const float distance = Length(way);
    // Nearly equal origins have no usable direction between them and count as lying on one line.
    if (distance >= Math::Epsilon() && std::abs(Cross(way / distance, query.directionA)) > dotThreshold)
        return 0;
    return IntersectCollinear(query, way);
}
} // namespace Verifier::geom
