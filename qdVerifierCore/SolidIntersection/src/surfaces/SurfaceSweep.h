#pragma once

#include "qdVerifierCore/SolidIntersection/src/surfaces/DividedFaces.h"
#include "qdVerifierCore/SolidIntersection/src/surfaces/NailCrossings.h"
#include "qdVerifierCore/SolidIntersection/src/surfaces/SurfaceStep.h"
#include "qdVerifierGeom/Everywhere.h"

#include <vector>

namespace Verifier::SI
{
/// How finely the twisted walls of a screw motion are divided into flat ones.
struct ScrewFineness
{
    using Box = geom::TAlignedBox3<float>;

    double error = 1e-3;     ///< how far they may be from the true walls
    Box stock = kEverywhere; ///< only walls in this box have to be exact; it contains all nails
};

/// The closed surface of what a solid sweeps in one movement.
///
/// It is built as a shadow volume is in computer graphics. Triangles that look ahead, in the direction in which they
/// move, are taken at the end of the movement, all others at its start. Each rim, the border between the two kinds,
/// sweeps a wall that connects them:
///
///             .---- wall ----.
///             |              |
///       start |              | end      --> movement
///             |              |
///             '---- wall ----'
///
/// On a screw motion the same works with triangles that are divided where they turn from looking ahead to looking back
/// (`DividedFaces`). The result may intersect itself, for instance when a hollow solid passes its own start. That is no
/// problem for `NailCrossings`, which counts how often a nail enters and leaves.
class SurfaceSweep
{
public:
    using Vector = ClosedSurface::Vector;

    /// The surface must outlive this object. `fineness` only matters for screw motions: straight ones are exact.
    SurfaceSweep(const ClosedSurface& surface, const SurfaceStep& step, const ScrewFineness& fineness = {});

    bool IsStraight() const { return m_step.IsStraight(); }
    geom::TAlignedBox3<float> GetBox() const;

    /// Adds all triangles to a `NailCrossings`, or to an object with the same `Place` and `AddTriangle`.
    template <class Target>
    void AddTo(Target& target) const;

    /// The normal that points out of the swept solid, at a place on the triangle with this name in `NailCrossings`.
    /// Where triangles imitate a round surface, it is the normal of the round surface.
    Vector GetNormal(std::uint32_t triangle, const Vector& place) const;

private:
    using Rim = DividedFaces::Rim;

    void FindStraightRims();
    void FollowScrew(const ScrewFineness& fineness);
    double GetReach(const geom::TAlignedBox3<float>& box) const;
    FindSides MakeFindSides(const geom::TAlignedBox3<float>& box) const;
    const Vector& GetPoint(std::uint32_t index) const;
    std::vector<Vector> Place(const std::vector<Vector>& points, double share) const;

    // In the surface's own coordinates.
    Vector GetFaceNormal(std::uint32_t triangle, const Vector& place) const;
    Vector GetRimNormal(const Rim& rim, const Vector& place, const Vector& along) const;

    const ClosedSurface& m_surface;
    SurfaceStep m_step;
    MATH::Frame<double> m_first; ///< position and orientation at the start
    MATH::Frame<double> m_last;  ///< position and orientation at the end
    SurfaceVelocity m_velocity;
    std::vector<Vector> m_start; ///< all points at the start, in the stock's coordinates
    std::vector<Rim> m_rims;

    std::vector<std::uint8_t> m_looksAhead; ///< for every triangle, if the movement is straight

    // Only for screw motions.
    DividedFaces m_divided;
    std::vector<Vector> m_end;
    /// The rims' points at several moments from the start to the end; `m_rims` holds indices into these.
    std::vector<std::vector<Vector>> m_rimPlaces;
    std::vector<std::uint32_t> m_rimPoints; ///< number of each of these points among all points
};

template <class Target>
void SurfaceSweep::AddTo(Target& target) const
{
    const bool isStraight = m_step.IsStraight();
    const auto start = target.Place(m_start, {});
    const auto end = isStraight ? target.Place(m_start, m_step.to - m_step.from) : target.Place(m_end, {});

    const auto count = static_cast<std::uint32_t>(m_surface.triangles.size());
    const auto addFace = [&](const std::array<std::uint32_t, 3>& corners, std::uint32_t triangle, bool looksAhead)
    {
        const auto& points = looksAhead ? end : start;
        target.AddTriangle(
            points[corners[0]], points[corners[1]], points[corners[2]], looksAhead ? count + triangle : triangle);
    };
    for (std::uint32_t i = 0; i < m_looksAhead.size(); ++i)
        addFace(m_surface.triangles[i].corners, i, m_looksAhead[i]);
    for (const DividedFaces::Face& face : m_divided.faces)
        addFace(face.corners, face.triangle, face.looksAhead);

    std::uint32_t name = NailCrossings::kWall;
    const auto addWalls = [&](const auto& from, const auto& to)
    {
        for (const Rim& rim : m_rims)
        {
            target.AddTriangle(from[rim.from], from[rim.to], to[rim.to], name);
            target.AddTriangle(from[rim.from], to[rim.to], to[rim.from], name);
            ++name;
        }
    };
    if (isStraight)
        return addWalls(start, end);
    auto last = target.Place(m_rimPlaces.front(), {});
    for (std::size_t i = 1; i < m_rimPlaces.size(); ++i)
    {
        auto next = target.Place(m_rimPlaces[i], {});
        addWalls(last, next);
        last = std::move(next);
    }
}
} // namespace Verifier::SI
