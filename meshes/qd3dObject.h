#pragma once

#include "meshes/qd3dObjectVisitor.h"
#include "qdVerifierGeom/qd3dBoundingBox.h"

namespace cadcam
{
/// Anything in space: a curve, a mesh or a shape. Its const operations may run on several threads at once.
template <class T>
class QD_API qd3dObject
{
public:
    virtual ~qd3dObject() = default;

    /// Calls the visitor's operation for this family of objects.
    virtual void AcceptVisitor(qd3dObjectVisitor<T>& visitor) = 0;
    virtual void AcceptVisitor(qd3dObjectConstVisitor<T>& visitor) const = 0;

    virtual qd3dBoundingBox<T> GetBoundingBox() const = 0;

protected:
    qd3dObject() = default;
    qd3dObject(const qd3dObject&) = default;
    qd3dObject& operator=(const qd3dObject&) = default;
};
} // namespace cadcam
