/*
 * Builds a triangle surface of a stock from blocks of grid cells that several threads make on
 * their own. The constructor runs the steps in a fixed order. Joining replaces block-local vertex
 * numbers with numbers into one common list, in which each block owns a contiguous range.
 * Simplifying relies on these ranges to tell which vertices a block owns, and collecting closes
 * the gaps, after which the ranges no longer hold. Vertices are numbered in block order, not in
 * the order in which threads finish.
 */
#include "qdVerifierCore/src/triangulation/StockSurface.h"

#include "foundation/ParallelFor.h"
#include "foundation/qdKinetraVerifierProgressHandler.h"
#include "foundation/qdvProgressStepper.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"

#include <algorithm>
#include <ranges>

namespace Verifier::Dual
{
namespace
{
// Marks a vertex that another block owns, so it gets no number in the first pass of `Join`.
constexpr std::uint32_t kForeign = 0xFFFFFFFF;

constexpr std::array<Place, 8> kNeighbours{
    {{0, 0, 0}, {1, 0, 0}, {0, 1, 0}, {1, 1, 0}, {0, 0, 1}, {1, 0, 1}, {0, 1, 1}, {1, 1, 1}}};

// Compares z first, then y, then x, so {5, 0, 0} comes before {0, 1, 0}. The binary search in
// `Join` needs `sharedVertices` of each block sorted in just this order.
bool IsBefore(const Place& a, const Place& b)
{
    return std::ranges::lexicographical_compare(a | std::views::reverse, b | std::views::reverse);
}
} // namespace

/// The blocks in their places. They cover the grid and a layer of cells around it.
class StockSurface::Grid
{
public:
    explicit Grid(const std::array<qdvWorkpiece::Scaling, 3>& axes)
    {
        for (int axis = 0; axis < 3; ++axis)
            m_counts[axis] = axes[axis].count / BlockSurface::kCells + 1;
    }

    std::int32_t GetCount() const { return m_counts[0] * m_counts[1] * m_counts[2]; }
    // Checks only the upper ends. That is enough for `Simplify`, which adds offsets of 0 or 1 to
    // valid places.
    bool Contains(const Place& p) const { return p[0] < m_counts[0] && p[1] < m_counts[1] && p[2] < m_counts[2]; }
    // x runs fastest, then y, then z, and `GetPlace` is the inverse. With counts {3, 2, 2}, place
    // {1, 1, 1} is block 1 + 3 * (1 + 2 * 1) = 10, and 10 gives back 10 % 3 = 1, 10 / 3 % 2 = 1
    // and 10 / 3 / 2 = 1.
    std::int32_t GetBlock(const Place& p) const { return p[0] + m_counts[0] * (p[1] + m_counts[1] * p[2]); }
    Place GetPlace(std::int32_t block) const
    {
        return {block % m_counts[0], block / m_counts[0] % m_counts[1], block / m_counts[0] / m_counts[1]};
    }

    // Blocks are shifted down by one cell so that the first one begins in the outer layer, at cell
    // -1. `FindBlock` undoes the same shift, so both must change together. If `kCells` were 16,
    // block 0 would have cells -1 to 14 along an axis, and cell 15 would give (15 + 1) / 16 = 1.
    Place GetFirstCell(std::int32_t block) const
    {
        Place cell = GetPlace(block);
        for (std::int32_t& coordinate : cell)
            coordinate = coordinate * BlockSurface::kCells - 1;
        return cell;
    }
    std::int32_t FindBlock(Place cell) const
    {
        for (std::int32_t& coordinate : cell)
            coordinate = (coordinate + 1) / BlockSurface::kCells;
        return GetBlock(cell);
    }

private:
    Place m_counts;
};

StockSurface::StockSurface(const qdvExtFieldWorkpiece& stock, float tolerance, std::int32_t threadCount)
    : m_threadCount(threadCount)
{
    constexpr std::int32_t kTriangulation = 6;
    if (stock.GetProgressHandler())
        stock.GetProgressHandler()->SetOperationKind(kTriangulation);
    const Grid grid(stock.GetScaling());
    qdvProgressStepper progress(stock.GetProgressHandler(), 10, grid.GetCount());
    // Has its full size from the start, so each thread writes only the element of its own block.
    std::vector<BlockSurface> blocks(grid.GetCount());
    misc::ParallelFor(threadCount, grid.GetCount(),
        [&](std::int32_t block)
        {
            blocks[block] = MakeBlockSurface(stock, grid.GetFirstCell(block));
            progress.Update(block);
        });
    progress.Finish();
    Join(blocks, grid);
    Simplify(blocks, grid, tolerance);
    Collect(blocks);
}

/// Brings the vertices of all blocks together. One that several blocks know belongs to the one with its cell.
void StockSurface::Join(std::vector<BlockSurface>& blocks, const Grid& grid)
{
    std::vector<std::vector<std::uint32_t>> indices(blocks.size());
    // Runs in one thread, because the numbers of a block depend on how many vertices the blocks
    // before it own.
    for (std::int32_t i = 0; i < grid.GetCount(); ++i)
    {
        indices[i].resize(blocks[i].vertices.size());
        for (const auto& [cell, first, count] : blocks[i].sharedVertices)
            if (grid.FindBlock(cell) != i)
                std::fill_n(indices[i].begin() + first, count, kForeign);
        for (std::size_t vertex = 0; vertex < indices[i].size(); ++vertex)
            if (std::uint32_t& index = indices[i][vertex]; index != kForeign)
            {
                index = static_cast<std::uint32_t>(m_vertices.size());
                m_vertices.push_back(blocks[i].vertices[vertex]);
            }
        // The end of this block's own vertices is also the start of the next block's.
        m_firstVertices.push_back(static_cast<std::uint32_t>(m_vertices.size()));
    }

    misc::ParallelFor(m_threadCount, grid.GetCount(),
        [&](std::int32_t i)
        {
            // A copy, as other threads may be reading `indices[i]` for the vertices that this
            // block owns.
            std::vector<std::uint32_t> all = indices[i];
            for (const auto& [cell, first, count] : blocks[i].sharedVertices)
            {
                const std::int32_t owner = grid.FindBlock(cell);
                if (owner == i)
                    continue;
                // The owner must list the same cell, with its vertices in the same order, since
                // `count` numbers are copied one to one from there.
                const auto same = std::ranges::lower_bound(
                    blocks[owner].sharedVertices, cell, IsBefore, &BlockSurface::SharedVertices::cell);
                std::copy_n(indices[owner].begin() + same->first, count, all.begin() + first);
            }
            for (Triangle& triangle : blocks[i].triangles)
                for (std::uint32_t& corner : triangle.corners)
                    corner = all[corner];
        });
}

/// A triangle belongs to the block of its uppermost cell, and its corners lie there or in the blocks just below. So
/// every other block can be simplified at the same time.
void StockSurface::Simplify(std::vector<BlockSurface>& blocks, const Grid& grid, float tolerance) const
{
    const auto simplify = [&](std::int32_t block)
    {
        const std::uint32_t first = m_firstVertices[block];
        const std::uint32_t end = m_firstVertices[block + 1];
        const auto isOwn = [=](std::uint32_t corner) { return corner >= first && corner < end; };
        std::vector<Triangle*> triangles;
        // A triangle with a corner in this block can belong to it or to a block one further along
        // any of the axes, so these eight places hold every candidate. Pointers to the triangles
        // stay valid, because the lists aren't resized until the surface is collected.
        for (const Place& offset : kNeighbours)
            if (const Place place = grid.GetPlace(block) + offset; grid.Contains(place))
                for (Triangle& triangle : blocks[grid.GetBlock(place)].triangles)
                    if (!triangle.IsRemoved() && std::ranges::any_of(triangle.corners, isOwn))
                        triangles.push_back(&triangle);
        SimplifyBlock(m_vertices, first, end, triangles, tolerance);
    };
    // Eight rounds, one for each combination of even and odd coordinates. Two blocks of one round
    // are at least two apart along some axis, so they never gather the same triangle: along x,
    // block 2 looks into 2 and 3, block 4 into 4 and 5.
    for (const Place& remainder : kNeighbours)
    {
        std::vector<std::int32_t> chosen;
        for (std::int32_t block = 0; block < grid.GetCount(); ++block)
        {
            const auto [x, y, z] = grid.GetPlace(block);
            if (Place{x % 2, y % 2, z % 2} == remainder && m_firstVertices[block] != m_firstVertices[block + 1])
                chosen.push_back(block);
        }
        misc::ParallelFor(
            m_threadCount, static_cast<std::int32_t>(chosen.size()), [&](std::int32_t i) { simplify(chosen[i]); });
    }
}

/// Takes over what is left.
void StockSurface::Collect(const std::vector<BlockSurface>& blocks)
{
    constexpr std::uint32_t kUnused = 0xFFFFFFFF;
    std::vector<std::uint32_t> indices(m_vertices.size(), kUnused);
    for (const BlockSurface& block : blocks)
        for (const Triangle& triangle : block.triangles)
            if (!triangle.IsRemoved())
            {
                m_triangles.push_back(triangle.corners);
                // Any value but `kUnused` will do here; the final numbers follow below.
                for (const std::uint32_t corner : triangle.corners)
                    indices[corner] = 0;
            }
    std::uint32_t count = 0;
    for (std::size_t i = 0; i < indices.size(); ++i)
        if (indices[i] != kUnused)
        {
            // Moving within the same list works because `count` never exceeds `i`, so no vertex is
            // overwritten before it has been read.
            m_vertices[count] = m_vertices[i];
            indices[i] = count++;
        }
    m_vertices.resize(count);
    for (Corners& corners : m_triangles)
        for (std::uint32_t& corner : corners)
            corner = indices[corner];
}
} // namespace Verifier::Dual
