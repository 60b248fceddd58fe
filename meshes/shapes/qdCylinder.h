/*
 * Describes a cylinder as a centre line shape with the same radius at both ends, and adds only its
 * own visitor operation.
 */
#pragma once

#include "meshes/shapes/qdCenterlineShape.h"

namespace cadcam
{
template <class T>
class QD_API qdCylinder : public qdCenterlineShape<T>
{
public:
    using Point = qdTPoint3d<T>;
    using qdCenterlineShape<T>::AcceptVisitor;

    qdCylinder() : qdCylinder({0, 0, -50}, {0, 0, 50}, AllFaces, 50) {}
    qdCylinder(const Point& bottomCenter, const Point& topCenter, std::uint32_t faces, T radius)
        : qdCenterlineShape<T>(bottomCenter, radius, topCenter, radius, faces)
    {
    }

    void AcceptVisitor(qd3dShapeVisitor<T>& visitor) const override { visitor.Visit(*this); }

    // The constructor passes one radius for both ends, so the bottom one stands for either.
    T GetRadius() const { return this->GetBottomRadius(); }
};
} // namespace cadcam
