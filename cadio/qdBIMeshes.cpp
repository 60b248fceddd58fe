#include "cadio/qdBIMeshes.h"

#include "foundation/qdException.h"
#include "meshes/qdTMesh.h"

#include <limits>

namespace cadcam
{
auto qdBIMeshes::Read() -> MeshPointer
{
    const auto number = m_reader.Read<std::uint64_t>();
    if (number == 0)
        return {};
    const auto known = m_meshes.find(number);
    return known != m_meshes.end() ? known->second : m_meshes[number] = ReadBody();
}

auto qdBIMeshes::ReadBody() -> MeshPointer
{
    const auto mesh = misc::MakeAutoPointer<qdTMesh<double>>(qdTMesh<double>::Units{m_reader.Read<std::int32_t>()});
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

qdTPoint3d<double> qdBIMeshes::ReadPoint()
{
    qdTPoint3d<double> point;
    m_reader.Read(point.x);
    m_reader.Read(point.y);
    m_reader.Read(point.z);
    return point;
}

template <class Points>
void qdBIMeshes::ReadPoints(Points& points)
{
    for (std::size_t count = m_reader.ReadSize(); count > 0; --count)
        points.push_back(ReadPoint());
}
} // namespace cadcam
