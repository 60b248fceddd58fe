/*
 * Reads triangle meshes of several generations: separate triangles before version 101, shared
 * points with indices from then on, and numbered meshes from 789 on, except in the branch. A
 * numbered mesh has its body only where the number first appears; m_meshes answers for it later,
 * so one reader has to serve the whole stream.
 */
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
    if (!HasOutsideBranch(kFirstWithNumbers))
        return ReadBody();
    const auto number = Read<std::uint64_t>();
    // Zero stands for no mesh, and no body is read for it.
    if (number == 0)
        return {};
    const auto known = m_meshes.find(number);
    return known != m_meshes.end() ? known->second : m_meshes[number] = ReadBody();
}

template <class T>
auto qdBIMeshes<T>::ReadBody() -> MeshPointer
{
    constexpr std::uint32_t kFirstWithSharedPoints = 101;
    constexpr std::uint32_t kFirstWithNormals = 961;
    if (!Has(kFirstWithSharedPoints))
        return ReadSeparateTriangles();

    auto units = Units::Metric;
    ReadSince(112, units);
    const auto mesh = misc::MakeAutoPointer<qdTMesh<T>>(units);
    Read(mesh->GetPoints());
    auto& triangles = mesh->GetTriangles();
    for (std::size_t count = ReadSize(); count > 0; --count)
    {
        auto& triangle = triangles.emplace_back();
        for (std::uint32_t& index : triangle.vertexIndices)
        {
            // A plain cast would turn 4294967296 into 0, which looks like the index of a real
            // point; the limit keeps too large an index large until Validate runs.
            constexpr std::size_t kLargest = std::numeric_limits<std::uint32_t>::max();
            index = static_cast<std::uint32_t>(std::min(ReadSize(), kLargest));
        }
        Read(triangle.normal);
        ReadSince(kFirstWithNormals, triangle.normalIndices);
    }
    // The normals come behind the triangles that refer to them, so Validate has to wait until they
    // are in.
    ReadSince(kFirstWithNormals, mesh->GetNormals());
    mesh->Validate();
    return mesh;
}

/// The oldest meshes: each triangle with its corners, and later with its normal.
template <class T>
auto qdBIMeshes<T>::ReadSeparateTriangles() -> MeshPointer
{
    using Point = qdTPoint3d<T>;
    constexpr std::uint32_t kFirstWithNormal = 10;
    const bool hasNormal = Has(kFirstWithNormal);
    qdTMeshBuilder<T> triangles(kMeshPrecision<T>);
    // Before version 10 the count is read as a plain 32-bit number instead of through ReadSize.
    for (std::size_t count = hasNormal ? ReadSize() : Read<std::uint32_t>(); count > 0; --count)
    {
        const auto [a, b, c] = Read<std::array<Point, 3>>();
        if (hasNormal)
            triangles.AddTriangle(a, b, c, Read<Point>());
        else
            triangles.AddTriangle(a, b, c);
    }
    const auto mesh = misc::MakeAutoPointer<qdTMesh<T>>(Units::Metric);
    mesh->SetData(triangles.GetPoints(), triangles.GetTriangles());
    return mesh;
}

template class qdBIMeshes<float>;
template class qdBIMeshes<double>;
} // namespace cadcam
