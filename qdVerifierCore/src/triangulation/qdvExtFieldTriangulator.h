#pragma once

#include "qdVerifierCore/src/triangulation/StockSurface.h"
#include "qdVerifierCore/src/triangulation/qdvTriangulator.h"

namespace Verifier
{
/// For stocks with three boards of nails.
class qdvExtFieldTriangulator : public qdvTriangulator
{
public:
    qdvExtFieldTriangulator(const qdvExtFieldWorkpiece& stock, float tolerance, std::int32_t threadCount)
        : m_surface(stock, tolerance, threadCount)
    {
    }

    void Triangulate(const TriangleHandler& handler) const override;
    MeshPointer CreateMesh() const override;

private:
    Dual::StockSurface m_surface;
};
} // namespace Verifier
