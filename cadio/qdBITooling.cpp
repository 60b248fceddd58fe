#include "cadio/qdBITooling.h"

#include "meshes/qdTMesh.h"
#include "qdverifiermath/qdcadcamException.h"
#include "tools/turning/ConvertToGenericExtrudedTool.h"
#include "tools/turning/qdTypedExtrudedTool.h"

namespace cadcam
{
qdTPToolingInfo qdBITooling::Read()
{
    constexpr std::uint32_t kFirstWithMeshes = 266;
    constexpr std::uint32_t kFirstWithFlag = 1061;
    constexpr std::uint32_t kFirstWithManyTools = 2016;
    qdTPToolingInfo info;
    misc::qdAutoPointer<qdTool> onlyTool;
    if (m_reader.Has(kFirstWithManyTools))
        ReadTools(info);
    else
        onlyTool = m_tools.ReadTool();

    m_reader.Read(info.firstName);
    m_reader.Read(info.number);
    m_reader.Read(info.tolerance);
    m_reader.Read(info.secondName);
    if (m_reader.Has(kFirstWithMeshes))
        for (std::size_t count = m_reader.ReadSize(); count > 0; --count)
        {
            const auto key = m_reader.Read<std::int32_t>();
            info.meshes[key] = m_meshes.Read();
        }
    if (m_reader.Has(kFirstWithFlag))
        m_reader.Read(info.flag);

    if (dynamic_cast<const qdTypedExtrudedTool*>(onlyTool.Get()))
        onlyTool = ConvertToGenericExtrudedTool(*onlyTool, info.tolerance);
    if (onlyTool)
        info.tools[0] = onlyTool;
    return info;
}

std::size_t qdBITooling::ReadCount()
{
    constexpr std::uint32_t kIndexOutOfBounds = 2052;
    const auto count = m_reader.Read<std::int32_t>();
    if (count < 0)
        throw qdcadcamException(kIndexOutOfBounds);
    return count;
}

/// Each tool comes behind all its numbers.
void qdBITooling::ReadTools(qdTPToolingInfo& info)
{
    const std::size_t keysOfAll = ReadCount();
    for (std::size_t keysRead = 0; keysRead < keysOfAll;)
    {
        const auto keys = m_reader.ReadMany<std::int32_t>(ReadCount());
        const auto tool = m_tools.ReadTool();
        for (const std::int32_t key : keys)
            info.tools[key] = tool;
        keysRead += keys.size();
    }
}
} // namespace cadcam
