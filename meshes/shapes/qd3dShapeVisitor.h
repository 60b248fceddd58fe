#pragma once

#include "foundation/qdExport.h"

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
} // namespace cadcam
