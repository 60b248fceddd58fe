/*
 * Measures how far a stock deviates from its targets and lists the gouges and excesses, repeating
 * as little work as it can. Two numbers tell what still holds: `m_measurement` stands for the
 * conditions under which deviations were measured, and the change count of the stock for how much
 * of it they cover. `GetList` runs the whole chain: prepare the distances, measure what is new,
 * collect deviating points, join them to regions, then sort, cut and finish the reports. The
 * setters drop the lists that they make stale, and raise `m_version` where the colours may change.
 */
#include "qdVerifierCore/src/deviation/qdvGEInterface.h"

#include "foundation/Require.h"
#include "foundation/qdKinetraVerifierProgressHandler.h"
#include "meshes/qdTMesh.h"
#include "qdVerifierCore/src/nails/qdvVertexData.h"
#include "qdVerifierCore/src/state/qdvSimulationList.h"
#include "qdVerifierCore/src/workpiece/qdvWorkpiece.h"
#include "qdVerifierUtil/src/log/LogLine.h"
#include "settings/qdDebugSettings.h"

#include <algorithm>
#include <atomic>

namespace Verifier
{
namespace
{
using VerifierUtil::GougeExcessReportMode;
using VerifierUtil::GougeReport;
using Reports = std::vector<GougeReport>;

/// Stocks go from engine to engine, so no two may use the same one.
std::uint64_t CountMeasurement()
{
    // The first number given out is 1, so the 0 that an interface starts with matches none of
    // them.
    static std::atomic<std::uint64_t> count = 0;
    return ++count;
}

/// Throws for an unknown mode.
void SortReport(Reports& reports, GougeExcessReportMode mode)
{
    // As an unsigned number, a move of -1 becomes 4294967295 and sorts behind the real ones. The
    // sort is stable, so reports of the same move stay in the order of their targets.
    const auto getMove = [](const GougeReport& report) { return static_cast<std::uint32_t>(report.move); };
    switch (mode)
    {
    case GougeExcessReportMode::ByMove:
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

// Cuts off the end, so the reports must be sorted before: the order decides which ones survive. A
// list in the order found stays whole, whatever the size.
void TruncateReport(Reports& reports, GougeExcessReportMode mode, std::int32_t size)
{
    if (mode == GougeExcessReportMode::AsFound || static_cast<std::size_t>(size) >= reports.size())
        return;
    LogLine() << "G&E output list is not displayed completely! " << size << " elements out of " << reports.size();
    reports.resize(size);
}

/// Counts deviations from the offset, and replaces the index of each move by what the host knows of it.
void FinishReport(Reports& reports, const qdvSimulationList& simulation, float deviationOffset)
{
    // Before this loop `move` is an index in the move list, afterwards the id that the host knows.
    // It may run just once per report, or the offset would come off twice and an id would be
    // looked up as an index.
    for (GougeReport& report : reports)
    {
        report.deviation -= deviationOffset;
        const qdvToolMove* const found = simulation.FindMoveOfNail(report.move);
        report.move = -1;
        if (found)
        {
            const qdvAdditionalMoveParameters& parameters = found->GetParameters();
            report.description = parameters.description;
            report.moveId = parameters.moveId;
            report.move = static_cast<std::int32_t>(parameters.moveId);
        }
        const std::wstring move = report.move == -1 ? L"none - unmachined area" : std::to_wstring(report.move);
        LogLine() << "G&E entry, size: " << report.deviation << " move: " << move
                  << " desc: " << report.description.ToWString();
    }
}
} // namespace

void qdvGEInterface::SetTargets(const Targets& targets, bool pullDown, bool hasSeparateBodies)
{
    // Each vertex keeps the number of its target, counted from 0, hence one more than the last
    // number.
    constexpr std::size_t kMostTargets = qdvVertexData::kLastTarget + 1;
    // All checks come before the old targets are cleared, so these stay in use when one throws.
    for (const VerifierUtil::TargetData& target : targets)
        target.mesh->Validate();
    misc::Require(targets.size() <= kMostTargets, "There can't be more than 128 targets!");

    ClearTargets();
    // Without targets the defaults from `ClearTargets` stay, whatever the other arguments are.
    if (targets.empty())
        return;
    m_pullDown = pullDown;
    m_hasSeparateBodies = hasSeparateBodies;
    m_targets = targets;
    m_distances = std::make_unique<ge::DistanceFunctor>(targets, hasSeparateBodies);
}

void qdvGEInterface::CopyTargets(const qdvGEInterface& source)
{
    SetTargets(source.m_targets, source.m_pullDown, source.m_hasSeparateBodies);
    // Assigned directly, as `SetSettings` would replace the thresholds just copied with the
    // targets wherever the general ones differ. Nothing needs dropping here, since `SetTargets`
    // has already done so.
    m_settings = source.m_settings;
}

void qdvGEInterface::ClearTargets()
{
    m_distances.reset();
    m_targets.clear();
    m_pullDown = true;
    m_hasSeparateBodies = false;
    // Deviations that stocks still hold carry an older number, so `HasMeasured` turns false for
    // them and the next fill starts over.
    m_measurement = CountMeasurement();
    ++m_version;
    DropLists();
}

void qdvGEInterface::SetTargetColor(float red, float green, float blue, float alpha, std::optional<int> id)
{
    for (std::size_t i = 0; i < m_targets.size(); ++i)
        if (!id || i == static_cast<std::size_t>(*id))
        {
            VerifierUtil::TargetData& target = m_targets[i];
            target.red = red;
            target.green = green;
            target.blue = blue;
            target.alpha = alpha;
        }
    ++m_version;
}

const VerifierUtil::TargetData& qdvGEInterface::GetTarget(int id) const
{
    misc::Require(id >= 0 && static_cast<std::size_t>(id) < m_targets.size(),
        "QD_ASSERT failed (id >= 0 && id < (int)m_targetMeshes.size()), There is no target with this number.");
    return m_targets[id];
}

VerifierUtil::TargetData& qdvGEInterface::GetTarget(int id)
{
    // The cast takes off just the const that `std::as_const` has put on; the check of the id stays
    // in one place.
    return const_cast<VerifierUtil::TargetData&>(std::as_const(*this).GetTarget(id));
}

void qdvGEInterface::SetGougeThreshold(float threshold, int id)
{
    if (std::exchange(GetTarget(id).gougeThreshold, threshold) == threshold)
        return;
    // The points go with the reports, because they were picked by the old threshold. The measured
    // deviations don't depend on it and stay.
    m_gouges = {};
    ++m_version;
}

void qdvGEInterface::SetExcessThreshold(float threshold, int id)
{
    if (std::exchange(GetTarget(id).excessThreshold, threshold) == threshold)
        return;
    m_excesses = {};
    ++m_version;
}

void qdvGEInterface::SetSettings(const Settings& settings)
{
    // This setting changes the deviations themselves, so the stock must be measured again; the
    // others only change what is made of them.
    if (settings.m_zGougeEnabled != m_settings.m_zGougeEnabled)
        m_measurement = CountMeasurement();
    // A larger size needs reports that were cut off before, so the list has to be made again. For
    // a smaller one, `GetList` shortens the list it has.
    if (settings.m_zGougeEnabled != m_settings.m_zGougeEnabled ||
        settings.m_deviationOffset != m_settings.m_deviationOffset ||
        settings.m_maxGougeExcessReportSize > m_settings.m_maxGougeExcessReportSize)
        DropLists();
    if (settings.m_gougeReportMode != m_settings.m_gougeReportMode)
        m_gouges = {};
    if (settings.m_excessReportMode != m_settings.m_excessReportMode)
        m_excesses = {};

    // Compared with the old general settings, not with each target: a threshold set for a single
    // target survives until the general one changes.
    for (int i = 0; i < static_cast<int>(m_targets.size()); ++i)
    {
        if (settings.m_gougeThreshold != m_settings.m_gougeThreshold)
            SetGougeThreshold(settings.m_gougeThreshold, i);
        if (settings.m_excessThreshold != m_settings.m_excessThreshold)
            SetExcessThreshold(settings.m_excessThreshold, i);
    }
    if (settings.m_zGougeEnabled != m_settings.m_zGougeEnabled ||
        settings.m_deviationOffset != m_settings.m_deviationOffset)
        ++m_version;
    // Has to come last, since every comparison above needs the old values.
    m_settings = settings;
}

void qdvGEInterface::DropLists()
{
    m_gouges = {};
    m_excesses = {};
}

void qdvGEInterface::OnStockChanged()
{
    // The points stay, unlike in `DropLists`, so the next `GetList` searches just the part of the
    // stock that has changed since.
    m_gouges.reports.reset();
    m_excesses.reports.reset();
}

void qdvGEInterface::PrepareForStock(const qdvWorkpiece& workpiece)
{
    using Model = ge::DistanceFunctor::Model;
    const Model model = workpiece.IsExtendedModel() ? Model::NailBoards : Model::HeightField;
    // When `Prepare` returns true, deviations measured so far no longer count, so they get a new
    // number and the lists go.
    if (!m_distances || !m_distances->Prepare(model, m_pullDown, qdDebugSettings::GetUseGECalculationMode()))
        return;
    m_measurement = CountMeasurement();
    DropLists();
}

bool qdvGEInterface::HasMeasured(const qdvWorkpiece& workpiece) const
{
    // Leaves the change count aside: this also holds for a stock that was cut after it was
    // measured, or whose measuring was stopped.
    return workpiece.GetMeasuredDeviations().measurement == m_measurement;
}

void qdvGEInterface::FillStockDeviation(qdvWorkpiece& workpiece)
{
    FillStockDeviation(workpiece, workpiece.GetProgressHandler());
}

void qdvGEInterface::FillStockDeviation(qdvWorkpiece& workpiece, qdKinetraVerifierProgressHandler* progressHandler)
{
    if (!m_distances)
        return;
    PrepareForStock(workpiece);
    m_distances->WaitForPreparation();
    // Read after `PrepareForStock`, which may have changed the number.
    const qdvWorkpiece::MeasuredDeviations all{m_measurement, workpiece.GetChangeCount()};
    if (workpiece.GetMeasuredDeviations() == all)
        return;
    if (progressHandler)
        progressHandler->SetOperationKind(qdKinetraVerifierProgressHandler::Deviations);
    if (!HasMeasured(workpiece))
    {
        DropLists(); // they may be of another stock that was in the same place
        workpiece.ResetGougeExcess();
        // The change count is left at its default here and set to the current one only at the end.
        // If the host stops the measuring, the next call thus covers the same box again and goes
        // on with the points that have no deviation yet.
        workpiece.SetMeasuredDeviations({m_measurement});
    }
    const ge::Space changed = workpiece.GetBoxChangedSince(workpiece.GetMeasuredDeviations().changeCount);
    ge::CalculateDeviations(
        workpiece, changed, *m_distances, m_simulation, m_settings.m_zGougeEnabled, progressHandler);
    workpiece.SetMeasuredDeviations(all);
}

float qdvGEInterface::MeasurePoint(
    const qdvWorkpiece& workpiece, const cadcam::qdTPoint3d<float>& place, qdvVertexData& data)
{
    const bool isBottomOfField = !workpiece.IsExtendedModel() && data.normal == cadcam::qdTPoint3d<float>{0, 0, -1};
    if (!m_distances || isBottomOfField)
        return 0;
    // The preparation runs in the background, and the distances can't be used before it is done.
    m_distances->WaitForPreparation();
    const auto [distance, target] =
        ge::MeasurePoint(workpiece, *m_distances, m_settings.m_zGougeEnabled, place, data.normal);
    data.SetGougeExcess(distance, static_cast<std::uint32_t>(target));
    return distance;
}

const qdvGEInterface::Reports& qdvGEInterface::GetList(bool isGouge, qdvWorkpiece& workpiece)
{
    static const Reports kNone;
    List& list = isGouge ? m_gouges : m_excesses;
    const auto mode = isGouge ? m_settings.m_gougeReportMode : m_settings.m_excessReportMode;
    const std::int32_t size = m_settings.m_maxGougeExcessReportSize;
    if (!m_distances || (!list.reports && size == 0))
        return kNone;
    // Comes before the look at the kept reports, because it may drop them.
    PrepareForStock(workpiece);
    if (!list.reports)
    {
        FillStockDeviation(workpiece);
        // Checked after the fill, which may have emptied the list. Points of another stock can't
        // be carried on, so the search starts from change count 0.
        if (list.stock != &workpiece)
            list = {{}, {}, &workpiece, 0};
        ge::FindPoints(workpiece, workpiece.GetBoxChangedSince(list.changeCount), *m_distances,
            m_settings.m_zGougeEnabled, m_simulation, {m_targets, m_settings.m_deviationOffset, isGouge}, list.points);
        list.changeCount = workpiece.GetChangeCount();
        Reports reports = ge::FindRegions(list.points, !workpiece.IsExtendedModel(), isGouge);
        // The order matters: sorting by move needs the index in the move list, which
        // `FinishReport` replaces, and cutting first saves looking up and logging reports that are
        // not kept.
        SortReport(reports, mode);
        TruncateReport(reports, mode, size);
        FinishReport(reports, m_simulation, m_settings.m_deviationOffset);
        constexpr std::size_t kMostKept = 100000; // it takes longer to join more than to find them
        // One target with 100001 points is enough to forget those of all targets; the next search
        // then covers everything again. The reports are stored after this, or they would be lost
        // as well.
        if (std::ranges::any_of(list.points, [](const auto& ofTarget) { return ofTarget.size() > kMostKept; }))
            list = {};
        list.reports = std::move(reports);
    }
    // Kept reports may be more than a size that was lowered since they were made.
    TruncateReport(*list.reports, mode, size);
    return *list.reports;
}
} // namespace Verifier
