#pragma once

#include "meshes/shapes/qd3dShape.h"

namespace cadcam
{
/// A ring whose tube is as thick as its two centres lie apart. It has neither a volume nor an area yet: asking for them
/// throws.
template <class T>
class QD_API qdClosedTorus : public qd3dShape<T>
{
public:
    using Point = qdTPoint3d<T>;
    using qd3dShape<T>::AcceptVisitor;

    qdClosedTorus() : qdClosedTorus({0, 0, 0}, {0, 0, 50}, 100) {}

    /// The line between the centres is the axis; throws when they are the same.
    qdClosedTorus(const Point& center1, const Point& center2, T radius);

    const Point& GetCenter1() const { return m_center1; }
    const Point& GetCenter2() const { return m_center2; }
    T GetRadius() const { return m_radius; } ///< from the axis to the middle of the tube
    T GetTubeRadius() const { return Length(m_center1 - m_center2) / 2; }

    void AcceptVisitor(qd3dShapeVisitor<T>& visitor) const override { visitor.Visit(*this); }
    qd3dBoundingBox<T> GetBoundingBox() const override;
    T GetVolume() const override;
    T GetSurfaceArea() const override;

private:
    Point m_center1;
    Point m_center2;
    T m_radius;
};

extern template class qdClosedTorus<float>;
extern template class qdClosedTorus<double>;
} // namespace cadcam
