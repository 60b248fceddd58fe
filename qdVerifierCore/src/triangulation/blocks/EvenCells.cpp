#include "qdVerifierCore/src/triangulation/blocks/EvenCells.h"

#include "qdVerifierCore/src/nails/ToNewZ.h"
#include "qdVerifierCore/src/triangulation/cells/CellEdges.h"
#include "qdVerifierCore/src/triangulation/cells/HiddenWalls.h"

#include <algorithm>
#include <cmath>
#include <ranges>

namespace Verifier::Dual
{
EvenCells::EvenCells(const BlockCrossings& crossings, const CrossingKinds& kinds, bool mayBeRound)
    : m_crossings(crossings), m_kinds(kinds), m_mayBeRound(mayBeRound), m_around(crossings.GetCrossings().size())
{
}

std::optional<Vector> EvenCells::FindVertex(
    const Place& cell, std::span<const CrossingCorner> patch, std::uint32_t edges)
{
    constexpr float kHardlyTurns = 0.99f; // the cosine: the planes of such a patch meet anywhere
    if (!m_kinds.AreSame(patch))
        return std::nullopt;
    const Vector& normal = m_crossings[patch.front()].normal;
    const auto isInPlane = [&](const CrossingCorner& corner)
    {
        const Crossing& end = m_crossings[corner];
        return end.normal == normal && IsInPlane(patch.front().crossing, end.position);
    };
    const bool isFlat = normal != Vector() && std::ranges::all_of(patch.subspan(1), isInPlane);
    if (!isFlat && !(m_mayBeRound && IsEven(m_crossings, patch, kHardlyTurns)))
        return std::nullopt;
    const bool isInRow = isFlat && AreAlongAxis(edges);
    for (const CrossingCorner& corner : patch)
    {
        ++m_around[corner.crossing].even;
        m_around[corner.crossing].flat += isInRow;
    }
    if (isInRow)
        m_flatCells.push_back({cell, std::countr_zero(edges) / 4, {patch[0], patch[1], patch[2], patch[3]}});
    if (!isFlat)
    {
        m_tileEdges[(cell[0] & 1) | (cell[1] & 1) << 1 | (cell[2] & 1) << 2] = edges;
        m_roundEnds.insert(m_roundEnds.end(), patch.begin(), patch.end());
    }
    return GetMiddle(patch);
}

bool EvenCells::IsInPlane(std::uint32_t crossing, const Vector& place) const
{
    constexpr float kLeast = 0.001f; // in nail distances
    const auto& [position, normal, next, isExit, data] = m_crossings[crossing];
    return std::abs(Dot(normal, place - position)) <= kLeast * m_crossings.GetStock().GetPrecision();
}

/// Returns the middle of a patch that hardly turns, at the height of the planes of its crossings.
Vector EvenCells::GetMiddle(std::span<const CrossingCorner> patch) const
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

void EvenCells::EndTile(std::uint32_t first, std::size_t count)
{
    const auto roundCount = std::ranges::count_if(m_tileEdges, [](std::uint32_t edges) { return edges != 0; });
    bool isEven = count > 1 && count == static_cast<std::size_t>(roundCount);
    for (int axis = 0; axis < 3; ++axis)
        for (int i = 0; i < 8; ++i) // whether the surface doesn't come back
            isEven &= (i >> axis & 1) != 0 || (m_tileEdges[i] & m_tileEdges[i | 1 << axis] & 0xFu << 4 * axis) == 0;
    if (isEven)
        m_tiles.push_back({first, m_firstEndOfTile, m_roundEnds.size()});
    m_tileEdges.fill(0);
    m_firstEndOfTile = m_roundEnds.size();
}

void EvenCells::JoinTiles(float tolerance, BlockPolygons& polygons, std::vector<Vector>& vertices) const
{
    constexpr float kShare = 0.5f; // of the tolerance
    for (const auto& [vertex, firstEnd, lastEnd] : m_tiles)
    {
        const std::span ends(m_roundEnds.begin() + firstEnd, m_roundEnds.begin() + lastEnd);
        const Vector place = GetMiddle(ends);
        const Vector& normal = m_crossings[ends.front()].normal;
        const auto isEven = [&](const CrossingCorner& corner)
        {
            const Crossing& end = m_crossings[corner];
            return m_around[corner.crossing].even == 4 && Dot(end.normal - normal, end.normal - normal) < kMostTurn &&
                   std::abs(Dot(end.normal, place - end.position)) < kShare * tolerance;
        };
        if (!std::ranges::all_of(ends, isEven))
            continue;
        for (const CrossingCorner& corner : ends)
            polygons[corner] = vertex;
        vertices[vertex] = place;
    }
}

/// Where all is flat around a cell, it takes the vertex of the one before it in its row. As these lie in the middle of
/// their cells, polygons between two rows stay convex. Beside the border of a plane nothing is joined, since long
/// triangles would draw the border into it.
///
///     s s s s s s     s: rows along the sides of the block, which the blocks beside it join in the same way
///     s k r r k s     k: cells that keep their vertices, so that polygons stay convex there, too
///     s k r r k s     r: rows within the block
///     s s s s s s
///
/// Only pictures of a single grid have rows along the sides, as nobody joins their pieces.
void EvenCells::JoinRows(
    bool joinsSides, ThinCuts& cuts, BlockPolygons& polygons, const std::vector<Vector>& vertices) const
{
    const Place last = m_crossings.GetLastCell();
    const auto getTop = [&](const FlatCell& cell)
    {
        const auto getHeight = [&](const CrossingCorner& corner) { return m_crossings[corner].position.z; };
        return std::ranges::max(cell.ends | std::views::transform(getHeight));
    };
    std::vector<bool> isInside(vertices.size());
    for (const FlatCell& cell : m_flatCells)
    {
        const auto& [first, place] = cell.ends.front();
        const std::array axes{(cell.axis + 1) % 3, (cell.axis + 2) % 3};
        const auto isNearSide = [&](int axis, int distance)
        { return cell.place[axis] <= distance || cell.place[axis] >= last[axis] - distance; };
        const int row = isNearSide(axes[0], 0); // which axis it runs along
        const bool isShared = row == 1 || isNearSide(axes[1], 0);
        const std::uint32_t before = polygons[{first, row == 1 ? 1 : 3}];
        const bool goesOn =
            !isNearSide(axes[row], joinsSides && !isShared) && isInside[before] && IsInPlane(first, vertices[before]);
        const auto isAmongFlat = [&](const CrossingCorner& corner) { return m_around[corner.crossing].flat == 4; };
        if (isShared ? !joinsSides || !IsAmongFlatNails(cell, axes[row], goesOn) ||
                           cuts.AreNear(cell.place, m_crossings[first].normal, getTop(cell))
                     : !std::ranges::all_of(cell.ends, isAmongFlat))
            continue;
        isInside[polygons[cell.ends.front()]] = true;
        if (goesOn)
            for (const CrossingCorner& corner : cell.ends)
                polygons[corner] = before;
    }
}

/// Whether the nails around a cell at a side of the block end in its plane. The block beside it must find the same, and
/// sees other cells, but the same nails. If the cell before it in the row is among such nails, only the next ones
/// count.
bool EvenCells::IsAmongFlatNails(const FlatCell& cell, int rowAxis, bool isBeforeAmongThem) const
{
    constexpr std::int32_t kFar = 2; // a cut that ends between nails shows at the next ones
    const std::uint32_t first = cell.ends.front().crossing;
    const auto& boards = m_crossings.GetStock().GetSurfaces();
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
    const Place middle = m_crossings.GetFirstPoint() + cell.place;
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
} // namespace Verifier::Dual
