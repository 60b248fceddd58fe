#pragma once

#include "meshes/qdTMesh.h"
#include "tools/parts/qdSolidDefinition.h"

namespace cadcam
{
/// A solid given by its surface. Copies share the mesh, also with the host. A mesh that names points which it doesn't
/// have, or has points that are infinite or no numbers, is refused.
template <>
class QD_API qdMeshSolidDefinition<double> : public qdSolidDefinition<double>
{
public:
    explicit qdMeshSolidDefinition(Units units);                 ///< with an empty mesh
    explicit qdMeshSolidDefinition(const qdTMesh<double>& mesh); ///< copies it
    explicit qdMeshSolidDefinition(const misc::qdAutoPointer<qdTMesh<double>>& mesh);

    const qdTMesh<double>& GetMesh() const { return *m_mesh; } ///< throws when there is none
    const misc::qdAutoPointer<qdTMesh<double>>& GetMeshPointer() const { return m_mesh; }
    void SetMesh(const misc::qdAutoPointer<qdTMesh<double>>& mesh);

    qd3dBoundingBox<double> GetBoundingBox() const override { return m_mesh->GetBoundingBox(); }
    void StopSharing() override;
    void AcceptVisitor(qdSolidDefinitionVisitorGetter<double>& visitor) const override { visitor.Visit(*this); }

protected:
    /// Converts a copy when others hold the mesh too: they keep theirs.
    void Scale(Units newUnits, const double& factor) override;

private:
    misc::qdAutoPointer<qdTMesh<double>> m_mesh;
};
} // namespace cadcam
