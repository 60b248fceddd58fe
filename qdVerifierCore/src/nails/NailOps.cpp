/*
 * Cuts, fills, clips and queries one nail, whose points ascend in height and alternately begin and
 * end material. A cut goes from Subtract through FindRemoval, which turns two heights into
 * positions, and AlignNormals, which can still refuse it, to Remove, which leaves all but the
 * simplest case to RemoveAnything. ReportSubtract takes the same first steps but only calls the
 * callbacks. As positions and data pointers refer to the nail's own points, a cut is reported
 * before these are moved, inserted or erased.
 */
#include "qdVerifierCore/src/nails/NailOps.h"

#include "qdverifiermath/qdcadcamError.h"
#include "qdverifiermath/qdcadcamException.h"

namespace Verifier::NailOps
{
namespace
{
using Iterator = qdvNail::iterator;
using Kind = qdvNailChangeKind;

/// An odd position is the exit of an interval of material.
bool IsExit(const qdvNail& nail, Iterator point)
{
    // The end of a nail with complete pairs has an even position, so it counts as outside the
    // material.
    return (point - nail.begin()) % 2 != 0;
}

// Passes over a point at exactly this height, whereas FirstNotBelow stops there. Add uses both, so
// that points on either end of the filling are included and touching intervals merge.
Iterator FirstAbove(Iterator from, Iterator end, float height)
{
    while (from != end && !(height < from->height)) // most nails have two points
        ++from;
    return from;
}

Iterator FirstNotBelow(Iterator from, Iterator end, float height)
{
    while (from != end && from->height < height)
        ++from;
    return from;
}

cadcam::qdTPoint3d<float> NormalizedOrThrow(const cadcam::qdTPoint3d<float>& normal)
{
    const auto normalized = cadcam::Normalized(normal);
    if (normalized == cadcam::qdTPoint3d<float>{})
        throw qdcadcamException(qdcadcamError::NullVector);
    return normalized;
}

// Must run before MoveEnd, which overwrites the old height and data. The cut's data takes over the
// chunk of the point, so the callback sees the id that the moved point will keep.
void ReportMove(
    const qdvSurfaceElement& point, float height, qdvVertexData& data, const qdvNailSetParameters& parameters)
{
    data.chunkId = point.data.chunkId;
    parameters.caller.NailChanged({point.height, height, &point.data, &data, Kind::PointMoves});
}

void InsertPair(qdvNail& nail, Iterator before, const qdvSurfaceElement& low, const qdvSurfaceElement& high)
{
    // Use only the returned iterator from here on, as making room shifts the points behind it.
    const Iterator room = nail.MakeRoom(before, 2);
    room[0] = low;
    room[1] = high;
}

// Cutting 4 to 6 out of material from 0 to 10 inserts two points before position 1, which gives 0,
// 4, 6, 10. Both new points inherit the chunk of the interval.
void SplitInterval(qdvNail& nail, const Removal& removal, qdvVertexData& lowData, qdvVertexData& highData,
    const qdvNailSetParameters& parameters)
{
    const auto [low, high] = removal.heights;
    const Iterator exit = nail.begin() + removal.last;
    lowData.chunkId = highData.chunkId = exit->data.chunkId;
    parameters.caller.NailChanged({low, high, &lowData, &highData, Kind::IntervalSplit});
    InsertPair(nail, exit, {low, lowData}, {high, highData});
}

// Expects whole intervals, so both positions must be even. A nail that becomes empty keeps the
// data of the cut that took its last material.
void RemoveIntervals(
    qdvNail& nail, Iterator first, Iterator last, const qdvVertexData& cut, const qdvNailSetParameters& parameters)
{
    for (Iterator entry = first; last - entry >= 2; entry += 2)
        parameters.caller.NailChanged(
            {entry->height, entry[1].height, &entry->data, &entry[1].data, Kind::IntervalRemoved});
    nail.erase(first, last);
    if (!nail.empty())
        return;
    qdvVertexData lastCut = cut;
    lastCut.normal = {0, 0, 1}; // neutral, as the cut's data may still hold the normal on another nail
    nail.SetLastCut(lastCut);
}
} // namespace

bool KeepMove(qdvVertexData& point, const qdvVertexData& cut, float keepCosine)
{
    const auto normal = NormalizedOrThrow(cut.normal);
    // HasMove comes first, so a point without a move may have a null normal; the cut's normal must
    // never be null.
    if (!point.HasMove() || Dot(NormalizedOrThrow(point.normal), normal) < GetLeastCosine(normal.z, keepCosine))
        return false;
    point.normal = cut.normal;
    point.gougeExcess = qdvVertexData::kNone;
    point.SetFlags(0x1 | qdvVertexData::FlagExtraValue, false);
    return true;
}

bool Subtract(qdvNail& nail, float low, float high, qdvVertexData& lowData, qdvVertexData& highData,
    const qdvNailSetParameters& parameters)
{
    const Removal removal = FindRemoval(nail, low, high, parameters.tolerance);
    // Only surfaces that the cut leaves are checked. A refusal leaves the nail unchanged, though a
    // nearly flat normal in the caller's data may already have been adjusted.
    if (removal.IsNothing() || !AlignNormals(removal, lowData, highData))
        return false;
    Remove(nail, removal, lowData, highData, parameters);
    return true;
}

void RemoveAnything(qdvNail& nail, const Removal& removal, qdvVertexData& lowData, qdvVertexData& highData,
    const qdvNailSetParameters& parameters)
{
    // A split has no existing point that could move, so it must not reach the steps below.
    if (removal.IsSplit())
        return SplitInterval(nail, removal, lowData, highData, parameters);
    Iterator first = nail.begin() + removal.first;
    Iterator last = nail.begin() + removal.last;
    const auto [low, high] = removal.heights;
    // Each moved point also drops out of the range to be deleted. With material at 0 to 10 and 20
    // to 30, a cut from 5 to 25 has first 1 and last 3: 20 moves up to 25, 10 moves down to 5, and
    // nothing remains to erase.
    if (removal.LeavesUpperSurface())
    {
        ReportMove(*--last, high, highData, parameters);
        MoveEnd(*last, high, highData, parameters);
    }
    if (removal.LeavesLowerSurface())
    {
        ReportMove(*first, low, lowData, parameters);
        MoveEnd(*first++, low, lowData, parameters);
    }
    if (first != last)
        RemoveIntervals(nail, first, last, highData, parameters);
}

bool Add(qdvNail& nail, float low, float high, qdvVertexData& lowData, qdvVertexData& highData,
    const qdvNailSetParameters& parameters)
{
    // Ends that the filling moves lose their old chunk, too, unlike those of a cut.
    lowData.chunkId = qdvVertexData::kNone;
    highData.chunkId = qdvVertexData::kNone;
    if (!(low < high))
    {
        // The negated comparison also refuses heights that are NaN.
        if (!(low - high < kReversedByRounding))
            return false;
        high = low;
    }
    if (!AlignNormal(lowData, -1) || !AlignNormal(highData, 1))
        return false;

    const Iterator end = nail.end();
    Iterator first = FirstNotBelow(nail.begin(), end, low);
    Iterator last = FirstAbove(first, end, high);
    // Closes a gap within the tolerance by taking in the neighbouring point. If material ends at 5
    // and the filling starts at 5.001, a tolerance of 0.01 joins them.
    if (!IsExit(nail, first) && first != nail.begin() &&
        IsNothingBetween((first - 1)->height, low, parameters.tolerance))
        --first;
    if (!IsExit(nail, last) && last != end && IsNothingBetween(high, last->height, parameters.tolerance))
        ++last;

    // Both ends lie in the same interval, so there is nothing to fill.
    if (first == last && IsExit(nail, last))
        return false;

    if (first == last)
    {
        qdvSurfaceElement entry{low, lowData};
        qdvSurfaceElement exit{high, highData};
        entry.data.SetFlags(qdvVertexData::FlagInitial, false);
        exit.data.SetFlags(qdvVertexData::FlagInitial, false);
        InsertPair(nail, last, entry, exit);
    }
    else
    {
        // An end in a gap reuses the outermost affected point as the new surface; an end within
        // material needs none. Filling 5 to 25 between 0 to 10 and 20 to 30 just erases 10 and 20.
        const bool startsOutside = !IsExit(nail, first);
        const bool endsOutside = !IsExit(nail, last);
        if (startsOutside)
        {
            first->height = low;
            first->data = lowData;
            ++first;
        }
        if (endsOutside)
        {
            --last;
            last->height = high;
            last->data = highData;
        }
        nail.erase(first, last);
    }
    return true;
}

bool ReportSubtract(qdvNail& nail, float low, float high, qdvVertexData& lowData, qdvVertexData& highData,
    const qdvNailSetParameters& parameters)
{
    const Removal removal = FindRemoval(nail, low, high, parameters.tolerance);
    if (removal.IsNothing() || !AlignNormals(removal, lowData, highData))
        return false;
    Iterator first = nail.begin() + removal.first;
    Iterator last = nail.begin() + removal.last;

    const qdvVertexData none;
    const auto report = [&parameters](const qdvNailChange& whole, const qdvNailChange& part)
    { parameters.caller.NailChanged(whole, part); };
    // IsNothing was ruled out above, so equal positions mean a split.
    if (first == last)
    {
        const qdvSurfaceElement& entry = *(last - 1);
        report({entry.height, last->height, &entry.data, &last->data, Kind::WouldBeSplit},
            {low, high, &none, &none, Kind::IntervalSplit});
        return true;
    }

    // Widens the range to whole intervals: first 1 and last 3 become 0 and 4, so the lower
    // interval loses its upper part and the upper one its lower part.
    const Iterator end = last + removal.last % 2;
    for (Iterator entry = first - removal.first % 2; end - entry >= 2; entry += 2)
    {
        const qdvSurfaceElement& exit = entry[1];
        const Kind kind = entry < first       ? Kind::WouldLoseUpperPart
                          : entry + 1 >= last ? Kind::WouldLoseLowerPart
                                              : Kind::WouldBeRemoved;
        report({entry->height, exit.height, &entry->data, &exit.data, kind}, {0, 0, &entry->data, &exit.data, kind});
    }

    // The reports above give the heights of whole intervals; from here on, only the second change
    // has heights, those of the removed pieces.
    const auto reportMove = [&](const qdvSurfaceElement& point, float height) {
        report(
            {0, 0, &point.data, &none, Kind::PointMoves}, {point.height, height, &point.data, &none, Kind::PointMoves});
    };
    if (removal.LeavesUpperSurface())
        reportMove(*--last, high);
    if (removal.LeavesLowerSurface())
        reportMove(*first++, low);
    for (Iterator entry = first; last - entry >= 2; entry += 2)
    {
        const qdvSurfaceElement& exit = entry[1];
        report({0, 0, &entry->data, &exit.data, Kind::IntervalRemoved},
            {entry->height, exit.height, &entry->data, &exit.data, Kind::IntervalRemoved});
    }
    return true;
}

bool SubtractDefault(qdvNail& nail, float low, float high)
{
    constexpr float kTolerance = 0.0001f;
    constexpr float kNever = -1; // no film is thinner, so a point that moves always loses its old move
    static const qdvNailSetParameters parameters{kTolerance, kNever, 0, {{}, NailDirection(2, 0)}};
    // The surface under the cut looks up and the one above it looks down, as AlignNormals demands.
    qdvVertexData lowData = MakeInitialPoint(low, {0, 0, 1}).data;
    qdvVertexData highData = MakeInitialPoint(high, {0, 0, -1}).data;
    return Subtract(nail, low, std::max(low, high), lowData, highData, parameters);
}

void ClipNailPoints(qdvNail& nail, float minimum, float maximum)
{
    Iterator above = FirstAbove(nail.begin(), nail.end(), maximum);
    if (above != nail.end() && IsExit(nail, above))
    {
        above->height = maximum;
        above->data.normal = {0, 0, 1};
        ++above;
    }
    nail.erase(above, nail.end());

    // Search again, as the erasure may have invalidated iterators. Clipping 0 to 10 and 20 to 30
    // to heights from 5 to 25 leaves 5 to 10 and 20 to 25.
    Iterator inside = FirstAbove(nail.begin(), nail.end(), minimum);
    if (IsExit(nail, inside))
    {
        --inside;
        inside->height = minimum;
        inside->data.normal = {0, 0, -1};
    }
    nail.erase(nail.begin(), inside);
}

// An odd number of points below means inside. In material from 0 to 10, height 10 counts as
// inside, but height 0 doesn't.
bool IsInsideMaterial(const qdvNail& nail, float height)
{
    const auto isBelow = [height](const qdvSurfaceElement& point) { return point.height < height; };
    return std::ranges::count_if(nail, isBelow) % 2 != 0;
}

void FlipNormal(qdvSurfaceElement& point)
{
    point.data.normal = -point.data.normal;
}
} // namespace Verifier::NailOps
