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
    Check,     ///< checks for collisions and safety distances, which change nothing
    CheckedCut ///< cuts and checks for collisions at once; callbacks for either of the other kinds get this, too
};

/// Tells which callbacks are called in which pass of which part of the tool. It doesn't own them.
class qdvNailCallbackTable
{
public:
    using Callbacks = std::vector<qdvAbstractNailCallback*>;

    void ClearCallbacks();

    /// Adds one callback for each part of the tool, or null. Adding one again has no effect.
    void AddCallbacks(qdvNailCallbackKind kind, const std::array<qdvAbstractNailCallback*, 4>& callbacks);

    /// References to the lists stay valid as long as the table exists.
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
