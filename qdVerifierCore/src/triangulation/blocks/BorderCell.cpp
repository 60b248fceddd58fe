/*
 * Finds the surface of a cell at the seam between grids, all in the constructor. `CellSides`
 * divides the six sides into faces, copies the crossings on their edges into one list and walks
 * around each face, from which `PatchFinder` makes the patches. Each patch then gets its vertex,
 * and the numbers of the vertices are stored by edge, so that `FindVertices` only has to look them
 * up. Crossing numbers in the patches count in the list of `CellSides`, not in that of a block.
 */
#include "qdVerifierCore/src/triangulation/blocks/BorderCell.h"

#include "qdVerifierCore/src/triangulation/cells/CellEdges.h"
#include "qdVerifierCore/src/triangulation/cells/FindVertex.h"
#include "qdVerifierCore/src/triangulation/cells/HiddenWalls.h"

#include <algorithm>

namespace Verifier::Dual
{
namespace
{
using Cell = GridShares::Cell;

/// A place of a grid in a block that has it and all around it.
struct PlaceInBlock
{
    PlaceInBlock(const GridShares& shares, const Cell& cell)
        : crossings(shares.FindCrossings(cell)), place(cell.place - crossings.GetFirstPoint())
    {
    }

    // Must stay before `place`: members are initialized in the order of their declaration, and
    // `place` needs the first point of these crossings.
    const BlockCrossings& crossings;
    Place place;
};

/// Brings together the crossings of all grids around a cell.
class CellSides
{
public:
    explicit CellSides(const GridShares& shares) : m_shares(shares) {}

    /// The finer of the two grids that meet in a side divides it.
    void AddSide(const Cell& cell, int normalAxis, bool isUpper)
    {
        // A side has the number of the cell above it. For a cell at 4 along the axis, the upper
        // side and the cell beside it are both at 5; the lower side is at 4, but the cell beside
        // it at 3.
        Place side = cell.place;
        side[normalAxis] += isUpper;
        Place beside = cell.place;
        beside[normalAxis] += isUpper ? 1 : -1;
        const std::int32_t grid = std::max(cell.grid, m_shares.FindShown({cell.grid, beside}).grid);
        const auto [first, count] = m_shares.Divide({cell.grid, side}, grid);
        for (std::int32_t i = 0; i < count; ++i)
            for (std::int32_t j = 0; j < count; ++j)
            {
                Cell face = first;
                face.place[(normalAxis + 1) % 3] += i;
                face.place[(normalAxis + 2) % 3] += j;
                AddFace(face, normalAxis);
            }
    }

    std::vector<Patch> FindPatches() { return m_finder.Find(); }
    const std::vector<Crossing>& GetCrossings() const { return m_crossings; }

    /// The crossings of each edge, from below.
    const std::map<std::pair<Cell, int>, std::vector<std::uint32_t>>& GetEdges() const { return m_edges; }

private:
    void AddFace(const Cell& face, int normalAxis)
    {
        const auto addCrossings = [&](int axis, const Place& edge, const auto& add)
        {
            const Cell whole{face.grid, edge};
            // The owner is asked for each edge, as a grid that only touches the edge may be finer
            // than the two that meet in the face.
            auto [part, count] = m_shares.Divide(whole, m_shares.FindOwner(whole, axis));
            for (; count > 0; --count, ++part.place[axis])
                std::ranges::for_each(FindCrossings(part, axis), add);
        };
        const std::vector<CrossingCorner> ring = WalkAround(normalAxis, face.place, addCrossings);
        if (ring.empty())
            return;
        const PlaceInBlock known(m_shares, face);
        m_finder.AddFace(known.crossings, normalAxis, known.place, m_crossings, ring);
    }

    const std::vector<std::uint32_t>& FindCrossings(const Cell& edge, int axis)
    {
        // Crossings are copied only at the first visit, so that faces that meet in an edge name
        // them by the same numbers. References into the map stay valid while it grows.
        const auto [found, isNew] = m_edges.try_emplace({edge, axis});
        if (!isNew || std::ranges::min(edge.place) < -1) // beside the grid
            return found->second;
        const PlaceInBlock known(m_shares, edge);
        for (std::uint32_t i = known.crossings.FindCrossing(axis, known.place); i != Crossing::kNone;
             i = known.crossings[i].next)
        {
            found->second.push_back(static_cast<std::uint32_t>(m_crossings.size()));
            // The copy keeps its `next`, which still counts in the block's list. To walk along an
            // edge, use the numbers in `m_edges` instead.
            m_crossings.push_back(known.crossings[i]);
        }
        return found->second;
    }

    const GridShares& m_shares;
    PatchFinder m_finder;
    std::vector<Crossing> m_crossings;
    std::map<std::pair<Cell, int>, std::vector<std::uint32_t>> m_edges;
};

/// The cell's own grid may know of walls that none of its crossings shows.
PlaneSum FindHiddenWalls(const PlaceInBlock& cell)
{
    std::vector<CrossingCorner> corners;
    for (const CellEdge& edge : kCellEdges)
        for (std::uint32_t i = cell.crossings.FindCrossing(edge.axis, cell.place + edge.offset); i != Crossing::kNone;
             i = cell.crossings[i].next)
            corners.push_back({i, edge.quadrant});
    NailsInSight nails(cell.crossings.GetStock());
    return corners.empty() ? PlaneSum()
                           : HiddenWallFinder(nails, cell.crossings).Find(cell.place, corners, true).planes;
}
} // namespace

BorderCell::BorderCell(const GridShares& shares, const Cell& cell)
{
    CellSides sides(shares);
    for (int axis = 0; axis < 3; ++axis)
        for (const bool isUpper : {false, true})
            sides.AddSide(cell, axis, isUpper);
    std::vector<Patch> patches = sides.FindPatches();

    const PlaceInBlock known(shares, cell);
    // Hidden walls are found for the cell as a whole, not for a patch, so they only count where
    // there is a single one. Several patches get the inner box instead.
    const bool isAlone = patches.size() == 1;
    const Place opposite = known.place + Place{1, 1, 1};
    const geom::TAlignedBox3<float> box =
        isAlone ? known.crossings.GetBox(known.place, opposite) : known.crossings.GetInnerBox(known.place, opposite);
    for (Patch& patch : patches)
        patch.vertices = {FindVertex(known.crossings, known.place, sides.GetCrossings(), patch.GetCorners(),
            isAlone ? FindHiddenWalls(known) : PlaneSum(), box)};
    KeepApart(patches);
    constexpr std::uint32_t kNone = Crossing::kNone;
    std::vector<VerticesOfCrossing> vertices(sides.GetCrossings().size(), {kNone, {kNone, kNone, kNone, kNone}});
    for (const Patch& patch : patches)
    {
        // The vertex of a patch comes first, then one for each corner of its rim. If the first
        // patch has 4 corners, it gets 0, its lines get 1 to 4, and the next patch starts at 5.
        // Each number is read before the vertex is appended.
        const auto ofPatch = static_cast<std::uint32_t>(m_vertices.size());
        m_vertices.push_back(patch.vertices.front());
        for (const Patch::Corner& corner : patch.rim)
        {
            vertices[corner.crossing.crossing].ofPatch = ofPatch;
            for (const auto& [crossing, place] : corner.line.ends)
                vertices[crossing].ofLines[place] = static_cast<std::uint32_t>(m_vertices.size());
            m_vertices.push_back(corner.line.way[1]);
        }
    }
    // Edges without crossings get no entry here; `FindVertices` returns an empty span for them.
    for (const auto& [edge, crossings] : sides.GetEdges())
        for (const std::uint32_t crossing : crossings)
            m_edges[edge].push_back(vertices[crossing]);
}

std::span<const BorderCell::VerticesOfCrossing> BorderCell::FindVertices(const Cell& edge, int axis) const
{
    const auto found = m_edges.find({edge, axis});
    return found == m_edges.end() ? std::span<const VerticesOfCrossing>() : found->second;
}
} // namespace Verifier::Dual
