#pragma once

#include "meshes/TriangleTree.h"

#include <optional>
#include <span>

namespace Verifier
{
/// All points at one distance from a target. Several threads may ask at once.
class OffsetSurface
{
public:
    using Point = cadcam::qdTPoint3d<double>;

    OffsetSurface(const cadcam::TriangleTree& target, double distance) : m_target(target), m_distance(distance) {}

    struct Sample
    {
        double error;    ///< how much further the place is from the target than the surface
        Point direction; ///< away from the target, of length 1; 0 on the target itself
    };

    Sample Measure(const Point& place) const;

    /// Follows the direction away from the target, or back to it, until the surface is there.
    Point Push(Point place) const;

    /// The place on the surface that is next to all of these. Where the surface has a sharp edge or corner between
    /// them, it is on that. Nothing when it would be further from their middle than the limit.
    std::optional<Point> FindBetween(std::span<const Point> places, double limit) const;

    struct Deviation
    {
        double error; ///< never below 0
        Point place;
    };

    /// Where a straight line strays most from the surface. Its ends don't count.
    Deviation FindWorstPlace(const Point& from, const Point& to, double tolerance) const;

private:
    const cadcam::TriangleTree& m_target;
    double m_distance;
};
} // namespace Verifier
