#pragma once

#include "qdVerifierCore/src/nails/qdvNailGroup_Dexel.h"
#include "qdVerifierUtil/src/qdFieldCoordinateScaling.h"

#include <cstdint>

namespace Verifier
{
/// Sums up a single row of nails by groups of neighbours. One thread at a time works with it.
template <class Nails>
class qdvTNailGroupField1d
{
public:
    using Scaling = VerifierUtil::qdFieldCoordinateScaling;

    /// The nails must outlive the field.
    qdvTNailGroupField1d(const Nails& nails, const Scaling& axis);

    /// To be called after nails from `first` up to `end`, which isn't among them, have changed.
    void MarkNailsChanged(std::int32_t first, std::int32_t end);

    /// Whether it is certain that there is no material between two heights over a stretch of the axis.
    bool IsRangeFree(const Interval& stretch, const Interval& heights);

    std::int32_t GetGroupCount() const { return static_cast<std::int32_t>(m_groups.size()); }

    /// Between which heights the nails of a group and the next nail all have material.
    std::vector<Interval> GetFullIntervals(std::int32_t group) const;

private:
    struct Record
    {
        qdvNailGroup_Dexel summary;
        bool isChanged = true;
    };

    const Nails& m_nails;
    Scaling m_axis;
    std::int32_t m_groupSize;
    std::vector<Record> m_groups;
};

using qdvDexelRowNailGroups = qdvTNailGroupField1d<std::vector<qdvNail>>;
extern template class qdvTNailGroupField1d<std::vector<qdvNail>>;
} // namespace Verifier
