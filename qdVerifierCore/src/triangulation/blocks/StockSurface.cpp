/*
 * Builds the surface of a stock, or of a part of it, from blocks of cells. Blocks that the caller
 * doesn't know yet are made in parallel; then their vertices get common numbers, so that
 * neighbours share them, and superfluous ones are removed. Each block numbers its free vertices
 * first and then those that must stay, and simplification relies on that order. At the end, the
 * triangles that are left are gathered, unused vertices go, and the list of border vertices is
 * adapted to the new numbers.
 */
#include "qdVerifierCore/src/triangulation/blocks/StockSurface.h"

#include "foundation/ParallelFor.h"
#include "qdVerifierCore/src/triangulation/blocks/BorderCell.h"
#include "qdVerifierCore/src/triangulation/blocks/SimplifyBlock.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"
#include "qdVerifierUtil/src/log/WorkWatch.h"

#include <algorithm>
#include <numeric>
#include <ranges>

namespace Verifier::Dual
{
namespace
{
// What becomes of a vertex that has no number yet.
constexpr std::uint32_t kFree = 0;
// The block owns it, but it must stay, as others outside the part or at a border between grids
// rely on it.
constexpr std::uint32_t kFixed = 0xFFFFFFFE;
// Another block owns it, and its number is looked up there.
constexpr std::uint32_t kForeign = 0xFFFFFFFF;

// Bit 0 of the index is the step along x, bit 1 along y and bit 2 along z: 5 is {1, 0, 1}.
// FindOwner needs this order.
constexpr std::array<Place, 8> kNeighbours{
    {{0, 0, 0}, {1, 0, 0}, {0, 1, 0}, {1, 1, 0}, {0, 0, 1}, {1, 0, 1}, {0, 1, 1}, {1, 1, 1}}};

// Compares z first, then y, then x, so {5, 0, 0} comes before {0, 1, 0}. The shared vertices of a
// block must be sorted like this for the search in Join.
bool IsBefore(const Place& a, const Place& b)
{
    return std::ranges::lexicographical_compare(a | std::views::reverse, b | std::views::reverse);
}
} // namespace

StockSurface::StockSurface(const qdvExtFieldWorkpiece& stock, const Wish& wish)
    : m_threadCount(wish.threadCount),
      m_tolerance{wish.tolerance, 0.05f * stock.GetPrecision(), !wish.isPicture, wish.isPicture && !wish.share.all,
          wish.isPicture && !wish.share.all ? wish.toolWays : nullptr, wish.findSweep},
      m_grid(stock),
      m_part(wish.part ? *wish.part : m_grid.GetAll()),
      m_share(wish.share)
{
    KnownBlocks made;
    KnownBlocks& known = wish.known ? *wish.known : made;
    MakeMissing(stock, wish, known);
    std::vector<BlockSurface> blocks;
    // Join and Simplify change the triangles, so blocks that the caller keeps are copied; others
    // can be moved.
    for (const auto& block : known)
        blocks.push_back(wish.known ? *block : std::move(*block));
    Join(blocks);
    Simplify(blocks);
    for (const BlockSurface& block : blocks)
        std::ranges::copy_if(
            block.triangles, std::back_inserter(m_surface.triangles), [](const Triangle& t) { return !t.IsRemoved(); });
    // Maps old numbers to new ones. Border vertices that no triangle uses are dropped from the
    // list.
    const std::vector<std::uint32_t> numbers = m_surface.TidyUp();
    std::erase_if(m_border, [&](BorderVertex& each) { return (each.vertex = numbers[each.vertex]) == kUnused; });
}

void StockSurface::MakeMissing(const qdvExtFieldWorkpiece& stock, const Wish& wish, KnownBlocks& known) const
{
    known.resize(m_part.GetCount());
    // Starts with its ends swapped, so that Extend makes it fit just the blocks that are missing.
    BlockRange missing{m_part.last, m_part.first};
    for (std::size_t i = 0; i < known.size(); ++i)
        if (!known[i])
            missing.Extend(m_part.GetPlace(static_cast<std::int32_t>(i)));
    if (missing.IsEmpty())
        return;
    std::vector<std::int32_t> chosen;
    // The range around the missing blocks may hold known ones, too. Its numbers differ from those
    // of the part, so they are converted by way of the place.
    for (const std::int32_t i : m_grid.FindSurface(stock, missing, m_threadCount))
        if (const std::int32_t block = m_part.GetNumber(missing.GetPlace(i)); !known[block])
            chosen.push_back(block);
    using Content = GridShares::Content;
    const auto findContent = [&](std::int32_t block)
    { return m_share.FindContent(m_part.GetPlace(block), m_part.GetPlace(block)); };
    if (m_share.all) // others may tell that there is a surface
    {
        // The search saw this stock alone. Mixed blocks are taken out here and then all added,
        // even without a surface in this stock, so that each is chosen once; otherwise two threads
        // could write the same element.
        std::erase_if(chosen, [&](std::int32_t block) { return findContent(block) != Content::Own; });
        for (std::int32_t block = 0; block < m_part.GetCount(); ++block)
            if (!known[block] && findContent(block) == Content::Mixed)
                chosen.push_back(block);
    }

    const auto count = static_cast<std::int32_t>(chosen.size());
    WorkWatch watch(wish.progressHandler, count);
    misc::ParallelFor(
        count,
        [&](std::int32_t i)
        {
            if (!watch.GoesOn())
                return;
            const Place firstPoint = BlockGrid::GetFirstPoint(m_part.GetPlace(chosen[i]));
            const bool isMixed = findContent(chosen[i]) == Content::Mixed;
            const BlockSurface made =
                MakeBlockSurface(stock, firstPoint, wish.findKind, m_tolerance, isMixed ? &m_share : nullptr);
            known[chosen[i]] = std::make_shared<BlockSurface>(made); // without room for all that was simplified
        },
        m_threadCount);
    watch.Finish();
    // Blocks without a surface get an empty result, so a later call with the same known blocks
    // doesn't search them again.
    for (auto& block : known)
        if (!block)
            block = std::make_shared<BlockSurface>();
}

/// Finds the block that owns the vertices of a cell: of all blocks in the part that know the cell, the lowest one.
StockSurface::Owner StockSurface::FindOwner(const Place& cell) const
{
    const Place lowest = BlockGrid::FindBlock(cell);
    std::size_t axes = 0; // on which the next block knows it, too: a bit for each, as in the number of a neighbour
    for (int axis = 0; axis < 3; ++axis)
        axes |= BlockGrid::IsKnownToNext(cell, axis) << axis;
    Owner owner{-1, false};
    // Neighbours with a step along an axis that isn't in the mask are skipped: for x and z, the
    // mask is 5, and 0, 1, 4 and 5 remain. If a block outside the part knows the cell, its
    // vertices are fixed.
    for (std::size_t i = 0; i <= axes; ++i)
        if (const Place place = lowest + kNeighbours[i]; (i & ~axes) != 0 || !m_grid.GetAll().Contains(place))
            continue;
        else if (!m_part.Contains(place))
            owner.isFixed = true;
        else if (owner.block < 0)
            owner.block = m_part.GetNumber(place);
    return owner;
}

/// Joins the vertices of all blocks, so that neighbours share those in the cells that both know.
void StockSurface::Join(std::vector<BlockSurface>& blocks)
{
    std::vector<std::vector<std::uint32_t>> indices(blocks.size());
    const auto forEachBlock = [&](const auto& work) { misc::ParallelFor(m_part.GetCount(), work, m_threadCount); };
    m_firstVertices.resize(blocks.size() + 1);
    m_endsOfFree.resize(blocks.size());
    forEachBlock(
        [&](std::int32_t i)
        {
            indices[i].resize(blocks[i].vertices.size(), kFree);
            for (const auto& [cell, first, count, isFixed] : blocks[i].sharedVertices)
                if (const Owner owner = FindOwner(cell);
                    owner.block != i || owner.isFixed || isFixed || (m_share.all && m_share.IsAtBorder(cell)))
                    std::fill_n(indices[i].begin() + first, count, owner.block == i ? kFixed : kForeign);
            std::uint32_t& count = m_firstVertices[i + 1];
            const auto number = [&](std::uint32_t kind)
            {
                for (std::uint32_t& index : indices[i])
                    if (index == kind)
                        index = count++;
            };
            // Free ones must come first, also because kFree is 0: a fixed vertex that had already
            // got the number 0 would be taken for a free one. Free, fixed, free, foreign, free
            // become 0, 3, 1, foreign, 2, and the free ones end at 3.
            number(kFree);
            m_endsOfFree[i] = count;
            number(kFixed);
        });
    // Counts become starts: {0, 4, 3} turns into {0, 4, 7}, whose last number is that of all
    // vertices.
    std::partial_sum(m_firstVertices.begin(), m_firstVertices.end(), m_firstVertices.begin());
    m_surface.vertices.resize(m_firstVertices.back());
    m_turns.resize(m_tolerance.keepsApart ? 0 : m_firstVertices.back());

    forEachBlock(
        [&](std::int32_t i)
        {
            m_endsOfFree[i] += m_firstVertices[i];
            // A copy, as other threads meanwhile read the numbers within this block from indices.
            std::vector<std::uint32_t> all = indices[i];
            for (std::size_t vertex = 0; vertex < all.size(); ++vertex)
                if (all[vertex] != kForeign)
                {
                    all[vertex] += m_firstVertices[i];
                    m_surface.vertices[all[vertex]] = blocks[i].vertices[vertex];
                    if (!m_turns.empty())
                        m_turns[all[vertex]] = blocks[i].turns[vertex];
                }
            for (const auto& [cell, first, count, isFixed] : blocks[i].sharedVertices)
            {
                if (count == 0 || indices[i][first] != kForeign)
                    continue;
                const std::int32_t owner = FindOwner(cell).block;
                const auto same = std::ranges::lower_bound(
                    blocks[owner].sharedVertices, cell, IsBefore, &BlockSurface::SharedVertices::cell);
                // Relies on the owner having the same vertices in this cell, in the same order.
                for (std::uint32_t k = 0; k < count; ++k)
                    all[first + k] = m_firstVertices[owner] + indices[owner][same->first + k];
            }
            for (Triangle& triangle : blocks[i].triangles)
                for (std::uint32_t& corner : triangle.corners)
                    corner = all[corner];
        });
    // Runs in one thread, as all blocks add to one list. The vertices of the border cell are the
    // last ones of the cell: with first 10, count 5 and two of them, these are 13 and 14.
    for (std::int32_t i = 0; m_share.all && i < m_part.GetCount(); ++i)
        for (const auto& [cell, first, count, isFixed] : blocks[i].sharedVertices)
            if (FindOwner(cell).block == i && m_share.IsAtBorder(cell))
            {
                const auto ofCell = static_cast<std::uint32_t>(m_share.FindBorderCell(cell).GetVertices().size());
                for (std::uint32_t k = 0; k < ofCell; ++k)
                    m_border.push_back(
                        {m_share.FindShown(cell), k, m_firstVertices[i] + indices[i][first + count - ofCell + k]});
            }
}

/// Simplifies all blocks, many at the same time. A triangle belongs to the block of its uppermost cell, and its corners
/// lie there or in the blocks just below. So every other block along each axis can be simplified without disturbing
/// others.
void StockSurface::Simplify(std::vector<BlockSurface>& blocks)
{
    std::vector<char> areOfThinParts(m_surface.vertices.size());
    // Vertices that stay are marked like thin parts. If the tolerance keeps sides apart, triangles
    // beside them may then stray by only a hundredth of it.
    for (std::size_t i = 0; i < blocks.size(); ++i)
        std::fill(areOfThinParts.begin() + m_endsOfFree[i], areOfThinParts.begin() + m_firstVertices[i + 1], true);
    const auto simplify = [&](std::int32_t block)
    {
        const std::uint32_t first = m_firstVertices[block];
        const std::uint32_t end = m_endsOfFree[block];
        const auto isOwn = [=](std::uint32_t corner) { return corner >= first && corner < end; };
        std::vector<Triangle*> triangles;
        // Triangles with corners in this block may also belong to the next blocks, and
        // SimplifyBlock needs all of them.
        for (const Place& offset : kNeighbours)
            if (const Place place = m_part.GetPlace(block) + offset; m_part.Contains(place))
                for (Triangle& triangle : blocks[m_part.GetNumber(place)].triangles)
                    if (!triangle.IsRemoved() && std::ranges::any_of(triangle.corners, isOwn))
                        triangles.push_back(&triangle);
        SimplifyBlock(m_surface.vertices, m_turns, first, end, triangles, m_tolerance, areOfThinParts);
    };
    // The rounds must follow each other. Along x, block 0 changes triangles of blocks 0 and 1, and
    // block 2 those of 2 and 3, but block 1 would get in the way of both.
    for (const Place& remainder : kNeighbours)
    {
        std::vector<std::int32_t> chosen;
        for (std::int32_t block = 0; block < m_part.GetCount(); ++block)
        {
            const Place place = m_part.GetPlace(block);
            if (Place{place[0] % 2, place[1] % 2, place[2] % 2} == remainder &&
                m_firstVertices[block] != m_endsOfFree[block])
                chosen.push_back(block);
        }
        misc::ParallelFor(
            static_cast<std::int32_t>(chosen.size()), [&](std::int32_t i) { simplify(chosen[i]); }, m_threadCount);
    }
}
} // namespace Verifier::Dual
