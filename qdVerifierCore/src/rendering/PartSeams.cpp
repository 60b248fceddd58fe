/*
 * Closes the gaps between surfaces that were made separately for overlapping boxes. Region 0 lies
 * outside all boxes, region i + 1 belongs to part i, and later parts take precedence over earlier
 * ones. FindRim collects the triangle sides of one region's picture that lie on box faces and have
 * no partner. Fill takes these rims, indexed by region, sorts them by the pair of regions they
 * separate, joins their sides to lines and zips facing lines together with triangles. Positions
 * are compared exactly throughout, so neighbouring triangles must share identical corners.
 */
#include "qdVerifierCore/src/rendering/PartSeams.h"

#include "qdVerifierCore/src/rendering/PictureEdges.h"
#include "qdVerifierCore/src/triangulation/ZipRims.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <tuple>

namespace Verifier
{
namespace
{
using Point = cadcam::qdTPoint3d<float>;
using Side = PartSeams::Side;
using Line = std::vector<PictureVertex>; ///< closed if it ends where it begins

// Orders places by x, then y, then z, without any tolerance, so that they can serve as keys.
struct IsBefore
{
    bool operator()(const Point& a, const Point& b) const { return std::tie(a.x, a.y, a.z) < std::tie(b.x, b.y, b.z); }
};

/// Forgets sides that meet those of another triangle.
void DropPartners(PartSeams::Rim& rim)
{
    const auto getKey = [](const Side& side)
    {
        const auto& [a, b] = std::minmax(side.from.position, side.to.position, IsBefore());
        return std::tie(a.x, a.y, a.z, b.x, b.y, b.z);
    };
    // Both directions of a side have the same key, so partners become neighbours and the last side
    // kept is the only one to compare with. Of A-B, A-B and B-A, one A-B remains.
    std::ranges::sort(rim, [&](const Side& a, const Side& b) { return getKey(a) < getKey(b); });
    PartSeams::Rim alone;
    for (const Side& side : rim)
        if (!alone.empty() && alone.back().from.position == side.to.position &&
            alone.back().to.position == side.from.position)
            alone.pop_back();
        else
            alone.push_back(side);
    rim = std::move(alone);
}

/// Those that end within the border come first.
std::vector<Line> FindLines(const PartSeams::Rim& rim)
{
    std::multimap<Point, const Side*, IsBefore> next;
    // Counts the sides that leave a place minus those that arrive. For A-B and B-C, A has 1, B has
    // 0 and C has -1, so an open line begins at A.
    std::map<Point, int, IsBefore> starts;
    for (const Side& side : rim)
    {
        next.emplace(side.from.position, &side);
        ++starts[side.from.position];
        --starts[side.to.position];
    }
    std::vector<Line> lines;
    const auto follow = [&](const Point& start)
    {
        // The place may be a key of the map itself, so it is read only before the first side is
        // erased.
        Line line{next.find(start)->second->from};
        for (auto side = next.find(start); side != next.end(); side = next.find(line.back().position))
        {
            line.push_back(side->second->to);
            next.erase(side);
        }
        lines.push_back(std::move(line));
    };
    for (const auto& [place, count] : starts)
        for (int i = 0; i < count; ++i)
            follow(place);
    // Once the open lines are taken out, as many sides arrive at each place as leave it, so every
    // walk from here on returns to its beginning.
    while (!next.empty())
        follow(next.begin()->first);
    return lines;
}

bool IsClosed(const Line& line)
{
    return line.front().position == line.back().position;
}

float GetDistance(const Line& a, const Line& b)
{
    constexpr float kOtherKind = 1e6f;
    const auto getBox = [](const Line& line)
    {
        geom::TAlignedBox3<float> box;
        for (const PictureVertex& vertex : line)
            box.Extend(vertex.position);
        return box;
    };
    const auto first = getBox(a);
    const auto second = getBox(b);
    // The penalty pairs an open line with a closed one only if no line of its own kind is left, at
    // usual sizes of the model.
    return Length(first.min - second.min) + Length(first.max - second.max) +
           (IsClosed(a) == IsClosed(b) ? 0 : kOtherKind);
}

/// Turns a closed line so that it begins where it is nearest to the place.
void BeginNear(const Point& place, Line& line)
{
    if (!IsClosed(line))
        return;
    // The first vertex is repeated at the end. It is removed before turning and added again
    // afterwards, or it would end up twice in the middle.
    line.pop_back();
    std::ranges::rotate(line,
        std::ranges::min_element(line, {}, [&](const PictureVertex& each) { return Length(each.position - place); }));
    line.push_back(line.front());
}

/// In the colour that most of its corners have, and lit as one surface.
void AddTriangle(PictureVertex a, PictureVertex b, PictureVertex c, Picture& picture)
{
    // Zipping and closing may yield triangles with two equal corners; they have no area and are
    // dropped here.
    if (a.position == b.position || b.position == c.position || c.position == a.position)
        return;
    // If b and c differ, a either agrees with one of them or all three differ, and then a serves
    // as well. The reference points to one of the corners changed below, but that corner is only
    // assigned its own values.
    const PictureVertex& usual = b.kind == c.kind ? b : a;
    for (PictureVertex* const vertex : {&a, &b, &c})
    {
        vertex->kind = usual.kind;
        vertex->color = usual.color;
        if (PictureEdges::IsSharp(vertex->normal, usual.normal))
            vertex->normal = usual.normal;
    }
    picture.push_back({a, b, c});
}

/// Fills what the line surrounds.
void Close(const Line& line, Picture& picture)
{
    // Makes a fan around the first vertex, running against the line so that it faces the same way
    // as the surface beside it. The closed line A, B, C, D, A gives C-B-A and D-C-A; the last
    // triangle has two equal corners and is dropped.
    for (std::size_t i = 2; i < line.size(); ++i)
        AddTriangle(line[i], line[i - 1], line[0], picture);
}
} // namespace

/// Between two regions.
struct PartSeams::Border
{
    std::array<Rim, 2> rims; ///< of the lower and the upper one

    void Fill(Picture& picture) const
    {
        std::vector<Line> others = FindLines(rims[1]);
        for (const Line& line : FindLines(rims[0]))
        {
            const auto nearest =
                std::ranges::min_element(others, {}, [&](const Line& other) { return GetDistance(line, other); });
            // This happens only when no lines of the upper region are left.
            if (nearest == others.end())
            {
                Close(line, picture);
                continue;
            }
            Line other = std::move(*nearest);
            others.erase(nearest);
            // Surfaces on both sides of a border run along it in opposite directions. Reversed,
            // the two lines run side by side, and each new triangle meets its surface in the
            // opposite direction.
            std::ranges::reverse(other);
            BeginNear(line.front().position, other);
            Dual::ZipRims(
                line.size() - 1, other.size() - 1,
                [&](std::size_t i, std::size_t k) { return Length(other[k].position - line[i].position); },
                [&](std::size_t i, std::size_t k) { AddTriangle(line[i + 1], line[i], other[k], picture); },
                [&](std::size_t i, std::size_t k) { AddTriangle(other[k], other[k + 1], line[i], picture); });
        }
        // Lines that found no counterpart are closed by themselves.
        for (const Line& line : others)
            Close(line, picture);
    }
};

PartSeams::PartSeams(std::vector<Part> parts, float precision) : m_parts(std::move(parts)), m_coarsest(precision)
{
    for (const Part& part : m_parts)
        m_finest = std::min(m_finest, part.precision);
    for (int axis = 0; axis < 3; ++axis)
    {
        std::vector<float>& planes = m_planes[axis];
        for (const Part& part : m_parts)
            planes.insert(planes.end(), {part.box.min[axis], part.box.max[axis]});
        // Add searches these planes by bisection, so they must be sorted.
        std::ranges::sort(planes);
        planes.erase(std::ranges::unique(planes).begin(), planes.end());
    }
}

PartSeams::Rim PartSeams::FindRim(const Picture& picture, std::int32_t region) const
{
    AlignedBox space;
    for (const auto& triangle : picture)
        for (const PictureVertex& vertex : triangle)
            space.Extend(vertex.position);
    std::vector<std::int32_t> near; // the part's own box and those that lie over it
    // Parts before the region's own one lie beneath it and don't bound it. Region 0 has no box of
    // its own and checks all parts.
    for (std::int32_t i = std::max(region - 1, 0); i < static_cast<std::int32_t>(m_parts.size()); ++i)
    {
        const Point margin{m_parts[i].precision, m_parts[i].precision, m_parts[i].precision};
        if (AlignedBox{m_parts[i].box.min - margin, m_parts[i].box.max + margin}.Overlaps(space))
            near.push_back(i);
    }
    Rim rim;
    for (const auto& triangle : picture)
        for (int i = 0; i < 3; ++i)
        {
            Side side{triangle[i], triangle[(i + 1) % 3], 0, 0};
            // The search ends at the first box with a matching face, and FindBorder leaves that
            // face's axis and place in the side.
            if (std::ranges::any_of(near, [&](std::int32_t part) { return FindBorder(side, region, part); }))
                rim.push_back(side);
        }
    DropPartners(rim);
    return rim;
}

/// Whether the side lies in one of the box. Surfaces are cut exactly there, but those of the part itself end where they
/// can.
bool PartSeams::FindBorder(Side& side, std::int32_t region, std::int32_t part) const
{
    constexpr float kExact = 0.01f;
    const auto& [box, precision] = m_parts[part];
    // With precision 1, a side of the part's own surface may lie 0.5 off the face, but one at
    // another part's box only 0.01.
    const float tolerance = (region - 1 == part ? 0.5f : kExact) * precision;
    const Point margin{tolerance, tolerance, tolerance};
    // Face planes are endless, so the middle of the side must also lie at the box itself.
    if (!AlignedBox{box.min - margin, box.max + margin}.Contains((side.from.position + side.to.position) / 2))
        return false;
    for (int axis = 0; axis < 3; ++axis)
        for (const float place : {box.min[axis], box.max[axis]})
            if (std::abs(side.from.position[axis] - place) <= tolerance &&
                std::abs(side.to.position[axis] - place) <= tolerance)
            {
                side.axis = axis;
                side.place = place;
                return true;
            }
    return false;
}

std::int32_t PartSeams::FindRegion(const Point& place) const
{
    // Searches from the last part down, so the topmost box that contains the place wins; 0 means
    // that none does.
    auto region = static_cast<std::int32_t>(m_parts.size());
    while (region > 0 && !m_parts[region - 1].box.Contains(place))
        --region;
    return region;
}

Picture PartSeams::Fill(std::vector<Rim> rims) const
{
    Borders borders;
    Rim open;
    for (std::size_t region = 0; region < rims.size(); ++region)
    {
        // Cancels sides that meet within the region's rim, so that only its outer border is
        // zipped.
        DropPartners(rims[region]);
        for (const Side& side : rims[region])
            Add(side, static_cast<std::int32_t>(region), borders);
        open.insert(open.end(), rims[region].begin(), rims[region].end());
    }
    Picture picture;
    for (const auto& [regions, border] : borders)
        border.Fill(picture);

    // Tiny holes are left where more than two regions meet.
    for (const auto& triangle : picture)
        for (int i = 0; i < 3; ++i)
            open.push_back({triangle[i], triangle[(i + 1) % 3], 0, 0});
    // Sides of the rims and of the new triangles cancel where they meet. What remains surrounds
    // holes, and only closed lines among it can be filled.
    DropPartners(open);
    for (const Line& line : FindLines(open))
        if (IsClosed(line))
            Close(line, picture);
    return picture;
}

bool PartSeams::IsNarrow(const Picture::value_type& triangle) const
{
    const auto& [a, b, c] = triangle;
    const Point ab = b.position - a.position;
    const Point ac = c.position - a.position;
    // The length of the cross product is the longest side times the height on it, so this compares
    // the height with m_coarsest. A longest side of 10 and a product of 0.5 mean a height of 0.05.
    // Triangles without area count as narrow.
    return Length(Cross(ab, ac)) <= m_coarsest * std::max({Length(ab), Length(ac), Length(ac - ab)});
}

/// Cuts the side where other regions begin.
void PartSeams::Add(const Side& side, std::int32_t region, Borders& borders) const
{
    const Point from = side.from.position;
    const Point way = side.to.position - from;
    std::vector<float> cuts; // from 0 to 1 along the side
    for (int axis = 0; axis < 3; ++axis)
    {
        const auto [low, high] = std::minmax({from[axis], side.to.position[axis]});
        if (axis == side.axis)
            continue;
        // Takes only planes strictly between the ends, so way[axis] is never 0 here. A side from 0
        // to 10 with a plane at 4 is cut at 0.4.
        for (auto plane = std::ranges::upper_bound(m_planes[axis], low); plane != m_planes[axis].end() && *plane < high;
             ++plane)
            cuts.push_back((*plane - from[axis]) / way[axis]);
    }
    // The cuts come from different axes and must be in order along the side, as each stretch
    // begins where the last one ended.
    std::ranges::sort(cuts);
    Side stretch = side;
    const auto add = [&]
    {
        const float step = 0.1f * m_finest;
        std::array<std::int32_t, 2> regions;
        for (const int half : {0, 1})
        {
            Point place = (stretch.from.position + stretch.to.position) / 2;
            // Starts from the exact face instead of the side's own coordinate, which may be off by
            // more than the step; both samples could then fall on the same side of the face.
            place[side.axis] = side.place + (half == 0 ? -step : step);
            regions[half] = FindRegion(place);
        }
        // Keeps the stretch only where the region really borders on another one here; elsewhere a
        // later part may cover it. The lower region comes first in the key, which keeps opposite
        // faces of a box apart, and the index is 1 if this region is the upper one.
        if (regions[0] != regions[1] && std::ranges::count(regions, region) == 1)
            borders[{side.axis, regions[0], regions[1]}].rims[regions[1] == region].push_back(stretch);
    };
    for (const float cut : cuts)
    {
        // Only the position is interpolated; normal, colour and kind at a cut are those of the
        // side's end.
        stretch.to.position = from + way * cut;
        add();
        stretch.from = stretch.to;
    }
    stretch.to = side.to;
    add();
}
} // namespace Verifier
