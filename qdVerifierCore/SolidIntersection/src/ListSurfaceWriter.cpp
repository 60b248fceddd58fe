/*
 * Handles the passes over a board that need more than a plain cut: those that add material, only
 * report it, or must first ask whether other cuts come earlier. `Change` in the header sends
 * adding and reporting passes to `FillOrReport`, and asks `HasStamp` and `IsCutEarlier` itself
 * when it cuts. Both ends of an interval share the stamp set in the constructor, while their
 * normals in `m_lower` and `m_upper` are overwritten from nail to nail.
 */
#include "qdVerifierCore/SolidIntersection/src/ListSurfaceWriter.h"

#include "qdVerifierCore/SolidIntersection/src/EarlierCuts.h"
#include "qdVerifierCore/SolidIntersection/src/Leftovers.h"
#include "qdVerifierCore/src/nails/qdvMoveConstantVertexData.h"

#include <algorithm>

namespace Verifier::SI
{
namespace
{
// This is an angle of about 2.6 degrees.
constexpr float kSameNormal = 0.999f; ///< the cosine of the angle up to which normals count as the same
} // namespace

// The order of the members matters: `m_parameters` takes the address of `m_removed` and asks it
// for its nails, and `m_isPlain` reads the flags and `m_play`, so these must be declared earlier.
ListSurfaceWriter::ListSurfaceWriter(
    qdvListSurface& board, const qdvMoveConstantVertexData& stamp, const IntersectorCallContext& context)
    : m_board(board),
      m_earlierCuts(context.earlierCuts),
      m_leftovers(context.leftovers),
      m_waiting(context.cuts ? nullptr : context.waiting),
      m_workspace(board.ToBoard(context.workspace)),
      m_growing(context.adds ? board.FindNails(m_workspace) : qdvNailRect()),
      m_removed(stamp),
      m_parameters{board.GetNailTolerance(), board.GetNailTolerance(), kSameNormal, context.caller,
          m_removed.GetNails() ? &m_removed : nullptr, context.cutBox, context.deviation},
      m_play(context.checks ? board.GetNailTolerance() : 0),
      m_thinnest(context.thinnest),
      m_completes(stamp.completes),
      m_cuts(context.cuts),
      m_adds(context.adds),
      m_isPlain(m_cuts && !m_adds && !m_completes && m_play == 0)
{
    stamp.ApplyTo(m_lower.data);
    stamp.ApplyTo(m_upper.data);
    m_growing.Intersect({1, board.GetFirstAxis().count - 1, 1, board.GetSecondAxis().count - 1});
}

bool ListSurfaceWriter::HasStamp(const qdvNail& nail) const
{
    const std::uint32_t stamp = m_lower.data.moveWord;
    return std::ranges::any_of(nail, [stamp](const qdvSurfaceElement& point) { return point.data.moveWord == stamp; });
}

/// Whether other tool parts will have removed all material between two heights before the checked part arrives.
bool ListSurfaceWriter::IsCutEarlier(std::int32_t column, std::int32_t row, float low, float high) const
{
    if (!m_earlierCuts && !m_leftovers && !m_waiting)
        return false;
    // Waiting intervals are taken out of this local nail, and only what remains needs an
    // explanation.
    qdvNail nail = m_board.GetNail(column, row);
    if (m_waiting)
        m_waiting->ForWaiting(
            column, row, [&](const Range<float>& taken) { NailOps::SubtractDefault(nail, taken.first, taken.last); });
    const auto order = m_board.GetNailDirection().GetAxisOrder();
    EarlierCuts::Vector from;
    from[order[0]] = m_board.GetFirstAxis().GetCoordinate(column);
    from[order[1]] = m_board.GetSecondAxis().GetCoordinate(row);
    EarlierCuts::Vector to = from;
    // Heights come in pairs, the lower end of an interval first; `i + 1` keeps the test right for
    // an empty nail.
    for (std::size_t i = 0; i + 1 < nail.size(); i += 2)
    {
        // With a play of 0.1, a solid from 2 to 8 meets an interval from 5 to 12 between 5 and
        // 7.9.
        const float bottom = std::max(low + m_play, nail[i].height);
        const float top = std::min(high - m_play, nail[i + 1].height);
        if (!(bottom < top) || nail[i + 1].height - nail[i].height < m_thinnest)
            continue;
        if (!m_earlierCuts && !m_leftovers)
            return false;
        from[order[2]] = bottom + m_board.GetBase();
        to[order[2]] = top + m_board.GetBase();
        // One of the two must explain the whole stretch alone; their answers aren't combined.
        if (!(m_earlierCuts && m_earlierCuts->Contain(from, to)) && !(m_leftovers && m_leftovers->Contain(from, to)))
            return false;
    }
    return true;
}

bool ListSurfaceWriter::FillOrReport(
    const NailBlock& nails, float low, float high, const Vector& lowNormal, const Vector& highNormal)
{
    bool changed = false;
    for (std::int32_t row = nails.rows.first; row <= nails.rows.last; row += nails.rows.step)
        for (std::int32_t column = nails.columns.first; column <= nails.columns.last; ++column)
        {
            // Set again for each nail, since `Add` overwrites both normals.
            m_lower.data.normal = lowNormal;
            m_upper.data.normal = highNormal;
            if (IsFilling())
                changed |= Add(column, row, low, high);
            else if (CanChange(m_board.GetNail(column, row), low, high) && !IsCutEarlier(column, row, low, high))
                changed |= m_board.ReportSubtract(column, row, low, high, m_lower.data, m_upper.data, m_parameters);
        }
    return changed;
}

bool ListSurfaceWriter::Add(std::int32_t column, std::int32_t row, float low, float high)
{
    const float bottom = std::max(low, m_workspace.min.z);
    const float top = std::min(high, m_workspace.max.z);
    if (bottom >= top || !m_growing.Contains(column, row))
        return false;
    // The normals passed in suit a cut, so added material needs them reversed. Where the workspace
    // trims the solid, the end is flat instead: a solid from 2 to 9 under a limit of 7 ends at 7
    // with the normal (0, 0, 1).
    m_lower.data.normal = bottom > low ? Vector{0, 0, -1} : -m_lower.data.normal;
    m_upper.data.normal = top < high ? Vector{0, 0, 1} : -m_upper.data.normal;
    return m_board.Add(column, row, bottom, top, m_lower.data, m_upper.data, m_parameters);
}
} // namespace Verifier::SI
