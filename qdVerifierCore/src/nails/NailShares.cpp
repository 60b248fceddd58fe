/*
 * Works out once, in the constructor, how many spacings of the stock belong to a grid line, and
 * later turns these shares back into ranges.
 */
#include "qdVerifierCore/src/nails/NailShares.h"

#include "qdVerifierCore/src/nails/GridRows.h"

#include <algorithm>

namespace Verifier
{
namespace
{
NailShares::Lines Divide(const NailShares::Scaling& axis, float low, float high)
{
    NailShares::Lines shares(axis.count);
    const auto [first, last] = SI::FindLines(axis, {low, high});
    if (first > last)
        return shares;
    std::fill(shares.begin() + first, shares.begin() + last + 1, 1.0f);
    const float start = std::max(low, axis.start);
    const float end = std::min(high, axis.start + axis.length);
    // A full line has half a spacing on either side; the outer half is swapped for the distance to
    // the face. With spacing 2 and a face 0.5 before the line, the share is 1 + 0.25 - 0.5 = 0.75.
    // A single line gets both corrections.
    shares[first] += (axis.GetLine(first) - start) / axis.spacing - 0.5f;
    shares[last] += (end - axis.GetLine(last)) / axis.spacing - 0.5f;
    return shares;
}
} // namespace

NailShares::NailShares(const std::array<Scaling, 3>& axes, const geom::TAlignedBox3<float>& space)
    : m_axes(axes), m_space(space)
{
    for (int i = 0; i < 3; ++i)
        m_lines[i] = Divide(axes[i], space.min[i], space.max[i]);
}

std::pair<float, float> NailShares::GetReach(std::uint32_t axis, std::int32_t line) const
{
    const Lines& lines = m_lines[axis];
    const Scaling& scaling = m_axes[axis];
    const bool isFirst = line == 0 || lines[line - 1] == 0;
    const bool isLast = line + 1 == scaling.count || lines[line + 1] == 0;
    const float place = scaling.GetLine(line);
    return {isFirst ? m_space.min[axis] : place - scaling.spacing / 2,
        isLast ? m_space.max[axis] : place + scaling.spacing / 2};
}
} // namespace Verifier
