#include "qdVerifierCore/src/rendering/PictureLines.h"

#include "foundation/qdvDsu.h"
#include "qdVerifierCore/src/rendering/VertexNumbers.h"

#include <ranges>

namespace Verifier
{
namespace
{
using Point = PictureEdges::Point;

bool IsHollow(const PictureEdges::Stroke& stroke)
{
    return stroke.isHollow && stroke.sharpness < 1; // colours may also meet where a surface is even
}

constexpr float kWidestGap = 0.33f; // that is closed: two nail distances
constexpr float kSharp = 0.7f;     // attracts ends of other lines, where the face between gets too narrow for the nails
constexpr float kSpeck = 0.06f;    // lighter ones are no lines, as those between the two edges of a narrow groove
constexpr float kEnough = 0.9999f; // the weight of a heavy line: 1 but for rounding, as pieces add it up differently
constexpr float kShortest = 0.5f;  // length of a line whose ends may be joined to others nearby

/// The squared distance across a gap to another line. What isn't straight ahead counts as farther, or lines beside each
/// other would get mixed up.
float GetSquareDistance(const Point& gap, const Point& way)
{
    constexpr float kSideways = 3;
    return Dot(gap, gap) + kSideways * Dot(Cross(gap, way), Cross(gap, way)) / Dot(way, way);
}

/// Returns a vector straight on from the end of a stroke, as long as the widest gap.
Point GetWayOn(const PictureEdges::Stroke& stroke, const Point& end)
{
    return (end * 2 - stroke.edge[0] - stroke.edge[1]) * (kWidestGap / stroke.length);
}
} // namespace

PictureLines::PictureLines(PictureEdges::Strokes strokes, float leastSharpness, const geom::TAlignedBox3<float>& sight)
    : m_strokes(std::move(strokes)), m_leastSharpness(leastSharpness), m_sight(sight)
{
    FillPlaces();
    CloseGaps();
    FlattenSlivers();
    JoinTwins();
    ReachSides();
}

PictureLines::Choice PictureLines::Choose(std::size_t first, std::size_t count)
{
    Choice choice;
    for (auto i = static_cast<std::uint32_t>(first); i < first + count; ++i)
    {
        if (m_lines[i] == Kind::Unknown)
            Follow(i);
        if ((m_lines[i] == Kind::Link || m_lines[i] == Kind::Short) && m_groups.empty())
            FindGroups();
        const Group group = m_lines[i] == Kind::Short ? m_groups[m_ends[i][0]] : Group{1, m_lines[i] != Kind::Open};
        if (m_lines[i] >= Kind::Short && group.share >= 1)
            choice.strokes.push_back(m_strokes[i]);
        else
            choice.isSure &= group.isInSight;
    }
    return choice;
}

void PictureLines::FillPlaces()
{
    VertexNumbers<Point> numbers(m_strokes.size()); // most places have two of them
    m_ends.reserve(m_strokes.size());
    for (const auto& [a, b] : m_strokes | std::views::transform(&PictureEdges::Stroke::edge))
        m_ends.push_back({numbers.Find(a, a), numbers.Find(b, b)});
    m_positions = std::move(numbers.vertices);
    m_places.resize(m_positions.size());
    m_lines.resize(m_strokes.size(), Kind::Unknown);
    for (std::uint32_t i = 0; i < m_strokes.size(); ++i)
    {
        const PictureEdges::Stroke& stroke = m_strokes[i];
        Point way = (stroke.edge[1] - stroke.edge[0]) * (1 / stroke.length);
        for (const std::uint32_t end : {0, 1})
        {
            Place& place = m_places[m_ends[i][end]];
            ++place.count;
            place.strokes ^= i;
            place.sharpness = std::max(place.sharpness, stroke.sharpness);
            place.sum += stroke.sharpness;
            if (place.count == 3 || Dot(place.ways, way) > 0)
                m_turns.push_back({i, end, place.next});
            place.next = i;
            place.ways += way;
            way *= -1.0f;
        }
    }
}

/// Closes gaps in lines. Edges that are hardly sharp enough, or hardly wide enough for the nails, are found in pieces
/// whose ends face each other.
void PictureLines::CloseGaps()
{
    constexpr float kStraight = 0.5f; // cosine of the largest turn of blunt ones; sharp ones may have corners there
    constexpr float kHardly = 0.06f;  // of the widest gap's square: half a nail distance, where no line fades out
    struct End
    {
        Point position;
        Point way; // onwards, as long as the widest gap
        std::uint32_t place;
    };
    std::vector<End> looseEnds;
    for (std::uint32_t i = 0; i < m_places.size(); ++i)
        if (const Place& place = m_places[i]; place.count == 1)
            looseEnds.push_back({m_positions[i], GetWayOn(m_strokes[place.strokes], m_positions[i]), i});
    std::ranges::sort(
        looseEnds, {}, [](const End& end) { return std::tuple(end.position.x, end.position.y, end.position.z); });
    for (auto from = looseEnds.begin(); from != looseEnds.end(); ++from)
    {
        Place& place = m_places[from->place];
        const float most = Dot(from->way, from->way);
        float least = most;
        const End* nearest = nullptr;
        for (auto to = from + 1; to != looseEnds.end() && place.count == 1; ++to)
        {
            const Point gap = to->position - from->position;
            if (gap.x * gap.x >= least)
                break;
            const float distance = GetSquareDistance(gap, from->way);
            Place& other = m_places[to->place];
            if (Dot(gap, gap) < kHardly * most)
                place.isGap = other.isGap = true;
            const float bluntness = 1 - std::min(place.sharpness, other.sharpness);
            if (distance < least && Dot(from->way, to->way) < -kStraight * bluntness * most && other.count == 1 &&
                other.strokes != place.strokes)
            {
                nearest = &*to;
                least = distance;
            }
        }
        if (!nearest)
            continue;
        const std::uint32_t i = place.strokes;
        const std::uint32_t j = m_places[nearest->place].strokes;
        const bool isSecond = IsSecond(from->place, i);
        m_strokes[i].edge[isSecond] = m_strokes[j].edge[IsSecond(nearest->place, j)] =
            (from->position + nearest->position) / 2;
        m_ends[i][isSecond] = nearest->place;
        m_places[nearest->place] = {2, i ^ j};
        place.count = 0;
    }
}

/// Removes detours of lines around slivers. A sliver is a thin triangle beside an edge that looks like the face on the
/// other side. Its own line goes out and back, while others go on from the tip:
///
///           tip
///          _.-._
///     ____/     \____     becomes     ______________
void PictureLines::FlattenSlivers()
{
    constexpr float kLongest = 0.8f; // length of a detour
    constexpr float kNarrow = 0.45f; // of how far out and back differ: they turn by 35 degrees at most
    constexpr float kBeside = 0.5f;  // how much goes on from there; at the tip of a real face nothing does
    for (const auto& [i, end, last] : m_turns)
    {
        const Place& tip = m_places[m_ends[i][end]];
        const std::uint32_t j = tip.strokes ^ i;
        if (tip.count != 2 || m_strokes[i].length + m_strokes[j].length > kLongest)
            continue;
        const bool isSecond = IsSecond(m_ends[i][end], j);
        const Point out = m_strokes[i].edge[end] - m_strokes[i].edge[1 - end];
        const Point back = m_strokes[j].edge[1 - isSecond] - m_strokes[j].edge[isSecond];
        const Point ways = m_places[m_ends[i][1 - end]].ways + m_places[m_ends[j][1 - isSecond]].ways;
        if (Dot(out + back, out + back) < -kNarrow * Dot(out, back) &&
            Dot(ways, tip.ways) < -kBeside * Dot(tip.ways, tip.ways))
            m_strokes[i].edge[end] = m_strokes[j].edge[isSecond] = m_strokes[i].edge[1 - end] + (out + back) / 2;
    }
}

/// Leaves out one of two short lines that lead from one fork to another, less than a nail distance apart. They look
/// like one, so only the sharper one stays. A border between colours in a smooth face counts less than an edge.
void PictureLines::JoinTwins()
{
    const auto findEnd = [&](std::uint32_t start, std::uint32_t stroke)
    {
        float length = 0;
        for (std::uint32_t end = start; length <= 1; stroke ^= m_places[end].strokes)
        {
            length += m_strokes[stroke].length;
            end = m_ends[stroke][!IsSecond(end, stroke)];
            if (m_places[end].count != 2)
                return length > 1 || m_places[end].count != 3 ? start : end;
        }
        return start;
    };
    const auto getBluntest = [&](const Line& line)
    {
        const auto getRank = [&](std::uint32_t i)
        {
            const PictureEdges::Stroke& stroke = m_strokes[i];
            const float sharpness = stroke.colors[0] == stroke.colors[1] ? stroke.sharpness : m_leastSharpness;
            return std::tuple(sharpness, stroke.edge[0].x, stroke.edge[0].y, stroke.edge[0].z);
        };
        return std::ranges::min(line.strokes | std::views::transform(getRank));
    };
    for (const auto& [stroke, end, last] : m_turns)
        for (const std::uint32_t from = m_ends[stroke][end]; int i : {0, 1, 2})
        {
            const Place& fork = m_places[from];
            if (fork.count != 3 || fork.next != stroke) // else it comes again
                break;
            const std::array strokes{stroke, last, fork.strokes ^ stroke ^ last};
            const std::uint32_t to = findEnd(from, strokes[i]);
            if (to == from || to != findEnd(from, strokes[(i + 1) % 3]))
                continue;
            const std::array twins{FindLine(strokes[i]), FindLine(strokes[(i + 1) % 3])};
            const Point way = m_positions[to] - m_positions[from];
            const auto getMiddle = [&](const Line& line)
            { return (GetMiddle(line).edge[0] + GetMiddle(line).edge[1]) / 2; };
            const Point gap = GetWayOn(GetMiddle(twins[0]), GetMiddle(twins[0]).edge[1]);
            if (Length(Cross(getMiddle(twins[0]) - getMiddle(twins[1]), way)) > Length(gap) / 2 * Length(way))
                continue;
            for (const std::uint32_t blunter : twins[getBluntest(twins[1]) < getBluntest(twins[0])].strokes)
            {
                m_lines[blunter] = Kind::Light;
                for (const std::uint32_t place : m_ends[blunter])
                    if (place == from || place == to)
                    {
                        --m_places[place].count;
                        m_places[place].strokes ^= blunter;
                        m_places[place].sum -= m_strokes[blunter].sharpness;
                    }
            }
        }
}

/// Joins the loose ends of lines that are too light alone to what lies straight ahead. Where a face gets narrower than
/// the nails are apart, one of its edges ends beside the other one, which goes on.
void PictureLines::ReachSides()
{
    for (std::uint32_t i = 0; i < m_places.size(); ++i)
    {
        const std::uint32_t last = m_places[i].strokes;
        if (m_places[i].count != 1 || m_places[i].isGap || m_lines[last] != Kind::Unknown || !IsInSight(i))
            continue;
        const Line line = FindLine(last);
        if (line.length <= kShortest || line.weight >= kEnough || m_places[line.ends[line.ends[0] == i]].count < 2)
            continue;
        const Point way = GetWayOn(m_strokes[last], m_positions[i]);
        const auto isAhead = [&](const Place& place, const Point& gap)
        {
            return place.sharpness > (line.length > 1 ? m_leastSharpness : kSharp) && Dot(gap, way) > 0 &&
                   GetSquareDistance(gap, way) < Dot(way, way);
        };
        const PictureEdges::Stroke& middle = GetMiddle(line);
        const float reach = Length(GetWayOn(middle, middle.edge[1])) / (line.length <= 1 && IsHollow(middle) ? 3 : 1);
        const auto ahead = FindNearest(m_positions[i], reach, isAhead);
        m_places[i].isGap = ahead.has_value();
        if (ahead && m_places[*ahead].count == 2 && m_places[*ahead].sharpness <= kSharp)
        {
            m_strokes[last].edge[IsSecond(i, last)] = m_positions[*ahead];
            m_places[*ahead].isSide = true;
        }
    }
}

void PictureLines::Follow(std::uint32_t start)
{
    Line line = FindLine(start);
    ReachOthers(line);
    const Kind kind = Weigh(line);
    for (const std::uint32_t i : line.strokes)
    {
        m_lines[i] = kind;
        for (const std::uint32_t end : m_ends[i])
            m_places[end].line = std::max(m_places[end].line, kind);
    }
    FinishEnds(line);
    if (kind == Kind::Link)
        m_links.push_back(std::move(line));
}

PictureLines::Line PictureLines::FindLine(std::uint32_t start) const
{
    Line line{{}, m_ends[start]};
    line.strokes.reserve(16); // mostly enough
    line.strokes.push_back(start);
    for (std::uint32_t& end : line.ends)
    {
        for (std::uint32_t i = start; m_places[end].count == 2 && (i ^ m_places[end].strokes) != start;)
        {
            i ^= m_places[end].strokes;
            line.strokes.push_back(i);
            end = m_ends[i][!IsSecond(end, i)];
        }
        std::ranges::reverse(line.strokes);
        if (m_places[end].count == 2) // a ring
            break;
    }
    for (const std::uint32_t i : line.strokes)
    {
        line.length += m_strokes[i].length;
        line.weight += m_strokes[i].length * m_strokes[i].sharpness;
    }
    return line;
}

template <class Condition>
std::optional<std::uint32_t> PictureLines::FindNearest(const Point& point, float reach, const Condition& isWanted)
{
    constexpr std::size_t kSlabs = 64;
    const auto none = static_cast<std::uint32_t>(m_places.size());
    const auto getSlab = [&](float x) -> std::size_t // the first one if there is no end to the sight
    { return std::min(std::max(0.0f, (x - m_sight.min.x) / (m_sight.max.x - m_sight.min.x)), 1.0f) * (kSlabs - 1); };
    if (m_slabs.empty())
    {
        m_slabs.resize(kSlabs, none);
        for (std::uint32_t i = 0; i < none; ++i)
            if (m_places[i].sharpness > m_leastSharpness)
                m_places[i].next = std::exchange(m_slabs[getSlab(m_positions[i].x)], i);
    }
    std::uint32_t nearest = none;
    for (std::size_t slab = getSlab(point.x - reach); slab <= getSlab(point.x + reach); ++slab)
        for (std::uint32_t i = m_slabs[slab]; i != none; i = m_places[i].next)
            if (const Point gap = m_positions[i] - point; Length(gap) < reach && isWanted(m_places[i], gap))
            {
                nearest = i;
                reach = Length(gap);
            }
    return nearest == none ? std::nullopt : std::optional(nearest);
}

/// Joins the ends of a line to other lines nearby. A line may get too blunt for the nails before it meets a sharp one
/// or, on ridges, a peak. Long lines that are too light alone may also end beside a blunt one, as in the corners of
/// fields that a ball mill has cleared. Where the face between is too small for the nails, both ends lie side by side.
void PictureLines::ReachOthers(Line& line)
{
    constexpr float kPeak = 0.9f;  // the cosine between the line and the way to a peak
    constexpr float kSide = -0.5f; // the same to a place beside another line
    constexpr float kLight = 0.4f; // weight of those that reach one; edges that run out at feet of corners have more
    const auto [fewest, most] = std::minmax({m_places[line.ends[0]].count, m_places[line.ends[1]].count});
    if (fewest != 1 || line.length <= kShortest)
        return;
    const PictureEdges::Stroke& middle = GetMiddle(line);
    const bool mayBeLink = line.length > 1 && most > 1 && line.weight < kLight && middle.sharpness > m_leastSharpness;
    const float widest = Length(GetWayOn(middle, middle.edge[1]));
    const float reach = line.length > 1 ? widest : widest / 3;
    const float beside = std::max(1.6f - 2 * middle.sharpness, 1.0f) * reach; // very blunt ones are lost from farther
    const auto isSharp = [](const Place& place, const Point&) { return place.count > 1 && place.sharpness > kSharp; };
    const bool leadsToSharp =
        middle.sharpness < kSharp && !FindNearest((middle.edge[0] + middle.edge[1]) / 2, beside, isSharp);
    for (std::uint32_t& end : line.ends)
    {
        if (m_places[end].count != 1)
            continue;
        const std::uint32_t last = m_places[end].strokes;
        const bool isSecond = IsSecond(end, last);
        const Point way = GetWayOn(m_strokes[last], m_positions[end]);
        const auto isBlunt = [&](const Place& place, const Point& gap)
        {
            return place.count > (mayBeLink ? 1 : 2) && place.sharpness <= kSharp &&
                   Dot(gap, way) > (mayBeLink ? kSide : kPeak) * Length(gap) * Length(way);
        };
        if (const auto sharp = leadsToSharp ? FindNearest(m_positions[end], reach, isSharp) : std::nullopt)
            end = m_ends[last][isSecond] = *sharp;
        else if (const auto blunt = FindNearest(m_positions[end], reach, isBlunt))
            m_strokes[last].edge[isSecond] = m_positions[end = m_ends[last][isSecond] = *blunt];
    }
}

/// Decides whether a line is drawn. It weighs its length times its sharpness. Lines that lead from one to another weigh
/// more, and so do those that run out from a corner of the part.
PictureLines::Kind PictureLines::Weigh(const Line& line) const
{
    constexpr float kOfOthers = 0.7f; // weight that each line adds to which this one leads
    constexpr float kStub = 0.3f;     // length of lines that just end beside another one
    constexpr float kCorner = 1.3f;   // how sharp blunt edges are together that meet at one; ridges of reliefs: 1.2
    const auto& [a, b] = std::tie(m_places[line.ends[0]], m_places[line.ends[1]]);
    const auto [fewest, most] = std::minmax({a.count, b.count});
    const bool isLoop = line.ends[0] == line.ends[1];
    const bool isLink = IsMet(line.ends[0]) && IsMet(line.ends[1]) &&
                        (fewest > 1 || line.length > (IsHollow(GetMiddle(line)) ? 1 : kStub)) &&
                        (!isLoop || most == 3) && line.weight > kSpeck;
    const bool isFromCorner =
        fewest == 1 && std::max(a.sharpness, b.sharpness) <= kSharp && std::max(a.sum, b.sum) > kCorner;
    const auto isMetAside = [&](std::uint32_t i)
    { return m_places[m_ends[i][0]].isSide || m_places[m_ends[i][1]].isSide; };
    float weight = line.weight;
    if (isLink)
        weight += kOfOthers * (a.sharpness + (isLoop ? 0 : b.sharpness));
    else if (const auto [blunt, sharp] =
                 std::minmax(m_strokes[line.strokes.front()].sharpness, m_strokes[line.strokes.back()].sharpness);
             isFromCorner || (fewest == 1 && most > 1 &&
                                 ((blunt < kSharp && sharp > kSharp) || std::ranges::any_of(line.strokes, isMetAside))))
        weight += kOfOthers; // it runs out from where others meet
    const bool isSharp = std::ranges::any_of(
        line.strokes, [&](std::uint32_t i) { return m_strokes[i].sharpness > m_leastSharpness / 2; });
    if (weight >= kEnough && isSharp)
    {
        float share = isLoop || isFromCorner; // the edge of a face
        for (const std::uint32_t i : line.strokes)
            share += GetShare(i);
        return share < 1 ? Kind::Short : Kind::Long;
    }
    if (!IsInSight(line.ends[0]) || !IsInSight(line.ends[1]))
        return Kind::Open;
    return isLink && !isLoop && isSharp ? Kind::Link : Kind::Light;
}

/// Lets a line fade out where it ends in a smooth face.
void PictureLines::FinishEnds(Line& line)
{
    constexpr float kLongest = 5; // length in which a line gets to full strength
    for (std::uint32_t end : line.ends)
    {
        std::ranges::reverse(line.strokes);
        if (!IsInSight(end) || IsMet(end))
            continue;
        std::uint32_t last = line.strokes[0];
        for (float way = 0; const std::uint32_t i : line.strokes)
        {
            way += m_strokes[i].length / kLongest;
            for (const std::uint32_t stroke : {last, i})
            {
                float& strength = m_strokes[stroke].strength[IsSecond(end, stroke)];
                strength = std::min(strength, way + m_strokes[i].sharpness);
            }
            last = i;
            end = m_ends[i][!IsSecond(end, i)];
        }
    }
}

/// How much a stroke adds to the length that lines need together to be drawn (`Kind::Short`). Edges of faces close to a
/// loop, or are sharp, hollow or long. Reliefs have short ridges that end in smooth faces, and ridges between the
/// passes of a mill are as sharp as they happen to be; both count less.
float PictureLines::GetShare(std::uint32_t i) const
{
    constexpr float kOfRidge = 0.07f; // with less, a line could reach farther than pieces of a picture look
    constexpr float kOfHollow = 0.4f;
    constexpr float kUneven = 0.7f;
    constexpr float kEven = 1.8f; // two strokes together, as a part of the sharper one
    const PictureEdges::Stroke& stroke = m_strokes[i];
    const float square = stroke.sharpness * stroke.sharpness;
    const auto isStep = [this](std::uint32_t end)
    { return m_places[end].count == 2 && m_places[end].sum < kEven * m_places[end].sharpness; };
    const bool isUneven = stroke.sharpness < kSharp && std::ranges::any_of(m_ends[i], isStep);
    return stroke.length * std::max(stroke.isHollow ? kOfHollow : kOfRidge, square * square * stroke.sharpness) *
           (isUneven ? kUneven : 1);
}

/// Joins lines that meet to groups, and adds up their lengths. Ridges end around the peak at which they meet, as nails
/// show that round, and a crease may have a gap: such ends count as meeting.
void PictureLines::FindGroups()
{
    constexpr float kOfLoop = 0.4f; // length that a loop counts for; short blunt ridges may form one, too
    constexpr float kFarthest = 2;  // from one end to another, in widest gaps
    constexpr float kAhead = 0.3f;  // the cosine to there: that of the five ridges of a star has 0.6
    for (std::uint32_t i = 0; i < m_strokes.size(); ++i)
        if (m_lines[i] == Kind::Unknown)
            Follow(i);
    std::vector<std::uint32_t> ways(m_places.size()); // how many links lead from a place to another line
    for (const Line& link : m_links)
        for (const int end : {0, 1})
            ways[link.ends[end]] += m_places[link.ends[1 - end]].line > Kind::Link;
    const auto getLine = [&](std::uint32_t end)
    { return m_places[end].line <= Kind::Link && ways[end] > 1 ? Kind::Short : m_places[end].line; };
    for (const Line& link : m_links)
        for (const std::uint32_t i : link.strokes)
            m_lines[i] = std::min({getLine(link.ends[0]), getLine(link.ends[1]), Kind::Short});
    qdvDsu firsts(m_places.size());
    std::vector<float> shares(m_places.size()); // of what ends there
    for (const bool isDrawn : {true, false})    // others come last, as they close nothing
        for (std::uint32_t i = 0; i < m_strokes.size(); ++i)
            if (isDrawn == (m_lines[i] >= Kind::Short))
            {
                const auto [a, b] = m_ends[i];
                if (isDrawn)
                    shares[a] += firsts.Find(a) == firsts.Find(b) ? kOfLoop : GetShare(i);
                firsts.Unite(a, b);
            }
    for (std::uint32_t i = 0; i < m_places.size(); ++i)
        if (const Place& place = m_places[i]; place.count == 1 && place.line >= Kind::Open)
        {
            const Point way = GetWayOn(m_strokes[place.strokes], m_positions[i]) * kFarthest;
            const auto isAhead = [&](const Place& other, const Point& gap) {
                return other.count == 1 && other.line >= Kind::Open &&
                       Dot(gap, way) > kAhead * Length(gap) * Length(way);
            };
            if (const auto next = FindNearest(m_positions[i], Length(way), isAhead))
                firsts.Unite(i, *next);
        }
    const Point anyWay = GetWayOn(m_strokes[0], m_strokes[0].edge[1]);
    const geom::TAlignedBox3<float> sight = m_sight.Grown(-kFarthest * Length(anyWay));
    m_groups.resize(m_places.size());
    for (std::uint32_t i = 0; i < m_groups.size(); ++i)
    {
        Group& group = m_groups[firsts.Find(i)];
        group.share += shares[i];
        group.isInSight &= sight.Contains(m_positions[i]);
    }
    for (std::uint32_t i = 0; i < m_groups.size(); ++i)
        m_groups[i] = m_groups[firsts.Find(i)];
}
} // namespace Verifier
