/*
 * Holds a ball as a centre and a radius, which stay as constructed unless the whole object is
 * assigned. Its measurements are computed anew at each call.
 */
#pragma once

#include "meshes/shapes/qd3dShape.h"

namespace cadcam
{
template <class T>
class QD_API qdSphere : public qd3dShape<T>
{
public:
    using Point = qdTPoint3d<T>;
    using qd3dShape<T>::AcceptVisitor;

    qdSphere() : qdSphere({0, 0, 0}, 100) {}
    qdSphere(const Point& center, T radius) : m_center(center), m_radius(radius) {}

    const Point& GetCenter() const { return m_center; }
    T GetRadius() const { return m_radius; }

    // Here `*this` is a ball, which selects the matching operation of the visitor at compile time.
    void AcceptVisitor(qd3dShapeVisitor<T>& visitor) const override { visitor.Visit(*this); }
    qd3dBoundingBox<T> GetBoundingBox() const override;
    T GetVolume() const override;
    T GetSurfaceArea() const override;

private:
    Point m_center;
    T m_radius;
};

// Files that include this header use the instantiations in the source file.
extern template class qdSphere<float>;
extern template class qdSphere<double>;
} // namespace cadcam
