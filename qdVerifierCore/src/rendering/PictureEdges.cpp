#include "qdVerifierCore/src/rendering/PictureEdges.h"

#include "foundation/qdvDsu.h"
#include "qdVerifierCore/src/rendering/VertexNumbers.h"

#include <numbers>
#include <optional>
#include <ranges>
#include <unordered_map>

namespace Verifier
{
namespace
{
using Point = PictureEdges::Point;
using Side = PictureEdges::Side;

/// Sorts call objects inline, but not functions.
constexpr auto IsBefore = [](const Point& a, const Point& b) {
    return a.x != b.x ? a.x < b.x : a.y != b.y ? a.y < b.y : a.z < b.z;
};

constexpr auto IsSideBefore = [](const Side& a, const Side& b)
{ return a.edge[0] == b.edge[0] ? IsBefore(a.edge[1], b.edge[1]) : IsBefore(a.edge[0], b.edge[0]); };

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
} // namespace

Side PictureEdges::MakeSide(const PictureVertex& a, const PictureVertex& b)
{
    if (IsBefore(b.position, a.position))
        return {{b.position, a.position}, {b.normal, a.normal}, a.color, true};
    return {{a.position, b.position}, {a.normal, b.normal}, a.color};
}

/// Its sharpness is 0 where there is no edge, and 1 where colours meet. A side may get blunt towards one of its ends,
/// and there the edge ends with it. Tools leave blunt ridges between their passes, so these count less. Lines go on
/// where an edge is just not sharp enough.
PictureEdges::Stroke PictureEdges::MakeStroke(const Side& a, const Side& b) const
{
    constexpr float kSmooth = 0.1f; // of the least sharpness: a third of the angle
    const Point way = a.edge[1] - a.edge[0];
    const Point inwards = Cross(a.normals[0], way) * (a.isReversed ? -1.0f : 1.0f);
    const bool isHollow = Dot(inwards, b.normals[0]) > 0;
    Stroke stroke{a.edge, Length(way), 1, isHollow, {a.normals[0] + a.normals[1], b.normals[0] + b.normals[1]}};
    const float both = Length(a.normals[0] - b.normals[0]) + Length(a.normals[1] - b.normals[1]);
    const float sharpness = both / (2 * std::numbers::sqrt2_v<float>);
    const float square = sharpness * sharpness;
    if (a.color == b.color && square > GetLeastSharpness())
        stroke.sharpness = isHollow ? sharpness : square;
    else if (a.color == b.color)
        stroke.sharpness = square > kFaint * GetLeastSharpness() ? GetLeastSharpness() / 2 : 0;
    else if (square <= kSmooth * GetLeastSharpness())
        stroke.colors = {(a.isReversed ? b : a).color, (a.isReversed ? a : b).color};
    return stroke;
}

std::vector<Side> PictureEdges::Add(std::vector<Side> sides, Strokes& strokes) const
{
    struct Place
    {
        const Side* first;
        std::optional<Stroke> sharpest{}; // if there are more
    };
    VertexNumbers<Edge> edges(sides.size());
    std::vector<Place> places;
    for (const Side& side : sides)
        if (const std::uint32_t i = edges.Find(side.edge, side.edge[0] + side.edge[1]); i == places.size())
            places.push_back({&side});
        else if (const Stroke stroke = MakeStroke(*places[i].first, side);
                 !places[i].sharpest || stroke.sharpness > places[i].sharpest->sharpness)
            places[i].sharpest = stroke;
    std::vector<Side> alone;
    for (const auto& [first, sharpest] : places)
        if (!sharpest)
            alone.push_back(*first);
        else if (sharpest->sharpness > 0)
            strokes.push_back(*sharpest);
    std::ranges::sort(alone, IsSideBefore);
    return alone;
}

void PictureEdges::AddBetween(std::span<const Side> border, std::span<const Side> other, Strokes& strokes) const
{
    auto partner = other.begin();
    for (const Side& side : border)
    {
        partner = std::lower_bound(partner, other.end(), side, IsSideBefore);
        if (partner != other.end() && partner->edge == side.edge)
            if (const Stroke stroke = MakeStroke(*partner, side); stroke.sharpness > 0)
                strokes.push_back(stroke);
    }
}

PictureEdges::Choice PictureEdges::Choose(
    Strokes strokes, std::size_t first, std::size_t count, const geom::TAlignedBox3<float>& sight) const
{
    enum class Line : std::uint8_t
    {
        Unknown,
        Light,
        Link,  // too light, but leads from one to another: drawn where both are
        Open,  // too light so far, but goes on beyond the sight
        Short, // drawn where it is long with all that meet
        Long
    };
    struct Place
    {
        std::uint32_t count = 0;   // of strokes that end there
        std::uint32_t strokes = 0; // all in one by xor, so that each of two tells the other one
        float sharpness = 0;       // of the sharpest one
        float sum = 0;             // of their sharpness
        Point ways{};              // the sum of those that lead away from there
        float strength = 1;        // of a line
        bool isGap = false;        // another loose end lies next to this one, or anything straight ahead
        Line line = Line::Unknown; // the heaviest that ends there
    };
    VertexNumbers<Point> numbers(strokes.size());   // most places have two of them
    std::vector<std::array<std::uint32_t, 2>> ends; // places
    ends.reserve(strokes.size());
    for (const auto& [a, b] : strokes | std::views::transform(&Stroke::edge))
        ends.push_back({numbers.Find(a, a), numbers.Find(b, b)});
    std::vector<Place> places(numbers.vertices.size());
    std::vector<std::array<std::uint32_t, 2>> turns; // strokes and the ends where another one leads back
    const std::vector<bool> areStrips = FindColorStrips(strokes, ends);
    for (std::uint32_t i = 0; i < strokes.size(); ++i)
    {
        if (areStrips[i])
            continue;
        const auto& [edge, length, sharpness, isHollow, faces, colors, strength] = strokes[i];
        Point way = (edge[1] - edge[0]) * (1 / length);
        for (const std::uint32_t end : {0, 1})
        {
            Place& place = places[ends[i][end]];
            ++place.count;
            place.strokes ^= i;
            place.sharpness = std::max(place.sharpness, sharpness);
            place.sum += sharpness;
            if (Dot(place.ways, way) > 0)
                turns.push_back({i, end});
            place.ways += way;
            way *= -1.0f;
        }
    }

    // Edges that are hardly sharp or wide enough for the nails are found in pieces, whose ends face each other.
    constexpr float kWidestGap = 0.33f; // two nail distances, in shortest lines that are drawn alone
    constexpr float kSideways = 3;      // added for what isn't straight ahead, or lines beside each other get mixed up
    constexpr float kStraight = 0.5f;   // cosine of the largest turn of blunt ones; sharp ones may have corners there
    constexpr float kHardly = 0.06f;    // of the widest gap's square: half a nail distance, where no line fades out
    constexpr float kSharp = 0.7f;      // what others lead to, though the face between gets too narrow for the nails
    constexpr int kChange = 9;          // as if so many ended where a sharp line turns into a blunt one of its own
    struct End
    {
        Point position;
        Point way; // onwards, as long as the widest gap
        std::uint32_t place;
    };
    const auto getDistance = [](const Point& gap, const Point& way)
    { return Dot(gap, gap) + kSideways * Dot(Cross(gap, way), Cross(gap, way)) / Dot(way, way); };
    std::vector<End> looseEnds;
    std::vector<std::uint32_t> sharpPlaces;
    std::vector<std::uint32_t> peaks; // where blunt ones meet
    for (std::uint32_t i = 0; i < numbers.vertices.size(); ++i)
        if (places[i].count == 1)
        {
            const auto& [edge, length, sharpness, isHollow, faces, colors, strength] = strokes[places[i].strokes];
            const Point& end = numbers.vertices[i];
            looseEnds.push_back({end, (end * 2 - edge[0] - edge[1]) * (kWidestGap / length), i});
        }
        else if (places[i].sharpness > kSharp)
        {
            sharpPlaces.push_back(i);
            const float blunt = places[i].sum - places[i].sharpness;
            if (places[i].count == 2 && blunt > GetLeastSharpness() && places[i].sharpness - blunt > kSharp)
                places[i].count = kChange;
        }
        else if (places[i].count > 2)
            peaks.push_back(i);
    std::ranges::sort(looseEnds, IsBefore, &End::position);
    for (auto from = looseEnds.begin(); from != looseEnds.end(); ++from)
    {
        Place& place = places[from->place];
        const float most = Dot(from->way, from->way);
        float least = most;
        const End* nearest = nullptr;
        for (auto to = from + 1; to != looseEnds.end() && place.count == 1; ++to)
        {
            const Point gap = to->position - from->position;
            if (gap.x * gap.x >= least)
                break;
            const float distance = getDistance(gap, from->way);
            if (Dot(gap, gap) < kHardly * most)
                place.isGap = places[to->place].isGap = true;
            const Place& other = places[to->place];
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
        const std::uint32_t j = places[nearest->place].strokes;
        const bool isSecond = ends[i][1] == from->place;
        strokes[i].edge[isSecond] = strokes[j].edge[ends[j][1] == nearest->place] =
            (from->position + nearest->position) / 2;
        ends[i][isSecond] = nearest->place;
        places[nearest->place] = {2, i ^ j};
        place.count = 0;
    }

    // Slivers beside an edge may look like what lies across it. There its line goes out and back, but others go on.
    constexpr float kSliver = 0.8f;  // the longest way around one, in shortest lines that are drawn alone
    constexpr float kNarrow = 0.28f; // ends of ways as long as each other that turn by 29 degrees
    constexpr float kBeside = 0.5f;  // at the tip of a face nothing goes on, and the ways there add up to none
    for (const auto& [i, end] : turns)
    {
        const Place& tip = places[ends[i][end]];
        const std::uint32_t j = tip.strokes ^ i;
        if (tip.count != 2 || strokes[i].length + strokes[j].length > kSliver)
            continue;
        const bool isSecond = ends[j][1] == ends[i][end];
        const Point out = strokes[i].edge[end] - strokes[i].edge[1 - end];
        const Point back = strokes[j].edge[1 - isSecond] - strokes[j].edge[isSecond];
        const Point ways = places[ends[i][1 - end]].ways + places[ends[j][1 - isSecond]].ways;
        if (Dot(out + back, out + back) < -kNarrow * Dot(out, back) &&
            Dot(ways, tip.ways) < -kBeside * Dot(tip.ways, tip.ways))
            strokes[i].edge[end] = strokes[j].edge[isSecond] = strokes[i].edge[1 - end] + (out + back) / 2;
    }

    std::vector<Line> lines(strokes.size());                                                // to which they belong
    std::vector<std::pair<std::array<std::uint32_t, 2>, std::vector<std::uint32_t>>> links; // their ends and strokes

    // Where the face at which lines meet is too small for the nails, their ends lie beside each other.
    const auto leadsOn = [&](std::uint32_t end)
    {
        const PictureEdges::Stroke& last = strokes[places[end].strokes];
        const Point& from = numbers.vertices[end];
        const Point way = (from * 2 - last.edge[0] - last.edge[1]) * (kWidestGap / last.length);
        const auto isAhead = [&](std::uint32_t place)
        {
            const Point gap = numbers.vertices[place] - from;
            return Dot(gap, way) > 0 && getDistance(gap, way) < Dot(way, way) &&
                   places[place].sharpness > GetLeastSharpness();
        };
        return std::ranges::any_of(std::views::iota(0u, static_cast<std::uint32_t>(places.size())), isAhead);
    };

    // Edges of faces close, are sharp or hollow, or long. Reliefs have short ridges that end in smooth faces.
    const auto getShare = [&](std::uint32_t i) // of what is long enough
    {
        constexpr float kOfRidge = 0.07f; // pieces of a picture see farther than such a line must reach
        constexpr float kOfHollow = 0.4f;
        const PictureEdges::Stroke& stroke = strokes[i];
        return stroke.length * std::max(stroke.isHollow ? kOfHollow : kOfRidge, std::pow(stroke.sharpness, 5.0f));
    };

    const auto followLine = [&](std::uint32_t start)
    {
        constexpr float kEnough = 0.9999f; // sums are rounded, and pieces begin them at different places
        constexpr float kOfOthers = 0.7f;  // adds to a line that leads from one to another
        constexpr float kFading = 5;       // the longest way from a loose end to where a line is strong
        constexpr float kAhead = 0.9f;     // the cosine to others that a line reaches over a gap
        constexpr float kSpeck = 0.06f;    // what weighs less is none, as between the two edges of a narrow groove
        const auto getWeight = [&](std::uint32_t i) { return strokes[i].length * strokes[i].sharpness; };
        std::vector line{start}; // from one end to the other once both are found
        float weight = getWeight(start);
        float length = strokes[start].length;
        std::array lineEnds = ends[start]; // the same for a loop, which leads nowhere unless another line ends there
        for (std::uint32_t& end : lineEnds)
        {
            const Place* place = &places[end];
            for (std::uint32_t i = start; place->count == 2 && (i ^ place->strokes) != start; place = &places[end])
            {
                i ^= place->strokes;
                line.push_back(i);
                weight += getWeight(i);
                length += strokes[i].length;
                end = ends[i][ends[i][0] == end];
            }
            std::ranges::reverse(line);
            if (place->count == 2) // a ring
                break;
        }
        const auto& [middle, middleLength, sharpness, isHollow, faces, colors, strength] =
            strokes[line[line.size() / 2]];
        const float reach = kWidestGap * Length(middle[1] - middle[0]) / middleLength;
        const auto findSharp = [&](const Point& point, float far) {
            return std::ranges::find_if(sharpPlaces, [&](auto i) { return Length(numbers.vertices[i] - point) < far; });
        };
        for (std::uint32_t& end : lineEnds)
            if (sharpness < kSharp && length > 1 && places[end].count == 1 &&
                findSharp((middle[0] + middle[1]) / 2, std::max(1.6f - 2 * sharpness, 1.0f) * reach) ==
                    sharpPlaces.end()) // very blunt ones are lost from farther beside a sharp one
                if (const auto sharp = findSharp(numbers.vertices[end], reach); sharp != sharpPlaces.end())
                {
                    std::array<std::uint32_t, 2>& last = ends[places[end].strokes];
                    end = last[last[0] != end] = *sharp;
                }
        const bool goesOn = std::max(places[lineEnds[0]].count, places[lineEnds[1]].count) == kChange;
        for (std::uint32_t& end : lineEnds) // ridges get too blunt before they reach a peak
            if (places[end].count == 1 && (length > 1 || goesOn))
            {
                const std::uint32_t last = places[end].strokes;
                const bool isSecond = ends[last][1] == end;
                const Point way = strokes[last].edge[isSecond] - strokes[last].edge[!isSecond];
                const auto isAhead = [&](std::uint32_t peak)
                {
                    const Point gap = numbers.vertices[peak] - numbers.vertices[end];
                    return Length(gap) < reach && Dot(gap, way) > kAhead * Length(gap) * Length(way);
                };
                if (const auto peak = std::ranges::find_if(peaks, isAhead); peak != peaks.end())
                    strokes[last].edge[isSecond] = numbers.vertices[end = ends[last][isSecond] = *peak];
            }
        const auto [fewest, most] = std::minmax({places[lineEnds[0]].count, places[lineEnds[1]].count});
        const bool isLoop = lineEnds[0] == lineEnds[1];
        for (const std::uint32_t end : lineEnds)
            if (places[end].count == 1 && most > 1 && length > 1 && weight < kEnough)
                places[end].isGap |= leadsOn(end);
        const auto isMet = [&](std::uint32_t end) { return places[end].count > 1 || places[end].isGap; };
        const bool isLink = (fewest > 1 || (length > 1 && std::ranges::all_of(lineEnds, isMet))) &&
                            (!isLoop || most == 3) && (most == kChange || weight > kSpeck * std::max(length, 1.0f));
        if (isLink)
            weight +=
                goesOn ? 1 : kOfOthers * (places[lineEnds[0]].sharpness + (isLoop ? 0 : places[lineEnds[1]].sharpness));
        else if (const auto [blunt, sharp] =
                     std::minmax(strokes[line.front()].sharpness, strokes[line.back()].sharpness);
                 fewest == 1 && blunt < kSharp && sharp > kSharp &&
                 std::max(places[lineEnds[0]].sum, places[lineEnds[1]].sum) > 3 * kSharp)
            weight += kOfOthers; // from a corner where all edges are sharp
        const auto isSharp = [&](std::uint32_t i) { return strokes[i].sharpness > GetLeastSharpness() / 2; };
        const auto isInSight = [&](std::uint32_t end) { return sight.Contains(numbers.vertices[end]); };
        const bool isHeavy = weight >= kEnough && std::ranges::any_of(line, isSharp);
        float share = isLoop; // the edge of a face
        for (const std::uint32_t i : line)
            share += getShare(i);
        const Line kind = isHeavy                                     ? share < 1 ? Line::Short : Line::Long
                          : !std::ranges::all_of(lineEnds, isInSight) ? Line::Open
                          : isLink && !isLoop && std::ranges::any_of(line, isSharp) ? Line::Link
                                                                                    : Line::Light;
        for (const std::uint32_t i : line)
            lines[i] = kind;
        for (const std::uint32_t end : lineEnds)
            places[end].line = std::max(places[end].line, kind);
        for (std::uint32_t end : lineEnds)
        {
            std::ranges::reverse(line);
            for (float way = isMet(end) || !isInSight(end) ? kFading : 0; const std::uint32_t i : line)
            {
                way += strokes[i].length;
                places[end].strength = std::min(places[end].strength, way / kFading + strokes[i].sharpness);
                end = ends[i][ends[i][0] == end];
            }
        }
        if (kind == Line::Link)
            links.emplace_back(lineEnds, std::move(line));
    };

    struct Group // of lines that meet
    {
        float share = 0;
        bool isInSight = true;
    };
    std::vector<Group> groups;    // not before somebody asks, as most lines are long
    std::optional<qdvDsu> firsts; // places of groups
    const auto makeGroups = [&]
    {
        constexpr float kOfLoop = 0.4f; // short blunt ridges may fork and meet again, too
        firsts.emplace(numbers.vertices.size());
        for (std::uint32_t i = 0; i < strokes.size(); ++i)
            if (!areStrips[i] && lines[i] == Line::Unknown)
                followLine(i);
        for (const auto& [lineEnds, line] : links)
            for (const std::uint32_t i : line)
                lines[i] = std::min({places[lineEnds[0]].line, places[lineEnds[1]].line, Line::Short});
        std::vector<float> shares(numbers.vertices.size()); // of what ends there
        for (const bool isDrawn : {true, false})            // others come last, as they close nothing
            for (std::uint32_t i = 0; i < strokes.size(); ++i)
                if (!areStrips[i] && isDrawn == (lines[i] >= Line::Short))
                {
                    const bool isClosed = firsts->Find(ends[i][0]) == firsts->Find(ends[i][1]);
                    shares[ends[i][0]] += isDrawn ? isClosed ? kOfLoop : getShare(i) : 0;
                    firsts->Unite(ends[i][0], ends[i][1]);
                }
        groups.resize(shares.size());
        for (std::uint32_t i = 0; i < shares.size(); ++i)
        {
            Group& group = groups[firsts->Find(i)];
            group.share += shares[i];
            group.isInSight &= sight.Contains(numbers.vertices[i]);
        }
    };

    Choice choice;
    for (auto i = static_cast<std::uint32_t>(first); i < first + count; ++i)
    {
        if (!areStrips[i] && lines[i] == Line::Unknown)
            followLine(i);
        if ((lines[i] == Line::Link || lines[i] == Line::Short) && groups.empty())
            makeGroups();
        const Group group =
            lines[i] == Line::Short ? groups[firsts->Find(ends[i][0])] : Group{1, lines[i] != Line::Open};
        if (lines[i] >= Line::Short && group.share >= 1)
        {
            strokes[i].strength = {places[ends[i][0]].strength, places[ends[i][1]].strength};
            choice.strokes.push_back(strokes[i]);
        }
        else
            choice.isSure &= group.isInSight;
    }
    return choice;
}
} // namespace Verifier
