/*
 * Cuts triangle meshes by clipping each triangle against planes and collecting what remains in a
 * mesh builder. ClipMesh passes AddPieces up to six planes, one for each limited side of a box,
 * and leaves the cuts open. SplitMeshAtZ calls GetClosedPart once for each side of the height,
 * which clips with a single plane across z and then adds a flat lid made from the outlines of the
 * cut.
 */
#include "qdVerifierCore/src/bodies/MeshSplitter.h"

#include "meshes/CreatePlanarMesh.h"
#include "meshes/MeshCut.h"
#include "qdVerifierGeom/Everywhere.h"
#include "qdverifiermath/Rounding.h"

#include <algorithm>
#include <cmath>
#include <span>

namespace Verifier::MeshSplitter
{
namespace
{
/// Adds the parts of the triangles that lie above all planes.
template <class T>
void AddPieces(
    const cadcam::qdTMesh<T>& mesh, std::span<const cadcam::CutPlane> planes, cadcam::qdTMeshBuilder<T>& pieces)
{
    std::vector<cadcam::CutPlane::Point> polygon;
    for (std::size_t i = 0; i < mesh.GetTrianglesCount(); ++i)
    {
        polygon.clear();
        for (int corner = 0; corner < 3; ++corner)
            polygon.emplace_back(mesh.GetTriangleVertex(i, corner));
        for (const cadcam::CutPlane& plane : planes)
            plane.Cut(polygon);
        const auto getCorner = [&](std::size_t corner) { return cadcam::qdTPoint3d<T>(polygon[corner]); };
        // The polygon becomes a fan around its first corner: five corners give the triangles
        // 0-1-2, 0-2-3 and 0-3-4. Fewer than three remaining corners add nothing.
        for (std::size_t corner = 2; corner < polygon.size(); ++corner)
            pieces.AddTriangle(getCorner(0), getCorner(corner - 1), getCorner(corner));
    }
}

/// The part of the mesh on one side of a height, closed where it was cut.
cadcam::qdTMesh<double> GetClosedPart(const cadcam::qdTMesh<double>& mesh, double height, bool isAbove)
{
    cadcam::MeshCut cut(mesh, {0, 0, isAbove ? 1.0 : -1.0});
    // The level counts along the normal, which points down for the lower part: with a height of 5,
    // a point at z = 3 is kept because -3 lies above -5.
    cut.SetLevel(isAbove ? height : -height);
    cadcam::qdTMeshBuilder<double> triangles(cadcam::kMeshPrecision<double>);
    AddPieces(mesh, {&cut.GetPlane(), 1}, triangles);

    WMAdapter::PolyLines outlines;
    for (const auto& outline : cut.FindOutlines())
    {
        outlines.emplace_back();
        for (const auto& point : outline)
            outlines.back().GetPoints().push_back({point.x, point.y});
    }
    const auto lid =
        WMAdapter::CreatePlanarMeshFromContours(outlines, height, mesh.GetUnits(), isAbove, WMAdapter::qdMeshPlane::Z);
    // Without planes the lid's triangles are added whole, to the same builder as the pieces they
    // close.
    AddPieces(*lid, {}, triangles);
    cadcam::qdTMesh<double> part(mesh.GetUnits());
    part.SetFromBuilder(triangles);
    return part;
}
} // namespace

void ClipMesh(cadcam::qdTMesh<float>& mesh, const geom::TAlignedBox3<float>& box)
{
    // A side at or beyond the limit of kEverywhere gets no plane, so a box without limits leaves
    // the triangles as they are.
    std::vector<cadcam::CutPlane> planes;
    for (int axis = 0; axis < 3; ++axis)
        for (const auto& [direction, side] : {std::pair(1.0, box.min[axis]), {-1.0, box.max[axis]}})
            if (std::abs(side) < kEverywhere.max.x)
            {
                const double tolerance =
                    std::max<double>(cadcam::kMeshPrecision<float>, std::abs(side) * cadcam::kStoredError);
                // A maximum of 10 becomes the direction -1 and the level -10, so that what lies
                // above the plane is again inside the box.
                planes.push_back({{}, direction * side, direction * side - tolerance});
                planes.back().normal[axis] = direction;
            }
    mesh.ValidateIndices();
    if (planes.empty())
        return;
    cadcam::qdTMeshBuilder<float> kept(cadcam::kMeshPrecision<float>);
    AddPieces(mesh, planes, kept);
    mesh.SetFromBuilder(kept);
}

void SplitMeshAtZ(
    const cadcam::qdTMesh<double>& mesh, float height, cadcam::qdTMesh<double>& lower, cadcam::qdTMesh<double>& upper)
{
    mesh.GetBoundingBox().CheckInitialized();
    // The mesh is read again for the upper part, so `lower` must not be the same object as `mesh`.
    lower = GetClosedPart(mesh, height, false);
    upper = GetClosedPart(mesh, height, true);
}
} // namespace Verifier::MeshSplitter
