#include <cstdio>
#include <cstdlib>
#include "qdVerifierCore/src/rendering/PictureLines.h"

#include "foundation/qdvDsu.h"
#include "qdVerifierCore/src/rendering/VertexNumbers.h"

#include <ranges>
#include <unordered_map>

namespace Verifier
{
namespace
{
using Point = PictureEdges::Point;

/// Where two colours alternate within some nails, as where a pass runs out over a finished face, no edge is seen.
/// There, the ways of their borders cancel each other out, the nearer the more. The rims of dimples beside each other
/// lean apart, however smooth they look, and are whole where they nearly touch.
std::vector<bool> FindColorStrips(
    std::span<const PictureEdges::Stroke> strokes, std::span<const std::array<std::uint32_t, 2>> ends)
{
    constexpr float kSize = 1.5f;  // of a cell, in shortest lines that are drawn alone
    constexpr float kLeast = 0.5f; // of their length that remains; corners have 0.7
    constexpr float kShort = 2;    // a way on which borders stay that go on as such, also around a tooth
    constexpr float kLean = 0.35f; // of the sum of four normals: 20 degrees part borders as half a cell does
    std::unordered_multimap<std::uint64_t, std::array<Point, 3>> parts; // places, in cells, how they lean, and ways
    const auto getPlace = [](const PictureEdges::Stroke& stroke, float share)
    {
        const Point way = stroke.edge[1] - stroke.edge[0];
        return (stroke.edge[0] + way * share) * (stroke.length / Length(way) / kSize);
    };
    const auto getLean = [](const PictureEdges::Stroke& stroke) { return (stroke.faces[0] + stroke.faces[1]) * kLean; };
    const auto getCell = [&](const PictureEdges::Stroke& stroke, float share, const Point& shift)
    {
        const auto [left, right] = std::bit_cast<std::array<std::uint32_t, 2>>(stroke.colors);
        const Point place = getPlace(stroke, share) + shift;
        return GetNumber({std::floor(place.x), std::floor(place.y), std::floor(place.z)}) ^ left ^ right;
    };
    for (const PictureEdges::Stroke& stroke : strokes)
        if (const auto [left, right] = std::bit_cast<std::array<std::uint32_t, 2>>(stroke.colors); left != right)
        {
            const float count = std::ceil(8 * stroke.length / kSize);
            const Point way = (stroke.edge[left < right] - stroke.edge[left > right]) / count;
            for (float i = 0.5f; i < count; ++i)
                parts.insert({getCell(stroke, i / count, {0.5f, 0.5f, 0.5f}),
                    {getPlace(stroke, i / count), getLean(stroke), way}});
        }
    std::vector<bool> areStrips(strokes.size());
    for (std::size_t i = 0; i < strokes.size() && !parts.empty(); ++i)
    {
        const Point middle = getPlace(strokes[i], 0.5f);
        const Point ownLean = getLean(strokes[i]);
        Point sum;
        float length = 0;
        for (int corner = 0; corner < 8 && strokes[i].colors[0] != strokes[i].colors[1]; ++corner)
            for (auto [part, end] =
                     parts.equal_range(getCell(strokes[i], 0.5f, Point(corner & 1, corner >> 1 & 1, corner >> 2)));
                 part != end; ++part)
            {
                const auto& [place, lean, way] = part->second;
                const Point apart = place - middle;
                const Point turn = lean - ownLean;
                const float nearness = std::max(0.25f - Dot(apart, apart) - Dot(turn, turn), 0.0f);
                sum += way * nearness;
                length += Length(way) * nearness;
            }
        areStrips[i] = Length(sum) < kLeast * length;
    }
    if (std::ranges::find(areStrips, true) == areStrips.end())
        return areStrips;
    std::vector<std::array<std::uint32_t, 2>> places(2 * strokes.size()); // how many end there, and all in one by xor
    for (std::uint32_t i = 0; i < strokes.size(); ++i)
        for (const std::uint32_t end : ends[i])
            places[end] = {places[end][0] + 1, places[end][1] ^ i};
    for (std::uint32_t start = 0; start < strokes.size(); ++start)
        for (std::uint32_t end : ends[start])
        {
            if (places[end][0] != 2 || areStrips[start] || !areStrips[places[end][1] ^ start])
                continue;
            std::vector way{start};
            for (float length = 0; length < kShort && places[end][0] == 2 && (way.size() == 1 || areStrips[way.back()]);
                 length += strokes[way.back()].length)
            {
                way.push_back(places[end][1] ^ way.back());
                end = ends[way.back()][ends[way.back()][0] == end];
                if (!areStrips[way.back()])
                    for (const std::uint32_t i : way)
                        areStrips[i] = false;
            }
        }
    return areStrips;
}

bool IsHollow(const PictureEdges::Stroke& stroke)
{
    return stroke.isHollow && stroke.sharpness < 1; // colours may also meet where a surface is even
}

constexpr float kWidestGap = 0.33f; // two nail distances, in shortest lines that are drawn alone
constexpr float kSharp = 0.7f;      // what others lead to, though the face between gets too narrow for the nails
constexpr float kEnough = 0.9999f;  // sums are rounded, and pieces begin them at different places
constexpr int kChange = 9;          // as if so many ended where a sharp line turns into a blunt one of its own

/// What isn't straight ahead counts more, or lines beside each other get mixed up.
float GetSquareDistance(const Point& gap, const Point& way)
{
    constexpr float kSideways = 3;
    return Dot(gap, gap) + kSideways * Dot(Cross(gap, way), Cross(gap, way)) / Dot(way, way);
}

/// Onwards from the end of a stroke, as long as the widest gap.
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
    PassFaintOnes();
}

PictureEdges::Choice PictureLines::Choose(std::size_t first, std::size_t count)
{
    PictureEdges::Choice choice;
    for (auto i = static_cast<std::uint32_t>(first); i < first + count; ++i)
    {
        if (m_lines[i] == Kind::Unknown)
            Follow(i);
        if ((m_lines[i] == Kind::Link || m_lines[i] == Kind::Short) && m_groups.empty())
            FindGroups();
        const Group group = m_lines[i] == Kind::Short ? m_groups[m_ends[i][0]] : Group{1, m_lines[i] != Kind::Open};
        if (m_lines[i] >= Kind::Short && group.share >= 1)
        {
            m_strokes[i].strength = {m_places[m_ends[i][0]].strength, m_places[m_ends[i][1]].strength};
            choice.strokes.push_back(m_strokes[i]);
        }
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
    const std::vector<bool> areStrips = FindColorStrips(m_strokes, m_ends);
    for (std::uint32_t i = 0; i < m_strokes.size(); ++i)
    {
        if (areStrips[i])
        {
            m_lines[i] = Kind::Strip;
            for (const std::uint32_t end : m_ends[i])
                m_places[end].isGap = true;
            continue;
        }
        const PictureEdges::Stroke& stroke = m_strokes[i];
        if (stroke.sharpness < 2 * m_leastSharpness)
            m_faint.push_back(i);
        Point way = (stroke.edge[1] - stroke.edge[0]) * (1 / stroke.length);
        for (const std::uint32_t end : {0, 1})
        {
            Place& place = m_places[m_ends[i][end]];
            ++place.count;
            place.strokes ^= i;
            place.sharpness = std::max(place.sharpness, stroke.sharpness);
            place.sum += stroke.sharpness;
            if (Dot(place.ways, way) > 0)
                m_turns.push_back({i, end});
            place.ways += way;
            way *= -1.0f;
        }
    }
}

/// Edges that are hardly sharp or wide enough for the nails are found in pieces, whose ends face each other.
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
        if (Place& place = m_places[i]; place.count == 1)
            looseEnds.push_back({m_positions[i], GetWayOn(m_strokes[place.strokes], m_positions[i]), i});
        else if (place.sharpness > kSharp)
        {
            const float blunt = place.sum - place.sharpness;
            if (place.count == 2 && blunt > m_leastSharpness && place.sharpness - blunt > kSharp)
                place.count = kChange;
        }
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

/// Slivers beside an edge may look like what lies across it. There its line goes out and back, but others go on.
void PictureLines::FlattenSlivers()
{
    constexpr float kLongest = 0.8f; // way around one, in shortest lines that are drawn alone
    constexpr float kNarrow = 0.28f; // ends of ways as long as each other that turn by 29 degrees
    constexpr float kBeside = 0.5f;  // at the tip of a face nothing goes on, and the ways there add up to none
    for (const auto& [i, end] : m_turns)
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

/// Lines go on past the end of a faint one that isn't drawn, as where the sides of a narrow groove turn.
void PictureLines::PassFaintOnes()
{
    constexpr float kAlike = 0.9f; // the less sharp one of those that go on, as a part of the other one
    for (const std::uint32_t i : m_faint)
    {
        if (m_lines[i] != Kind::Unknown || std::max(m_places[m_ends[i][0]].count, m_places[m_ends[i][1]].count) < 3)
            continue;
        const auto [strokes, ends, length, weight] = FindLine(i);
        if (std::min(m_places[ends[0]].count, m_places[ends[1]].count) < 3)
            continue;
        Follow(i);
        if (m_lines[i] >= Kind::Open)
            continue;
        for (const auto& [end, stroke] : {Ends{ends[0], strokes.back()}, Ends{ends[1], strokes.front()}})
            if (Place& place = m_places[end];
                place.count == 3 && place.sum - m_strokes[stroke].sharpness > (1 + kAlike) * place.sharpness)
            {
                place.count = 2;
                place.strokes ^= stroke;
            }
    }
}

void PictureLines::Follow(std::uint32_t start)
{
    Line line = FindLine(start);
    ReachOthers(line);
    const Kind kind = Weigh(line);
    const bool isShortLink = kind == Kind::Link && line.length <= 1 && line.weight > m_leastSharpness;
    for (const std::uint32_t i : line.strokes)
    {
        m_lines[i] = kind;
        for (const std::uint32_t end : m_ends[i])
            m_places[end].line = std::max(m_places[end].line, isShortLink && m_places[end].isGap ? Kind::Short : kind);
    }
    FinishEnds(line);
    if (kind == Kind::Link)
        m_links.push_back(std::move(line));
}

PictureLines::Line PictureLines::FindLine(std::uint32_t start) const
{
    Line line{{start}, m_ends[start]};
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

/// Lines get too blunt for the nails before they meet a sharp one or, on ridges, a peak. Where the face at which they
/// meet is too small for these, their ends lie beside each other.
void PictureLines::ReachOthers(Line& line)
{
    constexpr float kPeak = 0.9f;     // the cosine to one
    constexpr float kShortest = 0.5f; // of those that do, shorter than one that is drawn alone if they nearly touch it
    const auto getCounts = [&] { return std::minmax({m_places[line.ends[0]].count, m_places[line.ends[1]].count}); };
    const auto [fewest, most] = getCounts();
    if (fewest != 1 || (line.length <= kShortest && most != kChange))
        return;
    const PictureEdges::Stroke& middle = GetMiddle(line);
    const float widest = kWidestGap * Length(middle.edge[1] - middle.edge[0]) / middle.length;
    const float reach = line.length > 1 || most == kChange ? widest : widest / 3;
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
        const auto isAhead = [&](const Place& place, const Point& gap) {
            return place.sharpness > (line.length > 1 ? m_leastSharpness : kSharp) && Dot(gap, way) > 0 &&
                   GetSquareDistance(gap, way) < Dot(way, way);
        };
        const auto isPeak = [&](const Place& place, const Point& gap)
        { return place.count > 2 && place.sharpness <= kSharp && Dot(gap, way) > kPeak * Length(gap) * Length(way); };
        if (const auto sharp = leadsToSharp ? FindNearest(m_positions[end], reach, isSharp) : std::nullopt)
            end = m_ends[last][isSecond] = *sharp;
        else if (const auto peak = FindNearest(m_positions[end], reach, isPeak))
            m_strokes[last].edge[isSecond] = m_positions[end = m_ends[last][isSecond] = *peak];
        else if (line.weight < kEnough && getCounts().second > 1)
            m_places[end].isGap |=
                FindNearest(m_positions[end], IsHollow(middle) ? reach : widest, isAhead).has_value();
    }
}

PictureLines::Kind PictureLines::Weigh(const Line& line) const
{
    constexpr float kOfOthers = 0.7f; // adds to a line that leads from one to another
    constexpr float kSpeck = 0.06f;   // what weighs less is none, as between the two edges of a narrow groove
    constexpr float kStub = 0.3f;     // ends beside a line without leading there
    constexpr float kCorner = 1.3f;   // how sharp blunt edges are together that meet at one; ridges of reliefs: 1.2
    const auto& [a, b] = std::tie(m_places[line.ends[0]], m_places[line.ends[1]]);
    const auto [fewest, most] = std::minmax({a.count, b.count});
    const bool isLoop = line.ends[0] == line.ends[1];
    const bool isLink = IsMet(line.ends[0]) && IsMet(line.ends[1]) &&
                        (fewest > 1 || line.length > (IsHollow(GetMiddle(line)) ? 1 : kStub)) &&
                        (!isLoop || most == 3) &&
                        (most == kChange || line.weight > kSpeck * std::max(line.length, 1.0f));
    const bool isFromCorner =
        fewest == 1 && std::max(a.sharpness, b.sharpness) <= kSharp && std::max(a.sum, b.sum) > kCorner;
    float weight = line.weight;
    if (isLink)
        weight += most == kChange ? 1 : kOfOthers * (a.sharpness + (isLoop ? 0 : b.sharpness));
    else if (const auto [blunt, sharp] =
                 std::minmax(m_strokes[line.strokes.front()].sharpness, m_strokes[line.strokes.back()].sharpness);
             isFromCorner || (fewest == 1 && most > 1 && blunt < kSharp && sharp > kSharp))
        weight += kOfOthers; // runs out from where others end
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

/// Lines fade out where they end in a smooth face. They go on past the tip of a narrowing one: that is as wide as a
/// cell, with a faint step across to its sharp side.
void PictureLines::FinishEnds(Line& line)
{
    constexpr float kLongest = 5;  // way from a loose end to where a line is strong
    constexpr float kLean = 0.4f;  // the cosine of such a step to its line; what ends square has no tip
    constexpr float kBack = -0.8f; // along the line, where all that meets beyond the step leads
    for (std::uint32_t end : line.ends)
    {
        std::ranges::reverse(line.strokes);
        if (PictureEdges::Stroke& step = m_strokes[line.strokes[0]];
            line.strokes.size() > 1 && m_places[end].sum > 2 && step.length < kWidestGap &&
            step.sharpness < m_strokes[line.strokes[1]].sharpness / 2)
        {
            const bool isSecond = IsSecond(end, line.strokes[0]);
            const Point way = GetWayOn(m_strokes[line.strokes[1]], step.edge[!isSecond]);
            const float whole = Dot(way, way) / kWidestGap;
            const float cosine = Dot(step.edge[isSecond] - step.edge[!isSecond], way) / (whole * step.length);
            if (std::abs(cosine - kLean) < 0.3f && Dot(m_places[end].ways, way) < kBack * whole)
            {
                const auto& one = m_strokes[line.strokes[1]];
                if (std::getenv("KD")) std::printf("TIP %.2f %.2f %.2f hollow %d %d sharp %.2f step %.2f len %.2f place count %d sum %.2f sharp %.2f cosine %.2f back %.2f strokes %zu length %.2f weight %.2f\n", step.edge[isSecond].x, step.edge[isSecond].y, step.edge[isSecond].z, IsHollow(one), IsHollow(step), one.sharpness, step.sharpness, step.length, (int)m_places[end].count, m_places[end].sum, m_places[end].sharpness, cosine, Dot(m_places[end].ways, way) / whole, line.strokes.size(), line.length, line.weight);
                step.edge[isSecond] = step.edge[!isSecond] + way;
            }
        }
        for (float way = IsMet(end) || !IsInSight(end) ? kLongest : 0; const std::uint32_t i : line.strokes)
        {
            way += m_strokes[i].length;
            m_places[end].strength = std::min(m_places[end].strength, way / kLongest + m_strokes[i].sharpness);
            end = m_ends[i][!IsSecond(end, i)];
        }
    }
}

/// Edges of faces close, are sharp or hollow, or long. Reliefs have short ridges that end in smooth faces.
float PictureLines::GetShare(std::uint32_t i) const
{
    constexpr float kOfRidge = 0.07f; // pieces of a picture see farther than such a line must reach
    constexpr float kOfHollow = 0.4f;
    const PictureEdges::Stroke& stroke = m_strokes[i];
    return stroke.length * std::max(stroke.isHollow ? kOfHollow : kOfRidge, std::pow(stroke.sharpness, 5.0f));
}

void PictureLines::FindGroups()
{
    constexpr float kOfLoop = 0.4f; // short blunt ridges may fork and meet again, too
    for (std::uint32_t i = 0; i < m_strokes.size(); ++i)
        if (m_lines[i] == Kind::Unknown)
            Follow(i);
    for (const Line& link : m_links)
        for (const std::uint32_t i : link.strokes)
            m_lines[i] = std::min({m_places[link.ends[0]].line, m_places[link.ends[1]].line, Kind::Short});
    qdvDsu firsts(m_places.size());
    std::vector<float> shares(m_places.size()); // of what ends there
    for (const bool isDrawn : {true, false})    // others come last, as they close nothing
        for (std::uint32_t i = 0; i < m_strokes.size(); ++i)
            if (m_lines[i] != Kind::Strip && isDrawn == (m_lines[i] >= Kind::Short))
            {
                const auto [a, b] = m_ends[i];
                if (isDrawn)
                    shares[a] += firsts.Find(a) == firsts.Find(b) ? kOfLoop : GetShare(i);
                firsts.Unite(a, b);
            }
    m_groups.resize(m_places.size());
    for (std::uint32_t i = 0; i < m_groups.size(); ++i)
    {
        Group& group = m_groups[firsts.Find(i)];
        group.share += shares[i];
        group.isInSight &= IsInSight(i);
    }
    for (std::uint32_t i = 0; i < m_groups.size(); ++i)
        m_groups[i] = m_groups[firsts.Find(i)];
}
} // namespace Verifier
