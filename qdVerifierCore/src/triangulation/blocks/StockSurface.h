#pragma once

#include "qdVerifierCore/src/triangulation/blocks/BlockGrid.h"
#include "qdVerifierCore/src/triangulation/blocks/GridShares.h"

#include <memory>
#include <optional>

class qdKinetraVerifierProgressHandler;

namespace Verifier::Dual
{
/// Makes the closed surface of a stock whose nails hold intervals, with one board or three. Several threads make the
/// blocks of the grid (see `BlockSurface.h`), then their vertices are joined, and vertices at the borders between
/// blocks are removed where they aren't needed. The result doesn't depend on the number of threads.
class StockSurface
{
public:
    /// The blocks of a part, by their numbers. Whoever keeps them until the next time needs only those made that are
    /// missing then, also if the work was stopped.
    using KnownBlocks = std::vector<std::shared_ptr<BlockSurface>>;

    struct Wish
    {
        float tolerance = 0; ///< the surface may stray by about that much where that saves triangles
        std::int32_t threadCount = 1;
        KindFinder findKind{};            ///< if there are kinds
        std::optional<BlockRange> part{}; ///< the blocks to make; the surfaces of neighbouring parts fit together
        qdKinetraVerifierProgressHandler* progressHandler = nullptr; ///< may stop the work, see `WorkWatch`
        KnownBlocks* known = nullptr;       ///< the blocks that are known already; gets those that were missing
        GridShare share{};                  ///< if there are several grids
        bool isPicture = false;             ///< from corrected nails and with fewer triangles, see `SharpNails`
        const ToolWays* toolWays = nullptr; ///< the moves, which tell pictures what lies between the nails
        SweepFinder findSweep{};            ///< if given, it puts vertices exactly on the surfaces that tools have left
    };

    StockSurface(const qdvExtFieldWorkpiece& stock, const Wish& wish);

    /// A vertex of a cell where several grids meet. The cell is that of the grid that shows it.
    struct BorderVertex
    {
        GridShares::Cell cell;
        std::uint32_t number; ///< in the cell
        std::uint32_t vertex;
    };
    const std::vector<BorderVertex>& GetBorder() const { return m_border; }

    const Surface& Get() const { return m_surface; }
    Surface& Get() { return m_surface; }

private:
    /// The block that has a vertex.
    struct Owner
    {
        std::int32_t block;
        bool isFixed; ///< because blocks outside of the part have it, too
    };

    void MakeMissing(const qdvExtFieldWorkpiece& stock, const Wish& wish, KnownBlocks& known) const;
    Owner FindOwner(const Place& cell) const;
    void Join(std::vector<BlockSurface>& blocks);
    void Simplify(std::vector<BlockSurface>& blocks);

    std::int32_t m_threadCount;
    SurfaceTolerance m_tolerance;
    BlockGrid m_grid;
    BlockRange m_part;
    std::vector<std::uint32_t> m_firstVertices; ///< the first vertex of each block; the last entry is the end
    /// Of each block, the end of its vertices that may be removed; fixed ones follow.
    std::vector<std::uint32_t> m_endsOfFree;
    GridShare m_share;
    std::vector<BorderVertex> m_border;
    Surface m_surface;
    std::vector<Vector> m_turns; ///< see `BlockSurface`
};
} // namespace Verifier::Dual
