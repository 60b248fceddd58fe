#include "qdVerifierCore/src/triangulation/blocks/BlockPolygons.h"

#include "qdVerifierCore/src/triangulation/blocks/BorderCell.h"
#include "qdVerifierCore/src/triangulation/cells/CellEdges.h"
#include "qdVerifierCore/src/triangulation/cells/PutOnSweep.h"

#include <algorithm>
#include <cmath>

namespace Verifier::Dual
{
BlockPolygons::BlockPolygons(const BlockCrossings& crossings, const CrossingKinds& kinds,
    const SurfaceTolerance& tolerance, const GridShare* share, BlockSurface& surface)
    : m_crossings(crossings),
      m_kinds(kinds),
      m_tolerance(tolerance),
      m_share(share),
      m_axes(BlockCrossings::GetAxes(crossings.GetStock())),
      m_surface(surface),
      m_polygons(crossings.GetCrossings().size())
{
    m_surface.vertices.reserve(m_polygons.size());
}

bool BlockPolygons::Owns(const Place& place) const
{
    return std::ranges::min(place) > 0 && std::ranges::equal(place, m_crossings.GetLastCell(), std::less_equal());
}

/// The surface between the vertices belongs to the lowest nail, whose cut was there last.
void BlockPolygons::AddVertices(const Place& cell, std::span<const CrossingCorner> nails, const SweptCorners& corners)
{
    const auto first = static_cast<std::uint32_t>(m_surface.vertices.size());
    m_surface.vertices.insert(m_surface.vertices.end(), corners.vertices.begin(), corners.vertices.end());
    std::array<std::uint32_t, 4> ends{};
    for (const CrossingCorner& corner : nails)
    {
        ends[corner.place] = corner.crossing;
        (*this)[corner] = first + corner.place;
    }
    const auto findKind = [&](std::initializer_list<int> places)
    {
        const auto getHeight = [&](int place) { return m_crossings[ends[place]].position.z; };
        return m_kinds[ends[std::ranges::min(places, {}, getHeight)]];
    };
    for (int i = 0; i < 4; ++i)
    {
        const int normalAxis = i % 2 == 0 ? 1 : 0;
        AddGap(normalAxis, i == 0 || i == 3 ? GetNext(cell, normalAxis) : cell, findKind({i, (i + 1) % 4}));
    }
    if (!Owns(cell)) // else another block has the triangles
        return;
    const int a = corners.first;
    for (const auto& [b, c] : {std::pair(a + 1, a + 2), std::pair(a + 2, (a + 3) % 4)})
    {
        const Vector normal =
            Normalized(Cross(corners.vertices[b] - corners.vertices[a], corners.vertices[c] - corners.vertices[a]));
        AddTriangle({first + a, first + b, first + c}, normal, findKind({a, b, c}));
    }
}

/// Where the surface passes a face more than once, each line gets a vertex of its own, since all lines may join the
/// same two patches. All blocks go through the cells in one order, so they agree about faces that two cells want.
void BlockPolygons::AddVertices(const Place& cell, std::span<const Patch> patches)
{
    constexpr float kCrest = 0.7f;       // the cosine between its sides at most
    constexpr float kParallel = 0.9999f; // then one vertex would take the corners off steps and ends of plates
    // From one vertex of several, a straight way over a face might pass what belongs to another one.
    const bool areClose = m_tolerance.keepsApart && (patches.size() > 1 || patches.front().vertices.size() > 1);
    for (const auto& [rim, vertices, kinds, edge, isOfLine] : patches)
    {
        const auto first = static_cast<std::uint32_t>(m_surface.vertices.size());
        m_surface.vertices.insert(m_surface.vertices.end(), vertices.begin(), vertices.end());
        for (std::uint32_t i = 0; i + 1 < std::min(vertices.size(), kinds.size()); ++i)
            m_strips[first + i] = kinds[i];
        for (std::size_t i = 0; i < rim.size(); ++i)
        {
            const auto& [crossing, line, normalAxis, face, isAlone, vertex, kind] = rim[i];
            (*this)[crossing] = first + vertex;
            m_polygons[crossing.crossing].isOfLine |= isOfLine;
            const bool isGap = rim[(i + 1) % rim.size()].vertex != vertex;
            const auto getNormal = [&](int end) { return m_crossings[line.ends[end]].normal; };
            const auto getKind = [&](int end) { return m_kinds[line.ends[end]]; };
            const bool isWithinOne = getKind(0) == getKind(1) && Dot(getNormal(0), getNormal(1)) > kCrest;
            if (isGap)
                AddGap(normalAxis, face, isWithinOne ? getKind(0) : kind ? *kind : kinds.front());
            const bool bendsTwice = isGap && std::abs(Dot(getNormal(0), getNormal(1))) > kParallel;
            if (isAlone ? !areClose || bendsTwice : face != cell) // then the cell beside adds it, if any does
                continue;
            const std::uint32_t between = AddVertexNear(m_crossings[line.ends[0]], line.way[1]);
            for (const auto& [index, place] : line.ends)
                m_polygons[index].between[place] = between;
        }
    }
}

/// Notes a face in which polygons may have different vertices, if it is this block that joins them there.
void BlockPolygons::AddGap(int normalAxis, const Place& face, SurfaceKind kind)
{
    if (Owns(face))
        m_gaps.try_emplace({normalAxis, face}, kind);
}

/// Adds a vertex of the surface near one of its crossings.
std::uint32_t BlockPolygons::AddVertexNear(const Crossing& end, const Vector& place)
{
    m_surface.vertices.push_back(PutOnSweep(m_crossings, m_tolerance.findSweep, end, place));
    return static_cast<std::uint32_t>(m_surface.vertices.size() - 1);
}

/// Faces get vertices there, too: a straight line from a small cell to a large one may pass beside the face between
/// them.
void BlockPolygons::AddBorderVertices(const Place& cell)
{
    const Place place = m_crossings.GetFirstPoint() + cell;
    const BorderCell& border = m_share->FindBorderCell(place);
    const auto first = static_cast<std::uint32_t>(m_surface.vertices.size());
    m_surface.vertices.insert(m_surface.vertices.end(), border.GetVertices().begin(), border.GetVertices().end());
    for (const CellEdge& edge : kCellEdges)
    {
        std::span vertices = border.FindVertices({m_share->grid, place + edge.offset}, edge.axis);
        for (std::uint32_t i = m_crossings.FindCrossing(edge.axis, cell + edge.offset);
             i != Crossing::kNone && !vertices.empty(); i = m_crossings[i].next)
        {
            const auto& [ofPatch, ofLines] = vertices.front();
            m_polygons[i].corners[edge.quadrant] = first + ofPatch;
            for (const int face : {(edge.quadrant + 3) % 4, edge.quadrant}) // a large cell may have others there
                if (ofLines[face] != Crossing::kNone)
                    m_polygons[i].between[face] = first + ofLines[face];
            vertices = vertices.subspan(1);
        }
    }
}

void BlockPolygons::AddTriangles()
{
    const Place last = m_crossings.GetLastCell();
    m_surface.triangles.reserve(2 * m_polygons.size());
    const PlaceSet::Row own = ((PlaceSet::Row(1) << last[0]) - 1) << 1;
    for (std::int32_t z = 1; z <= last[2]; ++z)
        for (std::int32_t y = 1; y <= last[1]; ++y)
            for (int axis = 0; axis < 3; ++axis)
                ForEachPlace(m_crossings.GetCrossedEdges(axis).GetRow(y, z) & own,
                    [&](std::int32_t x) {
                        AddPolygons(axis, {x, y, z});
                    });
    for (const auto& [face, kind] : m_gaps)
        CloseGap(face.first, face.second, kind);
}

void BlockPolygons::AddPolygons(int axis, const Place& edge)
{
    if (m_share && !m_share->OwnsEdge(axis, m_crossings.GetFirstPoint() + edge))
        return;
    const std::uint32_t lowest = m_crossings.FindCrossing(axis, edge);
    const auto& [a, b, c, d] = m_polygons[lowest].corners;
    if ((a == b && c == d) || (a == d && b == c)) // inside a plane
        return;
    const bool isAlone = m_crossings[lowest].next == Crossing::kNone;
    const Line line{m_crossings.GetPosition(edge), m_crossings.GetPosition(GetNext(edge, axis))};
    const geom::TAlignedBox3<float> inner = m_crossings.GetInnerBox(edge, GetNext(edge, axis));
    for (std::uint32_t i = lowest; i != Crossing::kNone; i = m_crossings[i].next)
    {
        Vector place = m_crossings[i].position;
        if (m_tolerance.keepsApart) // also where several edges are crossed at the grid point in which they meet
            place[axis] = std::clamp(place[axis], inner.min[axis], inner.max[axis]);
        AddPolygon(i, place, isAlone ? &line : nullptr, FindNormal(axis, i));
    }
}

/// Returns the normal at a crossing. If no nail tells it, the polygon does, unless it is small.
Vector BlockPolygons::FindNormal(int axis, std::uint32_t index) const
{
    constexpr float kSmall = 0.01f; // of a cell's face
    const Crossing& crossing = m_crossings[index];
    if (crossing.normal != Vector() && !m_polygons[index].isOfLine)
        return crossing.normal;
    const auto getPlace = [&](int i) { return m_surface.vertices[m_polygons[index].corners[i]]; };
    const Vector twice = Cross(getPlace(2) - getPlace(0), getPlace(3) - getPlace(1)) * (crossing.isExit ? 1.0f : -1.0f);
    const bool isClear = Length(twice) > kSmall * m_axes[0].spacing * m_axes[1].spacing;
    return isClear ? Normalized(twice) : crossing.GetNormal(axis);
}

/// A polygon with more than four corners, or one that may share them all with its neighbour on the same edge, gets a
/// vertex at its crossing, which is at `place`.
void BlockPolygons::AddPolygon(std::uint32_t index, const Vector& place, const Line* edge, const Vector& normal)
{
    const Crossing& crossing = m_crossings[index];
    const Polygon& polygon = m_polygons[index];
    const SurfaceKind kind = m_kinds[index];
    if (edge && std::ranges::count(polygon.between, Crossing::kNone) == 4 &&
        AddQuad(*edge, polygon.corners, crossing.isExit, normal, kind))
        return;
    std::vector<std::uint32_t> corners;
    for (int i = 0; i < 4; ++i)
    {
        corners.push_back(polygon.corners[i]);
        if (polygon.between[i] != Crossing::kNone)
            corners.push_back(polygon.between[i]);
    }
    if (!crossing.isExit)
        std::ranges::reverse(corners);
    const std::uint32_t middle = AddVertexNear(crossing, place);
    for (std::size_t i = 0; i < corners.size(); ++i)
        if (const std::uint32_t next = corners[(i + 1) % corners.size()]; corners[i] != next) // else cells were joined
            m_surface.triangles.push_back({{middle, corners[i], next}, normal, kind});
}

/// Adds a triangle, if it has an area. In walls between upright nails it knows its normal better, unless it is small.
void BlockPolygons::AddTriangle(const std::array<std::uint32_t, 3>& corners, const Vector& normal, SurfaceKind kind)
{
    const auto& [a, b, c] = corners;
    if (a == b || b == c || c == a)
        return;
    const std::vector<Vector>& vertices = m_surface.vertices;
    const Vector cross = Cross(vertices[b] - vertices[a], vertices[c] - vertices[a]);
    constexpr float kSmall = 0.2f; // of a cell's face
    constexpr float kSameWay = 0.97f;
    const bool isClear =
        !m_crossings.GetStock().HasLevelNails() && normal.z == 0 &&
        Dot(cross, normal) > std::max(kSmall * m_axes[0].spacing * m_axes[1].spacing, kSameWay * Length(cross));
    m_surface.triangles.push_back({corners, isClear ? Normalized(cross) : normal, kind});
}

/// Adds a polygon with four corners, divided so that the smaller triangle is as large as it can be. Corners at the
/// centre of a flat surface coincide. Returns false if the dividing line would always leave the cells' space around the
/// edge.
bool BlockPolygons::AddQuad(
    const Line& edge, std::array<std::uint32_t, 4> corners, bool isExit, const Vector& normal, SurfaceKind kind)
{
    if (!isExit)
        std::ranges::reverse(corners);
    const auto getArea = [&](int a, int b, int c)
    {
        const Vector& p = m_surface.vertices[corners[a]];
        return Dot(Cross(m_surface.vertices[corners[b]] - p, m_surface.vertices[corners[c]] - p), normal);
    };
    const int first = std::min(getArea(0, 1, 2), getArea(0, 2, 3)) < std::min(getArea(1, 2, 3), getArea(1, 3, 0));
    std::ranges::rotate(corners, corners.begin() + first);
    if (m_tolerance.keepsApart && !StaysAround(edge, corners))
    {
        std::ranges::rotate(corners, corners.begin() + 1);
        if (!StaysAround(edge, corners))
            return false;
    }
    const auto& [a, b, c, d] = corners;
    AddTriangle({a, b, c}, normal, kind);
    AddTriangle({a, c, d}, normal, kind);
    return true;
}

/// Whether the line between the first and the third corner passes between the edge and one of the others. All polygons
/// that do so keep to themselves: each cell is divided between its edges by the planes through them and its vertex.
bool BlockPolygons::StaysAround(const Line& edge, const std::array<std::uint32_t, 4>& corners) const
{
    constexpr float kShare = 1e-4f; // of a cell
    const float tolerance = kShare * m_axes[0].spacing * m_axes[1].spacing * m_axes[2].spacing;
    const auto getPlace = [&](int i) { return m_surface.vertices[corners[i]] - m_surface.vertices[corners[0]]; };
    const Vector line = getPlace(2);
    const Vector low = Cross(line, edge[0] - m_surface.vertices[corners[0]]);
    const Vector high = Cross(line, edge[1] - m_surface.vertices[corners[0]]);
    const float side = Dot(low, edge[1] - edge[0]);
    const auto isBetween = [&](const Vector& other)
    {
        const auto [least, most] = std::minmax({side, Dot(high, other), -Dot(low, other)});
        return least >= -tolerance || most <= tolerance;
    };
    return isBetween(getPlace(1)) || isBetween(getPlace(3));
}

/// Closes the surface where the polygons that meet in a face have different vertices in the cells beside it. In each of
/// these cells, a way leads from the vertex of one polygon to that of the other: straight, or along an outline with
/// vertices of its own. The triangles lie between both ways.
void BlockPolygons::CloseGap(int normalAxis, const Place& face, SurfaceKind kind)
{
    constexpr float kFolded = -0.5f; // the cosine to the surface there, which runs above itself then
    for (const auto& [line, way] : FindFaceLines(m_crossings, normalAxis, face))
    {
        std::array<std::uint32_t, 2> starts; // where the line of each polygon over the face begins
        std::array<std::uint32_t, 2> ends;
        for (int i = 0; i < 2; ++i)
        {
            const auto& [index, place] = line[i];
            const auto& corners = m_polygons[index].corners;
            const bool isExit = m_crossings[index].isExit;
            starts[i] = corners[(place + !isExit) % 4];
            ends[i] = corners[(place + isExit) % 4];
        }
        const auto getPlace = [&](std::uint32_t vertex) { return m_surface.vertices[vertex]; };
        const auto getNormal = [&](int i) { return m_crossings[line[i]].normal; };
        const Vector along = Normalized(getNormal(0) + getNormal(1));
        const auto add = [&](std::uint32_t a, std::uint32_t b, std::uint32_t c, std::uint32_t d, SurfaceKind kind)
        {
            const Vector across = Normalized(Cross(getPlace(c) - getPlace(a), getPlace(d) - getPlace(b)));
            const Vector& normal = Dot(across, along) < kFolded ? along : across;
            const bool isFirstLonger = // where the gap is steep and narrow, it may lead through the polygons
                m_tolerance.keepsApart && Length(getPlace(d) - getPlace(b)) < Length(getPlace(c) - getPlace(a));
            AddTriangle({a, b, isFirstLonger ? d : c}, normal, kind);
            AddTriangle({isFirstLonger ? b : a, c, d}, normal, kind);
        };
        const std::uint32_t between = m_polygons[line[0].crossing].between[line[0].place];
        const bool isWhole = between == Crossing::kNone;
        std::uint32_t a = ends[0];
        std::uint32_t b = starts[0];
        SurfaceKind last = m_kinds[line[0].crossing];
        while (a != starts[1] || b != ends[1])
        {
            const auto [nextA, kindA] = GetNextOnOutline(a, starts[1], kind);
            const auto [nextB, kindB] = GetNextOnOutline(b, ends[1], kind);
            const bool areOther = kindA != kindB && a != starts[1] && b != ends[1];
            // If one way has corners that the other one lacks, they go on so that they stay near to each other.
            const auto getGap = [&](std::uint32_t ofA, std::uint32_t ofB)
            { return Length(getPlace(ofA) - getPlace(ofB)); };
            const bool areAlike = !areOther && a != starts[1] && b != ends[1];
            const float gap = getGap(nextA, nextB);
            const bool waitsA = a == starts[1] || (areOther && kindA != last && (kindB == last || nextB != ends[1])) ||
                                (areAlike && getGap(a, nextB) < std::min(gap, getGap(nextA, b)));
            const bool waitsB = !waitsA && ((areOther && (kindA == last || nextA != starts[1])) ||
                                               (areAlike && getGap(nextA, b) < gap));
            last = waitsA ? kindB : kindA; // goes on as far as either way shows it
            const std::uint32_t toA = waitsA ? a : nextA;
            const std::uint32_t toB = waitsB ? b : nextB;
            if (isWhole)
                add(a, b, toB, toA, last);
            else
            {
                add(between, between, b, toB, kindB);
                add(between, between, toA, a, kindA);
            }
            a = toA;
            b = toB;
        }
    }
}

/// Returns the next vertex of an outline on the way to another one in the cell, and what shows between them.
std::pair<std::uint32_t, SurfaceKind> BlockPolygons::GetNextOnOutline(
    std::uint32_t from, std::uint32_t to, SurfaceKind kind) const
{
    const auto strip = m_strips.find(to < from ? from - 1 : from);
    return from == to || strip == m_strips.end() ? std::pair(to, kind)
                                                 : std::pair(to < from ? from - 1 : from + 1, strip->second);
}
} // namespace Verifier::Dual
