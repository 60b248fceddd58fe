/*
 * Shares swept regions between threads: the mutex guards the map alone, while `find` runs outside
 * it, so threads that want different regions don't wait for each other's search.
 */
#include "qdVerifierCore/src/intersection/SweptRegions.h"

namespace Verifier
{
SweptRegions::Region SweptRegions::Get(std::int32_t move, const qdvToolElementId& element, float offset,
    const Frame& start, const Frame& end, const std::function<Region()>& find)
{
    constexpr std::size_t kMost = 4096; // enough for slices that are some moves apart
    const auto& [from, turn] = start;
    const auto& [to, turnAtEnd] = end;
    const Key key{static_cast<double>(move), static_cast<double>(element.toolIndex),
        static_cast<double>(element.elementIndex), offset, from.x, from.y, from.z, turn.w, turn.x, turn.y, turn.z, to.x,
        to.y, to.z, turnAtEnd.w, turnAtEnd.x, turnAtEnd.y, turnAtEnd.z};
    std::shared_ptr<Entry> entry;
    {
        const std::lock_guard lock(m_mutex);
        if (m_entries.size() >= kMost)
            m_entries.clear();
        auto& known = m_entries[key];
        if (!known)
            known = std::make_shared<Entry>();
        // This copy of the pointer keeps the entry alive if another thread clears the map before
        // the search ends.
        entry = known;
    }
    // If `find` throws, the flag stays unset and the next caller searches again.
    std::call_once(entry->isFound, [&] { entry->region = find(); });
    return entry->region;
}

void SweptRegions::Clear()
{
    const std::lock_guard lock(m_mutex);
    m_entries.clear();
}
} // namespace Verifier
