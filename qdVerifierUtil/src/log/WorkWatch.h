#pragma once

#include "foundation/qdvProgressStepper.h"

#include <atomic>
#include <exception>

namespace Verifier
{
/// Long work on several threads shows the host how far it is, and ends early when the host wants that or memory runs
/// out.
class WorkWatch
{
public:
    /// For about so many steps.
    WorkWatch(qdKinetraVerifierProgressHandler* handler, std::int32_t count);

    /// Belongs before each step. Once it returns false the rest isn't needed.
    bool GoesOn();

    /// Throws why the work has ended early, if it has: `qdAbortedOperationException`, or that there is no more memory.
    void Finish();

private:
    void CheckMemory();
    void Stop(std::exception_ptr reason);

    qdKinetraVerifierProgressHandler* m_handler;
    qdvProgressStepper m_progress;
    std::int32_t m_count;
    std::atomic<std::int32_t> m_done = 0;
    std::atomic<std::int64_t> m_nextCheck; ///< of the memory, in nanoseconds
    std::atomic<bool> m_isOver = false;
    std::exception_ptr m_reason; ///< of the thread that has ended it
};
} // namespace Verifier
