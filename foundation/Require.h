#pragma once

#include "foundation/qdException.h"

namespace misc
{
/// Throws a `misc::qdException` with code 0 and that text unless the condition holds.
template <class Condition>
void Require(const Condition& holds, const char* error)
{
    if (!holds)
        ThrowException(error);
}
} // namespace misc
