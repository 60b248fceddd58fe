#pragma once

#include "foundation/qdExport.h"
#include "qdverifiermath/qdTPoint2d.h"

#include <type_traits>

namespace cadcam
{
/// An axis-aligned box; empty until something extends it.
template <class T>
class QD_API qd2dBoundingBox
{
public:
    using Point = qdTPoint2d<T>;

    /// Where the coordinates of an empty box start. Files hold it, so it is not the largest number of the type.
    static constexpr T kUnset = std::is_same_v<T, float> ? T(3e38f) : T(1e308);

    qd2dBoundingBox() = default;
    qd2dBoundingBox(const Point& p, const Point& q);

    const Point& GetBottomLeftCorner() const { return m_minimum; }
    const Point& GetTopRightCorner() const { return m_maximum; }
    T GetMinX() const { return m_minimum.x; }
    T GetMinY() const { return m_minimum.y; }
    T GetMaxX() const { return m_maximum.x; }
    T GetMaxY() const { return m_maximum.y; }

    bool IsInitialized() const;
    void CheckInitialized() const; ///< throws when the box is empty

    /// These throw for an empty box.
    T GetWidth() const;
    T GetHeight() const;
    T GetDiagonalLength() const;

    /// No width or no height.
    bool IsLine() const;

    void Extend(const Point& point);
    void Extend(const qd2dBoundingBox& box);

    /// Moves each side outwards; a box that shrinks below nothing becomes empty.
    void Inflate(T dx, T dy);

    friend bool operator==(const qd2dBoundingBox&, const qd2dBoundingBox&) = default;

private:
    Point m_minimum{kUnset, kUnset};
    Point m_maximum{-kUnset, -kUnset};
};

extern template class qd2dBoundingBox<float>;
extern template class qd2dBoundingBox<double>;
} // namespace cadcam
