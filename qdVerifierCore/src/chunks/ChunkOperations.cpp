#include "qdVerifierCore/src/chunks/ChunkOperations.h"

#include "foundation/ParallelFor.h"
#include "foundation/qdException.h"
#include "qdVerifierCore/src/chunks/qdvChunkDetection.h"
#include "qdVerifierCore/src/chunks/qdvMaterialBoard.h"
#include "qdVerifierCore/src/nails/ToNewZ.h"
#include "qdVerifierCore/src/triangulation/qdvTriangulator.h"
#include "qdVerifierCore/src/workpiece/MeshBoolean.h"
#include "qdVerifierCore/src/workpiece/VisitWorkpiece.h"

#include <algorithm>
#include <cmath>
#include <mutex>
#include <ranges>

namespace Verifier
{
namespace
{
using AlignedBox = geom::TAlignedBox3<float>;
using Point = cadcam::qdTPoint3d<float>;

/// What was taken out of the stock, in the frame of the nails.
struct Removed
{
    struct Longest
    {
        float length;
        Point middle;
    };

    std::map<std::int32_t, Longest> chunks; ///< with the longest of the intervals
    AlignedBox box;

    void Add(std::int32_t id, const AlignedBox& interval)
    {
        Add(id, Longest{interval.max.z - interval.min.z, interval.GetCenter()});
        box.Extend(interval);
    }
    void Add(const Removed& other)
    {
        for (const auto& [id, longest] : other.chunks)
            Add(id, longest);
        box.Extend(other.box);
    }

private:
    void Add(std::int32_t id, const Longest& interval)
    {
        const auto [found, isNew] = chunks.emplace(id, interval);
        if (!isNew && interval.length > found->second.length)
            found->second = interval;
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
            const float x = field.GetAxisX().GetCoordinate(i);
            const float y = field.GetAxisY().GetCoordinate(j);
            removed.Add(id, {{x, y, field.GetBase()}, {x, y, field.GetBase() + field.GetHeight(nail)}});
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
    const float x = surface.GetFirstAxis().GetCoordinate(i);
    const float y = surface.GetSecondAxis().GetCoordinate(j);
    std::size_t count = 0;
    for (std::size_t entry = 0; entry + 1 < nail.size(); entry += 2)
        if (isSelected(nail[entry].data.chunkId))
        {
            ++count;
            removed.Add(nail[entry].data.chunkId, {{x, y, nail[entry].height}, {x, y, nail[entry + 1].height}});
        }
    if (count == 0)
        return;
    if (count == nail.size() / 2)
    {
        surface.ClearNail(index);
        return;
    }
    qdvNail& changed = surface.GetNailForChange(index);
    for (auto entry = changed.begin(); entry != changed.end();)
        if (isSelected(entry->data.chunkId))
            changed.erase(entry, entry + 2);
        else
            entry += 2;
}

template <class IsSelected>
Removed RemoveFromBoard(qdvListSurface& surface, const IsSelected& isSelected)
{
    Removed all;
    std::mutex mutex;
    misc::ParallelFor(surface.GetSecondAxis().count,
        [&](std::int32_t j)
        {
            Removed removed;
            for (std::int32_t i = 0; i < surface.GetFirstAxis().count; ++i)
                RemoveFromNail(surface, i, j, isSelected, removed);
            const std::lock_guard lock(mutex);
            all.Add(removed);
        });
    if (!all.box.IsValid())
        return all;
    all.box = surface.ToStock(all.box);
    for (auto& [id, longest] : all.chunks)
        longest.middle = surface.ToStock(AlignedBox{longest.middle, longest.middle}).min;
    return all;
}

/// Whether the material of a nail reaches a ball.
bool IsWithin(const qdvMaterialBoard::Interval& interval, float height, float squaredDistanceOfNail, float radius)
{
    const float gap = std::max({0.0f, interval.low - height, height - interval.high});
    return squaredDistanceOfNail + gap * gap <= radius * radius;
}

/// Calls `use` with all stretches of material that reach a ball.
template <class Use>
void ForMaterialAt(const qdvMaterialBoard& board, const Point& position, float distance, const Use& use)
{
    const auto [x, y, height] = util::ToNewZ(board.direction, position);
    for (std::int32_t j = board.nails.y0; j < board.nails.y1; ++j)
        for (std::int32_t i = board.nails.x0; i < board.nails.x1; ++i)
        {
            const float dx = board.firstAxis.GetCoordinate(i) - x;
            const float dy = board.secondAxis.GetCoordinate(j) - y;
            for (const qdvMaterialBoard::Interval& interval : board.GetIntervals(i, j))
                if (IsWithin(interval, height, dx * dx + dy * dy, distance))
                    use(interval);
        }
}

/// The same for stretches that pass the ball while the stock turns about an axis.
template <class Use>
void ForMaterialPassing(
    const qdvMaterialBoard& board, std::uint32_t axis, const Point& position, float distance, const Use& use)
{
    const auto getRadius = [axis](const Point& place)
    { return std::hypot(place[(axis + 1) % 3], place[(axis + 2) % 3]); };
    const float along = position[axis];
    const float radius = getRadius(position);
    for (std::int32_t j = board.nails.y0; j < board.nails.y1; ++j)
        for (std::int32_t i = board.nails.x0; i < board.nails.x1; ++i)
            for (const qdvMaterialBoard::Interval& interval : board.GetIntervals(i, j))
            {
                const auto getPlace = [&](float height)
                {
                    return util::FromNewZ(board.direction,
                        Point{board.firstAxis.GetCoordinate(i), board.secondAxis.GetCoordinate(j), height});
                };
                const Point low = getPlace(interval.low);
                const Point high = getPlace(interval.high);
                const Point nearest =
                    board.direction == axis ? low : getPlace(std::clamp(0.0f, interval.low, interval.high));
                const float gapAlong = std::max({0.0f, low[axis] - along, along - high[axis]});
                const float gapAcross =
                    std::max({0.0f, getRadius(nearest) - radius, radius - std::max(getRadius(low), getRadius(high))});
                if (std::hypot(gapAlong, gapAcross) <= distance)
                    use(interval);
            }
}

std::int32_t FindNearestLine(const qdvMaterialBoard::Scaling& axis, float coordinate)
{
    return static_cast<std::int32_t>(std::lround((coordinate - axis.start) / axis.spacing));
}

/// Of the material in the middle of an interval.
std::int32_t FindChunkId(std::span<const qdvMaterialBoard::Interval> known, const qdvMaterialBoard::Interval& interval)
{
    const float middle = (interval.low + interval.high) / 2;
    const auto found =
        std::ranges::find_if(known, [middle](const auto& each) { return each.low <= middle && middle <= each.high; });
    return found == known.end() ? qdvVertexData::kNone : found->chunkId;
}

/// Whether one of the nearest nails has material at a place. What is thinner than their distance may be known to those
/// of one direction only.
bool HasMaterial(const std::vector<qdvMaterialBoard>& boards, const Point& place)
{
    return std::ranges::any_of(boards,
        [&](const qdvMaterialBoard& board)
        {
            const Point own = util::ToNewZ(board.direction, place);
            return std::ranges::any_of(
                board.GetIntervals(FindNearestLine(board.firstAxis, own.x), FindNearestLine(board.secondAxis, own.y)),
                [&](const auto& interval) { return interval.low <= own.z && own.z <= interval.high; });
        });
}

/// Most of each chunk must be in the whole stock, too, as far as its nails tell.
std::set<std::int32_t> FindMissingChunks(qdvWorkpiece& part, qdvWorkpiece& whole)
{
    qdvChunkDetection().Update(part, qdvChunkDetection::Numbering::Renew);
    const qdvWorkpiece::Box& space = part.GetStockBox();
    const std::vector<qdvMaterialBoard> wholeBoards = ReadMaterial(whole, {space.GetMinimum(), space.GetMaximum()});

    std::map<std::int32_t, float> balance; // the length that is there, less the one that is missing
    for (const qdvMaterialBoard& board : ReadMaterial(part))
        for (std::int32_t j = board.nails.y0; j < board.nails.y1; ++j)
            for (std::int32_t i = board.nails.x0; i < board.nails.x1; ++i)
                for (const qdvMaterialBoard::Interval& interval : board.GetIntervals(i, j))
                {
                    const Point middle{board.firstAxis.GetCoordinate(i), board.secondAxis.GetCoordinate(j),
                        (interval.low + interval.high) / 2};
                    const bool isThere = HasMaterial(wholeBoards, util::FromNewZ(board.direction, middle));
                    balance[interval.chunkId] += (isThere ? 1 : -1) * (interval.high - interval.low);
                }

    std::set<std::int32_t> missing;
    for (const auto& [id, length] : balance)
        if (length < 0)
            missing.insert(id);
    return missing;
}
} // namespace

std::map<std::int32_t, Point> RemoveChunks(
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
    std::map<std::int32_t, Point> places;
    for (const auto& [id, longest] : removed.chunks)
        if (id != qdvVertexData::kNone)
            places.emplace(id, longest.middle);
    return places;
}

void CopyChunkIds(qdvWorkpiece& source, qdvWorkpiece& target)
{
    const std::vector<qdvMaterialBoard> before = ReadMaterial(source);
    std::vector<qdvMaterialBoard> boards = ReadMaterial(target);
    for (qdvMaterialBoard& board : boards)
    {
        const auto same = std::ranges::find(before, board.direction, &qdvMaterialBoard::direction);
        if (same == before.end())
            continue;
        for (std::int32_t j = board.nails.y0; j < board.nails.y1; ++j)
            for (std::int32_t i = board.nails.x0; i < board.nails.x1; ++i)
            {
                const auto known =
                    same->GetIntervals(FindNearestLine(same->firstAxis, board.firstAxis.GetCoordinate(i)),
                        FindNearestLine(same->secondAxis, board.secondAxis.GetCoordinate(j)));
                const std::size_t place = board.GetPlace(i, j);
                for (std::uint32_t k = board.firstIntervals[place]; k < board.firstIntervals[place + 1]; ++k)
                    board.intervals[k].chunkId = FindChunkId(known, board.intervals[k]);
            }
    }
    WriteChunkIds(target, boards);
}

bool HaveSameGrid(const qdvExtFieldWorkpiece& a, const qdvExtFieldWorkpiece& b)
{
    return std::ranges::equal(a.GetSurfaces(), b.GetSurfaces(),
        [](const qdvListSurface& surface, const qdvListSurface& other)
        {
            return surface.GetFirstAxis() == other.GetFirstAxis() && surface.GetSecondAxis() == other.GetSecondAxis() &&
                   surface.GetBase() == other.GetBase();
        });
}

void AddMaterial(qdvExtFieldWorkpiece& workpiece, const qdvExtFieldWorkpiece& source)
{
    if (!HaveSameGrid(workpiece, source))
        misc::ThrowException("Chunk Moving: Nailtransfer requires the size of nail-fields to match");
    workpiece.FlushChanges();
    for (std::size_t i = 0; i < workpiece.GetSurfaces().size(); ++i)
        workpiece.GetSurfaces()[i].Unite(source.GetSurfaces()[i].GetNails());
    workpiece.MarkChangedInBox(workpiece.GetStockBox());
    workpiece.FlushChanges();
}

bool IsPlace(const Point& position)
{
    return std::isfinite(position.x) && std::isfinite(position.y) && std::isfinite(position.z);
}

std::set<std::int32_t> FindChunksAt(qdvWorkpiece& workpiece, const std::vector<Point>& positions, float distance)
{
    std::set<std::int32_t> ids;
    const auto use = [&ids](const qdvMaterialBoard::Interval& interval) { ids.insert(interval.chunkId); };
    const auto* const stock = dynamic_cast<const qdvExtFieldWorkpiece*>(&workpiece);
    if (stock && stock->GetSpindleState().IsOn())
    {
        for (const qdvMaterialBoard& board : ReadMaterial(workpiece))
            for (const Point& position : positions | std::views::filter(IsPlace))
                ForMaterialPassing(board, stock->GetSpindleState().GetTurningAxis(), position, distance, use);
    }
    else
    {
        const Point reach{distance, distance, distance};
        for (const Point& position : positions | std::views::filter(IsPlace))
            for (const qdvMaterialBoard& board : ReadMaterial(workpiece, {position - reach, position + reach}))
                ForMaterialAt(board, position, distance, use);
    }
    ids.erase(qdvVertexData::kNone);
    return ids;
}

void RemoveMissingChunks(qdvWorkpiece& part, qdvWorkpiece& whole)
{
    if (const std::set<std::int32_t> missing = FindMissingChunks(part, whole); !missing.empty())
        RemoveChunks(part, missing, ChunkSelection::These);
}

bool BreakOffChunks(qdvExtFieldWorkpiece& part, qdvExtFieldWorkpiece& whole, qdvExtFieldWorkpiece& coarsePart)
{
    constexpr float kSkin = 0.1f; // of what has gone; so much the mesh may take or leave
    RemoveChunks(coarsePart, FindMissingChunks(coarsePart, whole), ChunkSelection::AllOthers);
    if (!coarsePart.GetMaterialBox().IsInitialized())
    {
        RemoveMissingChunks(part, whole);
        return false;
    }
    const auto ifLoose = part.Clone();
    RemoveMissingChunks(*ifLoose, whole);
    CombineWithMesh(part, *qdvTriangulator::Create(coarsePart)->CreateMesh(), MeshBoolean::Subtract);
    RemoveMissingChunks(part, whole); // the mesh may leave some skin
    return std::abs(ifLoose->GetMaterialVolume() - part.GetMaterialVolume()) > kSkin * coarsePart.GetMaterialVolume();
}
} // namespace Verifier
