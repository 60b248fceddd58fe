#include "qdVerifierCore/src/tooltraces/ToolMaker.h"

#include "cadio/qdBOTools.h"
#include "foundation/qdException.h"
#include "qdVerifierCore/src/tooltraces/qdvTool.h"
#include "tools/qdTool.h"

#include <algorithm>

namespace Verifier
{
namespace
{
/// Writes all that a file keeps of a tool, and shows it; nothing for a tool of the host's own kind.
std::string_view DescribeTool(const cadcam::qdTool* tool, misc::qdMemoryIOStream& stream)
{
    if (!tool)
        return {};
    stream.SetPosition(0);
    try
    {
        misc::qdBOBasicTypes(stream).Write(static_cast<std::int32_t>(tool->GetUnits())); // some kinds leave them out
        cadcam::qdBOTools(stream).WriteTool(*tool);
    }
    catch (const misc::qdException&)
    {
        return {};
    }
    return {static_cast<const char*>(stream.GetData()), stream.GetPosition()};
}
} // namespace

misc::qdAutoPointer<qdvTool> ToolMaker::Make(
    const misc::qdAutoPointer<const cadcam::qdTool>& hostTool, std::int32_t index, std::int32_t customId)
{
    const std::string_view text = DescribeTool(hostTool ? &*hostTool : nullptr, m_stream);
    const auto equal = std::ranges::find(m_known, text, &KnownTool::text);
    if (equal != m_known.end())
        return misc::MakeAutoPointer<qdvTool>(*equal->tool, hostTool, index, customId);

    const auto tool = misc::MakeAutoPointer<qdvTool>(hostTool, index, customId);
    constexpr std::size_t kMostKnown = 8;
    if (m_known.size() == kMostKnown)
        m_known.erase(m_known.begin());
    if (!text.empty())
        m_known.push_back({std::string(text), tool});
    return tool;
}
} // namespace Verifier
