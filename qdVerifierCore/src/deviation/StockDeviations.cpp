#include "qdVerifierCore/src/deviation/StockDeviations.h"

#include "foundation/ParallelFor.h"
#include "foundation/qdAbortedOperationException.h"
#include "foundation/qdPerformanceTimer.h"
#include "foundation/qdvProgressStepper.h"
#include "qdVerifierCore/src/deviation/DistanceFunctor.h"
#include "qdVerifierCore/src/deviation/GrowRegions.h"
#include "qdVerifierCore/src/nails/ToNewZ.h"
#include "qdVerifierCore/src/state/qdvSimulationList.h"
#include "qdVerifierCore/src/tooltraces/qdvTool.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"
#include "qdVerifierCore/src/workpiece/qdvFieldWorkpiece.h"
#include "qdVerifierCore/src/workpiece/qdvWorkpieceVisitor.h"
#include "qdVerifierUtil/src/log/LogLine.h"
#include "settings/qdDebugSettings.h"

#include <algorithm>

namespace Verifier::ge
{
namespace
{
using Point = cadcam::qdTPoint3d<float>;
using Report = VerifierUtil::GougeReport;

Point GetPlace(const qdvHeightField2d& field, std::int32_t i, std::int32_t j)
{
    return {field.GetAxisX().GetCoordinate(i), field.GetAxisY().GetCoordinate(j),
        field.GetBase() + field.GetHeight(field.GetIndex(i, j))};
}

Point GetPlace(const qdvListSurface& board, std::int32_t i, std::int32_t j, const qdvSurfaceElement& point)
{
    const Point place(
        board.GetFirstAxis().GetCoordinate(i), board.GetSecondAxis().GetCoordinate(j), board.GetBase() + point.height);
    return util::FromNewZ(board.GetDirection(), place);
}

class DeviationCalculator : public qdvWorkpieceVisitor
{
public:
    DeviationCalculator(const DistanceFunctor& distances, const qdvSimulationList& simulation, bool hasZGouge,
        qdKinetraVerifierProgressHandler* progressHandler)
        : m_distances(distances), m_simulation(simulation), m_hasZGouge(hasZGouge), m_progressHandler(progressHandler)
    {
    }

    void Visit(qdvFieldWorkpiece& workpiece) override
    {
        LogLine() << "CalculateDeviations...";
        const misc::qdPerformanceTimer timer;
        qdvHeightField2d& field = workpiece.GetHeightField();
        const float precision = workpiece.GetRequestedPrecision();
        const bool measuresAgain = qdDebugSettings::Get3xGEShowDebug();
        const std::int32_t countX = field.GetAxisX().count;
        const std::int32_t countY = field.GetAxisY().count;
        field.PrepareForMarks();
        ForRows(countY, 0, countY,
            [&](std::int32_t j)
            {
                for (std::int32_t i = 0; i < countX; ++i)
                {
                    const std::size_t index = field.GetIndex(i, j);
                    qdvVertexData data = field.GetVertexData(index);
                    if (!field.IsFilled(index))
                        data.gougeExcess = qdvVertexData::kNoMaterial;
                    else if (data.gougeExcess == qdvVertexData::kNone || measuresAgain)
                        Store(m_distances.GetDistanceAt3x(GetPlace(field, i, j), precision, m_hasZGouge), data);
                    else
                        continue;
                    field.SetVertexData(index, data);
                }
            });
        LogLine() << "CalculateDeviations done in: " << timer.GetElapsed() << "sec.";
    }

    void Visit(qdvExtFieldWorkpiece& workpiece) override
    {
        std::int32_t rowCount = 0;
        for (const qdvListSurface& board : workpiece.GetSurfaces())
            rowCount += board.GetSecondAxis().count;
        std::int32_t rowsDone = 0;
        for (qdvListSurface& board : workpiece.GetSurfaces())
        {
            ForRows(board.GetSecondAxis().count, rowsDone, rowCount, [&](std::int32_t j) { MeasureRow(board, j); });
            rowsDone += board.GetSecondAxis().count;
        }
    }

private:
    static void Store(const Deviation& deviation, qdvVertexData& data)
    {
        data.SetGougeExcess(deviation.distance, static_cast<std::uint32_t>(deviation.target));
    }

    /// Works on the rows with several threads, unless the host stops it.
    template <class Work>
    void ForRows(std::int32_t count, std::int32_t done, std::int32_t total, const Work& work)
    {
        qdvProgressStepper progress(m_progressHandler, 1, total);
        misc::ParallelFor(count,
            [&](std::int32_t row)
            {
                if (progress.IsAborted())
                    return;
                work(row);
                progress.Update(done + row);
            });
        if (progress.IsAborted())
            throw qdAbortedOperationException();
        if (done + count == total)
            progress.Finish();
    }

    void MeasureRow(qdvListSurface& board, std::int32_t j)
    {
        const auto isUnknown = [](const qdvSurfaceElement& point)
        { return point.data.gougeExcess == qdvVertexData::kNone; };
        for (std::int32_t i = 0; i < board.GetFirstAxis().count; ++i)
        {
            if (std::ranges::none_of(board.GetNail(i, j), isUnknown))
                continue;
            for (qdvSurfaceElement& point : board.GetNailForMarks(board.GetIndex(i, j)))
                if (isUnknown(point))
                    Store(MeasurePoint(board, i, j, point), point.data);
        }
    }

    Deviation MeasurePoint(
        const qdvListSurface& board, std::int32_t i, std::int32_t j, const qdvSurfaceElement& point) const
    {
        Point toolAxis;
        const qdvToolMove* const move = m_simulation.GetMoveList().FindMove(point.data.GetMove());
        if (move)
            toolAxis = move->GetTrace().GetStartPosition().GetAxis();
        return m_distances.GetDistanceAt5x(GetPlace(board, i, j, point),
            util::FromNewZ(board.GetDirection(), point.data.normal), move ? &toolAxis : nullptr);
    }

    const DistanceFunctor& m_distances;
    const qdvSimulationList& m_simulation;
    bool m_hasZGouge;
    qdKinetraVerifierProgressHandler* m_progressHandler;
};

/// Collects what deviates too much, target by target, and grows the regions.
class RegionFinder : public qdvWorkpieceConstVisitor
{
public:
    RegionFinder(const qdvSimulationList& simulation, const RegionOptions& options)
        : m_simulation(simulation), m_options(options), m_points(options.targets.size())
    {
    }

    /// Gouges that no move made are none: the stock just began smaller than the target.
    void Visit(const qdvFieldWorkpiece& workpiece) override
    {
        static constexpr Cell kNeighbors[] = {{-1, 0, 0}, {0, -1, 0}, {1, 0, 0}, {0, 1, 0}};
        constexpr std::int32_t kAnyOperation = 0;
        const float margin = workpiece.GetRequestedPrecision() / 1000;
        const qdvHeightField2d& field = workpiece.GetHeightField();
        for (std::int32_t j = 0; j < field.GetAxisY().count; ++j)
            for (std::int32_t i = 0; i < field.GetAxisX().count; ++i)
            {
                const qdvVertexData data = field.GetVertexData(field.GetIndex(i, j));
                if ((data.HasMove() || !m_options.isGouge) && Deviates(data, margin))
                    AddPoint({j, i, 0}, data, GetPlace(field, i, j));
            }
        Grow({kNeighbors, m_options.isGouge, false, m_options.isGouge ? kNoOperation : kAnyOperation});
    }

    void Visit(const qdvExtFieldWorkpiece& workpiece) override
    {
        static const std::vector<Cell> kNeighbors = GetAllNeighbors();
        for (const qdvListSurface& board : workpiece.GetSurfaces())
        {
            const qdvListSurface::Scaling& axis = workpiece.GetScaling()[board.GetDirection()];
            const float spacing = axis.count > 0 ? axis.spacing : workpiece.GetPrecision();
            for (std::int32_t j = 0; j < board.GetSecondAxis().count; ++j)
                for (std::int32_t i = 0; i < board.GetFirstAxis().count; ++i)
                    for (const qdvSurfaceElement& point : board.GetNail(i, j))
                    {
                        if (!Deviates(point.data, 0))
                            continue;
                        const std::uint32_t direction = board.GetDirection();
                        Cell cell;
                        cell[direction] = std::max(0, static_cast<std::int32_t>(point.height / spacing));
                        cell[(direction + 1) % 3] = i;
                        cell[(direction + 2) % 3] = j;
                        AddPoint(cell, point.data, GetPlace(board, i, j, point));
                    }
        }
        Grow({kNeighbors, m_options.isGouge, false, kNoOperation});
    }

    std::vector<Report> TakeRegions() { return std::move(m_regions); }

private:
    static constexpr std::int32_t kNoOperation = std::numeric_limits<std::int32_t>::min();

    static std::vector<Cell> GetAllNeighbors()
    {
        std::vector<Cell> neighbors;
        for (std::int32_t i : {-1, 0, 1})
            for (std::int32_t j : {-1, 0, 1})
                for (std::int32_t k : {-1, 0, 1})
                    if (i != 0 || j != 0 || k != 0)
                        neighbors.push_back({i, j, k});
        return neighbors;
    }

    /// Deviations at the threshold are none yet; the margin raises it.
    bool Deviates(const qdvVertexData& data, float margin) const
    {
        const std::uint32_t index = data.GetDeviationTarget();
        if (!data.HasDeviation() || index >= m_points.size())
            return false;
        const VerifierUtil::TargetData& target = m_options.targets[index];
        const float deviation = data.GetDeviation();
        const float threshold =
            (m_options.isGouge ? target.gougeThreshold : target.excessThreshold) + m_options.deviationOffset + margin;
        return m_options.isGouge ? deviation < threshold : deviation > threshold;
    }

    void AddPoint(const Cell& cell, const qdvVertexData& data, const Point& place)
    {
        const std::int32_t move = data.GetMove();
        m_points[data.GetDeviationTarget()].push_back({cell, data.GetDeviation(), place, move, GetToolId(move)});
    }

    std::int32_t GetToolId(std::int32_t moveNumber) const
    {
        const qdvToolMove* const move = m_simulation.GetMoveList().FindMove(moveNumber);
        return move ? m_simulation.GetToolList().GetToolOfMove(*move).GetCustomId() : -1;
    }

    void Grow(GrowthRules rules)
    {
        rules.keepsOperationsApart = qdDebugSettings::GetClusterOnlyEqualOperationsInGougeList();
        for (std::size_t target = 0; target < m_points.size(); ++target)
            for (const auto& [cell, deviation, place, move, toolId] : GrowRegions(std::move(m_points[target]), rules))
                m_regions.push_back(
                    {deviation, place.x, place.y, place.z, move, {}, toolId, static_cast<std::int32_t>(target), -1});
    }

    const qdvSimulationList& m_simulation;
    const RegionOptions& m_options;
    std::vector<std::vector<DeviatingPoint>> m_points; ///< by target
    std::vector<Report> m_regions;
};
} // namespace

void CalculateDeviations(qdvWorkpiece& workpiece, const DistanceFunctor& distances, const qdvSimulationList& simulation,
    bool hasZGouge, qdKinetraVerifierProgressHandler* progressHandler)
{
    DeviationCalculator calculator(distances, simulation, hasZGouge, progressHandler);
    workpiece.Accept(calculator);
}

std::vector<Report> FindRegions(
    const qdvWorkpiece& workpiece, const qdvSimulationList& simulation, const RegionOptions& options)
{
    RegionFinder finder(simulation, options);
    workpiece.Accept(finder);
    return finder.TakeRegions();
}
} // namespace Verifier::ge
