#pragma once

#include "meshes/MeshTolerances.h"
#include "meshes/qdTPointData.h"

#include <algorithm>
#include <bit>
#include <cstdint>
#include <tuple>
#include <type_traits>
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

    std::vector<Group> groups; ///< in the order of their first points
    std::vector<std::uint32_t> groupOfPoint;
};

/// The same for the same place; its upper half is spread evenly.
template <class T>
std::uint64_t GetHash(const qdTPoint3d<T>& position)
{
    using Bits = std::conditional_t<sizeof(T) == sizeof(std::uint32_t), std::uint32_t, std::uint64_t>;
    constexpr std::uint64_t kSpread = 0x9e3779b97f4a7c15;
    const auto getBits = [](T value) -> std::uint64_t { return std::bit_cast<Bits>(value + T(0)); }; // -0 + 0 is 0
    const std::uint64_t hash = (std::rotl(getBits(position.x), 32) ^ getBits(position.y)) * kSpread;
    return (hash ^ hash >> 32 ^ getBits(position.z)) * kSpread;
}

inline constexpr std::uint32_t kFreePlace = 0xffffffff;

/// The place that holds the wanted number, or the free one where it belongs.
template <class TIsOther>
std::uint32_t& FindPlace(std::vector<std::uint32_t>& table, std::uint64_t hash, const TIsOther& isOther)
{
    const std::uint64_t last = table.size() - 1; // the size is a power of 2
    std::uint64_t place = hash >> 32 & last;
    while (table[place] != kFreePlace && isOther(table[place]))
        place = (place + 1) & last;
    return table[place];
}

template <class T, class TPoint>
EqualPoints<T> GroupEqualPoints(const std::vector<TPoint>& points)
{
    EqualPoints<T> result;
    auto& groups = result.groups;
    result.groupOfPoint.reserve(points.size());
    std::vector<std::uint32_t> table(1024, kFreePlace);
    for (std::uint32_t point = 0; point < points.size(); ++point)
    {
        const auto& position = GetPosition(points[point]);
        std::uint32_t& group = FindPlace(table, GetHash(position),
            [&](std::uint32_t other)
            { return groups[other].position != position || !HasSameData(points[groups[other].point], points[point]); });
        const bool isNew = group == kFreePlace;
        if (isNew)
        {
            group = static_cast<std::uint32_t>(groups.size());
            groups.push_back({position, point, group});
        }
        result.groupOfPoint.push_back(group);

        if (isNew && 2 * groups.size() > table.size())
        {
            table.assign(2 * table.size(), kFreePlace);
            for (const auto& old : groups)
                FindPlace(table, GetHash(old.position), [](std::uint32_t) { return true; }) = old.number;
        }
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
/// the order of `IsBefore` with the given tolerance. No point may be infinite or no number.
template <class T, class TPoint>
WeldedPoints<TPoint> WeldPoints(const std::vector<TPoint>& points, T orderTolerance)
{
    using Group = typename EqualPoints<T>::Group;
    auto [groups, groupOfPoint] = GroupEqualPoints<T>(points);      // the tolerant order may not bring them together
    std::ranges::sort(groups, [&](const Group& a, const Group& b) { // so the triangles' order doesn't matter
        const auto& p = a.position;
        const auto& q = b.position;
        return p != q ? std::tie(p.x, p.y, p.z) < std::tie(q.x, q.y, q.z)
                      : IsDataBefore(points[a.point], points[b.point]);
    });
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
