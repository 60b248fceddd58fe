#pragma once

#include "geometry2d/qd2dGeometry.h"

#include <list>

namespace cadcam
{
/// A chain of curves of any kind, contours included.
///
/// A copied contour has elements of its own; an assigned one shares them, and so does whoever holds an element:
/// changing it in place changes all of them. `qdGeometryCopy::CopyContour` says clearly that a copy is meant.
template <class T>
class QD_API qd2dContour : public qd2dGeometry<T>
{
public:
    using Point = qdTPoint2d<T>;
    using Element = misc::qdAutoPointer<qd2dGeometry<T>>;
    using Elements = std::list<Element>;

    qd2dContour() = default;
    qd2dContour(const qd2dContour& other);
    qd2dContour(qd2dContour&& other) noexcept = default;
    qd2dContour& operator=(const qd2dContour& other) = default;
    qd2dContour& operator=(qd2dContour&& other) noexcept = default;

    Elements& GetElements() { return m_elements; }
    const Elements& GetElements() const { return m_elements; }
    bool IsEmpty() const { return m_elements.empty(); }

    void AddGeometry(Element element) { m_elements.push_back(std::move(element)); }

    /// Shares the elements of the other contour, which may be this one.
    void AddGeometries(const qd2dContour& other);

    /// Every element starts exactly where the one before ends, the first where the last ends. An empty contour throws.
    bool IsClosed() const;

    void AcceptVisitor(qd2dGeometryVisitor<T>& visitor) override { visitor.Visit(*this); }
    void AcceptVisitor(qd2dGeometryConstVisitor<T>& visitor) const override { visitor.Visit(*this); }
    misc::qdAutoPointer<qd2dGeometry<T>> Clone() const override { return misc::MakeAutoPointer<qd2dContour>(*this); }
    qd2dBoundingBox<T> GetBoundingBox() const override;
    Point GetStartPoint() const override;
    Point GetEndPoint() const override;

    /// Not empty, all elements valid, and no gap between them larger than the tolerance.
    bool IsValid(T tolerance) const override;
    T GetLength() const override;
    void Reverse() override;

private:
    Elements m_elements;
};

extern template class qd2dContour<float>;
extern template class qd2dContour<double>;
} // namespace cadcam
