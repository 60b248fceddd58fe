#pragma once

#include <cfenv>

namespace misc
{
/// For code that divides by zero or makes NaN on purpose: while it lives, no arithmetic fault stops the calling thread,
/// and afterwards none of them is remembered.
class float_mask_scope
{
public:
    float_mask_scope() { std::feholdexcept(&m_outer); }
    ~float_mask_scope() { std::fesetenv(&m_outer); }

    float_mask_scope(const float_mask_scope&) = delete;
    float_mask_scope& operator=(const float_mask_scope&) = delete;

private:
    std::fenv_t m_outer;
};
} // namespace misc
