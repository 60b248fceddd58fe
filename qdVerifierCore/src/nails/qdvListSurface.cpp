/*
 * Holds a grid of nails, each a list of heights where material is entered and left in turn. Scans
 * read compact side arrays instead of the nails: bottoms, tops and the last gap of each nail.
 * `Initialize` makes the grid, `FillBox` or `SetNails` fills it, cuts and additions change single
 * nails, and `Restore` takes changes back. A single change saves the old nail while restore points
 * are recorded, and the nail must be measured afterwards so that the arrays fit again. Gaps are
 * mostly just marked as unknown, and `GetGaps` finds them when a row is asked for.
 */
#include "qdVerifierCore/src/nails/qdvListSurface.h"

#include "foundation/qdException.h"
#include "platform/qdMemoryStatus.h"
#include "qdVerifierCore/src/nails/RemovedVolumes.h"
#include "qdVerifierCore/src/nails/qdvNailSetParameters.h"
#include "qdVerifierUtil/src/log/LogLine.h"

#include <algorithm>
#include <cmath>
#include <new>
#include <span>

namespace Verifier
{
qdvListSurface::qdvListSurface(std::uint32_t direction)
    : qdvBoard(direction, "qdvInterleavedListSurfaceIntersectionStructures")
{
    // `GetNailGroups` and `MarkChanged` dereference the optional groups, so these must exist even
    // before there is a grid.
    RebuildNailGroups();
}

void qdvListSurface::Initialize(const Scaling& first, const Scaling& second, float base, float length)
{
    // Everything is emptied first, axes and groups included, so that a throw below leaves a
    // consistent board without nails.
    m_scratch.Reset();
    Clear();
    m_nails.clear();
    m_firstAxis = {};
    m_secondAxis = {};
    RebuildNailGroups();

    // Multiplied in 64 bits: 50000 x 50000 nails would overflow 32 bits before the check could
    // reject them.
    const std::int64_t count = static_cast<std::int64_t>(first.count) * second.count;
    if (count > std::numeric_limits<std::int32_t>::max())
        misc::ThrowException("Precision is too high.\nPlease reduce the precision.\n");
    try
    {
        // `m_nails` comes last, so it is still empty if one of these allocations fails.
        m_bottoms.resize(count);
        m_tops.resize(count);
        m_nails.resize(count);
    }
    catch (const std::bad_alloc&)
    {
        const platform::MemoryStatus memory = platform::GetMemoryStatus();
        LogLine() << "Out of Memory! Attempted to allocate: " << count * sizeof(qdvNail)
                  << "bytes.  Avail total mem: " << memory.GetAvailable()
                  << " bytes.  Avail phys mem: " << memory.physicalAvailable << " bytes. ";
        misc::ThrowException("Out of Memory\n");
    }
    SetGrid(first, second, base, length);
    // 2% of the finer spacing: with 0.5 and 0.4 the margin is 0.008.
    m_gapMargin = 0.02f * std::min(first.spacing, second.spacing);
    MeasureNails();
    // The groups built above knew neither the nails nor the axes.
    RebuildNailGroups();
}

// `entry` must be the even index of an entry point, since it and the exit behind it are erased
// together. `MeasureNail` has to follow, because `GetNailForChange` leaves the extents infinitely
// wide.
void qdvListSurface::RemoveMaterial(std::size_t index, std::size_t entry)
{
    if (m_nails[index].size() == 2)
        return SetNail(index, {});
    qdvNail& nail = GetNailForChange(index);
    nail.erase(nail.begin() + entry, nail.begin() + entry + 2);
    MeasureNail(index);
}

// Visits the shared points once through the full nail and skips the views, which would otherwise
// change them again for each uncut nail. A nail that was cut away has no points, but its last cut
// still carries data; that is changed in a copy and written back.
void qdvListSurface::ChangeAllPoints(const std::function<void(qdvVertexData&)>& change)
{
    for (qdvSurfaceElement& point : m_fullNail)
        change(point.data);
    for (std::size_t index = 0; index < m_nails.size(); ++index)
        if (qdvVertexData lastCut = m_nails[index].GetLastCut(); lastCut.HasMove())
        {
            change(lastCut);
            GetNailForMarks(index).SetLastCut(lastCut);
        }
        else if (!m_nails[index].IsView())
            for (qdvSurfaceElement& point : GetNailForMarks(index))
                change(point.data);
}

void qdvListSurface::RebuildNailGroups()
{
    m_nailGroups.emplace(m_nails, m_firstAxis, m_secondAxis);
    m_volume = {m_firstAxis, m_secondAxis};
}

void qdvListSurface::MarkChanged(const AlignedBox& box)
{
    // Without a nail inside, neither the cached volume nor the groups can be out of date.
    if (FindNails(box).IsEmpty()) // the box lies between the nails
        return;
    m_volume.Invalidate(box);
    m_nailGroups->MarkChanged(box);
}

double qdvListSurface::MeasureVolume(const qdvNailRect& nails, const NailVolumes& volumes) const
{
    // Sums exit minus entry over the pairs of a nail and weights the sum with the nail's area. If
    // places equal heights, the points 0, 10, 20, 25 give 10 + 5 = 15. `entry + 1 < size` also
    // holds for empty nails, where `size - 1` would wrap around.
    double volume = 0;
    nails.ForEach(
        [&](std::int32_t i, std::int32_t j)
        {
            const NailVolumes::Nail measure = volumes.GetNail(m_direction, i, j);
            const qdvNail& nail = GetNail(i, j);
            double length = 0;
            for (std::size_t entry = 0; entry + 1 < nail.size(); entry += 2)
                length += GetPlace(measure, nail[entry + 1].height, nail[entry + 1].data) -
                          GetPlace(measure, nail[entry].height, nail[entry].data);
            volume += length * measure.area;
        });
    return volume;
}

// Must run before the nail is changed, as it reads the points that the removal will take. Odd
// points are exits and count positive, even ones are entries and count negative; new surfaces
// stand in for the ends that lie within material. If places equal heights, a cut from 8 to 12 in
// material from 0 to 10 gives -8 + 10 = 2, and one from 4 to 6 removes no point and gives -4 + 6 =
// 2.
void qdvListSurface::Count(std::int32_t i, std::int32_t j, const NailOps::Removal& removal,
    const qdvVertexData& lowData, const qdvVertexData& highData, RemovedVolume& removed) const
{
    const NailVolumes::Nail measure = removed.GetNails()->GetNail(m_direction, i, j);
    const qdvNail& nail = GetNail(i, j);
    double length = 0;
    if (removal.LeavesLowerSurface())
        length -= GetPlace(measure, removal.heights.first, lowData);
    for (std::uint32_t point = removal.first; point < removal.last; ++point)
        length += (point % 2 ? 1 : -1) * GetPlace(measure, nail[point].height, nail[point].data);
    if (removal.LeavesUpperSurface())
        length += GetPlace(measure, removal.heights.second, highData);
    removed.Add(length * measure.area);
}

/// The nails' points name their moves, which tells the last gap: a stock that was loaded or went back must go on as if
/// nothing had happened.
const SI::Range<float>* qdvListSurface::GetGaps(std::int32_t j)
{
    auto& [gaps, unknown] = m_gaps[j];
    for (std::int32_t i = unknown.first; i <= unknown.last; ++i)
    {
        const qdvNail& nail = GetNail(i, j);
        // The array exists only once the row has had a gap; before that there is no old entry to
        // wipe.
        if (!gaps.empty())
            gaps[i] = kNoGap;
        // The gap with the highest move number at either of its ends wins, and the lower one on a
        // tie. With moves 5 and 8 at two gaps, the second is kept (`exit` = 3). Gaps without a
        // move don't count.
        std::int32_t newest = qdvVertexData::kNoMove;
        for (std::size_t exit = 1; exit + 1 < nail.size(); exit += 2)
            if (const std::int32_t move = std::max(nail[exit].data.GetMove(), nail[exit + 1].data.GetMove());
                move > newest)
            {
                newest = move;
                KeepGap(nail, i, j, exit);
            }
    }
    // An empty range, made so that the minimum and maximum in `ForgetGaps` turn it into just the
    // columns forgotten next.
    unknown = {m_firstAxis.count, -1};
    return gaps.empty() ? nullptr : gaps.data();
}

void qdvListSurface::KeepGap(const qdvNail& nail, std::int32_t column, std::int32_t row, std::size_t exit)
{
    std::vector<SI::Range<float>>& gaps = m_gaps[row].gaps;
    if (gaps.empty())
        gaps.assign(m_firstAxis.count, kNoGap);
    // With a margin of 0.008 a gap from 10 to 12 is stored as 10.008 to 11.992. A gap narrower
    // than two margins gets its ends in reverse order, as in `kNoGap`, and so contains no height.
    gaps[column] = {nail[exit].height + m_gapMargin, nail[exit + 1].height - m_gapMargin};
}

void qdvListSurface::MeasureNails()
{
    // All columns start as unknown, so the search for gaps is left to `GetGaps`. The axes must be
    // set before this.
    m_gaps.assign(m_secondAxis.count, {{}, {0, m_firstAxis.count - 1}});
    for (std::size_t index = 0; index < m_nails.size(); ++index)
        MeasureEnds(index);
}

// The caller must call `MeasureNail` after its change. Until then the extents are infinite, so
// that no scan skips the nail.
qdvNail& qdvListSurface::GetNailForChange(std::size_t index)
{
    NoticeGrowth();
    m_bottoms[index] = -kFar; // the caller may put anything there
    m_tops[index] = kFar;
    ForgetGap(index);
    return GetNailToCut(index);
}

void qdvListSurface::SetNail(std::size_t index, qdvNail nail)
{
    NoticeGrowth();
    // The old nail must be saved before the assignment below destroys it.
    if (m_restore.IsRecording())
        m_restore.Remember(index, m_nails[index]);
    m_nails[index] = std::move(nail);
    MeasureNail(index);
}

bool qdvListSurface::Subtract(std::int32_t i, std::int32_t j, float low, float high, qdvVertexData& lowData,
    qdvVertexData& highData, qdvNailSetParameters& parameters)
{
    // The material left at the upper end of the cut lies above it, so its normal must point down
    // (-1). At the lower end it must point up (1).
    return Subtract<true>(i, j, low, high, lowData, highData, parameters,
        [&](bool isUpper) { return NailOps::AlignNormal(isUpper ? highData : lowData, isUpper ? -1 : 1); });
}

bool qdvListSurface::ReportSubtract(std::int32_t i, std::int32_t j, float low, float high, qdvVertexData& lowData,
    qdvVertexData& highData, qdvNailSetParameters& parameters)
{
    parameters.caller.SetNail(i, j);
    // The nail is passed as it is: its state isn't saved for restore points, and it isn't measured
    // again.
    return NailOps::ReportSubtract(m_nails[GetIndex(i, j)], low, high, lowData, highData, parameters);
}

bool qdvListSurface::Add(std::int32_t i, std::int32_t j, float low, float high, qdvVertexData& lowData,
    qdvVertexData& highData, qdvNailSetParameters& parameters)
{
    parameters.caller.SetNail(i, j);
    const std::size_t index = GetIndex(i, j);
    // Both pointers lead into the nail's present points, so the lengths must be computed before
    // `GetNailForChange` and `Add` move or change these.
    const qdvSurfaceElement* const below = FindMaterial(m_nails[index], low - parameters.tolerance);
    const qdvSurfaceElement* const above = FindMaterial(m_nails[index], high + parameters.tolerance);
    // Added lengths accumulate over touching additions. Adding 8 to 15 onto material from 0 to 10
    // with no added length gives the top 15 - 10 = 5; adding 12 to 20 then gives it 20 - (15 - 5)
    // = 10. Where nothing touches, the length is just `high - low`.
    highData.SetAddedLength(high - (below ? below[1].height - below[1].data.GetAddedLength() : low));
    lowData.SetAddedLength((above ? above->height + above->data.GetAddedLength() : high) - low);
    const bool changed = NailOps::Add(GetNailForChange(index), low, high, lowData, highData, parameters);
    // Needed even if nothing has changed, as `GetNailForChange` has widened the extents.
    MeasureNail(index);
    return changed;
}

// The returned box covers only the parts of nails that differ. For that, equal points are stripped
// from both ends of the old and the present nail: with 0, 4, 6, 10 before and 0, 10 now, only 4 to
// 6 remains if the outer points have equal data.
qdvBoard::AlignedBox qdvListSurface::Restore(std::int64_t time)
{
    NoticeGrowth();
    AlignedBox changed;
    const auto extend = [&](std::size_t index, std::span<const qdvSurfaceElement> points)
    {
        if (points.empty())
            return;
        // The index runs along the rows: with 100 columns, nail 250 is in column 50 of row 2.
        const float x = m_firstAxis.GetCoordinate(static_cast<std::int32_t>(index % m_firstAxis.count));
        const float y = m_secondAxis.GetCoordinate(static_cast<std::int32_t>(index / m_firstAxis.count));
        changed.Extend(AlignedBox{{x, y, points.front().height}, {x, y, points.back().height}});
    };
    // An old point with a gouge excess never counts as equal, because that mark is wiped below and
    // the place must be part of the box.
    const auto isSame = [](const qdvSurfaceElement& a, const qdvSurfaceElement& b)
    { return a.height == b.height && a.data == b.data && a.data.gougeExcess == qdvVertexData::kNone; };
    const auto onChange = [&](std::size_t index, const qdvNail& before)
    {
        qdvNail& nail = m_nails[index];
        std::span<const qdvSurfaceElement> old(before.begin(), before.end());
        std::span<const qdvSurfaceElement> now(nail.begin(), nail.end());
        for (; !old.empty() && !now.empty() && isSame(old.front(), now.front()); now = now.subspan(1))
            old = old.subspan(1);
        for (; !old.empty() && !now.empty() && isSame(old.back(), now.back()); now = now.first(now.size() - 1))
            old = old.first(old.size() - 1);
        extend(index, old);
        extend(index, now);
        MeasureNail(index);
        // The points of a view belong to all uncut nails, so they are left alone here.
        if (!nail.IsView())
            for (qdvSurfaceElement& point : nail)
                point.data.gougeExcess = qdvVertexData::kNone; // the target parts may have changed
    };
    m_restore.Restore(time, m_nails, std::ref(onChange)); // a copy would need memory
    return changed;
}

void qdvListSurface::Clear()
{
    NoticeGrowth(); // a cleared board is filled again
    m_restore.RemoveAllRestorePoints();
    // The views are dropped before the shared points to which they refer.
    std::ranges::fill(m_nails, qdvNail());
    m_fullNail.clear();
    MeasureNails();
}

void qdvListSurface::SetNails(qdvNail fullNail, std::vector<qdvNail> nails)
{
    // Checked before anything changes, so the board keeps its nails if this throws.
    if (nails.size() != m_nails.size())
        misc::ThrowException("Verifier::qdvListSurface::SetNails: The number of nails doesn't fit the grid!");
    NoticeGrowth();
    m_restore.RemoveAllRestorePoints();
    m_nails = std::move(nails);
    m_fullNail = std::move(fullNail);
    MeasureNails();
    RebuildNailGroups();
}

void qdvListSurface::FillBox(const AlignedBox& box)
{
    Clear();
    // The material starts at 0 or above and never ends below its start: -5 to 20 becomes 0 to 20,
    // and -5 to -2 becomes 0 to 0.
    const float entry = std::max(0.0f, box.min.z);
    const float exit = std::max(entry, box.max.z);
    // The points must be inserted before the views are made, as an insertion can move them to
    // another block.
    m_fullNail.insert(m_fullNail.begin(), {MakeInitialPoint(entry, {0, 0, -1}), MakeInitialPoint(exit, {0, 0, 1})});
    FindNails(box).ForEach(
        [&](std::int32_t i, std::int32_t j) { m_nails[GetIndex(i, j)] = qdvNail::MakeView(m_fullNail); });
    MeasureNails();
}

void qdvListSurface::ClipToBox(const AlignedBox& box)
{
    m_restore.RemoveAllRestorePoints();
    // Clipping the shared points once serves all views, so the loop passes over them.
    NailOps::ClipNailPoints(m_fullNail, box.min.z, box.max.z);
    const qdvNailRect inside = FindNails(box);
    for (std::int32_t j = 0; j < m_secondAxis.count; ++j)
        for (std::int32_t i = 0; i < m_firstAxis.count; ++i)
        {
            qdvNail& nail = m_nails[GetIndex(i, j)];
            // `x1` and `y1` are the first column and row beyond the box.
            if (i < inside.x0 || i >= inside.x1 || j < inside.y0 || j >= inside.y1)
                nail = {};
            else if (!nail.IsView())
                NailOps::ClipNailPoints(GetNailForMarks(GetIndex(i, j)), box.min.z, box.max.z);
        }
    MeasureNails();
}

// `source` must be another board, because this one is cleared first. Uncut nails become views of
// this board's own full nail; otherwise they would depend on the points of `source`. So the full
// nail has to be copied before the loop.
void qdvListSurface::CopyNails(const qdvListSurface& source)
{
    Clear();
    m_fullNail = source.m_fullNail;
    for (std::size_t index = 0; index < m_nails.size(); ++index)
        m_nails[index] = source.m_nails[index].IsView() ? qdvNail::MakeView(m_fullNail) : source.m_nails[index];
    MeasureNails();
}

// `nails` must have an entry for each nail of this grid.
bool qdvListSurface::Unite(std::vector<qdvNail> nails)
{
    const float tolerance = GetNailTolerance();
    const qdvNailSetParameters parameters{tolerance, 0, 0.999f, {{}, GetNailDirection()}};
    bool changed = false;
    for (std::size_t index = 0; index < m_nails.size(); ++index)
    {
        qdvNail& source = nails[index];
        if (m_nails[index].empty() && !source.empty())
        {
            // The exchange leaves `source` empty, so the loop below has nothing more to add.
            SetNail(index, std::exchange(source, {}));
            changed = true;
        }
        for (std::size_t i = 0; i + 1 < source.size(); i += 2)
        {
            auto& [low, lowData] = source[i];
            auto& [high, highData] = source[i + 1];
            // An interval that is already covered is skipped, which spares the nail a saved state
            // and points of its own. With a tolerance of 0.01, material from 0 to 10 covers 0.005
            // to 10.005.
            const qdvSurfaceElement* const known = FindMaterial(m_nails[index], (low + high) / 2);
            if (known && known[0].height <= low + tolerance && known[1].height >= high - tolerance)
                continue;
            changed |= NailOps::Add(GetNailForChange(index), low, high, lowData, highData, parameters);
            MeasureNail(index);
        }
    }
    return changed;
}

void qdvListSurface::Invert(const AlignedBox& box)
{
    const float bottom = box.min.z;
    const float top = box.max.z;
    const float tolerance = GetNailTolerance();
    const auto isAt = [tolerance](const qdvSurfaceElement& point, float height)
    { return std::abs(point.height - height) <= tolerance; };
    // If the full nail is one interval through the whole box, uncut and empty nails can simply
    // swap roles without getting points.
    const bool isFullNailWhole =
        m_fullNail.size() == 2 && isAt(m_fullNail.front(), bottom) && isAt(m_fullNail.back(), top);
    const auto invert = [&](std::size_t index)
    {
        if (isFullNailWhole && (m_nails[index].IsView() || m_nails[index].empty()))
            return SetNail(index, m_nails[index].IsView() ? qdvNail() : qdvNail::MakeView(m_fullNail));
        // Toggling a point at each end turns entries into exits and the reverse. In a box from 0
        // to 100, 20 to 60 becomes 0 to 20 and 60 to 100, while 0 to 60 becomes 60 to 100. An
        // empty nail gets both ends, and a full one loses both.
        qdvNail nail = m_nails[index];
        for (qdvSurfaceElement& point : nail)
            point.data.normal = point.data.normal * -1.0f;
        if (!nail.empty() && isAt(nail.front(), bottom))
            nail.erase(nail.begin(), nail.begin() + 1);
        else
            nail.insert(nail.begin(), {MakeInitialPoint(bottom, {0, 0, -1})});
        // There is a last point here in any case: either the bottom was just inserted, or only one
        // point of a pair was erased.
        if (isAt(nail.back(), top))
            nail.erase(nail.end() - 1, nail.end());
        else
            nail.push_back(MakeInitialPoint(top, {0, 0, 1}));
        SetNail(index, std::move(nail));
    };
    FindNails(box).ForEach([&](std::int32_t i, std::int32_t j) { invert(GetIndex(i, j)); });
}

std::uint64_t qdvListSurface::GetMemorySize() const
{
    // The two floats per nail stand for its entries in `m_bottoms` and `m_tops`. Views add no
    // bytes of their own.
    std::uint64_t bytes = sizeof(*this) + m_nails.capacity() * (sizeof(qdvNail) + 2 * sizeof(float));
    for (const qdvNail& nail : m_nails)
        bytes += nail.GetBytes();
    for (const RowGaps& row : m_gaps)
        bytes += row.gaps.capacity() * sizeof(SI::Range<float>);
    return bytes;
}
} // namespace Verifier
