/*
 * Removes, finds, measures and compares the chunks of a stock, whose ids stand on the points of
 * its nails, and carries ids or material over to another stock. The searches read the material
 * into qdvMaterialBoard copies and decide on these; RemoveChunks and CopyChunkIds then bring the
 * decision back to the nails. FindAllChunks renumbers a part, so material must be read after it,
 * and ids found earlier no longer fit. Whoever changes material here also marks the changed box,
 * and memories that no longer fit are dropped.
 */
#include "qdVerifierCore/src/chunks/ChunkOperations.h"

#include "foundation/ParallelFor.h"
#include "foundation/qdException.h"
#include "foundation/qdvDsu.h"
#include "qdVerifierCore/src/chunks/qdvChunkDetection.h"
#include "qdVerifierCore/src/chunks/qdvMaterialBoard.h"
#include "qdVerifierCore/src/nails/GridRows.h"
#include "qdVerifierCore/src/nails/ToNewZ.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"
#include "qdverifiermath/IsFinite.h"
#include "qdverifiermath/Range.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <mutex>
#include <numbers>
#include <ranges>
#include <tuple>
#include <utility>

namespace Verifier
{
namespace
{
using AlignedBox = geom::TAlignedBox3<float>;
using Point = cadcam::qdTPoint3d<float>;

/// Returns the box of what it takes.
template <class IsSelected>
AlignedBox RemoveFromBoard(qdvBoard& board, const IsSelected& isSelected)
{
    AlignedBox all;
    std::mutex mutex;
    // Done once, before several threads work on the rows.
    board.PrepareForMarks();
    const auto removeFromRow = [&](std::int32_t j)
    {
        // Each row gathers a box of its own and takes the lock once, at its end, so the threads
        // seldom wait for each other.
        AlignedBox removed;
        qdvBoard::Room room;
        for (std::int32_t i = 0; i < board.GetFirstAxis().count; ++i)
        {
            const std::size_t nail = board.GetIndex(i, j);
            const float x = board.GetFirstAxis().GetCoordinate(i);
            const float y = board.GetSecondAxis().GetCoordinate(j);
            // Goes from the top down, so that taking out a pair leaves the indices of those still
            // to come as they are: with six points, the pairs begin at 4, 2 and 0. An empty nail
            // never enters the loop, where end - 2 would wrap around.
            for (std::size_t end = board.ReadNail(nail, room).size(); end > 1; end -= 2)
            {
                // Read anew for each pair, because a removal may have changed the nail.
                const qdvBoard::Points points = board.ReadNail(nail, room);
                if (!isSelected(points[end - 2].data.chunkId))
                    continue;
                removed.Extend({{x, y, points[end - 2].height}, {x, y, points[end - 1].height}});
                board.RemoveMaterial(nail, end - 2);
            }
        }
        const std::lock_guard lock(mutex);
        all.Extend(removed);
    };
    // A reference takes no memory, which might run out when other boards have already lost their material.
    misc::ParallelFor(board.GetSecondAxis().count, std::ref(removeFromRow));
    // The box was gathered in the board's own axes. An empty one goes back as it is and tells
    // RemoveChunks that nothing was taken.
    return all.IsValid() ? board.ToStock(all) : all;
}

/// Calls `use(interval, x, y)` with all material of a board, and where its nail stands there.
template <class Use>
void ForMaterial(const qdvMaterialBoard& board, const Use& use)
{
    // Rows come first, then nails, then intervals, with x1 and y1 excluded. BreakOffChunks counts
    // on this order.
    for (std::int32_t j = board.nails.y0; j < board.nails.y1; ++j)
        for (std::int32_t i = board.nails.x0; i < board.nails.x1; ++i)
            for (const qdvMaterialBoard::Interval& interval : board.GetIntervals(i, j))
                use(interval, board.firstAxis.GetCoordinate(i), board.secondAxis.GetCoordinate(j));
}

/// Calls `use(interval, middle)` with all material of some boards.
template <class Use>
void ForMiddles(const std::vector<qdvMaterialBoard>& boards, const Use& use)
{
    for (const qdvMaterialBoard& board : boards)
        ForMaterial(board,
            [&](const qdvMaterialBoard::Interval& interval, float x, float y) {
                use(interval, util::FromNewZ(board.direction, Point{x, y, (interval.low + interval.high) / 2}));
            });
}

/// The chunk that a place lies in, or else the nearest one, and all others within the distance.
std::set<std::int32_t> FindStandingChunks(qdvWorkpiece& workpiece, const Point& position, float distance)
{
    constexpr float kNearestNail = 1.1f; // within that many nail distances of any place there is one
    const float reach = kNearestNail * workpiece.GetPrecision();
    // The box must hold the nearest nail even if the distance is smaller, such as 0.
    const float most = std::max(reach, distance);
    std::set<std::int32_t> ids;
    // Compared field by field: material that covers the height beats any that begins above or ends
    // below it, then the shorter way wins, then the lower id. With a precision of 1, a nail 0.9
    // aside that covers the height (false, 0.81) beats an end 0.2 above the place (true, 0.04).
    // The start value remains if nothing better lies within reach.
    std::tuple nearest(true, reach * reach, qdvVertexData::kNone);
    for (const qdvMaterialBoard& board :
        ReadMaterial(workpiece, {position - Point{most, most, most}, position + Point{most, most, most}}))
        ForMaterial(board,
            [&, place = util::ToNewZ(board.direction, position)](
                const qdvMaterialBoard::Interval& interval, float x, float y)
            {
                const float gap = std::max({0.0f, interval.low - place.z, place.z - interval.high});
                const Point way{x - place.x, y - place.y, gap};
                const float squaredDistance = Dot(way, way);
                if (squaredDistance <= distance * distance)
                    ids.insert(interval.chunkId);
                if (squaredDistance <= reach * reach)
                    nearest = std::min(nearest, {gap > 0, squaredDistance, interval.chunkId});
            });
    // The nearest chunk counts even beyond the distance. kNone may come from here or from material
    // without a chunk, and goes out again.
    ids.insert(std::get<std::int32_t>(nearest));
    ids.erase(qdvVertexData::kNone);
    return ids;
}

/// What a stretch of material sweeps while the stock turns, in the half plane beside its axis.
struct Ring
{
    Range<float> along;
    Range<float> radii;
};

/// Calls `use(interval, ring)` with all material of a board.
template <class Use>
void ForRings(const qdvMaterialBoard& board, std::uint32_t axis, const Use& use)
{
    // The turning axis is taken to run through the origin, so the other two coordinates give the
    // radius.
    const auto getRadius = [axis](const Point& place)
    { return std::hypot(place[(axis + 1) % 3], place[(axis + 2) % 3]); };
    ForMaterial(board,
        [&](const qdvMaterialBoard::Interval& interval, float x, float y)
        {
            const auto getPlace = [&](float height) { return util::FromNewZ(board.direction, Point{x, y, height}); };
            const Point low = getPlace(interval.low);
            const Point high = getPlace(interval.high);
            // A nail along the axis has one radius everywhere. Others come closest at height 0 or,
            // if their material doesn't reach it, at the end next to it. On a nail 4 beside the
            // axis, material from -3 to 5 has radii from 4 to hypot(5, 4), about 6.4; from 2 to 5
            // they begin at hypot(2, 4), about 4.5.
            const Point nearest =
                board.direction == axis ? low : getPlace(std::clamp(0.0f, interval.low, interval.high));
            use(interval,
                Ring{{low[axis], high[axis]}, {getRadius(nearest), std::max(getRadius(low), getRadius(high))}});
        });
}

float GetGap(const Range<float>& interval, float place)
{
    // At most one difference is positive, and none within the interval: for 2 to 5, place 7 gives
    // 2 and place 4 gives 0.
    return std::max({0.0f, interval.first - place, place - interval.last});
}

/// At a place, as the nearest nail has it; null when that has none there.
const qdvMaterialBoard::Interval* FindMaterial(const qdvMaterialBoard& board, const Point& place)
{
    const Point own = util::ToNewZ(board.direction, place);
    const auto nail = board.GetIntervals(SI::FindLine(board.firstAxis, own.x), SI::FindLine(board.secondAxis, own.y));
    const auto found =
        std::ranges::find_if(nail, [&](const auto& each) { return each.low <= own.z && own.z <= each.high; });
    // Points into the board's own intervals, so it must not outlive them.
    return found == nail.end() ? nullptr : &*found;
}

/// What is thinner than the distance of the nails may be known to those of one direction only.
bool HasMaterial(const std::vector<qdvMaterialBoard>& boards, const Point& place)
{
    return std::ranges::any_of(
        boards, [&](const qdvMaterialBoard& board) { return FindMaterial(board, place) != nullptr; });
}

/// Uncut nails all show the same points, which take the chunk of the first one; only those of other chunks need points
/// of their own.
void CopyChunkIds(const qdvMaterialBoard& source, qdvBoard& target)
{
    std::span<qdvSurfaceElement> shared = target.GetSharedPoints();
    qdvBoard::Room room;
    for (std::int32_t j = 0; j < target.GetSecondAxis().count; ++j)
        for (std::int32_t i = 0; i < target.GetFirstAxis().count; ++i)
        {
            const std::size_t nail = target.GetIndex(i, j);
            // The nail is read again for each pair, since SetChunkId may have given it points of
            // its own.
            for (std::size_t entry = 0; entry + 1 < target.ReadNail(nail, room).size(); entry += 2)
            {
                const qdvBoard::Points points = target.ReadNail(nail, room);
                // The middle decides for both ends, as it lies farthest from where the two stocks
                // may differ a little.
                const float middle = (points[entry].height + points[entry + 1].height) / 2;
                const auto* const material = FindMaterial(source, target.ToStock(i, j, middle));
                const std::int32_t id = material ? material->chunkId : qdvVertexData::kNone;
                // The first nail that shows the shared points writes its id to all of them. The
                // exchange leaves an empty span behind, so later nails fail this comparison and
                // can't overwrite the id.
                if (points.data() == shared.data())
                    for (qdvSurfaceElement& point : std::exchange(shared, {}))
                        point.data.chunkId = id;
                for (const std::size_t point : {entry, entry + 1})
                    if (target.ReadNail(nail, room)[point].data.chunkId != id)
                        target.SetChunkId(nail, point, id);
            }
        }
}

/// Also splinters, which stay.
void FindAllChunks(qdvWorkpiece& part)
{
    qdvChunkDetection().Update(part, qdvChunkDetection::Numbering::Renew, {}, qdvChunkDetection::Splinters::Stay);
}

/// Most of each chunk must be in the whole stock, too, as far as its nails tell. That may have lost splinters.
std::set<std::int32_t> FindMissingChunks(qdvWorkpiece& part, const std::vector<qdvMaterialBoard>& whole)
{
    // Renumbers the part, so the result speaks of the new ids and holds until the next
    // renumbering.
    FindAllChunks(part);
    std::map<std::int32_t, float> balance; // the length that is there, less the one that is missing
    // An interval counts with its full length for or against its chunk, and its middle alone
    // decides which. A chunk with 6 found and 4 not found ends at 2 and stays; one with 3 and 7
    // ends at -4 and is missing. A tie counts as missing, too.
    ForMiddles(ReadMaterial(part), [&](const qdvMaterialBoard::Interval& interval, const Point& middle)
        { balance[interval.chunkId] += (HasMaterial(whole, middle) ? 1 : -1) * (interval.high - interval.low); });
    std::set<std::int32_t> missing;
    for (const auto& [id, length] : balance)
        if (length <= 0)
            missing.insert(id);
    return missing;
}

/// That of all material at a place and half a nail's distance around it, if it is one.
std::int32_t FindChunkAround(const std::vector<qdvMaterialBoard>& boards, const Point& place)
{
    std::int32_t id = qdvVertexData::kNone;
    for (const qdvMaterialBoard& board : boards)
        for (int corner = 0; corner <= 8; ++corner)
        {
            // Numbers 0 to 7 are the corners of a cube, with one bit for each axis: 5 lies up in X
            // and Z and down in Y. Number 8 is the place itself.
            const float half = corner < 8 ? board.firstAxis.spacing / 2 : 0; // what is thin has none beside it
            const auto getWay = [&](int bit) { return (corner & bit) != 0 ? half : -half; };
            const auto* const material = FindMaterial(board, place + Point{getWay(1), getWay(2), getWay(4)});
            if (!material || material->chunkId == id)
                continue;
            // Two chunks around the place give the same answer as none. BreakOffChunks settles
            // such cases by the greater length.
            if (id != qdvVertexData::kNone)
                return qdvVertexData::kNone;
            id = material->chunkId;
        }
    return id;
}

/// Gives material the same number if it hangs together over neighbouring nails of the board.
void NumberPieces(qdvMaterialBoard& board)
{
    qdvDsu sets(board.intervals.size());
    // An interval's number is its index in board.intervals, which works because GetIntervals shows
    // that array and no copy of it.
    const auto getNumber = [&](const auto& interval)
    { return static_cast<std::uint32_t>(&*interval - board.intervals.data()); };
    const auto join = [&](const auto& nail, const auto& next)
    {
        // Walks up both nails at once and leaves behind whichever interval ends lower, so both
        // must be in ascending order. With 0 to 2 and 5 to 9 beside 1 to 6, first 0 to 2 meets 1
        // to 6, then 5 to 9 does, and all three become one piece. Touching is enough.
        for (auto a = nail.begin(), b = next.begin(); a != nail.end() && b != next.end(); a->high < b->high ? ++a : ++b)
            if (a->low <= b->high && b->low <= a->high)
                sets.Unite(getNumber(a), getNumber(b));
    };
    for (std::int32_t j = board.nails.y0; j < board.nails.y1; ++j)
        for (std::int32_t i = board.nails.x0; i < board.nails.x1; ++i)
        {
            // Looking ahead along both axes suffices, since the nails before this one have already
            // been compared with it.
            join(board.GetIntervals(i, j), board.GetIntervals(i + 1, j));
            join(board.GetIntervals(i, j), board.GetIntervals(i, j + 1));
        }
    // Overwrites the chunk ids. The new numbers are indices of one interval in each set; they have
    // gaps and mean nothing on another board.
    for (std::uint32_t i = 0; i < board.intervals.size(); ++i)
        board.intervals[i].chunkId = static_cast<std::int32_t>(sets.Find(i));
}

/// The space of a part without the outermost nails on those sides where the whole stock goes on.
AlignedBox FindInside(const qdvWorkpiece& part, const AlignedBox& wholeSpace)
{
    const float margin = part.GetPrecision();
    const AlignedBox space = part.GetSpace();
    AlignedBox inside = space.Grown(-margin);
    for (int axis = 0; axis < 3; ++axis)
    {
        // A side that lies within one margin of the whole stock's side is left open, as nothing
        // goes on there. With a whole from 0 to 100, a part from 20 to 100 and a precision of 1,
        // the inside begins at 21 and has no upper limit.
        if (space.min[axis] < wholeSpace.min[axis] + margin)
            inside.min[axis] = -AlignedBox::kFar;
        if (space.max[axis] > wholeSpace.max[axis] - margin)
            inside.max[axis] = AlignedBox::kFar;
    }
    return inside;
}

/// The chunks on a board of a part that the whole stock has, too, or that reach out of the part.
std::set<std::int32_t> FindKnownChunks(
    const qdvMaterialBoard& board, const std::vector<qdvMaterialBoard>& whole, const AlignedBox& inside)
{
    constexpr float kReach = 0.9f; // in distances of the finer nails, which may stand on both sides of a coarse one
    const auto findLines = [](const qdvMaterialBoard::Scaling& axis, float place) {
        // With nails at a distance of 1, one of the whole at 5.5 looks from 4.6 to 6.4, where 5
        // and 6 stand. One at 5 looks from 4.1 to 5.9 and meets 5 alone, while a reach of 1 would
        // touch 4 and 6 as well.
        return SI::FindLines(axis, {place - kReach * axis.spacing, place + kReach * axis.spacing});
    };
    std::set<std::int32_t> ids;
    // The whole must have a board of this direction, as the result of the search is used at once.
    ForMaterial(*std::ranges::find(whole, board.direction, &qdvMaterialBoard::direction),
        [&](const qdvMaterialBoard::Interval& interval, float x, float y)
        {
            const auto columns = findLines(board.firstAxis, x);
            const auto rows = findLines(board.secondAxis, y);
            // Heights must really overlap here; touching isn't enough, unlike in NumberPieces.
            for (std::int32_t j = rows.first; j <= rows.last; ++j)
                for (std::int32_t i = columns.first; i <= columns.last; ++i)
                    for (const auto& [low, high, id] : board.GetIntervals(i, j))
                        if (low < interval.high && interval.low < high)
                            ids.insert(id);
        });
    ForMaterial(board,
        [&](const qdvMaterialBoard::Interval& interval, float x, float y)
        {
            // One end outside is enough. The part can't tell how such material goes on, so it
            // counts as known and is kept.
            for (const float height : {interval.low, interval.high})
                if (!inside.Contains(util::FromNewZ(board.direction, Point{x, y, height})))
                    ids.insert(interval.chunkId);
        });
    return ids;
}
} // namespace

bool RemoveChunks(qdvWorkpiece& workpiece, const std::set<std::int32_t>& ids, ChunkSelection selection)
{
    // The comparison turns the test around for the other selection: with the ids {3}, These takes
    // chunk 3, and AllOthers takes everything else, even material without a chunk.
    const auto isSelected = [&](std::int32_t id) { return ids.contains(id) == (selection == ChunkSelection::These); };
    AlignedBox removed;
    for (qdvBoard* const board : workpiece.GetBoards())
        removed.Extend(RemoveFromBoard(*board, isSelected));
    // Without a removal the stock isn't marked as changed.
    if (!removed.IsValid())
        return false;
    workpiece.MarkChangedInBox(removed.Grown(workpiece.GetPrecision())); // surely holds the outermost nails
    return true;
}

void CopyChunkIds(qdvWorkpiece& source, qdvWorkpiece& target)
{
    const std::vector<qdvMaterialBoard> known = ReadMaterial(source);
    // The grids may differ, because ids are looked up by place and not by index. A board whose
    // direction the source lacks keeps its ids.
    for (qdvBoard* const board : target.GetBoards())
        if (const auto same = std::ranges::find(known, board->GetDirection(), &qdvMaterialBoard::direction);
            same != known.end())
            CopyChunkIds(*same, *board);
    target.SetPieceMemory({}); // which knows the ids
}

bool HaveSameGrid(const qdvExtFieldWorkpiece& a, const qdvExtFieldWorkpiece& b)
{
    // Also false if the numbers of surfaces differ, so AddMaterial can use one index for both
    // stocks.
    return std::ranges::equal(a.GetSurfaces(), b.GetSurfaces(),
        [](const qdvListSurface& surface, const qdvListSurface& other)
        {
            return surface.GetFirstAxis() == other.GetFirstAxis() && surface.GetSecondAxis() == other.GetSecondAxis() &&
                   surface.GetBase() == other.GetBase();
        });
}

void AddMaterial(qdvExtFieldWorkpiece& workpiece, const qdvExtFieldWorkpiece& source)
{
    // Checked before the first surface changes, so the exception leaves the workpiece as it was.
    if (!HaveSameGrid(workpiece, source))
        misc::ThrowException("Chunk Moving: Nailtransfer requires the size of nail-fields to match");
    for (std::size_t i = 0; i < workpiece.GetSurfaces().size(); ++i)
        workpiece.GetSurfaces()[i].Unite(source.GetSurfaces()[i].GetNails());
    workpiece.SetMoveMemory(nullptr); // tools may now stand in material where they have cut
    workpiece.MarkChangedInBox(workpiece.GetStockBox());
}

std::set<std::int32_t> FindChunksAt(qdvWorkpiece& workpiece, const std::vector<Point>& positions, float distance)
{
    std::set<std::int32_t> ids;
    const qdvTurningSpindleState& spindle = workpiece.GetSpindleState();
    const bool turns = spindle.IsOn();
    // Places with an infinite or undefined coordinate are skipped, as distances to them mean
    // nothing.
    for (const Point& position : positions | std::views::filter(cadcam::IsFinite<float>))
    {
        const std::set<std::int32_t> standing = FindStandingChunks(workpiece, position, distance);
        ids.insert(standing.begin(), standing.end());
        // The sweep of the turning stock counts only for places that found no standing material.
        if (!turns || !standing.empty())
            continue;
        const std::uint32_t axis = spindle.GetTurningAxis();
        const float radius = std::hypot(position[(axis + 1) % 3], position[(axis + 2) % 3]);
        for (const qdvMaterialBoard& board : ReadMaterial(workpiece))
            ForRings(board, axis,
                [&](const qdvMaterialBoard::Interval& interval, const Ring& ring)
                {
                    // This is the distance in the half plane. For a ring from 0 to 10 along the
                    // axis with radii from 2 to 5, a place at 13 with radius 9 is hypot(3, 4) = 5
                    // away. No nearest ring is taken beyond the distance, unlike with standing
                    // chunks.
                    if (std::hypot(GetGap(ring.along, position[axis]), GetGap(ring.radii, radius)) <= distance)
                        ids.insert(interval.chunkId);
                });
    }
    // The rings may have brought in material without a chunk.
    ids.erase(qdvVertexData::kNone);
    return ids;
}

double MeasureRing(qdvWorkpiece& stock, std::int32_t id)
{
    const std::uint32_t axis = stock.GetSpindleState().GetTurningAxis();
    AlignedBox swept;
    for (const qdvMaterialBoard& board : ReadMaterial(stock))
        ForRings(board, axis,
            [&](const qdvMaterialBoard::Interval& interval, const Ring& ring)
            {
                // The box stands for the half plane: X is the place along the axis, Y the radius,
                // and Z is unused.
                if (interval.chunkId == id)
                    swept.Extend({{ring.along.first, ring.radii.first, 0}, {ring.along.last, ring.radii.last, 0}});
            });
    // One hollow cylinder around all rings of the chunk, so steps and gaps between them count as
    // filled. From 0 to 10 with radii from 2 to 5 it is pi * (25 - 4) * 10, about 660. An id that
    // no nail has gives 0.
    const auto [low, high] = swept;
    return swept.IsValid() ? std::numbers::pi * (high.y * high.y - low.y * low.y) * (high.x - low.x) : 0;
}

void RemoveMissingChunks(qdvWorkpiece& part, const std::vector<qdvMaterialBoard>& whole)
{
    RemoveChunks(part, FindMissingChunks(part, whole), ChunkSelection::These);
}

bool BreakOffChunks(qdvWorkpiece& part, const std::vector<qdvMaterialBoard>& whole, qdvWorkpiece& coarsePart)
{
    constexpr float kLittle = 0.1f; // of what goes
    constexpr std::int32_t kGoes = 1;
    using Lengths = std::array<float, 2>; // that stay and go
    // Renumbers the coarse part, so its material may be read only afterwards; otherwise its ids
    // wouldn't fit those in the set.
    const std::set<std::int32_t> missing = FindMissingChunks(coarsePart, whole);
    const std::vector<qdvMaterialBoard> coarse = ReadMaterial(coarsePart);
    FindAllChunks(part);
    std::vector<qdvMaterialBoard> material = ReadMaterial(part);
    std::map<std::int32_t, Lengths> pieces;
    Lengths all{};
    std::vector<std::int32_t> fates;
    ForMiddles(material,
        [&](const qdvMaterialBoard::Interval& interval, const Point& middle)
        {
            // Each interval gets one fate: 0 to stay, 1 to go, or kNone if the coarse part gives
            // no clear answer. Lengths without a clear answer are left out of the sums.
            const std::int32_t id = FindChunkAround(coarse, middle);
            fates.push_back(id == qdvVertexData::kNone ? id : missing.contains(id));
            if (id != qdvVertexData::kNone)
                for (Lengths* const lengths : {&pieces[interval.chunkId], &all})
                    (*lengths)[fates.back()] += interval.high - interval.low;
        });
    // The fates were pushed in the order in which ForMiddles met the intervals, so this walk must
    // take the same one and move on once for each interval.
    auto fate = fates.begin();
    for (qdvMaterialBoard& board : material)
        for (qdvMaterialBoard::Interval& interval : board.intervals)
        {
            const auto piece = pieces.find(interval.chunkId);
            // An unclear interval follows the greater length of its fine piece, or of the whole
            // part if nothing in that piece is clear. With 8 that stay and 2 that go it stays, as
            // it does in a tie. The piece must be looked up first, because the next line replaces
            // its id by the fate.
            const auto& [stays, goes] = piece == pieces.end() ? all : piece->second;
            interval.chunkId = *fate == qdvVertexData::kNone ? goes > stays : *fate;
            ++fate;
        }
    for (qdvBoard* const board : part.GetBoards())
        CopyChunkIds(*std::ranges::find(material, board->GetDirection(), &qdvMaterialBoard::direction), *board);
    // The ids on the part are fates by now and no longer tell its chunks apart.
    RemoveChunks(part, {kGoes}, ChunkSelection::These);

    // The lesser length of each piece tells how much still hung on the other side. A piece with 8
    // that stay and 2 that go adds 2, one with 10 that all go adds 0. Then 12 go in all, the limit
    // is 1.2, and the result is true. If nothing goes, it is false.
    float held = 0;
    for (const auto& [piece, lengths] : pieces)
        held += std::min(lengths[0], lengths[1]);
    return held > kLittle * all[1];
}

void RemoveUnknownPieces(qdvWorkpiece& part, const std::vector<qdvMaterialBoard>& whole, const AlignedBox& wholeSpace)
{
    const AlignedBox inside = FindInside(part, wholeSpace);
    const auto hasOthers = [&](qdvMaterialBoard& board)
    {
        // Renumbers only the copy, so the part keeps its ids if the function returns early.
        NumberPieces(board);
        const std::set<std::int32_t> known = FindKnownChunks(board, whole, inside);
        return std::ranges::any_of(
            board.intervals, [&](const auto& interval) { return !known.contains(interval.chunkId); });
    };
    std::vector<qdvMaterialBoard> material = ReadMaterial(part);
    // Looks at each direction by itself. An unknown piece may still hang on a known one by nails
    // of another direction, which only the chunks can tell; so it leads to the full search and not
    // straight to a removal.
    if (std::ranges::none_of(material, hasOthers))
        return; // the search for chunks would take much longer
    FindAllChunks(part);
    std::set<std::int32_t> known;
    // Read afresh, as the first copy holds piece numbers instead of the new ids. A chunk that one
    // board knows is kept on all of them.
    for (const qdvMaterialBoard& board : ReadMaterial(part))
        known.merge(FindKnownChunks(board, whole, inside));
    RemoveChunks(part, known, ChunkSelection::AllOthers);
    part.SetPieceMemory({});
}
} // namespace Verifier
