#pragma once

#include "qdVerifierCore/src/nails/qdvNail.h"

#include <functional>
#include <utility>

namespace Verifier
{
struct qdvNailSetParameters;
}

/// Changes of one nail. The two data records of a cut describe the surface that it leaves at its lower and upper end;
/// the operations may adjust them. One thread at a time works on a nail.
namespace Verifier::NailOps
{
/// The points [first, last) of a nail.
using Range = std::pair<qdvNail::iterator, qdvNail::iterator>;
using RangeObserver = std::function<void(Range)>;

/// What a removal does to the points of a nail: it takes those from the first to before the last. But an exit that
/// comes first goes down to the cut's lower end instead, and an entry that comes last goes up to its upper end. Within
/// one stretch of material two new points split it.
struct Removal
{
    std::uint32_t first = 0;
    std::uint32_t last = 0;
    std::pair<float, float> heights; ///< of the cut's ends

    bool LeavesLowerSurface() const { return first % 2; } ///< under the cut, looking up
    bool LeavesUpperSurface() const { return last % 2; }
    bool IsNothing() const { return first == last && !LeavesUpperSurface(); }
    bool IsSplit() const { return first == last && LeavesUpperSurface(); }
};

/// An end that comes this near to a point takes it along. Slightly reversed heights count as equal.
inline Removal FindRemoval(const qdvNail& nail, float low, float high, float tolerance)
{
    if (!(low < high))
    {
        constexpr float kReversedByRounding = 0.0001f;
        if (!(low - high < kReversedByRounding))
            return {};
        high = low;
    }
    const qdvSurfaceElement* const points = nail.begin();
    const auto count = static_cast<std::uint32_t>(nail.size() & ~std::size_t(1)); // damaged files may lack an exit
    std::uint32_t first = 0;
    while (first < count && !(low < points[first].height)) // most nails have two points
        ++first;
    std::uint32_t last = first;
    while (last < count && points[last].height < high)
        ++last;
    if (first % 2)
    {
        const float entry = points[first - 1].height;
        if (!(entry < high))
            return {};
        first -= low - entry <= tolerance;
    }
    if (last % 2)
        last += points[last].height - high <= tolerance;
    return {first, last, {low, high}};
}

/// Removes the material between two heights. Returns whether the nail changed.
bool Subtract(qdvNail& nail, float low, float high, qdvVertexData& lowData, qdvVertexData& highData,
    const qdvNailSetParameters& parameters);

/// Lets the normal at the upper or lower end of a cut point out of the material that stays; false when it points into
/// it.
bool AlignNormal(qdvVertexData& data, bool isUpper);

/// Does what was found for the nail and isn't nothing. Only the data of surfaces that it leaves count. Their normals are
/// aligned.
void Remove(qdvNail& nail, const Removal& removal, qdvVertexData& lowData, qdvVertexData& highData,
    const qdvNailSetParameters& parameters);

/// Fills the nail between two heights. The observer sees the points that are about to change.
bool Add(qdvNail& nail, float low, float high, qdvVertexData& lowData, qdvVertexData& highData,
    const qdvNailSetParameters& parameters, const RangeObserver& observer = {});

/// Reports what `Subtract` would take and changes nothing.
bool ReportSubtract(qdvNail& nail, float low, float high, qdvVertexData& lowData, qdvVertexData& highData,
    const qdvNailSetParameters& parameters, const RangeObserver& observer = {});

/// A removal that belongs to no move.
bool SubtractDefault(qdvNail& nail, float low, float high);

/// Cuts away what lies outside two heights.
void ClipNailPoints(qdvNail& nail, float minimum, float maximum);

bool IsInsideMaterial(const qdvNail& nail, float height);

void FlipNormal(qdvSurfaceElement& point);
inline bool HasDownwardNormal(const qdvSurfaceElement& point)
{
    return point.data.normal.z < 0;
}
} // namespace Verifier::NailOps
