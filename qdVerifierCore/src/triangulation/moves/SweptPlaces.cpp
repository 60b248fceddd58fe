#include "qdVerifierCore/src/triangulation/moves/SweptPlaces.h"

#include "geometry2d/measure/qdMinSquaredDistance.h"
#include "meshes/PointWelding.h"
#include "qdVerifierCore/src/nails/FollowWall.h"
#include "qdVerifierCore/src/nails/qdvHeightField2d.h"

#include <algorithm>
#include <cmath>
#include <functional>

namespace Verifier
{
namespace
{
using Point = SweptPlaces::Point;

constexpr float kMargin = 1e-3f; ///< nail distances: more than distances are rounded
constexpr float kSame = 0.1f;    ///< nail distances: passes of a tool that are nearer to each other count as one

/// The least height to which a piece of a tool's path can have cut anywhere within `reach` of a point.
float GetLeastHeight(const ToolWays::Cutter& cutter, const ToolWays::Piece& piece, const Point& middle, float reach)
{
    return std::min(piece.from.z, piece.to.z) +
           (cutter.IsFlat() ? cutter.heights.front() : cutter.GetLeastHeight(piece.FindGap(middle).length - reach));
}

/// How the rounding of a tool, such as a ball, touches a point of a surface.
struct Touch
{
    Point point;  ///< the touched one, moved so that the tip is one radius away from it along the normal
    float radius; ///< of the rounding; 0 if no rounding can touch there
    float least;  ///< the least Z of normals that the rounding can leave
};

Touch FindTouch(const ToolWays::Cutter& cutter, const Point& point, const Point& normal)
{
    for (const SI::qdvConvexSolid& solid : cutter.solids)
        for (const SI::qdvConvexSolid::Wall& wall : solid.GetWalls())
            if (wall.IsArc() && -normal.z >= wall.lowerSine && -normal.z <= wall.upperSine)
            {
                const float share = static_cast<float>(wall.centerDistance) / std::hypot(normal.x, normal.y);
                const auto height = static_cast<float>(solid.GetMiddle() + wall.centerHeight);
                return {point + Point(normal.x * share, normal.y * share, -height), static_cast<float>(wall.arcRadius),
                    static_cast<float>(-wall.upperSine)};
            }
    return {};
}
} // namespace

void SweptPlaces::Open(const Source& box)
{
    const ToolWays::Group& group = *box.group;
    const Cutter& cutter = *box.cutter;
    const Box near = FindReach(cutter);
    const Box::Vector middle = m_line.GetCenter();
    const float reach = Length(m_line.GetSize()) / 2;
    const ToolWays::Stretch::Pieces* const pieces = box.stretch ? &box.stretch->GetPieces() : nullptr;
    const std::vector<OrderedBoxes::Level>& levels = (pieces ? pieces->boxes : group.boxes).GetLevels();
    const std::size_t level = std::min<std::size_t>(box.level, levels.size()) - 1;
    const OrderedBoxes::Level& boxes = levels[level];
    const std::size_t end = std::min((box.index + 1) * OrderedBoxes::kInBox, boxes.size());
    for (std::size_t i = box.index * OrderedBoxes::kInBox; i < end; ++i)
    {
        const Box& inside = boxes[i];
        if (!inside.Overlaps(near))
            continue;
        if (level == 0 && pieces)
        {
            Add(MakeSource(box, pieces->all[i], i, reach));
            continue;
        }
        const Point beside = Minimum(Maximum(middle, inside.min), inside.max) - middle;
        Source next = box;
        next.height = inside.min.z + cutter.GetLeastHeight(Length(Point(beside.x, beside.y, 0)) - reach);
        next.level = level == 0 ? Source::kAll : static_cast<std::uint32_t>(level);
        next.index = level == 0 ? 0 : static_cast<std::uint32_t>(i);
        next.stretch = level == 0 ? group.stretches[i] : box.stretch;
        Add(next);
    }
}

/// Where a tool must have been to reach the line. One that is farther down has passed below the stock.
SweptPlaces::Box SweptPlaces::FindReach(const Cutter& cutter) const
{
    Box near = m_line.Grown({cutter.radius, cutter.radius, Box::kFar});
    near.min.z = m_line.min.z - cutter.length;
    return near;
}

/// Looks at a piece of a stretch. Its height holds for all places within `reach` of the middle.
SweptPlaces::Source SweptPlaces::MakeSource(
    const Source& stretch, const ToolWays::Piece& piece, std::size_t index, float reach) const
{
    const ToolWays::Piece::Gap gap = piece.FindGap(m_middle);
    return {.height = std::min(piece.from.z, piece.to.z) + stretch.cutter->GetLeastHeight(gap.length - reach),
        .moveWord = piece.moveWord + stretch.cutter->part.number,
        .index = static_cast<std::uint32_t>(index),
        .group = stretch.group,
        .cutter = stretch.cutter,
        .stretch = stretch.stretch,
        .piece = &piece,
        .gap = gap.least,
        .outwards = {gap.outwards.x, gap.outwards.y}};
}

/// Whether a piece has surely cut nothing in the surroundings of a place.
bool SweptPlaces::Misses(const Source& piece, const Point& place, float reach) const
{
    const Point way = place - m_middle;
    const float gap = piece.gap + way.x * piece.outwards[0] + way.y * piece.outwards[1];
    const float nearest = gap - reach - kMargin * m_ways->GetSpacing();
    const Cutter& cutter = *piece.cutter;
    return nearest > cutter.radius ||
           (!cutter.IsFlat() &&
               std::min(piece.piece->from.z, piece.piece->to.z) + cutter.GetLeastHeight(nearest) >= m_top);
}

void SweptPlaces::Add(const Source& next)
{
    if (next.height >= m_top)
        return;
    m_next.push_back(next);
    m_next.back().height = std::max(m_line.min.z, next.height);
    std::ranges::push_heap(m_next, std::greater());
}

/// Adds pieces of the space until none of the others can come next.
void SweptPlaces::AddOfSpace(float top)
{
    const Point middle = m_line.GetCenter();
    const float reach = Length(m_line.GetSize()) / 2;
    for (; m_space && m_nextInSpace < m_space->pieces.size(); ++m_nextInSpace)
    {
        const Source& piece = m_space->pieces[m_nextInSpace];
        if (piece.height >= top || (!m_next.empty() && m_next.front().height < piece.height))
            return;
        if (Misses(piece, middle, reach) || !piece.piece->GetBox().Overlaps(FindReach(*piece.cutter)))
            continue;
        Source next = piece;
        next.height = GetLeastHeight(*next.cutter, *next.piece, middle, reach);
        Add(next);
    }
}

/// Adds the next piece that may have cut below `top` to the sources. Only boxes that may hold such pieces are opened.
bool SweptPlaces::FindNext(float top)
{
    for (;;)
    {
        AddOfSpace(top);
        if (m_next.empty() || m_next.front().height >= top)
            return false;
        std::ranges::pop_heap(m_next, std::greater());
        const Source next = m_next.back();
        m_next.pop_back();
        if (next.piece)
        {
            m_sources.push_back(next);
            return true;
        }
        Open(next);
    }
}

void SweptPlaces::Enter(const Box& space)
{
    m_line = space.Grown(Point(20, 20, 1) * m_tolerance);
    m_middle = m_line.GetCenter();
    const float reach = Length(m_line.GetSize()) / 2 + kMargin * m_ways->GetSpacing();
    std::vector<Source>& found = m_space.emplace(m_line).pieces;
    for (const ToolWays::Group& group : m_ways->GetGroups())
        for (const Cutter& cutter : group.cutters)
            group.boxes.ForEach(FindReach(cutter),
                [&](std::size_t i)
                {
                    const Source stretch{
                        .height = 0, .group = &group, .cutter = &cutter, .stretch = group.stretches[i]};
                    const ToolWays::Stretch::Pieces& pieces = group.stretches[i]->GetPieces();
                    pieces.boxes.ForEach(FindReach(cutter),
                        [&](std::size_t piece)
                        {
                            const Source source = MakeSource(stretch, pieces.all[piece], piece, reach);
                            if (source.height < GetUncutTop())
                                found.push_back(source);
                        });
                });
    std::ranges::sort(found, std::less(), &Source::height);
}

void SweptPlaces::Lower(const Point& first, const Point& last, Places& places)
{
    constexpr std::size_t kMany = 128; // pieces at the last line: then the next ones need mostly the same
    constexpr float kNear = 4;         // nail distances
    const Box line = Box::Between(first, last).Grown(Point(10, 10, 0) * m_tolerance); // it may end just beside a wall
    if (m_space && !(m_space->box.Contains(line.min) && m_space->box.Contains(line.max)))
        m_space.reset();
    if (!m_space && m_sources.size() > kMany)
        Enter(line.Grown(Point(kNear, kNear, 0) * m_ways->GetSpacing()));
    m_line = line;
    m_next.clear();
    m_sources.clear();
    m_nextInSpace = 0;
    m_middle = (m_space ? m_space->box : m_line).GetCenter();
    m_top = first.z + std::ranges::max_element(places, {}, &Place::height)->height;
    if (!m_space)
        for (const ToolWays::Group& group : m_ways->GetGroups())
            for (const Cutter& cutter : group.cutters)
                Open({.height = 0, .group = &group, .cutter = &cutter});
    LowerAgain(first, last, places);
}

std::size_t SweptPlaces::HashLine::operator()(const std::pair<Point, Point>& line) const
{
    return cadcam::GetHash(line.first) ^ std::rotl(cadcam::GetHash(line.second), 1);
}

const SweptPlaces::Places& SweptPlaces::GetRow(const Point& first, const Point& last)
{
    constexpr std::size_t kMost = 4096; // they would take much memory, and neighbours ask soon
    if (m_rows.size() >= kMost)
        m_rows.clear();
    const auto [row, isNew] = m_rows.try_emplace({first, last});
    if (isNew)
    {
        row->second.fill({GetUncutTop() - first.z, {0, 0, 1}});
        Lower(first, last, row->second);
    }
    return row->second;
}

void SweptPlaces::LowerAgain(const Point& first, const Point& last, Places& places)
{
    m_first = first;
    m_last = last;
    const Point middle = (first + last) / 2;
    const float reach = Length(last - first) / 2;
    for (std::size_t i = 0;; ++i)
    {
        const float top = first.z + std::ranges::max_element(places, {}, &Place::height)->height;
        if ((i == m_sources.size() && !FindNext(top)) || m_sources[i].height >= top)
            break;
        const Source& source = m_sources[i];
        const bool misses = Misses(source, first, 0) && Misses(source, last, 0);
        if (!misses && GetLeastHeight(*source.cutter, *source.piece, middle, reach) < top)
            Lower(source, places);
    }
}

SweptPlaces& SweptPlaces::GetNear(const Point& point)
{
    constexpr float kWidth = 8; // of a region, in nail distances
    constexpr float kMargin = 1.5f;
    const float width = kWidth * m_ways->GetSpacing();
    const Point corner(std::floor(point.x / width) * width, std::floor(point.y / width) * width, point.z);
    std::unique_ptr<SweptPlaces>& region = m_regions[{corner.x, corner.y}];
    if (!region)
    {
        region = std::make_unique<SweptPlaces>(m_ways, m_tolerance);
        region->Enter(Box::Between(corner, corner + Point(width, width, 0))
                          .Grown(Point(kMargin, kMargin, 0) * m_ways->GetSpacing()));
    }
    return *region;
}

/// The foot of a wall is as high as the widest part of the tool was.
std::uint32_t SweptPlaces::FindFirst(const Point& point, std::uint32_t last, float margin) const
{
    std::uint32_t first = last;
    float lowest = point.z;
    for (const Source& source : m_sources)
    {
        if (source.height > lowest + margin)
            break;
        const Cutter& cutter = *source.cutter;
        const Point nearest = source.piece->FindNearest(point);
        const float foot = std::max(nearest.z + cutter.GetLeastHeight(cutter.radius), m_first.z);
        if (std::hypot(nearest.x - point.x, nearest.y - point.y) > cutter.radius || foot > lowest + margin)
            continue;
        if (source.moveWord < first || foot < lowest - margin)
            first = source.moveWord;
        lowest = std::min(lowest, foot);
    }
    return m_ways->FindCutter(first) == m_ways->FindCutter(last) ? last : first;
}

/// Returns the pieces near the tip of a tool, with the places where they are nearest to a point. If cells are high on
/// steep walls, the next pass may be far above or below, but hardly farther than the radius of the rounding.
const SweptPlaces::Passes& SweptPlaces::FindNear(
    const ToolWays::Group& group, const Point& tip, const Point& point, float radius, const Cell& cell) const
{
    constexpr Point kReach(3, 3, 10); // cells
    Point reach = kReach * cell.width;
    reach.z = std::max(reach.z, std::min(cell.height, radius));
    const Box near = Box::Between(tip, tip).Grown(reach);
    auto& [space, pieces] = m_near[&group];
    if (!space.Contains(near.min) || !space.Contains(near.max))
    {
        pieces.clear();
        for (const ToolWays::Piece& piece : group.FindPieces(space = near.Grown(2 * cell.width)))
            pieces.emplace_back(piece.GetBox(), piece.GetForward());
    }
    m_found.clear();
    for (const auto& [box, piece] : pieces)
        if (box.Overlaps(near))
            m_found.push_back({&piece, piece.FindNearestTip(point)});
    return m_found;
}

/// Finds the piece on which a rounding has cut deepest, seen along the normal. That leads to the centre of the
/// rounding.
std::optional<SweptPlaces::Light> SweptPlaces::FindLight(
    const Point& point, const Point& normal, const Cell& cell, const Cutter* only) const
{
    constexpr float kFarthest = 0.4f;   // nail distances: the point may lie so far from the surface
    constexpr float kMostWrong = 0.35f; // how far the given normal may be off
    if (!m_ways || !(normal.z > kUprightWall && normal.z < kSlope))
        return std::nullopt;
    std::optional<Light> light;
    float deepest = -kFarthest * cell.width;
    for (const ToolWays::Group& group : m_ways->GetGroups())
        for (const Cutter& cutter : group.cutters)
        {
            if (only && &cutter != only)
                continue;
            const auto [from, radius, least] = FindTouch(cutter, point, normal);
            if (radius == 0)
                continue;
            const Passes& passes = FindNear(group, from + normal * radius, from, radius, cell);
            std::optional<Pass> own;
            for (const Pass& pass : passes)
            {
                Point way = pass.tip - from;
                way.z = std::max(way.z, least * radius); // what is above the rounding is straight
                const float along = Dot(way, normal);
                const float square = along * along - Dot(way, way) + radius * radius;
                const float depth = std::sqrt(std::max(square, 0.0f)) - along;
                const Point there = Normalized(way + normal * depth);
                if (square < 0 || depth <= deepest || depth > kFarthest * cell.width ||
                    Length(there - normal) >= kMostWrong)
                    continue;
                deepest = depth;
                own = pass;
                light = {there, true};
            }
            if (own)
                LightBetween(passes, *own, radius, cell, *light);
        }
    return light;
}

std::optional<Point> SweptPlaces::FindLightOfWall(
    const Point& point, const Point& normal, std::uint32_t moveWord, float spacing) const
{
    constexpr float kLeaning = 0.2f;
    if (normal.z < -kLeaning || normal.z >= kSlope)
        return std::nullopt;
    const Cutter* const cutter = m_ways->FindCutter(moveWord);
    if (!cutter || !cutter->isRounded)
        return std::nullopt;
    const auto light =
        FindLight(point, {normal.x, normal.y, std::max(normal.z, 2 * kUprightWall)}, {spacing, spacing}, cutter);
    return light ? std::optional(light->normal) : std::nullopt;
}

/// Passes side by side leave scallops. This turns the normal in a scallop into that of the smooth surface which they
/// were to make, if the scallops are too low or too narrow to be shown one by one. At the bottom of a scallop, both are
/// the same. From one bottom to the next the light turns evenly, and at the crest between them it is at right angles to
/// the line from tip to tip.
///
///     \ pass /\ pass /
///      `.__.'  `.__.'
void SweptPlaces::LightBetween(
    const Passes& passes, const Pass& own, float radius, const Cell& cell, Light& light) const
{
    constexpr float kAside = 0.3f; // sine of the angle: what lies more ahead or behind is no pass beside this one
    constexpr float kLow = 0.22f;  // radii: passes nearer to each other leave hardly any scallops
    const Point across = Normalized(Cross(light.normal, own.piece->to - own.piece->from));
    std::array<std::pair<float, Point>, 2> sides; // how soon the crest to the next pass comes, and its turn
    sides.fill({Box::kFar, {}});
    for (const Pass& pass : passes)
    {
        const Point way = pass.tip - own.tip;
        const float length = Length(way);
        const float side = Dot(way, across);
        if (own.tip.z + way.z >= m_ways->GetUncutTop() || length < kSame * cell.width ||
            std::abs(side) < kAside * length)
            continue; // the piece has cut nothing, or belongs to the same pass
        const bool isNarrow = std::hypot(way.x, way.y) < 2 * cell.width && std::abs(way.z) < 2 * cell.height;
        if (!isNarrow && length >= kLow * radius)
            continue; // the scallop is shown
        light.isOfOnePass = false;
        const float half = length / (2 * radius);
        const float slope = Dot(light.normal, way) / length;
        if (auto& next = sides[side < 0]; half + slope < next.first)
            next = {half + slope, way * (slope / length * std::clamp((1 - slope / half) / 2, 0.0f, 1.0f))};
    }
    light.normal = Normalized(light.normal - sides[0].second - sides[1].second);
}

std::tuple<Point, Point, bool> SweptPlaces::Rounding::FindNearest(const Point& point) const
{
    const Point tip = way.FindNearest(point);
    const Point outwards = Normalized(Point(point.x - tip.x, point.y - tip.y, 0));
    const auto [_, share, foot] =
        cadcam::qdMinSquaredDistance::CalculateToArc<double>({Dot(point - tip, outwards), point.z - tip.z}, *arc);
    const auto toStock = [&](const cadcam::qdTPoint2d<double>& ofOutline)
    { return outwards * static_cast<float>(ofOutline.x) + Point(0, 0, static_cast<float>(ofOutline.y)); };
    return {tip + toStock(foot), toStock((foot - arc->GetCenter()) / arc->GetRadius()), share > 0 && share < 1};
}

std::optional<SweptPlaces::Rounding> SweptPlaces::FindRounding(
    const Point& point, const Point& normal, std::uint32_t moveWord, float margin) const
{
    constexpr float kAlike = 0.7f; // the cosine between both normals
    std::optional<Rounding> found;
    const float farthest = margin * m_ways->GetSpacing();
    std::pair nearest{true, farthest}; // whether it is another move's, and how far it is
    for (const ToolWays::Group& group : m_ways->GetGroups())
        for (const Cutter& cutter : group.cutters)
            for (const cadcam::qd2dArc<double>& arc : cutter.hollows)
            {
                const Point tip = point - Point(0, 0, static_cast<float>(arc.GetCenter().y));
                const Point reach(cutter.radius, cutter.radius, static_cast<float>(arc.GetRadius()));
                for (const ToolWays::Piece& way : group.FindPieces(Box::Between(tip, tip).Grown(reach)))
                {
                    const Rounding rounding{&arc, way, way.moveWord + cutter.part.number};
                    const auto [position, there, isInside] = rounding.FindNearest(point);
                    const std::pair distance{rounding.moveWord != moveWord, Length(position - point)};
                    if (isInside && rounding.moveWord >= moveWord && distance.second < farthest && distance < nearest &&
                        Dot(there, normal) > kAlike)
                        nearest = distance, found = rounding;
                }
            }
    return found;
}

/// Lowers places to what one piece has left. Flat tools leave a floor, and others what `qdvUprightSweep` computes. That
/// does so for neighbours along X, so lines along Y are mirrored.
void SweptPlaces::Lower(const Source& source, Places& places)
{
    using Vector = SI::qdvUprightSweep::Vector;
    constexpr double kFar = 2.0 * kUnknown;
    constexpr std::size_t kKept = 64; // sweeps: they are costly to make, and neighbouring lines need the same ones
    const Cutter& cutter = *source.cutter;
    const ToolWays::Piece& piece = *source.piece;
    const auto lower = [&](Place& known, float height, const auto& findNormal)
    {
        if (!(height < known.height || source.moveWord < known.moveWord))
            return;
        const Point normal = height > 0 ? findNormal() : Point(0, 0, 1);
        const bool isSame =
            known.way && qdvHeightField2d::IsSameFace(known.height - height, known.normal, normal, m_tolerance);
        if (height < known.height)
            known = {height, normal, &piece, isSame ? std::min(known.moveWord, source.moveWord) : source.moveWord};
        else if (isSame)
            known.moveWord = source.moveWord;
    };
    const Point way(piece.to.x - piece.from.x, piece.to.y - piece.from.y, 0);
    const float tip = std::min(piece.from.z, piece.to.z);
    const float floor = tip + cutter.GetLeastHeight(0); // a shaft begins above the tip, and some flutes below it
    const Point step = (m_last - m_first) / static_cast<float>(places.size() - 1);
    const float perSquare = 1 / std::max(Dot(way, way), std::numeric_limits<float>::min());
    std::array<float, std::tuple_size_v<Places>> squares; // of the distances from the piece, seen from above
    for (int i = 0; i < static_cast<int>(squares.size()); ++i)
    {
        const Point beside = m_first - piece.from + step * static_cast<float>(i);
        const Point aside = beside - way * std::min(std::max(Dot(beside, way) * perSquare, 0.0f), 1.0f);
        squares[i] = aside.x * aside.x + aside.y * aside.y;
    }
    const auto isWhole = [&](const auto& disc) { return static_cast<float>(disc.radius) == cutter.radius; };
    if (cutter.solids.size() == 1 && std::ranges::all_of(cutter.solids[0].GetDiscs(), isWhole) && piece.bend == 0 &&
        (piece.from.z == piece.to.z || way == Point()) && tip + cutter.length > m_first.z)
    {
        for (std::size_t i = 0; i < places.size(); ++i)
            if (squares[i] <= cutter.radius * cutter.radius)
                lower(places[i], std::max(floor - m_first.z, 0.0f), [] { return Point(0, 0, 1); });
        return;
    }
    const float margin = m_tolerance + source.group->deviation; // sweeps may be rounded otherwise
    const float aside = margin + Dot(way, way) * std::abs(piece.bend) / 6;
    const float least = tip - m_first.z - qdvHeightField2d::kSameFace * m_tolerance - margin;
    const float reach = cutter.radius + aside;
    bool mayLower = false;
    for (std::size_t i = 0; i < places.size(); ++i)
        mayLower |= (squares[i] <= reach * reach) & (places[i].height >= least + cutter.lowest);
    const auto isBelowFlank = [&](const Place& place)
    {
        const float distance = std::sqrt(squares[&place - places.data()]);
        return place.height < least + cutter.GetLeastHeight(std::max(distance - aside, 0.0f));
    };
    if (!mayLower || (!cutter.IsFlat() && std::ranges::all_of(places, isBelowFlank)))
        return; // as where others have gone along the same wall, but deeper
    const bool isMirrored = m_first.x == m_last.x;
    const auto mirror = [&](auto place) { return isMirrored ? decltype(place)(place.y, place.x, place.z) : place; };
    const Vector start = mirror(Vector(m_first));
    const double length = mirror(m_last - m_first).x;
    SI::qdvUprightSweep::Lane columns;
    for (std::size_t i = 0; i < columns.size(); ++i)
        columns[i] = start.x + length / (columns.size() - 1) * static_cast<double>(i);
    std::vector<SI::qdvUprightSweep>& sweeps = m_sweeps[&cutter];
    sweeps.resize(kKept * cutter.solids.size());
    const std::size_t slot = (qdvVertexData{.moveWord = source.moveWord}.GetMove() + source.index) % kKept;
    for (std::size_t i = 0; i < cutter.solids.size(); ++i)
    {
        SI::qdvUprightSweep& sweep = sweeps[i * kKept + slot];
        const SI::qdvConvexSolid& solid = cutter.solids[i];
        const Vector middle(0, 0, solid.GetMiddle() - start.z);
        const bool narrows = solid.GetDiscs().back().radius < solid.GetLargestRadius(); // towards its top
        const double top = narrows ? -solid.GetHalfHeight() : solid.GetHalfHeight();
        const bool getsBelow = tip + middle.z + top <= 0; // part of it, below the line
        sweep.SetWay(solid, {0, 0, 1}, mirror(Vector(piece.from)) + middle, mirror(Vector(piece.to)) + middle,
            getsBelow, isMirrored ? -piece.bend : piece.bend);
        const auto findEnds = [&](bool isUpper, SI::qdvUprightSweep::Ends& ends) {
            sweep.FindEnds(
                sweep.GetRow(start.y), columns.data(), SI::GridColumns::kPadding, {-kFar, kFar}, isUpper, ends);
        };
        SI::qdvUprightSweep::Ends ends;
        SI::qdvUprightSweep::Ends upperEnds;
        findEnds(false, ends);
        if (getsBelow)
            findEnds(true, upperEnds);
        for (std::int32_t k = 0; k < SI::GridColumns::kPadding; ++k)
            if (!getsBelow || upperEnds.heights[k] > 0)
                lower(places[k], std::max(static_cast<float>(ends.heights[k]), 0.0f),
                    [&] { return Point(mirror(ends.GetRise(k).GetNormal(false))); });
    }
}
} // namespace Verifier
