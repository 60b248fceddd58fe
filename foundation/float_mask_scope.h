#pragma once

#include <xmmintrin.h>

namespace misc
{
/// For code that divides by zero or makes NaN on purpose: while it lives, no arithmetic fault stops the calling thread,
/// and afterwards none of them is remembered. Not for long doubles: their unit takes longer to set up than a short
/// move.
class float_mask_scope
{
public:
    float_mask_scope() : m_outer(_mm_getcsr()) { _mm_setcsr((m_outer | _MM_MASK_MASK) & ~_MM_EXCEPT_MASK); }
    ~float_mask_scope() { _mm_setcsr(m_outer); }

    float_mask_scope& operator=(float_mask_scope&&) = delete;

private:
    unsigned int m_outer;
};
} // namespace misc
