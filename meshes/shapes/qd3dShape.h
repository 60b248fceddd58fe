#pragma once

#include "foundation/qdExport.h"
#include "meshes/qd3dObject.h"

namespace cadcam
{
template <class T>
class qdBox;
template <class T>
class qdClosedTorus;
template <class T>
class qdCylinder;
template <class T>
class qdSphere;
template <class T>
class qdTruncatedCone;

/// An algorithm with one operation for every kind of shape; `qd3dShape::AcceptVisitor` calls the one of its kind. A
/// cone comes as a truncated cone.
template <class T>
class QD_API qd3dShapeVisitor
{
public:
    virtual ~qd3dShapeVisitor() = default;

    virtual void Visit(const qdBox<T>& box) = 0;
    virtual void Visit(const qdCylinder<T>& cylinder) = 0;
    virtual void Visit(const qdClosedTorus<T>& torus) = 0;
    virtual void Visit(const qdTruncatedCone<T>& cone) = 0;
    virtual void Visit(const qdSphere<T>& sphere) = 0;
};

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
