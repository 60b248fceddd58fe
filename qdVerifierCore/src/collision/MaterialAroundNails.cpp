/*
 * Builds convex bodies that stand for the material around one stretch of a nail, from an entry
 * point to the exit after it. Up to four quarters come from the directions across the nail, and
 * with level nails up to two more bodies come from the edge finder. For a quarter, the borders are
 * set first; the stretches found beside, behind and diagonally are then evened out and averaged
 * where they meet. Results are appended, so a caller that reuses its list must clear it.
 */
#include "qdVerifierCore/src/collision/MaterialAroundNails.h"

#include "qdVerifierCore/src/nails/ToNewZ.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"

#include <algorithm>
#include <numeric>

namespace Verifier
{
MaterialAroundNails::ConvexBody MaterialAroundNails::GetStretch(
    const qdvListSurface& board, std::int32_t column, std::int32_t row, std::size_t entry)
{
    ConvexBody line;
    for (const std::size_t point : {entry, entry + 1})
        line.Add(board.ToStock(column, row, board.GetNail(column, row)[point].height));
    return line;
}

void MaterialAroundNails::Find(const qdvListSurface& board, std::int32_t column, std::int32_t row, std::size_t entry,
    std::vector<ConvexBody>& bodies) const
{
    const qdvNail& nail = board.GetNail(column, row);
    for (const int across : {-1, 1})
        for (const int along : {-1, 1})
            AddQuarter(board, column, row, {nail[entry].height, nail[entry + 1].height}, across, along, bodies);
    if (!m_stock.HasLevelNails())
        return;
    thread_local std::vector<Point> corners;
    for (const std::size_t point : {entry, entry + 1})
    {
        // The edge finder appends, and an empty list is the sign that there is no edge here, so
        // corners of the previous end must not remain.
        corners.clear();
        m_edgeFinder.Find(board, column, row, point, corners);
        if (corners.empty())
            continue;
        // A body has room for 12 corners and Add doesn't check it. The edge finder gives at most
        // 10: four for single edges, four where two edges meet, and two on the nail.
        ConvexBody& body = bodies.emplace_back();
        for (const Point& corner : corners)
            body.Add(corner);
    }
}

/// The material of a nail that goes on from that of another one.
std::optional<MaterialAroundNails::Stretch> MaterialAroundNails::FindBeside(
    const qdvListSurface& board, std::int32_t column, std::int32_t row, const Stretch& stretch)
{
    // The stretch with the longest common part wins; mere touching, with a common length of 0,
    // doesn't count. For 2 to 10 beside 0 to 3 and 5 to 9 the common lengths are 1 and 4, so 5 to
    // 9 is taken.
    std::optional<Stretch> beside;
    float longest = 0;
    const qdvNail& nail = board.FindNail(column, row);
    for (std::size_t entry = 0; entry + 1 < nail.size(); entry += 2)
    {
        const Stretch other{nail[entry].height, nail[entry + 1].height};
        const float common = std::min(stretch.high, other.high) - std::max(stretch.low, other.low);
        if (common <= longest)
            continue;
        longest = common;
        beside = other;
    }
    return beside;
}

/// There is nothing beyond the workspace, but before it all is as at the line.
MaterialAroundNails::Border MaterialAroundNails::FindBorder(
    std::uint32_t axis, const qdvListSurface::Scaling& lines, std::int32_t line, int side) const
{
    const float from = lines.GetCoordinate(line);
    const float next = lines.GetCoordinate(line + side);
    const auto& workspace = m_stock.GetWorkspace();
    if (!m_stock.HasLevelNails() && workspace.IsValid())
        for (const auto& corner : {workspace.min, workspace.max})
            if (const float face = corner[static_cast<int>(axis)];
                std::min(from, next) <= face && face <= std::max(from, next))
                return {face, line};
    return {std::midpoint(from, next), line + side};
}

/// Ends that lie far apart belong to different surfaces. These stand upright half way between nails, or where those
/// across show them. The first stretch is the own one.
void MaterialAroundNails::MatchEnds(std::span<std::optional<Stretch>, 4> stretches, float spacing) const
{
    constexpr float kSteepest = 1.5f;
    // A copy, because the loop that changes the ends may overwrite the first stretch. That one
    // must have a value.
    const Stretch own = *stretches.front();
    Stretch all = own;
    Stretch common = own;
    for (const auto& stretch : stretches)
        if (stretch)
        {
            all = {std::min(all.low, stretch->low), std::max(all.high, stretch->high)};
            common = {std::max(common.low, stretch->low), std::min(common.high, stretch->high)};
        }
    // With a spacing of 1, highs of 10 and 7 differ by more than 1.5: both become 7 with level
    // nails, or the own high without them. Highs of 10 and 9 stay and give a slope.
    const Stretch& known = m_stock.HasLevelNails() ? common : own;
    for (auto& stretch : stretches)
        if (stretch)
        {
            if (all.high - common.high > kSteepest * spacing)
                stretch->high = known.high;
            if (common.low - all.low > kSteepest * spacing)
                stretch->low = known.low;
        }
}

/// Between the nail, the borders to the nails beside it, and the corner where these meet.
void MaterialAroundNails::AddQuarter(const qdvListSurface& board, std::int32_t column, std::int32_t row,
    const Stretch& stretch, int across, int along, std::vector<ConvexBody>& bodies) const
{
    const qdvListSurface::Scaling& columns = board.GetFirstAxis();
    const qdvListSurface::Scaling& rows = board.GetSecondAxis();
    const Border beside = FindBorder((board.GetDirection() + 1) % 3, columns, column, across);
    const Border behind = FindBorder((board.GetDirection() + 2) % 3, rows, row, along);
    std::array<std::optional<Stretch>, 4> nails{stretch, FindBeside(board, beside.line, row, stretch),
        FindBeside(board, column, behind.line, stretch), FindBeside(board, beside.line, behind.line, stretch)};
    // Must be settled before the gaps are filled with the own stretch. A lone nail gets no corner
    // where its borders meet.
    const bool isAlone = !nails[1] && !nails[2] && !nails[3];
    if (!m_stock.HasLevelNails())
        for (auto& nail : nails)
            if (!nail)
                nail = stretch;
    MatchEnds(nails, std::max(columns.spacing, rows.spacing));
    // Neighbours overlap the own stretch but perhaps not each other. With level nails and a
    // spacing of 1, 0 to 3 and 7 to 10 beside an own 0 to 10 leave a low of 7 above a high of 3.
    // Leaving here, before the body is appended, keeps empty ones out of the list.
    if (nails.front()->low > nails.front()->high)
        return; // they have nothing in common

    ConvexBody& body = bodies.emplace_back();
    const auto add = [&](float u, float v, std::initializer_list<int> meeting)
    {
        Stretch mean{0, 0};
        for (const int nail : meeting)
        {
            // Gaps are left only with level nails; the corner is then dropped.
            if (!nails[nail])
                return;
            // Highs of 10 and 8 meet at 9 on the border between them.
            mean.low += nails[nail]->low / static_cast<float>(meeting.size());
            mean.high += nails[nail]->high / static_cast<float>(meeting.size());
        }
        for (const float height : {mean.low, mean.high})
            body.Add(util::FromNewZ(board.GetDirection(), Point{u, v, board.GetBase() + height}));
    };
    add(columns.GetCoordinate(column), rows.GetCoordinate(row), {0});
    add(beside.place, rows.GetCoordinate(row), {0, 1});
    add(columns.GetCoordinate(column), behind.place, {0, 2});
    if (!isAlone)
        add(beside.place, behind.place, {0, 1, 2, 3});
}
} // namespace Verifier
