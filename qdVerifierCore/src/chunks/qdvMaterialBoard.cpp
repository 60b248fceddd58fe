#include "qdVerifierCore/src/chunks/qdvMaterialBoard.h"

#include "foundation/ParallelFor.h"
#include "qdVerifierCore/src/nails/ToNewZ.h"
#include "qdVerifierCore/src/workpiece/VisitWorkpiece.h"

#include <map>

namespace Verifier
{
namespace
{
using AlignedBox = geom::TAlignedBox3<float>;
using Interval = qdvMaterialBoard::Interval;

/// Asks first how many intervals every nail has, and then for the intervals themselves.
template <class CountIntervals, class ReadIntervals>
void ReadNails(qdvMaterialBoard& board, const CountIntervals& countIntervals, const ReadIntervals& readIntervals)
{
    const qdvNailRect& nails = board.nails;
    std::uint32_t count = 0;
    board.firstIntervals.push_back(0);
    if (!nails.IsEmpty())
        board.firstIntervals.reserve(board.GetPlace(nails.x0, nails.y1) + 1);
    for (std::int32_t j = nails.y0; j < nails.y1; ++j)
        for (std::int32_t i = nails.x0; i < nails.x1; ++i)
            board.firstIntervals.push_back(count += static_cast<std::uint32_t>(countIntervals(i, j)));
    board.intervals.resize(count);
    misc::ParallelFor(nails.y1 - nails.y0,
        [&](std::int32_t row)
        {
            const std::int32_t j = nails.y0 + row;
            for (std::int32_t i = nails.x0; i < nails.x1; ++i)
                readIntervals(i, j, board.intervals.data() + board.firstIntervals[board.GetPlace(i, j)]);
        });
}

qdvNailRect FindNails(
    const qdvMaterialBoard::Scaling& firstAxis, const qdvMaterialBoard::Scaling& secondAxis, const AlignedBox& box)
{
    return qdvNailGroupLayout(firstAxis, secondAxis, {}, 1).FindNails(box);
}

qdvMaterialBoard Read(const qdvHeightField2d& field, const AlignedBox& box)
{
    qdvMaterialBoard board{
        2, field.GetAxisX(), field.GetAxisY(), FindNails(field.GetAxisX(), field.GetAxisY(), box), {}, {}};
    ReadNails(
        board, [&](std::int32_t i, std::int32_t j) { return field.IsFilled(field.GetIndex(i, j)) ? 1 : 0; },
        [&](std::int32_t i, std::int32_t j, Interval* interval)
        {
            const std::size_t nail = field.GetIndex(i, j);
            if (field.IsFilled(nail))
                *interval = {field.GetBase(), field.GetBase() + field.GetHeight(nail), field.GetChunkId(nail)};
        });
    return board;
}

qdvMaterialBoard Read(const qdvListSurface& surface, const AlignedBox& box)
{
    qdvMaterialBoard board{surface.GetDirection(), surface.GetFirstAxis(), surface.GetSecondAxis(),
        FindNails(surface.GetFirstAxis(), surface.GetSecondAxis(), util::ToNewZ(surface.GetDirection(), box)), {}, {}};
    ReadNails(
        board, [&](std::int32_t i, std::int32_t j) { return surface.GetNail(i, j).size() / 2; },
        [&](std::int32_t i, std::int32_t j, Interval* interval)
        {
            const qdvNail& nail = surface.GetNail(i, j);
            for (std::size_t entry = 0; entry + 1 < nail.size(); entry += 2)
                *interval++ = {nail[entry].height + surface.GetBase(), nail[entry + 1].height + surface.GetBase(),
                    nail[entry].data.chunkId};
        });
    return board;
}

void Write(qdvHeightField2d& field, const qdvMaterialBoard& board)
{
    for (std::int32_t j = board.nails.y0; j < board.nails.y1; ++j)
        for (std::int32_t i = board.nails.x0; i < board.nails.x1; ++i)
            for (const Interval& interval : board.GetIntervals(i, j))
                field.SetChunkId(field.GetIndex(i, j), interval.chunkId);
}

void SetChunkIds(qdvNail& nail, std::span<const Interval> intervals)
{
    for (std::size_t i = 0; i < intervals.size(); ++i)
        nail[2 * i].data.chunkId = nail[2 * i + 1].data.chunkId = intervals[i].chunkId;
}

bool HasChunkIds(const qdvNail& nail, std::span<const Interval> intervals)
{
    for (std::size_t i = 0; i < intervals.size(); ++i)
        if (nail[2 * i].data.chunkId != intervals[i].chunkId || nail[2 * i + 1].data.chunkId != intervals[i].chunkId)
            return false;
    return true;
}

/// Uncut nails all show the same points, which take the chunk of most of them; only the others need points of their
/// own.
void WriteToFullNail(qdvListSurface& surface, const qdvMaterialBoard& board)
{
    std::map<std::int32_t, std::size_t> nailCounts;
    std::span<const Interval> mostUsed;
    std::size_t mostNails = 0;
    for (std::int32_t j = board.nails.y0; j < board.nails.y1; ++j)
        for (std::int32_t i = board.nails.x0; i < board.nails.x1; ++i)
        {
            const auto intervals = board.GetIntervals(i, j);
            if (intervals.empty() || !surface.GetNail(i, j).IsView())
                continue;
            const std::size_t count = ++nailCounts[intervals.front().chunkId];
            if (count <= mostNails)
                continue;
            mostNails = count;
            mostUsed = intervals;
        }
    SetChunkIds(surface.GetFullNail(), mostUsed);
}

void Write(qdvListSurface& surface, const qdvMaterialBoard& board)
{
    WriteToFullNail(surface, board);
    misc::ParallelFor(board.nails.y1 - board.nails.y0,
        [&](std::int32_t row)
        {
            const std::int32_t j = board.nails.y0 + row;
            for (std::int32_t i = board.nails.x0; i < board.nails.x1; ++i)
                if (!HasChunkIds(surface.GetNail(i, j), board.GetIntervals(i, j)))
                    SetChunkIds(surface.GetNailForMarks(surface.GetIndex(i, j)), board.GetIntervals(i, j));
        });
}
} // namespace

std::vector<qdvMaterialBoard> ReadMaterial(qdvWorkpiece& workpiece)
{
    constexpr float kFar = 1e30f;
    return ReadMaterial(workpiece, {{-kFar, -kFar, -kFar}, {kFar, kFar, kFar}});
}

std::vector<qdvMaterialBoard> ReadMaterial(qdvWorkpiece& workpiece, const AlignedBox& box)
{
    workpiece.FlushChanges();
    std::vector<qdvMaterialBoard> boards;
    VisitWorkpiece(
        workpiece, [&](const qdvFieldWorkpiece& stock) { boards.push_back(Read(stock.GetHeightField(), box)); },
        [&](const qdvExtFieldWorkpiece& stock)
        {
            for (const qdvListSurface& surface : stock.GetSurfaces())
                boards.push_back(Read(surface, box));
        });
    return boards;
}

void WriteChunkIds(qdvWorkpiece& workpiece, const std::vector<qdvMaterialBoard>& boards)
{
    VisitWorkpiece(
        workpiece, [&](qdvFieldWorkpiece& stock) { Write(stock.GetHeightField(), boards.front()); },
        [&](qdvExtFieldWorkpiece& stock)
        {
            for (std::size_t i = 0; i < boards.size(); ++i)
                Write(stock.GetSurfaces()[i], boards[i]);
        });
    workpiece.SetPieceMemory({}); // which knows the ids
}
} // namespace Verifier
