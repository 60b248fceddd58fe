#pragma once

#include "foundation/ParallelFor.h"
#include "foundation/float_exception_scope.h"
#include "foundation/qdVerifierGlobalData.h"
#include "qdVerifierCore/src/parameters/qdvParameters.h"
#include "qdVerifierUtil/src/log/qdvRuntime.h"

#include <atomic>
#include <functional>
#include <mutex>
#include <new>
#include <type_traits>
#include <utility>

namespace Verifier
{
/// Lets one thread at a time work with an engine: a call of the host, the refinement while it looks at the stock, or
/// somebody else who looks at the engine.
///
/// The host's own code may run in the middle of a call: handlers of the progress and of warnings, renderers, streams.
/// It can ask the engine, but what would change it is refused, because the call goes on with what it has in hand.
class CallLock
{
public:
    /// `takeSettings` begins each call, so that those it takes hold until the end.
    CallLock(const qdVerifierGlobalData& data, const qdvParameters& parameters, std::function<void()> takeSettings)
        : m_data(data), m_parameters(parameters), m_takeSettings(std::move(takeSettings))
    {
    }

    /// Does an operation's work as every operation must: with the engine's data current on the thread, and with
    /// arithmetic faults turned into exceptions if the host wants them. The host is told when memory has run out.
    template <class Work>
    auto Run(const Work& work) const
    try
    {
        const std::unique_lock lock = Lock();
        const misc::HelperPause pause; // of a call in whose middle this one comes
        if (!m_isAtWork)
            m_takeSettings();
        const AtWork atWork(*this, true);
        const qdvGlobalDataScope globalData(m_data);
        const misc::float_exception_scope floatingPoint(m_parameters.m_floatingPointExceptionsActive);
        if constexpr (std::is_void_v<decltype(work())>)
        {
            work();
            floatingPoint.ThrowIfAny();
        }
        else
        {
            auto result = work();
            floatingPoint.ThrowIfAny();
            return result;
        }
    }
    catch (const std::bad_alloc&)
    {
        qdvRuntime::ThrowOutOfMemory();
    }

    /// The same for work that changes the engine.
    template <class Work>
    auto RunChange(const Work& work) const
    {
        const std::unique_lock lock = Lock();
        RefuseInMiddleOfCall();
        return Run(work);
    }

    /// Lives while a call is at work, or while it has nothing in hand, so that others may change the engine.
    class AtWork
    {
    public:
        AtWork(const CallLock& engine, bool isAtWork)
            : m_engine(engine), m_before(std::exchange(engine.m_isAtWork, isAtWork))
        {
        }
        ~AtWork() { m_engine.m_isAtWork = m_before; }
        AtWork& operator=(AtWork&&) = delete;

    private:
        const CallLock& m_engine;
        const bool m_before;
    };

    /// Keeps others away, also between several pieces of work.
    std::unique_lock<std::recursive_timed_mutex> Lock() const
    {
        RefuseHelpers();
        std::unique_lock lock(m_mutex, std::try_to_lock);
        if (!lock)
        {
            ++m_waitingCount;
            lock.lock();
            --m_waitingCount;
        }
        return lock;
    }

    std::recursive_timed_mutex& GetMutex() const { return m_mutex; }

    /// Whether a call waits. Who holds the lock in the background gives it away then.
    bool IsAwaited() const { return m_waitingCount > 0; }
    qdVerifierGlobalData& GetData() const { return m_data; }

private:
    void RefuseHelpers() const; ///< they would wait for the call that waits for them
    void RefuseInMiddleOfCall() const;

    mutable std::recursive_timed_mutex m_mutex;
    mutable std::atomic<int> m_waitingCount = 0;
    mutable bool m_isAtWork = false; ///< the thread that holds the mutex
    mutable qdVerifierGlobalData m_data;
    const qdvParameters& m_parameters;
    const std::function<void()> m_takeSettings;
};
} // namespace Verifier
