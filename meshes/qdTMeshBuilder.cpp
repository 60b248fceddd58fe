/*
 * Collects triangles one at a time and silently leaves out those with corners too close together
 * or with next to no area. Each triangle that passes gets three new points of its own, so
 * triangles never share points here and the indices follow from the size of the point list.
 */
#include "meshes/qdTMeshBuilder.h"

#include "meshes/MeshTolerances.h"
#include "meshes/qdTPointData.h"

namespace cadcam
{
template <class T, class TPoint, class TNormal>
qdTMeshBuilder<T, TPoint, TNormal>::qdTMeshBuilder(T tolerance)
    : m_triangles(misc::MakeAutoPointer<Triangles>()),
      m_points(misc::MakeAutoPointer<Points>()),
      m_normals(misc::MakeAutoPointer<Normals>()),
      m_tolerance(tolerance)
{
}

template <class T, class TPoint, class TNormal>
void qdTMeshBuilder<T, TPoint, TNormal>::Reserve(std::size_t triangleCount)
{
    m_triangles->reserve(triangleCount);
    m_points->reserve(3 * triangleCount);
}

template <class T, class TPoint, class TNormal>
bool qdTMeshBuilder<T, TPoint, TNormal>::IsValidTriangle(const TPoint& p0, const TPoint& p1, const TPoint& p2) const
{
    const auto& a = GetPosition(p0);
    const auto& b = GetPosition(p1);
    const auto& c = GetPosition(p2);
    if (AreWithin(a, b, m_tolerance) || AreWithin(b, c, m_tolerance) || AreWithin(c, a, m_tolerance))
        return false;
    CheckFinite(a);
    CheckFinite(b);
    CheckFinite(c);

    // 2^-63 squared is 2^-126, the smallest normal float, and 2^-511 squared is 2^-1022, the same
    // for double. Corners on one line can be far apart, so the distance test alone doesn't find
    // them.
    constexpr T kSmallestArea = std::is_same_v<T, float> ? T(0x1p-63) : T(0x1p-511); // its square is barely a number
    const auto normal = GetFaceNormal(a, b, c);
    return !(
        std::abs(normal.x) < kSmallestArea && std::abs(normal.y) < kSmallestArea && std::abs(normal.z) < kSmallestArea);
}

template <class T, class TPoint, class TNormal>
void qdTMeshBuilder<T, TPoint, TNormal>::AddTriangle(
    const TPoint& p0, const TPoint& p1, const TPoint& p2, const TNormal& normal)
{
    if (!IsValidTriangle(p0, p1, p2))
        return;
    // Read before the insert: the third triangle kept gets 6, 7 and 8.
    const auto first = static_cast<std::uint32_t>(m_points->size());
    m_points->insert(m_points->end(), {p0, p1, p2});
    m_triangles->push_back({.vertexIndices = {first, first + 1, first + 2}, .normal = normal});
}

template <class T, class TPoint, class TNormal>
void qdTMeshBuilder<T, TPoint, TNormal>::AddTriangle(const TPoint& p0, const TPoint& p1, const TPoint& p2)
{
    // The normal is worked out before the check, so GetFaceNormal also sees triangles that are
    // then left out.
    AddTriangle(p0, p1, p2, GetFaceNormal(GetPosition(p0), GetPosition(p1), GetPosition(p2)));
}

template class qdTMeshBuilder<float>;
template class qdTMeshBuilder<double>;
} // namespace cadcam
