#pragma once

#include "qdVerifierCore/src/triangulation/colors/JoinFaces.h"
#include "qdVerifierCore/src/triangulation/colors/qdvColorData.h"

#include <deque>
#include <map>
#include <mutex>

namespace Verifier
{
/// What a picture tells of a place on the surface, besides its deviation.
struct SurfaceLook
{
    static constexpr std::int32_t kNone = -1;

    qdvColorData color;
    std::int32_t operation = kNone;
    std::int32_t tool = kNone;
    std::int32_t mode = kNone;
    std::int32_t chunk = kNone;
    bool isCollision = false;
    bool isOfFace = false; ///< whether the colour only tells which tool has finished a face
};

/// Gives each look a number, which is the kind of the triangles that have it. Several threads may use it.
class SurfaceKinds
{
public:
    SurfaceKinds();

    Dual::SurfaceKind Find(const SurfaceLook& look);
    const SurfaceLook& Get(Dual::SurfaceKind kind) const;

private:
    static constexpr Dual::SurfaceKind kFirst = Dual::kAnyKind + 1;

    using Key = std::array<std::int32_t, 7>;

    static constexpr std::size_t kKnownCount = 64;
    struct Known;
    static thread_local std::array<Known, kKnownCount> t_knownByKey;
    static thread_local std::array<Known, kKnownCount> t_knownByKind;

    const SurfaceLook& GetLook(Dual::SurfaceKind kind) const { return m_looks[(kind & ~kOfFace) - kFirst]; }

    std::uint64_t m_generation;
    mutable std::mutex m_mutex;
    std::map<Key, Dual::SurfaceKind> m_kinds;
    std::deque<SurfaceLook> m_looks; ///< a deque, as others keep pointers into it
};
} // namespace Verifier
