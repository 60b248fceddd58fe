/*
 * Puts the triangles of a mesh into one winding, or cuts a mesh into its pieces. Both jobs first
 * validate the mesh and group points that coincide, so that triangles with separate copies of a
 * corner still count as joined. Orientation runs the grouped triangles through
 * qdMeshOrientationBuilder and wraps the lists it returns as meshes; the plain split joins groups
 * in a union-find and fills one mesh builder per piece.
 */
#include "foundation/qdvDsu.h"
#include "meshes/PointWelding.h"
#include "meshes/qdMeshHelper.h"
#include "meshes/qdMeshOrientationBuilder.h"

#include <unordered_map>

namespace cadcam
{
namespace
{
// The resulting meshes are built on the point list of the input, so a part's mesh may hold points
// that none of its triangles use.
template <class T>
std::vector<misc::qdAutoPointer<qdTMesh<T>>> GetOriented(
    bool& changed, const qdTMesh<T>& mesh, const qdMeshOrientationOptions<T>& options, bool separate)
{
    mesh.Validate();
    const EqualPoints<T> equal = GroupEqualPoints<T>(mesh.GetPoints());
    // Maps a corner to one chosen point of its group, still an index into the mesh's own points.
    // If points 2 and 7 coincide and the group's point is 2, both give 2, and a triangle holding
    // both is left out by AddTriangle.
    const auto getPoint = [&](std::uint32_t point) { return equal.groups[equal.groupOfPoint[point]].point; };
    qdMeshOrientationBuilder<T> builder(options);
    builder.Reserve(mesh.GetTrianglesCount());
    for (const auto& triangle : mesh.GetTriangles())
    {
        const auto& [i0, i1, i2] = triangle.vertexIndices;
        builder.AddTriangle(getPoint(i0), getPoint(i1), getPoint(i2));
    }

    std::vector<misc::qdAutoPointer<typename qdTMesh<T>::Triangles>> components;
    builder.Orient(mesh.GetPoints(), separate, changed, components);
    std::vector<misc::qdAutoPointer<qdTMesh<T>>> result;
    for (const auto& triangles : components)
        result.push_back(misc::MakeAutoPointer<qdTMesh<T>>(mesh.GetSharedPoints(), triangles, mesh.GetUnits()));
    return result;
}

template <class T>
misc::qdAutoPointer<qdTMesh<T>> GetOrientedMesh(
    bool& changed, const qdTMesh<T>& mesh, const qdMeshOrientationOptions<T>& options)
{
    const auto oriented = GetOriented(changed, mesh, options, false);
    // Without separate lists there is at most one component, and none if no triangle is left.
    return oriented.empty() ? misc::MakeAutoPointer<qdTMesh<T>>(mesh.GetUnits()) : oriented.front();
}
} // namespace

void qdMeshHelper::OrientMesh(
    bool& changed, MeshPointer& result, const Mesh& mesh, const qdMeshOrientationOptions<float>& options)
{
    result = GetOrientedMesh(changed, mesh, options);
}

void qdMeshHelper::OrientMesh(bool& changed, misc::qdAutoPointer<qdTMesh<double>>& result, const qdTMesh<double>& mesh,
    const qdMeshOrientationOptions<double>& options)
{
    result = GetOrientedMesh(changed, mesh, options);
}

void qdMeshHelper::SplitOrientedComponents(
    bool& changed, std::vector<MeshPointer>& results, const Mesh& mesh, const qdMeshOrientationOptions<float>& options)
{
    const auto components = GetOriented(changed, mesh, options, true);
    results.insert(results.end(), components.begin(), components.end());
}

std::vector<qdMeshHelper::MeshPointer> qdMeshHelper::SplitToConnectedMeshes(const Mesh& mesh)
{
    mesh.Validate();
    const EqualPoints<float> equal = GroupEqualPoints<float>(mesh.GetPoints());
    // One shared corner is enough here, whereas orientation needs a shared edge: (0,1,2) and
    // (2,3,4) form one piece.
    Verifier::qdvDsu pieces(equal.groups.size());
    for (const auto& triangle : mesh.GetTriangles())
        for (const std::uint32_t point : triangle.vertexIndices)
            pieces.Unite(equal.groupOfPoint[point], equal.groupOfPoint[triangle.vertexIndices[0]]);

    std::unordered_map<std::uint32_t, std::size_t> builderOfPiece;
    std::vector<qdTMeshBuilder<float>> builders;
    for (const auto& triangle : mesh.GetTriangles())
    {
        const auto& [i0, i1, i2] = triangle.vertexIndices;
        const std::uint32_t piece = pieces.Find(equal.groupOfPoint[i0]);
        // Pieces are numbered in the order of their first triangle; builders.size() is read before
        // the new builder is added, so it is that builder's index.
        const auto [builder, isNew] = builderOfPiece.try_emplace(piece, builders.size());
        if (isNew)
            builders.emplace_back(kMeshPrecision<float>);
        builders[builder->second].AddTriangle(mesh.GetPoint(i0), mesh.GetPoint(i1), mesh.GetPoint(i2));
    }

    std::vector<MeshPointer> result;
    for (const qdTMeshBuilder<float>& builder : builders)
        result.emplace_back(misc::MakeAutoPointer<Mesh>(mesh.GetUnits()))->SetFromBuilder(builder);
    return result;
}
} // namespace cadcam
