#pragma once

#include "qdVerifierCore/src/nails/RemovedVolumes.h"
#include "qdVerifierCore/src/tooltraces/qdvRevolvedLinearToolTrace.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace Verifier::SI
{
/// What a tool covers at the end of its way waits for the next one, which takes most of it. But it counts for the moves
/// that led there.
class WaitingVolume
{
public:
    /// The end of a way waits. `cut` goes over it with the stamp that it gets, and changes nothing. That takes longer
    /// than a short move, so many of them share what comes of it: it is enough to look now and then.
    template <class Cut>
    void Count(
        const qdvMoveConstantVertexData& stamp, const qdvRevolvedLinearToolTrace& way, float radius, const Cut& cut)
    {
        if (!stamp.removed)
            return;
        m_moves += std::exchange(m_lastMove, stamp.move) != stamp.move;
        if (!std::exchange(m_isDue, false) && !IsFar(way, radius / 2))
            return;
        double volume = 0;
        qdvMoveConstantVertexData counting = stamp;
        counting.waiting = &volume;
        cut(counting);
        const std::int32_t moves = std::max(std::exchange(m_moves, 0), 1);
        const double growth = volume - std::exchange(m_volume, volume);
        for (std::int32_t i = 0; i < moves; ++i)
            stamp.removed->Add(stamp.move - i, growth / moves);
    }

    /// The next way is one of many parts, or the first one there: then all that waits is new.
    void LetCount() { m_isDue = true; }

    /// Nothing waits any more.
    void Take(const qdvMoveConstantVertexData& lastStamp)
    {
        m_moves = 0;
        if (const double volume = std::exchange(m_volume, 0); volume != 0 && lastStamp.removed)
            lastStamp.removed->Add(lastStamp.move, -volume);
    }

private:
    /// The same for all threads, whatever they have met.
    static bool IsFar(const qdvRevolvedLinearToolTrace& way, float distance)
    {
        const auto from = way.GetStartPoint() / distance;
        const auto to = way.GetEndPoint() / distance;
        return std::floor(from.x) != std::floor(to.x) || std::floor(from.y) != std::floor(to.y) ||
               std::floor(from.z) != std::floor(to.z);
    }

    double m_volume = 0;      ///< that was counted last
    std::int32_t m_moves = 0; ///< since then
    std::int32_t m_lastMove = qdvVertexData::kNoMove;
    bool m_isDue = false;
};
} // namespace Verifier::SI
