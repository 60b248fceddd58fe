/*
 * Gives each distinct look a number and finds the look again by it. Find and Get first ask tables
 * of their thread and lock only if the slot holds another answer. All objects share these tables,
 * so an answer counts only with the generation of its object.
 */
#include "qdVerifierCore/src/rendering/SurfaceKinds.h"

#include <atomic>
#include <bit>

namespace Verifier
{
namespace
{
std::uint64_t MakeGeneration()
{
    // The first generation is 1, so an unused slot, which has 0, matches no object.
    static std::atomic<std::uint64_t> last = 0;
    return ++last;
}
} // namespace

/// An answer that a thread remembers, so that it seldom has to wait for the lock.
struct SurfaceKinds::Known
{
    std::uint64_t generation = 0; ///< no other object has or had it
    Key key{};
    Dual::SurfaceKind kind = Dual::kAnyKind;
    const SurfaceLook* look = nullptr;
};

thread_local std::array<SurfaceKinds::Known, SurfaceKinds::kKnownCount> SurfaceKinds::t_knownByKey;
thread_local std::array<SurfaceKinds::Known, SurfaceKinds::kKnownCount> SurfaceKinds::t_knownByKind;

SurfaceKinds::SurfaceKinds() : m_generation(MakeGeneration()) {}

Dual::SurfaceKind SurfaceKinds::Find(const SurfaceLook& look)
{
    const Key key{std::bit_cast<std::int32_t>(look.color), look.operation, look.tool, look.mode, look.chunk,
        look.isCollision, look.isOfFace};
    constexpr std::uint64_t kSpread = 0x9E3779B97F4A7C15;
    std::uint64_t hash = 0;
    for (const std::int32_t part : key)
        hash = (hash ^ static_cast<std::uint32_t>(part)) * kSpread;
    Known& known = t_knownByKey[(hash >> 32) % kKnownCount];
    if (known.generation == m_generation && known.key == key)
        return known.kind;
    const std::lock_guard lock(m_mutex);
    // The number must fit the index at which the look is then stored, so both happen under one
    // lock. The third look gets kFirst + 2, plus the bit kOfFace if it is of a face.
    const auto [kind, isNew] =
        m_kinds.emplace(key, (kFirst + static_cast<Dual::SurfaceKind>(m_looks.size())) | (look.isOfFace ? kOfFace : 0));
    if (isNew)
        m_looks.push_back(look);
    known = {m_generation, key, kind->second, &GetLook(kind->second)};
    return kind->second;
}

const SurfaceLook& SurfaceKinds::Get(Dual::SurfaceKind kind) const
{
    Known& known = t_knownByKind[kind % kKnownCount];
    if (known.generation != m_generation || known.kind != kind)
    {
        // Reading needs the lock too, as Find may be adding to the deque in another thread.
        const std::lock_guard lock(m_mutex);
        known = {m_generation, {}, kind, &GetLook(kind)};
    }
    return *known.look;
}
} // namespace Verifier
