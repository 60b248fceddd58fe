#pragma once

#include "meshes/shapes/qd3dShape.h"

namespace cadcam
{
/// A box that is turned about an axis through its centre.
template <class T>
class QD_API qdBox : public qd3dShape<T>
{
public:
    using Point = qdTPoint3d<T>;
    using qd3dShape<T>::AcceptVisitor;

    qdBox() : qdBox({0, 0, 0}, {50, 50, 50}, {0, 0, 1}, 0) {}

    /// The size is that before turning, the axis has any length but 0, the angle is in degrees.
    qdBox(const Point& center, const Point& size, const Point& rotationAxis, T rotationAngle)
        : m_center(center), m_size(size), m_rotationAxis(rotationAxis), m_rotationAngle(rotationAngle)
    {
    }

    const Point& GetCenter() const { return m_center; }
    const Point& GetSize() const { return m_size; }
    const Point& GetRotationAxis() const { return m_rotationAxis; }
    T GetRotationAngle() const { return m_rotationAngle; }

    void AcceptVisitor(qd3dShapeVisitor<T>& visitor) const override { visitor.Visit(*this); }

    /// The turned corner whose coordinates were the larger ones where it says so. An axis without a direction throws.
    Point GetCorner(bool hasLargerX, bool hasLargerY, bool hasLargerZ) const;

    /// An axis without a direction throws.
    qd3dBoundingBox<T> GetBoundingBox() const override;
    T GetVolume() const override { return m_size.x * m_size.y * m_size.z; }
    T GetSurfaceArea() const override;

private:
    Point m_center;
    Point m_size;
    Point m_rotationAxis;
    T m_rotationAngle;
};

extern template class qdBox<float>;
extern template class qdBox<double>;
} // namespace cadcam
