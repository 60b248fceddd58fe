#pragma once

#include "qdVerifierGeom/CornerOrder.h"
#include "qdverifiermath/TVector2.h"
#include "qdverifiermath/TVector3.h"

#include <array>

namespace Verifier::geom
{
/// An axis-aligned box in the plane.
template <class T>
struct TAlignedBox2
{
    math::TVector2<T> min;
    math::TVector2<T> max;

    /// An order that doesn't exist is reported and leaves the corners as they were.
    void GetCorners(std::array<math::TVector2<T>, 4>& corners, CornerOrder order) const
    {
        ListCorners<math::TVector2<T>>(min, max, order, corners);
    }
};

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
