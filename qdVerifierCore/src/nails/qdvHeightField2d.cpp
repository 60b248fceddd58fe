/*
 * Stores a stock as one height per nail, with normals and move words in a second array and rarer
 * data in a third that may stay empty. Setters split a `qdvVertexData` over these arrays, and
 * `GetVertexData` puts it together again. `Initialize` must size the arrays and set the grid
 * before the nail groups are rebuilt from it. Functions here that alter single nails don't mark
 * the change; `MarkChanged` has to follow for the volume and the groups.
 */
#include "qdVerifierCore/src/nails/qdvHeightField2d.h"

#include "foundation/CheckMemoryStatus.h"
#include "foundation/Require.h"

#include <algorithm>
#include <new>

namespace Verifier
{
namespace
{
/// Linux also grants memory that doesn't exist, and kills the host's process when it is used. So the size is checked
/// before.
bool FitsIntoFreeMemory(std::uint64_t bytes)
{
    constexpr std::uint32_t kAll = 100;
    constexpr std::uint64_t kFew = 1 << 20;
    // Requests below 1 MiB (1,048,576 bytes) skip the query.
    return bytes < kFew || CheckMemoryStatus(bytes, kAll) < MemoryVerdict::MoreThanFree;
}
} // namespace

void qdvHeightField2d::Initialize(const Scaling& x, const Scaling& y, float base, float length)
{
    misc::Require(x.count >= 0 && y.count >= 0, "Cannot initialize height-field with negative element-number!");
    // The product needs 64 bits: 50,000 by 50,000 nails are 2,500,000,000, more than the
    // 2,147,483,647 allowed.
    const std::int64_t count = static_cast<std::int64_t>(x.count) * y.count;
    misc::Require(count <= std::numeric_limits<std::int32_t>::max(),
        "2D height-field is too big. Please try again with a lower precision.");
    try
    {
        if (!FitsIntoFreeMemory(count * (sizeof(float) + sizeof(Surface))))
            throw std::bad_alloc();
        // Both arrays are complete before either is swapped in, so when memory runs out the old
        // field is still intact.
        std::vector<float> heights(count, kNoMaterial);
        std::vector<Surface> surfaces(count);
        m_heights.swap(heights);
        m_surfaces.swap(surfaces);
    }
    catch (const std::bad_alloc&)
    {
        misc::ThrowException("Not enough memory for the 2d height-field.");
    }
    // These two arrays have the size of the old grid, and being empty has a meaning of its own: no
    // details set, uncut stock unknown.
    m_details = {};
    m_uncut = {};
    m_fullHeight = 0;
    m_scratch.Reset();
    SetGrid(x, y, base, length);
    RebuildNailGroups();
}

void qdvHeightField2d::NoteUncut(const qdvHeightField2d* uncut)
{
    // Must be read before the resize, as `KnowsUncut` only tests whether the array is empty.
    const bool isFirst = !KnowsUncut();
    m_uncut.resize(m_heights.size());
    for (std::size_t i = 0; i < m_uncut.size(); ++i)
        if (!IsCut(i))
            m_uncut[i] = {m_heights[i], m_surfaces[i].normal};
        else if (isFirst && uncut)
            m_uncut[i] = uncut->GetUncut(i);
}

void qdvHeightField2d::SetNail(std::size_t index, float height, const qdvVertexData& data)
{
    m_heights[index] = height;
    Raise(height);
    SetVertexData(index, data);
}

void qdvHeightField2d::SetVertexData(std::size_t index, const qdvVertexData& data)
{
    m_surfaces[index] = {data.normal, data.moveWord};
    const Details details{data.chunkId, data.gougeExcess, data.extraValue, data.flags};
    // Without the array, `GetVertexData` returns default details anyway, so storing them would
    // only cost memory. Once the array exists, defaults must be written too, to replace older
    // values.
    if (m_details.empty() && details == Details())
        return;
    PrepareForMarks();
    m_details[index] = details;
}

void qdvHeightField2d::SetChunkId(std::size_t index, std::size_t, std::int32_t id)
{
    PrepareForMarks();
    m_details[index].chunkId = id;
}

void qdvHeightField2d::SetAllHeights(float height)
{
    // Only heights change; normals, move words and details stay. For `kNoMaterial` the `Raise`
    // below has no effect, as the full height never falls below 0.
    std::ranges::fill(m_heights, height);
    Raise(height);
}

qdvHeightField2d::Stamp::Stamp(const qdvMoveConstantVertexData& data, float keepDistance)
    : m_moveWord(data.GetMoveWord()), m_keepDistance(keepDistance), m_data(data)
{
}

// `SetGougeExcess` writes into the array without a test, so this must come first. The resize may
// not run while other threads use the details.
void qdvHeightField2d::PrepareForMarks()
{
    if (m_details.empty())
        m_details.resize(m_heights.size());
}

void qdvHeightField2d::StampDetails(std::size_t index, const Stamp* stamp)
{
    // `SetTop` has already written the new normal and move word, so they are part of this data.
    // Only the flags are taken from the result.
    qdvVertexData data = GetVertexData(index);
    if (stamp)
        stamp->m_data.ApplyTo(data);
    Details& details = m_details[index];
    // The surface has moved, so a deviation or extra value measured on the old one no longer
    // applies, even if the nail keeps its move. The chunk stays.
    details.gougeExcess = qdvVertexData::kNone;
    details.flags = data.flags & ~static_cast<std::uint32_t>(qdvVertexData::FlagExtraValue);
}

qdvRegion qdvHeightField2d::ToBoard(qdvRegion region) const
{
    region.ClipTo({{m_firstAxis.start, m_secondAxis.start, m_base},
        {m_firstAxis.start + m_firstAxis.length, m_secondAxis.start + m_secondAxis.length, m_base + m_length}});
    return qdvBoard::ToBoard(region);
}

qdvBoard::Points qdvHeightField2d::ReadNail(std::size_t index, Room& room) const
{
    static constexpr qdvSurfaceElement kBottom = MakeInitialPoint(0, {0, 0, -1}); // the bottom is never cut
    if (!IsFilled(index))
        return {};
    room[1] = GetNail(index);
    room[0] = kBottom;
    room[0].data.chunkId = room[1].data.chunkId;
    return room;
}

// The height isn't needed to choose an interval, since a nail has just one, from 0 to its top.
std::optional<qdvBoard::ShownEnd> qdvHeightField2d::FindShownEnd(std::size_t index, float, bool isEntry) const
{
    if (!IsFilled(index))
        return std::nullopt;
    return isEntry ? ShownEnd{0, {0, 0, -1}}
                   : ShownEnd{m_heights[index],
                         m_details.empty() ? m_surfaces[index].normal : GetVertexData(index).GetShownNormal()};
}

double qdvHeightField2d::MeasureVolume(const qdvNailRect& nails, const NailVolumes& volumes) const
{
    double volume = 0;
    // An empty nail may hold `kNoMaterial`, which would subtract a huge volume without the lower
    // limit of 0. A nail of 0.5 by 0.5 with height 10 adds 2.5.
    nails.ForEach([&](std::int32_t i, std::int32_t j)
        { volume += volumes.GetWidth(0, i) * volumes.GetWidth(1, j) * std::max(m_heights[GetIndex(i, j)], 0.0f); });
    return volume;
}

void qdvHeightField2d::FillBox(const AlignedBox& box)
{
    Clear();
    // The lower side of the box is ignored, as nails are solid from the base. A box up to 80 in a
    // field of length 50 fills to 50.
    FindNails(box).ForEach(
        [&](std::int32_t i, std::int32_t j) { m_heights[GetIndex(i, j)] = std::min(box.max.z, m_length); });
}

bool qdvHeightField2d::Unite(std::vector<qdvNail> nails)
{
    bool changed = false;
    for (std::size_t index = 0; index < nails.size(); ++index)
    {
        // A nail only grows here; at equal height it keeps its own data and doesn't count as
        // changed.
        if (nails[index].empty() || !(nails[index].back().height > GetHeight(index)))
            continue;
        const auto& [height, data] = nails[index].back();
        const bool isCutOff = height > m_length; // by the workspace
        SetNail(index, std::min(height, m_length), isCutOff ? MakeInitialPoint(0, {0, 0, 1}).data : data);
        changed = true;
    }
    return changed;
}

void qdvHeightField2d::RemoveMaterial(std::size_t index, std::size_t)
{
    // Height 0 already counts as empty. The move word stays, so the nail still belongs to its last
    // move.
    m_heights[index] = 0;
    SetChunkId(index, 0, qdvVertexData::kNone);
}

void qdvHeightField2d::ChangeAllPoints(const std::function<void(qdvVertexData&)>& change)
{
    for (std::size_t index = 0; index < m_heights.size(); ++index)
    {
        // The data is spread over two arrays, so `change` works on a copy that is then written
        // back.
        qdvVertexData data = GetVertexData(index);
        change(data);
        SetVertexData(index, data);
    }
}

void qdvHeightField2d::RebuildNailGroups()
{
    m_nailGroups.emplace(*this, m_firstAxis, m_secondAxis);
    m_volume = {m_firstAxis, m_secondAxis};
}

void qdvHeightField2d::MarkChanged(const AlignedBox& box)
{
    m_volume.Invalidate(box);
    m_nailGroups->MarkChanged(box);
}
} // namespace Verifier
