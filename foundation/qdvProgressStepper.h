#pragma once

#include <atomic>
#include <cstdint>

class qdKinetraVerifierProgressHandler;

namespace Verifier
{
/// Tells the host how far a parallel loop is. All workers update it; only the first one reports positions, and each
/// asks whether the user wants to stop. Without a handler it does nothing.
class qdvProgressStepper
{
public:
    qdvProgressStepper() = default;

    /// For a loop of `count` indices from `start` on, of which every `step`-th is reported.
    qdvProgressStepper(
        qdKinetraVerifierProgressHandler* handler, std::int32_t step, std::int32_t count, std::int32_t start = 0);

    /// For a loop that finds more work while it runs.
    void SetCount(std::int32_t count);

    /// To be called where the worker has left all in order: the host may look at what is done.
    void Update(std::int32_t index);
    void Finish();

    /// Whether the user asked to stop; loops leave then.
    bool IsAborted() const { return std::atomic_ref(m_isAborted).load(std::memory_order_relaxed); }

private:
    void Report(std::int32_t index);

    qdKinetraVerifierProgressHandler* m_handler = nullptr;
    std::int32_t m_step = 0;
    std::int32_t m_count = 0;
    std::int32_t m_lastReported = 0; ///< only for the first thread
    std::int32_t m_start = 0;
    mutable bool m_isAborted = false; ///< only through `std::atomic_ref`, which leaves the stepper copyable
};
} // namespace Verifier
