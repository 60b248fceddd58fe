#include "qdVerifierCore/src/rendering/CornerNormals.h"

#include "qdVerifierCore/src/nails/GridRows.h"
#include "qdVerifierCore/src/nails/ToNewZ.h"
#include "qdVerifierCore/src/nails/qdvBoard.h"
#include "qdVerifierCore/src/workpiece/FindSmoothNormal.h"
#include "qdVerifierCore/src/workpiece/qdvWorkpiece.h"
#include "qdVerifierGeom/TAlignedBox3.h"

#include <algorithm>
#include <cmath>
#include <numeric>

namespace Verifier
{
namespace
{
/// Whether two normals are the same but for rounding, as those of a flat face are.
bool AreAlike(const CornerNormals::Point& a, const CornerNormals::Point& b)
{
    constexpr float kSame = 1e-4f;
    return Dot(a - b, a - b) < kSame * kSame;
}
} // namespace

CornerNormals::CornerNormals(
    const Dual::Surface& surface, const PictureEdges& edges, float tolerance, const qdvWorkpiece& stock)
    : m_surface(surface), m_edges(edges), m_tolerance(tolerance), m_stock(stock), m_precision(stock.GetPrecision())
{
    m_axis = static_cast<int>(stock.GetSpindleState().GetTurningAxis());
    m_faces.reserve(surface.triangles.size());
    for (const auto& [corners, normal, _] : surface.triangles)
    {
        const Point& place = surface.vertices[corners[0]];
        const Point cross = Cross(surface.vertices[corners[1]] - place, surface.vertices[corners[2]] - place);
        m_faces.push_back({normal, Length(cross) / 2});
    }
    FindTriangles();
    FindEvenFaces();
    m_isOnBlade.resize(surface.vertices.size());
    m_ends.resize(surface.vertices.size());
    m_shown.resize(m_faces.size());
    m_ofAll.resize(surface.vertices.size());
}

const CornerNormals::Point& CornerNormals::GetShown(std::size_t triangle) const
{
    if (!m_shown[triangle])
        m_shown[triangle] = LookAround(triangle);
    return *m_shown[triangle];
}

CornerNormals::Point CornerNormals::GetNormal(const EvenFace& face, Point place) const
{
    if (face.outwards == 0)
        return face.normal;
    place[m_axis] = 0;
    Point normal = Normalized(place) * face.outwards;
    normal[m_axis] = face.normal[m_axis];
    return normal;
}

/// Lists the triangles at each vertex, and finds the vertices inside the surface. Around such a vertex, each neighbour
/// is the next corner of one triangle and the last one of another, so the differences of their squared numbers add up
/// to 0. Elsewhere they hardly ever do.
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

/// Finds even faces: connected triangles with the same normal, or, on turned faces, the same normal at each angle. At
/// one of the triangles the nails must confirm that it isn't just a part of another round surface.
void CornerNormals::FindEvenFaces()
{
    m_evenFaces.resize(m_faces.size());
    std::vector<std::uint32_t> waiting;
    const auto add = [&](std::uint32_t triangle, const EvenFace& face)
    {
        m_evenFaces[triangle] = face;
        waiting.push_back(triangle);
    };
    for (std::uint32_t first = 0; first < m_faces.size(); ++first)
    {
        if (m_evenFaces[first])
            continue;
        const Point& normal = m_faces[first].normal;
        const Point middle = GetMiddle(first);
        const float outwards = std::copysign(std::sqrt(std::max(1 - normal[m_axis] * normal[m_axis], 0.0f)),
            Dot(middle, normal) - middle[m_axis] * normal[m_axis]);
        const std::optional<Point> ofNails = FindEvenNormal(m_stock, middle, normal);
        for (const EvenFace& face : {EvenFace{normal, 0}, EvenFace{normal, outwards}})
            if (!m_evenFaces[first] && ofNails && IsOf(face, first) && AreAlike(*ofNails, GetNormal(face, middle)))
                add(first, face);
        while (!waiting.empty())
        {
            const std::uint32_t last = waiting.back();
            waiting.pop_back();
            for (const std::uint32_t corner : m_surface.triangles[last].corners)
                for (const std::uint32_t next : GetTrianglesAt(corner))
                    if (!m_evenFaces[next] && IsOf(*m_evenFaces[first], next))
                        add(next, *m_evenFaces[first]);
        }
    }
}

/// Whether a triangle lies on an even face. On turned faces, triangles are as steep to the axis as the face. Around the
/// axis their normals stray a little, as each triangle cuts off an arc.
bool CornerNormals::IsOf(const EvenFace& face, std::size_t triangle) const
{
    constexpr float kAsSteep = 0.005f;
    constexpr float kAround = 0.1f;
    const Point& normal = m_faces[triangle].normal;
    if (face.outwards == 0)
        return AreAlike(normal, face.normal);
    const Point turn = normal - GetNormal(face, GetMiddle(triangle));
    return std::abs(turn[m_axis]) < kAsSteep && Dot(turn, turn) < kAround * kAround;
}

/// Returns the even face into which a triangle passes smoothly at a vertex. Two different ones are parts of a round
/// surface, and don't count.
std::optional<CornerNormals::EvenFace> CornerNormals::FindEvenBeside(std::size_t triangle, std::uint32_t vertex) const
{
    std::optional<EvenFace> found;
    for (const std::uint32_t other : GetTrianglesAt(vertex))
    {
        if (!m_evenFaces[other] ||
            m_edges.IsSharp(m_surface.triangles[other].normal, m_surface.triangles[triangle].normal))
            continue;
        const Point there = GetNormal(*m_evenFaces[other], m_surface.vertices[vertex]);
        if (found && !AreAlike(found->normal, there))
            return std::nullopt;
        found = {there, m_evenFaces[other]->outwards};
    }
    return found;
}

std::span<const std::uint32_t> CornerNormals::GetTrianglesAt(std::uint32_t vertex) const
{
    return std::span(m_triangles)
        .subspan(m_firstOfVertex[vertex], m_firstOfVertex[vertex + 1] - m_firstOfVertex[vertex]);
}

/// Returns the normal that a triangle shows. Where a fillet is about as wide as the nails' distance, or two cuts meet
/// almost smoothly, single nails end on a surface that no other one has met. Such specks get the normal of what is
/// around them. There, triangles larger than half a square between the nails count as if they were that large.
CornerNormals::Point CornerNormals::LookAround(std::size_t triangle) const
{
    constexpr float kLargest = 1.3f; // in nail distances; low steps aren't wider on their way around a corner
    constexpr float kMuch = 2;       // times the area of the speck
    const float share = m_precision * m_precision;
    const Point& normal = m_faces[triangle].normal;
    const auto& corners = m_surface.triangles[triangle].corners;
    const auto isAlike = [&](std::uint32_t other) { return !m_edges.IsSharp(m_faces[other].normal, normal); };
    const auto hasAlike = [&](std::uint32_t corner) { return std::ranges::all_of(GetTrianglesAt(corner), isAlike); };
    if (std::ranges::all_of(corners, hasAlike) ||
        !std::ranges::all_of(corners, [&](std::uint32_t corner) { return m_isInside[corner]; }))
        return normal;
    geom::TAlignedBox3<float> alike;
    float area = 0;
    Point others;
    for (const std::uint32_t corner : corners)
        for (const std::uint32_t i : GetTrianglesAt(corner))
            if (isAlike(i))
            {
                area += m_faces[i].area;
                for (const std::uint32_t each : m_surface.triangles[i].corners)
                    alike.Extend(m_surface.vertices[each]);
            }
            else if (m_surface.triangles[i].kind == m_surface.triangles[triangle].kind)
                others += m_faces[i].normal * std::min(m_faces[i].area, share / 2);
    const Point size = alike.GetSize();
    const bool isSpeck = Length(others) > kMuch * area && std::max({size.x, size.y, size.z}) <= kLargest * m_precision;
    return isSpeck ? Normalized(others) : normal;
}

/// Large triangles count more, so that flat faces stay flat up to their rims. Where nails tell that the surface is
/// round, its triangles may meet sharply. What looks to between both sides of an edge belongs to the nearer one.
CornerNormals::Around CornerNormals::Find(std::size_t triangle, int corner)
{
    constexpr float kRadiusOfFillet = 1.2f; // the smallest that is shown as round, in nail distances
    constexpr float kRadiusOfBlade = 0.2f;
    const std::uint32_t vertex = m_surface.triangles[triangle].corners[corner];
    if (m_ofAll[vertex])
        return *m_ofAll[vertex];
    const auto getNormal = [&](std::uint32_t other) -> const Point& { return m_surface.triangles[other].normal; };
    const auto findFarthest = [&](const Point& from)
    {
        const auto getCosine = [&](std::uint32_t other) { return Dot(getNormal(other), from); };
        return std::ranges::min(GetTrianglesAt(vertex), {}, getCosine);
    };
    const Point& normal = m_surface.triangles[triangle].normal;
    const std::uint32_t farthest = findFarthest(normal);
    const Point& across = getNormal(farthest);
    const bool isFlat = Dot(normal, across) > kFlat;
    const std::uint32_t opposite = isFlat ? farthest : findFarthest(across);
    if (!m_isOnBlade[vertex])
        m_isOnBlade[vertex] = IsOnBlade(vertex, farthest, opposite);
    const bool isOnBlade = *m_isOnBlade[vertex];
    const bool isAtEdge = !isOnBlade && (m_edges.IsSharp(getNormal(opposite), across) ||
                                            MeetBluntly(vertex, getNormal(opposite), across));
    Point sum;
    bool isOfFillet = isOnBlade || (!isAtEdge && AreOfFillet(vertex, opposite, farthest));
    for (const std::uint32_t other : GetTrianglesAt(vertex))
    {
        const Point& there = getNormal(other);
        const bool isSharp = isAtEdge && (m_edges.IsSharp(there, normal) || Dot(there, across) > Dot(there, normal));
        const bool areOfFillet = isSharp && AreOfFillet(vertex, triangle, other);
        isOfFillet |= areOfFillet;
        if (areOfFillet || !isSharp)
            sum += GetShown(other) * m_faces[other].area;
    }
    const Point found = sum == Point() ? GetShown(triangle) : Normalized(sum);
    const Around around = isOfFillet ? Around{found, {}, isOnBlade ? kRadiusOfBlade : -kRadiusOfFillet}
                                     : Around{found, isAtEdge ? across : Point(), 0};
    if (!isAtEdge)
        m_ofAll[vertex] = around;
    return around;
}

/// Whether two triangles at a vertex that meet sharply belong to one fillet. What turns less than an edge in all is
/// only a scallop. Hollow fillets, as the noses of tools leave them, are found down to a smaller radius; large
/// triangles beside them reach a bit into them.
bool CornerNormals::AreOfFillet(std::uint32_t vertex, std::size_t triangle, std::size_t other) const
{
    constexpr float kLeast = 0.76f;       // across a fillet of 2 nails' distance
    constexpr float kLeastHollow = 0.6f;  // across one of 1.5
    constexpr float kLeastBeside = 0.71f; // from there to the face beside it; floors of engraved lines turn more
    constexpr float kShallow = 0.88f;     // all of a hollow one that may lie between two nails
    constexpr float kNearlyAll = 0.83f;   // the same but for a bit at its borders
    constexpr float kLittleBefore = 0.05f;
    constexpr float kBothSides = 0.5f;  // of the turn: a hollow one surely goes on, also in a cone next to its tip
    constexpr float kBoth = 0.75f;      // before and behind, outside; rows that a mill leaves beside a crest turn, too
    constexpr float kLeastRise = 0.03f; // in nail distances; slivers at edges in round holes seem hollow, too
    const Point& normal = m_surface.triangles[triangle].normal;
    const Point turn = m_surface.triangles[other].normal - normal;
    const float cosine = 1 - Dot(turn, turn) / 2;
    if (cosine > kFlat)
        return false;
    const Point& place = m_surface.vertices[vertex];
    const float rise = Dot(GetMiddle(other) - place, normal) + Dot(GetMiddle(triangle) - place, normal + turn);
    const bool isHollow = rise > kLeastRise * m_precision;
    if (cosine < (isHollow ? kLeastHollow : kLeast))
        return false;
    const auto [less, more] = std::minmax(
        {GetTurnBefore(triangle, other, turn, isHollow), GetTurnBefore(other, triangle, turn * -1.0f, isHollow)});
    if (!m_edges.IsSharp(normal, Normalized(normal + turn * (1 + less + more))))
        return false;
    if (!isHollow)
        return less > kBefore && less + more > kBoth;
    const float least = cosine > kNearlyAll ? kLittleBefore : kBefore;
    const bool mayBeRound = cosine > kShallow || (cosine > kLeastBeside ? more : less) > least;
    return mayBeRound && (less > kBothSides || !MeetInEdge(vertex, {normal, normal + turn}));
}

/// Returns the ends of nails near a vertex, each with its normal.
const std::vector<std::array<CornerNormals::Point, 2>>& CornerNormals::FindEnds(std::uint32_t vertex) const
{
    if (m_ends[vertex])
        return *m_ends[vertex];
    const Point& place = m_surface.vertices[vertex];
    constexpr float kFarthest = 2; // in nail distances; edges that hardly slant pass few nails closely
    std::vector<std::array<Point, 2>> ends;
    ends.reserve(64); // as many as three boards usually have there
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
    return m_ends[vertex].emplace(std::vector(ends)); // without room for more
}

/// Whether a vertex is on the round edge of a blade, whose two sides lean towards each other too much for a corner.
/// Then the normals of nails near it lie everywhere between those of both sides, without a large gap, and neighbouring
/// ends lie on an arc: its chord is at right angles to the sum of both normals.
bool CornerNormals::IsOnBlade(std::uint32_t vertex, std::size_t triangle, std::size_t other) const
{
    constexpr float kLeaning = -0.55f; // the cosine between its sides; flanks of threads lean less
    constexpr float kAlong = 0.3f;     // how far normals lean along the edge (a sine); others belong to what ends it
    constexpr float kMostAlong = 0.9f; // the same for triangles, which may be slivers
    constexpr float kWidestGap = 1.1f; // a turn by 67 degrees
    constexpr float kStray = 0.8f;     // in nail distances
    constexpr float kBetween = 0.95f;  // of the turn
    const auto& [corners, one, kind] = m_surface.triangles[triangle];
    const auto& [others, next, kindBeside] = m_surface.triangles[other];
    if (kind != kindBeside || !m_edges.IsSharp(one, next) ||
        std::min(m_faces[triangle].area, m_faces[other].area) > m_precision * m_precision)
        return false;
    using End = std::array<Point, 2>;
    std::vector<End> ends = FindEnds(vertex);
    const auto isBetween = [&](const End& end)
    { return std::max(Length(end[1] - one), Length(end[1] - next)) < kBetween * Length(next - one); };
    if (std::ranges::none_of(ends, isBetween))
        return false;
    const auto findFarthest = [&](const Point& from)
    { return std::ranges::min(ends, {}, [&](const End& end) { return Dot(end[1], from); })[1]; };
    const Point left = findFarthest(one);
    const Point right = findFarthest(left);
    const Point way = Normalized(Cross(left, right));
    if (Dot(left, right) > kLeaning || std::max(std::abs(Dot(one, way)), std::abs(Dot(next, way))) > kMostAlong)
        return false;
    const auto isOfOther = [&](const End& end)
    {
        return std::abs(Dot(end[1], way)) > kAlong || Dot(Cross(left, end[1]), way) < 0 ||
               Dot(Cross(end[1], right), way) < 0;
    };
    std::erase_if(ends, isOfOther);
    std::ranges::sort(ends, {}, [&](const End& end) { return Dot(end[1], right); });
    const auto isGap = [&](const End& a, const End& b)
    { return Length(b[1] - a[1]) > kWidestGap || std::abs(Dot(b[0] - a[0], b[1] + a[1])) > kStray * m_precision; };
    return std::ranges::adjacent_find(ends, isGap) == ends.end();
}

/// Whether two surfaces meet at a vertex in an edge too blunt for a line: no nail near it has a normal between theirs.
bool CornerNormals::MeetBluntly(std::uint32_t vertex, const Point& one, const Point& other) const
{
    constexpr float kLeast = 0.3f; // turn: 17 degrees; pieces of round walls turn less
    constexpr float kStray = 0.1f; // of the turn
    const Point turn = other - one;
    const auto isBetween = [&](const std::array<Point, 2>& end)
    {
        const float share = Dot(end[1] - one, turn) / Dot(turn, turn);
        return std::min(std::abs(share), std::abs(share - 1)) > kStray;
    };
    return Dot(turn, turn) >= kLeast * kLeast && std::ranges::none_of(FindEnds(vertex), isBetween);
}

/// Whether two surfaces meet at a vertex in an edge, not in a fillet: nails on both end so close to each other that a
/// fillet between them would be smaller than any that is shown. Floors of ramps rise steeply next to their walls, and
/// yet meet them in an edge.
bool CornerNormals::MeetInEdge(std::uint32_t vertex, const std::array<Point, 2>& normals) const
{
    constexpr float kStray = 0.2f;     // of the turn: surfaces may be round, along the edge and across it
    constexpr float kSmallest = 0.65f; // the radius of a fillet, in nail distances as all here
    constexpr float kNearby = 1.5f;
    const float stray = kStray * Length(normals[1] - normals[0]);
    std::array<std::vector<std::array<Point, 2>>, 2> ends; // on each surface
    for (const auto& end : FindEnds(vertex))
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

/// The same, remembered for each pair of triangles: both ask for it at each corner that they share.
float CornerNormals::GetTurnBefore(std::size_t triangle, std::size_t other, const Point& turn, bool isHollow) const
{
    const std::uint64_t key = (triangle * m_faces.size() + other) * 2 + isHollow;
    const auto [known, isNew] = m_turnsBefore.try_emplace(key);
    if (isNew)
        known->second = GetTurnBefore(triangle, turn, isHollow);
    return known->second;
}

/// Returns how much of a turn to the next triangle the surface has already made on the other side of this one: a strip
/// of a fillet has, at an edge the surface turns only once. In hollows, nails tell what rises where no triangle shows
/// it, as in small cones and beyond the border of a piece.
float CornerNormals::GetTurnBefore(std::size_t triangle, const Point& turn, bool isHollow) const
{
    constexpr float kAlong = 0.9f;     // the cosine between the axes of both turns; long triangles touch what ends them
    constexpr float kAlongCone = 0.7f; // the same in a small one, around which axes lean
    constexpr float kMostOfCone = 0.4f; // the square of its turn; sharper ones are corners
    constexpr float kNearby = 1.2f;     // in nail distances, where triangles tell the rest
    const Point& normal = m_surface.triangles[triangle].normal;
    const bool mayBeCone =
        isHollow && m_faces[triangle].area < m_precision * m_precision && Dot(turn, turn) < kMostOfCone;
    const float along = mayBeCone ? kAlongCone : kAlong;
    float most = 0;
    const auto look = [&](const Point& there)
    {
        const Point before = normal - there;
        const float share = Dot(before, turn) / Dot(turn, turn);
        if (share > most && Dot(Normalized(Cross(normal, before)), Normalized(Cross(normal, turn))) > along)
            most = share;
    };
    const auto& corners = m_surface.triangles[triangle].corners;
    for (const std::uint32_t corner : corners)
        for (const std::uint32_t each : GetTrianglesAt(corner))
            look(m_surface.triangles[each].normal);
    for (const std::uint32_t corner : corners)
        if (isHollow && most < kBefore)
            for (const auto& [end, there] : FindEnds(corner))
                if (const Point gap = end - m_surface.vertices[corner];
                    Dot(gap, normal) > 0 && (!m_isInside[corner] || Length(gap) < kNearby * m_precision))
                    look(there);
    return most;
}

CornerNormals::Point CornerNormals::GetMiddle(std::size_t triangle) const
{
    const auto [a, b, c] = m_surface.triangles[triangle].corners;
    return (m_surface.vertices[a] + m_surface.vertices[b] + m_surface.vertices[c]) / 3;
}

/// An arc over a side of the triangle may be as high as the tolerance. At both ends it rises so steeply that it would
/// get four times as high over the whole side, so normals that lean more towards the side are turned back. Where only
/// one end of the side leans, a fillet begins there, and half of that is allowed. Beside an even face, small turns are
/// taken back, so that both begin with the same light.
CornerNormals::Point CornerNormals::Fit(std::size_t triangle, int corner, const std::array<Point, 3>& normals) const
{
    constexpr float kLittle = 0.07f;
    const Point& normal = normals[corner];
    const auto& corners = m_surface.triangles[triangle].corners;
    if (m_isOnBlade[corners[corner]].value_or(false))
        return normal;
    if (const std::optional<EvenFace> even = FindEvenBeside(triangle, corners[corner]))
    {
        const Point turn = normal - even->normal;
        const float least = even->outwards == 0 ? kLittle : 0; // borders of turned faces waver from nail to nail
        if (const float share = (Length(turn) - least) / (2 * kLittle - least); share < 1)
            return Normalized(even->normal + turn * std::max(share, 0.0f));
    }
    const Point& face = GetShown(triangle);
    const float most = 4 * m_tolerance;
    const Point whole = normal - face * Dot(normal, face);
    Point turn = whole;
    for (int i = 0; i < 3; ++i)
    {
        const int next = (i + 1) % 3;
        const Point side = m_surface.vertices[corners[next]] - m_surface.vertices[corners[i]];
        const float beyond = corner == i || corner == next ? std::abs(Dot(normals[i + next - corner], side)) : most;
        const float limit = std::min(most, beyond + 2 * m_tolerance);
        if (const float rise = Dot(turn, side); std::abs(rise) > limit)
            turn -= side * ((rise - std::copysign(limit, rise)) / Dot(side, side));
    }
    return turn == whole ? normal : Normalized(face * std::sqrt(std::max(1 - Dot(turn, turn), 0.0f)) + turn);
}
} // namespace Verifier
