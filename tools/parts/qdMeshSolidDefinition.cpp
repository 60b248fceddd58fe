#include "tools/parts/qdMeshSolidDefinition.h"

#include "foundation/qdNotBuiltYet.h"

namespace cadcam
{
template <class T>
qdMeshSolidDefinition<T>::qdMeshSolidDefinition(Units units) : qdSolidDefinition<T>(units)
{
    QD_NOT_BUILT_YET("an empty mesh for a mesh solid");
}

template <class T>
qdMeshSolidDefinition<T>::qdMeshSolidDefinition(const qdTMesh<T>&) : qdSolidDefinition<T>(Units::Metric)
{
    QD_NOT_BUILT_YET("a mesh solid with a copy of a mesh");
}

template <class T>
qdMeshSolidDefinition<T>::qdMeshSolidDefinition(const misc::qdAutoPointer<qdTMesh<T>>&)
    : qdSolidDefinition<T>(Units::Metric)
{
    QD_NOT_BUILT_YET("a mesh solid with the host's mesh");
}

template <class T>
qd3dBoundingBox<T> qdMeshSolidDefinition<T>::GetBoundingBox() const
{
    QD_NOT_BUILT_YET("the bounding box of a mesh solid");
}

template <class T>
void qdMeshSolidDefinition<T>::AcceptVisitor(qdSolidDefinitionVisitorGetter<T>& visitor) const
{
    visitor.Visit(*this);
}

template <class T>
void qdMeshSolidDefinition<T>::Scale(Units, const double&)
{
    QD_NOT_BUILT_YET("a change of units of a mesh solid");
}

template class qdMeshSolidDefinition<double>;
} // namespace cadcam
