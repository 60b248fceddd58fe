#include "qdVerifierCore/src/rendering/PictureEdges.h"

#include "foundation/qdvDsu.h"

#include <bit>
#include <cstdint>
#include <numbers>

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

/// The same for the same place, and spread evenly.
std::uint64_t GetNumber(const Point& place)
{
    constexpr std::uint64_t kSpread = 0x9E3779B97F4A7C15;
    const auto getBits = [](float value) -> std::uint64_t { return std::bit_cast<std::uint32_t>(value + 0.0f); }; // no -0
    const std::uint64_t number = (getBits(place.x) << 32 | getBits(place.y)) * kSpread;
    return (number ^ number >> 32 ^ getBits(place.z)) * kSpread;
}

void AddEdge(const PictureEdges::Edge& edge, float sharpness, PictureEdges::Strokes& strokes)
{
    if (sharpness > 0)
        strokes.push_back({edge, sharpness * Length(edge[1] - edge[0])});
}
} // namespace

Side PictureEdges::MakeSide(const PictureVertex& a, const PictureVertex& b)
{
    if (IsBefore(b.position, a.position))
        return {{b.position, a.position}, {b.normal, a.normal}, a.color, true};
    return {{a.position, b.position}, {a.normal, b.normal}, a.color};
}

/// 0 where there is no edge, 1 where colours meet, and about as much at a right angle. A side may get blunt towards one
/// of its ends, and there the edge ends with it. Tools leave blunt ridges between their passes, so these count less.
float PictureEdges::GetSharpness(const Side& a, const Side& b) const
{
    if (a.color != b.color)
        return 1;
    const float both = Length(a.normals[0] - b.normals[0]) + Length(a.normals[1] - b.normals[1]);
    const float sharpness = both / (2 * std::numbers::sqrt2_v<float>);
    const float square = sharpness * sharpness;
    const Point inwards = Cross(a.normals[0], a.edge[1] - a.edge[0]) * (a.isReversed ? -1.0f : 1.0f);
    return square <= GetLeastSharpness() ? 0 : Dot(inwards, b.normals[0]) < 0 ? square : sharpness;
}

std::vector<Side> PictureEdges::Add(std::vector<Side> sides, Strokes& strokes) const
{
    std::ranges::sort(sides, IsSideBefore);

    std::vector<Side> alone;
    for (std::size_t first = 0; first < sides.size();)
    {
        std::size_t end = first + 1;
        float sharpness = 0;
        for (; end < sides.size() && sides[end].edge == sides[first].edge; ++end)
            sharpness = std::max(sharpness, GetSharpness(sides[first], sides[end]));
        AddEdge(sides[first].edge, sharpness, strokes);
        if (end == first + 1)
            alone.push_back(sides[first]);
        first = end;
    }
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
        if (partner->edge == side.edge)
            AddEdge(side.edge, GetSharpness(*partner, side), strokes);
    }
}

PictureEdges::Edges PictureEdges::Choose(std::span<const Stroke> strokes, std::size_t first, std::size_t count)
{
    struct Place
    {
        std::uint64_t number = 0;
        std::uint32_t count = 0;   // of strokes that end there
        std::uint32_t strokes = 0; // all in one by xor, so that each of two tells the other one
    };
    std::vector<Place> places(std::bit_ceil(2 * strokes.size()));
    const std::size_t last = places.size() - 1;
    const auto findPlace = [&](const Point& point) -> Place&
    {
        const std::uint64_t number = GetNumber(point);
        for (std::size_t i = number >> 32;; ++i) // these bits depend on all of the place
            if (Place& place = places[i & last]; place.count == 0 || place.number == number)
            {
                place.number = number;
                return place;
            }
    };
    for (std::uint32_t i = 0; i < strokes.size(); ++i)
        for (const Point& end : strokes[i].edge)
        {
            Place& place = findPlace(end);
            ++place.count;
            place.strokes ^= i;
        }

    qdvDsu lines(strokes.size());
    std::vector<std::uint8_t> meetings(strokes.size()); // with other lines
    for (std::uint32_t i = 0; i < strokes.size(); ++i)
        for (const Point& end : strokes[i].edge)
            if (const Place& place = findPlace(end); place.count == 2)
                lines.Unite(i, place.strokes ^ i);
            else if (place.count > 2)
                ++meetings[i];

    struct Line
    {
        float weight = 0;
        int meetings = 0;
    };
    std::vector<Line> all(strokes.size()); // by the stroke that stands for the line
    for (std::uint32_t i = 0; i < strokes.size(); ++i)
    {
        Line& line = all[lines.Find(i)];
        line.weight += strokes[i].weight;
        line.meetings += meetings[i];
    }
    Edges edges;
    for (auto i = static_cast<std::uint32_t>(first); i < first + count; ++i)
        if (const Line& line = all[lines.Find(i)]; line.weight >= 1 || line.meetings == 2)
            edges.push_back(strokes[i].edge);
    return edges;
}
} // namespace Verifier
