#pragma once

#include "qdVerifierGeom/CornerOrder.h"
#include "qdverifiermath/TVector2.h"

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
} // namespace Verifier::geom
