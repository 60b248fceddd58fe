#pragma once

#include "meshes/qd3dObject.h"
#include "meshes/shapes/qd3dShapeVisitor.h"

namespace cadcam
{
/// A solid given by a few numbers. They aren't checked: a negative radius is as good as any.
///
/// Nothing takes a shape for a mesh. To get the mesh of a box, a cylinder or a ball, set it as the stock of an engine
/// of its own, with `SetStockCube`, `SetStockCylinder` or `SetStockRevolved`, and take its `GetMesh`.
template <class T>
class QD_API qd3dShape : public qd3dObject<T>
{
public:
    using Point = qdTPoint3d<T>;

    void AcceptVisitor(qd3dObjectVisitor<T>& visitor) override { visitor.Visit(*this); }
    void AcceptVisitor(qd3dObjectConstVisitor<T>& visitor) const override { visitor.Visit(*this); }

    /// Calls the visitor's operation for this kind of shape.
    virtual void AcceptVisitor(qd3dShapeVisitor<T>& visitor) const = 0;

    virtual bool IsValid() const { return true; }
    virtual T GetVolume() const = 0;
    virtual T GetSurfaceArea() const = 0;
};
} // namespace cadcam
