/*
 * Answers questions about regions from summaries of groups of nails, for height fields as well as
 * for nails with several intervals. A Query finds the nails and groups under a region, and
 * GetGroup brings a summary up to date when it is first needed after a change. Each group's
 * material is then clipped to the region before the answers are merged. With groups switched off,
 * a region that touches nails is treated as if it were full of material, so callers skip nothing.
 */
#include "qdVerifierCore/src/workpiece/qdvTNailGroupField2d.h"

#include "qdVerifierGeom/OrientedBoxColumnExtent.h"
#include "settings/qdDebugSettings.h"

#include <limits>

namespace Verifier
{
/// Finds the material of a region group by group.
template <class Group, class Nails>
class qdvTNailGroupField2d<Group, Nails>::Query
{
public:
    // Keeps a reference to the region's bounds, so the region must outlive the query. An empty
    // region gets no nails and thus no groups.
    Query(qdvTNailGroupField2d& field, const qdvRegion& region)
        : m_field(field),
          m_bounds(region.GetBounds()),
          m_nails(region.IsEmpty() ? qdvNailRect() : field.m_layout.FindNails(m_bounds))
    {
        if (region.GetOrientedBox())
            m_columnExtent.emplace(*region.GetOrientedBox());
    }

    const qdvNailRect& GetNails() const { return m_nails; }
    qdvNailRect GetGroups() const { return m_field.m_layout.FindGroups(m_nails); }

    /// Not valid when the group has none.
    AlignedBox GetMaterial(std::int32_t a, std::int32_t b) const
    {
        const Group& group = m_field.GetGroup(a, b);
        Interval heights{m_bounds.min.z, m_bounds.max.z};
        Interval material = group.GetMaterial(heights);
        // Leaves before the costlier work across the nails when the summary has nothing between
        // the region's lowest and highest point.
        if (material.IsEmpty())
            return {};

        // A group at the edge of the region sticks out of it, so only the nails they share count,
        // and their stretch is then cut to the region's bounds.
        qdvNailRect nails = m_field.m_layout.GetNailsOfGroup(a, b);
        nails.Intersect(m_nails);
        Interval x = m_field.m_layout.GetStretchX(nails);
        Interval y = m_field.m_layout.GetStretchY(nails);
        x.Intersect({m_bounds.min.x, m_bounds.max.x});
        y.Intersect({m_bounds.min.y, m_bounds.max.y});
        if (x.IsEmpty() || y.IsEmpty())
            return {};
        if (m_columnExtent)
        {
            // A tilted region fills only part of its bounds above a given group. If the bounds go
            // from 0 to 100 but the box passes this group between 40 and 55, material from 0 to 30
            // no longer counts. The summary is therefore asked again with the narrower heights.
            heights.Intersect(m_columnExtent->GetHeights(x, y));
            material = heights.IsEmpty() ? heights : group.GetMaterial(heights);
            if (material.IsEmpty())
                return {};
        }
        return {{x.start, y.start, material.start}, {x.end, y.end, material.end}};
    }

private:
    qdvTNailGroupField2d& m_field;
    const AlignedBox& m_bounds;
    qdvNailRect m_nails;
    std::optional<geom::OrientedBoxColumnExtent> m_columnExtent;
};

template <class Group, class Nails>
qdvTNailGroupField2d<Group, Nails>::qdvTNailGroupField2d(
    const Nails& nails, const Scaling& x, const Scaling& y, const qdvFieldInterleaving& slice)
    : m_nails(nails),
      m_layout(x, y, slice, qdDebugSettings::GetGroupSize()),
      m_isEnabled(qdDebugSettings::GetGroupsEnabled()),
      m_groups(m_layout.GetGroupCount())
{
}

// Nails have to be changed before they are marked: the release store makes those changes visible
// to a thread that sees the mark in GetGroup.
template <class Group, class Nails>
void qdvTNailGroupField2d<Group, Nails>::MarkNailsChanged(const qdvNailRect& nails)
{
    const qdvNailRect groups = m_layout.FindGroups(nails);
    for (std::int32_t b = groups.y0; b < groups.y1; ++b)
        for (std::int32_t a = groups.x0; a < groups.x1; ++a)
            m_groups[m_layout.GetGroupIndex(a, b)].isChanged.store(true, std::memory_order_release);
}

template <class Group, class Nails>
const Group& qdvTNailGroupField2d<Group, Nails>::GetGroup(std::int32_t a, std::int32_t b)
{
    Record& record = m_groups[m_layout.GetGroupIndex(a, b)];
    // The first look at the flag takes no lock, so groups that are up to date cost little. One
    // mutex serves all groups, so refreshes run one at a time.
    if (record.isChanged)
    {
        const std::lock_guard lock(m_refreshMutex);
        if (record.isChanged) // no other thread was faster
            Refresh(record, a, b);
    }
    return record.summary;
}

template <class Group, class Nails>
void qdvTNailGroupField2d<Group, Nails>::Refresh(Record& record, std::int32_t a, std::int32_t b)
{
    const qdvNailRect nails = m_layout.GetNailsOfGroup(a, b);
    record.summary.Clear();
    for (std::int32_t row = nails.y0; row < nails.y1; ++row)
        record.summary.Include(m_nails, m_layout.GetNailIndex(nails.x0, row), nails.x1 - nails.x0);
    // Cleared last, because a thread that finds the flag false reads the summary without the lock
    // and must find it complete.
    record.isChanged = false;
}

// True means that no group has material within the region. False is less exact: the summary covers
// the whole group, so the material may belong to a nail outside the region.
template <class Group, class Nails>
bool qdvTNailGroupField2d<Group, Nails>::IsBoxFree(const qdvRegion& region)
{
    const Query query(*this, region);
    const qdvNailRect groups = query.GetGroups();
    if (groups.IsEmpty())
        return true;
    // Without summaries the careful answer is that there may be material.
    if (!m_isEnabled)
        return false;
    for (std::int32_t b = groups.y0; b < groups.y1; ++b)
        for (std::int32_t a = groups.x0; a < groups.x1; ++a)
            if (query.GetMaterial(a, b).IsValid())
                return false;
    return true;
}

template <class Group, class Nails>
auto qdvTNailGroupField2d<Group, Nails>::GetGroupMaterialBox(const qdvRegion& region) -> AlignedBox
{
    const Query query(*this, region);
    const qdvNailRect groups = query.GetGroups();
    if (groups.IsEmpty())
        return {};
    if (!m_isEnabled)
        return region.GetBounds();
    AlignedBox material;
    for (std::int32_t b = groups.y0; b < groups.y1; ++b)
        for (std::int32_t a = groups.x0; a < groups.x1; ++a)
            material.Extend(query.GetMaterial(a, b));
    return material;
}

template <class Group, class Nails>
auto qdvTNailGroupField2d<Group, Nails>::GetGroupMaterialBoxes(const qdvRegion& region)
    -> std::pair<AlignedBox, AlignedBox>
{
    // An aligned region gets an oriented box made from its bounds, so the second result has a
    // frame in either case.
    const qdvRegion::OrientedBox orientedBox =
        region.GetOrientedBox().value_or(geom::OrientedBoxFromAlignedBox(region.GetBounds()));
    std::pair<AlignedBox, AlignedBox> boxes;
    const auto extend = [&](const AlignedBox& material)
    {
        boxes.first.Extend(material);
        // Each group is measured in the region's frame on its own. Turning the merged box instead
        // would include its empty corners and give looser bounds.
        if (material.IsValid())
            boxes.second.Extend(
                geom::ComputeOverlapBounds(geom::OrientedBoxFromAlignedBox(material), orientedBox).second);
    };

    const Query query(*this, region);
    const qdvNailRect groups = query.GetGroups();
    if (!m_isEnabled && !groups.IsEmpty())
    {
        extend(region.GetBounds());
        return boxes;
    }
    for (std::int32_t b = groups.y0; b < groups.y1; ++b)
        for (std::int32_t a = groups.x0; a < groups.x1; ++a)
            extend(query.GetMaterial(a, b));
    return boxes;
}

// Peels free rows and columns off the rim of the rectangle, whose upper limits are exclusive. If
// only groups (2, 1) and (3, 2) of 5 by 4 have material, columns 2 to 4 and rows 1 to 3 remain.
// Free groups further inside stay in the result.
template <class Group, class Nails>
template <class HasMaterial>
qdvNailRect qdvTNailGroupField2d<Group, Nails>::ShrinkGroups(qdvNailRect groups, const HasMaterial& hasMaterial)
{
    const auto isRowFree = [&](std::int32_t b)
    {
        for (std::int32_t a = groups.x0; a < groups.x1; ++a)
            if (hasMaterial(a, b))
                return false;
        return true;
    };
    // Sees the rectangle as already shrunk, so only the rows that are left are checked.
    const auto isColumnFree = [&](std::int32_t a)
    {
        for (std::int32_t b = groups.y0; b < groups.y1; ++b)
            if (hasMaterial(a, b))
                return false;
        return true;
    };
    // The check for emptiness must come first, or the test would ask for a row beyond the
    // rectangle once all are gone.
    while (!groups.IsEmpty() && isRowFree(groups.y0))
        ++groups.y0;
    while (!groups.IsEmpty() && isRowFree(groups.y1 - 1))
        --groups.y1;
    while (!groups.IsEmpty() && isColumnFree(groups.x0))
        ++groups.x0;
    while (!groups.IsEmpty() && isColumnFree(groups.x1 - 1))
        --groups.x1;
    return groups.IsEmpty() ? qdvNailRect() : groups;
}

template <class Group, class Nails>
qdvNailRect qdvTNailGroupField2d<Group, Nails>::GetGroupMaterialRect(const qdvRegion& region)
{
    const Query query(*this, region);
    qdvNailRect nails = query.GetNails();
    // Whole groups turned back into nails can reach past the region, hence the intersection with
    // its own nails.
    if (m_isEnabled)
        nails.Intersect(m_layout.GetNails(ShrinkGroups(query.GetGroups(),
            [&query](std::int32_t a, std::int32_t b) { return query.GetMaterial(a, b).IsValid(); })));
    return nails;
}

template <class Group, class Nails>
qdvNailRect qdvTNailGroupField2d<Group, Nails>::ShrinkRectToMaterial(const qdvNailRect& nails, float height)
{
    if (!m_isEnabled)
        return nails;
    // Has no upper limit, so a group counts as soon as its summary shows material anywhere above
    // the height.
    const Interval above{height, std::numeric_limits<float>::max()};
    qdvNailRect shrunk = m_layout.GetNails(ShrinkGroups(m_layout.FindGroups(nails),
        [&](std::int32_t a, std::int32_t b) { return !GetGroup(a, b).GetMaterial(above).IsEmpty(); }));
    shrunk.Intersect(nails);
    return shrunk;
}

// The member functions are defined in this source file, so another pair of group and nails needs
// its own instantiation here to link.
template class qdvTNailGroupField2d<qdvNailGroup_FieldWorkpiece, qdvHeightField2d>;
template class qdvTNailGroupField2d<qdvNailGroup_Dexel, std::vector<qdvNail>>;
} // namespace Verifier
