#pragma once

#include "qdVerifierCore/src/triangulation/blocks/FineParts.h"
#include "qdVerifierCore/src/triangulation/crossings/PlaceSet.h"

#include <map>
#include <memory>
#include <mutex>
#include <vector>

class qdKinetraVerifierProgressHandler;

namespace Verifier::Dual
{
using Vector = cadcam::qdTPoint3d<float>;

class BlockCrossings;
class BorderCell;

/// Joins the grids of a stock and its finer parts to one surface without cracks. Grid 0 is that of the whole stock;
/// finer parts have the numbers from 1 on.
///
/// Each block of cells is shown by one grid. An edge of a cell belongs to the finest grid around it, so all cells
/// around the edge agree about where the surface crosses it. That works since each grid divides the cells of all
/// coarser ones, and since parts have nails one cell of the whole grid beyond what they show.
class GridShares
{
public:
    /// The whole stock must outlive this object, and no stock may change meanwhile. If `interruption` says so, long
    /// work ends with `qdAbortedOperationException`.
    GridShares(
        qdvExtFieldWorkpiece& whole, const FineParts& parts, qdKinetraVerifierProgressHandler* interruption = nullptr);
    ~GridShares();

    struct Cell
    {
        std::int32_t grid;
        Place place;

        friend auto operator<=>(const Cell&, const Cell&) = default;
    };

    std::int32_t GetCount() const { return static_cast<std::int32_t>(m_grids.size()); }
    const FineParts& GetParts() const { return m_parts; }
    const qdvExtFieldWorkpiece& GetStock(std::int32_t grid) const { return *m_grids[grid].stock; }

    /// Whether a range of blocks is shown by their own grid, by others, or by both.
    enum class Content
    {
        Own,
        Mixed,
        Foreign
    };
    Content FindContent(std::int32_t grid, const Place& firstBlock, const Place& lastBlock) const;

    /// Sets the grid points of a block that other grids have, too. The finest grid decides whether they lie in
    /// material.
    void TakeCommonPoints(std::int32_t grid, const Place& firstPoint, PlaceSet& inside) const;

    /// The finest grid around an edge. The edge is given by its axis and its lower end.
    std::int32_t FindOwner(const Cell& edge, int axis) const;

    /// Whether grids meet at the cell, so that polygons of several of them may have corners there.
    bool IsAtBorder(const Cell& cell) const;

    /// Whether polygons of the grid of the cell may have corners in it.
    bool IsNeeded(const Cell& cell) const;

    /// The cell whose vertices the surface has there: this cell, or one of a coarser grid that holds it.
    Cell FindShown(const Cell& cell) const;

    /// A cell, a face or an edge, divided by a grid that is as fine or finer: its lowest part, and the number of parts
    /// along each axis.
    struct Parts
    {
        Cell first;
        std::int32_t count;
    };
    Parts Divide(const Cell& place, std::int32_t grid) const;

    /// The crossings of a block at a border between grids, which agree with those of all other grids. The block is
    /// named by its first point.
    const BlockCrossings& GetCrossings(const Cell& block) const;

    /// The crossings of the block that has the cell and all cells around it.
    const BlockCrossings& FindCrossings(const Cell& cell) const;

    /// The surface in a cell at a border, which must be one that `FindShown` returns.
    const BorderCell& FindBorderCell(const Cell& cell) const;

private:
    struct Grid
    {
        const qdvExtFieldWorkpiece* stock;
        int shift;        ///< how much finer it is, as a power of two
        Place firstPoint; ///< in its own cells, counted from the first point of the whole grid
    };

    /// Which grids show some cells.
    struct Owners
    {
        bool hasOwn = false;
        bool hasOthers = false;
        std::int32_t finest = 0;
    };

    std::int32_t FindBlock(std::int32_t grid, int axis, std::int32_t cell) const;
    Owners FindOwners(std::int32_t grid, const Place& firstCell, const Place& lastCell) const;
    Place Convert(std::int32_t from, std::int32_t to, const Place& point) const;

    template <class Value, class Make>
    const Value& GetKnown(std::map<Cell, std::unique_ptr<Value>>& known, const Cell& place, const Make& make) const;

    const FineParts m_parts;
    qdKinetraVerifierProgressHandler* const m_interruption;
    std::vector<Grid> m_grids;
    mutable std::mutex m_mutex; ///< guards what is known
    mutable std::map<Cell, std::unique_ptr<BlockCrossings>> m_blocks;
    mutable std::map<Cell, std::unique_ptr<BorderCell>> m_borderCells;
};

/// `GridShares` as one of the grids sees it.
struct GridShare
{
    const GridShares* all = nullptr; ///< null if there is only one grid
    std::int32_t grid = 0;

    bool OwnsEdge(int axis, const Place& edge) const { return all->FindOwner({grid, edge}, axis) == grid; }
    bool IsAtBorder(const Place& cell) const { return all->IsAtBorder({grid, cell}); }
    bool IsNeeded(const Place& cell) const { return all->IsNeeded({grid, cell}); }
    GridShares::Cell FindShown(const Place& cell) const { return all->FindShown({grid, cell}); }
    const BorderCell& FindBorderCell(const Place& cell) const { return all->FindBorderCell(FindShown(cell)); }
    const BlockCrossings& GetCrossings(const Place& firstPoint) const { return all->GetCrossings({grid, firstPoint}); }
    GridShares::Content FindContent(const Place& firstBlock, const Place& lastBlock) const
    {
        return all ? all->FindContent(grid, firstBlock, lastBlock) : GridShares::Content::Own;
    }
};
} // namespace Verifier::Dual
