#pragma once

#include "qdVerifierCore/src/triangulation/crossings/PlaceSet.h"

namespace Verifier::Dual
{
/// A box of blocks, from the first to the last one along each axis. Blocks are named by their place in the grid of
/// blocks, or by their number in the range.
struct BlockRange
{
    Place first{};
    Place last{-1, -1, -1};

    bool IsEmpty() const { return first[0] > last[0] || first[1] > last[1] || first[2] > last[2]; }
    void Extend(const Place& place)
    {
        for (int axis = 0; axis < 3; ++axis)
        {
            first[axis] = std::min(first[axis], place[axis]);
            last[axis] = std::max(last[axis], place[axis]);
        }
    }

    std::int32_t GetSize(int axis) const { return last[axis] - first[axis] + 1; }
    std::int32_t GetCount() const { return GetSize(0) * GetSize(1) * GetSize(2); }
    bool Contains(const Place& place) const
    {
        const auto isWithin = [&](int axis) { return place[axis] >= first[axis] && place[axis] <= last[axis]; };
        return isWithin(0) && isWithin(1) && isWithin(2);
    }

    std::int32_t GetNumber(const Place& p) const
    {
        return p[0] - first[0] + GetSize(0) * (p[1] - first[1] + GetSize(1) * (p[2] - first[2]));
    }
    Place GetPlace(std::int32_t number) const
    {
        return first + Place{number % GetSize(0), number / GetSize(0) % GetSize(1), number / GetSize(0) / GetSize(1)};
    }

    /// Calls `use(place)`.
    template <class Use>
    void ForEach(const Use& use) const
    {
        Place place;
        for (place[2] = first[2]; place[2] <= last[2]; ++place[2])
            for (place[1] = first[1]; place[1] <= last[1]; ++place[1])
                for (place[0] = first[0]; place[0] <= last[0]; ++place[0])
                    use(place);
    }
};
} // namespace Verifier::Dual
