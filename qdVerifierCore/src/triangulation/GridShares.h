#pragma once

#include "qdVerifierCore/src/triangulation/FineParts.h"
#include "qdVerifierCore/src/triangulation/PlaceSet.h"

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

/// Which grid shows which part of a stock: that of the whole stock (0), or that of a fine part (from 1 on).
///
/// Each block of cells belongs to one of them. An edge belongs to the finest grid around it, so the surface passes
/// through it in one way, whichever cells there are around it. Each factor divides those above it, and parts have nails
/// one cell of the whole grid farther than what they show: so the finest grid has all that others have there.
class GridShares
{
public:
    /// The whole stock must outlive it, and none may change meanwhile. An interruption ends what takes long with
    /// `qdAbortedOperationException`.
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

    /// Who shows what blocks of a grid hold, from the first to the last one.
    enum class Content
    {
        Own,
        Mixed,
        Foreign
    };
    Content FindContent(std::int32_t grid, const Place& firstBlock, const Place& lastBlock) const;

    /// Grids that meet have common points. There the finest one decides what is inside.
    void TakeCommonPoints(std::int32_t grid, const Place& firstPoint, PlaceSet& inside) const;

    /// The finest grid around an edge, which goes by its axis and its lower end.
    std::int32_t FindOwner(const Cell& edge, int axis) const;

    /// Whether polygons of several grids may have corners in the cell. Those around a cell of the finest grid there are
    /// all its own.
    bool IsAtBorder(const Cell& cell) const;

    /// Whether polygons of its own grid may have corners in the cell.
    bool IsNeeded(const Cell& cell) const;

    /// The one that stands for it in the surface: itself, or that of a grid that isn't finer.
    Cell FindShown(const Cell& cell) const;

    /// What a cell, a face or an edge is in a grid that isn't coarser: the lowest part, and their number along each
    /// axis.
    struct Parts
    {
        Cell first;
        std::int32_t count;
    };
    Parts Divide(const Cell& place, std::int32_t grid) const;

    /// Of a block at a border, which goes by its first point. They agree with those of all other grids.
    const BlockCrossings& GetCrossings(const Cell& block) const;

    /// Of the block that has a cell and all around it.
    const BlockCrossings& FindCrossings(const Cell& cell) const;

    /// One that is shown.
    const BorderCell& FindBorderCell(const Cell& cell) const;

private:
    struct Grid
    {
        const qdvExtFieldWorkpiece* stock;
        int shift;        ///< its factor as a power of two
        Place firstPoint; ///< counted in its own steps from that of the whole grid
    };

    /// Of some cells.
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

/// What one of the grids has to know.
struct GridShare
{
    const GridShares* all = nullptr; ///< if there are several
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
