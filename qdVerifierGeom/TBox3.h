#pragma once

#include "qdVerifierGeom/TAlignedBox3.h"
#include "qdverifiermath/Range.h"
#include "qdverifiermath/TMatrix3.h"
#include "qdverifiermath/TVector3.h"

#include <utility>

namespace Verifier::geom
{
/// An oriented box: the points `center + rotation * u` with |u| within the extent on each axis. The default box is
/// empty: a point at the origin.
template <class T>
struct TBox3
{
    using Vector = math::TVector3<T>;

    Vector center;
    Vector extent;              ///< half sizes, never negative
    math::TMatrix3<T> rotation; ///< the columns are the axes of the box

    /// An order that doesn't exist is reported and leaves the corners as they were.
    void GetCorners(std::array<Vector, 8>& corners, CornerOrder order) const;

    friend constexpr bool operator==(const TBox3&, const TBox3&) = default;
};

/// Turns an aligned box about its own centre; the empty oriented box for one that isn't valid.
TBox3<float> OrientedBoxFromAlignedBox(const TAlignedBox3<float>& box, const math::TMatrix3<float>& rotation = {});

/// The bounds of an oriented box.
TAlignedBox3<float> AlignedBoxOfOrientedBox(const TBox3<float>& box);

/// The bounds of what an aligned and an oriented box have in common; not valid when that is nothing.
TAlignedBox3<float> ClipAlignedBoxByOrientedBox(const TAlignedBox3<float>& box, const TBox3<float>& orientedBox);

/// Between which heights an oriented box lies in an upright column; empty when it misses that.
Range<float> OrientedBoxColumnExtent(const TBox3<float>& orientedBox, const TAlignedBox3<float>& column);

/// Whether the boxes overlap or touch.
template <class T>
bool TestIntersection(const TBox3<T>& a, const TBox3<T>& b);
bool TestIntersection(const TAlignedBox3<float>& a, const TBox3<float>& b);

template <class T>
struct BoxOverlap
{
    T depth;                     ///< below 0 for boxes that are apart: so wide is the gap along the direction
    math::TVector3<T> direction; ///< from a to b, of length 1
};

/// The shortest way for b to come out of a: moved by the depth along the direction it only touches a.
template <class T>
BoxOverlap<T> FindLeastOverlap(const TBox3<T>& a, const TBox3<T>& b);

/// The bounds of what two boxes have in common, first in the local frame of a, then in that of b; two empty boxes when
/// they have nothing in common.
template <class T>
std::pair<TAlignedBox3<T>, TAlignedBox3<T>> ComputeOverlapBounds(const TBox3<T>& a, const TBox3<T>& b);
} // namespace Verifier::geom
