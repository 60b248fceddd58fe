#include "qdVerifierCore/src/intersection/qdvMoveSpindle.h"

#include "qdVerifierCore/src/tooltraces/ToolTraceUtil.h"
#include "qdVerifierCore/src/tooltraces/qdvAdditionalMoveParameters.h"
#include "qdVerifierCore/src/tooltraces/qdvTool.h"
#include "qdVerifierCore/src/workpiece/qdvWorkpiece.h"
#include "qdVerifierUtil/src/interface/qdToolTypes.h"
#include "tools/qdToolFamilyVisitor.h"

namespace Verifier
{
namespace
{
/// Whether the stock turns fast, so that a move cuts all around it. Not on threads, where turning is a part of the
/// movement, nor on eccentric pins, which turn about their own axis. That holds even if the host has switched the
/// spindle on.
bool DoesStockTurn(bool isThread, const qdvAdditionalMoveParameters& parameters, const qdvTool& tool,
    const VerifierUtil::qdvToolBehavior& behavior, const qdvWorkpiece& workpiece)
{
    if (!workpiece.GetSpindleState().CanTurn() || isThread || behavior.EccentricMode != 0)
        return false;
    return parameters.hasAutomaticTurning ? tool.GetToolClass() == cadcam::qdToolClass::Extruded : parameters.isTurning;
}
} // namespace

qdvMoveSpindle FindMoveSpindle(const qdvToolTrace& trace, const qdvAdditionalMoveParameters& parameters,
    const qdvTool& tool, const VerifierUtil::qdvToolBehavior& behavior, const qdvWorkpiece& workpiece,
    VerifierUtil::TurningRotaryAxis stockAxis, const EccentricSettings& settings)
{
    const bool isThread = ToolTraceUtil::IsHelixThreadCut(trace);
    if (DoesStockTurn(isThread, parameters, tool, behavior, workpiece))
        return {.mode = qdvMoveMode::Turning, .stockAxis = stockAxis};
    if (isThread)
        return {.mode = qdvMoveMode::Threading, .stockAxis = stockAxis};

    constexpr std::int32_t kNever = 0;
    constexpr std::int32_t kAboutAxisOfSettings = 1;
    const auto& [mode, position, direction] = settings;
    if (mode == kAboutAxisOfSettings)
        return {qdvMoveMode::EccentricTurning, stockAxis, position, direction};
    const auto toPoint = [](const std::array<float, 3>& place) {
        return cadcam::qdTPoint3d<float>{place[0], place[1], place[2]};
    };
    if (mode != kNever && behavior.EccentricMode == 1)
        return {qdvMoveMode::EccentricTurning, stockAxis, toPoint(behavior.EccentricPosition),
            toPoint(behavior.EccentricDirection)};
    return {.mode = qdvMoveMode::Milling, .stockAxis = stockAxis};
}
} // namespace Verifier
