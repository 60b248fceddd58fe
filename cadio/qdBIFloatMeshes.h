#pragma once

#include "cadio/qdBIMeshes.h"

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

    MeshPointer Read();

private:
    std::uint32_t m_version;
    misc::qdBIBasicTypes m_reader;
    qdBIMeshes<float> m_meshes;
    qdBIMeshes<double> m_oldMeshes;
};
} // namespace cadcam
