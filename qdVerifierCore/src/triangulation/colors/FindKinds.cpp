/*
 * Colours a finished triangulation from the stock: `findKind` judges the surface data found at the
 * mean of each triangle's corners, along the triangle's own normal, and overwrites its kind.
 */
#include "qdVerifierCore/src/triangulation/colors/FindKinds.h"

#include "qdVerifierCore/src/workpiece/FindSurfaceData.h"

namespace Verifier::Dual
{
void FindKinds(Surface& surface, const qdvWorkpiece& stock, const KindFinder& findKind)
{
    for (Triangle& triangle : surface.triangles)
    {
        const auto& [a, b, c] = triangle.corners;
        const Vector middle = (surface.vertices[a] + surface.vertices[b] + surface.vertices[c]) / 3;
        triangle.kind = findKind(FindSurfaceData(stock, middle, triangle.normal), middle);
    }
}
} // namespace Verifier::Dual
