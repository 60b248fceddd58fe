#pragma once

#include "foundation/qdExport.h"

namespace cadcam
{
template <class T>
class qd3dGeometry;
template <class T>
class qd3dShape;
template <class T>
class qdTMesh;

/// An algorithm with one operation for every family of objects in space; `qd3dObject::AcceptVisitor` calls the one of
/// its family.
template <class T>
class QD_API qd3dObjectVisitor
{
public:
    virtual ~qd3dObjectVisitor() = default;

    virtual void Visit(qd3dShape<T>& shape) = 0;
    virtual void Visit(qdTMesh<T>& mesh) = 0;
    virtual void Visit(qd3dGeometry<T>& curve) = 0;
};

template <class T>
class QD_API qd3dObjectConstVisitor
{
public:
    virtual ~qd3dObjectConstVisitor() = default;

    virtual void Visit(const qd3dShape<T>& shape) = 0;
    virtual void Visit(const qdTMesh<T>& mesh) = 0;
    virtual void Visit(const qd3dGeometry<T>& curve) = 0;
};
} // namespace cadcam
