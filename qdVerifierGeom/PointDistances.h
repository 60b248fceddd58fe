#pragma once

#include "qdVerifierGeom/TAlignedBox2.h"
#include "qdverifiermath/TVector3.h"

#include <array>

namespace Verifier::geom
{
struct PointAlignedBox2Query
{
    math::TVector2<double> point;
    TAlignedBox2<double> box;

    math::TVector2<double> closest; ///< the result: the point itself when it lies inside
};

double SquaredDistancePointAlignedBox2(PointAlignedBox2Query& query);

struct PointTriangle3Query
{
    math::TVector3<float> point;
    std::array<math::TVector3<float>, 3> triangle;

    math::TVector3<float> closest;      ///< the result
    std::array<float, 3> barycentric{}; ///< the weights of the corners in it
};

float SquaredDistancePointTriangle3(PointTriangle3Query& query);
} // namespace Verifier::geom
