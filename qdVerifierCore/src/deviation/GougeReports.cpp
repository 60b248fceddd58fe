/*
 * Orders, shortens and completes the regions for the host. Truncation keeps the front of the list,
 * so it needs the sorting done before. FinishReport comes last, because it replaces the move
 * indices that sorting by move uses.
 */
#include "qdVerifierCore/src/deviation/GougeReports.h"

#include "foundation/qdException.h"
#include "qdVerifierCore/src/state/qdvSimulationList.h"
#include "qdVerifierUtil/src/log/LogLine.h"

#include <algorithm>

namespace Verifier::ge
{
using VerifierUtil::GougeExcessReportMode;
using VerifierUtil::GougeReport;

void SortReport(Reports& reports, GougeExcessReportMode mode)
{
    // As an unsigned number, -1 is 4294967295, so regions without a move come last.
    const auto getMove = [](const GougeReport& report) { return static_cast<std::uint32_t>(report.move); };
    switch (mode)
    {
    case GougeExcessReportMode::ByMove:
        // The sorts are stable: regions with equal keys stay in the order in which they were
        // found.
        std::ranges::stable_sort(reports, {}, getMove);
        return;
    case GougeExcessReportMode::ByDeviation:
        std::ranges::stable_sort(reports, std::less<>(), &GougeReport::deviation);
        return;
    case GougeExcessReportMode::ByDeviationReversed:
        std::ranges::stable_sort(reports, std::greater<>(), &GougeReport::deviation);
        return;
    case GougeExcessReportMode::AsFound:
        return;
    }
    misc::ThrowException("Verifier::ge::SortReport: invalid gouge/excess mode selected!");
}

void TruncateReport(Reports& reports, GougeExcessReportMode mode, std::int32_t size)
{
    // A negative size becomes a huge number here and leaves the list whole, just as a size beyond
    // its end does.
    if (mode == GougeExcessReportMode::AsFound || static_cast<std::size_t>(size) >= reports.size())
        return;
    LogLine() << "G&E output list is not displayed completely! " << size << " elements out of " << reports.size();
    reports.resize(size);
}

void FinishReport(Reports& reports, const qdvSimulationList& simulation, float deviationOffset)
{
    const qdvMoveList& moves = simulation.GetMoveList();
    for (GougeReport& report : reports)
    {
        report.deviation -= deviationOffset;
        // Any other number stays as it is, so -1 still reaches the log line below.
        if (report.move >= 0 && static_cast<std::uint64_t>(report.move) < moves.GetCount())
        {
            const qdvAdditionalMoveParameters& parameters = moves.GetMoveUnsafe(report.move).GetParameters();
            report.description = parameters.description;
            report.moveId = parameters.moveId;
            report.move = static_cast<std::int32_t>(parameters.moveId);
        }
        const std::wstring move = report.move == -1 ? L"none - unmachined area" : std::to_wstring(report.move);
        LogLine() << "G&E entry, size: " << report.deviation << " move: " << move
                  << " desc: " << report.description.ToWString();
    }
}
} // namespace Verifier::ge
