#pragma once

#include "foundation/qdAutoPointer.h"
#include "qdVerifierCore/src/intersection/qdvSweptBoxFinder.h"
#include "qdVerifierCore/src/parameters/qdvParameters.h"
#include "qdVerifierCore/src/tooltraces/ToolMaker.h"
#include "qdVerifierCore/src/tooltraces/qdvTool.h"
#include "qdverifiermath/Frame.h"

#include <vector>

namespace Verifier
{
/// The tools that the host has set last, and what their parts do in the next moves. One of them is selected for
/// cutting.
class ActiveTools
{
public:
    using Behavior = VerifierUtil::qdvToolBehavior;
    using PartSwitches = qdvTool::PartSwitches;

    struct Tool
    {
        misc::qdAutoPointer<const qdvTool> tool;
        Behavior behavior;
        MATH::Frame<float> position;
    };

    ActiveTools(qdvParameters& parameters, const CurrentStock& stock, CurrentSimulation& simulation)
        : m_parameters(parameters), m_stock(stock), m_simulation(simulation)
    {
    }

    void Set(const std::vector<VerifierUtil::qdSetToolParameters>& tools);
    std::vector<Tool> GetAll() const;
    std::vector<VerifierUtil::qdSetToolParameters> GetOriginals() const; ///< as they cut

    /// Deletes all other tools, so the active ones are numbered from 0. Call it only when no recorded move refers to a
    /// tool.
    void ForgetOthers();

    /// Appends the active tools to those of another simulation, and keeps them active there.
    void TakeOverTo(qdvSimulationList& simulation, StoredPlayer& player);

    /// Must be called when the simulation has got other tools.
    void OnOtherTools();

    std::uint64_t GetSelected() const { return m_selected; } ///< counted from the first active tool
    void Select(std::uint64_t number);
    bool HasCutTool() const;
    std::uint64_t GetCutToolIndex() const; ///< index in the simulation's list of tools
    const qdvTool& GetCutTool() const;     ///< throws if there is none

    /// Sets the behaviour of the selected tool only, or of all tools, including those that are set later.
    void SetBehavior(const Behavior& behavior, bool cutToolOnly);
    Behavior GetBehavior(bool cutToolOnly) const;
    void RestoreBehavior(std::uint64_t number, const Behavior& behavior); ///< counted from the first active tool

    // Changes which parts remove material, or which are checked. The rest of the tools' behaviour stays.
    void ChangeSwitches(PerToolPart<bool> PartSwitches::*switches, const PerToolPart<bool>& values);
    void ChangeSwitchesOfCutTool(PerToolPart<bool> PartSwitches::*switches, const PerToolPart<bool>& values);

    /// Whether the boxes around what the tool sweeps touch the stock's box. Parts that are only checked for collisions
    /// count as well.
    bool CanReachStock(const qdvToolTrace& trace, const qdvAdditionalMoveParameters& parameters);

private:
    bool AreActive(const std::vector<VerifierUtil::qdSetToolParameters>& tools);
    void Append(const misc::qdAutoPointer<qdvTool>& tool, const Behavior& behavior);
    void UpdateBehavior(qdvTool& tool);

    qdvParameters& m_parameters;
    const CurrentStock& m_stock;
    CurrentSimulation& m_simulation;
    ToolMaker m_toolMaker;
    std::uint64_t m_selected = 0;
    qdvSweptBoxFinder m_sweptBoxes;
};
} // namespace Verifier
