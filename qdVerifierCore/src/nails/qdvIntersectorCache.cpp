/*
 * Keeps intersectors in the order of their last use, the oldest in front, so that flushing from
 * front to back cuts the waiting ends in the order of the movements. An entry leaves the list
 * through a lookup only after its waiting end was cut.
 */
#include "qdVerifierCore/src/nails/qdvIntersectorCache.h"

#include <algorithm>

namespace Verifier
{
qdvIntersectorCache::Intersector qdvIntersectorCache::GetOrCreateIntersector(
    const qdvIntersectorKey& key, const qdvSolidIntersectorStaticOptions& options, const Creator& create)
{
    const auto cached = std::ranges::find(m_entries, key, &Entry::key);
    if (cached != m_entries.end())
    {
        if (AreOptionsCompatible(cached->intersector->GetOptions(), options))
        {
            // Moves the entry to the back: A, B, C becomes B, C, A when A is used. `cached` then
            // points to another entry, hence `back()`.
            std::rotate(cached, cached + 1, m_entries.end());
            m_entries.back().isFlushed = false;
            return m_entries.back().intersector;
        }
        cached->Flush();
        m_entries.erase(cached);
    }

    constexpr std::size_t kMost = 32; // arcs with different radii need one intersector each
    if (m_entries.size() == kMost)
    {
        m_entries.front().Flush();
        m_entries.erase(m_entries.begin());
    }
    const Intersector created = create();
    if (created)
        m_entries.push_back({key, created, false});
    return created;
}

void qdvIntersectorCache::EndWay(const qdvIntersectorKey& key)
{
    // The entry keeps its place and stays cached. A second call does nothing until the intersector
    // is used again.
    if (const auto cached = std::ranges::find(m_entries, key, &Entry::key); cached != m_entries.end())
        cached->Flush();
}

void qdvIntersectorCache::ForWaiting(
    std::int32_t column, std::int32_t row, const qdvSolidIntersectorInterface::Take& take) const
{
    for (const Entry& entry : m_entries)
        entry.intersector->ForWaiting(column, row, take);
}

bool qdvIntersectorCache::Flush()
{
    bool changed = false;
    // `|=` evaluates its right side even if `changed` is already true; `||` would leave later
    // entries uncut.
    for (Entry& entry : m_entries)
        changed |= entry.Flush();
    return changed;
}
} // namespace Verifier
