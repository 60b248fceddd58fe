#include "qdVerifierCore/src/triangulation/blocks/BlockSurface.h"

#include "foundation/float_mask_scope.h"
#include "qdVerifierCore/src/triangulation/PlaneSum.h"
#include "qdVerifierCore/src/triangulation/blocks/BlockCrossings.h"
#include "qdVerifierCore/src/triangulation/blocks/BorderCell.h"
#include "qdVerifierCore/src/triangulation/blocks/CellEdges.h"
#include "qdVerifierCore/src/triangulation/blocks/CellPatches.h"
#include "qdVerifierCore/src/triangulation/blocks/FindVertex.h"
#include "qdVerifierCore/src/triangulation/blocks/GridShares.h"
#include "qdVerifierCore/src/triangulation/blocks/HiddenWalls.h"
#include "qdVerifierCore/src/triangulation/blocks/SimplifyBlock.h"
#include "qdVerifierCore/src/triangulation/blocks/SweptCorners.h"
#include "qdVerifierCore/src/triangulation/blocks/SweptRoundings.h"
#include "qdVerifierCore/src/triangulation/colors/CrossingKinds.h"
#include "qdVerifierCore/src/triangulation/moves/SweptPlaces.h"
#include "qdVerifierCore/src/triangulation/outline/FilletCorners.h"
#include "qdVerifierCore/src/triangulation/outline/ThreadOutline.h"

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

/// For each such set, the edges that lead from a corner inside to one outside: a bit for each of `kCellEdges`.
constexpr std::array<std::uint32_t, 256> kCrossedEdges = []
{
    std::array<std::uint32_t, 256> result{};
    for (unsigned corners = 0; corners < 256; ++corners)
        for (std::size_t i = 0; i < kCellEdges.size(); ++i)
            result[corners] |= ((corners >> kCellEdges[i].lowCorner ^ corners >> kCellEdges[i].GetHighCorner()) & 1)
                               << i;
    return result;
}();

constexpr bool IsAlongAxis(std::uint32_t edges)
{
    return edges == 0xF || edges == 0xF0 || edges == 0xF00;
}

constexpr float kLeastTurn = 0.003f;            ///< the square of the distance between normals at 3 degrees
constexpr std::array kSweepDepths{0.5f, 0.06f}; ///< for the `SweepFinder`, in nail distances: roughly, then exactly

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
          m_polygons(m_crossings.GetCrossings().size())
    {
        if (!m_crossings.HasSharpNails() || !stock.HasInitialGeometry())
            return;
        Vector aside = geom::TAlignedBox3<float>(stock.GetInitialGeometry().GetBoundingBox()).GetCenter();
        const auto axis = static_cast<int>(stock.GetSpindleState().GetTurningAxis());
        aside[axis] = 0;
        if (Length(aside) <= stock.GetPrecision())
            m_spindle = axis;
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
    std::optional<Vector> FindOnlyVertex(
        const Place& cell, std::span<const CrossingCorner> patch, std::uint32_t edges, bool isOfOneKind);
    std::optional<Outline::OutlineCorners> FindOutlineCorners(
        std::span<const CrossingCorner> patch, const geom::TAlignedBox3<float>& box);

    static constexpr float kNearEnd = 0.25f; ///< nail distances from an end of the stock
    static constexpr float kTurned = 0.01f;  ///< how far normals of turned surfaces lean around the spindle, at most

    float GetRadius(const Vector& place) const
    {
        return std::hypot(place[(m_spindle + 1) % 3], place[(m_spindle + 2) % 3]);
    }
    bool IsTurned(const Crossing& end) const
    {
        return std::abs(Cross(end.position, end.normal)[m_spindle]) < kTurned * GetRadius(end.position);
    }
    static bool IsOfStock(const Crossing& end)
    {
        return end.data && (end.data->flags & qdvVertexData::FlagInitial) != 0;
    }
    std::optional<std::array<float, 2>> FindRim(const Place& cell, const Crossing& face, float radius);
    void PutOnRim(
        Vector& vertex, const Place& cell, std::span<const CrossingCorner> own, std::span<const CrossingCorner> all);

    Vector PutOnSweep(Vector vertex, const Place& cell, std::span<const CrossingCorner> patch, const PlaneSum& walls,
        const geom::TAlignedBox3<float>& box);
    void AddCorners(const Place& cell, std::span<const CrossingCorner> nails, const SweptCorners& corners);
    std::optional<std::pair<Vector, SurfaceKind>> FindStrip(const Place& cell, std::span<const CrossingCorner> patch);
    bool IsFlat(std::span<const CrossingCorner> patch) const;
    Vector GetMiddle(std::span<const CrossingCorner> patch) const;
    void JoinTiles();
    void AddTile(const Place& low, const std::array<PlaceSet::Row, 4>& crossed);
    bool IsInPlane(std::uint32_t crossing, const Vector& place) const;
    void JoinFlatCells();
    bool IsAmongFlatNails(const FlatCell& cell, int rowAxis, bool isBeforeAmongThem) const;
    bool NeedsTwo(std::span<const CrossingCorner> patch, const Vector& vertex, const PlaneSum& walls) const;
    void AddPatches(const Place& cell);
    void BendRim(Patch& patch);
    SurfaceKind FindKindBetween(const Patch& patch, const std::optional<Crossing>& hidden) const;
    void AddFaceVertex(const FaceLine& line);
    std::uint32_t AddVertex(const Vector& position);
    std::uint32_t AddVertexOfSurface(Crossing end, const Vector& position);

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
    int m_spindle = -1;       ///< its axis, if a picture shows a bar around it; else -1
    const GridShare* m_share; ///< if there are several grids
    std::array<qdvWorkpiece::Scaling, 3> m_axes;
    Place m_firstPoint;
    Place m_last;                        ///< of the edges that get polygons; they begin at 1
    std::optional<BlockCrossings> m_own; ///< if no other grid needs them
    const BlockCrossings& m_crossings;
    CrossingKinds m_kinds;
    std::vector<Polygon> m_polygons; ///< by crossing
    /// Faces where polygons of a patch have different vertices, with the axis across, and what shows between these.
    std::map<std::pair<int, Place>, SurfaceKind> m_gaps;
    std::map<std::uint32_t, SurfaceKind> m_strips; ///< from a vertex on an outline to the next one
    BlockSurface m_surface;
    /// What was asked for last: by the lower corner of the cell, and the crossings.
    std::pair<std::pair<Vector, std::vector<std::uint32_t>>, std::optional<Outline::OutlineCorners>> m_lastOnOutline;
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
        else if (IsAlongAxis(edges))
        {
            m_flatCells.push_back(
                {cell, std::countr_zero(edges) / 4, {crossed[0], crossed[1], crossed[2], crossed[3]}});
            for (const CrossingCorner& corner : patch)
                ++m_polygons[corner.crossing].flatCellCount;
        }
        return;
    }
    if (const std::optional<Vector> only = FindOnlyVertex(cell, patch, edges, isOfOneKind))
        AddVertex(*only);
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

/// Returns where the vertex of a patch goes that isn't flat. A patch that needs several gets them here.
std::optional<Vector> BlockSurfaceBuilder::FindOnlyVertex(
    const Place& cell, std::span<const CrossingCorner> patch, std::uint32_t edges, bool isOfOneKind)
{
    const auto addPatches = [&]
    {
        AddPatches(cell);
        return std::optional<Vector>();
    };
    if (edges == 0xF00) // all upright
        if (const std::optional<SweptCorners> corners = FindSweptCorners(m_crossings, cell, patch, m_swept))
        {
            AddCorners(cell, patch, *corners);
            return std::nullopt;
        }
    const geom::TAlignedBox3<float> box = m_crossings.GetBox(cell, cell + Place{1, 1, 1});
    if (const std::optional<Outline::OutlineCorners> corners = FindOutlineCorners(patch, box))
        return corners->places.size() > 1 ? addPatches() : std::optional(corners->places.front());
    const HiddenWalls walls = FindHiddenWalls(m_nails, m_crossings, cell, patch, true, {1, 1, 1}, &m_swept);
    Vector place = FindVertex(m_crossings, cell, m_crossings.GetCrossings(), patch, walls.planes, box, &m_swept);
    if (NeedsTwo(patch, place, walls.planes) || FindStrip(cell, patch))
        return addPatches();
    PutOnRim(place, cell, patch, patch);
    std::optional<Vector> border = FindOnRoundings(m_crossings, m_swept, place, patch, box);
    if (!border && walls.planes.GetCount() == 0 && !isOfOneKind)
        for (const auto& [axis, borders] : m_kinds.FindBorders(cell, cell + Place{1, 1, 1}))
            if (!border)
                border = borders->FindBorder(m_firstPoint + cell, box, IsAlongAxis(edges));
    return border ? *border : PutOnSweep(place, cell, patch, walls.planes, box);
}

/// Finds the corners of a thread or a turned fillet in a cell. Only pictures need them.
std::optional<Outline::OutlineCorners> BlockSurfaceBuilder::FindOutlineCorners(
    std::span<const CrossingCorner> patch, const geom::TAlignedBox3<float>& box)
{
    constexpr float kSame = 0.99f; // the cosine; chamfers and flanks may meet at 15 degrees
    const auto isOther = [&](const CrossingCorner& corner)
    {
        return Dot(m_crossings[corner].normal, m_crossings[patch.front()].normal) < kSame ||
               m_kinds[corner.crossing] != m_kinds[patch.front().crossing];
    };
    const auto isOnHelix = [&](const CrossingCorner& corner)
    {
        const qdvVertexData* const data = m_crossings[corner].data;
        return data && Outline::FindAxis(m_stock, m_swept, *data).rise != 0;
    };
    if (!m_crossings.HasSharpNails() || std::ranges::none_of(patch, isOther) ||
        (m_spindle < 0 && !m_crossings.MayHaveThread() && std::ranges::none_of(patch, isOnHelix)))
        return std::nullopt;
    std::pair<Vector, std::vector<std::uint32_t>> asked{box.min, {}};
    for (const CrossingCorner& corner : patch)
        asked.second.push_back(corner.crossing);
    std::ranges::sort(asked.second);
    if (m_lastOnOutline.first == asked) // with several corners, the cell is asked for its patches again
        return m_lastOnOutline.second;
    std::vector<Outline::End> ends;
    for (const std::uint32_t crossing : asked.second)
        ends.push_back(Outline::MakeEnd(m_crossings[crossing]));
    auto corners = m_spindle < 0 ? std::nullopt : Outline::FindFilletCorners(m_nails, m_spindle, ends, box);
    if (!corners)
        corners = Outline::FindThreadCorners(m_nails, m_swept, ends, box, m_crossings.MayHaveThread());
    m_lastOnOutline = {std::move(asked), std::move(corners)};
    return m_lastOnOutline.second;
}

/// Finds the rim of an end of the stock, from all nails along the spindle near a distance from there. Returns the
/// radius of the last nails beyond the rim, and that of the last ones in the face.
std::optional<std::array<float, 2>> BlockSurfaceBuilder::FindRim(const Place& cell, const Crossing& face, float radius)
{
    constexpr float kAside = 2;     // in nail distances; other rims may be farther away
    constexpr float kLevel = 0.01f; // the same
    const int axis = m_spindle;
    const float spacing = m_stock.GetPrecision();
    const float reach = kAside * spacing;
    const qdvListSurface& board = m_stock.GetSurfaces()[axis];
    const float level = face.position[axis] - board.GetBase();
    const auto find = [&](GridPoint nail) -> std::optional<SortedNail>
    {
        const float there =
            std::hypot(board.GetFirstAxis().GetCoordinate(nail.x), board.GetSecondAxis().GetCoordinate(nail.y));
        if (std::abs(there - radius) < reach)
            for (const auto& [height, data] : m_nails.Find(board, nail, level - reach, level + reach))
            {
                const Crossing end{.position = board.ToStock(nail.x, nail.y, height),
                    .normal = util::FromNewZ(axis, data.normal),
                    .data = &data};
                const float step = std::abs((end.position - face.position)[axis]) / spacing;
                if (step < (IsOfStock(end) ? kNearEnd : kAside) && IsTurned(end))
                    return SortedNail(there, IsOfStock(end) || (std::abs(data.normal.z) == 1 && step < kLevel));
            }
        return std::nullopt;
    };
    const Place nail = m_firstPoint + cell;
    return FindCircle({nail[(axis + 1) % 3], nail[(axis + 2) % 3]}, find);
}

/// Moves a vertex to the rim of an end of the stock. Nails across the spindle may miss the foot of a turned wall that
/// rises from there. Then its fillet seems to lead farther in, and flats beside it farther out. `all` are the crossings
/// of the whole patch, and `own` those around the vertex.
void BlockSurfaceBuilder::PutOnRim(
    Vector& vertex, const Place& cell, std::span<const CrossingCorner> own, std::span<const CrossingCorner> all)
{
    const auto getSlope = [&](const CrossingCorner& corner) { return std::abs(m_crossings[corner].normal[m_spindle]); };
    const auto isLevel = [&](const CrossingCorner& corner) { return getSlope(corner) == 1; };
    const auto isTurned = [&](const CrossingCorner& corner) { return IsTurned(m_crossings[corner]); };
    const auto level = m_spindle < 0 ? own.end() : std::ranges::find_if(own, isLevel);
    if (level == own.end())
        return;
    const Crossing& face = m_crossings[*level];
    if (!IsOfStock(face) || std::abs((vertex - face.position)[m_spindle]) >= kNearEnd * m_stock.GetPrecision())
        return;
    const bool isAllTurned = std::ranges::all_of(own, isTurned);
    const bool isOfBevel = isAllTurned && !std::ranges::all_of(own, isLevel); // small ones look like corners
    const auto misleads = [&](const CrossingCorner& corner)                   // turned walls and threads don't
    { return isTurned(corner) == (getSlope(corner) > kTurned); };
    const bool areMisled = isAllTurned && std::ranges::all_of(all, misleads);
    const float radius = GetRadius(vertex);
    const auto circle = areMisled || !isOfBevel ? FindRim(cell, face, radius) : std::nullopt;
    if (!circle)
        return;
    const auto [wall, rim] = *circle;
    const bool isBeforeRim = areMisled && (rim - radius) * (wall - rim) > 0;
    const bool isBeyondRim = !isOfBevel && (radius - wall) * (wall - rim) > 0;
    if (!isBeforeRim && !isBeyondRim)
        return;
    vertex *= (wall + rim) / 2 / radius;
    vertex[m_spindle] = face.position[m_spindle];
}

/// Moves a vertex exactly onto the surfaces that tools have left, if the caller wants that. A round surface is only
/// near the planes that touch it at the nails, so planes that touch it next to the vertex are taken, twice.
Vector BlockSurfaceBuilder::PutOnSweep(Vector vertex, const Place& cell, std::span<const CrossingCorner> patch,
    const PlaneSum& walls, const geom::TAlignedBox3<float>& box)
{
    if (!m_tolerance.findSweep)
        return vertex;
    std::vector<Crossing> ends;
    std::vector<CrossingCorner> corners;
    for (const auto& [crossing, place] : patch)
    {
        const Crossing& end = m_crossings[crossing];
        const auto isAlike = [&](const Crossing& other)
        {
            return end.data && other.data && end.data->moveWord == other.data->moveWord &&
                   Dot(end.normal, other.normal) > kSmooth;
        };
        if (std::ranges::any_of(ends, isAlike))
            continue;
        corners.push_back({static_cast<std::uint32_t>(ends.size()), place});
        ends.push_back(end);
    }
    for (const float depth : kSweepDepths)
    {
        for (Crossing& end : ends)
            m_tolerance.findSweep(end, vertex, depth * m_stock.GetPrecision());
        vertex = FindVertex(m_crossings, cell, ends, corners, walls, box);
    }
    return vertex;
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

/// Returns the border of a strip of floor that the tool of a wall has left, and the strip's kind. If it is narrower
/// than a cell or two, pictures need both that border and the foot of the wall.
std::optional<std::pair<Vector, SurfaceKind>> BlockSurfaceBuilder::FindStrip(
    const Place& cell, std::span<const CrossingCorner> patch)
{
    constexpr float kSteep = 0.1f; // the normal along the nails of the floor
    if (!m_crossings.HasSharpNails())
        return std::nullopt;
    for (const auto& [axis, borders] : m_kinds.FindBorders(cell, cell + Place{1, 1, 1}))
    {
        const auto isOfWall = [&, axis = axis](const CrossingCorner& corner)
        { return std::abs(m_crossings[corner].normal[axis]) < kSteep; };
        const auto wall = std::ranges::find_if(patch, isOfWall);
        if (wall == patch.end())
            continue;
        const SurfaceKind kind = m_kinds[wall->crossing];
        const auto isBefore = [&, foot = m_crossings[*wall]](const CrossingCorner& corner) {
            return m_kinds[corner.crossing] != kind &&
                   Dot(foot.normal, m_crossings[corner].position - foot.position) > 0;
        };
        if (std::ranges::any_of(patch, isBefore))
            if (const auto border = borders->FindBorderOfStrip(
                    m_firstPoint + cell, m_crossings.GetBox(cell, cell + Place{1, 1, 1}), kind))
                return std::pair(*border, kind);
    }
    return std::nullopt;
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

/// Whether one vertex can't show a patch. None is on both edges of a narrow crest, on both levels of a step, or on all
/// sides of a thin rod.
bool BlockSurfaceBuilder::NeedsTwo(
    std::span<const CrossingCorner> patch, const Vector& vertex, const PlaneSum& walls) const
{
    constexpr float kParallel = 0.99f;
    constexpr float kFarthest = 0.097f; // in nail distances; steps of a fifth have two edges
    constexpr float kOnStep = 0.02f;    // the same where the wall of a step is known
    const auto isParallel = [&](const CrossingCorner& corner)
    { return Dot(m_crossings[corner].normal, m_crossings[patch.front()].normal) > kParallel; };
    const bool isOnStep = walls.GetCount() > 0 && std::ranges::all_of(patch, isParallel);
    const float farthest = (isOnStep ? kOnStep : kFarthest) * m_stock.GetPrecision();
    const auto isMissed = [&](const CrossingCorner& corner)
    { return std::abs(Dot(m_crossings[corner].normal, vertex - m_crossings[corner].position)) > farthest; };
    return m_stock.HasLevelNails() && std::ranges::any_of(patch, isMissed);
}

void BlockSurfaceBuilder::AddPatches(const Place& cell)
{
    std::vector<Patch> patches = FindPatches(m_crossings, cell);
    const geom::TAlignedBox3<float> box = m_crossings.GetInnerBox(cell, cell + Place{1, 1, 1});
    bool isOnOutline = false;
    for (Patch& patch : patches)
    {
        if (m_tolerance.keepsApart)
            BendRim(patch);
        const std::vector<CrossingCorner> corners = patch.GetCorners();
        if (auto found = FindOutlineCorners(corners, m_crossings.GetBox(cell, cell + Place{1, 1, 1})))
        {
            isOnOutline = true;
            patch.vertices = std::move(found->places);
            for (std::size_t i = 0; i < corners.size(); ++i)
                patch.rim[i].vertex =
                    found->ofEnds[std::ranges::lower_bound(m_lastOnOutline.first.second, corners[i].crossing) -
                                  m_lastOnOutline.first.second.begin()];
            for (std::size_t i = 0; i < patch.vertices.size(); ++i)
                patch.kinds.push_back(m_kinds.Find(*found->faces[i], patch.vertices[i]));
            continue;
        }
        const auto [walls, end] =
            FindHiddenWalls(m_nails, m_crossings, cell, corners, patches.size() == 1, {1, 1, 1}, &m_swept);
        patch.vertices = {FindVertex(m_crossings, cell, m_crossings.GetCrossings(), corners, walls, box, &m_swept)};
        if (NeedsTwo(corners, patch.vertices.front(), walls))
            DividePatch(m_crossings, walls, end && end->isExit ? &*end : nullptr, box, !m_tolerance.keepsApart, patch);
        if (patch.vertices.size() > 1)
            patch.kinds = {FindKindBetween(patch, end)};
        else if (const auto strip = FindStrip(cell, corners))
        {
            patch.vertices.push_back(strip->first);
            patch.kinds = {strip->second};
            for (Patch::Corner& corner : patch.rim)
                corner.vertex = m_kinds[corner.crossing.crossing] != strip->second;
        }
        for (std::uint32_t i = 0; i < patch.vertices.size(); ++i)
        {
            const std::vector<CrossingCorner> own = patch.GetCorners(i);
            PutOnRim(patch.vertices[i], cell, own, corners);
            const Vector vertex = PutOnSweep(patch.vertices[i], cell, own, walls, box);
            patch.vertices[i] = FindOnRoundings(m_crossings, m_swept, vertex, own, box).value_or(vertex);
        }
    }
    if (!isOnOutline)
        KeepApart(patches);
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

/// Corrects how the rim of a patch crosses faces where no other line does: a wall that no nail meets may end the
/// surface before its planes meet. Both cells at the face find the same.
void BlockSurfaceBuilder::BendRim(Patch& patch)
{
    for (Patch::Corner& corner : patch.rim)
    {
        if (!corner.isAlone)
            continue;
        Place size{1, 1, 1};
        size[corner.normalAxis] = 0;
        std::array ends = corner.line.ends;
        std::ranges::sort(ends, {}, &CrossingCorner::crossing);
        const auto [walls, end] = FindHiddenWalls(m_nails, m_crossings, corner.face, ends, true, size);
        const geom::TAlignedBox3<float> box = m_crossings.GetInnerBox(corner.face, corner.face + size);
        corner.line.way[1] = FindVertex(m_crossings, corner.face, m_crossings.GetCrossings(), ends, walls, box);
    }
}

/// Returns the kind of the surface between both vertices of a patch, which no nail may meet. A cut takes what lies
/// before its surfaces, so it leaves nothing behind their planes: between two levels the lower one's has made the wall.
SurfaceKind BlockSurfaceBuilder::FindKindBetween(const Patch& patch, const std::optional<Crossing>& hidden) const
{
    if (hidden && hidden->data)
        return m_kinds.Find(*hidden, hidden->normal);
    constexpr float kBehind = -4; // counts so much more
    const auto getDistance = [&](const Patch::Corner& corner)
    {
        const Crossing& crossing = m_crossings[corner.crossing];
        const auto [least, most] = std::minmax({Dot(crossing.normal, patch.vertices.front() - crossing.position),
            Dot(crossing.normal, patch.vertices.back() - crossing.position)});
        return std::max(kBehind * least, most);
    };
    return m_kinds[std::ranges::min_element(patch.rim, {}, getDistance)->crossing.crossing];
}

/// Where the surface passes a face more than once, each line gets a vertex of its own, since all lines may join the
/// same two patches. All blocks go through the cells in one order, so they agree about faces that two cells want.
void BlockSurfaceBuilder::AddFaceVertex(const FaceLine& line)
{
    const std::uint32_t vertex = AddVertexOfSurface(m_crossings[line.ends[0]], line.way[1]);
    for (const auto& [index, place] : line.ends)
        m_polygons[index].between[place] = vertex;
}

std::uint32_t BlockSurfaceBuilder::AddVertex(const Vector& position)
{
    m_surface.vertices.push_back(position);
    return static_cast<std::uint32_t>(m_surface.vertices.size() - 1);
}

/// Adds a vertex of the surface near one of its crossings.
std::uint32_t BlockSurfaceBuilder::AddVertexOfSurface(Crossing end, const Vector& position)
{
    end.position = position;
    if (m_tolerance.findSweep)
        for (const float depth : kSweepDepths)
            m_tolerance.findSweep(end, Vector(end.position), depth * m_stock.GetPrecision());
    return AddVertex(end.position);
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
    const std::uint32_t middle = AddVertexOfSurface(crossing, crossing.position);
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
