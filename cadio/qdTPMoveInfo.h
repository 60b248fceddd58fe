#pragma once

#include "foundation/memory/qdHeapArray.h"
#include "foundation/qdstring.h"

#include <array>
#include <cstdint>
#include <vector>

class qdExtendedMoveAttribute;

namespace cadcam
{
/// What a toolpath file tells of one move besides its geometry. The file gives most of it no name.
struct qdTPMoveInfo
{
    explicit qdTPMoveInfo(std::uint16_t numberOfAxes = 0) { values.Resize(numberOfAxes); }

    /// A copy whose values live in the given heap.
    qdTPMoveInfo(const qdTPMoveInfo& other, const misc::qdAutoPointer<misc::qdMemoryHeap>& heap) : values(heap)
    {
        *this = other;
    }

    std::uint16_t GetNumberOfAxes() const { return static_cast<std::uint16_t>(values.GetValues().size()); }

    misc::qdstring firstName;
    misc::qdstring secondName;
    misc::qdHeapArray values; ///< one for each axis
    bool firstFlag = false;
    bool secondFlag = false;
    std::array<float, 3> threeValues = {};
    std::uint32_t number = 0;
    bool thirdFlag = false;
    std::vector<misc::qdAutoPointer<qdExtendedMoveAttribute>> attributes; ///< shared by copies
};

using qdAxisRecord = qdTPMoveInfo;
} // namespace cadcam
