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
/// Allows only one thread at a time to work with an engine: a call of the host, the refinement, or the overlay.
///
/// The host's own code may run in the middle of a call: handlers for progress and warnings, renderers, streams. It may
/// ask the engine, but calls that change it are refused, as the interrupted call still works with its data.
class CallLock
{
public:
    /// `takeSettings` is called at the beginning of each call: it reads the settings that hold until the call ends.
    CallLock(const qdVerifierGlobalData& data, const qdvParameters& parameters, std::function<void()> takeSettings)
        : m_data(data), m_parameters(parameters), m_takeSettings(std::move(takeSettings))
    {
    }

    /// Runs the work of a call. It makes the engine's global data current on this thread, turns arithmetic faults into
    /// exceptions if the host wants that, and reports a lack of memory to the host.
    template <class Work>
    auto Run(const Work& work) const
    try
    {
        const std::unique_lock lock = Lock();
        const misc::HelperPause pause; // pauses the helper threads of the call in which this one is made
        if (!m_isAtWork)
            m_takeSettings();
        const AtWork atWork(*this, true);
        const qdvGlobalDataScope globalData(m_data);
        const misc::float_exception_scope floatingPoint(m_parameters.m_floatingPointExceptionsActive);
        if constexpr (std::is_void_v<decltype(work())>)
        {
            work();
            floatingPoint.ThrowIfAny(kFaults);
        }
        else
        {
            auto result = work();
            floatingPoint.ThrowIfAny(kFaults);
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

    /// Marks the time in which a call works with the engine's data, or with `false` a pause in which others may change
    /// the engine.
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

    /// Locks the engine, also between several pieces of work.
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

    /// Whether a call waits for the lock. Background work should then release it.
    bool IsAwaited() const { return m_waitingCount > 0; }
    qdVerifierGlobalData& GetData() const { return m_data; }

private:
    /// No underflows: any square of a tiny length has one, and is as good as 0.
    static constexpr int kFaults = FE_INVALID | FE_DIVBYZERO | FE_OVERFLOW;

    void RefuseHelpers() const; ///< throws on helper threads: they would wait for the call that waits for them
    void RefuseInMiddleOfCall() const;

    mutable std::recursive_timed_mutex m_mutex;
    mutable std::atomic<int> m_waitingCount = 0;
    mutable bool m_isAtWork = false; ///< whether the thread that holds the mutex works with the engine's data
    mutable qdVerifierGlobalData m_data;
    const qdvParameters& m_parameters;
    const std::function<void()> m_takeSettings;
};
} // namespace Verifier
