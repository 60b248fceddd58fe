#pragma once

#include "qdVerifierGeom/CornerOrder.h"
#include "qdVerifierGeom/qdBoundingBox.h"
#include "qdverifiermath/TVector3.h"

#include <array>
#include <limits>

namespace Verifier::geom
{
/// The engine's axis-aligned box. The default box is empty: any point extends it.
template <class T>
struct TAlignedBox3
{
    using Vector = math::TVector3<T>;

    static constexpr T kFar = std::numeric_limits<T>::max();

    Vector min{kFar, kFar, kFar};
    Vector max{-kFar, -kFar, -kFar};

    /// With two opposite corners.
    static constexpr TAlignedBox3 Between(const Vector& a, const Vector& b) { return {Minimum(a, b), Maximum(a, b)}; }

    /// False for every kind of empty box; their corners differ, so never compare with a default one.
    constexpr bool IsValid() const { return max.x >= min.x && max.y >= min.y && max.z >= min.z; }

    constexpr Vector GetCenter() const { return (min + max) * T(0.5); }
    constexpr Vector GetSize() const { return max - min; }

    constexpr void Extend(const Vector& point)
    {
        min = Minimum(min, point);
        max = Maximum(max, point);
    }
    constexpr void Extend(const TAlignedBox3& box)
    {
        min = Minimum(min, box.min);
        max = Maximum(max, box.max);
    }

    /// Boxes without a common point leave one that isn't valid.
    constexpr void Intersect(const TAlignedBox3& box)
    {
        min = Maximum(min, box.min);
        max = Minimum(max, box.max);
    }

    /// With all sides moved out.
    constexpr TAlignedBox3 Grown(const Vector& margin) const { return {min - margin, max + margin}; }
    constexpr TAlignedBox3 Grown(T margin) const { return Grown(Vector{margin, margin, margin}); }

    constexpr bool Contains(const Vector& p) const
    {
        return p.x >= min.x && p.y >= min.y && p.z >= min.z && p.x <= max.x && p.y <= max.y && p.z <= max.z;
    }

    /// Also true for boxes that only touch.
    constexpr bool Overlaps(const TAlignedBox3& box) const
    {
        return (min.x <= box.max.x) & (min.y <= box.max.y) & (min.z <= box.max.z) & (max.x >= box.min.x) &
               (max.y >= box.min.y) & (max.z >= box.min.z);
    }

    /// An order that doesn't exist is reported and leaves the corners as they were.
    void GetCorners(std::array<math::TVector3<T>, 8>& corners, CornerOrder order) const
    {
        ListCorners<math::TVector3<T>>(min, max, order, corners);
    }

    friend constexpr bool operator==(const TAlignedBox3&, const TAlignedBox3&) = default;
};
} // namespace Verifier::geom
