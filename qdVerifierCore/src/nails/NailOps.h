#pragma once

#include "qdVerifierCore/src/nails/qdvNail.h"
#include "qdVerifierCore/src/nails/qdvNailSetParameters.h"

#include <algorithm>
#include <cmath>
#include <utility>

/// Operations that change one nail. `lowData` and `highData` describe the surface that a cut leaves at its lower and
/// its upper end; the operations may adjust them. Only one thread at a time may work on a nail.
namespace Verifier::NailOps
{
/// What happens to a nail's points when the interval `heights` is removed. Points at even positions begin an interval
/// of material, those at odd positions end it.
///
/// The points from `first` up to `last` (without it) are affected. They are deleted, with two exceptions: if `first`
/// ends an interval, this point moves down to the lower end of the cut, and if the point before `last` begins one, it
/// moves up to the upper end. If `first == last` lies within an interval, two new points split it.
struct Removal
{
    std::uint32_t first = 0;
    std::uint32_t last = 0;
    std::pair<float, float> heights; ///< lower and upper end of the cut

    /// Material stays under the cut, with a surface that looks up.
    bool LeavesLowerSurface() const { return first % 2; }
    bool LeavesUpperSurface() const { return last % 2; }
    bool IsNothing() const { return first == last && !LeavesUpperSurface(); }
    bool IsSplit() const { return first == last && LeavesUpperSurface(); }
};

/// Error of a coordinate after transformations and files, as a share of the largest one.
constexpr float kCoordinateError = 1e-5f;

/// Heights that are closer than this count as equal. It covers rounding errors at the stock's position, and is at least
/// a thousandth of the distance between nails.
constexpr float GetTolerance(float largestCoordinate, float spacing)
{
    return std::max(kCoordinateError * largestCoordinate, 0.001f * spacing);
}

/// Whether material between two heights is so thin that it is removed, too. The limit is a little above the tolerance:
/// a wall that was programmed exactly as thick as the tolerance must disappear from all nails, however their heights
/// were rounded.
constexpr bool IsNothingBetween(float low, float high, float tolerance)
{
    constexpr float kWithRounding = 1.02f;
    return high - low <= kWithRounding * tolerance;
}

constexpr float kReversedByRounding = 0.0001f; ///< if `low` is above `high` by less than this, both count as equal

/// Finds what removing the interval from `low` to `high` does to a nail. Material between an end of the cut and a point
/// disappears, too, if it is no thicker than the tolerance. A tool that returns to a surface that it has cut before
/// removes nothing, however the heights were rounded.
inline __attribute__((always_inline)) Removal FindRemoval(const qdvNail& nail, float low, float high, float tolerance)
{
    if (!(low < high))
    {
        if (!(low - high < kReversedByRounding))
            return {};
        high = low;
    }
    constexpr float kSame = 0.05f; ///< as a share of the tolerance
    const float lowest = low + kSame * tolerance;
    const float highest = high - kSame * tolerance;
    const qdvSurfaceElement* const points = nail.begin();
    const auto count = static_cast<std::uint32_t>(nail.size() & ~std::size_t(1)); // damaged files may lack an exit
    std::uint32_t first = 0;
    constexpr std::uint32_t kFew = 8; // nails through many ribs have hundreds of points, and most cuts lie above them
    if (count > kFew && !(lowest < points[count - 2].height))
        first = count - 1;
    while (first < count && !(lowest < points[first].height))
        ++first;
    std::uint32_t last = first;
    while (last < count && points[last].height < highest)
        ++last;
    if (first % 2)
    {
        const float entry = points[first - 1].height;
        if (!(entry < high))
            return {};
        first -= IsNothingBetween(entry, low, tolerance);
    }
    if (last % 2)
        last += IsNothingBetween(high, points[last].height, tolerance);
    return {first, last, {low, high}};
}

/// Whether a layer is thinner than `thickness`, measured at right angles to its surface. `length` is its extent along
/// the nail, and `slope` the part of the surface's unit normal along the nail.
inline bool IsFilm(float length, float slope, float thickness)
{
    constexpr float kLongest = 30; // limit for nails that run nearly parallel to the surface
    return length <= kLongest * thickness && length * std::abs(slope) <= thickness;
}

/// Extends a removal to films above and below it that are no thicker than the error of the cut's surface (`deviation`).
/// A film has nearly parallel sides; a tapering edge stays.
inline void TakeFilms(
    const qdvNail& nail, const qdvVertexData& lowData, const qdvVertexData& highData, float deviation, Removal& removal)
{
    constexpr float kParallel = -0.9f; // the cosine between the sides
    const auto isFilm = [&](const qdvSurfaceElement& end, float height, const qdvVertexData& cut)
    {
        return IsFilm(std::abs(end.height - height), cut.normal.z, deviation) &&
               Dot(end.data.normal, cut.normal) < kParallel;
    };
    auto& [first, last, heights] = removal;
    if (removal.LeavesUpperSurface() && isFilm(nail[last], heights.second, highData))
        heights.second = nail[last++].height;
    if (removal.LeavesLowerSurface() && isFilm(nail[first - 1], heights.first, lowData))
        heights.first = nail[--first].height;
}

/// Removes the material between two heights. Returns whether the nail changed.
bool Subtract(qdvNail& nail, float low, float high, qdvVertexData& lowData, qdvVertexData& highData,
    const qdvNailSetParameters& parameters);

/// The least cosine of the angle between the old and the new normal for which a point still belongs to its old move. It
/// is `usual`, except on floors, which are exactly at right angles to the nail. Rows that a ball mill has cut there
/// before have nearly the same height, but aren't part of the floor.
constexpr float GetLeastCosine(float slope, float usual)
{
    constexpr float kOfFloors = 0.9999995f;
    return slope == 1 || slope == -1 ? kOfFloors : usual;
}

/// Decides whether a point that a cut hardly moves still belongs to its old move. If so, it gets only the normal of the
/// new one.
bool KeepMove(qdvVertexData& point, const qdvVertexData& cut, float keepCosine);

/// Does any removal that `FindRemoval` has found, and reports the changes to the callbacks.
void RemoveAnything(qdvNail& nail, const Removal& removal, qdvVertexData& lowData, qdvVertexData& highData,
    const qdvNailSetParameters& parameters);

/// Makes sure that a normal points out of the remaining material: `upwards` is 1 or -1. Returns false if it points into
/// it.
inline bool AlignNormal(qdvVertexData& data, float upwards)
{
    constexpr float kFlat = 1e-6f;
    constexpr float kSmallestSlope = 1e-5f;
    float& slope = data.normal.z;
    if (std::abs(slope) <= kFlat)
        slope = upwards * kSmallestSlope;
    return slope * upwards > 0;
}

/// The same for the surfaces that a removal leaves.
inline bool AlignNormals(const Removal& removal, qdvVertexData& lowData, qdvVertexData& highData)
{
    return (!removal.LeavesLowerSurface() || AlignNormal(lowData, 1)) &&
           (!removal.LeavesUpperSurface() || AlignNormal(highData, -1));
}

/// Moves the end of an interval of material to the end of a cut, and gives it the cut's data.
inline void MoveEnd(
    qdvSurfaceElement& point, float height, const qdvVertexData& data, const qdvNailSetParameters& parameters)
{
    const bool isFilm = IsFilm(std::abs(point.height - height), data.normal.z, parameters.keepDistance);
    point.height = height;
    if (isFilm && KeepMove(point.data, data, parameters.keepCosine))
        return;
    const std::int32_t chunkId = point.data.chunkId;
    point.data = data;
    point.data.chunkId = chunkId;
}

/// Does a removal that `FindRemoval` has found for this nail and that isn't nothing. The normals must have been
/// aligned. `lowData` or `highData` doesn't matter where the removal leaves no surface.
inline void Remove(qdvNail& nail, const Removal& removal, qdvVertexData& lowData, qdvVertexData& highData,
    const qdvNailSetParameters& parameters)
{
    const bool isUsual = removal.last - removal.first == 1 && parameters.caller.IsEmpty();
    if (!isUsual)
        RemoveAnything(nail, removal, lowData, highData, parameters);
    else if (removal.LeavesUpperSurface())
        MoveEnd(nail[removal.first], removal.heights.second, highData, parameters);
    else
        MoveEnd(nail[removal.first], removal.heights.first, lowData, parameters);
}

/// Fills the nail between two heights.
bool Add(qdvNail& nail, float low, float high, qdvVertexData& lowData, qdvVertexData& highData,
    const qdvNailSetParameters& parameters);

/// Reports what `Subtract` would remove, without changing the nail.
bool ReportSubtract(qdvNail& nail, float low, float high, qdvVertexData& lowData, qdvVertexData& highData,
    const qdvNailSetParameters& parameters);

/// Removes material without a move, as when chunks are deleted.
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
