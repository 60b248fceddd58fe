/*
 * Builds the base data for calling nail callbacks: the callbacks, a checked direction and an
 * interpolation interval.
 */
#include "qdVerifierCore/src/simulation/qdvNailCallbackCaller.h"

#include "foundation/qdcadcamException.h"

#include <utility>

namespace Verifier
{
NailDirection::NailDirection(std::uint32_t coordinate, float heightOffset)
    : m_coordinate(coordinate), m_heightOffset(heightOffset)
{
    constexpr std::uint32_t kIndexOutOfBounds = 2250;
    // Being unsigned, a negative coordinate wraps to a large one and is refused, too.
    if (coordinate > 2)
        throw qdcadcamException(kIndexOutOfBounds);
}

qdvNailCallbackCaller::qdvNailCallbackCaller(
    Callbacks callbacks, const NailDirection& direction, const qdvInterpolationInterval& interval)
    : m_callbacks(std::move(callbacks)), m_direction(direction), m_interval(interval)
{
}
} // namespace Verifier
