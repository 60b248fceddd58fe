#pragma once

#include "qdVerifierCore/src/nails/qdvNail.h"
#include "qdVerifierCore/src/nails/qdvNailSetParameters.h"

#include <algorithm>
#include <cmath>
#include <utility>

/// Changes of one nail. The two data records of a cut describe the surface that it leaves at its lower and upper end;
/// the operations may adjust them. One thread at a time works on a nail.
namespace Verifier::NailOps
{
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

constexpr float kRounding = 1e-5f; ///< of the largest coordinate, when it went through files and frames

/// How near heights may be to count as one: as rounding leaves them where the stock lies, or a trifle of a nail's
/// width.
constexpr float GetTolerance(float largestCoordinate, float spacing)
{
    return std::max(kRounding * largestCoordinate, 0.001f * spacing);
}

/// Whether nothing stays between two heights. Round programs make walls exactly as thick as the tolerance: they go on
/// all nails, wherever rounding left these heights.
constexpr bool IsNothingBetween(float low, float high, float tolerance)
{
    constexpr float kWithRounding = 1.02f;
    return high - low <= kWithRounding * tolerance;
}

constexpr float kReversedByRounding = 0.0001f; ///< an interval upside down by less counts as empty

/// An end that comes this near to a point takes it along. Slightly reversed heights count as equal. A solid that comes
/// back to a surface that it has made takes nothing, however the heights were rounded.
inline __attribute__((always_inline)) Removal FindRemoval(const qdvNail& nail, float low, float high, float tolerance)
{
    if (!(low < high))
    {
        if (!(low - high < kReversedByRounding))
            return {};
        high = low;
    }
    constexpr float kSame = 0.05f; ///< of the tolerance
    const float lowest = low + kSame * tolerance;
    const float highest = high - kSame * tolerance;
    const qdvSurfaceElement* const points = nail.begin();
    const auto count = static_cast<std::uint32_t>(nail.size() & ~std::size_t(1)); // damaged files may lack an exit
    std::uint32_t first = 0;
    constexpr std::uint32_t kFew = 8; // across ribs it can be hundreds, and a path mostly goes on behind or before them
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

/// Whether what a nail crosses along a surface is a film, measured square to it. `slope` is the part of the surface's
/// unit normal that lies along the nail.
inline bool IsFilm(float length, float slope, float thickness)
{
    constexpr float kLongest = 30; // as nails may lie nearly along a surface, but not for ever
    return length <= kLongest * thickness && length * std::abs(slope) <= thickness;
}

/// Takes along the films that only stay because the cut's surfaces may be off so far. Edges that taper off are none.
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

/// Of the angle between the normals of a point that still belongs to its move, usually. A floor is exactly square to
/// its nails. Rows of a ball mill that have been there before have hardly touched its height, and have no part in it.
constexpr float GetLeastCosine(float slope, float usual)
{
    constexpr float kOfFloors = 0.9999995f;
    return slope == 1 || slope == -1 ? kOfFloors : usual;
}

/// Whether a point that hardly moves still belongs to its move. Then it only takes over the normal.
bool KeepMove(qdvVertexData& point, const qdvVertexData& cut, float keepCosine);

/// Removes whatever was found, and tells those who follow.
void RemoveAnything(qdvNail& nail, const Removal& removal, qdvVertexData& lowData, qdvVertexData& highData,
    const qdvNailSetParameters& parameters);

/// Lets a normal point out of the material that stays, up or down; false when it points into it.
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

/// Moves the end of an interval of material to where a cut ends, and gives it the cut's data.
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

/// The same for a removal that was found for the nail and isn't nothing. Only the data of surfaces that it leaves
/// count; their normals are aligned.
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

/// Reports what `Subtract` would take and changes nothing.
bool ReportSubtract(qdvNail& nail, float low, float high, qdvVertexData& lowData, qdvVertexData& highData,
    const qdvNailSetParameters& parameters);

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
