/*
 * Treats an ordered list of curves as one path and answers for the path by asking its elements in
 * turn. The ends come from the first and last element, box and length are gathered over the whole
 * list. The test for closedness rests on the validity test, which looks at the elements and then
 * at the gaps between neighbours. Without elements the length is 0, while asking for an end
 * throws.
 */
#include "geometry2d/qd2dContour.h"

#include "geometry2d/qdGeometryCopy.h"
#include "qdverifiermath/qdcadcamError.h"
#include "qdverifiermath/qdcadcamException.h"

#include <algorithm>

namespace cadcam
{
template <class T>
qd2dContour<T>::qd2dContour(const qd2dContour& other) : qd2dGeometry<T>(other)
{
    // A nested contour comes through this constructor again when it is copied, so nothing is
    // shared at any depth.
    for (const Element& element : other.m_elements)
        AddGeometry(qdGeometryCopy::Copy(*element));
}

template <class T>
void qd2dContour<T>::AddGeometries(const qd2dContour& other)
{
    // Copying the list of pointers first lets a contour be added to itself: a, b becomes a, b, a,
    // b, with the same two curves in it twice.
    Elements added = other.m_elements;
    m_elements.splice(m_elements.end(), added);
}

template <class T>
bool qd2dContour<T>::IsClosed() const
{
    // Needed up front, since the validity test would just answer false for an empty contour.
    if (m_elements.empty())
        throw qdcadcamException(Error::EmptyContour);
    return IsValid(0) && GetStartPoint() == GetEndPoint();
}

template <class T>
qd2dBoundingBox<T> qd2dContour<T>::GetBoundingBox() const
{
    qd2dBoundingBox<T> box;
    for (const Element& element : m_elements)
        box.Extend(element->GetBoundingBox());
    return box;
}

template <class T>
typename qd2dContour<T>::Point qd2dContour<T>::GetStartPoint() const
{
    if (m_elements.empty())
        throw qdcadcamException(Error::EmptyContourHasNoEnds);
    return m_elements.front()->GetStartPoint();
}

template <class T>
typename qd2dContour<T>::Point qd2dContour<T>::GetEndPoint() const
{
    if (m_elements.empty())
        throw qdcadcamException(Error::EmptyContourHasNoEnds);
    return m_elements.back()->GetEndPoint();
}

template <class T>
bool qd2dContour<T>::IsValid(T tolerance) const
{
    const auto isValid = [tolerance](const Element& element) { return element->IsValid(tolerance); };
    if (m_elements.empty() || !std::ranges::all_of(m_elements, isValid))
        return false;

    const auto hasGap = [tolerance](const Element& element, const Element& next)
    {
        // Squares are compared to save the root: a gap of (3, 4) passes at tolerance 5, as 25 <=
        // 25. Zero tolerance compares coordinates instead, because the square of a tiny gap can
        // underflow to 0. The negated comparison makes a NaN count as a gap.
        const Point gap = next->GetStartPoint() - element->GetEndPoint();
        return tolerance == 0 ? gap != Point{} : !(Dot(gap, gap) <= tolerance * tolerance);
    };
    return std::ranges::adjacent_find(m_elements, hasGap) == m_elements.end();
}

template <class T>
T qd2dContour<T>::GetLength() const
{
    T length = 0;
    for (const Element& element : m_elements)
        length += element->GetLength();
    return length;
}

template <class T>
void qd2dContour<T>::Reverse()
{
    // Both steps are needed: A-B, B-C turns into B-C, A-B and only then into C-B, B-A, which is
    // connected again.
    m_elements.reverse();
    for (const Element& element : m_elements)
        element->Reverse();
}

template class qd2dContour<float>;
template class qd2dContour<double>;
} // namespace cadcam
