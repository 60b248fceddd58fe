/*
 * Records the calls that bring a replay from its loaded state to the values this engine has now.
 * `RecordCurrentValues` mostly compares with what the replay has and skips what is equal, while
 * `RecordLook` compares the picture with an untouched view. Switches of tool parts need more care,
 * as a load derives them from the tools' behaviors: `CanLoadPartSwitches` tries that, and
 * `RecordPartSwitches` writes them out tool by tool if it fails. That changes the selected tool in
 * the replay, so the selection is recorded again at its end.
 */
#include "qdVerifierCore/src/recording/Recording.h"

/// A log that begins in the middle of a job gets what a saved state leaves out as the calls that set it.
namespace Verifier
{
/// Records the calls that set all values in which this engine differs from `replayed`, which is what a replay has.
void qdvRecordedEngine::RecordCurrentValues(const Recording& recording, const CurrentValues& replayed)
{
    // `T` is deduced from both values, so they must have the very same type.
    const auto record = [&]<class T>(const LogCommand::Command& call, const T& value, const T& replayedValue)
    {
        if (value != replayedValue)
            recording.RecordInOrder(call, value);
    };
    // This query is recorded for its effect and not for its result: the replay shall have told all
    // volumes as well.
    if (m_followers.removedVolumes.IsAllTold())
        recording.RecordInOrder(LogCommand::GetRemovedVolumes);
    if (m_gougeExcess.HasSeparateBodies())
        RecordTargets(recording, LogCommand::SetTargets, m_gougeExcess.GetTargets());
    const qdvParameters& set = m_parameters;
    const qdvParameters& other = replayed.parameters;
    const VerifierUtil::GougeExcessSettings& gouges = set.m_gougeExcessSettings;
    const VerifierUtil::GougeExcessSettings& otherGouges = other.m_gougeExcessSettings;
    record(LogCommand::SetDeviationOffset, gouges.m_deviationOffset, otherGouges.m_deviationOffset);
    record(LogCommand::EnableZGouge, gouges.m_zGougeEnabled, otherGouges.m_zGougeEnabled);
    record(LogCommand::SetMaxGougeExcessReportSize, gouges.m_maxGougeExcessReportSize,
        otherGouges.m_maxGougeExcessReportSize);
    record(LogCommand::SetGougeReportMode, gouges.m_gougeReportMode, otherGouges.m_gougeReportMode);
    record(LogCommand::SetExcessReportMode, gouges.m_excessReportMode, otherGouges.m_excessReportMode);
    // With parts of 1, 2, 2 and 5, a load makes 5 of the common distance. If that is the value
    // here, nothing is recorded; if it is 3, all five calls are.
    if (set.m_safetyDistance != std::ranges::max(set.m_partSafetyDistances)) // which is what a load makes of it
    {
        // The common distance goes first, so that the parts' own values have the last word.
        recording.RecordInOrder(LogCommand::SetSafetyDistance, set.m_safetyDistance);
        const auto& [flute, shaft, arbor, holder] = set.m_partSafetyDistances;
        recording.RecordInOrder(LogCommand::SetFluteSafetyDistance, flute);
        recording.RecordInOrder(LogCommand::SetShaftSafetyDistance, shaft);
        recording.RecordInOrder(LogCommand::SetArborSafetyDistance, arbor);
        recording.RecordInOrder(LogCommand::SetHolderSafetyDistance, holder);
    }
    record(LogCommand::SetDrawCollisionMeshes, set.m_drawCollisionMeshes, other.m_drawCollisionMeshes);
    record(LogCommand::SetCollidingChunksEnabled, set.m_collidingChunksEnabled, other.m_collidingChunksEnabled);
    record(LogCommand::SetMeshExportQuality, set.m_meshExportQuality, other.m_meshExportQuality);
    // These options have a field description of their own, so `record`, which passes a plain value
    // on, isn't used.
    if (!(set.m_renderOptions == other.m_renderOptions))
        recording.Record<void (qdKinetraVerifier::*)(const VerifierUtil::RenderOptions&)>(
            LogCommand::SetRenderOptions, CallFields::RenderOptions, set.m_renderOptions);
    // The last condition counts even where the parameters are equal, because a single tool can
    // have switches that its first behavior doesn't tell.
    if (set.m_moveModes != other.m_moveModes || set.m_cuttingPart != other.m_cuttingPart || !CanLoadPartSwitches())
        RecordPartSwitches(recording);

    const qdvAdditionalMoveParameters& next = m_moves.GetOptions();
    const qdvAdditionalMoveParameters& otherNext = replayed.move;
    record(LogCommand::SetCurrentCutTool, m_tools.GetSelected(), replayed.cutTool);
    record(LogCommand::SetOperation, next.operation, otherNext.operation);
    record(LogCommand::SetMoveID, next.moveId, otherNext.moveId);
    record(LogCommand::SetMoveDescription, next.description, otherNext.description);
    record(LogCommand::SetRapidMode, next.isRapid, otherNext.isRapid);
    record(LogCommand::EnableEngagementTracking, next.IsEngagementTrackingEnabled(),
        otherNext.IsEngagementTrackingEnabled());
    record(LogCommand::EnableVolumeTracking, next.IsVolumeTrackingEnabled(), otherNext.IsVolumeTrackingEnabled());
    // `CurrentValues` has no place for the slicing, so there is nothing to compare with: it is
    // recorded whenever it is on.
    if (const qdvEngagementTracking& engagement = m_followers.engagement; engagement.IsSlicing())
        recording.Record(LogCommand::StartEngagementTracking,
            [&](qdvCallWriter& writer)
            {
                CallFields::EngagementTracking(writer, engagement.GetPrecision(), engagement.GetMinimumLength(),
                    engagement.GetMinimumBottomLength());
            });
    const auto& space = set.m_stocks.GetNext().constrainBox;
    const auto& otherSpace = other.m_stocks.GetNext().constrainBox;
    const Point minimum = space.GetMinimum();
    const Point maximum = space.GetMaximum();
    // The corners alone decide whether there is a call. Whether the box is initialized goes along
    // with them.
    if (minimum != otherSpace.GetMinimum() || maximum != otherSpace.GetMaximum())
        recording.RecordInOrder(LogCommand::SetConstrainBox, space.IsInitialized(), minimum, maximum);
}

/// What a saved state leaves out of the picture, where it isn't that of a new engine.
void qdvRecordedEngine::RecordLook(const Recording& recording) const
{
    // A view with its initial values serves as the measure. Its callback does nothing, as nobody
    // needs to hear of its changes.
    const qdvView unset([](const auto&) {});
    if (const OpenGLOutput::SectionPlane& plane = m_view.section.planes[0]; !(plane == unset.section.planes[0]))
        recording.Record(LogCommand::SetSectionPlane, [&](qdvCallWriter& writer)
            { CallFields::PointsInDoubles(writer, plane.normal, plane.distance, plane.isEnabled); });
    if (const qdvColorData color = m_view.visualizer.edgeColor; color != unset.visualizer.edgeColor)
    {
        // The color is kept as one value, but the call takes four floats.
        const auto [red, green, blue, alpha] = color.ToFloats();
        recording.RecordInOrder(LogCommand::SetSharpEdgeColor, red, green, blue, alpha);
    }
    if (m_view.selectionMode != unset.selectionMode)
        recording.RecordInOrder(LogCommand::SetSelectionMode, m_view.selectionMode);
}

/// Whether the first behaviors of the active tools tell their switches, which is all that a load has.
bool qdvRecordedEngine::CanLoadPartSwitches() const
{
    const auto& behaviors = m_simulation.GetList().GetAdditionalToolData().GetToolBehaviors().GetAll();
    // Tools before the base are no longer active and don't matter. With a base of 3 and 5 tools,
    // tools 3 and 4 are looked at; with no active tool the answer is true.
    for (std::uint64_t i = m_simulation.GetPlayer().GetActiveToolBase();
         i < m_simulation.GetList().GetToolList().GetCount(); ++i)
    {
        const qdvTool& tool = m_simulation.GetList().GetToolList().GetTool(i);
        const qdvTool::PartSwitches& switches = tool.GetPartSwitches();
        qdvTool::PartSwitches loaded;
        // The index of a tool in the list is also that of its behaviors, and each active tool
        // needs at least one, since `front` is taken unchecked. `loaded` starts with its defaults
        // and gets what the behavior tells.
        FindPartSwitches(behaviors.at(i).front().second, loaded.moveModes, loaded.cuttingPart);
        // One tool that differs is enough, because `RecordPartSwitches` then writes out all of
        // them.
        if (loaded.moveModes != switches.moveModes || loaded.cuttingPart != switches.cuttingPart)
            return false;
    }
    return true;
}

/// They change what the tools do, which is as it should be already.
void qdvRecordedEngine::RecordPartSwitches(const Recording& recording) const
{
    const auto record = [&](const LogCommand::Command& call, const PerToolPart<bool>& parts)
    {
        const auto& [flute, shaft, arbor, holder] = parts;
        recording.RecordInOrder(call, flute, shaft, arbor, holder);
    };
    // With `cutToolOnly` the behavior is meant for the tool selected last in the log, otherwise
    // for the engine as a whole.
    const auto recordBehavior = [&](const VerifierUtil::qdvToolBehavior& behavior, bool cutToolOnly)
    {
        recording.Record(LogCommand::SetToolBehavior,
            [&](qdvCallWriter& writer) { CallFields::ToolBehavior(writer, behavior, cutToolOnly); });
    };
    // The common values come before those of the single tools, so that a tool which differs from
    // them keeps its own.
    record(LogCommand::SetMoveModes, m_parameters.m_moveModes);
    record(LogCommand::SetCuttingPart, m_parameters.m_cuttingPart);
    recordBehavior(m_parameters.m_toolBehavior, false);
    const std::vector<ActiveTools::Tool> tools = m_tools.GetAll();
    for (std::uint64_t i = 0; i < tools.size(); ++i)
    {
        // The calls for the cut tool only name no tool, so each one must be selected before its
        // switches and behavior follow.
        recording.RecordInOrder(LogCommand::SetCurrentCutTool, i);
        record(LogCommand::SetMoveModesForCutToolOnly, tools[i].tool->GetPartSwitches().moveModes);
        record(LogCommand::SetCuttingPartForCutToolOnly, tools[i].tool->GetPartSwitches().cuttingPart);
        recordBehavior(tools[i].behavior, true);
    }
    // The loop leaves the last tool selected. With three tools and tool 0 in use it ends at 2, and
    // this goes back to 0. Without tools the selection was never touched.
    if (!tools.empty())
        recording.RecordInOrder(LogCommand::SetCurrentCutTool, m_tools.GetSelected());
}
} // namespace Verifier
