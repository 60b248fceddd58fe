#include "cadio/qdBIMeshes.h"

#include "foundation/qdException.h"
#include "meshes/qdTMesh.h"

#include <limits>

namespace cadcam
{
template <class T>
auto qdBIMeshes<T>::Read() -> MeshPointer
{
    const auto number = m_reader.Read<std::uint64_t>();
    if (number == 0)
        return {};
    const auto known = m_meshes.find(number);
    return known != m_meshes.end() ? known->second : m_meshes[number] = ReadBody();
}

template <class T>
auto qdBIMeshes<T>::ReadBody() -> MeshPointer
{
    const auto mesh = misc::MakeAutoPointer<qdTMesh<T>>(measures::qdMeasurable::Units{m_reader.Read<std::int32_t>()});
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
        for (std::int32_t& index : triangle.normalIndices)
            m_reader.Read(index);
    }
    ReadPoints(mesh->GetNormals());
    mesh->Validate();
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
