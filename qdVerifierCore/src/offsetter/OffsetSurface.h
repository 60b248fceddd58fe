#pragma once

#include "meshes/TriangleTree.h"

#include <array>
#include <optional>

namespace Verifier
{
/// The border of what is at least some distance away from a mesh, on one side of it. It is made of planes over the
/// triangles, cylinders around the edges and balls around the corners, and where these meet it has edges and tips that
/// are as sharp as can be. Several threads may ask at once.
class OffsetSurface
{
public:
    using Point = cadcam::qdTPoint3d<double>;

    OffsetSurface(const cadcam::TriangleTree& target, double distance) : m_target(target), m_distance(distance) {}

    /// The nearest place of the surface to one that lies between it and the target, or else one next to it. So what
    /// lies beyond an edge or tip goes right there. Where no surface is in reach on this side of the target, it is the
    /// place that comes nearest to its distance.
    Point FindNearest(const Point& place) const;

    /// How far the surface is from a place beyond it, in a direction of length 1. Nothing if that is more than the
    /// reach.
    std::optional<double> FindDepth(const Point& place, const Point& direction, double reach) const;

    /// How far the places between three corners are from the surface: the most, or a little more than that. Anything
    /// below the least interesting error counts as that.
    double GetLargestError(const std::array<Point, 3>& corners, double least) const;

private:
    struct Corner
    {
        Point place;
        cadcam::TriangleTree::Nearest nearest;
    };
    Corner Measure(const Point& place) const { return {place, *m_target.FindNearest(place)}; }

    double FindTooFar(const std::array<Corner, 3>& corners, double known, double slack, int halvings) const;

    const cadcam::TriangleTree& m_target;
    double m_distance;
};
} // namespace Verifier
