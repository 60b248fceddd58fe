#pragma once

#include "qdVerifierCore/SolidIntersection/src/surfaces/NailCrossings.h"
#include "qdVerifierCore/src/bodies/ClosedSurface.h"
#include "qdverifiermath/Quaternion.h"

#include <vector>

namespace Verifier
{
class qdvLinearToolTrace;
}

namespace Verifier::SI
{
struct TurnLimits;

/// The middle of a surface goes straight while the surface keeps its orientation.
struct SurfaceStep
{
    using Vector = ClosedSurface::Vector;

    MATH::Quaternion<double> rotation;
    Vector from;
    Vector to;
    double startTime = 0; ///< as shares of the move
    double endTime = 1;
};

/// The same steps for any tool as `DivideIntoStraightSteps` makes for those of revolution.
std::vector<SurfaceStep> DivideIntoSteps(
    const qdvLinearToolTrace& move, const ClosedSurface& surface, const TurnLimits& limits);

/// What a solid sweeps on a straight step.
///
/// It is bounded by the triangles at the start that look back or sideways, by the others at the end, and by a wall
/// along every edge between the two kinds. That is exact for any solid; where it folds onto itself, the wall and the
/// triangles lie within each other, and the nails count how often.
class SurfaceSweep
{
public:
    using Vector = ClosedSurface::Vector;

    /// The surface must outlive this.
    SurfaceSweep(const ClosedSurface& surface, const SurfaceStep& step);

    geom::TAlignedBox3<float> GetBox() const;

    void AddTo(NailCrossings& crossings) const;

    /// Points out of the swept solid, at a place on a triangle that the crossings name. Triangles that stand for a
    /// round surface share it as that has it.
    Vector GetNormal(std::uint32_t triangle, const Vector& place) const;

private:
    Vector GetFaceNormal(const ClosedSurface::Triangle& face, const Vector& way, const Vector& place) const;
    Vector GetWallNormal(const ClosedSurface::Edge& edge, const Vector& place) const;
    Vector GetWallEndNormal(const ClosedSurface::Edge& edge, std::uint32_t end, const Vector& wallNormal) const;

    const ClosedSurface& m_surface;
    SurfaceStep m_step;
    Vector m_way;
    std::vector<Vector> m_points;           ///< at the start
    std::vector<std::uint8_t> m_looksAhead; ///< for every triangle
};
} // namespace Verifier::SI
