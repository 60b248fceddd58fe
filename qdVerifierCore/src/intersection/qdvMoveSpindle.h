#pragma once

#include "qdVerifierUtil/src/interface/qdStockTypes.h"

#include <array>
#include <cstdint>

namespace VerifierUtil
{
struct qdvToolBehavior;
}

namespace Verifier
{
class qdvTool;
class qdvToolTrace;
class qdvWorkpiece;
struct qdvAdditionalMoveParameters;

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
    std::array<float, 3> toolAxisPosition{};                          ///< of the axis in the stock
    std::array<float, 3> toolAxisDirection{};
};

/// Decides it for all who ask: the simulation, the search for collisions and the boxes around moves. The stock axis is
/// the one that the host has chosen.
qdvMoveSpindle FindMoveSpindle(const qdvToolTrace& trace, const qdvAdditionalMoveParameters& parameters,
    const qdvTool& tool, const VerifierUtil::qdvToolBehavior& behavior, const qdvWorkpiece& workpiece,
    VerifierUtil::TurningRotaryAxis stockAxis);
} // namespace Verifier
