#pragma once

#include "foundation/qdstring.h"

#include <cstdint>

namespace VerifierUtil
{
/// Receives the engine's warnings; implemented by the host, which may call the engine from there. What the refinement
/// warns of comes from the engine's own thread, with the same rules as for a `RefineNotifier`.
class NotificationHandler
{
public:
    virtual ~NotificationHandler() = default;

    /// 3327: removed pieces may still have been attached. 3328: a collision may be missed in the next moves. 0: others.
    virtual void OnWarning(std::uint32_t code, const misc::qdstring& text) = 0;
};
} // namespace VerifierUtil
