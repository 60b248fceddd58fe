#pragma once

#include "qdVerifierCore/src/triangulation/fields/qdvROAMTerrain.h"
#include "qdVerifierCore/src/triangulation/qdvTriangulator.h"

namespace Verifier
{
/// Makes meshes of height fields. The triangles are small only where the surface bends.
class qdvROAMTriangulator : public qdvTriangulator
{
public:
    /// Makes at least the surface in a part of space. It strays from the nails by less than the tolerance. The field
    /// must not change any more.
    qdvROAMTriangulator(const qdvHeightField2d& field, float tolerance, std::int32_t threadCount,
        const geom::TAlignedBox3<float>& part = kEverywhere, const ToolWays* toolWays = nullptr);

    void Triangulate(const TriangleHandler& handler) const override;
    MeshPointer CreateMesh() const override;

private:
    std::int32_t m_threadCount;
    Roam::qdvROAMTerrain m_terrain;
};
} // namespace Verifier
