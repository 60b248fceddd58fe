/*
 * Defines one exception type for each kind of arithmetic fault, so that a handler can catch a
 * single kind or, through the shared base, all of them.
 */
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
    // Only the pointer is kept, so the text must outlive the exception and its copies.
    explicit float_exception(const char* message) : m_message(message) {}

private:
    const char* m_message; ///< a literal
};

// A struct inherits publicly by default, which lets handlers for float_exception or std::exception
// catch these types. For example, fe_overflow takes no arguments and its what() returns "Numeric
// overflow".
#define QD_FAULT(name, message)                                                                                        \
    struct QD_API name : float_exception                                                                               \
    {                                                                                                                  \
        name() : float_exception(message) {}                                                                           \
    };
QD_FAULT(fe_denormal_operand, "Denormal operand")
QD_FAULT(fe_divide_by_zero, "Division by zero")
QD_FAULT(fe_inexact_result, "Inexact result")
QD_FAULT(fe_invalid_operation, "Invalid operation")
QD_FAULT(fe_overflow, "Numeric overflow")
QD_FAULT(fe_stack_check, "Floating point stack exception")
QD_FAULT(fe_underflow, "Numeric underflow")
QD_FAULT(fe_unknown, "Floating point Unknown exception")
#undef QD_FAULT
} // namespace misc
