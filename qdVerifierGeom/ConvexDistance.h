#pragma once

#include "qdverifiermath/qdTPoint3d.h"

#include <array>
#include <cstdint>
#include <optional>
#include <span>

namespace Verifier::geom
{
/// Where a convex body comes nearest to another one.
struct NearestOfConvex
{
    struct Share
    {
        std::uint32_t corner = 0;
        double share = 0;
    };

    double distance;             ///< 0 when both have a point in common
    std::array<Share, 4> shares; ///< of the body's corners in its nearest point

    /// Where the point is when the corners are there.
    template <class T>
    cadcam::qdTPoint3d<double> GetPoint(std::span<const cadcam::qdTPoint3d<T>> corners) const
    {
        cadcam::qdTPoint3d<double> point;
        for (const auto& [corner, share] : shares)
            point += cadcam::qdTPoint3d<double>(corners[corner]) * share;
        return point;
    }
};

/// Bodies are what lies between some points, which may all lie on a plane or a line. Nothing only when they aren't
/// nearer to each other than the limit. A low limit saves time.
std::optional<NearestOfConvex> FindNearestOfConvex(
    std::span<const cadcam::qdTPoint3d<double>> body, std::span<const cadcam::qdTPoint3d<double>> other, double limit);
} // namespace Verifier::geom
