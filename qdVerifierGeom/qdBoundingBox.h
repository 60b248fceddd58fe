#pragma once

#include "qdverifiermath/qdTPoint3d.h"

#include <algorithm>
#include <type_traits>

namespace cadcam
{
/// In each coordinate the smaller value; `a` where they can't be compared.
template <class T>
constexpr qdTPoint2d<T> Minimum(const qdTPoint2d<T>& a, const qdTPoint2d<T>& b)
{
    return {std::min(a.x, b.x), std::min(a.y, b.y)};
}
template <class T>
constexpr qdTPoint3d<T> Minimum(const qdTPoint3d<T>& a, const qdTPoint3d<T>& b)
{
    return {std::min(a.x, b.x), std::min(a.y, b.y), std::min(a.z, b.z)};
}

/// In each coordinate the larger value; `a` where they can't be compared.
template <class T>
constexpr qdTPoint2d<T> Maximum(const qdTPoint2d<T>& a, const qdTPoint2d<T>& b)
{
    return {std::max(a.x, b.x), std::max(a.y, b.y)};
}
template <class T>
constexpr qdTPoint3d<T> Maximum(const qdTPoint3d<T>& a, const qdTPoint3d<T>& b)
{
    return {std::max(a.x, b.x), std::max(a.y, b.y), std::max(a.z, b.z)};
}

[[noreturn]] QD_API void ThrowUninitializedBoundingBox();

/// What the boxes of the plane and of space have in common. The corners of an empty box lie so far out, and so wrong
/// way round, that extending it needs no special case.
template <class Point>
class qdBoundingBox
{
public:
    using Number = decltype(Point::x);

    constexpr qdBoundingBox() = default;
    constexpr qdBoundingBox(const Point& a, const Point& b) : m_minimum(Minimum(a, b)), m_maximum(Maximum(a, b)) {}

    constexpr const Point& GetMinimum() const { return m_minimum; }
    constexpr const Point& GetMaximum() const { return m_maximum; }
    constexpr Point GetSize() const { return m_maximum - m_minimum; }

    constexpr bool IsInitialized() const { return *this != qdBoundingBox(); }

    /// Throws for an empty box.
    void CheckInitialized() const
    {
        if (!IsInitialized())
            ThrowUninitializedBoundingBox();
    }

    /// Throws for an empty box.
    Number GetDiagonalLength() const
    {
        CheckInitialized();
        return Length(GetSize());
    }

    constexpr void Extend(const Point& point)
    {
        m_minimum = Minimum(m_minimum, point);
        m_maximum = Maximum(point, m_maximum);
    }
    constexpr void Extend(const qdBoundingBox& other)
    {
        m_minimum = Minimum(m_minimum, other.m_minimum);
        m_maximum = Maximum(other.m_maximum, m_maximum);
    }

    /// Boxes that only touch leave a flat box, others without a common point an empty one.
    constexpr void Intersect(const qdBoundingBox& other)
    {
        *this = MakeUnlessInverted(Maximum(m_minimum, other.m_minimum), Minimum(m_maximum, other.m_maximum));
    }

    friend constexpr bool operator==(const qdBoundingBox&, const qdBoundingBox&) = default;

protected:
    /// Moves every side out, or in when the margin is negative; a box that shrinks to less than nothing is empty.
    constexpr void InflateBy(const Point& margin)
    {
        if (IsInitialized())
            *this = MakeUnlessInverted(m_minimum - margin, m_maximum + margin);
    }

private:
    static constexpr qdBoundingBox MakeUnlessInverted(const Point& minimum, const Point& maximum)
    {
        return Minimum(minimum, maximum) == minimum ? qdBoundingBox(minimum, maximum) : qdBoundingBox();
    }

    static constexpr Point GetFarPoint()
    {
        Number far;
        if constexpr (std::is_same_v<Number, float>)
            far = 3e38f;
        else
            far = 1e308;
        Point point;
        point.x = point.y = far;
        if constexpr (requires { point.z; })
            point.z = far;
        return point;
    }

    Point m_minimum = GetFarPoint();
    Point m_maximum = -GetFarPoint();
};
} // namespace cadcam
