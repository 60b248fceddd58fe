/*
 * Edits and measures a chain of points in which a closed chain carries its first point again at
 * the end. Closing sets up that repeated point, moving the beginning takes it off and puts it
 * back, and the area relies on it for the last side. Points are appended through a filter that
 * drops immediate repetitions.
 */
#include "geometry2d/qd2dPolyLine.h"

#include "foundation/qdException.h"
#include "qdverifiermath/qdcadcamError.h"
#include "qdverifiermath/qdcadcamException.h"

#include <algorithm>
#include <string>

namespace cadcam
{
namespace
{
template <class T>
[[noreturn]] void Throw(const char* operation, const char* text)
{
    const std::string type = std::is_same_v<T, float> ? "float" : "double";
    misc::ThrowException(("cadcam::qd2dPolyLine<" + type + ">::" + operation + ": " + text).c_str());
}
} // namespace

void ThrowBadLineDereference(std::size_t dimensions, bool isFloat)
{
    const std::string kind = std::to_string(dimensions) + "d";
    const std::string type = isFloat ? "<float>" : "<double>";
    misc::ThrowException(("cadcam::qdLineContainerConstIteratorConvertor<struct cadcam::qdTPoint" + kind + type +
                          ",class cadcam::qd" + kind + "Line" + type + " >::operator *: Dereference of bad pointer")
                             .c_str());
}

template <class T>
void qd2dPolyLine<T>::Close()
{
    if (m_points.size() < 2)
        throw qdcadcamException(Error::PolylineNotClosable);
    if (this->IsClosed())
        return;
    // Last points that nearly meet the first go away, or a tiny line would remain before the exact
    // end. With doubles (0,0), (1,0), (1,1), (1e-13,0) loses its last point and then gets (0,0).
    while (IsSamePoint(m_points.front(), m_points.back()))
    {
        m_points.pop_back();
        // Chains whose points all coincide end here. Without the check a single point would be
        // compared with itself and removed.
        if (m_points.size() < 2)
            throw qdcadcamException(Error::PolylineNotClosable);
    }
    m_points.push_back(Point(m_points.front()));
}

template <class T>
std::size_t qd2dPolyLine<T>::RemovePoint(std::size_t index)
{
    if (index >= m_points.size())
        Throw<T>("RemovePoint", "End point can't be removed");
    m_points.erase(m_points.begin() + index);
    // The next point has moved into this index; after removal of the last point it equals the new
    // size.
    return index;
}

template <class T>
void qd2dPolyLine<T>::SetBegin(std::size_t index)
{
    if (!this->IsClosed())
        Throw<T>("SetBegin", "Can't cycle begin point on open polyline.");
    if (index >= m_points.size())
        Throw<T>("SetBegin", "Invalid input iterator");
    // Both indices name the point where the chain starts already.
    if (index == 0 || index + 1 == m_points.size())
        return;
    // The repeated point must go before the rotation, or it would land in the middle: A B C A with
    // index 2 becomes A B C, then C A B, then C A B C.
    m_points.pop_back();
    std::rotate(m_points.begin(), m_points.begin() + index, m_points.end());
    m_points.push_back(Point(m_points.front()));
}

template <class T>
T qd2dPolyLine<T>::GetSignedArea() const
{
    if (m_points.size() < 2)
        return 0;
    if (!this->IsClosed())
        throw qdcadcamException(Error::OpenPolylineHasNoArea);
    T area = 0;
    // Each cross product is twice the signed area of the triangle with the origin, and what lies
    // outside cancels. (0,0), (1,0), (1,1), (0,0) adds 0 + 1 + 0, so the area is 0.5.
    for (std::size_t i = 1; i < m_points.size(); ++i)
        area += Cross(m_points[i - 1], m_points[i]);
    return area / 2;
}

template <class T>
void qd2dPolyLine<T>::AddPoint(const Point& point)
{
    // Only the last point is compared, so a chain can still return to its first point.
    if (m_points.empty() || !IsSamePoint(point, m_points.back()))
        m_points.push_back(point);
}

template <class T>
void qd2dPolyLine<T>::AddLinePoints(const qd2dGeometry<T>& geometry)
{
    // For connected curves added in order the start is dropped as a repetition, so three lines
    // give four points. Of an arc only the ends remain.
    AddPoint(geometry.GetStartPoint());
    AddPoint(geometry.GetEndPoint());
}

template class qd2dPolyLine<float>;
template class qd2dPolyLine<double>;
} // namespace cadcam
