/*
 * Adds the material of a stored stock to the workpiece of a simulation, and tells whether the
 * event holds a given material. Both methods need the extended model on each side: Adds answers
 * false without it, while Apply requires it. Apply adds the material directly where the grids are
 * the same, and otherwise turns it into a mesh and unites that with the workpiece.
 */
#include "qdVerifierCore/src/chunks/AddMaterialEvent.h"

#include "foundation/Require.h"
#include "qdVerifierCore/src/chunks/ChunkOperations.h"
#include "qdVerifierCore/src/triangulation/qdvTriangulator.h"
#include "qdVerifierCore/src/workpiece/MeshBoolean.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"

#include <algorithm>

namespace Verifier
{
bool AddMaterialEvent::Adds(const qdvExtFieldWorkpiece& material) const
{
    const auto isSamePoint = [](const qdvSurfaceElement& a, const qdvSurfaceElement& b)
    {
        // The chunk's number is made equal in a copy, so that only the remaining data and the
        // exact height decide.
        qdvVertexData data = a.data;
        data.chunkId = b.data.chunkId;
        return a.height == b.height && data == b.data;
    };
    const auto isSameNail = [&](const qdvNail& a, const qdvNail& b) { return std::ranges::equal(a, b, isSamePoint); };
    const auto* own = value ? value->FindExtended() : nullptr;
    // The grids are compared first, because equal heights mean the same place only on the same
    // grid.
    return own && HaveSameGrid(*own, material) &&
           std::ranges::equal(own->GetSurfaces(), material.GetSurfaces(),
               [&](const qdvListSurface& a, const qdvListSurface& b)
               { return std::ranges::equal(a.GetNails(), b.GetNails(), isSameNail); });
}

void AddMaterialEvent::Apply(const SimulationEventContext& context) const
{
    auto* workpiece = context.workpiece.FindExtended();
    const auto* material = value ? value->FindExtended() : nullptr;
    misc::Require(workpiece && material, "Chunk Moving: Nailtransfer requires the size of nail-fields to match");
    if (HaveSameGrid(*workpiece, *material))
        return AddMaterial(*workpiece, *material);
    const auto ownMaterial = material->Clone(); // others may read it meanwhile
    // The mesh doesn't depend on the grid it came from, so it can be united with nails of another
    // spacing or position.
    CombineWithMesh(*workpiece, *qdvTriangulator::Create(*ownMaterial)->CreateMesh(), MeshBoolean::Unite);
}
} // namespace Verifier
