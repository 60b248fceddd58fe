#pragma once

#include "meshes/TriangleTree.h"

#include <optional>
#include <span>

namespace Verifier
{
/// The surface of what is nearer to a solid than an offset, or of what is left when that much is taken off it. Several
/// threads may ask at once.
class OffsetSurface
{
public:
    using Point = cadcam::qdTPoint3d<double>;

    /// Below 0 the offset goes inside.
    OffsetSurface(const cadcam::TriangleTree& target, double offset)
        : m_target(target), m_distance(std::abs(offset)), m_side(offset < 0 ? -1 : 1)
    {
    }

    struct Sample
    {
        double height;   ///< above the surface, below 0 under it
        Point direction; ///< in which the height grows, of length 1; 0 on the target itself
    };

    Sample Measure(const Point& place) const;

    /// How far the places between three corners are from the surface: the most, or a little more than that. Anything
    /// below the least interesting error counts as that.
    double GetLargestError(const std::array<Point, 3>& corners, double least) const;

    /// Follows the direction up or down until the surface is there.
    Point Push(Point place) const;

    /// Where a line meets the surface next to a place. Nothing when that is further away than the limit.
    std::optional<Point> FindAlong(const Point& place, const Point& upwards, double limit) const;

    /// Moves a place on the surface to the sharp edge or corner that lies between some others around it, if there is
    /// one. Nothing when that is further away than the limit.
    std::optional<Point> FindEdge(Point place, std::span<const Point> around, double limit) const;

private:
    double FindTooFar(const std::array<Point, 3>& corners, double known, double slack, int halvings) const;

    const cadcam::TriangleTree& m_target;
    double m_distance;
    int m_side;
};
} // namespace Verifier
