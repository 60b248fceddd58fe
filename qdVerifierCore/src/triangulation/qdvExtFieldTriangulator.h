/*
 * Triangulates a surface that consists of triangles already: the constructor takes it over, and
 * both ways to get it out only read it.
 */
#pragma once

#include "qdVerifierCore/src/triangulation/StockSurface.h"
#include "qdVerifierCore/src/triangulation/qdvTriangulator.h"

namespace Verifier
{
/// For stocks with overhangs.
class qdvExtFieldTriangulator : public qdvTriangulator
{
public:
    explicit qdvExtFieldTriangulator(Dual::Surface surface) : m_surface(std::move(surface)) {}

    void Triangulate(const TriangleHandler& handler) const override;
    MeshPointer CreateMesh() const override;

private:
    Dual::Surface m_surface;
};
} // namespace Verifier
