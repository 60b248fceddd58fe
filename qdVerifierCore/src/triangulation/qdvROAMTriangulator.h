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

    void Triangulate(const TriangleHandler& handler) const override;
    MeshPointer CreateMesh() const override;

private:
    Point GetPosition(const Roam::qdvROAMTerrain::Corner& corner) const;

    const qdvHeightField2d& m_field;
    std::int32_t m_threadCount;
    Roam::qdvROAMTerrain m_terrain;
};
} // namespace Verifier
