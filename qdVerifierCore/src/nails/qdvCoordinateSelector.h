#pragma once

#include "foundation/qdException.h"

#include <cstdint>

namespace Verifier
{
/// Names a direction of nails, and so the board that they stand on.
class qdvCoordinateSelector
{
public:
    /// 0 X, 1 Y, 2 Z; anything else throws.
    explicit qdvCoordinateSelector(std::int32_t index) : m_index(index)
    {
        if (index < 0 || index > 2)
            misc::ThrowException(
                "Cannot create qdvCoordinateSelector with invalid coordIndex! Must be either X, Y or Z!");
    }

    std::uint32_t GetIndex() const { return m_index; }

    friend bool operator==(const qdvCoordinateSelector&, const qdvCoordinateSelector&) = default;

private:
    std::uint32_t m_index;
};
} // namespace Verifier
