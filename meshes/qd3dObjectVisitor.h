#pragma once

#include "foundation/Visitor.h"
#include "meshes/Declarations.h"

namespace cadcam
{
template <class T>
class qd3dGeometry;
template <class T>
class qd3dShape;

/// An algorithm with one operation for every family of objects in space; `qd3dObject::AcceptVisitor` calls the one of
/// its family.
template <class T>
using qd3dObjectVisitor = misc::Visitor<qd3dShape<T>, qdTMesh<T>, qd3dGeometry<T>>;
template <class T>
using qd3dObjectConstVisitor = misc::Visitor<const qd3dShape<T>, const qdTMesh<T>, const qd3dGeometry<T>>;
} // namespace cadcam
