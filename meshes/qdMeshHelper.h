#pragma once

#include "meshes/qdMeshOrientationOptions.h"
#include "meshes/qdTMesh.h"

#include <vector>

namespace cadcam
{
/// Tools for whole meshes.
class QD_API qdMeshHelper
{
public:
    using Point = qdTPoint3d<float>;
    using Mesh = qdTMesh<float>;
    using MeshPointer = misc::qdAutoPointer<Mesh>;

    struct Hit
    {
        Point point;
        Point normal; ///< of the triangle, of length 1
    };

    /// A vector of length 1. Throws for one without direction.
    static Point GetNormalToVector(const Point& vector);

    /// Where the line through the origin meets the mesh, on both sides of the origin and once for every triangle that
    /// it touches. Throws for a direction shorter than 0.001.
    static std::vector<Hit> GetRayIntersections(const Point& origin, const Point& direction, const Mesh& mesh);

    /// Whether no two points are closer than 0.0001.
    static bool ArePointsDistinct(const std::vector<Hit>& hits);

    /// For each of these closed meshes whether it lies inside another one. Throws when two of them touch.
    static std::vector<bool> GetInnerMeshesFlags(const std::vector<MeshPointer>& meshes);

    /// Whether no triangle has an area worth mentioning.
    static bool IsDegenerateMesh(const Mesh& mesh);
    static void RemoveDegenerateMeshes(std::vector<MeshPointer>& meshes);

    /// Whether the triangles lie in the same places in the same order, with the same normals.
    template <class T>
    static bool AreEqual(const qdTMesh<T>& a, const qdTMesh<T>& b);

    /// Each result shares nothing with its source.
    static MeshPointer CopyMesh(const Mesh& mesh) { return misc::MakeAutoPointer<Mesh>(mesh); }
    static misc::qdAutoPointer<qdTMesh<double>> ToDoubleMesh(const Mesh& mesh);
    static MeshPointer ToFloatMesh(const qdTMesh<double>& mesh);

    /// Winds the triangles consistently; `changed` tells whether any was turned. The result shares the mesh's points.
    static void OrientMesh(
        bool& changed, MeshPointer& result, const Mesh& mesh, const qdMeshOrientationOptions<float>& options);
    static void OrientMesh(bool& changed, misc::qdAutoPointer<qdTMesh<double>>& result, const qdTMesh<double>& mesh,
        const qdMeshOrientationOptions<double>& options);

    /// The same with a mesh for every part that is connected by edges, appended to the results.
    static void SplitOrientedComponents(bool& changed, std::vector<MeshPointer>& results, const Mesh& mesh,
        const qdMeshOrientationOptions<float>& options);

    /// A mesh for every group of triangles that has no point in common with the others.
    static std::vector<MeshPointer> SplitToConnectedMeshes(const Mesh& mesh);
};
} // namespace cadcam
