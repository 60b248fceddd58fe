/*
 * Reads the tools of a toolpath, some values about them and meshes by key. From version 2016 on a
 * stream can have several tools, each behind a list of keys; older ones have a single tool, which
 * ends up under key 0.
 */
#include "cadio/qdBITooling.h"

#include "meshes/qdTMesh.h"
#include "qdverifiermath/qdcadcamError.h"
#include "qdverifiermath/qdcadcamException.h"
#include "tools/turning/ConvertToGenericExtrudedTool.h"
#include "tools/turning/qdTypedExtrudedTool.h"

namespace cadcam
{
qdTPToolingInfo qdBITooling::Read()
{
    constexpr std::uint32_t kFirstWithMeshes = 266;
    constexpr std::uint32_t kFirstWithManyTools = 2016;
    qdTPToolingInfo info;
    misc::qdAutoPointer<qdTool> onlyTool;
    if (Has(kFirstWithManyTools))
        ReadTools(info);
    else
        onlyTool = ReadTool();

    Read(info.firstName, info.number, info.tolerance, info.secondName);
    if (Has(kFirstWithMeshes))
        for (std::size_t count = ReadSize(); count > 0; --count)
        {
            const auto key = Read<std::int32_t>();
            info.meshes[key] = m_meshes.Read();
        }
    ReadSince(1061, info.flag);

    // Converting needs the tolerance, which the stream has behind the tool, so the old tool waits
    // until here.
    if (dynamic_cast<const qdTypedExtrudedTool*>(onlyTool.Get()))
        onlyTool = ConvertToGenericExtrudedTool(*onlyTool, info.tolerance);
    if (onlyTool)
        info.tools[0] = onlyTool;
    return info;
}

std::size_t qdBITooling::ReadCount()
{
    const auto count = Read<std::int32_t>();
    if (count < 0)
        throw qdcadcamException(Error::IndexOutOfBounds);
    return count;
}

/// Each tool comes behind all its numbers.
void qdBITooling::ReadTools(qdTPToolingInfo& info)
{
    const std::size_t keysOfAll = ReadCount();
    // The total counts keys, not tools: with 5 keys in lists of 3 and 2 the loop runs twice, and
    // the first 3 keys get the same tool.
    for (std::size_t keysRead = 0; keysRead < keysOfAll;)
    {
        const auto keys = ReadMany<std::int32_t>(ReadCount());
        const auto tool = ReadTool();
        for (const std::int32_t key : keys)
            info.tools[key] = tool;
        keysRead += keys.size();
    }
}
} // namespace cadcam
