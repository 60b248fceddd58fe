#pragma once

#include "foundation/qdAutoPointer.h"
#include "qdVerifierCore/src/nails/qdvSolidIntersectorInterface.h"

#include <functional>
#include <utility>
#include <vector>

namespace Verifier
{
/// Identifies the intersector for one tool element with one set of options.
struct qdvIntersectorKey
{
    qdvIntersectorKey(std::int32_t toolId, std::int32_t elementId, const qdvSolidIntersectorStaticOptions& options)
        : toolId(toolId), elementId(elementId), offset(options.m_offset), appliesImmediately(options.m_applyImmediately)
    {
    }

    std::int32_t toolId;
    std::int32_t elementId;
    float offset;
    bool appliesImmediately;

    friend bool operator==(const qdvIntersectorKey&, const qdvIntersectorKey&) = default;
};

/// The intersectors for one slice of a nail grid, kept from move to move. Some leave the end of a movement to be cut
/// together with the next one. When it is cut may only depend on the moves, never on the material in the slice: threads
/// with other slices must do the same.
class qdvIntersectorCache
{
public:
    using Intersector = misc::qdAutoPointer<qdvSolidIntersectorInterface>;
    using Creator = std::function<Intersector()>;

    /// Returns the cached intersector, or creates one if there is none for these options. `create` may return null,
    /// which isn't cached.
    Intersector GetOrCreateIntersector(
        const qdvIntersectorKey& key, const qdvSolidIntersectorStaticOptions& options, const Creator& create);

    /// Called for a movement that is skipped, as it meets no material in the slice: cuts the end of the last movement,
    /// which would have been cut together with this one.
    void EndWay(const qdvIntersectorKey& key);

    /// Calls `take` with each interval of a nail that is still to be cut at the end of a movement. So collision checks
    /// can ignore it.
    void ForWaiting(std::int32_t column, std::int32_t row, const qdvSolidIntersectorInterface::Take& take) const;

    /// Returns whether nails changed.
    bool Flush();
    void Reset() { m_entries.clear(); }

    /// Around what was cut since changes were last marked; x and y are column and row numbers.
    geom::TAlignedBox3<float> cutBox;

private:
    struct Entry
    {
        qdvIntersectorKey key;
        Intersector intersector;
        bool isFlushed; ///< since the intersector was last used

        bool Flush()
        {
            const bool changed = !isFlushed && intersector->Flush();
            isFlushed = true; // only now, as memory may run out
            return changed;
        }
    };
    std::vector<Entry> m_entries; ///< in the order of their last use, so that movements are cut in their order
};
} // namespace Verifier
