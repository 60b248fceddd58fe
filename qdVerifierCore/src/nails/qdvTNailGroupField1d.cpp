/*
 * Answers whether a stretch of a row of nails is free of material, using summaries of groups of
 * neighbours. Marking nails as changed only sets a flag, and IsRangeFree sums up a flagged group
 * when it next meets it, so changes must be marked before the next question. GetFullIntervals
 * reads the nails themselves instead.
 */
#include "qdVerifierCore/src/nails/qdvTNailGroupField1d.h"

#include "settings/qdDebugSettings.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace Verifier
{
namespace
{
constexpr float kFar = std::numeric_limits<float>::max();

// Keeps only heights where this nail has material too: points at 1, 2, 5 and 6 remove all below 1,
// 2 to 5 and all above 6. An empty nail skips the loop and removes everything.
void RemoveGaps(std::vector<Interval>& intervals, const qdvNail& nail)
{
    float exit = -kFar;
    for (std::size_t entry = 0; entry + 1 < nail.size(); entry += 2)
    {
        RemoveRangeFromIntervals(intervals, exit, nail[entry].height);
        exit = nail[entry + 1].height;
    }
    RemoveRangeFromIntervals(intervals, exit, kFar);
}
} // namespace

template <class Nails>
qdvTNailGroupField1d<Nails>::qdvTNailGroupField1d(const Nails& nails, const Scaling& axis)
    : m_nails(nails),
      m_axis(axis),
      m_groupSize(std::max(1, qdDebugSettings::GetGroupSize())),
      m_groups((axis.count + m_groupSize - 1) / m_groupSize)
{
}

template <class Nails>
void qdvTNailGroupField1d<Nails>::MarkNailsChanged(std::int32_t first, std::int32_t end)
{
    for (std::int32_t group = std::max(first, 0) / m_groupSize; group < GetGroupCount() && group * m_groupSize < end;
         ++group)
        m_groups[group].isChanged = true;
}

template <class Nails>
bool qdvTNailGroupField1d<Nails>::IsRangeFree(const Interval& stretch, const Interval& heights)
{
    if (stretch.IsEmpty() || heights.IsEmpty())
        return false;
    // Clamping comes before the cast because a double outside the range of the integer must not be
    // converted. The results -1 and count mean off the grid.
    const auto findNail = [this](double position)
    { return static_cast<std::int32_t>(std::clamp(position, -1.0, static_cast<double>(m_axis.count))); };
    // The nails on both sides of the stretch belong to it.
    const std::int32_t first =
        findNail(std::floor((stretch.start - m_axis.start) / static_cast<double>(m_axis.spacing)));
    const std::int32_t last = findNail(std::ceil((stretch.end - m_axis.start) / static_cast<double>(m_axis.spacing)));
    if (first >= m_axis.count)
        return true;
    // For a stretch that ends before the first nail, last is -1, so no group is visited and the
    // range is free.
    for (std::int32_t group = std::max(first, 0) / m_groupSize; group < GetGroupCount() && group * m_groupSize <= last;
         ++group)
    {
        Record& record = m_groups[group];
        if (record.isChanged)
        {
            const std::int32_t begin = group * m_groupSize;
            record.summary.Clear();
            record.summary.Include(m_nails, begin, std::min(m_groupSize, m_axis.count - begin));
            record.isChanged = false;
        }
        if (!record.summary.GetMaterial(heights).IsEmpty())
            return false;
    }
    return true;
}

template <class Nails>
std::vector<Interval> qdvTNailGroupField1d<Nails>::GetFullIntervals(std::int32_t group) const
{
    std::vector<Interval> full{{-kFar, kFar}};
    // One nail beyond the group is read, so that the space up to the next group is covered: with
    // groups of 4, group 0 reads nails 0 to 4.
    const std::int32_t end = std::min((group + 1) * m_groupSize + 1, m_axis.count);
    for (std::int32_t i = group * m_groupSize; i < end; ++i)
        RemoveGaps(full, m_nails[i]);
    return full;
}

template class qdvTNailGroupField1d<std::vector<qdvNail>>;
} // namespace Verifier
