#pragma once

#include "foundation/qdAutoPointer.h"
#include "meshes/qdTTriangle.h"

#include <cstddef>
#include <vector>

namespace cadcam
{
/// Collects triangles one by one, each with points of its own; `qdContainerMesh::SetFromBuilder` joins the points that
/// coincide. Copies of a builder share what it has collected.
template <class T, class TPoint = qdTPoint3d<T>, class TNormal = qdTPoint3d<T>>
class QD_API qdTMeshBuilder
{
public:
    using Triangle = qdTTriangle<T, TPoint, TNormal>;
    using Triangles = std::vector<Triangle>;
    using Points = std::vector<TPoint>;
    using Normals = std::vector<TNormal>;

    /// Corners that differ by no more than the tolerance in any coordinate count as one.
    explicit qdTMeshBuilder(T tolerance);

    void Reserve(std::size_t triangleCount);

    /// Whether the corners are apart and span an area. Throws `misc::qdException` 3514 for a coordinate that is
    /// infinite or no number.
    bool IsValidTriangle(const TPoint& p0, const TPoint& p1, const TPoint& p2) const;

    /// Leaves out a triangle that isn't valid.
    void AddTriangle(const TPoint& p0, const TPoint& p1, const TPoint& p2, const TNormal& normal);

    /// The same with the normal to whose side the corners run counter-clockwise, twice as long as the area is large.
    void AddTriangle(const TPoint& p0, const TPoint& p1, const TPoint& p2);

    const misc::qdAutoPointer<Triangles>& GetTriangles() const { return m_triangles; }
    const misc::qdAutoPointer<Points>& GetPoints() const { return m_points; }
    const misc::qdAutoPointer<Normals>& GetNormals() const { return m_normals; } ///< stays empty
    T GetTolerance() const { return m_tolerance; }

private:
    misc::qdAutoPointer<Triangles> m_triangles;
    misc::qdAutoPointer<Points> m_points;
    misc::qdAutoPointer<Normals> m_normals;
    T m_tolerance;
};

extern template class QD_API qdTMeshBuilder<float>;
extern template class QD_API qdTMeshBuilder<double>;
} // namespace cadcam
