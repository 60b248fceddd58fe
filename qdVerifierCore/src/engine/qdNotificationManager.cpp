/*
 * Hands warnings to the host's handler and remembers which pairs of code and text were sent, so
 * that `NotifyOnce` can leave out repetitions. The mutex guards the handler and this set, but
 * isn't held during calls to the handler.
 */
#include "qdVerifierCore/src/engine/qdNotificationManager.h"

#include "qdVerifierUtil/src/interface/NotificationHandler.h"
#include "qdVerifierUtil/src/log/LogLine.h"

namespace Verifier
{
void qdNotificationManager::SetHandler(const Handler& handler)
{
    Handler previous = handler; // destroyed after the lock is released
    const std::lock_guard lock(m_mutex);
    m_handler.Swap(previous);
}

bool qdNotificationManager::Notify(std::uint32_t code, const misc::qdstring& text)
{
    // The handler is called through a copy, without the lock. It may thus call `SetHandler`, which
    // would otherwise block on the same mutex.
    Handler handler;
    {
        const std::lock_guard lock(m_mutex);
        handler = m_handler;
    }
    if (!handler)
        return false;
    handler->OnWarning(code, text);
    LogLine() << "Warning: " << text;
    return true;
}

bool qdNotificationManager::NotifyOnce(std::uint32_t code, const misc::qdstring& text)
{
    {
        const std::lock_guard lock(m_mutex);
        // Without a handler nothing is remembered, so the warning can still be sent later.
        if (!m_handler || !m_sent.emplace(code, text).second)
            return false;
    }
    return Notify(code, text);
}

void qdNotificationManager::ClearSent()
{
    const std::lock_guard lock(m_mutex);
    m_sent.clear();
}

const wchar_t* qdNotificationManager::GetText(Warning warning)
{
    switch (warning)
    {
    case RemovedChunksMaybeAttached:
        return L"Some removed chunks could have been still attached.";
    case CollisionsMaybeNotReported:
        return L"Possible collision for the next movements may not get reported because of the last operation.";
    }
    return L"";
}
} // namespace Verifier
