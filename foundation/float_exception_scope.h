#pragma once

#include <cfenv>

namespace misc
{
/// Surrounds the work of one call of the engine. The processor only remembers arithmetic faults, so that none can end
/// the host's process; an enabled scope turns them into an exception when the work is done:
///
///     misc::float_exception_scope scope(isEnabled);
///     ...
///     scope.ThrowIfAny();
class float_exception_scope
{
public:
    explicit float_exception_scope(bool enable) : m_isEnabled(enable) { std::feholdexcept(&m_outer); }
    ~float_exception_scope() { std::fesetenv(&m_outer); }

    float_exception_scope& operator=(float_exception_scope&&) = delete;

    /// Throws a `float_exception` for what went wrong since the scope began: an invalid operation, a division by zero,
    /// an overflow or an underflow, on this thread or on workers that used a `float_control_state`. The caller may
    /// choose which of them count.
    void ThrowIfAny(int faults = FE_ALL_EXCEPT) const;

private:
    std::fenv_t m_outer;
    bool m_isEnabled;
};
} // namespace misc
