#pragma once

#include "qdVerifierCore/SolidIntersection/src/surfaces/DividedFaces.h"
#include "qdVerifierCore/SolidIntersection/src/surfaces/NailCrossings.h"
#include "qdVerifierCore/SolidIntersection/src/surfaces/SurfaceStep.h"
#include "qdVerifierGeom/Everywhere.h"

#include <vector>

namespace Verifier::SI
{
/// What flat walls have to be like that stand for winding ones.
struct ScrewFineness
{
    using Box = geom::TAlignedBox3<float>;

    double error = 1e-3;     ///< how far they may be off
    Box stock = kEverywhere; ///< where that matters: around all nails, whatever their direction
};

/// What a solid sweeps on a step.
///
/// It is bounded by the parts of the surface that look back or sideways, at the start, by the others at the end, and by
/// a wall along every rim between the two kinds. Seen from the solid, the kinds stay the same all the way, also on a
/// screw. So that is exact for any solid. Where it folds onto itself, the wall and the surface lie within each other,
/// and the nails count how often.
class SurfaceSweep
{
public:
    using Vector = ClosedSurface::Vector;

    /// The surface must outlive this. Straight steps are exact.
    SurfaceSweep(const ClosedSurface& surface, const SurfaceStep& step, const ScrewFineness& fineness = {});

    bool IsStraight() const { return m_step.IsStraight(); }
    geom::TAlignedBox3<float> GetBox() const;

    /// Adds all triangles around it to nail crossings, or to what takes triangles as they do.
    template <class Target>
    void AddTo(Target& target) const;

    /// Points out of the swept solid, at a place on a triangle that the crossings name. Triangles that stand for a
    /// round surface share it as that has it.
    Vector GetNormal(std::uint32_t triangle, const Vector& place) const;

private:
    using Rim = DividedFaces::Rim;

    void FindStraightRims();
    void FollowScrew(const ScrewFineness& fineness);
    double GetReach(const geom::TAlignedBox3<float>& box) const;
    std::vector<std::uint8_t> FindSides(const geom::TAlignedBox3<float>& box) const;
    const Vector& GetPoint(std::uint32_t index) const;
    std::vector<Vector> Place(const std::vector<Vector>& points, double share) const;

    // In the frame of the surface.
    Vector GetFaceNormal(std::uint32_t triangle, const Vector& place) const;
    Vector GetRimNormal(const Rim& rim, const Vector& place, const Vector& along) const;

    const ClosedSurface& m_surface;
    SurfaceStep m_step;
    MATH::Frame<double> m_first; ///< the middle at the start
    MATH::Frame<double> m_last;  ///< the middle at the end
    SurfaceVelocity m_velocity;
    std::vector<Vector> m_start; ///< all points there
    std::vector<Rim> m_rims;

    std::vector<std::uint8_t> m_looksAhead; ///< on a straight step, for every triangle

    // On a screw.
    DividedFaces m_divided;
    std::vector<Vector> m_end;
    std::vector<std::vector<Vector>> m_rimPlaces; ///< from the start to the end; the rims name their points in them
    std::vector<std::uint32_t> m_rimPoints;       ///< the same among all points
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
