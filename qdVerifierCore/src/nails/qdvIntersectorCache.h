#pragma once

#include "foundation/qdAutoPointer.h"
#include "qdVerifierCore/src/nails/qdvSolidIntersectorInterface.h"

#include <functional>
#include <unordered_map>
#include <utility>

namespace Verifier
{
/// Names the intersector that serves one tool element with one set of options.
struct qdvIntersectorKey
{
    qdvIntersectorKey(std::int32_t toolId, std::int32_t elementId, const qdvSolidIntersectorStaticOptions& options)
        : toolId(toolId),
          elementId(elementId),
          offset(options.m_offset),
          radialOffset(options.m_radialOffset),
          appliesImmediately(options.m_applyImmediately),
          isThreeAxisField(options.m_isThreeAxisField)
    {
    }

    std::int32_t toolId;
    std::int32_t elementId;
    float offset;
    float radialOffset;
    bool appliesImmediately;
    bool isThreeAxisField;

    friend bool operator==(const qdvIntersectorKey&, const qdvIntersectorKey&) = default;
};

struct qdvIntersectorKeyHash
{
    std::size_t operator()(const qdvIntersectorKey& key) const;
};

/// The intersectors at work on one slice of a nail grid.
class qdvIntersectorCache
{
public:
    using Intersector = misc::qdAutoPointer<qdvSolidIntersectorInterface>;
    using Creator = std::function<Intersector()>;

    /// The cached intersector, or a new one when there is none or it was made for other options. A creator may answer
    /// with an empty pointer, which is not kept.
    Intersector GetOrCreateIntersector(
        const qdvIntersectorKey& key, const qdvSolidIntersectorStaticOptions& options, const Creator& create);

    /// Whether another tool cuts now, or the same one in another way. It would claim what the last one has left to cut,
    /// so that has to be flushed first.
    bool ChangeUser(std::int32_t toolId, bool appliesImmediately)
    {
        const std::pair user(toolId, appliesImmediately);
        return std::exchange(m_user, user) != user;
    }

    /// Returns whether nails changed.
    bool Flush();
    void Reset() { m_intersectors.clear(); }

private:
    std::unordered_map<qdvIntersectorKey, Intersector, qdvIntersectorKeyHash> m_intersectors;
    std::pair<std::int32_t, bool> m_user{-1, false};
};
} // namespace Verifier
