#pragma once

#include "qdverifiermath/TVector2.h"

#include <limits>

namespace Verifier::geom
{
/// Two rays in the plane. Their directions have length 1.
struct Ray2Query
{
    math::TVector2<float> originA;
    math::TVector2<float> directionA;
    math::TVector2<float> originB;
    math::TVector2<float> directionB;

    float distanceA = 0; ///< the results: how far along each ray they meet
    float distanceB = 0;
};

/// What `Ray2Intersect` returns for rays that share a whole stretch.
inline constexpr int kRaysOverlap = std::numeric_limits<int>::max();

/// The number of points that the rays have in common: 0, 1 or `kRaysOverlap`. Directions count as parallel when the
/// sine of the angle between them doesn't exceed the threshold.
int Ray2Intersect(Ray2Query& query, float dotThreshold);
} // namespace Verifier::geom
