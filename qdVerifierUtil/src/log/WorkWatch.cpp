/*
 * Counts the steps of threads that share one watch and ends their work early. GoesOn shows the
 * progress, then looks for an abort and at times at the memory; the first reason to stop goes to
 * m_reason. Finish throws it and must wait until the threads are done.
 */
#include "qdVerifierUtil/src/log/WorkWatch.h"

#include "foundation/qdAbortedOperationException.h"
#include "foundation/qdKinetraVerifierProgressHandler.h"
#include "qdVerifierUtil/src/log/qdvRuntime.h"

#include <algorithm>
#include <chrono>

namespace Verifier
{
namespace
{
constexpr std::int64_t kBetweenChecks = 10'000'000; ///< nanoseconds: each takes a hundredth of that

std::int64_t GetTime()
{
    return std::chrono::nanoseconds(std::chrono::steady_clock::now().time_since_epoch()).count();
}
} // namespace

WorkWatch::WorkWatch(qdKinetraVerifierProgressHandler* handler, std::int32_t count)
    : m_handler(handler),
      m_progress(handler, count / 100 + 1, count),
      m_count(count),
      m_nextCheck(GetTime() + kBetweenChecks)
{
}

bool WorkWatch::GoesOn()
{
    if (m_isOver)
        return false;
    m_progress.Update(std::min(m_done++, m_count));
    if (m_progress.IsAborted())
        Stop(std::make_exception_ptr(qdAbortedOperationException()));
    CheckMemory();
    return !m_isOver;
}

void WorkWatch::CheckMemory()
try
{
    const std::int64_t now = GetTime();
    // Of several threads that find the time has come, one wins the exchange and looks; the others
    // go on without waiting.
    if (std::int64_t next = m_nextCheck; now >= next && m_nextCheck.compare_exchange_strong(next, now + kBetweenChecks))
        qdvRuntime::CheckMemoryLoad("WorkWatch");
}
catch (...)
{
    Stop(std::current_exception());
}

void WorkWatch::Stop(std::exception_ptr reason)
{
    // The flag comes before the reason, so a thread that sees m_isOver can't yet rely on m_reason.
    if (!m_isOver.exchange(true))
        m_reason = std::move(reason);
}

void WorkWatch::Finish()
{
    if (!m_isOver)
        return m_progress.Finish();
    if (m_progress.IsAborted())
        m_handler->SetAborted(false); // the next work may begin
    std::rethrow_exception(m_reason);
}
} // namespace Verifier
