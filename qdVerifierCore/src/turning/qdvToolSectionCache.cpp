/*
 * Looks up a tool section by tool, element and offset and computes it on a miss; a hit ignores
 * `toolData` and `tolerance`, as the key lacks them.
 */
#include "qdVerifierCore/src/turning/qdvToolSectionCache.h"

#include "qdVerifierCore/src/tooltraces/qdvToolElement.h"

namespace Verifier
{
const qdvToolSection& qdvToolSectionCache::Get(
    const qdvToolElement& element, const qdvAdditionalToolData& toolData, float offset, double tolerance)
{
    constexpr std::size_t kMost = 64; // rapid moves and safety distances bring many offsets
    const qdvToolElementId id = element.GetId();
    const Key key(id.toolIndex, id.elementIndex, offset);
    if (const auto known = m_sections.find(key); known != m_sections.end())
        return known->second;
    // Reached just on a miss, so a hit never drops a section.
    if (m_sections.size() >= kMost)
        m_sections.clear();
    return m_sections.emplace(key, CreateToolSection(element, toolData, offset, tolerance)).first->second;
}
} // namespace Verifier
