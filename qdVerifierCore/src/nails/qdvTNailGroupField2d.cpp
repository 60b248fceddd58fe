/*
 * Keeps a coarse picture of where a grid of nails has material, so that a region can be narrowed
 * down without visiting its nails. Changes only set flags; GetGroup sums up a flagged group on
 * demand, and the queries combine the summaries of the groups that a region touches. A summary may
 * report material where there is none, but it must not miss any, so nails that gain material have
 * to be marked before the next query. GetBounds goes further and measures nails, keeping one
 * result for each row of groups until that row is marked.
 */
#include "qdVerifierCore/src/nails/qdvTNailGroupField2d.h"

#include "qdVerifierCore/src/nails/qdvHeightField2d.h"
#include "settings/qdDebugSettings.h"

#include <algorithm>

namespace Verifier
{
// Starts with one range that calls all heights empty, from which Include then cuts material.
// Without this range there would be nothing to cut, and GetMaterial would return each requested
// range whole.
void qdvNailGroup_Dexel::Clear()
{
    constexpr float kFar = std::numeric_limits<float>::max();
    m_empty.assign({{-kFar, kFar}});
}

void qdvNailGroup_Dexel::Include(const Nails& nails, std::size_t first, std::int32_t count)
{
    const auto row = std::span(nails).subspan(first, count);
    for (const qdvNail& nail : row)
        __builtin_prefetch(nail.begin());        // load all at once: the nails' points are scattered over the memory
    std::span<const qdvSurfaceElement> previous; // neighbouring nails mostly have similar gaps
    for (const qdvNail& nail : row)
    {
        if (nail.begin() == previous.data()) // uncut nails share their points
            continue;
        const std::span points(nail.begin(), nail.size());
        for (std::size_t entry = 0; entry + 1 < points.size(); entry += 2)
        {
            const float start = points[entry].height;
            const float end = points[entry + 1].height;
            // An interval that lies within the previous nail's interval at the same place in the
            // list is already cut out. After 0 to 10, an interval 2 to 9 costs nothing, while 0 to
            // 12 is removed in full.
            if (entry + 1 >= previous.size() || start < previous[entry].height || end > previous[entry + 1].height)
                RemoveRangeFromIntervals(m_empty, start, end);
        }
        previous = points;
    }
}

Range<float> qdvNailGroup_Dexel::GetMaterial(const Range<float>& heights) const
{
    Range<float> material = heights;
    // Finds the first empty range that ends at or above the lower height; it trims the result only
    // if it also begins at or below that height. With -kFar to 0, 10 to 20 and 50 to kFar empty,
    // the heights 15 to 60 give material from 20 here and up to 50 below. Gaps in between aren't
    // reported.
    const auto above = std::ranges::lower_bound(m_empty, heights.first, {}, &Range<float>::last);
    if (above != m_empty.end() && above->first <= heights.first)
    {
        if (above->last >= heights.last)
            return {1, 0};
        material.first = above->last;
    }
    // The search starts at `above` itself, not behind it: an empty range that begins inside the
    // heights and reaches past their end must still trim the top.
    const auto below =
        std::lower_bound(above, m_empty.end(), heights.last, [](const Range<float>& i, float h) { return i.last < h; });
    if (below != m_empty.end() && below->first <= heights.last)
        material.last = below->first;
    return material;
}

// `count` must be at least 1, as std::ranges::max has no result for an empty range.
void qdvNailGroup_FieldWorkpiece::Include(const qdvHeightField2d& field, std::size_t first, std::int32_t count)
{
    m_highest = std::max(m_highest, std::ranges::max(field.GetHeights().subspan(first, count)));
}

Range<float> qdvNailGroup_FieldWorkpiece::GetExtent(const qdvHeightField2d& field, std::size_t nail)
{
    const float height = field.GetHeight(nail);
    return height > 0 ? Range<float>{0, height} : Range<float>{1, 0};
}

/// Finds the material of a region group by group.
template <class Group, class Nails>
class qdvTNailGroupField2d<Group, Nails>::Query
{
public:
    Query(qdvTNailGroupField2d& field, const qdvRegion& region, const qdvFieldInterleaving& strip = {})
        : m_field(field),
          m_bounds(region.GetBounds()),
          m_nails(region.IsEmpty() ? qdvNailRect() : field.FindNails(m_bounds, strip)),
          m_orientedBox(region.GetOrientedBox())
    {
    }

    const qdvNailRect& GetNails() const { return m_nails; }
    qdvNailRect GetGroups() const { return m_field.m_layout.FindGroups(m_nails); }

    /// The heights between which a group may have material in the region; empty if it has none.
    Range<float> GetMaterial(std::int32_t a, std::int32_t b) const
    {
        const Group& group = m_field.GetGroup(a, b);
        const Range<float> material = group.GetMaterial({m_bounds.min.z, m_bounds.max.z});
        if (!m_orientedBox || material.IsEmpty())
            return material;
        // A tilted box often fills only part of its bounds' height over a single group, so the
        // group is asked again with just the heights that the box has there.
        const auto [x, y] = GetStretches({a, a + 1, b, b + 1});
        const Range<float> heights = geom::OrientedBoxColumnExtent(
            *m_orientedBox, {{x.first, y.first, m_bounds.min.z}, {x.last, y.last, m_bounds.max.z}});
        return heights.IsEmpty() ? heights : group.GetMaterial(heights);
    }

    /// The bounds of the region's material in some groups; invalid if there is none.
    AlignedBox GetMaterialBox(const qdvNailRect& groups) const
    {
        Range<float> heights{std::numeric_limits<float>::max(), std::numeric_limits<float>::lowest()};
        // The callback also gathers the heights. This works because ShrinkGroups puts the question
        // to the groups one by one and doesn't stop at the first with material.
        const qdvNailRect found = ShrinkGroups(groups,
            [&](std::int32_t a, std::int32_t b)
            {
                const Range<float> material = GetMaterial(a, b);
                if (!material.IsEmpty())
                    heights = {std::min(heights.first, material.first), std::max(heights.last, material.last)};
                return !material.IsEmpty();
            });
        if (heights.IsEmpty())
            return {};
        const auto [x, y] = GetStretches(found);
        return {{x.first, y.first, heights.first}, {x.last, y.last, heights.last}};
    }

private:
    /// The part of some groups that the region covers, along both axes of the grid.
    std::pair<Range<float>, Range<float>> GetStretches(const qdvNailRect& groups) const
    {
        qdvNailRect nails = m_field.m_layout.GetNails(groups);
        // Whole groups can reach beyond the region and the strip; this cuts them back to the nails
        // that the query is about.
        nails.Intersect(m_nails);
        Range<float> x = m_field.m_layout.GetStretchX(nails);
        Range<float> y = m_field.m_layout.GetStretchY(nails);
        Keep(x, {m_bounds.min.x, m_bounds.max.x});
        Keep(y, {m_bounds.min.y, m_bounds.max.y});
        return {x, y};
    }

    // The query holds references, so the field and the region must outlive it. m_bounds has to
    // stay before m_nails, whose initializer reads it.
    qdvTNailGroupField2d& m_field;
    const AlignedBox& m_bounds;
    qdvNailRect m_nails;
    const std::optional<qdvRegion::OrientedBox>& m_orientedBox;
};

// m_layout is declared before the two vectors, which take their sizes from it. A Record holds an
// atomic and can't be moved, so m_groups gets its final size here. All records start as changed
// and are first summed up when asked for.
template <class Group, class Nails>
qdvTNailGroupField2d<Group, Nails>::qdvTNailGroupField2d(const Nails& nails, const Scaling& x, const Scaling& y)
    : m_nails(nails),
      m_layout(x, y, qdDebugSettings::GetGroupSize()),
      m_isEnabled(qdDebugSettings::GetGroupsEnabled()),
      m_groups(m_layout.GetGroupCount()),
      m_rowBounds(m_layout.GetGroupCountY())
{
}

template <class Group, class Nails>
void qdvTNailGroupField2d<Group, Nails>::MarkNailsChanged(const qdvNailRect& nails)
{
    const qdvNailRect groups = m_layout.FindGroups(nails);
    for (std::int32_t b = groups.y0; b < groups.y1; ++b)
    {
        // Row bounds have neither a lock nor an atomic flag, so threads may only work at the same
        // time on different rows of groups.
        m_rowBounds[b].reset();
        for (std::int32_t a = groups.x0; a < groups.x1; ++a)
            m_groups[m_layout.GetGroupIndex(a, b)].isChanged.store(true, std::memory_order_release);
    }
}

template <class Group, class Nails>
qdvNailRect qdvTNailGroupField2d<Group, Nails>::FindNails(
    const AlignedBox& box, const qdvFieldInterleaving& strip) const
{
    qdvNailRect nails = m_layout.FindNails(box);
    nails.y0 = std::max(nails.y0, strip.GetFirstRow());
    nails.y1 = std::min(nails.y1, strip.GetEndRow());
    return nails;
}

template <class Group, class Nails>
const Group& qdvTNailGroupField2d<Group, Nails>::GetGroup(std::int32_t a, std::int32_t b)
{
    Record& record = m_groups[m_layout.GetGroupIndex(a, b)];
    if (record.isChanged)
        Refresh(record, a, b);
    return record.summary;
}

template <class Group, class Nails>
void qdvTNailGroupField2d<Group, Nails>::Refresh(Record& record, std::int32_t a, std::int32_t b)
{
    // One mutex serves all groups, but it is only taken for a changed one; GetGroup reads
    // unchanged summaries without it.
    const std::lock_guard lock(m_refreshMutex);
    if (!record.isChanged) // another thread has done it meanwhile
        return;
    const qdvNailRect nails = m_layout.GetNailsOfGroup(a, b);
    record.summary.Clear();
    for (std::int32_t row = nails.y0; row < nails.y1; ++row)
        record.summary.Include(m_nails, m_layout.GetNailIndex(nails.x0, row), nails.x1 - nails.x0);
    // Cleared last: a thread that sees false skips the lock and must find the summary complete.
    record.isChanged = false;
}

template <class Group, class Nails>
auto qdvTNailGroupField2d<Group, Nails>::GetGroupBounds(std::int32_t a, std::int32_t b) -> AlignedBox
{
    // Without material the heights are 1 to 0, which makes the box invalid, as callers expect.
    const Range<float> heights = GetGroup(a, b).GetMaterial({-AlignedBox::kFar, AlignedBox::kFar});
    const auto [x0, x1, y0, y1] = m_layout.GetNailsOfGroup(a, b);
    // The ends x1 and y1 are exclusive; taking off 1 ends the box at the group's last nail instead
    // of the next group's first.
    const Range<float> x = m_layout.GetStretchX({x0, x1 - 1, y0, y1});
    const Range<float> y = m_layout.GetStretchY({x0, x1, y0, y1 - 1});
    return {{x.first, y.first, heights.first}, {x.last, y.last, heights.last}};
}

template <class Group, class Nails>
auto qdvTNailGroupField2d<Group, Nails>::GetBounds(const qdvFieldInterleaving& strip) -> AlignedBox
{
    AlignedBox bounds;
    // Only the rows of the result matter, so a single column of nails is enough. Bounds are kept
    // for whole rows of groups, even if the strip covers a row only in part.
    const qdvNailRect groups = m_layout.FindGroups({0, 1, strip.GetFirstRow(), strip.GetEndRow()});
    for (std::int32_t b = groups.y0; b < groups.y1; ++b)
    {
        if (!m_rowBounds[b])
            m_rowBounds[b] = MeasureRow(b);
        bounds.Extend(*m_rowBounds[b]);
    }
    return bounds;
}

/// Measures a row of groups exactly. Nails are only looked at in groups that may extend the bounds found so far, mostly
/// those at both ends.
template <class Group, class Nails>
auto qdvTNailGroupField2d<Group, Nails>::MeasureRow(std::int32_t b) -> AlignedBox
{
    AlignedBox bounds;
    const auto include = [&](std::int32_t a)
    {
        const AlignedBox group = GetGroupBounds(a, b);
        // The group's box encloses its nails, so if it lies within the bounds, none of them can
        // extend these.
        if (!group.IsValid() || (bounds.Contains(group.min) && bounds.Contains(group.max)))
            return;
        const qdvNailRect nails = m_layout.GetNailsOfGroup(a, b);
        for (std::int32_t row = nails.y0; row < nails.y1; ++row)
            for (std::int32_t i = nails.x0; i < nails.x1; ++i)
                if (const Range<float> z = Group::GetExtent(m_nails, m_layout.GetNailIndex(i, row)); !z.IsEmpty())
                {
                    const float x = m_layout.GetStretchX({i, i, row, row}).first;
                    const float y = m_layout.GetStretchY({i, i, row, row}).first;
                    bounds.Extend(AlignedBox{{x, y, z.first}, {x, y, z.last}});
                }
    };
    // Beginning with the last group and then the first sets the extent in x early, so that groups
    // between them can often be skipped. The loop meets the last group again, which doesn't change
    // the result.
    include(m_layout.GetGroupCountX() - 1);
    for (std::int32_t a = 0; a < m_layout.GetGroupCountX(); ++a)
        include(a);
    return bounds;
}

template <class Group, class Nails>
auto qdvTNailGroupField2d<Group, Nails>::GetGroupMaterialBox(const qdvRegion& region, const qdvFieldInterleaving& strip)
    -> AlignedBox
{
    const Query query(*this, region, strip);
    if (query.GetGroups().IsEmpty())
        return {};
    // With groups disabled, a region that touches the grid counts as full of material.
    return m_isEnabled ? query.GetMaterialBox(query.GetGroups()) : region.GetBounds();
}

template <class Group, class Nails>
auto qdvTNailGroupField2d<Group, Nails>::GetGroupMaterialBoxes(
    const qdvRegion& region, const qdvFieldInterleaving& strip) -> std::pair<AlignedBox, AlignedBox>
{
    const qdvRegion::OrientedBox orientedBox =
        region.GetOrientedBox().value_or(geom::OrientedBoxFromAlignedBox(region.GetBounds()));
    std::pair<AlignedBox, AlignedBox> boxes;
    const auto extend = [&](const AlignedBox& material)
    {
        boxes.first.Extend(material);
        if (material.IsValid())
            boxes.second.Extend(
                geom::ComputeOverlapBounds(geom::OrientedBoxFromAlignedBox(material), orientedBox).second);
    };

    const Query query(*this, region, strip);
    const qdvNailRect groups = query.GetGroups();
    if (!m_isEnabled && !groups.IsEmpty())
    {
        extend(region.GetBounds());
        return boxes;
    }
    // Each group is added on its own, since a joint box would also have corners without material,
    // which could enlarge the second result.
    for (std::int32_t b = groups.y0; b < groups.y1; ++b)
        for (std::int32_t a = groups.x0; a < groups.x1; ++a)
            extend(query.GetMaterialBox({a, a + 1, b, b + 1}));
    return boxes;
}

template <class Group, class Nails>
qdvNailRect qdvTNailGroupField2d<Group, Nails>::GetGroupMaterialRect(const qdvRegion& region)
{
    const Query query(*this, region);
    qdvNailRect nails = query.GetNails();
    // The rectangle of groups can reach beyond the region, so it only narrows the nails found
    // before.
    if (m_isEnabled)
        nails.Intersect(m_layout.GetNails(ShrinkGroups(query.GetGroups(),
            [&query](std::int32_t a, std::int32_t b) { return !query.GetMaterial(a, b).IsEmpty(); })));
    return nails;
}

template <class Group, class Nails>
qdvNailRect qdvTNailGroupField2d<Group, Nails>::ShrinkRectToMaterial(const qdvNailRect& nails, float height)
{
    if (!m_isEnabled)
        return nails;
    // Touching doesn't count as material, so a group whose highest nail is exactly at `height` is
    // left out.
    const Range<float> above{height, std::numeric_limits<float>::max()};
    qdvNailRect shrunk = m_layout.GetNails(ShrinkGroups(m_layout.FindGroups(nails),
        [&](std::int32_t a, std::int32_t b) { return !GetGroup(a, b).GetMaterial(above).IsEmpty(); }));
    shrunk.Intersect(nails);
    return shrunk;
}

// The member templates are defined in this source file, so another pair of group and nails needs
// its own line here.
template class qdvTNailGroupField2d<qdvNailGroup_FieldWorkpiece, qdvHeightField2d>;
template class qdvTNailGroupField2d<qdvNailGroup_Dexel, std::vector<qdvNail>>;
} // namespace Verifier
