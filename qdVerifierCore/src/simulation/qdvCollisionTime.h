#pragma once

#include "qdVerifierCore/src/names/Declarations.h"
#include "qdVerifierCore/src/tooltraces/qdvCollisionHandling.h"
#include "qdVerifierUtil/src/interface/qdStockTypes.h"

namespace Verifier
{
class qdvSimulationList;

/// Finds how far a tool can move before it first collides. The stock isn't changed.
namespace qdvCollisionTime
{
struct SearchParameters
{
    float precision; ///< the collision begins within this length
    float epsilon;   ///< coordinates of the stock that are closer count as equal
    float cuttingTolerance;
    VerifierUtil::TurningRotaryAxis rotaryAxis;
    const qdvAdditionalMoveParameters& moveParameters;
    const qdvCollisionHandling::SafetyDistances& safetyDistances;
    const qdvSimulationList& list; ///< with all earlier moves
};

constexpr float kNever = 3e38f;

/// The time of the first collision, from 0 (start of the move) to 1 (end), or `kNever`. Throws for thread moves.
float FindFirstCollisionTime(qdvWorkpiece& workpiece, const qdvTool& tool, const qdvAdditionalToolData& toolData,
    const qdvToolTrace& trace, const SearchParameters& parameters);
} // namespace qdvCollisionTime
} // namespace Verifier
