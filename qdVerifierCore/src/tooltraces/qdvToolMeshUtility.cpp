#include "qdVerifierCore/src/tooltraces/qdvToolMeshUtility.h"

#include "meshes/qdTMesh.h"
#include "qdVerifierCore/src/tooltraces/qdvToolElement.h"
#include "tools/meshing/CreateSolidMesh.h"

namespace Verifier::qdvToolMeshUtility
{
misc::qdAutoPointer<cadcam::qdTMesh<float>> CreateToolElementMesh(
    const qdvToolElement& element, float tolerance, float offset)
{
    const auto solidMesh = cadcam::CreateSolidMesh(element.GetSolid(), tolerance, offset);
    const qdvTransform3d& transform = element.GetSolidTransform();
    for (auto& point : solidMesh->GetPoints())
        point = transform.matrix.TransformPoint(point);
    solidMesh->UpdateAllTriangleNormals();

    const auto mesh = misc::MakeAutoPointer<cadcam::qdTMesh<float>>(solidMesh->GetUnits());
    mesh->Assign(*solidMesh);
    return mesh;
}
} // namespace Verifier::qdvToolMeshUtility
