/*
 * Holds a mesh through a counted pointer that copies share, and splits it off before changing it.
 */
#include "tools/parts/qdMeshSolidDefinition.h"

namespace cadcam
{
qdMeshSolidDefinition<double>::qdMeshSolidDefinition(Units units)
    : qdSolidDefinition(units), m_mesh(misc::MakeAutoPointer<qdTMesh<double>>(units))
{
}

qdMeshSolidDefinition<double>::qdMeshSolidDefinition(const qdTMesh<double>& mesh)
    : qdMeshSolidDefinition(misc::MakeAutoPointer<qdTMesh<double>>(mesh))
{
}

qdMeshSolidDefinition<double>::qdMeshSolidDefinition(const misc::qdAutoPointer<qdTMesh<double>>& mesh)
    : qdSolidDefinition(mesh->GetUnits())
{
    SetMesh(mesh);
}

void qdMeshSolidDefinition<double>::SetMesh(const misc::qdAutoPointer<qdTMesh<double>>& mesh)
{
    // Validated before it is stored, so a refused mesh never replaces the present one.
    mesh->Validate();
    m_mesh = mesh;
}

void qdMeshSolidDefinition<double>::StopSharing()
{
    // A sole owner keeps its mesh and saves the deep copy.
    if (m_mesh.GetRefCount() > 1)
        SetMesh(m_mesh.DeepCopy());
}

void qdMeshSolidDefinition<double>::Scale(Units newUnits, const double& factor)
{
    // Must come first, as `SetUnits` changes the mesh in place and other holders would see it.
    StopSharing();
    m_mesh->SetUnits(newUnits, factor == 1.0);
}
} // namespace cadcam
