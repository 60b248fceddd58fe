#pragma once

#include "foundation/qdMeasurable.h"
#include "meshes/MeshTolerances.h"
#include "meshes/qdTMeshBuilder.h"
#include "meshes/qdTPointData.h"

namespace cadcam
{
/// Triangles over shared lists of points and normals. Several meshes may hold one list: setting a point or clearing is
/// seen by all of them, while a mesh that is converted, merged or built anew takes lists of its own.
///
/// A mesh from outside may name points that it doesn't have. `Validate` it once; afterwards the lists can be walked
/// without checks.
template <class T, class TPoint = qdTPoint3d<T>, class TNormal = qdTPoint3d<T>>
class QD_API qdContainerMesh : public measures::qdMeasurable
{
public:
    using Builder = qdTMeshBuilder<T, TPoint, TNormal>;
    using Triangle = typename Builder::Triangle;
    using Triangles = typename Builder::Triangles;
    using Points = typename Builder::Points;
    using Normals = typename Builder::Normals;
    using Position = qdTPoint3d<T>;

    qdContainerMesh(Units units, T precision);
    qdContainerMesh(const Points& points, const Triangles& triangles, Units units, T precision);
    qdContainerMesh(
        misc::qdAutoPointer<Points> points, misc::qdAutoPointer<Triangles> triangles, Units units, T precision);
    qdContainerMesh(const Builder& builder, Units units);
    qdContainerMesh(const qdContainerMesh& other); ///< shares nothing
    qdContainerMesh& operator=(const qdContainerMesh& other);

    /// Throws `misc::qdIdxRangeException` for a triangle with a point or normal that the mesh doesn't have.
    void ValidateIndices() const;

    /// Throws also `misc::qdException` 3514 for a point that is infinite or no number.
    void Validate() const;

    /// Appends a mesh with points of its own and computes the face normals of its triangles. Throws `misc::qdException`
    /// 3512 for meshes in different units and 3515 for different precisions.
    void Merge(const qdContainerMesh& other);

    /// The same, and then joins the points that coincide, as `SetFromBuilder` does.
    void MergeSorted(const qdContainerMesh& other);

    /// Holds the lists together with the other holders; normals stay.
    void SetData(misc::qdAutoPointer<Points> points, misc::qdAutoPointer<Triangles> triangles);

    /// Takes over the triangles and joins the points that coincide. The points end up in the order of x, y and z.
    /// An empty builder empties the mesh.
    void SetFromBuilder(const Builder& builder);

    /// Empties the lists, also for their other holders.
    void Clear();

    Points& GetPoints();
    const Points& GetPoints() const { return *m_points; }
    Triangles& GetTriangles();
    const Triangles& GetTriangles() const { return *m_triangles; }
    Normals& GetNormals() { return *m_normals; }
    const Normals& GetNormals() const { return *m_normals; }

    auto GetPointsBegin() { return GetPoints().begin(); }
    auto GetPointsBegin() const { return GetPoints().begin(); }
    auto GetPointsEnd() { return GetPoints().end(); }
    auto GetPointsEnd() const { return GetPoints().end(); }
    auto GetNormalsBegin() { return GetNormals().begin(); }
    auto GetNormalsBegin() const { return GetNormals().begin(); }
    auto GetNormalsEnd() { return GetNormals().end(); }
    auto GetNormalsEnd() const { return GetNormals().end(); }

    const misc::qdAutoPointer<Points>& GetSharedPoints() const { return m_points; }
    const misc::qdAutoPointer<Triangles>& GetSharedTriangles() const { return m_triangles; }

    T GetPrecision() const { return m_precision; }
    std::size_t GetTrianglesCount() const { return m_triangles->size(); }
    std::size_t GetNormalsCount() const { return m_normals->size(); }

    /// These throw `misc::qdIdxRangeException` for what the mesh doesn't have.
    const TPoint& GetPoint(std::size_t index) const;
    const Position& GetTriangleVertex(std::size_t triangle, std::uint32_t corner) const;
    void SetPoint(std::size_t index, const TPoint& point, bool updateNormals);
    void SetPointPosition(std::size_t index, const Position& position, bool updateNormals);
    void SetTriangleNormalVector(std::size_t triangle, const TNormal& normal); ///< refuses one without direction
    void UpdateTriangleNormal(std::size_t triangle);

    void UpdateAllTriangleNormals();
    void UpdateTriangleNormalsAtPoint(std::size_t index); ///< of all triangles that use the point

protected:
    void Scale(Units newUnits, const double& factor) override;

    /// Called whenever points or triangles may have changed or are about to.
    virtual void OnChange() {}

private:
    void SetWelded(const Points& points, const Triangles& old);

    misc::qdAutoPointer<Triangles> m_triangles;
    misc::qdAutoPointer<Points> m_points;
    misc::qdAutoPointer<Normals> m_normals;
    T m_precision;
};

extern template class QD_API qdContainerMesh<float>;
extern template class QD_API qdContainerMesh<double>;
} // namespace cadcam
