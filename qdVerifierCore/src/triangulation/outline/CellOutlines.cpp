/*
 * Gives a patch of crossings the corners of a turned fillet or thread in its cell. A quick test
 * turns away patches that can't have any. For the rest, fillets around the spindle are tried
 * first, then threads. The result is kept for the last cell and crossings, and fitted to the order
 * of each patch that asks.
 */
#include "qdVerifierCore/src/triangulation/outline/CellOutlines.h"

#include "qdVerifierCore/src/triangulation/outline/FilletCorners.h"
#include "qdVerifierCore/src/triangulation/outline/ThreadOutline.h"

#include <algorithm>

namespace Verifier::Dual::Outline
{
bool CellOutlines::MayHaveCorners(std::span<const CrossingCorner> patch) const
{
    // Hides the stricter `kSame` of End.h: here normals may differ by about 8 degrees.
    constexpr float kSame = 0.99f; // the cosine; chamfers and flanks may meet at 15 degrees
    const auto isOther = [&](const CrossingCorner& corner)
    {
        return Dot(m_crossings[corner].normal, m_crossings[patch.front()].normal) < kSame ||
               m_kinds[corner] != m_kinds[patch.front()];
    };
    const auto isOnHelix = [&](const CrossingCorner& corner)
    {
        const qdvVertexData* const data = m_crossings[corner].data;
        return data && FindAxis(m_crossings.GetStock(), m_swept, *data).rise != 0;
    };
    // The axis of each crossing is looked up last, only if neither a spindle nor a possible thread
    // has settled it.
    return m_crossings.HasSharpNails() && std::ranges::any_of(patch, isOther) &&
           (m_crossings.GetSpindle() >= 0 || m_crossings.MayHaveThread() || std::ranges::any_of(patch, isOnHelix));
}

std::optional<OutlineCorners> CellOutlines::Find(
    std::span<const CrossingCorner> patch, const geom::TAlignedBox3<float>& box)
{
    if (!MayHaveCorners(patch))
        return std::nullopt;
    std::pair<OfStock, std::vector<std::uint32_t>> asked{box.min, {}};
    auto& crossings = asked.second;
    for (const CrossingCorner& corner : patch)
        crossings.push_back(corner.crossing);
    // Sorted, the same crossings match `m_asked` in whatever order a patch lists them, and can be
    // searched below.
    std::ranges::sort(crossings);
    if (m_asked != asked)
    {
        std::vector<End> ends;
        for (const std::uint32_t crossing : crossings)
            ends.push_back(MakeEnd(m_crossings[crossing]));
        const int spindle = m_crossings.GetSpindle();
        m_found = spindle < 0 ? std::nullopt : FindFilletCorners(m_nails, spindle, ends, box);
        if (!m_found)
            m_found = FindThreadCorners(m_nails, m_swept, ends, box, m_crossings.MayHaveThread());
        m_asked = asked;
    }
    std::optional<OutlineCorners> corners = m_found;
    // `ofEnds` follows the sorted crossings: for a patch 7, 3, 5 the first entry comes from place
    // 2 of 3, 5, 7.
    for (std::size_t i = 0; corners && i < patch.size(); ++i)
        corners->ofEnds[i] =
            m_found->ofEnds[std::ranges::lower_bound(crossings, patch[i].crossing) - crossings.begin()];
    return corners;
}
} // namespace Verifier::Dual::Outline
