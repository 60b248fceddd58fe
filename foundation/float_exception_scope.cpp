#include "foundation/float_exception_scope.h"

#include "foundation/float_exception.h"

namespace misc
{
void float_exception_scope::ThrowIfAny(int faults) const
{
    const int found = m_isEnabled ? std::fetestexcept(faults) : 0;
    // Infinities lead to invalid operations, so what makes them is named first.
    if (found & FE_DIVBYZERO)
        throw fe_divide_by_zero();
    if (found & FE_OVERFLOW)
        throw fe_overflow();
    if (found & FE_INVALID)
        throw fe_invalid_operation();
    if (found & FE_UNDERFLOW)
        throw fe_underflow();
}
} // namespace misc
