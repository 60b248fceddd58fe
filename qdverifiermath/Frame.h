#pragma once

#include "qdverifiermath/Quaternion.h"

namespace MATH
{
/// Places a tool or a mesh: first the rotation, then the position. The tool axis is the rotated +Z.
template <class T>
struct QD_API Frame
{
    using Vector = cadcam::qdTPoint3d<T>;

    Vector position;
    Quaternion<T> rotation;

    Vector Transform(const Vector& point) const { return position + rotation.Rotate(point); }
    Vector GetAxis() const { return rotation.Rotate({0, 0, 1}); }
    Frame Inverse() const;

    /// The other frame, placed by this one.
    Frame operator*(const Frame& other) const;

    /// How far the frame turns about its own tool axis, in degrees within (-180, 180].
    T GetRollAngleDegrees() const;

    bool IsFinite() const;

    /// Positions within 1e-6 of each other and exactly the same rotation.
    friend bool operator==(const Frame& a, const Frame& b)
    {
        const Vector way = a.position - b.position;
        return Dot(way, way) <= T(1e-12) && a.rotation == b.rotation;
    }
};

extern template struct Frame<float>;
extern template struct Frame<double>;
} // namespace MATH
