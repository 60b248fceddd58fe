#include "qdVerifierCore/src/chunks/ChunkOperations.h"

#include "qdVerifierCore/src/chunks/ForEachRow.h"
#include "qdVerifierCore/src/chunks/qdvMaterialBoard.h"
#include "qdVerifierCore/src/workpiece/VisitWorkpiece.h"

#include <algorithm>
#include <cmath>
#include <mutex>

namespace Verifier
{
namespace
{
using AlignedBox = geom::TAlignedBox3<float>;
using Point = cadcam::qdTPoint3d<float>;

/// What was taken out of the stock.
struct Removed
{
    std::set<std::int32_t> ids;
    AlignedBox box; ///< in the frame of the nails

    void Add(std::int32_t id, const Point& low, float high)
    {
        if (ids.empty() || !ids.contains(id))
            ids.insert(id);
        box.Extend(AlignedBox{low, {low.x, low.y, high}});
    }
    void Add(const Removed& other)
    {
        ids.insert(other.ids.begin(), other.ids.end());
        box.Extend(other.box);
    }
};

template <class IsSelected>
Removed RemoveFromField(qdvHeightField2d& field, const IsSelected& isSelected)
{
    Removed removed;
    for (std::int32_t j = 0; j < field.GetAxisY().count; ++j)
        for (std::int32_t i = 0; i < field.GetAxisX().count; ++i)
        {
            const std::size_t nail = field.GetIndex(i, j);
            const std::int32_t id = field.GetChunkId(nail);
            if (!field.IsFilled(nail) || !isSelected(id))
                continue;
            removed.Add(id, {field.GetAxisX().GetCoordinate(i), field.GetAxisY().GetCoordinate(j), field.GetBase()},
                field.GetBase() + field.GetHeight(nail));
            field.GetHeights()[nail] = 0;
            field.SetChunkId(nail, qdvVertexData::kNone);
        }
    return removed;
}

template <class IsSelected>
void RemoveFromNail(
    qdvListSurface& surface, std::int32_t i, std::int32_t j, const IsSelected& isSelected, Removed& removed)
{
    const std::size_t index = surface.GetIndex(i, j);
    const qdvNail& nail = surface.GetNail(index);
    std::size_t selected = 0;
    for (std::size_t entry = 0; entry + 1 < nail.size(); entry += 2)
        if (isSelected(nail[entry].data.chunkId))
        {
            ++selected;
            removed.Add(nail[entry].data.chunkId,
                {surface.GetFirstAxis().GetCoordinate(i), surface.GetSecondAxis().GetCoordinate(j), nail[entry].height},
                nail[entry + 1].height);
        }
    if (selected == 0)
        return;
    if (selected == nail.size() / 2)
    {
        surface.ClearNail(index);
        return;
    }
    qdvNail& changed = surface.GetNailForChange(index);
    for (auto entry = changed.begin(); entry != changed.end();)
        entry = isSelected(entry->data.chunkId) ? changed.erase(entry, entry + 2) : entry + 2;
}

template <class IsSelected>
Removed RemoveFromBoard(qdvListSurface& surface, const IsSelected& isSelected)
{
    Removed all;
    std::mutex mutex;
    ForEachRow(surface.GetFirstAxis(), surface.GetSecondAxis(),
        [&](std::int32_t j)
        {
            Removed removed;
            for (std::int32_t i = 0; i < surface.GetFirstAxis().count; ++i)
                RemoveFromNail(surface, i, j, isSelected, removed);
            const std::lock_guard lock(mutex);
            all.Add(removed);
        });
    if (all.box.IsValid())
        all.box = surface.ToStock(all.box);
    return all;
}

/// Whether the material of a nail reaches a ball.
bool IsWithin(const qdvMaterialBoard::Interval& interval, float height, float squaredDistanceOfNail, float radius)
{
    const float gap = std::max({0.0f, interval.low - height, height - interval.high});
    return squaredDistanceOfNail + gap * gap <= radius * radius;
}

struct Lines
{
    std::int32_t first;
    std::int32_t end;
};

Lines FindLines(const qdvMaterialBoard::Scaling& axis, float position, float distance)
{
    const double count = axis.count;
    const auto toLine = [&](double coordinate) // behind the last one for what isn't a number
    { return std::max(-1.0, std::min(count, (coordinate - axis.start) / axis.spacing)); };
    return {std::max(0, static_cast<std::int32_t>(std::floor(toLine(static_cast<double>(position) - distance)))),
        std::min(
            axis.count, static_cast<std::int32_t>(std::floor(toLine(static_cast<double>(position) + distance))) + 2)};
}

void AddChunksAt(const qdvMaterialBoard& board, const Point& position, float distance, std::set<std::int32_t>& ids)
{
    const float x = position[(board.direction + 1) % 3];
    const float y = position[(board.direction + 2) % 3];
    const Lines columns = FindLines(board.firstAxis, x, distance);
    const Lines rows = FindLines(board.secondAxis, y, distance);
    for (std::int32_t j = rows.first; j < rows.end; ++j)
        for (std::int32_t i = columns.first; i < columns.end; ++i)
        {
            const float dx = board.firstAxis.GetCoordinate(i) - x;
            const float dy = board.secondAxis.GetCoordinate(j) - y;
            for (const qdvMaterialBoard::Interval& interval : board.GetIntervals(i, j))
                if (IsWithin(interval, position[board.direction], dx * dx + dy * dy, distance))
                    ids.insert(interval.chunkId);
        }
}
} // namespace

std::set<std::int32_t> RemoveChunks(
    qdvWorkpiece& workpiece, const std::set<std::int32_t>& ids, ChunkSelection selection)
{
    const auto isSelected = [&](std::int32_t id) { return ids.contains(id) == (selection == ChunkSelection::These); };
    workpiece.FlushChanges();
    Removed removed;
    VisitWorkpiece(
        workpiece, [&](qdvFieldWorkpiece& stock) { removed = RemoveFromField(stock.GetHeightField(), isSelected); },
        [&](qdvExtFieldWorkpiece& stock)
        {
            for (qdvListSurface& surface : stock.GetSurfaces())
                removed.Add(RemoveFromBoard(surface, isSelected));
        });
    if (removed.box.IsValid())
    {
        qdvWorkpiece::Box box(removed.box.min, removed.box.max);
        const float margin = workpiece.GetPrecision(); // surely holds the outermost nails
        box.Inflate(margin, margin, margin);
        workpiece.MarkChangedInBox(box);
        workpiece.FlushChanges();
    }
    removed.ids.erase(qdvVertexData::kNone);
    return removed.ids;
}

std::set<std::int32_t> FindChunksAt(qdvWorkpiece& workpiece, const std::vector<Point>& positions, float distance)
{
    std::set<std::int32_t> ids;
    for (const qdvMaterialBoard& board : ReadMaterial(workpiece))
        for (const Point& position : positions)
            AddChunksAt(board, position, distance, ids);
    ids.erase(qdvVertexData::kNone);
    return ids;
}
} // namespace Verifier
