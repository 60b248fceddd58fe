#pragma once

#include "foundation/Visitor.h"

namespace cadcam
{
template <class T>
class qd3dLine;
template <class T>
class qd3dPoint;
template <class T>
class qd3dPolyLine;

/// An algorithm with one operation for every kind of curve in space.
template <class T>
using qd3dGeometryVisitor = misc::Visitor<qd3dPolyLine<T>, qd3dLine<T>, qd3dPoint<T>>;
template <class T>
using qd3dGeometryConstVisitor = misc::Visitor<const qd3dPolyLine<T>, const qd3dLine<T>, const qd3dPoint<T>>;
} // namespace cadcam
