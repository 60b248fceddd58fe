#pragma once

#include "qdVerifierCore/src/bodies/ClosedSurface.h"

#include <functional>
#include <vector>

namespace Verifier::SI
{
/// The velocity of each point of a surface in a screw motion: it turns about an axis and moves along it. In the
/// surface's own coordinates the velocity of a point stays the same during the whole motion.
struct SurfaceVelocity
{
    using Vector = ClosedSurface::Vector;

    Vector GetAt(const Vector& point) const { return ofMiddle + Cross(spin, point - middle); }

    Vector middle;
    Vector ofMiddle;
    Vector spin;
};

/// The triangles of a surface in a screw motion, divided into parts that look ahead (their normal points in the
/// direction in which they move) and parts that look back.
///
/// The velocity changes linearly over a triangle, and its normal is constant. So the border between the two parts is a
/// straight line, and lies where the velocity is at right angles to the normal:
///
///      looks ahead
///     ------ border, called rim ------   velocity at right angles to the normal
///      looks back
struct DividedFaces
{
    using Vector = ClosedSurface::Vector;

    struct Face
    {
        std::array<std::uint32_t, 3> corners;
        std::uint32_t triangle; ///< the triangle of the surface that it is a part of
        bool looksAhead;
    };

    /// A border line. What looks ahead lies on its left.
    struct Rim
    {
        std::uint32_t from;
        std::uint32_t to;
        std::uint32_t ahead; ///< the triangles on both sides
        std::uint32_t behind;
    };

    std::vector<Vector> points; ///< new points on edges; their numbers continue those of the surface's points
    std::vector<Face> faces;
    std::vector<Rim> rims;
};

/// Returns a bit for each side of the stock's box beyond which a point of the surface stays during the whole motion.
using FindSides = std::function<std::uint8_t(const ClosedSurface::Vector& point)>;

/// Divides the triangles and finds the rims.
///
/// Triangles that stay beyond two sides of the stock or more are left out. Later each rim sweeps a wall of flat
/// quadrilaterals, each for a `share` of the motion. Long rims are split until these differ from the true, twisted wall
/// by the tolerance at most, except where they stay beyond a side.
DividedFaces DivideFaces(const ClosedSurface& surface, const SurfaceVelocity& velocity, double share, double tolerance,
    const FindSides& findSides);
} // namespace Verifier::SI
