/*
 * Keeps upright nails as one height each in a height field and translates between that and the
 * points and regions that boards exchange. Heights count from the base, and a nail whose height
 * isn't above 0 is empty. `Initialize` lays the grid first and then rebuilds the nail groups and
 * volume data that depend on it. Later changes to heights become known to those two through
 * `MarkChanged`.
 */
#include "qdVerifierCore/src/nails/qdvHeightBoard.h"

#include <algorithm>

namespace Verifier
{
qdvHeightBoard::qdvHeightBoard() : qdvBoard(2, "qdvInterleavedFieldIntersectionStructures")
{
    // `GetNailGroups` and `MarkChanged` dereference the optional groups, so these must exist even
    // before `Initialize`.
    RebuildNailGroups();
}

void qdvHeightBoard::Initialize(const Scaling& x, const Scaling& y, float base, float length)
{
    m_field.Initialize(x, y, base, 0);
    m_scratch.Reset();
    SetGrid(x, y, base, length);
    RebuildNailGroups();
}

qdvRegion qdvHeightBoard::ToBoard(qdvRegion region) const
{
    region.ClipTo({{m_firstAxis.start, m_secondAxis.start, m_base},
        {m_firstAxis.start + m_firstAxis.length, m_secondAxis.start + m_secondAxis.length, m_base + m_length}});
    return qdvBoard::ToBoard(region);
}

qdvBoard::Points qdvHeightBoard::ReadNail(std::size_t index, Room& room) const
{
    static constexpr qdvSurfaceElement kBottom = MakeInitialPoint(0, {0, 0, -1}); // nothing ever cuts it
    if (!m_field.IsFilled(index))
        return {};
    // Two points describe the whole nail. The bottom takes over the chunk of the top, as both
    // bound the same piece.
    room[1] = m_field.GetNail(index);
    room[0] = kBottom;
    room[0].data.chunkId = room[1].data.chunkId;
    return room;
}

void qdvHeightBoard::FillBox(const AlignedBox& box)
{
    Clear();
    FindNails(box).ForEach(
        [&](std::int32_t i, std::int32_t j) { m_field.GetHeights()[GetIndex(i, j)] = std::min(box.max.z, m_length); });
}

void qdvHeightBoard::Unite(std::vector<qdvNail> nails)
{
    for (std::size_t index = 0; index < nails.size(); ++index)
    {
        if (nails[index].empty() || !(nails[index].back().height > m_field.GetHeight(index)))
            continue;
        const auto& [height, data] = nails[index].back();
        const bool isCutOff = height > m_length; // by the workspace
        // With a length of 50, a nail of 60 ends at 50. Its top is then the flat limit and not the
        // given surface, so it gets initial data with an upward normal.
        m_field.SetNail(index, std::min(height, m_length), isCutOff ? MakeInitialPoint(0, {0, 0, 1}).data : data);
    }
}

void qdvHeightBoard::RemoveMaterial(std::size_t index, std::size_t)
{
    m_field.GetHeights()[index] = 0;
    m_field.SetChunkId(index, qdvVertexData::kNone);
}

void qdvHeightBoard::ChangeAllPoints(const std::function<void(qdvVertexData&)>& change)
{
    for (std::size_t index = 0; index < m_field.GetNailCount(); ++index)
    {
        qdvVertexData data = m_field.GetVertexData(index);
        change(data);
        m_field.SetVertexData(index, data);
    }
}

void qdvHeightBoard::RebuildNailGroups()
{
    m_nailGroups.emplace(m_field, m_firstAxis, m_secondAxis, qdvFieldInterleaving());
    m_volume = {m_firstAxis, m_secondAxis};
}

void qdvHeightBoard::MarkChanged(const AlignedBox& box, bool wholeGrid, bool slices)
{
    m_volume.Invalidate(box);
    // One set of groups serves the whole grid and the slices, so either flag is enough to mark it.
    if (wholeGrid || slices)
        m_nailGroups->MarkChanged(box);
}
} // namespace Verifier
