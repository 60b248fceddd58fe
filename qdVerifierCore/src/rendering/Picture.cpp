/*
 * Copies each triangle of a mesh into three corners of its own, so neighbours share no vertices.
 */
#include "qdVerifierCore/src/rendering/Picture.h"

#include "meshes/qdTMesh.h"

namespace Verifier
{
Picture MakePicture(const cadcam::qdTMesh<float>& mesh, const qdvColorData& color)
{
    Picture picture(mesh.GetTrianglesCount());
    for (std::size_t i = 0; i < picture.size(); ++i)
    {
        const auto& a = mesh.GetTriangleVertex(i, 0);
        const auto& b = mesh.GetTriangleVertex(i, 1);
        const auto& c = mesh.GetTriangleVertex(i, 2);
        // The order of the corners sets its direction: (0,0,0), (1,0,0), (0,1,0) give (0,0,1).
        const auto normal = Normalized(Cross(b - a, c - a));
        // `kind` keeps its default, `kAnyKind`.
        picture[i] = {{{a, normal, color}, {b, normal, color}, {c, normal, color}}};
    }
    return picture;
}
} // namespace Verifier
