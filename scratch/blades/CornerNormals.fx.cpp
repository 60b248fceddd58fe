#include <cstdio>
#include "qdVerifierCore/src/rendering/CornerNormals.h"

#include "qdVerifierCore/src/nails/qdvBoard.h"
#include "qdVerifierCore/src/workpiece/qdvWorkpiece.h"
#include "qdVerifierGeom/TAlignedBox3.h"

#include <algorithm>
#include <cmath>
#include <numeric>

namespace Verifier
{
CornerNormals::CornerNormals(
    const Dual::Surface& surface, const PictureEdges& edges, float tolerance, const qdvWorkpiece& stock)
    : m_surface(surface), m_edges(edges), m_tolerance(tolerance), m_stock(stock), m_precision(stock.GetPrecision())
{
    m_faces.reserve(surface.triangles.size());
    for (const auto& [corners, normal, _] : surface.triangles)
    {
        const Point& place = surface.vertices[corners[0]];
        const Point cross = Cross(surface.vertices[corners[1]] - place, surface.vertices[corners[2]] - place);
        m_faces.push_back({normal, Length(cross) / 2});
    }
    FindTriangles();
    std::vector<Face> faces = m_faces;
    for (std::size_t i = 0; i < faces.size(); ++i)
        faces[i].normal = LookAround(i);
    m_faces = std::move(faces);
}

/// Where the surface is closed around a vertex, each neighbour begins one of its triangles and ends another one.
/// Squares of their numbers hardly ever add up to nothing otherwise.
void CornerNormals::FindTriangles()
{
    std::vector<std::uint64_t> gaps(m_surface.vertices.size());
    m_firstOfVertex.resize(m_surface.vertices.size() + 1);
    for (const Dual::Triangle& triangle : m_surface.triangles)
        for (const std::uint32_t corner : triangle.corners)
            ++m_firstOfVertex[corner];
    std::partial_sum(m_firstOfVertex.begin(), m_firstOfVertex.end(), m_firstOfVertex.begin());
    m_triangles.resize(m_firstOfVertex.back());
    for (std::uint32_t i = 0; i < m_surface.triangles.size(); ++i)
        for (int k = 0; k < 3; ++k)
        {
            const auto& corners = m_surface.triangles[i].corners;
            const std::uint64_t next = corners[(k + 1) % 3];
            const std::uint64_t last = corners[(k + 2) % 3];
            m_triangles[--m_firstOfVertex[corners[k]]] = i;
            gaps[corners[k]] += next * next - last * last;
        }
    std::ranges::transform(gaps, std::back_inserter(m_isInside), [](std::uint64_t gap) { return gap == 0; });
}

std::span<const std::uint32_t> CornerNormals::GetTrianglesAt(std::uint32_t vertex) const
{
    return std::span(m_triangles)
        .subspan(m_firstOfVertex[vertex], m_firstOfVertex[vertex + 1] - m_firstOfVertex[vertex]);
}

/// Where a fillet is about as wide as the nails' distance, or two cuts meet almost smoothly, single nails end in what
/// no other one has met. Small pieces of that look like what is around, of which a large triangle tells no more than
/// one that is as large as a nail's share. In a blunt edge they belong to one side, or it would end there.
CornerNormals::Point CornerNormals::LookAround(std::size_t triangle) const
{
    constexpr float kLargest = 1.3f; // in nail distances; low steps aren't wider on their way around a corner
    constexpr float kMuch = 2;       // times the area of what is alike
    constexpr float kBlunt = 0.9f;   // of the length that normals would add up to on a flat face
    const float share = m_precision * m_precision;
    const Point& normal = m_faces[triangle].normal;
    geom::TAlignedBox3<float> alike;
    float area = 0;
    Point others;
    float weight = 0; // of these
    Face largest{};   // of these
    for (const std::uint32_t corner : m_surface.triangles[triangle].corners)
    {
        if (!m_isInside[corner])
            return normal;
        for (const std::uint32_t i : GetTrianglesAt(corner))
            if (!m_edges.IsSharp(m_faces[i].normal, normal))
            {
                area += m_faces[i].area;
                for (const std::uint32_t each : m_surface.triangles[i].corners)
                    alike.Extend(m_surface.vertices[each]);
            }
            else if (m_surface.triangles[i].kind == m_surface.triangles[triangle].kind)
            {
                const float counted = std::min(m_faces[i].area, share / 2);
                others += m_faces[i].normal * counted;
                weight += counted;
                largest = std::ranges::max({largest, m_faces[i]}, {}, &Face::area);
            }
    }
    const Point size = alike.GetSize();
    const bool isSpeck = Length(others) > kMuch * area && std::max({size.x, size.y, size.z}) <= kLargest * m_precision;
    if (!isSpeck)
        return normal;
    return Length(others) > kBlunt * weight ? largest.normal : Normalized(others);
}

/// Large triangles count more, so that flat faces stay flat up to their rims. Where nails say that the surface is
/// round, its triangles may turn sharply. What looks to between the sides of an edge belongs to the nearer one.
CornerNormals::Around CornerNormals::Find(std::size_t triangle, int corner) const
{
    const std::uint32_t vertex = m_surface.triangles[triangle].corners[corner];
    const auto getNormal = [&](std::uint32_t other) -> const Point& { return m_surface.triangles[other].normal; };
    const auto findFarthest = [&](const Point& from) -> const Point&
    {
        const auto getCosine = [&](std::uint32_t other) { return Dot(getNormal(other), from); };
        return getNormal(std::ranges::min(GetTrianglesAt(vertex), {}, getCosine));
    };
    const Point& normal = m_surface.triangles[triangle].normal;
    const Point& across = findFarthest(normal);
    const bool isFlat = Dot(normal, across) > kFlat && !m_edges.IsSharp(normal, across);
    const bool isAtEdge = !isFlat && m_edges.IsSharp(findFarthest(across), across);
    Point sum;
    bool isOfFillet = false;
    for (const std::uint32_t other : GetTrianglesAt(vertex))
    {
        const Point& there = getNormal(other);
        const bool isSharp = isAtEdge && (m_edges.IsSharp(there, normal) || Dot(there, across) > Dot(there, normal));
        const bool areOfFillet = !isFlat && (isSharp || !isOfFillet) && AreOfFillet(vertex, triangle, other);
        isOfFillet |= areOfFillet;
        if (areOfFillet || !isSharp)
            sum += m_faces[other].normal * m_faces[other].area;
    }
    return {sum == Point() ? m_faces[triangle].normal : Normalized(sum), isOfFillet};
}

/// From nail to nail a fillet may turn farther than edges do at least. Small ones are hollow, as noses of tools leave
/// them, and large triangles beside them reach a bit into them. What turns less than an edge in all is only a scallop.
bool CornerNormals::AreOfFillet(std::uint32_t vertex, std::size_t triangle, std::size_t other) const
{
    constexpr float kLeast = 0.76f;       // across a fillet of 2 nails' distance
    constexpr float kLeastOfEdge = 0.3f;  // across the round edge of a blade, which is about as wide
    constexpr float kLeastHollow = 0.6f;  // across one of 1.5
    constexpr float kLeastBeside = 0.71f; // from there to the face beside it; floors of engraved lines turn more
    constexpr float kShallow = 0.88f;     // all of a hollow one that may lie between two nails
    constexpr float kNearlyAll = 0.83f;   // the same but for a bit at its borders
    constexpr float kBefore = 0.15f;      // of the turn
    constexpr float kLittleBefore = 0.05f;
    constexpr float kBoth = 0.75f;      // before and behind, outside; rows that a mill leaves beside a crest turn, too
    constexpr float kBeside = 0.3f;     // on one side, where an edge of a blade turns farther
    constexpr float kMuch = 1.2f;       // all of that; chamfers turn less
    constexpr float kBetween = 0.82f;    // of the turn: nails on a round edge look to between both sides
    constexpr float kLeastRise = 0.03f; // in nail distances; slivers at edges in round holes seem hollow, too
    const Point& normal = m_surface.triangles[triangle].normal;
    const Point turn = m_surface.triangles[other].normal - normal;
    const float cosine = 1 - Dot(turn, turn) / 2;
    if (cosine > kFlat || cosine < kLeastOfEdge)
        return false;
    const Point& place = m_surface.vertices[vertex];
    const float rise = Dot(GetMiddle(other) - place, normal) + Dot(GetMiddle(triangle) - place, normal + turn);
    const bool isHollow = rise > kLeastRise * m_precision;
    const auto [less, more] = std::minmax({GetTurnBefore(triangle, turn), GetTurnBefore(other, turn * -1.0f)});
    if (!m_edges.IsSharp(normal, Normalized(normal + turn * (1 + less + more))))
        return false;
    if (!isHollow && cosine > kLeast)
        return less > kBefore && less + more > kBoth;
    const auto isBetween = [&](const std::array<Point, 2>& end)
    { return std::max(Length(end[1] - normal), Length(end[1] - normal - turn)) < kBetween * Length(turn); };
    if (!isHollow)
    {
        const bool is = more > kBeside && Length(turn) * (1 + less + more) > kMuch &&
               std::ranges::any_of(FindEnds(place), isBetween);
        if (is) fprintf(stderr, "FX %.1f %.1f %.1f\n", place.x, place.y, place.z);
        return is;
    }
    const float least = cosine > kNearlyAll ? kLittleBefore : kBefore;
    const bool mayBeRound = cosine > kShallow || (cosine > kLeastBeside ? more : less) > least;
    return cosine >= kLeastHollow && mayBeRound && !MeetInEdge(place, {normal, normal + turn});
}

/// Of nails beside a place, with their normals.
std::vector<std::array<CornerNormals::Point, 2>> CornerNormals::FindEnds(const Point& place) const
{
    constexpr float kFarthest = 2; // in nail distances; edges that hardly slant pass few nails closely
    std::vector<std::array<Point, 2>> ends;
    qdvBoard::Room room;
    for (const qdvBoard* const board : m_stock.GetBoards())
    {
        const geom::TAlignedBox3<float> space = board->ToBoard({place, place}).Grown(kFarthest * m_precision);
        const auto look = [&](std::int32_t i, std::int32_t j)
        {
            for (const auto& [height, data] : board->ReadNail(board->GetIndex(i, j), room))
                if (height > space.min.z && height < space.max.z)
                    ends.push_back({board->ToStock(i, j, height), util::FromNewZ(board->GetDirection(), data.normal)});
        };
        board->FindNails(space).ForEach(look);
    }
    return ends;
}

/// Whether nails beside a place end so near to where two surfaces meet that a fillet between them would be smaller than
/// those that are shown. Floors of ramps rise steeply next to their walls, and yet meet them in an edge.
bool CornerNormals::MeetInEdge(const Point& place, const std::array<Point, 2>& normals) const
{
    constexpr float kStray = 0.2f;    // of the turn: surfaces may be round, along the edge and across it
    constexpr float kSmallest = 0.8f; // the radius of a fillet, in nail distances as all here
    constexpr float kNearby = 1.5f;
    const float stray = kStray * Length(normals[1] - normals[0]);
    std::array<std::vector<std::array<Point, 2>>, 2> ends; // on each surface
    for (const auto& end : FindEnds(place))
        for (const int side : {0, 1})
            if (Length(end[1] - normals[side]) < stray)
                ends[side].push_back(end);
    for (const auto& [end, normal] : ends[0])
        for (const auto& [other, across] : ends[1])
        {
            const Point gap = other - end;
            const float rise = std::min(std::abs(Dot(gap, normal)), std::abs(Dot(gap, across)));
            if (Length(gap) < kNearby * m_precision && rise < kSmallest * m_precision * (1 - Dot(normal, across)))
                return true;
        }
    return false;
}

/// How far the surface has turned the same way on the other side of a triangle, as a part of the turn. Strips of a
/// fillet have; at an edge it turns only once.
float CornerNormals::GetTurnBefore(std::size_t triangle, const Point& turn) const
{
    constexpr float kAlong =
        0.9f; // the cosine between the axes of both turns; long triangles also touch what ends them
    const Point& normal = m_surface.triangles[triangle].normal;
    float most = 0;
    for (const std::uint32_t corner : m_surface.triangles[triangle].corners)
        for (const std::uint32_t each : GetTrianglesAt(corner))
        {
            const Point before = normal - m_surface.triangles[each].normal;
            const float share = Dot(before, turn) / Dot(turn, turn);
            if (share > most && Dot(Normalized(Cross(normal, before)), Normalized(Cross(normal, turn))) > kAlong)
                most = share;
        }
    return most;
}

CornerNormals::Point CornerNormals::GetMiddle(std::size_t triangle) const
{
    const auto [a, b, c] = m_surface.triangles[triangle].corners;
    return (m_surface.vertices[a] + m_surface.vertices[b] + m_surface.vertices[c]) / 3;
}

/// A side may span an arc as high as the tolerance, which rises at its ends as if it went on to four times that.
CornerNormals::Point CornerNormals::Fit(std::size_t triangle, const Point& normal) const
{
    const auto& corners = m_surface.triangles[triangle].corners;
    const Point& face = m_faces[triangle].normal;
    const float most = 4 * m_tolerance;
    const Point whole = normal - face * Dot(normal, face);
    Point turn = whole;
    for (int i = 0; i < 3; ++i)
    {
        const Point side = m_surface.vertices[corners[(i + 1) % 3]] - m_surface.vertices[corners[i]];
        if (const float rise = Dot(turn, side); std::abs(rise) > most)
            turn -= side * ((rise - std::copysign(most, rise)) / Dot(side, side));
    }
    return turn == whole ? normal : Normalized(face * std::sqrt(std::max(1 - Dot(turn, turn), 0.0f)) + turn);
}
} // namespace Verifier
