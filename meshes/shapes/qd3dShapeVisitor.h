#pragma once

#include "foundation/Visitor.h"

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
using qd3dShapeVisitor = misc::Visitor<const qdBox<T>, const qdCylinder<T>, const qdClosedTorus<T>,
    const qdTruncatedCone<T>, const qdSphere<T>>;
} // namespace cadcam
