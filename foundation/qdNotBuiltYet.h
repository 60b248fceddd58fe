#pragma once

#include "foundation/qdExport.h"

namespace misc
{
/// Throws a `misc::qdException` that says what is missing.
[[noreturn]] QD_API void ThrowNotBuiltYet(const char* what);
} // namespace misc

/// The body of an operation that is declared but not written yet; a search for it lists all that is missing.
#define QD_NOT_BUILT_YET(what) ::misc::ThrowNotBuiltYet(what)
