#include "qdVerifierCore/src/tooltraces/ToolMaker.h"

#include "qdVerifierCore/src/tooltraces/DescribeTool.h"
#include "qdVerifierCore/src/tooltraces/qdvTool.h"
#include "tools/qdTool.h"

#include <algorithm>

namespace Verifier
{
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
