/*
 * Keeps the gaps in height that are free on all nails of a group. `Clear` starts with a single gap
 * over all heights, and `Include` takes the nails' material out of it. Gaps never grow again, so
 * `Clear` must come first when material was removed.
 */
#include "qdVerifierCore/src/nails/qdvNailGroup_Dexel.h"

#include <algorithm>
#include <limits>
#include <span>

namespace Verifier
{
void qdvNailGroup_Dexel::Clear()
{
    constexpr float kFar = std::numeric_limits<float>::max();
    m_empty = {{-kFar, kFar}};
}

void qdvNailGroup_Dexel::Include(const Nails& nails, std::size_t first, std::int32_t count)
{
    const auto row = std::span(nails).subspan(first, count);
    for (const qdvNail& nail : row)
        __builtin_prefetch(nail.begin()); // all at once, as their points lie anywhere
    const qdvNail* previous = nullptr;    // neighbours mostly have about the same
    for (const qdvNail& nail : row)
    {
        const std::size_t known = previous ? previous->size() : 0;
        for (std::size_t entry = 0; entry + 1 < nail.size(); entry += 2)
        {
            const float start = nail[entry].height;
            const float end = nail[entry + 1].height;
            // An interval within the previous nail's interval at the same position is already
            // taken out: 2 to 5 changes nothing after 1 to 6.
            if (entry + 1 >= known || start < (*previous)[entry].height || end > (*previous)[entry + 1].height)
                RemoveRangeFromIntervals(m_empty, start, end);
        }
        previous = &nail;
    }
}

Interval qdvNailGroup_Dexel::GetMaterial(const Interval& heights) const
{
    Interval material = heights;
    const auto above = std::ranges::lower_bound(m_empty, heights.start, {}, &Interval::end);
    if (above != m_empty.end() && above->start <= heights.start)
    {
        if (above->end >= heights.end)
            return {1, 0};
        material.start = above->end;
    }
    // Only gaps at the ends of the range narrow it. With gaps 0 to 2, 4 to 5 and 8 to 20, heights
    // 1 to 10 give 2 to 8.
    const auto below =
        std::lower_bound(above, m_empty.end(), heights.end, [](const Interval& i, float h) { return i.end < h; });
    if (below != m_empty.end() && below->start <= heights.end)
        material.end = below->start;
    return material;
}
} // namespace Verifier
