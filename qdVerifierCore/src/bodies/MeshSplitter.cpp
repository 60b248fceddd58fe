#include "qdVerifierCore/src/bodies/MeshSplitter.h"

#include "meshes/CreatePlanarMesh.h"
#include "meshes/MeshCut.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <tuple>
#include <vector>

namespace Verifier::MeshSplitter
{
namespace
{
using Point = cadcam::qdTPoint3d<float>;

/// The same for both triangles at an edge, whichever way they run along it.
Point Intersect(const Point& from, const Point& to, int axis, float value)
{
    const auto [a, b] =
        std::tie(from.x, from.y, from.z) < std::tie(to.x, to.y, to.z) ? std::pair(from, to) : std::pair(to, from);
    Point result = a + (b - a) * ((value - a[axis]) / (b[axis] - a[axis]));
    result[axis] = value;
    return result;
}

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

    /// 1 on the kept side, 0 in the plane, -1 beyond it.
    const auto getSide = [&](const Point& point)
    {
        const float distance = keptSide == Side::Above ? point[axis] - value : value - point[axis];
        return std::abs(distance) <= tolerance ? 0 : distance > 0 ? 1 : -1;
    };

    mesh.ValidateIndices();
    cadcam::qdTMeshBuilder<float> builder(cadcam::kMeshPrecision<float>);
    std::vector<Point> outline;
    for (const auto& triangle : mesh.GetTriangles())
    {
        std::array<Point, 3> corners;
        std::array<int, 3> sides;
        for (int i = 0; i < 3; ++i)
        {
            corners[i] = mesh.GetPoints()[triangle.vertexIndices[i]];
            sides[i] = getSide(corners[i]);
        }
        const auto [lowest, highest] = std::ranges::minmax(sides);
        if (lowest < 0 && highest <= 0)
            continue;

        outline.clear();
        for (int i = 0; i < 3; ++i)
        {
            const int next = (i + 1) % 3;
            if (sides[i] >= 0)
                outline.push_back(corners[i]);
            if (sides[i] * sides[next] < 0)
                outline.push_back(Intersect(corners[i], corners[next], axis, value));
        }
        for (std::size_t i = 2; i < outline.size(); ++i)
            builder.AddTriangle(outline[0], outline[i - 1], outline[i]);
    }
    mesh.SetFromBuilder(builder);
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
