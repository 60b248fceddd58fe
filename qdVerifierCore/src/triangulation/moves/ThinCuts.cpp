#include "qdVerifierCore/src/triangulation/moves/ThinCuts.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <ranges>
#include <tuple>

namespace Verifier::Dual
{
namespace
{
// In nail distances.
constexpr float kWidestStraight = 0.9f; ///< half the width of a line: of wider ones, nails know enough of both sides
constexpr float kWidestUpright = 0.6f;  ///< the same for upright walls between three boards, which show them better
constexpr float kWidest = 2.1f;         ///< the same for round tools: nails tell their sides as planes, which are off
constexpr float kReach = 1.05f;         ///< of a section to either side: lines may pass a cell askew
constexpr float kLowest = 0.05f;
constexpr float kDeepest = 2;
constexpr float kOnRim = 0.02f;
constexpr float kAside = 0.2f; ///< how far pieces of one line may be beside each other

/// Whether lines of a tool may be so narrow that nails miss much of them.
bool MayCutLines(const ToolWays::Cutter& cutter, float spacing)
{
    return cutter.GetLeastHeight(kWidestStraight * spacing) > 4 * kLowest * spacing;
}

/// Where a tool has passed, and which way it went there.
struct Pass
{
    const ToolWays::Cutter* cutter;
    const ToolWays::Piece* piece;
    Vector tip;
    Vector way;

    Pass(const ToolWays::Cutter& cutter, const ToolWays::Piece& piece, const Vector& near)
        : cutter(&cutter), piece(&piece)
    {
        const float share = piece.FindNearestShare(near);
        tip = piece.GetPlace(share);
        way = piece.GetWay(share);
        way = Normalized(Vector(way.x, way.y, 0));
    }
};

/// Whether a tool has passed on two ways side by side, as where it mills a surface in rows.
bool AreRows(const Pass& a, const Pass& b, float spacing)
{
    constexpr float kParallel = 0.98f; // the cosine
    constexpr float kFarthest = 1.5f;  // radii of the tool: lines farther apart are letters or grooves
    if (a.cutter != b.cutter || std::abs(Dot(a.way, b.way)) <= kParallel)
        return false;
    const float aside = a.piece->FindAside(b.tip);
    return aside > kAside * spacing && aside < kFarthest * a.cutter->radius;
}

/// Lines come from above, and leave such faces as they are.
bool LooksDown(const Vector& normal)
{
    return normal.z < -kLowest;
}
} // namespace

/// Half the width of the widest line that counts, in nail distances.
float ThinCuts::GetWidest(const Cutter& cutter) const
{
    if (cutter.isRounded)
        return kWidest;
    return cutter.IsFlat() && m_crossings.GetStock().HasLevelNails() ? kWidestUpright : kWidestStraight;
}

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
    const auto block = ToolWays::Box::Between(
        m_crossings.GetPosition({0, 0, 0}), m_crossings.GetPosition({PlaceSet::kSide, PlaceSet::kSide, 0}));
    const ToolWays::Box space = block.Grown({kBeside * spacing, kBeside * spacing, ToolWays::Box::kFar});
    for (const ToolWays::Group& group : m_swept.GetWays()->GetGroups())
        for (const Cutter& cutter : group.cutters)
            if (MayCutLines(cutter, spacing))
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
    Crossing uncut{{0, 0, SweptPlaces::kUnknown}, {0, 0, 1}};
    float nearest = std::numeric_limits<float>::infinity();
    for (std::int32_t x = -kBeside; x <= kBeside + 1; ++x)
        for (std::int32_t y = -kBeside; y <= kBeside + 1; ++y)
            if (const qdvNail& beside = board.FindNail(nail.x + x, nail.y + y); !beside.empty())
            {
                low = std::max(low, beside[beside.size() - 2].height);
                top = std::max(top, beside.back().height);
                const Vector end(board.GetFirstAxis().GetCoordinate(nail.x + x),
                    board.GetSecondAxis().GetCoordinate(nail.y + y), board.GetBase() + beside.back().height);
                const float distance = std::hypot(end.x - place.x, end.y - place.y);
                const qdvVertexData& data = beside.back().data;
                if (!data.HasMove() && distance < nearest && data.normal.z > kLowest) // else it goes on far above
                {
                    uncut = {end, data.normal};
                    nearest = distance;
                }
                const float deepest = beside.back().height - kDeepest * m_crossings.GetStock().GetPrecision();
                m_nails.Find(board, nail + GridPoint{x, y}, deepest, board.GetLength());
            }
    return {board.GetBase() + low, board.GetBase() + top, uncut};
}

/// Whether level nails pass through a cut between two heights.
bool ThinCuts::HasLevelNails(float bottom, float top) const
{
    const qdvExtFieldWorkpiece& stock = m_crossings.GetStock();
    const qdvWorkpiece::Scaling levels = BlockCrossings::GetAxes(stock)[2];
    const auto getLevel = [&](float height) { return std::floor((height - levels.start) / levels.spacing); };
    return stock.HasLevelNails() && getLevel(bottom) != getLevel(top);
}

/// Returns the pieces of the line that passes nearest to the middle of a column, if it reaches the section there and
/// isn't a row between two others, where a milled surface has no rim. The nearest piece comes first.
std::vector<ToolWays::Piece> ThinCuts::FindLine(const Vector& middle)
{
    const float spacing = m_crossings.GetStock().GetPrecision();
    const float farthest = (kWidest + kReach) * spacing;
    const ToolWays::Box near = ToolWays::Box::Between(middle, middle).Grown({farthest, farthest, ToolWays::Box::kFar});
    std::vector<Piece> line;
    std::tuple<float, float, std::uint32_t> nearest{farthest, 0, 0};
    std::optional<Material> material;
    m_boxes.ForEach(near,
        [&](std::size_t i)
        {
            const auto& [cutter, piece] = (*m_pieces)[i];
            const Vector tip = piece.FindNearest(middle);
            const float distance = std::hypot(tip.x - middle.x, tip.y - middle.y);
            const float widest = GetWidest(*cutter) * spacing;
            if (distance >= widest + kReach * spacing)
                return;
            if (!material)
                material = FindMaterial(middle);
            const auto [low, top, _] = *material;
            const float depth = top - tip.z;
            if (depth <= cutter->GetLeastHeight(std::max(distance - kReach * spacing, 0.0f)) ||
                depth > std::min({cutter->GetLeastHeight(widest), kDeepest * spacing, top - low}) ||
                (!cutter->isRounded && HasLevelNails(tip.z, top)))
                return;
            line.push_back(piece);
            if (const std::tuple own{distance, tip.z, piece.moveWord}; own < nearest)
            {
                nearest = own;
                std::swap(line.front(), line.back());
            }
        });
    if (line.empty())
        return line;
    const Piece first = line.front();
    const Vector tip = first.FindNearest(middle);
    // Any move that comes near may change the section. Changes are known as boxes that are narrower than the tool.
    const float sight = (kWidest + kReach + BlockSurface::kNear) * spacing;
    m_nails.Note(ToolWays::Box::Between({middle.x, middle.y, tip.z}, tip + Vector(0, 0, kDeepest * spacing))
                     .Grown({sight, sight, 0}));
    const auto isOfOther = [&](const Piece& piece)
    { return first.FindAside(piece.FindNearest(middle)) > kAside * spacing; };
    const auto getPass = [&](const Piece& piece)
    { return Pass(*m_swept.GetWays()->FindCutter(piece.moveWord), piece, middle); };
    const auto hasRow = [&, pass = getPass(first)](float side)
    {
        const auto isThere = [&](const Piece& piece)
        {
            return side * Cross(pass.way, piece.FindNearest(middle) - tip).z > 0 && isOfOther(piece) &&
                   AreRows(pass, getPass(piece), spacing);
        };
        return std::ranges::any_of(line, isThere);
    };
    if (hasRow(1) && hasRow(-1))
        return {};
    std::erase_if(line, isOfOther);
    return line;
}

float ThinCuts::Column::GetAside(const Vector& place) const
{
    const auto getWay = [&](const Piece& piece)
    {
        const Vector way = place - piece.FindNearest(place);
        return Vector(way.x, way.y, 0);
    };
    Vector least = getWay(pieces.front());
    for (const Piece& piece : pieces)
        if (const Vector way = getWay(piece); Dot(way, way) < Dot(least, least))
            least = way;
    return std::copysign(Length(least), Cross(along, least).z);
}

ThinCuts::Column ThinCuts::MakeColumn(const Vector& middle)
{
    constexpr float kBeyond = 0.3f; // the cosine between the line and the way to it
    constexpr float kBeside = 0.1f; // of the piece: arcs turn little from there to their end
    Column column{.pieces = FindLine(middle)};
    if (column.pieces.empty())
        return {};
    const float spacing = m_crossings.GetStock().GetPrecision();
    const Piece& line = column.pieces.front();
    const float nearest = line.FindNearestShare(middle);
    const Vector tip = line.GetPlace(nearest);
    const Vector aside(tip.x - middle.x, tip.y - middle.y, 0);
    const bool isFirst = Length(tip - line.from) < Length(tip - line.to);
    const Vector inwards = line.GetPlace(isFirst ? kBeside : 1 - kBeside) - tip;
    if (Length(tip - (isFirst ? line.from : line.to)) < kLowest * spacing &&
        Dot(aside, inwards) > kBeyond * std::max(Length(aside), spacing / 4) * Length(inwards))
        return {}; // beyond its end
    const Vector along = line.GetWay(nearest);
    const int across = std::abs(along.x) > std::abs(along.y) ? 1 : 0;
    Vector way;
    way[across] = std::copysign(2 * kReach * spacing, across == 1 ? along.x : -along.y); // to the left
    // So cells side by side have sections one behind the other.
    const float shift = std::clamp(aside[1 - across], -spacing / 2, spacing / 2) / along[1 - across];
    const Vector start = Vector(middle.x, middle.y, m_crossings.GetStock().GetSurfaces().back().GetBase()) - way / 2 +
                         Vector(along.x, along.y, 0) * shift;
    const bool wasFlat = m_swept.GetUncutTop() < SweptPlaces::kUnknown;
    column.uncut = wasFlat ? Crossing{{0, 0, m_swept.GetUncutTop()}, {0, 0, 1}} : FindMaterial(middle).uncut;
    column.along = along;
    column.middle = column.GetAside(middle);
    AddCorners(start, way, column);
    return column;
}

SweptSection::Limits ThinCuts::GetLimits() const
{
    return {.turn = 0.02f, .fall = kLowest * m_crossings.GetStock().GetPrecision(), .bends = false};
}

/// Adds the corners of a section, unless others meet the line there: the rims, and what lies between them.
void ThinCuts::AddCorners(const Vector& start, const Vector& way, Column& column)
{
    const SweptPlaces::Place uncut{column.uncut.GetHeight(start) - start.z, column.uncut.normal};
    const SweptSection section(m_swept, start, way, uncut, GetLimits());
    if (!section.IsKnown() || !IsAlone(section, start, way, column.pieces.front()))
        return;
    const auto rims = section.FindBreaks(section.GetStart().normal, section.GetEnd().normal);
    if (!rims)
        return;
    // The section of a wide line may reach only one of its rims.
    const bool isOne = rims->last.from <= rims->first.to;
    const bool isLeft = isOne && column.GetAside(start + way * rims->first.from) > 0;
    const float from = isLeft ? 0 : rims->first.to;
    const float to = isLeft ? rims->first.from : isOne ? 1 : rims->last.from;
    if (!isLeft)
        AddCorner(rims->first, start, way, column);
    if (from < to)
        AddFloor(start + way * from, way * (to - from), uncut, column);
    if (isLeft || !isOne)
        AddCorner(rims->last, start, way, column);
}

/// Adds what lies between the rims.
void ThinCuts::AddFloor(const Vector& start, const Vector& way, const SweptPlaces::Place& uncut, Column& column)
{
    constexpr float kLevel = 0.98f;
    const SweptSection::Limits limits = GetLimits();
    const SweptSection section(m_swept, start, way, uncut, limits);
    const Cutter* const cutter = m_swept.GetWays()->FindCutter(column.pieces.front().moveWord);
    const auto isFoot = [&](const SweptSection::Break& found) // and not only the steep side of a ball
    { return !cutter || !cutter->isRounded || std::max(found.before.normal.z, found.behind.normal.z) > kLevel; };
    if (const auto feet = section.FindBreaks(section.GetStart().normal, section.GetEnd().normal);
        feet && isFoot(feet->first) && isFoot(feet->last))
    {
        AddCorner(feet->first, start, way, column);
        if (feet->last.to > feet->first.to)
            AddCorner(feet->last, start, way, column);
    }
    else if (1 - Dot(section.GetStart().normal, section.GetEnd().normal) > limits.turn) // else the floor is flat
        AddBottom(section, start, way, column);
}

/// Adds the lowest place of a round line between its rims.
void ThinCuts::AddBottom(const SweptSection& section, const Vector& start, const Vector& way, Column& column)
{
    const float first = column.GetAside(start);
    const float last = column.GetAside(start + way);
    if (first >= 0 || last <= 0)
        return;
    const float share = first / (first - last);
    const SweptPlaces::Place& place = section.GetNearest(share);
    const Vector bottom = start + way * share;
    if (place.way)
        column.corners.push_back({0, {bottom.x, bottom.y, place.way->FindNearest(bottom).z}, section.GetEnd()});
}

/// Whether everything that was cut in a section belongs to one line.
bool ThinCuts::IsAlone(const SweptSection& section, const Vector& start, const Vector& way, const Piece& line) const
{
    constexpr int kPlaces = std::tuple_size_v<SweptPlaces::Places>;
    const float spacing = m_crossings.GetStock().GetPrecision();
    const float top = std::max(section.GetStart().height, section.GetEnd().height);
    for (int i = 0; i < kPlaces; ++i)
    {
        const float share = static_cast<float>(i) / (kPlaces - 1);
        const SweptPlaces::Place& place = section.GetNearest(share);
        if (place.way && place.height < top - kLowest * spacing &&
            line.FindAside(place.way->FindNearest(start + way * share)) > kAside * spacing)
            return false;
    }
    return true;
}

/// Adds the corner at an edge, or both corners of a wall.
void ThinCuts::AddCorner(const SweptSection::Break& found, const Vector& start, const Vector& way, Column& column) const
{
    const auto& [from, to, before, behind, isWall] = found;
    const auto add = [&](float share, const SweptPlaces::Place& place, const SweptPlaces::Place& next)
    {
        const Vector foot = start + way * share;
        column.corners.push_back({column.GetAside(foot), foot + Vector(0, 0, place.height), next});
    };
    if (std::abs(before.height - behind.height) > kLowest * m_crossings.GetStock().GetPrecision())
    {
        add(from, before, before.height > behind.height ? behind : before);
        add(to, behind, behind);
    }
    else // exactly where both surfaces meet, so that all cells agree on which side of it a nail is
    {
        const float fall = SweptSection::GetFall(behind.normal, way);
        const float turn = fall - SweptSection::GetFall(before.normal, way);
        const float share = from + (behind.height - before.height + fall * (to - from)) / turn;
        add(turn == 0 ? from : std::clamp(share, from, to), behind, behind);
    }
}

/// Whether the moves know the surface at a crossing.
bool ThinCuts::IsKnown(const Crossing& end, const Crossing& uncut) const
{
    if (!end.data)
        return false;
    return end.data->HasMove() ? m_swept.Knows(end.data->moveWord)
                               : std::abs(end.position.z - uncut.GetHeight(end.position)) <
                                     kLowest * m_crossings.GetStock().GetPrecision();
}

/// Whether a round tool has passed a patch on ways side by side, as where it has milled a surface in rows, and no other
/// has engraved them. An engraved line is a single way there, or several that meet at an angle.
bool ThinCuts::HasRows(std::span<const CrossingCorner> patch) const
{
    const float spacing = m_crossings.GetStock().GetPrecision();
    std::vector<Pass> passes;
    for (const CrossingCorner& corner : patch)
    {
        const auto& [place, normal, next, isExit, data] = m_crossings[corner];
        const ToolWays::Cut cut = data ? m_swept.GetWays()->FindCut(data->moveWord) : ToolWays::Cut();
        if (cut.pieces.empty() || !cut.cutter->isRounded || !MayCutLines(*cut.cutter, spacing))
            continue;
        const auto getDistance = [&, at = place](const Piece& piece) { return piece.FindGap(at).length; };
        const Piece& piece = *std::ranges::min_element(cut.pieces, {}, getDistance);
        const Pass pass(*cut.cutter, piece, place);
        const auto isBeside = [&](const Pass& other) { return AreRows(other, pass, spacing); };
        if (std::ranges::any_of(passes, isBeside))
            return !IsEngraved(patch, *pass.cutter);
        passes.push_back(pass);
    }
    return false;
}

/// Whether another tool than that of the rows has gone deeper beside a patch, and not in rows of its own.
bool ThinCuts::IsEngraved(std::span<const CrossingCorner> patch, const Cutter& ofRows) const
{
    const float spacing = m_crossings.GetStock().GetPrecision();
    const auto getPlace = [&](const CrossingCorner& corner) { return m_crossings[corner].position; };
    ToolWays::Box box;
    for (const Vector& place : patch | std::views::transform(getPlace))
        box.Extend(place);
    const Vector middle = (box.min + box.max) / 2;
    const float farthest = (kWidest + kReach) * spacing;
    std::vector<Pass> deeper;
    std::vector<const Cutter*> inRows{&ofRows};
    const auto hasRows = [&](const Cutter* cutter) { return std::ranges::count(inRows, cutter) > 0; };
    m_boxes.ForEach(ToolWays::Box::Between(middle, middle).Grown({farthest, farthest, ToolWays::Box::kFar}),
        [&](std::size_t i)
        {
            const auto& [cutter, piece] = (*m_pieces)[i];
            if (hasRows(cutter))
                return;
            const Vector tip = piece.FindNearest(middle);
            if (tip.z >= box.max.z - kLowest * spacing ||
                std::hypot(tip.x - middle.x, tip.y - middle.y) >= (GetWidest(*cutter) + kReach) * spacing)
                return;
            const Pass pass(*cutter, piece, middle);
            if (std::ranges::any_of(deeper, [&](const Pass& other) { return AreRows(other, pass, spacing); }))
                inRows.push_back(cutter);
            else
                deeper.push_back(pass);
        });
    return !std::ranges::all_of(deeper, hasRows, &Pass::cutter);
}

bool ThinCuts::HavePieces()
{
    if (!m_pieces)
        FindPieces();
    return !m_pieces->empty();
}

bool ThinCuts::AreNear(const Place& cell, const Vector& normal, float top)
{
    constexpr float kBeside = 1.5f; // nail distances, from the middle of a cell over the next one
    if (LooksDown(normal) || !HavePieces())
        return false;
    const float spacing = m_crossings.GetStock().GetPrecision();
    const Vector middle = (m_crossings.GetPosition(cell) + m_crossings.GetPosition(cell + Place{1, 1, 1})) / 2;
    const float farthest = (kWidest + kBeside) * spacing;
    const float lowest = kLowest * spacing;
    bool isNear = false;
    m_boxes.ForEach(ToolWays::Box::Between(middle, middle).Grown({farthest, farthest, ToolWays::Box::kFar}),
        [&](std::size_t i)
        {
            const auto& [cutter, piece] = (*m_pieces)[i];
            const Vector tip = piece.FindNearest(middle);
            const float distance = std::hypot(tip.x - middle.x, tip.y - middle.y) - kBeside * spacing;
            const bool hasCut = std::min(piece.from.z, piece.to.z) < top - lowest; // else it only touches the face
            isNear |= hasCut && distance < GetWidest(*cutter) * spacing &&
                      tip.z + cutter->GetLeastHeight(std::max(distance, 0.0f)) < top + lowest;
        });
    return isNear;
}

std::optional<Outline::OutlineCorners> ThinCuts::Find(const Place& cell, std::span<const CrossingCorner> patch)
{
    if (!HavePieces()) // as with most tools
        return std::nullopt;
    const auto looksDown = [&](const CrossingCorner& corner) { return LooksDown(m_crossings[corner].normal); };
    if (std::ranges::any_of(patch, looksDown) || HasRows(patch))
        return std::nullopt;
    const Column& column = GetColumn(cell);
    const auto isKnown = [&](const CrossingCorner& corner) { return IsKnown(m_crossings[corner], column.uncut); };
    if (column.corners.empty() || !std::ranges::all_of(patch, isKnown))
        return std::nullopt;
    const auto getAside = [&](const CrossingCorner& corner) // a rim that runs along the nail counts as beside it
    {
        const float aside = column.GetAside(m_crossings[corner].position);
        return aside + std::copysign(kOnRim * m_crossings.GetStock().GetPrecision(), aside);
    };
    const auto [first, last] = std::ranges::minmax(patch | std::views::transform(getAside));
    const float low = m_crossings.GetPosition(cell).z;
    const float high = m_crossings.GetPosition(cell + Place{1, 1, 1}).z;
    const auto crosses = [&](float level) // else no other cell shows what lies beyond
    { return std::ranges::any_of(patch, [&](const auto& corner) { return m_crossings[corner].position.z == level; }); };
    std::vector<Corner> between;
    std::ranges::copy_if(column.corners, std::back_inserter(between),
        [&, first = first, last = last](const Corner& corner)
        {
            const bool isInCell = (corner.place.z >= low || !crosses(low)) && (corner.place.z < high || !crosses(high));
            return isInCell && corner.aside > first && corner.aside < last;
        });
    if (between.empty())
        return std::nullopt;
    Outline::OutlineCorners found;
    for (const auto& [aside, place, behind] : between)
    {
        found.places.push_back(place);
        qdvVertexData& face = found.faces.emplace_back(*m_crossings[patch.front()].data);
        std::tie(face.normal, face.moveWord) = std::tie(behind.normal, behind.moveWord);
    }
    // Each nail has the next corner towards the middle of the cell, and what crosses a level the nearest one.
    const auto findCorner = [&](const CrossingCorner& corner)
    {
        const float aside = getAside(corner);
        if (const float height = m_crossings[corner].position.z; height == low || height == high)
            return std::ranges::min_element(
                between, {}, [&](const Corner& other) { return std::abs(other.aside - aside); });
        const auto next = std::ranges::lower_bound(between, aside, {}, &Corner::aside);
        const bool isNext = next == between.begin() || (aside < column.middle && next != between.end());
        return isNext ? next : next - 1;
    };
    for (const CrossingCorner& corner : patch)
        found.ofEnds.push_back(static_cast<std::uint32_t>(findCorner(corner) - between.begin()));
    return found;
}
} // namespace Verifier::Dual
