/*
 * Keeps a list of finer parts of one stock and drops those whose box has changed since the last
 * look. Adding a part updates the list first, so that older changes can't count against the new
 * one. Separately, a box can be cut out of all nails of a stock.
 */
#include "qdVerifierCore/src/triangulation/FineParts.h"

#include "qdVerifierCore/src/nails/GridRows.h"
#include "qdVerifierCore/src/nails/NailOps.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"

#include <algorithm>

namespace Verifier
{
namespace
{
using AlignedBox = FineParts::AlignedBox;

// Two opposite corners are enough, as both boxes lie along the axes.
bool IsInside(const AlignedBox& inner, const AlignedBox& outer)
{
    return outer.Contains(inner.min) && outer.Contains(inner.max);
}
} // namespace

void FineParts::Add(const qdvWorkpiece& whole, const Part& part)
{
    Update(whole);
    // Parts that only overlap the new box stay, ahead of it in the list.
    std::erase_if(m_parts, [&](const Part& other) { return IsInside(other.box, part.box); });
    m_parts.push_back(part);
    m_hasNews = true;
}

void FineParts::Update(const qdvWorkpiece& whole)
{
    if (m_whole != &whole)
        Clear();
    m_whole = &whole;
    if (std::erase_if(m_parts, [&](const Part& part) { return whole.HasChangedSince(part.box, m_lastChange); }) > 0)
        m_hasNews = true;
    // Only after the comparison above, which needs the count of the previous call.
    m_lastChange = whole.GetChangeCount();
}

void FineParts::Clear()
{
    // Clearing an empty list must not wipe out news that nobody has taken yet.
    m_hasNews |= !m_parts.empty();
    m_parts.clear();
}

void RemoveBox(qdvExtFieldWorkpiece& stock, const AlignedBox& box)
{
    for (qdvListSurface& surface : stock.GetSurfaces())
    {
        // In the surface's own axes, nails run along z, so x and y choose them and z is the piece
        // cut out.
        const AlignedBox range = surface.ToBoard(box);
        const auto columns = SI::FindLines(surface.GetFirstAxis(), {range.min.x, range.max.x});
        const auto rows = SI::FindLines(surface.GetSecondAxis(), {range.min.y, range.max.y});
        for (std::int32_t j = rows.first; j <= rows.last; ++j)
            for (std::int32_t i = columns.first; i <= columns.last; ++i)
                NailOps::SubtractDefault(surface.GetNailForChange(surface.GetIndex(i, j)), range.min.z, range.max.z);
    }
    stock.InvalidateEverything();
}
} // namespace Verifier
