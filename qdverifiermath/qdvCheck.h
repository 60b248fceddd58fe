#pragma once

#include "foundation/qdExport.h"

namespace Verifier::math
{
/// Tells the debug output which precondition was broken, and where.
QD_API void ReportFailedCheck(const char* expression, const char* file, int line) noexcept;

/// A precondition that callers guarantee. A broken one is reported and the call goes on: a display that asks for too
/// much must not end the host. Not every compiler of a host knows `std::source_location`.
constexpr void Check(
    bool isMet, const char* expression, const char* file = __builtin_FILE(), int line = __builtin_LINE())
{
    if (!isMet) [[unlikely]]
        ReportFailedCheck(expression, file, line);
}
} // namespace Verifier::math
