#include "qdVerifierCore/src/rendering/PictureEdges.h"

#include "qdVerifierCore/src/rendering/VertexNumbers.h"

#include <numbers>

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
} // namespace

Side PictureEdges::MakeSide(const PictureVertex& a, const PictureVertex& b)
{
    if (IsBefore(b.position, a.position))
        return {{b.position, a.position}, {b.normal, a.normal}, a.color, true};
    return {{a.position, b.position}, {a.normal, b.normal}, a.color};
}

/// Makes the stroke between two triangles. Its sharpness is 0 where there is no edge, and 1 where colours meet. Blunt
/// ridges count less, since tools leave them between their passes. Edges that are just not sharp enough are kept, as
/// lines may go on there.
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
    if (stroke.length == 0)
        stroke.sharpness = 0;
    else if (a.color == b.color && square > GetLeastSharpness())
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
        const Side* second = nullptr; // if there are more, the one that meets the first most sharply
    };
    std::vector<Place> places;
    places.reserve(sides.size());
    VertexNumbers<Edge> edges(sides.size());
    const auto getSharpness = [&](const Side* a, const Side* b) { return MakeStroke(*a, *b).sharpness; };
    for (const Side& side : sides)
        if (const std::uint32_t i = edges.Find(side.edge, side.edge[0] + side.edge[1]); i == places.size())
            places.push_back({&side});
        else if (auto& [first, second] = places[i]; !second || getSharpness(first, &side) > getSharpness(first, second))
            second = &side;
    std::vector<Side> alone;
    for (const auto& [first, second] : places)
        if (!second)
            alone.push_back(*first);
        else if (const Stroke stroke = MakeStroke(*first, *second); stroke.sharpness > 0)
            strokes.push_back(stroke);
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
} // namespace Verifier
