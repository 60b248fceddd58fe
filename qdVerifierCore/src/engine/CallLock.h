#pragma once

#include "foundation/float_exception_scope.h"
#include "foundation/qdVerifierGlobalData.h"
#include "qdVerifierCore/src/parameters/qdvParameters.h"

#include <atomic>
#include <mutex>
#include <type_traits>

namespace Verifier
{
/// Lets one thread at a time work with an engine: a call of the host, the refinement while it looks at the stock, or
/// somebody else who looks at the engine.
class CallLock
{
public:
    CallLock(const qdVerifierGlobalData& data, const qdvParameters& parameters) : m_data(data), m_parameters(parameters)
    {
    }

    /// Does an operation's work as every operation must: with the engine's data current on the thread, and with
    /// arithmetic faults turned into exceptions if the host wants them.
    template <class Work>
    auto Run(const Work& work) const
    {
        const std::unique_lock lock = Lock();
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

    std::recursive_timed_mutex& GetMutex() const { return m_mutex; }

    /// Whether a call waits. Who holds the lock in the background gives it away then.
    bool IsAwaited() const { return m_waitingCount > 0; }
    qdVerifierGlobalData& GetData() const { return m_data; }

private:
    std::unique_lock<std::recursive_timed_mutex> Lock() const
    {
        std::unique_lock lock(m_mutex, std::try_to_lock);
        if (!lock)
        {
            ++m_waitingCount;
            lock.lock();
            --m_waitingCount;
        }
        return lock;
    }

    mutable std::recursive_timed_mutex m_mutex;
    mutable std::atomic<int> m_waitingCount = 0;
    mutable qdVerifierGlobalData m_data;
    const qdvParameters& m_parameters;
};
} // namespace Verifier
