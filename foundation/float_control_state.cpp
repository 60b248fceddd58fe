/*
 * Hands a floating-point environment to workers and collects their fault flags in the parent until
 * it restores.
 */
#include "foundation/float_control_state.h"

#include <utility>

#include <xmmintrin.h>

namespace misc
{
float_control_state::float_control_state(const float_control_state& parent) : float_control_state()
{
    m_parent = &parent;
    std::fesetenv(&parent.m_state);
}

void float_control_state::Restore()
{
    if (std::exchange(m_isRestored, true))
        return;
    if (!m_parent)
    {
        _mm_setcsr(_mm_getcsr() | m_workersFaults); // where `float_mask_scope` leaves them out
        return;
    }
    // The flags must be read first: fesetenv overwrites them with the worker's earlier ones.
    m_parent->m_workersFaults |= std::fetestexcept(FE_ALL_EXCEPT);
    std::fesetenv(&m_state);
}
} // namespace misc
