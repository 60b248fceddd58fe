#include "qdVerifierCore/src/rendering/SurfaceKinds.h"

#include <bit>
#include <mutex>

namespace Verifier
{
Dual::SurfaceKind SurfaceKinds::Find(const SurfaceLook& look)
{
    const Key key{
        std::bit_cast<std::int32_t>(look.color), look.operation, look.tool, look.mode, look.chunk, look.isCollision};
    {
        const std::shared_lock lock(m_mutex);
        if (const auto kind = m_kinds.find(key); kind != m_kinds.end())
            return kind->second;
    }
    const std::lock_guard lock(m_mutex);
    const auto [kind, isNew] = m_kinds.emplace(key, kFirst + static_cast<Dual::SurfaceKind>(m_looks.size()));
    if (isNew)
        m_looks.push_back(look);
    return kind->second;
}

void SurfaceKinds::Clear()
{
    const std::lock_guard lock(m_mutex);
    m_kinds.clear();
    m_looks.clear();
}

const SurfaceLook& SurfaceKinds::Get(Dual::SurfaceKind kind) const
{
    const std::shared_lock lock(m_mutex);
    return m_looks[kind - kFirst];
}
} // namespace Verifier
