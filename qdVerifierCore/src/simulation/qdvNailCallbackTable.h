#pragma once

#include "qdVerifierCore/src/names/Declarations.h"
#include "qdVerifierCore/src/tooltraces/qdvToolElementType.h"

#include <array>
#include <cstdint>
#include <vector>

namespace Verifier
{
/// The passes of a tool element that nail callbacks can follow.
enum class qdvNailCallbackKind : std::uint32_t
{
    Cut,
    Check,     ///< for collisions and safety distances, of what stays as it is
    CheckedCut ///< for collisions, and it cuts: who follows the one or the other follows this, too
};

/// Which callbacks follow which pass of which part of the tool. It owns none of them.
class qdvNailCallbackTable
{
public:
    using Callbacks = std::vector<qdvAbstractNailCallback*>;

    void ClearCallbacks();

    /// One for each part of the tool; null for parts without one. A callback is listed once, however often it is added.
    void AddCallbacks(qdvNailCallbackKind kind, const std::array<qdvAbstractNailCallback*, 4>& callbacks);

    /// The lists stay at their places while the table lives.
    const Callbacks& GetCallbacks(qdvNailCallbackKind kind, qdvToolElementType part) const
    {
        return m_lists[static_cast<std::size_t>(kind)][ToIndex(part)];
    }
    const Callbacks& GetAllCallbacks() const { return m_allCallbacks; }

private:
    std::array<std::array<Callbacks, 4>, 3> m_lists;
    Callbacks m_allCallbacks;
};
} // namespace Verifier
