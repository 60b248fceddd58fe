/*
 * Keeps the objects that measure cuts in step with the moves and decides which of them are called
 * for the nails. Moves are first announced with AddMove, then Configure supplies the callback
 * table for the simulation, and Report assigns the simulated moves to the current report. The
 * table is kept until the workpiece or a needed feature changes.
 */
#include "qdVerifierCore/src/engine/MoveFollowers.h"

#include "qdVerifierCore/src/tooltraces/qdvAdditionalMoveParameters.h"
#include "qdVerifierCore/src/workpiece/qdvWorkpiece.h"
#include "settings/qdDebugSettings.h"

namespace Verifier
{
MoveFollowers::MoveFollowers(const qdvSimulationList& simulation)
    : removedVolumes(simulation), engagement(simulation), rawNails(simulation)
{
}

void MoveFollowers::SetStock(const qdvWorkpiece& stock)
{
    removedVolumes.SetNails(stock.GetNailVolumes());
    engagement.SetStock(stock);
    cuttingResults.SetLowestCorner(stock.GetStockBox().min);
    chunkCollisions.StartReport();
}

void MoveFollowers::AddMove(qdvToolMove* move, const qdvAdditionalMoveParameters& parameters)
{
    // A null move is passed on too, so that the followers count the same moves as the simulator.
    removedVolumes.AddMove(move, parameters.IsVolumeTrackingEnabled());
    engagement.AddMove(!move, parameters);
    chunkCollisions.AddMove(!move);
}

void MoveFollowers::StartReport()
{
    removedVolumes.StartReport();
    engagement.StartReport();
    chunkCollisions.StartReport();
}

void MoveFollowers::Report(std::uint64_t count)
{
    // While a report is open, counts add up: after OpenReport, Report(2) and Report(3) cover five
    // moves.
    if (!m_isReportOpen)
        StartReport();
    removedVolumes.Report(count);
    engagement.Report(count);
    chunkCollisions.Report(count);
    rawNails.EndMove(); // sends nails that were cut after the last move
}

void MoveFollowers::OpenReport()
{
    // Starts afresh once, because Report no longer does so while the flag is set.
    StartReport();
    m_isReportOpen = true;
}

void MoveFollowers::DiscardPendingMoves()
{
    removedVolumes.Clear();
    engagement.DiscardPendingMoves();
    chunkCollisions.Clear();
}

MoveFollowers::Features MoveFollowers::FindFeatures(const qdvWorkpiece& workpiece) const
{
    // The values stand in the order of the fields of Features, so a new field needs its value at
    // the same place.
    return {&workpiece, engagement.HasMovesToMeasure(), cuttingResults.GetParts(), chunkCollisions.IsEnabled(),
        rawNails.IsOn() && workpiece.IsExtendedModel(), qdDebugSettings::GetDebugCollisionPoints(),
        qdDebugSettings::GetDebugRemovedVolume() > 0};
}

const qdvNailCallbackTable& MoveFollowers::Configure(qdvWorkpiece& workpiece)
{
    const Features features = FindFeatures(workpiece);
    // An empty m_features equals nothing, so the first call builds the table.
    if (m_features == features)
        return m_table;

    workpiece.FlushChanges(); // otherwise material of earlier moves would be reported with the next one
    m_features = features;
    // The table is refilled in place. Without clearing it, followers would be entered twice.
    m_table.ClearCallbacks();
    using Kind = qdvNailCallbackKind;
    const auto addForAllParts = [this](Kind kind, qdvAbstractNailCallback& follower) {
        m_table.AddCallbacks(kind, {&follower, &follower, &follower, &follower});
    };
    if (features.sendsNails)
    {
        // Followers learn about the stock only here. That suffices because the workpiece's address
        // is one of the compared features.
        rawNails.SetStock(workpiece);
        addForAllParts(Kind::Cut, rawNails);
    }
    if (features.marksCollisions)
    {
        m_collisionPoints.SetStock(workpiece);
        addForAllParts(Kind::Check, m_collisionPoints);
    }
    if (features.showsRemovedVolumes)
    {
        m_removedVolumePicture.SetStock(workpiece);
        addForAllParts(Kind::Cut, m_removedVolumePicture);
    }

    // These also need the material that is removed in a collision check.
    std::array<qdvAbstractNailCallback*, 4> cutReporters{};
    // Null leaves a part of the tool without this report.
    for (std::size_t part = 0; part < cutReporters.size(); ++part)
        cutReporters[part] = features.reportsCuts[part] ? &cuttingResults : nullptr;
    for (const Kind kind : {Kind::Cut, Kind::Check})
    {
        // Engagement is measured for the first part of the tool alone.
        if (features.measuresEngagement)
            m_table.AddCallbacks(kind, {&engagement, nullptr, nullptr, nullptr});
        m_table.AddCallbacks(kind, cutReporters);
        if (features.collectsChunkCollisions)
            addForAllParts(kind, chunkCollisions);
    }
    return m_table;
}
} // namespace Verifier
