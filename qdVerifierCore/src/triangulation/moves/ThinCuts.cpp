#include "qdVerifierCore/src/triangulation/moves/ThinCuts.h"

#include <algorithm>
#include <cmath>
#include <tuple>

namespace Verifier::Dual
{
namespace
{
// In nail distances.
constexpr float kWidest = 0.9f; ///< half the width of the widest line: of others, nails know enough of both sides
constexpr float kReach = 1.05f; ///< of a section to either side: lines may pass a cell askew
constexpr float kLowest = 0.05f;
constexpr float kDeepest = 2; ///< level nails meet the walls of deeper ones
} // namespace

const ThinCuts::Column& ThinCuts::GetColumn(const Place& cell)
{
    const auto [column, isNew] = m_columns.try_emplace({cell[0], cell[1]});
    if (isNew)
    {
        const std::array axes = BlockCrossings::GetAxes(m_crossings.GetStock());
        const auto getMiddle = [&](int axis)
        { return axes[axis].GetCoordinate(m_crossings.GetFirstPoint()[axis] + cell[axis]) + axes[axis].spacing / 2; };
        column->second = MakeColumn({getMiddle(0), getMiddle(1), 0});
    }
    return column->second;
}

void ThinCuts::FindPieces()
{
    constexpr float kBeside = 5; // nail distances, from cells beside the block to the middle of a line
    m_pieces.emplace();
    if (!m_swept.HasMoves())
        return;
    const float spacing = m_crossings.GetStock().GetPrecision();
    const float widest = kWidest * spacing;
    const auto block = ToolWays::Box::Between(
        m_crossings.GetPosition({0, 0, 0}), m_crossings.GetPosition({PlaceSet::kSide, PlaceSet::kSide, 0}));
    const ToolWays::Box space = block.Grown({kBeside * spacing, kBeside * spacing, ToolWays::Box::kFar});
    for (const ToolWays::Group& group : m_swept.GetWays()->GetGroups())
        for (const Cutter& cutter : group.cutters)
            if (cutter.GetLeastHeight(widest) > 4 * kLowest * spacing)
                for (const Piece& piece : group.FindPieces(space))
                    if (piece.from.x != piece.to.x || piece.from.y != piece.to.y)
                    {
                        m_pieces->emplace_back(&cutter, piece.GetForward());
                        m_boxes.Add(m_pieces->back().second.GetBox());
                    }
}

ThinCuts::Material ThinCuts::FindMaterial(const Vector& place)
{
    constexpr std::int32_t kBeside = 2;
    const qdvListSurface& board = m_crossings.GetStock().GetSurfaces().back();
    const auto getNumber = [](const auto& axis, float at)
    { return static_cast<std::int32_t>(std::floor((at - axis.start) / axis.spacing)); };
    const GridPoint nail{getNumber(board.GetFirstAxis(), place.x), getNumber(board.GetSecondAxis(), place.y)};
    float low = 0;
    float top = 0;
    std::optional<float> uncut;
    for (std::int32_t x = -kBeside; x <= kBeside + 1; ++x)
        for (std::int32_t y = -kBeside; y <= kBeside + 1; ++y)
            if (const qdvNail& beside = board.FindNail(nail.x + x, nail.y + y); !beside.empty())
            {
                low = std::max(low, beside[beside.size() - 2].height);
                top = std::max(top, beside.back().height);
                if (!beside.back().data.HasMove())
                    uncut = std::max(uncut, std::optional(beside.back().height));
                const float deepest = beside.back().height - kDeepest * m_crossings.GetStock().GetPrecision();
                m_nails.Find(board, nail + GridPoint{x, y}, deepest, board.GetLength());
            }
    return {board.GetBase() + low, board.GetBase() + top, uncut ? board.GetBase() + *uncut : SweptPlaces::kUnknown};
}

/// Returns the piece of a line that passes nearest to the middle of a column, if the line reaches the section there.
std::optional<ToolWays::Piece> ThinCuts::FindLine(const Vector& middle)
{
    const float spacing = m_crossings.GetStock().GetPrecision();
    const float widest = kWidest * spacing;
    const float farthest = widest + kReach * spacing;
    const ToolWays::Box near = ToolWays::Box::Between(middle, middle).Grown({farthest, farthest, ToolWays::Box::kFar});
    std::optional<Piece> line;
    std::tuple<float, float, std::uint32_t> nearest{farthest, 0, 0};
    std::optional<Material> material;
    m_boxes.ForEach(near,
        [&](std::size_t i)
        {
            const auto& [cutter, piece] = (*m_pieces)[i];
            const Vector tip = piece.FindNearest(middle);
            const float distance = std::hypot(tip.x - middle.x, tip.y - middle.y);
            const std::tuple own{distance, tip.z, piece.moveWord};
            if (own >= nearest)
                return;
            if (!material)
                material = FindMaterial(middle);
            const auto [low, top, _] = *material;
            const float depth = top - tip.z;
            if (depth <= cutter->GetLeastHeight(std::max(distance - kReach * spacing, 0.0f)) ||
                depth > std::min({cutter->GetLeastHeight(widest), kDeepest * spacing, top - low}))
                return;
            nearest = own;
            line = piece;
        });
    return line;
}

ThinCuts::Column ThinCuts::MakeColumn(const Vector& middle)
{
    constexpr float kStraight = 0.25f; // nail distances: what is nearer to the middle doesn't tell where the line leads
    constexpr float kInCell = 0.75f;   // the same: what is nearer passes through the cell
    constexpr float kLeastTurn = 0.02f;
    constexpr float kBeyond = 0.3f; // the cosine between the line and the way to it
    constexpr float kBeside = 0.1f; // of the piece: arcs turn little from there to their end
    const std::optional<Piece> line = FindLine(middle);
    if (!line)
        return {};
    const float spacing = m_crossings.GetStock().GetPrecision();
    const float base = m_crossings.GetStock().GetSurfaces().back().GetBase();
    const float nearest = line->FindNearestShare(middle);
    const Vector tip = line->GetPlace(nearest);
    // Any move that comes near may change the section. Changes are known as boxes that are narrower than the tool.
    const float sight = (kWidest + kReach + BlockSurface::kNear) * spacing;
    m_nails.Note(ToolWays::Box::Between(tip, tip + Vector(0, 0, kDeepest * spacing)).Grown({sight, sight, 0}));
    const Vector aside(tip.x - middle.x, tip.y - middle.y, 0);
    const bool isFirst = Length(tip - line->from) < Length(tip - line->to);
    const Vector inwards = line->GetPlace(isFirst ? kBeside : 1 - kBeside) - tip;
    if (Length(tip - (isFirst ? line->from : line->to)) < kLowest * spacing &&
        Dot(aside, inwards) > kBeyond * std::max(Length(aside), kStraight * spacing) * Length(inwards))
        return {}; // beyond its end
    Column column;
    column.along = Length(aside) > kStraight * spacing ? Vector(-aside.y, aside.x, 0) : line->GetWay(nearest);
    const int across = std::abs(column.along.x) > std::abs(column.along.y) ? 1 : 0;
    if (column.along[1 - across] == 0)
        column.along[1 - across] = 1;
    column.way[across] = 2 * kReach * spacing;
    column.from = Vector(middle.x, middle.y, base) - column.way / 2;
    if (Length(aside) < kInCell * spacing) // then cells side by side have sections one behind the other
    {
        const float shift = std::clamp(aside[1 - across], -spacing / 2, spacing / 2) / column.along[1 - across];
        column.from += Vector(column.along.x, column.along.y, 0) * shift;
    }
    const bool wasFlat = m_swept.GetUncutTop() < SweptPlaces::kUnknown;
    column.uncutTop = wasFlat ? m_swept.GetUncutTop() : FindMaterial(middle).uncutTop;
    const SweptPlaces::Place uncut{column.uncutTop - base, {0, 0, 1}};
    const SweptSection section(
        m_swept, column.from, column.way, uncut, {.turn = kLeastTurn, .fall = kLowest * spacing, .bends = false});
    if (!section.IsKnown() || !IsAlone(section, column, tip))
        return {};
    const auto breaks = section.FindBreaks(section.GetStart().normal, section.GetEnd().normal);
    if (!breaks)
        return {};
    AddCorners(breaks->first, column);
    const float share = column.GetShare(tip);
    const bool isBetween = share > breaks->first.to && share < breaks->last.from;
    if (const Piece* const way = isBetween ? section.GetNearest(share).way : nullptr)
    {
        const Vector bottom = column.from + column.way * share;
        column.corners.push_back({share, {bottom.x, bottom.y, way->FindNearest(bottom).z}, breaks->last.before});
    }
    if (breaks->last.to > breaks->first.to)
        AddCorners(breaks->last, column);
    for (const Corner& corner : column.corners)
        column.space.Extend(corner.place);
    return column;
}

/// Whether everything that was cut in a section belongs to one line, whose bottom is at the tip.
bool ThinCuts::IsAlone(const SweptSection& section, const Column& column, const Vector& tip) const
{
    constexpr float kAside = 0.1f; // of the section
    constexpr int kPlaces = std::tuple_size_v<SweptPlaces::Places>;
    const float spacing = m_crossings.GetStock().GetPrecision();
    const float top = std::max(section.GetStart().height, section.GetEnd().height);
    const float share = column.GetShare(tip);
    for (int i = 0; i < kPlaces; ++i)
    {
        const float at = static_cast<float>(i) / (kPlaces - 1);
        const SweptPlaces::Place& place = section.GetNearest(at);
        if (place.way && place.height < top - kLowest * spacing &&
            std::abs(column.GetShare(place.way->FindNearest(column.from + column.way * at)) - share) > kAside)
            return false;
    }
    return true;
}

/// Adds the corner at an edge, or both corners of a wall.
void ThinCuts::AddCorners(const SweptSection::Break& found, Column& column) const
{
    const auto& [from, to, before, behind, isWall] = found;
    const float share = (from + to) / 2;
    const auto add = [&](const SweptPlaces::Place& place, const SweptPlaces::Place& next) {
        column.corners.push_back({share, column.from + column.way * share + Vector(0, 0, place.height), next});
    };
    if (std::abs(before.height - behind.height) > kLowest * m_crossings.GetStock().GetPrecision())
        add(before, before.height > behind.height ? behind : before);
    add(behind, behind);
}

/// Whether the moves know the surface at a crossing, which must not look down.
bool ThinCuts::IsKnown(const Crossing& end, float uncutTop) const
{
    if (!end.data || end.normal.z < -kLowest)
        return false;
    return end.data->HasMove() ? m_swept.Knows(end.data->moveWord)
                               : std::abs(end.position.z - uncutTop) < kLowest * m_crossings.GetStock().GetPrecision();
}

std::optional<Outline::OutlineCorners> ThinCuts::Find(const Place& cell, std::span<const CrossingCorner> patch)
{
    constexpr float kSteep = 0.1f; // the normal's Z
    if (!m_pieces)
        FindPieces();
    if (m_pieces->empty()) // as with most tools
        return std::nullopt;
    const Column& column = GetColumn(cell);
    const float low = m_crossings.GetPosition(cell).z;
    const float spacing = m_crossings.GetStock().GetPrecision();
    const auto isKnown = [&](const CrossingCorner& corner) { return IsKnown(m_crossings[corner], column.uncutTop); };
    if (column.corners.empty() || column.space.min.z > low + 2 * spacing || column.space.max.z < low - spacing ||
        !std::ranges::all_of(patch, isKnown))
        return std::nullopt;
    const auto getShare = [&](const CrossingCorner& corner) { return column.GetShare(m_crossings[corner].position); };
    const float first = getShare(std::ranges::min(patch, {}, getShare));
    const float last = getShare(std::ranges::max(patch, {}, getShare));
    std::vector<Corner> between;
    std::ranges::copy_if(column.corners, std::back_inserter(between),
        [&](const Corner& corner) { return corner.share > first && corner.share < last; });
    if (between.empty())
        return std::nullopt;
    Outline::OutlineCorners found;
    for (const auto& [share, place, behind] : between)
    {
        found.places.push_back(place);
        qdvVertexData& face = found.faces.emplace_back(*m_crossings[patch.front()].data);
        std::tie(face.normal, face.moveWord) = std::tie(behind.normal, behind.moveWord);
    }
    // Each nail has the next corner towards the middle of the cell, and what crosses a wall the nearest one.
    const auto findCorner = [&](const CrossingCorner& corner)
    {
        const Crossing& end = m_crossings[corner];
        const float share = getShare(corner);
        if (end.normal.z < kSteep)
            return std::ranges::min_element(
                between, {}, [&](const Corner& other) { return Length(other.place - end.position); });
        const auto next = std::ranges::lower_bound(between, share, {}, &Corner::share);
        if (share < 0.5f)
            return next == between.end() ? next - 1 : next;
        return next == between.begin() ? next : next - 1;
    };
    for (const CrossingCorner& corner : patch)
        found.ofEnds.push_back(static_cast<std::uint32_t>(findCorner(corner) - between.begin()));
    return found;
}
} // namespace Verifier::Dual
