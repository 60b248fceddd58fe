#include "qdVerifierCore/src/rendering/PictureEdges.h"

#include "qdVerifierCore/src/rendering/VertexNumbers.h"

#include <numbers>
#include <optional>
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
/// There, the ways of their borders cancel each other out, the nearer the more.
std::vector<bool> FindColorStrips(std::span<const PictureEdges::Stroke> strokes)
{
    constexpr float kSize = 1.5f;  // of a cell, in shortest lines that are drawn alone
    constexpr float kLeast = 0.5f; // of their length that remains; corners have 0.7
    std::unordered_multimap<std::uint64_t, std::array<Point, 2>> parts; // places, in cells, and ways
    const auto getPlace = [](const PictureEdges::Stroke& stroke, float share)
    {
        const Point way = stroke.edge[1] - stroke.edge[0];
        return (stroke.edge[0] + way * share) * (stroke.length / Length(way) / kSize);
    };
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
                parts.insert({getCell(stroke, i / count, {0.5f, 0.5f, 0.5f}), {getPlace(stroke, i / count), way}});
        }
    std::vector<bool> areStrips(strokes.size());
    for (std::size_t i = 0; i < strokes.size() && !parts.empty(); ++i)
    {
        const Point middle = getPlace(strokes[i], 0.5f);
        Point sum;
        float length = 0;
        for (int corner = 0; corner < 8 && strokes[i].colors[0] != strokes[i].colors[1]; ++corner)
            for (auto [part, end] = parts.equal_range(
                     getCell(strokes[i], 0.5f, Point(corner & 1, corner >> 1 & 1, corner >> 2)));
                 part != end; ++part)
            {
                const auto& [place, way] = part->second;
                const float nearness = std::max(0.25f - Dot(place - middle, place - middle), 0.0f);
                sum += way * nearness;
                length += Length(way) * nearness;
            }
        areStrips[i] = Length(sum) < kLeast * length;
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
    constexpr float kSmooth = 0.1f;  // of the least sharpness: a third of the angle
    constexpr float kNearly = 0.94f; // the same: nails show slopes of 1 : 2, which turn hardly more, a bit blunter
    const Point way = a.edge[1] - a.edge[0];
    const Point inwards = Cross(a.normals[0], way) * (a.isReversed ? -1.0f : 1.0f);
    const bool isHollow = Dot(inwards, b.normals[0]) > 0;
    Stroke stroke{a.edge, Length(way), 1};
    if (isHollow)
        stroke.faces = {a.normals[0] + a.normals[1], b.normals[0] + b.normals[1]};
    const float both = Length(a.normals[0] - b.normals[0]) + Length(a.normals[1] - b.normals[1]);
    const float sharpness = both / (2 * std::numbers::sqrt2_v<float>);
    const float square = sharpness * sharpness;
    if (a.color == b.color && square > (isHollow ? 1 : kNearly) * GetLeastSharpness())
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
    struct Place
    {
        std::uint32_t count = 0;   // of strokes that end there
        std::uint32_t strokes = 0; // all in one by xor, so that each of two tells the other one
        float sharpness = 0;       // of the sharpest one
        float sum = 0;             // of their sharpness
        std::uint32_t drawn = 0;   // lines
    };
    std::vector<Place> places(2 * strokes.size());
    VertexNumbers<Point> numbers(places.size());
    std::vector<std::array<std::uint32_t, 2>> ends(strokes.size()); // places
    std::vector<bool> areStrips = FindColorStrips(strokes);
    for (std::uint32_t i = 0; i < strokes.size(); ++i)
        for (int end = 0; end < 2 && !areStrips[i]; ++end)
        {
            ends[i][end] = numbers.Find(strokes[i].edge[end], strokes[i].edge[end]);
            Place& place = places[ends[i][end]];
            ++place.count;
            place.strokes ^= i;
            place.sharpness = std::max(place.sharpness, strokes[i].sharpness);
            place.sum += strokes[i].sharpness;
        }

    static const float kStub = getenv("STUB") ? atof(getenv("STUB")) : 0;
    for (std::uint32_t i = 0; i < strokes.size(); ++i)
        if (const auto [fewest, most] = std::minmax({places[ends[i][0]].count, places[ends[i][1]].count});
            !areStrips[i] && fewest == 1 && most > 2 && strokes[i].length < kStub)
        {
            areStrips[i] = true;
            for (const std::uint32_t end : ends[i])
                --places[end].count, places[end].strokes ^= i, places[end].sum -= strokes[i].sharpness;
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
    for (std::uint32_t i = 0; i < numbers.vertices.size(); ++i)
        if (places[i].count == 1)
        {
            const auto& [edge, length, sharpness, faces, colors, strength] = strokes[places[i].strokes];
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
    std::vector<std::optional<bool>> isDrawn(strokes.size());
    const auto followLine = [&](std::uint32_t start, bool isLast)
    {
        constexpr float kEnough = 0.9999f; // sums are rounded, and pieces begin them at different places
        constexpr float kBlunt = 0.02f;    // sharpness that lines that meet no other must have more
        constexpr float kHeaviest = 2;     // weight of ridges in reliefs
        constexpr float kOfOthers = 0.7f;  // adds to a line that leads from one to another
        static const float kFading = getenv("FADE") ? atof(getenv("FADE")) : 5;    // length of what fades out
        static const float kSharp = getenv("SHARP") ? atof(getenv("SHARP")) : 2;      // at a right angle, nothing does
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
        const auto isLoose = [&](std::uint32_t end, std::uint32_t i) // others there aren't half as sharp, if any
        { return places[end].sum < 1.5f * strokes[i].sharpness; };
        const auto [fewest, most] = std::minmax({places[lineEnds[0]].count, places[lineEnds[1]].count});
        if (fewest > 1 && weight > kSpeck * std::max(length, 1.0f) && (lineEnds[0] != lineEnds[1] || most == 3))
            weight += kOfOthers * (places[lineEnds[0]].sharpness + places[lineEnds[1]].sharpness);
        else if (isLoose(lineEnds[1], line.front()) && isLoose(lineEnds[0], line.back()))
        {
            // Ridges in reliefs fade away from their middle or a fork, so that counts against them. Edges keep on to
            // their ends, or are too heavy to be taken for such a ridge, as where two bores cross.
            const float least = weight - kHeaviest;
            const bool isRidge = strokes[line.front()].faces[0] + strokes[line.back()].faces[0] == Point(); // may fold
            weight = most > 1 ? 0 : -kBlunt * length;
            for (float from = places[lineEnds[1]].count > 1 ? 0 : -1; const std::uint32_t i : line)
            {
                const float to = from + (most > 1 ? 1 : 2) * strokes[i].length / length;
                const float part = 2.25f * (from * from + from * to + to * to) - 1.25f; // 1 on the whole
                weight += getWeight(i) * part * (isRidge && strokes[i].faces[0] != Point() ? strokes[i].sharpness : 1);
                from = to;
            }
            weight = std::max(weight, least);
        }
        const auto isSharp = [&](std::uint32_t i) { return strokes[i].sharpness > GetLeastSharpness() / 2; };
        static const bool kLinks = !getenv("LINK");
        const bool isLink = kLinks && isLast && places[lineEnds[0]].drawn == 1 && places[lineEnds[1]].drawn == 1;
        const bool isHeavy = isLink || (weight >= kEnough && std::ranges::any_of(line, isSharp));
        for (const std::uint32_t end : lineEnds)
            places[end].drawn += isHeavy;
        for (const std::uint32_t i : line)
            isDrawn[i] = isHeavy;
        const auto isInSight = [&](std::uint32_t end) { return sight.Contains(numbers.vertices[end]); };
        choice.isSure &= isHeavy || std::ranges::all_of(lineEnds, isInSight);
        for (std::uint32_t end : lineEnds)
        {
            std::ranges::reverse(line);
            float strength = places[end].count == 1 && isInSight(end) ? 0 : 1;
            for (auto i = line.begin(); i != line.end() && strength < 1; ++i)
            {
                auto& [edge, length, sharpness, faces, colors, strengths] = strokes[*i];
                const bool isSecond = ends[*i][1] == end;
                const float least = kSharp * sharpness * (faces[0] == Point() ? 1 : sharpness);
                strengths[isSecond] = std::min(strengths[isSecond], strength + least);
                strength += length / kFading;
                strengths[!isSecond] = std::min(strengths[!isSecond], strength + least);
                end = ends[*i][!isSecond];
            }
        }
    };
    for (std::uint32_t i = 0; i < strokes.size(); ++i)
        if (!areStrips[i] && !isDrawn[i])
            followLine(i, false);
    choice.isSure = true;
    for (std::uint32_t i = 0; i < strokes.size(); ++i)
        if (!isDrawn[i].value_or(true))
            isDrawn[i].reset();
    if (const char* w = getenv("WHERE"))
    {
        float x, y, r;
        sscanf(w, "%f,%f,%f", &x, &y, &r);
        for (auto i = static_cast<std::uint32_t>(first); i < first + count; ++i)
            if (std::hypot(strokes[i].edge[0].x - x, strokes[i].edge[0].y - y) < r)
                printf("%5d %5d(%d,%d) %5d(%d,%d) len %.3f sharp %.3f %s drawn %d strip %d at %.2f %.2f %.2f\n", i, ends[i][0], places[ends[i][0]].count, places[ends[i][0]].drawn, ends[i][1], places[ends[i][1]].count, places[ends[i][1]].drawn, strokes[i].length, strokes[i].sharpness, strokes[i].faces[0] == Point() ? "ridge" : "hollow", isDrawn[i].value_or(false), int(areStrips[i]), strokes[i].edge[0].x, strokes[i].edge[0].y, strokes[i].edge[0].z);
    }
    for (auto i = static_cast<std::uint32_t>(first); i < first + count; ++i)
    {
        if (!areStrips[i] && !isDrawn[i])
            followLine(i, true);
        if (isDrawn[i].value_or(false))
            choice.strokes.push_back(strokes[i]);
    }
    return choice;
}
} // namespace Verifier
