#pragma once

#include "foundation/qdAutoPointer.h"
#include "qdVerifierCore/src/nails/qdvSolidIntersectorInterface.h"

#include <functional>
#include <utility>
#include <vector>

namespace Verifier
{
/// Names the intersector that serves one tool element with one set of options.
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

/// The intersectors at work on one slice of a nail grid. Some leave the end of a way to the next one. When each end is
/// cut follows from the moves alone, not from what the slice holds: threads that own other nails must cut alike.
class qdvIntersectorCache
{
public:
    using Intersector = misc::qdAutoPointer<qdvSolidIntersectorInterface>;
    using Creator = std::function<Intersector()>;

    /// The cached intersector, or a new one when there is none or it was made for other options. A creator may answer
    /// with an empty pointer, which is not kept.
    Intersector GetOrCreateIntersector(
        const qdvIntersectorKey& key, const qdvSolidIntersectorStaticOptions& options, const Creator& create);

    /// For a way that finds no material in the slice: the last one of this intersector has no next one there.
    void EndWay(const qdvIntersectorKey& key);

    /// Calls `take` with what the ends that wait will take from a nail. So checks need not have them cut.
    void ForWaiting(std::int32_t column, std::int32_t row, const qdvSolidIntersectorInterface::Take& take) const;

    /// Returns whether nails changed.
    bool Flush();
    void Reset() { m_entries.clear(); }

    geom::TAlignedBox3<float> cutBox; ///< around what cuts have taken and nobody has marked yet, by nails' numbers

private:
    struct Entry
    {
        qdvIntersectorKey key;
        Intersector intersector;
        bool isFlushed; ///< since it was last used

        bool Flush() { return !std::exchange(isFlushed, true) && intersector->Flush(); }
    };
    std::vector<Entry> m_entries; ///< the one that was used last comes last, so that ends are cut in their order
};
} // namespace Verifier
