#pragma once

#include "qdVerifierCore/src/triangulation/BlockGrid.h"
#include "qdVerifierCore/src/triangulation/GridShares.h"

#include <memory>
#include <optional>

class qdKinetraVerifierProgressHandler;

namespace Verifier::Dual
{
/// The closed surface of a stock with one or three boards of nails. It is made block by block of the grid, by several
/// threads, and comes out the same with any number of them.
class StockSurface
{
public:
    /// Of a part, by their numbers. Whoever keeps them has only those made the next time that are missing, also when
    /// the work was stopped.
    using KnownBlocks = std::vector<std::shared_ptr<BlockSurface>>;

    struct Wish
    {
        float tolerance = 0; ///< by about that much the surface strays where it saves triangles
        std::int32_t threadCount = 1;
        KindFinder findKind{};            ///< if there are kinds
        std::optional<BlockRange> part{}; ///< of the stock's grid; what lies beside each other fits together
        qdKinetraVerifierProgressHandler* progressHandler = nullptr; ///< may stop it, see `WorkWatch`
        KnownBlocks* known = nullptr;                                ///< gets those that were missing
        GridShare share{};                                           ///< if there are several grids
        bool isPicture = false;                                      ///< with fewer triangles, see `SharpNails`
        const ToolWays* toolWays = nullptr;                          ///< tell more of it
        SweepFinder findSweep{};                                     ///< puts its vertices on what tools have swept
    };

    StockSurface(const qdvExtFieldWorkpiece& stock, const Wish& wish);

    /// Of a cell where several grids meet, in the one that shows it.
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
    /// Of a vertex.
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
    std::vector<std::uint32_t> m_firstVertices; ///< of each block; the last entry is the end
    std::vector<std::uint32_t> m_endsOfFree;    ///< vertices: behind them come the fixed ones of the block
    GridShare m_share;
    std::vector<BorderVertex> m_border;
    Surface m_surface;
    std::vector<Vector> m_turns; ///< see `BlockSurface`
};
} // namespace Verifier::Dual
