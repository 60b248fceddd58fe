/*
 * Cuts the straight moves of one upright convex tool part into a height field. `Intersect` turns a
 * segment into a `Move`, `Sweep` lowers the nails whose lowest passage lies inside it, and
 * `SetDown` handles those that belong to its ends. Both write through a `NailWriter`, which
 * carries the stamp that the cut belongs to. `m_last`, `m_lastStamp`, `m_isEndPending` and
 * `m_isEndCut` lead from one call to the next, so segments have to come in the order of the tool's
 * way. While an end is pending, the nails still lack it; `Flush` puts it in.
 */
#include "qdVerifierCore/SolidIntersection/src/classic/qdvSolidIntersector.h"

#include "qdVerifierCore/SolidIntersection/src/HeightFieldWriter.h"
#include "qdVerifierCore/src/nails/GridRows.h"
#include "qdVerifierCore/src/tooltraces/ToolTraceUtil.h"
#include "qdVerifierCore/src/tooltraces/qdvRevolvedLinearToolTrace.h"
#include "qdVerifierUtil/src/log/LogLine.h"
#include "settings/qdDebugSettings.h"

#include <algorithm>
#include <cmath>

namespace Verifier
{
namespace
{
using Scaling = qdvHeightField2d::Scaling;
using SI::Clip;
using SI::Range;
} // namespace

/// Walks the slice's rows and lowers nails.
template <class Shape>
class qdvSolidIntersector<Shape>::NailWriter : public SI::HeightFieldWriter
{
public:
    NailWriter(qdvSolidIntersector& part, const qdvMoveConstantVertexData& stamp, const IntersectorCallContext* context)
        : HeightFieldWriter(part.m_field, stamp, context),
          m_axisX(part.m_field.GetAxisX()),
          m_axisY(part.m_field.GetAxisY()),
          m_slice(part.m_options.m_interleaving),
          m_statistics(part.m_statistics),
          m_inverseSpacingX(1 / m_axisX.spacing),
          m_inverseSpacingY(1 / m_axisY.spacing)
    {
    }

    /// Calls `scan` with every row of the slice between two coordinates: its index and its place.
    template <class Scan>
    void ForRows(Range<float> range, const Scan& scan) const
    {
        SI::ForRowsOfSlice(m_axisY, m_slice, SI::FindLines(m_axisY, m_inverseSpacingY, range), scan);
    }

    Range<std::int32_t> FindColumns(Range<float> range) const
    {
        return SI::FindLines(m_axisX, m_inverseSpacingX, range);
    }

    /// The same for a row whose nails are going to be tested.
    Range<std::int32_t> TakeColumns(Range<float> range)
    {
        const Range<std::int32_t> columns = FindColumns(range);
        // An empty range has its last column before its first, which must not lower the count;
        // columns 4 to 7 count as 4.
        m_statistics.testedNails += std::max(columns.last - columns.first + 1, 0);
        return columns;
    }
    float GetX(std::int32_t column) const { return m_axisX.GetCoordinate(column); }

    /// The surface has this gradient.
    void Lower(std::int32_t column, std::int32_t row, float height, float gradientX, float gradientY)
    {
        // A surface with the gradient (gx, gy) has the upward normal (−gx, −gy, 1), which is not
        // of unit length.
        HeightFieldWriter::Lower(column, row, height, {-gradientX, -gradientY, 1});
        // Looks and volume counts come through here as well, so this can exceed the number of real
        // changes.
        ++m_statistics.loweredNails;
    }

private:
    // References into the field and the intersector: a writer must not outlive the part that it
    // was made from.
    const Scaling& m_axisX;
    const Scaling& m_axisY;
    const qdvFieldInterleaving& m_slice;
    Statistics& m_statistics;
    float m_inverseSpacingX;
    float m_inverseSpacingY;
};

template <class Shape>
qdvSolidIntersector<Shape>::Move::Move(const Vector& start, const Vector& end, const Shape& shape)
    : start(start), end(end), length(std::hypot(end.x - start.x, end.y - start.y)), shape(shape)
{
    // An upright move has no horizontal direction, and dividing by its length would spoil it.
    // Direction and slope stay 0, and the other methods test the length before they use them.
    if (length == 0)
        return;
    directionX = (end.x - start.x) / length;
    directionY = (end.y - start.y) / length;
    slope = (end.z - start.z) / length;
    // The parameter hides the member, and it is the move's own copy that gets the slope. So two
    // moves that meet at a joint can each ask their shape for contacts.
    this->shape.SetSlope(slope);
}

/// How far ahead of the axis the contact is over a nail; nearly enough for nails beyond all contacts.
template <class Shape>
float qdvSolidIntersector<Shape>::Move::GetLead(float along, float beside) const
{
    // Contacts lie ahead of the axis on a climb and behind it on a descent, so the range runs from
    // 0 to one side. Beyond it the nearer bound already decides the callers' comparisons, which
    // saves computing the contact.
    const auto [first, last] = SI::MakeRange(0.0f, std::copysign(shape.GetLargestLead(), slope));
    return along < first ? first : along > last ? last : shape.GetContact(beside).ahead;
}

template <class Shape>
bool qdvSolidIntersector<Shape>::Move::LeavesToStart(float x, float y, float overlap) const
{
    // An upright move is lowest at one of its ends for all nails: going from 2 up to 10 leaves
    // them to the start, from 10 down to 2 to the end. Equal heights count for the start, and
    // `LeavesToEnd` has the strict opposite, so exactly one end takes them.
    if (length == 0)
        return end.z >= start.z;
    const float along = Along(x, y) - overlap;
    return along <= GetLead(along, Beside(x, y));
}

template <class Shape>
bool qdvSolidIntersector<Shape>::Move::LeavesToEnd(float x, float y, float overlap) const
{
    if (length == 0)
        return end.z < start.z;
    const float along = Along(x, y) + overlap;
    return along >= GetLead(along, Beside(x, y));
}

template <class Shape>
qdvSolidIntersector<Shape>::qdvSolidIntersector(
    qdvHeightField2d& field, const qdvSolidIntersectorStaticOptions& options, const Shape& shape, float heightAboveTip)
    : qdvSolidIntersectorInterface(options),
      m_field(field),
      m_shape(shape),
      m_heightAboveTip(heightAboveTip),
      m_last({}, {}, shape)
{
}

template <class Shape>
qdvSolidIntersector<Shape>::~qdvSolidIntersector()
{
    if (qdDebugSettings::GetDebugIntersectors())
        LogLine() << "Flush called " << m_statistics.flushes << " times for old 3x-intersector " << this << "!";
    if (qdDebugSettings::GetPrintSolidNailCuts())
        LogLine() << "Subtracts for 3x-intersector " << this << ": " << m_statistics.loweredNails << " / "
                  << m_statistics.testedNails;
}

template <class Shape>
qdvSolidIntersectionResult qdvSolidIntersector<Shape>::Intersect(const qdvRevolvedLinearToolTrace& segment,
    const qdvMoveConstantVertexData& stamp, const IntersectorCallContext& context)
{
    // From here on heights are those of the part's lowest point, no longer of the tool's tip.
    const Vector lift{0, 0, m_heightAboveTip};
    const Move move(segment.GetStartPoint() + lift, segment.GetEndPoint() + lift, m_shape);

    qdvSolidIntersectionResult result;
    // The way goes on elsewhere, or this is only a check, which has to meet nails that already
    // include the waiting end. This must come before `m_last` and `m_lastStamp` are replaced
    // below.
    if (m_isEndPending && (move.start != m_last.end || !context.cuts))
        FinishEnd();

    NailWriter writer(*this, stamp, &context);
    Sweep(move, writer);
    if (m_isEndPending)
    {
        // The joint belongs to the move that led to it.
        NailWriter joint(*this, m_lastStamp, &context);
        SetDown(move.start, &m_last, &move, joint);
        // What the joint removes counts as a change of this call only if both segments have the
        // same move number.
        result.changed = joint.HasChanged() && m_lastStamp.move == stamp.move;
    }
    else if (!m_isEndCut || !context.cuts || move.start != m_last.end)
    {
        SetDown(move.start, nullptr, &move, writer);
    }

    // The end of a hole is nearly all of it, and nothing is left for the way out: neither waits.
    m_isEndPending = !context.reportsNails && !m_options.m_applyImmediately && context.cuts &&
                     !ToolTraceUtil::IsMovingAlongToolAxis(segment);
    // At most one of the two flags is set: an end either waits or has been cut. After a check
    // neither is.
    m_isEndCut = context.cuts && !m_isEndPending;
    if (!m_isEndPending)
        SetDown(move.end, &move, nullptr, writer);
    m_last = move;
    m_lastStamp = stamp;
    // The waiting end is counted but not cut. If it comes to 10 and later to 12, the counts add 10
    // and then 2. Once nothing waits, `Take` removes the 12 again, because real cuts are counted
    // by themselves.
    if (m_isEndPending)
        m_waitingVolume.Count(stamp, segment, m_shape.GetRadius(),
            [&](const qdvMoveConstantVertexData& counting)
            {
                NailWriter counter(*this, counting, nullptr);
                SetDown(move.end, &move, nullptr, counter);
            });
    else
        m_waitingVolume.Take(stamp);
    result.changed |= writer.HasChanged();
    // The look at the end is made only if nothing has changed yet. It reads `m_last` and
    // `m_lastStamp`, so it has to follow their update.
    result.endCapPending = m_isEndPending && (result.changed || MeetsMaterialAtEnd());
    return result;
}

template <class Shape>
bool qdvSolidIntersector<Shape>::Flush()
{
    ++m_statistics.flushes;
    m_isEndCut = false; // whoever asks for that may change the nails
    return m_isEndPending && FinishEnd();
}

template <class Shape>
bool qdvSolidIntersector<Shape>::FinishEnd()
{
    // Callers make sure that an end is pending. Its estimated volume is taken back before the real
    // cut, which runs under the stamp of the move that led there.
    m_isEndPending = false;
    m_waitingVolume.Take(m_lastStamp);
    NailWriter writer(*this, m_lastStamp, nullptr);
    SetDown(m_last.end, &m_last, nullptr, writer);
    return writer.HasChanged();
}

template <class Shape>
bool qdvSolidIntersector<Shape>::MeetsMaterialAtEnd()
{
    // With `cuts` off the writer only finds out whether a nail would change, and the end goes on
    // waiting.
    const IntersectorCallContext look{
        .options = m_options, .caller = {{}, NailDirection(2, 0)}, .renderProxy = {}, .cuts = false};
    NailWriter writer(*this, m_lastStamp, &look);
    SetDown(m_last.end, &m_last, nullptr, writer);
    return writer.HasChanged();
}

template <class Shape>
void qdvSolidIntersector<Shape>::Sweep(const Move& move, NailWriter& writer)
{
    // An upright move has nothing between its ends that one of them does not cut lower; `SetDown`
    // does all of it.
    if (move.length == 0)
        return;

    const float radius = m_shape.GetRadius();
    const float lead = move.shape.GetLargestLead();
    // How far along the way nails can be touched, seen from the start. A ball of radius 5 on a
    // slope of 0.75 has a largest lead of 3, so a climb of length 10 reaches nails up to 13.
    const float behind = move.slope < 0 ? -lead : 0;
    const float before = move.length + (move.slope > 0 ? lead : 0);
    const float lowest = std::min(move.start.z, move.end.z);
    const Vector& start = move.start;
    // A tool that goes down is lowest over a nail when it leaves it, and one that climbs when it comes. Where that is
    // an end of the way, rounding must not lose the nail.
    const float earliest = move.slope > 0 ? -GetOverlap() : 0;
    const float latest = move.length + (move.slope < 0 ? GetOverlap() : 0);

    const auto scan = [&](std::int32_t row, std::int32_t column, const float* heights, float passed,
                          const SI::qdvContact& contact, float side)
    {
        // `passed` is where the axis is when the part is lowest over the nail. With that ball, a
        // nail 10 along and 0 beside the way has its contact 3 ahead and 1 high: the axis is at 7,
        // and the height is 5.25 + 1 = 6.25 above the start. Clamping keeps nails within the
        // overlap from getting a height beyond the way's end.
        const float height = start.z + move.slope * std::clamp(passed, 0.0f, move.length) + contact.height;
        if (heights[column] > height && passed >= earliest && passed <= latest)
        {
            // The surface rises with the way's slope along it and with the part's own slope across
            // it. The two are turned from the way's directions, ahead and left, into X and Y.
            const float sideways = contact.radialSlope * side;
            writer.Lower(column, row, height, move.slope * move.directionX - sideways * move.directionY,
                move.slope * move.directionY + sideways * move.directionX);
        }
    };

    const auto [lowY, highY] = std::minmax(start.y, move.end.y);
    const auto [lowX, highX] = std::minmax(start.x, move.end.x);
    const bool isAlongX = move.directionY == 0;
    const bool isAlongY = move.directionX == 0;
    const Range<std::int32_t> allColumns = writer.FindColumns({lowX - radius, highX + radius});
    if (isAlongY)
    {
        // On a way along Y the distance beside it depends on the column alone, so each contact is
        // computed once and used for all rows. The entries start at `allColumns.first`.
        m_contacts.clear();
        for (std::int32_t column = allColumns.first; column <= allColumns.last; ++column)
            m_contacts.push_back(move.shape.GetContact(move.Beside(writer.GetX(column) - start.x, 0)));
    }

    writer.ForRows({lowY - radius, highY + radius},
        [&](std::int32_t row, float gridY)
        {
            const float y = gridY - start.y;
            const float* const heights = writer.GetRow(row);
            Range<float> range{lowX - radius - start.x, highX + radius - start.x};
            // Keeps the columns no further than the radius beside the way: the terms are those of
            // `Beside`, split into a fixed part for the row and a factor for x.
            Clip(range, y * move.directionX, -move.directionY, {-radius, radius});

            if (isAlongX)
            {
                // On a way along X the whole row lies equally far beside it, so one contact serves
                // all its nails, and the limits of `passed` can be applied to the columns
                // directly.
                const float side = move.Beside(0, y);
                const SI::qdvContact contact = move.shape.GetContact(side);
                Clip(range, 0.0f, move.directionX, {earliest + contact.ahead, latest + contact.ahead});
                const auto columns = writer.TakeColumns({range.first + start.x, range.last + start.x});
                const float first = start.x + contact.ahead * move.directionX;
                for (std::int32_t column = columns.first; column <= columns.last; ++column)
                    scan(row, column, heights, (writer.GetX(column) - first) * move.directionX, contact, side);
                return;
            }

            Clip(range, y * move.directionY, move.directionX, {behind + earliest, before + latest - move.length});
            const auto columns = writer.TakeColumns({range.first + start.x, range.last + start.x});
            for (std::int32_t column = columns.first; column <= columns.last; ++column)
            {
                // No height that the sweep leaves is below the lower end of the way, so such nails
                // are skipped before the costlier contact is computed.
                if (!(heights[column] > lowest))
                    continue;
                const float x = writer.GetX(column) - start.x;
                const float side = move.Beside(x, y);
                const SI::qdvContact contact =
                    isAlongY ? m_contacts[column - allColumns.first] : move.shape.GetContact(side);
                scan(row, column, heights, move.Along(x, y) - contact.ahead, contact, side);
            }
        });
}

template <class Shape>
float qdvSolidIntersector<Shape>::GetOverlap() const
{
    // A hundredth of the narrower spacing: grids of 0.2 by 0.5 give 0.002. That is far less than
    // the distance between nails, so few are tested by both a sweep and an end.
    return 0.01f * std::min(m_field.GetAxisX().spacing, m_field.GetAxisY().spacing);
}

template <class Shape>
void qdvSolidIntersector<Shape>::SetDown(
    const Vector& position, const Move* before, const Move* after, NailWriter& writer) const
{
    // The neighbouring upright move goes lower than this position at its other end, so the part
    // would leave nothing here that is not cut deeper there.
    const bool isAlwaysLower = (before && before->length == 0 && before->end.z >= before->start.z) ||
                               (after && after->length == 0 && after->end.z < after->start.z);
    if (isAlwaysLower)
        return;

    const float overlap = GetOverlap();
    constexpr float kFar = 3e38f;
    const float radius = m_shape.GetRadius();
    const float squaredRadius = radius * radius;
    writer.ForRows({position.y - radius, position.y + radius},
        [&](std::int32_t row, float gridY)
        {
            const float y = gridY - position.y;
            // The row's chord through the part's outline: radius 5 at y = 3 gives 4 to either
            // side. Rounding can put an outermost row just beyond the rim, where the root would be
            // of a negative number.
            const float halfChord = std::sqrt(std::max(squaredRadius - y * y, 0.0f));
            Range<float> range{-halfChord, halfChord};
            // Coarse limits from the largest lead, which spare most nails the exact test below.
            // Between two level moves in the same direction only a strip of one overlap to each
            // side of the joint remains.
            if (before && before->length > 0)
                Clip(range, y * before->directionY, before->directionX,
                    {(before->slope < 0 ? -before->shape.GetLargestLead() : 0) - overlap, kFar});
            if (after && after->length > 0)
                Clip(range, y * after->directionY, after->directionX,
                    {-kFar, (after->slope > 0 ? after->shape.GetLargestLead() : 0) + overlap});

            const float* const heights = writer.GetRow(row);
            const auto columns = writer.TakeColumns({range.first + position.x, range.last + position.x});
            for (std::int32_t column = columns.first; column <= columns.last; ++column)
            {
                if (!(heights[column] > position.z))
                    continue;
                const float x = writer.GetX(column) - position.x;
                const SI::qdvUnderside underside = m_shape.GetUnderside(x * x + y * y);
                const float height = position.z + underside.height;
                // Both neighbours must leave the nail to this position, or a sweep lowers it. The
                // height is compared first because the other tests may need a contact.
                if (heights[column] > height && (!before || before->LeavesToEnd(x, y, overlap)) &&
                    (!after || after->LeavesToStart(x, y, overlap)))
                    writer.Lower(column, row, height, underside.radialSlope * x, underside.radialSlope * y);
            }
        });
}

// The template's bodies are only in this file, and the header declares these instances as extern.
// Another shape needs a line in both places, or its users will not link.
template class qdvSolidIntersector<SI::qdvBallShape>;
template class qdvSolidIntersector<SI::qdvDiscShape>;
template class qdvSolidIntersector<SI::qdvCornerShape>;
template class qdvSolidIntersector<SI::qdvConeShape>;
} // namespace Verifier
