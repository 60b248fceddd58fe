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
/// The tools that the host has set last, and what their parts do in the moves to come. One of them cuts.
class ActiveTools
{
public:
    using Behavior = VerifierUtil::qdvToolBehavior;
    using PartSwitches = qdvTool::PartSwitches;

    struct Tool
    {
        misc::qdAutoPointer<const cadcam::qdTool> hostTool;
        std::int32_t customId;
        PartSwitches switches;
        Behavior behavior;
        MATH::Frame<float> position;
    };

    ActiveTools(qdvParameters& parameters, const CurrentStock& stock, CurrentSimulation& simulation)
        : m_parameters(parameters), m_stock(stock), m_simulation(simulation)
    {
    }

    void Set(const std::vector<VerifierUtil::qdSetToolParameters>& tools);
    std::vector<Tool> GetAll() const;

    /// The active tools become the first ones of the simulation. No move may name a tool any more.
    void ForgetOthers();

    /// They stay active behind those of another simulation.
    void TakeOverTo(qdvSimulationList& simulation, StoredPlayer& player);

    /// To be called when the simulation has other tools.
    void OnOtherTools();

    std::uint64_t GetSelected() const { return m_selected; } ///< counts from the first active tool
    void Select(std::uint64_t number);
    bool HasCutTool() const;
    std::uint64_t GetCutToolIndex() const; ///< in the simulation
    const qdvTool& GetCutTool() const;     ///< throws when there is none

    /// Of the tool that cuts, or of all and those to come.
    void SetBehavior(const Behavior& behavior, bool cutToolOnly);
    Behavior GetBehavior(bool cutToolOnly) const;
    void RestoreBehavior(std::uint64_t number, const Behavior& behavior); ///< counts from the first active tool

    // The switches say which parts remove material and which are checked; the rest of a tool's behavior stays.
    void ChangeSwitches(PerToolPart<bool> PartSwitches::*switches, const PerToolPart<bool>& values);
    void ChangeSwitchesOfCutTool(PerToolPart<bool> PartSwitches::*switches, const PerToolPart<bool>& values);

    /// By the boxes around what the tool sweeps. Parts that are only checked for collisions count as well.
    bool CanReachStock(const qdvToolTrace& trace, const qdvAdditionalMoveParameters& parameters);

private:
    bool AreActive(const std::vector<VerifierUtil::qdSetToolParameters>& tools);
    void AppendTo(qdvSimulationList& simulation, const Tool& active);
    void Append(const Tool& tool);
    void UpdateBehavior(qdvTool& tool);

    qdvParameters& m_parameters;
    const CurrentStock& m_stock;
    CurrentSimulation& m_simulation;
    ToolMaker m_toolMaker;
    std::uint64_t m_selected = 0;
    qdvSweptBoxFinder m_sweptBoxes;
};
} // namespace Verifier
