#pragma once

#include "cadio/qdBICadcamTypes.h"
#include "cadio/qdBIFloatMeshes.h"
#include "cadio/qdBITools.h"
#include "cadio/qdTPToolingInfo.h"

namespace cadcam
{
/// Reads the tools of toolpath files.
class qdBITooling
{
public:
    /// Version and format are those of the whole stream; throws for a version whose tools aren't known.
    qdBITooling(misc::qdBinInputStream& stream, std::uint32_t version, const misc::qdBasicTypesFormat& format)
        : m_reader(stream, version, format), m_tools(stream, version, format), m_meshes(stream, version, format)
    {
    }

    qdTPToolingInfo Read();

private:
    std::size_t ReadCount();
    void ReadTools(qdTPToolingInfo& info);

    qdBICadcamTypes m_reader;
    qdBITools m_tools;
    qdBIFloatMeshes m_meshes;
};
} // namespace cadcam
