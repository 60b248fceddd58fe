#pragma once

#include "qdVerifierCore/src/nails/ChangedSpace.h"

#include <cstdint>
#include <span>
#include <vector>

namespace Verifier
{
/// Where a stock has changed, and since when. The latest changes are known exactly. Earlier ones are merged: who has
/// missed them asks seldom.
class StockChanges
{
public:
    using Box = geom::TAlignedBox3<float>;

    void Add(const ChangedSpace& space);
    void ForgetPlaces() { m_changes.clear(); } ///< the count goes on

    std::uint64_t GetCount() const { return m_count; }

    /// What has changed since there were so many changes.
    std::vector<Box> GetBoxesSince(std::uint64_t count) const;
    ChangedSpace GetSpaceSince(std::uint64_t count) const; ///< around all of it

private:
    struct Change : ChangedSpace
    {
        std::uint64_t number; ///< of the last change in it
    };
    std::span<const Change> FindSince(std::uint64_t count) const;

    std::uint64_t m_count = 0;
    std::vector<Change> m_changes; ///< sorted by number
};
} // namespace Verifier
