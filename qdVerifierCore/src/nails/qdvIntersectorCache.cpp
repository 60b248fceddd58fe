#include "qdVerifierCore/src/nails/qdvIntersectorCache.h"

#include <boost/container_hash/hash.hpp>

namespace Verifier
{
std::size_t qdvIntersectorKeyHash::operator()(const qdvIntersectorKey& key) const
{
    std::size_t hash = 0;
    boost::hash_combine(hash, key.toolId);
    boost::hash_combine(hash, key.elementId);
    boost::hash_combine(hash, key.appliesImmediately);
    boost::hash_combine(hash, key.isThreeAxisField);
    // Adding 0 lets -0 hash like the 0 that it equals.
    boost::hash_combine(hash, key.offset + 0.0f);
    boost::hash_combine(hash, key.radialOffset + 0.0f);
    return hash;
}

qdvIntersectorCache::Intersector qdvIntersectorCache::GetOrCreateIntersector(
    const qdvIntersectorKey& key, const qdvSolidIntersectorStaticOptions& options, const Creator& create)
{
    const auto cached = m_intersectors.find(key);
    if (cached != m_intersectors.end())
    {
        if (AreOptionsCompatible(cached->second->GetOptions(), options))
            return cached->second;
        cached->second->Flush();
        m_intersectors.erase(cached);
    }

    const Intersector created = create();
    if (created)
        m_intersectors.emplace(key, created);
    return created;
}

bool qdvIntersectorCache::Flush()
{
    bool changed = false;
    for (const auto& [key, intersector] : m_intersectors)
        changed |= intersector->Flush();
    return changed;
}
} // namespace Verifier
