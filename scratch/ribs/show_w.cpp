#include "qdVerifierCore/src/rendering/PictureEdges.h"

#include "qdVerifierCore/src/rendering/VertexNumbers.h"

#include <numbers>
#include <cstdio>
#include <cstdlib>
#include <optional>
#include <unordered_map>

namespace Verifier
{
namespace
{
using Point = PictureEdges::Point;
using Side = PictureEdges::Side;

/// Sorts call objects inline, but not functions.
constexpr auto IsBefore = [](const Point& a, const Point& b)
{ return a.x != b.x ? a.x < b.x : a.y != b.y ? a.y < b.y : a.z < b.z; };

constexpr auto IsSideBefore = [](const Side& a, const Side& b)
{ return a.edge[0] == b.edge[0] ? IsBefore(a.edge[1], b.edge[1]) : IsBefore(a.edge[0], b.edge[0]); };

/// Where two colours alternate within some nails, as where a pass runs out over a finished face, no edge is seen.
/// There, the ways of their borders cancel each other out.
std::vector<bool> FindColorStrips(std::span<const PictureEdges::Stroke> strokes)
{
    constexpr float kSize = 0.5f;  // of a cell, in shortest lines that are drawn alone
    constexpr float kLeast = 0.5f; // of their length that remains; corners have 0.7
    std::unordered_map<std::uint64_t, std::pair<Point, float>> blocks; // of two cells each way, so they overlap
    const auto findBlock = [&](const PictureEdges::Stroke& stroke, float part, const Point& shift) -> auto&
    {
        const auto [left, right] = std::bit_cast<std::array<std::uint32_t, 2>>(stroke.colors);
        const Point way = stroke.edge[1] - stroke.edge[0];
        const Point place = (stroke.edge[0] + way * part) * (stroke.length / Length(way) / kSize) + shift;
        return blocks[GetNumber({std::floor(place.x), std::floor(place.y), std::floor(place.z)}) ^ left ^ right];
    };
    for (const PictureEdges::Stroke& stroke : strokes)
        if (const auto [left, right] = std::bit_cast<std::array<std::uint32_t, 2>>(stroke.colors); left != right)
        {
            const float count = std::ceil(2 * stroke.length / kSize);
            const Point step = (stroke.edge[left < right] - stroke.edge[left > right]) / count;
            for (float i = 0.5f; i < count; ++i)
                for (int corner = 0; corner < 8; ++corner)
                {
                    auto& [way, length] = findBlock(stroke, i / count, Point(corner & 1, corner >> 1 & 1, corner >> 2));
                    way += step;
                    length += Length(step);
                }
        }
    std::vector<bool> areStrips(strokes.size());
    for (std::size_t i = 0; i < strokes.size() && !blocks.empty(); ++i)
        if (strokes[i].colors[0] != strokes[i].colors[1])
        {
            const auto& [way, length] = findBlock(strokes[i], 0.5f, Point(0.5f, 0.5f, 0.5f));
            areStrips[i] = Length(way) < kLeast * length;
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
    constexpr float kFaint = 0.8f;  // of the least sharpness
    constexpr float kSmooth = 0.1f; // the same: a third of the angle
    const Point way = a.edge[1] - a.edge[0];
    const Point inwards = Cross(a.normals[0], way) * (a.isReversed ? -1.0f : 1.0f);
    const bool isHollow = Dot(inwards, b.normals[0]) > 0;
    Stroke stroke{a.edge, Length(way), 1};
    if (isHollow)
        stroke.faces = {a.normals[0] + a.normals[1], b.normals[0] + b.normals[1]};
    const float both = Length(a.normals[0] - b.normals[0]) + Length(a.normals[1] - b.normals[1]);
    const float sharpness = both / (2 * std::numbers::sqrt2_v<float>);
    const float square = sharpness * sharpness;
    if (a.color != b.color)
    {
        if (square <= kSmooth * GetLeastSharpness())
            stroke.colors = {(a.isReversed ? b : a).color, (a.isReversed ? a : b).color};
    }
    else if (square > GetLeastSharpness())
        stroke.sharpness = isHollow ? sharpness : square;
    else
        stroke.sharpness = square > kFaint * GetLeastSharpness() ? GetLeastSharpness() / 2 : 0;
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
        if (partner == other.end())
            return;
        if (partner->edge != side.edge)
            continue;
        if (const Stroke stroke = MakeStroke(*partner, side); stroke.sharpness > 0)
            strokes.push_back(stroke);
    }
}

PictureEdges::Choice PictureEdges::Choose(
    Strokes strokes, std::size_t first, std::size_t count, const geom::TAlignedBox3<float>& sight) const
{
    struct Place
    {
        std::uint32_t count = 0;   // of strokes that end there
        std::uint32_t strokes = 0; // all in one by xor, so that each of two tells the other one
        float sharpness = 0;       // of the sharpest one
    };
    std::vector<Place> places(2 * strokes.size());
    VertexNumbers<Point> numbers(places.size());
    std::vector<std::array<std::uint32_t, 2>> ends(strokes.size()); // places
    const std::vector<bool> areStrips = FindColorStrips(strokes);
    for (std::uint32_t i = 0; i < strokes.size(); ++i)
        for (int end = 0; end < 2 && !areStrips[i]; ++end)
        {
            ends[i][end] = numbers.Find(strokes[i].edge[end], strokes[i].edge[end]);
            Place& place = places[ends[i][end]];
            ++place.count;
            place.strokes ^= i;
            place.sharpness = std::max(place.sharpness, strokes[i].sharpness);
        }

    // Edges that are hardly sharp or wide enough for the nails are found in pieces, whose ends face each other.
    constexpr float kWidestGap = 0.33f; // two nail distances, in shortest lines that are drawn alone
    constexpr float kSideways = 3;      // added for what isn't straight ahead, or lines beside each other get mixed up
    constexpr float kStraight = 0.8f;   // cosine of the largest turn
    struct End
    {
        Point position;
        Point way; // onwards, as long as the widest gap
        std::uint32_t place;
    };
    std::vector<End> looseEnds;
    for (const Place& place : std::span(places).first(numbers.vertices.size()))
        if (place.count == 1)
        {
            const auto& [edge, length, sharpness, faces, colors] = strokes[place.strokes];
            const auto i = static_cast<std::uint32_t>(&place - places.data());
            const Point& end = numbers.vertices[i];
            looseEnds.push_back({end, (end * 2 - edge[0] - edge[1]) * (kWidestGap / length), i});
        }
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
            const Point sideways = Cross(gap, from->way);
            const float distance = Dot(gap, gap) + kSideways * Dot(sideways, sideways) / most;
            if (distance < least && Dot(from->way, to->way) < -kStraight * most && places[to->place].count == 1 &&
                places[to->place].strokes != place.strokes)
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

    Choice choice;
    choice.strokes.reserve(count);
    std::vector<std::optional<bool>> isDrawn(strokes.size());
    const auto followLine = [&](std::uint32_t start)
    {
        constexpr float kEnough = 0.9999f; // sums are rounded, and pieces begin them at different places
        constexpr float kBlunt = 0.02f;    // sharpness that lines that meet no other must have more
        constexpr float kOfOthers = 0.7f;  // adds to a line that leads from one to another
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
        const auto [fewest, most] = std::minmax({places[lineEnds[0]].count, places[lineEnds[1]].count});
        if (fewest > 1 && weight > kSpeck * std::max(length, 1.0f) && (lineEnds[0] != lineEnds[1] || most == 3))
            weight += kOfOthers * (places[lineEnds[0]].sharpness + places[lineEnds[1]].sharpness);
        else if (fewest == 1 && places[lineEnds[1]].sharpness <= strokes[line.front()].sharpness &&
                 places[lineEnds[0]].sharpness <= strokes[line.back()].sharpness)
        {
            // Ridges in reliefs fade away from their middle or a fork, so that counts against them. Edges keep on.
            const bool isRidge = strokes[line.front()].faces[0] == Point(); // and hollow only where it folds
            weight = most > 1 ? 0 : -kBlunt * length;
            for (float from = places[lineEnds[1]].count > 1 ? 0 : -1; const std::uint32_t i : line)
            {
                const float to = from + (most > 1 ? 1 : 2) * strokes[i].length / length;
                const float part = 2.25f * (from * from + from * to + to * to) - 1.25f; // 1 on the whole
                weight += getWeight(i) * part * (isRidge && strokes[i].faces[0] != Point() ? strokes[i].sharpness : 1);
                from = to;
            }
        }
        const bool isHeavy = weight >= kEnough;
        if (float raw = 0; getenv("SHOW")) { for (auto i : line) raw += getWeight(i); if (raw > 0.5f && true) {
            std::printf("%s w %.3f raw %.3f len %.2f ends %u %u", isHeavy ? "DRAWN" : "no   ", weight, raw, length, places[lineEnds[0]].count, places[lineEnds[1]].count);
            for (int e : {0, 1}) { auto& v = numbers.vertices[lineEnds[e]]; std::printf(" (%.2f,%.2f,%.2f)", v.x, v.y, v.z); } std::printf(" S %.2f %.2f |", places[lineEnds[0]].sharpness, places[lineEnds[1]].sharpness);
            if (getenv("LONG")) for (auto i : line) std::printf(" %.4f:%.4f%s", strokes[i].length, strokes[i].sharpness, strokes[i].faces[0] == Point() ? "" : "h"); std::printf("\n"); } }
        for (const std::uint32_t i : line)
            isDrawn[i] = isHeavy;
        const auto isInSight = [&](std::uint32_t end) { return sight.Contains(numbers.vertices[end]); };
        choice.isSure &= isHeavy || std::ranges::all_of(lineEnds, isInSight);
    };
    for (auto i = static_cast<std::uint32_t>(first); i < first + count; ++i)
    {
        if (!areStrips[i] && !isDrawn[i])
            followLine(i);
        if (isDrawn[i].value_or(false))
            choice.strokes.push_back(strokes[i]);
    }
    return choice;
}
} // namespace Verifier
