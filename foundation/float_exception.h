#pragma once

#include "foundation/qdExport.h"

#include <exception>

namespace misc
{
/// An arithmetic fault in a call of the engine, thrown when the host asked for floating-point exceptions.
class QD_API float_exception : public std::exception
{
public:
    const char* what() const noexcept override { return m_message; }

protected:
    explicit float_exception(const char* message) : m_message(message) {}

private:
    const char* m_message; ///< a literal
};

struct QD_API fe_denormal_operand : float_exception
{
    fe_denormal_operand() : float_exception("Denormal operand") {}
};
struct QD_API fe_divide_by_zero : float_exception
{
    fe_divide_by_zero() : float_exception("Division by zero") {}
};
struct QD_API fe_inexact_result : float_exception
{
    fe_inexact_result() : float_exception("Inexact result") {}
};
struct QD_API fe_invalid_operation : float_exception
{
    fe_invalid_operation() : float_exception("Invalid operation") {}
};
struct QD_API fe_overflow : float_exception
{
    fe_overflow() : float_exception("Numeric overflow") {}
};
struct QD_API fe_stack_check : float_exception
{
    fe_stack_check() : float_exception("Floating point stack exception") {}
};
struct QD_API fe_underflow : float_exception
{
    fe_underflow() : float_exception("Numeric underflow") {}
};
struct QD_API fe_unknown : float_exception
{
    fe_unknown() : float_exception("Floating point Unknown exception") {}
};
} // namespace misc
