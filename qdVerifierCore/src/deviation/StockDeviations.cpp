/*
 * Marks the points of the nails with their deviations and joins those beyond the thresholds into
 * regions. CalculateDeviations has to run first, since FindPoints reads its marks back; what the
 * marks can't show, the holes, FindPoints measures itself. FindRegions then works on the collected
 * points of each target. Boards are handled one after another and their rows in parallel.
 */
#include "qdVerifierCore/src/deviation/StockDeviations.h"

#include "foundation/ParallelFor.h"
#include "foundation/qdAbortedOperationException.h"
#include "foundation/qdPerformanceTimer.h"
#include "foundation/qdvProgressStepper.h"
#include "qdVerifierCore/src/nails/GridRows.h"
#include "qdVerifierCore/src/nails/qdvBoard.h"
#include "qdVerifierCore/src/state/qdvSimulationList.h"
#include "qdVerifierCore/src/tooltraces/qdvTool.h"
#include "qdVerifierCore/src/workpiece/qdvWorkpiece.h"
#include "qdVerifierUtil/src/log/LogLine.h"
#include "settings/qdDebugSettings.h"

#include <algorithm>
#include <bitset>
#include <ranges>
#include <tuple>

namespace Verifier::ge
{
namespace
{
using Point = cadcam::qdTPoint3d<float>;
using Report = VerifierUtil::GougeReport;
using Line = DistanceFunctor::Line;
using Crossings = DistanceFunctor::Crossings;

/// Where the nails of a row cross the targets.
void FindCrossings(const DistanceFunctor& distances, const qdvBoard& board, const qdvNailRect& nails, std::int32_t j,
    std::vector<Crossings>& crossings)
{
    std::vector<double> places;
    for (std::int32_t i = nails.x0; i < nails.x1; ++i)
        places.push_back(board.GetFirstAxis().GetCoordinate(i));
    // One query serves the whole row. Its result k belongs to nail nails.x0 + k, and the callers
    // index it that way.
    distances.GetSurface().FindCrossings(
        {static_cast<int>(board.GetDirection()), places, board.GetSecondAxis().GetCoordinate(j)}, crossings);
}

/// Calls `measure(place, line, data)` for what hasn't been measured yet.
template <class Measure>
void MeasureRow(const qdvWorkpiece& workpiece, const DistanceFunctor& distances, qdvBoard& board,
    const qdvNailRect& nails, std::int32_t j, const Measure& measure)
{
    // Each thread has its own buffer, so parallel rows don't disturb each other and the memory is
    // used again for the next row.
    thread_local std::vector<Crossings> crossings;
    FindCrossings(distances, board, nails, j, crossings);
    const int axis = static_cast<int>(board.GetDirection());
    const bool isField = !workpiece.IsExtendedModel(); // whose bottom isn't measured
    const bool measuresAgain = isField && qdDebugSettings::Get3xGEShowDebug();
    qdvBoard::Room room;
    for (std::int32_t i = nails.x0; i < nails.x1; ++i)
    {
        const std::size_t nail = board.GetIndex(i, j);
        const qdvBoard::Points points = board.ReadNail(nail, room);
        // `isField` counts as 0 or 1 here: of a nail with two points, a height field measures just
        // the second, an extended model both. A point that has a mark keeps it, unless the debug
        // display asks for a height field to be measured again.
        for (std::size_t point = isField; point < points.size(); ++point)
            if (qdvVertexData data = points[point].data; data.gougeExcess == qdvVertexData::kNone || measuresAgain)
            {
                const auto [distance, target] =
                    measure(board.ToStock(i, j, points[point].height), {axis, crossings[i - nails.x0]}, data);
                // `data` is a copy that serves to pack distance and target into one value; the
                // board gets the mark only by the next call.
                data.SetGougeExcess(distance, static_cast<std::uint32_t>(target));
                board.SetGougeExcess(nail, point, data.gougeExcess);
            }
    }
}

Deviation Measure(const qdvWorkpiece& workpiece, const DistanceFunctor& distances, bool hasZGouge, const Point& place,
    const Line& line, const Point& normal, const Point* toolAxis)
{
    // The normal and the tool axis matter only to extended models, the precision and the Z gouge
    // only to height fields.
    return workpiece.IsExtendedModel()
               ? distances.GetDistanceAt5x(place, line, normal, toolAxis)
               : distances.GetDistanceAt3x(place, line.crossings, workpiece.GetRequestedPrecision(), hasZGouge);
}

/// No number where it isn't known.
Deviation GetDeviation(const qdvVertexData& data)
{
    return {data.GetDeviation(), static_cast<std::int32_t>(data.GetDeviationTarget())};
}

/// Whether a place deviates too much. Deviations at the threshold are none yet; the margin raises it.
bool Deviates(const Deviation& deviation, const RegionOptions& options, float margin)
{
    // A target of -1 becomes a huge unsigned number, so this one check refuses it as well as an
    // index past the end.
    if (static_cast<std::size_t>(deviation.target) >= options.targets.size())
        return false;
    const VerifierUtil::TargetData& target = options.targets[deviation.target];
    // The stored distances don't have the offset taken off yet, so it is added to the threshold
    // instead. A margin of 0.001 turns an excess threshold of 0.1 into 0.101, and 0.1005 is no
    // excess; it turns a gouge threshold of -0.1 into -0.099, and -0.0995 is a gouge.
    const float threshold =
        (options.isGouge ? target.gougeThreshold : target.excessThreshold) + options.deviationOffset + margin;
    return options.isGouge ? deviation.distance < threshold : deviation.distance > threshold;
}

/// What took the material from a place on an upright nail. This one knows it unless it got empty before it was loaded.
qdvVertexData FindCut(const qdvWorkpiece& workpiece, const Point& place)
{
    qdvVertexData cut;
    for (const qdvBoard* const board : std::views::reverse(workpiece.GetBoards())) // upright nails come last
    {
        const Point there = board->ToBoard(place);
        // The place needn't lie on a nail of this board, so the nearest one answers for it. If no
        // board knows a move, the caller gets a cut without one.
        const std::int32_t i = SI::FindNearestLine(board->GetFirstAxis(), there.x);
        const std::int32_t j = SI::FindNearestLine(board->GetSecondAxis(), there.y);
        cut = board->GetCutOfWall(board->GetIndex(i, j), there.z);
        if (cut.HasMove())
            break;
    }
    return cut;
}

/// A tool that goes right through a target leaves no surface inside it. So this calls `use(low, high)` for what an
/// upright nail lacks of the targets between ends that don't tell. Inner surfaces, where bodies overlap, divide it:
/// no place on them deviates.
template <class IsTold, class Use>
void FindHoles(const qdvBoard& board, const qdvBoard::Points& nail, Crossings& targets,
    const DistanceFunctor& distances, const IsTold& isTold, const Use& use)
{
    std::ranges::sort(targets, std::greater<>(), &DistanceFunctor::Crossing::height);
    // Below its highest crossing a pulled-down target is solid, so the lower ones would only
    // divide the hole.
    if (distances.IsPulledDown() && !targets.empty())
        targets.resize(1);
    const auto getHeight = [&](std::size_t i) { return static_cast<float>(targets[i].height) - board.GetBase(); };
    std::bitset<qdvVertexData::kLastTarget + 1> around; // the bodies that the nail is in
    for (std::size_t top = 0; top < targets.size(); ++top)
    {
        // From the top down, each crossing enters or leaves a body. If body 0 reaches from 10 to 4
        // and body 1 from 6 to 2, the nail is in 0 down to 6, in both down to 4, in 1 down to 2,
        // and then in none. Without separate bodies all crossings flip the same bit. An owner
        // beyond the last bit would make `flip` throw.
        around.flip(distances.HasSeparateBodies() ? targets[top].owner : 0);
        if (around.none())
            continue;
        const float bottom = top + 1 < targets.size() ? getHeight(top + 1) : 0; // none if it is pulled down
        // The points of a nail alternate between lower and upper ends of material, so steps of two
        // go from gap to gap. Points at 2, 5, 8 and 9 leave gaps from 0 to 2, from 5 to 8, and
        // from 9 to the end of the nail. An empty nail is one single gap.
        for (std::size_t above = 0; above <= nail.size(); above += 2)
        {
            const qdvSurfaceElement* const floor = above > 0 ? &nail[above - 1] : nullptr;
            const qdvSurfaceElement* const roof = above < nail.size() ? &nail[above] : nullptr;
            const float low = std::max(bottom, floor ? floor->height : 0);
            const float high = std::min(getHeight(top), roof ? roof->height : board.GetLength());
            // What is left is the part of the gap inside the target: a gap from 5 to 8 in a target
            // from 3 to 7 gives 5 to 7. If a surface at either end of the gap deviates already, it
            // reports the gouge, and the hole would only repeat it.
            if (low < high && !(floor && isTold(floor->data)) && !(roof && isTold(roof->data)))
                use(low, high);
        }
    }
}

std::int32_t GetToolId(const qdvSimulationList& simulation, std::int32_t moveNumber)
{
    const qdvToolMove* const move = simulation.FindMoveOfNail(moveNumber);
    return move ? simulation.GetCustomToolId(move->GetParameters()) : -1;
}

/// Of a height field, those beside a cell; else also those that only touch it.
std::vector<Cell> GetNeighbors(bool isField)
{
    if (isField)
        return {{-1, 0, 0}, {0, -1, 0}, {1, 0, 0}, {0, 1, 0}};
    std::vector<Cell> neighbors;
    for (std::int32_t i : {-1, 0, 1})
        for (std::int32_t j : {-1, 0, 1})
            for (std::int32_t k : {-1, 0, 1})
                if (i != 0 || j != 0 || k != 0)
                    neighbors.push_back({i, j, k});
    return neighbors;
}
} // namespace

Deviation MeasurePoint(const qdvWorkpiece& workpiece, const DistanceFunctor& distances, bool hasZGouge,
    const Point& place, const Point& normal, const Point* toolAxis)
{
    constexpr int kUpright = 2;
    // The line below refers to these crossings and doesn't own them, so they have to live until
    // the measuring is done.
    Crossings crossings;
    distances.GetSurface().FindCrossings(cadcam::TriangleTree::ExactPoint(place), kUpright, crossings);
    return Measure(workpiece, distances, hasZGouge, place, {kUpright, crossings}, normal, toolAxis);
}

void CalculateDeviations(qdvWorkpiece& workpiece, const Space& part, const DistanceFunctor& distances,
    const qdvSimulationList& simulation, bool hasZGouge, qdKinetraVerifierProgressHandler* progressHandler)
{
    LogLine() << "CalculateDeviations...";
    const misc::qdPerformanceTimer timer;
    const auto measure = [&](const Point& place, const Line& line, const qdvVertexData& data)
    {
        const qdvToolMove* const move = simulation.FindMoveOfNail(data.GetMove());
        // The axis at the start of the move stands for the whole move. Without a move a null
        // pointer is passed on, not this empty point.
        const Point toolAxis = move ? move->GetTrace().GetStartPosition().GetAxis() : Point();
        return Measure(workpiece, distances, hasZGouge, place, line,
            util::FromNewZ(static_cast<std::uint32_t>(line.axis), data.normal), move ? &toolAxis : nullptr);
    };
    const auto findNails = [&](const qdvBoard& board) { return board.FindNails(board.ToBoard(part)); };
    // The rows of all boards are counted first, so that the progress runs once from start to end
    // and not once for each board.
    std::int32_t rowCount = 0;
    for (const qdvBoard* const board : workpiece.GetBoards())
        rowCount += findNails(*board).y1 - findNails(*board).y0;
    qdvProgressStepper progress(progressHandler, 1, rowCount);
    std::int32_t rowsDone = 0;
    for (qdvBoard* const board : workpiece.GetBoards())
    {
        const qdvNailRect nails = findNails(*board);
        board->PrepareForMarks();
        misc::ParallelFor(nails.y1 - nails.y0,
            [&](std::int32_t row)
            {
                // An abort lets the remaining rows return at once; the exception is thrown only
                // after the parallel loop. Marks set until then stay on the nails.
                if (progress.IsAborted())
                    return;
                MeasureRow(workpiece, distances, *board, nails, nails.y0 + row, measure);
                progress.Update(rowsDone + row);
            });
        if (progress.IsAborted())
            throw qdAbortedOperationException();
        // This changes only between boards, so the threads can read it freely.
        rowsDone += nails.y1 - nails.y0;
    }
    progress.Finish();
    LogLine() << "CalculateDeviations done in: " << timer.GetElapsed() << "sec.";
}

/// Gouges of a height field that no move made are none: the stock just began smaller than the target.
void FindPoints(const qdvWorkpiece& workpiece, const Space& part, const DistanceFunctor& distances, bool hasZGouge,
    const qdvSimulationList& simulation, const RegionOptions& options, DeviatingPoints& points)
{
    Space column = part; // whole nails tell of holes
    std::tie(column.min.z, column.max.z) = std::pair(-Space::kFar, Space::kFar);
    const auto isInPart = [&](const Point& place, bool isInHole) { return (isInHole ? column : part).Contains(place); };
    points.resize(options.targets.size());
    // Known points within the part are found anew below, and those outside stay, so a part can be
    // updated alone. Points in holes are dropped and added by the same column; with different
    // bounds some would be left over or come twice.
    for (std::vector<DeviatingPoint>& known : points)
        std::erase_if(known, [&](const DeviatingPoint& point) { return isInPart(point.place, point.isInHole); });
    const bool isField = !workpiece.IsExtendedModel();
    // At a precision of 0.1 the margin is 0.0001.
    const float margin = isField ? workpiece.GetRequestedPrecision() / 1000 : 0;
    for (const qdvBoard* const board : workpiece.GetBoards())
    {
        const std::uint32_t direction = board->GetDirection();
        const qdvBoard::Scaling& axis = workpiece.GetScaling()[direction];
        // Cells are as long along the nail as the grid is wide in that direction; an axis without
        // grid lines falls back to the precision.
        const float spacing = axis.count > 0 ? axis.spacing : workpiece.GetPrecision();
        const qdvNailRect nails = board->FindNails(board->ToBoard(part));
        // Each row collects into a list of its own, so the threads need no lock.
        std::vector<std::vector<std::pair<std::int32_t, DeviatingPoint>>> rows(std::max(0, nails.y1 - nails.y0));
        const auto findInRow = [&](std::int32_t row)
        {
            const std::int32_t j = nails.y0 + row;
            const auto add =
                [&](std::int32_t i, float height, const Deviation& deviation, const qdvVertexData& data, bool isInHole)
            {
                const Point place = board->ToStock(i, j, height);
                if (!isInPart(place, isInHole) || (isField && options.isGouge && !data.HasMove()))
                    return;
                Cell cell{j, i, 0};
                if (!isField)
                {
                    // This puts the points of boards with different directions into one common
                    // grid, where they can join. On an upright board i, j and the height give cell
                    // 0, 1 and 2; for direction 0 the height gives cell 0, and i and j give 1 and
                    // 2. A height of 0.7 at a spacing of 0.25 falls into cell 2.
                    cell[direction] = std::max(0, static_cast<std::int32_t>(height / spacing));
                    cell[(direction + 1) % 3] = i;
                    cell[(direction + 2) % 3] = j;
                }
                const std::int32_t move = data.GetMove();
                rows[row].push_back(
                    {deviation.target, {cell, deviation.distance, place, move, GetToolId(simulation, move), isInHole}});
            };
            const auto deviates = [&](const qdvVertexData& data)
            { return Deviates(GetDeviation(data), options, margin); };
            const auto mayDeviate = [&](float distance)
            {
                return std::ranges::any_of(std::views::iota(0, std::ssize(options.targets)),
                    [&](std::int32_t target) {
                        return Deviates({distance, target}, options, margin);
                    });
            };
            // Only upright nails are searched for holes, or the same hole would be found once for
            // each direction. Without that search the crossings aren't needed either.
            const bool findsHoles = options.isGouge && direction == 2;
            thread_local std::vector<Crossings> crossings;
            if (findsHoles)
                FindCrossings(distances, *board, nails, j, crossings);
            qdvBoard::Room room;
            for (std::int32_t i = nails.x0; i < nails.x1; ++i)
            {
                const qdvBoard::Points nail = board->ReadNail(board->GetIndex(i, j), room);
                for (const auto& [height, data] : nail)
                    if (deviates(data))
                        add(i, height, GetDeviation(data), data, false);
                if (!findsHoles)
                    continue;
                FindHoles(*board, nail, crossings[i - nails.x0], distances, deviates,
                    [&](float low, float high)
                    {
                        // This spares two measurements for shallow holes: one from 5 to 5.05 can
                        // reach no more than -0.05, which is no gouge if all thresholds are -0.1
                        // and the offset is 0.
                        if (!mayDeviate(low - high)) // no place in it is deeper
                            return;
                        // Between two surfaces the middle is farthest from both, but in a
                        // pulled-down target the hole may be deepest at its low end. So a hole
                        // from 2 to 6 is measured at 2 and at 4.
                        for (const float height : {low, (low + high) / 2})
                        {
                            const Point place = board->ToStock(i, j, height);
                            const Deviation deviation = MeasurePoint(workpiece, distances, hasZGouge, place, {0, 0, 1});
                            if (Deviates(deviation, options, margin))
                                add(i, height, deviation, FindCut(workpiece, place), true);
                        }
                    });
            }
        };
        misc::ParallelFor(static_cast<std::int32_t>(rows.size()), findInRow);
        // Merging the rows in their order makes the result independent of how the threads ran. The
        // target is a valid index, as Deviates has refused all others.
        for (const auto& row : rows)
            for (const auto& [target, point] : row)
                points[target].push_back(point);
    }
}

std::vector<Report> FindRegions(const DeviatingPoints& points, bool isField, bool isGouge)
{
    constexpr std::int32_t kNoOperation = std::numeric_limits<std::int32_t>::min();
    constexpr std::int32_t kAnyOperation = 0;
    const std::vector<Cell> neighbors = GetNeighbors(isField);
    // For the excess of a height field, tool id 0 joins with every other; otherwise that role goes
    // to the lowest 32-bit number. It matters only if the setting keeps operations apart.
    const GrowthRules rules{neighbors, isGouge, qdDebugSettings::GetClusterOnlyEqualOperationsInGougeList(),
        isField && !isGouge ? kAnyOperation : kNoOperation};
    std::vector<Report> regions;
    // Each target is grown alone, so a region never spans two of them, and the reports come in the
    // order of the targets.
    for (std::size_t target = 0; target < points.size(); ++target)
        for (const auto& [cell, deviation, place, move, toolId, isInHole] : GrowRegions(points[target], rules))
            regions.push_back(
                {deviation, place.x, place.y, place.z, move, {}, toolId, static_cast<std::int32_t>(target), -1});
    return regions;
}
} // namespace Verifier::ge
