/*
 * Keeps a list of boxes that were refined, valid for one workpiece, and can cut a box out of a
 * stock's nails. Update drops parts whose region has changed since the last look, and Add calls it
 * first. m_hasNews is set whenever the list changes.
 */
#include "qdVerifierCore/src/refine/FineParts.h"

#include "qdVerifierCore/src/workpiece/NailOps.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"

#include <algorithm>
#include <cmath>

namespace Verifier
{
namespace
{
using AlignedBox = FineParts::AlignedBox;

bool IsInside(const AlignedBox& inner, const AlignedBox& outer)
{
    return outer.Contains(inner.min) && outer.Contains(inner.max);
}
} // namespace

void FineParts::Add(const qdvWorkpiece& whole, const Part& part)
{
    Update(whole);
    // A box 10 wide is tested with 0.01 less on both sides, so a neighbour that touches it stays
    // while one that truly overlaps is replaced.
    const auto inside = part.box.GetSize() * 1e-3f; // neighbours share a side
    const AlignedBox space{part.box.min + inside, part.box.max - inside};
    std::erase_if(m_parts, [&](const Part& other) { return other.box.Overlaps(space); });
    m_parts.push_back(part);
    m_hasNews = true;
}

bool FineParts::Contains(const AlignedBox& box, std::int32_t factor) const
{
    return std::ranges::any_of(
        m_parts, [&](const Part& part) { return part.factor >= factor && IsInside(box, part.box); });
}

void FineParts::Update(const qdvWorkpiece& whole)
{
    if (m_whole != &whole)
        Clear();
    m_whole = &whole;
    // Needs the old m_lastChange, so the count is taken over only afterwards.
    if (std::erase_if(m_parts, [&](const Part& part) { return whole.HasChangedSince(part.box, m_lastChange); }) > 0)
        m_hasNews = true;
    m_lastChange = whole.GetChangeCount();
}

void FineParts::Clear()
{
    // Clearing an empty list is no news, and earlier news is kept.
    m_hasNews |= !m_parts.empty();
    m_parts.clear();
}

void RemoveBox(qdvExtFieldWorkpiece& stock, const AlignedBox& box)
{
    for (qdvListSurface& surface : stock.GetSurfaces())
    {
        const AlignedBox range = surface.ToBoard(box);
        const auto findLine = [](const qdvListSurface::Scaling& axis, float place)
        {
            return static_cast<std::int32_t>(
                std::clamp(std::ceil((place - axis.start) / axis.spacing), 0.0f, static_cast<float>(axis.count)));
        };
        const std::int32_t lastColumn = findLine(surface.GetFirstAxis(), range.max.x);
        const std::int32_t lastRow = findLine(surface.GetSecondAxis(), range.max.y);
        for (std::int32_t j = findLine(surface.GetSecondAxis(), range.min.y); j < lastRow; ++j)
            for (std::int32_t i = findLine(surface.GetFirstAxis(), range.min.x); i < lastColumn; ++i)
                NailOps::SubtractDefault(surface.GetNailForChange(surface.GetIndex(i, j)), range.min.z, range.max.z);
    }
    stock.InvalidateEverything();
}
} // namespace Verifier
