/*
 * Describes the host's tool as text and looks the text up among the tools made lately, so that an
 * equal one is built from the known tool. Make and Learn fill this list through Keep; IsOutdated
 * goes through Make too, so even that question may add to it.
 */
#include "qdVerifierCore/src/tooltraces/ToolMaker.h"

#include "qdVerifierCore/src/tooltraces/DescribeTool.h"
#include "qdVerifierCore/src/tooltraces/qdvTool.h"
#include "tools/qdGenericTool.h"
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
    Keep({std::string(text), tool});
    return tool;
}

bool ToolMaker::IsOutdated(const qdvTool& tool)
{
    return !AreEqual(*Make(tool.GetHostTool(), 0, 0)->GetOriginal(), *tool.GetOriginal());
}

void ToolMaker::Learn(const qdvTool& tool)
{
    const auto sharesWithIt = [&](const KnownTool& known) { return known.tool->GetOriginal() == tool.GetOriginal(); };
    if (std::ranges::any_of(m_known, sharesWithIt))
        return;
    const std::string text(DescribeTool(&*tool.GetOriginal(), m_stream));
    // Make takes the first entry with a matching text, so an older one would hide the learned
    // tool.
    std::erase_if(m_known, [&](const KnownTool& known) { return known.text == text; });
    Keep({text, misc::MakeAutoPointer<qdvTool>(tool, tool.GetIndex())});
}

void ToolMaker::Keep(const KnownTool& known)
{
    constexpr std::size_t kMostKnown = 8;
    // A tool with an empty text is never kept, so it is made anew each time.
    if (known.text.empty())
        return;
    // The ninth tool pushes out the one added first, even if that was just used.
    if (m_known.size() == kMostKnown)
        m_known.erase(m_known.begin());
    m_known.push_back(known);
}
} // namespace Verifier
