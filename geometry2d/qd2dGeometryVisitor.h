#pragma once

#include "foundation/Visitor.h"
#include "foundation/qdExport.h"
#include "geometry2d/Declarations.h"

#include <functional>

namespace cadcam
{
template <class T>
class qd2dArc;
template <class T>
class qd2dLine;
template <class T>
class qd2dPoint;
template <class T>
class qd2dPolyLine;

/// An algorithm with one operation for every kind of curve; `qd2dGeometry::AcceptVisitor` calls the one of its kind.
/// Who wants to descend into nested contours walks their elements itself.
template <class T>
using qd2dGeometryVisitor = misc::Visitor<qd2dPolyLine<T>, qd2dContour<T>, qd2dArc<T>, qd2dLine<T>, qd2dPoint<T>>;
template <class T>
using qd2dGeometryConstVisitor =
    misc::Visitor<const qd2dPolyLine<T>, const qd2dContour<T>, const qd2dArc<T>, const qd2dLine<T>, const qd2dPoint<T>>;

/// Throws a `misc::qdException` "Not implemented".
[[noreturn]] QD_API void ThrowNotImplemented();

template <class Visitor>
class qd2dPartialVisitor;

/// For algorithms that know only some kinds: every other kind goes to the default handler.
template <class PolyLine, class Contour, class Arc, class Line, class Point>
class qd2dPartialVisitor<misc::Visitor<PolyLine, Contour, Arc, Line, Point>>
    : public misc::Visitor<PolyLine, Contour, Arc, Line, Point>
{
public:
    explicit qd2dPartialVisitor(std::function<void()> handler = ThrowNotImplemented) : m_handler(std::move(handler)) {}

    void Visit(PolyLine&) override { Default(); }
    void Visit(Contour&) override { Default(); }
    void Visit(Arc&) override { Default(); }
    void Visit(Line&) override { Default(); }
    void Visit(Point&) override { Default(); }

protected:
    virtual void Default() { m_handler(); }

private:
    std::function<void()> m_handler;
};

template <class T>
using qd2dGeometryVisitorParam = qd2dPartialVisitor<qd2dGeometryVisitor<T>>;
template <class T>
using qd2dGeometryConstVisitorParam = qd2dPartialVisitor<qd2dGeometryConstVisitor<T>>;

/// Tells lines from arcs: after a visit one of the two addresses is set, as long as the geometry lives.
template <class Base, class Line, class Arc>
class QD_API qd2dArcOrLineFinder : public Base
{
public:
    using Base::Base;
    using Base::Visit;

    void Visit(Line& line) override
    {
        m_line = &line;
        m_arc = nullptr;
    }
    void Visit(Arc& arc) override
    {
        m_line = nullptr;
        m_arc = &arc;
    }

    Line* GetLine() const { return m_line; }
    Arc* GetArc() const { return m_arc; }

private:
    Line* m_line = nullptr;
    Arc* m_arc = nullptr;
};

template <class T>
using qd2dArcOrLineVisitor = qd2dArcOrLineFinder<qd2dGeometryVisitorParam<T>, qd2dLine<T>, qd2dArc<T>>;
template <class T>
using qd2dArcOrLineConstVisitor =
    qd2dArcOrLineFinder<qd2dGeometryConstVisitorParam<T>, const qd2dLine<T>, const qd2dArc<T>>;
} // namespace cadcam
