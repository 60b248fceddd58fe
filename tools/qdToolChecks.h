#pragma once

#include "qdverifiermath/Rounding.h"
#include "qdverifiermath/qdcadcamError.h"
#include "qdverifiermath/qdcadcamException.h"

#include <cstdint>

namespace cadcam
{
/// Throws the `qdcadcamException` unless the condition holds. State what makes a value good, not what makes it
/// bad: then not-a-number fails too.
inline void CheckToolValue(bool isGood, Error error)
{
    if (!isGood)
        throw qdcadcamException(error);
}

/// The same for one that people enter: the exception also tells what it was.
inline void CheckToolValue(bool isGood, Error error, double value)
{
    if (isGood)
        return;
    const misc::qdException given(0, misc::FormatNumber(value, 6, true));
    throw qdcadcamException(error, &given);
}

/// Of a diameter or length in any unit. Beyond, single precision has no room left to compute with it.
constexpr double kLargestToolSize = 1e12;

/// Runs the checks; what they throw leaves wrapped in a `qdcadcamException`.
template <class Checks>
void CheckTool(Error error, const Checks& checks)
try
{
    checks();
}
catch (const misc::qdException& failure)
{
    throw qdcadcamException(error, &failure);
}
} // namespace cadcam
