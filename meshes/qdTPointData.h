#pragma once

#include "qdverifiermath/qdTPoint3d.h"

namespace cadcam
{
/// A mesh point that carries data.
template <class T, class TData>
struct qdTPointData
{
    TData data;
    qdTPoint3d<T> position;
};

/// The position of any kind of mesh point.
template <class T>
constexpr qdTPoint3d<T>& GetPosition(qdTPoint3d<T>& point)
{
    return point;
}
template <class T>
constexpr const qdTPoint3d<T>& GetPosition(const qdTPoint3d<T>& point)
{
    return point;
}
template <class T, class TData>
constexpr qdTPoint3d<T>& GetPosition(qdTPointData<T, TData>& point)
{
    return point.position;
}
template <class T, class TData>
constexpr const qdTPoint3d<T>& GetPosition(const qdTPointData<T, TData>& point)
{
    return point.position;
}

/// Whether the data of two points in one place are equal, and their order, which tells apart all that differ.
template <class T>
constexpr bool HasSameData(const qdTPoint3d<T>&, const qdTPoint3d<T>&)
{
    return true;
}
template <class T>
constexpr bool IsDataBefore(const qdTPoint3d<T>&, const qdTPoint3d<T>&)
{
    return false;
}
template <class T, class TData>
constexpr bool HasSameData(const qdTPointData<T, TData>& a, const qdTPointData<T, TData>& b)
{
    return a.data == b.data;
}
template <class T, class TData>
constexpr bool IsDataBefore(const qdTPointData<T, TData>& a, const qdTPointData<T, TData>& b)
{
    return a.data < b.data;
}
} // namespace cadcam
