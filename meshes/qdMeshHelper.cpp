/*
 * Answers questions about whole meshes: where a line meets one, which lie inside others, which
 * have no real area and whether two are equal. The geometric tests work on triangles taken from
 * the mesh by `GetTriangles`. For nesting, each mesh gets a search tree, and a single place on one
 * mesh is tested against the trees of the others. No state is kept between calls.
 */
#include "meshes/qdMeshHelper.h"

#include "foundation/Require.h"
#include "meshes/GetTriangles.h"
#include "qdVerifierGeom/TriangleQueries.h"

#include <algorithm>
#include <cmath>

namespace cadcam
{
namespace
{
using Point = qdMeshHelper::Point;
using Hit = qdMeshHelper::Hit;
using Hits = std::vector<Hit>;

constexpr float kShortest = 1e-6f;

/// Somewhere on the mesh, but not on an edge: the centre of its first triangle that has an area.
TriangleTree::ExactPoint GetPlaceOn(const qdMeshHelper::Mesh& mesh)
{
    // Relies on the stored face normals, so they must be up to date. Triangles without area are
    // passed over, because their centre would lie on an edge.
    for (std::size_t triangle = 0; triangle < mesh.GetTrianglesCount(); ++triangle)
        if (Length(mesh.GetTriangles()[triangle].normal) > kShortest)
            return qdTPoint3d<double>(mesh.GetTriangleVertex(triangle, 0) + mesh.GetTriangleVertex(triangle, 1) +
                                      mesh.GetTriangleVertex(triangle, 2)) /
                   3;
    misc::ThrowException(
        "cadcam::qdMeshHelper::GetInnerMeshesFlags: Can`t find mesh with ray even number of intersections");
}

/// Whether one closed mesh lies inside another, when they don't cross.
bool IsInside(const qdMeshHelper::Mesh& mesh, const TriangleTree& other)
{
    const TriangleTree::ExactPoint place = GetPlaceOn(mesh);
    // A place within 1e-6 of the other surface can't be assigned to either side, so this throws
    // instead of guessing.
    misc::Require(!other.FindNearest(place, kShortest), "Can`t detect inner or outer meshes, it touches each other");
    return other.IsInside(place, {0, 1, 2});
}
} // namespace

Point qdMeshHelper::GetNormalToVector(const Point& vector)
{
    misc::Require(
        Length(vector) > kShortest, "cadcam::qdMeshHelper::GetNormalToVector: Can't get normal to zero length vector");
    return Normalized(vector).GetUnitOrthogonal();
}

Hits qdMeshHelper::GetRayIntersections(const Point& origin, const Point& direction, const Mesh& mesh)
{
    misc::Require(Dot(direction, direction) > kShortest, "Can`t use zero ray vector");
    const Point ray = Normalized(direction);
    const TriangleTree::ExactPoint start(origin);
    const TriangleTree::ExactPoint way(ray);
    Hits hits;
    for (const TriangleTree::Triangle& triangle : GetTriangles(mesh))
    {
        const auto corners = triangle.GetExactCorners();
        // Testing both directions turns the ray into a whole line. A triangle through the origin
        // may pass both tests but still gives one hit.
        if (!Verifier::geom::RayHitsTriangle(start, way, corners) &&
            !Verifier::geom::RayHitsTriangle(start, -way, corners))
            continue;
        const Point normal(triangle.GetNormal());
        const float slope = Dot(normal, ray);
        // For origin (0, 0, 0), ray (0, 0, 1) and a triangle at z = 5 with normal (0, 0, 1), this
        // is 5 / 1 and the hit is (0, 0, 5). A normal of (0, 0, -1) gives -5 / -1, the same point.
        // Behind the origin the quotient is negative.
        if (std::abs(slope) > kShortest) // else the line runs in the triangle's plane
            hits.push_back({origin + ray * (Dot(triangle.corners[0] - origin, normal) / slope), normal});
    }
    return hits;
}

// Compares each pair once, so the time grows with the square of the number of hits. Without a
// pair, for no hit or one, the answer is true.
bool qdMeshHelper::ArePointsDistinct(const Hits& hits)
{
    constexpr float kNear = 0.000101f;
    for (std::size_t i = 0; i < hits.size(); ++i)
        for (std::size_t j = i + 1; j < hits.size(); ++j)
            if (Length(hits[i].point - hits[j].point) <= kNear)
                return false;
    return true;
}

std::vector<bool> qdMeshHelper::GetInnerMeshesFlags(const std::vector<MeshPointer>& meshes)
{
    std::vector<TriangleTree> trees;
    for (const MeshPointer& mesh : meshes)
        trees.emplace_back(GetTriangles(*mesh));

    std::vector<bool> flags(meshes.size());
    // `trees[j]` belongs to `meshes[j]`. A mesh must skip its own tree, since its place lies on
    // that surface and would count as touching. The search ends at the first mesh around it, so
    // later ones aren't tested for touching.
    for (std::size_t i = 0; i < meshes.size(); ++i)
        for (std::size_t j = 0; j < meshes.size() && !flags[i]; ++j)
            flags[i] = j != i && IsInside(*meshes[i], trees[j]);
    return flags;
}

bool qdMeshHelper::IsDegenerateMesh(const Mesh& mesh)
{
    constexpr float kSmallestArea = 1e-6f;
    // Also true for a mesh without triangles, so `RemoveDegenerateMeshes` drops empty meshes too.
    return std::ranges::none_of(GetTriangles(mesh),
        [](const TriangleTree::Triangle& triangle)
        {
            const auto& [a, b, c] = triangle.corners;
            return Length(GetFaceNormal(a, b, c)) / 2 > kSmallestArea;
        });
}

void qdMeshHelper::RemoveDegenerateMeshes(std::vector<MeshPointer>& meshes)
{
    std::erase_if(meshes, [](const MeshPointer& mesh) { return IsDegenerateMesh(*mesh); });
}

template <class T>
bool qdMeshHelper::AreEqual(const qdTMesh<T>& a, const qdTMesh<T>& b)
{
    if (a.GetUnits() != b.GetUnits() || a.GetPrecision() != b.GetPrecision() || a.GetNormals() != b.GetNormals())
        return false;
    using Triangle = typename qdTMesh<T>::Triangle;
    const auto& p = a.GetPoints();
    const auto& q = b.GetPoints();
    // Corners are compared by position, not by index: corner 0 of one mesh matches corner 3 of the
    // other if `p[0] == q[3]`. Unused points therefore make no difference, while an index out of
    // range makes the meshes unequal, even a mesh and itself.
    return std::ranges::equal(a.GetTriangles(), b.GetTriangles(),
        [&](const Triangle& t, const Triangle& u)
        {
            return t.normal == u.normal && t.normalIndices == u.normalIndices &&
                   std::ranges::equal(t.vertexIndices, u.vertexIndices,
                       [&](std::uint32_t i, std::uint32_t j)
                       { return i < p.size() && j < q.size() && p[i] == q[j]; }); // they may not be sound
        });
}

// The template is defined in a source file, so other files can link only to these two versions.
template bool qdMeshHelper::AreEqual(const qdTMesh<float>&, const qdTMesh<float>&);
template bool qdMeshHelper::AreEqual(const qdTMesh<double>&, const qdTMesh<double>&);

misc::qdAutoPointer<qdTMesh<double>> qdMeshHelper::ToDoubleMesh(const Mesh& mesh)
{
    const auto result = misc::MakeAutoPointer<qdTMesh<double>>(mesh.GetUnits());
    result->Assign(mesh);
    return result;
}

// Coordinates are rounded to float, so converting back to double may not restore the points.
qdMeshHelper::MeshPointer qdMeshHelper::ToFloatMesh(const qdTMesh<double>& mesh)
{
    const auto result = misc::MakeAutoPointer<Mesh>(mesh.GetUnits());
    result->Assign(mesh);
    return result;
}
} // namespace cadcam
