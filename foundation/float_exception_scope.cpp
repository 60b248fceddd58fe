#include "foundation/float_exception_scope.h"

#include "foundation/float_exception.h"

namespace misc
{
void float_exception_scope::ThrowIfAny() const
{
    if (!m_isEnabled)
        return;
    // Infinities lead to invalid operations, so what makes them is named first.
    if (std::fetestexcept(FE_DIVBYZERO))
        throw fe_divide_by_zero();
    if (std::fetestexcept(FE_OVERFLOW))
        throw fe_overflow();
    if (std::fetestexcept(FE_INVALID))
        throw fe_invalid_operation();
    if (std::fetestexcept(FE_UNDERFLOW))
        throw fe_underflow();
}
} // namespace misc
