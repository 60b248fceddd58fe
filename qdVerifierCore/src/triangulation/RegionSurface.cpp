/*
 * Builds the triangles for one cube of grid cells by dual contouring: vertices lie inside the
 * cells, and each crossing of a grid edge gives a polygon that joins the cells around that edge.
 * The constructor does it all in two passes. The first gives the crossed cells their vertices and
 * enters the vertex numbers into m_polygons, which has one entry per crossing, in the same order.
 * The second turns these entries into triangles, so it must come after it. Cells at the rim are
 * also listed with their vertices under their place in the whole grid.
 */
#include "qdVerifierCore/src/triangulation/RegionSurface.h"

#include "qdVerifierCore/src/triangulation/CellEdges.h"
#include "qdVerifierCore/src/triangulation/CellPatches.h"
#include "qdVerifierCore/src/triangulation/PlaneSum.h"

#include <algorithm>

namespace Verifier::Dual
{
namespace
{
/// Whether the surface between the corners of a cell is a single patch when it crosses no edge twice: then the corners
/// inside hang together along edges, and so do those outside.
constexpr std::array<bool, 256> kHasOnePatch = []
{
    const auto hangTogether = [](unsigned corners)
    {
        // Picks the lowest corner as the start: 0110 gives 0010. An empty set gives 0 and counts
        // as hanging together.
        unsigned reached = corners & (0 - corners);
        // The longest way through 8 corners has 7 steps, so 8 rounds reach whatever can be
        // reached.
        for (int i = 0; i < 8; ++i)
            for (const CellEdge& edge : kCellEdges)
            {
                const unsigned ends = 1u << edge.lowCorner | 1u << edge.GetHighCorner();
                if ((reached & ends) != 0 && (corners & ends) == ends)
                    reached |= ends;
            }
        return reached == corners;
    };
    std::array<bool, 256> result{};
    // Two inside corners that lie diagonally on a face, with all others outside, aren't joined by
    // an edge and give false.
    for (unsigned corners = 0; corners < 256; ++corners)
        result[corners] = hangTogether(corners) && hangTogether(~corners & 255);
    return result;
}();
} // namespace

RegionSurface::RegionSurface(const qdvExtFieldWorkpiece& stock, const Place& firstCell)
    : m_axes(stock.GetScaling()),
      m_firstPoint(firstCell + Place{-1, -1, -1}),
      m_crossings(stock, m_firstPoint),
      m_polygons(m_crossings.GetCrossings().size())
{
    if (m_polygons.empty())
        return;
    // One cell more than kCells along each axis, since the region starts a cell early: the edges
    // on its low side need the cells before them too.
    for (std::int32_t z = 0; z <= kCells; ++z)
        for (std::int32_t y = 0; y <= kCells; ++y)
            ForEachPlace(m_crossings.FindCrossedCells(y, z), [&](std::int32_t x) { AddVertices({x, y, z}); });
    // Starts at 1, because an edge is surrounded by cells at its own place and one place lower.
    // Cell 0 has its vertices by then, but there is no cell before it.
    for (int axis = 0; axis < 3; ++axis)
        for (std::int32_t z = 1; z <= kCells; ++z)
            for (std::int32_t y = 1; y <= kCells; ++y)
                ForEachPlace(m_crossings.GetCrossedEdges(axis).GetRow(y, z),
                    [&](std::int32_t x)
                    {
                        if (x >= 1 && x <= kCells)
                            AddPolygons(axis, {x, y, z});
                    });
}

void RegionSurface::AddVertices(const Place& cell)
{
    const auto first = static_cast<std::uint32_t>(m_vertices.size());
    const unsigned corners = m_crossings.GetCorners(cell);
    // The table only knows the corners. A thin part can cross an edge twice and leave both its
    // ends on the same side, so it has to be asked for separately.
    if (kHasOnePatch[corners] && !m_crossings.HasThinPart(cell))
        AddPatch(cell, corners);
    else
        AddPatches(cell);
    // The place is counted in the whole grid, so that it means the same cell for any region. The
    // vertices of a cell follow one another, so the first and their number are enough.
    if (std::ranges::min(cell) == 0 || std::ranges::max(cell) == kCells)
        m_sharedVertices.push_back({cell + m_firstPoint, first, static_cast<std::uint32_t>(m_vertices.size()) - first});
}

void RegionSurface::AddPatch(const Place& cell, unsigned corners)
{
    PlaneSum planes;
    const auto vertex = static_cast<std::uint32_t>(m_vertices.size());
    for (const CellEdge& edge : kCellEdges)
    {
        // Both ends are on the same side, so the surface doesn't cross this edge.
        if ((corners >> edge.lowCorner & 1) == (corners >> edge.GetHighCorner() & 1))
            continue;
        const std::uint32_t index = m_crossings.FindCrossing(edge.axis, cell + edge.offset);
        const Crossing& crossing = m_crossings.GetCrossings()[index];
        planes.Add(crossing.position, crossing.normal);
        // The number is entered before the vertex exists. AddVertex must follow without another
        // vertex in between.
        m_polygons[index].corners[edge.quadrant] = vertex;
    }
    AddVertex(planes.FindMeetingPoint(GetBox(cell, cell + Place{1, 1, 1})));
}

void RegionSurface::AddPatches(const Place& cell)
{
    // Only the three faces on the low side; those on the high side are the low ones of the next
    // cells. They come before the patches, whose vertex numbers are taken from the size of the
    // list.
    for (int axis = 0; axis < 3; ++axis)
        AddFaceVertices(axis, cell);
    for (const auto& patch : FindPatches(m_crossings, cell))
    {
        PlaneSum planes;
        for (const auto& [index, quadrant] : patch)
        {
            const Crossing& crossing = m_crossings.GetCrossings()[index];
            planes.Add(crossing.position, crossing.normal);
            m_polygons[index].corners[quadrant] = static_cast<std::uint32_t>(m_vertices.size());
        }
        AddVertex(planes.FindMeetingPoint(GetBox(cell, cell + Place{1, 1, 1})));
    }
}

/// Where the surface passes a face more than once, each line gets a vertex of its own, since all lines may join the
/// same two patches.
void RegionSurface::AddFaceVertices(int normalAxis, const Place& face)
{
    const std::vector<FaceLine> lines = FindFaceLines(m_crossings, normalAxis, face);
    // A single line needs no vertex, as the polygons join the patches on both sides directly.
    if (lines.size() < 2)
        return;
    // One step along the two axes of the face and none along its normal. The box is flat, which
    // keeps the vertex in the face.
    const Place high = GetNext(GetNext(face, (normalAxis + 1) % 3), (normalAxis + 2) % 3);
    for (const FaceLine& line : lines)
    {
        PlaneSum planes;
        for (const auto& [index, place] : line)
        {
            const Crossing& crossing = m_crossings.GetCrossings()[index];
            planes.Add(crossing.position, crossing.normal);
            m_polygons[index].between[place] = static_cast<std::uint32_t>(m_vertices.size());
        }
        AddVertex(planes.FindMeetingPoint(GetBox(face, high)));
    }
}

std::uint32_t RegionSurface::AddVertex(const Vector& position)
{
    m_vertices.push_back(position);
    return static_cast<std::uint32_t>(m_vertices.size() - 1);
}

geom::TAlignedBox3<float> RegionSurface::GetBox(const Place& low, const Place& high) const
{
    const auto getPoint = [this](const Place& place)
    {
        return Vector{m_axes[0].GetCoordinate(m_firstPoint[0] + place[0]),
            m_axes[1].GetCoordinate(m_firstPoint[1] + place[1]), m_axes[2].GetCoordinate(m_firstPoint[2] + place[2])};
    };
    return {getPoint(low), getPoint(high)};
}

void RegionSurface::AddPolygons(int axis, const Place& edge)
{
    const std::uint32_t lowest = m_crossings.FindCrossing(axis, edge);
    // Crossings on the same edge are chained through next, so the first one tells whether there
    // are more.
    const bool isAlone = m_crossings.GetCrossings()[lowest].next == Crossing::kNone;
    for (std::uint32_t i = lowest; i != Crossing::kNone; i = m_crossings.GetCrossings()[i].next)
    {
        const Crossing& crossing = m_crossings.GetCrossings()[i];
        Vector normal = crossing.normal;
        // Without a normal the surface is taken as square to the edge: facing along the axis where
        // the edge leaves the material, against it where it enters.
        if (normal == Vector())
            normal[axis] = crossing.isExit ? 1.0f : -1.0f;
        AddPolygon(i, isAlone, normal);
    }
}

/// A polygon with more than four corners, or one that may share them all with its neighbour on the same edge, gets a
/// vertex at its crossing.
void RegionSurface::AddPolygon(std::uint32_t index, bool isAlone, const Vector& normal)
{
    const Crossing& crossing = m_crossings.GetCrossings()[index];
    const Polygon& polygon = m_polygons[index];
    std::vector<std::uint32_t> corners;
    for (int i = 0; i < 4; ++i)
    {
        // Goes once around the edge. A vertex on a face comes between the two cells that share the
        // face, so there are 4 to 8 corners.
        corners.push_back(polygon.corners[i]);
        if (polygon.between[i] != Crossing::kNone)
            corners.push_back(polygon.between[i]);
    }
    // Exits and entries face opposite ways, so one of them needs the reverse order for its
    // triangles to face outwards.
    if (!crossing.isExit)
        std::ranges::reverse(corners);
    if (isAlone && corners.size() == 4)
    {
        // Rates a cut from corner i to i + 2 by the smaller of its two triangles as seen along the
        // normal. A triangle that is folded over counts as negative, so such a cut loses against a
        // sound one. Parts of 3 and 1 lose against 2 and 2.
        const auto getSmallerArea = [&](int i)
        {
            const auto getArea = [&](int a, int b, int c)
            {
                const Vector& p = m_vertices[corners[a]];
                return Dot(Cross(m_vertices[corners[b]] - p, m_vertices[corners[c]] - p), normal);
            };
            return std::min(getArea(i, i + 1, i + 2), getArea(i, i + 2, (i + 3) % 4));
        };
        const int first = getSmallerArea(0) >= getSmallerArea(1) ? 0 : 1;
        AddTriangle(corners[first], corners[first + 1], corners[first + 2], normal);
        AddTriangle(corners[first], corners[first + 2], corners[(first + 3) % 4], normal);
        return;
    }
    // Added after the cells have got theirs, so the numbers in m_polygons and the ranges of the
    // shared vertices stay valid.
    const std::uint32_t middle = AddVertex(crossing.position);
    for (std::size_t i = 0; i < corners.size(); ++i)
        AddTriangle(middle, corners[i], corners[(i + 1) % corners.size()], normal);
}

void RegionSurface::AddTriangle(std::uint32_t a, std::uint32_t b, std::uint32_t c, const Vector& normal)
{
    m_triangles.push_back({{a, b, c}, normal});
}
} // namespace Verifier::Dual
