/*
 * Converts between stock and board coordinates and searches the points of a nail. The searches
 * rely on heights in rising order, with material beginning at even points and ending at odd ones.
 * `FindWallData` combines them: it asks `GetCutOfWall` about the empty nail and `FindMaterial`
 * about the filled one. `SetGrid` has to come first, because `FindNails` and the conversions use
 * its values.
 */
#include "qdVerifierCore/src/nails/qdvBoard.h"

#include "platform/qdMemoryStatus.h"
#include "qdVerifierCore/src/nails/GridRows.h"
#include "qdVerifierCore/src/nails/NailOps.h"
#include "qdVerifierCore/src/tooltraces/qdvGeneralLinearToolTrace.h"
#include "qdVerifierCore/src/tooltraces/qdvRevolvedLinearToolTrace.h"

#include <algorithm>
#include <cmath>

namespace Verifier
{
void qdvBoard::SetGrid(const Scaling& first, const Scaling& second, float base, float length)
{
    m_firstAxis = first;
    m_secondAxis = second;
    m_base = base;
    m_length = length;
    // The tolerance depends on the largest distance from 0 on the three axes; base -50 and length
    // 80 give max(50, 30) = 50.
    float largest = std::max(std::abs(base), std::abs(base + length));
    for (const Scaling& axis : {first, second})
        largest = std::max({largest, std::abs(axis.start), std::abs(axis.start + axis.length)});
    m_nailTolerance = NailOps::GetTolerance(largest, std::max(first.spacing, second.spacing));
    platform::KeepFreeMemory(); // finer parts of the stock are made one after the other and reuse this memory
}

qdvNailRect qdvBoard::FindNails(const AlignedBox& box) const
{
    const auto columns = SI::FindLines(m_firstAxis, {box.min.x, box.max.x});
    const auto rows = SI::FindLines(m_secondAxis, {box.min.y, box.max.y});
    // `FindLines` includes the last line, while the rectangle ends one past it.
    const qdvNailRect nails{columns.first, columns.last + 1, rows.first, rows.last + 1};
    return nails.IsEmpty() ? qdvNailRect() : nails;
}

const qdvSurfaceElement* qdvBoard::FindEnd(const Points& nail, float height, bool isEntry)
{
    if (nail.size() == 2) // as most have
        return &nail[isEntry ? 0 : 1];
    const auto above = std::ranges::lower_bound(nail, height, {}, &qdvSurfaceElement::height);
    std::size_t end = above - nail.begin();
    end += end % 2 != (isEntry ? 0 : 1); // material begins at even points
    // Here `end` is the first point of the wanted kind at or above the height, or past the list.
    // With points at 0, 2, 5, 9 and height 4, an entry stays at 5, but an exit goes from 9 down to
    // 2, which is nearer. Null remains for empty nails.
    if (end >= 2 && (end >= nail.size() || height - nail[end - 2].height <= nail[end].height - height))
        end -= 2; // the one below is as near
    return end < nail.size() ? &nail[end] : nullptr;
}

std::optional<qdvBoard::ShownEnd> qdvBoard::FindShownEnd(std::size_t index, float height, bool isEntry) const
{
    Room room;
    // Height and normal are copied out, since the point may lie in `room`, which ends with this
    // call.
    const qdvSurfaceElement* const end = FindEnd(ReadNail(index, room), height, isEntry);
    return end ? std::optional(ShownEnd{end->height, end->data.GetShownNormal()}) : std::nullopt;
}

const qdvSurfaceElement* qdvBoard::FindMaterial(const Points& nail, float height)
{
    for (std::size_t entry = 0; entry + 1 < nail.size(); entry += 2)
        if (nail[entry].height < height && height < nail[entry + 1].height)
            return &nail[entry];
    return nullptr;
}

qdvVertexData qdvBoard::GetCutOfWall(std::size_t index, float height) const
{
    Room room;
    const Points nail = ReadNail(index, room);
    if (nail.empty())
        return GetLastCut(index);
    const auto above = std::ranges::find_if(nail, [height](const auto& point) { return point.height > height; });
    // An even index means that the height is in a gap or above the nail, so the material below
    // counts. With points at 0, 2, 5, 9, height 4 gives the point at 2, height 7 the one at 9, and
    // height -1 the one at 0.
    const bool isBelow = (above - nail.begin()) % 2 == 0 && above != nail.begin();
    return (isBelow ? above - 1 : above)->data;
}

qdvVertexData qdvBoard::FindWallData(const Points& filled, std::size_t empty, float height) const
{
    qdvVertexData data = GetCutOfWall(empty, height);
    if (data.GetAddedLength() > 0) // what was added beside a wall hasn't made it
        data = {};
    const qdvSurfaceElement* const material = FindMaterial(filled, height);
    // Both ends of the interval are tried, and the latest move wins. An end at 10 with added
    // length 3 covers height 8, but not 7.
    for (std::size_t i = 0; material && i < 2; ++i)
        if (const auto& [end, added] = material[i];
            std::abs(end - height) < added.GetAddedLength() && added.GetMove() > data.GetMove())
            data = added;
    return data;
}

qdvBoard::Vector qdvBoard::ToBoard(const Vector& place) const
{
    // The base is measured along the nails, so it comes off after the turn: with direction 0 and
    // base 10, (12, 3, 4) becomes (3, 4, 12) and then (3, 4, 2).
    return util::ToNewZ(m_direction, place) - Vector{0, 0, m_base};
}

qdvBoard::AlignedBox qdvBoard::ToBoard(const AlignedBox& box) const
{
    return {ToBoard(box.min), ToBoard(box.max)};
}

qdvRegion qdvBoard::ToBoard(qdvRegion region) const
{
    region.TurnToNails(m_direction);
    region.MoveUp(-m_base);
    return region;
}

qdvGeneralLinearToolTrace qdvBoard::ToBoard(const qdvGeneralLinearToolTrace& trace) const
{
    const auto turn = [this](const qdvToolTrace::Frame& frame) -> qdvToolTrace::Frame {
        return {ToBoard(frame.position), util::ToNewZ(m_direction, frame.rotation)};
    };
    return {turn(trace.GetStartPosition()), turn(trace.GetEndPosition())};
}

qdvRevolvedLinearToolTrace qdvBoard::ToBoard(const qdvRevolvedLinearToolTrace& trace) const
{
    // Axes are directions, so they turn but don't shift with the base.
    return {ToBoard(trace.GetStartPoint()), util::ToNewZ(m_direction, trace.GetStartAxis()),
        ToBoard(trace.GetEndPoint()), util::ToNewZ(m_direction, trace.GetEndAxis())};
}

qdvBoard::AlignedBox qdvBoard::ToStock(const AlignedBox& box) const
{
    const Vector base{0, 0, m_base};
    return util::FromNewZ(m_direction, AlignedBox{box.min + base, box.max + base});
}

qdvBoard::Vector qdvBoard::ToStock(std::int32_t i, std::int32_t j, float height) const
{
    return util::FromNewZ(
        m_direction, Vector{m_firstAxis.GetCoordinate(i), m_secondAxis.GetCoordinate(j), m_base + height});
}
} // namespace Verifier
