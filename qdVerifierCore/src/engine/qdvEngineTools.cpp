#include "foundation/qdException.h"
#include "foundation/qdVerifierException.h"
#include "qdVerifierCore/src/engine/LogTools.h"
#include "qdVerifierCore/src/engine/qdvEngine.h"
#include "qdVerifierCore/src/simulation/qdvMoveSimulation.h"
#include "qdVerifierCore/src/tooltraces/qdvTool.h"
#include "qdVerifierCore/src/workpiece/qdvWorkpiece.h"
#include "qdVerifierUtil/src/log/LogLine.h"
#include "qdVerifierUtil/src/log/qdvScopedDurationLog.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <tuple>

/// The host's tools, and what their parts do in the moves to come.
namespace Verifier
{
void qdvEngine::SetTool(ToolPointer tool, int customId)
{
    SetTools({{std::move(tool), customId}});
}

void qdvEngine::SetTools(const std::vector<VerifierUtil::qdSetToolParameters>& tools)
{
    Call(
        [&]
        {
            const qdvScopedDurationLog duration("Verifier::qdvEngine::SetTools");
            LogLine() << "SetTools(" << tools.size() << ")";
            for (const VerifierUtil::qdSetToolParameters& tool : tools)
                LogTool(tool.tool.IsNull() ? nullptr : &*tool.tool, tool.customId);
            ActivateTools(tools);
            m_ncLogger.SetTools(tools);
            if (m_parameters.GetNoCutHistory() && !m_moveSimulator.HasPendingMoves())
                ForgetHistory();
        });
}

void qdvEngine::ActivateTools(const std::vector<VerifierUtil::qdSetToolParameters>& tools)
{
    const std::uint64_t base = m_simulationList.GetToolList().GetCount();
    for (const VerifierUtil::qdSetToolParameters& tool : tools)
        AppendTool(tool.tool, tool.customId, m_parameters.m_toolBehavior,
            {m_parameters.m_moveModes, m_parameters.m_cuttingPart});

    m_simulationPlayer.SetActiveToolBase(base);
    m_simulationList.RememberActiveToolBase(base);
    m_currentCutToolIndex = 0;
    if (m_stock)
    {
        m_stock->FinishMove();
        ++m_stockChangeCounter;
    }
}

void qdvEngine::AppendTool(const ToolPointer& tool, std::int32_t customId,
    const VerifierUtil::qdvToolBehavior& behavior, const PartSwitches& switches)
{
    if (!tool)
        misc::ThrowException("Verifier::qdvEngine::AppendToolToList: "
                             "A pointer to a tool is 0. Could not set active tools!");
    const auto index = static_cast<std::int32_t>(m_simulationList.GetToolList().GetCount());
    const auto engineTool = misc::MakeAutoPointer<qdvTool>(tool, index, customId);
    engineTool->EnsureElements();
    engineTool->GetPartSwitches() = switches;
    m_simulationList.AppendTool(engineTool, behavior);
    LogLine() << "Added tool, uniqueId=" << index << ", activeIndex=" << index - m_simulationPlayer.GetActiveToolBase();
}

/// Only while no move is pending.
void qdvEngine::ForgetHistory()
{
    m_hasForgottenMoves |= !m_simulationList.GetMoveList().IsEmpty();
    m_simulationPlayer.SetNextMoveToSimulate(0);
    m_simulationList.ForgetMoves();
    constexpr std::uint64_t kMostOldTools = 64;
    if (m_simulationPlayer.GetActiveToolBase() > kMostOldTools)
        KeepActiveToolsOnly();
}

std::vector<qdvEngine::ActiveTool> qdvEngine::GetActiveTools() const
{
    std::vector<ActiveTool> active;
    const qdvToolList& tools = m_simulationList.GetToolList();
    const qdvTimeTrackedToolBehaviorMap& behaviors = m_simulationList.GetAdditionalToolData().GetToolBehaviors();
    for (std::uint64_t i = m_simulationPlayer.GetActiveToolBase(); i < tools.GetCount(); ++i)
    {
        const qdvTool& tool = tools.GetTool(i);
        active.push_back({tool.GetHostTool(), tool.GetCustomId(), tool.GetPartSwitches(),
            behaviors.GetLast(tool.GetIndex()), m_simulationPlayer.GetActiveToolPos(i)});
    }
    return active;
}

/// The active tools become the first ones, with their behavior and position. No move may name a tool any more.
void qdvEngine::KeepActiveToolsOnly()
{
    const std::vector<ActiveTool> kept = GetActiveTools();
    if (m_stock)
        qdvMoveSimulation::ForgetTools(*m_stock);
    m_simulationPlayer.Reset();
    m_simulationList.ClearTools();
    m_sweptBoxes.ForgetTool();
    for (std::uint64_t i = 0; i < kept.size(); ++i)
    {
        AppendTool(kept[i].hostTool, kept[i].customId, kept[i].behavior, kept[i].switches);
        m_simulationPlayer.SetActiveToolPos(i, kept[i].position);
    }
}

void qdvEngine::SetCurrentCutTool(std::uint64_t index)
{
    const std::uint64_t activeTools =
        m_simulationList.GetToolList().GetCount() - m_simulationPlayer.GetActiveToolBase();
    if (index != 0 && index >= activeTools)
        misc::ThrowException("The current-cut-tool-index is too big and can't be set! "
                             "Not enough tools were defined by SetTools(...).");
    m_currentCutToolIndex = index;
    m_ncLogger.SetCurrentTool(index);
}

qdKinetraVerifier::ToolPointer qdvEngine::GetCurrentCutTool() const
{
    return HasCutTool() ? m_simulationList.GetToolList().GetTool(GetCutToolIndex()).GetHostTool() : ToolPointer();
}

qdKinetraVerifier::Frame qdvEngine::GetCurrentCutToolPosition() const
{
    return HasCutTool() ? m_simulationPlayer.GetActiveToolPos(GetCutToolIndex()) : Frame();
}

void qdvEngine::SetToolBehavior(const VerifierUtil::qdvToolBehavior& behavior, bool currentCutToolOnly)
{
    constexpr std::uint32_t kZeroSpindleDirection = 4624;
    if (behavior.EccentricMode == 1 && behavior.EccentricDirection == std::array<float, 3>{})
        throw qdVerifierException(kZeroSpindleDirection);
    const auto isFinite = [](const std::array<float, 3>& point)
    { return std::ranges::all_of(point, [](float coordinate) { return std::isfinite(coordinate); }); };
    if (behavior.EccentricMode == 1 && !(isFinite(behavior.EccentricPosition) && isFinite(behavior.EccentricDirection)))
        misc::ThrowException("The axis of an eccentric tool spindle must be given by finite numbers!");

    Call(
        [&]
        {
            const std::uint64_t toolCount = m_simulationList.GetToolList().GetCount();
            const std::uint64_t base = m_simulationPlayer.GetActiveToolBase();
            if (currentCutToolOnly && base != toolCount)
            {
                if (!HasCutTool())
                    misc::ThrowException("Cannot set tool-behaviour to current tool, because no tool is defined. Call "
                                         "SetTools(...) first.");
                const auto index = static_cast<std::int32_t>(GetCutToolIndex());
                m_simulationList.SetToolBehavior(index, behavior);
                LogToolBehavior(index, behavior);
                m_ncLogger.SetToolBehavior(behavior);
                return;
            }
            m_parameters.m_toolBehavior = behavior;
            m_ncLogger.SetToolBehavior(behavior);
            LogToolBehavior(-1, behavior);
            for (std::uint64_t i = base; i < toolCount; ++i)
                m_simulationList.SetToolBehavior(static_cast<std::int32_t>(i), behavior);
        });
}

void qdvEngine::GetToolBehavior(VerifierUtil::qdvToolBehavior& behavior, bool currentCutToolOnly)
{
    const bool isOfTool = currentCutToolOnly && HasCutTool();
    behavior = isOfTool ? m_simulationList.GetAdditionalToolData().GetToolBehaviors().GetLast(
                              static_cast<std::int32_t>(GetCutToolIndex()))
                        : m_parameters.m_toolBehavior;
}

/// The tool's switches say which parts remove material and which are checked; the rest of its behavior stays.
void qdvEngine::UpdateBehavior(qdvTool& tool)
{
    VerifierUtil::qdvToolBehavior behavior =
        m_simulationList.GetAdditionalToolData().GetToolBehaviors().GetLast(tool.GetIndex());
    UpdateToolElementBehaviors(tool.GetPartSwitches().moveModes, tool.GetPartSwitches().cuttingPart, behavior);
    m_simulationList.SetToolBehavior(tool.GetIndex(), behavior);
    LogToolBehavior(tool.GetIndex(), behavior);
}

void qdvEngine::ChangePartSwitches(PerToolPart<bool> PartSwitches::*switches, const PerToolPart<bool>& values)
{
    Call(
        [&]
        {
            UpdateToolElementBehaviors(
                m_parameters.m_moveModes, m_parameters.m_cuttingPart, m_parameters.m_toolBehavior);
            LogToolBehavior(-1, m_parameters.m_toolBehavior);
            const qdvToolList& tools = m_simulationList.GetToolList();
            for (std::uint64_t i = m_simulationPlayer.GetActiveToolBase(); i < tools.GetCount(); ++i)
            {
                qdvTool& tool = tools.GetTool(i);
                tool.GetPartSwitches().*switches = values;
                UpdateBehavior(tool);
            }
        });
}

void qdvEngine::ChangePartSwitchesOfCutTool(PerToolPart<bool> PartSwitches::*switches, const PerToolPart<bool>& values)
{
    Call(
        [&]
        {
            qdvTool& tool = m_simulationList.GetToolList().GetTool(GetCutToolIndex());
            tool.GetPartSwitches().*switches = values;
            UpdateBehavior(tool);
        });
}

VerifierUtil::QDV_ERRORCODE qdvEngine::SetMoveModes(bool flute, bool shaft, bool arbor, bool holder)
{
    m_parameters.m_moveModes = {flute, shaft, arbor, holder};
    ChangePartSwitches(&PartSwitches::moveModes, m_parameters.m_moveModes);
    return VerifierUtil::QDV_SUCCESS;
}

VerifierUtil::QDV_ERRORCODE qdvEngine::SetMoveModes(bool flute, bool arbor, bool holder)
{
    return SetMoveModes(flute, m_parameters.m_moveModes[ToIndex(qdvToolElementType::Shaft)], arbor, holder);
}

void qdvEngine::SetMoveModesForCutToolOnly(bool flute, bool shaft, bool arbor, bool holder)
{
    ChangePartSwitchesOfCutTool(&PartSwitches::moveModes, {flute, shaft, arbor, holder});
}

VerifierUtil::QDV_ERRORCODE qdvEngine::GetMoveModes(bool& flute, bool& shaft, bool& arbor, bool& holder)
{
    std::tie(flute, shaft, arbor, holder) = std::tuple_cat(m_parameters.m_moveModes);
    return VerifierUtil::QDV_SUCCESS;
}

VerifierUtil::QDV_ERRORCODE qdvEngine::SetCuttingPart(bool flute, bool shaft, bool arbor, bool holder)
{
    m_parameters.m_cuttingPart = {flute, shaft, arbor, holder};
    ChangePartSwitches(&PartSwitches::cuttingPart, m_parameters.m_cuttingPart);
    return VerifierUtil::QDV_SUCCESS;
}

void qdvEngine::SetCuttingPartForCutToolOnly(bool flute, bool shaft, bool arbor, bool holder)
{
    ChangePartSwitchesOfCutTool(&PartSwitches::cuttingPart, {flute, shaft, arbor, holder});
}

VerifierUtil::QDV_ERRORCODE qdvEngine::GetCuttingPart(bool& flute, bool& shaft, bool& arbor, bool& holder)
{
    std::tie(flute, shaft, arbor, holder) = std::tuple_cat(m_parameters.m_cuttingPart);
    return VerifierUtil::QDV_SUCCESS;
}
} // namespace Verifier
