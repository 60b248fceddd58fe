#include "qdVerifierCore/src/bodies/MeshSplitter.h"

#include "meshes/CreatePlanarMesh.h"
#include "meshes/MeshCut.h"
#include "meshes/qdMeshHelper.h"

#include <algorithm>
#include <cmath>

namespace Verifier::MeshSplitter
{
namespace
{
/// What lies on one side of the height, with a lid where the mesh was cut.
cadcam::qdTMesh<double> GetClosedPart(const cadcam::qdTMesh<double>& mesh, double height, Side side)
{
    const bool isAbove = side == Side::Above;
    cadcam::MeshCut cut(mesh, {0, 0, isAbove ? 1.0 : -1.0});
    cut.SetLevel(isAbove ? height : -height);
    cadcam::qdTriangleAccumulator triangles(cadcam::kMeshPrecision<double>);
    cut.AddTrianglesAbove(triangles);

    WMAdapter::PolyLines outlines;
    for (const auto& outline : cut.FindOutlines())
    {
        outlines.emplace_back();
        for (const auto& point : outline)
            outlines.back().GetPoints().push_back({point.x, point.y});
    }
    const auto lid =
        WMAdapter::CreatePlanarMeshFromContours(outlines, height, mesh.GetUnits(), isAbove, WMAdapter::qdMeshPlane::Z);
    for (std::size_t i = 0; i < lid->GetTrianglesCount(); ++i)
        triangles.AddTriangle(lid->GetTriangleVertex(i, 0), lid->GetTriangleVertex(i, 1), lid->GetTriangleVertex(i, 2));
    cadcam::qdTMesh<double> part(mesh.GetUnits());
    part.SetFromBuilder(triangles);
    return part;
}
} // namespace

void ClipMesh(cadcam::qdTMesh<float>& mesh, int axis, float value, Side keptSide)
{
    constexpr double kRounding = 1e-6; // share of the coordinate
    const double tolerance = std::max<double>(cadcam::kMeshPrecision<float>, std::abs(value) * kRounding);
    const double way = keptSide == Side::Above ? 1 : -1;
    cadcam::MeshCut::Point normal;
    normal[axis] = way;
    cadcam::MeshCut cut(*cadcam::qdMeshHelper::ToDoubleMesh(mesh), normal);
    cut.SetLevel(way * value, -tolerance);
    cadcam::qdTriangleAccumulator triangles(tolerance);
    cut.AddTrianglesAbove(triangles);
    cadcam::qdTMesh<double> part(mesh.GetUnits());
    part.SetFromBuilder(triangles);
    mesh.Assign(part);
}

void SplitMeshAtZ(
    const cadcam::qdTMesh<double>& mesh, float height, cadcam::qdTMesh<double>& lower, cadcam::qdTMesh<double>& upper)
{
    mesh.GetBoundingBox().CheckInitialized();
    const cadcam::qdTMesh<double> below = GetClosedPart(mesh, height, Side::Below);
    const cadcam::qdTMesh<double> above = GetClosedPart(mesh, height, Side::Above);
    lower = below;
    upper = above;
}
} // namespace Verifier::MeshSplitter
