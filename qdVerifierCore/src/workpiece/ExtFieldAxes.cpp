#include "qdVerifierCore/src/workpiece/ExtFieldAxes.h"

#include "foundation/Require.h"
#include "qdVerifierCore/src/workpiece/qdvWorkpiece.h"
#include "settings/qdDebugSettings.h"

#include <algorithm>

namespace Verifier
{
namespace
{
using Scaling = VerifierUtil::qdFieldCoordinateScaling;

constexpr float kMargin = 0.143497f; ///< distance of the outermost nails from the box, as a share of the precision
constexpr float kInside = 0.005f;    ///< in nail distances: more than nails stand beside their grid lines

struct Stretch
{
    float start;
    float length;
    float precision;
};

Stretch AddMargins(const Stretch& side)
{
    return {side.start - kMargin * side.precision, side.length + 2 * kMargin * side.precision, side.precision};
}

Scaling Divide(const Stretch& stretch, std::int32_t count)
{
    return {count, stretch.length / static_cast<float>(count - 1), stretch.length, stretch.start};
}

/// An axis with an odd number of nails, so that one stands in the middle.
Scaling MakeAxisWithCentralNail(const Stretch& side)
{
    const std::int32_t count = std::max(2, NailCount(side.length, side.precision) - 1) | 1;
    return Divide(AddMargins(side), count);
}

/// An axis with nails just inside both ends of the box, and one more outside each end.
Scaling SnapToBorders(const Stretch& side)
{
    const std::int32_t count = NailCount(side.length, side.precision);
    const float spacing = side.length / (static_cast<float>(count - 1) + 2 * kInside);
    return {count + 2, spacing, static_cast<float>(count + 1) * spacing, side.start - (1 - kInside) * spacing};
}

/// Widens the distance between nails along the longest side of long thin stocks, if the setting
/// `CoarseFactorTubeWorkpiece` asks for it.
void CoarsenLongestOfTube(std::array<Stretch, 3>& stretches)
{
    const float factor = qdDebugSettings::GetCoarseFactorTubeWorkpiece();
    const auto [shortest, longest] = std::minmax({stretches[0].length, stretches[1].length, stretches[2].length});
    if (factor > 1 && 2 * shortest < longest)
        std::ranges::find(stretches, longest, &Stretch::length)->precision *= factor;
}
} // namespace

bool IsTooThin(const cadcam::qdTPoint3d<float>& size)
{
    constexpr float kThinnest = 0.0001f;
    const auto [smallest, largest] = std::minmax({size.x, size.y, size.z});
    return !(smallest / largest >= kThinnest);
}

std::optional<Scaling> FindAxisWithRoom(const Range<float>& stock, const Range<float>& space, float precision)
{
    const float low = std::max(stock.first, space.first);
    const float high = std::min(stock.last, space.last);
    if (!(high > low + precision / 2) || (low == space.first && high == space.last))
        return std::nullopt;
    const float spacing = (high - low) / std::round((high - low) / precision);
    const auto countLines = [spacing](float way) // up to the first one outside, where no material may be added
    { return NailCount(way + (1 + kInside) * spacing, spacing); };
    const float inside = low + spacing / 2;
    const float start = inside - static_cast<float>(countLines(inside - space.first) - 1) * spacing;
    const std::int32_t count = countLines(space.last - start);
    return Scaling{count, spacing, static_cast<float>(count - 1) * spacing, start};
}

std::array<Scaling, 3> MakeExtFieldAxes(
    const geom::TAlignedBox3<float>& box, float precision, bool snapToBorder, const geom::TAlignedBox3<float>& stock)
{
    const auto extents = box.GetSize();
    misc::Require(!IsTooThin(extents), "Verifier::qdvExtFieldWorkpiece::InitializeSaveWorld: Too thin stock!");

    std::array<Stretch, 3> sides;
    for (int axis = 0; axis < 3; ++axis)
        sides[axis] = {box.min[axis], extents[axis], std::min(precision, extents[axis] / 2)};

    std::array<Scaling, 3> axes;
    if (qdDebugSettings::GetHasCentralNail())
        std::ranges::transform(sides, axes.begin(), MakeAxisWithCentralNail);
    else if (snapToBorder)
        std::ranges::transform(sides, axes.begin(), SnapToBorders);
    else
    {
        std::ranges::transform(sides, sides.begin(), AddMargins);
        CoarsenLongestOfTube(sides);
        for (int i = 0; i < 3; ++i)
            axes[i] = FindAxisWithRoom({stock.min[i], stock.max[i]}, {box.min[i], box.max[i]}, sides[i].precision)
                          .value_or(Divide(sides[i], NailCount(sides[i].length, sides[i].precision)));
    }
    return axes;
}
} // namespace Verifier
