#pragma once

#include "qdVerifierCore/src/nails/qdvNailGroupLayout.h"
#include "qdVerifierCore/src/nails/qdvNailGroup_Dexel.h"
#include "qdVerifierCore/src/nails/qdvNailGroup_FieldWorkpiece.h"
#include "qdVerifierCore/src/nails/qdvNailGroups.h"

#include <atomic>
#include <mutex>
#include <optional>
#include <utility>
#include <vector>

namespace Verifier
{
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
    bool IsBoxFree(const qdvRegion& region, const qdvFieldInterleaving& strip = {}) override;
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
    static qdvNailRect ShrinkGroups(qdvNailRect groups, const HasMaterial& hasMaterial);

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
