#pragma once

#include "qdVerifierCore/src/nails/qdvNail.h"
#include "qdVerifierCore/src/nails/qdvNailGroupLayout.h"
#include "qdVerifierCore/src/nails/qdvNailGroups.h"
#include "qdverifiermath/Range.h"

#include <atomic>
#include <cstddef>
#include <limits>
#include <mutex>
#include <optional>
#include <utility>
#include <vector>

namespace Verifier
{
class qdvHeightField2d;

/// A summary of neighbouring nails that can have several intervals of material.
class qdvNailGroup_Dexel
{
public:
    using Nails = std::vector<qdvNail>;

    void Clear();

    /// Adds successive nails of a row.
    void Include(const Nails& nails, std::size_t first, std::int32_t count);

    /// The range from a nail's lowest to its highest point; empty if it has no material.
    static Range<float> GetExtent(const Nails& nails, std::size_t nail)
    {
        return nails[nail].empty() ? Range<float>{1, 0}
                                   : Range<float>{nails[nail].front().height, nails[nail].back().height};
    }

    /// The part of a range of heights in which there can be material. Material that only touches the range doesn't
    /// count.
    Range<float> GetMaterial(const Range<float>& heights) const;

private:
    std::vector<Range<float>> m_empty; ///< ranges where none of the nails has material; sorted, not touching each other
};

/// A summary of neighbouring nails of a height field. Heights are measured from its base.
class qdvNailGroup_FieldWorkpiece
{
public:
    void Clear() { m_highest = std::numeric_limits<float>::lowest(); }

    /// Adds successive nails of a row.
    void Include(const qdvHeightField2d& field, std::size_t first, std::int32_t count);

    /// The range from the base to the nail's height; empty if it has no material.
    static Range<float> GetExtent(const qdvHeightField2d& field, std::size_t nail);

    /// The part of a range of heights in which there can be material. Material that only touches the range doesn't
    /// count.
    Range<float> GetMaterial(const Range<float>& heights) const
    {
        const float low = std::max(heights.first, 0.0f);
        return m_highest > low ? Range<float>{low, std::min(heights.last, m_highest)} : Range<float>{1, 0};
    }

private:
    float m_highest = 0;
};

/// Summaries of all groups in a grid.
///
/// After nails have changed, call `MarkChanged`. A group is summed up again when it is next asked for, also by several
/// threads at once. Nails that only lose material may be marked later: the answers stay on the safe side.
///
/// Threads that cut different strips of the grid may share the object if no group belongs to two strips. If the setting
/// `GroupsEnabled` is off, everything counts as material.
template <class Group, class Nails>
class qdvTNailGroupField2d final : public qdvNailGroups
{
public:
    using Scaling = VerifierUtil::qdFieldCoordinateScaling;

    /// `nails` must outlive this object.
    qdvTNailGroupField2d(const Nails& nails, const Scaling& x, const Scaling& y);

    const qdvNailGroupLayout& GetLayout() const override { return m_layout; }

    void MarkNailsChanged(const qdvNailRect& nails);
    void MarkChanged(const AlignedBox& box, const qdvFieldInterleaving& strip = {}) override
    {
        MarkNailsChanged(FindNails(box, strip));
    }
    AlignedBox GetBounds(const qdvFieldInterleaving& strip = {}) override;
    AlignedBox GetGroupMaterialBox(const qdvRegion& region, const qdvFieldInterleaving& strip = {}) override;
    std::pair<AlignedBox, AlignedBox> GetGroupMaterialBoxes(
        const qdvRegion& region, const qdvFieldInterleaving& strip = {}) override;

    /// A rectangle of nails with all material of the region.
    qdvNailRect GetGroupMaterialRect(const qdvRegion& region);

    /// The smallest rectangle of groups with all nails that are higher than `height`.
    qdvNailRect ShrinkRectToMaterial(const qdvNailRect& nails, float height);

private:
    struct Record
    {
        Group summary;
        std::atomic<bool> isChanged = true;
    };

    class Query;

    /// The box from the first to the last nail of a group, between the heights where they may have material; invalid if
    /// they have none.
    AlignedBox GetGroupBounds(std::int32_t a, std::int32_t b);
    AlignedBox MeasureRow(std::int32_t b);

    qdvNailRect FindNails(const AlignedBox& box, const qdvFieldInterleaving& strip) const;
    const Group& GetGroup(std::int32_t a, std::int32_t b);
    void Refresh(Record& record, std::int32_t a, std::int32_t b);

    /// The smallest rectangle that contains all groups for which `hasMaterial` returns true.
    template <class HasMaterial>
    static qdvNailRect ShrinkGroups(const qdvNailRect& groups, const HasMaterial& hasMaterial)
    {
        qdvNailRect shrunk;
        groups.ForEach(
            [&](std::int32_t a, std::int32_t b)
            {
                if (hasMaterial(a, b))
                    shrunk.Extend({a, a + 1, b, b + 1});
            });
        return shrunk;
    }

    const Nails& m_nails;
    qdvNailGroupLayout m_layout;
    bool m_isEnabled;
    std::vector<Record> m_groups;
    /// Exact bounds of each row of groups; empty if it has changed since.
    std::vector<std::optional<AlignedBox>> m_rowBounds;
    std::mutex m_refreshMutex;
};

using qdvHeightFieldNailGroups = qdvTNailGroupField2d<qdvNailGroup_FieldWorkpiece, qdvHeightField2d>;
using qdvDexelNailGroups = qdvTNailGroupField2d<qdvNailGroup_Dexel, std::vector<qdvNail>>;

extern template class qdvTNailGroupField2d<qdvNailGroup_FieldWorkpiece, qdvHeightField2d>;
extern template class qdvTNailGroupField2d<qdvNailGroup_Dexel, std::vector<qdvNail>>;
} // namespace Verifier
