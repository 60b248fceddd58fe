#pragma once

#include "meshes/qdTMesh.h"
#include "tools/parts/qdSolidDefinition.h"

namespace cadcam
{
/// A solid given by its surface. Copies share the mesh, also with the host. A mesh that names points which it doesn't
/// have, or has points that are infinite or no numbers, is refused.
template <class T>
class QD_API qdMeshSolidDefinition : public qdSolidDefinition<T>
{
public:
    using Units = measures::qdMeasurable::Units;

    explicit qdMeshSolidDefinition(Units units);            ///< with an empty mesh
    explicit qdMeshSolidDefinition(const qdTMesh<T>& mesh); ///< copies it
    explicit qdMeshSolidDefinition(const misc::qdAutoPointer<qdTMesh<T>>& mesh);

    const qdTMesh<T>& GetMesh() const { return *m_mesh; } ///< throws when there is none
    const misc::qdAutoPointer<qdTMesh<T>>& GetMeshPointer() const { return m_mesh; }
    void SetMesh(const misc::qdAutoPointer<qdTMesh<T>>& mesh);

    qd3dBoundingBox<T> GetBoundingBox() const override;
    void AcceptVisitor(qdSolidDefinitionVisitorGetter<T>& visitor) const override;

protected:
    /// Converts a copy when others hold the mesh too: they keep theirs.
    void Scale(Units newUnits, const double& factor) override;

private:
    misc::qdAutoPointer<qdTMesh<T>> m_mesh;
};

extern template class qdMeshSolidDefinition<double>;
} // namespace cadcam
