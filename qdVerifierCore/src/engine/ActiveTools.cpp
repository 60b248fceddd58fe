/*
 * Manages the tools that the next moves can use. They are the tail of the simulation's tool list,
 * from the player's active base to the end, and the cut tool is the one at the base plus the
 * selected number. Set appends new tools and moves the base behind the older ones, which keep
 * their indexes. Behaviors are kept in the simulation under the index of the tool, part switches
 * in the tool itself, and m_parameters holds the defaults for tools to come. Whoever changes
 * switches must therefore update the behavior, too.
 */
#include "qdVerifierCore/src/engine/ActiveTools.h"

#include "foundation/Require.h"
#include "qdVerifierCore/src/engine/CurrentSimulation.h"
#include "qdVerifierCore/src/engine/LogTools.h"
#include "qdVerifierCore/src/persistence/StoredPlayer.h"
#include "qdVerifierCore/src/simulation/qdvMoveSimulation.h"
#include "qdVerifierCore/src/workpiece/qdvWorkpiece.h"
#include "qdVerifierUtil/src/log/LogLine.h"

#include <algorithm>

namespace Verifier
{
namespace
{
/// Where the next tool of the simulation comes.
std::int32_t GetNextIndex(const qdvSimulationList& simulation)
{
    return static_cast<std::int32_t>(simulation.GetToolList().GetCount());
}
} // namespace

void ActiveTools::Set(const std::vector<VerifierUtil::qdSetToolParameters>& tools)
{
    // The same tools again add nothing to the list: only their positions and the selection go back
    // to the start, and the simulation is told of the repetition.
    if (AreActive(tools))
    {
        qdvSimulationPlayer& player = m_simulation.GetPlayer();
        for (std::uint64_t i = 0; i < tools.size(); ++i)
            player.SetActiveToolPos(player.GetActiveToolBase() + i, {});
        m_simulation.GetList().RepeatTools(tools.size());
        m_selected = 0;
        return;
    }
    // Taken before the loop appends anything, so that it is the index of the first new tool.
    const std::uint64_t base = m_simulation.GetList().GetToolList().GetCount();
    for (const auto& [hostTool, customId] : tools)
    {
        misc::Require(hostTool, "Verifier::qdvEngine::AppendToolToList: "
                                "A pointer to a tool is 0. Could not set active tools!");
        const auto tool = m_toolMaker.Make(hostTool, GetNextIndex(m_simulation.GetList()), customId);
        // The tool gets its own copy of the present switches. AreActive compares this copy with
        // the parameters later, so a change of switches in between makes the tools count as
        // different.
        tool->GetPartSwitches() = {m_parameters.m_moveModes, m_parameters.m_cuttingPart};
        Append(tool, m_parameters.m_toolBehavior);
    }
    m_simulation.GetPlayer().SetActiveToolBase(base);
    m_simulation.GetList().RememberActiveToolBase(base);
    m_selected = 0;
}

/// Whether these are the active tools already, unchanged. Many hosts set the same tools before each move.
bool ActiveTools::AreActive(const std::vector<VerifierUtil::qdSetToolParameters>& tools)
{
    const PartSwitches switches{m_parameters.m_moveModes, m_parameters.m_cuttingPart};
    const auto isEqual = [&](const Tool& active, const VerifierUtil::qdSetToolParameters& tool)
    {
        return active.tool->GetHostTool() == tool.tool && active.tool->GetCustomId() == tool.customId &&
               active.tool->GetPartSwitches() == switches && active.behavior == m_parameters.m_toolBehavior;
    };
    // Also false when the numbers of tools differ. An equal tool must match in order, host
    // pointer, custom id, switches and behavior.
    if (!std::ranges::equal(GetAll(), tools, isEqual))
        return false;
    // The lists are equally long here, so the last tools.size() entries are the active ones. The
    // same host pointer alone doesn't prove that the tool is unchanged, hence the question to the
    // tool maker.
    const qdvToolList& known = m_simulation.GetList().GetToolList();
    for (std::uint64_t i = known.GetCount() - tools.size(); i < known.GetCount(); ++i)
        if (m_toolMaker.IsOutdated(known.GetTool(i)))
            return false;
    return true;
}

void ActiveTools::Append(const misc::qdAutoPointer<qdvTool>& tool, const Behavior& behavior)
{
    m_simulation.GetList().AppendTool(tool, behavior);
    LogLine() << "Added tool, uniqueId=" << tool->GetIndex()
              << ", activeIndex=" << tool->GetIndex() - m_simulation.GetPlayer().GetActiveToolBase();
}

std::vector<ActiveTools::Tool> ActiveTools::GetAll() const
{
    std::vector<Tool> active;
    const auto tools = m_simulation.GetList().GetToolList().GetItems();
    const qdvSimulationPlayer& player = m_simulation.GetPlayer();
    const auto& behaviors = m_simulation.GetList().GetAdditionalToolData().GetToolBehaviors();
    for (std::uint64_t i = player.GetActiveToolBase(); i < tools.size(); ++i)
        active.push_back({tools[i], behaviors.GetLast(tools[i]->GetIndex()), player.GetActiveToolPos(i)});
    return active;
}

std::vector<VerifierUtil::qdSetToolParameters> ActiveTools::GetOriginals() const
{
    std::vector<VerifierUtil::qdSetToolParameters> originals;
    for (const Tool& active : GetAll())
        originals.push_back({active.tool->GetOriginal(), active.tool->GetCustomId()});
    return originals;
}

void ActiveTools::ForgetOthers()
{
    // Must be gathered first: the player and the list, from which tools, behaviors and positions
    // come, are cleared next, and the loop below rebuilds them from this copy.
    const std::vector<Tool> kept = GetAll();
    if (m_stock)
        qdvMoveSimulation::ForgetTools(*m_stock);
    m_simulation.GetPlayer().Reset();
    m_simulation.GetList().ClearTools();
    m_sweptBoxes.ForgetTool();
    for (const auto& [tool, behavior, position] : kept)
    {
        // Tools carry their index, so each is made anew with the one that fits the shortened list.
        // If the tools 5 and 6 were active, they become 0 and 1.
        const std::int32_t index = GetNextIndex(m_simulation.GetList());
        Append(misc::MakeAutoPointer<qdvTool>(*tool, index), behavior);
        m_simulation.GetPlayer().SetActiveToolPos(index, position);
    }
}

// Copies the active tools to the end of another simulation and notes base and positions in the
// stored player; the current simulation stays as it is. The base is read before the first tool is
// appended, so it is the index of that tool. The positions are stored in the order of the tools.
void ActiveTools::TakeOverTo(qdvSimulationList& simulation, StoredPlayer& player)
{
    player.nextMove = simulation.GetMoveList().GetCount();
    player.activeToolBase = simulation.GetToolList().GetCount();
    for (const auto& [tool, behavior, position] : GetAll())
    {
        simulation.AppendTool(misc::MakeAutoPointer<qdvTool>(*tool, GetNextIndex(simulation)), behavior);
        player.toolPositions.push_back(position);
    }
    simulation.RememberActiveToolBase(player.activeToolBase);
}

// The selection is given up only when it points behind the list: with base 4 and number 2, a list
// of five tools puts it back to 0, one of seven keeps it.
void ActiveTools::OnOtherTools()
{
    m_sweptBoxes.ForgetTool();
    if (const qdvToolList& tools = m_simulation.GetList().GetToolList(); !tools.IsEmpty())
        m_toolMaker.Learn(tools.GetTool(tools.GetCount() - 1)); // the host may set an equal one next
    if (!HasCutTool())                                          // there may be fewer tools now
        m_selected = 0;
}

// The number counts from the active base, so three active tools allow 0 to 2. Number 0 is accepted
// even without tools, as it is the default; GetCutTool then throws when the tool is needed. The
// base must not exceed the tool count, or the unsigned difference would wrap around.
void ActiveTools::Select(std::uint64_t number)
{
    const std::uint64_t count =
        m_simulation.GetList().GetToolList().GetCount() - m_simulation.GetPlayer().GetActiveToolBase();
    misc::Require(number == 0 || number < count, "The current-cut-tool-index is too big and can't be set! "
                                                 "Not enough tools were defined by SetTools(...).");
    m_selected = number;
}

bool ActiveTools::HasCutTool() const
{
    return GetCutToolIndex() < m_simulation.GetList().GetToolList().GetCount();
}

std::uint64_t ActiveTools::GetCutToolIndex() const
{
    return m_simulation.GetPlayer().GetActiveToolBase() + m_selected;
}

const qdvTool& ActiveTools::GetCutTool() const
{
    if (!HasCutTool())
    {
        const misc::qdException reason(0, L"No tool: call SetTool first.");
        throw misc::qdException(
            0, L"Cut-tool-index is not in range of current tools! Could not create new move!", &reason);
    }
    return m_simulation.GetList().GetToolList().GetTool(GetCutToolIndex());
}

void ActiveTools::SetBehavior(const Behavior& behavior, bool cutToolOnly)
{
    qdvSimulationList& simulation = m_simulation.GetList();
    const std::uint64_t toolCount = simulation.GetToolList().GetCount();
    const std::uint64_t base = m_simulation.GetPlayer().GetActiveToolBase();
    // Without active tools, a behavior meant for the cut tool becomes the default below, and so
    // reaches the tools that Set appends next.
    if (cutToolOnly && base != toolCount)
    {
        misc::Require(HasCutTool(), "Cannot set tool-behaviour to current tool, because no tool is defined. Call "
                                    "SetTools(...) first.");
        const auto index = static_cast<std::int32_t>(GetCutToolIndex());
        // The default stays as it is. If it differs from this behavior, setting the same tools
        // again is no repetition for AreActive, and Set appends them anew with the default.
        simulation.SetToolBehavior(index, behavior);
        LogToolBehavior(index, behavior);
        return;
    }
    m_parameters.m_toolBehavior = behavior;
    LogToolBehavior(-1, behavior);
    for (std::uint64_t i = base; i < toolCount; ++i)
        simulation.SetToolBehavior(static_cast<std::int32_t>(i), behavior);
}

ActiveTools::Behavior ActiveTools::GetBehavior(bool cutToolOnly) const
{
    // Mirrors SetBehavior: without a cut tool the default is the answer, not an error.
    if (!cutToolOnly || !HasCutTool())
        return m_parameters.m_toolBehavior;
    const auto& behaviors = m_simulation.GetList().GetAdditionalToolData().GetToolBehaviors();
    return behaviors.GetLast(static_cast<std::int32_t>(GetCutToolIndex()));
}

void ActiveTools::RestoreBehavior(std::uint64_t number, const Behavior& behavior)
{
    // The number counts from the active base, as in Select, and must be that of an existing tool.
    // The default for new tools is not touched.
    const std::uint64_t index = m_simulation.GetPlayer().GetActiveToolBase() + number;
    m_simulation.GetList().SetToolBehavior(static_cast<std::int32_t>(index), behavior);
}

void ActiveTools::UpdateBehavior(qdvTool& tool)
{
    qdvSimulationList& simulation = m_simulation.GetList();
    // Works on a copy of the tool's last behavior and hands the result back to the simulation,
    // which keeps it under the index of the tool. The switches of the tool must have their new
    // values before this is called.
    Behavior behavior = simulation.GetAdditionalToolData().GetToolBehaviors().GetLast(tool.GetIndex());
    UpdateToolElementBehaviors(tool.GetPartSwitches().moveModes, tool.GetPartSwitches().cuttingPart, behavior);
    simulation.SetToolBehavior(tool.GetIndex(), behavior);
    LogToolBehavior(tool.GetIndex(), behavior);
}

void ActiveTools::ChangeSwitches(PerToolPart<bool> PartSwitches::*switches, const PerToolPart<bool>& values)
{
    // The default behavior is derived from the switches in m_parameters, which are not set here.
    // The caller must have stored the new values there, or the default would follow the old ones
    // while the active tools get the new.
    UpdateToolElementBehaviors(m_parameters.m_moveModes, m_parameters.m_cuttingPart, m_parameters.m_toolBehavior);
    LogToolBehavior(-1, m_parameters.m_toolBehavior);
    const qdvToolList& tools = m_simulation.GetList().GetToolList();
    for (std::uint64_t i = m_simulation.GetPlayer().GetActiveToolBase(); i < tools.GetCount(); ++i)
    {
        qdvTool& tool = tools.GetTool(i);
        // Only the chosen member of the switches is replaced; the other keeps what was set for
        // this tool.
        tool.GetPartSwitches().*switches = values;
        UpdateBehavior(tool);
    }
}

void ActiveTools::ChangeSwitchesOfCutTool(PerToolPart<bool> PartSwitches::*switches, const PerToolPart<bool>& values)
{
    // The caller must make sure that there is a cut tool. Since the defaults in m_parameters don't
    // change, the next Set with the same tools sees other switches than its own and appends the
    // tools anew.
    qdvTool& tool = m_simulation.GetList().GetToolList().GetTool(GetCutToolIndex());
    tool.GetPartSwitches().*switches = values;
    UpdateBehavior(tool);
}

// Compares boxes only: true means that a box swept by the move overlaps the box of the stock, not
// that material is met. It needs a stock, and GetCutTool throws when there is no tool.
bool ActiveTools::CanReachStock(const qdvToolTrace& trace, const qdvAdditionalMoveParameters& parameters)
{
    const qdvSimulationList& simulation = m_simulation.GetList();
    const qdvAdditionalToolData& toolData = simulation.GetAdditionalToolData();
    const qdvTool& tool = GetCutTool();
    const qdvSweptBoxFinder::Move move{trace, parameters, tool, toolData.GetToolBehaviors().GetLast(tool.GetIndex()),
        simulation.GetParameterList().GetCurrentParameters().safetyDistances, m_parameters.m_turningRotaryAxis};
    return std::ranges::any_of(m_sweptBoxes.Find(move, toolData, *m_stock.GetDefinition()),
        [&](qdSweepBBox::Box box)
        {
            box.Intersect(m_stock->GetStockBox());
            return box.IsValid();
        });
}
} // namespace Verifier
