#pragma once

#include "foundation/qdExport.h"

#include <source_location>

namespace Verifier::math
{
/// Tells the debug output which precondition was broken, and where.
QD_API void ReportFailedCheck(const char* expression, std::source_location where) noexcept;

/// A precondition that callers guarantee. A broken one is reported and the call goes on: a display that asks for too
/// much must not end the host.
constexpr void Check(bool isMet, const char* expression, std::source_location where = std::source_location::current())
{
    if (!isMet) [[unlikely]]
        ReportFailedCheck(expression, where);
}
} // namespace Verifier::math
