#include "cadio/qdBIFloatMeshes.h"

#include "meshes/qdMeshHelper.h"

namespace cadcam
{
auto qdBIFloatMeshes::Read() -> MeshPointer
{
    constexpr std::uint32_t kFirstWithFloats = 789;
    if (m_version >= kFirstWithFloats)
        return m_meshes.Read();
    m_reader.Read<std::int32_t>(); // the units, which the mesh has too
    return qdMeshHelper::ToFloatMesh(*m_oldMeshes.Read());
}
} // namespace cadcam
