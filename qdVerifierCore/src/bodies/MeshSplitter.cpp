#include "qdVerifierCore/src/bodies/MeshSplitter.h"

#include "meshes/MeshCut.h"
#include "qdVerifierGeom/Everywhere.h"

#include <algorithm>
#include <cmath>

namespace Verifier::MeshSplitter
{
void ClipMesh(cadcam::qdTMesh<float>& mesh, const geom::TAlignedBox3<float>& box)
{
    constexpr double kRounding = 1e-6; // share of the coordinate
    std::vector<cadcam::CutPlane> planes;
    for (int axis = 0; axis < 3; ++axis)
        for (const auto& [direction, side] : {std::pair(1.0, box.min[axis]), {-1.0, box.max[axis]}})
            if (std::abs(side) < kEverywhere.max.x)
            {
                const double tolerance = std::max<double>(cadcam::kMeshPrecision<float>, std::abs(side) * kRounding);
                planes.push_back({{}, direction * side, direction * side - tolerance});
                planes.back().normal[axis] = direction;
            }
    mesh.ValidateIndices();
    if (planes.empty())
        return;
    cadcam::qdTMeshBuilder<float> kept(cadcam::kMeshPrecision<float>);
    std::vector<cadcam::CutPlane::Point> polygon;
    for (std::size_t i = 0; i < mesh.GetTrianglesCount(); ++i)
    {
        polygon.clear();
        for (int corner = 0; corner < 3; ++corner)
            polygon.emplace_back(mesh.GetTriangleVertex(i, corner));
        for (const cadcam::CutPlane& plane : planes)
            plane.Cut(polygon);
        const auto getCorner = [&](std::size_t corner) { return cadcam::qdTPoint3d<float>(polygon[corner]); };
        for (std::size_t corner = 2; corner < polygon.size(); ++corner)
            kept.AddTriangle(getCorner(0), getCorner(corner - 1), getCorner(corner));
    }
    mesh.SetFromBuilder(kept);
}
} // namespace Verifier::MeshSplitter
