/*
 * Stores a mesh as a number, followed by its content only when that number is new. Write looks for
 * an equal mesh among the copies kept in m_written, whose order gives the numbers. One object
 * therefore has to serve the whole stream.
 */
#include "cadio/qdBOMeshes.h"

#include "meshes/qdMeshHelper.h"

#include <algorithm>

namespace cadcam
{
template <class T>
void qdBOMeshes<T>::Write(const MeshPointer& mesh)
{
    if (!mesh)
    {
        m_writer.Write(std::uint64_t{0});
        return;
    }
    const auto known = std::ranges::find_if(
        m_written, [&](const MeshPointer& written) { return qdMeshHelper::AreEqual(*written, *mesh); });
    // Zero is taken by the empty pointer, so numbers start at 1. With two meshes kept, a match
    // with the second writes 2, and an unknown mesh writes 3 and goes on to its content.
    m_writer.Write(static_cast<std::uint64_t>(known - m_written.begin() + 1));
    if (known != m_written.end())
        return;

    m_writer.Write(static_cast<std::int32_t>(mesh->GetUnits()));
    const qdTMesh<T>& content = *mesh;
    WritePoints(content.GetPoints());
    m_writer.Write(std::uint64_t{content.GetTrianglesCount()});
    for (const auto& triangle : content.GetTriangles())
    {
        for (const std::uint32_t index : triangle.vertexIndices)
            m_writer.Write(std::uint64_t{index});
        WritePoint(triangle.normal);
        for (const std::int32_t index : triangle.normalIndices)
            m_writer.Write(index);
    }
    WritePoints(content.GetNormals());
    m_written.push_back(misc::MakeAutoPointer<qdTMesh<T>>(*mesh)); // now that it is there
}

template <class T>
template <class Point>
void qdBOMeshes<T>::WritePoint(const Point& point)
{
    m_writer.Write(point.x);
    m_writer.Write(point.y);
    m_writer.Write(point.z);
}

template <class T>
template <class Points>
void qdBOMeshes<T>::WritePoints(const Points& points)
{
    m_writer.Write(std::uint64_t{points.size()});
    for (const auto& point : points)
        WritePoint(point);
}

// The templates are defined in this file, so another coordinate type needs its own line here to
// link.
template class qdBOMeshes<float>;
template class qdBOMeshes<double>;
} // namespace cadcam
