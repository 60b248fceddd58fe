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
    const float rounding = axis.spacing * 1e-3f; // of nails on the faces
    const auto [first, last] = SI::FindLines(axis, 1 / axis.spacing, {low - rounding, high + rounding});
    if (first > last)
        return shares;
    std::fill(shares.begin() + first, shares.begin() + last + 1, 1.0f);
    const float start = std::max(low, axis.start);
    const float end = std::min(high, axis.start + axis.length);
    shares[first] += (axis.GetCoordinate(first) - start) / axis.spacing - 0.5f;
    shares[last] += (end - axis.GetCoordinate(last)) / axis.spacing - 0.5f;
    return shares;
}
} // namespace

NailShares::NailShares(const std::array<Scaling, 3>& axes, const geom::TAlignedBox3<float>& space)
{
    for (int i = 0; i < 3; ++i)
        m_lines[i] = Divide(axes[i], space.min[i], space.max[i]);
}
} // namespace Verifier
