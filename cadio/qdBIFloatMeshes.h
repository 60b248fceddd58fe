#pragma once

#include "cadio/qdBIMeshes.h"
#include "meshes/qdMeshHelper.h"

namespace cadcam
{
/// Reads meshes of floats where older streams have meshes of doubles.
class qdBIFloatMeshes
{
public:
    using MeshPointer = qdBIMeshes<float>::MeshPointer;

    /// Version and format are those of the whole stream.
    qdBIFloatMeshes(misc::qdBinInputStream& stream, std::uint32_t version, const misc::qdBasicTypesFormat& format)
        : m_version(version),
          m_reader(stream, format),
          m_meshes(stream, version, format),
          m_oldMeshes(stream, version, format)
    {
    }

    MeshPointer Read()
    {
        constexpr std::uint32_t kFirstWithFloats = 789;
        if (m_version >= kFirstWithFloats)
            return m_meshes.Read();
        m_reader.Read<std::int32_t>(); // the units, which the mesh has too
        return qdMeshHelper::ToFloatMesh(*m_oldMeshes.Read());
    }

private:
    std::uint32_t m_version;
    misc::qdBIBasicTypes m_reader;
    qdBIMeshes<float> m_meshes;
    qdBIMeshes<double> m_oldMeshes;
};
} // namespace cadcam
