#include "qdVerifierCore/src/chunks/qdvMaterialBoard.h"

#include "qdVerifierCore/src/chunks/ForEachRow.h"
#include "qdVerifierCore/src/workpiece/VisitWorkpiece.h"

#include <algorithm>
#include <map>

namespace Verifier
{
namespace
{
using Interval = qdvMaterialBoard::Interval;

qdvMaterialBoard Read(const qdvHeightField2d& field, float tolerance)
{
    qdvMaterialBoard board{2, field.GetAxisX(), field.GetAxisY(), tolerance, true, {}, {}};
    board.firstIntervals.reserve(field.GetNailCount() + 1);
    board.intervals.reserve(field.GetNailCount());
    for (std::size_t nail = 0; nail < field.GetNailCount(); ++nail)
    {
        board.firstIntervals.push_back(static_cast<std::uint32_t>(board.intervals.size()));
        if (field.IsFilled(nail))
            board.intervals.push_back(
                {field.GetBase(), field.GetBase() + field.GetHeight(nail), field.GetChunkId(nail)});
    }
    board.firstIntervals.push_back(static_cast<std::uint32_t>(board.intervals.size()));
    return board;
}

qdvMaterialBoard Read(const qdvListSurface& surface)
{
    qdvMaterialBoard board{surface.GetDirection(), surface.GetFirstAxis(), surface.GetSecondAxis(),
        surface.GetNailTolerance(), false, {}, {}};
    board.firstIntervals.reserve(surface.GetNailCount() + 1);
    std::uint32_t count = 0;
    for (const qdvNail& nail : surface.GetNails())
    {
        board.firstIntervals.push_back(count);
        count += static_cast<std::uint32_t>(nail.size() / 2);
    }
    board.firstIntervals.push_back(count);

    board.intervals.resize(count);
    ForEachRow(surface.GetFirstAxis(), surface.GetSecondAxis(),
        [&](std::int32_t j)
        {
            for (std::int32_t i = 0; i < surface.GetFirstAxis().count; ++i)
            {
                const qdvNail& nail = surface.GetNail(i, j);
                Interval* interval = board.intervals.data() + board.firstIntervals[board.GetNailIndex(i, j)];
                for (std::size_t entry = 0; entry + 1 < nail.size(); entry += 2)
                    *interval++ = {nail[entry].height + surface.GetBase(), nail[entry + 1].height + surface.GetBase(),
                        nail[entry].data.chunkId};
            }
        });
    return board;
}

void Write(qdvHeightField2d& field, const qdvMaterialBoard& board)
{
    for (std::size_t nail = 0; nail < field.GetNailCount(); ++nail)
        for (const Interval& interval : board.GetIntervalsOfNail(nail))
            field.SetChunkId(nail, interval.chunkId);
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
    std::size_t mostUsed = 0;
    std::size_t mostNails = 0;
    for (std::size_t nail = 0; nail < surface.GetNailCount(); ++nail)
        if (surface.GetNail(nail).IsView() && !surface.GetNail(nail).empty())
            if (const std::size_t count = ++nailCounts[board.intervals[board.firstIntervals[nail]].chunkId];
                count > mostNails)
            {
                mostNails = count;
                mostUsed = nail;
            }
    if (mostNails > 0)
        SetChunkIds(surface.GetFullNail(), board.GetIntervalsOfNail(mostUsed));
}

void Write(qdvListSurface& surface, const qdvMaterialBoard& board)
{
    WriteToFullNail(surface, board);
    ForEachRow(surface.GetFirstAxis(), surface.GetSecondAxis(),
        [&](std::int32_t j)
        {
            for (std::int32_t i = 0; i < surface.GetFirstAxis().count; ++i)
                if (!HasChunkIds(surface.GetNail(i, j), board.GetIntervals(i, j)))
                    SetChunkIds(surface.GetNailForChange(surface.GetIndex(i, j)), board.GetIntervals(i, j));
        });
}
} // namespace

std::vector<qdvMaterialBoard> ReadMaterial(qdvWorkpiece& workpiece)
{
    workpiece.FlushChanges();
    std::vector<qdvMaterialBoard> boards;
    VisitWorkpiece(
        workpiece,
        [&](const qdvFieldWorkpiece& stock)
        { boards.push_back(Read(stock.GetHeightField(), stock.GetNailTolerance())); },
        [&](const qdvExtFieldWorkpiece& stock)
        {
            for (const qdvListSurface& surface : stock.GetSurfaces())
                boards.push_back(Read(surface));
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
}
} // namespace Verifier
