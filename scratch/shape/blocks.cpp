// How long it takes to find the blocks with a surface: the function as it was, and as it is.
#include "foundation/ParallelFor.h"
#include "qdVerifierCore/src/triangulation/StockSurface.h"
#include "qdVerifierCore/src/triangulation/BlockCrossings.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"
#include "qdVerifierUtil/src/stocks/qdvInitStockCube.h"
#include "qdVerifierCore/src/nails/NailOps.h"
#include <atomic>
#include <chrono>
#include <cstdio>
#include <cmath>
#include <optional>
using namespace Verifier;
using namespace Verifier::Dual;
constexpr std::int32_t kCells = BlockSurface::kCells;
constexpr std::uint8_t kMaterial = 1, kAir = 2;
// A range of blocks or of points; both ends belong to it.
struct Reach { std::int32_t first, last; };
// Tells which blocks read a point along one axis. Block b reads from point kCells * b - 2 to
// kCells * (b + 1) - 1, so the two points before a border belong to two blocks. Were kCells 8,
// points 6 and 7 would give blocks 0 to 1, and point 8 only block 1. The result is cut to the
// given blocks.
Reach FindReaders(std::int32_t point, const Reach& blocks)
{
    const std::int32_t last = (point + 2) / kCells;
    const std::int32_t first = (point + 2) % kCells < 2 ? last - 1 : last;
    return {std::max(first, blocks.first), std::min(last, blocks.last)};
}
// Walks along one nail and tells for each block whether it holds air, material or both. The nail's
// elements must come in pairs of bottom and top, in rising order: `entry` only moves forward, so
// one walk serves the whole row of blocks.
template <class Use>
void ForEachBlock(std::span<const qdvSurfaceElement> nail, float spacing, float depth, const Reach& blocks, const Use& use)
{
    const qdvSurfaceElement* entry = nail.data();
    const qdvSurfaceElement* const end = entry + nail.size();
    for (std::int32_t block = blocks.first; block <= blocks.last; ++block)
    {
        // Low and high lie one spacing outside the first and last point that the block reads.
        // Subtracting the depth turns places on the axis into heights above the board's base.
        const float low = static_cast<float>(kCells * block - 3) * spacing - depth;
        const float high = static_cast<float>(kCells * (block + 1)) * spacing - depth;
        while (entry != end && entry[1].height < low) entry += 2;
        // An interval that begins above the block means air only, one that reaches beyond both of
        // its ends means material only, and anything else puts a surface into it.
        if (entry == end || entry->height > high) use(block, kAir);
        else if (entry->height < low && entry[1].height > high) use(block, kMaterial);
        else use(block, kAir | kMaterial);
    }
}
std::vector<std::int32_t> Old(const qdvExtFieldWorkpiece& stock, const BlockRange& range, std::int32_t threadCount)
{
    const auto m_axes = BlockCrossings::GetAxes(stock);
    // The counterpart of FindReaders: the points that the range of blocks reads, cut to those the
    // board has.
    const auto findPoints = [&](int axis, std::int32_t count) { return Reach{std::max(kCells * range.first[axis] - 2, 0), std::min(kCells * (range.last[axis] + 1), count) - 1}; };
    const auto getBlocks = [&](int axis) { return Reach{range.first[axis], range.last[axis]}; };
    std::vector<std::uint8_t> contents(range.GetCount());
    const auto add = [&](const Place& place, std::uint8_t content)
    {
        // Rows run in parallel and neighbouring rows reach the same block, so the bits must be set
        // atomically. Looking first spares the costlier write when the bits are there already,
        // which is the usual case for a block read by many nails. Relaxed order will do, as the
        // bits are only ever added.
        const std::atomic_ref all(contents[range.GetNumber(place)]);
        if ((all.load(std::memory_order_relaxed) & content) != content) all.fetch_or(content, std::memory_order_relaxed);
    };
    for (const qdvListSurface& board : stock.GetSurfaces())
    {
        const auto axis = static_cast<int>(board.GetDirection());
        const int next = (axis + 1) % 3, last = (axis + 2) % 3;
        const Reach readColumns = findPoints(next, board.GetFirstAxis().count), readRows = findPoints(last, board.GetSecondAxis().count);
        misc::ParallelFor(readRows.last - readRows.first + 1, [&](std::int32_t row)
        {
            const std::int32_t j = readRows.first + row;
            const Reach rows = FindReaders(j, getBlocks(last));
            for (std::int32_t i = readColumns.first; i <= readColumns.last; ++i)
            {
                const Reach columns = FindReaders(i, getBlocks(next));
                const qdvNail& nail = board.GetNail(i, j);
                // One nail stands for a whole column of blocks along its axis, and for up to two
                // blocks across it in either other direction.
                ForEachBlock({nail.begin(), nail.end()}, m_axes[axis].spacing, board.GetBase() - m_axes[axis].start, getBlocks(axis),
                    [&](std::int32_t block, std::uint8_t content)
                    {
                        Place place;
                        place[axis] = block;
                        for (place[last] = rows.first; place[last] <= rows.last; ++place[last])
                            for (place[next] = columns.first; place[next] <= columns.last; ++place[next])
                                add(place, content);
                    });
            }
        }, threadCount);
    }
    std::vector<std::int32_t> blocks;
    const auto all = range;
    for (std::int32_t i = 0; i < range.GetCount(); ++i)
    {
        const Place p = range.GetPlace(i);
        const bool border = std::ranges::min(p) == 0 || p[0] == all.last[0] || p[1] == all.last[1] || p[2] == all.last[2];
        // 3 is air and material together. A block of material alone still counts at the border of
        // the grid, where the stock itself ends. Numbers are pushed in rising order, which the set
        // differences in main need.
        if (contents[i] == 3 || (contents[i] == kMaterial && border)) blocks.push_back(i);
    }
    return blocks;
}
int main(int n, char** w)
{
    const int threads = n > 1 ? std::atoi(w[1]) : 1;
    for (const bool isCut : {false, true})
    {
        qdvExtFieldWorkpiece stock;
        const auto axis = [](std::int32_t count) { return qdvWorkpiece::Scaling{count, 0.5f, 0.5f * (count - 1), 0}; };
        stock.Set3Ortho(true);
        stock.InitializeWorldFromScaling({axis(700), axis(700), axis(250)}, {}, 0.5f);
        for (qdvListSurface& board : stock.GetSurfaces())
            for (std::int32_t j = 0; j < board.GetSecondAxis().count; ++j)
                for (std::int32_t i = 0; i < board.GetFirstAxis().count; ++i)
                {
                    qdvNail& nail = board.GetNailForChange(board.GetIndex(i, j));
                    // Only the boards of direction 2 change between the two rounds of the outer
                    // loop: flat at 100, or with waves of up to 3 above and below it.
                    const float top = board.GetDirection() == 2 ? (isCut ? 100 + 3 * std::sin(i * 0.02f) * std::cos(j * 0.03f) : 100) : 300;
                    nail.insert(nail.end(), {qdvSurfaceElement{5, {}}, qdvSurfaceElement{top, {}}});
                }
        const BlockGrid grid = StockSurface::GetGrid(stock);
        using Clock = std::chrono::steady_clock;
        // The best of seven rounds counts, and the two functions take turns, so that a disturbance
        // is less likely to fall on one of them alone.
        double best[2] = {1e9, 1e9};
        std::size_t found[2];
        for (int round = 0; round < 7; ++round)
            for (int k = 0; k < 2; ++k)
            {
                const auto start = Clock::now();
                found[k] = (k == 0 ? Old(stock, grid.GetAll(), threads) : grid.FindSurface(stock, grid.GetAll(), threads)).size();
                best[k] = std::min(best[k], std::chrono::duration<double, std::milli>(Clock::now() - start).count());
            }
        {
            const auto a = Old(stock, grid.GetAll(), threads), b = grid.FindSurface(stock, grid.GetAll(), threads);
            std::vector<std::int32_t> more, less;
            std::ranges::set_difference(b, a, std::back_inserter(more));
            std::ranges::set_difference(a, b, std::back_inserter(less));
            // Prints a sample of at most eight places: 100 blocks give a step of 13, thus 0, 13,
            // up to 91.
            for (std::size_t i = 0; i < more.size(); i += more.size() / 8 + 1) { auto q = grid.GetAll().GetPlace(more[i]); std::printf("(%d %d %d) ", q[0], q[1], q[2]); }
            std::printf("more %zu less %zu of %d %d %d\n", more.size(), less.size(), grid.GetAll().last[0], grid.GetAll().last[1], grid.GetAll().last[2]);
        }
        std::printf("cut %d: old %.2f ms, %zu blocks; new %.2f ms, %zu blocks\n", isCut, best[0], found[0], best[1], found[1]);
    }
}
