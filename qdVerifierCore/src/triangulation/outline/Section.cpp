/*
 * Walks along the surface from one link between neighbouring grid points to the next. `m_at` holds
 * the current link, with its inner point in material, and the direction of the walk. Each call of
 * `GoOn` proposes the links that the surface may cross next, and `Find` looks for a fitting nail
 * end on them.
 */
#include "qdVerifierCore/src/triangulation/outline/Section.h"

#include "qdVerifierCore/src/nails/GridRows.h"
#include "qdVerifierCore/src/nails/ToNewZ.h"

#include <algorithm>

namespace Verifier::Dual::Outline
{
Section::Section(
    NailsInSight& nails, const qdvListSurface& board, GridPoint nail, float height, bool isExit, GridPoint way)
    : m_nails(nails)
{
    const auto axis = static_cast<int>(board.GetDirection());
    const auto& rows = nails.GetStock().GetScaling()[axis];
    const float room = isExit ? board.GetNailTolerance() : -board.GetNailTolerance();
    const float row = (height + room + board.GetBase() - rows.start) / rows.spacing;
    // Rounds into the material: at row 4.3 an exit starts from 4, an entry from 5. The tolerance
    // keeps an end that lies just short of a row on that row.
    m_at.inside[axis] = static_cast<std::int32_t>(isExit ? std::floor(row) : std::ceil(row));
    m_at.inside[(axis + 1) % 3] = nail.x;
    m_at.inside[(axis + 2) % 3] = nail.y;
    m_at.outwards[axis] = isExit ? 1 : -1;
    m_at.way[(axis + 1) % 3] = way.x;
    m_at.way[(axis + 2) % 3] = way.y;
}

std::optional<End> Section::GoOn()
{
    const auto& [inside, outwards, way] = m_at;
    const Place inwards{-outwards[0], -outwards[1], -outwards[2]};
    const Place back{-way[0], -way[1], -way[2]};
    // In this order the surface goes straight on, turns outwards, turns inwards around `inside`,
    // or comes back on the same link, as at a narrow gap. If none has an end, `m_at` stays as it
    // was.
    for (const Step& next : {Step{inside + way, outwards, way}, {inside + way + outwards, back, outwards},
             {inside, way, inwards}, {inside + outwards, inwards, back}})
        if (const std::optional<End> found = Find(next))
        {
            m_at = next;
            return found;
        }
    return std::nullopt;
}

std::optional<End> Section::Find(const Step& step) const
{
    const int axis = step.outwards[0] != 0 ? 0 : step.outwards[1] != 0 ? 1 : 2;
    const qdvListSurface& board = m_nails.GetStock().GetSurfaces()[axis];
    const auto& rows = m_nails.GetStock().GetScaling()[axis];
    // The lower row of the link: from 5 outwards by -1 it is 4, by +1 it is 5.
    const float low = rows.GetCoordinate(step.inside[axis] + std::min(0, step.outwards[axis])) - board.GetBase();
    const std::int32_t i = step.inside[(axis + 1) % 3];
    const std::int32_t j = step.inside[(axis + 2) % 3];
    const float high = low + rows.spacing;
    const qdvNail& nail = m_nails.Find(board, {i, j}, low, high);
    // Entries have even numbers in a nail and exits odd ones, so only ends that face `outwards`
    // count.
    for (std::size_t end = step.outwards[axis] > 0 ? 1 : 0; end < nail.size(); end += 2)
        if (const auto& [height, data] = nail[end];
            height >= low - board.GetNailTolerance() && height <= high + board.GetNailTolerance())
            return End{Vector(board.ToStock(i, j, height)), Vector(util::FromNewZ(axis, data.normal)), &data};
    return std::nullopt;
}
} // namespace Verifier::Dual::Outline
