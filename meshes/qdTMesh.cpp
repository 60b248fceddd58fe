/*
 * Adds copying, conversion between float and double, and a stored bounding box to the container
 * mesh. The box is worked out when first asked for and kept until a change resets it. Assign
 * converts the whole content before it replaces anything.
 */
#include "meshes/qdTMesh.h"

#include "meshes/ToFloat.h"

#include <algorithm>
#include <iterator>
#include <utility>

namespace cadcam
{
namespace
{
// The overloads let Assign pick the direction by the type of its argument. Widening to double is
// exact.
qdTPoint3d<float> Convert(const qdTPoint3d<double>& point)
{
    return ToFloat(point);
}
qdTPoint3d<double> Convert(const qdTPoint3d<float>& point)
{
    return static_cast<qdTPoint3d<double>>(point);
}
} // namespace

template <class T>
qdTMesh<T>::qdTMesh(Units units) : qdContainerMesh<T>(units, kMeshPrecision<T>)
{
}

template <class T>
qdTMesh<T>::qdTMesh(const Points& points, const Triangles& triangles, Units units)
    : qdContainerMesh<T>(points, triangles, units, kMeshPrecision<T>)
{
}

template <class T>
qdTMesh<T>::qdTMesh(misc::qdAutoPointer<Points> points, misc::qdAutoPointer<Triangles> triangles, Units units)
    : qdContainerMesh<T>(std::move(points), std::move(triangles), units, kMeshPrecision<T>)
{
}

template <class T>
qdTMesh<T>::qdTMesh(const qdContainerMesh<T>& other) : qdContainerMesh<T>(other)
{
}

// Written out because a mutex can't be copied; the copy starts with its own mutex and no stored
// box.
template <class T>
qdTMesh<T>::qdTMesh(const qdTMesh& other) : qdContainerMesh<T>(other), qd3dObject<T>(other)
{
}

template <class T>
qdTMesh<T>& qdTMesh<T>::operator=(const qdTMesh& other)
{
    qdContainerMesh<T>::operator=(other);
    return *this;
}

template <class T>
template <class U>
void qdTMesh<T>::Assign(const qdTMesh<U>& source)
{
    // Everything is built aside first, so a failure while converting or allocating leaves this
    // mesh as it was.
    Points points;
    points.reserve(source.GetPoints().size());
    std::ranges::transform(source.GetPoints(), std::back_inserter(points), [](const auto& p) { return Convert(p); });

    typename qdContainerMesh<T>::Normals normals;
    normals.reserve(source.GetNormalsCount());
    std::ranges::transform(source.GetNormals(), std::back_inserter(normals), [](const auto& n) { return Convert(n); });

    Triangles triangles;
    triangles.reserve(source.GetTrianglesCount());
    // The indices carry over unchanged because points and normals keep their order and number.
    for (const auto& triangle : source.GetTriangles())
        triangles.push_back({triangle.vertexIndices, triangle.normalIndices, Convert(triangle.normal)});

    this->Clear();
    this->SetUnits(source.GetUnits(), true);
    this->GetPoints() = std::move(points);
    this->GetTriangles() = std::move(triangles);
    this->GetNormals() = std::move(normals);
}

template <class T>
qd3dBoundingBox<T> qdTMesh<T>::GetBoundingBox() const
{
    // Held while the box is computed, so readers that arrive together wait and it is computed
    // once. OnChange resets the box without this lock, so no thread may change the mesh while
    // another reads it.
    const std::lock_guard lock(m_boxMutex);
    if (!m_box)
        m_box = ComputeBoundingBox();
    return *m_box;
}

template <class T>
qd3dBoundingBox<T> qdTMesh<T>::ComputeBoundingBox() const
{
    qd3dBoundingBox<T> box;
    for (std::size_t triangle = 0; triangle < this->GetTrianglesCount(); ++triangle)
        for (std::uint32_t corner = 0; corner < 3; ++corner)
            box.Extend(this->GetTriangleVertex(triangle, corner));
    return box;
}

// Instantiating the class doesn't instantiate its member templates, so Assign is listed
// separately.
template void qdTMesh<float>::Assign(const qdTMesh<double>&);
template void qdTMesh<double>::Assign(const qdTMesh<float>&);
template class qdTMesh<float>;
template class qdTMesh<double>;
} // namespace cadcam
