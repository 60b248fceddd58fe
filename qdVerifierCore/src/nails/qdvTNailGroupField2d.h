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

/// What is known of neighbouring nails that can hold several intervals of material.
class qdvNailGroup_Dexel
{
public:
    using Nails = std::vector<qdvNail>;

    void Clear();

    /// Takes in nails that follow one another in a row.
    void Include(const Nails& nails, std::size_t first, std::int32_t count);

    /// Of a nail, from its lowest material to its highest; empty when it has none.
    static Range<float> GetExtent(const Nails& nails, std::size_t nail)
    {
        return nails[nail].empty() ? Range<float>{1, 0}
                                   : Range<float>{nails[nail].front().height, nails[nail].back().height};
    }

    /// Between which of these heights there can be material; touching it doesn't count.
    Range<float> GetMaterial(const Range<float>& heights) const;

private:
    std::vector<Range<float>> m_empty; ///< where none of the nails has material; sorted, without common points
};

/// What is known of neighbouring nails of a height field. Heights count from its base.
class qdvNailGroup_FieldWorkpiece
{
public:
    void Clear() { m_highest = std::numeric_limits<float>::lowest(); }

    /// Takes in nails that follow one another in a row.
    void Include(const qdvHeightField2d& field, std::size_t first, std::int32_t count);

    /// Of a nail; empty when it has no material.
    static Range<float> GetExtent(const qdvHeightField2d& field, std::size_t nail);

    /// Between which of these heights there can be material; touching it doesn't count.
    Range<float> GetMaterial(const Range<float>& heights) const
    {
        const float low = std::max(heights.first, 0.0f);
        return m_highest > low ? Range<float>{low, std::min(heights.last, m_highest)} : Range<float>{1, 0};
    }

private:
    float m_highest = 0;
};

/// Sums up the nails of one slice of a grid.
///
/// Whoever changes nails marks them afterwards, by row or by move. A group is summed up again when somebody asks for
/// it, also by several threads at once. Until they are marked, nails that only lost material leave the answers right.
///
/// Threads that cut strips of the grid may share the field when no group lies in two strips: then each looks at, marks
/// and sums up only its own groups. With the setting GroupsEnabled off everything counts as material.
template <class Group, class Nails>
class qdvTNailGroupField2d final : public qdvNailGroups
{
public:
    using Scaling = VerifierUtil::qdFieldCoordinateScaling;

    /// The nails must outlive the field.
    qdvTNailGroupField2d(const Nails& nails, const Scaling& x, const Scaling& y, const qdvFieldInterleaving& slice);

    const qdvNailGroupLayout& GetLayout() const { return m_layout; }

    void MarkNailsChanged(const qdvNailRect& nails);
    void MarkChanged(const AlignedBox& box, const qdvFieldInterleaving& strip = {}) override
    {
        MarkNailsChanged(FindNails(box, strip));
    }
    AlignedBox GetBounds() override;
    AlignedBox GetGroupMaterialBox(const qdvRegion& region, const qdvFieldInterleaving& strip = {}) override;
    std::pair<AlignedBox, AlignedBox> GetGroupMaterialBoxes(
        const qdvRegion& region, const qdvFieldInterleaving& strip = {}) override;

    /// The nails that hold the region's material.
    qdvNailRect GetGroupMaterialRect(const qdvRegion& region);

    /// The nails of a rectangle that reach above a height.
    qdvNailRect ShrinkRectToMaterial(const qdvNailRect& nails, float height);

private:
    struct Record
    {
        Group summary;
        std::atomic<bool> isChanged = true;
    };

    class Query;

    /// Between the outermost nails of a group, where they may have material; not valid when they have none.
    AlignedBox GetGroupBounds(std::int32_t a, std::int32_t b);
    AlignedBox MeasureRow(std::int32_t b);

    qdvNailRect FindNails(const AlignedBox& box, const qdvFieldInterleaving& strip) const;
    const Group& GetGroup(std::int32_t a, std::int32_t b);
    void Refresh(Record& record, std::int32_t a, std::int32_t b);

    /// Bounds the groups for which `hasMaterial` holds.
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
    bool m_hasAllRows;
    bool m_isEnabled;
    std::vector<Record> m_groups;
    std::vector<std::optional<AlignedBox>> m_rowBounds; ///< of the rows of groups, unless they have changed
    std::mutex m_refreshMutex;
};

using qdvHeightFieldNailGroups = qdvTNailGroupField2d<qdvNailGroup_FieldWorkpiece, qdvHeightField2d>;
using qdvDexelNailGroups = qdvTNailGroupField2d<qdvNailGroup_Dexel, std::vector<qdvNail>>;

extern template class qdvTNailGroupField2d<qdvNailGroup_FieldWorkpiece, qdvHeightField2d>;
extern template class qdvTNailGroupField2d<qdvNailGroup_Dexel, std::vector<qdvNail>>;
} // namespace Verifier
