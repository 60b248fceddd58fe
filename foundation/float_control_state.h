#pragma once

#include <atomic>
#include <cfenv>

namespace misc
{
/// Carries a thread's floating-point state into its workers, and their arithmetic faults back:
///
///     const misc::float_control_state state;
///     std::thread worker([&]
///         {
///             const misc::float_control_state mine(state);
///             ...
///         });
class float_control_state
{
public:
    /// For the thread that has workers.
    float_control_state() { std::fegetenv(&m_state); }

    /// For a worker: the calling thread takes over the parent's rounding, masks and treatment of denormal numbers.
    float_control_state(const float_control_state& parent);

    ~float_control_state() { Restore(); }
    float_control_state& operator=(const float_control_state&) = delete;

    /// Gives the worker its own state back before the destructor does.
    void Restore();

private:
    std::fenv_t m_state; ///< of the thread that built this object
    const float_control_state* m_parent = nullptr;
    mutable std::atomic<int> m_workersFaults{0};
    bool m_isRestored = false;
};
} // namespace misc
