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

    virtual void OnWarning(std::uint32_t code, const misc::qdstring& text) = 0;
};
} // namespace VerifierUtil
