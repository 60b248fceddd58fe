#include "cadio/qdBIMeshes.h"

#include "meshes/qdTMesh.h"

#include <limits>

namespace cadcam
{
using Units = measures::qdMeasurable::Units;

template <class T>
auto qdBIMeshes<T>::Read() -> MeshPointer
{
    constexpr std::uint32_t kFirstWithNumbers = 789;
    constexpr std::uint32_t kLaterWithoutNumbers = 921;
    if (m_version < kFirstWithNumbers || m_version == kLaterWithoutNumbers)
        return ReadBody();
    const auto number = m_reader.Read<std::uint64_t>();
    if (number == 0)
        return {};
    const auto known = m_meshes.find(number);
    return known != m_meshes.end() ? known->second : m_meshes[number] = ReadBody();
}

template <class T>
auto qdBIMeshes<T>::ReadBody() -> MeshPointer
{
    constexpr std::uint32_t kFirstWithSharedPoints = 101;
    constexpr std::uint32_t kFirstWithUnits = 112;
    constexpr std::uint32_t kFirstWithNormals = 961;
    if (m_version < kFirstWithSharedPoints)
        return ReadSeparateTriangles();

    const auto units = m_version >= kFirstWithUnits ? Units{m_reader.Read<std::int32_t>()} : Units::Metric;
    const auto mesh = misc::MakeAutoPointer<qdTMesh<T>>(units);
    ReadPoints(mesh->GetPoints());
    auto& triangles = mesh->GetTriangles();
    for (std::size_t count = m_reader.ReadSize(); count > 0; --count)
    {
        auto& triangle = triangles.emplace_back();
        for (std::uint32_t& index : triangle.vertexIndices)
        {
            constexpr std::size_t kLargest = std::numeric_limits<std::uint32_t>::max();
            index = static_cast<std::uint32_t>(std::min(m_reader.ReadSize(), kLargest));
        }
        triangle.normal = ReadPoint();
        if (m_version >= kFirstWithNormals)
            for (std::int32_t& index : triangle.normalIndices)
                m_reader.Read(index);
    }
    if (m_version >= kFirstWithNormals)
        ReadPoints(mesh->GetNormals());
    mesh->Validate();
    return mesh;
}

/// The oldest meshes: each triangle with its corners, and later with its normal.
template <class T>
auto qdBIMeshes<T>::ReadSeparateTriangles() -> MeshPointer
{
    constexpr std::uint32_t kFirstWithNormal = 10;
    const bool hasNormal = m_version >= kFirstWithNormal;
    qdTMeshBuilder<T> triangles(kMeshPrecision<T>);
    for (std::size_t count = hasNormal ? m_reader.ReadSize() : m_reader.Read<std::uint32_t>(); count > 0; --count)
    {
        const qdTPoint3d<T> corners[] = {ReadPoint(), ReadPoint(), ReadPoint()};
        if (hasNormal)
            triangles.AddTriangle(corners[0], corners[1], corners[2], ReadPoint());
        else
            triangles.AddTriangle(corners[0], corners[1], corners[2]);
    }
    const auto mesh = misc::MakeAutoPointer<qdTMesh<T>>(Units::Metric);
    mesh->SetData(triangles.GetPoints(), triangles.GetTriangles());
    return mesh;
}

template <class T>
qdTPoint3d<T> qdBIMeshes<T>::ReadPoint()
{
    qdTPoint3d<T> point;
    m_reader.Read(point.x);
    m_reader.Read(point.y);
    m_reader.Read(point.z);
    return point;
}

template <class T>
template <class Points>
void qdBIMeshes<T>::ReadPoints(Points& points)
{
    for (std::size_t count = m_reader.ReadSize(); count > 0; --count)
        points.push_back(ReadPoint());
}

template class qdBIMeshes<float>;
template class qdBIMeshes<double>;
} // namespace cadcam
