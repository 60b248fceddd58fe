#pragma once

#include "foundation/qdAutoPointer.h"
#include "foundation/qdstring.h"
#include "qdVerifierUtil/src/Declarations.h"

#include <cstdint>
#include <mutex>
#include <set>
#include <utility>

namespace Verifier
{
/// Passes warnings to the host. Any thread may send them, and the handler may replace itself.
class qdNotificationManager
{
public:
    using Handler = misc::qdAutoPointer<VerifierUtil::NotificationHandler>;

    /// Numbers of warnings with standard texts.
    enum Warning : std::uint32_t
    {
        RemovedChunksMaybeAttached = 3327,
        CollisionsMaybeNotReported = 3328
    };

    void SetHandler(const Handler& handler);
    const Handler& GetHandler() const { return m_handler; }

    /// Returns whether there was a handler.
    bool Notify(std::uint32_t code, const misc::qdstring& text);
    bool Notify(Warning warning) { return Notify(warning, GetText(warning)); }

    /// Sends a warning only once, until `ClearSent` is called.
    bool NotifyOnce(std::uint32_t code, const misc::qdstring& text);
    bool NotifyOnce(Warning warning) { return NotifyOnce(warning, GetText(warning)); }
    void ClearSent();

private:
    static const wchar_t* GetText(Warning warning);

    std::mutex m_mutex;
    Handler m_handler;
    std::set<std::pair<std::uint32_t, misc::qdstring>> m_sent;
};
} // namespace Verifier
