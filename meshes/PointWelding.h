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

/// Points without those that coincide, and for each old point its place among them.
template <class TPoint>
struct WeldedPoints
{
    std::vector<TPoint> points;
    std::vector<std::uint32_t> newIndices;
};

/// Joins the points that lie in one place, within the precision of meshes, and carry the same data.
template <class T, class TPoint>
class PointWelder
{
public:
    explicit PointWelder(const std::vector<TPoint>& points) : m_points(points) {}

    /// The result is in the order of `IsBefore` with this tolerance.
    WeldedPoints<TPoint> Weld(T orderTolerance);

private:
    struct Group ///< points that are equal to the last bit
    {
        qdTPoint3d<T> position; ///< beside the index, as sorting reads little else
        std::uint32_t point;    ///< one of them
        std::uint32_t number;
    };

    void GroupEqualPoints();

    const std::vector<TPoint>& m_points;
    std::vector<Group> m_groups;
    std::vector<std::uint32_t> m_groupOfPoint;
};

template <class T, class TPoint>
WeldedPoints<TPoint> PointWelder<T, TPoint>::Weld(T orderTolerance)
{
    GroupEqualPoints(); // the tolerant order can't be trusted to bring them together
    std::ranges::stable_sort(m_groups,
        [&](const Group& a, const Group& b)
        {
            if (IsBefore(a.position, b.position, orderTolerance))
                return true;
            return !IsBefore(b.position, a.position, orderTolerance) &&
                   IsDataBefore(m_points[a.point], m_points[b.point]);
        });

    WeldedPoints<TPoint> result;
    std::vector<std::uint32_t> indexOfGroup(m_groups.size());
    for (const Group& group : m_groups)
    {
        const TPoint& point = m_points[group.point];
        if (result.points.empty() || !HasSameData(result.points.back(), point) ||
            !AreWithin(GetPosition(result.points.back()), group.position, kMeshPrecision<T>))
            result.points.push_back(point);
        indexOfGroup[group.number] = static_cast<std::uint32_t>(result.points.size() - 1);
    }

    result.newIndices = std::move(m_groupOfPoint);
    for (std::uint32_t& index : result.newIndices)
        index = indexOfGroup[index];
    result.points.shrink_to_fit();
    return result;
}

template <class T, class TPoint>
void PointWelder<T, TPoint>::GroupEqualPoints()
{
    std::vector<Group> points;
    points.reserve(m_points.size());
    for (const TPoint& point : m_points)
        points.push_back({GetPosition(point), static_cast<std::uint32_t>(points.size()), 0});
    std::ranges::sort(points,
        [&](const Group& a, const Group& b)
        {
            const auto& p = a.position;
            const auto& q = b.position;
            if (p != q)
                return std::tie(p.x, p.y, p.z) < std::tie(q.x, q.y, q.z);
            return IsDataBefore(m_points[a.point], m_points[b.point]);
        });

    m_groupOfPoint.resize(points.size());
    for (const Group& point : points)
    {
        if (m_groups.empty() || point.position != m_groups.back().position ||
            !HasSameData(m_points[point.point], m_points[m_groups.back().point]))
            m_groups.push_back({point.position, point.point, static_cast<std::uint32_t>(m_groups.size())});
        m_groupOfPoint[point.point] = m_groups.back().number;
    }
}
} // namespace cadcam
