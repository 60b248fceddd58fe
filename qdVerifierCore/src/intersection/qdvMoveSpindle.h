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

/// Whether something turns in a move besides the tool on its own axis, and about which axis.
struct qdvMoveSpindle
{
    qdvMoveMode mode = qdvMoveMode::Milling;
    VerifierUtil::TurningRotaryAxis stockAxis = VerifierUtil::X_AXIS; ///< of a stock that turns
    cadcam::qdTPoint3d<float> toolAxisPosition{};                     ///< of the axis in the stock
    cadcam::qdTPoint3d<float> toolAxisDirection{};

    bool operator==(const qdvMoveSpindle&) const = default;
};

/// They put an axis in the stock in place of the one that the host gives a tool. Read when this is made, as all that
/// decides what a cut leaves.
struct EccentricSettings
{
    int mode = qdDebugSettings::GetEccentricMode();
    cadcam::qdTPoint3d<float> position = qdDebugSettings::GetEccentricPos();
    cadcam::qdTPoint3d<float> direction = qdDebugSettings::GetEccentricDir();
};

/// Decides it for all who ask: the simulation, the search for collisions and the boxes around moves. The stock axis is
/// the one that the host has chosen.
qdvMoveSpindle FindMoveSpindle(const qdvToolTrace& trace, const qdvAdditionalMoveParameters& parameters,
    const qdvTool& tool, const VerifierUtil::qdvToolBehavior& behavior, const qdvWorkpiece& workpiece,
    VerifierUtil::TurningRotaryAxis stockAxis, const EccentricSettings& settings);
} // namespace Verifier
