#include "qdVerifierCore/src/deviation/StockDeviations.h"

#include "foundation/ParallelFor.h"
#include "foundation/qdAbortedOperationException.h"
#include "foundation/qdPerformanceTimer.h"
#include "foundation/qdvProgressStepper.h"
#include "qdVerifierCore/src/nails/qdvBoard.h"
#include "qdVerifierCore/src/state/qdvSimulationList.h"
#include "qdVerifierCore/src/tooltraces/qdvTool.h"
#include "qdVerifierCore/src/workpiece/qdvWorkpiece.h"
#include "qdVerifierUtil/src/log/LogLine.h"
#include "settings/qdDebugSettings.h"

#include <algorithm>

namespace Verifier::ge
{
namespace
{
using Point = cadcam::qdTPoint3d<float>;
using Report = VerifierUtil::GougeReport;

/// What there is to measure. The bottom of a height field isn't, but nails that a tool has cut through end there.
qdvBoard::Points ReadSurface(const qdvBoard& board, std::size_t nail, bool isField, qdvBoard::Room& room)
{
    const qdvBoard::Points points = board.ReadNail(nail, room);
    if (!isField || !points.empty())
        return points.subspan(isField);
    room[0] = {0, board.GetLastCut(nail)};
    return {room.data(), room[0].data.HasMove()};
}

/// Calls `measure(place, direction, data)` for what hasn't been measured yet.
template <class Measure>
void MeasureRow(
    const qdvWorkpiece& workpiece, qdvBoard& board, const qdvNailRect& nails, std::int32_t j, const Measure& measure)
{
    const bool isField = !workpiece.IsExtendedModel();
    const bool measuresAgain = isField && qdDebugSettings::Get3xGEShowDebug();
    qdvBoard::Room room;
    for (std::int32_t i = nails.x0; i < nails.x1; ++i)
    {
        const std::size_t nail = board.GetIndex(i, j);
        const qdvBoard::Points points = ReadSurface(board, nail, isField, room);
        for (std::size_t point = 0; point < points.size(); ++point)
            if (qdvVertexData data = points[point].data; data.gougeExcess == qdvVertexData::kNone || measuresAgain)
            {
                const auto [distance, target] =
                    measure(board.ToStock(i, j, points[point].height), board.GetDirection(), data);
                data.SetGougeExcess(distance, static_cast<std::uint32_t>(target));
                board.SetGougeExcess(nail, point, data.gougeExcess);
            }
    }
}

/// Whether a point deviates too much. Deviations at the threshold are none yet; the margin raises it.
bool Deviates(const qdvVertexData& data, const RegionOptions& options, float margin)
{
    const std::uint32_t index = data.GetDeviationTarget();
    if (!data.HasDeviation() || index >= options.targets.size())
        return false;
    const VerifierUtil::TargetData& target = options.targets[index];
    const float deviation = data.GetDeviation();
    const float threshold =
        (options.isGouge ? target.gougeThreshold : target.excessThreshold) + options.deviationOffset + margin;
    return options.isGouge ? deviation < threshold : deviation > threshold;
}

std::int32_t GetToolId(const qdvSimulationList& simulation, std::int32_t moveNumber)
{
    const qdvToolMove* const move = simulation.GetMoveList().FindMove(moveNumber);
    return move ? simulation.GetToolList().GetToolOfMove(*move).GetCustomId() : -1;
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
    return workpiece.IsExtendedModel() ? distances.GetDistanceAt5x(place, normal, toolAxis)
                                       : distances.GetDistanceAt3x(place, workpiece.GetRequestedPrecision(), hasZGouge);
}

void CalculateDeviations(qdvWorkpiece& workpiece, const Space& part, const DistanceFunctor& distances,
    const qdvSimulationList& simulation, bool hasZGouge, qdKinetraVerifierProgressHandler* progressHandler)
{
    LogLine() << "CalculateDeviations...";
    const misc::qdPerformanceTimer timer;
    const auto measure = [&](const Point& place, std::uint32_t direction, const qdvVertexData& data)
    {
        const qdvToolMove* const move = simulation.GetMoveList().FindMove(data.GetMove());
        const Point toolAxis = move ? move->GetTrace().GetStartPosition().GetAxis() : Point();
        return MeasurePoint(
            workpiece, distances, hasZGouge, place, util::FromNewZ(direction, data.normal), move ? &toolAxis : nullptr);
    };
    const auto findNails = [&](const qdvBoard& board) { return board.FindNails(board.ToBoard(part)); };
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
                if (progress.IsAborted())
                    return;
                MeasureRow(workpiece, *board, nails, nails.y0 + row, measure);
                progress.Update(rowsDone + row);
            });
        if (progress.IsAborted())
            throw qdAbortedOperationException();
        rowsDone += nails.y1 - nails.y0;
    }
    progress.Finish();
    LogLine() << "CalculateDeviations done in: " << timer.GetElapsed() << "sec.";
}

/// Gouges of a height field that no move made are none: the stock just began smaller than the target. And where nothing
/// is left, there is no excess.
void FindPoints(const qdvWorkpiece& workpiece, const Space& part, const qdvSimulationList& simulation,
    const RegionOptions& options, DeviatingPoints& points)
{
    points.resize(options.targets.size());
    for (std::vector<DeviatingPoint>& known : points)
        std::erase_if(known, [&](const DeviatingPoint& point) { return part.Contains(point.place); });
    const bool isField = !workpiece.IsExtendedModel();
    const float margin = isField ? workpiece.GetRequestedPrecision() / 1000 : 0;
    qdvBoard::Room room;
    for (const qdvBoard* const board : workpiece.GetBoards())
    {
        const std::uint32_t direction = board->GetDirection();
        const qdvBoard::Scaling& axis = workpiece.GetScaling()[direction];
        const float spacing = axis.count > 0 ? axis.spacing : workpiece.GetPrecision();
        board->FindNails(board->ToBoard(part))
            .ForEach(
                [&](std::int32_t i, std::int32_t j)
                {
                    for (const auto& [height, data] : ReadSurface(*board, board->GetIndex(i, j), isField, room))
                    {
                        if (!Deviates(data, options, margin) ||
                            (isField && !(options.isGouge ? data.HasMove() : height > 0)))
                            continue;
                        const Point place = board->ToStock(i, j, height);
                        const std::int32_t move = data.GetMove();
                        Cell cell{j, i, 0};
                        if (!isField)
                        {
                            cell[direction] = std::max(0, static_cast<std::int32_t>(height / spacing));
                            cell[(direction + 1) % 3] = i;
                            cell[(direction + 2) % 3] = j;
                        }
                        if (part.Contains(place))
                            points[data.GetDeviationTarget()].push_back(
                                {cell, data.GetDeviation(), place, move, GetToolId(simulation, move)});
                    }
                });
    }
}

std::vector<Report> FindRegions(const DeviatingPoints& points, bool isField, bool isGouge)
{
    constexpr std::int32_t kNoOperation = std::numeric_limits<std::int32_t>::min();
    constexpr std::int32_t kAnyOperation = 0;
    const std::vector<Cell> neighbors = GetNeighbors(isField);
    const GrowthRules rules{neighbors, isGouge, qdDebugSettings::GetClusterOnlyEqualOperationsInGougeList(),
        isField && !isGouge ? kAnyOperation : kNoOperation};
    std::vector<Report> regions;
    for (std::size_t target = 0; target < points.size(); ++target)
        for (const auto& [cell, deviation, place, move, toolId] : GrowRegions(points[target], rules))
            regions.push_back(
                {deviation, place.x, place.y, place.z, move, {}, toolId, static_cast<std::int32_t>(target), -1});
    return regions;
}
} // namespace Verifier::ge
