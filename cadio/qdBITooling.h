#pragma once

#include "cadio/qdBIFloatMeshes.h"
#include "cadio/qdBITools.h"

namespace cadcam
{
/// The tools of one toolpath, and what its file tells of them.
struct qdTPToolingInfo
{
    misc::qdstring firstName;
    misc::qdstring secondName;
    std::uint32_t number = 0;
    double tolerance = 0;
    bool flag = false;
    std::map<std::int32_t, misc::qdAutoPointer<qdTool>> tools; ///< one tool may have several numbers
    std::map<std::int32_t, misc::qdAutoPointer<qdTMesh<float>>> meshes;
};

/// Reads the tools of toolpath files.
class qdBITooling : public qdBITools
{
public:
    /// Version and format are those of the whole stream; throws for a version whose tools aren't known.
    qdBITooling(misc::qdBinInputStream& stream, std::uint32_t version, const misc::qdBasicTypesFormat& format)
        : qdBITools(stream, version, format), m_meshes(stream, version, format)
    {
    }

    using qdBICadcamTypes::Read;
    qdTPToolingInfo Read();

private:
    std::size_t ReadCount();
    void ReadTools(qdTPToolingInfo& info);

    qdBIFloatMeshes m_meshes;
};
} // namespace cadcam
