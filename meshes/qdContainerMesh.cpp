/*
 * Keeps a triangle mesh as three lists behind shared pointers, where triangles name their points
 * and normals by index. Building from a builder and merging with `MergeSorted` both end in
 * `SetWelded`, which joins coinciding points, renumbers the corners to match and puts the new
 * lists in place. Appending and scaling first detach the lists they change from other holders,
 * whereas setting a point or a face normal and `Clear` work in place and are seen by the other
 * holders too. Face normals are stored in the triangles and have to be updated after points have
 * moved.
 */
#include "meshes/qdContainerMesh.h"

#include "foundation/qdException.h"
#include "meshes/PointWelding.h"

#include <string>
#include <utility>

namespace cadcam
{
namespace detail
{
/// Gives a holder content of its own, without a copy when it is the only one.
template <class TList>
void Replace(misc::qdAutoPointer<TList>& list, TList content)
{
    // A sole holder's list is filled in place. With other holders, this pointer moves on to a new
    // list and they keep the old content.
    if (list.GetRefCount() == 1)
        *list = std::move(content);
    else
        list = misc::MakeAutoPointer<TList>(std::move(content));
}

// Call this before changing a list in place, so that the other holders keep theirs as it was. Take
// references into the list only afterwards, since the pointer may then lead to a copy.
template <class TList>
void StopSharing(misc::qdAutoPointer<TList>& list)
{
    if (list.GetRefCount() > 1)
        list = list.DeepCopy();
}

/// Makes room for a growing list without ever wasting more than a fifth.
template <class TElement>
void ReserveAtLeast(std::vector<TElement>& list, std::size_t count)
{
    // With room for 100, a need for 101 asks for 120, so a series of small merges doesn't
    // reallocate each time; a need for 150 asks for just 150.
    const std::size_t capacity = list.capacity();
    if (capacity < count)
        list.reserve(std::max(count, capacity + capacity / 5));
}

template <class TTriangle>
void CheckVertexIndices(const std::vector<TTriangle>& triangles, std::size_t pointCount)
{
    for (const TTriangle& triangle : triangles)
        for (const std::uint32_t index : triangle.vertexIndices)
            CheckIndex(index, pointCount);
}

// Normals are optional, so `kNoNormal` passes. Any other negative index turns into a huge number
// in the cast to unsigned and fails the range check.
template <class TTriangle>
void CheckNormalIndices(const std::vector<TTriangle>& triangles, std::size_t normalCount)
{
    for (const TTriangle& triangle : triangles)
        for (const std::int32_t index : triangle.normalIndices)
            if (index != TTriangle::kNoNormal)
                CheckIndex(static_cast<std::uint32_t>(index), normalCount);
}

/// Throws for meshes that can't become one.
template <class TMesh>
void CheckMergeable(const TMesh& a, const TMesh& b)
{
    constexpr std::uint32_t kDifferentUnits = 3512;
    constexpr std::uint32_t kDifferentPrecisions = 3515;
    using T = decltype(a.GetPrecision());
    if (a.GetUnits() != b.GetUnits())
        throw misc::qdException(kDifferentUnits, L"Could not merge two meshes with different units type");
    // The negated comparison also refuses a precision that is NaN, which a plain `>` would let
    // through.
    if (!(std::abs(a.GetPrecision() - b.GetPrecision()) <= kMeshPrecision<T>))
        throw misc::qdException(
            kDifferentPrecisions, L"Could not merge two meshes with different point coordinates precision");
}
} // namespace detail

template <class T, class TPoint, class TNormal>
qdContainerMesh<T, TPoint, TNormal>::qdContainerMesh(Units units, T precision)
    : qdContainerMesh(misc::MakeAutoPointer<Points>(), misc::MakeAutoPointer<Triangles>(), units, precision)
{
}

template <class T, class TPoint, class TNormal>
qdContainerMesh<T, TPoint, TNormal>::qdContainerMesh(
    const Points& points, const Triangles& triangles, Units units, T precision)
    : qdContainerMesh(
          misc::MakeAutoPointer<Points>(points), misc::MakeAutoPointer<Triangles>(triangles), units, precision)
{
}

// Every constructor but the copying one ends up here. The given lists are held, not copied, and
// their indices aren't checked; the list of normals starts empty and belongs to this mesh alone.
template <class T, class TPoint, class TNormal>
qdContainerMesh<T, TPoint, TNormal>::qdContainerMesh(
    misc::qdAutoPointer<Points> points, misc::qdAutoPointer<Triangles> triangles, Units units, T precision)
    : measures::qdMeasurable(units),
      m_triangles(std::move(triangles)),
      m_points(std::move(points)),
      m_normals(misc::MakeAutoPointer<Normals>()),
      m_precision(precision)
{
}

template <class T, class TPoint, class TNormal>
qdContainerMesh<T, TPoint, TNormal>::qdContainerMesh(const Builder& builder, Units units)
    : qdContainerMesh(units, builder.GetTolerance())
{
    // During construction the call of `OnChange` in here reaches this class's empty version, not
    // an override in a derived class.
    SetFromBuilder(builder);
}

// Makes new lists instead of copying the pointers, so a later change in place to one mesh doesn't
// show in the other.
template <class T, class TPoint, class TNormal>
qdContainerMesh<T, TPoint, TNormal>::qdContainerMesh(const qdContainerMesh& other)
    : measures::qdMeasurable(other),
      m_triangles(misc::MakeAutoPointer<Triangles>(other.GetTriangles())),
      m_points(misc::MakeAutoPointer<Points>(other.GetPoints())),
      m_normals(misc::MakeAutoPointer<Normals>(other.GetNormals())),
      m_precision(other.m_precision)
{
}

template <class T, class TPoint, class TNormal>
qdContainerMesh<T, TPoint, TNormal>& qdContainerMesh<T, TPoint, TNormal>::operator=(const qdContainerMesh& other)
{
    if (this == &other)
        return *this;
    // If copying fails, this mesh is still as it was. The copy is the sole holder of its lists, so
    // their content can be moved out.
    qdContainerMesh copy(other);
    detail::Replace(m_triangles, std::move(*copy.m_triangles));
    detail::Replace(m_points, std::move(*copy.m_points));
    detail::Replace(m_normals, std::move(*copy.m_normals));
    measures::qdMeasurable::operator=(other);
    m_precision = other.m_precision;
    OnChange();
    return *this;
}

template <class T, class TPoint, class TNormal>
void qdContainerMesh<T, TPoint, TNormal>::ValidateIndices() const
{
    detail::CheckVertexIndices(GetTriangles(), GetPoints().size());
    detail::CheckNormalIndices(GetTriangles(), GetNormals().size());
}

template <class T, class TPoint, class TNormal>
void qdContainerMesh<T, TPoint, TNormal>::Validate() const
{
    ValidateIndices();
    for (const TPoint& point : GetPoints())
        CheckFinite(GetPosition(point));
}

// Welding covers the whole result, so points of this mesh that already coincided are joined as
// well. This happens even when the other mesh is empty, because `Merge` then simply returns.
template <class T, class TPoint, class TNormal>
void qdContainerMesh<T, TPoint, TNormal>::MergeSorted(const qdContainerMesh& other)
{
    Merge(other);
    SetWelded(*m_points, *m_triangles);
}

template <class T, class TPoint, class TNormal>
void qdContainerMesh<T, TPoint, TNormal>::Merge(const qdContainerMesh& other)
{
    detail::CheckMergeable(*this, other);
    const std::size_t pointCount = other.GetPoints().size();
    const std::size_t normalCount = other.GetNormalsCount();
    const std::size_t triangleCount = other.GetTrianglesCount();
    // Units and precision have been compared by now, so even an empty mesh has to match in both.
    if (pointCount == 0)
        return;
    // Runs before anything changes, so a bad vertex index leaves this mesh as it was instead of
    // throwing from `UpdateTriangleNormal` with half the triangles appended.
    detail::CheckVertexIndices(other.GetTriangles(), pointCount);
    // The assignment replaces normals, triangles and precision as well. The face normals are
    // computed afterwards, as they are for appended triangles.
    if (m_points->empty())
    {
        *this = other;
        UpdateAllTriangleNormals();
        return;
    }

    // If the other mesh holds the same lists, it keeps the old ones, and the loops below read
    // those while the copies grow.
    detail::StopSharing(m_points);
    detail::StopSharing(m_normals);
    detail::StopSharing(m_triangles);
    // The sizes before appending are the offsets for the other mesh's indices: with 4 points and 2
    // normals here, its point 0 becomes 4 and its normal 1 becomes 3.
    const auto firstPoint = static_cast<std::uint32_t>(m_points->size());
    const auto firstNormal = static_cast<std::int32_t>(m_normals->size());
    const std::size_t firstTriangle = m_triangles->size();
    detail::ReserveAtLeast(*m_points, firstPoint + pointCount);
    detail::ReserveAtLeast(*m_normals, firstNormal + normalCount);
    detail::ReserveAtLeast(*m_triangles, firstTriangle + triangleCount);

    // With the room reserved, a mesh can be merged with itself.
    for (std::size_t i = 0; i < pointCount; ++i)
        m_points->push_back((*other.m_points)[i]);
    for (std::size_t i = 0; i < normalCount; ++i)
        m_normals->push_back((*other.m_normals)[i]);
    for (std::size_t i = 0; i < triangleCount; ++i)
    {
        Triangle triangle = (*other.m_triangles)[i];
        for (std::uint32_t& index : triangle.vertexIndices)
            index += firstPoint;
        // A negative index names no entry of the list, so it must not be shifted into the valid
        // range.
        for (std::int32_t& index : triangle.normalIndices)
            index += index < 0 ? 0 : firstNormal;
        m_triangles->push_back(triangle);
        // Reads the triangle and its corners back from this mesh, so both must have been appended
        // before.
        UpdateTriangleNormal(firstTriangle + i);
    }
    OnChange();
}

// Neither checks the indices nor computes face normals: the triangles keep those they bring along.
template <class T, class TPoint, class TNormal>
void qdContainerMesh<T, TPoint, TNormal>::SetData(
    misc::qdAutoPointer<Points> points, misc::qdAutoPointer<Triangles> triangles)
{
    m_points = std::move(points);
    m_triangles = std::move(triangles);
    OnChange();
}

template <class T, class TPoint, class TNormal>
void qdContainerMesh<T, TPoint, TNormal>::SetFromBuilder(const Builder& builder)
{
    // The triangles alone decide: a builder with points but no triangles empties the mesh too, and
    // the mesh then keeps its precision.
    if (builder.GetTriangles()->empty())
    {
        Clear();
        return;
    }
    detail::CheckVertexIndices(*builder.GetTriangles(), builder.GetPoints()->size());
    // Must be set before `SetWelded`, which joins points by this precision.
    m_precision = builder.GetTolerance();
    // Welding renumbers points only, so the normals can be copied as they are and the triangles'
    // normal indices still fit.
    detail::Replace(m_normals, Normals(*builder.GetNormals()));
    SetWelded(*builder.GetPoints(), *builder.GetTriangles());
}

// The arguments may be this mesh's own lists, as in `MergeSorted`. That works because both results
// are complete before `Replace` overwrites anything.
template <class T, class TPoint, class TNormal>
void qdContainerMesh<T, TPoint, TNormal>::SetWelded(const Points& points, const Triangles& old)
{
    WeldedPoints<TPoint> welded = WeldPoints(points, m_precision);
    Triangles triangles = old;
    // `newIndices` holds the new place of each old point: if points 2 and 5 coincide and land at
    // 1, corners naming either become 1. The lookup isn't checked, so the triangles may name only
    // points of the list. Triangles whose corners fall together stay, which keeps the number and
    // order of triangles.
    for (Triangle& triangle : triangles)
        for (std::uint32_t& index : triangle.vertexIndices)
            index = welded.newIndices[index];
    detail::Replace(m_triangles, std::move(triangles));
    detail::Replace(m_points, std::move(welded.points));
    OnChange();
}

template <class T, class TPoint, class TNormal>
void qdContainerMesh<T, TPoint, TNormal>::Clear()
{
    m_points->clear();
    m_triangles->clear();
    m_normals->clear();
    OnChange();
}

// `OnChange` runs before the caller writes anything, and later writes through a kept reference
// aren't announced. Get the list anew for each round of changes.
template <class T, class TPoint, class TNormal>
typename qdContainerMesh<T, TPoint, TNormal>::Points& qdContainerMesh<T, TPoint, TNormal>::GetPoints()
{
    OnChange();
    return *m_points;
}

template <class T, class TPoint, class TNormal>
typename qdContainerMesh<T, TPoint, TNormal>::Triangles& qdContainerMesh<T, TPoint, TNormal>::GetTriangles()
{
    OnChange();
    return *m_triangles;
}

template <class T, class TPoint, class TNormal>
const TPoint& qdContainerMesh<T, TPoint, TNormal>::GetPoint(std::size_t index) const
{
    CheckIndex(index, m_points->size());
    return (*m_points)[index];
}

// The triangle is checked here and the point it names in `GetPoint`, so a corner with a missing
// point throws as well.
template <class T, class TPoint, class TNormal>
const qdTPoint3d<T>& qdContainerMesh<T, TPoint, TNormal>::GetTriangleVertex(
    std::size_t triangle, std::uint32_t corner) const
{
    CheckIndex(triangle, m_triangles->size());
    return GetPosition(GetPoint((*m_triangles)[triangle].GetVertexIndex(corner)));
}

template <class T, class TPoint, class TNormal>
void qdContainerMesh<T, TPoint, TNormal>::SetPoint(std::size_t index, const TPoint& point, bool updateNormals)
{
    CheckIndex(index, m_points->size());
    (*m_points)[index] = point;
    // The point must be stored first, because the normals are computed from it. Each update
    // searches all triangles, so when moving many points, pass false and call
    // `UpdateAllTriangleNormals` once at the end.
    if (updateNormals)
        UpdateTriangleNormalsAtPoint(index);
    OnChange();
}

template <class T, class TPoint, class TNormal>
void qdContainerMesh<T, TPoint, TNormal>::SetPointPosition(
    std::size_t index, const Position& position, bool updateNormals)
{
    // Changes a copy of the whole point, so that anything `TPoint` holds besides its position is
    // kept.
    TPoint point = GetPoint(index);
    GetPosition(point) = position;
    SetPoint(index, point, updateNormals);
}

template <class T, class TPoint, class TNormal>
void qdContainerMesh<T, TPoint, TNormal>::SetTriangleNormalVector(std::size_t triangle, const TNormal& normal)
{
    constexpr T kShortestSquared = T(1e-6);
    CheckIndex(triangle, m_triangles->size());
    // The square is compared, so the limit is a length of 0.001: (0.0005, 0, 0) gives 2.5e-7 and
    // is refused. The negation makes NaN fail too. An accepted normal is stored as given, not
    // brought to length 1.
    if (!(Dot(normal, normal) > kShortestSquared))
    {
        const std::string number = std::is_same_v<T, float> ? "float" : "double";
        const std::string point = "struct cadcam::qdTPoint3d<" + number + ">";
        misc::ThrowException(("cadcam::qdContainerMesh<" + number + "," + point + "," + point +
                              " >::SetTriangleNormalVector: Triangle invalid normal. ")
                                 .c_str());
    }
    (*m_triangles)[triangle].normal = normal;
}

template <class T, class TPoint, class TNormal>
void qdContainerMesh<T, TPoint, TNormal>::UpdateTriangleNormal(std::size_t triangle)
{
    // The corners are passed in their stored order, so the winding of the triangle decides to
    // which side the normal points.
    const auto normal =
        GetFaceNormal(GetTriangleVertex(triangle, 0), GetTriangleVertex(triangle, 1), GetTriangleVertex(triangle, 2));
    (*m_triangles)[triangle].normal = normal;
}

template <class T, class TPoint, class TNormal>
void qdContainerMesh<T, TPoint, TNormal>::UpdateAllTriangleNormals()
{
    for (std::size_t triangle = 0; triangle < m_triangles->size(); ++triangle)
        UpdateTriangleNormal(triangle);
}

template <class T, class TPoint, class TNormal>
void qdContainerMesh<T, TPoint, TNormal>::UpdateTriangleNormalsAtPoint(std::size_t index)
{
    for (std::size_t triangle = 0; triangle < m_triangles->size(); ++triangle)
    {
        const auto& corners = (*m_triangles)[triangle].vertexIndices;
        if (std::ranges::find(corners, index) != corners.end())
            UpdateTriangleNormal(triangle);
    }
}

template <class T, class TPoint, class TNormal>
void qdContainerMesh<T, TPoint, TNormal>::Scale(Units, const double& factor)
{
    // Other holders of these points have units of their own, so their coordinates must not be
    // scaled along.
    detail::StopSharing(m_points);
    for (TPoint& point : *m_points)
        GetPosition(point) *= static_cast<T>(factor);
    OnChange();
}

template class qdContainerMesh<float>;
template class qdContainerMesh<double>;
} // namespace cadcam
