#pragma once

#include "meshes/MeshTolerances.h"
#include "meshes/qdTPointData.h"

#include <algorithm>
#include <cstdint>
#include <tuple>
#include <vector>

namespace cadcam
{
/// Whether `a` is the smaller one in the first coordinate in which the points differ by more than the tolerance.
/// No true order: of three points in a row, the outer two may differ although neither differs from the middle one.
template <class T>
bool IsBefore(const qdTPoint3d<T>& a, const qdTPoint3d<T>& b, T tolerance)
{
    if (std::abs(a.x - b.x) > tolerance)
        return a.x < b.x;
    if (std::abs(a.y - b.y) > tolerance)
        return a.y < b.y;
    return std::abs(a.z - b.z) > tolerance && a.z < b.z;
}

/// Points that are equal to the last bit, with their data.
template <class T>
struct EqualPoints
{
    struct Group
    {
        qdTPoint3d<T> position; ///< beside the index, as sorting reads little else
        std::uint32_t point;    ///< the first of them
        std::uint32_t number;
    };

    std::vector<Group> groups; ///< in the order of their coordinates
    std::vector<std::uint32_t> groupOfPoint;
};

/// No point may be infinite or no number.
template <class T, class TPoint>
EqualPoints<T> GroupEqualPoints(const std::vector<TPoint>& points)
{
    using Group = typename EqualPoints<T>::Group;
    std::vector<Group> sorted;
    sorted.reserve(points.size());
    for (const TPoint& point : points)
        sorted.push_back({GetPosition(point), static_cast<std::uint32_t>(sorted.size()), 0});
    std::ranges::sort(sorted,
        [&](const Group& a, const Group& b)
        {
            const auto& p = a.position;
            const auto& q = b.position;
            if (p != q)
                return std::tie(p.x, p.y, p.z) < std::tie(q.x, q.y, q.z);
            if (IsDataBefore(points[a.point], points[b.point]))
                return true;
            return !IsDataBefore(points[b.point], points[a.point]) && a.point < b.point;
        });

    EqualPoints<T> result;
    result.groupOfPoint.resize(points.size());
    for (const Group& next : sorted)
    {
        if (result.groups.empty() || next.position != result.groups.back().position ||
            !HasSameData(points[next.point], points[result.groups.back().point]))
            result.groups.push_back({next.position, next.point, static_cast<std::uint32_t>(result.groups.size())});
        result.groupOfPoint[next.point] = result.groups.back().number;
    }
    return result;
}

/// Points without those that coincide, and for each old point its place among them.
template <class TPoint>
struct WeldedPoints
{
    std::vector<TPoint> points;
    std::vector<std::uint32_t> newIndices;
};

/// Joins the points that lie in one place, within the precision of meshes, and carry the same data. The result is in
/// the order of `IsBefore` with the given tolerance.
template <class T, class TPoint>
WeldedPoints<TPoint> WeldPoints(const std::vector<TPoint>& points, T orderTolerance)
{
    using Group = typename EqualPoints<T>::Group;
    auto [groups, groupOfPoint] = GroupEqualPoints<T>(points); // the tolerant order may not bring them together
    std::ranges::stable_sort(groups,
        [&](const Group& a, const Group& b)
        {
            if (IsBefore(a.position, b.position, orderTolerance))
                return true;
            return !IsBefore(b.position, a.position, orderTolerance) && IsDataBefore(points[a.point], points[b.point]);
        });

    WeldedPoints<TPoint> result;
    std::vector<std::uint32_t> indexOfGroup(groups.size());
    for (const Group& group : groups)
    {
        const TPoint& point = points[group.point];
        if (result.points.empty() || !HasSameData(result.points.back(), point) ||
            !AreWithin(GetPosition(result.points.back()), group.position, kMeshPrecision<T>))
            result.points.push_back(point);
        indexOfGroup[group.number] = static_cast<std::uint32_t>(result.points.size() - 1);
    }

    for (std::uint32_t& index : groupOfPoint)
        index = indexOfGroup[index];
    result.newIndices = std::move(groupOfPoint);
    result.points.shrink_to_fit();
    return result;
}
} // namespace cadcam
