#include "tools/parts/qdMeshSolidDefinition.h"

namespace cadcam
{
template <class T>
qdMeshSolidDefinition<T>::qdMeshSolidDefinition(Units units)
    : qdSolidDefinition<T>(units), m_mesh(misc::MakeAutoPointer<qdTMesh<T>>(units))
{
}

template <class T>
qdMeshSolidDefinition<T>::qdMeshSolidDefinition(const qdTMesh<T>& mesh)
    : qdMeshSolidDefinition(misc::MakeAutoPointer<qdTMesh<T>>(mesh))
{
}

template <class T>
qdMeshSolidDefinition<T>::qdMeshSolidDefinition(const misc::qdAutoPointer<qdTMesh<T>>& mesh)
    : qdSolidDefinition<T>(mesh->GetUnits())
{
    SetMesh(mesh);
}

template <class T>
void qdMeshSolidDefinition<T>::SetMesh(const misc::qdAutoPointer<qdTMesh<T>>& mesh)
{
    mesh->Validate();
    m_mesh = mesh;
}

template <class T>
qd3dBoundingBox<T> qdMeshSolidDefinition<T>::GetBoundingBox() const
{
    return m_mesh->GetBoundingBox();
}

template <class T>
void qdMeshSolidDefinition<T>::AcceptVisitor(qdSolidDefinitionVisitorGetter<T>& visitor) const
{
    visitor.Visit(*this);
}

template <class T>
void qdMeshSolidDefinition<T>::Scale(Units newUnits, const double& factor)
{
    if (m_mesh.GetRefCount() > 1)
        m_mesh = m_mesh.DeepCopy();
    m_mesh->SetUnits(newUnits, factor == 1.0);
}

template class qdMeshSolidDefinition<double>;
} // namespace cadcam
