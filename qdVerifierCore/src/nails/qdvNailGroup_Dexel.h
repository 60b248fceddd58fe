#pragma once

#include "qdVerifierCore/src/nails/qdvNail.h"
#include "qdverifiermath/Interval.h"

#include <cstddef>

namespace Verifier
{
/// What is known of neighbouring nails that can hold several intervals of material.
class qdvNailGroup_Dexel
{
public:
    using Nails = std::vector<qdvNail>;

    void Clear();

    /// Takes in nails that follow one another in a row.
    void Include(const Nails& nails, std::size_t first, std::int32_t count);

    /// Of a nail, from its lowest material to its highest; empty when it has none.
    static Interval GetExtent(const Nails& nails, std::size_t nail)
    {
        return nails[nail].empty() ? Interval{1, 0} : Interval{nails[nail].front().height, nails[nail].back().height};
    }

    /// Between which of these heights there can be material; touching it doesn't count.
    Interval GetMaterial(const Interval& heights) const;

private:
    std::vector<Interval> m_empty; ///< where none of the nails has material; sorted, without common points
};
} // namespace Verifier
