#pragma once

#include "qdVerifierGeom/qdBoundingBox.h"

namespace cadcam
{
/// An axis-aligned box in the plane.
template <class T>
class qd2dBoundingBox : public qdBoundingBox<qdTPoint2d<T>>
{
public:
    using qdBoundingBox<qdTPoint2d<T>>::qdBoundingBox;

    constexpr const qdTPoint2d<T>& GetBottomLeftCorner() const { return this->GetMinimum(); }
    constexpr const qdTPoint2d<T>& GetTopRightCorner() const { return this->GetMaximum(); }
    constexpr T GetMinX() const { return this->GetMinimum().x; }
    constexpr T GetMinY() const { return this->GetMinimum().y; }
    constexpr T GetMaxX() const { return this->GetMaximum().x; }
    constexpr T GetMaxY() const { return this->GetMaximum().y; }

    /// Throws for an empty box, as does `GetHeight`.
    T GetWidth() const
    {
        this->CheckInitialized();
        return GetMaxX() - GetMinX();
    }
    T GetHeight() const
    {
        this->CheckInitialized();
        return GetMaxY() - GetMinY();
    }

    /// Whether the box has a place but no area.
    constexpr bool IsLine() const
    {
        return this->IsInitialized() && (GetMaxX() == GetMinX() || GetMaxY() == GetMinY());
    }

    /// Moves every side out, or in by a negative margin; a box that would turn inside out becomes empty.
    constexpr void Inflate(T dx, T dy) { this->InflateBy({dx, dy}); }
};
} // namespace cadcam
