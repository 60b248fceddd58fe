/*
 * Meshes the solid of a tool element, moves the result into the frame of the tool and copies it
 * into a float mesh. When the debug settings ask for it, each mesh is also exported under a name
 * made from its element and parameters.
 */
#include "qdVerifierCore/src/tooltraces/qdvToolMeshUtility.h"

#include "foundation/ClassicStream.h"
#include "qdVerifierCore/src/tooltraces/ExportProfile.h"
#include "qdVerifierCore/src/tooltraces/qdvToolElement.h"
#include "settings/qdDebugSettings.h"
#include "tools/meshing/CreateSolidMesh.h"

#include <sstream>

namespace Verifier::qdvToolMeshUtility
{
namespace
{
using Mesh = cadcam::qdTMesh<float>;

void ExportElement(const Mesh& mesh, const qdvToolElement& element, float tolerance, float offset)
{
    // Element 0 of tool 3, a flute, gives for example id_3-0_elem_1_tol_0.01_offset_0.stl.
    auto name = misc::ClassicStream<std::ostringstream>();
    name << "id_" << element.GetId().toolIndex << '-' << element.GetId().elementIndex << "_elem_"
         << static_cast<std::uint32_t>(element.GetType()) << "_tol_" << tolerance << "_offset_" << offset << ".stl";
    ExportMesh(name.str(), mesh);
}
} // namespace

misc::qdAutoPointer<Mesh> CreateToolElementMesh(const qdvToolElement& element, float tolerance, float offset)
{
    const auto solidMesh = cadcam::CreateSolidMesh(element.GetSolid(), tolerance, offset);
    const qdvTransform3d& transform = element.GetSolidTransform();
    // The offset has already been applied in the solid's own frame, so the transform places the
    // grown shape.
    for (auto& point : solidMesh->GetPoints())
        point = transform.matrix.TransformPoint(point);
    // The normals follow from the points, so they are updated after the points have moved and
    // before the copy is made.
    solidMesh->UpdateAllTriangleNormals();

    const auto mesh = misc::MakeAutoPointer<Mesh>(solidMesh->GetUnits());
    mesh->Assign(*solidMesh);
    if (qdDebugSettings::GetExportMeshTools())
        ExportElement(*mesh, element, tolerance, offset);
    return mesh;
}
} // namespace Verifier::qdvToolMeshUtility
