#include "qdVerifierCore/src/triangulation/blocks/BlockSurface.h"

#include "foundation/float_mask_scope.h"
#include "qdVerifierCore/src/triangulation/blocks/BlockCrossings.h"
#include "qdVerifierCore/src/triangulation/blocks/BorderCell.h"
#include "qdVerifierCore/src/triangulation/blocks/CellEdges.h"
#include "qdVerifierCore/src/triangulation/blocks/CellVertices.h"
#include "qdVerifierCore/src/triangulation/blocks/GridShares.h"
#include "qdVerifierCore/src/triangulation/blocks/HiddenWalls.h"
#include "qdVerifierCore/src/triangulation/blocks/PutOnSweep.h"
#include "qdVerifierCore/src/triangulation/blocks/SimplifyBlock.h"
#include "qdVerifierCore/src/triangulation/blocks/SweptCorners.h"
#include "qdVerifierCore/src/triangulation/colors/CrossingKinds.h"
#include "qdVerifierCore/src/triangulation/moves/SweptPlaces.h"

#include <algorithm>
#include <cmath>
#include <map>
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
          m_axes(BlockCrossings::GetAxes(stock)),
          m_firstPoint(firstPoint),
          m_last(size - Place{2, 2, 2}),
          m_crossings(
              share ? share->GetCrossings(firstPoint)
                    : m_own.emplace(stock, firstPoint, tolerance.hasSharpNails ? &m_swept : nullptr, nullptr, size)),
          m_kinds(m_nails, m_crossings, m_swept, findKind),
          m_cells(m_nails, m_crossings, m_swept, m_kinds, m_tolerance),
          m_polygons(m_crossings.GetCrossings().size())
    {
    }

    BlockSurface Build()
    {
        if (!m_polygons.empty())
        {
            AddAllVertices();
            JoinTiles();
            JoinFlatCells();
            AddAllPolygons();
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
    /// The polygon around a crossing: its corners counter-clockwise around the edge, and vertices on the faces between.
    struct Polygon
    {
        std::array<std::uint32_t, 4> corners{Crossing::kNone, Crossing::kNone, Crossing::kNone, Crossing::kNone};
        std::array<std::uint32_t, 4> between{Crossing::kNone, Crossing::kNone, Crossing::kNone, Crossing::kNone};
        int flatCellCount = 0; ///< see `m_flatCells`
        int evenCellCount = 0; ///< the number of cells around through which the surface passes evenly
    };

    /// Up to eight cells side by side, with one vertex each, that may share the first one.
    struct Tile
    {
        std::uint32_t vertex;
        std::size_t firstEnd; ///< in `m_evenEnds`
        std::size_t lastEnd;
    };

    /// A cell in which a plane crosses all edges along one axis.
    struct FlatCell
    {
        Place place;
        int axis;
        std::array<CrossingCorner, 4> ends;
    };

    using Line = std::array<Vector, 2>;

    bool HasPolygons(const Place& edge) const
    {
        return std::ranges::min(edge) > 0 && std::ranges::equal(edge, m_last, std::less_equal());
    }
    void AddAllVertices();
    void AddVertices(const Place& cell);
    void AddBorderVertices(const Place& cell);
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
    void AddCorners(const Place& cell, std::span<const CrossingCorner> nails, const SweptCorners& corners);
    bool IsFlat(std::span<const CrossingCorner> patch) const;
    Vector GetMiddle(std::span<const CrossingCorner> patch) const;
    void JoinTiles();
    void AddTile(const Place& low, const std::array<PlaceSet::Row, 4>& crossed);
    bool IsInPlane(std::uint32_t crossing, const Vector& place) const;
    void JoinFlatCells();
    bool IsAmongFlatNails(const FlatCell& cell, int rowAxis, bool isBeforeAmongThem) const;
    void AddPatches(const Place& cell);
    void AddFaceVertex(const FaceLine& line);
    std::uint32_t AddVertex(const Vector& position);

    void AddAllPolygons();
    void AddPolygons(int axis, const Place& edge);
    std::pair<std::uint32_t, SurfaceKind> GetNextOnOutline(
        std::uint32_t from, std::uint32_t to, SurfaceKind kind) const;
    void CloseGaps(int normalAxis, const Place& face, SurfaceKind kind);
    Vector FindNormal(int axis, std::uint32_t crossing) const;
    void AddPolygon(std::uint32_t crossing, const Line* edge, const Vector& normal);
    void AddTriangle(const std::array<std::uint32_t, 3>& corners, const Vector& normal, SurfaceKind kind);
    bool AddQuad(
        const Line& edge, std::array<std::uint32_t, 4> corners, bool isExit, const Vector& normal, SurfaceKind kind);
    bool StaysAround(const Line& edge, const std::array<std::uint32_t, 4>& corners) const;
    void FindTurns();
    void Simplify();

    const qdvExtFieldWorkpiece& m_stock;
    NailsInSight m_nails;
    SurfaceTolerance m_tolerance;
    SweptPlaces m_swept;
    const GridShare* m_share; ///< if there are several grids
    std::array<qdvWorkpiece::Scaling, 3> m_axes;
    Place m_firstPoint;
    Place m_last;                        ///< of the edges that get polygons; they begin at 1
    std::optional<BlockCrossings> m_own; ///< if no other grid needs them
    const BlockCrossings& m_crossings;
    CrossingKinds m_kinds;
    CellVertices m_cells;
    std::vector<Polygon> m_polygons; ///< by crossing
    /// Faces where polygons of a patch have different vertices, with the axis across, and what shows between these.
    std::map<std::pair<int, Place>, SurfaceKind> m_gaps;
    std::map<std::uint32_t, SurfaceKind> m_strips; ///< from a vertex on an outline to the next one
    BlockSurface m_surface;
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
    m_surface.vertices.reserve(m_polygons.size());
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
            AddBorderVertices(cell);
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
            return m_polygons[corner.crossing].evenCellCount == 4 &&
                   Dot(end.normal - normal, end.normal - normal) < kLeastTurn &&
                   std::abs(Dot(end.normal, place - end.position)) < kShare * m_tolerance.surface;
        };
        if (!std::ranges::all_of(ends, isEven))
            continue;
        for (const CrossingCorner& corner : ends)
            m_polygons[corner.crossing].corners[corner.place] = vertex;
        m_surface.vertices[vertex] = place;
    }
}

void BlockSurfaceBuilder::AddVertices(const Place& cell)
{
    if (HasPatches(cell))
        AddPatches(cell);
    else
        AddPatch(cell, m_crossings.GetCorners(cell));
}

/// Adds the vertices of a cell where grids meet, and those on its faces: a straight line from a small cell to a large
/// one may pass beside the face between them.
void BlockSurfaceBuilder::AddBorderVertices(const Place& cell)
{
    const BorderCell& border = m_share->FindBorderCell(cell + m_firstPoint);
    const auto first = static_cast<std::uint32_t>(m_surface.vertices.size());
    m_surface.vertices.insert(m_surface.vertices.end(), border.GetVertices().begin(), border.GetVertices().end());
    for (const CellEdge& edge : kCellEdges)
    {
        std::span vertices = border.FindVertices({m_share->grid, cell + edge.offset + m_firstPoint}, edge.axis);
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

void BlockSurfaceBuilder::AddPatch(const Place& cell, unsigned corners)
{
    const auto vertex = static_cast<std::uint32_t>(m_surface.vertices.size());
    std::array<CrossingCorner, 12> crossed{};
    std::size_t count = 0;
    const std::uint32_t edges = kCrossedEdges[corners];
    ForEachPlace(edges,
        [&](int i)
        {
            const CellEdge& edge = kCellEdges[i];
            const std::uint32_t index = m_crossings.FindCrossing(edge.axis, cell + edge.offset);
            m_polygons[index].corners[edge.quadrant] = vertex;
            crossed[count++] = {index, edge.quadrant};
        });
    const std::span patch(crossed.data(), count);
    const bool isOfOneKind = m_kinds.AreSame(patch);
    const bool isFlat = IsFlat(patch);
    constexpr float kHardlyTurns = 0.99f; // the cosine: the planes of such a patch meet anywhere
    if (isOfOneKind &&
        (isFlat || (!m_swept.HasRoundings() && !m_tolerance.keepsApart && IsEven(m_crossings, patch, kHardlyTurns))))
    {
        AddVertex(GetMiddle(patch));
        for (const CrossingCorner& corner : patch)
            ++m_polygons[corner.crossing].evenCellCount;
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
                ++m_polygons[corner.crossing].flatCellCount;
        }
        return;
    }
    if (edges == kUprightEdges)
        if (const std::optional<SweptCorners> corners = FindSweptCorners(m_crossings, cell, patch, m_swept))
            return AddCorners(cell, patch, *corners);
    if (const std::optional<Vector> only = m_cells.FindOnly(cell, patch))
        AddVertex(*only);
    else
        AddPatches(cell);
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

/// Adds a vertex for each nail, and the surface between. That belongs to the lowest nail, whose cut was there last.
void BlockSurfaceBuilder::AddCorners(
    const Place& cell, std::span<const CrossingCorner> nails, const SweptCorners& corners)
{
    const auto first = static_cast<std::uint32_t>(m_surface.vertices.size());
    m_surface.vertices.insert(m_surface.vertices.end(), corners.vertices.begin(), corners.vertices.end());
    std::array<std::uint32_t, 4> ends{};
    for (const auto& [crossing, place] : nails)
    {
        ends[place] = crossing;
        m_polygons[crossing].corners[place] = first + place;
    }
    const auto findKind = [&](std::initializer_list<int> places)
    {
        const auto getHeight = [&](int place) { return m_crossings[ends[place]].position.z; };
        return m_kinds[ends[std::ranges::min(places, {}, getHeight)]];
    };
    for (int i = 0; i < 4; ++i)
    {
        const int normalAxis = i % 2 == 0 ? 1 : 0;
        if (const Place face = i == 0 || i == 3 ? GetNext(cell, normalAxis) : cell; HasPolygons(face))
            m_gaps.try_emplace({normalAxis, face}, findKind({i, (i + 1) % 4}));
    }
    if (!HasPolygons(cell)) // else another block has the triangles
        return;
    const int a = corners.first;
    for (const auto& [b, c] : {std::pair(a + 1, a + 2), std::pair(a + 2, (a + 3) % 4)})
    {
        const Vector normal =
            Normalized(Cross(corners.vertices[b] - corners.vertices[a], corners.vertices[c] - corners.vertices[a]));
        AddTriangle({first + a, first + b, first + c}, normal, findKind({a, b, c}));
    }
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
        const std::uint32_t before = m_polygons[first].corners[row == 1 ? 1 : 3];
        const bool goesOn = !isNearSide(axes[row], joinsSides && !isShared) && isInside[before] &&
                            IsInPlane(first, m_surface.vertices[before]);
        const auto isAmongFlat = [&](const CrossingCorner& corner)
        { return m_polygons[corner.crossing].flatCellCount == 4; };
        if (isShared ? !joinsSides || !IsAmongFlatNails(cell, axes[row], goesOn)
                     : !std::ranges::all_of(cell.ends, isAmongFlat))
            continue;
        isInside[m_polygons[first].corners[place]] = true;
        if (goesOn)
            for (const CrossingCorner& corner : cell.ends)
                m_polygons[corner.crossing].corners[corner.place] = before;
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

void BlockSurfaceBuilder::AddPatches(const Place& cell)
{
    const std::vector<Patch> patches = m_cells.FindPatches(cell);
    constexpr float kCrest = 0.7f;       // the cosine between its sides at most
    constexpr float kParallel = 0.9999f; // then one vertex would take the corners off steps and ends of plates
    // From one vertex of several, a straight way over a face might pass what belongs to another one.
    const bool areClose = m_tolerance.keepsApart && (patches.size() > 1 || patches.front().vertices.size() > 1);
    for (const auto& [rim, vertices, kinds, edge] : patches)
    {
        const auto first = static_cast<std::uint32_t>(m_surface.vertices.size());
        m_surface.vertices.insert(m_surface.vertices.end(), vertices.begin(), vertices.end());
        for (std::uint32_t i = 0; i + 1 < std::min(vertices.size(), kinds.size()); ++i)
            m_strips[first + i] = kinds[i];
        for (std::size_t i = 0; i < rim.size(); ++i)
        {
            const auto& [crossing, line, normalAxis, face, isAlone, vertex] = rim[i];
            m_polygons[crossing.crossing].corners[crossing.place] = first + vertex;
            const bool isGap = rim[(i + 1) % rim.size()].vertex != vertex;
            const auto getNormal = [&](int end) { return m_crossings[line.ends[end]].normal; };
            const auto getKind = [&](int end) { return m_kinds[line.ends[end].crossing]; };
            const bool isWithinOne = getKind(0) == getKind(1) && Dot(getNormal(0), getNormal(1)) > kCrest;
            if (isGap && HasPolygons(face))
                m_gaps.try_emplace({normalAxis, face}, isWithinOne ? getKind(0) : kinds.front());
            const bool bendsTwice = isGap && std::abs(Dot(getNormal(0), getNormal(1))) > kParallel;
            if (isAlone ? areClose && !bendsTwice : face == cell) // else the cell beside adds it
                AddFaceVertex(line);
        }
    }
}

/// Where the surface passes a face more than once, each line gets a vertex of its own, since all lines may join the
/// same two patches. All blocks go through the cells in one order, so they agree about faces that two cells want.
void BlockSurfaceBuilder::AddFaceVertex(const FaceLine& line)
{
    const std::uint32_t vertex =
        AddVertex(PutOnSweep(m_crossings, m_tolerance.findSweep, m_crossings[line.ends[0]], line.way[1]));
    for (const auto& [index, place] : line.ends)
        m_polygons[index].between[place] = vertex;
}

std::uint32_t BlockSurfaceBuilder::AddVertex(const Vector& position)
{
    m_surface.vertices.push_back(position);
    return static_cast<std::uint32_t>(m_surface.vertices.size() - 1);
}

void BlockSurfaceBuilder::AddAllPolygons()
{
    m_surface.triangles.reserve(2 * m_polygons.size());
    const PlaceSet::Row own = ((PlaceSet::Row(1) << m_last[0]) - 1) << 1;
    for (std::int32_t z = 1; z <= m_last[2]; ++z)
        for (std::int32_t y = 1; y <= m_last[1]; ++y)
            for (int axis = 0; axis < 3; ++axis)
                ForEachPlace(m_crossings.GetCrossedEdges(axis).GetRow(y, z) & own,
                    [&](std::int32_t x) {
                        AddPolygons(axis, {x, y, z});
                    });
    for (const auto& [face, kind] : m_gaps)
        CloseGaps(face.first, face.second, kind);
}

/// Closes the surface where the polygons that meet in a face of a cell have different vertices there.
void BlockSurfaceBuilder::CloseGaps(int normalAxis, const Place& face, SurfaceKind kind)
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
            AddTriangle({a, b, c}, normal, kind);
            AddTriangle({a, c, d}, normal, kind);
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
            const bool waitsA = a == starts[1] || (areOther && kindA != last && (kindB == last || nextB != ends[1]));
            const bool waitsB = !waitsA && areOther && (kindA == last || nextA != starts[1]);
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
std::pair<std::uint32_t, SurfaceKind> BlockSurfaceBuilder::GetNextOnOutline(
    std::uint32_t from, std::uint32_t to, SurfaceKind kind) const
{
    const auto strip = m_strips.find(to < from ? from - 1 : from);
    return from == to || strip == m_strips.end() ? std::pair(to, kind)
                                                 : std::pair(to < from ? from - 1 : from + 1, strip->second);
}

void BlockSurfaceBuilder::AddPolygons(int axis, const Place& edge)
{
    if (m_share && !m_share->OwnsEdge(axis, edge + m_firstPoint))
        return;
    const std::uint32_t lowest = m_crossings.FindCrossing(axis, edge);
    const auto& [a, b, c, d] = m_polygons[lowest].corners;
    if ((a == b && c == d) || (a == d && b == c)) // inside a plane
        return;
    const bool isAlone = m_crossings[lowest].next == Crossing::kNone;
    const Line line{m_crossings.GetPosition(edge), m_crossings.GetPosition(GetNext(edge, axis))};
    for (std::uint32_t i = lowest; i != Crossing::kNone; i = m_crossings[i].next)
        AddPolygon(i, isAlone ? &line : nullptr, FindNormal(axis, i));
}

/// Returns the normal at a crossing. If no nail tells it, the polygon does, unless it is small.
Vector BlockSurfaceBuilder::FindNormal(int axis, std::uint32_t index) const
{
    constexpr float kSmall = 0.01f; // of a cell's face
    const Crossing& crossing = m_crossings[index];
    if (crossing.normal != Vector())
        return crossing.normal;
    const auto getPlace = [&](int i) { return m_surface.vertices[m_polygons[index].corners[i]]; };
    const Vector twice = Cross(getPlace(2) - getPlace(0), getPlace(3) - getPlace(1)) * (crossing.isExit ? 1.0f : -1.0f);
    const bool isClear = Length(twice) > kSmall * m_axes[0].spacing * m_axes[1].spacing;
    return isClear ? Normalized(twice) : crossing.GetNormal(axis);
}

/// A polygon with more than four corners, or one that may share them all with its neighbour on the same edge, gets a
/// vertex at its crossing.
void BlockSurfaceBuilder::AddPolygon(std::uint32_t index, const Line* edge, const Vector& normal)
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
    const std::uint32_t middle = AddVertex(PutOnSweep(m_crossings, m_tolerance.findSweep, crossing, crossing.position));
    for (std::size_t i = 0; i < corners.size(); ++i)
        if (const std::uint32_t next = corners[(i + 1) % corners.size()]; corners[i] != next) // else cells were joined
            m_surface.triangles.push_back({{middle, corners[i], next}, normal, kind});
}

/// Adds a triangle, if it has an area. In walls between upright nails it knows its normal better, unless it is small.
void BlockSurfaceBuilder::AddTriangle(
    const std::array<std::uint32_t, 3>& corners, const Vector& normal, SurfaceKind kind)
{
    const auto& [a, b, c] = corners;
    if (a == b || b == c || c == a)
        return;
    const std::vector<Vector>& vertices = m_surface.vertices;
    const Vector cross = Cross(vertices[b] - vertices[a], vertices[c] - vertices[a]);
    constexpr float kSmall = 0.2f; // of a cell's face
    constexpr float kSameWay = 0.97f;
    const bool isClear =
        !m_stock.HasLevelNails() && normal.z == 0 &&
        Dot(cross, normal) > std::max(kSmall * m_axes[0].spacing * m_axes[1].spacing, kSameWay * Length(cross));
    m_surface.triangles.push_back({corners, isClear ? Normalized(cross) : normal, kind});
}

/// Adds a polygon with four corners, divided so that the smaller triangle is as large as it can be. Corners at the
/// centre of a flat surface coincide. Returns false if the dividing line would always leave the cells' space around the
/// edge.
bool BlockSurfaceBuilder::AddQuad(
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
bool BlockSurfaceBuilder::StaysAround(const Line& edge, const std::array<std::uint32_t, 4>& corners) const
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

/// Finds vertices where the surface turns less sharply than at an edge. Two turned surfaces that meet at 6 degrees may
/// have nails between them that look halfway; passes of a mill leave scallops that turn more and mean nothing.
void BlockSurfaceBuilder::FindTurns()
{
    constexpr float kLeastOfMill = 0.045f; // squares of the distance between normals, at 12 degrees and 46
    constexpr float kMost = 0.6f;
    std::vector<Vector>& turns = m_surface.turns;
    turns.resize(m_surface.vertices.size());
    std::vector<const Vector*> normals(turns.size());
    for (std::size_t i = 0; i < m_polygons.size(); ++i)
        for (const std::uint32_t vertex : m_polygons[i].corners)
        {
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
