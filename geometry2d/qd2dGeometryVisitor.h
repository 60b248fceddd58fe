#pragma once

#include "foundation/qdExport.h"

#include <functional>

namespace cadcam
{
template <class T>
class qd2dArc;
template <class T>
class qd2dContour;
template <class T>
class qd2dLine;
template <class T>
class qd2dPoint;
template <class T>
class qd2dPolyLine;

/// An algorithm with one operation for every kind of curve; `qd2dGeometry::AcceptVisitor` calls the one of its kind.
/// Who wants to descend into nested contours walks their elements itself.
template <class T>
class QD_API qd2dGeometryVisitor
{
public:
    virtual ~qd2dGeometryVisitor() = default;

    virtual void Visit(qd2dPolyLine<T>& polyLine) = 0;
    virtual void Visit(qd2dContour<T>& contour) = 0;
    virtual void Visit(qd2dArc<T>& arc) = 0;
    virtual void Visit(qd2dLine<T>& line) = 0;
    virtual void Visit(qd2dPoint<T>& point) = 0;
};

template <class T>
class QD_API qd2dGeometryConstVisitor
{
public:
    virtual ~qd2dGeometryConstVisitor() = default;

    virtual void Visit(const qd2dPolyLine<T>& polyLine) = 0;
    virtual void Visit(const qd2dContour<T>& contour) = 0;
    virtual void Visit(const qd2dArc<T>& arc) = 0;
    virtual void Visit(const qd2dLine<T>& line) = 0;
    virtual void Visit(const qd2dPoint<T>& point) = 0;
};

/// Throws a `misc::qdException` "Not implemented".
[[noreturn]] QD_API void ThrowNotImplemented();

/// For algorithms that know only some kinds: every other kind goes to the default handler.
template <class T>
class QD_API qd2dGeometryVisitorParam : public qd2dGeometryVisitor<T>
{
public:
    explicit qd2dGeometryVisitorParam(std::function<void()> handler = ThrowNotImplemented);

    void Visit(qd2dPolyLine<T>&) override { Default(); }
    void Visit(qd2dContour<T>&) override { Default(); }
    void Visit(qd2dArc<T>&) override { Default(); }
    void Visit(qd2dLine<T>&) override { Default(); }
    void Visit(qd2dPoint<T>&) override { Default(); }

protected:
    virtual void Default() { m_handler(); }

private:
    std::function<void()> m_handler;
};

template <class T>
class QD_API qd2dGeometryConstVisitorParam : public qd2dGeometryConstVisitor<T>
{
public:
    explicit qd2dGeometryConstVisitorParam(std::function<void()> handler = ThrowNotImplemented);

    void Visit(const qd2dPolyLine<T>&) override { Default(); }
    void Visit(const qd2dContour<T>&) override { Default(); }
    void Visit(const qd2dArc<T>&) override { Default(); }
    void Visit(const qd2dLine<T>&) override { Default(); }
    void Visit(const qd2dPoint<T>&) override { Default(); }

protected:
    virtual void Default() { m_handler(); }

private:
    std::function<void()> m_handler;
};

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
