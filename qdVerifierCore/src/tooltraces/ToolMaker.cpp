#include "qdVerifierCore/src/tooltraces/ToolMaker.h"

#include "cadio/qdBOTools.h"
#include "foundation/qdException.h"
#include "foundation/streams/qdBinOutputStream.h"
#include "qdVerifierCore/src/tooltraces/qdvTool.h"
#include "tools/qdTool.h"

#include <algorithm>

namespace Verifier
{
namespace
{
/// Replaces the text by all that a file keeps of a tool; by nothing for a tool of the host's own kind.
void DescribeTool(const cadcam::qdTool* tool, std::string& text)
{
    struct Stream : misc::qdBinOutputStream
    {
        explicit Stream(std::string& target) : text(target) {}
        void Write(const void* data, const std::size_t& size) override
        {
            text.append(static_cast<const char*>(data), size);
        }
        std::string& text;
    };

    text.clear();
    if (!tool)
        return;
    Stream stream(text);
    try
    {
        misc::qdBOBasicTypes(stream).Write(static_cast<std::int32_t>(tool->GetUnits())); // some kinds leave them out
        cadcam::qdBOTools(stream).WriteTool(*tool);
    }
    catch (const misc::qdException&)
    {
        text.clear();
    }
}
} // namespace

misc::qdAutoPointer<qdvTool> ToolMaker::Make(
    const misc::qdAutoPointer<const cadcam::qdTool>& hostTool, std::int32_t index, std::int32_t customId)
{
    DescribeTool(hostTool ? &*hostTool : nullptr, m_text);
    const auto equal = std::ranges::find(m_known, m_text, &KnownTool::text);
    if (equal != m_known.end())
        return misc::MakeAutoPointer<qdvTool>(*equal->tool, hostTool, index, customId);

    const auto tool = misc::MakeAutoPointer<qdvTool>(hostTool, index, customId);
    constexpr std::size_t kMostKnown = 8;
    if (m_known.size() == kMostKnown)
        m_known.erase(m_known.begin());
    if (!m_text.empty())
        m_known.push_back({m_text, tool});
    return tool;
}
} // namespace Verifier
