/*
 * Stores a direction only after checking it, so a refused value such as 2 leaves the old one in
 * place.
 */
#include "cadio/moves/qdMoveAttributeValues.h"

#include "foundation/qdException.h"

namespace cadcam
{
void qdMoveAdaptiveRoughReport::SetDirection(std::int32_t direction)
{
    if (direction != 0 && direction != 1)
        misc::ThrowException("cadcam::qdMoveAdaptiveRoughReport::SetDirection: Invalid enum value");
    m_direction = direction;
}
} // namespace cadcam
