#include "qdVerifierCore/src/bodies/MeshSplitter.h"

#include "meshes/CreatePlanarMesh.h"
#include "meshes/MeshCut.h"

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
    constexpr float kRounding = 1e-6f; // share of the coordinate
    const float tolerance = std::max(cadcam::kMeshPrecision<float>, std::abs(value) * kRounding);
    const float direction = keptSide == Side::Above ? 1 : -1;

    mesh.ValidateIndices();
    cadcam::qdTMeshBuilder<float> kept(cadcam::kMeshPrecision<float>);
    cadcam::qdTMeshBuilder<float> crossing(0);
    for (const auto& triangle : mesh.GetTriangles())
    {
        const auto getCorner = [&](int i) -> const auto&
        {
            return mesh.GetPoints()[triangle.vertexIndices[i]];
        };
        const auto getHeight = [&](int i) { return direction * (getCorner(i)[axis] - value); };
        const auto [lowest, highest] = std::minmax({getHeight(0), getHeight(1), getHeight(2)});
        if (lowest >= -tolerance)
            kept.AddTriangle(getCorner(0), getCorner(1), getCorner(2));
        else if (highest > tolerance)
            crossing.AddTriangle(getCorner(0), getCorner(1), getCorner(2));
    }
    mesh.SetFromBuilder(crossing);
    cadcam::qdTMesh<double> border(mesh.GetUnits());
    border.Assign(mesh);
    cadcam::MeshCut::Point normal;
    normal[axis] = direction;
    cadcam::MeshCut cut(border, normal);
    cut.SetLevel(direction * value, tolerance);
    cut.AddTrianglesAbove(kept);
    mesh.SetFromBuilder(kept);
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
