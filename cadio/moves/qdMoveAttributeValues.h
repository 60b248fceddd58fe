#pragma once

#include "foundation/qdException.h"

#include <array>
#include <cstdint>

namespace cadcam
{
/// What a toolpath file can tell of a move beside its extended attributes, without naming it. Numbers that stand alone
/// have no type of their own.
struct qdMovePairValue
{
    double first = 0;
    double second = 0;
};

struct qdMoveLatePairValue
{
    double first = 2;
    double second = 2; ///< came later than the first
};

struct qdMoveFourFlagsValue
{
    std::array<bool, 4> flags = {};
};

struct qdMoveFlagSetValue
{
    std::uint32_t number = 0;
    std::array<bool, 8> flags = {};
};

class qdMoveAdaptiveRoughReport
{
public:
    std::int32_t GetDirection() const { return m_direction; }

    /// Throws for anything but 0 and 1.
    void SetDirection(std::int32_t direction)
    {
        if (direction != 0 && direction != 1)
            misc::ThrowException("cadcam::qdMoveAdaptiveRoughReport::SetDirection: Invalid enum value");
        m_direction = direction;
    }

private:
    std::int32_t m_direction = 0;
};
} // namespace cadcam
