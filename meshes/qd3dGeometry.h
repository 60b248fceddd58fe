#pragma once

#include "geometry2d/qd2dGeometryVisitor.h"
#include "meshes/qd3dGeometryVisitor.h"
#include "meshes/qd3dObject.h"

namespace cadcam
{
/// A curve in space.
template <class T>
class QD_API qd3dGeometry : public qd3dObject<T>
{
public:
    using Point = qdTPoint3d<T>;

    void AcceptVisitor(qd3dObjectVisitor<T>& visitor) override { visitor.Visit(*this); }
    void AcceptVisitor(qd3dObjectConstVisitor<T>& visitor) const override { visitor.Visit(*this); }

    /// Calls the visitor's operation for this kind of curve.
    virtual void AcceptVisitor(qd3dGeometryVisitor<T>& visitor) = 0;
    virtual void AcceptVisitor(qd3dGeometryConstVisitor<T>& visitor) const = 0;

    virtual Point GetStartPoint() const = 0;
    virtual Point GetEndPoint() const = 0;
    virtual bool IsValid() const = 0;
    virtual T GetLength() const = 0;

    /// Turns the direction round.
    virtual void Reverse() { ThrowNotImplemented(); }
};
} // namespace cadcam
