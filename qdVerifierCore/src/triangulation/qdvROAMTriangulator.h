#pragma once

#include "qdVerifierCore/src/triangulation/qdvROAMTerrain.h"
#include "qdVerifierCore/src/triangulation/qdvTriangulator.h"

namespace Verifier
{
/// For height fields. The triangles adapt to the surface: they are small only where it bends.
class qdvROAMTriangulator : public qdvTriangulator
{
public:
    /// The surface strays from the nails by less than the tolerance. The field must not change any more.
    qdvROAMTriangulator(const qdvHeightField2d& field, float tolerance, std::int32_t threadCount);

    /// At least for what lies in a part of space.
    qdvROAMTriangulator(const qdvHeightField2d& field, float tolerance, std::int32_t threadCount,
        const geom::TAlignedBox3<float>& part);

    /// The surface comes in patches, which may be asked for by several threads.
    std::int32_t GetPatchCount() const { return m_terrain.GetPatchCount(); }
    std::vector<Triangle> GetTriangles(std::int32_t patch) const;

    /// What the nails outside of it change in the patch changes its division, too: a number for how it is divided into
    /// triangles.
    geom::TAlignedBox3<float> GetSpace(std::int32_t patch) const;
    std::uint64_t GetDivision(std::int32_t patch) const { return m_terrain.GetDivision(patch); }

    void Triangulate(const TriangleHandler& handler) const override;
    MeshPointer CreateMesh() const override;

private:
    Point GetPosition(const Roam::qdvROAMTerrain::Corner& corner) const;

    const qdvHeightField2d& m_field;
    std::pair<Roam::GridPoint, Roam::GridPoint> m_part;
    std::int32_t m_threadCount;
    Roam::qdvROAMTerrain m_terrain;
};
} // namespace Verifier
