#pragma once

#include "qdVerifierCore/src/bodies/ClosedSurface.h"

#include <vector>

namespace Verifier::SI
{
/// How the points of a surface move that turns about an axis while it goes along that, as the surface sees it: there
/// every point keeps its velocity.
struct SurfaceVelocity
{
    using Vector = ClosedSurface::Vector;

    Vector GetAt(const Vector& point) const { return ofMiddle + Cross(spin, point - middle); }

    Vector middle;
    Vector ofMiddle;
    Vector spin;
};

/// The triangles of a surface, cut where they turn from looking ahead to looking back.
struct DividedFaces
{
    using Vector = ClosedSurface::Vector;

    struct Face
    {
        std::array<std::uint32_t, 3> corners;
        std::uint32_t triangle; ///< that it is a part of
        bool looksAhead;
    };

    /// Between what looks ahead, on the left, and the rest.
    struct Rim
    {
        std::uint32_t from;
        std::uint32_t to;
        std::uint32_t ahead; ///< the triangles on both sides
        std::uint32_t behind;
    };

    std::vector<Vector> points; ///< which the surface doesn't have; they are counted on from its own
    std::vector<Face> faces;
    std::vector<Rim> rims;
};

/// Only triangles whose points have at most one bit in common count, and a rim becomes as many pieces as it needs not
/// to wind by more than the tolerance while it goes on for a share of the way.
DividedFaces DivideFaces(const ClosedSurface& surface, const SurfaceVelocity& velocity, double share, double tolerance,
    const std::vector<std::uint8_t>& bits);
} // namespace Verifier::SI
