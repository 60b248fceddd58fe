#pragma once

#include "foundation/qdExport.h"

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
class QD_API qd3dGeometryVisitor
{
public:
    virtual ~qd3dGeometryVisitor() = default;

    virtual void Visit(qd3dPolyLine<T>& polyLine) = 0;
    virtual void Visit(qd3dLine<T>& line) = 0;
    virtual void Visit(qd3dPoint<T>& point) = 0;
};

template <class T>
class QD_API qd3dGeometryConstVisitor
{
public:
    virtual ~qd3dGeometryConstVisitor() = default;

    virtual void Visit(const qd3dPolyLine<T>& polyLine) = 0;
    virtual void Visit(const qd3dLine<T>& line) = 0;
    virtual void Visit(const qd3dPoint<T>& point) = 0;
};
} // namespace cadcam
