#pragma once

#include "cadio/qdBIMeshes.h"
#include "meshes/qdMeshHelper.h"

namespace cadcam
{
/// Reads meshes of floats where older streams have meshes of doubles.
class qdBIFloatMeshes : public qdBIMeshes<float>
{
public:
    qdBIFloatMeshes(misc::qdBinInputStream& stream, std::uint32_t version, const misc::qdBasicTypesFormat& format)
        : qdBIMeshes(stream, version, format), m_oldMeshes(stream, version, format)
    {
    }

    using qdBIMeshes::Read;
    MeshPointer Read()
    {
        constexpr std::uint32_t kFirstWithFloats = 789;
        if (Has(kFirstWithFloats))
            return qdBIMeshes::Read();
        Read<std::int32_t>(); // the units, which the mesh has too
        return qdMeshHelper::ToFloatMesh(*m_oldMeshes.Read());
    }

private:
    qdBIMeshes<double> m_oldMeshes;
};
} // namespace cadcam
