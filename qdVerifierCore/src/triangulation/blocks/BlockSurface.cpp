#include "qdVerifierCore/src/triangulation/blocks/BlockSurface.h"

#include "foundation/float_mask_scope.h"
#include "qdVerifierCore/src/triangulation/blocks/BlockPolygons.h"
#include "qdVerifierCore/src/triangulation/blocks/CellEdges.h"
#include "qdVerifierCore/src/triangulation/blocks/CellVertices.h"
#include "qdVerifierCore/src/triangulation/blocks/GridShares.h"
#include "qdVerifierCore/src/triangulation/blocks/HiddenWalls.h"
#include "qdVerifierCore/src/triangulation/blocks/SimplifyBlock.h"
#include "qdVerifierCore/src/triangulation/blocks/SweptCorners.h"
#include "qdVerifierCore/src/triangulation/moves/SweptPlaces.h"

#include <algorithm>
#include <cmath>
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

constexpr float kLeastTurn = 0.003f; ///< the square of the distance between normals at 3 degrees

/// Makes the surface of one block. Its steps are those of `MakeBlockSurface`.
class BlockSurfaceBuilder
{
public:
    BlockSurfaceBuilder(const qdvExtFieldWorkpiece& stock, const Place& firstPoint, const KindFinder& findKind,
        const SurfaceTolerance& tolerance, const GridShare* share, const Place& size)
        : m_stock(stock),
          m_nails(stock),
          m_tolerance(tolerance),
          m_swept(tolerance.toolWays),
          m_share(share),
          m_firstPoint(firstPoint),
          m_last(size - Place{2, 2, 2}),
          m_crossings(
              share ? share->GetCrossings(firstPoint)
                    : m_own.emplace(stock, firstPoint, tolerance.hasSharpNails ? &m_swept : nullptr, nullptr, size)),
          m_kinds(m_nails, m_crossings, m_swept, findKind),
          m_cells(m_nails, m_crossings, m_swept, m_kinds, m_tolerance),
          m_around(m_crossings.GetCrossings().size()),
          m_polygons(m_crossings, m_kinds, tolerance, share, m_surface)
    {
    }

    BlockSurface Build()
    {
        if (!m_around.empty())
        {
            AddAllVertices();
            JoinTiles();
            JoinFlatCells();
            m_polygons.AddTriangles();
            if (!m_tolerance.keepsApart)
                FindTurns();
            if (m_tolerance.surface > 0)
                Simplify();
        }
        m_surface.sight = m_nails.GetSpace();
        m_surface.sight.Extend(m_crossings.GetSight());
        return std::move(m_surface);
    }

private:
    /// Up to eight cells side by side, with one vertex each, that may share the first one.
    struct Tile
    {
        std::uint32_t vertex;
        std::size_t firstEnd; ///< in `m_evenEnds`
        std::size_t lastEnd;
    };

    /// Through how many of the cells around a crossing the surface passes evenly, and how many are a `FlatCell`.
    struct Around
    {
        int even = 0;
        int flat = 0;
    };

    /// A cell in which a plane crosses all edges along one axis.
    struct FlatCell
    {
        Place place;
        int axis;
        std::array<CrossingCorner, 4> ends;
    };

    void AddAllVertices();
    void AddVertices(const Place& cell);
    bool HasPatches(const Place& cell) const
    {
        return m_crossings.HasThinPart(cell) || !kHasOnePatch[m_crossings.GetCorners(cell)];
    }
    bool IsFixed(const Place& cell) const { return m_tolerance.keepsApart && HasPatches(cell) && LooksAround(cell); }
    bool LooksAround(const Place& cell) const;
    bool IsShared(const Place& cell) const
    {
        return std::ranges::min(cell) == 0 || !std::ranges::equal(cell, m_last, std::less()) || IsAtBorder(cell) ||
               IsFixed(cell);
    }
    bool IsAtBorder(const Place& cell) const { return m_share && m_share->IsAtBorder(cell + m_firstPoint); }
    void AddPatch(const Place& cell, unsigned corners);
    bool IsFlat(std::span<const CrossingCorner> patch) const;
    Vector GetMiddle(std::span<const CrossingCorner> patch) const;
    void JoinTiles();
    void AddTile(const Place& low, const std::array<PlaceSet::Row, 4>& crossed);
    bool IsInPlane(std::uint32_t crossing, const Vector& place) const;
    void JoinFlatCells();
    bool IsAmongFlatNails(const FlatCell& cell, int rowAxis, bool isBeforeAmongThem) const;
    void FindTurns();
    void Simplify();

    const qdvExtFieldWorkpiece& m_stock;
    NailsInSight m_nails;
    SurfaceTolerance m_tolerance;
    SweptPlaces m_swept;
    const GridShare* m_share; ///< if there are several grids
    Place m_firstPoint;
    Place m_last;                        ///< of the edges that get polygons; they begin at 1
    std::optional<BlockCrossings> m_own; ///< if no other grid needs them
    const BlockCrossings& m_crossings;
    CrossingKinds m_kinds;
    CellVertices m_cells;
    std::vector<Around> m_around; ///< by crossing
    BlockSurface m_surface;
    BlockPolygons m_polygons;
    std::uint32_t m_ownCount = 0;           ///< of vertices
    std::vector<CrossingCorner> m_evenEnds; ///< in cells that a round surface passes evenly
    std::uint32_t m_evenCellCount = 0;      ///< the number of those cells
    std::vector<Tile> m_tiles;              ///< of such cells
    std::vector<FlatCell> m_flatCells;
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
    std::vector<Place> shared;
    for (std::int32_t z = 0; z <= m_last[2]; ++z)
        for (std::int32_t y = 0; y <= m_last[1]; ++y)
        {
            ForEachPlace(m_crossings.FindCrossedCells(y, z),
                [&](std::int32_t x)
                {
                    const Place cell{x, y, z};
                    if (IsShared(cell) && (!m_share || m_share->IsNeeded(cell + m_firstPoint)))
                        shared.push_back(cell);
                });
            if (y % 2 == 0 && z % 2 == 0 && y < m_last[1] && z < m_last[2])
            {
                const std::array rows{m_crossings.FindCrossedCells(y, z), m_crossings.FindCrossedCells(y + 1, z),
                    m_crossings.FindCrossedCells(y, z + 1), m_crossings.FindCrossedCells(y + 1, z + 1)};
                const PlaceSet::Row crossed = rows[0] | rows[1] | rows[2] | rows[3];
                ForEachPlace((crossed | crossed >> 1) & 0x55555555, [&](std::int32_t x) { AddTile({x, y, z}, rows); });
            }
        }
    m_ownCount = static_cast<std::uint32_t>(m_surface.vertices.size());
    for (const Place& cell : shared)
    {
        const auto first = static_cast<std::uint32_t>(m_surface.vertices.size());
        if (IsAtBorder(cell))
            m_polygons.AddBorderVertices(cell);
        else
            AddVertices(cell);
        const auto end = static_cast<std::uint32_t>(m_surface.vertices.size());
        m_surface.sharedVertices.push_back({cell + m_firstPoint, first, end - first, IsFixed(cell)});
    }
}

/// Adds the vertices of the own cells among eight neighbours.
void BlockSurfaceBuilder::AddTile(const Place& low, const std::array<PlaceSet::Row, 4>& crossed)
{
    const auto first = static_cast<std::uint32_t>(m_surface.vertices.size());
    const std::size_t firstEnd = m_evenEnds.size();
    const std::uint32_t evenCellCount = m_evenCellCount;
    std::array<std::uint32_t, 8> edges{}; // that the surface crosses
    for (int i = 0; i < 8; ++i)
        if (const Place cell = low + Place{i & 1, i >> 1 & 1, i >> 2};
            (crossed[i / 2] >> cell[0] & 1) != 0 && !IsShared(cell) &&
            (!m_share || m_share->IsNeeded(cell + m_firstPoint)))
        {
            edges[i] = kCrossedEdges[m_crossings.GetCorners(cell)];
            AddVertices(cell);
        }
    const std::size_t count = m_surface.vertices.size() - first;
    bool isEven = count > 1 && count == m_evenCellCount - evenCellCount && !m_tolerance.keepsApart && !m_share;
    for (int axis = 0; axis < 3; ++axis)
        for (const int i : {0, 1, 2, 3, 4, 5, 6, 7}) // whether the surface doesn't come back
            isEven &= (i >> axis & 1) != 0 || (edges[i] & edges[i | 1 << axis] & 0xFu << 4 * axis) == 0;
    if (isEven)
        m_tiles.push_back({first, firstEnd, m_evenEnds.size()});
}

/// Where the surface passes neighbouring cells and those around them evenly, they share one vertex, as most would only
/// be removed again.
void BlockSurfaceBuilder::JoinTiles()
{
    constexpr float kShare = 0.5f; // of the tolerance
    for (const auto& [vertex, firstEnd, lastEnd] : m_tiles)
    {
        const std::span ends(m_evenEnds.begin() + firstEnd, m_evenEnds.begin() + lastEnd);
        const Vector place = GetMiddle(ends);
        const Vector& normal = m_crossings[ends.front()].normal;
        const auto isEven = [&](const CrossingCorner& corner)
        {
            const Crossing& end = m_crossings[corner];
            return m_around[corner.crossing].even == 4 && Dot(end.normal - normal, end.normal - normal) < kLeastTurn &&
                   std::abs(Dot(end.normal, place - end.position)) < kShare * m_tolerance.surface;
        };
        if (!std::ranges::all_of(ends, isEven))
            continue;
        for (const CrossingCorner& corner : ends)
            m_polygons[corner] = vertex;
        m_surface.vertices[vertex] = place;
    }
}

void BlockSurfaceBuilder::AddVertices(const Place& cell)
{
    if (HasPatches(cell))
        m_polygons.AddVertices(cell, m_cells.FindPatches(cell));
    else
        AddPatch(cell, m_crossings.GetCorners(cell));
}

void BlockSurfaceBuilder::AddPatch(const Place& cell, unsigned corners)
{
    std::array<CrossingCorner, 12> crossed{};
    std::size_t count = 0;
    const std::uint32_t edges = kCrossedEdges[corners];
    ForEachPlace(edges,
        [&](int i)
        {
            const CellEdge& edge = kCellEdges[i];
            crossed[count++] = {m_crossings.FindCrossing(edge.axis, cell + edge.offset), edge.quadrant};
        });
    const std::span patch(crossed.data(), count);
    const bool isOfOneKind = m_kinds.AreSame(patch);
    const bool isFlat = IsFlat(patch);
    constexpr float kHardlyTurns = 0.99f; // the cosine: the planes of such a patch meet anywhere
    if (isOfOneKind &&
        (isFlat || (!m_swept.HasRoundings() && !m_tolerance.keepsApart && IsEven(m_crossings, patch, kHardlyTurns))))
    {
        m_polygons.AddVertex(patch, GetMiddle(patch));
        for (const CrossingCorner& corner : patch)
            ++m_around[corner.crossing].even;
        if (!isFlat)
        {
            ++m_evenCellCount;
            m_evenEnds.insert(m_evenEnds.end(), patch.begin(), patch.end());
        }
        else if (AreAlongAxis(edges))
        {
            m_flatCells.push_back(
                {cell, std::countr_zero(edges) / 4, {crossed[0], crossed[1], crossed[2], crossed[3]}});
            for (const CrossingCorner& corner : patch)
                ++m_around[corner.crossing].flat;
        }
        return;
    }
    if (edges == kUprightEdges)
        if (const std::optional<SweptCorners> corners = FindSweptCorners(m_crossings, cell, patch, m_swept))
            return m_polygons.AddVertices(cell, patch, *corners);
    if (const std::optional<Vector> only = m_cells.FindOnly(cell, patch))
        m_polygons.AddVertex(patch, *only);
    else
        m_polygons.AddVertices(cell, m_cells.FindPatches(cell));
}

/// Returns the middle of a patch that hardly turns, at the height of the planes of its crossings.
Vector BlockSurfaceBuilder::GetMiddle(std::span<const CrossingCorner> patch) const
{
    Vector sum;
    for (const CrossingCorner& corner : patch)
        sum += m_crossings[corner].position;
    const auto count = static_cast<float>(patch.size());
    const Vector middle = sum / count;
    float height = 0;
    for (const CrossingCorner& corner : patch)
        height += Dot(m_crossings[corner].position - middle, m_crossings[corner].normal);
    return middle + m_crossings[patch.front()].normal * (height / count);
}

/// Whether the patch is part of a plane.
bool BlockSurfaceBuilder::IsFlat(std::span<const CrossingCorner> patch) const
{
    const std::uint32_t first = patch.front().crossing;
    const Vector& normal = m_crossings[first].normal;
    const auto goesOn = [&](const CrossingCorner& corner)
    {
        const Crossing& crossing = m_crossings[corner];
        return crossing.normal == normal && IsInPlane(first, crossing.position);
    };
    return normal != Vector() && std::ranges::all_of(patch.subspan(1), goesOn);
}

bool BlockSurfaceBuilder::IsInPlane(std::uint32_t crossing, const Vector& place) const
{
    constexpr float kLeast = 0.001f; // in nail distances
    const auto& [position, normal, next, isExit, data] = m_crossings[crossing];
    return std::abs(Dot(normal, place - position)) <= kLeast * m_stock.GetPrecision();
}

/// Planes need few vertices: where all is flat around a cell, it takes the vertex of the one before it in its row. As
/// these lie in the middle of their cells, polygons between two rows stay convex. Beside the border of a plane nothing
/// is joined, since long triangles would draw the border into it.
///
///     s s s s s s     s: rows along the sides of the block, which the blocks beside it join in the same way
///     s k r r k s     k: cells that keep their vertices, so that polygons stay convex there, too
///     s k r r k s     r: rows within the block
///     s s s s s s
///
/// Only pictures of a single grid have rows along the sides, as nobody joins their pieces.
void BlockSurfaceBuilder::JoinFlatCells()
{
    const bool joinsSides = m_tolerance.hasSharpNails;
    std::vector<bool> isInside(m_surface.vertices.size());
    for (const FlatCell& cell : m_flatCells)
    {
        const auto& [first, place] = cell.ends.front();
        const std::array axes{(cell.axis + 1) % 3, (cell.axis + 2) % 3};
        const auto isNearSide = [&](int axis, int distance)
        { return cell.place[axis] <= distance || cell.place[axis] >= m_last[axis] - distance; };
        const int row = isNearSide(axes[0], 0); // which axis it runs along
        const bool isShared = row == 1 || isNearSide(axes[1], 0);
        const std::uint32_t before = m_polygons[{first, row == 1 ? 1 : 3}];
        const bool goesOn = !isNearSide(axes[row], joinsSides && !isShared) && isInside[before] &&
                            IsInPlane(first, m_surface.vertices[before]);
        const auto isAmongFlat = [&](const CrossingCorner& corner) { return m_around[corner.crossing].flat == 4; };
        if (isShared ? !joinsSides || !IsAmongFlatNails(cell, axes[row], goesOn)
                     : !std::ranges::all_of(cell.ends, isAmongFlat))
            continue;
        isInside[m_polygons[cell.ends.front()]] = true;
        if (goesOn)
            for (const CrossingCorner& corner : cell.ends)
                m_polygons[corner] = before;
    }
}

/// Whether the nails around a cell at a side of the block end in its plane. The block beside it must find the same, and
/// sees other cells, but the same nails. If the cell before it in the row is among such nails, only the next ones
/// count.
bool BlockSurfaceBuilder::IsAmongFlatNails(const FlatCell& cell, int rowAxis, bool isBeforeAmongThem) const
{
    constexpr std::int32_t kFar = 2; // a cut that ends between nails shows at the next ones
    const std::uint32_t first = cell.ends.front().crossing;
    const auto& boards = m_stock.GetSurfaces();
    const auto board = std::ranges::find(
        boards, cell.axis, [](const qdvListSurface& each) { return static_cast<int>(each.GetDirection()); });
    if (board == boards.end())
        return false;
    const auto isInPlane = [&](std::int32_t i, std::int32_t j)
    {
        const auto isAlike = [&](const qdvSurfaceElement& point)
        {
            const Crossing end{.position = board->ToStock(i, j, point.height),
                .normal = util::FromNewZ(cell.axis, point.data.normal),
                .data = &point.data};
            return end.normal == m_crossings[first].normal && IsInPlane(first, end.position) &&
                   m_kinds.Find(end, end.normal) == m_kinds[first];
        };
        return std::ranges::any_of(board->FindNail(i, j), isAlike);
    };
    const Place middle = m_firstPoint + cell.place;
    Place low = middle - Place{kFar, kFar, kFar};
    const Place high = middle + Place{kFar + 1, kFar + 1, kFar + 1};
    if (isBeforeAmongThem)
        low[rowAxis] = high[rowAxis];
    const std::array axes{(cell.axis + 1) % 3, (cell.axis + 2) % 3};
    for (std::int32_t j = low[axes[1]]; j <= high[axes[1]]; ++j)
        for (std::int32_t i = low[axes[0]]; i <= high[axes[0]]; ++i)
            if (!isInPlane(i, j))
                return false;
    return true;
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
            if (square < kMost && square > std::max(kLeastTurn, Dot(turns[vertex], turns[vertex])) &&
                (square > kLeastOfMill || !data || !m_swept.IsMilled(data->moveWord)))
                turns[vertex] = turn;
        }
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
