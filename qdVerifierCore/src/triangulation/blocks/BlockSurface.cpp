#include "qdVerifierCore/src/triangulation/blocks/BlockSurface.h"

#include "foundation/float_mask_scope.h"
#include "qdVerifierCore/src/triangulation/blocks/BlockPolygons.h"
#include "qdVerifierCore/src/triangulation/blocks/EvenCells.h"
#include "qdVerifierCore/src/triangulation/blocks/GridShares.h"
#include "qdVerifierCore/src/triangulation/blocks/SimplifyBlock.h"
#include "qdVerifierCore/src/triangulation/cells/CellEdges.h"
#include "qdVerifierCore/src/triangulation/cells/CellVertices.h"
#include "qdVerifierCore/src/triangulation/moves/SweptCorners.h"
#include "qdVerifierCore/src/triangulation/moves/SweptPlaces.h"

#include <algorithm>
#include <optional>

namespace Verifier::Dual
{
namespace
{
/// For each set of corners in material, a bit for each: whether the surface between them is a single patch when it
/// crosses no edge twice. Then edges connect the corners inside, and also those outside.
constexpr std::array<bool, 256> kHasOnePatch = []
{
    const auto hangTogether = [](unsigned corners)
    {
        unsigned reached = corners & (0 - corners);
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
    for (unsigned corners = 0; corners < 256; ++corners)
        result[corners] = hangTogether(corners) && hangTogether(~corners & 255);
    return result;
}();

/// Makes the surface of one block. Its steps are those of `MakeBlockSurface`.
class BlockSurfaceBuilder
{
public:
    BlockSurfaceBuilder(const qdvExtFieldWorkpiece& stock, const Place& firstPoint, const KindFinder& findKind,
        const SurfaceTolerance& tolerance, const GridShare* share, const Place& size)
        : m_tolerance(tolerance),
          m_share(share),
          m_nails(stock),
          m_swept(tolerance.toolWays),
          m_crossings(
              share ? share->GetCrossings(firstPoint)
                    : m_own.emplace(stock, firstPoint, tolerance.hasSharpNails ? &m_swept : nullptr, nullptr, size)),
          m_kinds(m_nails, m_crossings, m_swept, findKind),
          m_cuts(m_nails, m_crossings, m_swept),
          m_cells(m_nails, m_crossings, m_swept, m_cuts, m_kinds, tolerance),
          m_evenCells(m_crossings, m_kinds, !tolerance.keepsApart && !m_swept.HasRoundings()),
          m_polygons(m_crossings, m_kinds, tolerance, share, m_surface)
    {
    }

    BlockSurface Build()
    {
        if (!m_crossings.GetCrossings().empty())
        {
            AddAllVertices();
            m_evenCells.JoinTiles(m_tolerance.surface, m_polygons, m_surface.vertices);
            m_evenCells.JoinRows(m_tolerance.hasSharpNails, m_cuts, m_polygons, m_surface.vertices);
            m_polygons.AddTriangles();
            if (!m_tolerance.keepsApart)
                FindTurns();
            if (m_tolerance.surface > 0)
                Simplify();
        }
        m_surface.sight = m_nails.GetSpace();
        m_surface.sight.Extend(m_crossings.GetSight());
        m_surface.askedMoves = m_swept.GetAskedMoves();
        return std::move(m_surface);
    }

private:
    bool HasPatches(const Place& cell) const
    {
        return m_crossings.HasThinPart(cell) || !kHasOnePatch[m_crossings.GetCorners(cell)];
    }
    bool LooksAround(const Place& cell) const;
    bool IsFixed(const Place& cell) const { return m_tolerance.keepsApart && HasPatches(cell) && LooksAround(cell); }
    bool IsAtBorder(const Place& cell) const
    {
        return m_share && m_share->IsAtBorder(m_crossings.GetFirstPoint() + cell);
    }
    bool IsShared(const Place& cell) const
    {
        return std::ranges::min(cell) == 0 || !std::ranges::equal(cell, m_crossings.GetLastCell(), std::less()) ||
               IsAtBorder(cell) || IsFixed(cell);
    }
    std::uint32_t GetCount() const { return static_cast<std::uint32_t>(m_surface.vertices.size()); }

    void AddAllVertices();
    void AddTile(const Place& low, const PlaceSet& own);
    void AddVertices(const Place& cell);
    void FindTurns();
    void Simplify();

    const SurfaceTolerance& m_tolerance;
    const GridShare* m_share; ///< if there are several grids
    NailsInSight m_nails;
    SweptPlaces m_swept;
    std::optional<BlockCrossings> m_own; ///< if no other grid needs them
    const BlockCrossings& m_crossings;
    CrossingKinds m_kinds;
    ThinCuts m_cuts;
    CellVertices m_cells;
    EvenCells m_evenCells;
    BlockSurface m_surface;
    BlockPolygons m_polygons;
    std::uint32_t m_ownCount = 0; ///< of vertices
};

/// Whether the surface looks to several sides in a cell. Else it passes only once, and nowhere near itself.
bool BlockSurfaceBuilder::LooksAround(const Place& cell) const
{
    constexpr float kAlike = 0.7f; // the cosine of the angle between two normals of one side
    Vector first;
    for (const auto& [axis, offset, quadrant, lowCorner] : kCellEdges)
        for (std::uint32_t i = m_crossings.FindCrossing(axis, cell + offset); i != Crossing::kNone;
             i = m_crossings[i].next)
        {
            const Vector normal = m_crossings[i].GetNormal(axis);
            if (first == Vector())
                first = normal;
            else if (Dot(first, normal) < kAlike)
                return true;
        }
    return false;
}

/// Adds the vertices of all cells. Those that no other block knows come first.
void BlockSurfaceBuilder::AddAllVertices()
{
    const Place last = m_crossings.GetLastCell();
    std::vector<Place> shared;
    PlaceSet own;
    for (std::int32_t z = 0; z <= last[2]; ++z)
        for (std::int32_t y = 0; y <= last[1]; ++y)
            ForEachPlace(m_crossings.FindCrossedCells(y, z),
                [&](std::int32_t x)
                {
                    const Place cell{x, y, z};
                    if (m_share && !m_share->IsNeeded(m_crossings.GetFirstPoint() + cell))
                        return;
                    if (IsShared(cell))
                        shared.push_back(cell);
                    else
                        own.Add(cell);
                });
    for (std::int32_t z = 0; z < last[2]; z += 2)
        for (std::int32_t y = 0; y < last[1]; y += 2)
        {
            const PlaceSet::Row any =
                own.GetRow(y, z) | own.GetRow(y + 1, z) | own.GetRow(y, z + 1) | own.GetRow(y + 1, z + 1);
            ForEachPlace((any | any >> 1) & 0x55555555, [&](std::int32_t x) { AddTile({x, y, z}, own); });
        }
    m_ownCount = GetCount();
    for (const Place& cell : shared)
    {
        const std::uint32_t first = GetCount();
        if (IsAtBorder(cell))
            m_polygons.AddBorderVertices(cell);
        else
            AddVertices(cell);
        m_surface.sharedVertices.push_back(
            {m_crossings.GetFirstPoint() + cell, first, GetCount() - first, IsFixed(cell)});
    }
}

/// Adds the vertices of the own cells among eight neighbours.
void BlockSurfaceBuilder::AddTile(const Place& low, const PlaceSet& own)
{
    const std::uint32_t first = GetCount();
    for (int i = 0; i < 8; ++i)
        if (const Place cell = low + Place{i & 1, i >> 1 & 1, i >> 2}; own.Contains(cell))
            AddVertices(cell);
    if (!m_share)
        m_evenCells.EndTile(first, GetCount() - first);
}

/// Most cells have a single patch that is even. The others are asked for their vertices by one rule after another.
void BlockSurfaceBuilder::AddVertices(const Place& cell)
{
    if (HasPatches(cell))
        return m_polygons.AddVertices(cell, m_cells.FindAll(cell));
    std::array<CrossingCorner, 12> crossed{};
    std::size_t count = 0;
    const std::uint32_t edges = kCrossedEdges[m_crossings.GetCorners(cell)];
    ForEachPlace(edges,
        [&](int i)
        {
            const CellEdge& edge = kCellEdges[i];
            crossed[count++] = {m_crossings.FindCrossing(edge.axis, cell + edge.offset), edge.quadrant};
        });
    const std::span patch(crossed.data(), count);
    if (m_cuts.Find(cell, patch)) // it may pass between nails that end in one plane
        return m_polygons.AddVertices(cell, m_cells.FindAll(cell));
    if (const std::optional<Vector> middle = m_evenCells.FindVertex(cell, patch, edges))
        m_polygons.AddVertex(patch, *middle);
    else if (const auto corners =
                 edges == kUprightEdges ? FindSweptCorners(m_crossings, cell, patch, m_swept) : std::nullopt)
        m_polygons.AddVertices(cell, patch, *corners);
    else if (const std::optional<Vector> only = m_cells.FindOnly(cell, patch))
        m_polygons.AddVertex(patch, *only);
    else
        m_polygons.AddVertices(cell, m_cells.FindAll(cell));
}

/// Finds vertices where the surface turns less sharply than at an edge. Two turned surfaces that meet at 6 degrees may
/// have nails between them that look halfway; passes of a mill leave scallops that turn more and mean nothing.
void BlockSurfaceBuilder::FindTurns()
{
    constexpr float kLeastOfMill = 0.045f; // squares of the distance between normals, at 12 degrees and 46
    constexpr float kMost = 0.6f;
    std::vector<Vector>& turns = m_surface.turns;
    turns.resize(m_surface.vertices.size());
    std::vector<const Vector*> normals(turns.size());
    for (std::uint32_t i = 0; i < m_crossings.GetCrossings().size(); ++i)
        for (int place = 0; place < 4; ++place)
        {
            const std::uint32_t vertex = m_polygons[{i, place}];
            const auto& [position, normal, next, isExit, data] = m_crossings[i];
            if (vertex == Crossing::kNone || normal == Vector())
                continue;
            if (!normals[vertex])
                normals[vertex] = &normal;
            const Vector turn = normal - *normals[vertex];
            const float square = Dot(turn, turn);
            if (square < kMost && square > std::max(EvenCells::kMostTurn, Dot(turns[vertex], turns[vertex])) &&
                (square > kLeastOfMill || !data || !m_swept.IsMilled(data->moveWord)))
                turns[vertex] = turn;
        }
    const auto keepStrip = [&](std::uint32_t vertex, std::uint32_t next)
    {
        constexpr float kWidest = 0.25f; // in nail distances: those of small roundings
        const Vector way = m_surface.vertices[next] - m_surface.vertices[vertex];
        if (const float width = Length(way); width > 0 && width < kWidest * m_crossings.GetStock().GetPrecision())
            turns[vertex] = turns[next] = way / width;
    };
    m_polygons.ForEachStrip(keepStrip);
}

/// Removes vertices that only this block has, so that little is left to do once all blocks are joined.
void BlockSurfaceBuilder::Simplify()
{
    std::vector<Vector>& vertices = m_surface.vertices;
    std::vector<Triangle*> triangles;
    for (Triangle& triangle : m_surface.triangles)
        triangles.push_back(&triangle);
    std::vector<char> areOfThinParts(vertices.size());
    for (const auto& [cell, first, count, isFixed] : m_surface.sharedVertices)
        std::fill_n(areOfThinParts.begin() + first, count, isFixed);
    SimplifyBlock(vertices, m_surface.turns, 0, m_ownCount, triangles, m_tolerance, areOfThinParts);
    const std::size_t count = vertices.size();
    const std::vector<std::uint32_t> numbers = TidyUp(vertices, m_surface.triangles, m_ownCount);
    for (std::size_t i = 0; i < m_surface.turns.size(); ++i)
        if (numbers[i] != kUnused)
            m_surface.turns[numbers[i]] = m_surface.turns[i];
    m_surface.turns.resize(std::min(m_surface.turns.size(), vertices.size()));
    const auto removed = static_cast<std::uint32_t>(count - vertices.size());
    for (auto& [cell, first, vertexCount, isFixed] : m_surface.sharedVertices)
        first -= removed;
}
} // namespace

BlockSurface MakeBlockSurface(const qdvExtFieldWorkpiece& stock, const Place& firstPoint, const KindFinder& findKind,
    const SurfaceTolerance& tolerance, const GridShare* share, const Place& size)
{
    const misc::float_mask_scope arithmetic; // where a rule doesn't fit what was cut, its results aren't numbers
    return BlockSurfaceBuilder(stock, firstPoint, findKind, tolerance, share, size).Build();
}
} // namespace Verifier::Dual
