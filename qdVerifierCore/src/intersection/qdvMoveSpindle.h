#pragma once

#include "qdVerifierCore/src/names/Declarations.h"
#include "qdVerifierUtil/src/Declarations.h"
#include "qdVerifierUtil/src/interface/qdStockTypes.h"
#include "settings/qdDebugSettings.h"

#include <cstdint>

namespace Verifier
{
enum class qdvMoveMode : std::int32_t
{
    Milling,
    Turning,          ///< the stock turns
    EccentricTurning, ///< the tool turns about an axis in the stock
    Threading
};

/// Whether the stock turns in a move, or the tool about an axis other than its own, and which axis it is.
struct qdvMoveSpindle
{
    qdvMoveMode mode = qdvMoveMode::Milling;
    VerifierUtil::TurningRotaryAxis stockAxis = VerifierUtil::X_AXIS; ///< turning axis of the stock
    cadcam::qdTPoint3d<float> toolAxisPosition{}; ///< a point on the tool's turning axis, in stock coordinates
    cadcam::qdTPoint3d<float> toolAxisDirection{};

    bool operator==(const qdvMoveSpindle&) const = default;
};

/// Debug settings that replace the turning axis that the host has given a tool. They are read once, like all
/// `CutSettings`.
struct EccentricSettings
{
    int mode = qdDebugSettings::GetEccentricMode();
    cadcam::qdTPoint3d<float> position = qdDebugSettings::GetEccentricPos();
    cadcam::qdTPoint3d<float> direction = qdDebugSettings::GetEccentricDir();
};

/// Decides what turns in a move. The simulation, the search for collisions and the boxes around moves all use this.
/// `stockAxis` is the axis that the host has chosen.
qdvMoveSpindle FindMoveSpindle(const qdvToolTrace& trace, const qdvAdditionalMoveParameters& parameters,
    const qdvTool& tool, const VerifierUtil::qdvToolBehavior& behavior, const qdvWorkpiece& workpiece,
    VerifierUtil::TurningRotaryAxis stockAxis, const EccentricSettings& settings);
} // namespace Verifier
