#pragma once

#include "qdVerifierCore/src/triangulation/RegionSurface.h"
#include "qdVerifierCore/src/triangulation/qdvTriangulator.h"

namespace Verifier
{
/// For three boards of nails.
class qdvExtFieldTriangulator : public qdvTriangulator
{
public:
    qdvExtFieldTriangulator(const qdvExtFieldWorkpiece& stock, float tolerance, std::int32_t threadCount);

    void Triangulate(const TriangleHandler& handler) const override;
    MeshPointer CreateMesh() const override;

private:
    using Corners = std::array<std::uint32_t, 3>;

    std::int32_t m_threadCount;
    std::vector<Point> m_points;
    std::vector<Corners> m_triangles;
};
} // namespace Verifier
