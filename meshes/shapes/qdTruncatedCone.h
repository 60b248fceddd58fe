/*
 * Describes a solid whose two ends may have different radii, and leaves all measurements to the
 * centre line shape.
 */
#pragma once

#include "meshes/shapes/qdCenterlineShape.h"

namespace cadcam
{
template <class T>
class QD_API qdTruncatedCone : public qdCenterlineShape<T>
{
public:
    using Point = qdTPoint3d<T>;
    using qdCenterlineShape<T>::AcceptVisitor;

    // The top radius of 0 makes the default a full cone, 100 high with the origin halfway up.
    qdTruncatedCone() : qdTruncatedCone({0, 0, -50}, 50, {0, 0, 50}, 0, AllFaces) {}
    qdTruncatedCone(const Point& bottomCenter, T bottomRadius, const Point& topCenter, T topRadius, std::uint32_t faces)
        : qdCenterlineShape<T>(bottomCenter, bottomRadius, topCenter, topRadius, faces)
    {
    }

    void AcceptVisitor(qd3dShapeVisitor<T>& visitor) const override { visitor.Visit(*this); }
};
} // namespace cadcam
