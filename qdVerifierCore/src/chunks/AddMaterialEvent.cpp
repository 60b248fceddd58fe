#include "qdVerifierCore/src/chunks/AddMaterialEvent.h"

#include "foundation/qdException.h"
#include "qdVerifierCore/src/chunks/ChunkOperations.h"
#include "qdVerifierCore/src/triangulation/qdvTriangulator.h"
#include "qdVerifierCore/src/workpiece/MeshBoolean.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"

#include <utility>

namespace Verifier
{
AddMaterialEvent::AddMaterialEvent(Material material) : m_material(std::move(material)) {}

AddMaterialEvent::~AddMaterialEvent() = default;

void AddMaterialEvent::Apply(const SimulationEventContext& context) const
{
    auto* workpiece = dynamic_cast<qdvExtFieldWorkpiece*>(&context.workpiece);
    const auto* material = dynamic_cast<const qdvExtFieldWorkpiece*>(m_material.Get());
    if (!workpiece || !material)
        misc::ThrowException("Chunk Moving: Nailtransfer requires the size of nail-fields to match");
    if (HaveSameGrid(*workpiece, *material))
        return AddMaterial(*workpiece, *material);
    const auto ownMaterial = material->Clone(); // others may read it meanwhile
    CombineWithMesh(*workpiece, *qdvTriangulator::Create(*ownMaterial)->CreateMesh(), MeshBoolean::Unite);
}
} // namespace Verifier
