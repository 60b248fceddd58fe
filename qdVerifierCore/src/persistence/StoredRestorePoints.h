#pragma once

#include "qdVerifierCore/src/persistence/SerializeAll.h"

#include <boost/serialization/map.hpp>

#include <algorithm>
#include <cstdint>
#include <map>
#include <tuple>

namespace Verifier
{
/// A list's restore points: how long the list was at each. What comes after its present end stays behind.
template <class Point, class... Rest>
struct StoredRestorePoints
{
    /// Old files have none, later ones have them in another form.
    template <class Archive>
    void Serialize(Archive& archive, bool areThere, bool arePresentForm)
    {
        if (!areThere)
            return;
        if (!arePresentForm)
            return LoadOldTimes(archive);
        std::apply([&](auto&... unused) { SerializeAll(archive, points, unused..., lastTime); }, rest);
        points.erase(points.upper_bound(lastTime), points.end());
    }

    /// They have 32 bits, and nothing tells which point is the present one.
    template <class Archive>
    void LoadOldTimes(Archive& archive)
    {
        std::map<std::int32_t, Point> oldPoints;
        std::apply([&](auto&... unused) { SerializeAll(archive, oldPoints, unused...); }, rest);
        points.insert(oldPoints.begin(), oldPoints.end());
    }

    void Add(std::int64_t time, Point point)
    {
        points.emplace(time, std::move(point));
        lastTime = std::max(lastTime, time);
    }

    std::map<std::int64_t, Point> points;
    std::tuple<Rest...> rest;
    std::int64_t lastTime = -1;
};

/// What a restore point knows of a value that changes from move to move.
template <class T>
struct StoredChangePoint
{
    auto GetFields() { return std::tie(changeCount, lastIndex, lastValue); }

    std::uint64_t changeCount = 0;
    std::int32_t lastIndex = 0;
    T lastValue{};
};
} // namespace Verifier
