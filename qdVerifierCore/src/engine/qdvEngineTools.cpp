#include "foundation/qdException.h"
#include "qdVerifierCore/src/engine/LogTools.h"
#include "qdVerifierCore/src/engine/qdvEngine.h"
#include "qdVerifierCore/src/tooltraces/qdvTool.h"
#include "qdVerifierCore/src/workpiece/qdvWorkpiece.h"
#include "qdVerifierUtil/src/interface/qdVerifierException.h"
#include "qdVerifierUtil/src/log/LogLine.h"
#include "qdVerifierUtil/src/log/qdvScopedDurationLog.h"

#include <algorithm>
#include <array>
#include <cmath>

/// The host's tools, and what their parts do in the next moves.
namespace Verifier
{
void qdvEngine::SetTools(const std::vector<VerifierUtil::qdSetToolParameters>& tools)
{
    const qdvScopedDurationLog duration("Verifier::qdvEngine::SetTools");
    LogLine() << "SetTools(" << tools.size() << ")";
    for (const VerifierUtil::qdSetToolParameters& tool : tools)
        LogTool(tool.tool.IsNull() ? nullptr : &*tool.tool, tool.customId);
    m_tools.Set(tools);
    if (m_stock)
    {
        m_stock.Settle();
        m_chunks.OnStockChanged();
    }
    m_ncLogger.SetTools(m_tools.GetOriginals());
    ForgetUnwantedHistory();
}

/// Deletes moves if the history of cuts isn't kept. Moves that aren't simulated yet are still needed, and so are those
/// with delayed cuts. The last moves are also needed after a turning move that has cut nothing: files only learn from
/// them that it was a turning one.
void qdvEngine::ForgetUnwantedHistory()
{
    constexpr std::uint64_t kMostOldTools = 64;
    constexpr std::uint64_t kMostMoves = 1000;
    if (!m_parameters.GetNoCutHistory() || m_moves.HasPendingMoves())
        return;
    if (m_stock && qdvMoveSimulation::NeedsLastMoves(m_stock.GetForMoves()))
    {
        if (m_simulation.GetList().GetMoveList().GetCount() < kMostMoves)
            return;
        m_stock.GetToChange();
    }
    m_simulation.ForgetMoves();
    if (m_simulation.GetPlayer().GetActiveToolBase() <= kMostOldTools)
        return;
    m_simulationRestore.ForgetTools();
    m_tools.ForgetOthers();
}

void qdvEngine::SetCurrentCutTool(std::uint64_t index)
{
    m_tools.Select(index);
    m_ncLogger.SetCurrentTool(index);
}

void qdvEngine::SetToolBehavior(const VerifierUtil::qdvToolBehavior& behavior, bool currentCutToolOnly)
{
    if (behavior.EccentricMode == 1 && behavior.EccentricDirection == std::array<float, 3>{})
        throw qdVerifierException(qdVerifierException::NoSpindleDirection);
    const auto isFinite = [](const std::array<float, 3>& point)
    { return std::ranges::all_of(point, [](float coordinate) { return std::isfinite(coordinate); }); };
    if (behavior.EccentricMode == 1 && !(isFinite(behavior.EccentricPosition) && isFinite(behavior.EccentricDirection)))
        misc::ThrowException("The axis of an eccentric tool spindle must be given by finite numbers!");

    m_tools.SetBehavior(behavior, currentCutToolOnly);
    m_ncLogger.SetToolBehavior(behavior);
}
} // namespace Verifier
