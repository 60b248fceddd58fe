#pragma once

#include "foundation/qdcadcamException.h"

#include <cstdint>

namespace cadcam
{
/// Throws the numbered `qdcadcamException` unless the condition holds. State what makes a value good, not what makes it
/// bad: then not-a-number fails too.
inline void CheckToolValue(bool isGood, std::uint32_t error)
{
    if (!isGood)
        throw qdcadcamException(error);
}

/// Of a diameter or length in any unit. Beyond, single precision has no room left to compute with it.
constexpr double kLargestToolSize = 1e12;

/// Runs the checks; what they throw leaves wrapped in the numbered `qdcadcamException`.
template <class Checks>
void CheckTool(std::uint32_t error, const Checks& checks)
{
    try
    {
        checks();
    }
    catch (const misc::qdException& failure)
    {
        throw qdcadcamException(error, &failure);
    }
}
} // namespace cadcam
